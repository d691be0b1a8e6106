// What is done for pages that nobody looks at yet: they are read while the engine is idle, and drawn small.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/page_view.h"

namespace kx {

struct EngineContext;

enum class BackgroundStep : int32_t { nothing = 0, done = 1, more = 2 };
// Reads the page that is nearest to the current one and not kept yet.
BackgroundStep BackgroundLoadStep(EngineContext& context);

// Draws the whole page at two fifths of this zoom, or smaller when memory is short. False when there is no
// picture then.
bool RenderPageSnapshot(const PageView& view, int32_t zoom, EngineBitmap& picture);

// The page's small picture at the size that the app has asked for; null when the page has none.
std::unique_ptr<EngineBitmap> MakePageThumbnail(EngineContext& context, int32_t page);

}  // namespace kx
