// New versions come from a folder that the office names: an outside program copies them when this one has ended.
#pragma once

namespace basQuillon {

void startUpdater();

}
