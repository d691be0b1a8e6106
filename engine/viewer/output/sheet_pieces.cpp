/*
 * Plans how a sheet is printed: which cells go on which paper, and at what zoom. Rows and columns
 * are cut separately into stretches by their pixel sizes; each pair of a row stretch and a column
 * stretch then becomes a piece, which is a copy of the view's grid with its own cells. Two of the
 * zoom functions calculate from whole sizes, while the last measures cell by cell as the cutting
 * does.
 */
#include "engine/viewer/output/sheet_pieces.h"

#include <algorithm>
#include <numeric>

#include "engine/common/numbers.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/view/grid_scroll.h"

namespace kx {

namespace {

// The range of rows or columns in one piece.
struct Stretch {
    int32_t first = 0;
    int32_t offset = 0;  // pixels of the first cell that are in the previous piece
    // Included in the piece, unlike the end indexes that the functions here take, so a piece ends
    // at `last + 1`.
    int32_t last = 0;
};

// From `cell` to before `end`.
std::vector<Stretch> Cut(const PageView& view, MemoAxis axis, int32_t cell, int32_t end, int32_t wholePaper,
                         const SheetPaging& paging) {
    const int32_t endOfTitles = paging.firstTitle + paging.titleCount;
    const std::vector<int32_t> sizes = GetCellPixelSizes(view, axis, std::max(end, endOfTitles));
    int32_t besideTitles = wholePaper;
    for (int32_t title = paging.firstTitle; title < endOfTitles; ++title) besideTitles -= sizes[title];
    // Leaves at least a quarter of the paper, rounded up, beside the titles: with 1000 pixels and
    // titles of 900 it is 250, not 100. The result is at least 1; with 0 the loop over a large
    // cell would not advance.
    besideTitles = std::max(besideTitles, (wholePaper - 1) / 4 + 1);

    std::vector<Stretch> stretches;
    while (cell < end) {
        // A stretch that begins before the end of the titles has the whole paper; later ones leave
        // room for the titles.
        const int32_t paper = cell >= endOfTitles ? besideTitles : wholePaper;
        const int32_t first = cell;
        int32_t used = sizes[cell++];
        if (used > paper) {
            // A cell of 250 pixels on a paper of 100 gives the offsets 0, 100 and 200. The next
            // cell begins a new stretch, even if the last part leaves room.
            for (int32_t offset = 0; offset < used; offset += paper)
                stretches.push_back({first, offset, first});
            continue;
        }
        // The first cell is taken without looking for a break, so a break before it makes no empty
        // stretch. With cells of 40 pixels on a paper of 100, two fit and the third begins the
        // next stretch.
        while (cell < end && !paging.breaks.contains(cell) && used + sizes[cell] <= paper)
            used += sizes[cell++];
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
    // `count` is used as the row and column after the last, not as a number of cells; the pieces
    // are filled in the same way.
    const auto& [first, end] = std::pair(view.grid.first, view.grid.count);
    const SheetPages pages = GetSheetPaging(view);
    const std::vector<Stretch> rows = Cut(view, MemoAxis::rows, first.row, end.row, paper.y, pages.rows);
    const std::vector<Stretch> columns =
        Cut(view, MemoAxis::columns, first.column, end.column, paper.x, pages.columns);

    std::vector<GridPosition> pieces;
    size_t needed = 0;
    const auto add = [&](const Stretch& down, const Stretch& across) {
        GridPosition& piece = pieces.emplace_back(view.grid);
        piece.first = {down.first, across.first};
        // Horizontal first, whereas `first` and `count` begin with the row.
        piece.offset = {across.offset, down.offset};
        piece.count = {down.last + 1, across.last + 1};
        // Only the empty pieces after this one are dropped; an empty one between two filled ones
        // stays.
        if (HasContent(view, *table, down, across)) needed = pieces.size();
    };
    if (pages.goAcrossFirst) {
        for (const Stretch& down : rows)
            for (const Stretch& across : columns) add(down, across);
    } else {
        for (const Stretch& across : columns)
            for (const Stretch& down : rows) add(down, across);
    }
    pieces.resize(needed);
    return pieces;
}

int32_t GetSheetPrintZoom(int32_t sheetWidth, std::optional<PageSize> paper) {
    constexpr int32_t kOwnSize = 100;
    constexpr double kTwipsPerCentimetre = 1440 / 2.54;
    constexpr double kNarrowest = 26, kWidest = 28;  // centimetres: about the length of a letter
    if (!paper || sheetWidth < 1) return kOwnSize;
    const double width = paper->width / kTwipsPerCentimetre;
    const double fitting = static_cast<double>(paper->width) / sheetWidth;
    // A sheet that could not be read then keeps its size.
    constexpr double kLeastScale = 0.5;
    // A sheet 15000 twips wide on a paper of 12000 gets 80 percent. One of 30000 would need 40, so
    // it stays at 100 and is cut.
    double scale = fitting < kLeastScale ? 1 : std::min(fitting, 1.0);
    // Only here is a narrow sheet enlarged, at most by the paper's ratio of width to height: 15840
    // by 12240 twips is 27.94 centimetres wide and allows a scale of up to 1.29.
    if (fitting > 1 && paper->width > paper->height && width > kNarrowest && width < kWidest)
        scale = std::min(fitting, static_cast<double>(paper->width) / std::max(paper->height, 1));
    return ToInt(kOwnSize * scale);
}

std::optional<int32_t> GetSheetPrintZoom(PageSize sheet, PageSize paper, const SheetScaling& scaling) {
    constexpr int32_t kLeast = 10, kMost = 400;
    if (scaling.pagesWide <= 0 && scaling.pagesHigh <= 0) {
        if (scaling.percent == 100) return {};
        // Our columns may be a little wider than where the scale was chosen.
        constexpr double kLittle = 0.8;
        const int32_t wanted = std::clamp(scaling.percent, kLeast, kMost);
        const int32_t fitting = ToInt(100.0 * paper.width / std::max(sheet.width, 1));
        // If 80 percent is wanted and 70 fits, 70 is taken. If only 60 fits, that is below the
        // limit of 64, so the zoom stays at 80 and the sheet takes more pages.
        return fitting < wanted && fitting > wanted * kLittle ? fitting : wanted;
    }
    // Beginning at 1 means that a page limit never enlarges the sheet. One 30000 wide, limited to
    // two pages of 12000, gets 80 percent. The stricter direction decides.
    double fitting = 1;
    if (scaling.pagesWide > 0 && sheet.width > 0)
        fitting = std::min(fitting, 1.0 * paper.width * scaling.pagesWide / sheet.width);
    if (scaling.pagesHigh > 0 && sheet.height > 0)
        fitting = std::min(fitting, 1.0 * paper.height * scaling.pagesHigh / sheet.height);
    // At this lower bound the sheet may need more pages than the setup asks for.
    return std::max(ToInt(100 * fitting), kLeast);
}

// `view` is a copy that the lambdas refer to, so each lower zoom is measured anew and the caller's
// view keeps its own.
int32_t GetZoomForWholePixels(PageView view, std::span<const GridPosition> areas, VxPoint room) {
    const auto needsLess = [&](MemoAxis axis, int32_t length, int32_t first, int32_t end, int32_t most) {
        if (TwipsToPixels(length, view.dpi, view.zoom) > most) return false;
        const std::vector<int32_t> sizes = GetCellPixelSizes(view, axis, end);
        // Ten columns of 10.6 pixels are 106 together, but 110 when each is rounded to 11; if the
        // room is 108, the zoom must go down.
        return std::accumulate(sizes.begin() + first, sizes.end(), int64_t{0}) > most;
    };
    const auto needsLessFor = [&](const GridPosition& area) {
        const auto& [first, end] = std::pair(area.first, area.count);
        return needsLess(MemoAxis::columns, area.pageSize.width, first.column, end.column, room.x) ||
               needsLess(MemoAxis::rows, area.pageSize.height, first.row, end.row, room.y);
    };
    while (view.zoom > 1 && std::ranges::any_of(areas, needsLessFor)) --view.zoom;
    return view.zoom;
}

}  // namespace kx
