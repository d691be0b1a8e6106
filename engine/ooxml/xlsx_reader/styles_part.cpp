/*
 * Reads the styles part and turns its records into entries of the workbook's style pools.
 * startElement keeps the current list in event.data1 and passes each element to the reader for
 * that list; a record's own element appends it, and its child elements then amend the last one.
 * Colours wait in m_colors with a reference to the field that they belong to. After the parse, or
 * without one, fillPools resolves them, adds the records to the pools, and returns for each index
 * of the file the one in the pool. It must run once, while the pool has no formats yet.
 */
#include "engine/ooxml/xlsx_reader/styles_part.h"

#include <map>
#include <utility>

#include "engine/common/task/task.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/ooxml/xlsx_reader/style_names.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

// The list within which an element is.
enum List : intptr_t { kNoList, kFonts, kFills, kBorders, kNumberFormats, kCellFormats, kColors };
// An element directly below the root whose name is not here is skipped with its content. That
// keeps the xf elements of cellStyleXfs from being counted among those of cellXfs, whose positions
// the cells refer to.
constexpr Named<List> kLists[] = {{"fonts", kFonts},         {"fills", kFills},
                                  {"borders", kBorders},     {"numFmts", kNumberFormats},
                                  {"cellXfs", kCellFormats}, {"colors", kColors}};

constexpr Named<BorderLine xlsBorder::*> kSides[] = {
    {"left", &xlsBorder::left},         {"start", &xlsBorder::left}, {"right", &xlsBorder::right},
    {"end", &xlsBorder::right},         {"top", &xlsBorder::top},    {"bottom", &xlsBorder::bottom},
    {"diagonal", &xlsBorder::diagonal},
};
constexpr Named<bool xlsFont::*> kFontFlags[] = {{"b", &xlsFont::bold},
                                                 {"i", &xlsFont::italic},
                                                 {"strike", &xlsFont::strikeout},
                                                 {"outline", &xlsFont::outline},
                                                 {"shadow", &xlsFont::shadow}};

// In twips, 20 to the point, so the limit of 409 points is 8180.
constexpr int32_t kLargestFont = 409 * 20;
constexpr int32_t kMostRotation = 180;
constexpr size_t kFormatsPerStep = 100;

// A font that gives no size keeps 220 twips, which is 11 points.
xlsFont UsualFont() { return {.name = "Calibri", .height = 220}; }
xlsXF UsualFormat() { return {.verticalAlign = VerticalAlign::bottom, .locked = true}; }

xlsXF ReadXf(const AttributeReader& attributes) {
    xlsXF xf = UsualFormat();
    // An index other than 0 counts as used whatever the apply flag says: fontId 3 with applyFont 0
    // still sets usedFont. Index 0 needs the flag. The font, fill and border indexes are the
    // file's own until fillPools maps them.
    auto readIndex = [&](std::string_view id, std::string_view apply, uint16_t& index, bool& isUsed) {
        index = static_cast<uint16_t>(attributes.number(id, 0, UINT16_MAX).value_or(0));
        isUsed = attributes.flag(apply).value_or(false) || index != 0;
    };
    readIndex("numFmtId", "applyNumberFormat", xf.numberFormat, xf.usedNumberFormat);
    readIndex("fontId", "applyFont", xf.font, xf.usedFont);
    readIndex("fillId", "applyFill", xf.fill, xf.usedFill);
    readIndex("borderId", "applyBorder", xf.border, xf.usedBorder);
    SetIfGiven(xf.usedAlignment, attributes.flag("applyAlignment"));
    SetIfGiven(xf.usedProtection, attributes.flag("applyProtection"));
    SetIfGiven(xf.quotePrefix, attributes.flag("quotePrefix"));
    // The upper limit keeps the sum within 16 bits, so the cast loses nothing. An xfId of 2
    // becomes 0x8002.
    xf.parentStyle = static_cast<uint16_t>(
        kFirstFileStyle + attributes.number("xfId", 0, UINT16_MAX - kFirstFileStyle).value_or(0));
    return xf;
}

