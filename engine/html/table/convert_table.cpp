/*
 * Converts an HTML table into a CTable in a frame of its own. The visible rows are collected first
 * and the grid gives their cells slots; TableBuilder then writes the text of each cell, while
 * column positions are still bare column numbers, and feeds what it measures to a column width
 * solver. The cells and the solver are kept in NestedTables::Table. An outermost table is placed
 * at once, which sets its widths and then goes down into the tables in its cells. A nested one is
 * instead handed through Format::tablesOfCell to the cell around it and waits there.
 */
#include "engine/html/table/convert_table.h"

#include <cmath>
#include <map>
#include <unordered_set>

#include "engine/common/task/task.h"
#include "engine/html/convert/boxes.h"
#include "engine/html/table/cell_content.h"
#include "engine/html/table/grid.h"
#include "engine/html/text/ascii.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/tableflow/table_layout.h"

namespace kx::html {

// The tables in the text of one cell, whose widths are set after that of the cell.
struct NestedTables {
    // What is needed to set the widths of a converted table later. The pointers to the table and
    // its cells do not own them: the frame that does is moved into the story as a unique_ptr, so
    // the addresses stay the same, but it must live until place has run.
    struct Table {
        struct Cell {
            CTableCell* target;
            HtmlTableGrid::HtmlTableCellLayout slots;
            // On the heap because the type contains itself, and because the format of the cell's
            // text points to it while the cell is converted.
            std::unique_ptr<NestedTables> nested;
        };

        void place(int32_t available);
        void fillHeight();

        const CWpDocument* document = nullptr;
        CTable* target = nullptr;
        int32_t height = 0;  // that the page gives it
        std::vector<Cell> cells;
        std::optional<HtmlColumnWidthSolver> solver;
    };

