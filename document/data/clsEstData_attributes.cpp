// Attributes travel with a line as text. Older files hold them at fixed places, 1-2 link in hexadecimal, 3-5 decimals,
// 6 cut, 7 print mode, 8 part mark, 9-10 part number, 11 upper unit; larger ones as tags: "<S=12<P1=//0<C=1".
#include "clsEstimate.h"
#include "shell/text/number_format.h"

static QString hex(int number, int digits, QChar fill = u'0')
{
    return hexText(number).rightJustified(digits, fill).right(digits);
}

static int unhex(QStringView text)
{
    return std::max(text.toString().remove(u' ').toInt(nullptr, 16), 0);
}

static int digits(const QString &text)
{
    return basQuillon::ToInteger(text);
}

// The text with what stands from the place on replaced.
static QString patched(const QString &text, int place, const QString &with)
{
    return text.left(place).leftJustified(place) + with + text.mid(place + with.size());
}

static bool isTagged(const QString &text)
{
    return text.startsWith(u'<');
}

static qsizetype tagAt(const QString &text, const QString &name)
{
    return text.indexOf(u'<' + name + u'=', 0, Qt::CaseInsensitive);
}

static qsizetype tagEnd(const QString &text, qsizetype at)
{
    const qsizetype next = text.indexOf(u'<', at + 1);
    return next < 0 ? text.size() : next;
}

static QString tagValue(const QString &text, const QString &name)
{
    const qsizetype at = tagAt(text, name);
    return at < 0 ? QString() : text.mid(at + name.size() + 2, tagEnd(text, at) - at - name.size() - 2);
}

static bool isPartMark(const QString &mark)
{
    return mark == PartMark::Head || mark == PartMark::Below;
}

static QString decimalsTag(Side side)
{
    return side == Side::Estimate ? "P1" : "P2";
}

static QString partMark(const QString &tagged)
{
    const qsizetype at = tagAt(tagged, "B");
    return at < 0 ? QString() : tagged.mid(at + 1, 1);
}

void clsEstData::setTag(int line, const QString &name, const QString &value)
{
    QString text = Style(line, Side::Estimate);
    if (!text.isEmpty() && !isTagged(text)) {
        const auto tag = [](const QString &of, const QString &is) {
            return is.isEmpty() ? QString() : u'<' + of + u'=' + is;
        };
        const auto above0 = [](int number) { return number > 0 ? QString::number(number) : QString(); };
        const QString mark = LBui(line);
        text = tag("S", above0(LSec(line))) + tag("P1", LPriod(line, Side::Estimate)) +
               tag("P2", LPriod(line, Side::Cost)) + tag("C", text.mid(5, 1) == "1" ? "1" : "") +
               tag("R", above0(LPrint(line))) +
               (isPartMark(mark) ? tag(mark, QString::number(LBuiNum(line))) : QString()) +
               tag("U", above0(LUpperUnit(line)));
        storeStyle(line, Side::Cost, {});
    }
    const qsizetype found = tagAt(text, name), at = found < 0 ? text.size() : found;
    const QString spelling = found < 0 ? name : text.mid(at + 1, name.size());
    const QString rest = found < 0 ? QString() : text.mid(tagEnd(text, at));
    storeStyle(line, Side::Estimate,
               text.left(at) + (value.isEmpty() ? QString() : u'<' + spelling + u'=' + value) + rest);
}

void clsEstData::storeStyle(int line, Side side, const QString &text, Store store)
{
    QString shared = text;
    if (isPartHead()) { // All its lines lead to the same sheet.
        for (int every = 1; every <= numEnd() && shared.isEmpty(); ++every)
            shared = at(every, side).style;
        for (int every = 1; every <= numEnd(); ++every)
            at(every, side).style = shared;
        dirty = true;
        return;
    }
    QString &old = at(line, side).style;
    const int before = isTagged(old) ? 0 : unhex(old.left(2)), after = isTagged(text) ? 0 : unhex(text.left(2));
    if (before && after && before != after && !mayRelink(line, after, store))
        return;
    dirty = dirty || old != text;
    old = text;
}

bool clsEstData::mayRelink(int line, int block, Store store) const
{
    if (!father || (son(line) > 0 && father->estm(son(line)).own.block == block))
        return true;
    if (store == Store::Raw)
        return father->messages->confirm("データが破損する可能性があります 変更しますか", "変更",
                                         Messages::Exclamation);
    return father->messages->confirm("変更によりデータが破損する可能性があります。開発会社にご連絡ください。\n"
                                     "連絡がつかない場合は「いいえ」を押してください。\nこのまま続けますか",
                                     "データ", Messages::Exclamation);
}

