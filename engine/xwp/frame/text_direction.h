// How the lines of a frame run (CFrame::m_nTextDirection): 0 is horizontal text. The numbers are stored in
// files.
#pragma once

#include <cstdint>

namespace kx {

enum TextDirection : uint8_t {
    kHorizontalTurned = 1,   // East Asian characters lie on their side
    kVerticalEastAsian = 2,  // from here on CFrame::m_bVerticalText
    kTopToBottom = 3,
    kBottomToTop = 4,
    kStacked = 5,
    kStackedFromLeft = 6,
};

// The first line is at the left edge, not at the right one.
constexpr bool LinesRunFromLeft(uint8_t direction) {
    return direction == kBottomToTop || direction == kStackedFromLeft;
}

}  // namespace kx
