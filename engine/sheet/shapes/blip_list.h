// The pictures of a workbook, as its drawing objects need them.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/image/bitmap/pixel_block.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class xlsEditContext;
class xlsWorkbook;

// For picture_paint.h. Shared by all objects that show the picture. Null for a missing one, and when there is
// no room. With a size it may have only the pixels for that; else it also has the bytes, for another size or
// colours. If memory is short, other pictures give way.
EngineBitmap* bitmapOfBlip(const xlsWorkbook& workbook, int32_t pictureIndex,
                           std::optional<PixelSize> shown = {});
// Whether it need not decode for this size.
bool isBitmapReady(const xlsWorkbook& workbook, int32_t pictureIndex, std::optional<PixelSize> shown);
// Frees all that these take. False if that is nothing.
bool releaseBitmaps(const xlsWorkbook& workbook);

// The index of the same picture in the target's workbook, where it is added if necessary; -1 for a missing
// picture.
int32_t mapBlip(xlsEditContext& context, int32_t pictureIndex);

}  // namespace kx::sheet
