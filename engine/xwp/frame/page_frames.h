// The frames through which the text of a page runs, and how they follow each other.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

// Moves the note areas of a page with one column so that they end at the bottom of the column, but not below
// `limit`.
void placeNoteAreasAbove(CPage& page, int32_t limit);
// The note area of the next column after this one that has any. Null without one.
CFrame* findNextLinkedOnPage(const CFrame& frame);

// Puts a line and all that follow it in their frame before the text of another. False for a line in no frame.
bool moveLinesToFrame(CLine& first, CFrame& frame);
// Lays the page out when the frame has lines without a position. False when nothing was laid out.
bool requestPageLayout(const CWpDocument& document, const CFrame& frame);

// Gives every master page this number of columns.
void setMasterColumns(CWpDocument& document, int32_t count);
// Replaces the columns by those of the page setup, with all text in the first one. Null for a page without
// columns.
CFrame* rebuildPageBodyFrames(CPage& page);

}  // namespace kx
