#include "engine/image/font/letter_marks.h"

#include <algorithm>

#include "engine/image/font/sized_font.h"

namespace kx {

namespace {

constexpr char32_t kHorn = 0x031B, kShinDot = 0x05C1, kSinDot = 0x05C2, kShadda = 0x0651, kSaraAm = 0x0E33,
                   kFirstThaiTone = 0x0E48, kLastThaiTone = 0x0E4C;

}  // namespace

LetterMarks::LetterMarks(const CTextMeasure& font) : m_font(FontManager::get().sizedFont(font.font())) {}

// Returns the mark with the rectangle that it covers, measured from the top of the character cell.
LetterMarks::Placed LetterMarks::at(char32_t code, VxPoint offset) const {
    Placed placed{code, offset, {}};
    if (const GlyphRecord* glyph = m_font.drawn(code).glyph)
        placed.ink = {glyph->left, glyph->top, glyph->left + glyph->width, glyph->top + glyph->rows};
    placed.ink.offset(offset.x, offset.y);
    return placed;
}

VxPoint LetterMarks::place(char32_t mark, char32_t next) {
    if (m_placed.empty()) m_placed.push_back(at(m_letter, {}));
    // Vowel signs stand on a shadda, even if they are stored before it.
    if (next == kShadda) place(kShadda);
    const VxPoint offset = place(mark);
    if (next != kSaraAm) return offset;
    // Its ring is over this letter.
    Placed raised = m_placed.back();
    avoid(at(next, {m_font.advance(m_letter), 0}).ink, raised);
    return raised.offset;
}

VxPoint LetterMarks::place(char32_t mark) {
    const auto known = std::ranges::find(m_placed, mark, &Placed::code);
    if (known != m_placed.end()) return known->offset;
    for (auto other = m_placed.rbegin(); std::next(other) != m_placed.rend(); ++other)
        if (const std::optional<VxPoint> offset = m_font.markOffset(other->code, mark)) {
            m_placed.push_back(at(mark, VxPoint(other->offset) += *offset));
            return m_placed.back().offset;
        }
    const std::optional<VxPoint> offset = m_font.markOffset(m_letter, mark);
    Placed placed = at(mark, offset ? *offset : findPlace(mark));
    for (size_t i = 1; i < m_placed.size(); ++i) avoid(m_placed[i].ink, placed);
    // Some Thai letters have a foot.
    if (IsThaiMark(mark) && standsBelow(placed)) avoid(m_placed.front().ink, placed);
    m_placed.push_back(placed);
    return placed.offset;
}

int32_t LetterMarks::gap() const { return m_font.pixelSize() / 24; }

bool LetterMarks::standsBelow(const Placed& mark) const { return mark.ink.top >= m_font.pixelSize(); }

// In a font that leaves it open.
VxPoint LetterMarks::findPlace(char32_t mark) const {
    const VxRect letter = m_placed.front().ink, ink = at(mark, {}).ink;
    const int32_t baseline = m_font.pixelSize();
    // These are drawn to stand at the end of any letter, and the tone marks so high that a vowel sign has
    // room below them.
    if (IsThaiMark(mark)) {
        const bool isTone = mark >= kFirstThaiTone && mark <= kLastThaiTone;
        return {m_font.advance(m_letter), isTone ? std::max(0, letter.top - gap() - ink.bottom) : 0};
    }
    VxPoint offset{letter.center().x - ink.center().x, 0};
    if (mark == kShinDot) offset.x = letter.right - ink.right;
    if (mark == kSinDot) offset.x = letter.left - ink.left;
    if (mark == kHorn) return {letter.right - ink.center().x, letter.top - ink.center().y};
    if (ink.bottom < baseline * 2 / 3) offset.y = std::min(0, letter.top - ink.bottom);
    if (ink.top >= baseline) offset.y = std::max(0, letter.bottom - ink.top);
    return offset;
}

// Moves the mark further up, or one below the baseline further down.
void LetterMarks::avoid(const VxRect& other, Placed& mark) const {
    if (!VxRect().intersectStrict(mark.ink, other)) return;
    const int32_t move =
        standsBelow(mark) ? other.bottom + gap() - mark.ink.top : other.top - gap() - mark.ink.bottom;
    mark = at(mark.code, {mark.offset.x, mark.offset.y + move});
}

}  // namespace kx
