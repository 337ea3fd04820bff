// A member's rank is a letter, and "A" is the highest: the letters run the other way, so they are never compared.
#pragma once

#include <QString>

struct MemberRank {
    QString letter; // as it is stored

    MemberRank() = default; // It is not known, and stands neither above nor below another one.
    MemberRank(const QString &stored) : letter(stored) {}
    MemberRank(const char *stored) : letter(stored) {}

    bool isKnown() const { return !letter.isEmpty(); }
    bool outranks(const MemberRank &other) const { return isKnown() && letter < other.letter; }
    bool isAtLeast(const MemberRank &other) const { return *this == other || outranks(other); }

    bool operator==(const MemberRank &) const = default;
    void operator<=>(const MemberRank &) const = delete; // Which one is the higher, outranks() says.
};
