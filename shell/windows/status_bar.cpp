#include "status_bar.h"

#include "shell/core/input_seam.h"
#include "shell/core/typing.h"

#include "platform/forms/form.h"
#include "platform/forms/screen.h"

#include <map>

namespace {

QString alert;

constexpr Twips cell = 300, margin = 60;
constexpr int cells = 5;

const Picture &pictureOf(const char *name)
{
    static std::map<const char *, Picture> known;
    Picture &picture = known[name];
    if (picture.isEmpty())
        picture = Picture::resource(QString(":/icons/%1.svg").arg(name));
    return picture;
}

const char *keyModePicture()
{
    if (!typing.InputRoma || Keyboard::toggled(Keys::Kana))
        return "keys-2";
    return typing.InputEisu ? "keys-0" : "keys-1";
}

Mouse fromPart(const Control &part, Mouse mouse)
{
    mouse.x += part.left();
    mouse.y += part.top();
    return mouse;
}

}

StatusBar::StatusBar(In form)
    : PictureBox(form, "pctStatus", {0, 0, 0, cell * 1.2}), lblStatus(this, "lblStatus", {}, "", {.transparent = true}),
      pctKana(this, "pctKana", {0, 0, cell * cells, cell}, "",
              {.visible = false, .toolTip = "ひらがな・カタカナ・半角、キーの種類、自動変換"})
{
    setDock(Bottom);
    lblStatus.on.mouseDown = [this](const Mouse &m) { on.mouseDown.raise(*this, fromPart(lblStatus, m)); };
    lblStatus.on.mouseUp = [this](const Mouse &m) { on.mouseUp.raise(*this, fromPart(lblStatus, m)); };
    lblStatus.on.click = [this] { on.click.raise(*this); };
    pctKana.on.mouseDown = {this, &StatusBar::KanaIndicatorClick};
    pctKana.on.mouseUp = [this] { paintButtons(0); };
    on.resize = [this] { fit(KanaOn); };
}

void StatusBar::fit(bool withCells)
{
    const QSizeF inner = innerSize();
    KanaOn = withCells && typing.InputFep;
    const Twips right = Twips(inner.width()) - margin, start = KanaOn ? right - cell * cells : right;
    const Twips high = Twips(lblStatus.font().height());
    lblStatus.place({margin, (inner.height() - high) / 2, std::max(0.F, start - 2 * margin), high});
    pctKana.move(right - cell * cells, (Twips(inner.height()) - cell) / 2);
    pctKana.setVisible(KanaOn);
    if (KanaOn)
        for (const Cell each : {Buttons, KeyMode, Automatic})
            paintCell(each);
}

void StatusBar::paint(const char *picture, int first, int count)
{
    pctKana.draw(pictureOf(picture), first * cell, 0, count * cell, cell);
}

void StatusBar::paintButtons(int pressed)
{
    static constexpr const char *pictures[] = {"kana-0", "kana-1", "kana-2", "kana-3"};
    paint(pictures[pressed], Buttons, 3);
}

void StatusBar::paintCell(Cell which)
{
    switch (which) {
    case Buttons: return paintButtons(0);
    case KeyMode: return paint(keyModePicture(), KeyMode, 1);
    case Automatic: return paint(typing.InputAuto ? "auto-1" : "auto-0", Automatic, 1);
    }
}

void StatusBar::KanaIndicatorClick(const Mouse &mouse)
{
    const int hit = int(mouse.x / cell);
    if (mouse.button != MouseButton::Left)
        return on.mouseDown.raise(*this, fromPart(pctKana, mouse));
    if (!typing.InputFep || hit < 0 || hit >= cells)
        return;
    if (hit < KeyMode) {
        inputMethod->setKana(InputMethod::Kana(hit));
        return paintButtons(hit + 1);
    }
    if (hit == KeyMode)
        return basQuillon::nextKeyMode();
    typing.InputAuto = !typing.InputAuto;
    basQuillon::KanaIndicator(Automatic);
}

void StatusBar::showText()
{
    const QString &own = !ConstMsg.isEmpty() ? ConstMsg : !message.isEmpty() ? message : lasting;
    const QString text = QString(alert.isEmpty() ? own : alert).replace('&', "&&");
    if (text == lblStatus.caption())
        return;
    lblStatus.setCaption(text);
    lblStatus.refresh(); // long work goes on without another event
}

namespace basQuillon {

void StatusMessage(Form &form, const QString &text)
{
    auto *bar = form.isLoaded() ? form.find<StatusBar>("pctStatus") : nullptr;
    if (!bar)
        return;
    bar->message = text;
    bar->showText();
}

void StatusAlert(const QString &text)
{
    if (std::exchange(alert, text) == text)
        return;
    for (const auto &form : Form::all()) {
        auto *bar = form->find<StatusBar>("pctStatus");
        if (!bar)
            continue;
        bar->showText();
        if (bar->visible() && !bar->isShownForAlert)
            continue;
        bar->isShownForAlert = !text.isEmpty();
        form->on.resize.raise(*form);
    }
}

void StatusResize(StatusBar &bar, bool withCells)
{
    bar.fit(withCells);
}

void KanaIndicator(StatusBar::Cell changed)
{
    for (const auto &form : Form::all())
        if (auto *bar = form->find<StatusBar>("pctStatus"); bar && bar->KanaOn)
            bar->paintCell(changed);
}

void nextKeyMode()
{
    const bool roma = !typing.InputEisu, eisu = roma && typing.InputRoma;
    typing.InputRoma = roma;
    typing.InputEisu = eisu;
    KanaIndicator(StatusBar::KeyMode);
}

}
