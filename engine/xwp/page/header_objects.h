// The objects in the headers and footers of a section whose page format the user changes.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/xwp/model/section_break.h"

namespace kx {

class CPage;
class CWpDocument;

// The section's headers and footers for another format: what is in the middle or at the far edge of the page
// is there again, as is text at tabs to these places, and tables are as wide as the text. Those with any of
// this are copies, which have the same text as the old ones (shareHeaderFooter): other sections, and the undo
// history, go on with these.
std::optional<SectionFurniture> fitFurniture(CWpDocument& document, const CSectionBreak& old,
                                             const CSectionBreak& changed);

// A header or footer for sections. What is anchored in it is in the document, and leaves that when neither a
// section nor the undo history has the header any more.
std::shared_ptr<CFrame> ownWithObjects(CWpDocument& document, std::unique_ptr<CFrame> header);
// For a section that is to keep the header and footer that a page has of its own.
SectionFurniture copyFurniture(CWpDocument& document, const CPage& page);
// Those that it has, of the six.
std::vector<std::shared_ptr<CFrame>*> getHeadersOf(SectionFurniture& furniture);

}  // namespace kx
