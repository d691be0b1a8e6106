/*
 * Takes the engine kind from the global document when a context is created, and counts as not
 * continuous without a layout.
 */
#include "engine/viewer/engine_context.h"

#include "engine/api/globals.h"
#include "engine/viewer/caption_ticker.h"
#include "engine/viewer/page_layout_view.h"
#include "engine/viewer/tile_cache.h"

namespace kx {

EngineContext::EngineContext() : engineKind(Globals().document.engineKind) {}
EngineContext::~EngineContext() = default;

bool EngineContext::isContinuous() const { return layout && layout->isContinuous(); }

}  // namespace kx
