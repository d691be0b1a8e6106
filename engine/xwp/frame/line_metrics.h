// The space that a line takes in its frame, beyond its ascent and descent.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct CParaAttr;

// Whether the paragraph's lines have the height of its section's grid. Once the user has set their spacing,
// they have that of their font again.
bool isSpacedByGrid(const CParaAttr& attr);

// In DOC and DOCX files each cell ends with a paragraph. After a nested table an empty one takes no space.
bool takesNoRoom(const CWpDocument& document, const CLine& line);
// Whether this is possible for the line, whatever line is before it.
bool mayTakeNoRoom(const CWpDocument& document, const CLine& line);

// The line spacing below a line and, for the last line of a paragraph, the space after that.
int32_t getSpacingBelow(const CWpDocument& document, const CLine& line, bool withoutSpaceAfter = false);
// The part of that which only sets the line apart from the next: with double spacing, one line of two.
int32_t getSpaceToNextLine(const CWpDocument& document, const CLine& line);
// Text is drawn within its line spacing: this far below the baseline.
int32_t getTextDrop(const CWpDocument& document, const CLine& line);
// Whether the separator of the endnotes is above the line.
bool beginsEndnotes(const CLine& line);
// The space above the line for that separator, or for the top border of a paragraph.
int32_t getRoomAbove(const CWpDocument& document, const CLine& line);
// The bottom of a placed line with its spacing, in twips below the top of its frame.
int32_t getLineBottom(const CFrame& frame, const CLine& line);
// The same for a line whose following text is about to leave the frame: then it shares no border with that.
int32_t getBottomAsLast(const CFrame& frame, const CLine& line);

}  // namespace kx
