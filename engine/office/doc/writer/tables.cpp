/*
 * Writes a table of the model as the texts of its cells, row by row, with a mark behind each row
 * that carries the row's properties. writeTable builds the grid and the properties common to all
 * rows, then takes the cells that a row has in the file, sends their texts through StoryWriter and
 * ends the row. The same span of cells feeds the texts and the properties, which keeps cell marks
 * and cell definitions equal in number. TablesAround carries depth, frame and page break down to
 * the cells. WouldJoin compares the same common properties that writeTable writes.
 */
#include "engine/office/doc/writer/tables.h"

#include <algorithm>
#include <array>

#include "engine/office/doc/records/model_codes.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/office/word/table_marks.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/export/table_grid.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"

namespace kx::doc {

namespace {

bool IsGap(const TableGridCell& place) { return !place.cell || isGap(*place.cell); }

// Rows may begin and end at different positions, so gaps at the ends are left out. But in a table that is
// centred or at the right, each row is placed by its own width: one that would move keeps its gaps, as cells
// without borders.
std::span<const TableGridCell> CellsInFile(const TableCellGrid& grid, const TableGridRow& row, uint16_t jc) {
    constexpr int32_t kRounding = 20;
    std::span<const TableGridCell> cells = row.cells;
    int32_t before = 0, after = 0;
    // At least one cell stays, even in a row of nothing but gaps, because buildTableRow reads the
    // first cell. A row that has no cells at all comes back empty.
    for (; cells.size() > 1 && IsGap(cells.front()); cells = cells.subspan(1))
        before += grid.getWidth(cells.front());
    for (; cells.size() > 1 && IsGap(cells.back()); cells = cells.first(cells.size() - 1))
        after += grid.getWidth(cells.back());
    // A centred row with gaps of 500 before and 100 after gives -400 and keeps both. Equal gaps
    // cancel out and are dropped. At the right only the gap after matters, and at the left neither
    // does, since the row's own indent makes up for the gap before it.
    const int32_t move = jc == jcCenter ? WrapSub(after, before) : jc == jcRight ? after : 0;
    return std::abs(move) <= kRounding ? cells : row.cells;
}

TableCellProps EncodeCell(const TableGridCell& place, bool isRightToLeft) {
    TableCellProps props;
    // A place without a cell keeps the default properties, so it has no borders; its width is
    // added by buildTableRow.
    if (!place.cell) return props;
    const CFrame& frame = *place.cell->getFrame();
    const CCellBorders& borders = place.cell->m_Borders;
    const FrameInsets& margins = frame.m_rcTextInset;
    // The continuation is tested first, so that it wins over a row span. A cell over three rows is
    // a restart in its first row and a merge in the next two.
    props.vertMerge = place.isContinuation ? props.fvmMerge
                      : place.rowSpan > 1  ? props.fvmRestart
                                           : props.fvmClear;
    props.vertAlign = CodeOfValue(kCellAlignments, frame.m_nTextAnchor);
    props.fHideMark = place.cell->m_bHidesMark;
    props.textFlow = CodeOfValue(kTextFlows, static_cast<word::TextDirection>(frame.m_nTextDirection));
    props.borders = {EncodeBorder(borders.top), EncodeBorder(borders.left), EncodeBorder(borders.bottom),
                     EncodeBorder(borders.right)};
    // Runs after all four borders are set; in a right-to-left table the left one goes into the
    // right slot and the reverse.
    if (isRightToLeft) std::swap(props.borders[kLeftSide], props.borders[kRightSide]);
    if (const auto& line = place.cell->m_Diagonals.down) props.tl2br = EncodeBorder(*line);
    if (const auto& line = place.cell->m_Diagonals.up) props.tr2bl = EncodeBorder(*line);
    props.padding = {ShortLength(margins.top), ShortLength(margins.left), ShortLength(margins.bottom),
                     ShortLength(margins.right)};
    // Without a visible fill the shading is left at its default. A fill that is not a pattern
    // passes -1 as its pattern.
    if (const CDrawObject* box = frame.getDrawObject(); box && box->m_Fill.isVisible()) {
        const CFillAttr& fill = box->m_Fill;
        props.shading =
            EncodeShading(fill.color, fill.backColor, fill.kind == FillKind::pattern ? fill.pattern : -1);
    }
    return props;
}

// Codes of alignments, which stand in place of an offset.
constexpr int16_t kLeft = 0, kRight = -8, kTop = -4;

// Avoids small multiples of -4 and 0, which mean alignments.
int16_t AbsoluteOffset(int32_t twips) {
    // One twip is added where the value could be read as a code: 0 becomes 1 and -8 becomes -7,
    // while -5 and 8 stay.
    return ShortLength(twips <= 0 && twips % 4 == 0 ? twips + 1 : twips);
}

int16_t HorizontalOffset(const CFrame& frame, const Fspa& anchor) {
    // An inline alignment wins over the measured position; anything but none and left counts as
    // right.
    if (frame.m_nInlineAlign == InlineAlign::none) return AbsoluteOffset(anchor.box.left);
    return frame.m_nInlineAlign == InlineAlign::left ? kLeft : kRight;
}

// The format has no alignment within a margin of the page.
void SetAlignment(const std::optional<word::AxisPlacement>& place, std::array<uint8_t, 3> bases,
                  int16_t codeOfStart, uint8_t& base, int16_t& offset) {
    // The codes of an axis are 4 apart, counted down from its start. Alignment 2 gives 0 - 8 = -8
    // horizontally, which is kRight, and -4 - 8 = -12 vertically.
    constexpr int16_t kStep = -4;
    // An axis without a placement, or with a base that has no counterpart in `bases`, gets an
    // index past the end, and base and offset keep their values. A placement that passes must have
    // its alignment set.
    const size_t index = place ? static_cast<size_t>(place->base) : bases.size();
    if (index >= bases.size()) return;
    base = bases[index];
    offset = static_cast<int16_t>(codeOfStart + kStep * static_cast<int16_t>(*place->alignment));
}

}  // namespace

AbsolutePosition PositionOfFrame(const CWpDocument& document, const CFrame& frame) {
    const Fspa anchor = AnchorOf(frame, frame.m_rcFrame);
    AbsolutePosition position;
    // Anything other than margin and page is measured from the column, and vertically from the
    // paragraph.
    position.pcHorz = anchor.bx == Fspa::margin ? position.ofSideMargin
                      : anchor.bx == Fspa::page ? position.ofPageSide
                                                : position.ofColumn;
    position.pcVert = anchor.by == Fspa::margin ? position.ofTopMargin
                      : anchor.by == Fspa::page ? position.ofPageTop
                                                : position.ofParagraph;
    position.dxaAbs = HorizontalOffset(frame, anchor);
    position.dyaAbs = AbsoluteOffset(anchor.box.top);
    // Must follow the offsets above, because an alignment replaces base and offset. The axes are
    // independent: one can be aligned while the other keeps its measured offset.
    const word::AlignedFrames::Alignments aligned = word::AlignedFrames::find(document, frame);
    SetAlignment(aligned.horizontal, {position.ofSideMargin, position.ofPageSide, position.ofColumn}, kLeft,
                 position.pcHorz, position.dxaAbs);
    SetAlignment(aligned.vertical, {position.ofTopMargin, position.ofPageTop, position.ofParagraph}, kTop,
                 position.pcVert, position.dyaAbs);
    return position;
}

namespace {

Tlp TlpOf(const CTable& table) {
    const StyledRows rows = StyledRows::fromStyleId(table.m_nStyleId);
    if (!rows.isBanded && !rows.hasHeader && !rows.hasTotal) return {};
    // Bands are on unless a flag turns them off, so a table with bands alone has just kNoColBands.
    // One with a header and no bands has kHdrRows, kNoRowBands and kNoColBands.
    const int flags = (rows.hasHeader ? Tlp::kHdrRows : 0) | (rows.hasTotal ? Tlp::kLastRow : 0) |
                      (rows.isBanded ? 0 : Tlp::kNoRowBands) | Tlp::kNoColBands;
    return {.itl = Tlp::itlList1, .flags = static_cast<uint16_t>(flags)};
}

// The properties that all rows share. Justified text has a table where its lines begin.
Tap TapOfTable(const CWpDocument& document, const CFrame& frame, const CParaAttr& place) {
    Tap tap{.fBiDi = frame.getTable()->m_bRightToLeft, .tlp = TlpOf(*frame.getTable())};
    // A floating table is placed by its position, so jc and left keep their defaults.
    if (!frame.isInline()) {
        const FrameInsets& distances = frame.m_rcWrapDist;
        tap.position = PositionOfFrame(document, frame);
        tap.distances = {ShortLength(distances.top), ShortLength(distances.left),
                         ShortLength(distances.bottom), ShortLength(distances.right)};
    } else if (place.align == ParaAlign::center) {
        tap.jc = jcCenter;
    } else if (place.align <= ParaAlign::center && (place.align == ParaAlign::right) != place.rightToLeft) {
        // Reached when the text is aligned to the side where its lines end: right in a
        // left-to-right paragraph, or left in a right-to-left one.
        tap.jc = jcRight;
    } else {
        // Only a positive first-line indent moves the table. With a start indent of 720, a first
        // indent of 360 gives 1080, but -360 leaves 720.
        tap.left = ShortLength(WrapAdd(StartIndentOf(place), std::max(place.firstIndent, 0)));
    }
    return tap;
}

Tap buildTableRow(Tap tap, const CTable& table, const TableCellGrid& grid, const TableGridRow& row,
                  std::span<const TableGridCell> cells) {
    // Makes up for gaps that were dropped at the start: if the table is at 100 and the first
    // remaining cell begins at 500, the row begins at 600. `cells` must not be empty.
    tap.left += grid.columnBounds[cells.front().column];
    // The row's index comes from its address, so `row` must be an element of grid.rows and not a
    // copy.
    tap.fTableHeader = &row - grid.rows.data() < table.m_nHeaderRows;
    if (table.m_bFixedHeights) {
        // A negative height is exact, a positive one a minimum. The value is widened first, so
        // negating it cannot overflow.
        tap.dyaRowHeight = ShortLength(-int64_t{row.height});
    } else if (const CTableCell* own = row.findOwnCell()) {
        tap.dyaRowHeight = ShortLength(own->m_bExactHeight ? -int64_t{own->m_nMinHeight} : own->m_nMinHeight);
        tap.fCantSplit = own->m_bKeepWhole;
    }
    for (const TableGridCell& place : cells) {
        // Past the limit no cell is added, and the last one takes the width instead. If the limit
        // were 3, a row of five would give its third cell the widths of the fourth and fifth too.
        if (tap.cells.size() < Tap::kMostCells) tap.cells.push_back(EncodeCell(place, tap.fBiDi));
        tap.cells.back().width += grid.getWidth(place);
    }
    tap.dxaGapHalf = tap.cells.front().padding[kLeftSide].value_or(0);
    return tap;
}

// Word 97 finds the place of a table in its paragraphs, and later versions write both.
PropertyBuffer FrameOfParagraphs(const Tap& tap) {
    PropertyBuffer frame;
    // The empty buffer matters: StoryWriter::isBody tests its size to tell whether the text is in
    // a frame.
    if (!tap.floats()) return frame;
    // There is one distance for each axis here, so those at the left and the top stand for both
    // sides.
    return frame.add(sprmPPc, tap.position.positionCode())
        .add(sprmPDxaAbs, tap.position.dxaAbs)
        .add(sprmPDyaAbs, tap.position.dyaAbs)
        .add(sprmPWr, Fspa::square)
        .add(sprmPDxaFromText, tap.distances[kLeftSide])
        .add(sprmPDyaFromText, tap.distances[kTopSide]);
}

void WriteCellTexts(DocWriterState& state, TextPart part, std::span<const TableGridCell> cells,
                    TablesAround& tables) {
    std::vector<Paragraph> text;
    for (size_t index = 0; index < cells.size(); ++index) {
        const TableGridCell& place = cells[index];
        // Gaps and continuations of merged cells add no text, but still get their cell mark, since
        // StoryWriter writes at least one paragraph.
        if (place.cell && !place.isContinuation)
            std::ranges::copy(CollectParagraphs(getCellFirstLine(*place.cell)), std::back_inserter(text));
        // Joins the texts past the limit into the last cell, just as buildTableRow joins the
        // widths. With a limit of 3 and five cells, marks follow the first, the second and the
        // fifth, which makes three.
        if (index + 1 < Tap::kMostCells || index + 1 == cells.size())
            StoryWriter(state, part, tables).write(std::exchange(text, {}), StoryWriter::Ending::cell);
        // `tables` is the caller's, so later rows do not begin a page either.
        tables.beginPage = false;
    }
}

}  // namespace

// Tells whether two adjacent tables agree in alignment, position and direction. Indents, distances
// and styles may differ without changing the answer.
bool WouldJoin(const CWpDocument& document, const CFrame& table, const CParaAttr& place, const CFrame& next,
               const CParaAttr& nextPlace) {
    const Tap a = TapOfTable(document, table, place), b = TapOfTable(document, next, nextPlace);
    return a.jc == b.jc && a.position == b.position && a.fBiDi == b.fBiDi;
}

void writeTable(DocWriterState& state, TextPart part, CFrame& frame, const CParaAttr& place,
                const TablesAround& around) {
    const TableCellGrid grid = BuildTableCellGrid(*frame.getTable());
    const Tap common = TapOfTable(state.document, frame, place);
    const int32_t depth = around.depth + 1;
    // The outermost table sets the frame for its paragraphs. A nested one passes on the frame
    // around it, so its own position is only in its row properties.
    TablesAround tables{depth, depth == 1 ? FrameOfParagraphs(common) : around.frame, place.pageBreakBefore};
    const word::FileMarks* marks = word::FileMarks::of(state.document);
    for (const TableGridRow& row : grid.rows) {
        const std::span<const TableGridCell> cells = CellsInFile(grid, row, common.jc);
        if (cells.empty()) continue;
        // The texts come before the row's mark, because in the format the properties of a row
        // stand at its end.
        WriteCellTexts(state, part, cells, tables);

        PropertyBuffer papx;
        EncodeTableDepth(depth, papx);
        // The flags must fit the character passed to endParagraph below: the outermost table ends
        // its rows with a cell mark, a nested one with a paragraph mark that these two flags turn
        // into a row end.
        if (depth == 1)
            papx.add(sprmPFTtp, 1);
        else
            papx.add(sprmPFInnerTableCell, 1).add(sprmPFInnerTtp, 1);
        encodeTableProps(buildTableRow(common, *frame.getTable(), grid, row, cells), papx);
        PropertyBuffer change;
        // Other kinds of marks are passed over. If several row changes are found, the last one
        // counts; with none the buffer stays empty.
        for (const word::TableMark& mark : word::FindTableMarks(marks, cells))
            if (mark.mark.kind == word::FileMark::Kind::rowChange && mark.mark.change)
                change = state.encodeChange(*mark.mark.change);
        state.endParagraph(part, depth == 1 ? chCell : chParagraph, change.data(), papx);
    }
}

}  // namespace kx::doc
