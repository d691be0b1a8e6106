// The size of pages at a zoom, and the zoom of a view. Zooms are percentages, sizes pixels, and the sides of
// a page even numbers.
#pragma once

#include <cstdint>

#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;
struct ZoomRange;

// Both sides of a page are even at every zoom.
constexpr int32_t EvenUp(int32_t pixels) { return (pixels + 1) & ~1; }

enum class FitMode : int32_t { page = 0, width = 1, height = 2 };

// ---- Sizes
// What the screen shows of a page when nothing is around it: a printed sheet has margins.
VxPoint GetUsableViewSize(const PageView& view);

// The view's own page.
int32_t PageWidthAtZoom(const PageView& view, int32_t zoom);
int32_t PageHeightAtZoom(const PageView& view, int32_t zoom);
// Any page; one whose size isn't known counts as large as the current one.
VxPoint PageSizeAtZoom(const EngineContext& context, int32_t zoom, int32_t page);
// A picture that is to fill half the screen.
VxPoint HalfScreenFitSize(VxPoint size);

// To be called when the current page or its size has changed: the view knows it then without the page.
void UpdateCurrentPageSize(EngineContext& context);

// ---- Zooms
int32_t ComputeFitZoom(const PageView& view, FitMode mode);
// 0, 0 without a document.
ZoomRange GetZoomRange(const EngineContext& context);
// To be called when something has changed that the range depends on: notes it in Globals().zoomRange.
void UpdateZoomRange(EngineContext& context);
// The nearest zoom that the view can have.
int32_t LimitZoom(const EngineContext& context, int32_t zoom);
// How far one step of zooming goes.
int32_t GetZoomStep(const EngineContext& context);
// After a document was opened: its first zoom, and the range.
void RecomputeZoomRange(EngineContext& context);
// The zoom after the view was laid out anew, for one that had this zoom and perhaps the whole page in sight.
int32_t ChooseZoomAfterReset(EngineContext& context, int32_t zoom, bool wasFitted, bool layoutChanged);

// Both keep the zoom within its range, and the page in place under the zoom's centre. False without a
// document.
bool SetZoom(EngineContext& context, int32_t zoom);
bool ZoomToFit(EngineContext& context, FitMode mode);
// Has this part of the screen fill it, as far as the zoom's range allows (zoom_area.cpp).
void ZoomToDragRectangle(EngineContext& context, const VxRect& part);
// Scrolls so that the page stays in place under the zoom's centre.
void KeepCentreOnZoom(EngineContext& context, int32_t oldZoom, int32_t newZoom);
// The point of the unturned screen that stays in place.
VxPoint GetZoomCentre(const EngineContext& context);

// Between whole pages and their text laid out for the screen in a single bitmap.
void TogglePageBitmapMode(EngineContext& context);

// Bits of VxConfigRecord::zoomState.
uint32_t GetZoomStateBits(const EngineContext& context);

}  // namespace kx
