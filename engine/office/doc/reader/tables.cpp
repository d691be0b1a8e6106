/*
 * Finds the rows of a table in the text and converts them to the model's table source. A story
 * first asks whether its text really belongs to a row, then has the table collected. The rows are
 * scanned for cell ranges and properties until one differs in alignment or position. The outer
 * edges of all rows are needed before the first is converted, because each row is filled up to
 * them. Each cell is read by a story of its own, which comes back here for nested tables.
 */
#include "engine/office/doc/reader/tables.h"

#include <algorithm>

#include "engine/office/doc/reader/converter.h"
#include "engine/office/doc/reader/positions.h"
#include "engine/office/doc/records/model_codes.h"
#include "engine/office/word/table_marks.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::doc {

namespace {

// Smaller differences between the widths of rows are ignored.
constexpr int32_t kSliver = 24;

struct RowPropsHolder {
    std::vector<CpRange> cells;
    Tap tap;               // with as many cells
    ParagraphFrame frame;  // of its first paragraph, which positions the floating tables of Word 97
    Cp end = 0;

    int32_t width() const {
        int32_t sum = 0;
        for (const TableCellProps& cell : tap.cells) sum += cell.width;
        return sum;
    }
    // Each row has its own alignment.
    int32_t left() const {
        // Measured from the point that the rows are aligned at, so rows of different widths line
        // up: a row 3000 wide starts at -1500 when centred, and at -3000 when aligned right.
        return tap.jc == jcCenter ? -width() / 2 : tap.jc == jcRight ? -width() : tap.left;
    }
    // Only the position in the frame is compared, so rows whose frames differ in other values stay
    // in one table.
    bool goesOn(const RowPropsHolder& first) const {
        return tap.jc == first.tap.jc && tap.position == first.tap.position && tap.fBiDi == first.tap.fBiDi &&
               static_cast<const AbsolutePosition&>(frame) == first.frame;
    }
};

// Cells that are missing in the row's definition are merged into the last defined one. Without a definition,
// all cells are within the room.
void MatchCells(RowPropsHolder& row, int32_t room) {
    constexpr int32_t kWidest = 1440, kNarrowest = 72;
    std::vector<TableCellProps>& defined = row.tap.cells;
    // Four cells in a room of 9000 would get 2250 each, limited to 1440. Ten in a room of 300 get
    // 72 instead of 30.
    if (row.width() == 0) {
        const size_t count = std::min(row.cells.size(), Tap::kMostCells);
        const int32_t share = room / std::max(static_cast<int32_t>(count), 1);
        defined.assign(count, {.width = std::clamp(share, kNarrowest, kWidest)});
    }
    // With five texts and three defined cells, the third text reaches to the end of the fifth.
    // There is a defined cell here: the row has a width, or the cells were just made from the
    // texts.
    if (row.cells.size() > defined.size()) row.cells[defined.size() - 1].end = row.cells.back().end;
    row.cells.resize(defined.size());
}

// Whether it ends a row of tables at this depth.
bool EndsRow(const ParagraphRun& paragraph, int32_t depth) {
    const Pap& pap = paragraph.pap;
    // Rows of a nested table are deeper and do not end the row around them.
    if (pap.tableDepth() != depth) return false;
    return depth == 1 ? pap.fTtp && paragraph.mark == chCell : pap.fInnerTtp;
}

// Nothing if the text ends within the row.
std::optional<RowPropsHolder> ScanRow(const DocFile& file, CpRange range, int32_t depth, int32_t room) {
    RowPropsHolder row;
    // Cells ending at 5 and 9 and a row end from 9 to 10 give the cells 0 to 5 and 5 to 9. The
    // range is a copy, so the caller's is untouched when no row is found.
    for (Cp cellStart = range.start; !range.isEmpty(); range.start = row.end) {
        const ParagraphRun paragraph = file.findParagraph(range);
        const Pap& pap = paragraph.pap;
        if (pap.tableDepth() < depth) return {};
        const bool isPositioned = pap.frame.isGiven() && pap.frame.fdct == 0;  // a drop cap is in its cell
        if (row.cells.empty() && range.start == cellStart && isPositioned) row.frame = pap.frame;
        row.end = paragraph.range.end;
        if (EndsRow(paragraph, depth)) {
            // Text behind the last cell mark has no mark of its own, but is kept as a cell.
            if (cellStart < range.start) row.cells.push_back({cellStart, range.start});
            // Some programs write the text that they add to the last cell behind its mark.
            if (range.start + 1 < row.end) row.cells.push_back({range.start, row.end});
            row.tap = file.buildTap(paragraph);
            // The frame counts just for outer tables without a position of their own. Cleared
            // here, it cannot split a table in goesOn or place it later.
            if (depth > 1 || row.tap.floats()) row.frame = {};
            MatchCells(row, room);
            return row;
        }
        const bool endsCell = paragraph.mark == chCell || (depth > 1 && pap.fInnerTableCell);
        // The marks of nested cells are passed over, and stay in the text of the cell around them.
        // The exchange hands out the old start and sets the next cell's.
        if (pap.tableDepth() == depth && endsCell)
            row.cells.push_back({std::exchange(cellStart, row.end), row.end});
    }
    return {};
}

std::vector<RowPropsHolder> ScanRows(const DocFile& file, CpRange& range, int32_t depth, int32_t room) {
    std::vector<RowPropsHolder> rows;
    while (std::optional<RowPropsHolder> row = ScanRow(file, range, depth, room)) {
        // The range still starts at this row, so the next table begins with it.
        if (!rows.empty() && !row->goesOn(rows.front())) break;
        range.start = row->end;
        // A row without cells is removed from the range but not kept, so the list can be empty
        // although the range has moved.
        if (!row->cells.empty()) rows.push_back(std::move(*row));
    }
    return rows;
}

FrameInsets MarginsOf(const TableCellProps& cell, const Tap& tap) {
    const auto side = [&](Side which, int16_t otherwise) {
        return int32_t{cell.padding[which].value_or(tap.padding[which].value_or(otherwise))};
    };
    // Used for left and right if neither the cell nor the row sets a padding; top and bottom fall
    // back to 0.
    const int16_t halfGap = std::max<int16_t>(tap.dxaGapHalf, 0);
    return {side(kLeftSide, halfGap), side(kTopSide, 0), side(kRightSide, halfGap), side(kBottomSide, 0)};
}

word::CellSource ConvertCellFormat(const TableCellProps& cell, const Tap& tap) {
    using word::VerticalMerge;
    // Any value besides clear and merge begins a merged cell.
    word::CellSource source{.vMerge = cell.vertMerge == cell.fvmClear   ? VerticalMerge::none
                                      : cell.vertMerge == cell.fvmMerge ? VerticalMerge::continuation
                                                                        : VerticalMerge::restart,
                            .borders = MapSides(cell.borders),
                            .shading = shadingColours(cell.shading),
                            .margins = MarginsOf(cell, tap),
                            .vAlign = ValueOfCode(kCellAlignments, cell.vertAlign),
                            .direction = ValueOfCode(kTextFlows, cell.textFlow),
                            .hidesMark = cell.fHideMark};
    source.borders.tl2br = mapBorder(cell.tl2br);
    source.borders.tr2bl = mapBorder(cell.tr2bl);
    return source;
}

// Converts rows against the common edges of the table. It refers to the context of the caller,
// which must outlive it.
class RowConverter {
public:
    RowConverter(DocToXwpConverter& converter, const StoryContext& context, int32_t left, int32_t right)
        : m_converter(converter), m_context(context), m_left(left), m_width(right - left) {}

