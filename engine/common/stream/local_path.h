// Which file on the disk a reference in a page means. All paths are UTF-8.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// "%20" and its like become the bytes that they stand for.
std::string DecodePercents(std::string_view address);

// The file that `reference` names in a document at the path `base`. A reference that begins with the root
// marker (or with "/" when the marker is empty) stands for itself. Empty when it leads to the web or out of
// the tree.
std::string ResolveLocalPath(std::string_view reference, std::string_view base,
                             std::string_view rootMarker = {});

// Climbs one level for a leading "../"; puts nothing between the two.
std::string JoinRelativePath(std::string_view base, std::string_view relative);

}  // namespace kx
