/*
 * Turns the rows and cells read from a file into a table of the model, and makes the line that
 * anchors it. TableBuilder adds the rows from top to bottom, merging continued cells into those
 * above, and notes which cells are adjacent. Only then does it settle the borders, because both
 * cells at an edge have a say. buildTable afterwards decides whether the table is positioned or
 * stands in the text. The cells' bodies are moved out of the source, so a source can be built only
 * once, and it must outlive the builder, which points into it.
 */
#include "engine/office/word/table_build.h"

#include <algorithm>
#include <deque>
#include <map>

#include "engine/office/common/line_heights.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/office/word/paragraph_end.h"
#include "engine/office/word/paragraph_text.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/line_spacing.h"
#include "engine/xwp/text/style_list.h"

namespace kx::word {

namespace {

using StatedBorder = std::optional<Border>;

// Until the layout calculates the heights, rows have this one, so that positions show which rows a cell
// spans.
constexpr int32_t kNominalRowHeight = 240;

// A cell of the model with the rows that it covers.
struct PlacedCell {
    const RowSource* row;
    const CellSource* source;
    const CellSource* lastSource;  // the lowest cell merged into it
    size_t firstRow;
    // One past the last row: a cell in the second and third rows has firstRow 1 and endRow 3.
    size_t endRow;
    CTableCell* cell;
    const PlacedCell* above = nullptr;  // the adjacent cells with which it shares a whole side
    const PlacedCell* below = nullptr;
    const PlacedCell* before = nullptr;
    const PlacedCell* behind = nullptr;

    bool isFiller() const { return cell->m_bFiller; }
};

// The border between two cells: a cell's own border has priority over the table's, and a line over none. A
// cell without one does not take away that of its neighbour, even if this is only the table's.
CBorderLine SharedBorder(const StatedBorder& own, const StatedBorder* neighbours,
                         const StatedBorder& tables) {
    const StatedBorder& other = neighbours ? *neighbours : StatedBorder();
    // The order is: not stated, stated as none, then lines by width. A line of 12 beats one of 4;
    // at equal weight the cell's own wins.
    auto weight = [](const StatedBorder& border) {
        return !border ? -2 : border->isVisible ? border->width : -1;
    };
    const StatedBorder& stated = weight(other) > weight(own) ? other : own;
    // A stated "none" counts only if the neighbour agrees or there is no neighbour. If the
    // neighbour states nothing, the table's border is used.
    const bool isTaken = stated && (stated->isVisible || !neighbours || (own && other));
    return ConvertBorder((isTaken ? stated : tables).value_or(Border()));
}

class TableBuilder {
public:
    TableBuilder(CWpDocument& document, TableSource& source, CTable& table, int32_t pageHeight)
        : m_document(document), m_source(source), m_table(table), m_pageHeight(pageHeight) {}

    // Returns the table's estimated height.
    int64_t build() {
        int64_t height = 0;
        for (RowSource& row : m_source.rows) height += addRow(row);
        // Needs all rows: the cell below is known only once its row has been added.
        for (const PlacedCell& placed : m_cells) resolveCellBorders(placed);
        m_table.fitFrameToCells();
        return height;
    }

private:
    int64_t addRow(RowSource& row) {
        // A row whose cells all continue cells above gets no row in the model, since no cell would
        // begin there. Its height still goes to the merged cells.
        const bool addsCells = !std::ranges::all_of(row.cells, [&](auto& cell) { return findMerged(cell); });
        if (addsCells) m_table.append(std::make_unique<CTableRow>());
        const auto endRow = static_cast<size_t>(m_table.getRowCount());

        // Collected apart from m_reaching, which must describe the row above until the last cell
        // of this one has been looked up.
        std::map<int32_t, PlacedCell*> reaching;
        PlacedCell* before = nullptr;
        int64_t height = minimumHeight(row);
        for (CellSource& source : row.cells) {
            PlacedCell* placed = findMerged(source);
            if (placed) {
                merge(*placed, row, source, endRow);
            } else {
                placed = &addCell(row, source, endRow);
                // Only cells that begin in the same row become neighbours. Beside a merged cell
                // from further up, the border comes from the cell itself or the table.
                if (before && before->firstRow == placed->firstRow) {
                    before->behind = placed;
                    placed->before = before;
                }
            }
            reaching[source.left] = before = placed;
            // An exact height holds even if the text needs more; otherwise the tallest cell
            // determines the row.
            if (!row.hasExactHeight) height = std::max(height, source.estimatedHeight);
        }
        if (addsCells) formatFillers(*m_table.getLastRow());
        m_reaching = std::move(reaching);
        return height;
    }

