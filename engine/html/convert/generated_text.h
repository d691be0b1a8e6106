// The texts that style sheets have before and after elements ("content"): numbers, labels, quotation marks.
#pragma once

#include "engine/html/css/rules.h"
#include "engine/html/parse/element.h"

namespace kx::html {

// Puts them into the tree of the page, as elements with a style of their own. Symbols of icon fonts are left
// out, and so are texts that stand for the marker of a list item.
void WriteGeneratedTexts(HtmlDocumentElement& page, const CssRuleList& rules);

}  // namespace kx::html
