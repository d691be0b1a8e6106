// What each page of a section shows beside its own text: the page's borders and its background, which are
// frames of the section's master page.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;
struct CSectionBreak;

// Makes a master page with the frames of this section for one that differs from it in paper and margins.
// Borders keep their distance from the edge or from the text, and a background fills the page. Returns its
// number; that of the section if nothing is to be changed. The old master page stays, since undo returns to
// it.
int32_t fitMasterPage(CWpDocument& document, const CSectionBreak& section, const CSectionBreak& resized);

}  // namespace kx
