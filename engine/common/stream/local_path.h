// Resolves references in web pages to local files, and tells where a file really is. All paths are UTF-8.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// Decodes percent escapes such as "%20".
std::string DecodePercents(std::string_view address);

// The path of the file that `reference` refers to in a document at the path `base`. A reference that begins
// with the root marker (or with "/" if the marker is empty) is absolute. Returns an empty text if it refers
// to the web or to a file outside the tree.
std::string ResolveLocalPath(std::string_view reference, std::string_view base,
                             std::string_view rootMarker = {});

// Whether a file is in a folder or below it, symbolic links resolved. False if there is no such folder.
bool IsWithinFolder(const std::string& path, const std::string& folder);

// Joins two paths without adding a separator; a leading "../" removes one level of `base`.
std::string JoinRelativePath(std::string_view base, std::string_view relative);

}  // namespace kx
