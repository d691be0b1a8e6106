// The frames through which the text of a page runs, and how they follow each other.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

// Puts the note areas of a page with one column below their columns, or above the limit where those end
// higher.
void placeNoteAreasAbove(CPage& page, int32_t limit);
// The next frame of the list that has a note area on this page: that area. Null without one.
CFrame* findNextLinkedOnPage(const CFrame& frame);

// Puts a line and all that follow it in their frame before the text of another. False for a line in no frame.
bool moveLinesToFrame(CLine& first, CFrame& frame);
// Has the page composed when the frame has lines without a place. False when there is nothing to do, or
// nobody to do it.
bool requestPageLayout(const CWpDocument& document, const CFrame& frame);

// Gives every master page this number of columns.
void setMasterColumns(CWpDocument& document, int32_t count);
// Makes the columns afresh, as the page setup has them. Their text begins in the first one. Null for a page
// without any.
CFrame* rebuildPageBodyFrames(CPage& page);

}  // namespace kx
