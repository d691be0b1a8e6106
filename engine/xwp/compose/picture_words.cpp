/*
 * Divides the words of a picture into lines by measured widths, then gives the picture a size that
 * holds them. `fitPictureWords` chooses the greatest width, has the words divided for it and
 * derives the height from the number of lines.
 */
#include "engine/xwp/compose/picture_words.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/text_breaks.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx {

namespace {

// The break rules in text_breaks.h expect records with a member `unit`, not bare characters.
struct Unit {
    char16_t unit;
};

// Finds the index behind the last character that fits, always beyond `start`, so the caller's loop
// ends. Spaces may hang over the edge. With a width of 100 and 30 for each character, `ab cd`
// overflows at `c` with 120 and is divided before it, at 3. A word without a break goes to
// `DivideWord`.
size_t EndOfLine(CharMetrics& metrics, const CCharAttr& look, std::u16string_view text,
                 const std::vector<Unit>& units, size_t start, int32_t width) {
    size_t lastBreak = start;
    double used = 0;
    for (size_t i = start; i < text.size(); ++i) {
        if (i > start && (text[i - 1] == u' ' || MayBreakInWord(units, i, false))) lastBreak = i;
        used += metrics.measureExactly(look, static_cast<int32_t>(CharacterAt(text, i)));
        if (used > width && text[i] != u' ')
            return lastBreak > start ? lastBreak : DivideWord(units, start, std::max(i, start + 1));
    }
    return text.size();
}

}  // namespace

std::vector<PictureWordsLine> dividePictureWords(const CWpDocument& document, const CCharAttr& look,
                                                 std::u16string_view text, int32_t width) {
    CharMetrics metrics(document);
    std::vector<Unit> units;
    for (const char16_t unit : text) units.push_back({unit});
    std::vector<PictureWordsLine> lines;
    for (size_t start = 0; start < text.size();) {
        const size_t end = EndOfLine(metrics, look, text, units, start, width);
        const std::u16string_view line = text.substr(start, end - start);
        lines.push_back({line, metrics.measureWideText(look, line)});
        start = end;
    }
    return lines;
}

int32_t getPictureWordsPitch(const CCharAttr& look) {
    return std::max<int32_t>({look.size, look.size2, 20}) * 5 / 4;
}

bool fitPictureWords(const CWpDocument& document, CPictureFrame& picture, const CCharAttr& look,
                     int32_t columnWidth) {
    constexpr size_t kMostLetters = 1000;
    constexpr int32_t kFewLetters = 10;
    if (!picture.hasSizeOfWords()) return false;
    const int32_t spare = look.size / 2;  // beside them, as other sizes of a font are a little wider
    const int32_t stated = picture.isInline() ? 0 : picture.getShare()->full.x;
    int32_t most = std::max(columnWidth - spare, 1);
    // A stated width is raised to at least ten times the font size, but never beyond the column.
    // With size 200 and a column of 9000, a stated 1200 becomes 2000.
    if (stated > 0) most = std::min(std::max<int32_t>(stated, kFewLetters * look.size), most);
    const std::u16string_view words = picture.m_strTag.view().substr(0, kMostLetters);
    const std::vector<PictureWordsLine> lines = dividePictureWords(document, look, words, most);
    const int32_t width = std::ranges::max(lines, {}, &PictureWordsLine::width).width;
    return picture.setShownSize(
        {std::min(width, most) + spare,
         static_cast<int32_t>(lines.size()) * getPictureWordsPitch(look) + look.size / 4});
}

}  // namespace kx
