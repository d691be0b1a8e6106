// The table of a page: a sheet of a workbook, or the grid of a document that is shown cell by cell. Rows and
// columns count from 0.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

// The font of the text from this character on.
struct MemoFontRun {
    uint16_t position = 0;
    uint16_t fontIndex = 0;
};

// Marks work as in all text: see MemoMark.
struct MemoCell : MemoText {
    static constexpr uint16_t kFormatMask = 0x0FFF;

    uint16_t m_nFormat = 0;  // its lower 12 bits are an index in MemoObject::m_Formats
    bool m_bValue = false;
    uint16_t m_nValueKind = 0;
    std::vector<MemoFontRun> m_FontRuns;
};

struct MemoRow {
    std::vector<std::unique_ptr<MemoCell>> m_Cells;  // null for an empty cell

    const MemoCell* getCell(size_t column) const {
        return column < m_Cells.size() ? m_Cells[column].get() : nullptr;
    }
    MemoCell* getCell(size_t column) { return column < m_Cells.size() ? m_Cells[column].get() : nullptr; }
};

enum class MemoAxis : uint8_t { columns = 0, rows = 1 };

// A range of rows or columns with the same size and format, including `m_nLast`.
struct MemoBand {
    static constexpr int16_t kNoFormat = 15;

    MemoAxis m_nAxis = MemoAxis::columns;
    int32_t m_nFirst = 0;
    int32_t m_nLast = 0;
    int16_t m_nFormat = kNoFormat;
    bool m_bHidden = false;
    int32_t m_nSize = 0;  // twips
};

struct MemoMerge {
    int32_t m_nFirstCol = 0;
    int32_t m_nFirstRow = 0;
    int32_t m_nLastCol = 0;
    int32_t m_nLastRow = 0;

    bool contains(int32_t row, int32_t column) const {
        return m_nFirstRow <= row && row <= m_nLastRow && m_nFirstCol <= column && column <= m_nLastCol;
    }
};

// Finds the merged range that covers a cell. Where ranges overlap, the one with the last start is used:
// further down, then further right.
class MemoMergeIndex {
public:
    void setMerges(std::vector<MemoMerge> merges);
    const std::vector<MemoMerge>& merges() const { return m_MergeList; }
    const MemoMerge* find(int32_t row, int32_t column) const;

private:
    std::vector<MemoMerge> m_MergeList;  // by first row, then first column
    std::vector<int32_t> m_LastRows;     // for each merge, the greatest last row up to it
};

class MemoItem : public MemoElementOf<MemoKind::table> {
public:
    uint16_t m_nDefaultColumnWidth = 255;  // twips
    uint16_t m_nDefaultRowHeight = 255;
    bool m_bShowsGridLines = false;
    bool m_bPrintsGridLines = false;
    bool m_bEmpty = false;
    uint8_t m_nSheetKind = 0;
    int32_t m_nSheetNumber = 0;              // not stored
    std::array<uint16_t, 4> m_ViewValues{};  // the sheet's, unchanged
    std::array<int32_t, 6> m_nMargin{};      // left, top, right and bottom, then those of header and footer
    RefString m_HeaderText;
    RefString m_FooterText;

    std::vector<MemoRow> m_Rows;
    std::vector<MemoBand> m_Bands;  // of each axis in ascending order
    MemoMergeIndex m_Merges;

    const MemoCell* getCell(int32_t row, int32_t column) const;
    const MemoMerge* getMergeAt(int32_t row, int32_t column) const { return m_Merges.find(row, column); }
    // The band that a row or column belongs to; null if it has the default size and is visible.
    const MemoBand* findBand(int32_t position, MemoAxis axis) const;
    // The index of the format that determines the cell's colour: its own, or else that of its row or column.
    int16_t getCellColour(int32_t row, int32_t column) const;

    void read(ByteReader record) override;
    void write(CStream& target) const override;
};

}  // namespace kx
