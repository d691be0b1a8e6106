// Questions about a document's text: where it begins and ends, which paragraphs share a box, what the number
// of a note reads.
#pragma once

#include <cstdint>

#include "engine/common/text/ref_string.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// Of the pages that the user sees. Null for a document without text.
CLine* getFirstLine(CWpDocument& document);
CLine* getLastLine(CWpDocument& document);
// The last column.
CFrame* findLastFrame(CWpDocument& document);

// Whether two frames are parts of one divided table.
bool IsSameTable(const CFrame& a, const CFrame& b);

// Paragraphs that follow each other with equal borders are drawn as one box. The last line of the box that
// begins with this one, no further than the frame's text is composed.
CLine* ExtendBorderGroup(const CWpDocument& document, CLine& line);

// The text of a footnote's or endnote's mark; the sub-kind of the mark tells which (NoteSubKind).
RefString formatNoteNumber(const CWpDocument& document, int32_t number, uint8_t subKind);

}  // namespace kx
