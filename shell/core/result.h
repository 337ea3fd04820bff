// Answers that a caller has to spell out, because true or 0 could be read either way.
#pragma once

enum class [[nodiscard]] Result{Done, Failed};
enum class [[nodiscard]] Access{Allowed, Refused};
