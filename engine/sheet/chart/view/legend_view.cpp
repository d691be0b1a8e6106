/*
 * Arranges the entries of a legend in cells, places the whole at its side of the chart and draws
 * it. The constructor derives all measures from the line height, layout then fills m_cells and
 * m_rect and takes the used strip from the plot's room, and draw reads both, so layout has to come
 * first. Cell i always belongs to entry i, because entries without room are dropped only from the
 * end. Cell boxes are relative to the padded corner of m_rect, so the legend can still move after
 * it is arranged.
 */
#include "engine/sheet/chart/view/legend_view.h"

namespace kx::chart {

namespace {

constexpr xlsChartItem kLegend{ItemKind::legend};
constexpr int32_t kMostLines = 3;  // of one entry

constexpr double kWidestShare = 0.4;    // of the chart, for a legend at its side
constexpr double kTallestShare = 0.35;  // for one above or below

}  // namespace

xlsChartLegendView::xlsChartLegendView(const ViewContext& context, std::vector<LegendEntry> entries)
    : m_context(context),
      m_model(context.chart.legend),
      m_entries(std::move(entries)),
      m_lineHeight(context.lineHeight(context.styleOf(m_model))),
      m_keySize(std::max(m_lineHeight * 9 / 20, 2)),
      m_padding(m_lineHeight / 4) {
    // Only visible lines need the long key; series that show just markers do with a square one. A
    // line height of 20 gives a key size of 9 and a padding of 5, so the column is 41 wide with
    // lines and 14 without.
    const bool hasLines = std::ranges::any_of(m_entries, [](const LegendEntry& entry) {
        return entry.key == LegendEntry::Key::line && entry.look.line.isVisible();
    });
    m_keyColumn = (hasLines ? 4 : 1) * m_keySize + m_padding;
}

Side xlsChartLegendView::side() const {
    switch (m_model.position) {
        case LegendPosition::bottom:
            return Side::bottom;
        case LegendPosition::top:
            return Side::top;
        case LegendPosition::left:
            return Side::left;
        default:
            // A legend in the corner counts as one at the right; layout then moves it to the top.
            return Side::right;
    }
}

TextStyle xlsChartLegendView::styleOf(const LegendEntry& entry) const {
    xlsChartText format = m_model;
    // An entry's format overrides just the font and the colour; the rest stays as in the legend.
    if (entry.format && entry.format->fontIndex) format.fontIndex = entry.format->fontIndex;
    if (entry.format && entry.format->color) format.color = entry.format->color;
    return {m_context.styleOf(format).font, sheet::TextAlignX::left};
}

// ---- Arranging

bool xlsChartLegendView::arrangeInOneRow(int32_t width) {
    m_cells.clear();
    int32_t x = 0, height = 0;
    for (const LegendEntry& entry : m_entries) {
        TextBlock text(m_context.painter, styleOf(entry), entry.text, TextBlock::kAnyLength, kMostLines);
        const int32_t cellWidth = m_keyColumn + text.size().width;
        // The gap is added after this test, so the last entry needs none. On failure m_cells is
        // left partly filled, and the caller has to arrange a grid, which clears it.
        if (x + cellWidth > width) return false;
        height = std::max({height, text.size().height, m_lineHeight});
        m_cells.push_back({std::move(text), {x, 0, cellWidth, 0}});
        x += cellWidth + m_lineHeight * 3 / 4;
    }
    for (Cell& cell : m_cells) cell.box.height = height;
    return true;
}

// If the entries do not all fit, first the gaps between rows are reduced, then the lines of their texts.
void xlsChartLegendView::arrangeInGrid(Size room, int32_t columns) {
    const int32_t count = static_cast<int32_t>(m_entries.size()), rows = (count + columns - 1) / columns;
    const int32_t gap = columns > 1 ? m_lineHeight / 2 : 0;
    // The last column has no gap, so one is added to the width before dividing. For a width of
    // 300, three columns, a gap of 10 and a key column of 14, this is 310 / 3 - 10 - 14 = 79.
    const int32_t textWidth = std::max((room.width + gap) / columns - gap - m_keyColumn, 1);
    const int32_t lines = std::clamp(room.height / rows / m_lineHeight, 1, kMostLines);

    m_cells.clear();
    Size cell{0, m_lineHeight};
    for (const LegendEntry& entry : m_entries) {
        m_cells.push_back({{m_context.painter, styleOf(entry), entry.text, textWidth, lines}});
        cell.width = std::max(cell.width, m_keyColumn + m_cells.back().text.size().width);
        cell.height = std::max(cell.height, m_cells.back().text.size().height);
    }
    const int32_t pitch = std::clamp(room.height / rows, cell.height, cell.height + m_lineHeight * 2 / 5);
    // At least one row stays, however low the room. With a height of 50, a pitch of 20 and three
    // columns, 6 of 7 entries are shown.
    const int32_t shown = std::min(count, std::max(room.height / pitch, 1) * columns);
    m_cells.erase(m_cells.begin() + shown, m_cells.end());
    for (int32_t i = 0; i < shown; ++i) {
        m_cells[i].box = {i % columns * (cell.width + gap), i / columns * pitch, cell.width, pitch};
    }
}

int32_t xlsChartLegendView::widestText() const {
    int32_t widest = 0;
    for (const LegendEntry& entry : m_entries) {
        widest = std::max(widest, TextBlock(m_context.painter, styleOf(entry), entry.text).size().width);
    }
    return widest;
}

bool xlsChartLegendView::isCut() const {
    // Compares only entries that have a cell; dropped ones do not count as cut.
    for (size_t i = 0; i < m_cells.size(); ++i)
        if (m_cells[i].text.text() != m_entries[i].text) return true;
    return false;
}

Size xlsChartLegendView::arrange(Size room, bool inRows) {
    const auto count = static_cast<int32_t>(m_entries.size());
    if (!inRows || !arrangeInOneRow(room.width)) {
        const int32_t widest = widestText();
        const int32_t gap = m_lineHeight / 2;
        // Needs at least one entry, or the upper limit would be below the lower one; layout
        // returns early for an empty legend.
        const int32_t fitting = std::clamp((room.width + gap) / (m_keyColumn + widest + gap + 1), 1, count);
        const int32_t rows =
            inRows ? (count + fitting - 1) / fitting : std::max(room.height / m_lineHeight, 1);
        // Evens out the rows: 4 entries where 3 would fit side by side take 2 rows, hence 2
        // columns, not 3 and a single one. Beside the plot, the rows follow from the height, and
        // further columns are added only when one is too short.
        arrangeInGrid(room, std::min((count + rows - 1) / rows, fitting));
    }
    return extent();
}

Size xlsChartLegendView::extent() const {
    SheetRect taken = m_cells.front().box;
    for (const Cell& cell : m_cells) taken.unionWith(cell.box);
    return {taken.width, taken.height};
}

Size xlsChartLegendView::arrangeAboveOrBelow(Size room) {
    constexpr int32_t kShortestText = 3;  // in line heights

    const Size taken = arrange(room, true);
    if (m_cells.size() == m_entries.size()) return taken;
    // Rather all names, cut short, than some of them.
    const auto count = static_cast<int32_t>(m_entries.size());
    const int32_t rows = std::max(room.height / m_lineHeight, 1);
    // Assumes texts of three line heights plus one more for spacing: with a line height of 20 and
    // a key column of 14, a width of 300 allows 300 / 94 = 3 columns.
    const int32_t fitting = std::max(room.width / (m_keyColumn + (kShortestText + 1) * m_lineHeight), 1);
    arrangeInGrid(room, std::min((count + rows - 1) / rows, fitting));
    return extent();
}

void xlsChartLegendView::spread(Size taken, Size room) {
    const auto inFirst = [&](int32_t SheetRect::*start) {
        return static_cast<int32_t>(
            std::ranges::count(m_cells, 0, [&](const Cell& cell) { return cell.box.*start; }));
    };
    // Cells at y = 0 form the first row and those at x = 0 the first column, so counting them
    // gives the grid. This has to precede the offsets below, which move cells away from 0.
    const int32_t columns = inFirst(&SheetRect::y), rows = inFirst(&SheetRect::x);
    const double spareX = 1.0 * (room.width - taken.width) / columns;
    const double spareY = 1.0 * (room.height - taken.height) / rows;
    for (int32_t i = 0; i < std::ssize(m_cells); ++i) {
        // Half a share goes before the first column and half behind the last: 30 spare pixels over
        // 3 columns shift them by 5, 15 and 25.
        m_cells[i].box.offset(ToInt(spareX * (i % columns + 0.5)), ToInt(spareY * (i / columns + 0.5)));
    }
}

Size xlsChartLegendView::manualSize(Size automatic) const {
    const SheetRect& area = m_context.area;
    const SheetRect rect =
        m_context.applyManualLayout(m_model.layout, {area.x, area.y, automatic.width, automatic.height});
    return {rect.width, rect.height};
}

void xlsChartLegendView::layout(SheetRect& room) {
    if (m_entries.empty()) return;
    const SheetRect& area = m_context.area;
    const bool isBeside = IsLeftOrRight(side());
    const auto inside = [&](Size size) {
        return Size{size.width - 2 * m_padding, size.height - 2 * m_padding};
    };

    Size size = isBeside ? Size{ToInt(area.width * kWidestShare), room.height}
                         : Size{room.width, ToInt(area.height * kTallestShare)};
    // Also needed for a size set by hand, as manualSize falls back on it for what the file leaves
    // open.
    const Size needed = isBeside ? arrange(inside(size), false) : arrangeAboveOrBelow(inside(size));
    size = {std::min(needed.width + 2 * m_padding, size.width),
            std::min(needed.height + 2 * m_padding, size.height)};
    if (!m_model.layout.isAutoSize()) {
        size = manualSize(size);
        const bool hasRoomForColumn = std::ssize(m_entries) * m_lineHeight <= size.height;
        const auto arrangeInside = [&] {
            // Allows more than inside() does, with one padding less in width and none taken from
            // the height, so that a tight size cuts fewer texts.
            return arrange({size.width - m_padding, size.height}, !hasRoomForColumn);
        };
        Size taken = arrangeInside();
        if (isBeside && isCut()) {
            // The program that set the size may have used a narrower font.
            const int32_t widest = m_keyColumn + widestText() + 2 * m_padding;
            size.width = std::max(size.width, std::min(widest, ToInt(area.width * kWidestShare)));
            taken = arrangeInside();
        }
        spread(taken, inside(size));
    }

    m_rect = RectBeside(EdgeOf(room, side()), Opposite(side()), 0, size);
    if (m_model.position == LegendPosition::corner) m_rect.y = room.y;
    // Kept because the plot gives way to the automatic place, even if the legend is then moved by
    // hand.
    const SheetRect automatic = m_rect;
    m_rect = m_context.applyManualLayout(m_model.layout, m_rect);
    // Only the position is taken from the manual layout; the size must stay the one the cells were
    // arranged for.
    m_rect = MovedInto({m_rect.x, m_rect.y, size.width, size.height}, area);
    if (!m_model.overlay)
        CutSide(room, side(), (isBeside ? automatic.width : automatic.height) + m_context.inset);
}

// ---- Drawing

void xlsChartLegendView::draw() const {
    if (m_cells.empty()) return;
    m_context.scene.addRect(kLegend, m_model.frame, m_rect);
    for (size_t i = 0; i < m_cells.size(); ++i) {
        const auto& [text, box] = m_cells[i];
        const Point start{1.0 * m_rect.x + m_padding + box.x, m_rect.y + m_padding + CentreOf(box).y};
        const double keyLength = m_keyColumn - m_padding;
        DrawLegendKey(m_context, kLegend, m_entries[i], start + Point{keyLength / 2, 0}, m_keySize,
                      keyLength);
        // The scene centres texts, so half the width is added to align them at the left.
        m_context.scene.addText(kLegend, text, start + Point{m_keyColumn + text.size().width / 2.0, 0});
    }
}

}  // namespace kx::chart