    // Filled by convertHtmlTable while the text of the cell is written, in the order in which the
    // inner tables end.
    std::vector<Table> tables;
    int32_t depth = 1;  // of the tables around them
};

// About the height that the text of a cell will have. It is not laid out yet.
static int32_t EstimateHeight(const CWpDocument& document, const CTableCell& cell) {
    constexpr double kLetterWidth = 0.5, kLineHeight = 1.2;  // of the font size
    const CFrame& frame = *cell.getFrame();
    // At least 1, because the width of each line is divided by it below.
    const int32_t room = std::max(cell.getWidth() - getRoomAroundText(cell), 1);
    double height = frame.m_rcTextInset.top + frame.m_rcTextInset.bottom;
    for (const CLine& line : *frame.getLineList()) {
        double width = 0, lineHeight = 0;
        for (const CTextChar& letter : line.m_Chars) {
            // An anchored object, such as a nested table, counts with its real size. The height of
            // a nested table is therefore only useful here after that table has been placed.
            const CFrame* object = letter.getAnchoredFrame(&document);
            const int32_t size = document.getCharAttr(letter).size;
            width += object ? object->getWidth() : size * kLetterWidth;
            lineHeight = std::max(lineHeight, object ? object->getHeight() : size * kLineHeight);
        }
        height += lineHeight * (1 + std::floor(width / room));
    }
    return ClampTwips(height);
}

// The rows share the height of the table that their text does not need. Those with a height of their own keep
// it if there are others.
void NestedTables::Table::fillHeight() {
    // What is known of one row, from the cells that lie in it alone.
    struct Row {
        int32_t needed = 0;
        bool isStated = false;
    };
    std::map<int32_t, Row> rows;
    for (const Cell& cell : cells) {
        // It cannot be told which of its rows a spanning cell needs the height for, so it neither
        // adds to a need nor gets a share.
        if (cell.slots.endRow - cell.slots.firstRow > 1) continue;
        Row& row = rows[cell.slots.firstRow];
        row.isStated |= cell.target->m_nMinHeight > 0;
        row.needed =
            std::max({row.needed, cell.target->m_nMinHeight, EstimateHeight(*document, *cell.target)});
    }
    double all = 0, sharing = 0;
    // If each row states a height, none would be left to take the rest, so all of them share it.
    const bool areAllStated = std::ranges::all_of(rows, [](const auto& row) { return row.second.isStated; });
    const auto shares = [&](const Row& row) { return areAllStated || !row.isStated; };
    for (const auto& [number, row] : rows) {
        all += row.needed;
        if (shares(row)) sharing += row.needed;
    }
    // The text already needs the whole height, and the rows keep the minimum heights they had.
    if (all >= height) return;
    for (const Cell& cell : cells) {
        const auto row = rows.find(cell.slots.firstRow);
        if (row == rows.end() || cell.slots.endRow - cell.slots.firstRow > 1 || !shares(row->second))
            continue;
        // The rest is divided in proportion to the need. With a height of 3000 and needs of 600
        // and 400, the remaining 2000 are split into 1200 and 800, which gives 1800 and 1200. If
        // the first row states its 600, the second takes all 2000 and gets 2400.
        const double part = row->second.needed / sharing;
        cell.target->m_nMinHeight = ClampTwips(row->second.needed + (height - all) * part);
    }
}

// Sets the final widths from the outside in: an inner table can only be solved when the cell
// around it has both its edges. The edges replace the column numbers that addCell used as
// positions.
void NestedTables::Table::place(int32_t available) {
    const std::vector<int32_t> edges = solver->solveColumnWidths(available);
    for (const Cell& cell : cells) {
        cell.target->setLeft(edges[cell.slots.firstColumn]);
        cell.target->setRight(edges[cell.slots.endColumn]);
        for (Table& inner : cell.nested->tables)
            inner.place(cell.target->getWidth() - getRoomAroundText(*cell.target));
    }
    // This follows the loop because the estimate of the text height reads the widths of the cells
    // and the heights of the inner tables, which are both set there.
    if (height > 0) fillHeight();
    target->fitFrameToCells();
    target->mirrorCells();
    target->m_Share = solver->shareOfRoom(edges);
    // The solver counts columns in the order of the page, which runs from the right in such a
    // table.
    if (target->m_bRightToLeft) std::ranges::reverse(target->m_Share.columns);
}

namespace {

// Until the layout calculates the heights, rows have this one, so that positions show which rows a cell
// spans.
constexpr int32_t kNominalRowHeight = 280;
// Limits the insets on each side of a cell and also the width of the table's outer border. It is
// one inch.
constexpr int32_t kWidestInset = 1440;
// Limits the heights that the page states for tables, rows and cells. It is ten inches.
constexpr int32_t kHighest = 14400;
// Taken from the room in which the text is converted and added again to the measured widths, so
// both places must use the same value.
constexpr int32_t kSlack = 5;  // beside the text of a cell

// A row that is kept, with its visible cells. The pointers lead into the element tree, which must
// outlive it.
struct HtmlTableRowLayout {
    const HtmlElement* element;
    std::vector<const HtmlElement*> cells;
};

// The visible rows from top to bottom: in a page, the footer may precede the body.
std::vector<HtmlTableRowLayout> CollectRows(const Node& table) {
    const auto isHidden = [&](const HtmlElement& element) {
        return table.converter.styleOf(element).isHidden();
    };
    std::vector<HtmlTableRowLayout> rows, footer;
    // Row groups do not contain their rows in the tree. The children are one flat list in which a
    // marker begins a group, so the state of the current group is carried along.
    bool isGroupHidden = false, isInFooter = false;
    for (const std::unique_ptr<HtmlElement>& child : table.element.children) {
        // Any marker ends the previous group, and only a start marker can set the flags again. In
        // the list tfoot marker, row, end marker, row, the first row goes to the footer and the
        // second does not.
        if (child->kind != HtmlElement::Kind::element) {
            const bool begins = child->kind == HtmlElement::Kind::startMarker;
            isGroupHidden = begins && isHidden(*child);
            isInFooter = begins && child->tag == Tag::tfoot;
        }
        if (!child->is(Tag::tr) || isGroupHidden || isHidden(*child)) continue;
        HtmlTableRowLayout row{child.get(), {}};
        for (const std::unique_ptr<HtmlElement>& cell : child->children) {
            // Word processors add empty cells without extent to keep columns and rows aligned.
            const bool onlyAligns = cell->children.empty() &&
                                    (child->attributes["height"] == "0" ||
                                     cell->attributes["height"] == "0" || cell->attributes["width"] == "0");
            if (cell->isCell() && !onlyAligns && !isHidden(*cell)) row.cells.push_back(cell.get());
        }
        // Rows without a remaining cell are dropped, as the grid accepts no empty row. Row numbers
        // in the grid, and the rows that ROWSPAN counts, are thus those of this list and not of
        // the TR elements.
        if (!row.cells.empty()) (isInFooter ? footer : rows).push_back(std::move(row));
    }
    std::ranges::move(footer, std::back_inserter(rows));
    return rows;
}

// Passes the spans on in the order of the cells, so that the source of a slot is an index into the
// cells of its row. Missing or unreadable counts become 1 here, while zero and huge ones are
// limited by the grid.
HtmlTableGrid BuildGrid(const std::vector<HtmlTableRowLayout>& rows) {
    std::vector<std::vector<CellSpan>> spans;
    for (const HtmlTableRowLayout& row : rows) {
        std::vector<CellSpan>& cells = spans.emplace_back();
        for (const HtmlElement* cell : row.cells) {
            cells.push_back({ParseCount(cell->attributes["colspan"]).value_or(1),
                             ParseCount(cell->attributes["rowspan"]).value_or(1)});
        }
    }
    return HtmlTableGrid::build(spans);
}

// The widths given by the COL elements, or by a COLGROUP without these. Empty unless there is one for each
// column.
std::vector<Extent> ColumnElementWidths(const Node& table, size_t count) {
    // The count is that of the columns in the page, before the grid merges those that no cell edge
    // separates.
    std::vector<Extent> widths;
    const auto& children = table.element.children;
    for (size_t i = 0; i < children.size(); ++i) {
        const HtmlElement& column = *children[i];
        // COL elements follow their COLGROUP as siblings. If one comes next, the group is skipped,
        // or its columns would be counted twice.
        const bool hasColumns =
            column.is(Tag::colgroup) && i + 1 < children.size() && children[i + 1]->is(Tag::col);
        if (!(column.is(Tag::col) || column.is(Tag::colgroup)) || hasColumns) continue;
        const CssComputedValues::Length styled = table.converter.styleOf(column).width;
        const Extent width =
            styled ? styled->toExtent(table.format.fontSize()) : parseHtmlLength(column.attributes["width"]);
        const int32_t span = ParseCount(column.attributes["span"]).value_or(1);
        // Growth stops at one more than the count, which is enough to see that there are too many.
        // With 4 columns, 3 widths so far and a span of 1000, the size becomes 5 and the result is
        // empty, without 1000 entries being made.
        if (span > 0) widths.resize(std::min(widths.size() + span, count + 1), width);
    }
    return widths.size() == count ? widths : std::vector<Extent>();
}

// Those of an empty row with a cell for each column, by which word processors give them where cells span
// several. Empty without such a row.
std::vector<Extent> ColumnRowWidths(const Node& table, size_t count) {
    // CollectRows leaves out the empty cells of such a row, so it is looked for among the elements
    // and not in the collected rows.
    for (const std::unique_ptr<HtmlElement>& row : table.element.children) {
        if (!row->is(Tag::tr) || row->attributes["height"] != "0") continue;
        std::vector<Extent> widths;
        for (const std::unique_ptr<HtmlElement>& cell : row->children)
            if (cell->isCell()) widths.push_back(parseHtmlLength(cell->attributes["width"]));
        // Cells are counted without regard to their COLSPAN. A row with another number of cells is
        // passed over, and a later one may still fit.
        if (widths.size() == count) return widths;
    }
    return {};
}

// CSS goes before the BGCOLOR attribute, and both before the colour handed in. The calls are
// chained so that a cell falls back to its row and the row to the table.
std::optional<uint32_t> BackgroundOf(const Node& node, std::optional<uint32_t> around) {
    const std::optional<uint32_t> stated = parseHtmlColor(node.attributes()["bgcolor"]);
    return node.css.background ? node.css.background : stated ? stated : around;
}

// A row or a cell, within the node around it.
struct Part {
    // The node refers to the format beside it, so a Part must not be copied or moved, and is
    // created with make_unique. The styles that are resolved in the body therefore also show
    // through the node.
    Part(const Node& around, const HtmlElement& element)
        : css(around.converter.styleOf(element)),
          format(around.format),
          node{around.converter, around.story, element, css, format} {
        resolveElementStyles(element, css, around.converter.importer().fonts, format);
    }

