#include "engine/image/font/letter_marks.h"

#include <algorithm>

#include "engine/image/font/sized_font.h"

namespace kx {

namespace {

constexpr char32_t kHorn = 0x031B, kShinDot = 0x05C1, kSinDot = 0x05C2, kShadda = 0x0651;

// From the origin of the glyph, at the top of the character cell.
VxRect InkOf(SizedFont& font, char32_t code) {
    const GlyphRecord* glyph = font.drawn(code).glyph;
    if (!glyph) return {};
    return {glyph->left, glyph->top, glyph->left + glyph->width, glyph->top + glyph->rows};
}

}  // namespace

VxPoint LetterMarks::place(char32_t mark, char32_t next) {
    if (m_placed.empty()) add(m_letter, {});
    // Vowel signs stand on a shadda, even if they are stored before it.
    if (next == kShadda) place(kShadda);
    return place(mark);
}

VxPoint LetterMarks::place(char32_t mark) {
    const auto known = std::ranges::find(m_placed, mark, &Placed::code);
    if (known != m_placed.end()) return known->offset;
    // It may stand on another mark.
    std::optional<VxPoint> offset;
    for (auto holder = m_placed.rbegin(); holder != m_placed.rend() && !offset; ++holder) {
        offset = m_font.markOffset(holder->code, mark);
        if (offset) *offset += holder->offset;
    }
    add(mark, offset ? *offset : placeByInk(mark));
    return m_placed.back().offset;
}

void LetterMarks::add(char32_t code, VxPoint offset) {
    VxRect ink = InkOf(m_font, code);
    ink.offset(offset.x, offset.y);
    if (m_placed.empty())
        m_ink = ink;
    else
        m_ink.unite(ink);
    m_placed.push_back({code, offset});
}

VxPoint LetterMarks::placeByInk(char32_t mark) const {
    const VxRect ink = InkOf(m_font, mark);
    const int32_t baseline = m_font.pixelSize();
    const bool standsAbove = ink.bottom < baseline * 2 / 3, standsBelow = ink.top >= baseline;
    VxPoint offset{m_ink.center().x - ink.center().x, 0};
    if (mark == kShinDot) offset.x = m_ink.right - ink.right;
    if (mark == kSinDot) offset.x = m_ink.left - ink.left;
    if (mark == kHorn) return {m_ink.right - ink.center().x, m_ink.top - ink.center().y};
    if (standsAbove) offset.y = std::min(0, m_ink.top - ink.bottom);
    if (standsBelow) offset.y = std::max(0, m_ink.bottom - ink.top);
    return offset;
}

}  // namespace kx
