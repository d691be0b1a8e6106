// Moving the edges between the rows and the columns of a table. Undo records are the caller's.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CTableCell;
class CWpDocument;

// The boundary below a cell, in its part of the table. A move makes the new heights those that the rows ask
// for, and leaves the table to be laid out (relayoutTable).
class CTableEdgeContext {
public:
    CTableEdgeContext(CWpDocument& document, CTableCell& cell);

    // How far it may move up before text is cut off or the row gets lower than 360 twips; with
    // `respectMinimum`, also before a row is lower than it asks to be.
    int32_t getShrinkableHeight(bool respectMinimum) const;
    // What the cell's text lacks; 0 when it fits. A floating table does not grow off its page.
    int32_t getNeededGrowth() const;
    bool canGrowBy(int32_t dy) const;

    // The rows below follow.
    void moveBoundary(int32_t dy);
    // The rows below stay, and the first of them makes up for it.
    void moveCollected(int32_t dy);

private:
    int32_t getBoundary() const;
    int32_t getRowTop() const;
    void askForHeights() const;

    CWpDocument& m_document;
    CTableCell& m_cell;
    std::vector<CTableCell*> m_cells;
};

// As far as the text lets it. Lays the table out; false when nothing changes.
bool setCellHeight(CWpDocument& document, CTableCell& cell, int32_t height);

enum class ColumnFit : uint8_t {
    exactly,
    atLeast,    // and no narrower than its longest word
    toContent,  // as wide as its longest paragraph, whatever the width
};
// Of the column that ends with a cell, in all parts; the columns behind it move along. Lays the table out,
// and answers the cell's new width; 0 when it has that already.
int32_t setColumnWidth(CWpDocument& document, CTableCell& cell, int32_t width,
                       ColumnFit fit = ColumnFit::exactly);
// Makes room for an object of this width. False when the cell has that.
bool widenCellForRect(CWpDocument& document, CTableCell& cell, int32_t width);

}  // namespace kx
