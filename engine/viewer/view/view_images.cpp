#include "engine/viewer/view/view_images.h"

#include "engine/api/protocol/results.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"

namespace kx {

PictureResult ShowBitmap(const EngineBitmap* bitmap) {
    if (!bitmap || !bitmap->hasPixels()) return {};
    return {.pixels = reinterpret_cast<const uint16_t*>(bitmap->getBits()),
            .width = bitmap->width(),
            .height = bitmap->height()};
}

PictureResult GetCurrentViewBits() {
    if (!HasOpenDocument()) return {};
    NoYield noYield;
    return ShowBitmap(GetEngineContext()->view().picture());
}

PictureResult GetZoomPreviewBits() {
    if (!HasOpenDocument()) return {};
    NoYield noYield;
    const RoughScaling rough(Globals().gesture.isRunning());
    return ShowBitmap(GetEngineContext()->view().zoomPreview());
}

}  // namespace kx
