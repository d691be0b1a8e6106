/*
 * Times the measuring of a long text by the engine's font code against adding up widths from a
 * table. CompareWithSum prepares the text, the table and the font, and takes the way of measuring
 * as a parameter, so that a whole string and single characters meet the same yardstick.
 */
#include "engine/image/font/text_measure.h"

#include <string>

#include "bench/ratio.h"

namespace kx {
namespace {

// Text whose characters have been met before, against adding up an array of widths.
template <typename Measure>
void CompareWithSum(benchmark::State& state, Measure measure) {
    // The sentence has 41 units, so it is repeated 2440 times, up to 100040 units.
    std::u16string text;
    while (text.size() < 100000) text += u"Pack my box with five dozen liquor jugs. ";
    // One entry for each value of a char16_t, so the loop needs no check of its index.
    const std::vector<int32_t> widths(0x10000, 7);
    CTextMeasure font;
    font.setFaceName(u"Arial");
    CompareTimes(
        state, [&] { benchmark::DoNotOptimize(measure(font, text)); },
        [&] {
            int32_t width = 0;
            for (char16_t unit : text) width += widths[unit];
            benchmark::DoNotOptimize(width);
        });
}

// At most 10, both of them.
void MeasuredStringAgainstSum(benchmark::State& state) {
    CompareWithSum(state, [](const CTextMeasure& font, const std::u16string& text) {
        return font.getStringWidth(text);
    });
}
BENCHMARK(MeasuredStringAgainstSum)->UseManualTime();

void MeasuredCharactersAgainstSum(benchmark::State& state) {
    CompareWithSum(state, [](const CTextMeasure& font, const std::u16string& text) {
        int32_t width = 0;
        for (char16_t unit : text) width += font.getCharWidth(unit);
        return width;
    });
}
BENCHMARK(MeasuredCharactersAgainstSum)->UseManualTime();

}  // namespace
}  // namespace kx
