// The objects in the headers and footers of a section whose page format the user changes.
#pragma once

#include <optional>

#include "engine/xwp/model/section_break.h"

namespace kx {

class CWpDocument;

// The section's headers and footers for another format: what is in the middle or at the far edge of the page
// is there again, as is text at tabs to these places, and tables are as wide as the text. Those with any of
// this are copies, which have the same text as the old ones (shareHeaderFooter): other sections, and the undo
// history, go on with these.
std::optional<SectionFurniture> fitFurniture(CWpDocument& document, const CSectionBreak& old,
                                             const CSectionBreak& changed);

}  // namespace kx
