// Commands that insert a chart, and commands and queries for the selected one.
#include "engine/api/protocol/app_codes.h"
#include "engine/common/lengths.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/chart/edit/chart_options.h"
#include "engine/sheet/chart/edit/chart_room.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/chart/model/chart_values.h"
#include "engine/sheet/chart/object/data_range.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/sheet/shapes/shape_placement.h"

namespace kx::sheet {

using namespace chart;

namespace {

// Null without a frame, with several shapes selected, or if the one shape is no chart.
xlsChartObject* SelectedChart(xlsFrame* frame) {
    return frame && frame->selection().shapes().size() == 1
               ? xlsChartObject::of(frame->selection().shapes().front())
               : nullptr;
}

// Undo and redo select it, as any other object.
void RememberChart(xlsChartObject& object, xlsSSUndoableEdit& edit) {
    rememberCopy(object, edit);
    object.remember(edit);
}

// Records one undo step, unless the chart is unchanged.
int32_t ChangeChart(xlsFrame& frame, const std::function<void(xlsChart&)>& apply) {
    return frame.change([&](xlsSSUndoableEdit& edit) {
        xlsChartObject* object = SelectedChart(&frame);
        if (!object) return kNothingDone;
        // The whole model is compared afterwards, so the functions passed as `apply` may set
        // values without checking whether they differ.
        const xlsChartModel before = object->chart;
        // Has to be made before the change, as it is asked afterwards which places the chart has
        // outgrown.
        const ChartRoom room(object->chart);
        // Must come before `apply`, or undo would restore the changed chart.
        RememberChart(*object, edit);
        apply(object->chart);
        object->chart.invalidate();
        room.dropOutgrownPlaces(object->chart);
        if (before == object->chart) return kNothingDone;
        object->chart.notifyListeners();
        return kDone;
    });
}

// ---- Type, cells and titles

ChartKind KindOf(const InsertChartEvent& request, ChartType type) {
    // Percent wins if a request has both flags. A dimension of 1 means 3D, as getChartInfo answers
    // it.
    return {type,
            request.percent   ? Grouping::percentStacked
            : request.stacked ? Grouping::stacked
                              : Grouping::standard,
            request.dimension == 1, request.clustered};
}

// Sets all of the texts and the legend: an empty title in the request is passed on too, and not
// taken as a wish to keep the present one.
void SetTexts(xlsChart& chart, const InsertChartEvent& request, xlsWorkbook& workbook) {
    SetTitleText(chart, Utf8ToRefString(request.title), workbook);
    SetAxisTitle(chart, chart.data.categoryAxis, Utf8ToRefString(request.xAxisTitle));
    SetAxisTitle(chart, chart.data.valueAxis, Utf8ToRefString(request.yAxisTitle));
    SetLegendByCode(chart.legend, request.legend);
}

// Nothing for a request that leaves the choice to the engine.
std::optional<xlsCellRange> GivenCells(const InsertChartEvent& request) {
    // A single cell counts as no choice either, so that SourceOf goes by the selection and looks
    // for the table around it.
    const auto [row1, column1, row2, column2] = request.range;
    const xlsCellRange cells(row1, column1, row2, column2);
    return cells.isInvalid() || cells.isSingleCell() ? std::nullopt : std::optional(cells);
}

// Empty if there is nothing to show. A single cell is extended to the table around it.
std::vector<SheetArea> SourceOf(xlsFrame& frame, const std::optional<xlsCellRange>& given) {
    xlsSheet& sheet = frame.getActiveSheet();
    const std::span selected = frame.selection().ranges();
    // Several selected ranges become one block each, and those without content are left out. Given
    // cells take precedence over the selection.
    if (!given && selected.size() > 1) {
        std::vector<SheetArea> blocks;  // whole, so that labels stay beside their numbers
        for (const xlsCellRange& range : selected)
            if (trimToContent(sheet, range)) blocks.push_back({&sheet, range});
        return blocks;
    }
    const xlsCellRange range = given.value_or(frame.selection().activeRange());
    std::optional<xlsCellRange> shown = trimToContent(sheet, range);
    // The list around the cell replaces the trimmed range even if the cell itself is empty. Where
    // there is no list, the cell remains if it has content.
    if (range.isSingleCell())
        if (const std::optional<DataList> list = findList(sheet, range)) shown = list->cells;
    return shown ? std::vector{SheetArea{&sheet, *shown}} : std::vector<SheetArea>();
}

// Centres the chart in the window, with three quarters of its size.
void PlaceInWindow(const xlsSheetLayout& layout, xlsChartObject& object) {
    const VxPoint window = layout.options().size;
    // Limiting the width to the height of the window keeps the chart's height within three
    // quarters of it. A window of 1200 by 800 gives min(900, 800) = 800 by 600, placed at 200,
    // 100. The least size is 4 by 3, for windows that have hardly any.
    const int32_t width = std::max(std::min(window.x * 3 / 4, window.y), 4), height = width * 3 / 4;
    setFrameRect(layout, object, {(window.x - width) / 2, (window.y - height) / 2, width, height});
}

int32_t InsertNewChart(xlsFrame& frame, const InsertChartEvent& request, ChartType type,
                       xlsSSUndoableEdit& edit) {
    auto object = std::make_unique<xlsChartObject>(frame.getActiveSheet());
    xlsChart& chart = object->chart;
    // Type and direction are set before the cells are read, because they decide what the first row
    // or column means.
    chart.type = type;
    object->seriesInRows = request.seriesIn != kSeriesInColumns;
    // Without cells to show, the new object is simply destroyed; nothing has been inserted or
    // selected yet.
    if (!setDataRanges(*object, SourceOf(frame, GivenCells(request)))) return kNothingDone;
    StartNewChart(chart, KindOf(request, type), frame.getWorkbook());
    SetTexts(chart, request, frame.getWorkbook());
    PlaceInWindow(frame.view().getLayout(), *object);
    // The old selection is cleared before insertObject takes over the ownership of the chart.
    frame.selection().clearShapes();
    return insertObject(std::move(object), edit) ? kDone : kNothingDone;
}

// Reads the cells again only if they are others, or now have another meaning.
void UpdateChart(xlsChartObject& object, const InsertChartEvent& request, ChartType type) {
    xlsChart& chart = object.chart;
    // If there is no block and the request has no cells either, nothing is read anew and the chart
    // keeps the references that it has.
    std::optional<DataBlock> block = getDataRange(object);
    const bool inRows = request.seriesIn != kSeriesInColumns;
    const ChartType before = chart.type;
    const std::optional<xlsCellRange> given = GivenCells(request);
    // Compared with the present block, so that a request which repeats the cells of the chart does
    // not count as a change of cells.
    const bool hasOtherCells = given && (!block || block->area.range != *given);
    if (hasOtherCells && block)
        block->area.range = *given;
    else if (hasOtherCells)
        block = DataBlock{{&object.sheet(), *given}, inRows};
    // Scatter and bubble charts take numbers as x values where other types have category labels,
    // and bubbles need sizes as well. Changing between such groups gives the same cells another
    // meaning; from columns to lines they keep it.
    const bool readsAnew = block && (hasOtherCells || block->seriesInRows != inRows ||
                                     IsScatterOrBubble(before) != IsScatterOrBubble(type) ||
                                     (before == ChartType::bubble) != (type == ChartType::bubble));
    if (readsAnew) {
        // The new type is set only for the reading and taken back below, so that SetChartKind
        // still finds the type from which the chart changes.
        chart.type = type;
        object.seriesInRows = inRows;
        // Cells that held x values must serve as labels now, so the area is taken from
        // withCategoryLabels.
        const bool leavesXValues = IsScatterOrBubble(before) && !IsScatterOrBubble(type);
        const SheetArea area = leavesXValues ? withCategoryLabels(*block) : block->area;
        // The x values are known to be there only if type, direction and area are as they were and
        // the first series refers to some. Otherwise setDataRanges is not told of any.
        const bool hadXValues = IsScatterOrBubble(before) && block->seriesInRows == inRows &&
                                area.range == block->area.range && !object.refs.empty() &&
                                !object.refs.front()[ValueKind::categories].isEmpty();
        setDataRanges(object, std::array{area}, hadXValues);
        chart.type = before;
    }
    // The series of a combination get their types by their order.
    SetChartKind(chart, KindOf(request, type), readsAnew && type == ChartType::stock);
    SetTexts(chart, request, object.sheet().workbook());
    // The data is marked before the listeners are told, so that they do not go by values from
    // before the change.
    object.markDataStale();
    chart.notifyListeners();
}

// ---- Axes and labels

// The app's order of axes.
enum AxisEntry : size_t { kLevel, kUpright, kDepth, kSecondLevel, kSecondUpright, kAxisEntryCount };
using OfferedAxes = std::array<std::optional<AxisId>, kAxisEntryCount>;

// Level and upright are directions on the screen, not roles: for horizontal bars the categories
// stand upright, so the first two change places. An entry without a value is an axis that this
// chart cannot offer. The app's requests and answers index their arrays in the same order.
OfferedAxes AxesOf(const xlsChart& chart) {
    if (!chart.isNotPie()) return {};
    OfferedAxes axes{AxisId::category, AxisId::value};
    if (!chart.isNotHorizontalBar()) std::swap(axes[kLevel], axes[kUpright]);
    if (chart.type == ChartType::radar) axes[kLevel].reset();
    if (chart.hasSeriesInDepth()) axes[kDepth] = AxisId::series;
    if (chart.data.secondaryCategoryAxis) axes[kSecondLevel] = AxisId::secondaryCategory;
    if (chart.data.secondaryValueAxis) axes[kSecondUpright] = AxisId::secondaryValue;
    return axes;
}

uint8_t OptionsOf(const xlsChartAxis& axis) {
    // A deleted axis reports no line even if its line format is still visible.
    return (!axis.deleted && axis.line.isVisible() ? kAxisLine : 0) |
           (axis.hasTickLabels() ? kAxisLabels : 0) | (axis.title ? kAxisTitle : 0);
}

void SetOptions(xlsChartAxis& axis, uint8_t options) {
    // Leaves a deleted axis deleted when the app sends back what it was told.
    if (options == OptionsOf(axis)) return;
    // A line or labels bring a deleted axis back, a title alone does not.
    if (options & (kAxisLine | kAxisLabels)) axis.deleted = false;
    // Compared with the line itself and not with OptionsOf: an axis just brought back may have a
    // visible line that was not asked for. A line that is already visible keeps its colour and
    // style.
    if (axis.line.isVisible() != bool(options & kAxisLine))
        axis.line = options & kAxisLine ? SolidLine(kGrey) : NoLine();
    // Labels that are shown keep their position, and below a title that exists keeps its text; the
    // defaults are for what is new.
    if (axis.hasTickLabels() != bool(options & kAxisLabels))
        axis.labelPosition = options & kAxisLabels ? TickLabelPosition::nextToAxis : TickLabelPosition::none;
    if (axis.title.has_value() != bool(options & kAxisTitle))
        axis.setTitleText(options & kAxisTitle ? xlsChartAxisTitle::getDefaultText() : RefString());
}

OfferedLabels LabelsOfferedBy(const xlsChart& chart) {
    using enum ChartType;
    // Asked before is3D, so that a pie in 3D has the choices of a pie too.
    if (chart.type == pie) return kOnPies;
    if (chart.is3D() || chart.type == area || chart.type == doughnut || chart.type == radar) return kOnOrOff;
    if (chart.type == line || IsScatterOrBubble(chart.type)) return kAroundPoints;
    return chart.data.isStacked() ? kInStacks : kOnColumns;
}

// Points into the chart, so it is good only until the series or their points change.
struct ShownLabel {
    const xlsChartSeries* series;
    const xlsChartDataLabel* label;
};

// Returns the first label of the chart: that of a whole series if it has one, else that of one of its points.
std::optional<ShownLabel> FirstLabel(const xlsChart& chart) {
    // The first series in plot order that has any label decides. A label on a single point of it
    // therefore comes before the labels of a whole later series.
    for (int32_t index : chart.data.plotOrder()) {
        const xlsChartSeries* series = chart.data.findItem(index);
        if (series->trendline) continue;
        if (series->label.hasContent()) return ShownLabel{series, &series->label};
        for (const auto& [number, point] : series->points)
            if (point.label && point.label->hasContent()) return ShownLabel{series, &*point.label};
    }
    return {};
}

// As the app's menu has it; 0 without labels.
int16_t LabelChoiceOf(const xlsChart& chart) {
    const std::optional<ShownLabel> first = FirstLabel(chart);
    if (!first) return 0;
    // The numbers of the positions are those of the menu, and setChartDataLabels turns them back.
    // Types without a choice of position answer with the one code for shown labels.
    return LabelsOfferedBy(chart) == kOnOrOff
               ? kLabelsShown
               : static_cast<int16_t>(chart.getPosition(*first->label, *first->series));
}

}  // namespace

int32_t insertChart(xlsFrame& frame, const InsertChartEvent& request) {
    return frame.change([&](xlsSSUndoableEdit& edit) -> int32_t {
        // An unknown type code ends the command before anything is remembered or changed.
        const std::optional<ChartType> type = TypeOfAppCode(request.type);
        xlsChartObject* selected = SelectedChart(&frame);
        if (!type) return kNothingDone;
        // A selected chart is changed in place, and only without one a new chart is made.
        if (!selected) return InsertNewChart(frame, request, *type, edit);
        // The same order as in ChangeChart: room and undo copy come before the update. The models
        // are not compared here, so a request that changes nothing still counts as done.
        const ChartRoom room(selected->chart);
        RememberChart(*selected, edit);
        UpdateChart(*selected, request, *type);
        room.dropOutgrownPlaces(selected->chart);
        return kDone;
    });
}

int32_t setChartTitleInfo(xlsFrame& frame, const ChartTitleEvent& request) {
    return ChangeChart(frame, [&](xlsChart& chart) {
        if (request.style != chart.style) setStyle(chart, request.style);
        // Compares only whether there is a title, so a text that the user has typed is not
        // replaced by the default one.
        if (request.showTitle != chart.title.hasText())
            SetTitleText(chart, request.showTitle ? xlsChartTitle::getDefaultText() : RefString(),
                         frame.getWorkbook());
        // Likewise a border that is already visible keeps its format.
        if (request.showBorder != chart.title.frame.line.isVisible())
            chart.title.frame.line = request.showBorder ? SolidLine(kGrey) : NoLine();
    });
}

int32_t setChartAxesInfo(xlsFrame& frame, const ChartAxesEvent& request) {
    return ChangeChart(frame, [&](xlsChart& chart) {
        const OfferedAxes axes = AxesOf(chart);
        for (size_t entry = 0; entry < axes.size(); ++entry) {
            // The app marks the entries it means with 1. They must also be offered by the chart as
            // it is now, whatever type the request was made for.
            if (!axes[entry] || request.exists[entry] != 1) continue;
            // A missing depth axis is made only if something of it shall be seen. It starts as
            // deleted, so that SetOptions brings it back only for a line or labels. With 0 the
            // chart stays as it is, and ChangeChart records nothing.
            if (entry == kDepth && !chart.data.seriesAxis && request.info[entry] != 0)
                chart.data.seriesAxis.emplace().deleted = true;
            if (xlsChartAxis* axis = chart.data.getAxis(*axes[entry])) SetOptions(*axis, request.info[entry]);
        }
    });
}

int32_t setChartDataLabels(xlsFrame& frame, const ChartDataLabelEvent& request) {
    // 0 stands for no labels and kLabelsShown for labels without a chosen position; for both, and
    // for larger numbers, the position is left automatic.
    const bool isPosition = request.position > 0 && request.position < kLabelsShown;
    const LabelPosition position = isPosition ? LabelPosition{request.position} : LabelPosition::automatic;
    return ChangeChart(frame, [&](xlsChart& chart) {
        // The menu shows the first label only. Without this return, choosing the same entry again
        // would give the positions of the other labels up.
        if (request.position == LabelChoiceOf(chart)) return;
        chart.data.forEachSeries([&](xlsChartSeries& series) {
            if (series.trendline) return;
            // Read before `show` changes, because the loop over the points needs to know how it
            // was.
            const bool hadLabels = series.label.hasContent();
            // A series that has labels keeps what they show, such as names or percentages, and
            // only gets another position. New labels show the value.
            if (request.position == 0 || !hadLabels)
                series.label.show = request.position == 0 ? 0 : kShowValue;
            series.label.position = position;
            for (auto& [number, point] : series.points) {
                if (!point.label) continue;
                // A text that the user has typed into a label is kept while labels are shown, and one of
                // several labels that the user has deleted does not come back.
                const bool isKept = point.label->hasOwnText() || (hadLabels && !point.label->hasContent());
                // A point without a label of its own follows the label of its series again, so
                // resetting it is how it gets the new choice.
                if (request.position == 0 || !isKept)
                    point.label.reset();
                else
                    point.label->position = position;
            }
        });
    });
}

int32_t setChartFont(xlsFrame& frame, const ChartFontEvent& request) {
    constexpr int32_t kGreatestSize = 409;
    return ChangeChart(frame, [&](xlsChart& chart) {
        chart.chartArea.fontIndex = chart.getFontIndex(chart.chartArea);
        chart.rebindFonts([&](int32_t index) {
            // Works on a copy, since cells and other charts may use the same font by its index.
            // Only the given parts change: an empty name or a size of 0 keeps what the font has,
            // and so do bold and colour.
            xlsFont font = frame.getWorkbook().fonts[index];
            if (!request.font.empty()) font.name = Utf8ToRefString(request.font);
            // The request has points and the font twips: 12 points become 240.
            if (request.size > 0) font.height = std::min(request.size, kGreatestSize) * kTwipsPerPoint;
            return frame.getWorkbook().addFont(font);
        });
    });
}

// ---- Queries

std::optional<InsertChartEvent> getChartInfo() {
    const xlsChartObject* object = SelectedChart(GetSheetFrame());
    if (!object) return {};
    const xlsChart& chart = object->chart;
    // If the data is not one block, the app gets -1 for all four cells and UINT16_MAX for the
    // direction, which is neither rows nor columns.
    const std::optional<DataBlock> block = getDataRange(*object);
    const xlsCellRange cells = block ? block->area.range : xlsCellRange();
    const ChartValues values(chart);
    // `clustered` is also true for flat columns and bars that are not stacked, even where the
    // model does not have the flag, because these stand side by side anyway.
    return InsertChartEvent{
        .type = AppCodeOf(chart.type),
        .range = block ? CellRange{cells.firstRow, cells.firstCol, cells.lastRow, cells.lastCol}
                       : CellRange{-1, -1, -1, -1},
        .seriesIn = !block                ? uint16_t{UINT16_MAX}
                    : block->seriesInRows ? kSeriesInRows
                                          : kSeriesInColumns,
        .title = Utf16ToUtf8(values.titleText().view()),
        .xAxisTitle = Utf16ToUtf8(values.titleText(chart.data.categoryAxis).view()),
        .yAxisTitle = Utf16ToUtf8(values.titleText(chart.data.valueAxis).view()),
        .legend = LegendCodeOf(chart.legend),
        .dimension = chart.is3D(),
        .stacked = chart.data.isStacked(),
        .percent = chart.data.isPercentStacked(),
        .clustered =
            chart.data.clustered || (!chart.is3D() && IsColumnOrBar(chart.type) && !chart.data.isStacked())};
}

ChartTitleEvent getChartTitleInfo() {
    const xlsChartObject* object = SelectedChart(GetSheetFrame());
    // Without a single selected chart the answer has its default values.
    if (!object) return {};
    const xlsChart& chart = object->chart;
    return {AppCodeOf(chart.type), static_cast<uint16_t>(chart.style), chart.title.hasText(),
            chart.title.frame.line.isVisible()};
}

ChartAxesEvent getChartAxesInfo() {
    const xlsChartObject* object = SelectedChart(GetSheetFrame());
    if (!object) return {};
    ChartAxesEvent answer{AppCodeOf(object->chart.type)};
    // Goes through the same order of axes as setChartAxesInfo, so an answer can be sent back as a
    // request. An axis that is offered but not yet there, such as that of the depth, exists with
    // options 0.
    for (size_t entry = 0; const std::optional<AxisId> id : AxesOf(object->chart)) {
        const xlsChartAxis* axis = id ? object->chart.data.getAxis(*id) : nullptr;
        answer.exists[entry] = id.has_value();
        answer.info[entry++] = axis ? OptionsOf(*axis) : 0;
    }
    // Stock charts report both secondary entries, whether or not they have such axes. In a
    // request, setChartAxesInfo passes over those that AxesOf does not offer.
    if (object->chart.type == ChartType::stock)
        answer.exists[kSecondLevel] = answer.exists[kSecondUpright] = 1;
    return answer;
}

ChartDataLabelEvent getChartDataLabelInfo() {
    const xlsChartObject* object = SelectedChart(GetSheetFrame());
    // A surface has no labels, so it gets the same empty answer as no chart.
    if (!object || object->chart.type == ChartType::surface) return {};
    const xlsChart& chart = object->chart;
    return {static_cast<uint16_t>(chart.type), LabelsOfferedBy(chart), LabelChoiceOf(chart)};
}

VxChartFonts getChartFontInfo() {
    const xlsChartObject* object = SelectedChart(GetSheetFrame());
    if (!object) return {};
    const xlsChart& chart = object->chart;
    // Takes the axis by reference, as the pointer it returns leads into the chart.
    const auto titleOf = [](const xlsChartAxis& axis) { return axis.title ? &*axis.title : nullptr; };
    const std::optional<ShownLabel> labelled = FirstLabel(chart);
    // The position in this list is the index in the answer, so the order is part of what the app
    // relies on.
    const xlsChartText* texts[VxChartFonts::kCount] = {&chart.title,
                                                       &chart.legend,
                                                       &chart.data.categoryAxis.tickLabels,
                                                       titleOf(chart.data.categoryAxis),
                                                       titleOf(chart.data.valueAxis),
                                                       labelled ? labelled->label : nullptr};
    VxChartFonts answer;
    for (size_t index = 0; const xlsChartText* text : texts) {
        // Texts that the chart does not have are answered with a default font, so that the later
        // entries keep their places. The size is the height of the font in twips, while
        // setChartFont takes points.
        const xlsFont font = text ? object->getFormatContext().fonts[chart.getFontIndex(*text)] : xlsFont();
        answer.names[index] = Utf16ToUtf8(font.name.view());
        answer.sizes[index++] = font.height;
    }
    return answer;
}

}  // namespace kx::sheet
