// Worker functions and queries for the charts of documents and slides.
#include "engine/image/bitmap/rgb.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/sheet/chart/model/chart_style.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/shape_draw.h"
#include "engine/viewer/edit_xwp/chart_fill.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pictures.h"

namespace kx {

namespace {

// At 1440 twips to the inch this is 5 by 3 1/3 inches.
constexpr VxPoint kNewChartSize{7200, 4800};  // twips

// Null also if several objects are selected, so the chart commands never have to choose among
// them.
CPictureFrame* SelectedPicture(CWpDocument& document) {
    return document.m_ObjectSelection.getCount() == 1
               ? AsPictureFrame(document.m_ObjectSelection.getFirstFrame())
               : nullptr;
}

// Null unless it is the picture of a chart.
std::unique_ptr<DocumentChart> ChartIn(const CPictureFrame* frame) {
    // The chart is read anew from the picture source on each call. A change to it has no effect on
    // the document until toSource() makes a new source and the frame receives that.
    const auto* source = frame ? dynamic_cast<const OpcChartSource*>(frame->getPictureSource()) : nullptr;
    return source ? DocumentChart::read(source->chart()) : nullptr;
}

std::unique_ptr<DocumentChart> SelectedChart(CWpDocument& document) {
    return ChartIn(SelectedPicture(document));
}

// Reads the selected chart, lets `change` edit it and puts the result in place of the old picture
// source. False if no chart is selected.
bool ChangeSelectedChart(CWpDocument& document, const std::function<void(DocumentChart&)>& change) {
    const std::unique_ptr<DocumentChart> chart = SelectedChart(document);
    if (!chart) return false;
    change(*chart);
    // Cannot be null here, since a chart was found in it, provided that `change` leaves the
    // selection alone.
    CPictureFrame& frame = *SelectedPicture(document);
    // The new source is made for the present size of the frame.
    const VxRect box = frame.m_rcFrame;
    return replacePictureSource(document, frame,
                                chart->toSource({box.right - box.left, box.bottom - box.top}));
}

// Without `withColor` the chart keeps its own fill, and just the opacity is passed on.
void PassToChart(CFrame& frame, bool withColor) {
    CPictureFrame* picture = AsPictureFrame(&frame);
    const std::unique_ptr<DocumentChart> chart = ChartIn(picture);
    if (!chart) return;
    const CFillAttr& fill = frame.getDrawObject()->m_Fill;
    chart::xlsChartFrameFormat& area = chart->object().chart.chartArea.frame;
    // An invisible fill becomes an explicit "no fill". The chart's colours have red and blue in
    // the other order, as in 0x112233 and 0x332211.
    if (withColor)
        area.fill = fill.isVisible() ? chart::SolidFill(sheet::ExplicitColor(SwapRedBlue(RgbOf(fill.color))))
                                     : chart::NoFill();
    area.opacity = fill.opacity;
    picture->setPictureSource(chart->toSource({frame.getWidth(), frame.getHeight()}));
}

std::optional<CStrokeAttr> LineOf(DocumentChart& chart) {
    const sheet::xlsLineAttr& line = chart.object().chart.chartArea.frame.line;
    // An automatic line counts as none of its own, just like an invisible one.
    if (line.automatic || !line.isVisible()) return std::nullopt;
    CStrokeAttr stroke;
    // Assigns the base part alone. The other members of the stroke keep their defaults.
    static_cast<ShapeLineFormat&>(stroke) =
        sheet::toShapeLine(line, LineKind::single, chart.object().getFormatContext().palette);
    return stroke;
}

CFillAttr FillOf(DocumentChart& chart) {
    using Type = ShapeFill::Type;
    const chart::xlsChartFrameFormat& area = chart.object().chart.chartArea.frame;
    const ShapeFill fill =
        sheet::toShapeFill(area.fill, area.opacity, chart.object().getFormatContext().palette);
    // Apart from the texture, the kinds are converted by their number, so both enumerations must
    // keep the same order.
    const FillKind kind = fill.type == Type::texture ? FillKind::picture : static_cast<FillKind>(fill.type);
    return {.kind = kind, .color = fill.color, .backColor = fill.backColor, .opacity = area.opacity};
}

}  // namespace

void TakeLineFromChart(CFrame& frame) {
    CPictureFrame* picture = AsPictureFrame(&frame);
    const std::unique_ptr<DocumentChart> chart = ChartIn(picture);
    const std::optional<CStrokeAttr> line = chart ? LineOf(*chart) : std::nullopt;
    // Without a line in the chart neither the frame nor the chart is changed.
    if (!line) return;
    CStrokeAttr& own = frame.getDrawObject()->m_Stroke;
    // A visible line of the frame has priority, and that of the chart is then dropped.
    if (!own.isVisible()) own = *line;
    // From now on the frame draws the line. If the chart kept it, there would be two.
    chart->object().chart.chartArea.frame.line = chart::NoLine();
    picture->setPictureSource(chart->toSource({frame.getWidth(), frame.getHeight()}));
}

std::optional<ChartLook> LookOfChart(CFrame& frame) {
    const std::unique_ptr<DocumentChart> chart = ChartIn(AsPictureFrame(&frame));
    return chart ? std::optional(ChartLook{FillOf(*chart), LineOf(*chart)}) : std::nullopt;
}

void PassFillToChart(CFrame& frame) { PassToChart(frame, true); }
void PassTransparencyToChart(CFrame& frame) { PassToChart(frame, false); }

// With changes it edits the selected chart, and with none it inserts a new one. The result is 0 if
// no chart is selected or none can be created from the request.
int32_t XwpChartCommand(EngineContext& context, const TextChartEvent& request) {
    TextView view(context);
    bool isDone = false;
    if (request.changes != 0) {
        isDone =
            ChangeSelectedChart(view.document, [&](DocumentChart& chart) { chart.applyChartInfo(request); });
    } else if (const std::unique_ptr<DocumentChart> chart =
                   DocumentChart::createFromChartRecord(request, kNewChartSize)) {
        isDone = insertPictureSource(view.document, chart->toSource(kNewChartSize), {kNewChartSize});
    }
    // Also runs if nothing was changed.
    UpdateEditorStatus(view.document);
    return isDone;
}

// Sets the style number of the selected chart. Returns 0 if there is none.
int32_t XwpSetNoteObjectStyle(EngineContext& context, const NumberEvent& style) {
    TextView view(context);
    return ChangeSelectedChart(view.document,
                               [&](DocumentChart& chart) { setStyle(chart.object().chart, style.value); });
}

// Returns -1 if no single chart is selected.
int32_t GetChartStyle(CWpDocument& document) {
    const std::unique_ptr<DocumentChart> chart = SelectedChart(document);
    return chart ? chart->object().chart.style : -1;
}

TextChartEvent GetXwpChartData(CWpDocument& document) {
    const std::unique_ptr<DocumentChart> chart = SelectedChart(document);
    return chart ? chart->describe() : TextChartEvent();
}

}  // namespace kx
