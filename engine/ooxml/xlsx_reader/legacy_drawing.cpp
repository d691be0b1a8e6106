/*
 * Gives cell comments their boxes from a VML drawing, and turns offsets into rows and columns into
 * the fractions that a client anchor holds. LegacyDrawingReader gathers one shape at a time in
 * m_box: `shape` resets it, the elements within ClientData fill it, and the end of ClientData
 * hands it to the comment of that cell. AnchorOf brings the shape's pixels to twips for
 * AnchorBetween, which does the conversion.
 */
#include "engine/ooxml/xlsx_reader/legacy_drawing.h"

#include "engine/common/text/wide_text.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/vml/color.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/sheet.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

// A hidden row or column keeps its size, and so the offset into it.
int32_t FractionOf(const xlsSegmentList& runs, int32_t index, int32_t twips, int32_t units) {
    // With 1000 units, 300 twips into a column of 1200 give 250. A size of 0 counts as 1 to avoid
    // dividing by it, and an offset past the edge stops there.
    return std::clamp(MulDivRound(twips, units, std::max(runs.seek(index).size, 1)), 0, units);
}

AnchorMarker MarkerOf(int32_t row, int32_t col, VxPoint pixels) {
    constexpr int32_t kDpi = xlsCharMetrics::kStandardDpi;
    // Positions are brought into the grid here because the row and column runs are searched with
    // them later.
    return {{std::clamp(row, 0, kLastRow), std::clamp(col, 0, kLastColumn)},
            {PixelsToTwips(pixels.x, kDpi, 100), PixelsToTwips(pixels.y, kDpi, 100)}};
}

// Nothing for that of tooltips, which has two spellings.
std::optional<uint32_t> OwnColorOf(std::string_view fill) {
    const bool isUsual =
        fill.empty() || fill.starts_with("infoBackground") || StrCaseCmp(fill, "#ffffe1") == 0;
    return isUsual ? std::nullopt : std::optional(vml::ParseDocxColor(fill));
}

}  // namespace

xlsClientAnchor AnchorBetween(const xlsSheet& sheet, const AnchorMarker& from, const AnchorMarker& to) {
    const auto across = [&](const AnchorMarker& marker) {
        return FractionOf(sheet.colRuns, marker.cell.col, marker.offset.x, xlsClientAnchor::kColumnUnits);
    };
    const auto down = [&](const AnchorMarker& marker) {
        return FractionOf(sheet.rowRuns, marker.cell.row, marker.offset.y, xlsClientAnchor::kRowUnits);
    };
    // The last cell is never before the first, so a reversed anchor cannot give a reversed range.
    return {{from.cell, {std::max(to.cell.row, from.cell.row), std::max(to.cell.col, from.cell.col)}},
            across(from),
            down(from),
            across(to),
            down(to)};
}

xlsClientAnchor AnchorOf(const xlsSheet& sheet, const VmlShapeReader& shape) {
    return AnchorBetween(sheet,
                         MarkerOf(shape.firstRow, shape.firstColumn, {shape.leftOffset, shape.topOffset}),
                         MarkerOf(shape.lastRow, shape.lastColumn, {shape.rightOffset, shape.bottomOffset}));
}

LegacyDrawingReader::LegacyDrawingReader(xlsSheet& sheet) : m_sheet(sheet) {
    // These point into the sheet's own list, so its comments must stay where they are in memory
    // while this reader is in use.
    for (CellCommentRecord& comment : sheet.comments.comments) m_comments[comment.cell] = &comment;
}

void LegacyDrawingReader::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // Starting from a fresh box keeps the place, cell and visibility of the last shape out of this
    // one.
    if (name == "shape") m_box = {.color = OwnColorOf(AttributeReader(event).text("fillcolor"))};
    if (name == "Visible") m_box.isVisible = true;
    if (name != "ClientData") return;
    // The end has to be asked for, as the box is handed over there. Data of objects other than
    // notes is skipped with all that is in it.
    event.wantEnd = AttributeReader(event).text("ObjectType") == "Note";
    event.skip = !event.wantEnd;
}

void LegacyDrawingReader::endElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "Anchor") m_box.place.endElement(event);
    if (name == "Row") m_box.cell.row = ParseDecimal(event.text);
    if (name == "Column") m_box.cell.col = ParseDecimal(event.text);
    // Only now are anchor, row and column all known. A note whose cell has no comment is dropped.
    const auto comment = name == "ClientData" ? m_comments.find(m_box.cell) : m_comments.end();
    if (comment == m_comments.end()) return;
    comment->second->alwaysShown = m_box.isVisible;
    comment->second->boxColor = m_box.color;
    comment->second->placeBox(AnchorOf(m_sheet, m_box.place));
}

}  // namespace kx::xlsx