    word::RowSource convert(const RowPropsHolder& row) const {
        const Tap& tap = row.tap;
        // The sign tells the kind of height: -400 is a height of exactly 400, while 400 is a
        // minimum.
        word::RowSource source{std::abs(tap.dyaRowHeight), tap.dyaRowHeight < 0, tap.fCantSplit,
                               MapSides(tap.borders)};
        source.borders.insideH = mapBorder(tap.borders[Tap::kInsideHorizontal]);
        source.borders.insideV = mapBorder(tap.borders[Tap::kInsideVertical]);

        // Positions in the row count from the left edge of the table. A row that starts 300
        // further right gets an empty cell from 0 to 300; a shift below 24 goes to the first real
        // cell.
        int32_t edge = row.left() - m_left;
        if (edge >= kSliver) source.cells.push_back({0, edge});
        // Collects defined cells into one until a cell with a width of its own starts more than 24
        // behind the left edge. With widths of 1000, 10 and 2000 the first stands alone; the
        // second ends at 1010, too near to 1000, so the third joins it, and that cell runs from
        // 1000 to 3010.
        for (size_t first = 0, end = 0; first < tap.cells.size(); first = end) {
            const int32_t left = source.cells.empty() ? 0 : edge;
            for (end = first; end < tap.cells.size(); edge += tap.cells[end++].width)
                if (end > first && edge > left + kSliver && !tap.cells[end].fMerged &&
                    tap.cells[end].width > 0)
                    break;
            // At least one wide, even if the cells have no width.
            source.cells.push_back(convertCell(row, first, end, left, std::max(edge, left + 1)));
        }
        if (m_width - edge >= kSliver) source.cells.push_back({edge, m_width});
        // Closes a gap too small for a filling cell. There is a last cell, since ScanRows keeps no
        // row without cells.
        source.cells.back().right = std::max(source.cells.back().right, m_width);
        const CharacterRun rowEnd = m_converter.file.findChpxRun(row.end - 1, 0);
        if (hasChangeOf(row, rowEnd)) markChange(rowEnd.chp, source);
        return source;
    }

private:
    // The mark that ends a row has its tracked insertion or deletion. Some programs give it the look of the
    // text behind it, whose change is none of a row with other text.
    bool hasChangeOf(const RowPropsHolder& row, const CharacterRun& rowEnd) const {
        if (!rowEnd.chp.fRMarkIns && !rowEnd.chp.fRMarkDel) return false;
        // The run ends with the row, so the change is the row's own.
        if (rowEnd.end <= row.end) return true;
        const DocFile& file = m_converter.file;
        const auto isMark = [](char16_t code) { return code == chCell || code == chParagraph; };
        for (const CpRange& cell : row.cells) {
            for (Cp at = cell.start, end = at; at < cell.end; at = end) {
                const CharacterRun run = file.findChpxRun(at, 0);
                end = std::min(run.end, cell.end);
                const bool isChanged = rowEnd.chp.fRMarkDel ? run.chp.fRMarkDel : run.chp.fRMarkIns;
                // Any other text without the same change shows that the look came from behind the
                // row. Marks alone say nothing, as they may lack the change.
                if (!isChanged && !std::ranges::all_of(file.textOf({at, end}), isMark)) return false;
            }
        }
        return true;
    }

