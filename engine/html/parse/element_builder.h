// Builds the tree of a page from its tokens, and corrects its nesting.
//
// In the tree, a table always contains only rows, columns and the markers of row groups, and a row only
// cells. Other content is moved before the table.
#pragma once

#include <memory>
#include <string_view>

#include "engine/html/parse/element.h"

namespace kx::html {

// The text is UTF-8. May yield.
std::unique_ptr<HtmlDocumentElement> importHtml(std::string_view text);

}  // namespace kx::html
