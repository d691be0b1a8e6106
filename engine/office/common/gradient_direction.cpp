#include "engine/office/common/gradient_direction.h"

#include "engine/common/numbers.h"

namespace kx {

GradientDirection GradientDirection::nearest(double degrees) {
    constexpr int32_t kEighths = 8, kHalf = kEighths / 2;
    const int32_t turn = (ToInt(RoundHalfAwayD(-degrees / 45)) % kEighths + kEighths) % kEighths;
    // Positive angles count on from the end of the half circle where the negative ones begin.
    const bool isReversed = degrees > 0   ? turn > 0 && turn <= kHalf
                            : degrees < 0 ? turn == 0 || turn > kHalf
                                          : false;
    return {turn % kHalf * -45, isReversed};
}

}  // namespace kx
