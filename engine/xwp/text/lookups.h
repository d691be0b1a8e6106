// Queries on a document's text: its first and last line, paragraphs that share a border box, the formatted
// number of a note.
#pragma once

#include <cstdint>

#include "engine/common/text/ref_string.h"

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;

// Of the pages that the user sees. Null for a document without text.
CLine* getFirstLine(CWpDocument& document);
CLine* getLastLine(CWpDocument& document);
// The last column.
CFrame* findLastFrame(CWpDocument& document);

// Whether two frames are parts of one divided table.
bool IsSameTable(const CFrame& a, const CFrame& b);

// Paragraphs that follow each other with equal borders are drawn as one box. Returns the last line of the box
// that begins with this one, as far as the frame's text is laid out.
CLine* ExtendBorderGroup(const CWpDocument& document, CLine& line);

// The text of a footnote's or endnote's mark; the sub-kind of the mark tells which (NoteSubKind).
// The page with the mark matters during the layout: those behind it are still numbered as before.
RefString formatNoteNumber(const CWpDocument& document, int32_t number, uint8_t subKind,
                           const CPage* page = nullptr);

}  // namespace kx
