// The geometry of the word processor's pages, for the app.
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

// In twips. No value if there is no page.
std::optional<VxPoint> GetFirstPageSize(CWpDocument& document);
// These are for the current page.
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
// Renders the current page at 100 percent without its foreground picture, as RGB 565 in rows without padding,
// as much of it as fits.
bool GetCurrentPageImageData(CWpDocument& document, EngineContext& context, std::span<uint16_t> pixels);
// Sends a picture of the page for the page-turn animation. Returns 1 on success, -1 if there is no bitmap, -2
// if there is no such page, -3 if drawing failed.
int32_t GetAnimationPageImage(CWpDocument& document, EngineContext& context, int32_t page, VxPoint size,
                              Dispatcher dispatcher);

}  // namespace kx
