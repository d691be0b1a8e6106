// Text in metafiles, as both players draw it.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/image/metafile/metafile_state.h"

namespace kx {

// Both align the text to a point in pixels, and answer its width there. `advances` are in the units of the
// records, one for each character or byte, or none.

int32_t drawTextW(MetafileCanvas& canvas, VxPoint point, std::u16string_view text,
                  std::span<const int32_t> advances = {});

// In the code page of the font.
int32_t drawTextA(MetafileCanvas& canvas, VxPoint point, std::string_view text,
                  std::span<const int32_t> advances = {});

}  // namespace kx
