/*
 * Keeps which chart element is selected and works out from a finished layout where its handles
 * are. Taps narrow the selection from a whole series to one point; handles and movableRect then
 * look the item up among the drawn figures, so an item that is no longer drawn simply yields
 * nothing. hitHandle relies on the order in which HandlesAround builds its squares.
 */
#include "engine/sheet/chart/edit/chart_selection.h"

namespace kx::chart {

namespace {

// A square of 5 by 5 with the point in its middle pixel.
SheetRect HandleAt(Point point) { return {RoundToInt(point.x) - 2, RoundToInt(point.y) - 2, 5, 5}; }

// In the order of FrameHandle.
std::vector<SheetRect> HandlesAround(const SheetRect& rect) {
    std::vector<SheetRect> handles;
    // The last row and column inside the rectangle are at bottom and right less one.
    for (int32_t y : {rect.y, rect.centerY(), rect.bottom() - 1}) {
        for (int32_t x : {rect.x, rect.centerX(), rect.right() - 1})
            handles.push_back(HandleAt({1.0 * x, 1.0 * y}));
    }
    // Of the nine squares, row by row, number 4 is the centre. Without it the other eight match
    // FrameHandle, to which hitHandle casts the index.
    handles.erase(handles.begin() + 4);
    return handles;
}

}  // namespace

void xlsChartSelection::selectAt(const xlsChartItem& hit) {
    // True if the same series is selected already, as a whole or by one of its parts; only then
    // does a tap reach the part itself. A label with a negative point belongs to no group and is
    // selected at once.
    const auto isIn = [&](ItemKind whole, ItemKind part) {
        return m_item.series == hit.series && (m_item.kind == whole || m_item.kind == part);
    };
    if (hit.kind == ItemKind::point && !isIn(ItemKind::series, ItemKind::point)) {
        m_item = {ItemKind::series, hit.series};
    } else if (hit.kind == ItemKind::dataLabel && hit.point >= 0 &&
               !isIn(ItemKind::labelGroup, ItemKind::dataLabel)) {
        m_item = {ItemKind::labelGroup, hit.series};
    } else {
        m_item = hit;
    }
}

bool xlsChartSelection::covers(const xlsChartItem& drawn) const {
    // A selected series covers all its points and a label group all its labels, but not the other
    // way round.
    const bool isPart = (m_item.kind == ItemKind::series && drawn.kind == ItemKind::point) ||
                        (m_item.kind == ItemKind::labelGroup && drawn.kind == ItemKind::dataLabel);
    return drawn == m_item || (isPart && drawn.series == m_item.series);
}

std::optional<SheetRect> xlsChartSelection::movableRect(const xlsChartLayout& layout) const {
    if (m_item.kind == ItemKind::plot && layout.plotArea().hasArea()) return layout.plotArea();
    const bool isText = m_item.kind == ItemKind::legend || m_item.kind == ItemKind::title ||
                        m_item.kind == ItemKind::dataLabel;
    return isText ? layout.scene().boundsOf(m_item) : std::nullopt;
}

std::vector<SheetRect> xlsChartSelection::handles(const xlsChartLayout& layout) const {
    if (const std::optional<SheetRect> rect = movableRect(layout)) return HandlesAround(*rect);
    if (m_item.kind == ItemKind::chartArea) return HandlesAround(layout.area());

    std::vector<SheetRect> handles;
    for (const Scene::Figure& figure : layout.scene().figures()) {
        if (!covers(figure.item)) continue;
        // A single column gets the full eight handles. Other figures get one in the centre,
        // polylines one at each end, and labels of a group one at each side.
        if (m_item.kind == ItemKind::point && figure.shape == Scene::Shape::rect)
            return HandlesAround(figure.bounds);
        if (figure.shape == Scene::Shape::polyline) {
            const auto points = layout.scene().pointsOf(figure);
            handles.insert(handles.end(), {HandleAt(points.front()), HandleAt(points.back())});
        } else if (figure.shape != Scene::Shape::text) {
            handles.push_back(HandleAt(CentreOf(figure.bounds)));
        } else if (m_item.kind == ItemKind::labelGroup) {
            for (Side side : {Side::left, Side::right})
                handles.push_back(HandleAt(EdgeOf(figure.bounds, side)));
        }
    }
    return handles;
}

std::optional<sheet::FrameHandle> xlsChartSelection::hitHandle(const xlsChartLayout& layout,
                                                               VxPoint point) const {
    // Titles and labels show the same eight squares, but these are only marks: pressing one moves
    // the element.
    if (m_item.kind != ItemKind::plot && m_item.kind != ItemKind::legend) return {};
    const std::vector<SheetRect> squares = handles(layout);
    const auto found = std::ranges::find_if(
        squares, [&](const SheetRect& square) { return square.containsPoint(point.x, point.y); });
    if (found == squares.end()) return {};
    return static_cast<sheet::FrameHandle>(found - squares.begin());
}

}  // namespace kx::chart
