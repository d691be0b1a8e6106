// The size of pages at a zoom, and the zoom of a view. Zooms are in percent, sizes in pixels, and the sides
// of a page are even numbers.
#pragma once

#include <cstdint>

#include "engine/api/protocol/view_messages.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;
struct ZoomRange;

// Both sides of a page are even at every zoom.
constexpr int32_t EvenUp(int32_t pixels) { return (pixels + 1) & ~1; }

// ---- Sizes
// The size available for a page: that of the screen, without the margins when printing a sheet.
VxPoint GetUsableViewSize(const PageView& view);

// For the current page of the view.
int32_t PageWidthAtZoom(const PageView& view, int32_t zoom);
int32_t PageHeightAtZoom(const PageView& view, int32_t zoom);
// For any page; one with unknown size is assumed to be as large as the current one.
VxPoint PageSizeAtZoom(const EngineContext& context, int32_t zoom, int32_t page);
// The size of a picture that fills half the screen.
VxPoint HalfScreenFitSize(VxPoint size);

// Must be called when the current page or its size has changed, to update the expected size in the view.
void UpdateCurrentPageSize(EngineContext& context);

// ---- Zooms
int32_t ComputeFitZoom(const PageView& view, FitMode mode);
// Whether the page fits the screen as a whole or by its width.
bool IsZoomFitted(const EngineContext& context);
// Returns 0, 0 if there is no document.
ZoomRange GetZoomRange(const EngineContext& context);
// Updates Globals().zoomRange. Must be called after every change that affects the range.
void UpdateZoomRange(EngineContext& context);
// Clamps the zoom to the range of the view.
int32_t LimitZoom(const EngineContext& context, int32_t zoom);
// The number of fixed steps within the zoom range; 0 if a step is a part of the current zoom.
int32_t CountZoomSteps();
// The change of the zoom in one step.
int32_t GetZoomStep(const EngineContext& context);
// Sets the initial zoom and the range after a document was opened.
void RecomputeZoomRange(EngineContext& context);
// Chooses the zoom after a new layout. `zoom` is the old one, and `wasFitted` tells whether the page fitted
// the screen.
int32_t ChooseZoomAfterReset(EngineContext& context, int32_t zoom, bool wasFitted, bool layoutChanged);

// Both clamp the zoom to its range, and keep the point at the zoom centre in place. They return false if
// there is no document.
bool SetZoom(EngineContext& context, int32_t zoom);
bool ZoomToFit(EngineContext& context, FitMode mode);
// Enlarges this part of the screen to fill it, within the zoom range (zoom_area.cpp).
void ZoomToDragRectangle(EngineContext& context, const VxRect& part);
// The same place of a page at another zoom.
VxPoint AtZoom(VxPoint place, int32_t oldZoom, int32_t newZoom);
// Scrolls after a change of the zoom, so that the point at the zoom centre stays in place.
void KeepCentreOnZoom(EngineContext& context, int32_t oldZoom, int32_t newZoom);
// The point of the unrotated screen that stays in place: the one that the app has named, else the middle.
bool HasZoomCentre(const EngineContext& context);
VxPoint GetZoomCentre(const EngineContext& context);

// Switches between whole pages and the reflow view.
void TogglePageBitmapMode(EngineContext& context);

// Bits of VxConfigRecord::zoomState.
uint32_t GetZoomStateBits(const EngineContext& context);

}  // namespace kx
