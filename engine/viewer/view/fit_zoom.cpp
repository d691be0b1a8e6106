/*
 * Answers with ComputeFitZoom unless a PDF is open and kSingleBitmap is off; then fitting the
 * whole page means the minimum of the PDF zoom range.
 */
#include "engine/viewer/view/fit_zoom.h"

#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

int32_t GetFitZoom(const EngineContext& context, FitMode mode) {
    if (!IsPdfModuleOpen() || context.hasFlag(PageView::kSingleBitmap)) return ComputeFitZoom(context, mode);
    if (mode == FitMode::page) return GetPdfZoomRange().minimum;
    return GetPdfFitZoom(mode == FitMode::width ? PdfPageSide::width : PdfPageSide::height);
}

}  // namespace kx
