// Prepares the page of a sheet for the reflow view: each row of its table becomes a line of text, because a
// table does not fit one column.
#pragma once

namespace kx {

class MemoPage;

// Sorts the charts and pictures of the page into reading order: from top to bottom, then from left to right.
// All other items keep their places in the list.
void SortCanvasShapes(MemoPage& page);

// Replaces the items of the page. Pictures follow their rows, or are removed if withPictures is false. Items
// that the reflow view cannot show are removed, too.
void RebuildSheetPageItems(MemoPage& page, bool withPictures);

}  // namespace kx
