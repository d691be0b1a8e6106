/*
 * Makes the rows of a table, which is a group of shapes, high enough for their texts. The distinct
 * tops and bottoms of the cells serve as row edges, FitRows turns the measured needs into new
 * edges, and RowEdges stretches the members and the group's space to them. Members have the
 * group's own coordinates while texts are measured at the size shown, so scales convert between
 * both.
 */
#include "engine/ppt/read/low_rows.h"

#include <algorithm>
#include <set>

#include "engine/ppt/display/table_rows.h"
#include "engine/ppt/display/text_height.h"
#include "engine/ppt/model/shape.h"

namespace kx::ppt {

namespace {

// The old and the new edges of the rows. Between them, positions are stretched.
class RowEdges {
public:
    RowEdges(std::vector<int32_t> before, std::vector<double> now)
        : m_before(std::move(before)), m_now(std::move(now)) {}

    double moved(double y) const {
        // The outermost edges are left out of the search, so positions beyond the table stretch
        // with its first or last row. With edges 100, 200, 300 and new ones 0, 150, 250, y = 250
        // is in row 1 and moves to 100 + 150 + 50 = 300.
        const auto next = std::upper_bound(m_before.begin() + 1, m_before.end() - 1, y);
        const size_t row = next - m_before.begin() - 1;
        const double stretch = (m_now[row + 1] - m_now[row]) / (1.0 * m_before[row + 1] - m_before[row]);
        // The new edges are measured from the first old one, hence m_before[0].
        return m_before[0] + m_now[row] + (y - m_before[row]) * stretch;
    }
    ShapePose moved(ShapePose pose) const {
        const double top = moved(pose.y - pose.height / 2), bottom = moved(pose.y + pose.height / 2);
        pose.y = (top + bottom) / 2;
        pose.height = bottom - top;
        return pose;
    }

private:
    std::vector<int32_t> m_before;
    std::vector<double> m_now;
};

}  // namespace

void EnlargeLowRows(SlideShape& table) {
    // Fonts that replace missing ones may need a little more room.
    constexpr double kTolerance = 1.3;
    ShapePose& space = *table.memberSpace;
    if (table.pose.degrees != 0 || space.width <= 0 || space.height <= 0 || table.pose.height <= 0) return;
    const double scaleX = table.pose.width / space.width, scaleY = table.pose.height / space.height;

    std::set<int32_t> edges;
    std::vector<const SlideShape*> cells;
    for (const SlideShape& member : table.members) {
        const VxRect box = member.pose.rect();
        // Lines and nested groups do not define rows, but they are moved with the cells at the
        // end.
        if (member.isGroup() || IsLineType(member.type) || box.top >= box.bottom) continue;
        edges.insert({box.top, box.bottom});
        cells.push_back(&member);
    }
    const std::vector<int32_t> before(edges.begin(), edges.end());
    const auto rowAt = [&](int32_t edge) { return std::ranges::lower_bound(before, edge) - before.begin(); };

    std::vector<CellNeed> needs;
    for (const SlideShape* cell : cells) {
        if (!cell->hasText()) continue;
        const VxRect box = cell->pose.rect();
        const double height = TextHeight(*cell->text, ToInt(cell->pose.width * scaleX)) / scaleY;
        // The last row is inclusive: a cell from edge 0 to edge 2 needs rows 0 to 1.
        if (height > cell->pose.height * kTolerance)
            needs.push_back(
                {static_cast<size_t>(rowAt(box.top)), static_cast<size_t>(rowAt(box.bottom) - 1), height});
    }
    if (needs.empty()) return;

    std::vector<double> heights;
    for (size_t row = 1; row < before.size(); ++row) heights.push_back(1.0 * before[row] - before[row - 1]);
    const RowEdges rows(before, FitRows(heights, std::move(needs)));
    for (SlideShape& member : table.members) member.pose = rows.moved(member.pose);
    // The pose has the centre, so the top is kept aside and the table grows downwards.
    const double top = table.pose.y - table.pose.height / 2;
    space = rows.moved(space);
    table.pose.height = space.height * scaleY;
    table.pose.y = top + table.pose.height / 2;
}

}  // namespace kx::ppt
