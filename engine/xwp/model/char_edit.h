// Changing the characters of a document, and the order of places in it.
//
// An edit marks the line as dirty but does not lay it out: the caller does that when all edits are made
// (layout/reflow.h). The anchors of frames in the line are kept up to date.
#pragma once

#include <cstdint>

#include "engine/xwp/model/location.h"

namespace kx {

class CLine;
class CWpDocument;

// Call this after changing a line's characters without the functions below.
void CharsChanged(CWpDocument& document, CLine& line);

// ---- Edits. False, and nothing changed, for an index beyond the line.

bool insertCharAt(CWpDocument& document, CLine& line, int32_t index, const CTextChar& cell, Undo undo);
// If it is unrecorded, the undo history is dropped, because its records no longer fit the text.
bool insertCharsAt(CWpDocument& document, CLine& line, int32_t index, const CTextCharArray& cells, Undo undo);
// Up to the end of the line at most.
bool deleteChars(CWpDocument& document, CLine& line, int32_t index, int32_t count, Undo undo);

// ---- Order. Within a frame lines are ordered by where they are on the page, unplaced ones last.

// True also when the two cannot be compared.
bool IsPositionBefore(const CLocation& a, const CLocation& b);
// Swaps them when a comes after b, and returns whether it did.
bool OrderPositions(CLocation& a, CLocation& b);
bool OrderLines(CLine*& a, CLine*& b);

// The character after the next one, across lines; with advance the location goes there. Null at the end.
CTextChar* StepToNextChar(CLocation& location, bool advance);

// Whether a note's number is superscript.
bool noteMarkRaised(const CWpDocument& document, const CTextChar& cell);

}  // namespace kx
