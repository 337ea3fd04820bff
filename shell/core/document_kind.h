#pragma once

// Files, tables and rights count the kinds by these numbers.
enum class DocumentKind { Estimate, Bill };
