// Before the single-page view can draw its page, the page must be there.
#pragma once

#include <cstdint>

#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;

enum class PageNeeds : uint8_t { nothing, loading, bitmap };

PageNeeds NeedsPagePreparation(const EngineContext& context);
// False when there is no page afterwards.
bool PrepareCurrentPage(EngineContext& context);

// Whether pages that this request draws have no thumbnail stand in for them.
bool SkipThumbnailPlaceholders(const EngineContext& context, const EngineMessage& request);
// Has the page's thumbnail stand in until the page itself is drawn.
void FillTilesFromThumbnail(EngineContext& context, const EngineMessage& request);

}  // namespace kx
