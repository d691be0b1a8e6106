// The two changes of which all editing of text consists: a range is cut into a fragment, and a fragment is
// inserted at a place. Each is the inverse of the other.
//
// Both keep paragraph flags, anchors and tracked places true and leave no empty line. They record nothing,
// and lay nothing out unless notes come or go: text_edit.h does that. Other locations are worth nothing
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

// Where text can be inserted for a place: behind a paragraph mark that is the start of the next paragraph, or
// before the mark if it ends the text or a note.
CLocation ToEditablePlace(CLocation place);
// Whether nothing of its text follows the paragraph that ends in this line.
bool EndsText(const CLine& line);

// The paragraph in which the range starts takes in the rest of that in which it ends. The last mark of a text
// stays. Answers the place of the cut; invalid, and nothing happened, unless the end follows the start in one
// text.
CLocation cutFragment(CWpDocument& document, const CRange& range, TextFragment& fragment);
// Answers where the fragment is now.
CRange insertFragment(CWpDocument& document, const CLocation& place, TextFragment fragment);

// The cells of a range, and the heads of the paragraphs that start in it. Nothing else is copied.
TextFragment copyCells(const CRange& range);

// For cells that have left the text, or are about to join it: takes their frames, bookmarks and fields from
// the document into the fragment, and hands them back.
void takeObjects(CWpDocument& document, TextFragment& fragment);
void putObjectsBack(CWpDocument& document, TextFragment& fragment, CPage* page);
// Makes each table that is in the range one part. Answers the range afterwards, which needs layout.
CRange joinTablesIn(CWpDocument& document, const CRange& range);

// ---- Lengths that no layout changes: a divided table counts as one cell.

int32_t countLastingCells(const CRange& range);
// The range of this length from a place on. Invalid when the text ends before.
CRange rangeOfLength(const CLocation& start, int32_t count);

// Every cell of the run, and behind an anchor those of the frame's text, in reading order.
void forEachCellWithin(const CWpDocument& document, CTextCharArray& cells,
                       const std::function<void(CTextChar&)>& visit);

}  // namespace kx
