/*
 * Turns the numbers of pen and brush records into the engine's styles, with a fallback for unknown
 * values, and tells which fonts hold symbols.
 */
#include "engine/image/metafile/metafile_objects.h"

#include <algorithm>

#include "engine/image/bitmap/rgb.h"

namespace kx {

MetafilePenObject MetafilePenObject::fromRecord(uint32_t style, int32_t width, uint32_t color) {
    static constexpr int32_t kStyles[] = {kPenSolid,   kPenDash,           kPenDot,
                                          kPenDashDot, kPenLongDashDotDot, kPenNone};
    static constexpr LineCap kCaps[] = {LineCap::round, LineCap::square, LineCap::butt};
    static constexpr LineJoin kJoins[] = {LineJoin::round, LineJoin::bevel, LineJoin::miter};
    auto choose = [](const auto& values, uint32_t number) {
        return values[number < std::size(values) ? number : 0];
    };
    // The lowest 4 bits are the style, bits 8 to 11 the cap and 12 to 15 the join: 0x1201 is a
    // dashed pen with butt caps and bevelled joins.
    return {choose(kStyles, style & 0xF), RgbOf(color), width, choose(kCaps, style >> 8 & 0xF),
            choose(kJoins, style >> 12 & 0xF)};
}

void MetafilePenObject::setDashes(std::span<const uint32_t> lengths) {
    constexpr uint32_t kLongestDot = 2, kLongestDash = 6;  // widths
    if (lengths.size() < 2) return;
    // Measured in pen widths, with a width of 0 taken as 1. A dash of 12 and one gap at a width of
    // 3 make 4 widths, which is above 2 but not above 6, and give kPenDash.
    const uint32_t length = lengths[0] / static_cast<uint32_t>(std::max(width, 1));
    const bool isLong = length > kLongestDash;
    if (lengths.size() >= 4)
        style = isLong ? kPenLongDashDot : kPenDashDot;
    else
        style = isLong ? kPenLongDash : length > kLongestDot ? kPenDash : kPenDot;
}

MetafileBrushObject MetafileBrushObject::fromRecord(uint32_t style, uint32_t color, uint32_t hatch) {
    constexpr uint32_t kNull = 1, kHatched = 2;
    constexpr PatternBits kHorizontal = {0, 0, 0, 0xFF, 0, 0, 0, 0};
    MetafileBrushObject brush{.color = RgbOf(color)};
    if (style == kNull) {
        brush.kind = Kind::hollow;
    } else if (style == kHatched && hatch <= HatchPatternTable.size()) {
        brush.kind = Kind::hatch;
        // The horizontal hatch has number 0 and is kept apart from the table, whose first entry is
        // number 1.
        brush.bits = hatch == 0 ? kHorizontal : HatchPatternTable[hatch - 1];
    }
    return brush;
}

bool MetafileFontObject::isSymbolic() const {
    constexpr uint8_t kSymbolCharset = 2;
    return charset == kSymbolCharset || isSymbolFont();
}

}  // namespace kx
