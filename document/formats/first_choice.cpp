#include "first_choice.h"

#include "built_in_formats.h"

#include "shell/core/services.h"

namespace basEstimate {

// Places in the text of the print defaults.
static constexpr int formatPlace = 8, paperPlace = 11;

static void put(int place, const QString &text)
{
    services.PrintDefault = services.PrintDefault.leftJustified(place + text.size()).replace(place, text.size(), text);
}

int firstFormat(DocumentKind kind)
{
    const QString code = services.PrintDefault.mid(formatPlace + int(kind), 1);
    return code == "E" ? 1 : code.toInt();
}

void makeFirst(DocumentKind kind, int place)
{
    put(formatPlace + int(kind), place > 0 ? QString::number(place) : " ");
}

int firstStandard()
{
    return services.PrintDefault.mid(paperPlace, 2) == "A4" ? standardA4 : standardB5;
}

void makeFirstStandard(int index)
{
    put(paperPlace, index == standardA4 ? "A4" : "B5");
}

}
