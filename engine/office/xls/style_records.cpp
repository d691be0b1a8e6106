/*
 * Turns font, cell format, number format and palette records into entries of the workbook's pools
 * and its palette. A cell format is first copied into a block of fixed size; the fields common to
 * both versions are taken from its start, and the remainder goes through the BIFF8 or the BIFF5
 * layout. Borders and fills go into pools of their own, and the format keeps what the pool
 * returns. Fonts and cell formats are appended once per record, in the order of the file, because
 * they are referred to by position.
 */
#include "engine/office/xls/style_records.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr uint16_t kBoldWeight = 700;
constexpr int32_t kDefaultFontHeight = 200;
constexpr size_t kXfSize = 20;
constexpr uint8_t kMostRotation = 180;

ColorValue ColorOr(uint32_t index, ColorValue automatic = kAutomaticForeground) {
    return IsStandardColor(index) ? index : automatic;
}

// Of lines and texts, which may have the colour of the window.
ColorValue InkColor(uint32_t index) {
    constexpr uint32_t kSystemBackground = 0x41;
    return ColorOr(index, index == kSystemBackground ? kAutomaticBackground : kAutomaticForeground);
}

BorderLine Line(uint32_t style, uint32_t color) {
    // Style 0 is no line at all, whatever its colour bits say. A style past slantDashDot becomes a
    // thin line, so the border stays visible.
    if (style == 0) return {};
    return {EnumOr(style, BorderStyle::slantDashDot, BorderStyle::thin), InkColor(color)};
}

// A solid fill has the foreground colour; in a pattern, the background colour covers the cell.
xlsFill Fill(uint32_t pattern, uint32_t foreground, uint32_t background) {
    if (pattern == xlsFill::kNone || pattern > xlsFill::kLastPattern) return {};
    // After the swap, the first colour is the one that covers the cell and falls back to the
    // automatic background; the second falls back to the automatic foreground.
    if (pattern != xlsFill::kSolid) std::swap(foreground, background);
    return {static_cast<uint8_t>(pattern), ColorOr(foreground, kAutomaticBackground), ColorOr(background)};
}

void SetUsedGroups(xlsXF& xf, uint16_t field) {
    xf.usedNumberFormat = Bit(field, 10);
    xf.usedFont = Bit(field, 11);
    xf.usedAlignment = Bit(field, 12);
    xf.usedBorder = Bit(field, 13);
    xf.usedFill = Bit(field, 14);
    xf.usedProtection = Bit(field, 15);
}

// [MS-XLS] 2.5.20 CellXF
void ReadBiff8Look(ByteReader& data, uint16_t alignment, xlsXF& xf, StylePools& pools) {
    auto rotation = static_cast<uint8_t>(Bits(alignment, 8, 8));
    xf.rotation = rotation <= kMostRotation || rotation == xlsXF::kStacked ? rotation : 0;
    uint16_t options = data.u16();
    xf.indent = static_cast<uint8_t>(Bits(options, 0, 4));
    xf.shrinkToFit = Bit(options, 4);
    xf.readingOrder = EnumOr(Bits(options, 6, 2), ReadingOrder::rightToLeft, ReadingOrder::byContext);
    SetUsedGroups(xf, options);

    uint32_t sides = data.u32();
    uint32_t more = data.u32();
    uint16_t colors = data.u16();
    // The first word is full: four styles in bits 0 to 15, the left and right colours in 16 to 29,
    // the diagonal directions in 30 and 31. The colours of top and bottom and the diagonal line
    // are therefore in the second word.
    xf.border = pools.addBorder({.left = Line(Bits(sides, 0, 4), Bits(sides, 16, 7)),
                                 .top = Line(Bits(sides, 8, 4), Bits(more, 0, 7)),
                                 .right = Line(Bits(sides, 4, 4), Bits(sides, 23, 7)),
                                 .bottom = Line(Bits(sides, 12, 4), Bits(more, 7, 7)),
                                 .diagonal = Line(Bits(more, 21, 4), Bits(more, 14, 7)),
                                 .diagonalKind = static_cast<uint8_t>(Bits(sides, 30, 2))});
    xf.fill = pools.addFill(Fill(Bits(more, 26, 6), Bits(colors, 0, 7), Bits(colors, 7, 7)));
}

