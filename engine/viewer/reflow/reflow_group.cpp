/*
 * Lays out one group of memo items as a paragraph for the reflow view, from a given top edge
 * downwards. ReflowParagraphGroup() limits the indents, then hands the items in order to a
 * GroupFlow, which collects pieces of text and inline items until a line is full or an item needs
 * a line of its own. Positions are known only when endLine() runs, since the height of a line
 * depends on all its pieces; it then writes rectangles and line records into the memo items. The
 * lower edge goes back to the caller through `y`, ready for the next group.
 */
#include "engine/viewer/reflow/reflow_group.h"

#include <algorithm>
#include <iterator>

#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/viewer/memo/block_scripts.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/reflow/reflow_text.h"

namespace kx {

namespace {

// For groups that come without a format. These indents pass through NormaliseIndents() like given
// ones, so a narrow view still cuts them down.
MemoParagraphFormat DefaultFormat() {
    return {.leftIndent = 144,
            .rightIndent = 144,
            .lineSpacing = 120,
            .spacingRule = MemoParagraphFormat::kPercent};
}

// Converts a hanging indent, so that the left indent is that of the following lines. Also limits the indents,
// to leave some width for the text on small screens.
void NormaliseIndents(MemoParagraphFormat& format, const ReflowView& view) {
    // At most a quarter of the view for each indent. With a width of 400 the limit is 100; a left
    // indent of 50 with a first-line indent of -30 becomes 80, so the first line starts at 50 and
    // the others at 80.
    const int32_t most = view.width / 4;
    format.leftIndent = std::clamp(format.leftIndent, 0, most);
    format.rightIndent = std::clamp(view.fromFullSize(format.rightIndent), 0, most);
    format.firstLineIndent = std::clamp(format.firstLineIndent, -most, most);
    if (format.firstLineIndent < 0) format.leftIndent -= format.firstLineIndent;
}

int32_t WidthBetweenIndents(const ReflowView& view, const MemoParagraphFormat& format) {
    // Justified text with a first-line indent gives up one more margin. With a view of 400,
    // indents of 80 and 20 and a margin of 10, that leaves 290 instead of 300.
    const bool isSetIn = format.alignment == MemoAlignment::justified && format.firstLineIndent != 0;
    return view.width - format.leftIndent - format.rightIndent - (isSetIn ? view.margin : 0);
}

// Holds the current line as a list of pieces, with `m_y` as its top edge. View and format are kept
// by reference and must outlive the flow.
class GroupFlow {
public:
    GroupFlow(const ReflowView& view, const MemoParagraphFormat& format, int32_t top)
        : m_view(view), m_format(format), m_width(WidthBetweenIndents(view, format)), m_y(top) {
        MoveDown(m_y, format.spaceBefore);
    }

    int32_t width() const { return m_width; }

    // `sharedFont` is the font size that determines the line height; 0 to use that of the text.
    void addText(MemoTextBlock& block, int32_t sharedFont);
    // Adds an item within a line, like a character.
    void addInline(MemoElement& item);
    // Adds an item on a separate line. For a drawn line the size is the vector between its ends.
    void addAlone(MemoElement& item, FittedSize size, bool isLine = false);
    // Returns the lower edge.
    int32_t finish();

private:
    struct Character {
        MemoParagraph* paragraph;
        FlowCharacter measured;
    };
    // A part of the line that belongs to one item.
    struct Piece {
        MemoElement* item;
        MemoTextBlock* block;       // or null
        size_t firstCharacter = 0;  // in m_text
        size_t characterCount = 0;
        int32_t width = 0;
        int32_t nextParagraph = 0;  // where the text of the block continues
        int32_t nextCharacter = 0;
    };

    int32_t lineIndent() const { return m_isFirstLine ? m_format.firstLineIndent : 0; }
    // A negative first-line indent makes the first line wider: 300 with an indent of -30 gives
    // 330.
    int32_t lineWidth() const { return m_width - lineIndent(); }
    int32_t usedWidth() const;
    int32_t alignedBy(int32_t width) const;
    int32_t spacedHeight(int32_t fontHeight) const;
    void addReflowLine(MemoTextBlock& block, std::span<const FlowCharacter> text, int32_t sharedFont);
    // Changes the last piece, so it may be called only while the line has one and before endLine()
    // clears the list.
    void setNext(size_t paragraph, size_t character) {
        m_pieces.back().nextParagraph = static_cast<int32_t>(paragraph);
        m_pieces.back().nextCharacter = static_cast<int32_t>(character);
    }
    // Justifies the line by making its spaces wider.
    void justifyReflowLine();
    void placeText(MemoTextBlock& block, int32_t x, const Piece& piece);
    void endLine();

