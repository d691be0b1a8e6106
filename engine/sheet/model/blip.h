// A picture of the workbook. Shapes, fills and the backgrounds of sheets refer to it by its index.
#pragma once

#include <functional>

#include "engine/common/text/ref_string.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/stored_bytes.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

struct xlsBlip {
    int32_t kind = 0;                     // the format, in the numbers of the reader that set it
    RefString name;                       // its part, in a package
    StoredBytes data;                     // those that were deleted stay for the history
    std::function<SharedBytes()> source;  // reads them in the package, if they are not in `data`

    // What blip_list.h has made of it for the screen.
    std::shared_ptr<EngineBitmap> bitmap;
    PixelSize size;        // its own
    uint32_t drawnAs = 0;  // the number of the last drawing

    // Empty when they cannot be read. Throws EngineError when there is no room.
    SharedBytes loadData() const { return data || !source ? data.read() : source(); }
};

}  // namespace kx::sheet
