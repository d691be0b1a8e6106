// Selects text on a page of objects: by touch, or word by word.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_view.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;

struct TextSelection {
    SelectMode mode = SelectMode::off;
    VxRect place{0, 0, 0, 0};  // of the text, in twips of its page
    // The page on which the selection is drawn as a box; 0 if it is shown by marked characters.
    int32_t boxPage = 0;
};

// Selects a word, and stores it in context.selection and context.text. In steps from word to word, which
// begin at the one that was touched, the view follows. Returns false if nothing was selected.
bool SetTextSelectMode(EngineContext& context, const FindWordEvent& request);
// Selects the same word again after the page was laid out again.
void RefreshTextSelectMode(EngineContext& context);

}  // namespace kx
