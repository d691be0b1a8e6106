// A sheet does not read well in one column: before its page is laid out for the reflow view, each row of its
// table becomes a line of text.
#pragma once

namespace kx {

class MemoPage;

// In place of the page's items. Pictures follow the rows that they are in, or are left out with
// withPictures unset; so is what the reflow view cannot show.
void RebuildSheetPageItems(MemoPage& page, bool withPictures);

}  // namespace kx
