/*
 * Remembers the objects of a drawing as they were read, grouped under the anchors of the file, and
 * compares them with the objects of today. Texts and places from reading are first brought up to
 * date through SourceCells, so that inserted or deleted cells alone do not count as a change. An
 * anchor is filled by setPlace and add; later isAsRead tells whether it still holds, changesIn
 * what differs and newPlaceOf where it belongs now. Objects are held by plain pointers, so
 * isWhole, which looks for their serials first, has to succeed before the other queries follow
 * them.
 */
#include "engine/sheet/shapes/source_drawing.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/source_cells.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

// The texts are parallel to the model and the series: `formulas` has one entry for each formula of
// `refs`, and `textCells` one for each cell text of `model`, in the order in which they are
// walked.
struct ChartAsRead {
    chart::xlsChartModel model;
    std::vector<chart::xlsChartRef> refs;
    std::vector<RefString> formulas;
    std::vector<RefString> textCells;  // of its titles and labels
};

namespace {

std::vector<RefString> FormulasOf(const chart::xlsChartObject& object) {
    std::vector<RefString> texts;
    // A source without a formula adds its stored text instead of being skipped, because RefsToday
    // counts on one text for each source.
    for (const chart::xlsChartRef& series : object.refs)
        for (const chart::xlsSeriesFormula& source : series.formulas)
            texts.push_back(source.formula ? formulaToText(*source.formula, FormulaSite(object.sheet()))
                                           : source.storedText);
    return texts;
}

std::vector<RefString> TextCellsOf(const chart::xlsChartObject& object) {
    std::vector<RefString> texts;
    // Walks a copy, as the object is const here. ModelToday walks the model in the same order to
    // pair these texts with their cells.
    chart::xlsChartModel(object.chart).forEachCellText([&](const FormulaPtr& cell, const RefString&) {
        texts.push_back(formulaToText(*cell, FormulaSite(object.sheet())));
    });
    return texts;
}

// The chart as it was read, but titles and labels follow the cells that they show to where those are today.
chart::xlsChartModel ModelToday(const ChartAsRead& asRead, const chart::xlsChartObject& object,
                                const SourceCells& cells) {
    // Keyed by the formula as it reads today. A title read from A1 is looked up as A2 after a row
    // was inserted above, and then takes over the present cell and text, so neither the move nor a
    // new cell value counts as a change.
    std::map<RefString, std::pair<FormulaPtr, RefString>> today;
    chart::xlsChartModel(object.chart).forEachCellText([&](const FormulaPtr& cell, const RefString& own) {
        const RefString text = formulaToText(*cell, FormulaSite(object.sheet()));
        // References to deleted cells are left out, so a title that lost its cell keeps what was
        // read.
        if (text.findCString("#REF!") < 0) today[text] = {cell, own};
    });
    chart::xlsChartModel model = asRead.model;
    model.forEachCellText([&, before = asRead.textCells.begin()](FormulaPtr& cell, RefString& own) mutable {
        // The iterator has to advance with every cell text, found or not, or all later ones would
        // be paired wrongly.
        const auto found = today.find(cells.formulaToday((before++)->view(), cells.find(object.sheet())));
        if (found != today.end()) std::tie(cell, own) = found->second;
    });
    return model;
}

// The series as they were read, with their formulas as the file has them by then: brought up to date, but
// without what else has changed them.
std::vector<chart::xlsChartRef> RefsToday(const ChartAsRead& asRead, xlsSheet& sheet,
                                          const SourceCells& cells) {
    std::vector<chart::xlsChartRef> refs = asRead.refs;
    auto text = asRead.formulas.begin();
    for (chart::xlsChartRef& series : refs)
        for (chart::xlsSeriesFormula& source : series.formulas) {
            // Taken for a source without a formula too, to stay in step with the texts; such a
            // source keeps its stored text.
            const RefString today = cells.formulaToday((text++)->view(), cells.find(sheet));
            if (source.formula)
                source.formula =
                    parseFormulaText(today.view(), FormulaSite(sheet), {.kind = FormulaKind::Reference});
        }
    return refs;
}

// Cells that are gone left their last values here, which the file may not have.
bool HasNewerValues(const chart::xlsChartObject& object, const std::vector<chart::xlsChartRef>& asRead) {
    // Series beyond the shorter list are left to the comparison of formulas in looksAsRead.
    for (size_t series = 0; series < std::min(object.refs.size(), asRead.size()); ++series)
        for (size_t kind = 0; kind < chart::kValueKinds; ++kind) {
            const std::vector<xlsOperand>& values = object.refs[series].formulas[kind].cache.items;
            // An empty cache has nothing to preserve and does not count as newer.
            if (!values.empty() && values != asRead[series].formulas[kind].cache.items) return true;
        }
    return false;
}

// Everything except the position.
auto LooksOf(const ShapeProperties& object) {
    // The tuple refers to the members of the object, which must outlive it. A property that is not
    // listed here can change without looksAsRead noticing.
    return std::tie(object.kind, object.name, object.altText, object.link, object.rotation,
                    object.flipHorizontal, object.flipVertical, object.adjusts.values, object.groupId,
                    object.fill, object.opacity, object.line, object.lineKind, object.shadow, object.text,
                    object.visible, object.printable, object.locked);
}

// Files have the distances from the corners of these cells.
std::array<RunFormat, 4> CornerCellsOf(const xlsSheet& sheet, const ShapeAnchor& place) {
    const xlsSegmentList &rows = sheet.rowRuns, &columns = sheet.colRuns;
    // The anchor has fractions of cells, so resizing one of these rows or columns leaves it equal
    // while the distances in the file no longer fit. newPlaceOf compares these formats to notice
    // that.
    return {rows.seek(place.firstRow), columns.seek(place.firstCol), rows.seek(place.lastRow),
            columns.seek(place.lastCol)};
}

// A row without a height in its file is fitted to its text by each program anew.
bool HasSameSize(const RunFormat& before, const RunFormat& now) {
    // A row read without a height and fitted to 300 now counts as unchanged from 255. Once its
    // height is set by hand, autoFlag is off and the sizes are compared.
    const bool isFitted = before.usesDefault && before.autoFlag && now.autoFlag;
    return isFitted || before.size == now.size;
}

ShapeAnchor PlaceToday(xlsSheet& sheet, ShapeAnchor place, const SourceCells& cells) {
    cells.forEachChange([&](const ReferenceChange& change) {
        // Changes are applied one after the other, each to the place that the former ones led to.
        if (change.concerns(sheet)) place = followCells(sheet, place, change);
    });
    return place;
}

SheetRect BoxOf(const xlsShapeBase& object) { return anchorToTwips(object.sheet(), object.anchor); }

// Anchors round to fractions of their cells.
bool IsNear(const SheetRect& one, const SheetRect& other, const xlsShapeBase& object) {
    const auto slackOf = [](const xlsSegmentList& lines, int32_t first, int32_t last, int32_t units) {
        // Two fractions of the larger end cell and 2 twips more: with 256 units and a row of 600
        // twips, 2 + 1200 / 256 = 6 twips.
        return 2 + 2 * std::max(lines.getSize(first), lines.getSize(last)) / units;
    };
    const ShapeAnchor& at = object.anchor;
    const int32_t across = slackOf(object.sheet().colRuns, at.firstCol, at.lastCol, at.kColumnUnits),
                  down = slackOf(object.sheet().rowRuns, at.firstRow, at.lastRow, at.kRowUnits);
    return std::abs(one.x - other.x) <= across && std::abs(one.right() - other.right()) <= across &&
           std::abs(one.y - other.y) <= down && std::abs(one.bottom() - other.bottom()) <= down;
}

}  // namespace

