// A TABLE becomes a table of the word processor.
//
// The cells are written first and measured then. A table within a cell gets its width only when the outermost
// one has its own.
#pragma once

namespace kx::html {

struct Node;

// Nothing happens for one without cells.
void convertHtmlTable(const Node& table);

}  // namespace kx::html
