// The first step from display items to text: glyphs become words and lines, thin paths rules.
#pragma once

#include "engine/image/bitmap/pixel_block.h"
#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// All but the blocks.
PageContent CollectContent(const DisplayList& items, PixelSize pageSize);

}  // namespace kx::pdf
