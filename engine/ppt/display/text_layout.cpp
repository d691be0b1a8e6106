/*
 * Lays out a text in a box: each paragraph is measured into one entry per UTF-16 unit, cut into
 * lines, and turned into pieces with an x and a baseline. LayoutShapeText takes the paragraphs in
 * order, each adding its lines below the height reached so far, then spreads the pieces over
 * columns, and moves them by insets and anchor last. Until then positions count from the corner of
 * the text area, which the column step relies on. TextHeight uses the same layout for horizontal
 * text, so measuring and placing break lines alike.
 */
#include "engine/ppt/display/text_layout.h"

#include <algorithm>
#include <span>

#include "engine/common/text/characters.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/utf8.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/font/arabic_forms.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/ppt/display/text_height.h"
#include "engine/ppt/model/paragraph_space.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/text_breaks.h"

namespace kx::ppt {

namespace {

// Limits lengths from files so that their sums cannot overflow.
int32_t Limited(int64_t length) {
    // The bound is 16,777,216 either way, so a sum of a few limited lengths stays far within 32
    // bits. Longer sums are made in 64 bits and limited after each step.
    return static_cast<int32_t>(std::clamp<int64_t>(length, -(1 << 24), 1 << 24));
}

// The unit is the one shown, after capitals and line breaks have been replaced. The size is the
// one before ShownFormat reduces it, since that function is applied again when pieces are made.
// The run is only pointed to, so the runs must outlive the entries. The advance includes letter
// spacing; that of a tab is 0 until findLineEnd sets it.
struct TextCharEntry {
    char16_t unit;
    const TextRun* run;
    int32_t size;
    int32_t advance;
};

// Settles the face for this character and reduces raised or lowered text to two thirds, so 240
// becomes 160. The result keeps its baseline, so passing it through here again would reduce it
// twice.
TextRunFormat ShownFormat(const TextRunFormat& format, char16_t unit, int32_t size) {
    constexpr int32_t kLargestSize = 32767;
    TextRunFormat shown = format;
    shown.faceName = format.faceOf(unit);
    shown.size = std::clamp(size, 1, kLargestSize);
    if (format.baseline != 0) shown.size = shown.size * 2 / 3;
    return shown;
}

constexpr int32_t kMeasuredSize = 200;  // pixels, for every font; the size of the width tables

// Lines would break elsewhere than in the editor if this were in the whole pixels of one zoom.
int32_t WidthOf(const CTextMeasure& font, std::u16string_view text, size_t index, int32_t size) {
    const char16_t unit = text[index];
    // A surrogate pair is measured as a whole at its first half, so the second half adds nothing.
    // Arabic marks stand on their letter and take no room of their own.
    if (unit < u' ' || IsLowSurrogate(unit) || IsArabicDiacritic(unit)) return 0;
    const char32_t character = unit == kNoBreakSpace ? U' ' : CharacterAt(text, index);
    const double width = IsThai(unit) ? 1.0 * GetCharWidthThaiAware(font, text, index) / kMeasuredSize
                                      : font.getExactWidth(character);
    return ToInt(width * size + 0.5);
}

std::vector<TextCharEntry> MeasureParagraph(std::span<const TextRun> runs, bool isStacked) {
    std::vector<TextCharEntry> characters;
    CTextMeasure font;
    font.setSize(kMeasuredSize);
    for (const TextRun& run : runs) {
        // Starting each run without a face forces the font to be set for its first character, even
        // if only bold or italic differs from the run before. The addresses of the faces are
        // compared, not their names.
        const std::u16string* face = nullptr;
        int32_t size = 0, shownSize = 0;
        std::u16string text = run.text;
        for (char16_t& unit : text) {
            if (unit == u'\n' || unit == u'\r') unit = kLineBreak;
            if (run.format.allCaps || run.format.smallCaps) unit = ToCapitalLetter(unit);
        }
        // The joined forms serve only for measuring; the entries keep the plain letters. Both
        // strings are read with the same index, so shaping must keep the length.
        const std::u16string joined = ShapeArabic(text);
        for (size_t i = 0; i < text.size(); ++i) {
            const char16_t unit = text[i];
            const std::u16string* wanted = &run.format.faceOf(unit);
            // Takes the letter from the run itself, because in the changed text small letters have
            // already become capitals and could not get a size of their own.
            const int32_t wantedSize = run.format.sizeOf(run.text[i]);
            if (face != wanted || size != wantedSize) {
                face = wanted;
                size = wantedSize;
                const TextRunFormat shown = ShownFormat(run.format, unit, size);
                font.setFaceName(shown.faceName);
                font.setBold(shown.bold);
                font.setItalic(shown.italic);
                shownSize = shown.size;
            }
            int32_t advance = WidthOf(font, joined, i, shownSize);
            // Stacked letters advance by their size instead of their width, and a space by a
            // quarter of it: 240 and 60 for size 240.
            if (advance > 0 && isStacked) advance = shownSize / (unit == u' ' ? 4 : 1);
            // Spacing is added only to characters that have a width, so marks and second halves of
            // pairs stay at 0. Negative spacing can take an advance down to 0, but not below.
            if (advance > 0) advance = std::max(Limited(advance + run.format.letterSpacing), 0);
            characters.push_back({unit, &run, size, advance});
        }
    }
    return characters;
}

// The index must be at least 1. A space stays on the line before it, and so does a character
// without advance, which keeps marks with their letters and pairs whole. A tab is exempt because
// its advance may still be 0 when this is asked.
bool MayBreakBefore(std::span<const TextCharEntry> text, size_t index, bool breaksKoreanWords) {
    const TextCharEntry &before = text[index - 1], &after = text[index];
    if (after.unit == u' ' || (after.advance == 0 && after.unit != u'\t')) return false;
    if (before.unit == u' ' || before.unit == u'\t' || before.unit == kSoftHyphen ||
        before.unit == kZeroWidthSpace || MayBreakBehindSign(before.unit, after.unit))
        return true;
    return MayBreakInWord(text, index, breaksKoreanWords);
}

// A blank that is seen, such as a line to write on.
bool IsMarkedBlank(const TextCharEntry& character) {
    const TextRunFormat& format = character.run->format;
    return (character.unit == u' ' || character.unit == u'\t') &&
           (format.underline || format.strikeThrough || format.highlight);
}

// A space as wide as the tab.
TextSpan SpanOfTab(const TextCharEntry& tab) {
    const TextRunFormat shown = ShownFormat(tab.run->format, u' ', tab.size);
    const TextRun space{.text = u" ", .format = {.faceName = shown.faceName, .size = shown.size}};
    TextSpan span{.text = space.text, .format = shown, .link = tab.run->link, .advances = {tab.advance}};
    // The spacing makes up the difference to a plain space: for a tab of 600 and a space of 60 it
    // is 540.
    span.format.letterSpacing = tab.advance - MeasureParagraph({&space, 1}, false).front().advance;
    return span;
}

// A soft hyphen is only seen where its word is divided.
TextPiece MakePiece(std::span<const TextCharEntry> characters, int32_t x) {
    TextPiece piece{.x = x};
    const TextCharEntry* last = nullptr;
    for (const TextCharEntry& character : characters) {
        // It is kept only as the last character of the piece.
        if (character.unit == kSoftHyphen && &character != &characters.back()) continue;
        const TextRunFormat& format = character.run->format;
        if (character.unit == u'\t') {
            piece.spans.push_back(SpanOfTab(character));
            piece.width = Limited(int64_t{piece.width} + character.advance);
            // Makes the next character open a span of its own instead of joining that of the tab.
            last = nullptr;
            continue;
        }
        // The size is compared as well as the run, since letters of one run can differ in size.
        // Each unit of a span's text has its own advance, so the two must grow together.
        if (!last || last->run != character.run || last->size != character.size ||
            &format.faceOf(last->unit) != &format.faceOf(character.unit))
            piece.spans.push_back(
                {.format = ShownFormat(format, character.unit, character.size), .link = character.run->link});
        piece.spans.back().text += character.unit;
        piece.spans.back().advances.push_back(character.advance);
        piece.width = Limited(int64_t{piece.width} + character.advance);
        last = &character;
    }
    return piece;
}

// The last letter ends where the room does, and is followed by a gap as well.
void SpreadLetters(TextPiece& piece, int32_t room) {
    size_t letters = 0;
    for (const TextSpan& span : piece.spans)
        letters += std::ranges::count_if(span.advances, [](int32_t advance) { return advance > 0; });
    if (letters < 2) return;
    // Four letters with a room of 300 get gaps of 100. The width grows by 400, as the gap behind
    // the last letter counts too. A single letter has no gap to widen and is left alone.
    const int32_t gap = room / static_cast<int32_t>(letters - 1);
    for (TextSpan& span : piece.spans) {
        span.format.letterSpacing += gap;
        for (int32_t& advance : span.advances) advance += advance > 0 ? gap : 0;
    }
    piece.width += gap * static_cast<int32_t>(letters);
}

void AddSpaceBehind(TextPiece& piece, const TextRunFormat& format, bool isStacked) {
    // Built from face and size alone: the format passed in has already been reduced for its
    // baseline, and keeping the baseline would reduce the space once more. Its width goes to
    // spaceBehind and not to the width of the piece.
    const TextRun space{.text = u" ", .format = {.faceName = format.faceName, .size = format.size}};
    TextPiece parting = MakePiece(MeasureParagraph({&space, 1}, isStacked), 0);
    piece.spaceBehind = parting.width;
    piece.spans.push_back(std::move(parting.spans.front()));
}

TextPiece MakePictureBullet(const SharedBytes& picture, int32_t fontSize, int32_t x) {
    constexpr int32_t kHeightPercent = 80, kWidest = 4;  // times its height
    // Size 240 gives a height of 192, and a picture twice as wide as high then gets a width of
    // 384. The width is held to four times the height, and a picture whose size cannot be read
    // becomes a square.
    const int32_t height = std::max(MulDivRound(fontSize, kHeightPercent, 100), 1);
    ImageInfo info;
    const bool hasSize = GetImageInfo(picture.span(), info) && info.width > 0 && info.height > 0;
    const int32_t width = hasSize ? MulDivRound(height, info.width, info.height) : height;
    return {
        .picture = picture, .pictureHeight = height, .x = x, .width = std::clamp(width, 1, height * kWidest)};
}

// Breaks one paragraph into lines. For each line the end is found first, then pieces are made,
// aligned and given their parting spaces. The text is held by reference and must outlive the
// object. Positions run from the start side of the column, and align mirrors them for
// right-to-left paragraphs.
class ParagraphLayout {
public:
    ParagraphLayout(const ShapeTextFormat& text, size_t index, int32_t width)
        : m_text(text),
          m_paragraph(text.paragraphs[index]),
          m_index(index),
          m_width(width - m_paragraph.endIndent),
          m_isStacked(text.flow >= ShapeTextFormat::Flow::stacked),
          m_characters(MeasureParagraph(m_paragraph.runs, m_isStacked)) {}

