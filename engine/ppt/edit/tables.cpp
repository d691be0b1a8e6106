// Converts a table of the slide model, which consists of rectangles and lines, to a table with rows and
// cells.
#include <algorithm>
#include <array>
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

constexpr CBorderLine kNoLine{.dashStyle = 0, .compoundKind = 0, .width = 0};

// The lines on one edge of the grid, from back to front.
class EdgeLines {
public:
    void add(int32_t from, int32_t to, const CBorderLine& border) { m_pieces.push_back({from, to, border}); }

    // For the side of a cell. A merged cell may have several neighbours there; if only some of them have a
    // line, or each has another one, it is left to them.
    CBorderLine along(int32_t from, int32_t to) const {
        const CBorderLine* common = nullptr;
        int64_t covered = 0;
        for (auto piece = m_pieces.rbegin(); piece != m_pieces.rend(); ++piece) {
            const int64_t shared = int64_t{std::min(to, piece->to)} - std::max(from, piece->from);
            if (shared <= 0) continue;
            if (IsWhole(shared, from, to)) return piece->border;
            if (common && *common != piece->border) return kNoLine;
            common = &piece->border;
            covered += shared;
        }
        return common && IsWhole(covered, from, to) ? *common : kNoLine;
    }

private:
    struct Piece {
        int32_t from, to;
        CBorderLine border;
    };

    // Some writers let lines end before the corners.
    static bool IsWhole(int64_t covered, int32_t from, int32_t to) {
        constexpr int64_t kTenths = 10;
        return covered * kTenths >= (int64_t{to} - from) * (kTenths - 1);
    }

    std::vector<Piece> m_pieces;
};

void ApplyLineToBorder(const ShapeLineFormat& line, CBorderLine& border) {
    border = {line.color, line.style, line.kind, std::max(line.width, 1)};  // a hairline has no width
}

class TableLines {
public:
    void add(const SlideShape& line, const VxRect& along) {
        CBorderLine border;
        ApplyLineToBorder(line.line, border);
        if (along.top == along.bottom)
            m_horizontal[along.top].add(along.left, along.right, border);
        else if (along.left == along.right)
            m_vertical[along.left].add(along.top, along.bottom, border);
        else if (CCellDiagonals& own = m_diagonals[CornersOf(along)]; line.pose.flipH != line.pose.flipV)
            own.up = border;
        else
            own.down = border;
    }

    void applyTo(CTableCell& cell) const {
        const VxRect& box = cell.getRect();
        const auto find = [](const auto& edges, int32_t place, int32_t from, int32_t to) {
            const auto edge = edges.find(place);
            return edge != edges.end() ? edge->second.along(from, to) : kNoLine;
        };
        cell.m_Borders = {find(m_vertical, box.left, box.top, box.bottom),
                          find(m_horizontal, box.top, box.left, box.right),
                          find(m_vertical, box.right, box.top, box.bottom),
                          find(m_horizontal, box.bottom, box.left, box.right)};
        if (const auto own = m_diagonals.find(CornersOf(box)); own != m_diagonals.end())
            cell.m_Diagonals = own->second;
    }

private:
    using Corners = std::array<int32_t, 4>;
    static Corners CornersOf(const VxRect& box) { return {box.left, box.top, box.right, box.bottom}; }

    std::map<int32_t, EdgeLines> m_horizontal, m_vertical;  // by their place
    std::map<Corners, CCellDiagonals> m_diagonals;
};

}  // namespace

// Null for a table without cells, or with other members, which remains a group.
std::unique_ptr<CFrame> FrameConverter::ConvertTableGroup(const SlideShape& table) {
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
    TableLines lines;
    for (const SlideShape& member : table.members) {
        if (IsLineType(member.type) && member.line.isVisible())
            lines.add(member, grid.snap(member.pose.rect()));
    }
    for (const auto& [top, cells] : rows) {
        CTableRow& row = *frame->getTable()->append(std::make_unique<CTableRow>());
        for (const auto& [left, source] : cells) {
            const auto& [rect, shape] = source;
            CTableCell& cell = *row.appendCell(std::make_unique<CTableCell>(convertCell(*shape, rect)));
            lines.applyTo(cell);
            cell.m_nMinHeight = std::min(shape->rowHeight.value_or(INT32_MAX), cell.getHeight());
        }
    }
    frame->getTable()->fitFrameToCells();
    return frame;
}

}  // namespace kx::ppt
