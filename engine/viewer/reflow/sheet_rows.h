// Prepares the page of a sheet for the reflow view: each row of its table becomes a line of text, because a
// table does not fit one column.
#pragma once

namespace kx {

class MemoPage;

// Replaces the items of the page. Pictures follow their rows, or are removed if withPictures is false. Items
// that the reflow view cannot show are removed, too.
void RebuildSheetPageItems(MemoPage& page, bool withPictures);

}  // namespace kx
