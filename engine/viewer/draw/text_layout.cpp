/*
 * Turns a block of text into runs of characters with fonts, widths and positions in pixels.
 * LayoutTextBlock composes the block and splits it into lines, taken from the reflow layout or
 * from the line ends in the text. LineLayout then cuts out one line at a time, reorders it for
 * display, selects fonts, measures in twips, and finally aligns and converts to pixels. Each
 * character keeps its index in the block throughout, because stored widths are looked up by it.
 * The heights of the lines are added up at the end, from the last line upwards.
 */
#include "engine/viewer/draw/text_layout.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/font/arabic_forms.h"
#include "engine/image/font/bidi_text.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/viewer/draw/page_canvas.h"
#include "engine/viewer/memo/block_scripts.h"
#include "engine/viewer/memo/justify_line.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

bool IsLineEnd(char16_t unit) { return unit == u'\n' || unit == u'\v' || unit == u'\r'; }

// The characters from first up to, but not including, end. Positions count through all paragraphs
// of the block.
struct Line {
    size_t first = 0;  // index of the first character in the block
    size_t end = 0;
    int32_t x = 0;                // twips
    int32_t height = 0;           // twips; 0 to use that of the fonts
    bool isWrapped = false;       // it continues the paragraph of the line before
    std::optional<int32_t> endX;  // only in the reflow view
};

// ---- Lines

std::vector<Line> LinesForScreen(const MemoTextBlock& block) {
    // Has one entry more than there are paragraphs; the last is the length of the text. Paragraphs
    // of 5 and 3 characters give 0, 5 and 8.
    std::vector<size_t> starts{0};
    for (const MemoParagraph& paragraph : block.m_Paragraphs)
        starts.push_back(starts.back() + paragraph.m_Text.size());
    const size_t length = starts.back();

    std::vector<Line> lines;
    size_t first = 0;
    for (const MemoReflowLine& stored : block.m_ReflowLines) {
        // A stored line names the paragraph and character at which it ends. With starts of 0, 5
        // and 8, paragraph 1 and character 2 mean position 7. Negative values count as 0, and a
        // paragraph beyond the last one means the end of the text.
        const size_t paragraph =
            std::min(static_cast<size_t>(std::max(stored.paragraph, 0)), starts.size() - 1);
        size_t end = std::min(starts[paragraph] + static_cast<size_t>(std::max(stored.character, 0)), length);
        // The last line takes all the remaining text, whatever end is stored for it, so no
        // character gets lost.
        if (&stored == &block.m_ReflowLines.back()) end = length;
        // An end before the start makes the line empty. BlockOfLine relies on this, as it
        // subtracts the two as unsigned numbers.
        end = std::max(end, first);
        lines.push_back({first, end, stored.x, stored.height, first > 0, stored.endX});
        first = end;
    }
    return lines;
}

std::vector<Line> LinesOfText(const MemoTextBlock& block) {
    std::u16string text = block.getText();
    // A trailing no-break space only marks a line that continues in the next block.
    if (text.ends_with(kNoBreakSpace)) text.pop_back();

    std::vector<Line> lines;
    size_t first = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (!IsLineEnd(text[i])) continue;
        lines.push_back({first, i, block.getX()});
        if (text[i] == u'\r' && i + 1 < text.size() && text[i + 1] == u'\n') ++i;
        first = i + 1;
    }
    // A line end at the very end of the text opens no further line, but an empty text still gives
    // one empty line.
    if (first < text.size() || lines.empty()) lines.push_back({first, text.size(), block.getX()});
    return lines;
}

// Returns the text of one line as a separate block.
MemoTextBlock BlockOfLine(const MemoTextBlock& block, const CharacterIndex& characters, const Line& line) {
    MemoTextBlock part;
    part.m_bRightToLeft = block.m_bRightToLeft;
    auto [paragraph, from] = characters.find(line.first);
    // The offset applies only to the first paragraph, later ones are taken from their start. With
    // paragraphs of 5 and 3 characters, the line from 3 to 7 gets two characters from each. Every
    // piece keeps the font of its paragraph.
    for (size_t left = line.end - line.first; left > 0 && paragraph < block.m_Paragraphs.size(); from = 0) {
        const MemoParagraph& source = block.m_Paragraphs[paragraph++];
        const size_t count = std::min(source.m_Text.size() - from, left);
        if (count > 0) part.addParagraph(source.m_Text.substr(from, count), source.m_nFontIndex);
        left -= count;
    }
    return part;
}