    // Their text looks like the one beside them. Files that have them as cells get rows of the same height.
    static void formatFillers(const CTableRow& row) {
        const CLine* model = nullptr;
        for (const CTableCell& cell : row)
            if (!model && !cell.m_bFiller) model = cell.getFrame()->getFirstLine();
        // A row with only fillers has no model and keeps its look.
        if (!model || model->m_Chars.isEmpty()) return;
        const CTextChar* letter = model->getFirstTextChar();
        // The first letter gives the look; a line without letters gives that of its last
        // character, the paragraph mark.
        const int32_t look = (letter ? letter : model->m_Chars.getLast())->attrIndex;
        for (const CTableCell& cell : row) {
            if (!cell.m_bFiller) continue;
            CLine& line = *cell.getFrame()->getFirstLine();
            line.m_nParaAttr = model->m_nParaAttr;
            line.m_nStyleId = model->m_nStyleId;
            line.m_Chars.getLast()->attrIndex = look;
        }
    }

    // No row demands more than the height of a page's text area.
    int32_t minimumHeight(const RowSource& row) const { return std::min(row.height, m_pageHeight); }

    // The cell above with the same columns.
    PlacedCell* findAbove(const CellSource& source) const {
        const auto found = m_reaching.find(source.left);
        // Both edges must match. For merged cells the columns of the topmost cell count, since its
        // source stays in place.
        return found != m_reaching.end() && found->second->source->right == source.right ? found->second
                                                                                         : nullptr;
    }

    PlacedCell* findMerged(const CellSource& source) const {
        PlacedCell* above = source.vMerge == VerticalMerge::continuation ? findAbove(source) : nullptr;
        // A continuation with no merged cell above it becomes a cell of its own, and later
        // continuations can then join it.
        return above && above->source->vMerge != VerticalMerge::none ? above : nullptr;
    }

    void merge(PlacedCell& placed, const RowSource& row, CellSource& source, size_t endRow) {
        placed.lastSource = &source;
        placed.endRow = endRow;
        placed.cell->setBottom(rowEdge(endRow));
        // The heights of the rows add up: one of 500 and one of 300 make 800. The result is exact
        // only if each row is.
        placed.cell->m_nMinHeight = WrapAdd(placed.cell->m_nMinHeight, minimumHeight(row));
        placed.cell->m_bExactHeight &= row.hasExactHeight;
        // A continuation without content is skipped, as its lines would appear as blank ones at
        // the end of the merged cell.
        if (source.hasContent) placed.cell->getFrame()->getLineList()->appendAll(*source.body);
    }

