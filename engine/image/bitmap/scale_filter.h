// The filter weights for scaling a picture along one axis: for every target pixel a run of neighbouring
// source pixels with their weights.
//
// Only the target pixels from `from` to `to` - 1 are computed, so that clipped drawing is fast, and its
// pixels are the same as in the whole picture.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace kx {

class AxisWeights {
public:
    static constexpr uint32_t kOne = 4096;  // the sum of the weights of each run

    struct Run {
        int32_t first = 0;  // source pixel
        std::span<const uint32_t> weights;
    };

    explicit AxisWeights(int32_t from) : m_from(from) {}
    // Adds the run for the next target pixel. The shares need not be normalised.
    void add(int32_t first, std::span<const double> shares);

    Run at(int32_t target) const {
        const Place& place = m_places[target - m_from];
        return {place.first, {m_weights.data() + place.weights, static_cast<size_t>(place.count)}};
    }

private:
    struct Place {
        int32_t first;
        int32_t count;
        size_t weights;
    };

    int32_t m_from;
    std::vector<Place> m_places;
    std::vector<uint32_t> m_weights;
};

// Area averaging: a target pixel is the mean of the source area that it covers.
AxisWeights BuildBoxWeights(int32_t source, int32_t target, int32_t from, int32_t to);
// Linear interpolation between the two nearest pixel centres, for enlarging.
AxisWeights LinearWeights(int32_t source, int32_t target, int32_t from, int32_t to);
// A triangle filter around each target pixel, whose position is measured from the first pixel.
AxisWeights TentWeights(int32_t source, int32_t target, int32_t from, int32_t to);

}  // namespace kx
