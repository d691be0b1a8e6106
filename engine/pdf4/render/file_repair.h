// Repairs truncated files. They lack the trailer, which the core needs to find the catalog; it finds the
// other objects by itself, except for those within object streams.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx::pdf {

// Returns the texts that may be appended to the file to make it readable, the best first: a trailer that
// refers to its catalog, and one with a new catalog of the remaining pages. Both with the unpacked objects.
// Empty if the file has neither, or is encrypted, because the key was in the trailer.
std::vector<std::string> EndingsForCutFile(std::string_view file);

// Needed because the core would use a damaged trailer rather than the new one.
void EraseTrailers(std::span<uint8_t> file);

// The highest number of the objects that begin in this part of a file.
int32_t HighestObjectNumber(std::string_view part);

}  // namespace kx::pdf
