// A table as TABLE, TR and TD, over the grid that the edges of its cells make.
#pragma once

#include "engine/html/export/page_writer.h"

namespace kx::html {

// The whole table, from its first part; nothing for a later one. `side` is where it floats, or empty.
void exportTable(PageWriter& writer, CFrame& frame, std::string_view side);

}  // namespace kx::html
