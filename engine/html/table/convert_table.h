// Converts a TABLE to a table of the word processor.
//
// The cells are converted first and then measured. A nested table gets its width only after the outermost
// one.
#pragma once

namespace kx::html {

struct Node;

// Does nothing for a table without cells.
void convertHtmlTable(const Node& table);

}  // namespace kx::html
