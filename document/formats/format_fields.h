// The values of a format file, one after the other. A number that does not fit leaves its field as it was.
#pragma once

#include "print_format.h"

#include "platform/files/file.h"

class FormatFields {
public:
    explicit FormatFields(const QString &path) : file(File::input(path)) {}

    bool atEnd() const { return file.atEnd(); }
    QString line() { return file.line(); }
    QString oldText();                  // A field in the code of the old MS-DOS files.
    QList<double> styleList(int count); // The first number holds flags, and the others are measures.
    void skipFields(int count);
    void skipLines(int count);

    template<class T> T next()
    {
        T value{};
        take(value);
        return value;
    }
    struct Switch { // "True", or a number other than 0
        bool &flag;
    };
    struct Bold { // a switch or a weight
        FontSpec &font;
    };
    template<class... T> void read(T &&...fields) { (take(fields), ...); }
    // Older files hold fewer values, and those that come later may hold more. It answers how many are left.
    template<class... T> int readFirst(int count, T &&...fields)
    {
        ((count-- > 0 ? take(fields) : void()), ...);
        return count;
    }

private:
    void take(QString &text) { file.read(text); }
    void take(bool &flag) { flag = next<QString>() == "True"; }
    void take(int &);
    void take(double &);
    void take(Money &);
    void take(Color &);
    void take(Value &);
    void take(FontSpec::Underline &underline) { underline = FontSpec::underlineOf(switchNumber()); }
    void take(FontSpec::Alignment &);
    void take(Switch it) { it.flag = switchNumber() != 0; }
    void take(Bold);
    int switchNumber();
    std::optional<double> numberUpTo(double limit);

    File file;
};
