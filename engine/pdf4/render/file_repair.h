// A file that is cut short lacks its trailer, without which the core cannot begin. It finds the objects by
// itself, once the trailer names the catalog.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx::pdf {

// What may be appended to the file to make it readable, the best first: a trailer that names its catalog, and
// one with a new catalog of the pages that are left. None where neither is found, nor for a protected file,
// whose key has gone with the trailer.
std::vector<std::string> EndingsForCutFile(std::string_view file);

// The core would believe a damaged trailer rather than the new one.
void EraseTrailers(std::span<uint8_t> file);

// Of the objects that begin in this part of a file.
int32_t HighestObjectNumber(std::string_view part);

}  // namespace kx::pdf
