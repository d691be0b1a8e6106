// The size of pages at a zoom, and the zoom of a view. Zooms are percentages.
#pragma once

#include <cstdint>

#include "engine/api/globals.h"

namespace kx {

enum class FitMode : int32_t { page = 0, width = 1, height = 2 };

int32_t PageWidthAtZoom(const EngineContext& context, int32_t zoom);
int32_t PageHeightAtZoom(const EngineContext& context, int32_t zoom);
// What the functions above start from. To be called when the page or its size has changed.
void ComputeBasePageSize(EngineContext& context);
void UpdateCurrentPageSize(const EngineContext& context);

int32_t ComputeFitZoom(const EngineContext& context, FitMode mode);
ZoomRange GetZoomRange(const EngineContext& context);
// The zoom after the view was laid out anew, for one that had this zoom and perhaps the whole page in sight.
int32_t ChooseZoomAfterReset(const EngineContext& context, int32_t zoom, bool wasFitted, bool layoutChanged);
// Scrolls so that the middle of the view stays where it is.
void KeepCentreOnZoom(EngineContext& context, int32_t oldZoom, int32_t newZoom);

// Bits of VxConfigRecord::zoomState.
uint32_t GetZoomStateBits(const EngineContext& context);

}  // namespace kx
