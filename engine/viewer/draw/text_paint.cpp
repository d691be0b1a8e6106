/*
 * Lays out a text block as runs in page pixels, stores the rectangle of each laid-out character in
 * the block's paragraphs, and paints the text with its backgrounds, highlights and lines. Drawing
 * and measuring both build a PlacedBlock, which turns the layout into positions once, and
 * measuring stops after storing them. Overlay blocks are not laid out: their character rectangles
 * are taken as they stand, for highlights painted over the page and for finding the current match.
 * The rectangles and the document's search state are kept in twips, so pixels are converted on the
 * way in and again when overlay highlights are painted.
 */
#include "engine/viewer/draw/text_paint.h"

#include <algorithm>
#include <array>
#include <optional>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/letter_marks.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/tool_selection.h"
#include "engine/viewer/draw/highlight.h"
#include "engine/viewer/draw/text_layout.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/transforms.h"

namespace kx {

namespace {

// ---- Positions

// The rotation of a block on the page. Text that is laid out anew is upright.
class Turn {
public:
    // The angle is brought into the range 0 to 359, also from a negative one: -90 % 360 is -90,
    // plus 360 gives 270, and the last remainder turns a full 360 into 0.
    Turn(const PageView& view, const MemoTextBlock& block) {
        const bool isLaidOutAnew = view.hasFlag(PageView::kSingleBitmap);
        m_angle = isLaidOutAnew ? 0 : (block.m_Layout.angle % 360 + 360) % 360;
        const MemoRect& rect = block.getRect(isLaidOutAnew);
        VxPoint centre = block.m_Layout.rotationCentre;
        // A centre equal to the default point counts as not set, and the middle of the block is
        // used. Half the height is subtracted because the rectangle's y is its lower edge and y
        // grows downwards.
        if (centre == VxPoint()) centre = {WrapAdd(rect.x, rect.width / 2), WrapSub(rect.y, rect.height / 2)};
        m_centre = {PixelsOnPage(view, centre.x), PixelsOnPage(view, centre.y)};
    }

    int32_t angle() const { return m_angle; }
    VxPoint apply(VxPoint point) const {
        if (m_angle != 0) RotatePoint(m_centre, point, m_angle);
        return point;
    }
    // The corners go round the rectangle from the top left. After a turn the first one need no
    // longer be the topmost or leftmost.
    std::array<VxPoint, 4> cornersOf(const VxRect& rect) const {
        return {apply({rect.left, rect.top}), apply({rect.right, rect.top}), apply({rect.right, rect.bottom}),
                apply({rect.left, rect.bottom})};
    }

private:
    int32_t m_angle;
    VxPoint m_centre;
};

// A text block with its layout, in pixels of the page.
class PlacedBlock {
public:
    PlacedBlock(const PageView& view, MemoTextBlock& block)
        : m_view(view),
          m_block(block),
          m_turn(view, block),
          m_baseline(PixelsOnPage(view, block.getY(view.hasFlag(PageView::kSingleBitmap)))),
          m_texts(LayoutTextBlock(view, block)),
          m_characters(block) {}

    // Const because the layout stays as it is, but it writes into the block and into the
    // document's search state through references.
    void noteCharacters() const;
    void draw(PageCanvas& canvas) const;

private:
    using Character = PlacedText::Character;

    // Rise and shift are heights, and y grows downwards, so both are subtracted: with a block
    // baseline of 500, a rise of 20 and a shift of 5 the text stands at 475.
    int32_t baselineOf(const PlacedText& text) const { return m_baseline - text.rise - text.shift; }
    VxRect cellOf(const PlacedText& text, const Character& character) const;
    // Every character is plain while the view shows no marks. noteCharacters asks the paragraph
    // directly instead, so that the current match is found even then.
    uint8_t markOf(const Character& character) const {
        if (!m_view.showsMarks) return kMemoPlain;
        const auto [paragraph, index] = m_characters.find(character.position);
        return m_block.m_Paragraphs[paragraph].getMark(index);
    }
    // Draws the background of the characters from `first` up to `end`.
    void drawBox(PageCanvas& canvas, const PlacedText& text, size_t first, size_t end,
                 const MarkLook& look) const;
    void drawHighlightBoxes(PageCanvas& canvas, const PlacedText& text) const;
    void drawCharacters(PageCanvas& canvas, const PlacedText& text) const;
    void drawLine(PageCanvas& canvas, int32_t from, int32_t to, int32_t y) const;
    void drawRunDecorations(PageCanvas& canvas) const;