    CssComputedValues css;
    Format format;
    Node node;
};

// Builds one table and is used once, as build moves the result out. It holds references to the
// table's node and the rows, which must outlive it. Shared borders depend on the cells being added
// in reading order.
class TableBuilder {
public:
    TableBuilder(const Node& table, const std::vector<HtmlTableRowLayout>& rows, CTable& target)
        : m_table(table),
          m_rows(rows),
          m_grid(BuildGrid(rows)),
          m_columnWidths(ColumnElementWidths(table, m_grid.statedColumns.back())),
          m_built{.document = &table.document(), .target = &target} {}

    NestedTables::Table build() {
        std::unique_ptr<Part> row;
        for (const HtmlTableGrid::HtmlTableCellLayout& slots : m_grid.cells) {
            // Each row of the page has a cell of its own, so at least one slot begins in every
            // row, and the row numbers rise without a gap. The styles of the row stay in use until
            // the next row begins.
            if (slots.firstRow == m_built.target->getRowCount()) {
                m_built.target->append(std::make_unique<CTableRow>());
                row = std::make_unique<Part>(m_table, *m_rows[slots.firstRow].element);
            }
            addCell(slots, row->node);
        }
        // The cells have their final borders only now.
        for (const auto& [cell, demand] : m_measured) {
            // Only the content widths grow by the room around the text. The width that the page
            // states is passed on unchanged.
            m_demands.push_back(demand);
            for (int32_t* width : {&m_demands.back().content.minimum, &m_demands.back().content.maximum})
                *width += getRoomAroundText(*cell) + kSlack;
        }
        // The widths of such a row become demands without content, one for each column of the
        // grid, beside those of the real cells.
        const std::vector<Extent> columns = ColumnRowWidths(m_table, m_grid.statedColumns.back());
        for (int32_t column = 0; column < m_grid.columnCount(); ++column)
            if (const Extent width = widthAcross(columns, column, column + 1))
                m_demands.push_back({column, column + 1, width, {}});
        // Only an absolute height is used. A percentage leaves the height at 0, and the rows are
        // then not stretched.
        if (const Extent height = m_table.height(); height.kind == Extent::Kind::fixed)
            m_built.height = std::min(height.value, kHighest);
        // The solver keeps columns of its own and not the span, so the demands may go away with
        // the builder.
        m_built.solver.emplace(m_grid.columnCount(), m_demands, m_table.width());
        return std::move(m_built);
    }

private:
    void addCell(const HtmlTableGrid::HtmlTableCellLayout& slots, const Node& row) {
        YieldToNextTask();
        // Horizontal positions are column numbers until the table is placed. Vertically, a cell in
        // rows 1 and 2 reaches from 280 to 840. Comparing such edges for equality is how
        // resolveSharedBorders finds neighbours.
        const VxRect place(slots.firstColumn, slots.firstRow * kNominalRowHeight, slots.endColumn,
                           slots.endRow * kNominalRowHeight);
        CTableCell& target = *m_built.target->getLastRow()->appendCell(
            std::make_unique<CTableCell>(createCellFrame(m_table.document(), nullptr, place)));
        auto nested = std::make_unique<NestedTables>();
        // The cells of an outermost table keep a depth of 1, and each table further in adds 1.
        // This is what convertHtmlTable checks against its limit.
        if (const NestedTables* around = m_table.format.tablesOfCell) nested->depth = around->depth + 1;

        const std::optional<uint32_t> background = BackgroundOf(row, BackgroundOf(m_table, {}));
        const CBorderLine none = CssBorder().toLine();
        target.m_Borders = {none, none, none, none};
        target.m_bFiller = slots.source == HtmlTableGrid::HtmlTableCellLayout::kFiller;
        // A filler has no element, so it gets an empty text and the background of its row or
        // table, and no borders of its own.
        if (target.m_bFiller) {
            initFrameText(m_table.document(), *target.getFrame());
            setCellShading(*target.getFrame(), background.value_or(kNoColor));
        } else {
            const auto cell = std::make_unique<Part>(row, *m_rows[slots.firstRow].cells[slots.source]);
            setCellShading(*target.getFrame(), BackgroundOf(cell->node, background).value_or(kNoColor));
            // The order matters: the insets include half the width of the final line, the text
            // needs the insets to know its room, and the font size of an empty cell must be
            // reduced before its paragraph is written.
            applyCellBorders(cell->node, slots, target);
            resolveSharedBorders(slots, target);
            applyCellInsets(cell->node, slots, target);
            applyRowHeights(cell->node, row, target);
            writeContent(cell->node, slots, *target.getFrame(), *nested);
        }
        m_built.cells.push_back({&target, slots, std::move(nested)});
    }

