// The two basic operations of text editing: cutting a range into a fragment, and inserting a fragment at a
// place. Each is the inverse of the other.
//
// Both update paragraph flags, anchors and tracked places, and leave no empty line. They do not record undo,
// and lay text out only if notes are added or removed: for that use text_edit.h. Other locations are invalid
// afterwards.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

// The position for inserting text at a place: after a paragraph mark it is the start of the next paragraph,
// or before the mark if that ends the text or a note.
CLocation ToEditablePlace(CLocation place);
// Whether the paragraph that ends in this line is the last one of its text.
bool EndsText(const CLine& line);

// The paragraphs at the start and the end of the range are joined. The last mark of a text is not cut.
// Returns the place of the cut; invalid, and nothing is changed, unless the end follows the start in the same
// text.
CLocation cutFragment(CWpDocument& document, const CRange& range, TextFragment& fragment);
// Returns the range of the inserted text.
CRange insertFragment(CWpDocument& document, const CLocation& place, TextFragment fragment);

// The cells of a range, and the heads of the paragraphs that start in it. Nothing else is copied.
TextFragment copyCells(const CRange& range);

// Move the frames, bookmarks and fields of the fragment's cells from the document into the fragment, and
// back. For cells that were removed from the text, or will be inserted.
void takeObjects(CWpDocument& document, TextFragment& fragment);
void putObjectsBack(CWpDocument& document, TextFragment& fragment, CPage* page);
// Joins the parts of each table in the range. Returns the new range, which must be laid out.
CRange joinTablesIn(CWpDocument& document, const CRange& range);

// ---- Lengths that do not depend on the layout: a divided table counts as one cell.

int32_t countLastingCells(const CRange& range);
// The range of this length from a place on. Invalid when the text is shorter.
CRange rangeOfLength(const CLocation& start, int32_t count);

// Visits every cell of the run, and after an anchor those of the frame's text, in reading order.
void forEachCellWithin(const CWpDocument& document, CTextCharArray& cells,
                       const std::function<void(CTextChar&)>& visit);

}  // namespace kx
