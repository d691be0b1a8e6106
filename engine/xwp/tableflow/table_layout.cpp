/*
 * Changes the sizes of tables and leaves the placing of the rows to the general reflow. Functions
 * here alter cell rectangles or mark lines as needing layout, and relayoutTable then reflows from
 * the first part, which stands for the whole table. The measuring functions tell how much room the
 * text of a cell takes. Tables that follow their column get new edges from edgesAtWidth;
 * fitObjectsToColumn finds them by their anchors and goes down into their cells. insertTableAt
 * completes a new table before its anchor enters the text.
 */
#include "engine/xwp/tableflow/table_layout.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/measured_text.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"

namespace kx {

namespace {

void MarkDirty(const CTableCell& cell) {
    for (CLine* line = cell.getFrame()->getFirstLine(); line; line = line->getNextInList())
        line->m_bNeedsLayout = true;
}

// Maps one interval linearly to another, with exact end points.
struct Stretch {
    int32_t from, length, newFrom, newLength;

    // Half the length is added so that the division rounds: from 0 with length 100 to 0 with
    // length 150, 33 becomes (4950 + 50) / 100 = 50. The product needs 64 bits. Equal positions
    // give equal results, so cells that share an edge still touch afterwards.
    int32_t operator()(int32_t at) const {
        return Bounded(newFrom + DivOrZero((int64_t{at} - from) * newLength + length / 2, int64_t{length}));
    }
};

}  // namespace

// An undivided table is returned at once, without layout. Callers must go on with the returned
// part, because the passed one may be a later part that the layout removes.
CTable& joinTableParts(CWpDocument& document, CTable& table) {
    CTable& first = GetFirstTablePart(table);
    if (!GetNextTablePart(first)) return first;
    LayoutPass pass(document);
    layOutContent(pass, first.getFrame());
    // The joined table may reach below its page; its anchor line is marked so that the next layout
    // divides it again.
    first.getFrame().m_pAnchorLine->m_bNeedsLayout = true;
    pass.reportChanges();
    return first;
}

// The cells of all parts are marked before the one reflow, which starts at the first part's frame.
// Only an undivided table has its frame fitted to the cells beforehand.
void relayoutTable(CWpDocument& document, CTable& table) {
    CTable& first = GetFirstTablePart(table);
    if (!GetNextTablePart(first)) first.fitFrameToCells();
    for (const CTable* part = &first; part; part = GetNextTablePart(*part)) {
        for (const CTableCell* cell : part->getCells()) MarkDirty(*cell);
    }
    reflowAroundFrame(document, first.getFrame());
}

void updateCellHeights(CWpDocument& document, std::span<CTableCell* const> cells) {
    // By their ids, because laying out one table may join the parts of another.
    std::vector<int32_t> frameIds;
    for (const CTableCell* cell : cells) {
        if (!cell || !cell->getFrame() || !cell->getTable()) continue;
        MarkDirty(*cell);
        const int32_t id = GetFirstTablePart(*cell->getTable()).getFrame().getId();
        // Parts of one table lead to the same first part, so cells from several of them cause a
        // single reflow.
        if (std::ranges::find(frameIds, id) == frameIds.end()) frameIds.push_back(id);
    }
    for (int32_t id : frameIds) {
        if (CFrame* table = document.findFrameById(id)) reflowAroundFrame(document, *table);
    }
}

// ---- Measuring

int32_t measureCellContentHeight(CWpDocument& document, CTableCell& cell) {
    constexpr int32_t kLowest = 20;
    CFrame& frame = *cell.getFrame();
    // Lines of vertical text run down the cell, so the length of its longest paragraph is the
    // height it needs.
    if (frame.m_bVerticalText) return std::max(measureCellContentWidth(document, cell), kLowest);
    LayoutPass pass(document);
    FrameFiller filler(pass, frame);
    // This is more than a query: the lines are laid out and, unless the cell is a piece of a
    // divided one, aligned vertically. A gap goes through the same steps, but its depth is then
    // ignored.
    filler.fill();
    const int32_t depth = filler.getDepthBefore(nullptr);
    if (!cell.isPiece()) applyVerticalAlignment(pass, frame, depth);
    return isGap(cell) ? kLowest : std::max(depth, kLowest);
}

// Skips characters, also those of the following lines.
static void moveForward(CLocation& place, int32_t count) {
    // With 5 characters in the line, index 3 and count 4, two are used up here and the place
    // becomes index 2 of the next line. Reaching the end of a line exactly also moves on, so after
    // the last line the place has no line, which ends the loop in measureCellContentWidth.
    while (place.line && place.index + count >= place.line->getCharCount()) {
        count -= place.line->getCharCount() - place.index;
        place = CLocation(place.line->getNextInList(), 0);
    }
    place.index += count;
}

int32_t measureCellContentWidth(const CWpDocument& document, const CTableCell& cell, int32_t target) {
    constexpr int64_t kNarrowest = 60;
    const CFrame& frame = *cell.getFrame();
    CharMetrics metrics(document);
    MeasuredText text(document, metrics, {});
    int64_t widestParagraph = kNarrowest, widestWord = kNarrowest;
    for (CLocation at(frame.getFirstLine(), 0); at.line;) {
        const CParaAttr& attr = document.m_ParaAttrPool.get(at.line->m_nParaAttr);
        // A hanging first line counts as no indent, since the other lines still need the full
        // width. The indents are part of each word's width, too, because a word has to fit between
        // them.
        const int64_t indents = int64_t{attr.leftIndent} + attr.rightIndent + std::max(attr.firstIndent, 0);
        int64_t paragraph = indents, word = indents;
        text.reset(*at.line, at.index);
        int32_t count = 0;
        for (; text.has(count); ++count) {
            const MeasuredChar& letter = text[count];
            const int32_t advance = letter.is('\f') ? 0 : letter.advance;
            const bool standsAlone =
                letter.isText ? UsesEastAsianFont(letter.cell.code) : letter.frame != nullptr;
            const bool isBreak = letter.isText && IsBreakSpace(letter.cell.code, 0);
            // A space ends a word and adds nothing to it, but it counts for the paragraph. An East
            // Asian character or an anchored frame can stand on a line alone, so it is measured by
            // itself and the next word starts afresh.
            word = isBreak ? indents : (standsAlone ? indents : word) + advance;
            paragraph += advance;
            widestWord = std::max(widestWord, word);
            widestParagraph = std::max(widestParagraph, paragraph);
            if (standsAlone) word = indents;
        }
        moveForward(at, count);
    }
    const FrameAxes axes(frame);
    const int64_t around = int64_t{axes.insetStart} + axes.insetEnd;
    // If five characters of 100 form two words of two with a space between, without indents and
    // with 40 around them, the result is 540 for no target or one of 540 and more, and 240 for a
    // target of 500.
    return Bounded(around + (target > 0 && widestParagraph + around > target ? widestWord : widestParagraph));
}

// ---- Sizes

void scaleTable(CWpDocument& document, CTable& table, const VxRect& rect) {
    const VxRect old = table.getRect();
    const Stretch x{old.left, table.getFrame().getWidth(), rect.left, WrapSub(rect.right, rect.left)};
    const Stretch y{old.top, table.getFrame().getHeight(), rect.top, WrapSub(rect.bottom, rect.top)};
    for (CTableCell* cell : table.getCells()) {
        // Only the cells of this part change their height; the other parts just get the new width
        // from fitTableWidth.
        cell->getFrame()->setRect(
            {x(cell->getLeft()), y(cell->getTop()), x(cell->getRight()), y(cell->getBottom())});
        // Without the new minimum, the layout at the end could give the rows the height of their
        // text again.
        cell->m_nMinHeight = cell->getHeight();
    }
    table.setFrameRect(rect);
    // This part has the new width already, so stretching it once more changes nothing.
    fitTableWidth(document, table, x.newLength);
}

static void StretchTo(CTable& part, int32_t width) {
    VxRect rect = part.getRect();
    // The left edge stays where it is, so each part keeps its own position.
    const Stretch x{rect.left, part.getFrame().getWidth(), rect.left, width};
    for (CTableCell* cell : part.getCells()) {
        cell->setLeft(x(cell->getLeft()));
        cell->setRight(x(cell->getRight()));
    }
    rect.right = WrapAdd(rect.left, width);
    part.setFrameRect(rect);
}

void fitTableWidth(CWpDocument& document, CTable& table, int32_t width) {
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part))
        StretchTo(*part, width);
    relayoutTable(document, table);
}

