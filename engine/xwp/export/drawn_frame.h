// Any object of a document as a picture, for what has no such objects: a shape, a text box, a group with its
// members.
#pragma once

#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/export/picture_export.h"

namespace kx {

class CFrame;

struct DrawnFrame {
    std::optional<ExportedPicture> picture;  // nothing for an object without a size
    VxRect place;                            // with what of its text is beyond its sides
    // By which the picture must be turned. That of a group shows its members as they have been turned with
    // it.
    int32_t angle = 0;
};
// Its text must be laid out. Throws EngineError when memory is short.
DrawnFrame DrawFrameAlone(CFrame& frame);

}  // namespace kx