    void markChange(const Chp& rowEnd, word::RowSource& row) const {
        // One mark stands for the whole row, at the first cell with a line for it. Filling cells
        // have no body, and continued cells of a vertical merge are passed over.
        for (const word::CellSource& cell : row.cells) {
            const bool hasText = cell.body && cell.vMerge != word::VerticalMerge::continuation;
            CLine* line = hasText ? word::FindLineForMarks(*cell.body) : nullptr;
            if (!line) continue;
            const int32_t mark =
                m_converter.fileMarks.add({.kind = word::FileMark::Kind::rowChange,
                                           .change = m_converter.changeOf(rowEnd, rowEnd.fRMarkDel)});
            return word::AddTableMark(*line, BookmarkMark(mark, kBookmarkStart));
        }
    }

    // Converts cells that are merged, or have no width, to one cell of the model.
    word::CellSource convertCell(const RowPropsHolder& row, size_t first, size_t end, int32_t left,
                                 int32_t right) const {
        const TableCellProps& cell = row.tap.cells[first];
        word::CellSource source = ConvertCellFormat(cell, row.tap);
        source.left = left;
        source.right = right;

        StoryContext context = m_context;
        // A cell from 1000 to 3000 with margins of 108 at both sides leaves 1784 for its text.
        context.width = std::max(right - left - source.margins.left - source.margins.right, 0);
        // Keeps the cell's story from starting sections, which is left to the body.
        context.isBody = false;
        context.backdrop = BackdropOf(cell.shading, context.backdrop);
        ++context.depth;
        // The cell's own paragraphs now count as plain text, and only deeper ones as a table.
        ++context.tableDepth;
        Story story(m_converter, context);
        for (size_t index = first; index < end; ++index) {
            const CpRange text = row.cells[index];
            // A text of one character is just the mark of the cell. The first text is read in any
            // case, so that the merged cell has a body.
            if (index == first || text.end > text.start + 1) story.convertStoryRange(text);
        }
        source.body = story.finish();
        source.estimatedHeight = story.estimatedHeight();
        source.hasContent = story.hasContent();
        return source;
    }

