// Builds the tree of a page from its tokens, and mends its nesting on the way.
//
// Whatever the page does, a table holds only rows, columns and the markers of row groups, and a row only
// cells. Anything else that is there is put before the table.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/parse/element.h"

namespace kx::html {

// The text is UTF-8. May yield.
std::unique_ptr<HtmlDocumentElement> importHtml(std::string_view text);

}  // namespace kx::html
