// How much room a line takes in its frame.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// Text documents end each cell with a paragraph. Behind a table it takes no room while it is empty.
bool takesNoRoom(const CWpDocument& document, const CLine& line);
// Whether the line might, with another one before it.
bool mayTakeNoRoom(const CWpDocument& document, const CLine& line);

// What the paragraph's line spacing adds below a line, and behind its last line the space after it.
int32_t getSpacingBelow(const CWpDocument& document, const CLine& line, bool withoutSpaceAfter = false);
// Text is drawn in the middle of its line's spacing: how far below the baseline.
int32_t getTextDrop(const CWpDocument& document, const CLine& line);
// Whether the separator of the endnotes is above the line.
bool beginsEndnotes(const CLine& line);
// What that separator, or the upper border of a word processor's paragraph, pushes the line down.
int32_t getRoomAbove(const CWpDocument& document, const CLine& line);
// Where the room of a placed line ends, in twips below the top of its frame.
int32_t getLineBottom(const CFrame& frame, const CLine& line);

}  // namespace kx
