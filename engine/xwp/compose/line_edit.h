// Moving characters from line to line, and lines from frame to frame. The text stays the same: tracked places
// and anchored frames stay with their characters. A line whose characters change becomes dirty.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// Moves the characters from an index on to the front of `next`, or into a new line of the same paragraph.
// Returns this line; null when there are no such characters.
CLine* splitLine(CWpDocument& document, CLine& line, int32_t index, CLine* next = nullptr);
// Moves the first characters of a line to the end of another. False if there are not that many.
bool moveLeadingChars(CWpDocument& document, CLine& line, int32_t count, CLine& target);
// Destroys a line without characters. Its tracked places and its section move to the next line.
void removeEmptyLine(CLine& line);
// Clears the positions of a line and of those after it in its frame.
void resetLinesFrom(CLine& line);

// Moves a line and those after it to the front of another frame's text. The time depends only on the shorter
// of the two parts.
void moveTailToFrame(CLine& first, CFrame& target);
// Moves all lines of a frame to the end of another's text.
void moveTextToFrame(CFrame& source, CFrame& target);

// Null at the ends of the text.
CLine* getNextNonEmpty(const CLine& line);
CLine* getPrevNonEmpty(const CLine& line);

}  // namespace kx
