/*
 * Keeps a chart in step with the cells it draws from. The formulas in refs share their indexes
 * with the series of the model, so code that adds, drops or reorders series has to change both.
 * loadAllSeries evaluates the formulas into m_loaded and stamps the result; refreshData and
 * itemsOf go through it, while the getters built on loadedItems take m_loaded as it stands and
 * rely on an earlier load. After references change, markDataStale clears the stamp. Copying and
 * saving put values or texts that were read in place of references that cannot be carried along.
 */
#include "engine/sheet/chart/object/chart_object.h"

#include <ranges>

#include "engine/common/finger_reach.h"
#include "engine/sheet/chart/model/auto_format.h"
#include "engine/sheet/chart/view/scene.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::chart {

using sheet::xlsOperand;

xlsChartObject::xlsChartObject(sheet::xlsSheet& home) : xlsShapeBase(home, sheet::kChartShape) {
    chart.addListener(*this);
}

xlsChartObject::~xlsChartObject() = default;

// ---- Changes

void xlsChartObject::markDataStale() {
    // Unlike valuesChanged, which resets the stamp alone and leaves the invalidation to
    // refreshData, this invalidates the chart at once, because the model or the references
    // themselves are different.
    m_loadedAt.reset();
    chart.invalidate();
}

void xlsChartObject::onChartChanged() {
    sheet().workbook().countChange();
    sheet().notifyObjectChanged(*this, true, false);
}

void xlsChartObject::remember(sheet::AdjustRecorder& recorder) {
    // The state is captured by value here, so this has to run before the first edit. Each run of
    // the callback swaps the stored state with the present one, so the same callback can undo and
    // then redo. Swapping as xlsChartModel exchanges only that part of the chart. The stamp must
    // go too, as m_loaded was read through the other references.
    recorder.willChange(
        sheet(), [this, model = xlsChartModel(chart), otherRefs = refs, inRows = seriesInRows]() mutable {
            std::swap<xlsChartModel>(chart, model);
            std::swap(refs, otherRefs);
            std::swap(seriesInRows, inRows);
            markDataStale();
        });
}

xlsChartSeries* xlsChartObject::appendSeries(xlsChartSeries series, xlsChartRef cells) {
    const std::optional<int32_t> index =
        chart.data.insertSeries(std::move(series), chart.data.getSeriesCount());
    if (!index) return nullptr;
    // Fills a gap with empty references: with two entries in refs and a new index of 3, refs grows
    // to four entries and entry 2 stays empty.
    refs.resize(std::max<size_t>(refs.size(), *index + 1));
    refs[*index] = std::move(cells);
    markDataStale();
    return chart.data.findItem(*index);
}

namespace {

// Files can have the label of a whole series at each of its points.
const xlsChartDataLabel& LabelOfAll(const xlsChartSeries& series) {
    const auto isLabelled = [](const auto& entry) {
        return entry.second.label && entry.second.label->hasContent();
    };
    // The keys are distinct and ascending, so the last one tells whether points are missing: three
    // points 0, 1, 2 end at 2 and pass, while 0, 1, 3 end at 3 and do not. The labels are not
    // compared with each other; the first stands for all. A label of the series itself takes
    // precedence.
    const bool areAll = series.points.size() > 1 && std::ranges::all_of(series.points, isLabelled) &&
                        series.points.rbegin()->first == std::ssize(series.points) - 1;
    return !series.label.hasContent() && areAll ? *series.points.begin()->second.label : series.label;
}

// A new series looks like the one before it, but has a colour of its own.
void FormatLike(const xlsChartSeries& before, const xlsChart& chart, xlsChartSeries& added) {
    // Whatever is not listed, such as the name, the points, the trendline and the frame, goes back
    // to its default. The format index stays that of the new series, so that its automatic colour
    // differs from the one before.
    added = {.formatIndex = added.formatIndex,
             .chartType = before.chartType,
             .grouping = before.grouping,
             .spaces = before.spaces,
             .axisGroup = before.axisGroup,
             .marker = before.marker,
             .label = LabelOfAll(before),
             .lineMode = before.lineMode,
             .barShape = before.barShape,
             .explosion = before.explosion,
             .invertNegative = before.invertNegative};
    // These would show the words or the cell of the other series; only the look of the label is
    // taken over.
    added.label.text = added.label.pattern = {};
    added.label.cell = nullptr;
    added.marker.fillColor = added.marker.borderColor = {};
    // Has to come before the frame is copied. The frame of the new series is still the default one
    // here, so this yields its automatic colour and not that of the series before.
    const ColorValue color = AutoFormat(chart).frameOf(added).line.color;
    added.frame = before.frame;
    // A visible fill returns to the default one, while an invisible fill is kept, so a series
    // without a fill is followed by another without one.
    if (added.frame.fill.isVisible()) added.frame.fill = {};
    // An explicit line keeps its other settings and only changes colour. Outside line series, the
    // line is copied with its colour.
    if (!added.frame.line.automatic && chart.isLineSeries(before)) added.frame.line.color = color;
}

}  // namespace

