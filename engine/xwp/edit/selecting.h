// Selects units of text: words, paragraphs, fields, runs of highlighted text, everything.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/xwp/text/range.h"

namespace kx {

class CCaret;
class CFrame;
class CWpDocument;
struct CTextChar;

// ---- Units. Each range is empty where there is none.

// Chinese and Japanese text has no spaces. What lies between two of these signs counts as a word there.
bool IsClauseSign(const CTextChar& cell);
// Up to the white space, the clause signs or the marks on both sides, across line ends.
CRange getWordAt(const CLocation& place);
// Without its label and its mark.
CRange getParagraphAt(const CLocation& place);
// The whole text around a place without its last mark: that of a frame and its linked frames, or of a note,
// without its number.
// Endnotes do not belong to the document's text.
CRange getFlowAt(const CLocation& place);
// With both marks, for a place before one of the field's cells.
CRange getFieldAt(const CLocation& place);

// Marks, and the anchors of what floats beside the text, have no width there: keys pass over them.
bool isInvisible(const CWpDocument& document, const CTextChar& cell);
CLocation skipInvisible(const CLocation& place, Side side);
// With the marks of links, comments and other fields that would stay without text if the range were deleted.
CRange withEmptiedFields(const CRange& range);

// Whether a selection can extend from one line to the other.
bool IsSameText(const CLine& a, const CLine& b);
// The place nearest to `wanted` to which a selection from `anchor` can extend: in the anchor's text, not in a
// table without the anchor, and not between the parts of a table.
CLocation limitSelectionEnd(const CLocation& anchor, CLocation wanted);

// ---- The selection

void selectFlow(CCaret& caret);
// The anchors in the selection of what floats beside a paragraph that is not selected as a whole: that
// belongs to the page, and not to the selected text.
std::vector<CLocation> findFloatsBeside(const CCaret& caret);
// The highlighted text around the caret; unless anyLink, only that of the caret's colour. False without any.
bool selectLinkRun(CCaret& caret, bool anyLink);
// Moves the ends out of fields that cannot be edited.
void adjustSelectionForMarks(CCaret& caret);
bool selectionHasInlineFrame(const CCaret& caret, bool anyFrame);

// ---- Text for the app, as it is seen. Marks and labels are left out.

// Up to the first object after some text.
std::u16string getSelectedText(const CCaret& caret);
// Up to the first list label of a later paragraph.
std::u16string getSelectionTextForLink(const CCaret& caret);
// At most `count` units on one side of the caret or the selection, in whole characters. What stands among the
// letters and is none, a picture or the number of a note, counts as one only if there is a character for it.
std::u16string getTextBeside(const CCaret& caret, Side side, int32_t count, char16_t forObjects = 0);
// For the input method's automatic capitals.
bool isAtSentenceStart(const CCaret& caret);

}  // namespace kx
