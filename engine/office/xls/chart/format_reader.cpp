/*
 * Turns the formatting records of a chart into the model's lines, fills, markers, texts, labels
 * and axes. Callers pass a block or a list of records and the object to fill; mostly, a missing
 * record keeps what the object holds, while a found one resets it to automatic before its own
 * settings apply. Frames, texts and axes are put together from the smaller readers for lines,
 * fills and fonts. Palette, fonts, number formats and pictures come from the workbook in m_file,
 * and a picture fill adds its blip there. Where the older format stores colours or rotations
 * differently, the code branches on isBiff8.
 */
#include "engine/office/xls/chart/format_reader.h"

#include <cmath>

#include "engine/common/xml/xml_values.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/office/xls/chart/date_units.h"
#include "engine/office/xls/chart/shape_props_scan.h"
#include "engine/office/xls/formula_decoder.h"
#include "engine/office/xls/shape_properties.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/brushes.h"

namespace kx::xls {

using namespace chart;
using namespace chart_codes;
using enum ChartRecordId;

namespace {

// The older version has only three bits for the rotation.
int16_t RotationOfOrientation(int32_t bits) {
    // Indexed by the stored two bits, so the order must stay: 1 is stacked text, 2 is 90 and 3 is
    // 180.
    constexpr int16_t kRotations[] = {0, kStackedText, 90, 180};
    // Callers only shift the flags down, so the higher flags are still there and must be masked
    // off. Text flags of 0x0200, shifted by 8, give 2 and so 90.
    return kRotations[bits & 3];
}

// Accepts 0 to 180 and the code for stacked text. Others, such as 200, become 0, so that no
// unknown angle gets into the model.
int16_t KnownRotation(uint16_t code) {
    return static_cast<int16_t>(code <= 180 || code == kStackedText ? code : 0);
}

// Those with a large picture go on in a second record.
std::vector<uint8_t> EffectsOf(std::span<const ChartBlock> records) {
    // Joined in record order, since the parts make up a single property table that can only be
    // parsed as a whole. Empty if there is no GelFrame.
    std::vector<uint8_t> effects;
    for (const ChartBlock& record : records)
        if (record.id == GelFrame) effects.insert(effects.end(), record.bytes.begin(), record.bytes.end());
    return effects;
}

// Ors together the meanings of the flags that are set. A meaning may have several bits and overlap
// with another, and flags that are not in the list are dropped.
uint16_t BitsOf(uint16_t flags, std::initializer_list<std::pair<uint16_t, uint16_t>> meanings) {
    uint16_t bits = 0;
    for (const auto& [flag, meaning] : meanings) bits |= flags & flag ? meaning : 0;
    return bits;
}

// [MS-XLS] 2.4.341. For a logarithmic scale the values are exponents.
void ReadValueRange(const ChartBlock& range, xlsChartAxis& axis) {
    // The flags follow five doubles of 8 bytes each, at offsets 0 to 32.
    constexpr size_t kFlags = 40;
    xlsChartValueScale& scale = axis.valueScale;
    // Must be known before the loop, which converts the values by it.
    scale.logarithmic = range.bit(kFlags, 5);
    int32_t index = 0;
    for (std::optional<double>* value :
         {&scale.min, &scale.max, &scale.majorUnit, &scale.minorUnit, &scale.crossValue}) {
        // The position in the list gives both the offset of the value and its flag bit, so the
        // order must stay. A set bit means automatic and leaves the optional as it is. On a
        // logarithmic scale a stored 3 becomes 1000, and the clamp keeps the power finite.
        const double stored = range.f64(index * sizeof(double));
        if (!range.bit(kFlags, index++))
            *value = scale.logarithmic ? std::pow(10, std::clamp(stored, -300.0, 300.0)) : stored;
    }
    axis.scale = {.reverse = range.bit(kFlags, 6), .crossAtMax = range.bit(kFlags, 7)};
}

// [MS-XLS] 2.4.39
void ReadCategoryRange(const ChartBlock& range, xlsChartAxis& axis) {
    xlsChartCategoryScale& scale = axis.categoryScale;
    // Zero and negative counts become 1, as a skip of 0 would never advance along the categories.
    scale.crossCategory = std::max<int32_t>(range.i16(0), 1);
    scale.labelSkip = std::max<int32_t>(range.i16(2), 1);
    scale.markSkip = std::max<int32_t>(range.i16(4), 1);
    scale.between = range.bit(6, 0);
    // These two bits are in the opposite order to those of ValueRange, where reverse comes first.
    axis.scale = {.reverse = range.bit(6, 2), .crossAtMax = range.bit(6, 1)};
}

// [MS-XLS] 2.4.9
void ReadDateRange(const ChartBlock& range, xlsChartCategoryScale& scale) {
    const auto isSet = [&](int32_t bit) { return range.u8(16) >> bit & 1; };
    const auto unitAt = [&](size_t at) { return EnumOr(range.u16(at), DateUnit::years, DateUnit::days); };
    // Bit 4 says that the range is one of dates and bit 7 that this was chosen automatically.
    // isDateAxis is set only for a fixed choice, but the bounds below are read in both cases.
    scale.autoDateAxis = isSet(7);
    scale.isDateAxis = isSet(4) && !isSet(7);
    if (!isSet(4)) return;
    // A set bit means automatic. Both bounds count in the base unit at offset 12, even if bit 5
    // makes that unit automatic. For months, a stored 1 is 1 February 1900, which is day 33.
    if (!isSet(0)) scale.dateMin = DayOfDateUnits(range.u16(0), unitAt(12));
    if (!isSet(1)) scale.dateMax = DayOfDateUnits(range.u16(2), unitAt(12));
    // Steps have units of their own, unlike the bounds, and are at least 1 so that the axis
    // advances.
    if (!isSet(2)) scale.dateMajor = {std::max<int32_t>(range.u16(4), 1), unitAt(6)};
    if (!isSet(3)) scale.dateMinor = {std::max<int32_t>(range.u16(8), 1), unitAt(10)};
    if (!isSet(5)) scale.baseUnit = unitAt(12);
    if (!isSet(6)) scale.dateCross = DayOfDateUnits(range.u16(14), unitAt(12));
}

// [MS-XLS] 2.4.258. A series may have a second one, for its marker.
void RefineLine(const ChartBlock& stream, xlsLineAttr& line) {
    constexpr size_t kContext = 12, kSize = 20, kXml = 24;
    // Unsigned, so that a negative size becomes a huge one and fails the check against the bytes
    // that are there.
    const auto size = static_cast<uint32_t>(stream.i32(kSize));
    if (stream.u16(kContext) != 0 || !stream.has(kXml, size)) return;
    const ShapePropsScan scan = ScanShapeProperties(stream.rest(kXml).first(size));
    // LineFormat has whole steps of 20 twips, while the XML has the exact width: 19050 EMU are 30
    // twips. Without a width in the XML the step stays.
    if (scan.lineWidth > 0) line.width = EmuToTwips(scan.lineWidth);
    // The grey patterns are a fallback for half transparent lines.
    const bool isShade = line.style == xlsLineAttr::kDarkGrey || line.style == xlsLineAttr::kMediumGrey ||
                         line.style == xlsLineAttr::kLightGrey;
    if (scan.hasSolidLine && isShade) line.style = kPenSolid;
}

}  // namespace

// Reads four 16-bit modes from `at` and then four doubles, both in the order x, y, width, height.
// With `at` 18 the modes are at 18 to 24 and the values at 26, 34, 42 and 50. An automatic mode
// leaves its fraction as it was.
void ReadLayoutFractions(const ChartBlock& record, size_t at, xlsChartManualLayout& layout) {
    size_t valueAt = at + 4 * sizeof(uint16_t);
    for (xlsChartManualLayout::Fraction* fraction : {&layout.x, &layout.y, &layout.width, &layout.height}) {
        const LayoutMode mode = EnumOr(record.u16(at), LayoutMode::edge, LayoutMode::automatic);
        if (mode != LayoutMode::automatic) *fraction = {mode, std::clamp(record.f64(valueAt), -1.0, 1.0)};
        at += sizeof(uint16_t);
        valueAt += sizeof(double);
    }
}

// The fields are 4 bytes apart, but only the low 16 bits of each are read, as a signed number.
SheetRect RectAt(const ChartBlock& record, size_t at) {
    return {record.i16(at), record.i16(at + 4), record.i16(at + 8), record.i16(at + 12)};
}

uint16_t LabelContentOf(const ChartBlock& attachedLabel) {
    return BitsOf(attachedLabel.u16(0), {{kAttachedValue, kShowValue},
                                         {kAttachedPercent, kShowPercent},
                                         {kAttachedCategoryAndPercent, kShowCategory | kShowPercent},
                                         {kAttachedCategory, kShowCategory},
                                         {kAttachedBubbleSize, kShowBubbleSize},
                                         {kAttachedSeriesName, kShowSeriesName}});
}

// ---- Lines and fills

ColorValue ChartFormatReader::colorOf(const ChartBlock& record, size_t rgbAt, size_t indexAt) const {
    // An index into the standard colours goes before the RGB bytes, so the colour still follows
    // the workbook's palette.
    if (m_file.records.isBiff8() && sheet::IsStandardColor(record.u16(indexAt))) return record.u16(indexAt);
    // Red is stored first, so the bytes FF 80 00 become 0xFF8000.
    const uint32_t rgb = record.u8(rgbAt) << 16 | record.u8(rgbAt + 1) << 8 | record.u8(rgbAt + 2);
    const ColorValue nearest = m_file.workbook.palette.findNearestIndex(rgb);
    // The nearest entry is used only if it matches exactly. Otherwise the colour is kept as it is,
    // not shifted to a similar one.
    return m_file.workbook.palette.getColor(nearest) == rgb ? nearest : sheet::ExplicitColor(rgb);
}

// [MS-XLS] 2.4.156
void ChartFormatReader::readLine(std::span<const ChartBlock> records, xlsLineAttr& line) const {
    const ChartBlock& record = FindRecord(records, LineFormat);
    if (!record) return;
    line = AutomaticLine();
    if (record.u16(8) & kAutomatic) return;
    const int32_t style =
        record.u16(4) < std::size(kLineStyles) ? kLineStyles[record.u16(4)] : int32_t{kPenSolid};
    line = style == kPenNone ? NoLine()
                             : SolidLine(colorOf(record, 0, 10),
                                         (std::clamp<int32_t>(record.i16(6), -1, 2) + 1) * kTwipsPerWeight);
    // Set last because SolidLine gets only a colour and a width. RefineLine needs the style in
    // place to recognise the grey patterns.
    line.style = style;
    if (line.isVisible()) RefineLine(FindRecord(records, ShapePropsStream), line);
}

// [MS-XLS] 2.4.3, 2.4.131
void ChartFormatReader::readLineAndFill(std::span<const ChartBlock> records,
                                        xlsChartFrameFormat& frame) const {
    constexpr int32_t kWhiteRgb = 0xFFFFFF;

    // Comes before the area, since a missing or automatic AreaFormat returns early.
    readLine(records, frame.line);
    const ChartBlock& area = FindRecord(records, AreaFormat);
    if (!area) return;
    frame.fill = {};
    if (area.u16(10) & kAutomatic) return;
    const int32_t kind = sheet::ShapePatternOf(area.u16(8));
    frame.fill = kind == xlsFillAttr::kNone ? NoFill() : SolidFill(colorOf(area, 0, 12));
    // Negative values are white unless a colour was set.
    if (area.u16(10) & kInvertNegative && (area.i32(4) & kWhiteRgb) != kWhiteRgb)
        frame.fill.backColor = colorOf(area, 4, 14);
    // Replaces the solid fill from above with a pattern of both colours.
    if (kind > xlsFillAttr::kSolid) frame.fill.set(kind, colorOf(area, 4, 14), colorOf(area, 0, 12));

    // The extended properties can replace the fill made so far. They are skipped for an area
    // without fill, which would otherwise get one back.
    const std::vector<uint8_t> bytes =
        kind == xlsFillAttr::kNone ? std::vector<uint8_t>() : EffectsOf(records);
    ByteReader effects(bytes);
    const std::optional<art::Record> properties = art::NextRecord(effects);
    if (!properties) return;
    art::CShapePropTable table;
    table.read(*properties);
    xlsFillAttr fill;
    ShapePropertyReader(table, m_file.workbook, {}).fillAttributes(fill);
    // The colour for negative values comes from AreaFormat, so it is carried over before the fill
    // is replaced.
    if (fill.kind == xlsFillAttr::kSolid) fill.backColor = frame.fill.backColor;
    if (fill.isPicture()) {
        CMemStream record(table.getData(art::Property::fillBlip));
        HeapBlock picture = ReadPictureRecord(record, 0);
        // If the picture can't be read, the fill from AreaFormat stays.
        if (!picture) return;
        fill.pictureIndex = m_file.workbook.addBlip({.data = SharedBytes(std::move(picture))});
    } else if (!table.has(art::Property::fillColor)) {
        // Without a colour of its own the table says nothing better than AreaFormat, whose fill
        // stays.
        return;
    }
    frame.fill = fill;
    frame.opacity = table.getOpacity(art::Property::fillOpacity);
}

void ChartFormatReader::readFrame(const ChartBlock& block, xlsChartFrameFormat& frame) const {
    if (!block) return;
    // Resets the whole frame, shadow included, so it must come before the steps below.
    frame = {.frameFlags = block.u16(2)};
    if (block.u16(0) == kShadowedFrame) frame.shadow.emplace();
    readLineAndFill(block.children, frame);
}

// [MS-XLS] 2.4.160
void ChartFormatReader::readMarker(const ChartBlock& record, xlsChartMarker& marker) const {
    if (!record) return;
    marker = {};
    if (record.u16(10) & kAutomatic) return;
    // Starts from the defaults of the type, which the size and colours below then override.
    marker = xlsChartMarker::ofType(EnumOr(record.u16(8), MarkerType::plus, MarkerType::square));
    if (record.i32(16) > 0) marker.size = std::clamp(record.i32(16), kLeastMarker, kGreatestMarker);
    marker.borderColor = colorOf(record, 0, 12);
    marker.fillColor = colorOf(record, 4, 14);
    marker.noFill = record.u16(10) & kMarkerNoFill;
    marker.noBorder = record.u16(10) & kMarkerNoBorder;
}

// ---- Texts. [MS-XLS] 2.4.324

void ChartFormatReader::readFont(const ChartBlock& block, xlsChartText& text) const {
    const ChartBlock &font = block[FontX], &runs = block[AlRuns];
    // A first run that starts at character 0 sets the font of the text and goes before FontX.
    // Without either, -1 stands for no font, and the text keeps the one it has.
    const int32_t index = runs.u16(0) > 0 && runs.u16(2) == 0 ? runs.u16(4) : font ? font.u16(0) : -1;
    if (m_file.workbook.fonts.has(index)) text.fontIndex = index;
}

void ChartFormatReader::readFontAndColor(const ChartBlock& block, xlsChartText& text) const {
    if (!block) return;
    readFont(block, text);
    text.color = block.u16(24) & kAutoColor ? sheet::kAutomaticForeground : colorOf(block, 4, 26);
}

void ChartFormatReader::readText(const ChartBlock& block, xlsChartText& text) const {
    readFontAndColor(block, text);
    // Other codes, such as 0 or 4, keep the alignment that the text already has.
    if (block.u8(0) >= 1 && block.u8(0) <= 3) text.hAlign = HorizontalAlignment{block.u8(0)};
    if (block.u8(1) >= 1 && block.u8(1) <= 3) text.vAlign = VerticalAlignment{block.u8(1)};
    // The older format has the rotation in bits 8 and 9 of the flags, BIFF8 as a code at offset
    // 30.
    text.setRotation(
        m_file.records.isBiff8() ? KnownRotation(block.u16(30)) : RotationOfOrientation(block.u16(24) >> 8),
        false);
    readFrame(block[Frame], text.frame);
    const SheetRect offset = RectAt(block[Pos], 4);
    // An offset of zero leaves the position automatic. Only x and y are used, so the size of the
    // rectangle is 0.
    if (block[Pos].u16(0) == kOfParent && (offset.x != 0 || offset.y != 0)) {
        text.layout.rect = {offset.x, offset.y, 0, 0};
        text.layout.autoPosition = false;
    }
    ReadLayoutFractions(block[CrtLayout12], 18, text.layout);
    text.cell = readCells(block[Brai]);
}

sheet::FormulaPtr ChartFormatReader::readCells(const ChartBlock& link) const {
    constexpr size_t kTokens = 8;
    // Null for a link without tokens, and also if the record is shorter than the token size it
    // claims.
    const bool hasTokens = link.u16(6) > 0 && link.has(kTokens, link.u16(6));
    return hasTokens ? DecodeFormula(link.rest(kTokens), link.u16(6), {FormulaOwner::Kind::name},
                                     m_file.links, m_file.records)
                     : nullptr;
}

RefString ChartFormatReader::textOf(const ChartBlock& block) const {
    return block[SeriesText].text(3, block[SeriesText].u8(2), m_file.records);
}

void ChartFormatReader::readLabel(const ChartBlock& block, xlsChartDataLabel& label) const {
    const uint16_t flags = block.u16(24);
    // Checked first, so that a deleted label keeps its other settings and only shows nothing.
    if (flags & kTextDeleted) {
        label.show = 0;
        return;
    }
    readText(block, label);
    label.position = EnumOr(block.u16(28) & 0xF, LabelPosition::bestFit, LabelPosition::automatic);
    label.text = textOf(block);
    if (const ChartBlock& contents = block[DataLabExtContents]) {
        // If present, this record alone decides the contents, even if it shows none. The Text
        // flags in the other branch change them only if at least one is set.
        label.show = contents.u16(kFrtHeaderSize) & (kLabelContent & ~kShowCategoryAndPercent);
        const RefString separator =
            contents.text(kFrtHeaderSize + 4, contents.u16(kFrtHeaderSize + 2), m_file.records);
        // An empty separator gets a default: a line break if exactly category and percentage are
        // shown, a comma and a space otherwise.
        label.separator = separator.isEmpty()
                              ? RefString(label.show == (kShowCategory | kShowPercent) ? "\n" : ", ")
                              : separator;
    } else if (const uint16_t shown = BitsOf(flags, {{kTextValue, kShowValue},
                                                     {kTextPercent, kShowPercent},
                                                     {kTextCategory, kShowCategory},
                                                     {kTextCategoryAndPercent, kShowCategory | kShowPercent},
                                                     {kTextBubbleSize, kShowBubbleSize}})) {
        label.show = shown;
    }
    const ChartBlock& link = block[Brai];
    // The format is taken only if bit 0 marks it as the label's own and the workbook knows its id.
    if (link.bit(2, 0) && m_file.workbook.hasNumFormat(link.u16(4))) label.numFmt = {link.u16(4), false};
}

// ---- Axes

// [MS-XLS] 2.4.327
void ChartFormatReader::readTicks(const ChartBlock& tick, xlsChartAxis& axis) const {
    if (!tick) return;
    axis.majorTicks.type = EnumOr(tick.u8(0), TickType::cross, TickType::outside);
    axis.minorTicks.type = EnumOr(tick.u8(1), TickType::cross, TickType::none);
    axis.labelPosition = EnumOr(tick.u8(2), TickLabelPosition::nextToAxis, TickLabelPosition::nextToAxis);
    const uint16_t flags = tick.u16(24);
    axis.tickLabels.color = flags & kAutoColor ? sheet::kAutomaticForeground : colorOf(tick, 4, 26);
    // The older format has the rotation in bits 2 and 3 here, so flags of 0x08 give 90. An
    // automatic rotation is left unset.
    if (!(flags & kAutoRotation))
        axis.tickLabels.setRotation(
            m_file.records.isBiff8() ? KnownRotation(tick.u16(28)) : RotationOfOrientation(flags >> 2),
            false);
}

// [MS-XLS] 2.4.356
void ChartFormatReader::readDisplayUnits(const ChartBlock& block, xlsChartValueScale& scale) const {
    const ChartBlock& units = block[YMult];
    if (!units) return;
    // Codes 0 to 9 index the table, so 3 means thousands. Greater ones take the custom unit stored
    // at offset 6.
    const double unit = units.u16(4) < std::size(kDisplayUnits) ? kDisplayUnits[units.u16(4)] : units.f64(6);
    if (unit > 0) scale.displayUnit = unit;
    if (!(units.u16(14) & kUnitsLabelShown)) return;
    // Made even without a Text block, in which case the label keeps its defaults.
    scale.displayUnitsLabel.emplace();
    if (!block[Text]) return;
    readText(block[Text], *scale.displayUnitsLabel);
    scale.displayUnitsLabel->text = textOf(block[Text]);
}

void ChartFormatReader::readAxis(const ChartBlock& block, xlsChartAxis& axis) const {
    axis.deleted = false;
    axis.line = AutomaticLine();
    if (block[ValueRange]) ReadValueRange(block[ValueRange], axis);
    // Both ranges write axis.scale, so this one wins if a block has both.
    if (block[CatSerRange]) ReadCategoryRange(block[CatSerRange], axis);
    ReadDateRange(block[AxcExt], axis.categoryScale);
    axis.categoryScale.joinsLevels = block.tokenValue(kNoLevelsToken) == 1;
    // Comes after ReadValueRange, which sets the logarithmic flag. A missing base compares less
    // than 2 and is ignored.
    if (const std::optional<double> base = block.tokenValue(kLogBaseToken);
        axis.valueScale.logarithmic && base >= 2)
        axis.valueScale.logBase = *base;
    readDisplayUnits(block, axis.valueScale);
    readTicks(block[Tick], axis);
    readFont(block, axis.tickLabels);
    if (const ChartBlock& format = block[IFmtRecord]; format && m_file.workbook.hasNumFormat(format.u16(0)))
        axis.numFmt = {format.u16(0), false};
    if (const ChartBlock& labels = block[CatLab]) {
        axis.labelOffset = std::min<int32_t>(labels.u16(4), 1000);
        if (labels.u16(6) >= 1 && labels.u16(6) <= 3)
            axis.labelAlignment = HorizontalAlignment{labels.u16(6)};
    }
    for (const ChartBlock& part : block.all(AxisLine)) {
        // The formats of a part aren't its children but follow its AxisLine, so they are looked up
        // from there and not in the whole block.
        const std::span<const ChartBlock> formats = block.behind(part);
        if (part.u16(0) == kMajorGrid) readLine(formats, axis.majorGrid.line);
        if (part.u16(0) == kMinorGrid) readLine(formats, axis.minorGrid.line);
        if (part.u16(0) != kAxisItself) continue;
        readLine(formats, axis.line);
        // The axis stays if its line is on or automatic: flags of 0x04 or 0x01 keep it, 0 deletes
        // it.
        axis.deleted = !(FindRecord(formats, LineFormat).u16(8) & (kAxisOn | kAutomatic));
    }
}

}  // namespace kx::xls
