// What newer programs keep of a shape beside its records: the whole shape once more, as DrawingML in a package
// of its own ([MS-ODRAW] metroBlob). Some formats of text are only there.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/ppt/model/slide_text.h"

namespace kx::ppt {

constexpr char kNewerShapePart[] = "drs/shapexml.xml";

// Gives the text its strike-through, letter spacing and highlights. Paragraphs that an older program has changed
// since stay as they are, and so does all of it where the package is damaged.
void ApplyNewerFormats(std::span<const uint8_t> package, std::vector<TextParagraph>& paragraphs);

}  // namespace kx::ppt
