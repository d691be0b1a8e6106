/*
 * Moves rows between the parts of a divided table, so that a layout can read them as one sequence
 * and cut it at a new place. getBandAfter walks through the rows of its part and, when these run
 * out, pulls a band from the lender, the next part that has rows; pieces of divided cells are
 * joined on the way. passOn hands the rows that do not fit to a later part, and removeEmptyParts
 * finally deletes the parts that were used up. The bottom of the last band is kept between calls,
 * since pulled rows are placed there, so bands have to be read in order.
 */
#include "engine/xwp/tableflow/table_pieces.h"

#include <algorithm>

#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/layout/layout_pass.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

// Frames anchored in the cells are moved when these are laid out.
void moveRowCells(const CTableRow& row, int32_t dx, int32_t dy) {
    for (const CTableCell& cell : row) {
        VxRect& rect = cell.getFrame()->m_rcFrame;
        rect = {WrapAdd(rect.left, dx), WrapAdd(rect.top, dy), WrapAdd(rect.right, dx),
                WrapAdd(rect.bottom, dy)};
    }
}

// A row without cells is not needed any more.
CTableRow* DropEmptyRows(CTableRow* row) {
    while (row && row->isEmpty()) row->getTable()->remove(*std::exchange(row, row->getNextInList()));
    return row;
}

// For a cell with no piece below it any more: it is the last piece if others come before it, else
// undivided.
void CloseBelow(CTableCell& cell) {
    cell.m_nPieceKind = cell.hasPrevPiece() ? PieceKind::last : PieceKind::whole;
}

void absorbPiece(CWpDocument& document, CTableCell& cell, CTableCell& piece) {
    moveTextToFrame(*piece.getFrame(), *cell.getFrame());
    cell.setBottom(piece.getBottom());
    // If the piece itself goes on below, the cell stays open and joinPieces looks for the
    // following piece in its next round.
    if (!piece.hasNextPiece()) CloseBelow(cell);
    // The observer is told while both cells still exist.
    document.observer().onCellJoined(piece, cell);
    piece.getRow()->remove(piece);
}

// Call this after the characters have changed. After an insertion at 3, a place at 3 moves to 4
// and stays before the same character; after one at 0, a place at 0 stays at the line's beginning.
// After a removal at 3, a place at 3 stays and 4 becomes 3.
void AnchorsChanged(CWpDocument& document, CLine& line, int32_t index, int32_t added) {
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line == &line && place->index >= index + (added < 0 || index == 0)) place->index += added;
    }
    line.m_bNeedsLayout = true;
    line.m_bPositionsValid = false;
    rebindAnchors(document, line);
}

// The part must have at least one cell.
void FitFrameToRows(CTable& part) {
    VxRect& rect = part.getFrame().m_rcFrame;
    rect.top = part.getFirstCell()->getTop();
    rect.bottom = part.getLastCell()->getBottom();
    part.getFrame().m_pAnchorLine->m_bNeedsLayout = true;
}

}  // namespace

BandSource::BandSource(LayoutPass& pass, CTable& part)
    : m_pass(pass),
      m_document(pass.document),
      m_part(part),
      m_lender(GetNextTablePart(part)),
      m_left(part.getRect().left) {}

// ---- Taking rows

BandExtent BandSource::getBandAfter(CTableRow* row) {
    CTableRow* first = DropEmptyRows(row ? row->getNextInList() : m_part.getFirst());
    if (!first) first = pullBand();
    if (!first) return {};
    BandExtent band = BandExtent::from(*first);
    // Set before the pieces are joined, because that may pull another band, which goes below this
    // one.
    m_bottom = band.bottom;
    joinPieces(band);
    return band;
}

// Returns its first row, or null if the later parts have none.
CTableRow* BandSource::pullBand() {
    while (m_lender && !DropEmptyRows(m_lender->getFirst())) {
        CTable* next = GetNextTablePart(*m_lender);
        // The last part stays the lender even without rows, so that passOn can fill it instead of
        // creating a new one.
        if (!next) return nullptr;
        m_lender = next;
    }
    if (!m_lender) return nullptr;

    const BandExtent band = BandExtent::from(*m_lender->getFirst());
    const int32_t dx = WrapSub(m_left, m_lender->getRect().left);
    // The rows are moved from the front, one by one, until the band's last row has arrived. With
    // the previous bottom at 5400 and the band's top at 1000, they move down by 4400.
    while (m_part.getLast() != band.last) {
        moveRowCells(*m_part.append(m_lender->unlink(*m_lender->getFirst())), dx, m_bottom - band.top);
    }
    m_lender->getFrame().m_pAnchorLine->m_bNeedsLayout = true;
    return band.first;
}