void ReadAlignment(const AttributeReader& attributes, xlsXF& xf) {
    attributes.update("horizontal", kHorizontalAlignments, xf.horizontalAlign);
    attributes.update("vertical", kVerticalAlignments, xf.verticalAlign);
    SetIfGiven(xf.wrapText, attributes.flag("wrapText"));
    SetIfGiven(xf.indent, attributes.number("indent", 0, UINT8_MAX));
    SetIfGiven(xf.shrinkToFit, attributes.flag("shrinkToFit"));
    SetIfGiven(xf.readingOrder,
               attributes.number("readingOrder", 0, static_cast<int32_t>(ReadingOrder::rightToLeft)));
    // Without the attribute the rotation becomes 0. Above 180 only the mark for stacked text is
    // taken; another such number leaves the field as it was.
    int32_t rotation = attributes.number("textRotation", 0).value_or(0);
    if (rotation <= kMostRotation || rotation == xlsXF::kStacked)
        xf.rotation = static_cast<uint8_t>(rotation);
}

void ReadUnderline(const AttributeReader& attributes, xlsFont& font) {
    const std::string_view kind = attributes.text("val");
    // An element without val underlines once. A val of "doubleAccounting" sets all three fields,
    // since the kind is told from how the word begins and ends.
    font.underline = kind != "none" && attributes.flag("val").value_or(true);
    font.underlineIsDouble = kind.starts_with("double");
    font.underlineIsAccounting = kind.ends_with("Accounting");
}

// The position in the result is the record's index in the file, and the value there is its index
// in the pool. Records must therefore be added in the file's order, with none left out.
template <typename Records, typename Add>
std::vector<uint16_t> Pooled(const Records& records, Add add) {
    std::vector<uint16_t> indexes;
    for (const auto& record : records) indexes.push_back(add(record));
    return indexes;
}

// An index past the end of the list, as in a file that lacks the record, falls back to entry 0 of
// the pool.
uint16_t MappedIndex(const std::vector<uint16_t>& indexes, uint16_t index) {
    return index < indexes.size() ? indexes[index] : 0;
}

}  // namespace

void ReadFontProperty(std::string_view name, const AttributeReader& attributes, xlsFont& font) {
    // A flag element without val switches the property on, so `<b/>` is bold and `<b val="0"/>` is
    // not.
    if (auto flag = ValueOfName(kFontFlags, name))
        font.** flag = attributes.flag("val").value_or(true);
    else if (name == "u")
        ReadUnderline(attributes, font);
    else if (name == "sz")
        SetIfGiven(font.height,
                   attributes.length("val", LengthUnit::point, LengthUnit::twip, 1, kLargestFont));
    else if (name == "name" || name == "rFont")
        font.name = Utf8ToEngineString(attributes.text("val"));
    else if (name == "vertAlign")
        attributes.update("val", kFontScripts, font.script);
}

void XlsxStylesHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // The root must leave before the switch: it is in none of the lists, so the default case would
    // skip it and with it the whole part.
    if (FollowFallback(event) || name == "styleSheet") return;
    event.skip = name == "extLst";
    switch (event.data1) {
        case kFonts:
            return readFont(name, attributes);
        case kFills:
            return readFill(name, attributes);
        case kBorders:
            return readBorder(name, attributes);
        case kCellFormats:
            return readCellFormat(name, attributes);
        case kNumberFormats:
            return readNumberFormat(attributes);
        case kColors:
            if (name == "rgbColor") readIndexedColor(attributes);
            return;
        default:
            // Elements inside the list find this value in data1, which sends them to the reader of
            // their list.
            event.data1 = ValueOfName(kLists, name).value_or(kNoList);
            event.skip = event.data1 == kNoList;
    }
}

void XlsxStylesHandler::readFont(std::string_view name, const AttributeReader& attributes) {
    if (name == "font") m_fonts.push_back(UsualFont());
    if (m_fonts.empty()) return;
    // The pending colour refers to a field inside m_fonts. That works because appending to a deque
    // leaves its elements where they are; in a vector the next font could move them and the
    // reference would dangle. The same holds for m_fills and m_borders.
    if (name == "color") m_colors.push_back({m_fonts.back().color, XlsxColor(attributes)});
    ReadFontProperty(name, attributes, m_fonts.back());
}

