// Adding and removing pages of the list that the user sees. The observer hears of it; undo records are the
// caller's.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

// A page behind another, with its size, margins and master, empty columns, and if asked for copies of its
// header and footer.
CPage& insertPage(CWpDocument& document, CPage& after, bool withHeaderFooter = true);

enum HeaderFooterPart : uint8_t { kHeaderPart = 1, kFooterPart = 2 };
// Gives a page copies of what another has, in place of its own.
void copyHeaderFooter(CWpDocument& document, CPage& target, const CPage& source,
                      uint8_t parts = kHeaderPart | kFooterPart);

// Puts a frame of the type header or footer on a page in place of the one there; null only removes that.
void setHeaderFooter(CWpDocument& document, CPage& page, HeaderFooterPart part,
                     std::unique_ptr<CFrame> frame);

// With all text and all frames on them. The numbers may come in either order, and reach beyond the last page.
// False when that leaves nothing to delete.
bool deletePages(CWpDocument& document, int32_t first, int32_t last);
// Whether a page has nothing of its own: no text, no notes, no objects, and nothing that the note app keeps.
bool isBlankPage(const CPage& page);

// What the header, the footer and the footnotes of a page leave of a rectangle.
VxRect clipToBodyArea(const CPage& page, VxRect rect);

}  // namespace kx
