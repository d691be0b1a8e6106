/*
 * Reads and makes the hyperlink of a shape. The optional parts follow each other in a fixed order,
 * each announced by a flag, so the reader has to read even the names it drops to reach the
 * address. The maker writes one moniker with a URL and none of the strings, a form that the reader
 * can take back.
 */
#include "engine/office/art/shape_link.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::art {

namespace {

constexpr uint8_t kStdHlink[] = {0xD0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                 0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
constexpr uint8_t kUrlMoniker[] = {0xE0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                   0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
constexpr uint32_t kHasMoniker = 0x001, kIsAbsolute = 0x002, kHasLocation = 0x008, kHasDisplayName = 0x010,
                   kHasFrameName = 0x080, kMonikerIsString = 0x100;

// Up to the first zero.
std::u16string TextOf(ByteReader units) {
    std::u16string text;
    while (units.left() >= sizeof(char16_t)) text += units.u16();
    // Without a zero, find returns npos and substr keeps the whole text.
    return text.substr(0, text.find(u'\0'));
}

std::u16string ReadString(ByteReader& link) {
    // Counted in characters: 5 take 10 bytes.
    const size_t length = link.u32();
    link.require(length, sizeof(char16_t));
    return TextOf(link.part(length * sizeof(char16_t)));
}

}  // namespace

std::u16string ReadShapeLink(std::span<const uint8_t> bytes) try {
    if (bytes.empty()) return {};
    ByteReader data(bytes);
    // Past the class id, 16 bytes, and the version, 4.
    data.skip(sizeof kStdHlink + sizeof(uint32_t));
    const uint32_t flags = data.u32();
    if (flags & kHasDisplayName) ReadString(data);
    if (flags & kHasFrameName) ReadString(data);
    std::u16string address;
    if (flags & kMonikerIsString) {
        address = ReadString(data);
    } else if (flags & kHasMoniker) {
        if (!std::ranges::equal(data.bytes(sizeof kUrlMoniker), kUrlMoniker)) return {};
        // This length is in bytes, unlike that of a string.
        address = TextOf(data.part(data.u32()));
    }
    if (flags & kHasLocation) address += u'#' + ReadString(data);
    return address;
} catch (const DamagedData&) {
    NoteCaughtError("link of a shape");
    return {};
}

// The URL has nothing behind it, since some programs take all that the moniker has for its text.
std::vector<uint8_t> MakeShapeLink(std::u16string_view address) {
    constexpr uint32_t kStreamVersion = 2;
    ByteWriter link;
    link.bytes(kStdHlink).u32(kStreamVersion).u32(kHasMoniker | kIsAbsolute).bytes(kUrlMoniker);
    // The length counts the closing zero: "ab" gives 6 bytes.
    link.u32((address.size() + 1) * sizeof(char16_t)).utf16(address).u16(0);
    return {link.data().begin(), link.data().end()};
}

}  // namespace kx::art
