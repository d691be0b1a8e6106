/*
 * Turns the looks of chart parts into BIFF records: lines, fills, markers, texts and axes. The
 * larger methods write the main record of a part and then, inside a block, its nested records in a
 * fixed order, built from the smaller methods. Colours, fonts and number formats become numbers
 * through m_save, which also notes when a fill could not be written. Some choices compare the
 * address of a part with those in m_chart or m_titles, so parts have to be passed by reference
 * from that model, not as copies.
 */
#include "engine/office/xls_writer/chart/format_writer.h"

#include <cmath>

#include "engine/office/art/blip_store.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/xls/chart/date_units.h"
#include "engine/office/xls_writer/formula_encoder.h"
#include "engine/office/xls_writer/link_writer.h"
#include "engine/office/xls_writer/shape_writer.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/brushes.h"
#include "engine/sheet/shapes/shape_draw.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/picture_data.h"

namespace kx::xls {

using namespace chart;
using namespace chart_codes;
using enum ChartRecordId;

namespace {

constexpr uint16_t kChartForeground = 0x4D, kChartBackground = 0x4E;
constexpr uint16_t kTransparent = 1;

// A deleted label shows nothing, whatever its other bits say. The joint bit for category and
// percentage is split into the two single ones, so callers need to test only those.
uint16_t ContentOf(const xlsChartDataLabel& label) {
    const uint16_t show = label.show & kLabelDeleted ? 0 : label.show & kLabelContent;
    return show & kShowCategoryAndPercent ? (show & ~kShowCategoryAndPercent) | kShowCategory | kShowPercent
                                          : show;
}

uint16_t FlagIf(bool isSet, uint16_t flag) { return isSet ? flag : 0; }

uint16_t PatternOf(int32_t style) {
    // Long dashes are written as the ordinary ones. The code is the index in kLineStyles, and a
    // style that is not listed becomes 0, a solid line.
    const int32_t nearest = style == kPenLongDash ? kPenDash : style == kPenLongDashDot ? kPenDashDot : style;
    const size_t found = std::ranges::find(kLineStyles, nearest) - kLineStyles;
    return found < std::size(kLineStyles) ? static_cast<uint16_t>(found) : 0;
}

}  // namespace

// ---- Tokens. [MS-XLS] 2.4.70: a chain of one.

BiffRecordWriter& ChartFormatWriter::beginToken(TokenParent parent, TokenTag tag, TokenType type,
                                                uint32_t size) const {
    constexpr uint32_t kHeaders = 8;
    // The size counts the 8 bytes of headers and the value, but not the closing zero that each
    // writeToken adds: a flag passes 2 and gets 10.
    beginFuture(CrtMlFrt).u32(kHeaders + size).u16(0).u16(parent);
    return m_records.u8(AtBit(0, type)).u8(0).u16(tag);
}

// The type of the argument picks the overload and with it the layout of the token, so a flag has
// to be passed as bool and a real number as double.
void ChartFormatWriter::writeToken(TokenParent parent, TokenTag tag, bool value) const {
    beginToken(parent, tag, TokenType::flag, 2).u16(value).u32(0);
}

void ChartFormatWriter::writeToken(TokenParent parent, TokenTag tag, int32_t value) const {
    beginToken(parent, tag, TokenType::number, 4).u32(value).u32(0);
}

void ChartFormatWriter::writeToken(TokenParent parent, TokenTag tag, double value) const {
    // The 12 bytes are 4 of padding and 8 of the number.
    beginToken(parent, tag, TokenType::real, 12).u32(0).f64(value).u32(0);
}

// ---- Places

void ChartFormatWriter::addRect(const SheetRect& rect) const {
    m_records.u32(rect.x).u32(rect.y).u32(rect.width).u32(rect.height);
}

void ChartFormatWriter::addFractions(const xlsChartManualLayout& layout) const {
    // All four modes come before the first value, hence two loops over the same parts.
    for (const auto& part : {layout.x, layout.y, layout.width, layout.height})
        m_records.u16(AtBit(0, part.mode));
    for (const auto& part : {layout.x, layout.y, layout.width, layout.height}) m_records.f64(part.value);
    m_records.u16(0);
}

void ChartFormatWriter::writePos(uint16_t topLeftMode, uint16_t bottomRightMode,
                                 const SheetRect& rect) const {
    beginRecord(Pos).u16(topLeftMode).u16(bottomRightMode);
    addRect(rect);
}

void ChartFormatWriter::writeLayout(const xlsChartManualLayout& layout, uint32_t checksum,
                                    uint16_t flags) const {
    // Without a position of its own the part is placed automatically, and no record is written
    // even if a width or height is set.
    if (!layout.x.isSet() && !layout.y.isSet()) return;
    beginFuture(CrtLayout12).u32(checksum).u16(flags);
    addFractions(layout);
}

// ---- Lines and fills

uint32_t ChartFormatWriter::indexOf(ColorValue color) const {
    // The two automatic colours have indexes of their own in charts and must not be looked up
    // among the styles.
    return color == sheet::kAutomaticForeground   ? kChartForeground
           : color == sheet::kAutomaticBackground ? kChartBackground
                                                  : m_save.styles.indexOf(color);
}

uint32_t ChartFormatWriter::rgbOf(ColorValue color) const {
    // The records store red in the lowest byte.
    return SwapRedBlue(m_save.workbook.palette.rgbOf(color));
}

void ChartFormatWriter::writeLine(const xlsLineAttr& line, uint16_t flags) const {
    // Rounds to the nearest weight and counts from -1 for a hairline: a width of 0 gives -1, one
    // kTwipsPerWeight gives 0, and from three on it stays at 2.
    const int32_t weight = std::clamp((line.width + kTwipsPerWeight / 2) / kTwipsPerWeight - 1, -1, 2);
    beginRecord(LineFormat).u32(rgbOf(line.color)).u16(PatternOf(line.style)).u16(weight);
    // A hidden line does not get the automatic flag, which would leave its look to the reader.
    m_records.u16(flags | FlagIf(line.automatic && line.isVisible(), kAutomatic)).u16(indexOf(line.color));
}

void ChartFormatWriter::writeArea(const xlsFillAttr& fill, bool invertsNegative) const {
    const int32_t kind = sheet::CellPatternOf(fill.kind);
    // Patterns beyond solid have their two colours swapped between the model and the record. A
    // solid fill keeps its colour in the foreground.
    const ColorValue fore = kind > xlsFillAttr::kSolid ? fill.backColor : fill.foreColor;
    // The second colour is the one shown for negative values. If it is the automatic foreground,
    // the automatic background is written in its place.
    const bool invertsToWhite = invertsNegative && fill.backColor == sheet::kAutomaticForeground;
    const ColorValue back = kind > xlsFillAttr::kSolid ? fill.foreColor
                            : invertsToWhite           ? sheet::kAutomaticBackground
                                                       : fill.backColor;
    beginRecord(AreaFormat).u32(rgbOf(fore)).u32(rgbOf(back)).u16(kind);
    m_records.u16(FlagIf(fill.automatic, kAutomatic) | FlagIf(invertsNegative, kInvertNegative))
        .u16(indexOf(fore))
        .u16(indexOf(back));
}

// The picture itself, or the tile of a pattern. False for a picture that cannot be read.
static bool AddBitmap(art::CShapePropTable& table, const ShapeFill& shown, sheet::xlsBlip* picture) {
    CMemStream record;
    if (shown.type == ShapeFill::Type::pattern) {
        table.addProperty(art::Property::fillType, art::msofillPattern);
        // Patterns count from 1 in the shape fill but from 0 for the function that makes the tile.
        art::WriteDibRecord(record,
                            CFillAttr::makePatternPicture(shown.pattern - 1)->getEncodedData().span());
    } else {
        table.addProperty(art::Property::fillType,
                          shown.picture.tiles ? art::msofillTexture : art::msofillPicture);
        // The fill type is already in the table by now, so the caller has to drop the table when
        // this fails.
        if (!picture || !art::WriteBlipRecord(record, picture->loadData().span())) return false;
    }
    table.addComplex(art::Property::fillBlip, record.getBuffer());
    return true;
}

void ChartFormatWriter::writeFillEffects(const xlsFillAttr& fill, uint8_t opacity) const {
    // AreaFormat has no opacity and holds palette indexes beside its colours, so a solid fill
    // needs the extra record only if it is translucent or has an explicit colour. Automatic and
    // invisible fills never get it.
    const bool isSpecial = opacity != UINT8_MAX || sheet::IsExplicitColor(fill.foreColor);
    const bool isPlain = fill.kind == xlsFillAttr::kSolid && !isSpecial;
    if (fill.automatic || isPlain || !fill.isVisible()) return;
    const ShapeFill shown = toShapeFill(fill, opacity, m_save.workbook.palette);
    art::CShapePropTable table;
    table.set(art::fFilled, true);
    table.addProperty(art::Property::fillColor, shown.color);
    AddOpacity(table, art::Property::fillOpacity, opacity);
    if (shown.backColor != kNoColor) table.addProperty(art::Property::fillBackColor, shown.backColor);
    if (shown.type == ShapeFill::Type::gradient)
        WriteShade(table, shown);
    else if (shown.type != ShapeFill::Type::solid &&
             !AddBitmap(table, shown, m_save.workbook.getBlip(fill.pictureIndex)))
        return void(m_save.isTruncated = true);
    // The record is begun only after the table is complete, so a picture that fails leaves no
    // half-written GelFrame, just the plain AreaFormat written before.
    CMemStream bytes;
    table.serialize(bytes);
    // A GelFrame holds two property tables. The second is written empty, as a header with no
    // properties and a length of 0.
    art::WriteRecordHeader(bytes, {3, 0, art::kTertiaryFOPT, 0});
    beginRecord(GelFrame).bytes(bytes.getBuffer());
}

void ChartFormatWriter::writeLineAndFill(const xlsChartFrameFormat& frame) const {
    writeLine(frame.line);
    writeArea(frame.fill);
    writeFillEffects(frame.fill, frame.opacity);
}

void ChartFormatWriter::writeFrame(const xlsChartFrameFormat& frame) const {
    beginRecord(Frame).u16(frame.shadow ? kShadowedFrame : 0).u16(frame.frameFlags);
    block([&] { writeLineAndFill(frame); });
}

void ChartFormatWriter::writeMarker(const xlsChartMarker& marker) const {
    // A missing fill colour follows the border, and a missing border is black, so a marker with
    // neither is black throughout.
    const ColorValue border = marker.borderColor.value_or(kBlack), fill = marker.fillColor.value_or(border);
    beginRecord(MarkerFormat).u32(rgbOf(border)).u32(rgbOf(fill));
    // The format has no triangle that points down, so the ordinary one stands in for it.
    m_records.u16(AtBit(0, marker.type == MarkerType::triangleDown ? MarkerType::triangle : marker.type));
    m_records.u16(FlagIf(marker.automatic, kAutomatic) | FlagIf(marker.noFill, kMarkerNoFill) |
                  FlagIf(marker.noBorder, kMarkerNoBorder));
    m_records.u16(indexOf(border))
        .u16(indexOf(fill))
        .u32(std::clamp(marker.size, kLeastMarker, kGreatestMarker));
}

// ---- Texts

void ChartFormatWriter::writeAttachedLabel(const xlsChartDataLabel& label) const {
    const uint16_t show = ContentOf(label);
    // The flag for category and percentage together is set only when exactly these two are shown.
    // With the value added, for instance, just the three single flags are set.
    beginRecord(AttachedLabel)
        .u16(FlagIf(show & kShowValue, kAttachedValue) | FlagIf(show & kShowPercent, kAttachedPercent) |
             FlagIf(show == (kShowCategory | kShowPercent), kAttachedCategoryAndPercent) |
             FlagIf(show & kShowCategory, kAttachedCategory) |
             FlagIf(show & kShowBubbleSize, kAttachedBubbleSize) |
             FlagIf(show & kShowSeriesName, kAttachedSeriesName));
}

ColorValue ChartFormatWriter::colorOf(const xlsChartText& look) const {
    // A text without a colour of its own takes that of its font.
    return m_chart.getColor(look).value_or(m_save.workbook.fonts[m_chart.getFontIndex(look)].color);
}

void ChartFormatWriter::writeText(const xlsChartText& look, uint16_t flags, LabelPosition position) const {
    const ColorValue color = colorOf(look);
    // Only titles that were placed by fractions are found here. Other texts get an empty
    // rectangle.
    const auto place = m_titles.find(&look);
    beginRecord(Text).u8(AtBit(0, look.hAlign)).u8(AtBit(0, look.vAlign)).u16(kTransparent).u32(rgbOf(color));
    addRect(place != m_titles.end() ? place->second : SheetRect(0, 0, 0, 0));
    m_records.u16(flags | FlagIf(color == sheet::kAutomaticForeground, kAutoColor))
        .u16(indexOf(color))
        .u16(AtBit(0, position))
        .u16(look.rotation);
}

SheetRect ChartFormatWriter::offsetOf(const xlsChartText& look) const {
    // The rectangle counts as a distance only when the text was moved from its automatic position.
    // The legend is left out, as its rectangle is not such a distance.
    const bool hasOffset = look.layout.hasRect() && !look.layout.autoPosition && &look != &m_chart.legend;
    return hasOffset ? look.layout.rect : SheetRect(0, 0, 0, 0);
}

// [MS-XLS] 2.4.66
void ChartFormatWriter::writeTextLayout(const xlsChartText& look) const {
    const SheetRect offset = offsetOf(look);
    // The checksum is made from the same offset that writeTextContent puts into Pos, so the two
    // have to change together. An offset of 12 and 5 with x set gives 12 ^ 5 ^ 1 = 8.
    writeLayout(look.layout, offset.x ^ offset.y ^ look.layout.x.isSet());
}

void ChartFormatWriter::writeTextContent(const xlsChartText& look, const RefString& text,
                                         const LabelNumberFormat& format) const {
    writePos(kOfParent, kOfParent, offsetOf(look));
    beginRecord(FontX).u16(m_save.styles.fontNumberOf(static_cast<uint16_t>(m_chart.getFontIndex(look))));
    // A text linked to a cell carries the formula of the link. If there is none, or it cannot be
    // encoded, the source is marked as literal and the formula length is 0.
    const std::optional<EncodedFormula> cell =
        look.cell ? encodeFormula(*look.cell, {.isChart = true}, m_save.links) : std::nullopt;
    beginRecord(Brai)
        .u8(0)
        .u8(cell ? kCellSource : kLiteralSource)
        .u16(!format.linked)
        .u16(format.linked ? 0 : m_save.styles.numberFormatIdOf(format.index))
        .u16(cell ? cell->tokens.size() : 0);
    if (cell) m_records.bytes(cell->tokens.data());
    // The text is written for a linked cell too, after the link.
    if (!text.isEmpty()) beginRecord(SeriesText).u16(0).writeShortString(text.view());
}

void ChartFormatWriter::writeTextLook(const xlsChartText& look) const {
    // There is no text of its own here, only font, colour and position, so the text is marked as
    // automatic and generated.
    writeText(look, kAutoText | kGenerated, LabelPosition::automatic);
    block([&] { writeTextContent(look, {}, {}); });
}

void ChartFormatWriter::writeTitle(const xlsChartText& look, const RefString& text, TextLink link,
                                   bool isDeleted) const {
    writeText(look, FlagIf(text.isEmpty(), kAutoText) | FlagIf(isDeleted, kTextDeleted),
              LabelPosition::automatic);
    block([&] {
        writeTextContent(look, text, {});
        if (!look.frame.isInvisible()) writeFrame(look.frame);
        // The 32-bit zero fills both the series and the point field, which a title does not use.
        beginRecord(ObjectLink).u16(link.owner).u32(0);
        writeTextLayout(look);
        // The overlay flag belongs to the chart title alone, which is recognised by its address.
        if (&look == &m_chart.title && m_chart.title.overlay) writeToken(kTokensOfText, kOverlayToken, true);
    });
}

void ChartFormatWriter::writeLabel(const xlsChartDataLabel& label, LabelPosition position,
                                   TextLink link) const {
    const uint16_t show = ContentOf(label);
    // The link counts series in the order they are written, so it goes through m_chart.order to
    // reach the series. A trendline's label holds its equation and is therefore not marked as
    // deleted when it shows no other content.
    const bool isEquation = m_chart.seriesAt(m_chart.order[link.series]).trendline.has_value();
    writeText(label,
              FlagIf(!label.hasText(), kAutoText) | FlagIf(!isEquation && !label.hasContent(), kTextDeleted) |
                  FlagIf(show & kShowValue, kTextValue) | FlagIf(show & kShowPercent, kTextPercent) |
                  FlagIf(show & kShowCategory, kTextCategory) |
                  FlagIf(show == (kShowCategory | kShowPercent), kTextCategoryAndPercent) |
                  FlagIf(show & kShowBubbleSize, kTextBubbleSize),
              position);
    block([&] {
        writeTextContent(label, label.text, label.numFmt);
        if (!label.frame.isInvisible()) writeFrame(label.frame);
        beginRecord(ObjectLink).u16(link.owner).u16(link.series).u16(link.point);
        // The older flags cannot show a series name or hold a separator, which matters once two or
        // more contents are joined. A label with the value alone does without this record.
        if (show & kShowSeriesName || std::popcount(show) > 1)
            beginFuture(DataLabExtContents).u16(show).writeLongString(label.separator.view());
        writeTextLayout(label);
    });
}

// ---- Axes

void ChartFormatWriter::writeValueRange(const xlsChartAxis& axis) const {
    const xlsChartValueScale& scale = axis.valueScale;
    // Bits 0 to 4 say which of the five numbers are automatic and are filled in by the loop, so
    // the flags can be written only after the numbers.
    uint32_t flags =
        AtBit(5, scale.logarithmic) | AtBit(6, axis.scale.reverse) | AtBit(7, axis.scale.crossAtMax);
    beginRecord(ValueRange);
    for (int32_t bit = 0; const std::optional<double>& value :
                          {scale.min, scale.max, scale.majorUnit, scale.minorUnit, scale.crossValue}) {
        // A logarithmic scale has no place for zero or negative numbers, so these become
        // automatic. The others are stored as decimal logarithms: a minimum of 1000 is written as
        // 3.
        const bool isSet = value && (!scale.logarithmic || *value > 0);
        flags |= AtBit(bit++, !isSet);
        m_records.f64(!isSet ? 0 : scale.logarithmic ? std::log10(*value) : *value);
    }
    m_records.u16(flags);
    if (scale.displayUnit == 1) return;
    const auto* known = std::ranges::find(kDisplayUnits, scale.displayUnit);
    beginOldFuture(YMult)
        .u16(known == std::end(kDisplayUnits) ? -1 : known - kDisplayUnits)
        .f64(scale.displayUnit)
        .u16(kUnitsEnabled | FlagIf(scale.displayUnitsLabel.has_value(), kUnitsLabelShown));
    if (scale.displayUnitsLabel) writeUnitsLabel(*scale.displayUnitsLabel);
}

// [MS-XLS] 2.4.130: its records are wrapped, for older programs to ignore them.
void ChartFormatWriter::writeUnitsLabel(const xlsChartTitle& label) const {
    CMemStream bytes;
    BiffRecordWriter records(bytes);
    // The label is written by a second writer into a buffer of its own, so that its records can be
    // taken apart below. It gets no title places, so the Text record has an empty rectangle.
    ChartFormatWriter(records, m_save, m_chart).writeTitle(label, label.text, {kDisplayUnitsLabel});
    // The last record has to be finished before the bytes are read.
    records.flushRecord();

    beginOldFuture(StartObject).u16(kUnitsObject).zeros(6);
    for (ByteReader left(bytes.getBuffer()); !left.atEnd();) {
        // Each record starts with its id and its size. Both are repeated inside the wrapper,
        // followed by the data.
        const uint16_t id = left.u16(), size = left.u16();
        beginOldFuture(FrtWrapper).u16(id).u16(size).bytes(left.bytes(size));
    }
    beginOldFuture(EndObject).u16(kUnitsObject).zeros(6);
}

void ChartFormatWriter::writeCategoryRange(const xlsChartAxis& axis) const {
    const xlsChartCategoryScale& scale = axis.categoryScale;
    beginRecord(CatSerRange).u16(scale.crossCategory).u16(scale.labelSkip).u16(scale.markSkip);
    m_records.u16(AtBit(0, scale.between) | AtBit(1, axis.scale.crossAtMax) | AtBit(2, axis.scale.reverse));
    // The series axis has no dates or label options, so its records end here.
    if (m_chart.data.seriesAxis && &axis == &*m_chart.data.seriesAxis) return;

    const DateUnit base = scale.baseUnit.value_or(DateUnit::days);
    // Dates are stored as counts of the base unit, not as days, unless days are the base. A
    // missing date is 0 and marked as automatic in the flags below.
    const auto unitsOf = [&](std::optional<int32_t> day) { return day ? DateUnitsOfDay(*day, base) : 0; };
    const auto major = scale.dateMajor.value_or(xlsChartCategoryScale::DateStep()),
               minor = scale.dateMinor.value_or(xlsChartCategoryScale::DateStep());
    // A base unit, a limit or a major step also marks the axis as one of dates, even if isDateAxis
    // is not set.
    const bool hasDates =
        scale.isDateAxis || scale.baseUnit || scale.dateMin || scale.dateMax || scale.dateMajor;
    beginRecord(AxcExt)
        .u16(unitsOf(scale.dateMin))
        .u16(unitsOf(scale.dateMax))
        .u16(major.count)
        .u16(AtBit(0, major.unit));
    m_records.u16(minor.count).u16(AtBit(0, minor.unit)).u16(AtBit(0, base)).u16(unitsOf(scale.dateCross));
    m_records.u16(AtBit(0, !scale.dateMin) | AtBit(1, !scale.dateMax) | AtBit(2, !scale.dateMajor) |
                  AtBit(3, !scale.dateMinor) | AtBit(4, hasDates) | AtBit(5, !scale.baseUnit) |
                  AtBit(6, !scale.dateCross) | AtBit(7, scale.autoDateAxis));
    // Alignments that come after right in the enumeration have no code here and are written as
    // centred.
    const bool isPlain = axis.labelAlignment <= HorizontalAlignment::right;
    beginOldFuture(CatLab)
        .u16(axis.labelOffset)
        .u16(AtBit(0, isPlain ? axis.labelAlignment : HorizontalAlignment::centre))
        .u32(0);
}

void ChartFormatWriter::writeAxis(const xlsChartAxis& axis, AxisKind kind, bool hasValues,
                                  const xlsChartFrameFormat* wall) const {
    beginRecord(Axis).u16(AtBit(0, kind)).zeros(16);
    block([&] {
        if (hasValues)
            writeValueRange(axis);
        else
            writeCategoryRange(axis);
        // Without this record the number format follows the source data.
        if (!axis.numFmt.linked)
            beginRecord(IFmtRecord).u16(m_save.styles.numberFormatIdOf(axis.numFmt.index));
        const xlsChartText& labels = axis.tickLabels;
        const ColorValue color = colorOf(labels);
        beginRecord(Tick);
        // A deleted axis is still written, with its scale, but its ticks and labels are all set to
        // none.
        for (uint32_t code :
             {AtBit(0, axis.majorTicks.type), AtBit(0, axis.minorTicks.type), AtBit(0, axis.labelPosition)})
            m_records.u8(axis.deleted ? 0 : code);
        m_records.u8(kTransparent).u32(rgbOf(color)).zeros(16);
        // Automatic rotation is claimed only at an angle of 0, so an angle that was set is kept.
        m_records.u16(FlagIf(color == sheet::kAutomaticForeground, kAutoColor) |
                      FlagIf(labels.autoRotate && labels.rotation == 0, kAutoRotation));
        m_records.u16(indexOf(color)).u16(labels.rotation);
        beginRecord(FontX).u16(
            m_save.styles.fontNumberOf(static_cast<uint16_t>(m_chart.getFontIndex(labels))));
        beginRecord(AxisLine).u16(kAxisItself);
        // The axis line is written even for a deleted axis, as an invisible line without the flag
        // that turns the axis on.
        writeLine(axis.deleted ? NoLine() : axis.line, FlagIf(!axis.deleted, kAxisOn));
        // Each AxisLine record names the part that the line format after it belongs to, so the two
        // must stay together.
        for (const auto& [part, grid] :
             {std::pair{kMajorGrid, axis.majorGrid}, {kMinorGrid, axis.minorGrid}}) {
            if (grid.isVisible()) {
                beginRecord(AxisLine).u16(part);
                writeLine(grid.line);
            }
        }
        if (wall) {
            beginRecord(AxisLine).u16(kWallsOrFloor);
            writeLineAndFill(*wall);
        }
        // ValueRange only tells that the scale is logarithmic, and 10 is the usual base, so any
        // other base needs a token.
        if (hasValues && axis.valueScale.logarithmic && axis.valueScale.logBase != 10)
            writeToken(kTokensOfAxis, kLogBaseToken, axis.valueScale.logBase);
        if (!hasValues && axis.categoryScale.joinsLevels) writeToken(kTokensOfAxis, kNoLevelsToken, true);
    });
}

}  // namespace kx::xls
