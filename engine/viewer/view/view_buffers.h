// The bitmaps that the view is composed in. Their sizes follow the screen and the page.
//
// Pages of objects are painted into tiles (tile_cache.h), and the screen bitmap is composed of those. Text,
// sheets and slides are painted into the page bitmap first. The app can have that itself as the view
// (Globals().viewMode); then there is no screen bitmap.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct EngineContext;
struct PageView;

struct ViewBuffers {
    EngineBitmap screen;
    EngineBitmap page;        // of text, sheets and slides
    EngineBitmap half;        // the view at half the screen's size, for calls on closed notes
    EngineBitmap fittedCopy;  // the current page as a thumbnail, from which quick zooming starts
    EngineBitmap sample;      // of a font or a border (preview_images.h)
};

bool IsPageTheView(const PageView& view);

// Makes the bitmaps that the view needs for a page of this size. New ones are white; those that are as large
// already stay as they are. False when memory is short: then all have their old sizes.
bool AllocateViewBuffers(EngineContext& context, int32_t width, int32_t height);
// Makes the page bitmap, where the view needs one, as large as the current page, and clears it. False
// likewise.
bool FitPageBitmap(EngineContext& context);
// Null when memory is short.
EngineBitmap* EnsureScreenBitmap(EngineContext& context);
void ClearFittedCopy(EngineContext& context);

// The device has another size now, or was turned by this angle. False when memory is short: then all is as
// before.
bool ResizeScreen(EngineContext& context, int32_t width, int32_t height, int32_t turnedBy);

// In the colour that the view has behind its pages.
void FillPageBackground(const EngineContext& context, EngineBitmap& bitmap);
// The bands beside a centred page. The page is in the middle of a bitmap of this size,
// where the view's position below 0 says.
void FillOutsidePage(const EngineContext& context, EngineBitmap& bitmap, int32_t width, int32_t height,
                     uint32_t color);
// Turns a finished page as the view is turned. Throws when memory is short.
void RotatePageBitmap(const PageView& view, EngineBitmap& bitmap);

}  // namespace kx
