// Synchronises the engine's context and the app with the view of the open PDF.
#pragma once

#include "engine/pdf4/pdf_module.h"
#include "engine/pdf4/view/pdf_document.h"

namespace kx {

struct EngineContext;
struct EngineMessage;

pdf::Time PdfClock();

// Copies zoom, position and selection to the context, and notifies the app if the page has changed.
void MirrorPdfView(EngineContext& context, const EngineMessage& request);
// The same, and then shows the finished parts of the view.
void ShowPdfView(EngineContext& context, const EngineMessage& request);
// The same, but a job completes the view before it is shown.
void RedrawPdfView(EngineContext& context, const EngineMessage& request);

// Cancels the tasks that draw the old state of the view.
void InterruptPdfWork();

}  // namespace kx
