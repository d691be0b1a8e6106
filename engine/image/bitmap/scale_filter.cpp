/*
 * Builds the filter for one axis: for each target pixel, the first source pixel it uses and the
 * integer weights from there on. The three builders compute shares on any scale and pass them to
 * add(), which normalises them to a total of kOne. Target pixels must be added in order, starting
 * with the one given to the constructor.
 */
#include "engine/image/bitmap/scale_filter.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace kx {

void AxisWeights::add(int32_t first, std::span<const double> shares) {
    // Recorded before the weights are appended, because the current size is where they will start.
    m_places.push_back({first, static_cast<int32_t>(shares.size()), m_weights.size()});
    // Rounding the sums and not the shares loses nothing: a picture scaled down a hundred times stays as
    // bright.
    const double whole = std::accumulate(shares.begin(), shares.end(), 0.0);
    double sum = 0;
    uint32_t before = 0;
    for (double share : shares) {
        sum += share;
        // With a kOne of 4096, the shares 2, 2 and 1 reach 1638, 3277 and 4096, so the weights are
        // 1638, 1639 and 819.
        auto upToHere = static_cast<uint32_t>(sum / whole * kOne + 0.5);
        m_weights.push_back(upToHere - before);
        before = upToHere;
    }
}

AxisWeights BuildBoxWeights(int32_t source, int32_t target, int32_t from, int32_t to) {
    // Measured so that a source pixel is `target` wide and a target pixel `source`.
    AxisWeights boxes(from);
    std::vector<double> shares;
    // 64 bits, because the products of position and size can exceed 32.
    for (int64_t t = from; t < to; ++t) {
        const int64_t start = t * source, end = start + source;
        const int64_t first = start / target;
        shares.clear();
        // From 5 pixels to 2, target pixel 0 covers 0 to 5 and gets the shares 2, 2 and 1; target
        // pixel 1 gets 1, 2 and 2, starting at source pixel 2.
        for (int64_t left = first * target; left < end; left += target) {
            shares.push_back(static_cast<double>(std::min(left + target, end) - std::max(left, start)));
        }
        boxes.add(static_cast<int32_t>(first), shares);
    }
    return boxes;
}

AxisWeights LinearWeights(int32_t source, int32_t target, int32_t from, int32_t to) {
    AxisWeights lines(from);
    for (int32_t t = from; t < to; ++t) {
        // Aligns pixel centres. From 2 to 4, target pixel 1 is at 0.25, so its shares are 0.75 and
        // 0.25; pixel 0 would be at -0.25 and is moved to 0.
        double centre = std::clamp((t + 0.5) * source / target - 0.5, 0.0, source - 1.0);
        // Stops one before the last pixel, so that a second one exists; at the right edge that one
        // gets the whole weight.
        auto first = std::min(static_cast<int32_t>(centre), std::max(source - 2, 0));
        double next = centre - first;
        const double shares[] = {1 - next, next};
        lines.add(first, std::span(shares).first(source == 1 ? 1 : 2));
    }
    return lines;
}

AxisWeights TentWeights(int32_t source, int32_t target, int32_t from, int32_t to) {
    const double scale = double(target) / source;
    // When shrinking, the tent widens to reach all source pixels. From 4 to 2, target pixel 1 is
    // centred on 2 with the heights 0.5, 1 and 0.5.
    const double slope = std::min(scale, 1.0);
    AxisWeights tents(from);
    std::vector<double> heights;
    for (int32_t t = from; t < to; ++t) {
        const double centre = t / scale;
        const auto first = static_cast<int32_t>(std::max(std::floor(centre - 1 / slope) + 1, 0.0));
        heights.clear();
        for (int32_t i = first; i < source; ++i) {
            double height = 1 - std::fabs(centre - i) * slope;
            if (height <= 0) break;
            heights.push_back(height);
        }
        tents.add(first, heights);
    }
    return tents;
}

}  // namespace kx
