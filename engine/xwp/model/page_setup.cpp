/*
 * Divides the body of a page into a grid of rows and columns, and turns that grid into rectangles
 * and separator lines. Only sizes are stored, each with the space behind it; positions are added
 * up afresh from the top left margin whenever they are asked for. The column setters and resize
 * share lengths out equally, so uneven widths do not survive them. Flow numbers are stored as
 * well: after setRowColumns or setColumns the caller has to run renumberFlow, which setPageColumns
 * and mergeRows do themselves.
 */
#include "engine/xwp/model/page_setup.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/page.h"

namespace kx {

namespace {

// Shares out a length among equal parts with a space between them; the first ones take what is left over.
template <typename SetPart>
void ShareOut(int32_t length, int count, int32_t spacing, SetPart setPart) {
    // 64 bits keep the spaces from overflowing. A length of 1001 in 3 parts with spacing 20 leaves
    // 961, shared out as 321, 320 and 320. The last part gets a spacing of 0.
    const int64_t room = length - int64_t{spacing} * (count - 1);
    for (int i = 0; i < count; ++i) {
        const int64_t part = room / count + (i < room % count ? 1 : 0);
        setPart(i, static_cast<int32_t>(part), i + 1 < count ? spacing : 0);
    }
}

}  // namespace

CPageSetup::CPageSetup() : rows(1) {
    // setMargins writes to the first column of the first row, so both must exist before it runs.
    rows[0].columns.resize(1);
    setMargins(CPageSize(), MillimetresToTwips(30), MillimetresToTwips(20), MillimetresToTwips(30),
               MillimetresToTwips(15));
}

int32_t CPageSetup::getTextWidth(const CPageSize& page) const {
    return WrapSub(WrapSub(page.width, marginLeft), marginRight);
}
int32_t CPageSetup::getTextHeight(const CPageSize& page) const {
    return WrapSub(WrapSub(page.height, marginTop), marginBottom);
}

int CPageSetup::getColumnCount(int row) const {
    return row >= 0 && row < getRowCount() ? static_cast<int>(rows[row].columns.size()) : 0;
}

void CPageSetup::setMarginsOnly(int32_t left, int32_t top, int32_t right, int32_t bottom) {
    marginLeft = left;
    marginTop = top;
    marginRight = right;
    marginBottom = bottom;
}

// Other rows and columns keep their sizes; a larger grid needs resize to fit the new margins.
void CPageSetup::setMargins(const CPageSize& page, int32_t left, int32_t top, int32_t right, int32_t bottom) {
    setMarginsOnly(left, top, right, bottom);
    if (rows.empty()) return;
    rows[0].height = getTextHeight(page);
    rows[0].columns[0].width = getTextWidth(page);
}

// ---- Rows and columns

void CPageSetup::setRowColumns(int row, int count, int32_t totalWidth, int32_t spacing) {
    if (row < 0 || row > getRowCount() || row >= kMaxRows) return;
    // For row 0 this leaves no rows at all, a state that setMargins and resize test for.
    if (count <= 0) return rows.resize(row);
    if (row == getRowCount()) rows.emplace_back();
    rows[row].columns.resize(std::min(count, kMaxColumns));
    // Shares by the count after the limit: 20 requested columns become 14, and these fill the
    // whole width.
    ShareOut(totalWidth, getColumnCount(row), spacing, [&](int i, int32_t width, int32_t after) {
        rows[row].columns[i].width = width;
        rows[row].columns[i].spacing = after;
    });
}

void CPageSetup::setColumns(const CPageSize& page, int row, int count, int32_t spacing) {
    const int32_t width = getTextWidth(page);
    if (row > 0) return setRowColumns(row - 1, count, width, spacing);
    // When there are no rows, this still runs for row 0 and makes it.
    for (int i = std::max(getRowCount(), 1) - 1; i >= 0; --i) setRowColumns(i, count, width, spacing);
}

void CPageSetup::setPageColumns(const CPageSize& page, int count) {
    setColumns(page, 1, count, kColumnSpacing);
    // A new count in the first row shifts the numbers of all later rows.
    renumberFlow();
}

void CPageSetup::resize(const CPageSize& page, int32_t rowSpacing, int32_t columnSpacing) {
    if (rows.empty()) return;
    // Rows become equally high, whatever they were before. Without a given spacing that of the
    // first row serves for all.
    ShareOut(getTextHeight(page), getRowCount(), rowSpacing < 0 ? rows[0].spacing : rowSpacing,
             [&](int i, int32_t height, int32_t after) {
                 rows[i].height = height;
                 rows[i].spacing = after;
             });
    for (int i = 0; i < getRowCount(); ++i) {
        // Must be read before setRowColumns overwrites it.
        int32_t spacing = columnSpacing < 0 ? rows[i].columns[0].spacing : columnSpacing;
        setRowColumns(i, getColumnCount(i), getTextWidth(page), spacing);
    }
}

void CPageSetup::mergeRows() {
    if (getRowCount() < 2) return;
    PageRow merged = rows.back();
    merged.height = merged.spacing = 0;
    // Spaces count too: rows of 5000 with 200 below and 3000 with 0 give 8200.
    for (const PageRow& row : rows) merged.height = WrapAdd(merged.height, WrapAdd(row.height, row.spacing));
    rows = {merged};
    renumberFlow();
}

void CPageSetup::renumberFlow() {
    bool fromRight = flowDirection == FlowDirection::rightToLeft ||
                     (flowDirection == FlowDirection::rightToLeftUnlessOverridden && !flowOverride);
    uint8_t number = 0;
    for (PageRow& row : rows) {
        // The columns are stored from left to right, so they are turned round only for the
        // counting. From the right, rows of 2 and 3 columns get 2 1 and 5 4 3.
        if (fromRight) std::reverse(row.columns.begin(), row.columns.end());
        for (PageColumn& column : row.columns) column.flowNumber = ++number;
        if (fromRight) std::reverse(row.columns.begin(), row.columns.end());
    }
}

// ---- Geometry

std::vector<std::vector<VxRect>> CPageSetup::getColumnRects() const {
    std::vector<std::vector<VxRect>> rects;
    int32_t y = marginTop;
    for (const PageRow& row : rows) {
        int32_t x = marginLeft;
        rects.emplace_back();
        for (const PageColumn& column : row.columns) {
            rects.back().push_back({x, y, WrapAdd(x, column.width), WrapAdd(y, row.height)});
            x = WrapAdd(rects.back().back().right, column.spacing);
        }
        y = WrapAdd(WrapAdd(y, row.height), row.spacing);
    }
    return rects;
}

std::optional<LineSegment> CPageSetup::getRowSeparator(int row, int32_t pageWidth) const {
    if (row < 0 || row >= getRowCount()) return std::nullopt;
    const int32_t y = WrapAdd(getColumnRects()[row][0].bottom, rows[row].spacing / 2);
    return LineSegment{{marginLeft, y}, {WrapSub(pageWidth, marginRight), y}};
}

std::optional<LineSegment> CPageSetup::getColumnSeparator(int row, int column) const {
    // getColumnCount gives 0 for a row that does not exist, so this covers a wrong row too.
    if (column < 0 || column >= getColumnCount(row)) return std::nullopt;
    VxRect rect = getColumnRects()[row][column];
    // On new A4 with two columns, the first ends at 1701 + 4082 = 5783; half of 340 more gives
    // 5953, the middle of the page.
    const int32_t x = WrapAdd(rect.right, rows[row].columns[column].spacing / 2);
    return LineSegment{{x, rect.top}, {x, rect.bottom}};
}

bool CPageSetup::frameInColumn(const CFrame* frame) const {
    if (!frame || !frame->m_pPage) return false;
    // A centre in the space between columns counts as outside, even if the frame overlaps both.
    const VxPoint center = frame->m_rcFrame.center();
    for (const auto& row : getColumnRects()) {
        for (const VxRect& column : row) {
            if (column.containsPoint(center)) return true;
        }
    }
    return false;
}

}  // namespace kx
