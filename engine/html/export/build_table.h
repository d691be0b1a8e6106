// Writes a table as TABLE, TR and TD, with a grid made from the edges of its cells.
#pragma once

#include "engine/html/export/page_writer.h"

namespace kx::html {

// `frame` is the first part of the table; nothing is written for the later ones. `side` is the side at which
// it floats, or empty.
void exportTable(PageWriter& writer, CFrame& frame, std::string_view side);

}  // namespace kx::html
