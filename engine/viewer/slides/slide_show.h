// The slide show of a presentation in the editor: one slide at a time on black, built up step by step.
// ShowSlide (paint_xwp/edit_workers.h) begins and ends it.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/protocol/dispatcher.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {

class TextView;

// One of PageTransition's.
uint32_t TransitionEffectOf(const std::optional<SlideTransition>& transition);

// To the next or the previous step of the build, or else slide. False at the ends of the show.
bool SlideShowStep(TextView& view, bool forward, Dispatcher dispatcher);
// Brings back the view of before. Nothing happens when none runs.
void endSlideShow(TextView& view);

}  // namespace kx
