/*
 * Breaks text of a single font into lines and draws it in a rectangle, level, turned or one
 * character below the other. Lines are ranges of units in the text, found by breakLines() or
 * handed in by the caller, and DrawLines() cuts, reorders, aligns and draws them. Breaking,
 * measuring and placing all read the painter's current font, and nothing here sets it or the text
 * colour. So the caller must set both first and keep the same font from breaking to drawing.
 */
#include "engine/sheet/paint/text_box.h"

#include <algorithm>
#include <optional>
#include <string>

#include "engine/common/text/utf8.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/letter_marks.h"
#include "engine/sheet/paint/blanks.h"
#include "engine/sheet/paint/painter.h"

namespace kx::sheet {

// ---- Breaking

namespace {

// Adds up the advances once, in the font the painter has at construction, so that the width of a
// range is one subtraction.
class LineBreaker {
public:
    LineBreaker(const Painter& painter, std::u16string_view text, int32_t width)
        : m_painter(painter), m_text(text), m_width(width), m_offsets(text.size() + 1) {
        for (size_t i = 0; i < text.size(); ++i) {
            // Entry i holds the advance of everything before character i: advances of 100 and 120
            // give 0, 100 and 220.
            m_offsets[i + 1] =
                m_offsets[i] + painter.textMeasure().getCharAdvance(DrawnCharacter(CharacterAt(text, i)));
        }
    }

    TextLine lineFrom(size_t start) const {
        size_t fitting = start;
        while (!isParagraphEnd(fitting) && widthOf(start, fitting + 1) <= m_width) ++fitting;
        // findBreak() is called only when a character did not fit, so the unit at fitting exists
        // and can be read there.
        const size_t end = isParagraphEnd(fitting) ? fitting : findBreak(start, fitting);
        size_t seen = end;
        while (seen > start && IsTextBlank(m_text[seen - 1])) --seen;
        // The end keeps the blanks, but the width leaves them out, so that they do not disturb the
        // alignment.
        return {start, end, widthOf(start, seen)};
    }

    // Skips the blanks between two lines, and one line break.
    size_t startAfter(size_t end) const {
        while (!isParagraphEnd(end) && IsTextBlank(m_text[end])) ++end;
        const std::u16string_view rest = m_text.substr(end);
        return end + (rest.starts_with(u"\r\n") ? 2 : !rest.empty() && isParagraphEnd(end) ? 1 : 0);
    }

private:
    bool isParagraphEnd(size_t at) const {
        return at == m_text.size() || m_text[at] == u'\r' || m_text[at] == u'\n';
    }
    int32_t widthOf(size_t start, size_t end) const {
        return m_painter.twipToPixel(m_offsets[end] - m_offsets[start]);
    }

    size_t findBreak(size_t start, size_t fitting) const {
        // Goes back from the first character that did not fit to a place before or behind a blank,
        // or behind a hyphen. In "ab-cd" with four units fitting, the line ends at 3, behind the
        // hyphen.
        for (size_t end = fitting; end > start; --end) {
            if (IsTextBlank(m_text[end]) || IsTextBlank(m_text[end - 1]) || m_text[end - 1] == u'-')
                return end;
        }
        // A word without such a place is cut where the width ends, but at least one whole
        // character is taken, or breakLines() would not move on.
        return std::max(fitting, start + UnitsOf(CharacterAt(m_text, start)));
    }

