// Files of slides have no lists: a numbered paragraph goes on after the last one of its kind and level,
// unless it starts with another number, or other text of that level stands between them.
#pragma once

#include "engine/xwp/text/range.h"

namespace kx {

class CLine;
class CWpDocument;

// Whether the paragraph has no text, so that its file shows no label there and does not count it.
bool isBlankItem(CLine& first);
// Whether it is such a paragraph that the file numbers as soon as it has text. Until then it has no label.
bool waitsForNumber(CLine& first);

// Joins lists of the slide's text that are one in its file, from the start of the range on. Their labels are
// not changed yet (list_labels.h). Recorded for undo.
void joinSlideLists(CWpDocument& document, const CRange& range);

}  // namespace kx
