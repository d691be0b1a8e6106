// Loads the slides around the current one while the engine is idle, and renders the nearest in advance.
#pragma once

#include "engine/viewer/open/background_load.h"

namespace kx {

// Does this for one slide. Invalidates the view if the slide is visible and was shown as loading.
BackgroundStep PrepareNextSlide(EngineContext& context);

// Must be called before a request that may use the visible slides, because a fling does not load them.
void ReadVisibleSlides(EngineContext& context);

}  // namespace kx
