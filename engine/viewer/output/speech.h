// Hands the document's text to the app, which reads it aloud: stretch by stretch, page after page. The user
// sees which one it is.
#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// SpeechEvent::flags. In whole blocks the next text block or cell that has any words is a stretch, whatever
// its length; the first two and cutsAtWords mean nothing then.
struct SpeechFlags {
    static constexpr uint16_t kWordAtPoint = 0x2;
    static constexpr uint16_t kRectangle = 0x4;
    static constexpr uint16_t kMarks = 0x10;
    static constexpr uint16_t kShows = 0x100;
    static constexpr uint16_t kCutsAtWords = 0x1000;
    static constexpr uint16_t kWholeBlocks = 0x2000;
};
// SpeechEvent::mode. Any other number goes on behind the last stretch.
struct SpeechMode {
    static constexpr int32_t kFromPageStart = 0;
    static constexpr int32_t kBack = 2;
};

// The last stretch. Its characters count over the text of the page.
struct SpeechState {
    int32_t page = 0;  // 0 when there was none
    size_t first = 0;
    size_t end = 0;
};

// Sends the next stretch, or the text at a place of the screen; an answer without text after the last page.
// False when the document has no text to read.
bool ExtractSpeechText(EngineContext& context, const SpeechEvent& request, Dispatcher dispatcher);

}  // namespace kx
