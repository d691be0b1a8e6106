/*
 * Lays out a table as a group with one rectangle for each uncovered cell, followed by the visible
 * borders as lines. Cells get their fill and text first, because the height of the texts decides
 * the row heights. The grid lines in m_x and m_y are then moved to their place on the slide, and
 * every pose is taken from them. Borders are gathered by grid segment in a map, so that an edge
 * between two cells is drawn once.
 */
#include "engine/ooxml/pptx_reader/slide_table.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/ooxml/pptx_reader/slide_looks.h"
#include "engine/ooxml/pptx_reader/slide_text.h"
#include "engine/ppt/display/table_rows.h"
#include "engine/ppt/display/text_height.h"
#include "engine/xwp/table/table_style.h"

namespace kx::pptx {

namespace {

using dml::CellEdge;

// The positions of the grid lines along one side, from the table's corner.
std::vector<double> EdgesOf(const std::vector<double>& sizes) {
    // There is one edge more than there are sizes: widths of 100, 200 and 50 give 0, 100, 300 and
    // 350.
    std::vector<double> edges = {0};
    std::partial_sum(sizes.begin(), sizes.end(), std::back_inserter(edges));
    return edges;
}

// Serves for one conversion, as convert() shifts the edges and moves the cell shapes out. The
// table and context are held by reference, and m_style is null for a table without a known style.
class TableConverter {
public:
    TableConverter(const dml::TableHandler& table, SlideContext& context)
        : m_table(table),
          m_context(context),
          m_style(table.tblPr.findStyle(context.store.readTableStyles())),
          m_x(EdgesOf({table.gridWidths.begin(), table.gridWidths.end()})) {}

    void convert(ppt::SlideShape& shape) {
        collectCells();
        // This has to precede the mirroring below, since text widths are taken as right edge minus
        // left edge and would become negative.
        fitRowHeights();
        // A pose holds the centre of its box, so x = 500 with a width of 200 puts the left side at
        // 400.
        const double left = shape.pose.x - shape.pose.width / 2, top = shape.pose.y - shape.pose.height / 2;
        // Mirrors the positions but not the indices: edges 0, 100, 300 become 300, 200, 0, so that
        // column 0 lies at the right and its left edge is the larger number.
        if (m_table.tblPr.rtl) std::ranges::for_each(m_x, [width = m_x.back()](double& x) { x = width - x; });
        for (double& x : m_x) x += left;
        for (double& y : m_y) y += top;

        shape.role = ppt::SlideShape::Role::table;
        const dml::TableLook& look = m_table.tblPr.look;
        if (m_style) shape.tableStyleId = StyledRows{look.bandRow, look.firstRow, look.lastRow}.toStyleId();
        shape.pose = poseBetween({0, 0}, {m_x.size() - 1, m_y.size() - 1});
        for (Cell& cell : m_cells) {
            cell.shape.pose = poseBetween(cell.start(), cell.end());
            cell.shape.rowHeight = rowHeightOf(cell);
            shape.members.push_back(std::move(cell.shape));
            // The shape has been moved away by now; the borders need just the source and the place
            // of the cell.
            collectBorders(cell);
        }
        // Visibility is tested this late because an explicit invisible line must first win over
        // the neighbour's line in the map. If it were dropped earlier, the neighbour's border
        // would show.
        for (const auto& [ends, border] : m_borders)
            if (border.line.isVisible())
                shape.members.push_back(makeBorder(ends.first, ends.second, border.line));
    }

private:
    // The crossing of a column edge and a row edge.
    using Crossing = std::pair<size_t, size_t>;
    using Ends = std::pair<Crossing, Crossing>;

    struct Cell {
        const dml::TableCellHandler& source;
        dml::TableCellPlace place;
        ppt::SlideShape shape = {};

        Crossing start() const { return {place.columns.first, place.rows.first}; }
        Crossing end() const { return {place.columns.last + 1, place.rows.last + 1}; }
    };
    struct Border {
        bool isOwn = false;
        ShapeLineFormat line;
    };

    static dml::TableCellPlace::Span SpanOf(size_t first, int32_t count, size_t total) {
        // The span includes its last index and is cut at the table's end: 3 columns from index 2
        // in a table of 4 give 2 to 3.
        return {first, std::min(first + static_cast<size_t>(count), total) - 1, total};
    }