    // From its own CSS, or else the table's CSS on an outer edge, or else the table's attributes.
    void applyCellBorders(const Node& cell, const HtmlTableGrid::HtmlTableCellLayout& slots,
                          CTableCell& target) {
        const std::array<bool, 4> isOuter = edgesOf(slots);
        CCellBorders& borders = target.m_Borders;
        // In the order of the values of Side, as in edgesOf, because both are indexed by it.
        CBorderLine* const lines[] = {&borders.top, &borders.right, &borders.bottom, &borders.left};
        for (Side side : kSides) {
            // The sources are merged from the weakest to the strongest, each replacing only what
            // it states.
            CssBorder border = makeTableBorderRecord(side, isOuter[side]);
            border.merge({.color = parseHtmlColor(cell.attributes()["bordercolor"])});
            if (isOuter[side]) border.merge(m_table.css.borders.sides[side]);
            border.merge(cell.css.borders.sides[side]);
            const bool isStyled = cell.css.borders.sides[side].style.has_value();
            *lines[side] = border.toLine(isStyled ? cell.format.look.textColor : 0);
            // Remembered by the address of the line inside its cell, so that a shared side can
            // tell a styled line from a plain one.
            if (isStyled || (isOuter[side] && m_table.css.borders.sides[side].style))
                m_ownBorders.insert(lines[side]);
        }
    }

