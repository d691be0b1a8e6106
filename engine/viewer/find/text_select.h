// The word or stretch of text that is selected on a page: by touch, or word by word.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_view.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

// Modes and steps of FindWordEvent.
enum class SelectMode : uint16_t { off = 0, words = 1, atPoint = 3 };
enum class SelectStep : int32_t { previous = 0, next = 1, first = 3 };

struct TextSelection {
    SelectMode mode = SelectMode::off;
    VxRect place{0, 0, 0, 0};  // of the text, in twips of its page
    // Where the selection is shown as a box. 0 while it is shown by the marks of its characters.
    int32_t boxPage = 0;
};

// Selects a word; context.selection and context.text have it then. From word to word on the current page the
// view follows. False when nothing was selected.
bool SetTextSelectMode(EngineContext& context, const FindWordEvent& request);
// After the page was laid out anew: selects the same word again.
void RefreshTextSelectMode(EngineContext& context);

}  // namespace kx
