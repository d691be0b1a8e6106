// Adds and removes pages of the list that the user sees. The observer is notified; undo records must be made
// by the caller.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

// Inserts a page after another, with its size, margins and master, empty columns, and optionally copies of
// its header and footer.
CPage& insertPage(CWpDocument& document, CPage& after, bool withHeaderFooter = true);

enum HeaderFooterPart : uint8_t { kHeaderPart = 1, kFooterPart = 2 };
// Replaces the header and footer of a page by copies of another's.
void copyHeaderFooter(CWpDocument& document, CPage& target, const CPage& source,
                      uint8_t parts = kHeaderPart | kFooterPart);

// Replaces the header or footer of a page; null removes it.
void setHeaderFooter(CWpDocument& document, CPage& page, HeaderFooterPart part,
                     std::unique_ptr<CFrame> frame);

// Deletes pages with all text and frames on them. The numbers may be in any order, and beyond the last page.
// False when there is nothing to delete.
bool deletePages(CWpDocument& document, int32_t first, int32_t last);
// Whether users have given a note's page a picture behind or above everything, a recording, a name or the
// like.
bool hasNoteData(const CPage& page);
// Whether a page has no text, no notes, no objects, and no data of the note app.
bool isBlankPage(const CPage& page);

// The part of a rectangle outside the header, the footer and the footnotes of a page.
VxRect clipToBodyArea(const CPage& page, VxRect rect);

}  // namespace kx
