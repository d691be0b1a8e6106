// The adjust values of a shape: up to ten numbers, whose meaning depends on the shape.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace kx {

struct ShapeAdjusts {
    std::array<std::optional<int32_t>, 10> values;
    // In the units of newer documents (100,000ths of a length, 60,000ths of a degree). Binary documents use a
    // square of 21,600 units, and other default values.
    bool inDrawingUnits = false;

    // Returns one value for each default.
    std::vector<int32_t> withDefaults(std::span<const int32_t> defaults) const {
        std::vector<int32_t> all(defaults.begin(), defaults.end());
        for (size_t i = 0; i < std::min(all.size(), values.size()); ++i) all[i] = values[i].value_or(all[i]);
        return all;
    }
};

}  // namespace kx
