/*
 * Settles the cell formats, palette and number formats of an XLS file and writes them as records,
 * with the fonts and named styles. The constructor packs the formats in use into new numbers and
 * then fits the colours in use into the palette, so that lookups by format, font and colour give
 * settled answers before a record is written. Number format ids can still be added until write
 * lists the codes, so it has to come after the last caller that asks for a new id.
 */
#include "engine/office/xls_writer/style_writer.h"

#include <set>

#include "engine/common/first_use_order.h"
#include "engine/common/text/wide_text.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/xls_writer/chart/chart_writer.h"
#include "engine/office/xls_writer/source/format_extensions.h"
#include "engine/office/xls_writer/source/source_book.h"
#include "engine/office/xls_writer/xlsx_rules.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr size_t kMostFormats = 4050;
constexpr int32_t kFontNumbers = 1023;
constexpr uint32_t kSystemForeground = 0x40;
constexpr uint32_t kSystemBackground = 0x41;
constexpr uint32_t kAutomaticFontColor = 0x7FFF;
constexpr uint8_t kLastCellPattern = 18;
constexpr uint8_t kDeepestIndent = 15;
constexpr uint16_t kStyleFormatBits = 0x0FFF;
// The first colour for chart series with automatic colours.
constexpr ColorValue kFirstChartColor = 24;
constexpr ColorValue kLastChartColor = 39;

// As colorDistance has it.
constexpr int32_t kHardlySeen = 3 * 16 * 16;

bool IsAutomatic(ColorValue color) { return color == kAutomaticForeground || color == kAutomaticBackground; }

struct BuiltInStyle {
    XFIndex xf;
    uint8_t id;
};
// Comma, Comma [0], Currency, Currency [0], Normal, Percent
constexpr BuiltInStyle kStyles[] = {{16, 3}, {17, 6}, {18, 4}, {19, 7}, {0, 0}, {20, 5}};

}  // namespace

StyleWriter::StyleWriter(const xlsWorkbook& workbook, const SourceBook* source)
    : m_workbook(workbook),
      m_source(source),
      m_palette(workbook.palette),
      m_numberFormats(workbook, source ? source->numberFormats() : SavedNumberFormats::Codes()) {
    // Packs the formats in use without gaps, in the order of their index: with 0, 3 and 7 in use,
    // format 7 becomes number 2. The others stay at kDefaultXF in m_numbers.
    std::vector<bool> isUsed = workbook.usedFormats();
    // writeNamedStyles passes the formats of the source file's styles through numberOf, so they
    // need a number of their own even if no cell has them.
    if (source)
        for (XFIndex format : source->namedFormats())
            if (format < isUsed.size()) isUsed[format] = true;
    m_numbers.assign(isUsed.size(), kDefaultXF);
    for (size_t index = 0; index < isUsed.size(); ++index) {
        if (!isUsed[index]) continue;
        // With exactly 4050 formats in use this stays true, since the last one finds 4049 in the
        // list; a further one finds 4050, makes it false and ends the loop.
        m_holdsAll = m_formats.size() < kMostFormats;
        if (!m_holdsAll) break;
        m_numbers[index] = static_cast<uint16_t>(m_formats.size());
        m_formats.push_back(static_cast<XFIndex>(index));
    }
    m_holdsAll &= workbook.fonts.size() <= kFontNumbers;
    // Has to come after the loop, as usedColors goes through m_formats.
    choosePalette();
}

// The same bounds and the same exception as in the loop of write, so that no number refers to a
// font without a record. Font 0 takes the place of the others.
uint16_t StyleWriter::fontNumberOf(uint16_t font) const {
    return font != StylePools::kHeadingFont && font < std::min(m_workbook.fonts.size(), kFontNumbers) ? font
                                                                                                      : 0;
}

// The colours of cells, fonts, charts and rules, and of the records that are kept from the source file.
std::vector<ColorValue> StyleWriter::usedColors() const {
    FirstUseOrder<ColorValue> used;
    // Kept records are copied with their palette indexes, so the entries that they name must not
    // be given another colour.
    if (m_source)
        for (ColorValue color : m_source->colors())
            if (IsStandardColor(color)) used.numberOf(color);
    for (XFIndex index : m_formats) {
        const xlsXF& xf = m_workbook.getXF(index);
        const xlsBorder& border = m_workbook.getBorderOfXF(xf);
        const xlsFill& fill = m_workbook.getFillOfXF(xf);
        for (ColorValue color : {fill.firstColor, fill.secondColor, border.left.color, border.top.color,
                                 border.right.color, border.bottom.color, border.diagonal.color})
            used.numberOf(color);
    }
    for (const xlsFont& font : m_workbook.fonts) used.numberOf(font.color);
    for (const auto& sheet : m_workbook.sheets()) {
        for (const auto& object : xlsDrawingList::objectsOf(*sheet)) {
            const auto* chart = chart::xlsChartObject::of(object.get());
            if (!chart) continue;
            SavedFormInXls(*chart).rebindColors(
                [&](ColorValue color) { return used.numberOf(color), color; });
            // Series with automatic colours take them from entries 24 to 39 without naming them.
            // All sixteen are entered here, or choosePalette could overwrite one of them.
            const bool hasAutomaticColors = !chart::AutoFormat(chart->chart).usesStyleColors();
            if (hasAutomaticColors || (m_source && m_source->keeps(*chart)))
                for (ColorValue color = kFirstChartColor; color <= kLastChartColor; ++color)
                    used.numberOf(color);
        }
    }
    // XlsxRules asks for these through indexOf, but only after the palette is settled, so they
    // have to be gathered now.
    for (ColorValue color : ColorsOfXlsxRules(m_workbook)) used.numberOf(color);
    return used.items();
}