void BandSource::joinPieces(BandExtent& band) {
    for (;;) {
        // In each round an open cell either takes in its next piece or, if none is found, is
        // closed, so the loop ends once the pieces are used up.
        std::vector<CTableCell*> open = band.getCells();
        std::erase_if(open, [](const CTableCell* cell) { return !cell->hasNextPiece(); });
        if (open.empty()) return;

        CTableRow* below = band.last->getNextInList() ? band.last->getNextInList() : pullBand();
        for (CTableCell* cell : open) {
            // The next piece is looked for in the first row below only. It must continue a cell
            // and have the same link id.
            CTableCell* piece = below ? below->getFirst() : nullptr;
            while (piece &&
                   !(piece->hasPrevPiece() && piece->getFrame()->m_nLinkId == cell->getFrame()->m_nLinkId)) {
                piece = piece->getNextInList();
            }
            if (piece) {
                absorbPiece(m_document, *cell, *piece);
            } else {
                CloseBelow(*cell);
            }
        }
        // A row whose cells were all absorbed goes away. The extent is read again because the
        // joined cells are taller and may now reach beside further rows.
        DropEmptyRows(below);
        band = BandExtent::from(*band.first);
        m_bottom = band.bottom;
    }
}

// ---- Passing rows on

CTable& BandSource::passOn(CTableRow& first) {
    int32_t staying = 0;
    for (const CTableRow* row = &first; (row = row->getPrevInList());) ++staying;

    // The remaining rows of a long table stay in their list, or each page would move them all.
    if (m_part.getRowCount() > 2 * staying + 8 && GetPrevTablePart(m_part)) {
        CTable& front = addPart(true);
        while (m_part.getFirst() != &first) front.append(m_part.unlink(*m_part.getFirst()));
        // Only the part with the remaining rows gets its frame fitted here; the caller has to go
        // on with the returned part.
        FitFrameToRows(m_part);
        return front;
    }

    CTable& next = m_lender ? *m_lender : addPart(false);
    const int32_t dx = WrapSub(next.getRect().left, m_left);
    int32_t dy = 0;
    if (next.getFirstCell()) {
        int32_t bottom = first.getFirst()->getBottom();
        for (const CTableCell* cell = first.getFirst(); cell; cell = cell->getNextCell()) {
            bottom = std::max(bottom, cell->getBottom());
        }
        // The moved rows end where the next part's first cell begins: from a bottom of 6000 to a
        // top of 1400 they move by -4600. They are taken from the end and prepended, which keeps
        // their order.
        dy = WrapSub(next.getFirstCell()->getTop(), bottom);
    }
    while (first.getTable() == &m_part) moveRowCells(*next.prepend(m_part.unlink(*m_part.getLast())), dx, dy);
    FitFrameToRows(next);
    return m_part;
}

CTable& BandSource::addPart(bool inFront) {
    CFrame& model = m_part.getFrame();
    auto frame = std::make_unique<CFrame>();
    // Copies the properties alone; the id must then be replaced and the shape, which has a single
    // owner, duplicated.
    static_cast<FrameProperties&>(*frame) = model;
    giveNewId(m_document, *frame);
    frame->m_bHasHyperlink = false;
    if (model.m_pShapeAttr) frame->m_pShapeAttr = std::make_unique<CPresetShape>(*model.m_pShapeAttr);
    frame->createContent();
    CTable& part = *frame->getTable();
    static_cast<TableProperties&>(part) = m_part;

    CLine& line = *model.m_pAnchorLine;
    // In front, the new anchor takes the model's index and pushes the model's anchor back by one;
    // AnchorsChanged must follow to bind both again.
    const int32_t index = model.m_nAnchorIndex + (inFront ? 0 : 1);
    line.m_Chars.insertAt(index, line.getChar(model.m_nAnchorIndex)->withCode(frame->getId()));
    model.getOwnerList()->insertAfter(&model, std::move(frame));
    AnchorsChanged(m_document, line, index, 1);
    return part;
}

void BandSource::removeEmptyParts(CTable& part) {
    // The lender may be among the parts removed here.
    m_lender = nullptr;
    for (CTable* next; (next = GetNextTablePart(part));) {
        CFrame& frame = next->getFrame();
        CLine& line = *frame.m_pAnchorLine;
        // Marked before the check, so a following part that keeps its rows is laid out again as
        // well.
        line.m_bNeedsLayout = true;
        if (next->getFirstCell()) return;

        // The page of the frame is not laid out again when the text ends before that.
        m_pass.noteChange(frame.m_pPage, frame.m_rcFrame);
        // Kept for the removal of the anchor character, because the frame is gone by then.
        const int32_t index = frame.m_nAnchorIndex;
        m_document.observer().onTablePartJoined(*next, part);
        frame.getOwnerList()->remove(frame);
        line.m_Chars.removeAt(index);
        AnchorsChanged(m_document, line, index, -1);
        removeEmptyLine(line);
    }
}

}  // namespace kx
