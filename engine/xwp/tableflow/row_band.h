// Rows that cells span together, most often a single one: the unit in which a table is laid out.
//
// Only the order of the cells' upper and lower edges counts. Each edge moves down until the cells that end at
// it have room.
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

// The rows of a band as they stand. The first has cells.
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

    // Moves it by dx and to a top, and composes its cells down to a limit. True when all of it fits; else it
    // must be cut or restored.
    bool layOut(CPage* page, int32_t dx, int32_t top, int32_t limit, bool mustPlace);
    int32_t getBottom() const { return m_bottom; }

    // Whether any of it may stay above the limit.
    bool canCut() const { return m_failedEdge > 1 || m_cutsRow; }
    // Ends it there. Answers the first row of the rest, whose cells are where they stood before `layOut`.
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
    bool m_cutsRow = false;   // the cut runs above that edge through the text, not along the edge before it
};

}  // namespace kx
