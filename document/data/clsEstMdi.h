// What one detail panel shows, and where its cursor stands.
#pragma once

struct clsEstMdi {
    int nephew = -1; // sheet; -1: nothing
    int DBrow = 0, DBcol = 0;
    int Bdsp = 0;  // parts: 0 one, 1 all quantities, 2 all amounts
    int Bpos = 0;  // the part shown
    float mds = 1; // zoom
    int mdar = 0;  // 0: used last
    int nextRow = 0, nextCol = 0;
    int Number = 0; // line under the cursor
    int cost = 0;   // side under the cursor
    int gk = 0;     // cost rows are shown
    int selBegin = 0;
};
