// While the engine is idle, the slides around the current one are read, and the nearest are drawn ahead.
#pragma once

#include "engine/viewer/open/background_load.h"

namespace kx {

// Does that for one slide. One that is in view and was shown as loading leaves the view invalid.
BackgroundStep PrepareNextSlide(EngineContext& context);

// For a request that comes in the middle of a fling, and may act on what is in view.
void ReadVisibleSlides(EngineContext& context);

}  // namespace kx