// Applies to the anchor added last, so there must be one. It measures the sheet as it is now and
// therefore has to run before rows or columns change their sizes.
void SourceDrawing::setPlace(const xlsSheet& sheet, const ShapeAnchor& place) {
    Anchor& anchor = m_anchors.back();
    anchor.place = place;
    anchor.box = anchorToTwips(sheet, place);
    anchor.cornerCells = CornerCellsOf(sheet, place);
}

void SourceDrawing::add(const xlsShapeBase& object, int32_t fileId) {
    if (m_anchors.empty()) return;
    // Without a place of its own, an anchor takes that of its first object. From then on an anchor
    // with objects has a place, which newPlaceOf relies on.
    if (!m_anchors.back().place) setPlace(object.sheet(), object.anchor);
    Object& added = m_anchors.back().objects.emplace_back(
        Object{&object, object.serial(), object, BoxOf(object), fileId, nullptr});
    if (const auto* chart = chart::xlsChartObject::of(&object))
        added.chart = std::make_shared<ChartAsRead>(
            ChartAsRead{chart->chart, chart->refs, FormulasOf(*chart), TextCellsOf(*chart)});
}

// The objects of both sheets are in the same order.
SourceDrawing SourceDrawing::ofCopy(const xlsSheet& original, const xlsSheet& copy) const {
    const auto& before = xlsDrawingList::objectsOf(original);
    const auto& after = xlsDrawingList::objectsOf(copy);
    SourceDrawing drawing;
    drawing.m_anchors = m_anchors;
    for (Anchor& anchor : drawing.m_anchors) {
        for (Object& each : anchor.objects) {
            // The position in the list of the original leads to the counterpart in the copy. The
            // chart data as read stays shared between both drawings.
            const auto found =
                std::ranges::find(before, each.serial, [](const auto& object) { return object->serial(); });
            // An object that has left the original gets null and serial 0, and isWhole depends on
            // no object having that serial.
            each.object = found == before.end() ? nullptr : after[found - before.begin()].get();
            each.serial = each.object ? each.object->serial() : 0;
        }
    }
    return drawing;
}

