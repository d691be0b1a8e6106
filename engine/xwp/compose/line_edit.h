// Moving characters from line to line, and lines from frame to frame. The text stays the same: tracked places
// and anchored frames stay with their characters. A line whose characters change becomes dirty.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// The characters from an index on go to the front of `next`, or into a new line of the same paragraph.
// Answers that line; null when there are none.
CLine* splitLine(CWpDocument& document, CLine& line, int32_t index, CLine* next = nullptr);
// The first characters of a line go to the end of another. False unless it has that many.
bool moveLeadingChars(CWpDocument& document, CLine& line, int32_t count, CLine& target);
// Destroys a line without characters. Its places and its section go to the next line.
void removeEmptyLine(CWpDocument& document, CLine& line);
// Takes the place away from a line and from those behind it in its frame.
void resetLinesFrom(CLine& line);

// A line and those behind it in its frame go to the front of another frame's text. Both cost as much as the
// shorter side of the cut, however long the other is.
void moveTailToFrame(CLine& first, CFrame& target);
// All lines of a frame go to the end of another's.
void moveTextToFrame(CFrame& source, CFrame& target);

// Null at the ends of the text.
CLine* getNextNonEmpty(const CLine& line);
CLine* getPrevNonEmpty(const CLine& line);

}  // namespace kx