    void collectCells() {
        const size_t rows = m_table.rows.size(), columns = m_table.gridWidths.size();
        for (size_t row = 0; row < rows; ++row) {
            const std::vector<dml::TableCellHandler>& cells = m_table.rows[row].cells;
            // Cells beyond the last grid column are left out, as there are no edges to place them
            // on. A row may also have fewer cells than there are columns.
            for (size_t column = 0; column < std::min(cells.size(), columns); ++column) {
                const dml::TableCellHandler& source = cells[column];
                if (source.isCovered()) continue;
                Cell cell{source,
                          {m_table.tblPr.look, SpanOf(row, source.rowSpan, rows),
                           SpanOf(column, source.gridSpan, columns)}};
                // The fill comes before the text, whose colours are worked out against it.
                cell.shape.fill = fillOf(cell);
                cell.shape.text =
                    convertCellText(source, cell.shape.fill,
                                    m_style ? m_style->cellTextFormat(cell.place).get() : nullptr, m_context);
                m_cells.push_back(std::move(cell));
            }
        }
    }

    ppt::ShapeFillFormat fillOf(const dml::DmlFill* fill,
                                const dml::StyleMatrixReference* reference = nullptr) {
        return convertFill(dml::ResolveFill(fill, reference, m_context.theme()), m_context);
    }
    ppt::ShapeFillFormat fillOf(const dml::TableFill* styled) {
        return styled ? fillOf(styled->fill.get(), dml::OrNull(styled->fillRef)) : ppt::ShapeFillFormat();
    }

    // The table's background shows in cells without a fill, and through translucent ones.
    ppt::ShapeFillFormat fillOf(const Cell& cell) {
        const dml::TableCellPropertiesHandler& own = cell.source.tcPr;
        // An explicit lack of fill counts as the cell's own choice and shuts out the style's cell
        // fill, but the table's background is still used below.
        ppt::ShapeFillFormat fill = own.fill || own.noFill || !m_style
                                        ? fillOf(own.fill.get())
                                        : fillOf(m_style->cellFill(cell.place));
        const bool isTranslucent = fill.type == ShapeFill::Type::solid && fill.opacity < 255;
        if (fill.type != ShapeFill::Type::none && !isTranslucent) return fill;
        const ppt::ShapeFillFormat behind = m_table.tblPr.fill || !m_style
                                                ? fillOf(m_table.tblPr.fill.get())
                                                : fillOf(m_style->tableBackground());
        if (!isTranslucent) return behind;
        // Without a single colour behind it the fill keeps its opacity; otherwise both are mixed
        // into one opaque colour.
        if (behind.color == kNoColor) return fill;
        return {{ShapeFill::Type::solid, MixWithBackground({fill.color, fill.opacity}, behind.color)}};
    }

    void fitRowHeights() {
        std::vector<double> heights;
        for (const dml::TableRowHandler& row : m_table.rows) heights.push_back(row.height);
        std::vector<ppt::CellNeed> needs;
        for (const Cell& cell : m_cells)
            needs.push_back({cell.place.rows.first, cell.place.rows.last, 1.0 * neededHeight(cell)});
        // Merged cells state their need for their whole range of rows. The result is used like
        // m_x, as row edges that start at the table's corner.
        m_y = ppt::FitRows(heights, std::move(needs));
    }

    int32_t rowHeightOf(const Cell& cell) const {
        // Sums the heights given in the file, not the fitted ones: a cell merged over rows of 300
        // and 450 gets 750.
        double height = 0;
        for (size_t row = cell.place.rows.first; row <= cell.place.rows.last; ++row)
            height += m_table.rows[row].height;
        return ToInt(height);
    }

    int32_t neededHeight(const Cell& cell) const {
        return ppt::TextHeight(*cell.shape.text, ToInt(m_x[cell.end().first] - m_x[cell.start().first]));
    }

