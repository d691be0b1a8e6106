/*
 * Answers basic questions about lines and characters: where a turned line lies on the page, which
 * way it reads, and what counts as part of a word.
 */
#include "engine/pdf4/text/text_records.h"

#include "engine/common/text/characters.h"

namespace kx::pdf {

CanvasMatrix LineToPage(int32_t direction) {
    CanvasMatrix turn;
    if (direction != 0) turn.setRotate(direction);
    return turn;
}

Box PdfTextLine::box() const {
    return direction == 0 ? extent : Box::from(LineToPage(direction).mapRect(extent.toRect()));
}

bool PdfTextLine::readsRightToLeft() const {
    // Each right-to-left word character adds one and each other one takes one away; a tie reads
    // left to right.
    int32_t lead = 0;
    for (const PdfTextWord& word : words)
        for (const PdfTextChar& c : word.chars)
            if (IsWordCharacter(c.unicode())) lead += IsRightToLeft(c.unicode()) ? 1 : -1;
    return lead > 0;
}

bool IsWordCharacter(char32_t c) {
    constexpr char32_t kFirstAccented = 0xC0, kTimes = 0xD7, kDivide = 0xF7, kFirstPunctuation = 0x2000;
    const bool isLetter = c >= kFirstAccented && c < kFirstPunctuation && c != kTimes && c != kDivide;
    // Full-width forms are moved back to ASCII: U+FF21 gives 0x21 + 0x20 = 0x41, which is "A".
    const bool isFullWidth = c > 0xFF00 && c < 0xFF5F && IsAsciiAlnum(c - 0xFF00 + ' ');
    return IsAsciiAlnum(c) || isLetter || isFullWidth || isCjk(c) || IsRightToLeft(c);
}

}  // namespace kx::pdf
