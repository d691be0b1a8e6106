// The first step of text extraction: groups glyphs into words and lines, and thin paths into rules.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// Fills everything but the blocks.
PageContent CollectContent(const DisplayList& items, PixelSize pageSize);

}  // namespace kx::pdf
