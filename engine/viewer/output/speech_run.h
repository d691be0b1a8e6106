// The stretch of a page's text that is read aloud next, and what of it the user sees.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace kx {

// A character of a page: the item that holds the text, the paragraph in it, and the place there.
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

// A character's place on the page, in twips, and how the page is shown.
struct SpeechGlyph {
    int32_t left = 0;
    int32_t baseline = 0;
    int32_t zoom = 100;
    int32_t horizontalDpi = 96;
    int32_t verticalDpi = 96;
};

// With `marks`, which are those of the character's paragraph, the character is highlighted too.
void CollectSpeechCharacter(SpeechRun& run, char16_t character, SpeechPosition position,
                            const SpeechGlyph& glyph, std::span<uint8_t> marks = {});

}  // namespace kx
