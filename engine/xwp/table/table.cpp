/*
 * Builds, copies and searches the tree of tables, rows, cells and cell frames, and reads positions
 * from the rectangles of the frames. Walks over cells go in reading order, pass over empty rows
 * and end with null. The way up from a cell to its table follows the list links, so an unlinked
 * cell has no table. Pieces of a divided cell find each other through the neighbouring table part
 * and the link id of their frames. Changing an edge of a cell leaves the table's frame alone, so
 * fitFrameToCells has to follow where the outline changes, and mirroring relies on that frame.
 */
#include "engine/xwp/table/table.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

// Walks the list from its start, so the cost grows with the index. In a list of two, index 2 steps
// past the end and gives null, as a negative index does.
template <typename List>
auto* ElementAt(const List& list, int32_t index) {
    auto* element = index >= 0 ? list.getFirst() : nullptr;
    for (; element && index > 0; --index) element = element->getNextInList();
    return element;
}

template <typename Accept>
CTableCell* FindInRow(const CTableRow* row, Accept accept) {
    if (!row) return nullptr;
    auto found = std::find_if(row->begin(), row->end(), accept);
    return found == row->end() ? nullptr : &*found;
}

// Makes cells of different table parts comparable, as each part has its own left edge. For an
// unlinked cell x stays as it is.
int32_t FromTableLeft(const CTableCell& cell, int32_t x) {
    return cell.getTable() ? WrapSub(x, cell.getTable()->getRect().left) : x;
}

// Both cells must have a frame.
bool IsPieceOf(const CTableCell& piece, const CTableCell& cell) {
    return piece.getFrame()->m_nLinkId == cell.getFrame()->m_nLinkId;
}

}  // namespace

// ---- Cells

CTableCell::CTableCell() = default;
CTableCell::CTableCell(std::unique_ptr<CFrame> frame) { setFrame(std::move(frame)); }
// Defined here because destroying the frame needs the complete CFrame, which the header only
// declares.
CTableCell::~CTableCell() = default;

// Keeps m_pCell of both frames in step with the ownership. The caller owns the previous frame,
// which is destroyed if the result is dropped.
std::unique_ptr<CFrame> CTableCell::setFrame(std::unique_ptr<CFrame> frame) {
    if (m_pFrame) m_pFrame->m_pCell = nullptr;
    if (frame) frame->m_pCell = this;
    return std::exchange(m_pFrame, std::move(frame));
}

CFrame& CTableCell::createFrame(CWpDocument& document, CPage* page, VxRect rect, const CFrame* source) {
    rect.normalize();
    setFrame(source ? copyFrame(document, *source) : createCellFrame(document, page, rect));
    m_pFrame->setRect(rect);
    // A copied frame would otherwise keep the link id of its source, by which IsPieceOf matches
    // cells.
    m_pFrame->m_nLinkId = 0;
    initFrameText(document, *m_pFrame);
    return *m_pFrame;
}

void CTableCell::copyFrom(CWpDocument& document, const CTableCell& source, bool withFrame) {
    // Assigns only the CellProperties part, so the frame and the list links of this cell stay. The
    // piece kind lies outside that part and is reset separately.
    static_cast<CellProperties&>(*this) = source;
    m_nPieceKind = PieceKind::whole;
    const CFrame* model = source.getFrame();
    if (!withFrame || !model) return;

    CFrame& frame = createFrame(document, model->m_pPage, model->m_rcFrame);
    frame.m_rcTextInset = model->m_rcTextInset;
    frame.m_nTextAnchor = model->m_nTextAnchor;
    frame.m_bVerticalText = model->m_bVerticalText;
    frame.m_nTextDirection = model->m_nTextDirection;
    if (model->m_pShapeAttr) frame.m_pShapeAttr = std::make_unique<CPresetShape>(*model->m_pShapeAttr);

    const CLine* first = model->getFirstLine();
    if (!first) return;
    CLine& line = *frame.getFirstLine();
    line.m_nParaAttr = first->m_nParaAttr;
    line.m_nStyleId = first->m_nStyleId;
    // The empty paragraph has only its mark, so the character format of the source's text goes
    // onto that, provided its first text character is a plain one.
    if (const CTextChar* look = first->getFirstTextChar(); look && IsPlainTextCharacter(*look)) {
        *line.getChar(0) = CTextChar(look->attrIndex, kParagraphMark);
    }
}

