/*
 * Composes each step of a page turn from a strip of the old page, copied at the start, and a strip
 * of the next one. The result is one bitmap that each draw overwrites.
 */
#include "engine/viewer/paint_xwp/page_slide.h"

#include <algorithm>

namespace kx {

PageSlide::PageSlide(const EngineBitmap& shown, bool isDownwards) : m_isDownwards(isDownwards) {
    const int32_t width = shown.width(), height = shown.height();
    if (m_old.create(width, height) && m_picture.create(width, height))
        m_old.copyFrom(0, 0, shown, 0, 0, width, height);
}

const EngineBitmap* PageSlide::draw(const EngineBitmap& next, std::chrono::milliseconds elapsed) {
    if (m_picture.getSize() != next.getSize()) return nullptr;
    const int32_t width = next.width(), height = next.height();
    // Capped at the full height. With 800 rows, 100 ms move 200: `above` is 200 downwards and 600
    // upwards.
    const auto moved = static_cast<int32_t>(std::min(elapsed, kDuration) * height / kDuration);
    const int32_t above = m_isDownwards ? moved : height - moved;  // of the upper page, out of the view
    m_picture.copyFrom(0, 0, m_isDownwards ? m_old : next, 0, above, width, height - above);
    m_picture.copyFrom(0, height - above, m_isDownwards ? next : m_old, 0, 0, width, above);
    return &m_picture;
}

}  // namespace kx
