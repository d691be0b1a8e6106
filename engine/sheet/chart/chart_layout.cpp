/*
 * Lays a chart out once into a scene, which can then be drawn at different corners without
 * measuring again. The constructor passes one ViewContext to the title, plot and legend, and they
 * share its room, which shrinks as space is taken. The order of the steps matters: the legend
 * needs entries from the plot, and the title and data labels need the plot area that drawing the
 * plot returns. PainterState gives the painter back as it was on each way out.
 */
#include "engine/sheet/chart/chart_layout.h"

#include "engine/sheet/chart/pie/pie_plot.h"
#include "engine/sheet/chart/plot/axis_plot.h"
#include "engine/sheet/chart/plot/radar_plot.h"
#include "engine/sheet/chart/solid/solid_plots.h"
#include "engine/sheet/chart/solid/surface_plot.h"
#include "engine/sheet/chart/view/legend_view.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

namespace {

// Restores the painter's attributes and font.
class PainterState {
public:
    explicit PainterState(Painter& painter) : m_painter(painter) {}
    ~PainterState() {
        m_painter.lineAttr = m_line;
        m_painter.fillAttr = std::move(m_fill);
        m_painter.textColor = m_textColor;
        m_painter.origin = m_origin;
        m_painter.setFont(m_font);
    }
    PainterState(const PainterState&) = delete;

private:
    // Stays the first member: the others read from it in their initializers, which run in the
    // order of declaration.
    Painter& m_painter;
    xlsLineAttr m_line = m_painter.lineAttr;
    xlsFillAttr m_fill = m_painter.fillAttr;
    ColorValue m_textColor = m_painter.textColor;
    VxPoint m_origin = m_painter.origin;
    sheet::xlsFont m_font = m_painter.font();
};

// Radar and surface are tested before is3D, so they get their own plot whether or not the chart is
// 3-D. What is left at the end are the 3-D types other than columns and bars.
std::unique_ptr<xlsChartPlot> CreatePlot(const ViewContext& context) {
    const xlsChart& chart = context.chart;
    if (!chart.isNotPie()) return std::make_unique<xlsChartPiePlot>(context);
    if (chart.type == ChartType::radar) return std::make_unique<xlsChartRadarPlot>(context);
    if (chart.type == ChartType::surface) return std::make_unique<xlsChartSurfacePlot>(context);
    if (!chart.is3D()) return std::make_unique<xlsChartAxisPlot>(context);
    if (IsColumnOrBar(chart.type)) return std::make_unique<SolidColumnPlot>(context);
    return std::make_unique<RibbonPlot>(context);
}

// The border is at the edge of the chart, so a shadow would be outside it.
void DrawChartArea(const ViewContext& context) {
    const xlsChartFrameFormat& frame = context.chart.chartArea.frame;
    const int32_t width = frame.line.isVisible() ? std::max(context.toPixels(frame.line.width), 1) : 0;
    const SheetRect& area = context.area;
    context.scene.addRect({ItemKind::chartArea},
                          {.fill = frame.fill, .line = NoLine(), .opacity = frame.opacity}, area);
    // The border is moved inwards by half its width to stay inside the chart: at 4 pixels in an
    // area of 100, its rectangle runs from 2 to 98. A smaller chart would leave that rectangle no
    // size.
    if (width == 0 || std::min(area.width, area.height) <= width) return;
    context.scene.addRect({ItemKind::chartArea}, {NoFill(), frame.line},
                          {(width + 1) / 2, (width + 1) / 2, area.width - width, area.height - width});
}

PlotPlace PlaceOfPlot(const ViewContext& context, const SheetRect& room) {
    const xlsChartManualLayout& layout = context.data.plotLayout;
    if (layout.isFullyAutomatic()) return {room};
    return {context.applyManualLayout(layout, room), false, layout.innerPlotArea};
}

}  // namespace

xlsChartLayout::xlsChartLayout(Painter& painter, const xlsChart& chart, int32_t width, int32_t height) {
    // Far larger than any screen, and small enough for sums, and for points at 100 times the length of an
    // axis, not to overflow.
    constexpr int32_t kLargest = 1 << 16;

    m_area = {0, 0, std::clamp(width, 1, kLargest), std::clamp(height, 1, kLargest)};
    const PainterState state(painter);
    ViewContext context(painter, chart, m_area, m_scene);
    m_inset = context.inset;
    DrawChartArea(context);
    if (context.values.isEmpty()) return;

    // A reference and not a copy, so that each cut below also shows in the context that the plot
    // and legend hold.
    SheetRect& room = context.room;
    room.inflate(-m_inset, -m_inset);
    const std::optional<xlsChartTitleView> title = xlsChartTitleView::ofChart(context);
    const SheetRect titleRect =
        title ? RectBeside(EdgeOf(room, Side::top), Side::bottom, 0, title->size()) : SheetRect();
    // A title may cover the plot, but not the legend.
    const bool isAboveLegend =
        chart.legend.shown && !chart.legend.overlay && chart.legend.position == LegendPosition::top;
    // An overlaid title still takes its strip if a legend at the top would otherwise lie under it.
    if (title && (!chart.title.overlay || isAboveLegend))
        CutSide(room, Side::top, titleRect.height + m_inset);

    // Created after the title has taken its room, but drawn only once the legend, which lists the
    // plot's entries, has been laid out.
    const std::unique_ptr<xlsChartPlot> plot = CreatePlot(context);
    xlsChartLegendView legend(context,
                              chart.legend.shown ? plot->legendEntries() : std::vector<LegendEntry>());
    legend.layout(room);

    m_plotArea = plot->draw(PlaceOfPlot(context, room));
    if (title) title->draw(titleRect, m_plotArea);
    legend.draw();
    plot->drawDataLabels(m_plotArea);
}

void xlsChartLayout::draw(Painter& painter, VxPoint corner) const {
    const PainterState state(painter);
    // Moved before the clip is computed, because m_area counts from the chart's own corner. The
    // clip is declared after the state and so is released before the painter's attributes return.
    painter.origin += corner;
    const Painter::Clip clip(painter, painter.toCanvas(m_area));
    if (!clip.isEmpty()) m_scene.draw(painter);
}

}  // namespace kx::chart
