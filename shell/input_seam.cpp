#include "input_seam.h"

std::function<std::unique_ptr<InputMethod>()> newInputMethod = [] { return std::make_unique<InputMethod>(); };
std::function<void()> DicLoad = [] {}, DicSave = [] {};
