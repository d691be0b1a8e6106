// How far a finger may be from what it means. It is as wide on every screen, but a finer one has more pixels
// there.
#pragma once

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/screen.h"

namespace kx {

// The distances in the code are pixels of a screen with up to 240 dots per inch: this many of the present
// one.
inline int32_t FingerReach(int32_t pixels) {
    constexpr int32_t kUsualDpi = 240;
    return MulDivRound(pixels, std::max(GetScreenDpi(), kUsualDpi), kUsualDpi);
}

}  // namespace kx
