// The slide show of a presentation in the editor: one slide at a time on a black background, with build
// steps. ShowSlide (paint_xwp/edit_workers.h) starts and ends it.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/protocol/dispatcher.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {

class TextView;

// Returns an effect code of PageTransition.
uint32_t TransitionEffectOf(const std::optional<SlideTransition>& transition);

// Goes to the next or previous build step, or else slide. Returns false at the ends of the show.
bool SlideShowStep(TextView& view, bool forward, Dispatcher dispatcher);
// Restores the previous view. Does nothing if no slide show is running.
void endSlideShow(TextView& view);

}  // namespace kx