int32_t getRoomAroundText(const CTableCell& cell) {
    const FrameInsets& insets = cell.getFrame()->m_rcTextInset;
    return insets.left + insets.right + cell.m_Borders.left.width + cell.m_Borders.right.width;
}

std::vector<int32_t> edgesAtWidth(std::span<const ColumnShare::Column> columns, int32_t width) {
    std::vector<bool> isNarrowest(columns.size());
    double room = width, wanted = 0;
    for (const ColumnShare::Column& column : columns) wanted += column.wanted;
    double scale = DivOrZero(room, wanted);
    // A column whose share is below its least width gets that width and leaves the sharing; the
    // others divide what is left, which may push more of them below theirs. Each repeated pass has
    // settled at least one column, so this ends. For a width of 500, wanted 100, 300, 600 and
    // least 80, 100, 100, the first gets 80 instead of 50, the others share 420 as 140 and 280,
    // and the edges are 0, 80, 220, 500.
    for (bool isSettled = false; !std::exchange(isSettled, true); scale = DivOrZero(room, wanted)) {
        for (size_t i = 0; i < columns.size(); ++i) {
            if (isNarrowest[i] || columns[i].wanted * scale >= columns[i].least) continue;
            isNarrowest[i] = true;
            isSettled = false;
            room -= columns[i].least;
            wanted -= columns[i].wanted;
        }
    }
    // The sum is kept unrounded, so rounding errors do not add up. If the least widths together
    // exceed the width, the last edge lies beyond it.
    std::vector<int32_t> edges{0};
    double edge = 0;
    for (size_t i = 0; i < columns.size(); ++i)
        edges.push_back(
            ToInt(std::round(edge += isNarrowest[i] ? columns[i].least : columns[i].wanted * scale)));
    return edges;
}