// ---- Fonts

const MemoFontRecord& FontOf(const PageView& view, uint16_t index) {
    // Static, because PlacedText keeps a pointer to its style after this function has returned. A
    // size of 240 twips is 12 points.
    static const MemoFontRecord kUnknown{.m_nSize = 240};
    static const MemoFontRecord kReflowSource{.m_nSize = 240, .m_bBold = true};
    if (Status().open.isReflowSource()) return kReflowSource;
    const MemoFontRecord* font = view.document->getFont(index);
    return font ? *font : kUnknown;
}

PlacedText SelectRunFont(const PageView& view, uint16_t fontIndex) {
    const MemoFontRecord& style = FontOf(view, fontIndex);
    PlacedText text{};
    text.style = &style;
    text.font.setDeviceMetrics(MappingMode::twips, view.zoom, view.dpi, view.dpi);
    // The face name comes from the document even where FontOf has put another style in place of
    // the stored one.
    if (const MemoFontRecord* stored = view.document->getFont(fontIndex))
        text.font.setFaceName(stored->m_FaceName);
    text.font.setFont(style.m_nSize, style.m_bBold, style.m_bUnderline, style.m_bStrikeout, style.m_bItalic,
                      style.m_nShadowColor, 0, style.m_bOutline);
    text.font.setScale(style.m_nScale);
    text.font.setOptionB(style.m_bEmboss);
    const bool hasViewColor = view.hasFlag(PageView::kTextFit) || Status().open.isReflowSource();
    text.font.setColor(hasViewColor ? Globals().textColor : style.m_nColor);

    text.size = std::max(PixelsOnPage(view, style.m_nSize), 1);
    text.descent = text.font.getDescent();
    // Keeps ascent and descent together within the size: with a size of 16 and a descent of 4, an
    // ascent of 14 is cut to 12.
    text.ascent = std::min(text.font.getAscent(), text.size - text.descent);
    constexpr uint8_t kSuperscript = 1, kSubscript = 2;
    const int32_t height = text.ascent + text.descent;
    // Positive values raise the text. A height of 16 pixels gives 8 for superscript and -6 for
    // subscript; in the reflow view the shift stays 0.
    if (!view.hasFlag(PageView::kSingleBitmap))
        text.shift = style.m_nScript == kSuperscript ? height / 2
                     : style.m_nScript == kSubscript ? -height * 3 / 8
                                                     : 0;
    return text;
}

// White letters of a dark slide, for example.
bool IsPale(uint32_t color) {
    constexpr int kPale = 215;
    return ToPaletteColor(color).luminance() > kPale;
}

// ---- Characters

// Distributes the difference between the widths of the line and its text over the characters.
class Spacing {
public:
    Spacing() = default;
    explicit Spacing(const LineJustification& line) : m_line(line) {}

    int32_t after(char16_t unit) {
        // Also returns here if there are no places at all, so the division below never sees zero.
        if (m_passed == m_line.places || (m_line.isAtSpaces && unit != u' ')) return 0;
        const auto share = [&](int32_t places) {
            return static_cast<int32_t>(int64_t{m_line.room} * places / m_line.places);
        };
        // Each share is the difference of two running totals, so rounding loses nothing: 10 pixels
        // over 3 places become 3, 3 and 4. A negative room moves the characters closer together.
        const int32_t before = share(m_passed++);
        return share(m_passed) - before;
    }

private:
    LineJustification m_line;
    int32_t m_passed = 0;  // places that have got their share
};

// Lays out the lines of one block. The character index is built once, so the text of the block
// must not change while this object is in use.
class LineLayout {
public:
    LineLayout(const PageView& view, MemoTextBlock& block)
        : m_view(view), m_block(block), m_characters(block) {}

    std::vector<PlacedText> place(const Line& line, bool isWholeBlock);

private:
    // Twips.
    int32_t widthOf(const PlacedText& text, std::u16string_view units, size_t index) const;
    int32_t storedWidth(uint32_t position) const;
    void measure(std::vector<PlacedText>& line) const;
    void align(std::vector<PlacedText>& line, const Line& place, bool isWholeBlock);

    const PageView& m_view;
    MemoTextBlock& m_block;
    const CharacterIndex m_characters;
};

