// The protection of a binary presentation with a password ([MS-OFFCRYPTO] 2.3.5). Enciphering and deciphering
// are the same for its records; its pictures and properties have a form of their own.
#pragma once

#include <memory>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "engine/office/crypto/office_codecs.h"
#include "engine/office/storage/compound_file.h"

namespace kx::ppt {

class PresentationCipher {
public:
    // By the body of the CryptSession10Container, which is plain itself. Throws as DecryptionContext::unlock.
    explicit PresentationCipher(ByteReader session);
    // For a new file. Throws EngineError for a password that the format does not have.
    explicit PresentationCipher(const std::u16string& password);

    const std::u16string& password() const { return m_password; }
    ByteWriter session() const;

    // A record of the persist directory, enciphered or deciphered as it is read.
    std::shared_ptr<CStream> openRecord(uint32_t persistId, std::shared_ptr<CStream> record) const;

    // In place, the records of the stream "Pictures" that begin at `starts`. All else stays as it is.
    void decipherPictures(std::span<uint8_t> stream, const std::set<size_t>& starts) const;
    void encipherPictures(std::span<uint8_t> stream, const std::set<size_t>& starts) const;

    // The streams with the properties, of which the stream "EncryptedSummary" is made. Throws EngineError
    // when that is damaged.
    CompoundFile openSummary(CStream& enciphered) const;
    std::shared_ptr<CStream> encipherSummary(const CompoundFile& properties) const;

private:
    template <typename ReadHeader>
    void applyToPictures(std::span<uint8_t> stream, const std::set<size_t>& starts, ReadHeader read) const;

    std::u16string m_password;
    Rc4Codec m_codec;
};

}  // namespace kx::ppt
