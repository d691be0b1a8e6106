#include "engine/xwp/layout/repaint.h"

#include "engine/xwp/frame/frame.h"

namespace kx {

void FrameInvalidRect(VxRect& rect, const VxRect* other, const FrameInsets& around) {
    constexpr int32_t kMargin = 200;
    if (other) rect.unite(*other);
    rect.inflateSides(around.left, around.top, around.right, around.bottom);
    rect.inflate(kMargin, kMargin);
}

}  // namespace kx