// Matches the existing series to the new cells by their order, leaving trendlines aside. Series
// beyond the number of new cells are cut off, and missing ones are added at the end.
void xlsChartObject::setSeriesRefs(std::vector<xlsChartRef> cells) {
    xlsChartData& data = chart.data;
    const auto count = static_cast<int32_t>(cells.size());
    // Trendlines are moved after the series of values, so that those have consecutive indexes.
    std::vector<xlsChartSeries> curves;
    // From old to new index, for the series that are kept. With a trendline at index 1 between
    // series 0 and 2, it holds 0 to 0 and 2 to 1. Trendlines name their parent by index and are
    // corrected with it below.
    std::map<int32_t, int32_t> newIndexes;
    for (int32_t index = 0; index < data.getSeriesCount(); ++index) {
        xlsChartSeries* series = data.findItem(index);
        if (series && series->trendline) {
            // Copied before the removal, which leaves a gap at this index. The gaps stay until
            // compactSeries, so the loop can go on counting in old indexes.
            curves.push_back(*series);
            data.removeSeries(index);
        } else if (series && std::ssize(newIndexes) < count) {
            series->name = {};
            // The formulas from this kind on, such as those of error amounts, are not part of a
            // data range, so they move from the old references to the new ones of the same series.
            constexpr auto kFirstKept = static_cast<size_t>(ValueKind::errorsRight);
            if (index < std::ssize(refs))
                std::ranges::copy(refs[index].formulas | std::views::drop(kFirstKept),
                                  cells[newIndexes.size()].formulas.begin() + kFirstKept);
            newIndexes.emplace(index, newIndexes.size());
        }
    }
    data.compactSeries();
    data.setSeriesCount(count);
    const auto known = static_cast<int32_t>(newIndexes.size());
    // All new series take after the last kept one, not after each other. Without a kept series
    // there is no model to follow, and they stay as setSeriesCount made them.
    for (int32_t index = known; known > 0 && index < data.getSeriesCount(); ++index)
        FormatLike(*data.findItem(known - 1), chart, *data.findItem(index));
    // Must precede the trendlines, since appendSeries extends refs by an empty entry for each of
    // them.
    refs = std::move(cells);
    for (xlsChartSeries& curve : curves) {
        // A trendline whose series was cut off has no entry in the map and is dropped with it.
        const auto parent = newIndexes.find(curve.trendline->parent);
        if (parent == newIndexes.end()) continue;
        curve.trendline->parent = parent->second;
        appendSeries(std::move(curve), {});
    }
    markDataStale();
}

// The last one stays, without values.
void xlsChartObject::dropSeries(const std::vector<int32_t>& lost) {
    // Trendlines have no values of their own and do not count. With three series and one
    // trendline, losing two series drops them, but losing all three changes nothing.
    int32_t count = 0;
    chart.data.forEachSeries([&](const xlsChartSeries& series) { count += !series.trendline; });
    if (lost.empty() || std::ssize(lost) >= count) return;
    for (const int32_t index : lost) chart.data.removeSeries(index);
    std::vector<xlsChartRef> left;
    // Runs between the removal and compactSeries, while the model still has its old indexes.
    // Asking the model which series are left, instead of the list, keeps both sides aligned.
    for (int32_t index = 0; index < getSeriesCount(); ++index)
        if (chart.data.findItem(index)) left.push_back(std::move(refs[index]));
    refs = std::move(left);
    chart.data.compactSeries();
}