    CssBorder makeTableBorderRecord(Side side, bool isOuter) const {
        const Attributes& table = m_table.attributes();
        // BORDER without a readable number means 1, while 0 or no attribute at all means no lines.
        const int32_t pixels = table.has("border") ? ParseCount(table["border"]).value_or(1) : 0;
        if (pixels == 0) return {};
        // The right and bottom edges of the table take the dark colour and the other two the light
        // one, which makes it look raised.
        const bool isDark = isOuter && (side == kRight || side == kBottom);
        // Only the outer edge gets the stated thickness: with BORDER=3 it is three pixels wide,
        // and the lines between the cells are one. The light colour is used inside only if
        // BORDERCOLOR gives none.
        CssBorder border{BorderStyle::solid,
                         isOuter ? std::min(pixelsToTwips(pixels), kWidestInset) : kTwipsPerPixel,
                         parseHtmlColor(table["bordercolor"])};
        if (isOuter || !border.color)
            border.merge({.color = parseHtmlColor(table[isDark ? "bordercolordark" : "bordercolorlight"])});
        return border;
    }

    // If two cells share a whole side, the border of the earlier one is used, if it has one there. The plain
    // lines of the table give way to what a cell says.
    void resolveSharedBorders(const HtmlTableGrid::HtmlTableCellLayout& slots, CTableCell& cell) {
        // Afterwards both cells hold the same line. A plain line of one pixel on the earlier cell
        // gives way to a styled one of three on the later cell, but stays if the styled one has no
        // width. The earlier line then counts as styled too.
        const auto share = [&](CBorderLine& earlier, CBorderLine& later) {
            const bool isPlain = !m_ownBorders.contains(&earlier) && m_ownBorders.contains(&later);
            if (earlier.width > 0 && !(isPlain && later.width > 0))
                later = earlier;
            else
                earlier = later;
            if (isPlain) m_ownBorders.insert(&earlier);
        };
        CTableCell* before = cell.getPrevInList();
        // Both begin in the same row, so equal lower edges mean that they share the whole side.
        if (before && before->getRight() == cell.getLeft() && before->getBottom() == cell.getBottom()) {
            // Cells are only mirrored when the table is placed. Until then the earlier cell has
            // the lower position even where it will stand on the right.
            if (m_built.target->m_bRightToLeft)
                share(before->m_Borders.left, cell.m_Borders.right);
            else
                share(before->m_Borders.right, cell.m_Borders.left);
        }
        // The cell becomes the lowest of its first column in any case. Since the map is keyed by
        // that column, the left edges are equal and only the right ones are compared.
        CTableCell* above = std::exchange(m_lowest[slots.firstColumn], &cell);
        if (above && above->getBottom() == cell.getTop() && above->getRight() == cell.getRight())
            share(above->m_Borders.bottom, cell.m_Borders.top);
    }

