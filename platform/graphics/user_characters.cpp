#include "user_characters.h"

#include "platform/files/file.h"

#include <optional>

static std::optional<QByteArray> bytes;
static int reloads = 0;

const QByteArray &UserCharacters::font()
{
    if (!bytes) {
        bytes.emplace();
        tried([] { bytes = File::content(folder + fileName); });
    }
    return *bytes;
}

void UserCharacters::reload()
{
    bytes.reset();
    ++reloads;
}

int UserCharacters::edition()
{
    return reloads;
}
