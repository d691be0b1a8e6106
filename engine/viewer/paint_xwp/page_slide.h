// A page that was turned slides out of the view, followed by the next one.
#pragma once

#include <chrono>

#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

class PageSlide {
public:
    static constexpr std::chrono::milliseconds kDuration{400};

    // Begins with a copy of this picture. Downwards the next page comes from below.
    PageSlide(const EngineBitmap& shown, bool isDownwards);

    // The picture between the old page and this one, after so much time. Null if they have no common size, or
    // memory is short.
    const EngineBitmap* draw(const EngineBitmap& next, std::chrono::milliseconds elapsed);

private:
    const bool m_isDownwards;
    EngineBitmap m_old;
    EngineBitmap m_picture;
};

}  // namespace kx
