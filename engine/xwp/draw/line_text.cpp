/*
 * Draws the characters of a composed line, walking them in index order. Plain letters, tab leaders
 * and the generated text of fields and notes are gathered in m_run and drawn together, while
 * inline frames, shape bullets, break marks and glyphs turned against their line are painted at
 * once. The pending run is drawn when a letter cannot join it and once more at the end of the
 * line, so what is painted at once may come before text with a lower index. Positions are in twips
 * along the line and become pixels only when a glyph or shape is placed.
 */
#include <algorithm>
#include <limits>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/letter_marks.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/draw/bullet_shape.h"
#include "engine/xwp/draw/line_painter.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

namespace {

constexpr int32_t kFormFeed = 12;

// Zero, negative values and control codes count as blank too, so a missing tab leader needs no
// test of its own. A surrogate half counts as well, which is how paintCell passes over the second
// half of a pair that it has already joined.
bool IsBlank(int32_t code) { return code <= u' ' || IsInvisible(code) || IsSurrogate(code); }

// In East Asian vertical text a comma or full stop is at the upper right of its cell.
bool StandsInCorner(const CFrame& frame, int32_t code) {
    return frame.m_bVerticalText && frame.m_nTextDirection == kVerticalEastAsian &&
           (code == u'、' || code == u'。');
}

// The distance of a position from the edge at which a paragraph's tab stops are measured.
int32_t TabPositionOf(const CFrame& frame, const CParaAttr& paragraph, const WrapSegment& tab) {
    // A right-to-left paragraph measures from the far inset back to the tab's end: with a length
    // of 10000, an inset of 200 and a tab that ends at 9000, the result is 800.
    const FrameAxes axes(frame);
    return paragraph.rightToLeft ? WrapSub(axes.length - axes.insetEnd, tab.end)
                                 : WrapSub(tab.start, axes.insetStart);
}

// How far alignment has moved text that begins with `first` away from where its tab stops were counted.
int32_t AlignmentShift(const LineExtent& extent, const CParaAttr& paragraph, const WrapSegment& first) {
    // Only alignments before justify, other than the paragraph's natural side, move the text as a
    // whole. For centred left-to-right text in an extent that starts at 500, a first character at
    // 1700 gives a shift of 1200.
    const ParaAlign unmoved = paragraph.rightToLeft ? ParaAlign::right : ParaAlign::left;
    if (paragraph.align == unmoved || paragraph.align >= ParaAlign::justify) return 0;
    return paragraph.rightToLeft ? extent.start + extent.width - first.end : first.start - extent.start;
}

// Such a tab does not extend to the next tab stop, and therefore does not have its leader.
bool EndsAtHangingIndent(const CLine& line, const CParaAttr& paragraph, int32_t x) {
    // A negative first indent is subtracted, so a left indent of 360 with a first indent of -360
    // hangs at 720. A tab at 500 ends there if the next explicit stop is at 1440, but not if a
    // stop at 600 comes first.
    const int32_t indent =
        WrapSub(paragraph.rightToLeft ? paragraph.rightIndent : paragraph.leftIndent, paragraph.firstIndent);
    return line.m_bParaStart && paragraph.firstIndent < 0 && x < indent &&
           indent < paragraph.nextExplicitTabStop(x, INT32_MAX);
}

// An item of a list on a slide has no label before it has text, unless the caret is in it.
bool WaitsForText(const CWpDocument& document, const CLine& line) {
    return document.m_bSlideText && IsEmptyItem(line) && document.observer().caretLine() != &line;
}

}  // namespace

void LinePainter::paintLineText() {
    for (int32_t index = 0; index < count(); ++index) paintCell(index);
    // addToRun draws a run only when a later letter cannot join it, so the last run of the line is
    // still pending here.
    drawLetterRun();
}

