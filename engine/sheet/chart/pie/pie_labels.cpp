// Where the labels of slices go.
#include "engine/sheet/chart/pie/pie_plot.h"

namespace kx::chart {

namespace {

// Just outside the rim.
SheetRect BeyondRim(const Slice& slice, Size size, double gap, double thickness) {
    const Point direction = Bearing(slice.middle());
    Point rim = slice.rimAt(direction) + direction * gap;
    // The side of a 3D pie shows below the front half of its rim, and the label has to clear it.
    if (direction.y > 0) rim.y += thickness;
    // Moves the centre of the box so that its near edge, not its middle, is at the rim. For the
    // direction (1, 0), a label 40 wide is centred 20 further right. From 0.4 sideways on the full
    // half width is used; straight up or down the label is centred over the point.
    return RectAround(rim + Point{std::clamp(direction.x * 2.5, -1.0, 1.0) * size.width / 2,
                                  std::clamp(direction.y * 1.5, -1.0, 1.0) * size.height / 2},
                      size);
}

// Inside the rim, as far out as possible.
SheetRect WithinRim(const Slice& slice, Size size, double gap) {
    const Point direction = Bearing(slice.middle());
    // Half the extent of the box along the direction. Heights are divided by the squash, since a
    // tilted pie has fewer pixels per unit of radius vertically.
    const double reach =
        std::abs(direction.x) * size.width / 2 + std::abs(direction.y) * size.height / 2 / slice.squash;
    // For the direction (1, 0), radius 100, gap 10 and a label 40 wide, the centre is at 1 - (20 +
    // 10) / 100 = 0.7 of the radius. A label too large for the slice ends up at the hub, not
    // beyond it.
    return RectAround(
        slice.at(slice.middle(), std::max(1 - (reach + gap) / std::max(slice.radius, 1.0), 0.0)), size);
}

// A single corner off the slice is enough to send a bestFit label outside.
bool labelFitsSlice(const Slice& slice, const SheetRect& box) {
    const double left = box.x, top = box.y, right = box.right(), bottom = box.bottom();
    return std::ranges::all_of(
        std::array<Point, 4>{{{left, top}, {right, top}, {right, bottom}, {left, bottom}}},
        [&](Point corner) { return slice.pointInSlice(corner); });
}

}  // namespace

// Null if there is nothing to show. The loops over a pie's labels skip such entries.
xlsChartPieSeriesView::Label xlsChartPieSeriesView::labelWith(int32_t point, const LabelFacts& facts,
                                                              double share) {
    std::optional<xlsChartDataLabelView> label = m_labels.measure(m_series, point, facts, share);
    return label ? std::make_unique<xlsChartDataLabelView>(std::move(*label)) : nullptr;
}

xlsChartPieSeriesView::Label xlsChartPieSeriesView::measureLabel(int32_t point, double share) {
    // The percentages are empty if the series has no labels at all, so this test must come before
    // they are indexed.
    if (m_percentages.empty() || !m_labels.isWanted(m_series, point)) return {};
    LabelFacts facts = FactsOf(m_context.values, m_series, point);
    // A negative value counts with its size, as it does in the shares of the second plot.
    facts.share = std::abs(facts.value) / m_total;
    facts.percent = m_percentages[point];
    return labelWith(point, facts, share);
}

// Sums the whole percentages of the points, so that it agrees with their own labels: 3, 4 and 5
// give 12. The label gets the index after the last point, like its slice.
xlsChartPieSeriesView::Label xlsChartPieSeriesView::measureOtherLabel(const std::vector<int32_t>& points) {
    if (m_percentages.empty()) return {};
    LabelFacts facts{.category = u"Other"};
    for (int32_t point : points) {
        facts.value += std::abs(m_series.y[point]);
        facts.percent += m_percentages[point];
    }
    facts.share = facts.value / m_total;
    return labelWith(m_series.count(), facts);
}

SheetRect xlsChartPieSeriesView::labelBox(const Slice& slice, const xlsChartDataLabelView& label,
                                          double thickness) const {
    if (label.position == LabelPosition::centre) {
        // A whole disc has its label at the hub. Otherwise it goes halfway between hole and rim:
        // at 0.5 for a plain slice, at 0.75 for a hole of 0.5.
        const bool isDisc = slice.isWhole() && slice.hole == 0;
        return RectAround(slice.at(slice.middle(), isDisc ? 0 : (1 + slice.hole) / 2), label.size);
    }
    const SheetRect inside = WithinRim(slice, label.size, gap() + slice.radius / 12);
    if (label.position == LabelPosition::insideEnd) return inside;
    // The offset of a label that has been moved is relative to the position outside.
    const bool mayBeInside = label.position == LabelPosition::bestFit && label.model->layout.isAutoPosition();
    // Only a bestFit label that has not been moved can still go inside, and only with its whole
    // box on the slice.
    return mayBeInside && labelFitsSlice(slice, inside) ? inside
                                                        : BeyondRim(slice, label.size, gap(), thickness);
}

// Labels outside the pie that overlap their neighbours are moved along its rim, and keep their order.
std::vector<SheetRect> xlsChartPieSeriesView::labelBoxes(const Pie& pie, double thickness) const {
    constexpr double kStep = 1.5;  // degrees
    constexpr int32_t kMostRounds = 300;
    constexpr size_t kMost = 40;  // more have no room around a pie

    const std::vector<Slice>& slices = pie.slices;
    const std::vector<Label>& labels = pie.labels;
    std::vector<SheetRect> boxes(slices.size());
    std::vector<size_t> outside;
    for (size_t i = 0; i < slices.size(); ++i) {
        if (!labels[i]) continue;
        boxes[i] = labelBox(slices[i], *labels[i], thickness);
        const bool isInside = slices[i].pointInSlice(CentreOf(boxes[i]));
        // A label moved by hand keeps its place, and does not push others away either.
        if (!isInside && labels[i]->model->layout.isAutoPosition()) outside.push_back(i);
    }
    // Only these copies turn. The slices themselves stay, and so do the middles by which the
    // direction is chosen below.
    std::vector<Slice> turned = slices;
    const auto turn = [&](size_t i, double degrees) {
        turned[i].start += degrees;
        boxes[i] = BeyondRim(turned[i], labels[i]->size, gap(), thickness);
    };
    // A single label has no neighbour to avoid.
    bool hasMoved = outside.size() > 1 && outside.size() <= kMost;
    // Moving one pair apart can push a label into the next, so rounds repeat until nothing moves.
    // Overlaps left after the last round stay.
    for (int32_t round = 0; hasMoved && round < kMostRounds; ++round) {
        hasMoved = false;
        for (size_t k = 0; k < outside.size(); ++k) {
            const size_t i = outside[k], next = outside[(k + 1) % outside.size()];
            if (!boxes[i].intersects(boxes[next])) continue;
            // The last label is also compared with the first. With middles at 350 and 10 degrees
            // this gives 10 - 350 + 360 = 20, so the labels turn to 348.5 and 11.5. Above 180 the
            // short way is the other one, and the signs are swapped.
            const double between = slices[next].middle() - slices[i].middle() + (next < i ? 360 : 0);
            const double apart = between <= 180 ? kStep : -kStep;
            turn(i, -apart);
            turn(next, apart);
            hasMoved = true;
        }
    }
    return boxes;
}

// Slices and labels share their index, with null for a slice without a label. The boxes are
// missing until placePie.
xlsChartPieSeriesView::Pie xlsChartPieSeriesView::labelled(std::vector<Slice> slices) {
    std::vector<Label> labels;
    labels.reserve(slices.size());
    for (const Slice& slice : slices) labels.push_back(measureLabel(slice.point));
    return {std::move(slices), std::move(labels)};
}

// Needs slices that have been placed, as it measures them in pixels. The boxes no longer match a
// label measured again, so placePie has to follow.
void xlsChartPieSeriesView::widenLabels(Pie& pie) {
    for (size_t i = 0; i < pie.slices.size(); ++i) {
        const Slice& slice = pie.slices[i];
        Label& label = pie.labels[i];
        // The slice that stands for the second plot has no point of its own, and measureLabel
        // could not look it up.
        const bool mayWiden = label && label->position == LabelPosition::bestFit &&
                              label->model->layout.isAutoPosition() && slice.point < m_series.count();
        if (!mayWiden) continue;
        const double height = std::abs(slice.at(slice.start).y - slice.at(slice.end()).y);
        if (height < label->size.height && !labelFitsSlice(slice, labelBox(slice, *label, 0)))
            label = measureLabel(slice.point, DataLabels::kWideShare);
    }
}

// The boxes are derived from the placed slices, so this order is fixed. Call it again after any
// change of hub, radius or label size.
void xlsChartPieSeriesView::placePie(Pie& pie, Point hub, double radius, double thickness) const {
    PlaceSlices(pie.slices, hub, radius);
    pie.boxes = labelBoxes(pie, thickness);
}

bool xlsChartPieSeriesView::labelsFit(const Pie& pie, const SheetRect& room) {
    for (size_t i = 0; i < pie.slices.size(); ++i) {
        const Label& label = pie.labels[i];
        // A box fits if it would not have to be moved. Labels moved by hand are ignored, or one
        // far away would shrink the pie.
        if (label && label->model->layout.isAutoPosition() && MovedInto(pie.boxes[i], room) != pie.boxes[i])
            return false;
    }
    return true;
}

void xlsChartPieSeriesView::placeLabels(Pie& pie, double thickness) {
    for (size_t i = 0; i < pie.slices.size(); ++i) {
        if (!pie.labels[i]) continue;
        const Slice& slice = pie.slices[i];
        const SheetRect& box = pie.boxes[i];
        // Compares with the place the label would have without neighbours. The thickness must be
        // the one given to placePie, or labels that never moved would count as aside.
        pie.labels[i]->isAside = box != labelBox(slice, *pie.labels[i], thickness);
        const bool isOnSlice = slice.pointInSlice(CentreOf(box));
        // The label is moved from, so this can run only once for a pie, as the last step.
        m_labels.place(std::move(*pie.labels[i]), box, isOnSlice ? CentreOf(box) : slice.at(slice.middle()));
    }
}

}  // namespace kx::chart
