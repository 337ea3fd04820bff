// How the library reports its own errors: it never hands them to the host, and never ends it.
#pragma once

#include "platform/core/errors.h"

namespace mdi::basMDI {

constexpr char version[] = "1.1.5";
inline QString ErrorFileName; // Errors are written there, if it has a name.

Answer ReportError(const Where &, const Error &, int line);

// The rule of a procedure of the library: const auto report = basMDI::reporting("MDIchild", "Layout");
inline auto reporting(const char *object, const char *procedure)
{
    const Where where(object, procedure);
    const auto rule = [where](const Error &error, int line) { return ReportError(where, error, line); };
    return OnError<std::remove_const_t<decltype(rule)>>(rule, where);
}

}
