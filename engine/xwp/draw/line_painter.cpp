/*
 * Works out where the characters of one line stand and how they look, as the basis for its
 * backgrounds, text and decorations. The constructor settles the band, the baseline, the vertical
 * alignment and the highlights that concern the line. spanOf gives the extent of a character along
 * the line, computed for all of them on the first call, and prepareGlyph combines format, fields,
 * links and highlights into font, colour, size and baseline. The line must be composed, since the
 * positions are read without a check.
 */
#include "engine/xwp/draw/line_painter.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/legible_color.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

// How far the deepest letters of the line reach below its baseline.
static int32_t DescenderOf(TextCanvas& canvas, const CLine& line) {
    constexpr double kBelowLatin = 0.21, kBelowEastAsian = 0.27;
    double below = 0;
    int32_t attrIndex = -1;
    for (const CTextChar& cell : line.m_Chars) {
        const bool isEastAsian = UsesEastAsianFont(cell.code);
        if (cell.code <= ' ' || IsListLabelChar(cell)) continue;
        // Letters that follow in the same format give the same result. East Asian ones are still
        // looked at, because they have another share.
        if (cell.attrIndex == attrIndex && !isEastAsian) continue;
        attrIndex = cell.attrIndex;
        const CCharAttr& attr = canvas.document.m_CharAttrPool.get(attrIndex);
        // The size is at least 1 because it is a divisor below. Letters higher than the ascent of
        // the line count only up to that, so a low line is not pushed up by its full font size.
        const double size = std::max<double>(attr.size2, 1), shown = std::min<double>(size, line.m_nAscent);
        const double share = isEastAsian                        ? kBelowEastAsian
                             : !canvas.document.m_bCompatLayout ? kBelowLatin
                                                                : canvas.metrics.getReach(attr).below / size;
        // Only an offset downwards adds to the depth. Latin text of size 240 reaches 0.21 * 240 =
        // 50.4 below the baseline, and with an offset of -40 it reaches 90.4. The cast restores
        // the sign of the stored offset.
        below =
            std::max(below, share * shown - std::min<int32_t>(static_cast<int16_t>(attr.verticalOffset), 0));
    }
    return ToInt(below);
}

// How far its letters and inline frames reach above and below the baseline.
static CharMetrics::Reach ReachOf(TextCanvas& canvas, const CLine& line) {
    CharMetrics::Reach all;
    for (const CTextChar& cell : line.m_Chars) {
        if (const CFrame* frame = cell.getAnchoredFrame(&canvas.document)) {
            // An inline frame stands on the baseline, so it adds height above and nothing below.
            if (frame->isInline()) all.above = std::max<double>(all.above, GetInlineExtent(*frame).y);
            continue;
        }
        if (cell.code <= ' ' || IsListLabelChar(cell)) continue;
        const CharMetrics::Reach reach = canvas.metrics.getReach(canvas.document.getCharAttr(cell));
        all = {std::max(all.above, reach.above), std::max(all.below, reach.below)};
    }
    return all;
}

// Text that snaps to a grid is in the middle of its cell of the grid.
static int32_t BaselineInGrid(TextCanvas& canvas, const CLine& line, int32_t bottom) {
    const CharMetrics::Reach text = ReachOf(canvas, line);
    // This puts the middle of the text on the middle of the band. With 200 above, 60 below and a
    // band from 1000 to 1400 the baseline is 1270; the text then covers 1070 to 1330 and leaves 70
    // on either side.
    return ToInt((text.above - text.below + line.getTop() + bottom) / 2);
}

