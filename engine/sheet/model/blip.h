// A picture of the workbook, which shapes, fills and the backgrounds of sheets name by its index.
#pragma once

#include <functional>

#include "engine/common/text/ref_string.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

struct xlsBlip {
    int32_t kind = 0;  // the format, as its reader names it
    RefString name;    // its part, in a package
    SharedBytes data;  // encoded
    // Reads the bytes when they are first needed.
    std::function<SharedBytes()> source;
    std::shared_ptr<EngineBitmap> bitmap;  // once it has been drawn

    // Empty when they cannot be read.
    const SharedBytes& loadData() {
        if (!data && source) data = source();
        return data;
    }
};

}  // namespace kx::sheet