    const PageView& m_view;
    MemoTextBlock& m_block;
    Turn m_turn;
    int32_t m_baseline;
    std::vector<PlacedText> m_texts;
    // Must stay declared after m_texts: members are initialised in this order, and the layout
    // composes letters with their marks in the block, which changes the positions that this index
    // counts.
    const CharacterIndex m_characters;
};

// The cell is upright, before any turn. With a baseline of 100, an ascent of 12 and a descent of 4
// it reaches from 88 to 104.
VxRect PlacedBlock::cellOf(const PlacedText& text, const Character& character) const {
    const int32_t baseline = baselineOf(text);
    return {character.x, baseline - text.ascent, character.x + character.width, baseline + text.descent};
}

void PlacedBlock::noteCharacters() const {
    const auto twips = [&](int32_t pixels) { return PixelsToTwips(pixels, m_view.dpi, m_view.zoom); };
    for (MemoParagraph& paragraph : m_block.m_Paragraphs) {
        paragraph.ensureLayoutArrays();
        // Four times -1 means that no character has been placed yet. A paragraph without placed
        // characters keeps this value.
        paragraph.m_Bounds = {-1, -1, -1, -1};
    }
    MemoSearchState& search = m_view.document->m_Search;
    bool hasMatch = false;
    for (const PlacedText& text : m_texts) {
        for (const Character& character : text.characters) {
            const auto [number, index] = m_characters.find(character.position);
            MemoParagraph& paragraph = m_block.m_Paragraphs[number];
            // A position behind the last character is found as the end of the last paragraph, for
            // which there is no rectangle.
            if (index >= paragraph.m_CharRects.size()) continue;
            const std::array<VxPoint, 4> corners = m_turn.cornersOf(cellOf(text, character));
            // The stored rectangles are upright, so a turned character gets the one that encloses
            // its four corners. The scroll position is not subtracted here, since these are places
            // on the page and not on the canvas.
            VxRect cell = BoundingRectOfPoints(corners);
            cell = {twips(cell.left), twips(cell.top), twips(cell.right), twips(cell.bottom)};
            paragraph.m_CharRects[index] = cell;
            if (paragraph.m_Bounds == VxRect(-1, -1, -1, -1))
                paragraph.m_Bounds = cell;
            else
                paragraph.m_Bounds.unite(cell);
            // The search state is touched only if the block holds a part of the current match.
            // Otherwise the values of an earlier block remain.
            if (paragraph.getMark(index) != kMemoCurrent) continue;
            if (!hasMatch) search.firstHit = cell;
            search.lastHit = cell;
            hasMatch = true;
        }
    }
}

// ---- Drawing

void PlacedBlock::drawBox(PageCanvas& canvas, const PlacedText& text, size_t first, size_t end,
                          const MarkLook& look) const {
    VxRect box = cellOf(text, text.characters[first]);
    // Needs at least one character in the range. The right edge of the last one is enough, because
    // a run lies on one line and goes from left to right.
    box.right = text.characters[end - 1].x + text.characters[end - 1].width;
    std::array<VxPoint, 4> corners = m_turn.cornersOf(box);
    // Scrolling comes after the turn, as the centre of rotation is in pixels of the page.
    for (VxPoint& corner : corners) corner -= m_view.scroll;
    DrawHighlightBox(canvas.painter, corners, look);
}

// Draws one box for each range of characters with the same mark.
void PlacedBlock::drawHighlightBoxes(PageCanvas& canvas, const PlacedText& text) const {
    for (size_t first = 0; first < text.characters.size();) {
        const uint8_t mark = markOf(text.characters[first]);
        // The end starts behind the first character, so each round moves on. For marks A A B B B
        // the ranges are 0 to 2 and 2 to 5.
        size_t end = first + 1;
        while (end < text.characters.size() && markOf(text.characters[end]) == mark) ++end;
        if (mark != kMemoPlain) drawBox(canvas, text, first, end, LookOfMark(mark));
        first = end;
    }
}

void PlacedBlock::drawCharacters(PageCanvas& canvas, const PlacedText& text) const {
    // A copy, because colour and angle are set on it for each character.
    CTextMeasure font = text.font;
    const uint32_t plainColor = font.getColor();
    // The index i is used for these units and for text.characters alike, so text() has to give
    // exactly one unit for each character.
    const std::u16string units = text.text();
    for (size_t i = 0, next = 0; i < text.characters.size(); i = next) {
        const Character& character = text.characters[i];
        // A letter and the marks behind it are drawn in one call, so that the font can combine
        // them: "e" with a combining acute advances by two units. The whole group takes the colour
        // of its first character.
        next = i + UnitsOf(CharacterAt(units, i));
        while (next < units.size() && IsLetterMark(units[next])) ++next;
        const uint8_t mark = markOf(character);
        const MarkLook look = mark == kMemoPlain ? MarkLook() : LookOfMark(mark);
        // The colour is set anew each time, otherwise that of a highlighted letter would pass to
        // the next. A mark's text colour counts only if it also has a box.
        font.setColor(look.box ? look.text.value_or(plainColor) : plainColor);
        const ThaiPlacement thai = ThaiMarkOffset(font, units, static_cast<int32_t>(i));
        VxPoint base{character.x + thai.x, baselineOf(text) + thai.y};
        // The Thai offset is already added at this point, so it turns together with the text.
        base = m_turn.apply(base);
        base -= m_view.scroll;
        font.setAngle(m_turn.angle());
        // The size is subtracted after the turn, so it goes straight up on the canvas at any
        // angle.
        font.drawString(canvas.painter, base.x, base.y - text.size,
                        std::u16string_view(units).substr(i, next - i));
    }
}

void PlacedBlock::drawLine(PageCanvas& canvas, int32_t from, int32_t to, int32_t y) const {
    VxPoint start = m_turn.apply({from, y}), end = m_turn.apply({to, y});
    start -= m_view.scroll;
    end -= m_view.scroll;
    canvas.painter.drawLine(start.x, start.y, end.x, end.y);
}

// Underlines and strikes through the text. Lines that adjacent runs have in common are drawn without a gap.
void PlacedBlock::drawRunDecorations(PageCanvas& canvas) const {
    struct Decoration {
        // Selects the flag of the font record that switches this line on. The rise beside it is
        // measured from the block's baseline, upwards.
        bool MemoFontRecord::*isOn;
        int32_t (*rise)(const PlacedText& text);
    };
    // The underline lies one pixel below the baseline of its line. It leaves out the shift, so
    // under a superscript it continues at the height of its neighbours.
    constexpr Decoration kDecorations[] = {
        {&MemoFontRecord::m_bUnderline, [](const PlacedText& text) { return text.rise - 1; }},
        {&MemoFontRecord::m_bStrikeout,
         [](const PlacedText& text) {
             // The middle of the character cell: an ascent of 12 and a descent of 4 give 16 / 2 -
             // 4, which is 4 pixels above the text's own baseline.
             return text.rise + text.shift + (text.ascent + text.descent) / 2 - text.descent;
         }},
    };
    RasterPen pen;
    const PenSelection selection(canvas.painter, pen);
    for (const Decoration& decoration : kDecorations) {
        std::optional<VxPoint> end;
        for (const PlacedText& text : m_texts) {
            if (text.characters.empty() || !(text.style->*decoration.isOn)) continue;
            const int32_t y = m_baseline - decoration.rise(text);
            const int32_t first = text.characters.front().x;
            const PlacedText::Character& last = text.characters.back();
            // Rounding may leave a pixel between two runs. If the last line ended at 120 and this
            // run begins at 121 at the same height, it is drawn from 120.
            const bool goesOn = end && end->y == y && std::abs(end->x - first) <= 1;
            pen.setAll(kPenSolid, 1, text.font.getColor());
            drawLine(canvas, goesOn ? end->x : first, last.x + last.width, y);
            end = VxPoint(last.x + last.width, y);
        }
    }
}

void PlacedBlock::draw(PageCanvas& canvas) const {
    for (const PlacedText& text : m_texts) {
        if (text.style->m_nBackColor != kNoColor && !text.characters.empty())
            drawBox(canvas, text, 0, text.characters.size(), {.box = text.style->m_nBackColor});
        drawHighlightBoxes(canvas, text);
        drawCharacters(canvas, text);
    }
    // Comes after all runs, so that the background of a later run cannot cover a line.
    drawRunDecorations(canvas);
}

}  // namespace

namespace {

// Draws one highlight for each range of characters with the same mark.
void DrawMarksOver(PageCanvas& canvas, const MemoParagraph& line) {
    // These highlights are painted over text that is already there, so their opacity is limited: a
    // look with 200 is painted with 110.
    constexpr uint8_t kLetsTextThrough = 110;
    for (size_t first = 0; first < line.m_CharRects.size();) {
        const uint8_t mark = line.getMark(first);
        VxRect place = line.m_CharRects[first];
        size_t end = first + 1;
        for (; end < line.m_CharRects.size() && line.getMark(end) == mark; ++end)
            place.unite(line.m_CharRects[end]);
        // Set before plain ranges are skipped, otherwise the loop would stay at the same
        // character.
        first = end;
        if (mark == kMemoPlain) continue;
        const VxRect box = canvas.pixelsOf(place);
        MarkLook look = LookOfMark(mark);
        look.opacity = std::min(look.opacity, kLetsTextThrough);
        DrawHighlightBox(canvas.painter,
                         std::array{box.topLeft(), VxPoint(box.right, box.top),
                                    VxPoint(box.right, box.bottom), VxPoint(box.left, box.bottom)},
                         look);
    }
}

// Does for overlay text what noteCharacters does with the current match, but from the rectangles
// that the block already has. Without a match the search state stays unchanged.
void NoteMatch(const PageView& view, const MemoTextBlock& block) {
    MemoSearchState& search = view.document->m_Search;
    bool hasMatch = false;
    for (const MemoParagraph& line : block.m_Paragraphs) {
        for (size_t i = 0; i < line.m_CharRects.size(); ++i) {
            if (line.getMark(i) != kMemoCurrent) continue;
            search.lastHit = line.m_CharRects[i];
            if (!std::exchange(hasMatch, true)) search.firstHit = search.lastHit;
        }
    }
}

}  // namespace

void DrawOverlayMarks(PageCanvas& canvas, const MemoPage& page) {
    if (!canvas.view.showsMarks) return;
    for (const auto& item : page.m_Items) {
        const auto* block = item->as<MemoTextBlock>();
        if (!block || !block->m_bIsOverlay) continue;
        for (const MemoParagraph& line : block->m_Paragraphs) DrawMarksOver(canvas, line);
    }
}

void DrawTextBlock(PageCanvas& canvas, MemoTextBlock& block) {
    // Overlay blocks get their highlights from DrawOverlayMarks instead.
    if (block.m_Paragraphs.empty() || block.m_bIsOverlay) return;
    const PlacedBlock placed(canvas.view, block);
    // Storing and painting share one layout, so the stored rectangles fit the picture.
    placed.noteCharacters();
    placed.draw(canvas);
}

void MeasureTextBlock(const PageView& view, MemoTextBlock& block) {
    if (block.m_bIsOverlay) return NoteMatch(view, block);
    if (!block.m_Paragraphs.empty()) PlacedBlock(view, block).noteCharacters();
}

void MeasurePageText(const PageView& view, MemoPage& page) {
    for (const auto& item : page.m_Items) {
        if (auto* block = item->as<MemoTextBlock>()) MeasureTextBlock(view, *block);
    }
}

}  // namespace kx
