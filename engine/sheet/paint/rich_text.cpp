/*
 * Lays out, measures and draws text whose font changes from run to run. Measuring and drawing
 * share layoutRichText(), which takes the advances in twips, finds the line ends and turns the
 * lines into pieces of one font with widths in pixels. drawShapeText() then places these lines in
 * a rectangle and brings their pieces into the order in which they are seen. Stacked text skips
 * the layout and walks through the characters directly. The pieces are views into the caller's
 * text, which must outlive the lines, and the painter's font is changed along the way.
 */
#include "engine/sheet/paint/rich_text.h"

#include <algorithm>
#include <limits>

#include "engine/common/numbers.h"
#include "engine/common/text/composed_letters.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/letter_marks.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/paint/blanks.h"
#include "engine/sheet/paint/painter.h"

namespace kx::sheet {

// ---- Layout

namespace {

// One entry for each unit of the text, so a position in the text is also an index into the
// measured list.
struct MeasuredChar {
    uint16_t font;
    int32_t advance;  // twips
};

xlsFont ScaledFont(const Painter& painter, uint16_t index, double scale) {
    constexpr int32_t kSmallestFont = 20;  // twips
    xlsFont font = painter.workbook.fonts[index];
    // Scaling does not go below the smallest font: 200 twips at a scale of 0.05 would be 10 and
    // become 20. At a scale of 1 the height is left alone, even a smaller one.
    if (scale != 1) font.height = std::max(ToInt(font.height * scale), kSmallestFont);
    return font;
}

// The font of each character, asked for in their order.
class FontWalk {
public:
    explicit FontWalk(const RichTextView& text) : m_left(text.runs), m_font(text.defaultFont) {}
    uint16_t fontAt(size_t position) {
        // Runs that have begun are dropped for good, so positions must not go back and the runs
        // must be sorted by their start. With runs at 0 and 5, position 4 has the font of the
        // first and position 5 that of the second. If two start at the same place, the later one
        // counts.
        for (; !m_left.empty() && m_left.front().start <= position; m_left = m_left.subspan(1))
            m_font = m_left.front().font;
        return m_font;
    }

private:
    std::span<const RichRun> m_left;
    uint16_t m_font;
};

std::vector<MeasuredChar> Measure(Painter& painter, const RichTextView& text) {
    std::vector<MeasuredChar> measured;
    FontWalk fonts(text);
    for (size_t i = 0; i < text.text.size(); ++i) {
        const uint16_t font = fonts.fontAt(i);
        // The font is set only where its index changes. The test for the first character also
        // keeps back() away from an empty list.
        if (i == 0 || font != measured.back().font) painter.setFont(ScaledFont(painter, font, text.scale));
        measured.push_back(
            {font, painter.textMeasure().getCharAdvance(DrawnCharacter(CharacterAt(text.text, i)))});
    }
    return measured;
}

bool IsLineEnd(char16_t unit) { return unit == u'\r' || unit == u'\n'; }

size_t FindLineEnd(const Painter& painter, std::u16string_view text, std::span<const MeasuredChar> measured,
                   size_t start, int32_t width) {
    // 0 means that no blank was met; a real value is at least start + 1.
    size_t behindBlank = 0;
    int32_t twips = 0;
    for (size_t i = start; i < text.size(); ++i) {
        if (IsLineEnd(text[i])) return i;
        // Summed in twips and converted as a whole, so the rounding of single characters does not
        // add up.
        twips += measured[i].advance;
        // A blank may reach beyond the width, since MakeLine() cuts blanks at the end. The first
        // character is taken even if it is too wide, or the layout would not move on, and one
        // without an advance stays with the letter before it. With "ab cd", 10 pixels a character
        // and a width of 40, the d reaches 50 and the line ends behind the blank, at 3.
        if (IsTextBlank(text[i])) {
            behindBlank = i + 1;
        } else if (i > start && measured[i].advance > 0 && painter.twipToPixel(twips) > width) {
            return behindBlank != 0 ? behindBlank : i;
        }
    }
    return text.size();
}

// The pieces of a line from left to right, as they are drawn.
struct SeenPiece {
    uint16_t font;
    std::u16string text;
};

std::vector<SeenPiece> SeenPiecesOf(const RichLine& line, bool rightToLeft) {
    std::vector<std::u16string_view> texts;
    for (const RichLine::Piece& piece : line.pieces) texts.push_back(piece.text);
    std::vector<SeenPiece> seen;
    if (std::ranges::none_of(texts, ContainsRtl)) {
        for (const RichLine::Piece& piece : line.pieces)
            seen.push_back({piece.font, std::u16string(piece.text)});
        return seen;
    }
    // Reordering works on all pieces together, as the order may change across fonts. The index in
    // the run leads back to the font of its piece.
    for (DrawnRun& run : ReorderLine(texts, rightToLeft))
        seen.push_back({line.pieces[run.piece].font, std::move(run.text)});
    return seen;
}

RichLine MakeLine(Painter& painter, const RichTextView& rich, std::span<const MeasuredChar> measured,
                  size_t start, size_t end) {
    const std::u16string_view text = rich.text;
    RichLine line;
    const auto makeRoomFor = [&](uint16_t index) {
        xlsFont font = ScaledFont(painter, index, rich.scale);
        font.script = FontScript::normal;  // raised and lowered letters stay within the line
        painter.setFont(font);
        const CTextMeasure& measure = painter.textMeasure();
        // Ascent and the part below the baseline are maximized separately, as they may come from
        // different fonts. A line with ascent 10 and height 13 that meets a font with ascent 8 and
        // height 14 gets 6 below and a height of 16.
        const int32_t below =
            std::max(line.height - line.ascent, measure.getLineHeight() - measure.getAscent());
        line.ascent = std::max(line.ascent, measure.getAscent());
        line.height = line.ascent + below;
    };
    // Gives a line without pieces the height of the font at its start. So start must be a valid
    // index even when the line is empty.
    makeRoomFor(measured[start].font);
    while (end > start && IsTextBlank(text[end - 1])) --end;
    for (size_t from = start, to = start; from < end; from = to) {
        const uint16_t font = measured[from].font;
        int32_t twips = 0;
        // A piece goes on as long as the font index stays the same, and its width is rounded once,
        // as a whole.
        for (; to < end && measured[to].font == font; ++to) twips += measured[to].advance;
        line.pieces.push_back({font, text.substr(from, to - from), painter.twipToPixel(twips)});
        line.width += line.pieces.back().width;
        makeRoomFor(font);
    }
    // Joined Arabic letters are narrower than single ones.
    if (ContainsHebrewArabic(text.substr(start, end - start))) {
        // The sum from the loop above is made of single advances, so it is replaced by the widths
        // of the reordered pieces, measured in their scaled fonts.
        line.width = 0;
        for (const SeenPiece& piece : SeenPiecesOf(line, true)) {
            painter.setFont(ScaledFont(painter, piece.font, rich.scale));
            line.width += painter.measureText(piece.text);
        }
    }
    return line;
}

// Calls `visit` with each character and its marks. The painter has its font then.
template <typename Visit>
void forEachStacked(Painter& painter, const RichTextView& rich, Visit visit) {
    FontWalk fonts(rich);
    for (size_t start = 0, end; start < rich.text.size(); start = end) {
        // A character may take two units. Its marks are drawn with it in the font of its first
        // unit, even if a run begins at a mark.
        end = start + UnitsOf(CharacterAt(rich.text, start));
        while (end < rich.text.size() && IsLetterMark(rich.text[end])) ++end;
        painter.setFont(ScaledFont(painter, fonts.fontAt(start), rich.scale));
        visit(rich.text.substr(start, end - start));
    }
}

int32_t HeightOf(std::span<const RichLine> lines) {
    int32_t height = 0;
    for (const RichLine& line : lines) height += line.height;
    return height;
}

}  // namespace

std::vector<RichLine> layoutRichText(Painter& painter, const RichTextView& rich, int32_t width) {
    const std::u16string_view text = rich.text;
    const std::vector<MeasuredChar> measured = Measure(painter, rich);
    std::vector<RichLine> lines;
    size_t paragraph = 0;
    for (size_t start = 0; start < text.size();) {
        const size_t end = FindLineEnd(painter, text, measured, start, width);
        lines.push_back(MakeLine(painter, rich, measured, start, end));
        lines.back().paragraph = paragraph;
        const std::u16string_view rest = text.substr(end);
        // Steps over the line end but over nothing after a wrapped line, whose blanks already
        // belong to it. A carriage return with its line feed counts as one line end.
        start = end + (rest.starts_with(u"\r\n") ? 2 : !rest.empty() && IsLineEnd(rest[0]) ? 1 : 0);
        // Only a skipped line end puts start behind end, so wrapped lines keep their paragraph
        // number.
        paragraph += start > end;
    }
    if (text.ends_with(u'\n') && !text.ends_with(u"\r\n")) {
        // The loop stops at the end of the text and makes no line there. The empty range at the
        // line feed is a valid index and gives the new line the height of the line feed's font.
        lines.push_back(MakeLine(painter, rich, measured, text.size() - 1, text.size() - 1));
        lines.back().paragraph = paragraph;
    }
    return lines;
}

// The widest line by the sum of the line heights; an empty text has no lines and gives 0 by 0.
VxPoint measureRichText(Painter& painter, const RichTextView& text, int32_t width) {
    const auto lines = layoutRichText(painter, text, width);
    VxPoint size(0, HeightOf(lines));
    for (const RichLine& line : lines) size.x = std::max(size.x, line.width);
    return size;
}

VxPoint measureStackedText(Painter& painter, const RichTextView& text) {
    VxPoint size;
    forEachStacked(painter, text, [&](std::u16string_view) {
        // The column is as wide as the widest W among the fonts used, whatever the characters are.
        // The height grows by the same step that drawStackedText() takes.
        size = {std::max(size.x, painter.charWidth(u'W')), size.y + painter.fontHeight()};
    });
    return size;
}

void drawStackedText(Painter& painter, const RichTextView& text, VxPoint at) {
    forEachStacked(painter, text, [&](std::u16string_view character) {
        painter.textColor = painter.font().color;
        painter.drawTextScript(character, at);
        at.y += painter.fontHeight();
    });
}

// ---- Drawing

namespace {

// A single line that is too high is cut at its top, as in a cell with one font.
int32_t TopOf(std::span<const RichLine> lines, const SheetRect& rect, TextAlignY alignment) {
    const int32_t spare = rect.height - HeightOf(lines);
    // Several lines that are too high begin at the top whatever the alignment. A single line of
    // height 30 in a rectangle of 20 has -10 to spare, so it begins 10 pixels higher at the bottom
    // alignment and 5 at the centre.
    if (alignment == TextAlignY::top || (spare < 0 && lines.size() > 1)) return rect.y;
    return rect.y + (alignment == TextAlignY::centre ? spare / 2 : spare);
}

int32_t LeftOf(const RichLine& line, const SheetRect& rect, TextAlignX alignment) {
    if (alignment == TextAlignX::centre) return rect.x + (rect.width - line.width) / 2;
    return alignment == TextAlignX::right ? rect.right() - line.width : rect.x;
}

// Where and how all lines of a text are drawn.
struct LineStyle {
    double scale = 1;
    bool rightToLeft = false;
    int32_t degrees = 0;
    VxPoint centre;
};

// `room` is shared out among the blanks.
void DrawLine(Painter& painter, const RichLine& line, const LineStyle& style, VxPoint baseline,
              int32_t room) {
    const std::vector<SeenPiece> pieces = SeenPiecesOf(line, style.rightToLeft);
    int32_t blanksLeft = 0;
    for (const SeenPiece& piece : pieces)
        blanksLeft += static_cast<int32_t>(std::ranges::count(piece.text, u' '));
    // Without blanks there is nothing to widen, and the division below must not meet a zero count.
    if (blanksLeft == 0) room = 0;
    for (const SeenPiece& piece : pieces) {
        painter.setFont(ScaledFont(painter, piece.font, style.scale));
        painter.textColor = painter.font().color;
        for (std::u16string_view rest = piece.text; !rest.empty();) {
            // With room to share, text is drawn up to and including the next blank; otherwise the
            // whole piece goes at once.
            const size_t blank = room > 0 ? rest.find(u' ') : rest.npos;
            RefString text(rest.substr(0, blank == rest.npos ? blank : blank + 1));
            // Done before ComposeLetters() gets the text, so that the length still counts units of
            // the piece.
            rest.remove_prefix(text.view().size());
            ComposeLetters(text);
            // Text is placed one font height above its baseline, so pieces of different sizes
            // stand on the same line.
            painter.drawTextAngle(text.view(), {baseline.x, baseline.y - painter.fontHeight()}, style.degrees,
                                  style.centre);
            baseline.x += painter.measureText(text.view());
            if (blank == rest.npos) continue;
            // Dividing what is left by the blanks left uses up the room exactly: 10 pixels over 3
            // blanks are given out as 3, 3 and 4.
            const int32_t added = room / blanksLeft--;
            baseline.x += added;
            room -= added;
        }
    }
}

}  // namespace

void drawShapeText(Painter& painter, const RichTextView& text, const SheetRect& rect, TextAlignX horizontal,
                   TextAlignY vertical, int32_t degrees) {
    drawShapeText(painter, text, rect, {{&horizontal, 1}, vertical}, degrees);
}

void drawShapeText(Painter& painter, const RichTextView& text, const SheetRect& rect,
                   const ShapeTextFormat& format, int32_t degrees) {
    if (text.text.empty() || rect.width < 1) return;
    const std::vector<RichLine> lines = layoutRichText(painter, text, format.wrap ? rect.width : INT32_MAX);
    const bool rightToLeft = format.rightToLeft.value_or(StartsRightToLeft(text.text, false));

    const LineStyle style{text.scale, rightToLeft, degrees, {rect.centerX(), rect.centerY()}};
    const auto endsParagraph = [&](const RichLine& line) {
        // Compares addresses, so it needs a reference to an element of the list itself, not a
        // copy. The last line is tested first, as it has no neighbour to look at.
        return &line == &lines.back() || (&line)[1].paragraph != line.paragraph;
    };

    int32_t top = TopOf(lines, rect, format.vertical);
    for (const RichLine& line : lines) {
        // Tops only grow, so the loop can stop here. The first line is drawn in any case.
        if (top >= rect.bottom() && &line != &lines.front()) break;
        TextAlignX horizontal = TextAlignX::left;
        // With two alignments, paragraph 5 takes the one at index 1. An empty list must be kept
        // out, since its size minus one would wrap around.
        if (!format.horizontal.empty())
            horizontal = format.horizontal[std::min(line.paragraph, format.horizontal.size() - 1)];
        // Left means the reading side only while no direction is given; with one, left stays left.
        // Justified text begins at the reading side in both cases.
        const bool isAtStart =
            (!format.rightToLeft && horizontal == TextAlignX::left) || horizontal == TextAlignX::justify;
        // The last line of a paragraph keeps its natural width. Without wrapping, lines end only
        // at paragraph ends, so none is filled.
        const bool isFilled = horizontal == TextAlignX::justify && !endsParagraph(line);
        if (rightToLeft && isAtStart) horizontal = TextAlignX::right;
        const VxPoint baseline(isFilled ? rect.x : LeftOf(line, rect, horizontal), top + line.ascent);
        DrawLine(painter, line, style, baseline, isFilled ? rect.width - line.width : 0);
        top += line.height;
    }
}

}  // namespace kx::sheet
