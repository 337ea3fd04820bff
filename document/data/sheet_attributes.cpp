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

static QString partMark(const QString &tagged)
{
    const qsizetype at = tagAt(tagged, "B");
    return at < 0 ? QString() : tagged.mid(at + 1, 1);
}

void clsEstData::setTag(int line, const QString &name, const QString &value)
{
    QString text = Style(line, 0);
    if (!text.isEmpty() && !isTagged(text)) {
        const auto tag = [](const QString &of, const QString &is) {
            return is.isEmpty() ? QString() : u'<' + of + u'=' + is;
        };
        const auto above0 = [](int number) { return number > 0 ? QString::number(number) : QString(); };
        const QString mark = LBui(line);
        text = tag("S", above0(LSec(line))) + tag("P1", LPriod(line, 0)) + tag("P2", LPriod(line, 1)) +
               tag("C", text.mid(5, 1) == "1" ? "1" : "") + tag("R", above0(LPrint(line))) +
               (mark == "B" || mark == "b" ? tag(mark, QString::number(LBuiNum(line))) : QString()) +
               tag("U", above0(LUpperUnit(line)));
        storeStyle(line, 1, {});
    }
    const qsizetype found = tagAt(text, name), at = found < 0 ? text.size() : found;
    const QString spelling = found < 0 ? name : text.mid(at + 1, name.size());
    const QString rest = found < 0 ? QString() : text.mid(tagEnd(text, at));
    storeStyle(line, 0, text.left(at) + (value.isEmpty() ? QString() : u'<' + spelling + u'=' + value) + rest);
}

void clsEstData::storeStyle(int line, int side, const QString &text)
{
    QString shared = text;
    if (own.part == "B") { // its lines lead to the same sheet
        for (int every = 1; every <= numEnd() && shared.isEmpty(); ++every)
            shared = at(every, side).style;
        for (int every = 1; every <= numEnd(); ++every)
            at(every, side).style = shared;
        dirty = true;
        return;
    }
    QString &old = at(line, side).style;
    const int before = isTagged(old) ? 0 : unhex(old.left(2)), after = isTagged(text) ? 0 : unhex(text.left(2));
    if (before && after && before != after && !mayRelink(line, after))
        return;
    dirty = dirty || old != text;
    old = text;
}

bool clsEstData::mayRelink(int line, int block) const
{
    if (!father || (son(line) > 0 && father->estm(son(line)).own.block == block))
        return true;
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
    const QString &text = at(line, 0).style;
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
    else if (block <= 0 && Style(line, 0).isEmpty())
        return;
    else if (format > 10)
        setTag(line, "S", block < 1 ? " " : QString::number(block));
    else
        storeStyle(line, 0, patched(Style(line, 0), 0, hex(block, 2)));
}

void clsEstData::SetStyle(int line, int side, int block, const QString &text)
{
    if (format > 10)
        LSec(line, block);
    else
        Style(line, side, hex(block, 2) + text);
}

QString clsEstData::LPriod(int line, int side) const
{
    const QString text = Style(line, 0);
    return isTagged(text) ? tagValue(text, side ? "P2" : "P1") : Style(line, side).mid(2, 3);
}

void clsEstData::LPriod(int line, int side, const QString &code)
{
    if (format > 10)
        setTag(line, side ? "P2" : "P1", code);
    else
        Style(line, side, patched(Style(line, side), 2, code.rightJustified(3, u'0').right(3)));
}

QString clsEstData::LFigure(int line, int side, int position) const
{
    return LPriod(line, side).mid(position - 1, 1);
}

void clsEstData::LFigure(int line, int side, int position, QChar figure)
{
    const QString code = LPriod(line, side);
    if (position > 0)
        LPriod(line, side, patched(code.isEmpty() ? "//0" : code, position - 1, figure));
}

int clsEstData::LPrint(int line) const
{
    const QString text = Style(line, 0);
    return digits(isTagged(text) ? tagValue(text, "R") : text.mid(6, 1));
}

void clsEstData::LPrint(int line, int mode)
{
    if (format > 10)
        setTag(line, "R", QString::number(mode));
    else
        Style(line, 0, patched(Style(line, 0), 6, QString::number(mode).right(1)));
}

int clsEstData::LUpperUnit(int line) const
{
    const QString text = Style(line, 0);
    return digits(isTagged(text) ? tagValue(text, "U") : text.mid(10, 1));
}

void clsEstData::LUpperUnit(int line, int flag)
{
    if (format > 10)
        setTag(line, "U", QString::number(flag & 1));
    else
        Style(line, 0, patched(Style(line, 0), 10, QString::number(flag).right(1)));
}

QString clsEstData::LBui(int line) const
{
    const QString text = Style(line, 0);
    return isTagged(text) ? partMark(text) : text.mid(7, 1);
}

