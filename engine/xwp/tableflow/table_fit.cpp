/*
 * Places a table on a page band by band, and passes on the rows that do not fit. fitTable takes
 * bands from a BandSource, lays each out down to the room that footnotes leave, and remembers the
 * latest ones that must stay with their successor, so that they can be taken back together. It
 * returns false if the whole table should go to the next page. refitCell is the short way after a
 * change in one cell: it lays out that cell's band in place and gives up when the change could
 * affect anything outside it.
 */
#include "engine/xwp/tableflow/table_fit.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/footnote_flow.h"
#include "engine/xwp/layout/layout_pass.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_pieces.h"

namespace kx {

namespace {

// `lastNote` is carried from band to band, because the notes of the bands already placed take room
// too. With the bottom at 14000 and notes of 1200, the limit is 12800.
int32_t GetLimitFor(const CWpDocument& document, const BandExtent& band, const TableRoom& room,
                    int32_t& lastNote) {
    if (!room.getFootnoteRoom) return room.bottom;
    for (const CTableCell* cell : band.getCells()) {
        lastNote = std::max(lastNote, getLastFootnoteRef(document, *cell->getFrame()));
    }
    return room.bottom - room.getFootnoteRoom(lastNote);
}

// The heading rows are only repeated if they take less than half of the page.
int32_t GetHeadingRoom(const CTable& part, int32_t room) {
    // The first part has the headings among its own rows and needs no extra room. In a room of
    // 1000, headings of 500 are repeated and headings of 501 are not.
    const int32_t height = GetPrevTablePart(part) ? Bounded(getHeadingRowsHeight(part)) : 0;
    return height <= room / 2 ? height : 0;
}

// The first paragraph of a row decides for it, as in word processors. Tables within cells are not kept.
bool KeepsWithNext(const CWpDocument& document, const CTableRow& row) {
    // False too for an empty row and for a table whose frame has no anchor line.
    const CLine* anchor = row.getTable()->getFrame().m_pAnchorLine;
    const CLine* first = row.isEmpty() ? nullptr : row.getFirst()->getFrame()->getFirstLine();
    return anchor && !anchor->getFrame()->m_pCell && first &&
           document.m_ParaAttrPool.get(first->m_nParaAttr).keepWithNext;
}

// Returns whether a band must be on the page of the next one.
bool NoteKeepRules(const CWpDocument& document, const BandExtent& band) {
    // The result is stored in the rows, so that refitCell can tell whether an edit has changed it.
    for (CTableRow* row = band.first; row != band.last->getNextInList(); row = row->getNextInList())
        row->m_bKeptWithNext = KeepsWithNext(document, *row);
    // Only the last row borders on the next band.
    return band.last->m_bKeptWithNext;
}

// The later parts show the heading rows again.
void NoteRepeatedHeading(LayoutPass& pass, const CTable& table) {
    for (const CTable* part = GetNextTablePart(table); part; part = GetNextTablePart(*part)) {
        const VxRect& rect = part->getRect();
        // The repeated rows are not cells of the part; they take the space between its top and its
        // first cell.
        pass.noteChange(part->getPage(), {rect.left, rect.top, rect.right, part->getFirstCell()->getTop()});
    }
}

}  // namespace

bool fitTable(LayoutPass& pass, CFrame& frame, CPage* page, VxPoint corner, const TableRoom& room) {
    const LayoutPass::Entered entered(pass, frame);
    if (!entered) return true;
    CTable& table = *frame.getTable();
    corner = {Bounded(corner.x), BoundedDepth(corner.y)};
    // Taken before the frame gets its new rectangle at the end.
    const int32_t dx = WrapSub(corner.x, frame.m_rcFrame.left), width = frame.getWidth();
    // Heading rows of the first part must not be parted from the row below them. In a later part
    // they are not among the rows.
    const int32_t headingRows = GetPrevTablePart(table) ? 0 : table.m_nHeaderRows;

    BandSource source(pass, table);
    std::vector<RowBand> kept;  // the last ones, if they go to the next page with the band after them
    size_t bands = 0;
    CTableRow *last = nullptr, *rest = nullptr;
    // `keptTop` is where the present run of kept bands starts, and becomes the bottom of the table
    // if that run moves.
    int32_t y = corner.y + GetHeadingRoom(table, room.bottom - corner.y), keptTop = y, rows = 0, lastNote = 0;
    for (BandExtent extent; !rest && (extent = source.getBandAfter(last)).first; last = extent.last) {
        RowBand band(pass, extent);
        const int32_t limit = GetLimitFor(pass.document, extent, room, lastNote);
        const bool goesWithNext =
            NoteKeepRules(pass.document, extent) || table.m_bKeepWhole || rows < headingRows;
        // True if no band so far may stay without this one, as for the first band, where both
        // counts are 0. Moving the run would then leave nothing on this page.
        const bool movesAll = kept.size() == bands;
        const bool isTooHigh = movesAll && room.mustPlace;  // what should stay together, for any page
        if (band.layOut(page, dx, y, limit, room.mustPlace && rows == 0)) {
            if (kept.empty()) keptTop = y;
            y = band.getBottom();
            for (const CTableRow* row = extent.first; row != extent.last->getNextInList();
                 row = row->getNextInList())
                ++rows;
            // A band that need not stay with the next one also releases those before it.
            goesWithNext ? kept.push_back(std::move(band)) : kept.clear();
        } else if (band.canCut() && (!goesWithNext || isTooHigh)) {
            rest = &band.cut();
            y = band.getBottom();
        } else {
            band.restore();
            rest = extent.first;
            // If A is free, B is kept with the next and C does not fit, the rest starts at B and
            // the table ends at B's top. If the run is too high for any page, it is parted before
            // C instead.
            if (!kept.empty() && !isTooHigh) {
                for (RowBand& placed : kept) placed.restore();
                rest = &kept.front().getFirstRow();
                y = keptTop;
            }
            // Everything laid out so far has been restored by now, so the caller gets the table at
            // its old positions.
            if (movesAll && !isTooHigh) {
                source.removeEmptyParts(table);
                return false;
            }
        }
        ++bands;
    }

    // Reports the old area before the frame changes; the new one follows below.
    pass.noteChange(frame.m_pPage, frame.m_rcFrame);
    CTable& placed = rest ? source.passOn(*rest) : table;
    source.removeEmptyParts(placed);
    placed.getFrame().m_pPage = page;
    placed.setFrameRect({corner.x, corner.y, WrapAdd(corner.x, width), y});
    pass.noteChange(page, placed.getRect());
    return true;
}

bool refitCell(LayoutPass& pass, CTableCell& cell) {
    CTable* table = cell.getTable();
    if (!table || !isFramePlaced(table->getFrame())) return false;
    BandExtent extent;
    for (CTableRow* row = table->getFirst(); row; row = extent.last->getNextInList()) {
        // BandExtent::from needs a row with a cell.
        if (row->isEmpty()) return false;
        extent = BandExtent::from(*row);
        if (extent.bottom > cell.getTop()) break;
    }
    // The first lines of a part determine how much of it the previous page can take.
    const std::vector<CTableCell*> cells = extent.getCells();
    // So do those of the row below the headings, without which these do not stand.
    const bool isFirst =
        extent.first == table->getFirst() ||
        (table->m_nHeaderRows > 0 && GetRowIndexAcrossParts(*extent.first) <= table->m_nHeaderRows);
    const bool isAtTop =
        isFirst && table->getFrame().m_pAnchorLine && !table->getFrame().m_pAnchorLine->getPrevInList();
    // Pieces share their text with another page, so one band cannot settle them. The count makes
    // sure that the band found by height really holds the cell.
    if (isAtTop || std::ranges::any_of(cells, &CTableCell::isPiece) || std::ranges::count(cells, &cell) == 0)
        return false;
    // A changed keep rule can move rows to another page, which needs the whole table.
    if (cell.getRow()->m_bKeptWithNext != KeepsWithNext(pass.document, *cell.getRow())) return false;

    RowBand band(pass, extent);
    // Without a limit layOut cannot fail, so its result is not needed.
    band.layOut(table->getPage(), 0, extent.top, kEndless, false);
    // A different height would move the rows below, which is left to a full layout.
    if (band.getBottom() != extent.bottom) {
        band.restore();
        return false;
    }
    pass.noteChange(table->getPage(),
                    {table->getRect().left, extent.top, table->getRect().right, extent.bottom});
    // The row index counts from 0 across the parts, so with two heading rows 0 and 1 are headings;
    // the test for isFirst also includes 2, the row below them.
    if (table->m_nHeaderRows > 0 && GetRowIndexAcrossParts(*extent.first) < table->m_nHeaderRows)
        NoteRepeatedHeading(pass, *table);
    return true;
}

}  // namespace kx
