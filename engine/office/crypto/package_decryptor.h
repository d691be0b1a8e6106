// Protected OOXML packages: compound files that hold the package as an enciphered stream. Of the published
// methods the engine has the agile one, and the standard one with AES of 128 bits.
#pragma once

#include <memory>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/ooxml/package/package.h"

namespace kx {

class CompoundFile;

class PackageDecryptor : public Decryptor {
public:
    // Takes what the file's stream "EncryptionInfo" says. Throws UnknownProtection.
    static std::unique_ptr<PackageDecryptor> of(ByteReader info);

    // Deciphers the stream "EncryptedPackage", behind its size. Needs the password.
    virtual DecryptedStream::Decode decoder() const = 0;
};

// The package in a protected file. Throws EngineError: UnknownProtection, and for the password as
// DecryptionContext::unlock.
std::unique_ptr<OpcPackage> DecryptPackage(const CompoundFile& file);

// An OOXML document, protected or not: what every reader of DOCX, XLSX and PPTX files begins with.
std::unique_ptr<OpcPackage> OpenOfficePackage(const Utf8Text& path);

}  // namespace kx
