/*
 * Hands out engine bitmaps as results that point to their pixels without copying them, so a bitmap
 * must outlive its result. For a PDF document the current view and the zoom preview are the same
 * picture.
 */
#include "engine/api/view/view_images.h"

#include "engine/api/state/api_guard.h"
#include "engine/common/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom_preview.h"

namespace kx {

PictureResult ShowBitmap(const EngineBitmap* bitmap) {
    // Callers can recognise a missing picture by its null pixels.
    if (!bitmap || !bitmap->hasPixels()) return {};
    return {.pixels = reinterpret_cast<const uint16_t*>(bitmap->getBits()),
            .width = bitmap->width(),
            .height = bitmap->height()};
}

PictureResult GetCurrentViewBits() {
    if (!HasOpenDocument()) return {};
    NoYield noYield;
    return ShowBitmap(IsPdfDocument() ? GetPdfView() : DrawCurrentView(*GetEngineContext()));
}

PictureResult GetZoomPreviewBits(VxPoint point) {
    if (!HasOpenDocument()) return {};
    NoYield noYield;
    return ShowBitmap(IsPdfDocument() ? GetPdfView() : DrawZoomPreviewBitmap(*GetEngineContext(), point));
}

}  // namespace kx
