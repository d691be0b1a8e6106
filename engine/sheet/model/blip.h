// A picture of the workbook. Shapes, fills and the backgrounds of sheets refer to it by its index.
#pragma once

#include <functional>

#include "engine/common/text/ref_string.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

struct xlsBlip {
    int32_t kind = 0;  // the format, in the numbers of the reader that set it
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
