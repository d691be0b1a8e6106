/*
 * Fills the bands behind the characters of a line, before its text is painted. A colour is chosen
 * for each character, and stretches of one colour are filled together. Memos take precedence over
 * the shading of the text; the slips at their ends follow, and highlights are laid over all of it.
 */
#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/draw/icons.h"
#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_marks.h"

namespace kx {

namespace {

constexpr uint32_t kMemoYellow = 0x87E9FF;
constexpr uint32_t kActiveMemoOrange = 0x00A2FF;

// Either end. Other memos may begin and end within it.
bool IsEndOfActiveMemo(const CWpDocument& document, const CTextChar& cell) {
    // The code of a memo mark is the id of its memo.
    return cell.code == document.m_nActiveMemo && IsMemoMark(cell) &&
           (cell.getSubKind() & (kFieldStart | kFieldEnd));
}

}  // namespace

uint32_t LinePainter::backgroundOf(int32_t index) const {
    const CCharAttr& attr = attrAt(index);
    if (cellAt(index).getKind() == CharKind::anchor || IsLineEndChar(cellAt(index))) return kNoColor;
    // Inverse text swaps its colours: the band takes the text colour here, and prepareGlyph gives
    // the letters the back colour. Both must change together.
    if (attr.effects & kInverse) return attr.textColor;
    return attr.shaded ? attr.backColor : kNoColor;
}

void LinePainter::paintLineBackgrounds() {
    const bool showsMemos = m_canvas.drawing.aids.memos;
    const bool beginsInMemo = showsMemos && count() > 0 && IsMemoMark(cellAt(0));
    // A memo that began on an earlier line has no start mark here, so the state at the beginning
    // of the line has to be found out.
    bool isActiveMemo = beginsInMemo && continuesField(m_line, m_canvas.document.m_nActiveMemo);
    // This function keeps a state from call to call, so it relies on being asked for the
    // characters in ascending order.
    const auto colorOf = [&](int32_t index) -> std::optional<uint32_t> {
        const CTextChar& cell = cellAt(index);
        if (showsMemos && IsMemoMark(cell)) {
            if (IsEndOfActiveMemo(m_canvas.document, cell)) isActiveMemo = cell.getSubKind() & kFieldStart;
            return isActiveMemo ? kActiveMemoOrange : kMemoYellow;
        }
        const uint32_t color = backgroundOf(index);
        return color == kNoColor ? std::nullopt : std::optional(color);
    };
    forEachStretch(colorOf,
                   [&](uint32_t color, const WrapSegment& span) { m_canvas.fill(bandOf(span), color); });

    // The slips need a pass of their own, or the band of a following character could cover them.
    for (int32_t index = 0; showsMemos && m_line.m_Holds.fields && index < count(); ++index) {
        if (IsMemoMark(cellAt(index)) && (cellAt(index).getSubKind() & kFieldEnd))
            DrawMemoMarker(m_canvas.drawing.painter, m_canvas.toView(spanOf(index).end, m_top));
    }
    paintHighlights();
}

void LinePainter::paintHighlights() {
    // Where highlights overlap, the later one covers the earlier. prepareGlyph goes through them
    // in the same order, so the text colour suits the one on top.
    for (const TextHighlight* highlight : m_highlights) {
        const auto colorOf = [&](int32_t index) {
            // `last` is not included: 3 to 6 covers the characters 3, 4 and 5.
            return highlight->first <= index && index < highlight->last ? std::optional(highlight->color)
                                                                        : std::nullopt;
        };
        forEachStretch(colorOf,
                       [&](uint32_t color, const WrapSegment& span) { m_canvas.fill(bandOf(span), color); });
    }
}

}  // namespace kx