void xlsChartObject::adjustReferences(const sheet::ReferenceChange& change, sheet::AdjustRecorder* recorder) {
    std::vector<int32_t> lost;  // their cells were deleted
    for (int32_t index = 0; index < getSeriesCount(); ++index) {
        for (xlsSeriesFormula& source : refs[index].formulas) {
            // An unchanged formula comes back as the same pointer, and a missing one compares
            // equal as null, so both are skipped below.
            const sheet::FormulaPtr adjusted =
                source.formula ? change.adjustFormula(source.formula, sheet()) : nullptr;
            if (adjusted == source.formula) continue;
            // The exchange clears the pointer, so that one snapshot is taken before the first
            // change and covers the later ones, including those of the cell texts further down. If
            // nothing changes, nothing is recorded.
            if (recorder) remember(*std::exchange(recorder, nullptr));
            // The cached values of the file belong to cells that have been moved or deleted.
            source = {adjusted};
            markDataStale();
            // Only lost values cost a series its place; a lost name or lost categories leave it
            // standing. A move does not count as a deletion even if no area remains.
            const bool areValues = &source == &refs[index][ValueKind::values];
            if (areValues && !change.isMove() && source.areas(sheet()).empty()) lost.push_back(index);
        }
    }
    // Waits for the end of the loop, because it renumbers refs and the collected indexes are the
    // old ones.
    dropSeries(lost);
    chart.forEachCellText([&](sheet::FormulaPtr& cell, RefString& own) {
        const sheet::FormulaPtr adjusted = change.adjustFormula(cell, sheet());
        if (adjusted == cell) return;
        if (recorder) remember(*std::exchange(recorder, nullptr));
        // The cache is keyed by formula, and the old key is about to vanish. Its text moves into
        // the model, where it serves as the starting text for the new formula.
        if (const auto seen = m_cellTexts.extract(cell)) own = seen.mapped();
        cell = adjusted;
        markDataStale();
    });
}

// ---- Copies

namespace {

// On a copy of the whole sheet, the chart refers to the cells of the copy. In another workbook, where the
// cells do not exist, it keeps their values.
xlsSeriesFormula CopyFormula(const xlsSeriesFormula& source, const SeriesItems& values,
                             sheet::xlsEditContext& context) {
    // Without a formula there is nothing to redirect, and the cache is copied with the rest.
    if (!source.formula) return source;
    const std::vector<sheet::SheetArea> areas = source.areas(const_cast<sheet::xlsSheet&>(context.source()));
    // Only a plain reference to one area of the copied sheet can be rebuilt for the target.
    // Others, such as a reference to a third sheet, go on to the next decision.
    const bool followsSheet = context.copiesWholeSheet && context.target().index() >= 0 &&
                              areas.size() == 1 && areas[0].sheet == &context.source() &&
                              source.formula->singleReference();
    if (followsSheet) return xlsSeriesFormula::buildRangeFormula(context.target(), areas[0].range);
    // Within the same workbook the formula still reaches its cells and is kept. Otherwise only the
    // values remain.
    return context.needsMapping() ? xlsSeriesFormula{.cache = values} : source;
}

}  // namespace

