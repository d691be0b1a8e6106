// Pictures and charts that were copied in a text document or on a slide, for a sheet.
#pragma once

#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {

class CClipContent;

namespace sheet {

struct CopiedPicture {
    SharedBytes file;
    VxRect frame;  // twips, from the corner of the box around all of them
    int32_t rotation = 0;
    ImageAttributes look;
};

// Charts arrive as pictures, and other objects not at all.
std::vector<CopiedPicture> copiedPictures(const CClipContent& clip);

}  // namespace sheet
}  // namespace kx
