#include "engine/office/xls_writer/chart/drawn_places.h"

#include "engine/paint/raster_painter.h"
#include "engine/sheet/chart/chart_layout.h"
#include "engine/sheet/paint/painter.h"

namespace kx::xls {

using namespace chart;

DrawnPlaces PlacesOf(const xlsChartObject& object) {
    constexpr int32_t kResolution = 96, kTwipsPerPixel = 15, kUnits = xlsChartManualLayout::kChartUnits;

    const SheetRect frame = object.frameInTwips();
    RasterPainter canvas;
    sheet::Painter painter(canvas, object.getFormatContext(), kResolution);
    const xlsChartLayout layout(painter, object.chart, frame.width / kTwipsPerPixel,
                                frame.height / kTwipsPerPixel);
    const SheetRect& area = layout.area();
    const auto inUnits = [&](const SheetRect& rect) {
        return SheetRect(rect.x * kUnits / area.width, rect.y * kUnits / area.height,
                         rect.width * kUnits / area.width, rect.height * kUnits / area.height);
    };
    SheetRect withAxes = layout.plotArea();
    for (const AxisId id : {AxisId::category, AxisId::value, AxisId::series, AxisId::secondaryValue,
                            AxisId::secondaryCategory}) {
        if (const auto axis = layout.scene().boundsOf(xlsChartItem::ofAxis(ItemKind::axis, id)))
            withAxes.unionWith(*axis);
    }
    return {inUnits(layout.scene().boundsOf({ItemKind::legend}).value_or(SheetRect())),
            inUnits(layout.plotArea()), inUnits(withAxes)};
}

}  // namespace kx::xls
