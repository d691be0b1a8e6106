// The word processor's pages as the app measures and shows them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/note_info.h"
#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;
struct EngineContext;

// ---- Sizes

// In twips. Nothing without a page.
std::optional<VxPoint> GetFirstPageSize(CWpDocument& document);
// Both of the current page.
VxPaperLayout GetPaperLayout(CWpDocument& document);
int32_t GetColumnCount(CWpDocument& document);
// Whether some page has several columns, or belongs to another section than the first.
bool IsComplexColumn(CWpDocument& document);
VxScrollInfo GetXwpScrollInfo(CWpDocument& document, const EngineContext& context);
VxNotePageMetrics GetNotePageMetrics(CWpDocument& document, const EngineContext& context);

// ---- Drawing

void SetDrawZoomMode(CWpDocument& document, bool on);
// Repaints the view.
void SetHideTextBoxBoundary(CWpDocument& document, EngineContext& context, bool hide);
// The current page at 100 percent and without its foreground picture: RGB 565 in rows without gaps, as much
// of it as fits.
bool GetCurrentPageImageData(CWpDocument& document, EngineContext& context, std::span<uint16_t> pixels);
// Sends a picture of the page, for the animation of turning it. 1 when it was drawn; -1 for want of a bitmap,
// -2 of the page, and -3 when drawing failed.
int32_t GetAnimationPageImage(CWpDocument& document, EngineContext& context, int32_t page, VxPoint size,
                              Dispatcher dispatcher);

}  // namespace kx
