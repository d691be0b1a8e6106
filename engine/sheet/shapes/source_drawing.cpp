#include "engine/sheet/shapes/source_drawing.h"

#include <algorithm>
#include <tuple>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

struct ChartAsRead {
    chart::xlsChartModel model;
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

// All but the place.
auto LooksOf(const ShapeProperties& object) {
    return std::tie(object.kind, object.name, object.altText, object.rotation, object.flipHorizontal,
                    object.flipVertical, object.adjusts.values, object.groupId, object.fill, object.opacity,
                    object.line, object.lineKind, object.shadow, object.text, object.visible,
                    object.printable, object.locked);
}

}  // namespace

void SourceDrawing::add(const xlsShapeBase& object) {
    if (m_anchors.empty()) return;
    Object& added = m_anchors.back().emplace_back(Object{&object, object, nullptr});
    if (const auto* chart = chart::xlsChartObject::of(&object))
        added.chart = std::make_shared<ChartAsRead>(ChartAsRead{chart->chart, FormulasOf(*chart)});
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

bool SourceDrawing::isAsRead(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const {
    const xlsDrawingList::Objects present = xlsDrawingList::objectsOf(sheet);
    const std::vector<Object>& objects = m_anchors[anchor];
    const bool isWhole = std::ranges::all_of(objects, [&](const Object& object) {
        return std::ranges::find(present, object.object, [](const auto& each) { return each.get(); }) !=
                   present.end() &&
               looksAsRead(object, cells);
    });
    // The members of a group have their places within it.
    return isWhole && (objects.size() < 2 || std::ranges::all_of(objects, [&](const Object& object) {
                           const auto place = cells.placeOf(*cells.find(sheet),
                                                            xlsCellRange(object.before.anchor.topLeft()));
                           return place && place->range.topLeft() == object.object->anchor.topLeft();
                       }));
}

bool SourceDrawing::hasMoved(size_t anchor) const {
    const std::vector<Object>& objects = m_anchors[anchor];
    return objects.size() == 1 && objects[0].object->anchor != objects[0].before.anchor;
}

std::vector<const xlsShapeBase*> SourceDrawing::objectsOf(size_t anchor) const {
    std::vector<const xlsShapeBase*> objects;
    for (const Object& object : m_anchors[anchor]) objects.push_back(object.object);
    return objects;
}

}  // namespace kx::sheet
