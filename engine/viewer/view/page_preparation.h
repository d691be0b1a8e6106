// Loads the current page before the single-page view draws it.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;

enum class PageNeeds : uint8_t { nothing, loading, bitmap };

PageNeeds NeedsPagePreparation(const EngineContext& context);
// Returns false if the page could not be loaded.
bool PrepareCurrentPage(EngineContext& context);

// Whether this request must not use thumbnails as placeholders for its pages.
bool SkipThumbnailPlaceholders(const EngineContext& context, const EngineMessage& request);
// Shows the page's thumbnail in the tiles until the page itself is drawn.
void FillTilesFromThumbnail(EngineContext& context, const EngineMessage& request);

}  // namespace kx
