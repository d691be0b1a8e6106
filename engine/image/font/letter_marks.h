// Accents, vowel signs, points and tone marks, which are drawn on the letter before them.
#pragma once

#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CTextMeasure;
class SizedFont;

constexpr bool IsThaiMark(char32_t c) {
    return c == 0x0E31 || (c >= 0x0E34 && c <= 0x0E3A) || (c >= 0x0E47 && c <= 0x0E4E);
}
constexpr bool IsLetterMark(char32_t c) {
    const bool isHebrew =
        c >= 0x0591 && c <= 0x05C7 && c != 0x05BE && c != 0x05C0 && c != 0x05C3 && c != 0x05C6;
    return (c >= 0x0300 && c <= 0x036F) || isHebrew || (c >= 0x064B && c <= 0x065F) || c == 0x0670 ||
           IsThaiMark(c);
}

// Places the marks of one letter after the other: where the font holds them, else above or below the letter.
// None covers another.
class LetterMarks {
public:
    explicit LetterMarks(SizedFont& font) : m_font(font) {}
    explicit LetterMarks(const CTextMeasure& font);

    void start(char32_t letter) {
        m_letter = letter;
        m_placed.clear();
    }
    // A mark after a space, or after nothing, stands alone.
    bool hasLetter() const { return m_letter > u' '; }
    // Returns the offset in pixels from the origin of the letter. `next` is the character after the mark.
    VxPoint place(char32_t mark, char32_t next);

private:
    struct Placed {
        char32_t code;
        VxPoint offset;
        VxRect ink;
    };

    Placed at(char32_t code, VxPoint offset) const;
    VxPoint place(char32_t mark);
    VxPoint findPlace(char32_t mark) const;
    int32_t gap() const;  // pixels between what stands above each other
    bool standsBelow(const Placed& mark) const;
    void avoid(const VxRect& other, Placed& mark) const;

    SizedFont& m_font;
    char32_t m_letter = 0;
    std::vector<Placed> m_placed;  // the letter, then its marks; empty until it has one
};

}  // namespace kx
