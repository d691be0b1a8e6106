// A picture as a part of a package: as it is where other programs read its format, else as PNG.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace kx {

class OpcWriter;

// Gives the part's name, which is `stem` and the extension of the format; empty for bytes that are no
// picture. A part that is there already is not written again.
std::string AddPicturePart(OpcWriter& package, const std::string& stem, std::span<const uint8_t> picture);
// The same, but gives the id of a new relationship from `source`.
std::string RelatePicture(OpcWriter& package, const std::string& source, const std::string& stem,
                          std::span<const uint8_t> picture);

}  // namespace kx
