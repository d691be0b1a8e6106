/*
 * Deciphers the records of a protected workbook in place, one at a time. The kind of stream
 * decides on the method when the decryptor is made: RC4 for BIFF8, the XOR method for the older
 * one. A password must be accepted before decryptRecord, which needs the position of each record's
 * data, because both methods depend on it.
 */
#include "engine/office/crypto/workbook_decryptor.h"

#include <algorithm>

#include "engine/common/text/code_page.h"

namespace kx {

namespace {

// The old method uses passwords as bytes.
std::string ToBytes(std::u16string_view password) {
    std::string bytes;
    for (char16_t unit : password) {
        if (unit <= 0xFF)
            bytes += static_cast<char>(unit);
        else
            bytes += WideToMultiByte(0, {&unit, 1});
    }
    return bytes;
}

Rc4Codec ReadRc4(ByteReader filePass) {
    constexpr uint16_t kRc4 = 1;
    // Reading the type moves the reader on, so the codec gets it at the version.
    if (filePass.u16() != kRc4) throw UnknownProtection();
    return Rc4Codec(kWorkbookBlockSize, filePass);
}

}  // namespace

size_t PlainSizeOfRecord(uint16_t id) {
    // [MS-XLS] 2.2.10
    enum Record : uint16_t {
        kFilePass = 0x002F,
        kBoundSheet = 0x0085,  // it begins with the sheet's place
        kInterfaceHdr = 0x00E1,
        kRrdHead = 0x0138,
        kUsrExcl = 0x0194,
        kFileLock = 0x0195,
        kRrdInfo = 0x0196,
        kBof = 0x0809,
    };
    switch (id) {
        case kFilePass:
        case kInterfaceHdr:
        case kRrdHead:
        case kUsrExcl:
        case kFileLock:
        case kRrdInfo:
        case kBof:
            // Stands for the whole record, whatever its size; callers limit it to the size of the
            // data.
            return SIZE_MAX;
        case kBoundSheet:
            return sizeof(uint32_t);
        default:
            return 0;
    }
}

bool WorkbookDecryptor::XorProtection::setPassword(std::u16string_view password) {
    const std::string bytes = ToBytes(password);
    // The limit applies to the converted bytes, which can be more than the characters.
    if (bytes.empty() || bytes.size() > kLongestBinaryPassword) return false;
    return codec.emplace(bytes).verifyKey(key, verifier);
}

WorkbookDecryptor::WorkbookDecryptor(ByteReader filePass, bool isBiff8)
    : m_protection(isBiff8 ? decltype(m_protection)(ReadRc4(filePass)) : XorProtection(filePass)) {}

bool WorkbookDecryptor::setPassword(std::u16string_view password) {
    return std::visit([password](auto& protection) { return protection.setPassword(password); },
                      m_protection);
}

void WorkbookDecryptor::decryptRecord(uint16_t id, size_t position, std::span<uint8_t> data) {
    const size_t plain = std::min(PlainSizeOfRecord(id), data.size());
    const auto secret = data.subspan(plain);
    if (auto* rc4 = std::get_if<Rc4Codec>(&m_protection)) {
        rc4->decode(position + plain, secret);
    } else {
        // The XOR index also counts the length of the whole record. For a kBoundSheet record of 20
        // bytes at position 100, RC4 starts at 104, but XOR at 124.
        std::get<XorProtection>(m_protection).codec.value().decode(position + data.size() + plain, secret);
    }
}

}  // namespace kx
