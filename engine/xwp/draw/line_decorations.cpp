/*
 * Paints what lies over the text of a line: underlines, strike-through lines and, in the editor,
 * the boxes of fields. For the lines each character yields a Rule, and a stretch with equal rules
 * is filled as one bar. The boxes are put together character by character, with a state that tells
 * whether the active field is open.
 */
#include "engine/xwp/draw/icons.h"
#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// A line under or through characters.
struct Rule {
    // Equal values join neighbours into one bar, so a change of colour, height or thickness begins
    // a new one.
    uint32_t color = 0;
    int32_t across = 0;
    int32_t thickness = 0;

    friend bool operator==(const Rule&, const Rule&) = default;
};

bool TakesDecoration(const CTextChar& cell) {
    return cell.getKind() == CharKind::note || (IsPlainTextCharacter(cell) && !IsLineEndChar(cell));
}

bool IsBoxedField(const CTextChar& cell) {
    return GetFieldSubKind(cell) != 0 && !(GetFieldSubKind(cell) & kValueField);
}

}  // namespace

void LinePainter::paintLineDecorations() {
    const auto paint = [&](const Rule& rule, const WrapSegment& span) {
        m_canvas.fill({span.start, rule.across, span.end, WrapAdd(rule.across, rule.thickness)}, rule.color);
    };
    // Whole pixels, so that all lines have the same thickness.
    const auto thicknessOf = [&](const GlyphLook& look) {
        // The division is done in whole pixels and then turned back: a font of 45 pixels gets a
        // line of 2.
        return m_canvas.toTwips(look.font.pixelSize / 20);
    };

    const bool underlinesLinks = m_canvas.document.m_FieldList->m_bUnderlinesLinks;
    const auto underlineOf = [&](int32_t index) -> std::optional<Rule> {
        const CTextChar& cell = cellAt(index);
        // Fields count as links only if the document underlines them, and memos never do.
        // Automatic links are underlined in either case.
        const bool isLink = (underlinesLinks && IsBoxedField(cell) && !IsMemoMark(cell)) || isAutoLink(index);
        if (!(isLink || (SeenEffects(attrAt(index)) & kUnderline)) || !TakesDecoration(cell)) return {};
        const GlyphLook look = prepareGlyph(index, cellAt(index).code);
        // The look already contains any shift for superscript, subscript or offset, so the line
        // follows the letters. At size 240 it begins 20 below their baseline.
        return Rule{look.color, WrapAdd(look.baseline, look.size / 12), thicknessOf(look)};
    };
    forEachStretch(underlineOf, paint);

    const auto strikeOf = [&](int32_t index) -> std::optional<Rule> {
        if (!(SeenEffects(attrAt(index)) & kStrikeThrough) || !TakesDecoration(cellAt(index))) return {};
        const GlyphLook look = prepareGlyph(index, cellAt(index).code);
        return Rule{look.color, WrapSub(look.baseline, look.size * 3 / 10), thicknessOf(look)};
    };
    forEachStretch(strikeOf, paint);
}

void LinePainter::paintFieldBoxes() {
    constexpr uint32_t kRed = 0x0000FF;
    const int32_t bar = m_canvas.toTwips(3);
    // The active field may have begun on an earlier line, whose start mark is not seen here.
    bool isInside = continuesField(m_line, m_canvas.drawing.aids.activeField);
    for (int32_t index = 0; index < count(); ++index) {
        const CTextChar& cell = cellAt(index);
        if (!IsBoxedField(cell)) continue;
        const int32_t id = cell.code;
        const VxRect box = bandOf(spanOf(index));
        const bool isStart = cell.getSubKind() & kFieldStart, isEnd = cell.getSubKind() & kFieldEnd;
        if (isStart && id == m_canvas.drawing.aids.activeField) isInside = true;
        if (isInside) {
            if (isStart) m_canvas.fill({box.left, box.top, box.left + bar, box.bottom}, kRed);
            if (isEnd) m_canvas.fill({box.right - bar, box.top, box.right, box.bottom}, kRed);
            // Top and bottom are drawn at each character, but the sides only at the marks. The box
            // of a field that runs over two lines is thus open where the line breaks.
            m_canvas.fill({box.left, box.top, box.right, box.top + bar}, kRed);
            m_canvas.fill({box.left, box.bottom - bar, box.right, box.bottom}, kRed);
        }
        if (!isEnd) continue;
        // The state is reset only after the box of the end mark is drawn, so this one gets its
        // right side.
        isInside = false;
        const CField* field = m_canvas.document.m_FieldList->findById(id);
        constexpr int32_t kFirstIconType = 2, kLastIconType = 3;
        // The marker belongs to the end of a field, whether it is active or not. Moving it by 6
        // pixels, half its size, centres it on the top right corner.
        if (field && field->m_nType >= kFirstIconType && field->m_nType <= kLastIconType)
            DrawLinkMarker(m_canvas.drawing.painter, m_canvas.toView(box.right, box.top) -= {6, 6});
    }
}

}  // namespace kx
