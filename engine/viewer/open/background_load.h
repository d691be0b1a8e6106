// What is done for pages that nobody looks at yet: they are read while the engine is idle, and drawn small.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;

enum class BackgroundStep : uint8_t { nothing = 0, done = 1, more = 2 };
// Reads the page that is nearest to the current one and not kept yet, or makes its thumbnail.
BackgroundStep BackgroundLoadStep(EngineContext& context);

// Draws the whole page at two fifths of this zoom, or smaller when memory is short. False when there is no
// picture then.
bool RenderPageSnapshot(const PageView& view, int32_t zoom, EngineBitmap& picture);
// Draws a page small and keeps the picture, unless the page has one for this screen.
void RenderPageToStore(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number);
// The same for the current page, from what is on the screen.
void BackgroundThumbnailStep(EngineContext& context);
// Lets go of the thumbnails that were made for a screen of another size.
void refreshThumbnails(EngineContext& context);

// ---- For the app
// The page's thumbnail at the size that the app has asked for; null when the page has none.
std::unique_ptr<EngineBitmap> MakePageThumbnail(EngineContext& context, int32_t page);
// The current page and the next one, or the last two, one above the other on a bitmap of the screen's size.
// Null when memory is short. Notes in the page table where each is.
EngineBitmap* MakeTwoPagePreview(EngineContext& context);

}  // namespace kx
