// Adds a picture as a part of a package: unchanged if other programs support its format, otherwise as PNG.
#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace kx {

class OpcPackage;
class OpcWriter;

// Returns the part's name: `stem` and the extension of the format; empty for bytes that are not a picture. An
// existing part is not written again.
std::string AddPicturePart(OpcWriter& package, const std::string& stem, std::span<const uint8_t> picture);
// The same, but returns the id of a new relationship from `source`.
std::string RelatePicture(OpcWriter& package, const std::string& source, const std::string& stem,
                          std::span<const uint8_t> picture);

// The part of a package that has these bytes; empty if there is none.
std::string FindPicturePart(const OpcPackage& package, std::span<const uint8_t> picture);

}  // namespace kx
