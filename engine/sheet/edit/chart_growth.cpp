/*
 * Finds the charts on the workbook's sheets that draw the whole length of a list, and has their
 * references extended over its new lines. The old and the new range are widened to whole rows or
 * columns, the change is built once from them, and the charts that pass the test get it with the
 * undo record.
 */
#include "engine/sheet/edit/chart_growth.h"

#include <algorithm>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

xlsCellRange WholeLines(const xlsCellRange& cells, ShiftAxis axis) {
    return axis == ShiftAxis::Vertical ? xlsCellRange::wholeRows(cells.firstRow, cells.lastRow)
                                       : xlsCellRange::wholeColumns(cells.firstCol, cells.lastCol);
}

// One series that runs along the whole list is enough. For a list in B2:D10 that got rows, values
// in C2:C10 count, but C2:C9 or two separate areas do not.
bool Shows(chart::xlsChartObject& chart, const xlsSheet& sheet, const xlsCellRange& list, ShiftAxis axis) {
    return std::ranges::any_of(chart.refs, [&](const chart::xlsChartRef& series) {
        const std::vector<SheetArea> values = series[chart::ValueKind::values].areas(chart.sheet());
        return values.size() == 1 && values[0].sheet == &sheet && values[0].range.intersects(list) &&
               WholeLines(values[0].range, axis) == WholeLines(list, axis);
    });
}

}  // namespace

void growCharts(xlsSheet& sheet, const xlsCellRange& before, const xlsCellRange& now, ShiftAxis axis,
                xlsSSUndoableEdit& edit) {
    const ReferenceChange growth =
        ReferenceChange::growth(sheet, WholeLines(before, axis), WholeLines(now, axis), axis);
    for (const auto& each : sheet.workbook().sheets())
        for (const auto& object : xlsDrawingList::objectsOf(*each))
            if (auto* chart = chart::xlsChartObject::of(object.get());
                chart && Shows(*chart, sheet, before, axis))
                chart->adjustReferences(growth, &edit);
}

}  // namespace kx::sheet