int clsEstData::LSec(int line) const
{
    if (!has(line))
        return 0;
    if (format == 0)
        return this->line(line).block;
    const QString &text = at(line, Side::Estimate).style;
    if (text.isEmpty())
        return 0;
    return isTagged(text) ? digits(tagValue(text, "S")) : unhex(text.left(2));
}

void clsEstData::LSec(int line, int block)
{
    if (!has(line))
        return;
    if (format == 0)
        at(line).block = block;
    else if (block <= 0 && Style(line, Side::Estimate).isEmpty())
        return;
    else if (format > 10)
        setTag(line, "S", block < 1 ? " " : QString::number(block));
    else
        storeStyle(line, Side::Estimate, patched(Style(line, Side::Estimate), 0, hex(block, 2)));
}

void clsEstData::SetStyle(int line, Side side, int block, const QString &text)
{
    if (format > 10)
        LSec(line, block);
    else
        Style(line, side, hex(block, 2) + text);
}

QString clsEstData::LPriod(int line, Side side) const
{
    const QString text = Style(line, Side::Estimate);
    return isTagged(text) ? tagValue(text, decimalsTag(side)) : Style(line, side).mid(2, 3);
}

void clsEstData::LPriod(int line, Side side, const QString &code)
{
    if (format > 10)
        setTag(line, decimalsTag(side), code);
    else
        Style(line, side, patched(Style(line, side), 2, code.rightJustified(3, u'0').right(3)));
}

QString clsEstData::LFigure(int line, Side side, int position) const
{
    return LPriod(line, side).mid(position - 1, 1);
}

void clsEstData::LFigure(int line, Side side, int position, QChar figure)
{
    const QString code = LPriod(line, side);
    if (position > 0)
        LPriod(line, side, patched(code.isEmpty() ? "//0" : code, position - 1, figure));
}

int clsEstData::LPrint(int line) const
{
    const QString text = Style(line, Side::Estimate);
    return digits(isTagged(text) ? tagValue(text, "R") : text.mid(6, 1));
}

void clsEstData::LPrint(int line, int mode)
{
    if (format > 10)
        setTag(line, "R", QString::number(mode));
    else
        Style(line, Side::Estimate, patched(Style(line, Side::Estimate), 6, QString::number(mode).right(1)));
}

int clsEstData::LUpperUnit(int line) const
{
    const QString text = Style(line, Side::Estimate);
    return digits(isTagged(text) ? tagValue(text, "U") : text.mid(10, 1));
}

void clsEstData::LUpperUnit(int line, int flag)
{
    if (format > 10)
        setTag(line, "U", QString::number(flag & 1));
    else
        Style(line, Side::Estimate, patched(Style(line, Side::Estimate), 10, QString::number(flag).right(1)));
}

QString clsEstData::LBui(int line) const
{
    const QString text = Style(line, Side::Estimate);
    return isTagged(text) ? partMark(text) : text.mid(7, 1);
}

void clsEstData::LBui(int line, const QString &mark)
{
    if (format <= 10) {
        Style(line, Side::Estimate, patched(Style(line, Side::Estimate), 7, mark.isEmpty() ? "0" : mark.right(1)));
        return;
    }
    setTag(line, "B", mark.isEmpty() ? QString() : mark);
    QString text = Style(line, Side::Estimate);
    if (const qsizetype at = tagAt(text, "B"); at >= 0 && !mark.isEmpty())
        Style(line, Side::Estimate, text.replace(at + 1, 1, mark.right(1)));
}

int clsEstData::LBuiNum(int line) const
{
    const QString text = Style(line, Side::Estimate);
    return isTagged(text) ? digits(tagValue(text, "B")) : unhex(text.mid(8, 2));
}

void clsEstData::LBuiNum(int line, int number)
{
    dirty = true;
    if (number <= 0 || !has(line))
        return;
    if (format > 10)
        setTag(line, "b", QString::number(number));
    else
        Style(line, Side::Estimate, patched(Style(line, Side::Estimate), 7, u'b' + hex(number, 2)));
}

bool clsEstData::Lcut(int line) const
{
    const QString text = Style(line, Side::Estimate);
    return isTagged(text) ? digits(tagValue(text, "C")) != 0 : text.mid(5, 1) == "1";
}

QString clsEstData::LUnit(int line, Side side) const
{
    if (format <= 10 && !isTagged(Style(line, Side::Estimate)))
        return Style(line, side).mid(2);
    if (side == Side::Cost)
        return LPriod(line, Side::Cost);
    return LPriod(line, Side::Estimate) + (Lcut(line) ? u'1' : u'0') + hex(LPrint(line), 1) +
           (u' ' + LBui(line)).right(1) + hex(LBuiNum(line), 2) + hex(LUpperUnit(line), 1);
}

