// ECMA-376 18.3.1.87: how a sheet is looked at, with its frozen panes and its selection.
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_sheet.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/model/saved_layout.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// Joins the ranges with spaces, as in "A1:B2 D4". A selection without ranges falls back to its
// active cell, so that "sqref" is never empty.
void writeSelection(XmlElementNode& element, const xlsSelection& selection) {
    std::string ranges;
    for (const xlsCellRange& range : selection.ranges())
        ranges += (ranges.empty() ? "" : " ") + RangeText(range);
    // Zero is the default in the format and is left out.
    if (selection.activeRangeIndex() > 0)
        element.addIntAttribute("activeCellId", selection.activeRangeIndex());
    const std::string activeCell = CellText(selection.activeCell());
    element.addAttribute("activeCell", activeCell)
        .addAttribute("sqref", ranges.empty() ? activeCell : ranges);
}

void addPanes(XmlElementNode& view, const xlsSheetWindow& window) {
    const auto [rows, columns, corner, scrolled] = SavedPanes(window);
    // The active pane is the one that scrolls in every direction still free: 3 frozen rows and no
    // columns give "bottomLeft". At least one of the two must be above zero, which the caller
    // makes sure of by asking isFrozen first.
    const char* active = rows <= 0 ? "topRight" : columns <= 0 ? "bottomLeft" : "bottomRight";

    XmlElementNode& pane = view.addChildElement("pane");
    if (columns > 0) pane.addIntAttribute("xSplit", columns);
    if (rows > 0) pane.addIntAttribute("ySplit", rows);
    pane.addAttribute("topLeftCell", CellText(scrolled))
        .addAttribute("activePane", active)
        .addAttribute("state", "frozen");
    // With both rows and columns frozen there are two more panes, and each gets its first cell as
    // a selection. For a corner at A1 with 2 rows and 1 column these are B1 and A3.
    if (rows > 0 && columns > 0) {
        const auto addFirstCell = [&](const char* name, CellPosition cell) {
            view.addChildElement("selection")
                .addAttribute("pane", name)
                .addAttribute("activeCell", CellText(cell))
                .addAttribute("sqref", CellText(cell));
        };
        addFirstCell("topRight", {corner.row, corner.col + columns});
        addFirstCell("bottomLeft", {corner.row + rows, corner.col});
    }
    // The real selection of the window belongs to the active pane alone.
    writeSelection(view.addChildElement("selection").addAttribute("pane", active), window.selection());
}

}  // namespace

void writeSheetViews(XmlElementNode& worksheet, const xlsSheet& sheet, const SourceSheetPart& source) {
    const xlsSheetWindow& window = sheet.window;
    const SavedPanes panes(window);
    XmlElementNode& view = worksheet.addChildElement("sheetViews").addChildElement("sheetView");
    AddFlag(view, "showFormulas", window.showFormulas);
    AddUnless(view, "showGridLines", window.showGridLines);
    // The file has one switch for both kinds of headings, so it is turned off only if neither is
    // shown.
    AddUnless(view, "showRowColHeaders", window.showRowHeadings || window.showColumnHeadings);
    AddUnless(view, "showZeros", window.showZeros);
    AddFlag(view, "rightToLeft", window.rightToLeft);
    AddFlag(view, "tabSelected", sheet.index() == sheet.workbook().window.activeSheet);
    AddUnless(view, "showOutlineSymbols", window.showOutlineSymbols);
    if (panes.corner != CellPosition()) view.addAttribute("topLeftCell", CellText(panes.corner));
    // The format allows 10 to 400 percent; a zoom of 500 is saved as 400.
    if (window.zoom != 100) view.addIntAttribute("zoomScale", std::clamp(window.zoom, 10, 400));
    view.addAttribute("workbookViewId", "0");
    // Names decided above must be listed here, also those left out as defaults, or the file's old
    // value would return.
    source.addOtherAttributes(
        view,
        "showFormulas showGridLines showRowColHeaders showZeros rightToLeft tabSelected "
        "showOutlineSymbols topLeftCell zoomScale");

    if (panes.isFrozen()) return addPanes(view, window);
    // Panes that are only split are shown as one here.
    const XmlSource split = source.find("sheetView").child("pane");
    XmlElementNode* pane = nullptr;
    // The pane has to be added before the selection, because the schema wants it first. A pane
    // that the file had frozen is not taken, since the window is no longer frozen.
    if (split && !split.attribute("state").value_or("").starts_with("frozen"))
        pane = &view.addChildElement("pane");
    XmlElementNode& selection = view.addChildElement("selection");
    if (pane) {
        AddOtherAttributes(*pane, split);
        // The selection must name the same active pane as the split that is copied.
        if (const auto active = split.attribute("activePane")) selection.addAttribute("pane", *active);
    }
    writeSelection(selection, window.selection());
}

}  // namespace kx::xlsx::writer
