// The pictures of a workbook, as its drawing objects need them.
#pragma once

#include <cstdint>

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class xlsEditContext;
class xlsWorkbook;

// For picture_paint.h, which decodes it as large as it is seen. All objects that show the picture share it.
// Null for one that is missing.
EngineBitmap* bitmapOfBlip(const xlsWorkbook& workbook, int32_t pictureIndex);

// The index of the same picture in the target's workbook, which gets it if need be; -1 for one that is
// missing.
int32_t mapBlip(xlsEditContext& context, int32_t pictureIndex);

}  // namespace kx::sheet
