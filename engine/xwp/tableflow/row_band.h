// A band of rows that are connected by spanning cells, mostly a single row: the unit in which a table is laid
// out.
//
// Only the order of the cells' upper and lower edges is used. Each edge is moved down until the cells that
// end there have enough room.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CPage;
class CTableCell;
class CTableRow;
class LayoutPass;

// The present rows of a band. The first one has cells.
struct BandExtent {
    CTableRow* first = nullptr;
    CTableRow* last = nullptr;
    int32_t top = 0;
    int32_t bottom = 0;

    static BandExtent from(CTableRow& first);
    std::vector<CTableCell*> getCells() const;
};

class RowBand {
public:
    RowBand(LayoutPass& pass, const BandExtent& extent);

    // Moves the band by dx and to `top`, and lays out its cells down to `limit`. True when all of it fits;
    // else `cut` or `restore` must be called.
    bool layOut(CPage* page, int32_t dx, int32_t top, int32_t limit, bool mustPlace);
    int32_t getBottom() const { return m_bottom; }
    CTableRow& getFirstRow() const { return *m_extent.first; }

    // Whether any of it may stay above the limit.
    bool canCut() const { return m_failedEdge > 1 || m_cutsRow; }
    // Ends the band at the limit. Returns the first row of the rest, whose cells are at their positions
    // before `layOut`.
    CTableRow& cut();
    void restore();

private:
    struct Entry {
        CTableCell* cell = nullptr;
        VxRect old;
        size_t top = 0;  // edges
        size_t bottom = 0;
        bool grows = true;
        int32_t depth = 0;          // of the text that fits
        CLine* overflow = nullptr;  // the first line that does not
    };

    void fillCell(Entry& entry, int32_t limit);
    int32_t getNeededHeight(const Entry& entry) const;
    bool mayCutRow(size_t edge, int32_t limit) const;
    void finishCell(Entry& entry, int32_t bottom);
    CTableRow& makeHeadRow(size_t firstMovedEdge);
    void splitCell(Entry& entry, CTableRow& head);

    LayoutPass& m_pass;
    BandExtent m_extent;
    std::vector<Entry> m_entries;  // from the top down
    std::vector<int32_t> m_oldEdges;
    std::vector<int32_t> m_edges;
    bool m_mustPlace = false;
    int32_t m_limit = 0;
    int32_t m_bottom = 0;
    size_t m_failedEdge = 0;  // the first that has no room
    bool m_cutsRow = false;   // the cut is above this edge through the text, not at the edge before it
};

}  // namespace kx