void clsEstData::LBui(int line, const QString &mark)
{
    if (format <= 10) {
        Style(line, 0, patched(Style(line, 0), 7, mark.isEmpty() ? "0" : mark.right(1)));
        return;
    }
    setTag(line, "B", mark.isEmpty() ? QString() : mark);
    QString text = Style(line, 0);
    if (const qsizetype at = tagAt(text, "B"); at >= 0 && !mark.isEmpty())
        Style(line, 0, text.replace(at + 1, 1, mark.right(1)));
}

int clsEstData::LBuiNum(int line) const
{
    const QString text = Style(line, 0);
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
        Style(line, 0, patched(Style(line, 0), 7, u'b' + hex(number, 2)));
}

bool clsEstData::Lcut(int line) const
{
    const QString text = Style(line, 0);
    return isTagged(text) ? digits(tagValue(text, "C")) != 0 : text.mid(5, 1) == "1";
}

QString clsEstData::LUnit(int line, int side) const
{
    if (format <= 10 && !isTagged(Style(line, 0)))
        return Style(line, side).mid(2);
    if (side == 1)
        return LPriod(line, 1);
    return LPriod(line, 0) + (Lcut(line) ? u'1' : u'0') + hex(LPrint(line), 1) + (u' ' + LBui(line)).right(1) +
           hex(LBuiNum(line), 2) + hex(LUpperUnit(line), 1);
}

void clsEstData::LUnit(int line, int side, const QString &packed)
{
    if (!has(line))
        return;
    const int link = LSec(line);
    if (format <= 10 && !isTagged(Style(line, 0))) {
        Style(line, side, hex(link, 2, u' ') + packed);
        return;
    }
    if (side == 1) {
        LPriod(line, 1, packed.left(3));
        return;
    }
    const QString cost = LPriod(line, 1);
    at(line, 1).style = "  " + cost;
    at(line, 0).style = "  " + packed;
    setTag(line, "S", link > 0 ? QString::number(link) : QString());
}

QString clsEstData::packed() const
{
    return ("//0" + own.priod[0]).right(3) + (own.cut ? u'1' : u'0') + QString::number(own.print) +
           (u' ' + own.part).right(1) + hex(own.parts, 2) + QString::number(own.upperUnit);
}

QString clsEstData::hUnit(int level, int side) const
{
    const clsEstData *sheet = above(level);
    if (!sheet)
        return {};
    const Level &it = sheet->own;
    const auto code = [&](int of) { return ("//0" + it.priod[size_t(of)]).right(3); };
    if (level == 0 || format <= 10)
        return side ? code(1) : sheet->packed();
    QString text = "<P1=" + code(0) + "<P2=" + code(1);
    if (it.cut)
        text += "<C=1";
    if (it.print)
        text += "<R=" + QString::number(it.print);
    if (it.part == "B" || it.part == "b")
        text += u'<' + it.part + u'=' + QString::number(it.parts);
    if (it.upperUnit > 0)
        text += "<U=" + QString::number(it.upperUnit);
    return text;
}

void clsEstData::hUnit(int level, int side, const QString &text)
{
    clsEstData *sheet = above(level);
    if (!sheet)
        return;
    Level &it = sheet->own;
    if (isTagged(text)) {
        for (int code = 0; code < 2; ++code)
            it.priod[size_t(code)] = ("//0" + tagValue(text, code ? "P2" : "P1")).right(3);
        it.cut = tagValue(text, "C") == "1";
        it.print = digits(tagValue(text, "R"));
        it.part = partMark(text);
        it.parts = digits(tagValue(text, "B"));
        it.upperUnit = digits(tagValue(text, "U"));
        return;
    }
    it.priod[size_t(side)] = text.isEmpty() ? "//0" : text.left(3);
    if (side == 1)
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
    return has(line) ? markAt(at(line, 1).note, u'#') : 0;
}
int clsEstData::UnCalcLine(int line) const
{
    return has(line) ? markAt(at(line, 1).note, u'_') : 0;
}

void clsEstData::MidleTotal(int line, int level)
{
    dirty = true;
    if (has(line))
        setMark(at(line, 1).note, u'#', level);
}

void clsEstData::UnCalcLine(int line, int level)
{
    dirty = true;
    if (has(line))
        setMark(at(line, 1).note, u'_', level);
}

bool clsEstData::LNumbering(int line) const
{
    if (!has(line))
        return false;
    const QString &note = at(line, 1).note;
    const qsizetype sign = note.indexOf(u'!');
    return sign < 0 || note.mid(sign + 1, 1) != "N";
}

void clsEstData::LNumbering(int line, bool numbered)
{
    dirty = true;
    if (!has(line))
        return;
    QString &note = at(line, 1).note;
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