xlsChartObject::xlsChartObject(const xlsChartObject& other, sheet::xlsEditContext& context)
    : xlsShapeBase(other), refs(other.refs), seriesInRows(other.seriesInRows) {
    // The copy has its own host and listener; copyFrom takes over the contents, and the listener
    // is registered anew.
    chart.copyFrom(other.chart);
    chart.addListener(*this);
    std::vector<int32_t> hidden;  // and with their cells left behind they would no longer be
    for (int32_t series = 0; series < getSeriesCount(); ++series) {
        for (size_t kind = 0; kind < kValueKinds; ++kind) {
            refs[series].formulas[kind] =
                CopyFormula(other.refs[series].formulas[kind],
                            other.itemsOf(series, static_cast<ValueKind>(kind)), context);
        }
        // Once the formula is gone, isSeriesHidden finds no areas and would answer no, so the
        // question goes to the original.
        if (!refs[series][ValueKind::values].formula && other.isSeriesHidden(series))
            hidden.push_back(series);
    }
    dropSeries(hidden);
    chart.forEachCellText([&](sheet::FormulaPtr& cell, RefString& own) {
        const sheet::FormulaPtr copied = CopyFormula({.formula = cell}, {}, context).formula;
        // A formula that was dropped leaves the text that the original shows at present.
        if (!copied) own = other.getCellText(cell, own);
        cell = copied;
    });
    if (!context.needsMapping()) return;
    const sheet::xlsWorkbook& from = context.source().workbook();
    // The font in effect is written down first, while its index still refers to the source
    // workbook, so that rebindFonts finds it there. Fonts, number formats, colours and pictures
    // are all given by such references to workbook tables.
    chart.chartArea.fontIndex = chart.getFontIndex(chart.chartArea);
    chart.rebindFonts([&](int32_t font) { return context.mapFont(static_cast<uint16_t>(font)); });
    chart.remapNumberFormats(
        [&](int32_t format) { return context.target().workbook().addNumFormat(from.getNumFormat(format)); });
    chart.rebindColors([&](ColorValue color) { return context.mapColor(color); });
    chart.forEachFrame([&](xlsChartFrameFormat& frame) {
        frame.fill.pictureIndex = mapBlip(context, frame.fill.pictureIndex);
    });
    chart.useStyleColors |= other.getThemeAccents().has_value();
}

std::unique_ptr<sheet::xlsShapeBase> xlsChartObject::copy(sheet::xlsEditContext& context) const {
    // The constructor is private, which rules out std::make_unique.
    return std::unique_ptr<xlsChartObject>(new xlsChartObject(*this, context));
}

// ---- Saving

static void FillInCell(const RefString& cell, xlsChartDataLabel& label) {
    // The pattern must contain the field, since the result of find goes straight into replace. For
    // a cell text of 12, a pattern of the field alone becomes the fixed text 12; a field followed
    // by a percent sign becomes the pattern 12%.
    constexpr std::u16string_view kField = xlsChartDataLabel::kCellField;
    const bool isWhole = label.pattern.view() == kField;
    std::u16string text(label.pattern.view());
    text.replace(text.find(kField), kField.size(), cell.view());
    (isWhole ? label.text : label.pattern) = RefString(text);
    if (isWhole) label.pattern = {};
}

SavedChart xlsChartObject::savedForm(bool fixesColors) const {
    // The label texts are read with getLabelText below, which does not load by itself.
    loadAllSeries();
    SavedChart saved(chart, fixesColors);
    saved.forEachCellText([&](sheet::FormulaPtr& cell, RefString& own) {
        // The text is stored before the formula may be cleared, so a label whose cell is gone
        // keeps its last words. Only the saved form is changed, not the chart.
        own = getCellText(cell, own);
        if (formulaToText(*cell, sheet::FormulaSite(sheet())).findCString("#REF!") >= 0) cell = nullptr;
    });
    // New files do not have the cells for labels.
    for (int32_t index = 0; index < getSeriesCount(); ++index) {
        xlsChartSeries* series = saved.data.findItem(index);
        if (!series) continue;
        for (auto& [point, format] : series->points)
            if (format.label && format.label->hasCellField())
                FillInCell(getLabelText(index, point), *format.label);
    }
    return saved;
}

const xlsChartObject* xlsChartObject::ofChartSheet(const sheet::xlsSheet& home) {
    const auto objects = sheet::xlsDrawingList::objectsOf(home);
    // Any cell content, comment or second object would be lost if the sheet were treated as a mere
    // chart, so such a sheet gives null, as does a single object of another kind.
    const bool isBare = home.sheetKind == sheet::SheetKind::chartSheet && objects.size() == 1 &&
                        home.cells.getLastUsedRow() < 0 && home.comments.comments.empty();
    return isBare ? of(objects.front().get()) : nullptr;
}

// ---- The drawing object

SheetRect xlsChartObject::getOuterBounds() const {
    SheetRect bounds = xlsShapeBase::getOuterBounds();
    // The bounds cover the chart and its shadow: a chart from 0 to 100 with a shadow offset of 4
    // reaches from 0 to 104.
    if (const auto& shadow = chart.chartArea.frame.shadow) {
        SheetRect moved = bounds;
        moved.offset(shadow->offset.x, shadow->offset.y);
        bounds.unionWith(moved);
    }
    return bounds;
}