// The widths in a justified line are stored by the reflow layout.
int32_t LineLayout::storedWidth(uint32_t position) const {
    // A result of -1 means that no width is stored and the caller has to measure.
    if (!m_view.hasFlag(PageView::kSingleBitmap)) return -1;
    const auto [paragraph, character] = m_characters.find(position);
    const std::vector<int32_t>& widths = m_block.m_Paragraphs[paragraph].m_CharWidths;
    return character < widths.size() ? widths[character] : -1;
}

int32_t LineLayout::widthOf(const PlacedText& text, std::u16string_view units, size_t index) const {
    // A stored width wins over the font, even for diacritics. Without one, an Arabic diacritic
    // takes no room of its own.
    if (const int32_t stored = storedWidth(text.characters[index].position); stored >= 0) return stored;
    if (IsArabicDiacritic(units[index])) return 0;
    // The reflow layout leaves out the space between letters, which is often that of a line's alignment.
    return m_view.hasFlag(PageView::kSingleBitmap) ? GetCharWidthThaiAware(text.font, units, index)
                                                   : SpacedWidth(text.font, *text.style, units, index);
}

void LineLayout::measure(std::vector<PlacedText>& line) const {
    for (PlacedText& text : line) {
        const std::u16string units = text.text();
        for (size_t i = 0; i < units.size(); ++i) text.characters[i].width = widthOf(text, units, i);
    }
}

// Computes positions from the widths, and converts both to pixels.
void LineLayout::align(std::vector<PlacedText>& line, const Line& place, bool isWholeBlock) {
    int32_t width = 0;
    for (const PlacedText& text : line) {
        for (const PlacedText::Character& character : text.characters) width += character.width;
    }

    int32_t start = place.x;
    Spacing spacing;
    const MemoAlignment alignment = m_block.m_Layout.alignment;
    // Negative if the text is wider than the block.
    const int32_t room = WrapSub(m_block.getWidth(), width);
    // Joined letters are narrower than the sum of their separate widths.
    if (place.endX && m_block.m_bRightToLeft) start = WrapSub(*place.endX, width);
    if (!m_view.hasFlag(PageView::kSingleBitmap) && m_block.getWidth() > 0) {
        // A substitute font can explain a difference up to this fraction of the width.
        constexpr int32_t kSmallPart = 8;
        // In a block 8000 twips wide, a difference of up to 1000 either way counts as a fit.
        const bool fits = std::abs(int64_t{room}) * kSmallPart <= m_block.getWidth();
        // Only a block of a single line is stretched or narrowed to the block's width. A good fit
        // outranks the alignment, so such a line is adjusted even if it is right-aligned or
        // centred.
        if (isWholeBlock && (fits || alignment == MemoAlignment::justified)) {
            spacing = Spacing(JustifyTextBlockLine(m_block, {m_view.zoom, m_view.dpi, m_view.dpi}, width));
        } else if (alignment == MemoAlignment::right) {
            start = WrapAdd(start, room);
        } else if (alignment == MemoAlignment::centre) {
            start = WrapAdd(start, room / 2);
        }
    }

    // The extra space is in pixels, while start advances in twips.
    int32_t extra = 0;
    // White space after the last word is not stretched; right-to-left text ends at the left.
    bool hasBegun = !m_block.m_bRightToLeft;
    for (PlacedText& text : line) {
        for (PlacedText::Character& character : text.characters) {
            const int32_t end = WrapAdd(start, character.width);
            character.x = PixelsOnPage(m_view, start) + extra;
            hasBegun = hasBegun || character.unit != u' ';
            if (hasBegun) extra += spacing.after(character.unit);
            // The width is the distance between two converted positions, so characters join
            // without gaps and rounding does not add up. At 15 twips to a pixel, three characters
            // of 20 twips end at pixel 4; rounding each width to 1 would end at 3.
            character.width = PixelsOnPage(m_view, end) + extra - character.x;
            start = end;
        }
    }
}

