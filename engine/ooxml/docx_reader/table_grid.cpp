#include "engine/ooxml/docx_reader/table_grid.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <span>

#include "engine/ooxml/docx_reader/table_reader.h"

namespace kx::docx {

namespace {

constexpr int32_t kNarrowestColumn = 240;
constexpr int64_t kWidestTable = 1 << 24;

int64_t Sum(std::span<const int32_t> widths) {
    return std::accumulate(widths.begin(), widths.end(), int64_t{0});
}

void ShareOut(int64_t total, std::span<int32_t> widths, int32_t least) {
    const int64_t open = std::ranges::count(widths, 0);
    if (open == 0) return;
    std::ranges::replace(widths, 0,
                         static_cast<int32_t>(std::max<int64_t>((total - Sum(widths)) / open, least)));
}

// Columns share the table's own width: in files of other programs they may be those of another page, or none.
void ScaleTo(int64_t total, std::span<int32_t> widths) {
    const int64_t sum = Sum(widths);
    if (sum <= 0) return;
    for (int32_t& width : widths) width = std::max(static_cast<int32_t>(width * total / sum), 1);
}

void TakeWidthsOfCells(const DocxTable& table, int32_t tableWidth, std::span<int32_t> widths) {
    // Cells of one column first, since they are the most specific.
    for (bool spanning : {false, true})
        for (const DocxTableRow& row : table.rows)
            for (const DocxTableCell& cell : row.cells)
                if (cell.props.width && spanning == (cell.props.gridSpan > 1))
                    ShareOut(cell.props.width->inTwips(tableWidth),
                             widths.subspan(cell.firstColumn, static_cast<size_t>(cell.props.gridSpan)), 1);
}

// Nothing unless the cells agree on the width of each column.
std::optional<std::vector<int32_t>> GetWidthsOfCells(const DocxTable& table, size_t columns) {
    std::vector<int32_t> widths(columns);
    for (const DocxTableRow& row : table.rows) {
        for (const DocxTableCell& cell : row.cells) {
            const bool isFiller = !cell.body;
            if (cell.props.gridSpan > 1 || isFiller) continue;
            const std::optional<DocxTableWidth>& width = cell.props.width;
            int32_t& column = widths[cell.firstColumn];
            if (!width || width->isPercent || width->value <= 0) return std::nullopt;
            if (column != 0 && column != width->value) return std::nullopt;
            column = width->value;
        }
    }
    if (std::ranges::count(widths, 0) > 0) return std::nullopt;
    return widths;
}

// Generators write a grid of equal columns, and leave it when they set the widths of cells. Word processors
// go by the cells then, and in every table whose layout is fixed. Others do not grow beyond the page.
std::vector<int32_t> GetGrid(const DocxTable& table, size_t columns, int32_t available, bool isFixed) {
    const std::vector<int32_t>& grid = table.grid;
    const bool isEven = grid.size() > 1 && std::ranges::count(grid, grid.front()) == std::ssize(grid);
    if (isFixed || isEven) {
        if (std::optional<std::vector<int32_t>> widths = GetWidthsOfCells(table, columns)) {
            const int64_t widest = std::max<int64_t>(available, Sum(grid));
            if (!isFixed && Sum(*widths) > widest) ScaleTo(widest, *widths);
            return *std::move(widths);
        }
    }
    std::vector<int32_t> widths = grid;
    widths.resize(columns);
    return widths;
}

}  // namespace

std::vector<int32_t> ComputeColumnEdges(DocxTable& table, int32_t available, bool mustFit) {
    size_t columns = 0;
    for (const DocxTableRow& row : table.rows) columns = std::max(columns, row.endColumn());
    const DocxTableProps& props = table.props();
    const bool isFixed = props.hasFixedLayout == true;
    std::vector<int32_t> widths = GetGrid(table, columns, available, isFixed);

    const std::optional<DocxTableWidth>& wanted = props.width;
    const int32_t tableWidth = wanted ? wanted->inTwips(available) : available;
    const bool isToken = std::ranges::all_of(widths, [](int32_t width) { return width < kNarrowestColumn; });
    if (isToken && Sum(widths) < tableWidth / 2) std::ranges::fill(widths, 0);
    TakeWidthsOfCells(table, tableWidth, widths);
    ShareOut(tableWidth, widths, kNarrowestColumn);
    const bool isFree = !wanted && !isFixed && !props.position;
    if ((wanted && tableWidth > 0) || (mustFit && isFree && Sum(widths) > available))
        ScaleTo(tableWidth, widths);

    std::vector<int32_t> edges{0};
    for (int32_t width : widths) edges.push_back(edges.back() + (edges.back() < kWidestTable ? width : 1));
    return edges;
}

}  // namespace kx::docx
