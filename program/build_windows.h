#pragma once

namespace basBrisk {

void buildWindows(); // tells the shell which windows this program has

}
