#include "engine/xwp/frame/paragraph_gap.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx {

ParagraphGap convertGap(ParagraphGap gap, bool addsThere) {
    if (gap.below <= 0 || gap.above <= 0) return gap;
    if (addsThere) return {gap.below, std::max(gap.above - gap.below, 0)};
    const int32_t size = WrapAdd(gap.below, gap.above);
    return {size, size};
}

}  // namespace kx