void XlsxStylesHandler::readFill(std::string_view name, const AttributeReader& attributes) {
    if (name == "fill") m_fills.emplace_back();
    if (m_fills.empty()) return;
    xlsFill& fill = m_fills.back();
    if (name == "patternFill") {
        attributes.update("patternType", kFillPatterns, fill.kind);
    } else if (name == "gradientFill") {
        readGradient(attributes, fill);
    } else if (name == "color" && !m_stopsToCome.empty()) {
        // Only the first two stops find a field waiting here; colours of further stops are
        // ignored.
        m_colors.push_back({*m_stopsToCome.back(), XlsxColor(attributes)});
        m_stopsToCome.pop_back();
    } else if (fill.kind != xlsFill::kNone && (name == "fgColor" || name == "bgColor")) {
        // A solid fill is all foreground; in a pattern it is the background that covers the cell.
        const bool isFirst = (name == "fgColor") == (fill.kind == xlsFill::kSolid);
        // With a solid fill fgColor goes to firstColor and bgColor to secondColor; with a pattern
        // it is the other way round. The kind has to be known by now, which it is, as patternFill
        // encloses both elements.
        m_colors.push_back({isFirst ? fill.firstColor : fill.secondColor, XlsxColor(attributes)});
    }
}

// The nearest of four directions, forth or back, between the first two stops.
void XlsxStylesHandler::readGradient(const AttributeReader& attributes, xlsFill& fill) {
    constexpr size_t kDirections = std::size(kLinearGradients);
    const int32_t degrees = attributes.number("degree", 0, 360).value_or(0);
    // Adding half a step rounds to the nearest direction, and the remainder brings an angle just
    // short of 360 degrees back to step 0. With four directions there are eight steps: 4 to 7
    // repeat 0 to 3 with the stops exchanged.
    const size_t step =
        (degrees + kDegreesBetweenGradients / 2) / kDegreesBetweenGradients % (2 * kDirections);
    fill.kind =
        attributes.text("type") == "path" ? xlsFill::kPathGradient : kLinearGradients[step % kDirections];
    // Stops are taken from the end, so the first one normally fills firstColor. Reversing the list
    // for the backward steps makes it fill secondColor.
    m_stopsToCome = {&fill.secondColor, &fill.firstColor};
    if (step >= kDirections) std::ranges::reverse(m_stopsToCome);
}

void XlsxStylesHandler::readBorder(std::string_view name, const AttributeReader& attributes) {
    if (name == "border") {
        m_borders.emplace_back().diagonalKind =
            (attributes.flag("diagonalDown").value_or(false) ? xlsBorder::kDown : 0) |
            (attributes.flag("diagonalUp").value_or(false) ? xlsBorder::kUp : 0);
    }
    // A colour belongs to the side element around it, which was the previous call, so it must be
    // handled before m_side is set anew. Since "color" is no side, m_side is null afterwards.
    if (name == "color" && m_side && *m_side) m_colors.push_back({m_side->color, XlsxColor(attributes)});
    auto side = ValueOfName(kSides, name);
    m_side = side && !m_borders.empty() ? &(m_borders.back().**side) : nullptr;
    // A side without a style attribute stays as it is, while a style of unknown name still draws a
    // thin line.
    if (m_side && attributes.find("style"))
        m_side->style = attributes.choice("style", kBorderStyles).value_or(BorderStyle::thin);
}

void XlsxStylesHandler::readCellFormat(std::string_view name, const AttributeReader& attributes) {
    if (name == "xf") {
        // Taken before the append, the size is the index that this format is about to get.
        if (attributes.flag("pivotButton").value_or(false)) m_menuFormats.insert(m_formats.size());
        m_formats.push_back(ReadXf(attributes));
        if (m_formats.size() % kFormatsPerStep == 0) YieldToNextTask();
    }
    if (m_formats.empty()) return;
    if (name == "alignment") ReadAlignment(attributes, m_formats.back());
    if (name == "protection") {
        SetIfGiven(m_formats.back().locked, attributes.flag("locked"));
        SetIfGiven(m_formats.back().hidden, attributes.flag("hidden"));
    }
}

