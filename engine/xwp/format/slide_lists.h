// Files of slides have no lists: a numbered paragraph goes on after the last one of its kind and level,
// unless it starts with another number, or other text of that level stands between them.
#pragma once

#include <vector>

#include "engine/xwp/text/range.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct CNumberingLevel;
struct CTextChar;

// Whether the paragraph has no text.
bool isBlankItem(CLine& first);
// An item without text is not counted, and has no number. Only where it is all that a placeholder has, its
// number stands before the prompt.
bool numbersEmptyText(const CFrame& text, bool isAllText);
// Whether the paragraph is an item of a slide that gets its number with its text.
bool waitsForNumber(CLine& first);

// For a paragraph's characters, the first that looks like its bullet or number: that of its label, or the
// paragraph mark before which a number waits. The end for a paragraph without either.
std::vector<CTextChar>::const_iterator findLabel(const std::vector<CTextChar>& paragraph,
                                                 const CNumberingLevel* level);

// Joins lists of the slide's text that are one in its file, from the start of the range on. Their labels are
// not changed yet (list_labels.h). Recorded for undo.
void joinSlideLists(CWpDocument& document, const CRange& range);

}  // namespace kx