    DocToXwpConverter& m_converter;
    const StoryContext& m_context;
    int32_t m_left;
    int32_t m_width;
};

std::optional<word::TablePosition> positionFloatingTable(const RowPropsHolder& first, int32_t left) {
    const Tap& tap = first.tap;
    word::TablePosition position;
    if (tap.floats()) {
        position = {ConvertPosition(tap.position),
                    {tap.distances[kLeftSide], tap.distances[kTopSide], tap.distances[kRightSide],
                     tap.distances[kBottomSide]}};
    } else if (first.frame.isGiven()) {
        const word::FrameProps frame = ConvertFrame(first.frame);
        position = {frame.placement, {frame.hSpace, frame.vSpace, frame.hSpace, frame.vSpace}};
    } else {
        return {};
    }
    // A left-aligned table keeps its indent in the offset: 500 with a left edge of -108 gives 392.
    // For other alignments the left edge comes from the width, and is not added.
    if (tap.jc == jcLeft) position.placement.horizontal.offset += left;
    return position;
}

// A table without such a format may have the same flags.
int32_t StyleIdOf(const Tlp& tlp) {
    if (tlp.itl == Tlp::itlNone) return 1;
    return StyledRows{.isBanded = !(tlp.flags & Tlp::kNoRowBands),
                      .hasHeader = (tlp.flags & Tlp::kHdrRows) != 0,
                      .hasTotal = (tlp.flags & Tlp::kLastRow) != 0}
        .toStyleId();
}

}  // namespace

Cp FindEndOfLooseText(const DocFile& file, CpRange range, int32_t depth) {
    for (Cp end = range.start; end < range.end;) {
        // What comes first decides. If a paragraph at 150 is less deep, the text from 100 to 150
        // is loose; if a row ends before that, the result is 100. Without either, all of the range
        // is loose.
        const ParagraphRun paragraph = file.findParagraph({end, range.end});
        if (paragraph.pap.tableDepth() < depth) return end;
        if (EndsRow(paragraph, depth)) return range.start;
        end = paragraph.range.end;
    }
    return range.end;
}

word::TableSource collectTable(DocToXwpConverter& converter, const StoryContext& context, CpRange& range) {
    const std::vector<RowPropsHolder> rows =
        ScanRows(converter.file, range, context.tableDepth + 1, context.width);
    if (rows.empty()) return {};
    // Rows from 0 to 5000 and from 300 to 6000 give a table from 0 to 6000: the first is filled at
    // its right, the second at its left.
    int32_t left = INT32_MAX, right = INT32_MIN;
    for (const RowPropsHolder& row : rows) {
        left = std::min(left, row.left());
        right = std::max(right, row.left() + row.width());
    }
    const Tap& first = rows.front().tap;
    word::TableSource table{
        .styleId = StyleIdOf(first.tlp),
        .rightToLeft = first.fBiDi,
        .position = positionFloatingTable(rows.front(), left),
        .align = first.jc <= jcRight ? ValueOfCode(kAlignments, first.jc) : ParaAlign::left,
        .indent = left};
    const auto isHeader = [](const RowPropsHolder& row) { return row.tap.fTableHeader; };
    // Counts the header rows at the top without a gap: with the first, second and fourth row
    // marked it is 2.
    table.headerRows = static_cast<int32_t>(std::ranges::find_if_not(rows, isHeader) - rows.begin());
    const RowConverter rowConverter(converter, context, left, right);
    for (const RowPropsHolder& row : rows) table.rows.push_back(rowConverter.convert(row));
    return table;
}

}  // namespace kx::doc
