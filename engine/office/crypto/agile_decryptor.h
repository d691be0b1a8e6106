// The agile encryption of OOXML packages, which Office has used since 2010 ([MS-OFFCRYPTO] 2.3.4.10 to
// 2.3.4.15).
#pragma once

#include <string_view>

#include "engine/office/crypto/package_decryptor.h"

namespace kx {

// Takes the XML of the stream "EncryptionInfo". Throws UnknownProtection.
std::unique_ptr<PackageDecryptor> MakeAgileDecryptor(std::string_view description);

}  // namespace kx