void clsEstData::LUnit(int line, Side side, const QString &packed)
{
    if (!has(line))
        return;
    const int link = LSec(line);
    if (format <= 10 && !isTagged(Style(line, Side::Estimate))) {
        Style(line, side, hex(link, 2, u' ') + packed);
        return;
    }
    if (side == Side::Cost) {
        LPriod(line, Side::Cost, packed.left(3));
        return;
    }
    const QString cost = LPriod(line, Side::Cost);
    at(line, Side::Cost).style = "  " + cost;
    at(line, Side::Estimate).style = "  " + packed;
    setTag(line, "S", link > 0 ? QString::number(link) : QString());
}

QString clsEstData::packed() const
{
    return ("//0" + own.priod[Side::Estimate]).right(3) + (own.cut ? u'1' : u'0') + QString::number(own.print) +
           (u' ' + own.part).right(1) + hex(own.parts, 2) + QString::number(own.upperUnit);
}

QString clsEstData::hUnit(int level, Side side) const
{
    const clsEstData *sheet = above(level);
    if (!sheet)
        return {};
    const Level &it = sheet->own;
    const auto code = [&](Side of) { return ("//0" + it.priod[of]).right(3); };
    if (level == 0 || format <= 10)
        return side == Side::Cost ? code(Side::Cost) : sheet->packed();
    QString text = "<P1=" + code(Side::Estimate) + "<P2=" + code(Side::Cost);
    if (it.cut)
        text += "<C=1";
    if (it.print)
        text += "<R=" + QString::number(it.print);
    if (isPartMark(it.part))
        text += u'<' + it.part + u'=' + QString::number(it.parts);
    if (it.upperUnit > 0)
        text += "<U=" + QString::number(it.upperUnit);
    return text;
}

void clsEstData::hUnit(int level, Side side, const QString &text)
{
    clsEstData *sheet = above(level);
    if (!sheet)
        return;
    Level &it = sheet->own;
    if (isTagged(text)) {
        for (const Side each : bothSides)
            it.priod[each] = ("//0" + tagValue(text, decimalsTag(each))).right(3);
        it.cut = tagValue(text, "C") == "1";
        it.print = digits(tagValue(text, "R"));
        it.part = partMark(text);
        it.parts = digits(tagValue(text, "B"));
        it.upperUnit = digits(tagValue(text, "U"));
        return;
    }
    it.priod[side] = text.isEmpty() ? "//0" : text.left(3);
    if (side == Side::Cost)
        return;
    it.cut = text.mid(3, 1) == "1";
    it.print = digits(text.mid(4, 1));
    it.part = text.mid(5, 1).trimmed();
    it.parts = unhex(text.mid(6, 2));
    it.upperUnit = digits(text.mid(8, 1));
}

// A line's marks stand in the cost side's note, a sign and one character: "#2" subtotal, "_1" left out, "!N" no number.

static int markAt(const QString &note, QChar sign)
{
    const qsizetype at = note.indexOf(sign);
    return at < 0 ? 0 : note.mid(at + 1, 1).toInt();
}

static void setMark(QString &note, QChar sign, int level)
{
    const qsizetype at = note.indexOf(sign);
    const QString mark = level > 0 ? sign + QString::number(level).left(1) : QString();
    if (at < 0)
        note += mark;
    else
        note.replace(at, 2, mark);
}

int clsEstData::MidleTotal(int line) const
{
    return has(line) ? markAt(at(line, Side::Cost).note, u'#') : 0;
}
int clsEstData::UnCalcLine(int line) const
{
    return has(line) ? markAt(at(line, Side::Cost).note, u'_') : 0;
}

void clsEstData::MidleTotal(int line, int level)
{
    dirty = true;
    if (has(line))
        setMark(at(line, Side::Cost).note, u'#', level);
}

void clsEstData::UnCalcLine(int line, int level)
{
    dirty = true;
    if (has(line))
        setMark(at(line, Side::Cost).note, u'_', level);
}

bool clsEstData::LNumbering(int line) const
{
    if (!has(line))
        return false;
    const QString &note = at(line, Side::Cost).note;
    const qsizetype sign = note.indexOf(u'!');
    return sign < 0 || note.mid(sign + 1, 1) != "N";
}

void clsEstData::LNumbering(int line, bool numbered)
{
    dirty = true;
    if (!has(line))
        return;
    QString &note = at(line, Side::Cost).note;
    const qsizetype sign = note.indexOf(u'!');
    if (!numbered) {
        if (sign < 0)
            note += "!N";
        else
            note.replace(sign + 1, 1, "N");
        return;
    }
    if (sign < 0)
        return;
    qsizetype end = sign + 1;
    if (note.mid(end, 1) == "N")
        ++end;
    else
        while (end < note.size() && note[end].isDigit())
            ++end;
    note.remove(sign + 1, end - sign - 1);
}
