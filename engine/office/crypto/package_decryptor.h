// Protected OOXML packages: compound files that hold the package as an enciphered stream. Of the published
// methods the engine has the standard one, with AES of 128 bits.
#pragma once

#include <memory>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/crypto/standard_encryption.h"
#include "engine/ooxml/package/package.h"

namespace kx {

class CompoundFile;

class PackageDecryptor : public Decryptor {
public:
    // Takes what the file's stream "EncryptionInfo" says. Throws UnknownProtection.
    explicit PackageDecryptor(ByteReader info);

    ~PackageDecryptor() override;

    bool setPassword(std::u16string_view password) override;
    // The package in the stream "EncryptedPackage", deciphered as it is read. Needs the password.
    std::unique_ptr<CStream> decryptPackage(std::unique_ptr<CStream> encrypted) const;

private:
    standard_encryption::EncryptionVerifier m_check;
    standard_encryption::Key m_key{};
};

// The package in a protected file. Throws EngineError: UnknownProtection, and for the password as
// DecryptionContext::unlock.
std::unique_ptr<OpcPackage> DecryptPackage(const CompoundFile& file);

// An OOXML document, protected or not: what every reader of DOCX, XLSX and PPTX files begins with.
std::unique_ptr<OpcPackage> OpenOfficePackage(const Utf8Text& path);

}  // namespace kx
