// Protects an OOXML package with a password, in the way that package_decryptor.h reads.
#pragma once

#include <string_view>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

// Puts a compound file with the enciphered archive in the place of the target. Throws EngineError, and the
// old file stays as it was.
void SaveEncryptedPackage(CStream& archive, std::u16string_view password, const Utf8Text& target);

}  // namespace kx
