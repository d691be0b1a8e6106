// Keeps the engine's context and the app in step with the view of the open PDF.
#pragma once

#include "engine/pdf4/pdf_module.h"
#include "engine/pdf4/view/pdf_document.h"

namespace kx {

struct EngineContext;
struct EngineMessage;

pdf::Time PdfClock();

// Copies zoom, place and selection, and notifies the app when the page is another one.
void MirrorPdfView(EngineContext& context, const EngineMessage& request);
// The same, and then shows the view as far as it is drawn.
void ShowPdfView(EngineContext& context, const EngineMessage& request);
// The same, but a job completes the view before it is shown.
void RedrawPdfView(EngineContext& context, const EngineMessage& request);

// Ends what the tasks are making for the view as it was.
void InterruptPdfWork();

}  // namespace kx
