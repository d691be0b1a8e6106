// Background work for pages that are not shown yet: reading them and making thumbnails while the engine is
// idle.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

enum class BackgroundStep : uint8_t { nothing = 0, done = 1, more = 2 };
// Reads the next page that is not in the page store, or makes its thumbnail.
BackgroundStep BackgroundLoadStep(EngineContext& context);

// Renders the whole page at two fifths of this zoom, or smaller if memory is short. Returns false if that
// fails.
bool RenderPageSnapshot(const PageView& view, int32_t zoom, EngineBitmap& picture);
// Makes and stores the thumbnail of a page, unless it has one for this screen size.
void RenderPageToStore(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number);
// The same for the current page, using the pixels on the screen.
void BackgroundThumbnailStep(EngineContext& context);
// Discards the thumbnails that were made for another screen size.
void refreshThumbnails(EngineContext& context);

// ---- For the app
// The page's thumbnail at the size that the app has asked for; null when the page has none.
std::unique_ptr<EngineBitmap> MakePageThumbnail(EngineContext& context, int32_t page);
// The current page and the next one, or the last two, one above the other on a bitmap of the screen's size.
// Returns null when memory is short. Stores the rectangles of both pages in the page table.
EngineBitmap* MakeTwoPagePreview(EngineContext& context);

}  // namespace kx
