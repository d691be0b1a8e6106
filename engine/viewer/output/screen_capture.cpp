/*
 * Saves the shown picture to a file: the screen buffer if it has pixels, else the page buffer. The
 * function for the whole screen takes the size from that choice and passes a full rectangle to the
 * other, which makes the same choice again.
 */
#include "engine/viewer/output/screen_capture.h"

#include "engine/common/task/task.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/view/context.h"

namespace kx {

static const EngineBitmap& ShownBitmap(const EngineContext& context) {
    const ViewBuffers& buffers = context.buffers;
    return buffers.screen.hasPixels() ? buffers.screen : buffers.page;
}

bool SaveScreenCapture(const EngineContext& context, const std::string& path, int32_t& width,
                       int32_t& height) {
    const EngineBitmap& screen = ShownBitmap(context);
    // Set before saving, so the caller also has the size when the file cannot be written.
    width = screen.width();
    height = screen.height();
    return SaveScreenCaptureRect(context, path, kFormatJpeg, {0, 0, width, height});
}

bool SaveScreenCaptureRect(const EngineContext& context, const std::string& path, int32_t format,
                           const VxRect& part) {
    // The screen must not change meanwhile.
    const NoYield noYield;
    return ShownBitmap(context).saveRegion(path, format, part);
}

}  // namespace kx
