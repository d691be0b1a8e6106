/*
 * Scrolls the grid so that a given cell is seen, and within a cell larger than the screen the
 * current match or else the text itself. ShowCell first picks the row to begin with, then has
 * PlaceCellText work out an offset into the cell. For that the text is laid out with the cell's
 * own size, font and alignment, and the resulting rectangle is centred as far as the cell's edges
 * allow.
 */
#include "engine/viewer/find/cell_text_place.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/text_box.h"
#include "engine/sheet/style/xf.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

namespace {

// Including the cells that it is merged with.
VxPoint SizeOfCell(const PageView& view, const MemoItem& table, GridPosition::Cell cell) {
    const MemoMerge* merge = table.getMergeAt(cell.row, cell.column);
    if (!merge) return GetCellPixelSize(view, cell);
    VxPoint size;
    // The heights are added up along the first column and the widths along the first row, with
    // both ends included: rows 2 to 4 add three heights.
    for (int32_t row = merge->m_nFirstRow; row <= merge->m_nLastRow; ++row)
        size.y += GetCellPixelSize(view, {row, merge->m_nFirstCol}).y;
    for (int32_t column = merge->m_nFirstCol; column <= merge->m_nLastCol; ++column)
        size.x += GetCellPixelSize(view, {merge->m_nFirstRow, column}).x;
    return size;
}

// The alignment of the cell's text.
TextBoxStyle StyleOf(const MemoCell& cell, const MemoFormatRecord& format) {
    using Horizontal = TextBoxStyle::Horizontal;
    using Vertical = TextBoxStyle::Vertical;
    using sheet::HorizontalAlign, sheet::VerticalAlign;
    constexpr uint16_t kNumber = 2;

    TextBoxStyle style;
    const VerticalAlign down{format.verticalAlign};
    const bool fillsHeight = down == VerticalAlign::justify || down == VerticalAlign::distributed;
    if (down == VerticalAlign::center || fillsHeight) style.vertical = Vertical::centre;
    if (down == VerticalAlign::bottom) style.vertical = Vertical::bottom;

    const HorizontalAlign across{format.horizontalAlign};
    if (across == HorizontalAlign::center || across == HorizontalAlign::centerAcross)
        style.horizontal = Horizontal::centre;
    // Under general alignment a value goes to the right, while other content keeps the default of
    // the style.
    if (across == HorizontalAlign::right || (across == HorizontalAlign::general && cell.m_bValue) ||
        (cell.m_bValue && cell.m_nValueKind == kNumber))
        style.horizontal = Horizontal::right;
    // Text that fills the height is also wrapped, whatever its horizontal alignment is.
    const bool isJustified =
        fillsHeight || across == HorizontalAlign::justify || across == HorizontalAlign::distributed;
    style.wraps = style.keepsWords = format.wrapsText || isJustified;
    return style;
}

CTextMeasure FontOf(const PageView& view, const MemoCell& cell, const MemoFormatRecord& format) {
    constexpr int32_t kUsualSize = 200;
    // The first font run stands for the whole cell, so a text in several fonts is measured with
    // the first one. Without runs the format's font is used.
    const size_t index = cell.m_FontRuns.empty() ? format.fontIndex : cell.m_FontRuns.front().fontIndex;
    const MemoFontRecord* record = view.document->getFont(index);
    CTextMeasure font;
    if (record) font.setFaceName(record->m_FaceName);
    // With no font record the text is measured plain at 200 twips, which are 10 points.
    font.setFont(TwipsToPixels(record ? record->m_nSize : kUsualSize, view.dpi, view.zoom),
                 record && record->m_bBold, false, false, record && record->m_bItalic);
    return font;
}

std::vector<TextRange> CurrentMatch(const MemoCell& cell) {
    std::vector<TextRange> ranges;
    for (size_t i = 0; i < cell.m_Text.size(); ++i) {
        const auto index = static_cast<int32_t>(i);
        // Each marked character gets a range of its own with first and last equal: marks on 3 and
        // 4 give {3, 3} and {4, 4}.
        if (cell.getMark(i) == kMemoCurrent) ranges.push_back({index, index});
    }
    return ranges;
}

// How far the cell has to be scrolled to show its text.
VxPoint PlaceCellText(const PageView& view, const MemoItem& table, GridPosition::Cell place) {
    const VxPoint size = SizeOfCell(view, table, place), screen = ScreenSizeOf(view);
    const MemoCell* cell = table.getCell(place.row, place.column);
    // An empty cell, or one that fits on the screen both ways, needs no offset.
    if (!cell || cell->m_Text.empty() || (size.x <= screen.x && size.y <= screen.y)) return {};

    const MemoFormatRecord* known = view.document->getFormat(cell->m_nFormat & MemoCell::kFormatMask);
    const MemoFormatRecord format = known ? *known : MemoFormatRecord();
    CTextMeasure font = FontOf(view, *cell, format);
    TextBoxStyle style = StyleOf(*cell, format);
    // A tenth more than the font size, rounded down: 20 gives 22, and 15 gives 16.
    style.lineHeight = font.getFontSize() * 11 / 10;
    // Nothing is to be seen of this drawing; it is done for the layout it returns.
    RasterPainter nowhere;
    const std::vector<TextRange> match = CurrentMatch(*cell);
    const TextBoxLayout text =
        drawTextBox(nowhere, font, {0, 0, size.x, size.y}, style, cell->m_Text, {.selected = match});
    const VxRect target = text.firstSelected.value_or(text.bounds);
    const auto offset = [](int32_t first, int32_t last, int32_t whole, int32_t seen) {
        // Puts the middle of the target in the middle of the screen. For 600 to 640 in a cell of
        // 1000 on a screen of 400 that is 420, within the limits 0 and 600. The max keeps the
        // upper limit from falling below 0 where the cell is smaller than the screen.
        return std::clamp((first + last - seen) / 2, 0, std::max(whole - seen, 0));
    };
    return {offset(target.left, target.right, size.x, screen.x),
            offset(target.top, target.bottom, size.y, screen.y)};
}

}  // namespace

void ShowCell(PageView& view, GridPosition::Cell cell) {
    const MemoItem* table = view.page ? view.page->getMainItem() : nullptr;
    if (!table) return;
    const int32_t half = ScreenSizeOf(view).y / 2;
    int32_t first = cell.row;
    // Rows above are added until more than half the screen is filled. With a half of 300 and rows
    // of 100, the grid starts three rows above the cell. A cell taller than half the screen is
    // itself the first row.
    int32_t height = GetCellPixelSize(view, cell).y;
    while (first > 0 && height <= half) height += GetCellPixelSize(view, {--first, cell.column}).y;

    view.grid.first = {first, cell.column};
    // A vertical offset arises just for a cell taller than the screen, and such a cell is the
    // first row, so the offset counts from its own top.
    view.grid.offset = PlaceCellText(view, *table, cell);
    ScrollGridBy(view, {});
}

}  // namespace kx
