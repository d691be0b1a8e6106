// Base64 as in MIME.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/utf8_text.h"

namespace kx {

// Ignores line breaks and all other characters outside the alphabet; the first "=" ends the text. The final
// "=" may be missing.
std::vector<uint8_t> Base64Decode(std::string_view text);
// CR LF after every 76 characters, except at the end.
std::string Base64Encode(std::span<const uint8_t> bytes);
// No value if the file cannot be read.
std::optional<std::string> FileToBase64(const Utf8Text& path);

}  // namespace kx
