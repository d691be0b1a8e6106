#include "engine/office/art/shape_link.h"

#include <algorithm>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::art {

namespace {

constexpr uint8_t kStdHlink[] = {0xD0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                 0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
constexpr uint8_t kUrlMoniker[] = {0xE0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                   0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
// The serial GUID, its version and the URI flags.
constexpr uint8_t kMonikerEnd[] = {0x79, 0x58, 0x81, 0xF4, 0x3B, 0x1D, 0x7F, 0x48, 0xAF, 0x2C, 0x82, 0x5D,
                                   0xC4, 0x85, 0x27, 0x63, 0x00, 0x00, 0x00, 0x00, 0xA5, 0xAB, 0x00, 0x00};

}  // namespace

// A display name and a target frame may precede the moniker.
std::u16string ReadShapeLink(std::span<const uint8_t> bytes) {
    const auto moniker = std::ranges::search(bytes, kUrlMoniker);
    ByteReader rest({moniker.end(), bytes.end()});
    if (rest.left() < sizeof(uint32_t)) return {};
    const size_t size = rest.u32();
    std::u16string address;
    for (ByteReader units = rest.part(std::min(size, rest.left())); units.left() >= sizeof(char16_t);)
        address += units.u16();
    return address.substr(0, address.find(u'\0'));
}

std::vector<uint8_t> MakeShapeLink(std::u16string_view address) {
    constexpr uint32_t kStreamVersion = 2, kHasAbsoluteMoniker = 3;
    ByteWriter link;
    link.bytes(kStdHlink).u32(kStreamVersion).u32(kHasAbsoluteMoniker).bytes(kUrlMoniker);
    link.u32((address.size() + 1) * sizeof(char16_t) + sizeof kMonikerEnd).utf16(address).u16(0);
    link.bytes(kMonikerEnd);
    return {link.data().begin(), link.data().end()};
}

}  // namespace kx::art
