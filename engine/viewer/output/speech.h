// Provides the document's text to the app for reading it aloud, in chunks, page after page. The current chunk
// is highlighted.
#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// SpeechEvent::flags. With kWholeBlocks a chunk is the next text block or cell with any words, whatever its
// length; then the first two flags and kCutsAtWords are ignored.
struct SpeechFlags {
    static constexpr uint16_t kWordAtPoint = 0x2;
    static constexpr uint16_t kRectangle = 0x4;
    static constexpr uint16_t kMarks = 0x10;
    static constexpr uint16_t kShows = 0x100;
    static constexpr uint16_t kCutsAtWords = 0x1000;
    static constexpr uint16_t kWholeBlocks = 0x2000;
};
// SpeechEvent::mode. Any other value continues after the last chunk.
struct SpeechMode {
    static constexpr int32_t kFromPageStart = 0;
    static constexpr int32_t kBack = 2;
};

// The last chunk. Character indexes count over the text of the page.
struct SpeechState {
    int32_t page = 0;  // 0 when there was none
    size_t first = 0;
    size_t end = 0;
};

// Sends the next chunk, or the text at a position of the screen; after the last page it sends an empty text.
// Returns false if the document has no text to read.
bool ExtractSpeechText(EngineContext& context, const SpeechEvent& request, Dispatcher dispatcher);

}  // namespace kx