void LinePainter::paintCell(int32_t index) {
    const CTextChar& cell = cellAt(index);
    if (cell.getKind() == CharKind::anchor) {
        CFrame* frame = cell.getAnchoredFrame(&m_canvas.document);
        if (frame && frame->isInline()) drawInlineFrame(*frame);
        return;
    }
    if (cell.getKind() == CharKind::note || IsFieldResultChar(cell)) return drawFieldChar(index);
    if (!IsPlainTextCharacter(cell)) return;
    if (cell.code == u'\t') return paintTabLeader(index);
    if (cell.code == kFormFeed) return drawBreakMark(index);

    // The shaped codes are used only if there is one for each character; otherwise the indexes
    // would not match and the stored codes are drawn.
    const LineDrawing* shaped = m_line.m_pDrawing.get();
    int32_t code =
        shaped && std::ssize(shaped->displayCodes) == count() ? shaped->displayCodes[index] : cell.code;
    if (IsHighSurrogate(code)) code = JoinSurrogates(code, m_line.m_Chars.getCodeAfter(index));
    if (IsBlank(code)) return;
    // The order matters, because paintShapeBullet draws as it tests. When it returns false it has
    // drawn nothing, and the label goes on to be drawn as text.
    if (IsListLabelChar(cell) && (WaitsForText(m_canvas.document, m_line) || paintShapeBullet(index))) return;
    // A soft hyphen shows only as the last character of the line, where it is drawn as an ordinary
    // hyphen.
    if (code != kSoftHyphen)
        drawTextChar(index, code);
    else if (index == count() - 1)
        drawTextChar(index, '-');
}

// In word processors a line of an exact height cuts its pictures, which would cover the text above.
void LinePainter::drawInlineFrame(CFrame& frame) {
    const FrameDrawing& drawing = m_canvas.drawing;
    const CParaAttr& paragraph = m_canvas.document.m_ParaAttrPool.get(m_line.m_nParaAttr);
    const bool isCut = m_canvas.document.m_bCompatLayout && paragraph.lineRule == LineRule::exact &&
                       frame.m_bPictureFrame && !m_canvas.frame.m_bVerticalText &&
                       m_canvas.getFrameAngle() == 0;
    if (!isCut) return frame.draw(drawing);
    const int32_t top = m_line.getTop(), bottom = WrapAdd(top, ToInt(paragraph.lineValue));
    const VxRect line = m_canvas.toUprightView({0, top, 0, bottom}), area = drawing.getPaintArea();
    // Only the height is limited; left and right are those of the paint area, so the picture may
    // still extend sideways. A line with its top at 1000 and an exact height of 240 shows the
    // picture between 1000 and 1240.
    const ClipScope room(drawing, {area.left, line.top, area.right, line.bottom});
    if (room.isOpen()) frame.draw(drawing);
}

void LinePainter::drawTextChar(int32_t index, int32_t code) {
    const CFrame& frame = m_canvas.frame;
    if (frame.m_bVerticalText && frame.m_nTextDirection == kVerticalEastAsian && !attrAt(index).sideways &&
        UsesEastAsianFont(m_line.m_Chars.getCodeBefore(index)))
        code = VerticalPunctuation(code, m_line.m_Chars.getCodeBefore(index));
    const GlyphLook look = prepareGlyph(index, code);
    const int32_t position = m_line.m_Positions[index];
    // The pixels of a turned line depend on where its run begins, so none of its letters is left out.
    const VxRect& visible = m_canvas.getVisible();
    // The margins keep glyphs that begin outside but may reach into view. With a size of 240 and a
    // visible range of 0 to 10000, positions from -720 to 10480 are still drawn.
    const bool isOutside =
        position > WrapAdd(visible.right, 2 * look.size) || position < WrapSub(visible.left, 3 * look.size);
    if (isOutside && m_canvas.getLineAngle() == 0) return;

    const bool mayTurn = frame.m_bVerticalText || frame.m_nTextDirection == kHorizontalTurned;
    const int32_t angle = m_canvas.getFrameAngle() + (mayTurn ? GlyphAngle(frame.m_nTextDirection, code) : 0);
    // A run is drawn at the angle of the line, so only a glyph with that same angle may join it.
    // Corner punctuation is placed alone, at the angle of the frame.
    if (StandsInCorner(frame, code)) {
        drawVerticalChar(index, code, look, m_canvas.getFrameAngle());
    } else if (angle == m_canvas.getLineAngle()) {
        addToRun(code, position, look);
    } else {
        drawVerticalChar(index, code, look, angle);
    }
}

// ---- Runs

