// Copies of frames and table cells as they were before a change, for the records that undo it.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/doc_position.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CTableCell;
class CTableSelection;

// Frames as they were before a change.
struct CUndoFrameList {
    struct Entry {
        int32_t beforeId = 0;  // of the frame below it in its list, 0 for none
        int32_t pageNumber = 0;
        std::unique_ptr<CFrame> frame;  // a copy with the same id
        bool isAnchored = false;
        CDocPosition anchor;
    };

    // For a picture the place before its anchor may be wanted. False when a frame has lost its anchor; the
    // record then has the frames up to there.
    bool fill(const CFrameRefList& frames, bool beforePictures);

    std::vector<Entry> m_Entries;
};

// ---- Tables

// The cells of a block in one row.
struct TableRowSpan {
    int32_t row = 0;
    int32_t firstCell = 0;
    int32_t cellCount = 0;

    friend bool operator==(const TableRowSpan&, const TableRowSpan&) = default;
};
struct CTableRowSpans {
    std::vector<TableRowSpan> m_Rows;  // those without a cell are left out

    // The cells that the selected rectangle touches, and the selected cells themselves.
    static CTableRowSpans fromSelection(const CTableSelection& selection);
    static CTableRowSpans fromRows(const CTableSelection& selection);
    static CTableRowSpans fromRect(const std::vector<std::vector<CFrame*>>& table, const VxRect& rect);
};

struct CUndoCellRect {
    VxRect m_rc;
    int32_t m_nMinHeight = 0;
};

// How a cell looks.
struct CUndoCellContent {
    void fill(const CTableCell& cell);

    CCellBorders m_Borders;
    CCellDiagonals m_Diagonals;
    std::unique_ptr<CFrame> m_pFrame;  // its background, without the text
    std::vector<int32_t> m_Values;     // the attributes of its characters, if they change too
};

struct CUndoTableRecord {
    int32_t m_nTableId = 0;
    bool m_bBlock = false;  // cells were selected; else the caret stood in one
    CDocPosition m_Caret;
    CTableRowSpans m_Selection;
    // Row by row, as far as the edit changed them.
    std::vector<std::vector<CUndoCellContent>> m_Contents;
    std::vector<std::vector<CUndoCellRect>> m_Places;
};

}  // namespace kx
