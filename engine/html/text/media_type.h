// The media type of a file by its name.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// Empty for an unknown extension.
std::string MimeTypeForFileName(std::string_view name);

}  // namespace kx