LinePainter::LinePainter(TextCanvas& canvas, const CLine& line) : m_canvas(canvas), m_line(line) {
    const CWpDocument& document = canvas.document;
    const CParaAttr& paragraph = document.m_ParaAttrPool.get(line.m_nParaAttr);
    m_top = line.getTop();
    m_bottom =
        WrapAdd(WrapAdd(line.m_nBaseline, line.m_nDescent), paragraph.getLineSpacingExtra(document, line));
    m_baseline =
        document.m_bSlideText ? line.m_nBaseline : WrapAdd(line.m_nBaseline, getTextDrop(document, line));
    // Descenders must stay within the line's band, or a cell or shading below could cover them.
    const bool mayOverhang =
        document.m_bSlideText || (document.m_bCompatLayout && paragraph.lineRule == LineRule::exact);
    const int32_t bottom = WrapSub(m_bottom, getSpaceToNextLine(document, line));
    // The baseline can only move up here. With the bottom at 1400 and descenders of 50 it is at
    // most 1350.
    if (!mayOverhang) m_baseline = std::min(m_baseline, WrapSub(bottom, DescenderOf(canvas, line)));
    const bool isInGrid = document.m_bCompatLayout && isSpacedByGrid(paragraph) &&
                          paragraph.lineRule == LineRule::percent && !line.m_Holds.anchors;
    // Again the smaller value wins, so centring cannot undo the limit for descenders.
    if (isInGrid) m_baseline = std::min(m_baseline, BaselineInGrid(canvas, line, bottom));
    const bool isAligned =
        paragraph.vertAlign <= VertAlign::top && paragraph.vertAlign != VertAlign::automatic;
    if (document.m_bCompatLayout && isAligned && !canvas.frame.m_bVerticalText) {
        m_align = paragraph.vertAlign;
        // The reach is measured only for aligned lines. getRaise uses it together with m_align, so
        // the two must be set together.
        m_reach = ReachOf(canvas, line);
    }
    for (const TextHighlight& highlight : canvas.drawing.highlights) {
        // The pointers lead into the list of the drawing, which must outlive this painter, and
        // keep its order.
        if (highlight.line == &line) m_highlights.push_back(&highlight);
    }
}

const CCharAttr& LinePainter::attrAt(int32_t index) const {
    return m_canvas.document.getCharAttr(cellAt(index));
}

WrapSegment LinePainter::spanOf(int32_t index) {
    // All spans are computed at once, because the end of one can depend on the positions of the
    // others.
    if (!m_spans.empty()) return m_spans[index];
    const std::vector<int32_t> positions = m_line.m_Positions;
    const std::vector<int32_t>* segments = m_line.m_pDrawing ? &m_line.m_pDrawing->segments : nullptr;
    const bool isDivided = segments && std::ssize(*segments) >= count();
    const bool isReordered = !std::ranges::is_sorted(positions);
    for (int32_t i = 0; i < count(); ++i) {
        const bool endsSegment = isDivided && i + 1 < count() && (*segments)[i] != (*segments)[i + 1];
        int32_t end = positions[i + 1];
        // Normally a character ends where the next begins, which includes the space added by
        // justification. In reordered text the next one may stand to the left, and at the end of a
        // segment it is beyond a gap, so there the character's own advance is used.
        if (isReordered || endsSegment) {
            const int32_t own = m_canvas.metrics.getCharAdvance(m_canvas.getPage(), m_line.m_Chars, i,
                                                                m_canvas.frame.m_bVerticalText);
            end = WrapAdd(positions[i], own);
        }
        m_spans.push_back({positions[i], end});
    }
    if (isReordered && !isDivided) {
        // With spacing and justification a character extends to the visually next one.
        std::vector<int32_t> sorted(positions.begin(), positions.begin() + count());
        std::ranges::sort(sorted);
        for (int32_t i = 0; i < count(); ++i) {
            WrapSegment& span = m_spans[i];
            // Characters without a width stay so, or they would cover their neighbour. A tab is
            // the exception, since its width comes from where the next character stands.
            if (span.width() == 0 && cellAt(i).code != u'\t') continue;
            // Positions 300, 200, 100 sort to 100, 200, 300, so the character at 100 ends at 200
            // even if its own advance is 90. The visually last one finds no successor and keeps
            // its advance.
            const auto next = std::ranges::upper_bound(sorted, span.start);
            if (next != sorted.end()) span.end = *next;
        }
    }
    return m_spans[index];
}

int32_t LinePainter::getRaise(const CCharAttr& attr) const {
    if (m_align == VertAlign::baseline) return 0;
    const CharMetrics::Reach own = m_canvas.metrics.getReach(attr);
    // Positive values raise, negative ones lower. If the line reaches 300 above and 80 below, and
    // these letters 200 and 50, they are raised by 100 for the top, by -30 for the bottom and by
    // 35 for the middle.
    const double toTop = m_reach.above - own.above, toBottom = own.below - m_reach.below;
    return ToInt(m_align == VertAlign::top      ? toTop
                 : m_align == VertAlign::bottom ? toBottom
                                                : (toTop + toBottom) / 2);
}