    PlacedCell& addCell(const RowSource& row, CellSource& source, size_t endRow) {
        // The second row reaches from 240 to 480, whatever its real height.
        const VxRect rect(source.left, rowEdge(endRow - 1), source.right, rowEdge(endRow));
        CTableCell& cell = *m_table.getLastRow()->appendCell(
            std::make_unique<CTableCell>(createCellFrame(m_document, nullptr, rect)));
        cell.m_nMinHeight = minimumHeight(row);
        cell.m_bExactHeight = row.hasExactHeight;
        cell.m_bKeepWhole = row.cantSplit;
        cell.m_bHidesMark = source.hidesMark;
        // A cell without a body is a gap. This must be read before the body is moved away below.
        cell.m_bFiller = !source.body;
        if (source.body) cell.getFrame()->setLineList(std::move(source.body));
        initFrameText(m_document, *cell.getFrame());
        formatCell(source, *cell.getFrame());

        PlacedCell& placed =
            m_cells.emplace_back(PlacedCell{&row, &source, &source, endRow - 1, endRow, &cell});
        // Linked only if the columns are equal; otherwise each of the two cells settles its
        // horizontal border without the other.
        if (PlacedCell* above = findAbove(source)) {
            above->below = &placed;
            placed.above = above;
        }
        return placed;
    }

    static int32_t rowEdge(size_t row) { return ToInt(static_cast<double>(row) * kNominalRowHeight); }

    static void formatCell(const CellSource& source, CFrame& frame) {
        frame.m_rcTextInset = source.margins;
        frame.m_nTextAnchor = source.vAlign;
        frame.m_nTextDirection = static_cast<uint8_t>(source.direction);
        // Relies on the order of the enumeration: the values after lrTbV are the vertical ones.
        frame.m_bVerticalText = source.direction > TextDirection::lrTbV;
        if (source.shading) source.shading->applyShading(frame);
    }

    // Null beside a gap in the table, which has no borders.
    static const StatedBorder* findBorder(const PlacedCell* cell, StatedBorder Borders::*side) {
        if (!cell || cell->isFiller()) return nullptr;
        // The bottom edge of a merged cell belongs to the lowest cell merged into it, the other
        // sides to the topmost.
        const CellSource& source = side == &Borders::bottom ? *cell->lastSource : *cell->source;
        return &(source.borders.*side);
    }

    void resolveCellBorders(const PlacedCell& placed) {
        const CBorderLine none = ConvertBorder({});
        // Fillers keep these empty borders.
        CCellBorders& borders = placed.cell->m_Borders = {none, none, none, none};
        if (placed.isFiller()) return;

        const Borders& table = placed.row->borders;
        const Borders& own = placed.source->borders;
        // A cell beside a gap counts as being at the table's edge, so it gets the outer border
        // there and not the inner one.
        const bool isFirst =
            placed.source == &placed.row->cells.front() || (placed.before && placed.before->isFiller());
        const bool isLast =
            placed.source == &placed.row->cells.back() || (placed.behind && placed.behind->isFiller());
        const bool isLowest = placed.endRow == static_cast<size_t>(m_table.getRowCount());
        borders.left = SharedBorder(own.left, findBorder(placed.before, &Borders::right),
                                    isFirst ? table.left : table.insideV);
        borders.right = SharedBorder(own.right, findBorder(placed.behind, &Borders::left),
                                     isLast ? table.right : table.insideV);
        borders.top = SharedBorder(own.top, findBorder(placed.above, &Borders::bottom),
                                   placed.firstRow == 0 ? table.top : table.insideH);
        borders.bottom =
            SharedBorder(placed.lastSource->borders.bottom, findBorder(placed.below, &Borders::top),
                         isLowest ? table.bottom : table.insideH);
        // Up to here left and right are those of the source's columns. buildTable mirrors the
        // cells afterwards, so the sides change places.
        if (m_table.m_bRightToLeft) std::swap(borders.left, borders.right);
        if (own.tr2bl && own.tr2bl->isVisible) placed.cell->m_Diagonals.up = ConvertBorder(*own.tr2bl);
        if (own.tl2br && own.tl2br->isVisible) placed.cell->m_Diagonals.down = ConvertBorder(*own.tl2br);
    }

