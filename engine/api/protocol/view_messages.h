// The records of view messages whose requests are converted before they are queued: scroll and page requests
// depend on the state of the view.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

// MessageCode::goToPage
struct GoToPageMessage {
    enum class Place : int32_t { start = 8, keep = 0, end = 32 };  // the scroll position on the new page

    int32_t page = 0;
    Place place = Place::keep;
    int32_t top = 0;  // of what the start is to show, in twips of the page
};

// MessageCode::pageStep and loadPage. Page 0 means any background step that is due.
struct PageMessage {
    int32_t page = 0;
};

// What the zoom fits to the screen: the whole page, its width or its height.
enum class FitMode : int32_t { page = 0, width = 1, height = 2 };

// MessageCode::changeView
struct ChangeViewMessage {
    enum class Kind : uint16_t { other = 0, fit = 1, zoom = 2 };

    uint16_t zoom = 0;
    FitMode fit = FitMode::page;
    Kind kind = Kind::other;
    VxRect rectangle{0, 0, 0, 0};
};

// MessageCode::scroll, and one step of it as MessageCode::gestureStep
struct ScrollMessage {
    enum class Kind : uint16_t { none = 0, byKey = 1, byAmount = 2 };
    enum Key : uint16_t { kUp = 11, kDown = 12, kLeft = 308, kRight = 309 };
    enum class Unit : int32_t { line = 0, screen = 1, toEnd = 2 };
    static constexpr int32_t kToEdge = 0xFFFFFF;  // an amount that no page has
    // The key for this direction; horizontal takes precedence.
    static constexpr uint16_t keyTowards(VxPoint way) {
        return way.x > 0 ? kRight : way.x < 0 ? kLeft : way.y > 0 ? kDown : kUp;
    }

    Kind kind = Kind::none;
    uint16_t key = 0;
    Unit unit = Unit::line;
    int32_t dx = 0;
    int32_t dy = 0;
    bool isLast = false;  // of a gesture
};

// MessageCode::zoomStep
struct ZoomStepMessage {
    bool isLast = false;
    uint16_t zoom = 0;           // 0 for one step in or out
    bool animate = false;        // animate the zoom at the following timer ticks
    VxRect fingers{0, 0, 0, 0};  // the two points of a pinch, which a PDF uses instead of the zoom
};

// MessageCode::waitForPage
struct WaitMessage {
    static constexpr uint16_t kAndRedraw = 3;
    static constexpr uint16_t kEndLoading = 6;

    uint16_t query = 0;
};

// MessageCode::animationStep
struct AnimationMessage {
    uint16_t milliseconds = 0;
};

}  // namespace kx
