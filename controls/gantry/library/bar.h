// The downloader's face: a sunken bar that fills from the left, with the figures in its middle.
#pragma once

#include "platform/controls/containers.h"

namespace gantry {

struct Progress {
    qint64 received;
    qint64 total;
    double seconds; // since the body began to arrive

    float ratio() const { return float(received) / float(total); }
    QString percentText() const;
    QString remainingTimeText() const;
    QString sizeText() const;
};

class Bar : public PictureBox {
public:
    explicit Bar(In);

    void fit(Twips outerWidth, Twips outerHeight);
    void drawFrame();
    void drawProgress(float ratio, const QString &text);

private:
    int columns = 0;
    int rows = 0;
};

}
