/*
 * Lays out the cells of connected rows, and splits them when they do not fit above a limit.
 * BandExtent::from collects the rows, and the RowBand constructor reduces the cells to indexes
 * into a sorted list of edges. layOut then fixes the edges from the top down, filling the cells
 * that start at an edge and pushing down the edge where they end. If an edge has no room, it
 * records which one and whether the row may be cut through its text; cut and restore rely on that
 * record and on the old rectangles.
 */
#include "engine/xwp/tableflow/row_band.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/obstacles_above.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"

namespace kx {

namespace {

constexpr int32_t kLowestCell = 20;
constexpr int32_t kLongestVerticalLine = 2880;

// All cells of a row begin where its first does.
int32_t TopOf(const CTableCell& cell) { return BoundedDepth(cell.getRow()->getFirst()->getTop()); }
// A cell is at least 1 high, so its bottom edge comes after its top edge in the list; layOut
// depends on that.
int32_t BottomOf(const CTableCell& cell) { return std::max(BoundedDepth(cell.getBottom()), TopOf(cell) + 1); }

// The minimum height of the row does not apply to the lower piece of a cell again.
int32_t MinHeightOf(const CTableCell& cell) {
    return cell.hasPrevPiece() ? 0 : std::max(Bounded(cell.m_nMinHeight), 0);
}

// The height of a cell with vertical text depends on them. Boxes as wide as their text may use all the room
// that it can have.
void SizeInlineFrames(LayoutPass& pass, CFrame& cell) {
    const LayoutPass::Entered entered(pass, cell);
    // layOut has just given the cell a bottom equal to its top, so without this the frames would
    // be sized in a cell of no height.
    const ScopedValue bottom(cell.m_rcFrame.bottom, WrapAdd(cell.m_rcFrame.top, kLongestVerticalLine));
    for (CLine* line = cell.getFirstLine(); line && entered; line = line->getNextInList()) {
        for (int32_t i = 0; mayHoldAnchors(*line) && i < line->getCharCount(); ++i) {
            CFrame* frame = line->getChar(i)->getAnchoredFrame(&pass.document);
            if (!frame || !frame->isInline()) continue;
            moveFrameBy(pass.document, cell.m_pPage, *frame, 0, 0);
            layOutContent(pass, *frame);
        }
    }
}

// True if the frame's anchor line comes before `end`; an anchor in `end` itself does not count.
// The walk has no check for the end of the list, so `end` must be a line of `text`.
bool HoldsAnchorBefore(const CFrame& text, const CFrame& frame, const CLine& end) {
    const CLine* line = text.getFirstLine();
    while (line != &end && line != frame.m_pAnchorLine) line = line->getNextInList();
    return line != &end;
}

void InsertInOrder(CTableRow& row, std::unique_ptr<CTableCell> cell) {
    // In a table from right to left the cells of a row are kept in descending order of their left
    // sides.
    const bool fromRight = row.getTable()->m_bRightToLeft;
    const auto next = std::ranges::find_if(row, [&](const CTableCell& other) {
        return fromRight ? other.getLeft() < cell->getLeft() : other.getLeft() > cell->getLeft();
    });
    if (next == row.end()) {
        row.append(std::move(cell));
    } else {
        row.insertBefore(&*next, std::move(cell));
    }
}

}  // namespace

// ---- Finding a band

BandExtent BandExtent::from(CTableRow& first) {
    // The first row must have a cell, since its top is where the band begins.
    BandExtent band{&first, &first, TopOf(*first.getFirst()), TopOf(*first.getFirst())};
    int32_t rowTop = band.top - 1;
    for (CTableRow* row = &first; row; row = row->getNextInList()) {
        if (row->isEmpty()) continue;
        const int32_t top = TopOf(*row->getFirst());
        // A row joins while it starts above the deepest bottom so far. If the first row at 0 has a
        // cell down to 200, a row at 100 joins and a row at 200 starts the next band. A row that
        // is not lower than the one before it also ends the band.
        if (row != &first && (top >= band.bottom || top <= rowTop)) break;
        rowTop = top;
        band.last = row;
        for (const CTableCell& cell : *row) band.bottom = std::max(band.bottom, BottomOf(cell));
    }
    return band;
}

std::vector<CTableCell*> BandExtent::getCells() const {
    std::vector<CTableCell*> cells;
    for (const CTableRow* row = first; row != last->getNextInList(); row = row->getNextInList()) {
        for (CTableCell& cell : *row) cells.push_back(&cell);
    }
    return cells;
}

RowBand::RowBand(LayoutPass& pass, const BandExtent& extent) : m_pass(pass), m_extent(extent) {
    const std::vector<CTableCell*> cells = extent.getCells();
    // Cells at 0 to 100, 0 to 200 and 100 to 200 give the edges 0, 100 and 200, and the second
    // cell gets top 0 and bottom 2 as indexes.
    for (const CTableCell* cell : cells) m_oldEdges.insert(m_oldEdges.end(), {TopOf(*cell), BottomOf(*cell)});
    std::ranges::sort(m_oldEdges);
    m_oldEdges.erase(std::ranges::unique(m_oldEdges).begin(), m_oldEdges.end());

    auto edgeAt = [&](int32_t y) {
        return static_cast<size_t>(std::ranges::lower_bound(m_oldEdges, y) - m_oldEdges.begin());
    };
    for (CTableCell* cell : cells) {
        // The lower piece of a split cell takes what is left of the text, so an exact height no
        // longer binds it.
        const bool isExact = !cell->getTable()->cellMayGrow(*cell) && !cell->hasPrevPiece();
        m_entries.push_back({cell, cell->getRect(), edgeAt(TopOf(*cell)), edgeAt(BottomOf(*cell)),
                             !isExact && !cell->getFrame()->m_bVerticalText});
    }
    // layOut passes through the entries once, edge by edge, so they must be ordered by top edge.
    // With two edges all cells start at the first.
    if (m_oldEdges.size() > 2) std::ranges::stable_sort(m_entries, {}, &Entry::top);
}

// ---- Heights

bool RowBand::layOut(CPage* page, int32_t dx, int32_t top, int32_t limit, bool mustPlace) {
    m_mustPlace = mustPlace;
    m_limit = limit;
    m_edges.assign(m_oldEdges.size(), top);
    const bool isFixed = m_extent.first->getTable()->m_bFixedHeights;
    std::vector<bool> overflows(m_edges.size());
    int32_t textBottom = top;  // of the first row

    auto entry = m_entries.begin();
    for (size_t edge = 0; edge < m_edges.size(); ++edge) {
        if (edge > 0) {
            // With fixed heights the old distance between edges is kept; otherwise 1 is enough to
            // keep the edges apart, and the cells push them further.
            const int32_t gap = isFixed ? Bounded(m_oldEdges[edge] - m_oldEdges[edge - 1]) : 1;
            m_edges[edge] = std::max(m_edges[edge], m_edges[edge - 1] + gap);
            if (edge == 1 && mustPlace && !overflows[edge]) {
                // No page is high enough for this row.
                m_edges[edge] = std::min(m_edges[edge], std::max({limit, textBottom, top + 1}));
            } else if (limit < kEndless && (overflows[edge] || m_edges[edge] > limit)) {
                // canCut and cut read these two. The cells have no final bottom yet; cut finishes
                // those that stay.
                m_failedEdge = edge;
                m_cutsRow = mayCutRow(edge, limit);
                return false;
            }
        }
        // Cells that end at this edge start at an earlier one and have been measured, so its
        // position is final here.
        for (; entry != m_entries.end() && entry->top == edge; ++entry) {
            CFrame& frame = *entry->cell->getFrame();
            frame.m_pPage = page;
            frame.m_rcFrame = {WrapAdd(entry->old.left, dx), m_edges[edge], WrapAdd(entry->old.right, dx),
                               m_edges[edge]};
            if (frame.m_bVerticalText) SizeInlineFrames(m_pass, frame);
            if (entry->grows) fillCell(*entry, limit);
            if (entry->bottom == 1) textBottom = std::max(textBottom, top + entry->depth);
            // A spanning cell reports its overflow at the edge where it ends, so the rows beside
            // its upper part can still be placed.
            overflows[entry->bottom] = overflows[entry->bottom] || entry->overflow;
            // The lowest need wins: with the top at 1000, cells that need 240 and 300 put their
            // common bottom edge at 1300.
            m_edges[entry->bottom] = std::max(m_edges[entry->bottom],
                                              BoundedDepth(int64_t{m_edges[edge]} + getNeededHeight(*entry)));
        }
    }
    // Vertical alignment and fixed text need the final height, which is known only after the last
    // edge.
    for (Entry& done : m_entries) finishCell(done, m_edges[done.bottom]);
    m_bottom = m_edges.back();
    return true;
}

void RowBand::fillCell(Entry& entry, int32_t limit) {
    CFrame& frame = *entry.cell->getFrame();
    const bool isEmptyPlace = takesNoHeight(*entry.cell);
    const int32_t depth = limit < kEndless && !isEmptyPlace
                              ? limit - frame.m_rcFrame.top - FrameAxes(frame).insetAfter
                              : kEndless;
    // The text does not flow around frames that go to the next page with the rest of it.
    std::vector<int32_t> deferred;
    ObstaclesAbove above(m_pass);
    bool isRevised = true;
    // Fills the cell again until the set of frames in the way of the text stays the same. Each
    // round starts with a new filler, so nothing remains from the previous one.
    for (int tries = 1; isRevised; ++tries) {
        FrameFiller filler(m_pass, frame, above.get());
        filler.defer(deferred);
        entry.overflow = filler.fill(depth, m_mustPlace && entry.top == 0);
        // The text counts up to the first line that does not fit, and even an empty cell gets the
        // lowest height.
        entry.depth =
            isEmptyPlace ? kLowestCell : std::max(filler.getDepthBefore(entry.overflow), kLowestCell);
        isRevised = false;
        for (const CFrame* placed : filler.getPlacedObstacles()) {
            // Without overflow the whole text stays here and so do its frames. With it, a frame
            // anchored at or after the first line that does not fit leaves with that line.
            if (!entry.overflow || HoldsAnchorBefore(frame, *placed, *entry.overflow)) continue;
            // Without it in the way, the first line may reach its anchor, and must take it.
            if (std::ranges::count(deferred, placed->getId()) > 0) continue;
            deferred.push_back(placed->getId());
            above.remove(placed->getId());
            isRevised = true;
        }
        for (const CWrapRect& late : filler.getLateObstacles()) {
            if (std::ranges::count(deferred, late.frameId) == 0) isRevised |= above.add(late, tries);
        }
    }
}

int32_t RowBand::getNeededHeight(const Entry& entry) const {
    const CTableCell& cell = *entry.cell;
    // layOut already keeps the old distances between the edges for such tables.
    if (cell.getTable()->m_bFixedHeights) return 0;
    // A cell that does not grow still has depth 0 here, so this gives its minimum height. A
    // growing cell with text of 250 and a minimum of 400 needs 400.
    if (entry.grows || MinHeightOf(cell) > 0) return std::max(entry.depth, MinHeightOf(cell));
    if (!cell.getFrame()->m_bVerticalText) return m_oldEdges[entry.bottom] - m_oldEdges[entry.top];
    return std::min(measureCellContentWidth(m_pass.document, cell), kLongestVerticalLine);
}

void RowBand::finishCell(Entry& entry, int32_t bottom) {
    CFrame& frame = *entry.cell->getFrame();
    frame.m_rcFrame.bottom = bottom;
    // These cells were not filled in layOut and are laid out now that their size is known.
    if (!entry.grows) return layOutFixedText(m_pass, frame);
    // The text of a split cell goes on in another piece, so it is not aligned within this one.
    if (!entry.cell->isPiece()) applyVerticalAlignment(m_pass, frame, entry.depth);
}

// ---- Cutting

// At least one line must stay in each cell of the row, and at least one cell must have more.
bool RowBand::mayCutRow(size_t edge, int32_t limit) const {
    // The first row on a page that must take it is cut even if the conditions below fail; moving
    // it on would not help.
    if (edge == 1 && m_mustPlace) return true;
    bool overflows = false;
    for (const Entry& entry : m_entries) {
        if (entry.top >= edge || entry.bottom < edge) continue;
        overflows |= entry.overflow != nullptr;
        // A cell that started in a higher row may have more text, but it does not have to keep a
        // line in this row.
        if (entry.top != edge - 1) continue;
        const bool keepsLine = !entry.overflow || entry.overflow->getPrevInList();
        // The minimum height must fit as well: a cell at 800 with a minimum of 300 does not fit
        // above 1000, so the row moves as a whole.
        const bool hasRoom = m_edges[entry.top] + std::max(MinHeightOf(*entry.cell), entry.depth) <= limit;
        if (!entry.grows || entry.cell->m_bKeepWhole || !keepsLine || !hasRoom) return false;
    }
    // If nothing overflows, there is no text to cut through.
    return overflows;
}

void RowBand::restore() {
    // Puts back the rectangles alone; the page that layOut set in the frames stays.
    for (const Entry& entry : m_entries) entry.cell->getFrame()->m_rcFrame = entry.old;
}

CTableRow& RowBand::cut() {
    // If edge 2 failed and the row is not cut, cells that start at edge 1 move, those that end
    // there stay, and those that cross it are split. If the row is cut, the cells that start at
    // edge 1 are split too. Needs canCut, or no cell would stay.
    const size_t lastEdge = m_failedEdge - 1, firstMovedEdge = m_cutsRow ? m_failedEdge : lastEdge;
    m_bottom = m_edges[lastEdge];
    for (const Entry& entry : m_entries) {
        if (!m_cutsRow || entry.top > lastEdge || entry.bottom <= lastEdge) continue;
        const int32_t top = m_edges[entry.top];
        // The cut goes below the deepest text that fits, and below a minimum height as far as the
        // limit permits. With a cell at 800, text of 150, a minimum of 300 and the limit at 1000,
        // it is at 1000.
        m_bottom = std::max(
            {m_bottom, top + std::max(entry.depth, 1), std::min(top + MinHeightOf(*entry.cell), m_limit)});
    }

    CTableRow& head = makeHeadRow(firstMovedEdge);
    for (Entry& entry : m_entries) {
        if (entry.top >= firstMovedEdge) {
            // The moving cells keep their old coordinates, which the lower pieces get as well, so
            // the rest still forms a consistent band for the next page.
            entry.cell->getFrame()->m_rcFrame = entry.old;
        } else if (entry.bottom <= lastEdge) {
            finishCell(entry, m_edges[entry.bottom]);
        }
    }
    for (Entry& entry : m_entries) {
        if (entry.top < firstMovedEdge && entry.bottom > lastEdge) splitCell(entry, head);
    }
    return head;
}

// The row for the lower pieces: a new one, or the first of the rows that move.
CTableRow& RowBand::makeHeadRow(size_t firstMovedEdge) {
    // The entries go from the top down, so the first match from behind is in the last row that
    // keeps a cell here.
    const auto lowest = std::find_if(m_entries.rbegin(), m_entries.rend(),
                                     [&](const Entry& entry) { return entry.top < firstMovedEdge; });
    CTableRow* last = lowest->cell->getRow();
    const bool takesNext = !m_cutsRow && last != m_extent.last;
    return takesNext ? *last->getNextInList()
                     : *last->getTable()->insertAfter(last, std::make_unique<CTableRow>());
}

void RowBand::splitCell(Entry& entry, CTableRow& head) {
    CTableCell& cell = *entry.cell;
    CFrame& frame = *cell.getFrame();
    // In a row that is cut, growing cells are already filled, and m_bottom includes their text.
    // Others were filled for a different depth or not at all.
    if (!frame.m_bVerticalText && (!m_cutsRow || !entry.grows)) fillCell(entry, m_bottom);
    frame.m_rcFrame.bottom = m_bottom;
    if (frame.m_bVerticalText) layOutFixedText(m_pass, frame);
    // Set before the clone is made and only at the first split, so that later pieces go on with
    // the id of the first.
    if (!cell.isPiece()) frame.m_nLinkId = frame.getId();

    // The lines are taken out while the frame is cloned, because they must stay in this cell and
    // not be duplicated.
    std::unique_ptr<CLineList> text = frame.takeLineList();
    auto piece = std::make_unique<CTableCell>(frame.clone());
    frame.setLineList(std::move(text));
    static_cast<CellProperties&>(*piece) = cell;
    piece->m_nPieceKind = PieceKind::last;
    // Splitting a whole cell gives first and last; splitting that last piece again gives middle
    // and last.
    cell.m_nPieceKind = cell.hasPrevPiece() ? PieceKind::middle : PieceKind::first;

    CFrame& lower = *piece->getFrame();
    giveNewId(m_pass.document, lower);
    lower.createContent();
    // With old edges 0, 100 and 200 and a failure at edge 2, the lower piece lies from 100 to 200,
    // level with the other cells of its row.
    lower.m_rcFrame = {entry.old.left, m_oldEdges[m_failedEdge - 1], entry.old.right,
                       m_oldEdges[entry.bottom]};
    // Without overflow the lower piece still exists, with no text from above, to fill its place
    // beside the other cells.
    if (entry.overflow) moveTailToFrame(*entry.overflow, lower);
    InsertInOrder(head, std::move(piece));
}

}  // namespace kx
