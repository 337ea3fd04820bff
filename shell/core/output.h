#pragma once

// Where a printout goes. The printer "PDF" counts as paper.
enum class Output { Paper, Preview };
