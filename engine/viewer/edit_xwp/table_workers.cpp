// Worker functions for tables.

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/common/scoped_value.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/line_codes.h"

namespace kx {

namespace {

int32_t Format(EngineContext& context, const CellFormatRecord& format, bool recordUndo) {
    // Suppression can be switched on here but not off: with recordUndo false the flag is true
    // while the format is applied, and a true set earlier stays true whatever recordUndo says.
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed,
                                 GetWpSettings().undoSuppressed || !recordUndo);
    return RunAndReport(context, [&](CWpDocument& document) { return applyCellFormat(document, format); });
}

bool RunTableCommand(CWpDocument& document, TableCommand command, const TableEvent& table) {
    switch (command) {
        case TableCommand::insert:
            // A side beyond below is refused before the cast, so insertRowsOrColumns gets no
            // number past the last side tested for here.
            return table.side <= static_cast<uint16_t>(InsertSide::below) &&
                   insertRowsOrColumns(document, static_cast<InsertSide>(table.side));
        case TableCommand::remove: {
            // Any side other than 0 means columns.
            const Band band = table.side == 0 ? Band::rows : Band::columns;
            const Deletable onlyOthers = band == Band::rows ? Deletable::columns : Deletable::rows;
            // Rows are refused when classifySelection answers that columns can be deleted, and
            // columns when it answers rows. Every other answer lets the deletion go ahead.
            return classifySelection(document) != onlyOthers && deleteRowsOrColumns(document, band);
        }
        case TableCommand::merge:
            return mergeCells(document);
        case TableCommand::split:
            return splitCells(document, static_cast<int16_t>(table.rows),
                              static_cast<int16_t>(table.columns));
        default:
            // The flags are rows, then columns, and each command switches off the other's flag:
            // equalColumns passes false and true, equalRows true and false. Any further command
            // that gets here passes true twice, so both are evened out.
            return distributeRowsOrColumns(document, command != TableCommand::equalColumns,
                                           command != TableCommand::equalRows);
    }
}

}  // namespace

int32_t XwpInsertTable(EngineContext& context, const InsertTableEvent& table) {
    // The result is 0 for success and 2 for failure, unlike the other workers here, which hand on
    // the result of RunAndReport.
    constexpr int32_t kFailed = 2;
    return RunAndReport(context,
                        [&](CWpDocument& document) {
                            return insertTable(document, table.rows, table.columns, table.style);
                        })
               ? 0
               : kFailed;
}

int32_t XwpTableCommand(EngineContext& context, TableCommand command, const TableEvent& table) {
    return RunAndReport(context,
                        [&](CWpDocument& document) { return RunTableCommand(document, command, table); });
}

int32_t XwpTableBorders(EngineContext& context, const CellBordersEvent& borders) {
    constexpr int32_t kWidest = 1440;
    CellFormatRecord format{.mask = borders.mask & kCellLines,
                            .setsColor = (borders.mask & kSetsLineColor) != 0};
    // One bit of the mask stands for both, so a new line style brings its width along.
    format.setsKind = format.setsWidth = borders.mask & kSetsLineStyle;
    if (borders.mask & kSetsCellFill) format.shading = borders.fillColor;
    CBorderLine line = BorderFromLineCode(borders.style);
    if (borders.style == kLineDotted) line.dashStyle = PenStyleOfLineCode(kLineDotted);
    // Set after BorderFromLineCode, so the event's width replaces the one that came with the
    // style. A width of 2000 becomes 1440, and -5 becomes 0.
    line.width = std::clamp(borders.width, 0, kWidest);
    line.color = borders.lineColor;
    // All lines get the same look; format.mask tells which of them are meant.
    format.lines.fill(line);
    return Format(context, format, borders.recordUndo);
}

int32_t XwpTableBorderProperties(EngineContext& context, const BordersEvent& borders) {
    // Without kNamesLines the line bits of the event are ignored and the mask starts out as 0.
    CellFormatRecord format{.mask = borders.mask & kNamesLines ? borders.mask & kCellLines : 0};
    format.setsKind = format.setsWidth = borders.mask & kSetsLineStyle;
    format.setsColor = borders.mask & kSetsLineColor;
    // An event that names no lines and sets no style is taken to mean the straight lines, so a
    // colour alone still has lines to go to.
    if (format.mask == 0 && !format.setsKind) format.mask = kStraightLines;
    if (borders.mask & kSetsCellFill) format.shading = borders.fillColor;
    for (int line = 0; line < kCellLineCount; ++line) {
        format.lines[line] = BorderFromLineCode(borders.styles >> (28 - 4 * line) & 0xF);
        format.lines[line].color = borders.edgeColors[line];
    }
    return Format(context, format, borders.recordUndo);
}

int32_t XwpTableColour(EngineContext& context, const ColorsEvent& event) {
    using Mask = ObjectAttributesEvent::Mask;
    const uint32_t color = event.colors[0];
    if (event.kind != kColorOfFill && event.kind != kColorOfLines) return 0;
    // Selected objects come before table cells: the colour then goes to them as an object style,
    // and no cell format is applied.
    if (!TextView(context).document.m_ObjectSelection.isEmpty()) {
        const uint32_t fillBit = color == kNoColor ? Mask::kNoFill : Mask::kFillColor;
        return XwpObjectStyle(context, {.mask = event.kind == kColorOfFill ? fillBit : Mask::kLineColor,
                                        .fillColor = color,
                                        .lineColor = color});
    }
    if (event.kind == kColorOfFill) return Format(context, {.shading = color}, true);
    const bool removes = color == kNoColor;
    // To remove lines, kind and width are set from kLineNone and the colour is left out. To colour
    // them, the colour alone is set, so the record does not ask for another kind or width.
    CellFormatRecord format{
        .mask = kStraightLines, .setsKind = removes, .setsWidth = removes, .setsColor = !removes};
    format.lines.fill(removes ? BorderFromLineCode(kLineNone) : CBorderLine{.color = color});
    return Format(context, format, true);
}

int32_t XwpTableStyle(EngineContext& context, const NumberEvent& style) {
    return RunAndReport(context, [&](CWpDocument& document) { return setTableStyle(document, style.value); });
}

}  // namespace kx
