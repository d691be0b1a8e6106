// Text in small capitals keeps its letters: the small ones are drawn as capitals of a smaller size.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// The attributes of a letter that is written where others have these, whatever letters those were.
int32_t lookOfLetter(CWpDocument& document, int32_t attrIndex, char16_t letter);

}  // namespace kx
