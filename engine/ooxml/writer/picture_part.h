// A picture as a part of a package: as it is where other programs read its format, else as PNG.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace kx {

class OpcWriter;

// Gives the id of a new relationship from `source`; empty for bytes that are no picture. The part's name is
// `stem` and the extension of the format, and a part that is there already is not written again.
std::string RelatePicture(OpcWriter& package, const std::string& source, const std::string& stem,
                          std::span<const uint8_t> picture);

}  // namespace kx
