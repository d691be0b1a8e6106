/*
 * Draws a string as a single line in one font and colour. The size in pixels is found first, by
 * measuring and perhaps shrinking. The position is then worked out along and across the line, and
 * toBox turns it into pixels of the box, for the glyphs as for the rules under and through them.
 */
#include "engine/xwp/draw/text_in_rect.h"

#include <algorithm>
#include <vector>

#include "engine/paint/tool_selection.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/draw/glyph_painter.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

namespace {

constexpr int32_t kEdge = 2;  // pixels between text and box

// The room here is what the text leaves over, negative if it is too long. With 60 pixels left,
// text starts at 2, 30 or 58 for left, centre and right.
int32_t StartAlong(ParaAlign align, int32_t room) {
    if (align == ParaAlign::right) return room - kEdge;
    return align == ParaAlign::center ? room / 2 : align == ParaAlign::distribute ? 0 : kEdge;
}

int32_t StartAcross(TextAnchor anchor, int32_t room) {
    return anchor == TextAnchor::middle ? room / 2 : anchor == TextAnchor::bottom ? room - kEdge : kEdge;
}

}  // namespace

bool DrawTextInRect(const CWpDocument& document, const FrameDrawing& drawing, std::u16string_view text,
                    const CCharAttr* attr, const VxRect& box, TextPlacement placement) {
    if (text.empty()) return false;
    const CCharAttr look = attr ? *attr : CCharAttr{.size = 240, .size2 = 240};
    const bool isFar = UsesEastAsianFont(text.front());
    GlyphFont font{isFar ? look.fontIdFar : look.fontIdLatin,
                   TwipsToPixels(isFar ? look.size : look.size2, drawing.view.dpiY, drawing.view.zoom),
                   look.effects};
    VxPoint room(WrapSub(box.right, box.left), WrapSub(box.bottom, box.top));
    if (placement.isVertical) std::swap(room.x, room.y);

    GlyphPainter glyphs(document, drawing.painter);
    const auto measure = [&] {
        // This leaves the font selected in glyphs, and draw below is given none, so a changed size
        // must be measured again before drawing. The height is the ascent alone.
        const CTextMeasure& selected = glyphs.select(font);
        return VxPoint(selected.getStringWidth(text), selected.getAscent());
    };
    VxPoint size = measure();
    while (placement.shrinks && (size.x >= room.x || size.y >= room.y)) {
        const int32_t fitting = std::min(MulDivRound(font.pixelSize, room.x, std::max(size.x, 1)),
                                         MulDivRound(font.pixelSize, room.y, std::max(size.y, 1)));
        // Text 200 pixels long at size 20 in a room of 100 goes to size 10. Rounding may give the
        // same size again, so it drops by at least 1, which ends the loop.
        font.pixelSize = std::min(font.pixelSize - 1, fitting);
        if (font.pixelSize < 1) return false;
        size = measure();
    }

    const int32_t start = placement.isVertical ? kEdge : StartAlong(placement.align, room.x - size.x);
    const int32_t baseline = StartAcross(placement.anchor, room.y - size.y) + size.y;
    const auto toBox = [&](int32_t along, int32_t across) {
        // In vertical text the lines advance from the right edge to the left, which matches glyphs
        // turned by 90 degrees.
        return placement.isVertical ? VxPoint(box.right - across, box.top + along)
                                    : VxPoint(box.left + along, box.top + across);
    };
    std::vector<uint16_t> advances;
    if (placement.align == ParaAlign::distribute)
        advances.assign(text.size(), static_cast<uint16_t>(std::max(room.x, 0) / std::ssize(text)));
    glyphs.draw(text, toBox(start, baseline), look.textColor, placement.isVertical ? 90 : 0, advances);

    const auto rule = [&](int32_t across) {
        const VxPoint from = toBox(start, across), to = toBox(start + size.x, across);
        DrawLineWithPen(drawing.painter, from.x, from.y, to.x, to.y, 1, look.textColor);
    };
    if (look.effects & kUnderline) rule(baseline + kEdge);
    // A third of the ascent above the baseline: 10 pixels for an ascent of 30.
    if (look.effects & kStrikeThrough) rule(baseline - size.y / 3);
    return true;
}

}  // namespace kx
