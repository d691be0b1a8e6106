// What a text file has beside its text: bytes that are no characters of its encoding, and line ends of
// several kinds.
#pragma once

#include <string>
#include <string_view>

#include "engine/xwp/host/text_encoding.h"

namespace kx {

// Whether a file without its byte order mark has more than `encoding` tells.
bool HasMoreThanText(std::string_view file, const TextEncoding& encoding);

// Returns `written`, an edited version of `original`, with the original bytes of each line whose text is
// still the same. Both are without a byte order mark.
std::string WithOriginalLines(std::string_view written, std::string_view original,
                              const TextEncoding& encoding);

}  // namespace kx