void XlsxStylesHandler::readNumberFormat(const AttributeReader& attributes) {
    std::optional<int32_t> id = attributes.number("numFmtId", 0, UINT16_MAX);
    // The format goes in under the file's own id, which is why fillPools leaves xf.numberFormat
    // unmapped.
    if (id)
        m_pools.setNumFormat(static_cast<uint16_t>(*id),
                             xlsNumberFormat::fromFile(DecodeXstring(attributes.text("formatCode"))));
}

void XlsxStylesHandler::readIndexedColor(const AttributeReader& attributes) {
    // The index advances even if rgb is missing or unreadable, so that the entries after it keep
    // their places: the third is always index 2.
    ColorValue index = m_nextIndexedColor++;
    std::optional<uint32_t> rgb = attributes.hex("rgb");
    if (rgb && IsStandardColor(index)) m_pools.palette.setColor(index, *rgb);
}

StyleIndexes XlsxStylesHandler::fillPools() {
    // Each field still holds its automatic colour.
    for (PendingColor& pending : m_colors)
        pending.field = pending.color.resolve(m_pools.palette, pending.field);
    // Font 0 must exist, as MappedIndex falls back to it, and the loop over the built-in formats
    // needs m_formats[0].
    if (m_fonts.empty()) m_fonts.push_back(UsualFont());
    if (m_formats.empty()) m_formats.push_back(UsualFormat());
    StyleIndexes indexes{
        .fonts = Pooled(m_fonts, [&](const xlsFont& font) { return m_pools.addFont(font); }),
        .fills = Pooled(m_fills, [&](const xlsFill& fill) { return m_pools.addFill(fill); }),
        .borders = Pooled(m_borders, [&](const xlsBorder& border) { return m_pools.addBorder(border); })};
    // This has to precede the next loop, which puts m_formats[0] into the pool as the default
    // format.
    for (xlsXF& xf : m_formats) {
        xf.font = MappedIndex(indexes.fonts, xf.font);
        xf.fill = MappedIndex(indexes.fills, xf.fill);
        xf.border = MappedIndex(indexes.borders, xf.border);
    }
    // Appending in order to an empty pool makes each built-in format's position equal to its
    // index.
    for (int32_t index = 0; index < kBuiltInXFCount; ++index) {
        xlsXF format = index == kDefaultXF ? m_formats[0] : BuiltInXF(index);
        if (format.isStyle) format.verticalAlign = UsualFormat().verticalAlign;
        m_pools.formats.append(format);
    }
    // The pool takes formats of other named styles for the same.
    std::map<std::pair<int32_t, uint16_t>, XFIndex> ofOtherStyles;
    // Suppose addXF has put a format with xfId 0 at position 30. An equal one with xfId 1 gets 30
    // back, but its parentStyle differs, so a copy is appended, say at 31, and noted under 30 and
    // that parent. The next equal one with xfId 1 finds the note and shares 31.
    const auto indexOf = [&](const xlsXF& xf) {
        const XFIndex equal = m_pools.addXF(xf);
        if (m_pools.formats[equal].parentStyle == xf.parentStyle) return equal;
        const auto [entry, isNew] = ofOtherStyles.try_emplace({equal, xf.parentStyle});
        if (isNew) entry->second = static_cast<XFIndex>(m_pools.formats.append(xf));
        return entry->second;
    };
    // Sized in advance because the formats in m_menuFormats are filled in later, out of the file's
    // order.
    indexes.formats.resize(m_formats.size());
    for (size_t number = 0; number < m_formats.size(); ++number)
        if (!m_menuFormats.contains(number)) indexes.formats[number] = indexOf(m_formats[number]);
    // These come last, so that no other cell gets one that looks the same.
    for (const size_t number : m_menuFormats)
        indexes.formats[number] = static_cast<XFIndex>(m_pools.formats.append(m_formats[number]));
    return indexes;
}

}  // namespace kx::xlsx
