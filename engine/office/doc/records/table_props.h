// One row of a table ([MS-DOC] 2.6.3). The paragraph that ends the row has these modifiers among its own.
// Lengths are twips.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/office/doc/records/paragraph_props.h"

namespace kx::doc {

// Nothing for a side with the padding of the table.
using CellPadding = std::array<std::optional<int16_t>, kSideCount>;

struct TableCellProps {
    enum TextFlow : uint8_t { lrtb = 0, tbrl = 1, btlr = 3, lrtbv = 4, tbrlv = 5 };
    enum VerticalMerge : uint8_t { fvmClear = 0, fvmMerge = 1, fvmRestart = 3 };

    int32_t width = 0;
    bool fMerged = false;  // into the cell before it
    uint8_t textFlow = lrtb;
    uint8_t vertMerge = fvmClear;
    uint8_t vertAlign = 0;  // top, centre, bottom
    bool fHideMark = false;
    std::array<BorderRecord, kSideCount> borders;
    BorderRecord tl2br;
    BorderRecord tr2bl;
    ShadingRecord shading;
    CellPadding padding;

    friend bool operator==(const TableCellProps&, const TableCellProps&) = default;
};

// The format that was chosen for a table, and the rows that it sets apart.
struct Tlp {
    static constexpr uint16_t kHdrRows = 0x20, kLastRow = 0x40, kNoRowBands = 0x200, kNoColBands = 0x400;
    static constexpr int16_t itlNone = 0, itlList1 = 24;

    int16_t itl = itlNone;
    uint16_t flags = 0;

    friend bool operator==(const Tlp&, const Tlp&) = default;
};

struct Tap {
    static constexpr size_t kMostCells = 63;
    static constexpr size_t kInsideHorizontal = 4, kInsideVertical = 5;  // among the borders

    uint16_t jc = jcLeft;
    bool isJcPhysical = false;  // left means left also for a right-to-left table
    int32_t left = 0;           // of the first cell, from the margin
    int16_t dxaGapHalf = 0;
    int16_t dyaRowHeight = 0;  // negative if it is exact
    bool fCantSplit = false;
    bool fTableHeader = false;
    bool fBiDi = false;
    Tlp tlp;
    std::vector<TableCellProps> cells;
    std::array<BorderRecord, kSideCount + 2> borders;
    CellPadding padding;

    AbsolutePosition position;
    std::array<int16_t, kSideCount> distances{};  // to the text around it

    bool floats() const { return position != AbsolutePosition(); }
    // Converts `jc` between the two ways to state it: as the table is seen, and relative to the side of its
    // first cell.
    uint16_t mirroredJc() const { return fBiDi && jc <= jcRight ? static_cast<uint16_t>(jcRight - jc) : jc; }
    friend bool operator==(const Tap&, const Tap&) = default;
};

// Ignores unknown modifiers, and cells that the row does not have.
void decodeTableSprm(Tap& tap, Sprm sprm);
// For a row with at most kMostCells. Writes borders and padding for each cell, and none for the table.
void encodeTableProps(const Tap& tap, PropertyBuffer& out);

}  // namespace kx::doc
