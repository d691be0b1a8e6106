#include "engine/sheet/shapes/source_drawing.h"

#include <algorithm>
#include <tuple>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

struct ChartAsRead {
    chart::xlsChartModel model;
    std::vector<chart::xlsChartRef> refs;
    std::vector<RefString> formulas;
};

namespace {

std::vector<RefString> FormulasOf(const chart::xlsChartObject& object) {
    std::vector<RefString> texts;
    for (const chart::xlsChartRef& series : object.refs)
        for (const chart::xlsSeriesFormula& source : series.formulas)
            texts.push_back(source.formula ? formulaToText(*source.formula, FormulaSite(object.sheet()))
                                           : source.storedText);
    return texts;
}

// Everything except the position.
auto LooksOf(const ShapeProperties& object) {
    return std::tie(object.kind, object.name, object.altText, object.rotation, object.flipHorizontal,
                    object.flipVertical, object.adjusts.values, object.groupId, object.fill, object.opacity,
                    object.line, object.lineKind, object.shadow, object.text, object.visible,
                    object.printable, object.locked);
}

// Files have the distances from the corners of these cells.
std::array<RunFormat, 4> CornerCellsOf(const xlsShapeBase& object) {
    const ShapeAnchor& anchor = object.anchor;
    const xlsSegmentList &rows = object.sheet().rowRuns, &columns = object.sheet().colRuns;
    return {rows.seek(anchor.firstRow), columns.seek(anchor.firstCol), rows.seek(anchor.lastRow),
            columns.seek(anchor.lastCol)};
}

// A row without a height in its file is fitted to its text by each program anew.
bool HasSameSize(const RunFormat& before, const RunFormat& now) {
    const bool isFitted = before.usesDefault && before.autoFlag && now.autoFlag;
    return isFitted || before.size == now.size;
}

}  // namespace

void SourceDrawing::add(const xlsShapeBase& object, int32_t fileId) {
    if (m_anchors.empty()) return;
    Object& added = m_anchors.back().emplace_back(
        Object{&object, object.serial(), object, fileId, CornerCellsOf(object), nullptr});
    if (const auto* chart = chart::xlsChartObject::of(&object))
        added.chart =
            std::make_shared<ChartAsRead>(ChartAsRead{chart->chart, chart->refs, FormulasOf(*chart)});
}

bool SourceDrawing::looksAsRead(const Object& object, const SourceCells& cells) {
    if (LooksOf(*object.object) != LooksOf(object.before)) return false;
    const auto* chart = chart::xlsChartObject::of(object.object);
    if (!chart || !object.chart) return !chart && !object.chart;
    return object.chart->model == chart->chart &&
           std::ranges::equal(object.chart->formulas, FormulasOf(*chart), {}, [&](const RefString& before) {
               return cells.formulaToday(before.view(), cells.find(chart->sheet()));
           });
}

bool SourceDrawing::exists(uint64_t serial, const xlsSheet& sheet) {
    return std::ranges::any_of(xlsDrawingList::objectsOf(sheet),
                               [&](const auto& object) { return object->serial() == serial; });
}

bool SourceDrawing::isWhole(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const {
    const std::vector<Object>& objects = m_anchors[anchor];
    const auto isThere = [&](const Object& object) { return exists(object.serial, sheet); };
    const auto isInPlace = [&](const Object& object) {
        const ShapeProperties &before = object.before, &now = *object.object;
        ShapeAnchor place = before.anchor;
        cells.forEachChange([&](const ReferenceChange& change) {
            if (change.concerns(sheet)) place = followCells(object.object->sheet(), place, change);
        });
        return place == now.anchor && before.rotation == now.rotation &&
               before.flipHorizontal == now.flipHorizontal && before.flipVertical == now.flipVertical;
    };
    return std::ranges::all_of(objects, isThere) &&
           (objects.size() < 2 || std::ranges::all_of(objects, isInPlace));
}

bool SourceDrawing::isAsRead(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const {
    return isWhole(anchor, sheet, cells) && std::ranges::all_of(m_anchors[anchor], [&](const Object& object) {
               return looksAsRead(object, cells);
           });
}

std::vector<SourceDrawing::ChangedObject> SourceDrawing::changesIn(size_t anchor,
                                                                   const SourceCells& cells) const {
    std::vector<ChangedObject> changes;
    for (const Object& object : m_anchors[anchor]) {
        if (looksAsRead(object, cells)) continue;
        xlsEditContext context(object.object->sheet(), object.object->sheet());
        std::unique_ptr<xlsShapeBase> asRead = object.object->clone(context);
        const ShapeAnchor place = asRead->anchor;
        static_cast<ShapeProperties&>(*asRead) = object.before;
        asRead->anchor = place;
        if (auto* chart = chart::xlsChartObject::of(asRead.get()); chart && object.chart) {
            chart->chart.copyFrom(object.chart->model);
            chart->refs = object.chart->refs;
            chart->markDataStale();
        }
        changes.push_back({object.object, std::move(asRead), object.fileId});
    }
    return changes;
}

bool SourceDrawing::hasMoved(size_t anchor) const {
    const std::vector<Object>& objects = m_anchors[anchor];
    if (objects.size() != 1) return false;
    const Object& only = objects[0];
    return only.object->anchor != only.before.anchor ||
           !std::ranges::equal(only.cornerCells, CornerCellsOf(*only.object), HasSameSize);
}

std::vector<const xlsShapeBase*> SourceDrawing::objectsOf(size_t anchor) const {
    std::vector<const xlsShapeBase*> objects;
    for (const Object& object : m_anchors[anchor]) objects.push_back(object.object);
    return objects;
}

}  // namespace kx::sheet