// False, and nothing happens, when the columns have been changed since they were read.
static bool MoveColumnsTo(CTable& part, int32_t width) {
    // The edges at the present width are computed again to find which column each cell begins and
    // ends at; a cell may span several columns.
    const std::vector<int32_t> before = edgesAtWidth(part.m_Share.columns, part.m_Share.width);
    const std::vector<int32_t> after = edgesAtWidth(part.m_Share.columns, width);
    const int32_t left = part.getRect().left;
    const auto indexOf = [&](int32_t x) {
        // With edges 0, 80, 220, 500, an offset of 221 still finds 220, while 223 finds none and
        // gives -1.
        constexpr int32_t kRounding = 1;
        const auto found = std::ranges::lower_bound(before, x - left - kRounding);
        return found != before.end() && *found <= x - left + kRounding ? found - before.begin() : -1;
    };
    const std::vector<CTableCell*> cells = part.getCells();
    // All cells are checked before the first one moves, so a failure leaves the part untouched for
    // StretchTo.
    if (std::ranges::any_of(cells, [&](const CTableCell* cell) {
            return indexOf(cell->getLeft()) < 0 || indexOf(cell->getRight()) < 0;
        }))
        return false;
    for (CTableCell* cell : cells) {
        const auto first = indexOf(cell->getLeft()), end = indexOf(cell->getRight());
        cell->setLeft(left + after[first]);
        cell->setRight(left + after[end]);
    }
    VxRect rect = part.getRect();
    rect.right = rect.left + after.back();
    part.setFrameRect(rect);
    return true;
}

static bool FitPartToColumn(const CWpDocument& document, CTable& part, int32_t room) {
    const ColumnShare* share = part.getShare();
    if (!share) return false;
    const int32_t before = share->width;
    const int32_t wanted = MulDivRound(room, share->percent, 100);
    // The least width wins over the most: with a room of 9000 at 50 percent, 4500 is wanted, a
    // most of 4000 makes it 4000, and a least of 4200 would make it 4200.
    const int32_t width = std::max(share->most > 0 ? std::min(wanted, share->most) : wanted, share->least);
    if (width != before && !MoveColumnsTo(part, width)) StretchTo(part, width);
    // Read back from the frame, because the columns may take more than the width asked for. The
    // next call compares with it and looks up the edges by it.
    part.m_Share.width = part.getFrame().getWidth();
    bool isChanged = part.m_Share.width != before;
    for (const CTableCell* cell : part.getCells())
        if (const CLineList* text = cell->getFrame()->getLineList())
            isChanged |= fitObjectsToColumn(document, *text, cell->getWidth() - getRoomAroundText(*cell));
    return isChanged;
}

