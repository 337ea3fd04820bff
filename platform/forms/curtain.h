#pragma once

#include <QPointer>
#include <vector>

class QWidget;

// For its scope nobody can read the windows that are open now. They stay as they are, with all that is half typed.
class Curtain {
public:
    Curtain();
    ~Curtain();
    Curtain(const Curtain &) = delete;

private:
    std::vector<QPointer<QWidget>> folds; // A window may close behind it.
};