    // By side, whether the cell is at the edge of the table.
    std::array<bool, 4> edgesOf(const HtmlTableGrid::HtmlTableCellLayout& slots) const {
        std::array<bool, 4> edges{slots.firstRow == 0, slots.endColumn == m_grid.columnCount(),
                                  slots.endRow == std::ssize(m_rows), slots.firstColumn == 0};
        if (m_built.target->m_bRightToLeft) std::swap(edges[kLeft], edges[kRight]);
        return edges;
    }

    void applyCellInsets(const Node& cell, const HtmlTableGrid::HtmlTableCellLayout& slots,
                         CTableCell& target) const {
        // The padding of the table is added to the insets of its outermost cells, on the sides
        // that lie on its edge.
        const std::array<bool, 4> isOuter = edgesOf(slots);
        const auto paddingOfTable = [&](Side side) {
            const CssComputedValues::Length& own = m_table.css.padding[side];
            return isOuter[side] && own ? own->cssLengthToTwips(m_table.format.fontSize(), 0) : 0;
        };
        // In pixels, for tables without a readable CELLSPACING or CELLPADDING.
        constexpr int32_t kUsualSpacing = 2, kUsualPadding = 3;
        const auto stated = [&](std::string_view name, int32_t usual) {
            return pixelsToTwips(ParseCount(m_table.attributes()[name]).value_or(usual));
        };
        const auto inset = [&](Side side, const CBorderLine& line) {
            const CssComputedValues::Length& own = cell.css.padding[side];
            const int32_t padding =
                own ? own->cssLengthToTwips(cell.format.fontSize(), 0) : stated("cellpadding", kUsualPadding);
            // Each of two neighbours takes half of the gap and of the line between them. With a
            // spacing of 30 twips and a line of 15, this is 22 on each side.
            const int32_t spacing = (stated("cellspacing", kUsualSpacing) + line.width) / 2;
            return std::clamp(padding + spacing + paddingOfTable(side), 0, kWidestInset);
        };
        const CCellBorders& lines = target.m_Borders;
        target.getFrame()->m_rcTextInset = {inset(kLeft, lines.left), inset(kTop, lines.top),
                                            inset(kRight, lines.right), inset(kBottom, lines.bottom)};
    }

    static void applyRowHeights(const Node& cell, const Node& row, CTableCell& target) {
        constexpr Keyword<TextAnchor> kAnchors[] = {{"top", TextAnchor::top}, {"bottom", TextAnchor::bottom}};
        // A VALIGN on the cell hides that of its row even if its value is unknown, and the text is
        // then in the middle.
        const Attributes& aligning = cell.attributes().has("valign") ? cell.attributes() : row.attributes();
        const std::optional<int32_t> styled = cell.css.textAnchor ? cell.css.textAnchor : row.css.textAnchor;
        // The number from the CSS is limited to 0 to 2, so that the cast gives a valid anchor.
        target.getFrame()->m_nTextAnchor =
            styled ? static_cast<TextAnchor>(std::clamp(*styled, 0, 2))
                   : FindKeyword(kAnchors, aligning["valign"]).value_or(TextAnchor::middle);
        // The height of the row counts for each of its cells, and the larger one is used.
        // Percentages are taken of 0 here and add nothing. In an empty cell with a height of 100,
        // a larger font is reduced to 90.
        target.m_nMinHeight = std::min(std::max(cell.height().of(0), row.height().of(0)), kHighest);
        // An empty cell is used as a spacer, and its paragraph must not increase its height.
        if (cell.element.children.empty())
            cell.format.setFontSize(std::clamp(target.m_nMinHeight - 10, 10, cell.format.fontSize()));
    }

