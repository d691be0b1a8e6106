// The table of a page: a sheet of a workbook, or the grid of a document that is shown cell by cell. Rows and
// columns count from 0.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

// From this character on the text has this font.
struct MemoFontRun {
    uint16_t position = 0;
    uint16_t fontIndex = 0;
};

// The text of a cell is marked as any other: see MemoMark.
struct MemoCell : MemoText {
    static constexpr uint16_t kFormatMask = 0x0FFF;

    uint16_t format = 0;  // its lower 12 bits are an index in MemoObject::formats
    bool isValue = false;
    uint16_t valueKind = 0;
    std::vector<MemoFontRun> fontRuns;
};

struct MemoRow {
    std::vector<std::unique_ptr<MemoCell>> cells;  // null for an empty cell

    const MemoCell* getCell(size_t column) const {
        return column < cells.size() ? cells[column].get() : nullptr;
    }
    MemoCell* getCell(size_t column) { return column < cells.size() ? cells[column].get() : nullptr; }
};

enum class MemoAxis : uint8_t { columns = 0, rows = 1 };

// Neighbouring rows or columns that share their size and format; `last` is included.
struct MemoBand {
    static constexpr int16_t kNoFormat = 15;

    MemoAxis axis = MemoAxis::columns;
    int32_t first = 0;
    int32_t last = 0;
    int16_t format = kNoFormat;
    bool isHidden = false;
    int32_t size = 0;  // twips
};

struct MemoMerge {
    int32_t firstColumn = 0;
    int32_t firstRow = 0;
    int32_t lastColumn = 0;
    int32_t lastRow = 0;

    bool contains(int32_t row, int32_t column) const {
        return firstRow <= row && row <= lastRow && firstColumn <= column && column <= lastColumn;
    }
};

// Finds the merged range that covers a cell. Where ranges overlap, the one that starts last wins: further
// down, then further right.
class MemoMergeIndex {
public:
    void setMerges(std::vector<MemoMerge> merges);
    const std::vector<MemoMerge>& merges() const { return m_merges; }
    const MemoMerge* find(int32_t row, int32_t column) const;

private:
    std::vector<MemoMerge> m_merges;  // by first row, then first column
    std::vector<int32_t> m_lastRows;  // the greatest last row of the merges up to each
};

class MemoItem : public MemoElementOf<MemoKind::table> {
public:
    uint16_t defaultColumnWidth = 255;  // twips
    uint16_t defaultRowHeight = 255;
    bool showsGridLines = false;
    bool printsGridLines = false;
    bool isEmpty = false;
    uint8_t sheetKind = 0;
    int32_t sheetNumber = 0;               // not stored
    std::array<uint16_t, 4> viewValues{};  // the sheet's, unchanged
    std::array<int32_t, 6> margins{};      // left, top, right and bottom, then those of header and footer
    RefString headerText;
    RefString footerText;

    std::vector<MemoRow> rows;
    std::vector<MemoBand> bands;  // of each axis in ascending order
    MemoMergeIndex merges;

    const MemoCell* getCell(int32_t row, int32_t column) const;
    const MemoMerge* getMergeAt(int32_t row, int32_t column) const { return merges.find(row, column); }
    // The band that a row or column belongs to; null means the default size, and visible.
    const MemoBand* findBand(int32_t position, MemoAxis axis) const;
    // The format that gives the cell its colour: its own, or else that of its row or column.
    int16_t getCellColour(int32_t row, int32_t column) const;

    void read(ByteReader record) override;
    void write(CStream& target) const override;
};

}  // namespace kx
