// The names that documents give preset shapes, and the numbers that the engine knows them by. Those up to 202
// are the shape types of the older binary documents.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

constexpr int32_t kNoPreset = -1;

// A rectangle for a name that doesn't exist; kNoPreset for four shapes that aren't drawn.
int32_t presetTypeFromName(std::string_view name);
// Empty for a type that has no name.
std::string_view presetNameFromType(int32_t type);

}  // namespace kx
