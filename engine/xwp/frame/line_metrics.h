// How much room a line takes in its frame.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// What the paragraph's line spacing adds below a line, and behind its last line the space after it.
int32_t getSpacingBelow(const CWpDocument& document, const CLine& line, bool withoutSpaceAfter = false);
// Where the room of a placed line ends, in twips below the top of its frame.
int32_t getLineBottom(const CFrame& frame, const CLine& line);

}  // namespace kx
