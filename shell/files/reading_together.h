// For its scope, each settings file is read once: a window that opens asks the same few files for many sections, and
// each reading may wait for a server.
#pragma once

namespace basQuillon {

class [[nodiscard]] ReadingTogether {
public:
    ReadingTogether();
    ~ReadingTogether();
    ReadingTogether(const ReadingTogether &) = delete;
};

}
