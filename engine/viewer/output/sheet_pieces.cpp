#include "engine/viewer/output/sheet_pieces.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

namespace {

// The range of rows or columns in one piece.
struct Stretch {
    int32_t first = 0;
    int32_t offset = 0;  // pixels of the first cell that are in the previous piece
    int32_t last = 0;
};

template <typename SizeOfCell>
std::vector<Stretch> Cut(int32_t count, int32_t paper, SizeOfCell sizeOf) {
    std::vector<Stretch> stretches;
    for (int32_t cell = 0; cell < count;) {
        const int32_t first = cell;
        int32_t used = sizeOf(cell++);
        if (used > paper) {
            for (int32_t offset = 0; offset < used; offset += paper)
                stretches.push_back({first, offset, first});
            continue;
        }
        while (cell < count && used + sizeOf(cell) <= paper) used += sizeOf(cell++);
        stretches.push_back({first, 0, cell - 1});
    }
    return stretches;
}

bool HasContent(const PageView& view, const MemoItem& table, const Stretch& rows, const Stretch& columns) {
    if (table.m_Rows.empty())
        return HasSheetContent(view, {rows.first, columns.first}, {rows.last, columns.last});
    for (int32_t row = rows.first; row <= rows.last; ++row) {
        for (int32_t column = columns.first; column <= columns.last; ++column)
            if (table.getCell(row, column)) return true;
    }
    return false;
}

}  // namespace

std::vector<GridPosition> CutSheetIntoPieces(const PageView& view, VxPoint paper) {
    const MemoItem* table = view.page ? view.page->getMainItem() : nullptr;
    if (!table || paper.x < 1 || paper.y < 1) return {};
    const std::vector<Stretch> rows = Cut(view.page->m_Header.m_nExtentY, paper.y, [&](int32_t row) {
        return GetCellPixelSize(view, {row, 0}).y;
    });
    const std::vector<Stretch> columns = Cut(view.page->m_Header.m_nExtentX, paper.x, [&](int32_t column) {
        return GetCellPixelSize(view, {0, column}).x;
    });

    std::vector<GridPosition> pieces;
    size_t needed = 0;
    for (const Stretch& across : columns) {
        for (const Stretch& down : rows) {
            GridPosition& piece = pieces.emplace_back(view.grid);
            piece.first = {down.first, across.first};
            piece.offset = {across.offset, down.offset};
            piece.count = {down.last + 1, across.last + 1};
            if (HasContent(view, *table, down, across)) needed = pieces.size();
        }
    }
    pieces.resize(needed);
    return pieces;
}

int32_t GetSheetPrintZoom(int32_t sheetWidth, std::optional<PageSize> paper) {
    constexpr int32_t kOwnSize = 100;
    constexpr double kTwipsPerCentimetre = 1440 / 2.54;
    constexpr double kNarrowest = 26, kWidest = 28;  // centimetres: about the length of a letter
    if (!paper || sheetWidth < 1) return kOwnSize;
    double zoom = kOwnSize;
    const double width = paper->width / kTwipsPerCentimetre;
    if (paper->width < sheetWidth)
        zoom *= static_cast<double>(paper->width) / sheetWidth;
    else if (paper->width > paper->height && width > kNarrowest && width < kWidest)
        zoom *= static_cast<double>(paper->width) / std::max(paper->height, 1);  // fills a landscape page
    return std::max(ToInt(zoom), 1);
}

}  // namespace kx
