// The pictures of a workbook, as its drawing objects need them.
#pragma once

#include <cstdint>

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class xlsEditContext;
class xlsWorkbook;

// For picture_paint.h, which decodes it at the size at which it is shown. Shared by all objects that show the
// picture. Null for a missing picture.
EngineBitmap* bitmapOfBlip(const xlsWorkbook& workbook, int32_t pictureIndex);

// The index of the same picture in the target's workbook, where it is added if necessary; -1 for a missing
// picture.
int32_t mapBlip(xlsEditContext& context, int32_t pictureIndex);

}  // namespace kx::sheet