bool SourceDrawing::looksAsRead(const Object& object, const SourceCells& cells) {
    if (LooksOf(*object.object) != LooksOf(object.before)) return false;
    const auto* chart = chart::xlsChartObject::of(object.object);
    // Equal if neither is a chart, and different if just one of them is.
    if (!chart || !object.chart) return !chart && !object.chart;
    return !HasNewerValues(*chart, object.chart->refs) &&
           ModelToday(*object.chart, *chart, cells) == chart->chart &&
           std::ranges::equal(object.chart->formulas, FormulasOf(*chart), {}, [&](const RefString& before) {
               return cells.formulaToday(before.view(), cells.find(chart->sheet()));
           });
}

// Searches by serial and not by address, since the remembered pointer may belong to an object that
// has been deleted.
bool SourceDrawing::exists(uint64_t serial, const xlsSheet& sheet) {
    return std::ranges::any_of(xlsDrawingList::objectsOf(sheet),
                               [&](const auto& object) { return object->serial() == serial; });
}

std::pair<SheetRect, SheetRect> SourceDrawing::boundsOf(const std::vector<Object>& objects) {
    // Needs at least one object, and each of them must still exist.
    SheetRect before = objects.front().box, now = BoxOf(*objects.front().object);
    for (const Object& object : objects) {
        before.unionWith(object.box);
        now.unionWith(BoxOf(*object.object));
    }
    return {before, now};
}

bool SourceDrawing::followedCells(const std::vector<Object>& objects, const SourceCells& cells) {
    return std::ranges::all_of(objects, [&](const Object& object) {
        // Asks for the exact anchor that the cell changes alone lead to, so a move by hand fails
        // here.
        return PlaceToday(object.object->sheet(), object.before.anchor, cells) == object.object->anchor;
    });
}