// The file has 56 colours. One that the palette lacks takes the place of the most similar that nothing uses,
// the most different one first.
void StyleWriter::choosePalette() {
    std::set<ColorValue> spare;
    for (ColorValue index = kFirstStandardColor; index <= kLastStandardColor; ++index) spare.insert(index);
    std::vector<uint32_t> missing;
    for (ColorValue color : usedColors()) {
        const uint32_t rgb = m_workbook.palette.rgbOf(color);
        if (IsAutomatic(color)) continue;
        // A standard colour matches its own entry here, as m_palette is still a copy of the
        // workbook's palette, and so reserves it. An explicit colour reserves the nearest entry
        // only if that is exactly the same, and otherwise has to be placed.
        if (m_palette.getColor(indexOf(color)) == rgb)
            spare.erase(indexOf(color));
        else
            missing.push_back(rgb);
    }
    // Where there are too many, those that differ least from the palette go without a place of their own.
    const int32_t nearEnough = missing.size() > spare.size() ? kHardlySeen : 0;
    // Measured against m_palette as it is at the moment: each replaced entry changes the
    // distances. A colour that has been placed is at distance 0 and can therefore stay in
    // `missing`.
    const auto distanceOf = [&](uint32_t rgb) {
        return colorDistance(m_palette.getColor(m_palette.findNearestIndex(rgb)), rgb);
    };
    // Each round uses up one spare entry, so the loop ends. With 60 colours missing and 40 entries
    // spare, it stops early when the worst distance left is 768 or less; with room for all, only
    // at 0.
    while (!missing.empty() && !spare.empty()) {
        const uint32_t rgb = *std::ranges::max_element(missing, {}, distanceOf);
        if (distanceOf(rgb) <= nearEnough) return;
        const auto nearest = std::ranges::min_element(
            spare, {}, [&](ColorValue index) { return colorDistance(m_palette.getColor(index), rgb); });
        m_palette.setColor(*nearest, rgb);
        spare.erase(nearest);
    }
}

// The colour value comes from the workbook's palette, but the index from the saved one, as the two
// may differ after choosePalette.
uint32_t StyleWriter::indexOf(ColorValue color) const {
    if (IsAutomatic(color)) return color == kAutomaticForeground ? kSystemForeground : kSystemBackground;
    return IsStandardColor(color) ? color : m_palette.findNearestIndex(m_workbook.palette.rgbOf(color));
}

void StyleWriter::write(BiffRecordWriter& records) {
    for (int32_t index = 0; index < std::min(m_workbook.fonts.size(), kFontNumbers); ++index)
        if (index != StylePools::kHeadingFont) writeFont(records, m_workbook.fonts[index]);

    if (m_source) m_source->globals().write(records, KeptPlace::numberFormats);
    // Enters the number formats of all cell formats first, so that codes is complete when the
    // Format records are written. The loop further down gets the same ids again.
    for (XFIndex index : m_formats) m_numberFormats.idOf(m_workbook.getXF(index).numberFormat);
    for (const auto& [id, code] : m_numberFormats.codes())
        records.beginRecord(Record::Format).u16(id).writeLongString(WStrCut(code, UINT8_MAX));
    FormatChecksum checksum;
    for (XFIndex index : m_formats) {
        writeFormat(records, m_workbook.getXF(index),
                    m_numberFormats.idOf(m_workbook.getXF(index).numberFormat));
        checksum.add(records.data());
    }
    if (m_source && m_source->hasFormatExtensions())
        WriteFormatExtensions(records, m_source->globals(), *this, checksum);
    if (m_source) m_source->globals().write(records, KeptPlace::formats);
    writeNamedStyles(records);

    if (m_palette.isDefault()) return;
    records.beginRecord(Record::Palette).u16(kLastStandardColor + 1 - kFirstStandardColor);
    for (ColorValue index = kFirstStandardColor; index <= kLastStandardColor; ++index)
        records.u32(m_palette.colorRef(index));
}

