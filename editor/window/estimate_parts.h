// What the commands and the frame of the document window share.
#pragma once

#include "protection.h"

class CommandRunner;
class DetailPanels;

struct EstimateParts {
    EstimateWindow &window;
    StoredEstimate &cEst;
    Notices &notices;
    Protection &protection;
    DetailPanels &panels;
    CommandRunner &runner;
};
