/*
 * Divides the width of a table among its columns. The constructor reduces the cells to a minimum,
 * a wanted width and a kind for each column, first from cells within one column and then, through
 * addSpanning, from those across several. The other public steps only read that result, and
 * solveColumnWidths works on a copy, so it can be called for different widths. The wanted width of
 * a column is kept at or above its minimum, since the differences serve as weights.
 */
#include "engine/html/table/column_widths.h"

#include <algorithm>
#include <functional>

#include "engine/common/numbers.h"

namespace kx::html {

namespace {

using Kind = Extent::Kind;

// Holds for columns without cells too, and keeps the sum that addSpanning divides by above zero.
constexpr double kNarrowestColumn = 100;

template <typename Columns, typename Value>
double Sum(Columns&& columns, Value value) {
    double sum = 0;
    for (const auto& column : columns) sum += std::invoke(value, column);
    return sum;
}

}  // namespace

HtmlColumnWidthSolver::HtmlColumnWidthSolver(int32_t columnCount, std::span<const Cell> cells,
                                             Extent tableWidth)
    : m_columns(columnCount, {.minimum = kNarrowestColumn, .wanted = kNarrowestColumn}),
      m_tableWidth(tableWidth) {
    std::vector<Extent> stated(columnCount);
    std::vector<const Cell*> spanning;
    for (const Cell& cell : cells) {
        if (cell.endColumn - cell.firstColumn > 1) {
            spanning.push_back(&cell);
            continue;
        }
        Column& column = m_columns[cell.firstColumn];
        column.minimum = std::max<double>(column.minimum, cell.content.minimum);
        column.wanted = std::max<double>(column.wanted, cell.content.maximum);
        stated[cell.firstColumn] = std::max(stated[cell.firstColumn], cell.width);
    }
    for (size_t i = 0; i < stated.size(); ++i) {
        Column& column = m_columns[i];
        column.kind = stated[i].kind;
        if (column.kind == Kind::percent) column.percent = stated[i].value;
        // A fixed width replaces what the content wants but yields to its minimum: content of 300
        // to 2000 wants 1200 if 1200 is stated, but 300 if 200 is stated.
        column.wanted =
            std::max(column.kind == Kind::fixed ? stated[i].value : column.wanted, column.minimum);
    }
    // Narrow spans go first, so that a wider one over the same columns adds only what is still
    // lacking.
    std::ranges::stable_sort(spanning, {},
                             [](const Cell* cell) { return cell->endColumn - cell->firstColumn; });
    for (const Cell* cell : spanning) addSpanning(*cell);
}

// The width that it needs in addition to that of its columns is distributed in proportion to their widths.
// Its words need less of that where the columns want more than their own words do.
void HtmlColumnWidthSolver::addSpanning(const Cell& cell) {
    const std::span columns(&m_columns[cell.firstColumn], cell.endColumn - cell.firstColumn);
    const double weight = Sum(columns, &Column::wanted);
    const bool areAutomatic =
        std::ranges::all_of(columns, [](const Column& c) { return c.kind == Kind::automatic; });
    const double wanted = cell.width.kind == Kind::fixed ? cell.width.value
                          : areAutomatic                 ? cell.content.maximum
                                                         : 0;
    // Example: two automatic columns have minimums of 100 and want 300 and 100, and an automatic
    // cell needs 500 and wants 1000. The minimums lack 300: 200 come from the spare width of the
    // first column, and 100 are split 75 to 25, which gives 375 and 125. The wanted widths lack
    // 600 and become 750 and 250.
    const double lackingMinimum = std::max(cell.content.minimum - Sum(columns, &Column::minimum), 0.0);
    const double lackingWanted = std::max(wanted - weight, 0.0);
    const double spare = weight - Sum(columns, &Column::minimum), fromSpare = std::min(lackingMinimum, spare);
    for (Column& column : columns) {
        const double share = column.wanted / weight;
        column.minimum += DivOrZero(fromSpare * (column.wanted - column.minimum), spare);
        column.minimum += (lackingMinimum - fromSpare) * share;
        column.wanted = std::max(column.wanted + lackingWanted * share, column.minimum);
        if (!areAutomatic) continue;
        // The columns take over the kind of the cell. Its 50 percent become 37.5 and 12.5 for
        // shares of 0.75 and 0.25.
        column.kind = cell.width.kind;
        if (column.kind == Kind::percent) column.percent = cell.width.value * share;
    }
}

ContentWidths HtmlColumnWidthSolver::contentWidths() const {
    const int32_t minimum = ClampTwips(Sum(m_columns, &Column::minimum));
    const double wanted =
        m_tableWidth.kind == Kind::fixed ? m_tableWidth.value : Sum(m_columns, &Column::wanted);
    return {minimum, std::max(ClampTwips(wanted), minimum)};
}

ColumnShare HtmlColumnWidthSolver::shareOfRoom(std::span<const int32_t> edges) const {
    constexpr int32_t kWhole = 100, kLongestLine = 15000;  // of any screen
    ColumnShare share{.percent = kWhole, .width = edges.back()};
    for (size_t i = 0; i < m_columns.size(); ++i) {
        const int32_t width = edges[i + 1] - edges[i];
        share.columns.push_back({width, std::min(ToInt(m_columns[i].minimum), width)});
        share.least += share.columns.back().least;
    }
    const double text = Sum(m_columns, &Column::wanted);
    share.isStated = m_tableWidth.kind == Kind::fixed;
    if (m_tableWidth.kind == Kind::percent) share.percent = std::min(m_tableWidth.value, kWhole);
    // With a percentage for the table or a column, or with text wider than kLongestLine, `most`
    // keeps its default.
    if (share.isStated)
        share.most = m_tableWidth.value;
    else if (!m_tableWidth && Sum(m_columns, &Column::percent) == 0 && text <= kLongestLine)
        share.most = ClampTwips(text);
    return share;
}

double HtmlColumnWidthSolver::tableWidthWithin(int32_t available) const {
    const bool fillsRoom = m_tableWidth || Sum(m_columns, &Column::percent) > 0;
    const double wanted = fillsRoom ? m_tableWidth.of(available) : Sum(m_columns, &Column::wanted);
    return std::min<double>(wanted, available);
}

std::vector<int32_t> HtmlColumnWidthSolver::solveColumnWidths(int32_t available) const {
    // The minimums are kept even if their sum exceeds this width, so the last edge may lie beyond
    // `available`.
    const double tableWidth = tableWidthWithin(available);
    std::vector<Column> columns = m_columns;
    for (Column& column : columns)
        if (column.kind == Kind::percent)
            column.wanted = std::max(tableWidth * column.percent / 100, column.minimum);

    // From here on, `minimum` is the width that a column has so far.
    double left = std::max(tableWidth - Sum(columns, &Column::minimum), 0.0);
    const auto share = [&](Kind kind, double most, auto weight) {
        const auto weightOf = [&](const Column& column) { return column.kind == kind ? weight(column) : 0; };
        const double total = Sum(columns, weightOf), given = total > 0 ? std::min(left, most * total) : 0;
        for (Column& column : columns) column.minimum += DivOrZero(given * weightOf(column), total);
        left -= given;
    };
    // First the columns grow towards their wanted widths, kind by kind. In a table of 1000 with a
    // column of 50 percent and an automatic one that wants 300, both with a minimum of 100, 800
    // are left: 400 raise the first to 500, and 200 raise the second to 300.
    for (Kind kind : {Kind::percent, Kind::fixed, Kind::automatic})
        share(kind, 1, [](const Column& column) { return column.wanted - column.minimum; });
    // What is left once the columns have their wanted widths goes to automatic columns before
    // others. In the same example, the last 200 widen the second column to 500.
    for (Kind kind : {Kind::automatic, Kind::fixed, Kind::percent})
        share(kind, kLongestLength, [](const Column& column) { return column.wanted; });

    // Keeps the running sum within int32_t. Rounding the sum and not each width stops errors from
    // adding up: three columns of 333.33 get the edges 333, 667 and 1000. Each edge lies at least
    // 1 beyond the previous one, so no column ends up without width.
    constexpr double kFarthestEdge = 1 << 29;
    std::vector<int32_t> edges{0};
    double edge = 0;
    for (const Column& column : columns)
        edges.push_back(
            std::max(ToInt(std::min(edge += column.minimum, kFarthestEdge) + 0.5), edges.back() + 1));
    return edges;
}

}  // namespace kx::html
