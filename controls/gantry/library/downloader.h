// Downloads one file, saves it whole or not at all, and shows its progress.
#pragma once

#include "bar.h"
#include "platform/components/component.h"
#include "platform/network/transfer.h"

namespace gantry {

class DownF final : public Component {
public:
    explicit DownF(ComponentControl &);

    const Members &members() const override;
    void initProperties() override { resize(); }
    void readProperties(const PropertyBag &) override;
    void writeProperties(PropertyBag &) const override;
    void resize() override { surface.fit(extender.width(), extender.height()); }
    bool takesFocus() const override { return false; }

private:
    template<auto get, auto set, quint32 id> static Member marked(const char *name);
    template<auto field, quint32 id> static Member stored(const char *name);
    void markChanged(quint32 id) const;
    Font ambientFont() const { return extender.container()->font(); }
    void setBackColor(Color);
    void Cls();

    void start();
    void cancel() { cancelled = true; }
    void Inet1_StateChanged(Transfer::State);
    void enter(Transfer::State);
    void ReceiveData();
    void readHeader();
    void showProgress();
    void finish();
    void save();
    bool attempt(void (DownF::*work)());

    Bar surface{part()};
    QString address;
    QString folder;
    QString fileName;
    QString stateText;
    QString header;
    QString text;
    qint32 fileSize = 0;
    bool convertsEuc = false;
    bool wantsText = false;
    bool showsTime = true;
    bool showsSize = true;

    // The host may begin the next download inside any event: whoever raises one then looks whether this is still his.
    std::shared_ptr<Transfer> Inet1;
    bool cancelled = false;
    std::optional<double> bodyBegan;
};

}