void LinePainter::addToRun(char32_t code, int32_t position, const GlyphLook& look) {
    const bool isUpright = m_canvas.getLineAngle() == 0;
    // On a turned line the view's x is not the distance along the line, so there the position
    // itself is converted to pixels.
    const int32_t pixel = isUpright ? m_canvas.toView(position, 0).x : m_canvas.toPixels(position);
    const int32_t advance = WrapSub(pixel, m_run.lastPixel);
    const bool looksSame = !m_run.text.empty() && look == m_run.look;
    // A mark belongs to the letter before it: it adds a unit to the text but leaves lastLetter and
    // lastPixel alone, so the next advance is still measured from that letter.
    if (looksSame && IsLetterMark(code)) {
        m_run.text += static_cast<char16_t>(code);
        return;
    }
    // A letter's advance is known only when the next one arrives. After a letter at pixel 10 with
    // one mark, a letter at 18 makes the advances {8, 0}. A step that is zero, backwards or too
    // large for 16 bits starts a new run instead.
    if (looksSame && advance > 0 && advance <= std::numeric_limits<uint16_t>::max()) {
        m_run.advances.resize(m_run.text.size());
        m_run.advances[m_run.lastLetter] = static_cast<uint16_t>(advance);
    } else {
        drawLetterRun();
        m_run.look = look;
        m_run.start = position;
    }
    AppendUtf16(m_run.text, code);
    m_run.lastLetter = m_run.text.size() - 1;
    m_run.lastPixel = pixel;
}

void LinePainter::drawLetterRun() {
    if (m_run.text.empty()) return;
    // The font is selected here and not when the run begins, because drawVerticalChar may have
    // selected another in the meantime. The advances end before the last letter, which has no
    // successor to measure to.
    m_canvas.glyphs.select(m_run.look.font);
    m_canvas.glyphs.draw(m_run.text, m_canvas.toView(m_run.start, m_run.look.baseline), m_run.look.color,
                         m_canvas.getLineAngle(), m_run.advances);
    m_run.text.clear();
    m_run.advances.clear();
}

// A glyph that is not rotated with its line is centred in a square cell.
void LinePainter::drawVerticalChar(int32_t index, char32_t code, const GlyphLook& look, int32_t angle) {
    constexpr int32_t kBaselineBelowMiddle = 38;  // percent of the size
    // The centre of the cell is found in twips, and the glyph's origin is then set back from it in
    // pixels. A size of 240 puts the centre 120 along the line and 91 above the baseline; a glyph
    // 16 pixels wide in a 20 pixel font starts 8 to the left and 7 below.
    const VxPoint middle = m_canvas.toView(WrapAdd(m_line.m_Positions[index], look.size / 2),
                                           WrapSub(look.baseline, look.size * kBaselineBelowMiddle / 100));
    const int32_t width = m_canvas.glyphs.select(look.font).getCharAdvance(code);
    VxPoint origin = middle;
    origin.offset(-width / 2, look.font.pixelSize * kBaselineBelowMiddle / 100);
    // The shift is made before the rotation, so "up and right" turns with the glyph. A width of 20
    // moves it by 12 pixels each way.
    if (StandsInCorner(m_canvas.frame, code)) origin.offset(width * 3 / 5, -width * 3 / 5);
    std::u16string text;
    AppendUtf16(text, code);
    m_canvas.glyphs.draw(text, RotatePoint(angle, middle, origin), look.color, angle);
}

// ---- Characters that are not drawn as text

void LinePainter::paintTabLeader(int32_t index) {
    if (IsListLabelChar(cellAt(index))) return;
    const CParaAttr& paragraph = m_canvas.document.m_ParaAttrPool.get(m_line.m_nParaAttr);
    const WrapSegment gap = spanOf(index);
    const LineExtent extent = getLineIndentAndWidth(m_canvas.document, m_canvas.frame, m_line);
    // The alignment shift is taken out again, because the tab stops were counted before the text
    // was moved.
    const int32_t position =
        TabPositionOf(m_canvas.frame, paragraph, gap) - AlignmentShift(extent, paragraph, spanOf(0));
    if (EndsAtHangingIndent(m_line, paragraph, position)) return;
    const int32_t leader = paragraph.getTabLeader(position);
    const int32_t width = IsBlank(leader) ? 0 : m_canvas.metrics.measureChar(attrAt(index), leader);
    // This also protects the loop below, which would never end with a step of zero.
    if (width <= 0) return;
    const GlyphLook look = prepareGlyph(index, leader);
    // A long tab is filled only a little beyond the visible edge. The 64-bit x keeps the sum with
    // the width from overflowing.
    const int32_t end = std::min(gap.end, WrapAdd(m_canvas.getVisible().right, 2 * width));
    int64_t x = gap.start;
    for (; x + width <= end; x += width) addToRun(leader, static_cast<int32_t>(x), look);
    // A line to write on has no gap before what follows.
    const bool isRule = leader == '_' && x > gap.start && x < gap.end && end == gap.end;
    if (isRule) addToRun(leader, gap.end - width, look);
}

