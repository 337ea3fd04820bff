// How the library reports its own errors: it never hands them to the host, and never ends it.
#pragma once

#include "platform/core/errors.h"

#include <optional>

namespace mdi::basMDI {

constexpr int major = 1, minor = 1, revision = 5;
extern QString ErrorFileName; // Errors are written there, if it has a name.

// 1 again, 2 next line, 3 leave the procedure, 0 nothing to report.
int ReportError(const QString &object, const QString &procedure, const Error &, std::optional<int> line = {},
                std::optional<QString> message = {});
void ErrorSave(const QString &object, const QString &procedure, int number, int line, const QString &message);

// The rule of a procedure of the library: const auto report = basMDI::reporting("MDIchild", "Layout");
inline auto reporting(const char *object, const char *procedure)
{
    const auto rule = [object, procedure](const Error &error, int line) {
        switch (ReportError(QString::fromUtf8(object), QString::fromUtf8(procedure), error, line)) {
        case 1: return Answer::Retry;
        case 2: return Answer::Next;
        default: return Answer::Leave;
        }
    };
    return OnError<std::remove_const_t<decltype(rule)>>(rule, Where(object, procedure));
}

}