    // Adds the lines below the present ones.
    void BreakParagraph(int32_t number, LaidOutText& out);

private:
    int32_t LineStartX(int32_t number, std::vector<TextPiece>& line) const;
    int32_t NextTabPosition(int32_t x, size_t next) const;
    size_t findLineEnd(size_t first, int32_t x);
    void addPieces(size_t first, size_t end, int32_t x, std::vector<TextPiece>& line) const;
    void align(std::vector<TextPiece>& line, bool isLast) const;
    void partWords(std::vector<TextPiece>& line, size_t end) const;
    int32_t largestSize(size_t first, size_t end) const;

    const ShapeTextFormat& m_text;
    const TextParagraph& m_paragraph;
    size_t m_index;
    int32_t m_width;
    bool m_isStacked;
    // Declared last because measuring needs m_isStacked, and members are initialised in this
    // order. Only findLineEnd changes the entries, by setting the advances of tabs.
    std::vector<TextCharEntry> m_characters;
};

// Returns the start position of the text.
int32_t ParagraphLayout::LineStartX(int32_t number, std::vector<TextPiece>& line) const {
    const int32_t first = Limited(m_paragraph.firstLineIndent), others = Limited(m_paragraph.textIndent);
    // A paragraph without characters shows no bullet.
    if (!m_paragraph.bullet || m_characters.empty()) return std::max(first, 0);
    const TextRun label{.text = m_paragraph.bulletText(number), .format = m_paragraph.bulletFormat()};
    const int32_t x = std::max(std::min(first, others), 0);
    const SharedBytes& picture = m_paragraph.bullet->picture;
    line.push_back(picture
                       ? MakePictureBullet(picture, ShownFormat(label.format, 0, label.format.size).size, x)
                       : MakePiece(MeasureParagraph({&label, 1}, m_isStacked), x));
    // The bullet stands at the smaller indent and the text starts at the larger one, unless the
    // bullet reaches further. With indents 0 and 360, a label of 150 gives 360 and one of 500
    // gives 500.
    return std::max(x + line.back().width, x + std::abs(others - first));
}

int32_t ParagraphLayout::NextTabPosition(int32_t x, size_t next) const {
    const TabStop* stop = nullptr;
    // The stops need not be sorted; the nearest one beyond x is wanted.
    for (const TabStop& tab : m_paragraph.tabs) {
        if (tab.position > x && (!stop || tab.position < stop->position)) stop = &tab;
    }
    // The text indent acts as a further stop while x is before it, so a tab behind a hanging first
    // line leads to the indent.
    if (x < m_paragraph.textIndent && (!stop || m_paragraph.textIndent < stop->position))
        return Limited(m_paragraph.textIndent);
    // With a default of 1440, a tab at 1500 leads to 2880. Without a positive default it gets no
    // width.
    if (!stop)
        return m_paragraph.defaultTab > 0
                   ? Limited(int64_t{x} - x % m_paragraph.defaultTab + m_paragraph.defaultTab)
                   : x;
    if (stop->kind == TabStop::Kind::left) return Limited(stop->position);

    // The text up to the next control character, or up to the point at a decimal stop, is measured
    // ahead. If it is 400 wide, it starts at 2600 for a right stop at 3000 and at 2800 for a
    // centred one, but never before x.
    int64_t following = 0;
    for (; next < m_characters.size() && m_characters[next].unit >= u' '; ++next) {
        if (stop->kind == TabStop::Kind::decimal && m_characters[next].unit == u'.') break;
        following += m_characters[next].advance;
    }
    return std::max(
        Limited(stop->position - (stop->kind == TabStop::Kind::centre ? following / 2 : following)), x);
}

// Returns the end of the line, and sets the advances of its tabs.
// In a box that was sized for its text, a line does not break because of a rounding error.
size_t ParagraphLayout::findLineEnd(size_t first, int32_t x) {
    constexpr int32_t kTolerance = 25, kLastChars = 3;
    size_t lastBreak = first;
    for (size_t i = first; i < m_characters.size(); ++i) {
        TextCharEntry& character = m_characters[i];
        // The break belongs to the line that it ends.
        if (character.unit == kLineBreak) return i + 1;
        if (i > first && MayBreakBefore(m_characters, i, m_paragraph.breaksKoreanWords)) lastBreak = i;
        // Depends on where the line starts, so a tab that moves to the next line is set again
        // there.
        if (character.unit == u'\t') character.advance = NextTabPosition(x, i + 1) - x;
        // Its width is left out, as it is shown only if the line ends with it.
        if (character.unit == kSoftHyphen) continue;
        x = Limited(int64_t{x} + character.advance);
        // The tolerance holds only for the last two characters of the paragraph: of 10 characters,
        // those at 8 and 9.
        const int32_t end = i + kLastChars > m_characters.size() ? m_width + kTolerance : m_width;
        const bool overflows = m_text.wraps && x > end && character.unit != u' ' && character.advance > 0;
        // The first character stays even if it is too wide, or the paragraph would not advance.
        // For the same reason DivideWord has to return an index behind first.
        if (overflows && i > first) return lastBreak > first ? lastBreak : DivideWord(m_characters, first, i);
    }
    return m_characters.size();
}

void ParagraphLayout::addPieces(size_t first, size_t end, int32_t x, std::vector<TextPiece>& line) const {
    // True if the line ended for lack of room. Its blanks at the end are then all dropped, while
    // at a line break or the end of the paragraph the marked ones stay.
    const bool isWrapped =
        end < m_characters.size() && end > first && m_characters[end - 1].unit != kLineBreak;
    while (end > first && m_characters[end - 1].unit <= u' ' &&
           (isWrapped || !IsMarkedBlank(m_characters[end - 1])))
        --end;
    // Unmarked tabs and other control characters part the line into pieces, and each piece starts
    // where the advance of the one before it leads. The pass with i equal to end closes the last
    // piece.
    for (size_t i = first; i <= end; ++i) {
        if (i < end && (m_characters[i].unit >= u' ' || IsMarkedBlank(m_characters[i]))) continue;
        if (i > first) {
            line.push_back(MakePiece(std::span(m_characters).subspan(first, i - first), x));
            x = Limited(int64_t{x} + line.back().width);
        }
        if (i < end) x = Limited(int64_t{x} + m_characters[i].advance);
        first = i + 1;
    }
    // The room of a line that ends with such blanks is that of its words.
    int32_t blank = 0;
    for (size_t i = end; i > 0 && IsMarkedBlank(m_characters[i - 1]); --i)
        blank += m_characters[i - 1].advance;
    // A piece that consists only of such blanks keeps its width, as it has no words to align.
    if (!line.empty() && blank < line.back().width) {
        line.back().width -= blank;
        line.back().spaceBehind = blank;
    }
}

void ParagraphLayout::align(std::vector<TextPiece>& line, bool isLast) const {
    using enum TextAlignment;
    if (line.empty()) return;
    // Can be negative for a text that is too wide. Centred text then sticks out on both sides and
    // text at the far side sticks out at its start.
    const int32_t room = m_width - line.back().x - line.back().width;
    const TextAlignment alignment = m_paragraph.alignment;
    if (room > 0 && alignment == distributed) SpreadLetters(line.back(), room);
    if (room > 0 && alignment == justified && !isLast) {
        line.back().width += room;
        line.back().isStretched = true;
    }
    // Positions are still unmirrored here, so the far side of a right-to-left line is its left.
    // With a width of 5000 and no end indent, a piece at 300 that is 1000 wide then lands at 3700.
    const TextAlignment far = m_paragraph.isRightToLeft ? left : right;
    for (TextPiece& piece : line) {
        piece.x += alignment == centre ? room / 2 : alignment == far ? room : 0;
        if (m_paragraph.isRightToLeft) piece.x = m_width + m_paragraph.endIndent - piece.x - piece.width;
    }
}

// The line ends before this character.
void ParagraphLayout::partWords(std::vector<TextPiece>& line, size_t end) const {
    // The blanks at a line end are not in the pieces, so a space is added to keep the words apart
    // in the text. A word divided between two lines gets none. This must follow align, which would
    // count the space as a letter when spreading.
    const bool goesOn = end > 0 && end < m_characters.size() && m_characters[end - 1].unit <= u' ';
    for (TextPiece& piece : line) {
        if (!piece.spans.empty() && (&piece != &line.back() || goesOn))
            AddSpaceBehind(piece, piece.spans.back().format, m_isStacked);
    }
}

int32_t ParagraphLayout::largestSize(size_t first, size_t end) const {
    // An empty line is as high as the last run makes it. Otherwise the sizes of the runs count, so
    // raised letters and small capitals do not lower a line.
    if (first == end)
        return m_paragraph.runs.empty() ? TextRunFormat().size : Limited(m_paragraph.runs.back().format.size);
    int32_t size = 0;
    for (size_t i = first; i < end; ++i) size = std::max(size, m_characters[i].run->format.size);
    return Limited(size);
}

void ParagraphLayout::BreakParagraph(int32_t number, LaidOutText& out) {
    size_t first = 0;
    // A line break at the very end of the paragraph leaves isLast false, so one more empty line
    // follows. An empty paragraph also gets one line.
    for (bool isLast = false; !isLast;) {
        std::vector<TextPiece> line;
        const int32_t x =
            first == 0 ? LineStartX(number, line) : std::max(Limited(m_paragraph.textIndent), 0);
        const size_t end = findLineEnd(first, x);
        const bool isBroken = end > first && m_characters[end - 1].unit == kLineBreak;
        isLast = end == m_characters.size() && !isBroken;
        addPieces(first, end, x, line);
        align(line, isLast || isBroken);
        partWords(line, end);

        const int32_t size = largestSize(first, end), height = Limited(m_paragraph.lineSpacing.twips(size));
        out.height = Limited(int64_t{out.height} + height);
        for (TextPiece& piece : line) {
            piece.paragraph = m_index;
            // All pieces of a line share this baseline, by which SpreadOverColumns tells lines
            // apart.
            piece.baseline = out.height - SlideLineDescent(size, height);
            piece.size = size;
            out.pieces.push_back(std::move(piece));
        }
        first = end;
    }
}

// Centres the widest line; the others keep their positions relative to it.
int32_t CentredStartX(const LaidOutText& text, int32_t width) {
    int32_t left = INT32_MAX, right = INT32_MIN;
    for (const TextPiece& piece : text.pieces) {
        left = std::min(left, piece.x);
        right = std::max(right, piece.x + piece.width);
    }
    // For pieces from 200 to 3200 in a width of 5000 this is 800, which leaves 1000 on either
    // side.
    return text.pieces.empty() ? 0 : (width - left - right) / 2;
}

// Moves lines that are too low to the next column. The last one takes all that is left.
void SpreadOverColumns(const ShapeTextFormat& text, int32_t step, int32_t depth, LaidOutText& out) {
    // TextHeight passes no box height, so the text is then shared out evenly among the columns.
    if (depth <= 0) depth = out.height / text.columns;
    const bool isRightToLeft = text.paragraphs[0].isRightToLeft;
    int32_t column = 0, top = 0, lastBaseline = 0;
    out.height = 0;
    for (TextPiece& piece : out.pieces) {
        // Compares the baselines from before top is taken off, so the pieces of one line move
        // together.
        const bool isNewLine = std::exchange(lastBaseline, piece.baseline) != piece.baseline;
        if (isNewLine && piece.baseline - top > depth && column + 1 < text.columns) {
            ++column;
            // The first baseline of a new column lies one font size below its top: with a depth of
            // 600 and size 200, a line at 800 moves to 200.
            top = piece.baseline - piece.size;
        }
        piece.x += step * (isRightToLeft ? text.columns - 1 - column : column);
        piece.baseline -= top;
        out.height = std::max(out.height, piece.baseline + SlideLineDescent(piece.size, piece.size));
    }
}

// The count restarts at each place where a line may break; blanks add nothing.
int32_t WidestWord(const ShapeTextFormat& text) {
    int32_t widest = 0;
    for (const TextParagraph& paragraph : text.paragraphs) {
        const auto characters = MeasureParagraph(paragraph.runs, text.flow >= ShapeTextFormat::Flow::stacked);
        int32_t width = 0;
        for (size_t i = 0; i < characters.size(); ++i) {
            if (i > 0 && MayBreakBefore(characters, i, paragraph.breaksKoreanWords)) width = 0;
            if (characters[i].unit > u' ') width = Limited(int64_t{width} + characters[i].advance);
            widest = std::max(widest, width);
        }
    }
    return widest;
}

}  // namespace

LaidOutText LayoutShapeText(const ShapeTextFormat& text, VxPoint boxSize) {
    using enum ShapeTextFormat::Anchor;
    const TextInsets& insets = text.insets;
    const int32_t room = Limited(int64_t{boxSize.x} - insets.left - insets.right);
    // The number of columns must be at least 1. A room of 9000 with three columns and gaps of 300
    // gives 2800 each.
    const int32_t width = (room - text.columnGap * (text.columns - 1)) / text.columns;
    const std::vector<int32_t> numbers = NumberParagraphs(text);
    LaidOutText out;
    for (size_t i = 0; i < text.paragraphs.size(); ++i) {
        const TextParagraph& paragraph = text.paragraphs[i];
        // Space before the first paragraph and behind the last one is left out.
        if (i > 0) out.height = Limited(int64_t{out.height} + ShownSpace(paragraph, paragraph.spaceBefore));
        ParagraphLayout(text, i, width).BreakParagraph(numbers[i], out);
        if (i + 1 < text.paragraphs.size())
            out.height = Limited(int64_t{out.height} + ShownSpace(paragraph, paragraph.spaceAfter));
    }

    const int32_t depth = Limited(int64_t{boxSize.y} - insets.top - insets.bottom);
    if (text.columns > 1 && !out.pieces.empty()) SpreadOverColumns(text, width + text.columnGap, depth, out);
    // Negative if the text is too high: it then sticks out evenly from the middle, or upwards from
    // the bottom.
    const int32_t spare = Limited(int64_t{depth} - out.height);
    const VxPoint shift(Limited(insets.left) + (text.isBlockCentred ? CentredStartX(out, width) : 0),
                        Limited(insets.top) + (text.anchor == top      ? 0
                                               : text.anchor == middle ? spare / 2
                                                                       : spare));
    for (TextPiece& piece : out.pieces) {
        piece.x += shift.x;
        piece.baseline += shift.y;
    }
    return out;
}

int32_t TextHeight(const ShapeTextFormat& text, int32_t boxWidth) {
    // The missing box height affects only the positions, which are dropped here, and how columns
    // are filled.
    const int32_t height = text.flow == ShapeTextFormat::Flow::horizontal
                               ? LayoutShapeText(text, {boxWidth, 0}).height
                               : WidestWord(text);
    return Limited(int64_t{height} + text.insets.top + text.insets.bottom);
}

}  // namespace kx::ppt
