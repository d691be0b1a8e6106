/*
 * Adds one character to a run: its text, its highlight, and its part in the run's top left
 * position.
 */
#include "engine/viewer/output/speech_run.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"

namespace kx {

void CollectSpeechCharacter(SpeechRun& run, char16_t character, SpeechPosition position,
                            const SpeechGlyph& glyph, std::span<uint8_t> marks) {
    constexpr uint8_t kHighlighted = 2;
    run.text += character == kNoBreakSpace ? u'\n' : character;

    const auto place = static_cast<size_t>(position.character);
    // A character without a place in the marks still counts for the text and the position.
    if (position.character >= 0 && place < marks.size()) {
        marks[place] = kHighlighted;
        if (!run.firstMarked) run.firstMarked = position;
    }
    const int32_t left = TwipsToPixels(glyph.left, glyph.horizontalDpi, glyph.zoom);
    const int32_t top = TwipsToPixels(glyph.baseline, glyph.verticalDpi, glyph.zoom);
    // The first character sets the value, and later ones can only lower it.
    run.left = std::min(run.left.value_or(left), left);
    run.top = std::min(run.top.value_or(top), top);
}

}  // namespace kx