    const ReflowView& m_view;
    const MemoParagraphFormat& m_format;
    int32_t m_width;
    int32_t m_y;
    bool m_isFirstLine = true;

    // The pieces of the current line.
    std::vector<Piece> m_pieces;
    std::vector<Character> m_text;
    int32_t m_lineHeight = 0;
};

int32_t GroupFlow::usedWidth() const {
    int32_t width = 0;
    for (const Piece& piece : m_pieces) width += piece.width;
    return width;
}

int32_t GroupFlow::alignedBy(int32_t width) const {
    // Never negative, so an item that is too wide starts at the left edge. With 100 left over,
    // right alignment shifts by 100 and centring by 50; left and justified text is not shifted.
    const int32_t room = std::max(0, lineWidth() - width);
    if (m_format.alignment == MemoAlignment::right) return room;
    return m_format.alignment == MemoAlignment::centre ? room / 2 : 0;
}

int32_t GroupFlow::spacedHeight(int32_t fontHeight) const {
    const int32_t spacing = std::max(0, LimitLength(m_format.lineSpacing));
    switch (m_format.spacingRule) {
        case MemoParagraphFormat::kAtLeast:
            return std::max(fontHeight, spacing);
        case MemoParagraphFormat::kPercent:
            // 120 percent of a font height of 20 gives 24. The product is formed as a double so
            // that large values cannot overflow before they are limited.
            return LimitLength(ToInt(static_cast<double>(spacing) * fontHeight / 100));
        case MemoParagraphFormat::kExactly:
            return spacing;
        default:
            return fontHeight;
    }
}

void GroupFlow::addReflowLine(MemoTextBlock& block, std::span<const FlowCharacter> text, int32_t sharedFont) {
    // The index of the first character is the current size of `m_text`, so the piece has to be set
    // up before the loop appends to it.
    Piece piece{&block, &block, m_text.size(), text.size(), WidthOf(text)};
    int32_t fontSize = sharedFont;
    for (const FlowCharacter& character : text) {
        m_text.push_back({&block.m_Paragraphs[character.paragraph], character});
        if (sharedFont == 0) fontSize = std::max(fontSize, character.fontSize);
    }
    // A line is as high as its highest piece, whether that is text or an inline item.
    m_lineHeight = std::max(m_lineHeight, spacedHeight(fontSize));
    m_pieces.push_back(piece);
}

void GroupFlow::addText(MemoTextBlock& block, int32_t sharedFont) {
    ComposeTextBlock(block);
    block.m_ReflowLines.clear();
    block.m_bOnPaper = true;
    block.m_Layout.alignment = m_format.alignment;
    // Widths from an earlier layout must go, since placeText() fills them in again only for
    // justified text.
    for (MemoParagraph& paragraph : block.m_Paragraphs) paragraph.m_CharWidths.clear();

    std::vector<FlowCharacter> text = MeasureFlow(m_view, block);
    std::span rest(text);
    while (!rest.empty()) {
        // Text continues on a line that earlier items have begun. If nothing fits there, the count
        // is 0 and the line is ended without it. On an empty line CountFitting() has to take at
        // least one character, as this loop would otherwise not get any further.
        const size_t count = CountFitting(rest, lineWidth() - usedWidth(), m_pieces.empty());
        if (count > 0) addReflowLine(block, rest.first(count), sharedFont);
        rest = rest.subspan(count);
        if (rest.empty()) break;
        if (count > 0) setNext(rest[0].paragraph, rest[0].index);
        // Not reached for the last part of the text, because the loop has ended by then: the last
        // line keeps its natural spaces.
        if (m_format.alignment == MemoAlignment::justified) justifyReflowLine();
        endLine();
        // The space at a line break has no width at the start of the next line.
        if (count > 0 && rest[0].unit == u' ') rest[0].width = 0;
    }
    if (text.empty()) return;
    // The last piece points behind the end of the text. It is surely one of this block, since the
    // loop has just added it. The line stays open, so that the next item can follow on it.
    setNext(block.m_Paragraphs.size(), block.m_Paragraphs.back().m_Text.size());
    if (text.back().unit == kNoBreakSpace) endLine();
}

void GroupFlow::addInline(MemoElement& item) {
    const MemoRect rect = LimitedRect(item);
    // An item wider than the line is still accepted on an empty one; ending that line would gain
    // nothing.
    if (!m_pieces.empty() && usedWidth() + rect.width > lineWidth()) endLine();
    m_pieces.push_back({&item, nullptr, m_text.size(), 0, rect.width});
    m_lineHeight = std::max(m_lineHeight, rect.height);
}

void GroupFlow::addAlone(MemoElement& item, FittedSize size, bool isLine) {
    endLine();
    const int32_t x = m_view.margin + m_format.leftIndent + alignedBy(size.width);
    // For a drawn line the last two values of the rectangle are its other end, not a size. From
    // (20, 100) with a size of 300 by 0 that is {20, 100, 320, 100}.
    const VxPoint corner = isLine ? VxPoint(x, m_y) : VxPoint();
    item.setOverrideRect({x, m_y, corner.x + size.width, corner.y + size.height});
    MoveDown(m_y, size.height);
    // Text that follows in this group does not get the first-line indent any more.
    m_isFirstLine = false;
}

void GroupFlow::justifyReflowLine() {
    auto isSpace = [](const Character& character) { return character.measured.unit == u' '; };
    // Spaces at the start count as text on the first line, but are dropped on later ones. The
    // search for the end stops at `begin`, so a line of nothing but spaces gives an empty range
    // and no division by zero below.
    auto begin = m_isFirstLine ? m_text.begin() : std::find_if_not(m_text.begin(), m_text.end(), isSpace);
    auto end = std::find_if_not(m_text.rbegin(), std::make_reverse_iterator(begin), isSpace).base();
    for (auto at = m_text.begin(); at != m_text.end(); ++at)
        if (at < begin || at >= end) at->measured.width = 0;

    int32_t used = 0;
    // The widths of the pieces have to be summed again, because some spaces have just lost theirs.
    // Inline items keep their width.
    for (Piece& piece : m_pieces) {
        if (piece.block) {
            piece.width = 0;
            for (size_t i = 0; i < piece.characterCount; ++i)
                piece.width += m_text[piece.firstCharacter + i].measured.width;
        }
        used += piece.width;
    }
    const auto spaces = static_cast<int32_t>(std::count_if(begin, end, isSpace));
    // Whole units only: 10 left over for 3 spaces widens each by 3, and 1 remains at the right
    // edge.
    const int32_t extra = spaces > 0 ? std::max(0, lineWidth() - used) / spaces : 0;
    for (auto at = begin; at != end; ++at)
        if (isSpace(*at)) at->measured.width += extra;
}

void GroupFlow::placeText(MemoTextBlock& block, int32_t x, const Piece& piece) {
    int32_t width = 0;
    for (size_t i = 0; i < piece.characterCount; ++i) {
        const Character& character = m_text[piece.firstCharacter + i];
        width += character.measured.width;
        if (m_format.alignment != MemoAlignment::justified) continue;
        character.paragraph->m_CharWidths.resize(character.paragraph->m_Text.size());
        // Stored under the character's index in its paragraph, since a line may begin in the
        // middle of one.
        character.paragraph->m_CharWidths[character.measured.index] = character.measured.width;
    }
    const bool isFirst = block.m_ReflowLines.empty();
    // The override rectangle has its lower edge as y, so y minus height gives back the top of the
    // block's first line. If that line runs from 100 to 124 and the next ends at 148, the height
    // grows from 24 to 48 and the top stays at 100. This relies on addText() having cleared the
    // lines.
    const int32_t top = isFirst ? m_y : block.getY(true) - block.getHeight(true);
    const int32_t bottom = m_y + m_lineHeight;
    block.m_ReflowLines.push_back({x, x + width, m_lineHeight, piece.nextParagraph, piece.nextCharacter});
    block.setOverrideRect({m_view.margin + m_format.leftIndent, bottom, m_width, bottom - top});
}

void GroupFlow::endLine() {
    // An empty line takes no height and does not use up the first-line indent, so callers need not
    // check before they call.
    if (m_pieces.empty()) return;
    int32_t x = m_view.margin + m_format.leftIndent + lineIndent() + alignedBy(usedWidth());
    for (const Piece& piece : m_pieces) {
        if (piece.block) {
            placeText(*piece.block, x, piece);
            // The end comes from the placed text and not from `piece.width`, which lacks what
            // justifying has added to the spaces.
            x = piece.block->m_ReflowLines.back().endX;
        } else {
            const MemoRect rect = LimitedRect(*piece.item);
            // Inline items are centred in the height of the line: one of 10 in a line of 24 starts
            // 7 below its top.
            piece.item->setOverrideRect({x, m_y + (m_lineHeight - rect.height) / 2, rect.width, rect.height});
            x += piece.width;
        }
    }
    MoveDown(m_y, m_lineHeight);
    m_isFirstLine = false;
    m_pieces.clear();
    m_text.clear();
    m_lineHeight = 0;
}

int32_t GroupFlow::finish() {
    // The last line may still be open and has to be placed before the space after the paragraph is
    // added.
    endLine();
    MoveDown(m_y, m_format.spaceAfter);
    return m_y;
}

int32_t LargestFont(const ReflowView& view, std::span<MemoElement* const> items) {
    // Stays 0 if no block has a known font, which makes the text use its own sizes.
    int32_t size = 0;
    for (const MemoElement* item : items) {
        const auto* block = item->as<MemoTextBlock>();
        if (!block) continue;
        for (const MemoParagraph& paragraph : block->m_Paragraphs)
            if (const MemoFontRecord* font = view.document.getFont(paragraph.m_nFontIndex))
                size = std::max<int32_t>(size, font->m_nSize);
    }
    return size;
}

void AddStyledBox(GroupFlow& flow, MemoStyledBox& box) {
    const MemoRect rect = LimitedRect(box);
    if (box.m_nShape == MemoStyledBox::kLine)
        return flow.addAlone(box, {flow.width(), std::abs(rect.height - rect.y)}, true);
    FittedSize size{rect.width, rect.height};
    size.limitWidth(flow.width());
    flow.addAlone(box, size);
}

void AddShape(GroupFlow& flow, MemoShape& shape) {
    // Symbols flow with the text like characters; other shapes stand alone.
    if (shape.m_nShapeType == MemoShape::kSymbol) return flow.addInline(shape);
    const MemoRect rect = LimitedRect(shape);
    FittedSize size{rect.width, rect.height};
    size.limitWidth(flow.width());
    flow.addAlone(shape, size);
}

void AddPicture(const ReflowView& view, GroupFlow& flow, MemoPicture& picture) {
    // Without a picture index the item takes no space and does not end the current line.
    if (picture.m_nPicture < 0) return;
    const MemoRect rect = LimitedRect(picture);
    FittedSize size{view.fromFullSize(rect.width), view.fromFullSize(rect.height)};
    size.limitWidth(flow.width());
    // Keeps a picture within one screen, less a margin.
    size.limitHeight(view.height - view.margin);
    flow.addAlone(picture, size);
}

}  // namespace

void ReflowParagraphGroup(const ReflowView& view, std::span<MemoElement* const> items,
                          const std::optional<MemoParagraphFormat>& givenFormat, int32_t& y) {
    // `y` stays as it is: an empty group does not add its spacing either.
    if (items.empty()) return;
    MemoParagraphFormat format = givenFormat.value_or(DefaultFormat());
    NormaliseIndents(format, view);
    GroupFlow flow(view, format, y);

    // The lines of consecutive blocks all get the height of the largest font.
    int32_t sharedFont = 0;
    for (size_t i = 0; i < items.size(); ++i) {
        if (auto* block = items[i]->as<MemoTextBlock>()) {
            // Once set, the shared size stays for the rest of the group, so the last of several
            // blocks gets it too, although no block follows it. A block of a single no-break space
            // does not set it. The size is taken from all items, not just from the neighbours.
            if (i + 1 < items.size() && items[i + 1]->as<MemoTextBlock>() && block->getText() != u"\u00A0")
                sharedFont = LargestFont(view, items);
            flow.addText(*block, sharedFont);
        } else if (auto* picture = items[i]->as<MemoPicture>()) {
            AddPicture(view, flow, *picture);
        } else if (auto* box = items[i]->as<MemoStyledBox>()) {
            AddStyledBox(flow, *box);
        } else if (auto* shape = items[i]->as<MemoShape>()) {
            AddShape(flow, *shape);
        } else if (auto* label = items[i]->as<MemoLabel>()) {
            flow.addInline(*label);
        }
    }
    y = flow.finish();
}

}  // namespace kx
