// What each page of a section shows beside its own text: the page's borders and its background, which are
// frames of the section's master page.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;
struct CSectionBreak;

// Gives a section that differs from `section` in paper and margins master pages with the same frames. Borders
// keep their distance from the edge or from the text, and a background fills the page. The old master pages
// stay, since undo returns to them.
void fitMasterPages(CWpDocument& document, const CSectionBreak& section, CSectionBreak& resized);

}  // namespace kx
