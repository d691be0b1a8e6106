// The format of a page's body: margins, and a grid of text areas through which the text runs. Up to 14 rows
// are one below the other, each divided into up to 14 columns of its own. Lengths are twips.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/numbers.h"

namespace kx {

class CFrame;

constexpr int32_t MillimetresToTwips(int32_t millimetres) { return MulDivRound(millimetres, 14400, 254); }

// A page's width and height. A new one is A4.
struct CPageSize {
    int32_t width = 11906;
    int32_t height = 16838;
    uint8_t paperCode = 4;
    bool landscape = false;

    friend bool operator==(const CPageSize&, const CPageSize&) = default;
};

enum class FlowDirection : uint8_t {
    leftToRight = 0,
    rightToLeft = 1,
    rightToLeftUnlessOverridden = 2,
};

struct PageColumn {
    int32_t width = 0;
    int32_t spacing = 0;     // after it
    uint8_t flowNumber = 0;  // its turn in the text, from 1 over all rows

    friend bool operator==(const PageColumn&, const PageColumn&) = default;
};

struct PageRow {
    int32_t height = 0;
    int32_t spacing = 0;  // below it
    std::vector<PageColumn> columns;

    friend bool operator==(const PageRow&, const PageRow&) = default;
};

struct LineSegment {
    VxPoint start;
    VxPoint end;
};

class CPageSetup {
public:
    static constexpr int kMaxRows = 14;
    static constexpr int kMaxColumns = 14;          // of a row
    static constexpr int32_t kColumnSpacing = 340;  // 6 mm
    static constexpr int32_t kNoColor = -1;

    // One column on A4.
    CPageSetup();

    int32_t marginTop;
    int32_t marginBottom;
    int32_t marginLeft;
    int32_t marginRight;
    std::vector<PageRow> rows;  // each has a column at least
    bool hasSeparator = true;   // a line between columns, if it has a colour
    uint8_t flag2 = 1;
    FlowDirection flowDirection = FlowDirection::leftToRight;
    bool flowOverride = false;  // see FlowDirection
    int32_t separatorColor = kNoColor;
    int32_t separatorStyle = -1;

    // Between the margins.
    int32_t getTextWidth(const CPageSize& page) const;
    int32_t getTextHeight(const CPageSize& page) const;

    int getRowCount() const { return static_cast<int>(rows.size()); }
    int getColumnCount(int row) const;  // 0 where there is no such row

    void setMarginsOnly(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // Also fits the first row and its first column between them.
    void setMargins(const CPageSize& page, int32_t left, int32_t top, int32_t right, int32_t bottom);

    // Divides a row (from 0) into equal columns; the row after the last is made. A count of 0 removes the row
    // and all after it.
    void setRowColumns(int row, int count, int32_t totalWidth, int32_t spacing);
    // The same between the margins, with rows from 1. Row 0 means every row.
    void setColumns(const CPageSize& page, int row, int count, int32_t spacing);
    // The first row, in the usual spacing.
    void setPageColumns(const CPageSize& page, int count);
    // Fits all rows and columns to a new page size. Without spacings they keep theirs.
    void resize(const CPageSize& page, int32_t rowSpacing = -1, int32_t columnSpacing = -1);
    // Makes one row of all, with the columns of the last.
    void mergeRows();
    void renumberFlow();

    // Row by row.
    std::vector<std::vector<VxRect>> getColumnRects() const;
    // The lines in the middle of the space below a row, and after a column. Nothing where there is none.
    std::optional<LineSegment> getRowSeparator(int row, int32_t pageWidth) const;
    std::optional<LineSegment> getColumnSeparator(int row, int column) const;
    // Whether the middle of a frame lies in a column.
    bool frameInColumn(const CFrame* frame) const;

    friend bool operator==(const CPageSetup&, const CPageSetup&) = default;
};

}  // namespace kx
