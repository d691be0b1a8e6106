/*
 * Prepares the titles of the chart, its axes and their display units in two steps, so that the
 * plot can be sized between them. The static functions choose style and text, measure the text
 * within shares of the chart's area, and return nothing where no title is to be shown. Then
 * depthIn tells how much room the title takes on a side, and draw applies the manual layout and
 * adds it to the scene. A view keeps references to the context and to the model's text, so both
 * must outlive it.
 */
#include "engine/sheet/chart/view/title_view.h"

namespace kx::chart {

namespace {

// `along` and `across` limit its size, as shares of the chart.
TextBlock Fitted(const ViewContext& context, const TextStyle& style, const RefString& text, double along,
                 double across) {
    // Lines steeper than 45 degrees run along the height, so the two limits change sides. In an
    // area of 400 by 300, shares of 0.75 and 0.18 give an upright text lines of 225 pixels and a
    // depth of 72, which is 4 lines at a line height of 15. A quotient of 0 still leaves one line,
    // since TextBlock keeps at least that.
    const bool isUpright = style.stacked || std::abs(style.degrees) > 45;
    const SheetRect& area = context.area;
    return {context.painter, style, std::u16string(text.view()),
            ToInt(along * (isUpright ? area.height : area.width)),
            ToInt(across * (isUpright ? area.width : area.height)) / context.lineHeight(style)};
}

TextBlock AlongAxis(const ViewContext& context, AxisId id, const xlsChartText& model, const RefString& text) {
    TextStyle style = context.styleOf(model);
    const bool isVertical = context.chart.isVertical(id);
    if (model.autoRotate && model.rotation == 0 && isVertical) style.degrees = 90;
    const double along = 0.75, across = isVertical ? 0.18 : 0.16;
    // A level title beside a vertical axis takes its length from the chart's width, so it gets the
    // small share for its lines and the large one for their number.
    const bool liesAcross = isVertical && style.degrees == 0 && !style.stacked;
    return liesAcross ? Fitted(context, style, text, across, along)
                      : Fitted(context, style, text, along, across);
}

}  // namespace

std::optional<xlsChartTitleView> xlsChartTitleView::ofChart(const ViewContext& context) {
    constexpr int32_t kDefaultHeight = 360;

    const xlsChart& chart = context.chart;
    if (!chart.title.hasText()) return {};
    TextStyle style = context.styleOf(chart.title);
    // The whole font is replaced, so only name and colour survive; other attributes fall back to
    // their defaults.
    if (chart.getFontIndex(chart.title) < 1) {
        style.font = {
            .name = style.font.name, .height = kDefaultHeight, .color = style.font.color, .bold = true};
    }
    return xlsChartTitleView(context, {ItemKind::title}, chart.title,
                             Fitted(context, style, context.values.titleText(), 0.8, 0.4));
}

std::optional<xlsChartTitleView> xlsChartTitleView::ofAxis(const ViewContext& context, AxisId id) {
    const std::optional<xlsChartAxisTitle>& title = context.data.getAxis(id)->title;
    if (!title) return {};
    return xlsChartTitleView(
        context, xlsChartItem::ofAxis(ItemKind::title, id), *title,
        AlongAxis(context, id, *title, context.values.textOf(*title, title->getDrawText())));
}

std::optional<xlsChartTitleView> xlsChartTitleView::ofDisplayUnits(const ViewContext& context, AxisId id) {
    const xlsChartAxis& axis = *context.data.getAxis(id);
    const std::optional<xlsChartTitle>& label = axis.valueScale.displayUnitsLabel;
    // A units label needs a value axis that shows its tick labels, as it explains their numbers.
    if (!label || !context.chart.isValueAxis(id) || !axis.hasTickLabels()) return {};
    const RefString text =
        label->hasText() ? context.values.textOf(*label, label->text)
                         : RefString(u"x " + context.values.format(axis.valueScale.displayUnit, nullptr));
    // The flag tells this label apart from the axis's own title, which has the same kind and axis.
    return xlsChartTitleView(context, {.kind = ItemKind::title, .axis = id, .isUnitsLabel = true}, *label,
                             AlongAxis(context, id, *label, text));
}

int32_t xlsChartTitleView::depthIn(const SheetRect& room, Side side) const {
    const xlsChartManualLayout& layout = m_model.layout;
    // Only a position given from the chart's edges in both directions is known before the
    // automatic one, so other titles count with their plain thickness.
    if (layout.x.mode != LayoutMode::edge || layout.y.mode != LayoutMode::edge) return thickness(side);
    const SheetRect box = m_context.applyManualOffset(layout, RectAround({}, size()), room, 1);
    // In a room that starts at y 0 and is 300 high, a title 30 high moved to y 20 needs 50 pixels
    // at the top. Moved to y 120 it would need 150, more than the 100 allowed, and counts as 30.
    const int32_t depth = side == Side::left    ? box.right() - room.x
                          : side == Side::right ? room.right() - box.x
                          : side == Side::top   ? box.bottom() - room.y
                                                : room.bottom() - box.y;
    // A title that was moved further in is meant to be within the plot.
    const int32_t deepest = (IsLeftOrRight(side) ? room.width : room.height) / 3;
    return depth <= deepest ? std::max(depth, thickness(side)) : thickness(side);
}

void xlsChartTitleView::draw(const SheetRect& automatic, const SheetRect& plot) const {
    using Layout = xlsChartManualLayout;
    // Offsets of axis titles are relative to the plot, and those of the chart's title to the whole
    // chart, each in its own units.
    const SheetRect box =
        m_item.axis
            ? m_context.applyManualOffset(m_model.layout, automatic, plot, Layout::kPlotUnits)
            : m_context.applyManualOffset(m_model.layout, automatic, m_context.area, Layout::kChartUnits);
    m_context.drawText(m_item, m_model, m_text, box);
}

}  // namespace kx::chart