// On slides, the shadow of a frame without fill and line is that of its text.
static bool HasShadowOfFrame(const TextCanvas& canvas) {
    const CDrawObject* drawing = canvas.document.m_bSlides ? canvas.frame.getDrawObject() : nullptr;
    return drawing && drawing->hasShadow() && drawing->m_Shadow->opacity != 0 &&
           !drawing->m_Fill.isVisible() && !drawing->m_Stroke.isVisible();
}

// Light means that the three channels are above 128 on average. Such text gets the darker of the
// two shadow colours.
static bool IsLight(uint32_t color) { return RedOf(color) + GreenOf(color) + BlueOf(color) > 3 * 0x80; }

LinePainter::GlyphLook LinePainter::prepareGlyph(int32_t index, int32_t code) const {
    constexpr uint32_t kLinkBlue = 0xFF0000, kValueRed = 0x0000FF;
    constexpr int32_t kLeastPixels = 2;
    const CCharAttr& attr = attrAt(index);
    const bool isFar = UsesEastAsianFont(code);
    // Underline and strike-through are taken out of the font, since paintLineDecorations draws
    // them. A change in them alone thus does not make the font differ.
    GlyphLook look{
        .font = {.fontId = isFar ? attr.fontIdFar : attr.fontIdLatin,
                 .effects = static_cast<uint16_t>(attr.effects & ~(kUnderline | kStrikeThrough)),
                 .widthScale = attr.widthScale},
        .color = RgbOf(attr.effects & kInverse ? attr.backColor : SeenColor(attr)),
        .size = isFar ? attr.size : attr.size2,
        .baseline = WrapSub(m_baseline, static_cast<int16_t>(attr.verticalOffset) + getRaise(attr))};

    if (HasShadowOfFrame(m_canvas)) look.font.effects |= IsLight(look.color) ? kShadowOption : kShadow;
    const uint8_t field = GetFieldSubKind(cellAt(index));
    if ((field & kValueField) && (field & kValueFieldText)) {
        look.color = kValueRed;
        look.font.effects |= kItalic;
    }
    // Elsewhere the format of their text says how links look; slides have a colour of their theme for them.
    const CWpDocument& document = m_canvas.document;
    const bool marksLinks = document.m_FieldList->m_bUnderlinesLinks && !document.m_bSlides;
    const bool isLink = (marksLinks && field != 0 && !(field & kMemoField)) || isAutoLink(index);
    // Only the colours 0 and 1 give way to blue, so a colour chosen for the text is kept.
    if (isLink && look.color <= 1 && !document.m_bSlides) look.color = kLinkBlue;
    // This comes after the colours of fields and links, because it has to judge the final one.
    // Search hits are always white; other highlights change only a colour that is hard to read on
    // them.
    for (const TextHighlight* highlight : m_highlights) {
        if (index < highlight->first || highlight->last <= index) continue;
        if (highlight->isSearchHit)
            look.color = kWhite;
        else if (!IsLegible(look.color, highlight->color))
            look.color = LegibleColorOn(highlight->color);
    }

    const bool isRaised = (attr.effects & kSuperscript) || noteMarkRaised(document, cellAt(index));
    if (isRaised || (attr.effects & kSubscript)) {
        const bool isSlide = m_canvas.document.m_bSlideText, isWord = m_canvas.document.m_bCompatLayout;
        // The shift is taken from the full size, so it must come before the size is reduced. At
        // size 240 raised text goes up by 80 on slides and in compatible layout, else by 120;
        // lowered text goes down by 60, 20 or 30. If both effects are set, the text is raised.
        look.baseline = isRaised ? WrapSub(look.baseline, look.size / (isSlide || isWord ? 3 : 2))
                                 : WrapAdd(look.baseline, look.size / (isSlide  ? 4
                                                                       : isWord ? 12
                                                                                : 8));
        look.size = getScriptSize(m_canvas.document, look.size);
    }
    // This has to be last, as it depends on the reduced size. The lower limit keeps a font usable
    // at a very small zoom.
    look.font.pixelSize = std::max(m_canvas.toPixels(look.size), kLeastPixels);
    return look;
}

}  // namespace kx