std::vector<PlacedText> LineLayout::place(const Line& line, bool isWholeBlock) {
    MemoTextBlock stored = BlockOfLine(m_block, m_characters, line), reordered;
    // For each place in the reordered text, order holds the character's index in the line. It is
    // empty if the text stays as it was.
    const std::vector<size_t> order = ReorderTextBlock(stored, reordered);
    const MemoTextBlock& drawn = reordered.m_Paragraphs.empty() ? stored : reordered;

    std::vector<PlacedText> placed;
    size_t index = 0;
    for (const MemoParagraph& paragraph : drawn.m_Paragraphs) {
        PlacedText& text = placed.emplace_back(SelectRunFont(m_view, paragraph.m_nFontIndex));
        // Pale letters would hardly show on white paper, so they are drawn in black in the reflow
        // view, unless the text takes its colour from the view.
        const bool isOnWhite = m_block.m_bOnPaper && m_view.hasFlag(PageView::kSingleBitmap) &&
                               !m_view.hasFlag(PageView::kTextFit);
        if (isOnWhite && IsPale(text.font.getColor())) text.font.setColor(0);
        for (const char16_t unit : paragraph.m_Text) {
            // Leads back to the block: in a line that starts at 20, an order of 2, 1, 0 gives the
            // first drawn character position 22.
            const size_t position = line.first + (order.empty() ? index : order[index]);
            // The space at a line break is the first character of the next line, and has no width there.
            const bool isBreak = line.isWrapped && position == line.first && unit == u' ';
            // A no-break space becomes an ordinary one here, so it also receives its share where a
            // line is justified at spaces.
            if (!isBreak)
                text.characters.push_back(
                    {unit == kNoBreakSpace ? u' ' : unit, 0, 0, static_cast<uint32_t>(position)});
            // Counts the skipped space too, since order covers all characters of the line.
            ++index;
        }
    }
    measure(placed);
    align(placed, line, isWholeBlock);
    return placed;
}

int32_t TallestOf(const std::vector<PlacedText>& line) {
    int32_t height = 0;
    for (const PlacedText& text : line) height = std::max(height, text.ascent + text.descent);
    return height;
}

}  // namespace

CharacterIndex::CharacterIndex(const MemoTextBlock& block) {
    size_t start = 0;
    for (const MemoParagraph& paragraph : block.m_Paragraphs) {
        m_starts.push_back(start);
        start += paragraph.m_Text.size();
    }
}

CharacterIndex::Place CharacterIndex::find(size_t position) const {
    // Finds the last paragraph that starts at or before the position, which passes over empty
    // ones. Paragraphs of 5, 0 and 3 characters start at 0, 5 and 5, and position 5 belongs to the
    // third. A position beyond the text gives the last paragraph with an offset past its end.
    const auto next = std::ranges::upper_bound(m_starts, position);
    // Reached for a block without paragraphs, so callers must check the index before they use it.
    if (next == m_starts.begin()) return {0, position};
    const size_t start = *(next - 1);
    return {static_cast<size_t>(next - m_starts.begin()) - 1, position - start};
}

std::u16string PlacedText::text() const {
    std::u16string text;
    for (const Character& character : characters) text += character.unit;
    return text;
}

std::vector<PlacedText> LayoutTextBlock(const PageView& view, MemoTextBlock& block) {
    // Has to come first, because the lines and the character index both hold positions in the
    // text.
    ComposeTextBlock(block);
    const bool isForScreen = view.hasFlag(PageView::kSingleBitmap) && !block.m_ReflowLines.empty();
    const std::vector<Line> lines = isForScreen ? LinesForScreen(block) : LinesOfText(block);

    LineLayout layout(view, block);
    std::vector<std::vector<PlacedText>> placed;
    for (const Line& line : lines) placed.push_back(layout.place(line, lines.size() == 1));
    // The last line is at the block's y, the others are above it. Known heights are added up before they are
    // rounded: a thousand lines would end far from their place.
    int32_t twips = 0, pixels = 0;
    for (size_t i = lines.size(); i-- > 0;) {
        // The rise is the height of all lines below this one. Three lines with a stored height of
        // 300 twips rise by 600, 300 and 0 twips, converted to pixels.
        for (PlacedText& text : placed[i]) text.rise = WrapAdd(PixelsOnPage(view, twips), pixels);
        // A line without a stored height takes four thirds of its tallest font, so 24 pixels count
        // as 32. That is already in pixels and is added up separately.
        if (lines[i].height > 0)
            twips = WrapAdd(twips, lines[i].height);
        else
            pixels = WrapAdd(pixels, TallestOf(placed[i]) * 4 / 3);
    }
    std::vector<PlacedText> result;
    // The runs of all lines end up in one list, first line first; only their rise still tells the
    // lines apart.
    for (std::vector<PlacedText>& line : placed) std::ranges::move(line, std::back_inserter(result));
    return result;
}

}  // namespace kx