    void writeContent(const Node& cell, const HtmlTableGrid::HtmlTableCellLayout& slots, CFrame& frame,
                      NestedTables& nested) {
        const int32_t insets = getRoomAroundText(*frame.m_pCell) + kSlack;
        // The cell's own width goes before that of the columns it covers.
        const Extent width =
            cell.width() ? cell.width() : widthAcross(m_columnWidths, slots.firstColumn, slots.endColumn);
        // Only a preliminary room, since the columns are not solved yet. In a table of 50% within
        // 9000 twips it is 4500, and a cell of 20% converts its text for 900 less the insets.
        const int32_t room = m_table.width().of(m_table.format.width);
        cell.format.enterFrame(
            std::min(width.kind == Extent::Kind::percent ? width.of(room) : room, m_table.format.width) -
            insets);
        // Alone in a table that states its width, it grows to that.
        const bool fillsTable =
            m_table.width() && slots.endColumn - slots.firstColumn == m_grid.columnCount();
        if (width.kind == Extent::Kind::fixed && !fillsTable)
            cell.format.boxWidth = std::min(cell.format.boxWidth, width.value);
        // Must be set before the text is written, because a table in it registers itself here and
        // leaves its width open.
        cell.format.tablesOfCell = &nested;
        frame.setLineList(cell.converter.writeFrameText(cell.element, cell.format, Story::Gaps::between));

        // The frames of the inner tables have no final width yet, so their solvers are asked for
        // the widths instead, and the measuring finds them by the id of the frame.
        std::unordered_map<int32_t, ContentWidths> tables;
        for (const NestedTables::Table& inner : nested.tables)
            tables[inner.target->getFrame().getId()] = inner.solver->contentWidths();
        ContentWidths content = measureCellContent(cell.document(), *frame.getLineList(), tables);
        // Browsers keep a fixed width from shrinking then, and break the lines.
        if (cell.attributes().has("nowrap"))
            content.minimum = width.kind == Extent::Kind::fixed
                                  ? std::max(content.minimum, width.value - insets)
                                  : content.maximum;
        m_measured.push_back({frame.m_pCell, {slots.firstColumn, slots.endColumn, width, content}});
    }

    // From one column of the grid to another. Nothing if those in the page have different kinds of width.
    Extent widthAcross(const std::vector<Extent>& widths, int32_t firstColumn, int32_t endColumn) const {
        // The list is either empty or has an entry for each column of the page, so the indexes
        // taken from the grid are in range.
        if (widths.empty()) return {};
        const int32_t first = m_grid.statedColumns[firstColumn];
        Extent sum{widths[first].kind};
        // A column of the grid may stand for several of the page. If it covers the first two, with
        // 600 and 900, its width is 1500.
        for (int32_t column = first; column < m_grid.statedColumns[endColumn]; ++column) {
            if (widths[column].kind != sum.kind) return {};
            sum.value = ClampTwips(sum.value + widths[column].value);
        }
        return sum;
    }

