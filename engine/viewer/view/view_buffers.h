// The bitmaps for composing the view. Their sizes depend on the screen and the page.
//
// Pages of objects are painted into tiles (tile_cache.h), from which the screen bitmap is composed. Text,
// sheets and slides are painted into the page bitmap first. A sheet's is shown as it is, and so are all if
// the app uses the page bitmap directly (Globals().viewMode): then there is no screen bitmap.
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

// Allocates the bitmaps that the view needs for a page of this size. New ones are white; those that already
// have the right size are unchanged. Returns false if memory is short: then all keep their old sizes.
bool AllocateViewBuffers(EngineContext& context, int32_t width, int32_t height);
// Resizes the page bitmap, if the view needs one, to the current page, and clears it. Returns false if memory
// is short.
bool FitPageBitmap(EngineContext& context);
// Null when memory is short.
EngineBitmap* EnsureScreenBitmap(EngineContext& context);
void ClearFittedCopy(EngineContext& context);

// Resizes the bitmaps after the screen was resized, or rotated by this angle. Returns false, and changes
// nothing, if memory is short.
bool ResizeScreen(EngineContext& context, int32_t width, int32_t height, int32_t turnedBy);

// Fills the bitmap with the colour behind the pages.
void FillPageBackground(const EngineContext& context, EngineBitmap& bitmap);
// Fills the area outside a centred page in a bitmap of this size. The negative scroll position of the view is
// the offset of the page.
void FillOutsidePage(const EngineContext& context, EngineBitmap& bitmap, int32_t width, int32_t height,
                     uint32_t color);
// Rotates the bitmap of a page like the view. Throws EngineError if memory is short.
void RotatePageBitmap(const PageView& view, EngineBitmap& bitmap);

}  // namespace kx