    const Painter& m_painter;
    std::u16string_view m_text;
    int32_t m_width;
    std::vector<int32_t> m_offsets;  // of each character, in twips
};

}  // namespace

std::vector<TextLine> breakLines(const Painter& painter, std::u16string_view text, int32_t width) {
    const LineBreaker breaker(painter, text, width);
    std::vector<TextLine> lines;
    for (size_t start = 0; start < text.size(); start = breaker.startAfter(lines.back().end)) {
        lines.push_back(breaker.lineFrom(start));
    }
    // The loop makes no line behind a final line feed, so an empty one is added at the end of the
    // text.
    if (text.ends_with(u'\n') && !text.ends_with(u"\r\n")) lines.push_back({text.size(), text.size()});
    return lines;
}

// ---- Drawing

namespace {

// Without a centre, drawTextAngle() turns a text about its own position; with one, all lines turn
// together.
struct Turn {
    int32_t degrees = 0;
    std::optional<VxPoint> centre;
};

// Blanks at the end are cut before the reordering, as they might not be at the end afterwards.
std::u16string SeenText(std::u16string_view text, const TextLine& line, bool rightToLeft) {
    text = text.substr(line.start, line.end - line.start);
    while (!text.empty() && IsTextBlank(text.back())) text.remove_suffix(1);
    return ContainsRtl(text) ? ReorderText(text, rightToLeft).text : std::u16string(text);
}

bool EndsParagraph(std::u16string_view text, const TextLine& line) {
    // Looks past blanks, because a line may end before the blanks that precede a line break.
    // Nothing but blanks up to the end of the text also ends the paragraph.
    const size_t next = text.find_first_not_of(u" \t", line.end);
    return next == text.npos || text[next] == u'\r' || text[next] == u'\n';
}

void DrawJustified(Painter& painter, std::u16string_view text, VxPoint at, int32_t width, const Turn& turn) {
    const auto spaces = static_cast<int64_t>(std::ranges::count(text, u' '));
    // Text wider than the rectangle gets no extra room, rather than being pushed together.
    const int64_t room = std::max(width - painter.measureText(text), 0);
    size_t start = 0;
    for (int64_t word = 0; word <= spaces; ++word) {
        const size_t end = std::min(text.find(u' ', start), text.size());
        // The share is taken from the total, so rounding does not build up: 10 pixels over 3
        // spaces shift the words by 0, 3, 6 and 10. The first word is kept out of the division,
        // since there may be no spaces.
        const auto added = static_cast<int32_t>(word == 0 ? 0 : room * word / spaces);
        const VxPoint place(at.x + painter.measureText(text.substr(0, start)) + added, at.y);
        // Two spaces in a row give an empty word, which drawTextAngle() ignores, yet both still
        // take their share.
        painter.drawTextAngle(text.substr(start, end - start), place, turn.degrees, turn.centre);
        start = end + 1;
    }
}

int32_t LeftOf(const Painter& painter, int32_t width, const SheetRect& rect, TextAlignX alignment) {
    if (alignment == TextAlignX::centre) return rect.centerX() - width / 2;
    if (alignment != TextAlignX::right) return rect.x;
    // Italic text keeps a third of its ascent free at the right for its slant: 4 pixels for an
    // ascent of 12.
    return rect.right() - width - (painter.font().italic ? painter.fontAscent() / 3 : 0);
}

int32_t TopOf(const Painter& painter, size_t lineCount, const SheetRect& rect, TextAlignY alignment) {
    const int32_t height = static_cast<int32_t>(lineCount) * painter.fontHeight();
    const int32_t inset = 2 * painter.fontDescent() / 3, centred = rect.centerY() - height / 2;
    int32_t top = rect.y;
    if (alignment == TextAlignY::centre) top = centred;
    if (alignment == TextAlignY::bottom) {
        // In a rectangle from 0 to 100, a line of height 20 and descent 6 starts at 80, or at 76
        // when underlined. Text that is too high does not start above its centred place.
        top = std::max(rect.bottom() - height - (painter.font().underline ? inset : 0), centred);
    }
    // Holds for all alignments, so text that is too high runs out at the bottom.
    return std::max(top, rect.y + inset);
}

// Text is drawn with its baseline one font size below the given position.
int32_t TopOfFullLines(const Painter& painter, size_t lineCount, const SheetRect& rect,
                       TextAlignY alignment) {
    const CTextMeasure& font = painter.textMeasure();
    const int32_t spare = rect.height - static_cast<int32_t>(lineCount) * font.getLineHeight();
    const int32_t above = alignment == TextAlignY::top      ? 0
                          : alignment == TextAlignY::centre ? spare / 2
                                                            : spare;
    // Several lines do not start above the rectangle, but a single one may. The last two terms
    // turn the top of the line into a drawing position: ascent 14 and font height 16 give -2,
    // which puts the baseline 14 below the top.
    return rect.y + (lineCount > 1 ? std::max(above, 0) : above) + font.getAscent() - painter.fontHeight();
}

void DrawLines(Painter& painter, std::u16string_view text, std::span<const TextLine> lines,
               const SheetRect& rect, const TextBoxFormat& format, int32_t y, const Turn& turn) {
    const bool isJustified = format.horizontal == TextAlignX::justify;
    // Applies to the last line of a justified paragraph, which stays unstretched at the side where
    // reading begins.
    const TextAlignX alignment = !isJustified         ? format.horizontal
                                 : format.rightToLeft ? TextAlignX::right
                                                      : TextAlignX::left;
    for (const TextLine& line : lines) {
        const std::u16string seen = SeenText(text, line, format.rightToLeft);
        if (isJustified && !EndsParagraph(text, line)) {
            DrawJustified(painter, seen, {rect.x, y}, rect.width, turn);
        } else {
            const int32_t x = LeftOf(painter, painter.measureText(seen), rect, alignment);
            painter.drawTextAngle(seen, {x, y}, turn.degrees, turn.centre);
        }
        // The step must be the line height that the top was worked out with, or centred and bottom
        // text would be off.
        y += format.fullLines ? painter.textMeasure().getLineHeight() : painter.fontHeight();
    }
}

}  // namespace

void drawTextInRect(Painter& painter, std::u16string_view text, const SheetRect& rect, TextBoxFormat format) {
    if (text.empty() || rect.width < 1) return;
    // Without wrapping, the whole text is one line, with any line breaks inside it.
    const auto lines =
        format.wrap ? breakLines(painter, text, rect.width) : std::vector<TextLine>{{0, text.size()}};
    const auto topOf = format.fullLines ? TopOfFullLines : TopOf;
    DrawLines(painter, text, lines, rect, format, topOf(painter, lines.size(), rect, format.vertical), {});
}

// Starts at the top of the rectangle without vertical alignment. All lines share the centre of the
// rectangle, so the block turns as one.
void drawRotatedLines(Painter& painter, std::u16string_view text, std::span<const TextLine> lines,
                      const SheetRect& rect, TextAlignX alignment, int32_t degrees) {
    DrawLines(painter, text, lines, rect,
              {.horizontal = alignment, .rightToLeft = ContainsHebrewArabic(text)}, rect.y,
              {degrees, VxPoint(rect.centerX(), rect.centerY())});
}

// Leaves out marks and second halves of pairs, as drawVerticalText() draws them along with their
// character: a letter with two marks counts once.
int32_t verticalTextHeight(const Painter& painter, std::u16string_view text) {
    const auto characters = std::ranges::count_if(
        text, [](char16_t unit) { return !IsLowSurrogate(unit) && !IsLetterMark(unit); });
    return static_cast<int32_t>(characters) * painter.fontHeight();
}

void drawVerticalText(Painter& painter, std::u16string_view text, const SheetRect& rect) {
    if (rect.width < 1) return;
    VxPoint at(rect.x, rect.y);
    while (!text.empty()) {
        size_t units = UnitsOf(CharacterAt(text, 0));
        while (units < text.size() && IsLetterMark(text[units])) ++units;
        painter.drawTextScript(text.substr(0, units), at);
        at.y += painter.fontHeight();
        text.remove_prefix(units);
    }
}

}  // namespace kx::sheet
