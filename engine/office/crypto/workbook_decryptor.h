// Protected XLS workbooks. Only the data of each record is encrypted, not its header, so the records can be
// enumerated without a password.
//
// The reader of the records makes the decryptor when it comes upon FILEPASS, has it unlocked
// (decryption_context.h), and from then on passes it the data of each record before parsing.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <variant>

#include "engine/common/stream/byte_reader.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/crypto/office_codecs.h"

namespace kx {

// The key changes after this many bytes of the stream.
constexpr size_t kWorkbookBlockSize = 1024;

// How many bytes at the start of a record's data are never encrypted.
size_t PlainSizeOfRecord(uint16_t id);

class WorkbookDecryptor : public Decryptor {
public:
    // From the data of FILEPASS. `isBiff8` is true for the stream "Workbook", false for the older "Book".
    // Throws UnknownProtection.
    WorkbookDecryptor(ByteReader filePass, bool isBiff8);

    bool setPassword(std::u16string_view password) override;

    // Deciphers, in place, the data of a record, which begin at `position` of the stream; the bytes that are
    // never encrypted are skipped. Needs the password.
    void decryptRecord(uint16_t id, size_t position, std::span<uint8_t> data);

private:
    struct XorProtection {
        uint16_t key;
        uint16_t verifier;
        std::optional<XorCodec> codec;

        explicit XorProtection(ByteReader filePass) : key(filePass.u16()), verifier(filePass.u16()) {}
        bool setPassword(std::u16string_view password);
    };

    std::variant<Rc4Codec, XorProtection> m_protection;
};

}  // namespace kx