void LinePainter::drawFieldChar(int32_t index) {
    int32_t position = m_line.m_Positions[index];
    const std::u16string text = getGeneratedText(m_canvas.document, m_canvas.getPage(), cellAt(index));
    for (std::u16string_view rest = text; !rest.empty();) {
        const char32_t code = TakeCharacter(rest);
        const GlyphLook look = prepareGlyph(index, code);
        if (!IsBlank(code)) addToRun(code, position, look);
        // One cell can stand for several characters, so the position is advanced by measuring. The
        // size in the look is already the drawn one, so kScript is cleared to keep it from being
        // applied again. Blanks are not drawn but still take up room.
        CCharAttr asDrawn = attrAt(index);
        asDrawn.effects &= ~kScript;
        asDrawn.size = asDrawn.size2 = static_cast<uint16_t>(look.size);
        position = WrapAdd(position, m_canvas.metrics.measureChar(asDrawn, code));
    }
}

bool LinePainter::paintShapeBullet(int32_t index) {
    const int32_t code = cellAt(index).code;
    CPictureData* picture = FindBulletPicture(m_canvas.document, m_line);
    if (!picture && !IsDrawnAsShape(m_canvas.document, m_line, attrAt(index), code)) return false;
    const GlyphLook look = prepareGlyph(index, code);
    VxRect box;
    if (picture) {
        const VxPoint size = GetBulletPictureSize(*picture, look.size);
        const bool isRightToLeft = m_canvas.document.m_ParaAttrPool.get(m_line.m_nParaAttr).rightToLeft;
        const WrapSegment letter = spanOf(index);
        const int32_t left = isRightToLeft ? letter.width() - size.x : 0;
        box = {left, -size.y, left + size.x, 0};
    } else {
        // Offsets are from the baseline, with negative values above it. A shape is centred a third
        // of the size up: size 240 and side 100 give -130 to -30. A picture stands on the
        // baseline, and in right-to-left text it ends at the right of its cell.
        const int32_t side = GetBulletShapeSize(code, look.size), middle = -look.size / 3;
        box = {0, middle - side / 2, side, middle - side / 2 + side};
    }
    box.offset(m_line.m_Positions[index], look.baseline);

    const int32_t angle = m_canvas.getFrameAngle();
    VxRect pixels = m_canvas.toUprightView(box);
    // The box is made as if upright and then moved so that its centre falls where the turned view
    // puts it; the drawing call turns it about by the angle.
    if (angle != 0) {
        const VxPoint middle = m_canvas.toView(box.center().x, box.center().y);
        pixels.offset(middle.x - pixels.center().x, middle.y - pixels.center().y);
    }
    if (picture)
        DrawBulletPicture(m_canvas.drawing, pixels, angle, *picture);
    else
        DrawBulletShape(m_canvas.drawing, pixels, angle, code, look.color);
    return true;
}

void LinePainter::drawBreakMark(int32_t index) {
    constexpr uint32_t kDark = 0, kLight = 0xC0C0C0;
    const WrapSegment span = spanOf(index);
    // The mark is a dark and a light line, one pixel above and one below the point half the ascent
    // over the baseline.
    const int32_t middle = WrapSub(m_baseline, m_line.m_nAscent / 2), pixel = m_canvas.toTwips(1);
    m_canvas.fill({span.start, middle - pixel, span.end, middle - pixel}, kDark);
    m_canvas.fill({span.start, middle + pixel, span.end, middle + pixel}, kLight);
}

}  // namespace kx