    // Divides an edge at each grid line, since a merged cell may have several neighbours along it.
    static std::vector<Ends> PiecesOf(const Ends& ends) {
        auto [from, to] = ends;
        const bool isDiagonal = from.first != to.first && from.second != to.second;
        // A diagonal crosses the inside of its cell, where it has no neighbours, and stays whole.
        if (isDiagonal) return {ends};
        std::vector<Ends> pieces;
        while (from != to) {
            // Goes on by one grid line at a time, so (1,0) to (3,0) gives (1,0)-(2,0) and
            // (2,0)-(3,0). Straight edges must run towards higher indices, or the end would never
            // be reached.
            const Crossing next{from.first + (from.first < to.first),
                                from.second + (from.second < to.second)};
            pieces.emplace_back(std::exchange(from, next), next);
        }
        return pieces;
    }

    // Where two cells meet, the border of the one with an explicit line is used, or else the wider one.
    void collectBorders(const Cell& cell) {
        const auto [left, top] = cell.start();
        const auto [right, bottom] = cell.end();
        // The order must be that of CellEdge, since the index is cast to it below.
        const Ends ends[dml::kCellEdgeCount] = {
            {{left, top}, {left, bottom}},   {{left, top}, {right, top}},
            {{right, top}, {right, bottom}}, {{left, bottom}, {right, bottom}},
            {{left, top}, {right, bottom}},  {{left, bottom}, {right, top}}};
        for (size_t i = 0; i < dml::kCellEdgeCount; ++i) {
            const std::optional<Border> border = borderOf(cell, static_cast<CellEdge>(i));
            if (!border) continue;
            for (const Ends& piece : PiecesOf(ends[i])) {
                // A segment seen for the first time starts with an empty border that is not its
                // own. Pairs compare isOwn first, so an explicit line of width 10 beats a style's
                // line of width 30. On a tie the cell collected later wins.
                Border& known = m_borders[piece];
                if (std::pair(border->isOwn, border->line.width) >= std::pair(known.isOwn, known.line.width))
                    known = *border;
            }
        }
    }

    std::optional<Border> borderOf(const Cell& cell, CellEdge edge) const {
        const dml::DmlLineProperties* own = cell.source.tcPr.line(edge);
        const dml::TableBorder* styled = m_style ? m_style->cellBorder(cell.place, edge) : nullptr;
        if (!own && !styled) return std::nullopt;
        dml::DmlLineProperties line = own ? *own : dml::DmlLineProperties();
        // The cell's own line takes what it lacks from the style's, and still counts as explicit.
        if (styled && styled->line) line.inheritFrom(*styled->line);
        const dml::StyleMatrixReference* reference = styled ? dml::OrNull(styled->lnRef) : nullptr;
        return Border{own != nullptr, dml::ResolveLine(&line, reference, m_context.theme()).toShapeLine()};
    }

    ShapePose poseBetween(Crossing from, Crossing to) const {
        // In a mirrored table the first edge has the larger x, hence the sorting.
        const auto [left, right] = std::minmax(m_x[from.first], m_x[to.first]);
        const auto [top, bottom] = std::minmax(m_y[from.second], m_y[to.second]);
        return ShapePose::fromDrawingMl(left, top, right - left, bottom - top);
    }

    ppt::SlideShape makeBorder(Crossing from, Crossing to, const ShapeLineFormat& line) const {
        ppt::SlideShape border;
        border.type = ppt::SlideShape::kLine;
        border.pose = poseBetween(from, to);
        // An unflipped line falls from top left to bottom right. Going from bottom left to top
        // right, x grows and y shrinks, so the product is negative and the line is flipped.
        // Mirrored columns reverse this for both diagonals, and straight borders give 0.
        border.pose.flipV = (m_x[to.first] - m_x[from.first]) * (m_y[to.second] - m_y[from.second]) < 0;
        border.line = line;
        return border;
    }

    const dml::TableHandler& m_table;
    SlideContext& m_context;
    const dml::TableStyle* m_style;
    std::vector<double> m_x;
    std::vector<double> m_y;
    std::vector<Cell> m_cells;
    // The keys are grid indices rather than positions, so both neighbours of an edge name it by
    // exactly the same key.
    std::map<Ends, Border> m_borders;
};

}  // namespace

bool convertTableFrame(const dml::TableHandler& table, SlideContext& context, ppt::SlideShape& shape) {
    // Checked before anything is changed, so a refused shape stays as it was.
    if (table.rows.empty() || table.gridWidths.empty()) return false;
    TableConverter(table, context).convert(shape);
    return true;
}

}  // namespace kx::pptx
