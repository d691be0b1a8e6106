// Protects an OOXML package with a password, in the way that package_decryptor.h reads.
#pragma once

#include <string_view>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

// Replaces the file at `target` by a compound file with the encrypted archive. Throws EngineError; the old
// file is then unchanged.
void SaveEncryptedPackage(CStream& archive, std::u16string_view password, const Utf8Text& target);

}  // namespace kx
