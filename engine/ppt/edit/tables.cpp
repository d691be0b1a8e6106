// Converts a table of the slide model, which consists of rectangles and lines, to a table with rows and
// cells.
#include <algorithm>
#include <map>
#include <set>

#include "engine/ppt/edit/frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"

namespace kx::ppt {

namespace {

// The edges of a table along one axis. Edges that differ only by rounding are merged.
class Edges {
public:
    static constexpr int32_t kTolerance = 4;

    int32_t snap(int32_t position) {
        const auto near = m_edges.lower_bound(WrapSub(position, kTolerance));
        const bool isKnown = near != m_edges.end() && *near <= WrapAdd(position, kTolerance);
        return isKnown ? *near : *m_edges.insert(position).first;
    }

private:
    std::set<int32_t> m_edges;
};

struct Grid {
    Edges columns;
    Edges rows;

    VxRect snap(const VxRect& rect) {
        return {columns.snap(rect.left), rows.snap(rect.top), columns.snap(rect.right),
                rows.snap(rect.bottom)};
    }
};

bool Overlaps(int32_t from, int32_t to, int32_t otherFrom, int32_t otherTo) {
    return from < otherTo && otherFrom < to;
}

void ApplyLineToBorder(const SlideShape& line, const VxRect& along, CTableCell& cell) {
    const CBorderLine border{line.line.color, line.line.style, line.line.kind, line.line.width};
    const VxRect& box = cell.getRect();
    if (along.top == along.bottom && Overlaps(along.left, along.right, box.left, box.right)) {
        if (along.top == box.top) cell.m_Borders.top = border;
        if (along.top == box.bottom) cell.m_Borders.bottom = border;
    } else if (along.left == along.right && Overlaps(along.top, along.bottom, box.top, box.bottom)) {
        if (along.left == box.left) cell.m_Borders.left = border;
        if (along.left == box.right) cell.m_Borders.right = border;
    } else if (along == box) {
        (line.pose.flipH != line.pose.flipV ? cell.m_Diagonals.up : cell.m_Diagonals.down) = border;
    }
}

// Cells that end before the line are skipped.
void ApplyLine(const SlideShape& line, const VxRect& along,
               const std::multimap<int32_t, CTableCell*>& byBottom) {
    for (auto cell = byBottom.lower_bound(along.top); cell != byBottom.end(); ++cell) {
        if (cell->second->getTop() <= along.bottom) ApplyLineToBorder(line, along, *cell->second);
    }
}

}  // namespace

// Null for a table without cells, or with other members, which remains a group.
std::unique_ptr<CFrame> FrameConverter::ConvertTableGroup(const SlideShape& table) {
    constexpr CBorderLine kNoLine{.dashStyle = 0, .compoundKind = 0, .width = 0};
    Grid grid;
    std::map<int32_t, std::map<int32_t, std::pair<VxRect, const SlideShape*>>> rows;
    for (const SlideShape& member : table.members) {
        if (member.isGroup() || member.picture || member.pose.degrees != 0) return nullptr;
        if (IsLineType(member.type)) continue;
        const VxRect rect = grid.snap(member.pose.rect());
        const bool hasSize = rect.left < rect.right && rect.top < rect.bottom;
        if (!hasSize || !rows[rect.top].try_emplace(rect.left, rect, &member).second) return nullptr;
    }
    if (rows.empty()) return nullptr;

    std::unique_ptr<CFrame> frame = createTableFrame(m_document, &m_page);
    frame->getTable()->m_nStyleId = table.tableStyleId;
    std::multimap<int32_t, CTableCell*> byBottom;
    for (const auto& [top, cells] : rows) {
        CTableRow& row = *frame->getTable()->append(std::make_unique<CTableRow>());
        for (const auto& [left, source] : cells) {
            const auto& [rect, shape] = source;
            CTableCell& cell = *row.appendCell(std::make_unique<CTableCell>(convertCell(*shape, rect)));
            cell.m_Borders = {kNoLine, kNoLine, kNoLine, kNoLine};
            cell.m_nMinHeight = std::min(shape->rowHeight.value_or(INT32_MAX), cell.getHeight());
            byBottom.emplace(rect.bottom, &cell);
        }
    }
    for (const SlideShape& member : table.members) {
        if (IsLineType(member.type) && member.line.isVisible())
            ApplyLine(member, grid.snap(member.pose.rect()), byBottom);
    }
    frame->getTable()->fitFrameToCells();
    return frame;
}

}  // namespace kx::ppt
