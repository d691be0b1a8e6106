// The word or stretch of text that is selected on a page: by touch, or word by word.
#pragma once

#include <cstdint>

#include "engine/api/events_view.h"

namespace kx {

struct EngineContext;

// Modes and steps of FindWordEvent.
struct TextSelectMode {
    enum Mode : uint16_t { kOff = 0, kWords = 1, kAtPoint = 3 };
    enum Step : int32_t { kPrevious = 0, kNext = 1, kFirst = 3 };
};

// The text that was selected stands in context.text then, and its place on the page, in twips, in
// context.selection. False when nothing was selected.
bool SetTextSelectMode(EngineContext& context, const FindWordEvent& request);
// After the page was laid out anew: selects the same word again.
void RefreshTextSelectMode(EngineContext& context);

}  // namespace kx