// [MS-XLS] 2.4.269. The styles of the original file refer to formats, which have new numbers.
void StyleWriter::writeNamedStyles(BiffRecordWriter& records) const {
    bool hasAny = false;
    if (m_source) {
        for (const KeptRecords::Entry& entry : m_source->globals().entries()) {
            if (entry.place != KeptPlace::styles || entry.data.size() < sizeof(uint16_t)) continue;
            records.beginRecord(entry.id);
            if (entry.id != Record::Style) {
                records.bytes(entry.data);
                continue;
            }
            // Only the low twelve bits are the format; the upper four are kept. If format 16 has
            // become 12, the field 0x8010 turns into 0x800C. The rest of the record is copied.
            const uint16_t format = ByteReader(entry.data).u16();
            records.u16((format & ~kStyleFormatBits) | numberOf(format & kStyleFormatBits))
                .bytes(std::span(entry.data).subspan(sizeof format));
            hasAny = true;
        }
    }
    // Only a Style record counts here: a source file with none, even if it has other kept records
    // in this place, gets the built-in styles.
    if (hasAny) return;
    for (const BuiltInStyle& style : kStyles)
        if (m_workbook.getXF(style.xf).isStyle)
            records.beginRecord(Record::Style).u16(AtBit(15, true) | style.xf).u8(style.id).u8(UINT8_MAX);
}

// [MS-XLS] 2.4.122
void StyleWriter::writeFont(BiffRecordWriter& records, const xlsFont& font) const {
    constexpr uint8_t kDefaultCharacterSet = 1, kSymbols = 2;
    const RefString& name = font.name.isEmpty() ? m_workbook.fonts[0].name : font.name;
    const int32_t underline = (font.underlineIsDouble ? kDoubleUnderline : kSingleUnderline) |
                              (font.underlineIsAccounting ? kAccountingUnderline : 0);
    records.beginRecord(Record::Font).u16(font.height);
    records.u16(AtBit(1, font.italic) | AtBit(3, font.strikeout) | AtBit(4, font.outline) |
                AtBit(5, font.shadow));
    records.u16(font.color == kAutomaticForeground ? kAutomaticFontColor : indexOf(font.color));
    records.u16(font.bold ? 700 : 400)
        .u16(AtBit(0, font.script))
        .u8(font.underline ? underline : kNoUnderline)
        .u8(0)
        .u8(IsSymbolFont(name.view()) ? kSymbols : kDefaultCharacterSet)
        .u8(0);
    records.writeShortString(name.view());
}

// [MS-XLS] 2.4.353 XF, with 2.5.20 CellXF
void StyleWriter::writeFormat(BiffRecordWriter& records, const xlsXF& xf, int32_t numberFormat) const {
    // A style has no parent, and a cell format whose parent is not a style is attached to format
    // 0. The number shares its field with the four flags below, from bit 4 on: parent 3 adds 0x30.
    const uint16_t parent = xf.isStyle                                 ? xlsXF::kNoParent
                            : m_workbook.getXF(xf.parentStyle).isStyle ? numberOf(xf.parentStyle)
                                                                       : 0;
    records.beginRecord(Record::Xf).u16(fontNumberOf(xf.font)).u16(numberFormat);
    records.u16(AtBit(0, xf.locked) | AtBit(1, xf.hidden) | AtBit(2, xf.isStyle) | AtBit(3, xf.quotePrefix) |
                AtBit(4, parent));
    records.u16(AtBit(0, xf.horizontalAlign) | AtBit(3, xf.wrapText) | AtBit(4, xf.verticalAlign) |
                AtBit(8, xf.rotation));
    // The indent has four bits. Without the limit an indent of 20 would run into the bit of
    // shrinkToFit.
    records.u16(std::min(xf.indent, kDeepestIndent) | AtBit(4, xf.shrinkToFit) | AtBit(6, xf.readingOrder) |
                AtBit(10, xf.usedNumberFormat) | AtBit(11, xf.usedFont) | AtBit(12, xf.usedAlignment) |
                AtBit(13, xf.usedBorder) | AtBit(14, xf.usedFill) | AtBit(15, xf.usedProtection));

    const xlsBorder& border = m_workbook.getBorderOfXF(xf);
    const auto colorOf = [this](const BorderLine& line) { return line ? indexOf(line.color) : 0; };
    records.u32(AtBit(0, border.left.style) | AtBit(4, border.right.style) | AtBit(8, border.top.style) |
                AtBit(12, border.bottom.style) | AtBit(16, colorOf(border.left)) |
                AtBit(23, colorOf(border.right)) | AtBit(30, border.diagonalKind));

    // A gradient is replaced by its first colour.
    const xlsFill& fill = m_workbook.getFillOfXF(xf);
    const uint8_t pattern = fill.kind > kLastCellPattern ? uint8_t{xlsFill::kSolid} : fill.kind;
    records.u32(AtBit(0, colorOf(border.top)) | AtBit(7, colorOf(border.bottom)) |
                AtBit(14, colorOf(border.diagonal)) | AtBit(21, border.diagonal.style) | AtBit(26, pattern));
    // The low seven bits are for the colour of the pattern, the next seven for the one behind it.
    // A solid fill shows only the former, so its first colour goes there; in other patterns the
    // first colour lies behind. With indexes 10 and 65 for the two colours, a solid fill gives 10
    // + 65 * 128 = 8330, another pattern 65 + 10 * 128 = 1345.
    const bool isSolid = pattern == xlsFill::kSolid;
    records.u16(AtBit(isSolid ? 0 : 7, indexOf(fill.firstColor)) |
                AtBit(isSolid ? 7 : 0, indexOf(fill.secondColor)));
}

}  // namespace kx::xls
