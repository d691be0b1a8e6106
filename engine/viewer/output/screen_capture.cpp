#include "engine/viewer/output/screen_capture.h"

#include "engine/common/task/task.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/view/context.h"

namespace kx {

bool SaveScreenCapture(const EngineContext& context, const std::string& path, int32_t& width,
                       int32_t& height) {
    const EngineBitmap& screen = context.buffers.screen;
    width = screen.width();
    height = screen.height();
    return SaveScreenCaptureRect(context, path, kFormatJpeg, {0, 0, width, height});
}

bool SaveScreenCaptureRect(const EngineContext& context, const std::string& path, int32_t format,
                           const VxRect& part) {
    // The screen must not change meanwhile.
    const NoYield noYield;
    return context.buffers.screen.saveRegion(path, format, part);
}

}  // namespace kx
