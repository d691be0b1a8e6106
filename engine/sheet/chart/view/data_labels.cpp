/*
 * Collects labels while the series are laid out and settles where they go only in draw, once other
 * texts are in the scene. A caller either lets placeAtBar or placeAtPoint measure the label and
 * derive its box, or uses measure and place itself; either way the label waits in m_labels.
 * Drawing takes manually moved labels first, looks for room for the rest, and empties the list.
 */
#include "engine/sheet/chart/view/data_labels.h"

namespace kx::chart {

namespace {

constexpr int64_t kMostLabels = 2000;
constexpr int32_t kMostLines = 6;

}  // namespace

bool DataLabels::hasAny(const SeriesValues& series) {
    return series.model.label.hasContent() || std::ranges::any_of(series.model.points, [](const auto& entry) {
               return entry.second.label && entry.second.label->hasContent();
           });
}

int32_t DataLabels::gap() const {
    constexpr int32_t kGap = 50;  // twips
    return m_context.toPixels(kGap);
}

// If there are very many, only evenly spaced ones; labels set for a single point are always shown.
bool DataLabels::isWanted(const SeriesValues& series, int32_t point) const {
    const xlsChartDataLabel& label = series.model.labelOf(point);
    // From 4000 placed labels on, nothing more is wanted, not even a point's own label.
    if (!label.hasContent() || std::ssize(m_labels) >= 2 * kMostLabels) return false;
    // A count of 1000 in 5 plotted series gives 5000 / 2000 + 1 = 3, leaving points 0, 3, 6 and so
    // on. Below, an address other than that of the series' label tells that the point has its own.
    const int64_t stride = series.count() * std::ssize(m_context.values.plotted()) / kMostLabels + 1;
    return point % stride == 0 || &label != &series.model.label;
}

std::optional<xlsChartDataLabelView> DataLabels::measure(const SeriesValues& series, int32_t point,
                                                         const LabelFacts& facts, double share) {
    if (!isWanted(series, point)) return {};
    const xlsChartDataLabel& label = series.model.labelOf(point);
    auto [text, color] = buildLabelText(m_context.values, series, label, facts);
    if (text.empty()) return {};
    TextStyle style = m_context.styleOf(label);
    style.font.color = color.value_or(style.font.color);
    // At least as wide as the widest word, so that no word has to be broken. This must come before
    // the text is moved into the block.
    const int32_t width =
        std::max(ToInt(m_context.area.width * share), WidestWord(m_context.painter, style, text));
    TextBlock block(m_context.painter, style, std::move(text), width, kMostLines);
    const Size size = m_context.framedExtent(label, block);
    // The view points into the series' model, which must therefore last until draw. Box and anchor
    // are filled in by place.
    return xlsChartDataLabelView{{ItemKind::dataLabel, series.index, point},
                                 &label,
                                 m_context.chart.getPosition(label, series.model),
                                 std::move(block),
                                 size};
}

std::optional<xlsChartDataLabelView> DataLabels::measure(const SeriesValues& series, int32_t point) {
    // Asked here as well, so that no facts are gathered for a label that would be dropped.
    if (!series.has(point) || !isWanted(series, point)) return {};
    return measure(series, point, FactsOf(m_context.values, series, point));
}

void DataLabels::place(xlsChartDataLabelView label, const SheetRect& box, Point anchor) {
    label.box = box;
    label.anchor = anchor;
    m_labels.push_back(std::move(label));
}

void DataLabels::placeAtBar(const SeriesValues& series, int32_t point, const SheetRect& bar, Side growth) {
    std::optional<xlsChartDataLabelView> label = measure(series, point);
    if (!label) return;
    const Size size = label->size;
    const Point end = EdgeOf(bar, growth), base = EdgeOf(bar, Opposite(growth));
    const bool isTooShort = IsLeftOrRight(growth) ? bar.width < size.width : bar.height < size.height;
    LabelPosition position = label->position;
    // Only the extent along the growth counts. A label 14 high on an upright bar 10 high goes
    // outside the end, or to the centre in a stack, where another bar may follow; one at the base
    // stays there.
    if (isTooShort && position != LabelPosition::insideBase) {
        position = series.isStacked() ? LabelPosition::centre : LabelPosition::outsideEnd;
    }
    const SheetRect box = position == LabelPosition::outsideEnd ? RectBeside(end, growth, gap(), size)
                          : position == LabelPosition::insideEnd
                              ? RectBeside(end, Opposite(growth), gap(), size)
                          : position == LabelPosition::insideBase ? RectBeside(base, growth, gap(), size)
                                                                  : RectAround(CentreOf(bar), size);
    place(std::move(*label), box, end);
}

void DataLabels::placeAtPoint(const SeriesValues& series, int32_t point, Point at, double radius) {
    std::optional<xlsChartDataLabelView> label = measure(series, point);
    if (!label) return;
    const LabelPosition position = label->position;
    const Side side = position == LabelPosition::above   ? Side::top
                      : position == LabelPosition::below ? Side::bottom
                      : position == LabelPosition::left  ? Side::left
                                                         : Side::right;
    // Relies on the four sides standing together in LabelPosition, above first and right last.
    const bool isBeside = position >= LabelPosition::above && position <= LabelPosition::right;
    const SheetRect box =
        isBeside ? RectBeside(at, side, gap() + radius, label->size) : RectAround(at, label->size);
    place(std::move(*label), box, at);
}

// Around a pie it may also be moved sideways, elsewhere to the other side of its point.
bool DataLabels::findRoom(xlsChartDataLabelView& label) const {
    constexpr size_t kMany = 100;  // most of them have no room anywhere

    const bool isPie = !m_context.chart.isNotPie();
    const int32_t quarter = label.box.width / 4;
    // Mirrors the box about its anchor: from 110 to 150 with the anchor at 100 gives 200 - 150 -
    // 110 = -60, so it then runs from 50 to 90.
    const int32_t toOtherSide = RoundToInt(2 * label.anchor.x) - label.box.right() - label.box.x;
    const std::vector<int32_t> shifts = !isPie ? std::vector{0, toOtherSide}
                                        : m_labels.size() <= kMany
                                            ? std::vector{0, -quarter, quarter, -2 * quarter, 2 * quarter}
                                            : std::vector{0};
    for (const int32_t aside : shifts) {
        SheetRect tried = label.box;
        tried.offset(aside, 0);
        // 24 steps of a sixth reach about four heights up or down for a pie, 4 steps of a third
        // little more than one elsewhere.
        const auto place = isPie ? FreePlaceNear(tried, m_context.area, m_taken, 6, 24)
                                 : FreePlaceNear(tried, m_context.area, m_taken, 3, 4);
        if (!place) continue;
        label.box = *place;
        return true;
    }
    return false;
}

void DataLabels::drawLeaderLine(const xlsChartDataLabelView& label) const {
    const SheetRect& box = label.box;
    // Clamping yields the box's closest point, or the anchor itself if it lies inside; the
    // distance is then 0 and no line is drawn.
    const Point nearest{std::clamp<double>(label.anchor.x, box.x, box.right()),
                        std::clamp<double>(label.anchor.y, box.y, box.bottom())};
    if ((nearest - label.anchor).length() <= 2 * gap()) return;
    m_context.scene.addLine({ItemKind::leaderLines},
                            m_context.formats.lineOf(m_context.data.leaderLines.line), label.anchor, nearest);
}

void DataLabels::draw(const SheetRect& plot) {
    const auto isMoved = [](const xlsChartDataLabelView& label) {
        return !label.model->layout.isAutoPosition();
    };
    // Moved labels do not give way, so they claim their boxes first; the partition is stable to
    // keep the order in which the others were placed.
    std::ranges::stable_partition(m_labels, isMoved);
    m_taken = m_context.scene.textBoxes();
    for (xlsChartDataLabelView& label : m_labels) {
        // Both start from the box pushed into the chart, so that push alone brings no leader line.
        const SheetRect automatic = label.box = MovedInto(label.box, m_context.area);
        if (isMoved(label)) {
            label.box = m_context.applyManualOffset(label.model->layout, automatic, plot,
                                                    xlsChartManualLayout::kPlotUnits);
        } else if (!findRoom(label)) {
            continue;
        }
        m_taken.push_back(label.box);
        if (label.isAside || label.box != automatic) drawLeaderLine(label);
        m_context.drawText(label.item, *label.model, std::move(label.text), label.box);
    }
    // The texts have been moved out of these labels, and isWanted counts this list.
    m_labels.clear();
}

}  // namespace kx::chart
