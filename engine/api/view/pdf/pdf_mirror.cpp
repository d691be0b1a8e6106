/*
 * Copies the state of the PDF's view into the engine context, and shows or redraws the view
 * afterwards. The state flows one way, from view to context, so callers change the view first.
 * ShowPdfView and RedrawPdfView both begin with MirrorPdfView, which also reports a changed page
 * to the app.
 */
#include "engine/api/view/pdf/pdf_mirror.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

SelectionReport ReportOf(const pdf::PdfSelection& selection) {
    constexpr int32_t kText = 3, kPicture = 5;

    const std::vector<pdf::LineRect> rects = selection.selectionRects();
    if (rects.empty()) return {};
    // The rectangle runs from the start of the first line to the end of the last and is no
    // bounding box: lines from x 200 to 500 and from 50 to 120 give x0 200 and x1 120.
    const pdf::Box &first = rects.front().box, &last = rects.back().box;
    SelectionReport report{.rectangle = {first.x0, first.y0, last.x1, last.y1},
                           .kind = selection.isPicture() ? kPicture : kText};
    if (selection.isPicture()) return report;
    report.rectangleCount = static_cast<int32_t>(rects.size());
    report.handleCount = 2;
    report.handles[0] = {first.x0, first.y0, kText};
    report.handles[1] = {last.x1, last.y1, kText};
    return report;
}

}  // namespace

// A steady clock does not jump when the time of the device is set, so the intervals of flings and
// taps stay right. The values are useful only relative to each other.
pdf::Time PdfClock() {
    return std::chrono::duration_cast<pdf::Time>(std::chrono::steady_clock::now().time_since_epoch());
}

void MirrorPdfView(EngineContext& context, const EngineMessage& request) {
    pdf::PdfDocument& document = *GetPdfDocument();
    const pdf::PdfView& view = document.view();
    const int32_t page = view.getCurrentPage();
    const bool hasMoved = page != context.currentPage;
    if (hasMoved) {
        const NoYield noYield;
        LoadDocumentPage(context, page);
        context.currentPage = page;
    }
    context.zoom = pdf::WholePercent(view.currentZoom());
    Globals().zoomRange = GetZoomRange(context);
    // The view scrolls over the layout of the pages, the context within one page: a scroll of 2500
    // on a page whose corner is at 2000 becomes 500.
    context.scroll = view.screen().scroll();
    context.scroll -= view.screen().layout().pageRect(page).corner();
    Globals().notifications.selection = ReportOf(document.selection());
    if (hasMoved) SendPageMoveResult(request, 1, page, view.getPageCount());
    // Sent even if the page is the same, with the error in place of the 1.
    if (document.renderer().takeShortage())
        SendPageMoveResult(request, kErrorOutOfMemory, page, view.getPageCount());
}

void ShowPdfView(EngineContext& context, const EngineMessage& request) {
    MirrorPdfView(context, request);
    RunEngineLoopStep(request);
}

void RedrawPdfView(EngineContext& context, const EngineMessage& request) {
    MirrorPdfView(context, request);
    // If the job cannot be started, the loop step runs directly, as in ShowPdfView, so the view is
    // still shown.
    if (!StartEngineTask({MessageCode::redraw, request.event, request.dispatcher, {}}))
        RunEngineLoopStep(request);
}

void InterruptPdfWork() {
    AbortRenderJobs();
    AbortTaskSlot(TaskSlot::pageTask, kJobCancelled);
}

}  // namespace kx
