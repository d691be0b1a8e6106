// The forms that DrawingML bends text into (ECMA-376 20.1.10.76).
#pragma once

#include <cstdint>
#include <string_view>

namespace kx::dml {

// By the shape type of a text effect; empty for any other.
std::string_view TextWarpName(int32_t type);

}  // namespace kx::dml