void xlsChartObject::draw(Painter& painter, const SheetRect& frame) const {
    // The chart itself ends at its border.
    const xlsChartFrameFormat& area = chart.chartArea.frame;
    // Drawn first, to lie below the chart. Through a missing or translucent fill the whole shadow
    // would be seen, so it is left out there.
    if (area.shadow && area.fill.isVisible() && area.opacity == UINT8_MAX)
        DrawShadow(painter, *area.shadow, frame);
    m_chartPainter.draw(painter, frame);
}

bool xlsChartObject::hitTest(const SheetRect& frame, VxPoint point) const {
    SheetRect reach = frame;
    reach.inflate(FingerReach(kHitTolerance), FingerReach(kHitTolerance));
    return reach.containsPoint(point.x, point.y);
}

// ---- The host

xlsChartObject::Stamp xlsChartObject::stamp() const {
    const sheet::xlsWorkbook& workbook = sheet().workbook();
    // A sheet that gets loaded can change results without an edit, so it counts as well.
    const auto loaded =
        std::ranges::count_if(workbook.sheets(), [](const auto& each) { return each->isLoaded; });
    return {workbook.changeCount(), static_cast<int32_t>(loaded)};
}

// Reading a sheet may yield to other tasks, so members are changed only after everything is read. If it
// changes results that were read before it, all is read again the next time.
void xlsChartObject::loadAllSeries() const {
    // Taken before reading. If a series makes a second sheet load, the stored stamp has one loaded
    // sheet and the next has two, so the values are read once more and then match. The size check
    // also catches added or removed references, but a replaced formula needs markDataStale.
    const Stamp now = stamp();
    if (m_loadedAt == now && m_loaded.size() == refs.size()) return;
    std::vector<LoadedSeries> loaded;
    for (size_t series = 0; series < refs.size(); ++series) {
        loaded.push_back(loadValues(refs[series], sheet(), chart.data.plotVisibleOnly));
    }
    m_loaded = std::move(loaded);
    m_loadedAt = now;
    // Const getters may load too, but they do not invalidate the chart. The flag holds that over
    // until refreshData.
    m_hasNewValues = true;
}

void xlsChartObject::refreshData() {
    loadAllSeries();
    if (std::exchange(m_hasNewValues, false)) chart.invalidate();
}

const SeriesItems& xlsChartObject::itemsOf(int32_t series, ValueKind kind) const {
    loadAllSeries();
    return loadedItems(series, kind);
}

const SeriesItems& xlsChartObject::loadedItems(int32_t series, ValueKind kind) const {
    static const SeriesItems kNone;
    // An index out of range gives an empty list, which callers such as seriesWithCategories rely
    // on. The reference points into m_loaded and ends with the next load.
    return series >= 0 && series < std::ssize(m_loaded) ? m_loaded[series][static_cast<size_t>(kind)] : kNone;
}

const xlsOperand& xlsChartObject::itemAt(int32_t series, ValueKind kind, int32_t point) const {
    static const xlsOperand kEmpty;
    const std::vector<xlsOperand>& items = loadedItems(series, kind).items;
    // Lists of one series may differ in length; a point beyond the end of one reads as empty.
    return point >= 0 && point < std::ssize(items) ? items[point] : kEmpty;
}

int32_t xlsChartObject::getPointCount(int32_t series) const {
    return static_cast<int32_t>(loadedItems(series, ValueKind::values).items.size());
}

static bool AreHidden(const sheet::SheetArea& area) {
    const auto& [cells, range, rowsBelow] = area;
    const auto rows = std::views::iota(range.firstRow, range.lastRow + 1);
    const auto columns = std::views::iota(range.firstCol, range.lastCol + 1);
    // Looking at rows and columns separately is enough: if one row and one column are visible, so
    // is the cell where they cross.
    return std::ranges::all_of(rows, [&](int32_t row) { return cells->isRowHidden(row); }) ||
           std::ranges::all_of(columns, [&](int32_t column) { return cells->isColumnHidden(column); });
}

bool xlsChartObject::isSeriesHidden(int32_t series) const {
    // The index must not be negative; only the upper end is checked. A series without areas, such
    // as one with fixed values, does not count as hidden.
    if (!chart.data.plotVisibleOnly || series >= getSeriesCount()) return false;
    const std::vector<sheet::SheetArea> areas = refs[series][ValueKind::values].areas(sheet());
    return !areas.empty() && std::ranges::all_of(areas, AreHidden);
}

