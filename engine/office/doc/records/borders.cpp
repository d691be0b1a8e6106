/*
 * Converts border and shading operands to records and back, in the short palette form and the
 * longer RGB form. The order of the reads is the layout of the operand, so it can't be changed.
 * Both border decoders finish in ReadSpacing, and the border encoders write a nil border as all
 * ones, which decodes to nil again.
 */
#include "engine/office/doc/records/borders.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/word_codes.h"

namespace kx::doc {

namespace {

constexpr uint8_t kSpacingBits = 0x1F, kShadowBit = 0x20;
constexpr uint32_t kLastIco = 16;

void ReadSpacing(uint8_t bits, BorderRecord& border) {
    border.spacing = bits & kSpacingBits;
    border.shadow = (bits & kShadowBit) != 0;
    // Drops whatever else came with a nil border, so that two of them compare equal.
    if (border.type == BorderRecord::kNil) border = {.type = BorderRecord::kNil};
}

uint32_t SpacingBits(const BorderRecord& border) {
    return (border.spacing & kSpacingBits) | (border.shadow ? kShadowBit : 0);
}

}  // namespace

uint32_t ReadColor(ByteReader& bytes) {
    const uint32_t color = bytes.u32();
    return color >= cvAuto ? cvAuto : RgbOf(color);
}

uint32_t ColorOfIco(uint32_t ico) { return ico == 0 || ico > kLastIco ? cvAuto : IcoToColor(ico); }

BorderRecord decodeBrc80(ByteReader& bytes) {
    BorderRecord border{bytes.u8(), bytes.u8(), ColorOfIco(bytes.u8())};
    ReadSpacing(bytes.u8(), border);
    return border;
}

BorderRecord decodeBrc(ByteReader& bytes) {
    // The colour is first in this form but third in the record, so it must be read before the
    // braces, which evaluate from left to right.
    const uint32_t colour = ReadColor(bytes);
    BorderRecord border{bytes.u8(), bytes.u8(), colour};
    ReadSpacing(static_cast<uint8_t>(bytes.u16()), border);
    return border;
}

uint32_t encodeBrc80(const BorderRecord& border) {
    if (border.type == BorderRecord::kNil) return UINT32_MAX;
    return border.width | border.type << 8 | ColorToIco(border.colour) << 16 | SpacingBits(border) << 24;
}

ByteWriter& encodeBrc(ByteWriter& out, const BorderRecord& border) {
    if (border.type == BorderRecord::kNil) return out.u32(UINT32_MAX).u32(UINT32_MAX);
    return out.u32(border.colour).u8(border.width).u8(border.type).u16(SpacingBits(border));
}

ShadingRecord decodeShd80(ByteReader& bytes) {
    const uint16_t bits = bytes.u16();
    if (bits == UINT16_MAX) return {};
    // For example, 0x0422 gives foreground index 2, background index 1 and pattern 1.
    return {ColorOfIco(bits & 0x1F), ColorOfIco(bits >> 5 & 0x1F), static_cast<uint16_t>(bits >> 10)};
}

ShadingRecord decodeShd(ByteReader& bytes) { return {ReadColor(bytes), ReadColor(bytes), bytes.u16()}; }

ByteWriter& encodeShd(ByteWriter& out, const ShadingRecord& shading) {
    return out.u32(shading.foreground).u32(shading.background).u16(shading.ipat);
}

}  // namespace kx::doc
