// Pastes cells into a table. Commands as in table_commands.h.
#pragma once

#include <string_view>

namespace kx {

class CClipContent;
class CWpDocument;

// Whole rows become new ones above that of the caret, and whole columns new ones before its column. The texts
// of other cells come into those from the caret's cell on, for which the table grows. They replace those of
// selected cells, repeated as necessary, but where they are more than these, they also go on beyond them. The
// text of a single cell comes to the caret. Each text comes into the column that it had; what only completes
// the copied block comes into no cell that is there.
//
// Texts that nobody has selected are replaced by cells of the same table alone. False, and nothing is
// changed, where others would do that, or find text in a frame: they come to the caret as a table.
bool pasteCells(CWpDocument& document, const CClipContent& clip);
// The same with text in the form of common/text/tabbed_text.h, which is from elsewhere and gets the look of
// the cells. False, too, for a single field, and outside of tables.
bool pasteFields(CWpDocument& document, std::u16string_view text);

}  // namespace kx
