// The PDF viewer as the engine loop sees it. It keeps its own view: pages, zoom, scrolling and drawing.
// Without an open PDF the questions answer 0 and the commands do nothing.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/events_text.h"
#include "engine/api/state/message_queue.h"

namespace kx {

class EngineBitmap;

bool IsPdfModuleOpen();

// ---- Requests of the app. True when the viewer took them.
bool PdfModuleMessage(const EngineMessage& message);
bool PdfModuleTick();
bool PdfModuleTouch(const TouchEvent& touch);

// ---- The view
struct PdfViewState {
    bool isAnimating = false;
    bool isStepDue = false;  // a page waits to be rendered, and nothing else runs
};
PdfViewState GetPdfViewState();
int32_t GetPdfZoom();
void SetPdfScreenSize(int32_t width, int32_t height);
void SetPdfZoomRange(int32_t minimum, int32_t maximum);
// How far the view has moved.
VxPoint ScrollPdfBy(VxPoint delta);
int32_t GetPdfCurrentPage();
// Shows the pages as they are at this zoom, until the last step of zooming has them drawn anew.
void PreviewPdfZoom(int32_t zoom, VxPoint centre);
void PdfModuleZoomEnd(const EngineMessage& message);
// Whether the text is laid out for the screen, in place of whole pages. The second one goes to a page, too.
bool IsPdfLaidOutAnew();
void SetPdfLayout(bool laidOutAnew, int32_t page);
void SetPdfFitMode(int32_t mode);  // 0 the page, 1 its width, 2 its height
void PdfShowAnnotations(bool show);
void MarkPdfViewChanged();

// ---- Rendering
// As it is now; null when there is nothing to show.
EngineBitmap* GetPdfView();
// One page by itself, at this resolution; 0 for the screen's. Null when there is no such page.
EngineBitmap* DrawPdfPage(int32_t page, int32_t dpi = 0);
void StopPdfRendering();
void DrawPdfPages();
void RefillPdfPageCache();

std::string GetPdfPageText(int32_t page);
// Answers what SearchStatus::result has.
int32_t SearchPdf(const EngineMessage& request);
void StopPdfSearch();

struct PdfScrollInfo {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
};
PdfScrollInfo GetPdfScrollInfo();

}  // namespace kx
