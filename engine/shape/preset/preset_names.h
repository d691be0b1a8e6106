// Converts between the names of preset shapes in documents and the engine's type numbers. Those up to 202 are
// the shape types of binary documents.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

constexpr int32_t kNoPreset = -1;

// Returns a rectangle for an unknown name.
int32_t presetTypeFromName(std::string_view name);
// Empty for a type that has no name.
std::string_view presetNameFromType(int32_t type);

}  // namespace kx