xlsChartPointValues xlsChartObject::fillPoint(int32_t series, int32_t point) const {
    xlsChartPointValues values{itemAt(series, ValueKind::values, point),
                               itemAt(series, ValueKind::categories, point),
                               itemAt(series, ValueKind::bubbleSizes, point)};
    // Text such as 3.5 serves as an X value if it can be read as a number. Otherwise it stays
    // text, as it does in charts of other types.
    if (values.x.isText() && chart.isScatterOrBubble()) {
        if (const xlsOperand number = toNumber(values.x, getFormatContext()); number.isNumber())
            values.x = number;
    }
    return values;
}

int32_t xlsChartObject::seriesWithCategories() const {
    const auto found = std::ranges::find_if(m_loaded, [](const auto& series) {
        return !series[static_cast<size_t>(ValueKind::categories)].items.empty();
    });
    // Without any categories this is the number of loaded series, one past the last, for which
    // loadedItems returns nothing.
    return static_cast<int32_t>(found - m_loaded.begin());
}

xlsOperand xlsChartObject::getCategoryValue(int32_t point) const {
    return itemAt(seriesWithCategories(), ValueKind::categories, point);
}

std::vector<std::vector<RefString>> xlsChartObject::getOuterCategories() const {
    return loadedItems(seriesWithCategories(), ValueKind::categories).outerLevels;
}

// If the cell of the name was deleted, the cell before the values is used.
RefString xlsChartObject::getSeriesNameText(int32_t series) const {
    if (series < 0 || series >= getSeriesCount()) return {};
    const RefString name = loadedItems(series, ValueKind::name).joined();
    // An empty name alone is not broken; its formula must also have lost all its cells.
    const bool isBroken = name == "#REF!" || (name.isEmpty() && refs[series][ValueKind::name].formula &&
                                              refs[series][ValueKind::name].areas(sheet()).empty());
    const std::vector<sheet::SheetArea> areas =
        isBroken ? refs[series][ValueKind::values].areas(sheet()) : std::vector<sheet::SheetArea>();
    if (areas.empty()) return name;
    const auto& [cells, range, rowsBelow] = areas.front();
    const bool runsDown = range.getRowCount() >= range.getColCount();
    // The flags count as 0 or 1. Values in B2:B5 run down and give B1, those in B2:E2 give A2. A
    // single cell counts as running down. Values at the edge of the sheet lead to an invalid
    // position and an empty name.
    const sheet::CellPosition before{range.firstRow - runsDown, range.firstCol - !runsDown};
    return before.isValid() ? toText(cells->valueAt(before.row, before.col)) : RefString();
}

RefString xlsChartObject::getCellText(const sheet::FormulaPtr& cell, const RefString& own) const {
    // The given text is only used if this formula has not been seen yet. After that the last
    // result is the fallback for loadText and is replaced by what it returns. References into a
    // std::map stay valid when other entries are added.
    RefString& seen = m_cellTexts.try_emplace(cell, own).first->second;
    return seen = loadText(cell, seen, sheet());
}

RefString xlsChartObject::getLabelText(int32_t series, int32_t point) const {
    return loadedItems(series, ValueKind::labelTexts).textOf(itemAt(series, ValueKind::labelTexts, point));
}

std::vector<double> xlsChartObject::getErrorAmounts(int32_t series, ValueKind side) const {
    std::vector<double> amounts;
    for (const xlsOperand& item : loadedItems(series, side).items)
        amounts.push_back(item.isNumber() ? item.getValue() : 0);
    return amounts;
}

const xlsNumberFormat* xlsChartObject::getSourceFormat(int32_t series, ValueKind kind) const {
    // Series without categories of their own show those of the first series that has some, and so
    // use its format.
    const bool isShared = kind == ValueKind::categories && loadedItems(series, kind).items.empty();
    return loadedItems(isShared ? seriesWithCategories() : series, kind).format.get();
}

sheet::xlsWorkbook& xlsChartObject::getFormatContext() const { return sheet().workbook(); }

bool xlsChartObject::isSheetProtected() const { return sheet().protectedFlag; }

}  // namespace kx::chart
