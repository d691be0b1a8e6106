// The space before and after paragraphs, as it is seen: a text that is shown smaller (text/text_scale.h) has
// it in the scale of its letters.
#pragma once

#include <cstdint>

namespace kx {

class CLine;
class CWpDocument;

// Before the paragraph that begins with the line, and after the one that ends there.
int32_t getSpaceBefore(const CWpDocument& document, const CLine& line);
int32_t getSpaceAfter(const CWpDocument& document, const CLine& line);

}  // namespace kx