void ReadBiff5Look(ByteReader& data, uint16_t alignment, xlsXF& xf, StylePools& pools) {
    constexpr uint8_t kRotations[] = {0, xlsXF::kStacked, 90, 180};
    // Two bits give 0 to 3, so the index stays within the table.
    xf.rotation = kRotations[Bits(alignment, 8, 2)];
    // Here the six flags are in the alignment word itself, above the two bits of the rotation.
    SetUsedGroups(xf, alignment);
    uint32_t area = data.u32();
    uint32_t sides = data.u32();
    xf.border = pools.addBorder({.left = Line(Bits(sides, 3, 3), Bits(sides, 16, 7)),
                                 .top = Line(Bits(sides, 0, 3), Bits(sides, 9, 7)),
                                 .right = Line(Bits(sides, 6, 3), Bits(sides, 23, 7)),
                                 .bottom = Line(Bits(area, 22, 3), Bits(area, 25, 7))});
    xf.fill = pools.addFill(Fill(Bits(area, 16, 6), Bits(area, 0, 7), Bits(area, 7, 7)));
}

}  // namespace

// Fields are read in the order of the record. DamagedData ends the reading there: what was set
// stays, and the name comes from the first font, so the pool must already have one.
void ReadFont(BiffRecordStream& records, StylePools& pools) {
    xlsFont font{.height = kDefaultFontHeight};
    try {
        if (int16_t height = records.readInt16(); height > 0) font.height = height;
        uint16_t options = records.readUInt16();
        font.italic = Bit(options, 1);
        font.strikeout = Bit(options, 3);
        font.outline = Bit(options, 4);
        font.shadow = Bit(options, 5);
        font.color = InkColor(records.readUInt16());
        font.bold = records.readUInt16() >= kBoldWeight;
        font.script = EnumOr(records.readUInt16(), FontScript::subscript, FontScript::normal);
        const uint8_t underline = records.readByte();
        font.underline = underline != kNoUnderline;
        font.underlineIsDouble = underline & kDoubleUnderline;
        font.underlineIsAccounting = underline & kAccountingUnderline;
        records.skip(3);  // family, character set, reserved
        font.name = records.readShortString();
    } catch (const DamagedData&) {
        font.name = pools.fonts[0].name;
    }
    pools.appendFont(font);
}

void ReadXf(BiffRecordStream& records, StylePools& pools) {
    std::vector<uint8_t> bytes = records.readRest();
    // A short record is filled up with zeros, so the reads below cannot run out of data. BIFF8
    // uses all 20 bytes, 8 here and 12 in ReadBiff8Look; BIFF5 uses 16.
    bytes.resize(kXfSize);
    ByteReader data(bytes);
    // Braces evaluate their initializers from left to right, so the font is read before the number
    // format.
    xlsXF xf{.font = data.u16(), .numberFormat = data.u16()};
    if (xf.font == StylePools::kHeadingFont) xf.font = 1;
    uint16_t protection = data.u16();
    xf.locked = Bit(protection, 0);
    xf.hidden = Bit(protection, 1);
    xf.isStyle = Bit(protection, 2);
    xf.quotePrefix = Bit(protection, 3);
    xf.parentStyle = static_cast<uint16_t>(Bits(protection, 4, 12));
    uint16_t alignment = data.u16();
    xf.horizontalAlign = static_cast<HorizontalAlign>(Bits(alignment, 0, 3));
    xf.wrapText = Bit(alignment, 3);
    xf.verticalAlign = EnumOr(Bits(alignment, 4, 3), VerticalAlign::distributed, VerticalAlign::bottom);
    (records.isBiff8() ? ReadBiff8Look : ReadBiff5Look)(data, alignment, xf, pools);
    pools.formats.append(xf);
}

void ReadNumberFormat(BiffRecordStream& records, StylePools& pools) {
    uint16_t index = records.readUInt16();
    pools.setNumFormat(index, xlsNumberFormat::fromFile(records.readCountedString().view()));
}

void ReadPalette(BiffRecordStream& records, xlsPalette& palette) {
    // A count that goes beyond the standard colours is cut there, and the surplus entries are
    // ignored.
    ColorValue end = std::min(kFirstStandardColor + records.readUInt16(), kLastStandardColor + 1);
    for (ColorValue index = kFirstStandardColor; index < end; ++index)
        palette.setColor(index, SwapRedBlue(RgbOf(records.readUInt32())));
}

}  // namespace kx::xls
