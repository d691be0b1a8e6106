/*
 * Turns the paragraphs of a text block into lines that fit the column. MeasureFlow makes one run
 * of measured characters from all paragraphs, CountFitting cuts a line's worth from its front, and
 * ReflowTextBlock repeats this and stores where each line ends. The ReflowView made here supplies
 * the column's size in twips, which depends on the zoom and the screen.
 */
#include "engine/viewer/reflow/reflow_text.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/common/text/characters.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/viewer/memo/block_scripts.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/xwp/compose/text_breaks.h"

namespace kx {

namespace {

constexpr int32_t kMarginPixels = 3;

// A character without width, such as a combining mark, stays with the one before it. Spaces are
// tested first, so they allow a break whatever their width.
bool MayBreakBefore(std::span<const FlowCharacter> text, size_t index) {
    constexpr bool kBreaksKoreanWords = true;
    const FlowCharacter& after = text[index];
    if (IsSpaceChar(after.unit)) return true;
    return after.width > 0 && MayBreakInWord(text, index, kBreaksKoreanWords);
}

int32_t LineHeight(int32_t fontSize) { return fontSize + fontSize / 3; }

int32_t LargestFont(std::span<const FlowCharacter> text) {
    int32_t size = 0;
    for (const FlowCharacter& character : text) size = std::max(size, character.fontSize);
    return size;
}

}  // namespace

// The page view must have a document, as the reference is bound without a check. A higher zoom
// makes fewer twips of the same screen, so lines hold less text, while the margin keeps its size
// in pixels.
ReflowView::ReflowView(const PageView& view)
    : document(*view.document), scale{view.zoom, view.dpi, view.dpi} {
    auto twips = [&](int32_t pixels) { return PixelsToTwips(pixels, view.dpi, view.zoom); };
    screenWidth = twips(GetScreenWidthForAngle(view.rotation));
    screenHeight = twips(GetScreenHeightForAngle(view.rotation));
    margin = twips(kMarginPixels);
    width = screenWidth - 2 * margin;
    height = screenHeight - 2 * margin;
}

// At a zoom of 200, a length of 300 becomes 150, which covers as many pixels as 300 do at 100.
int32_t ReflowView::fromFullSize(int32_t length) const { return MulDivRound(length, 100, scale.zoom); }

MemoRect LimitedRect(const MemoElement& item) {
    const MemoRect& rect = item.m_Rect;
    return {LimitLength(rect.x), LimitLength(rect.y), LimitLength(rect.width), LimitLength(rect.height)};
}

std::vector<FlowCharacter> MeasureFlow(const ReflowView& view, const MemoTextBlock& block) {
    std::vector<FlowCharacter> text;
    for (size_t p = 0; p < block.m_Paragraphs.size(); ++p) {
        const MemoParagraph& paragraph = block.m_Paragraphs[p];
        const MemoFontRecord* font = view.document.getFont(paragraph.m_nFontIndex);
        const CTextMeasure measure = MeasureOf(font ? *font : MemoFontRecord(), view.scale);
        std::u16string shown = paragraph.m_Text;
        // The replacement is made in a copy and is one to one, so the indices still fit the
        // paragraph. The width is that of a plain space, but the stored character stays the
        // original one.
        std::ranges::replace(shown, kNoBreakSpace, u' ');
        for (size_t i = 0; i < shown.size(); ++i) {
            text.push_back({static_cast<int32_t>(p), static_cast<int32_t>(i), paragraph.m_Text[i],
                            GetCharWidthThaiAware(measure, shown, i), measure.getFontSize()});
        }
    }
    return text;
}

size_t CountFitting(std::span<const FlowCharacter> text, int32_t width, bool lineIsEmpty) {
    // If the line is not empty, it can always break before the first character.
    std::optional<size_t> lastBreak;
    // A result of 0 then tells the caller to start a new line.
    if (!lineIsEmpty) lastBreak = 0;
    int32_t used = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        // The break is noted before the width is tested, so a line can end just before the
        // character that does not fit. With characters 100 wide, "ab cd" and a width of 350, the
        // break is noted at 2, "c" brings the sum to 400, and the result is 2.
        if (i > 0 && MayBreakBefore(text, i)) lastBreak = i;
        used += text[i].width;
        // Characters without width never end a line. The first character of an empty line is
        // accepted even if it is too wide, so that the caller gets on.
        if (used > width && text[i].width > 0 && (i > 0 || !lineIsEmpty))
            return lastBreak ? *lastBreak : DivideWord(text, 0, i);
    }
    return text.size();
}

int32_t WidthOf(std::span<const FlowCharacter> text) {
    int32_t width = 0;
    for (const FlowCharacter& character : text) width += character.width;
    return width;
}

void ReflowTextBlock(const ReflowView& view, MemoTextBlock& block, int32_t& y) {
    if (block.m_Paragraphs.empty()) return;
    // Composing comes before measuring, so that the widths, the indices and the end place below
    // belong to the same text.
    ComposeTextBlock(block);
    std::vector<FlowCharacter> text = MeasureFlow(view, block);
    const FlowCharacter behind{static_cast<int32_t>(block.m_Paragraphs.size()),
                               static_cast<int32_t>(block.m_Paragraphs.back().m_Text.size())};

    // The space above lies outside the block: `top` is taken after it, so the block's height
    // covers just its lines.
    MoveDown(y, block.m_nSpaceAbove);
    const int32_t top = y;
    block.m_ReflowLines.clear();
    block.m_bOnPaper = true;
    const auto beginsLine = [&](const FlowCharacter& character) {
        return character.index == 0 && block.m_Paragraphs[character.paragraph].m_bBeginsLine;
    };
    std::span<FlowCharacter> untilBreak;
    for (std::span rest(text); !rest.empty();) {
        // The search starts at the second character, because the first may itself begin a line and
        // would give an empty stretch. A paragraph that does not begin a line flows on behind the
        // one before it.
        if (untilBreak.empty())
            untilBreak = {rest.begin(), std::find_if(rest.begin() + 1, rest.end(), beginsLine)};
        const auto line = rest.first(CountFitting(untilBreak, view.width, true));
        rest = rest.subspan(line.size());
        untilBreak = untilBreak.subspan(line.size());
        // A line ends at the place of the next character, so the end of one line is also the start
        // of the next.
        const FlowCharacter& next = rest.empty() ? behind : rest.front();
        const int32_t height = LineHeight(LargestFont(line));
        const int32_t width = WidthOf(line);
        // Right-to-left lines end at the right margin. With a margin of 60, a column of 2000 and a
        // line of 1500, x is 560 and the line ends at 2060.
        const int32_t x = view.margin + (block.m_bRightToLeft ? view.width - width : 0);
        block.m_ReflowLines.push_back({x, x + width, height, next.paragraph, next.index});
        // The space at a line break has no width at the start of the next line.
        if (!rest.empty() && rest.front().unit == u' ') rest.front().width = 0;
        MoveDown(y, height);
    }
    // The rectangle of a text block has its y at the lower edge, unlike that of a picture, so the
    // final y is stored here.
    block.setOverrideRect({view.margin, y, view.width, y - top});
}

}  // namespace kx