bool fitObjectsToColumn(const CWpDocument& document, const CLineList& text, int32_t columnWidth) {
    bool isChanged = false;
    for (const CLine& line : text) {
        if (!mayHoldAnchors(line)) continue;
        const int32_t room = getRoomForObjects(document, line, columnWidth);
        for (const CTextChar& cell : line.m_Chars) {
            CFrame* frame = cell.getAnchoredFrame(&document);
            // The right side of |= is evaluated in any case, so a change found earlier does not
            // keep later objects from being fitted.
            if (frame && frame->getTable()) isChanged |= FitPartToColumn(document, *frame->getTable(), room);
            if (CPictureFrame* picture = AsPictureFrame(frame)) isChanged |= picture->followColumn(room);
        }
    }
    return isChanged;
}

// ---- A new table

static void SetCellLooks(CWpDocument& document, const CTable& table, const CParaAttr& around,
                         int32_t charAttr) {
    // The cells start from the paragraph format around the table, without what belongs to that
    // paragraph's own place and looks: indents, automatic spacing, borders and shading.
    CParaAttr attr = around;
    attr.firstIndent = attr.leftIndent = attr.rightIndent = 0;
    attr.dropsSpaceBetween = false;
    attr.automaticBefore = attr.automaticAfter = false;
    static_cast<ParaBorder&>(attr) = {};
    static_cast<ParaShading&>(attr) = {};
    for (const CFrame* cell : table.getCellFrames()) {
        cell->getFirstLine()->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        attr.pageBreakBefore = false;  // files say at its first cell that a table begins a page
        *cell->getFirstLine()->getChar(0) = CTextChar(charAttr, kParagraphMark);
    }
}

CTable* insertTableAt(CWpDocument& document, const CLocation& place, NewTableRequest& request) {
    const CFrame* holder = place.isValid() ? place.line->getFrame() : nullptr;
    if (!holder || request.rows < 1) return nullptr;
    CLine& line = *place.line;
    const CParaAttr attr = getSeenFormat(document, line);
    const LineExtent extent = getLineIndentAndWidth(document, *holder, line);

    const int32_t rowHeight = document.m_CharAttrPool.get(request.charAttr).size + kDefaultCellMargins.top +
                              kDefaultCellMargins.bottom;
    // The product is taken in 64 bits because the number of rows has no upper limit here.
    const VxRect rect{0, 0, request.width > 0 ? Bounded(request.width) : extent.width,
                      Bounded(std::max<int64_t>(int64_t{rowHeight} * request.rows, request.height))};
    std::unique_ptr<CFrame> frame =
        createTableFrame(document, holder->m_pPage, rect, request.rows, request.columns);
    if (!frame) return nullptr;
    frame->m_nInlineMode = CFrame::kInline;
    CTable& table = *frame->getTable();
    SetCellLooks(document, table, attr, request.charAttr);
    applyTableStyle(document, table, request.styleId);
    table.m_bRightToLeft = attr.rightToLeft;
    // Mirroring comes last, when the style is applied and the direction is set.
    table.mirrorCells();

    CTextChar anchor = CTextChar::make(0, request.charAttr, CharKind::anchor, 0);
    anchor.attachFrame(document, std::move(frame));
    // Looked up before the insertion, which shifts the characters. A mark is added only if a line
    // break character comes next; otherwise the text after the table follows it already.
    const CTextChar* next = line.getChar(place.index);
    request.paragraphAfter = request.paragraphAfter && next && IsLineBreakChar(*next);
    const int32_t index = place.index;
    insertCharAt(document, line, index, anchor, Undo::unrecorded);
    if (request.paragraphAfter) {
        // The new mark goes right behind the anchor, so it ends the table's paragraph and the old
        // one ends the empty paragraph below.
        insertCharAt(document, line, index + 1, {request.charAttr, kParagraphMark}, Undo::unrecorded);
    }
    return &table;
}

}  // namespace kx
