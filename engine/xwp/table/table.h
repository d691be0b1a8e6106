// A table: rows of cells, each with a frame that holds its text.
//
// A table frame owns its CTable, that its rows, a row its cells, a cell its frame. There are no columns and
// no spans but the rectangles of the cell frames: a cell that reaches below the others of its row spans the
// rows there, which have no cell in its place. The table's frame is the union of its cells.
//
// The layout sets the heights. Code that builds a table gives each row any height above 0, so that the edges
// show which cells span which rows, and stores the height of the file in m_nMinHeight.
//
// An inline table that does not fit its page is divided into parts, and a cell that the page break cuts into
// pieces: see table_parts.h.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/owning_list.h"
#include "engine/xwp/model/part_ptr.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CFrame;
class CPage;
class CTable;
class CTableRow;
class CWpDocument;

enum class PieceKind : uint8_t { whole = 0, first = 1, middle = 2, last = 3 };

// The properties that copies and pieces of a cell share.
struct CellProperties {
    CCellBorders m_Borders;
    CCellDiagonals m_Diagonals;
    int32_t m_nMinHeight = 0;     // as set in the document; 0 for none
    bool m_bExactHeight = false;  // it does not grow beyond that
    bool m_bKeepWhole = false;    // a page break does not cut its row, unless no page is high enough
    bool m_bHidesMark = false;    // without text, it makes its row no higher
    bool m_bFiller = false;       // only completes a row that is narrower than the table
    bool m_bModified = false;     // setModified
};

class CTableCell : public ListElement<CTableCell, CTableRow>, public CellProperties {
public:
    CTableCell();
    explicit CTableCell(std::unique_ptr<CFrame> frame);
    ~CTableCell();

    PieceKind m_nPieceKind = PieceKind::whole;

    // ---- Its frame, whose insets are the cell's margins. Every cell of a table has one.
    CFrame* getFrame() const { return m_pFrame.get(); }
    // Returns the previous frame.
    std::unique_ptr<CFrame> setFrame(std::unique_ptr<CFrame> frame);
    // A new one with an empty paragraph, or a copy of another frame.
    CFrame& createFrame(CWpDocument& document, CPage* page, VxRect rect, const CFrame* source = nullptr);
    // Copies the properties of another cell, but is no piece. With a frame, it gets an empty one in the same
    // place, with the margins, shading and first paragraph format of the source.
    void copyFrom(CWpDocument& document, const CTableCell& source, bool withFrame);

    const VxRect& getRect() const;
    int32_t getLeft() const { return getRect().left; }
    int32_t getTop() const { return getRect().top; }
    int32_t getRight() const { return getRect().right; }
    int32_t getBottom() const { return getRect().bottom; }
    int32_t getWidth() const { return WrapSub(getRight(), getLeft()); }
    int32_t getHeight() const { return WrapSub(getBottom(), getTop()); }
    void setLeft(int32_t x);
    void setRight(int32_t x);
    void setBottom(int32_t y);

    // ---- Where it belongs; null when unlinked
    CTableRow* getRow() const { return getOwnerList(); }
    CTable* getTable() const;
    CFrame* getTableFrame() const;
    // Continues in the next or previous row. Within a row use getNextInList and getPrevInList.
    CTableCell* getNextCell() const;
    CTableCell* getPrevCell() const;

    // ---- Its pieces, whose text runs on from one to the next. Null at the ends.
    bool isPiece() const { return m_nPieceKind != PieceKind::whole; }
    bool hasPrevPiece() const { return m_nPieceKind >= PieceKind::middle; }
    bool hasNextPiece() const { return isPiece() && m_nPieceKind != PieceKind::last; }
    CTableCell* getNextPiece() const;
    CTableCell* getPrevPiece() const;

    const CCellBorders& getBorders() const { return m_Borders; }
    // Also of its table, and of the tables around that.
    void setModified();

private:
    std::unique_ptr<CFrame> m_pFrame;
};

// Its cells run from left to right, in a right-to-left table the other way. For adding, moving and removing
// cells see OwningList.
class CTableRow : public ListElement<CTableRow, CTable>, public OwningList<CTableCell, CTableRow> {
public:
    // With so many cells, which have no frames yet.
    explicit CTableRow(int32_t cellCount = 0);
    ~CTableRow() { removeAll(); }

