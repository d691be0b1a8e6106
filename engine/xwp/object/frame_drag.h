// Moving, resizing and rotating the selected frames by touch. The document is only changed when the finger is
// lifted; until then the view shows copies of the frames. Points are pixels of the view.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

class CWpDocument;

// The preview of a running edit. The frames are on no page.
struct EditPreview {
    int32_t page = 0;
    std::vector<std::unique_ptr<CFrame>> frames;
    bool hidesSelection = false;
};

struct FrameDrag {
    int32_t frameId = 0;  // under the finger
    FrameHandle handle = FrameHandle::none;
    VxPoint grip;  // where the finger went down on the frame's page, in twips
    // The last accepted values.
    VxPoint offset;
    VxPoint size;
    int32_t angle = 0;
};

// Starts dragging if the point is on a selected frame or one of its handles, and sets the edit state.
bool beginFrameDrag(CWpDocument& document, VxPoint point);
bool isDraggingFrames(const CWpDocument& document);
// Frames stay on their page, or in the cell with their anchor.
void dragFrameStep(CWpDocument& document, VxPoint point);
// Makes the change. False when the finger has not moved.
bool endFrameDrag(CWpDocument& document, VxPoint point);

// The preview of a selected frame; null for none.
const CFrame* getDragPreview(const CWpDocument& document, const CFrame& frame);
void clearHandlePreview(CWpDocument& document);

}  // namespace kx