bool SourceDrawing::isWhole(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const {
    const std::vector<Object>& objects = m_anchors[anchor].objects;
    const auto isThere = [&](const Object& object) { return exists(object.serial, sheet); };
    // Comes before everything that follows the object pointers.
    if (!std::ranges::all_of(objects, isThere)) return false;
    // A single object may be moved or turned freely. The tests below concern only objects that
    // share an anchor and have to keep their arrangement.
    if (objects.size() < 2) return true;
    const auto isTurned = [](const Object& object) {
        const ShapeProperties &before = object.before, &now = *object.object;
        return before.rotation != now.rotation || before.flipHorizontal != now.flipHorizontal ||
               before.flipVertical != now.flipVertical;
    };
    if (std::ranges::any_of(objects, isTurned)) return false;
    // Cells inserted amid a group stretch its members unevenly, which the proportional test below
    // could refuse.
    if (followedCells(objects, cells)) return true;
    const auto [before, now] = boundsOf(objects);
    return std::ranges::all_of(objects, [&](const Object& object) {
        // Each member has to lie where moving and stretching the whole would put it: if the bounds
        // went from 0..1000 to 500..2500, a member at 100..300 is expected at 700..1100.
        return IsNear(stretchWith(object.box, before, now), BoxOf(*object.object), *object.object);
    });
}

bool SourceDrawing::isAsRead(size_t anchor, const xlsSheet& sheet, const SourceCells& cells) const {
    return isWhole(anchor, sheet, cells) &&
           std::ranges::all_of(m_anchors[anchor].objects,
                               [&](const Object& object) { return looksAsRead(object, cells); });
}

std::vector<SourceDrawing::ChangedObject> SourceDrawing::changesIn(size_t anchor,
                                                                   const SourceCells& cells) const {
    std::vector<ChangedObject> changes;
    for (const Object& object : m_anchors[anchor].objects) {
        if (looksAsRead(object, cells)) continue;
        xlsEditContext context(object.object->sheet(), object.object->sheet());
        std::unique_ptr<xlsShapeBase> asRead = object.object->clone(context);
        const ShapeAnchor place = asRead->anchor;
        // Overwrites the anchor along with the other properties, so today's place is saved before
        // and put back after. The copy then differs from the object only in what was changed, not
        // in position.
        static_cast<ShapeProperties&>(*asRead) = object.before;
        asRead->anchor = place;
        if (auto* chart = chart::xlsChartObject::of(asRead.get()); chart && object.chart) {
            // The titles are brought up to date from the present chart, not from the clone, whose
            // own model is being replaced.
            chart->chart.copyFrom(
                ModelToday(*object.chart, *chart::xlsChartObject::of(object.object), cells));
            chart->refs = RefsToday(*object.chart, chart->sheet(), cells);
            chart->markDataStale();
        }
        // The caller owns the object as read, but not the present one.
        changes.push_back({object.object, std::move(asRead), object.fileId});
    }
    return changes;
}

std::optional<ShapeAnchor> SourceDrawing::newPlaceOf(size_t anchor, const SourceCells& cells) const {
    const auto& [place, box, cornerCells, objects] = m_anchors[anchor];
    // Nothing means that the place in the file can stay as it is.
    if (objects.empty()) return std::nullopt;
    xlsSheet& sheet = objects.front().object->sheet();
    ShapeAnchor today = objects.front().object->anchor;
    const bool isGroup = isOfGroup(anchor);
    // The group's own anchor is recomputed by the same means by which its members moved: through
    // the cell changes, or else by stretching its box as their bounds were stretched.
    if (isGroup && followedCells(objects, cells)) {
        today = PlaceToday(sheet, *place, cells);
    } else if (isGroup) {
        const auto [before, now] = boundsOf(objects);
        const SheetRect moved = stretchWith(box, before, now);
        // Starts from the old place to keep what the corners do not determine. A size is renewed
        // only where the anchor had one.
        today = *place;
        today.setCorners(twipsToAnchor(sheet, moved));
        if (today.size) today.size = VxPoint(moved.width, moved.height);
    }
    const bool isInPlace =
        today == *place && std::ranges::equal(cornerCells, CornerCellsOf(sheet, today), HasSameSize);
    return isInPlace ? std::nullopt : std::optional(today);
}

std::pair<double, double> SourceDrawing::stretchOf(size_t anchor) const {
    const std::vector<Object>& objects = m_anchors[anchor].objects;
    if (objects.empty()) return {1, 1};
    const auto [before, now] = boundsOf(objects);
    // Bounds that grew from 1000 to 1500 twips give 1.5. A former side of 0 is counted as 1 to
    // avoid dividing by zero.
    return {1.0 * now.width / std::max(before.width, 1), 1.0 * now.height / std::max(before.height, 1)};
}

std::vector<const xlsShapeBase*> SourceDrawing::objectsOf(size_t anchor) const {
    std::vector<const xlsShapeBase*> objects;
    // The pointers are borrowed from the sheet, and after ofCopy some may be null.
    for (const Object& object : m_anchors[anchor].objects) objects.push_back(object.object);
    return objects;
}

}  // namespace kx::sheet
