// The chunk of a page's text that is read aloud next, and its highlight.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace kx {

// A character of a page: the index of its item, of the paragraph in the item, and of the character in the
// paragraph.
struct SpeechPosition {
    int32_t item = -1;
    int32_t paragraph = -1;
    int32_t character = -1;
};

struct SpeechRun {
    std::u16string text;
    std::optional<SpeechPosition> firstMarked;
    std::optional<int32_t> left;  // of the whole run, in pixels
    std::optional<int32_t> top;   // the highest baseline
};

// The position of a character on the page in twips, and the scale of the view.
struct SpeechGlyph {
    int32_t left = 0;
    int32_t baseline = 0;
    int32_t zoom = 100;
    int32_t horizontalDpi = 96;
    int32_t verticalDpi = 96;
};

// If `marks`, the marks of the character's paragraph, are passed, the character is also highlighted.
void CollectSpeechCharacter(SpeechRun& run, char16_t character, SpeechPosition position,
                            const SpeechGlyph& glyph, std::span<uint8_t> marks = {});

}  // namespace kx
