/*
 * Lays a chart out in memory and turns the pixel rectangles found into whole-number fractions of
 * the chart or plot. PlacesOf needs one layout, of the drawn chart. PlaceTitles needs two, with
 * and without the titles' own positions, and takes the distance between them. It stores that
 * distance in the saved model and returns the absolute places, keyed by the address of each title
 * there, so that model must stay where it is while they are used.
 */
#include "engine/office/xls_writer/chart/drawn_places.h"

#include "engine/common/numbers.h"
#include "engine/paint/raster_painter.h"
#include "engine/sheet/chart/chart_layout.h"
#include "engine/sheet/paint/painter.h"

namespace kx::xls {

using namespace chart;

namespace {

constexpr AxisId kAxes[] = {AxisId::category, AxisId::value, AxisId::series, AxisId::secondaryValue,
                            AxisId::secondaryCategory};

xlsChartLayout LayoutOf(const xlsChartObject& object, const xlsChart& chart) {
    // With 1440 twips to the inch, a pixel at 96 per inch is 15 twips: a frame 6000 twips wide is
    // laid out 400 pixels wide.
    constexpr int32_t kResolution = 96, kTwipsPerPixel = 15;
    const SheetRect frame = object.frameInTwips();
    RasterPainter canvas;
    sheet::Painter painter(canvas, object.getFormatContext(), kResolution);
    return {painter, chart, frame.width / kTwipsPerPixel, frame.height / kTwipsPerPixel};
}

// Multiplies before dividing, as whole numbers would lose the fraction: for 1000 units, x = 50 on
// a base 400 wide gives 125. The origin of the base is not subtracted.
SheetRect InUnits(const SheetRect& rect, const SheetRect& base, int32_t units) {
    return SheetRect(DivOrZero(rect.x * units, base.width), DivOrZero(rect.y * units, base.height),
                     DivOrZero(rect.width * units, base.width), DivOrZero(rect.height * units, base.height));
}

}  // namespace

DrawnPlaces PlacesOf(const xlsChartObject& object) {
    const xlsChartLayout layout = LayoutOf(object, object.chart);
    const auto inUnits = [&](const SheetRect& rect) {
        return InUnits(rect, layout.area(), xlsChartManualLayout::kChartUnits);
    };
    // Starts from the plot alone, so axes that are not drawn add nothing.
    SheetRect withAxes = layout.plotArea();
    for (const AxisId id : kAxes) {
        if (const auto axis = layout.scene().boundsOf(xlsChartItem::ofAxis(ItemKind::axis, id)))
            withAxes.unionWith(*axis);
    }
    return {inUnits(layout.scene().boundsOf({ItemKind::legend}).value_or(SheetRect())),
            inUnits(layout.plotArea()), inUnits(withAxes)};
}

TitlePlaces PlaceTitles(const xlsChartObject& object, xlsChartModel& saved) {
    // All moved titles lose their positions in this one copy, so a single extra layout serves them
    // all.
    xlsChart automatic(object.chart.getDataSource());
    automatic.copyFrom(object.chart);
    std::vector<std::pair<xlsChartItem, xlsChartTitle*>> moved;
    const auto add = [&](const xlsChartItem& item, xlsChartTitle& title, xlsChartTitle& unmoved) {
        if (!title.layout.x.isSet() && !title.layout.y.isSet()) return;
        moved.emplace_back(item, &title);
        unmoved.layout.reset();
    };
    add({ItemKind::title}, saved.title, automatic.title);
    for (const AxisId id : kAxes) {
        xlsChartAxis *axis = saved.data.getAxis(id), *unmoved = automatic.data.getAxis(id);
        if (axis && unmoved && axis->title && unmoved->title)
            add(xlsChartItem::ofAxis(ItemKind::title, id), *axis->title, *unmoved->title);
    }
    TitlePlaces places;
    if (moved.empty()) return places;

    const xlsChartLayout before = LayoutOf(object, automatic), now = LayoutOf(object, object.chart);
    for (const auto& [item, title] : moved) {
        const auto from = before.scene().boundsOf(item), to = now.scene().boundsOf(item);
        // A title missing from either layout has no distance to store and keeps its layout as it
        // was.
        if (!from || !to) continue;
        const SheetRect offset(to->x - from->x, to->y - from->y, 0, 0);
        title->layout.rect = item.axis ? InUnits(offset, now.plotArea(), xlsChartManualLayout::kPlotUnits)
                                       : InUnits(offset, now.area(), xlsChartManualLayout::kChartUnits);
        // With this cleared, the text writer puts the distance into the Pos record.
        title->layout.autoPosition = false;
        places[title] = InUnits(*to, now.area(), xlsChartManualLayout::kChartUnits);
    }
    return places;
}

}  // namespace kx::xls