const VxRect& CTableCell::getRect() const {
    // Static, since the function returns a reference. The setters below have no such substitute
    // and need a frame.
    static constexpr VxRect kNowhere{0, 0, 0, 0};
    return m_pFrame ? m_pFrame->m_rcFrame : kNowhere;
}
void CTableCell::setLeft(int32_t x) { m_pFrame->m_rcFrame.left = x; }
void CTableCell::setRight(int32_t x) { m_pFrame->m_rcFrame.right = x; }
void CTableCell::setBottom(int32_t y) { m_pFrame->m_rcFrame.bottom = y; }

CTable* CTableCell::getTable() const { return getRow() ? getRow()->getTable() : nullptr; }
CFrame* CTableCell::getTableFrame() const { return getTable() ? &getTable()->getFrame() : nullptr; }

CTableCell* CTableCell::getNextCell() const {
    CTableCell* next = getNextInList();
    // Goes on through rows without cells until one has a first cell or the rows end.
    for (const CTableRow* row = getRow(); !next && row && (row = row->getNextInList());) {
        next = row->getFirst();
    }
    return next;
}

CTableCell* CTableCell::getPrevCell() const {
    CTableCell* previous = getPrevInList();
    for (const CTableRow* row = getRow(); !previous && row && (row = row->getPrevInList());) {
        previous = row->getLast();
    }
    return previous;
}

CTableCell* CTableCell::getNextPiece() const {
    // A divided cell goes on at the top of the next part, so only the first row there is searched.
    const CTable* part = hasNextPiece() && getTable() ? GetNextTablePart(*getTable()) : nullptr;
    return FindInRow(part ? part->getFirst() : nullptr,
                     [&](const CTableCell& cell) { return cell.hasPrevPiece() && IsPieceOf(cell, *this); });
}

CTableCell* CTableCell::getPrevPiece() const {
    const CTable* part = hasPrevPiece() && getTable() ? GetPrevTablePart(*getTable()) : nullptr;
    // Searches all rows backwards, because a cell that spans several rows may begin above the last
    // row of the previous part.
    CTableCell* cell = part ? part->getLastCell() : nullptr;
    while (cell && !(cell->hasNextPiece() && IsPieceOf(*cell, *this))) cell = cell->getPrevCell();
    return cell;
}

void CTableCell::setModified() {
    m_bModified = true;
    if (CFrame* table = getTableFrame()) table->setModified();
}

// ---- Rows

CTableRow::CTableRow(int32_t cellCount) {
    while (getCount() < cellCount) append(std::make_unique<CTableCell>());
}

CTableCell* CTableRow::getCell(int32_t index) const { return ElementAt(*this, index); }

int32_t CTableRow::getCellIndex(const CTableCell* cell) const {
    if (!cell || cell->getRow() != this) return -1;
    int32_t index = 0;
    while ((cell = cell->getPrevInList())) ++index;
    return index;
}

// For a cell from 100 to 300, a cell from 0 to 300 contains the left edge but is 300 wide instead
// of 200, so the result is null.
CTableCell* CTableRow::findCellInColumn(const CTableCell& cell) const {
    CTableCell* found = findCellAtX(cell);
    const bool isSame = found && found->getWidth() == cell.getWidth() &&
                        FromTableLeft(*found, found->getLeft()) == FromTableLeft(cell, cell.getLeft());
    return isSame ? found : nullptr;
}

CTableCell* CTableRow::findCellAtX(const CTableCell& cell) const {
    const int32_t x = FromTableLeft(cell, cell.getLeft());
    return FindInRow(this, [x](const CTableCell& own) {
        // The right edge is excluded: with cells from 0 to 100 and from 100 to 200, x = 100 finds
        // the second.
        return FromTableLeft(own, own.getLeft()) <= x && x < FromTableLeft(own, own.getRight());
    });
}

// Cells that span further rows are higher than the others, so heights of 300 and 900 give 300.
int32_t CTableRow::getMinCellHeight() const {
    int32_t height = isEmpty() ? 0 : getFirst()->getHeight();
    for (const CTableCell& cell : *this) height = std::min(height, cell.getHeight());
    return height;
}

// ---- Tables

const VxRect& CTable::getRect() const { return m_Frame.m_rcFrame; }
CPage* CTable::getPage() const { return m_Frame.m_pPage; }
void CTable::setFrameRect(const VxRect& rect) { m_Frame.setRect(rect); }

void CTable::fitFrameToCells() {
    const CTableCell* cell = getFirstCell();
    if (!cell) return;
    VxRect bounds = cell->getRect();
    while ((cell = cell->getNextCell())) bounds.unite(cell->getRect());
    setFrameRect(bounds);
}