    CWpDocument& m_document;
    TableSource& m_source;
    CTable& m_table;
    int32_t m_pageHeight;
    // A deque, because the cells point to each other and m_reaching points to them: adding at the
    // end of a deque leaves references to its elements valid.
    std::deque<PlacedCell> m_cells;
    std::map<int32_t, PlacedCell*>
        m_reaching;  // the cells that reach the end of the last row, by their left edges
};

}  // namespace

BuiltTable buildTable(CWpDocument& document, const Room& room, TableSource& table) {
    // The frame stays null, which tells appendTable that there is nothing to add.
    if (table.rows.empty()) return {};
    const VxRect area = TextAreaOf(room.page);
    BuiltTable built{createTableFrame(document, nullptr)};
    CTable& target = *built.frame->getTable();
    // Must be set before build, which reads it when it settles the borders.
    target.m_bRightToLeft = table.rightToLeft;
    built.estimatedHeight = TableBuilder(document, table, target, area.bottom - area.top).build();
    target.m_nStyleId = table.styleId;
    // Header rows are used only if another row follows them. The count is that of the model, which
    // can have fewer rows than the file: with three rows, three header rows are ignored.
    if (table.headerRows < target.getRowCount()) target.m_nHeaderRows = table.headerRows;
    target.mirrorCells();

    // A positioned table that is estimated to be taller than the text area goes into the text
    // instead: with an area of 13000 twips, one of 14000 becomes inline.
    if (table.position && built.estimatedHeight <= area.bottom - area.top) {
        // An alignment depends on the height that the layout will calculate.
        VxRect& box = built.frame->m_rcFrame;
        box.bottom = box.top + static_cast<int32_t>(built.estimatedHeight);
        AlignedFrames::place(document, room,
                             {table.position->placement, WrapMode::square, table.position->distances},
                             *built.frame);
        // The estimated bottom served only for placing; the frame now gets the size of its cells
        // again.
        target.fitFrameToCells();
    } else {
        built.frame->m_nInlineMode = CFrame::kInline;
    }
    return built;
}

// What somebody types beside the table, or in its place, has the look of the file's ordinary text.
std::unique_ptr<CLine> newAnchorLine(CWpDocument& document, const TableSource& table,
                                     std::unique_ptr<CFrame> frame) {
    const CStyle* ordinary = document.m_StyleList->findByName("Normal");
    CCharAttrPool& looks = document.m_CharAttrPool;
    // Without such a style the document's default look serves, and the anchor line gets no style.
    const CCharAttr& text = ordinary ? ordinary->charFormat.attr : looks.m_Default;
    CParaAttr attr;
    // Must be asked while the frame is still here; it is moved into the anchor below.
    attr.pageBreakBefore = IsPageBegunByTable(document, *frame);
    attr.rightToLeft = table.rightToLeft;
    SetAlignment(attr, table.align);
    // An indent has a meaning only for a table at the left; with another alignment it is dropped.
    if (table.align == ParaAlign::left) SetIndents(attr, table.indent, 0, 0);
    convertLineSpacing({FileLineSpacing::Rule::automatic, kSingleLineSpacing, 0},
                       {text.size, NaturalLineHeightPercent(document, text, FontScript::latin)}, attr);
    const int32_t look = looks.findOrAdd(text);
    auto line = std::make_unique<CLine>();
    if (ordinary) {
        attr.widowControl = ordinary->paraFormat.attr.widowControl;
        attr.farWordWrap = ordinary->paraFormat.attr.farWordWrap;
        line->m_nStyleId = ordinary->id;
    }
    line->m_Chars.add(adoptAnchoredFrame(document, std::move(frame), look));
    // The mark comes after the anchor and shares its look, so text typed here begins with the
    // ordinary font.
    line->m_Chars.add({look, kParagraphMark});
    // Looked up last, when all attributes are set, since the line keeps only the index of this
    // entry.
    line->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    line->m_bParaStart = line->m_bParaEnd = true;
    // StoryLines recognises a table by this flag when it looks for the last block or a place for
    // carried marks.
    line->m_Holds.table = true;
    rebindAnchors(document, *line);
    return line;
}

}  // namespace kx::word