    bool m_bKeptWithNext = false;  // by its first paragraph, when it was laid out last

    CTable* getTable() const { return getOwnerList(); }
    CTableCell* appendCell(std::unique_ptr<CTableCell> cell) { return append(std::move(cell)); }
    int32_t getCellCount() const { return getCount(); }
    CTableCell* getCell(int32_t index) const;            // from 0; null outside
    int32_t getCellIndex(const CTableCell* cell) const;  // -1 for a cell of another row

    // The cell of this row with the same left and right edge as another cell, and the one that contains its
    // left edge. Positions are relative to the table part of each cell.
    CTableCell* findCellInColumn(const CTableCell& cell) const;
    CTableCell* findCellAtX(const CTableCell& cell) const;
    int32_t getMinCellHeight() const;  // 0 without cells
};

// The width of a table that follows the column it stands in, as on web pages.
struct ColumnShare {
    struct Column {
        int32_t wanted = 0;  // beside the others
        int32_t least = 0;   // for its longest word
    };

    int32_t percent = 0;          // 0 for a table that has a width of its own
    int32_t most = 0;             // even where there is more room; 0 for any width
    bool isStated = false;        // the page gives it this width; else it is that of its text
    int32_t least = 0;            // its longest words need so much
    int32_t width = 0;            // what that came to; another width is one that the table was given since
    std::vector<Column> columns;  // from the left; without them, they keep their proportions
};

// What all parts of a table share.
struct TableProperties {
    int32_t m_nId = -1;            // CWpDocument::newTableId
    int32_t m_nStyleId = 1;        // table_style.h
    int32_t m_nHeaderRows = 0;     // the first rows, which each later part shows again above its own
    bool m_bKeepWhole = false;     // it is never divided
    bool m_bFixedHeights = false;  // its rows do not follow their text
    bool m_bRightToLeft = false;   // mirrorCells
    ColumnShare m_Share;           // fitObjectsToColumn
};

class CTable : public OwningList<CTableRow, CTable>, public TableProperties {
public:
    explicit CTable(CFrame& frame) : m_Frame(frame) {}
    ~CTable() { removeAll(); }

    int32_t getId() const { return m_nId; }
    CFrame& getFrame() const { return m_Frame; }
    const VxRect& getRect() const;
    CPage* getPage() const;
    void setFrameRect(const VxRect& rect);
    // Makes the frame the union of the cells.
    void fitFrameToCells();
    // Null for a table with a width of its own.
    const ColumnShare* getShare() const;

    // ---- Of this part alone. Null where there is none.
    int32_t getRowCount() const { return getCount(); }
    CTableRow* getRow(int32_t index) const;  // from 0
    CTableRow* getLastRow() const { return getLast(); }
    CTableCell* getFirstCell() const;
    CTableCell* getLastCell() const;
    // False for a table without cells.
    bool getDimensions(int32_t& rows, int32_t& maxCells) const;
    // The first whose left edge is x and that holds y.
    CTableCell* findCellAt(int32_t x, int32_t y) const;
    // In the order of reading, and the same row by row.
    std::vector<CTableCell*> getCells() const;
    std::vector<CFrame*> getCellFrames() const;
    std::vector<std::vector<CFrame*>> getRowFrames() const;

    // Whether the height of a cell follows its text.
    bool cellMayGrow(const CTableCell& cell) const { return !m_bFixedHeights && !cell.m_bExactHeight; }

    // ---- Right-to-left tables are built from the left like any other, and mirrored then. False for others.
    bool getMirroredCellX(const CTableCell& cell, int32_t& left, int32_t& right) const;
    // False, too, when the first cell has left the left edge already.
    bool mirrorCells();

private:
    CFrame& m_Frame;
};

// The content of a new table frame, and that of a copy, whose cell frames keep their ids.
PartPtr<CTable> NewTable(CFrame& frame);
PartPtr<CTable> cloneTable(const CTable& source, CFrame& frame);

}  // namespace kx