    const Node& m_table;
    const std::vector<HtmlTableRowLayout>& m_rows;
    // Declared before the column widths, whose initializer already reads it.
    HtmlTableGrid m_grid;
    std::vector<Extent> m_columnWidths;
    std::map<int32_t, CTableCell*> m_lowest;              // the lowest cells so far, by their first column
    std::unordered_set<const CBorderLine*> m_ownBorders;  // stated by the page's CSS
    std::vector<std::pair<const CTableCell*, HtmlColumnWidthSolver::Cell>> m_measured;  // without their room
    std::vector<HtmlColumnWidthSolver::Cell> m_demands;
    NestedTables::Table m_built;
};

// Automatic margins share the remaining width beside the table. Others have no room in a cell, whose width is
// not known yet.
void PlaceByMargins(const CssComputedValues& css, Format& format) {
    const auto isAutomatic = [&](Side side) {
        return css.margin[side] && css.margin[side]->kind == CssLength::Kind::automatic;
    };
    // An automatic margin pushes the table to the other side, and two of them centre it.
    if (isAutomatic(kLeft))
        format.paragraph.align = isAutomatic(kRight) ? ParaAlign::center : ParaAlign::right;
    else if (isAutomatic(kRight))
        format.paragraph.align = ParaAlign::left;
    // A fixed left margin becomes an indent, but only outside of cells.
    if (css.margin[kLeft] && !isAutomatic(kLeft) && !format.tablesOfCell)
        format.indent(css.margin[kLeft]->cssLengthToTwips(format.fontSize(), format.width));
}

// In the middle, or on the side of a table that leaves much room beside it.
void WriteCaptions(const Node& table, bool isNarrow, bool areBelow) {
    // Called once before and once after the table, so that each caption is written exactly once.
    // Any ALIGN other than bottom puts it above.
    Format format = table.format;
    format.align = isNarrow ? std::optional(format.paragraph.align) : std::nullopt;
    for (const auto& child : table.element.children)
        if (child->is(Tag::caption) && EqualsNoCase(child->attributes["align"], "bottom") == areBelow)
            table.converter.writeHtmlElement(*child, table.story, format);
}

}  // namespace

void convertHtmlTable(const Node& table) {
    if (const HtmlElement* cell = CellOfBoxInLine(table.element, table.css))
        return ConvertBoxInLine(table, *cell);
    // Tables that are nested more deeply only keep their text, as paragraphs.
    constexpr int32_t kDeepestTable = 12;
    // Null for a table that is not in a cell of another one.
    NestedTables* const around = table.format.tablesOfCell;
    // With twelve tables around it, this would be the thirteenth level.
    if (around && around->depth == kDeepestTable)
        return table.converter.writeChildren(table.element, table.story, table.format);
    const std::vector<HtmlTableRowLayout> rows = CollectRows(table);
    // Without cells there is no table to add, but its captions are kept, those for above first.
    if (rows.empty()) {
        for (const bool areBelow : {false, true}) WriteCaptions(table, false, areBelow);
        return;
    }

    // What aligns the table does not align its text.
    std::optional<ParaAlign> side = parseAlignKeyword(table.attributes()["align"]);
    // A CSS float replaces the ALIGN attribute, and margins are only looked at if neither names a
    // side.
    if (table.css.floatSide == ParaAlign::left || table.css.floatSide == ParaAlign::right)
        side = table.css.floatSide;
    if (side) table.format.paragraph.align = *side;
    table.format.align = table.css.textAlign;
    if (!side) PlaceByMargins(table.css, table.format);

    std::unique_ptr<CFrame> frame = createTableFrame(table.document(), nullptr);
    frame->m_nInlineMode = CFrame::kInline;
    // Set before the cells are built, as the outer edges and the shared borders depend on it.
    frame->getTable()->m_bRightToLeft = table.format.paragraph.rightToLeft;
    NestedTables::Table built = TableBuilder(table, rows, *frame->getTable()).build();
    bool isNarrow = true;  // leaves room for text beside it
    if (around) {
        // The table around it will place it. Until then its width is unknown, so it counts as
        // narrow, and its captions are aligned like the table.
        around->tables.push_back(std::move(built));
    } else {
        built.place(table.format.width);
        // The frame has its width only after the placing. Within 9000 twips, a table of up to 6000
        // is narrow.
        isNarrow = frame->getWidth() <= table.format.width * 2 / 3;
        if (isNarrow) FloatAside(*frame, side, table.css);
        if (!frame->isInline()) KeepTextAway(*frame, table.css, table.format);
    }
    WriteCaptions(table, isNarrow, false);
    table.story.addTable(std::move(frame), table.pen());
    WriteCaptions(table, isNarrow, true);
}

}  // namespace kx::html