const ColumnShare* CTable::getShare() const {
    // With a stored width of 4000 and a frame 3600 wide, the table was resized since, and its
    // share no longer counts.
    return m_Share.percent > 0 && m_Share.width == m_Frame.getWidth() ? &m_Share : nullptr;
}

CTableRow* CTable::getRow(int32_t index) const { return ElementAt(*this, index); }

CTableCell* CTable::getFirstCell() const {
    const CTableRow* row = getFirst();
    while (row && row->isEmpty()) row = row->getNextInList();
    return row ? row->getFirst() : nullptr;
}

CTableCell* CTable::getLastCell() const {
    const CTableRow* row = getLast();
    while (row && row->isEmpty()) row = row->getPrevInList();
    return row ? row->getLast() : nullptr;
}

// Counts cells, not columns: one that spans rows counts only in the row that holds it. The row
// count is set even when the result is false.
bool CTable::getDimensions(int32_t& rows, int32_t& maxCells) const {
    rows = getRowCount();
    maxCells = 0;
    for (const CTableRow& row : *this) maxCells = std::max(maxCells, row.getCellCount());
    return maxCells > 0;
}

CTableCell* CTable::findCellAt(int32_t x, int32_t y) const {
    CTableCell* cell = getFirstCell();
    // The bottom edge is excluded, so a y on the border of two cells belongs to the lower one.
    while (cell && !(cell->getLeft() == x && cell->getTop() <= y && y < cell->getBottom())) {
        cell = cell->getNextCell();
    }
    return cell;
}

std::vector<CTableCell*> CTable::getCells() const {
    std::vector<CTableCell*> cells;
    for (CTableCell* cell = getFirstCell(); cell; cell = cell->getNextCell()) cells.push_back(cell);
    return cells;
}

static void AddFramesOf(const CTableRow& row, std::vector<CFrame*>& frames) {
    for (const CTableCell& cell : row) {
        // Cells without a frame are left out, so an index in the result need not be that of the
        // cell.
        if (cell.getFrame()) frames.push_back(cell.getFrame());
    }
}

std::vector<CFrame*> CTable::getCellFrames() const {
    std::vector<CFrame*> frames;
    for (const CTableRow& row : *this) AddFramesOf(row, frames);
    return frames;
}

std::vector<std::vector<CFrame*>> CTable::getRowFrames() const {
    std::vector<std::vector<CFrame*>> rows;
    // A row without frames still gets an empty list, which keeps the indexes equal to those of the
    // rows.
    for (const CTableRow& row : *this) AddFramesOf(row, rows.emplace_back());
    return rows;
}

bool CTable::getMirroredCellX(const CTableCell& cell, int32_t& left, int32_t& right) const {
    if (!m_bRightToLeft) return false;
    // In a table from 1000 to 5000 the sum is 6000, so a cell from 1000 to 2000 moves to 4000 to
    // 5000.
    const int32_t sum = WrapAdd(getRect().left, getRect().right);
    left = WrapSub(sum, cell.getRight());
    right = WrapSub(sum, cell.getLeft());
    return true;
}

bool CTable::mirrorCells() {
    // A first cell at the left edge shows that the cells are not mirrored yet. The table's frame
    // must fit them before this call.
    if (!m_bRightToLeft || !getFirstCell() || getFirstCell()->getLeft() != getRect().left) return false;
    for (CTableCell* cell : getCells()) {
        int32_t left = 0, right = 0;
        getMirroredCellX(*cell, left, right);
        // Both edges were computed beforehand, since each new one depends on the opposite old one.
        cell->setLeft(left);
        cell->setRight(right);
    }
    return true;
}

PartPtr<CTable> NewTable(CFrame& frame) { return MakePart<CTable>(frame); }

PartPtr<CTable> cloneTable(const CTable& source, CFrame& frame) {
    PartPtr<CTable> table = NewTable(frame);
    // Copies the table id too, so both tables share it until the caller gives another.
    static_cast<TableProperties&>(*table) = source;
    for (const CTableRow& row : source) {
        CTableRow* copy = table->append(std::make_unique<CTableRow>());
        for (const CTableCell& cell : row) {
            CTableCell* added = copy->appendCell(std::make_unique<CTableCell>());
            static_cast<CellProperties&>(*added) = cell;
            // Unlike copyFrom, a clone keeps the piece kind, and its frame comes with its text.
            added->m_nPieceKind = cell.m_nPieceKind;
            if (cell.getFrame()) added->setFrame(cell.getFrame()->clone());
        }
    }
    return table;
}

}  // namespace kx
