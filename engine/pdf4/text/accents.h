// Letters that a page puts together from an accent and the letter under it, as TeX does.
#pragma once

#include <span>

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// Gives each such letter its accent. The accents themselves are characters no more, only glyphs.
void ComposeAccents(std::span<PdfTextChar> word);

}  // namespace kx::pdf
