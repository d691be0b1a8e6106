/*
 * Draws a line of UTF-16 text character by character and returns how far the pen has moved, in
 * logical units. The pen runs along an unrotated baseline, and marks are placed from their letter
 * instead of the pen. Rotation comes last: it moves the origin of each glyph about a centre, while
 * the glyph itself is rendered already turned. Characters outside the page are skipped but still
 * move the pen.
 */
#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/letter_marks.h"
#include "engine/image/font/sized_font.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/device_context.h"

namespace kx {

namespace {

constexpr int32_t kFarAway = 1 << 26;  // beyond any page

// Turns points about a centre, clockwise on the page.
class Rotation {
public:
    Rotation(VxPoint centre, int32_t degrees)
        : m_centre(centre), m_sine(std::sin(DegToRad(degrees))), m_cosine(std::cos(DegToRad(degrees))) {}

    // With y pointing down the page, 90 degrees take (1, 0) to (0, 1), which is clockwise.
    VxPoint operator()(VxPoint p) const {
        const double x = p.x - m_centre.x, y = p.y - m_centre.y;
        return {m_centre.x + RoundFloatToInt(static_cast<float>(x * m_cosine - y * m_sine)),
                m_centre.y + RoundFloatToInt(static_cast<float>(y * m_cosine + x * m_sine))};
    }

private:
    VxPoint m_centre;
    double m_sine;
    double m_cosine;
};

}  // namespace

int32_t CTextMeasure::drawString(DeviceContext& device, int32_t x, int32_t y, std::u16string_view text,
                                 std::span<const uint16_t> advances) const {
    SizedFont& font = sizedFont();
    const int32_t size = font.pixelSize();
    const int32_t angle = m_rotateNext ? m_angle : 0;
    m_rotateNext = false;
    x = std::clamp(x, -kFarAway, kFarAway);
    y = std::clamp(y, -kFarAway, kFarAway);
    // Characters are on their baseline, `size` below the top of their cell.
    const VxPoint start{x, y + size};
    const Rotation rotate(m_rotationCentre == VxPoint() ? start : m_rotationCentre, angle);

    const auto draw = [&](const GlyphRecord& glyph, VxPoint base) {
        const auto put = [&](int32_t shift, uint32_t color) {
            // The rows of a glyph count from the top of the cell, so `size` is taken off the
            // baseline again.
            device.drawGlyphClipped(base.x + shift, base.y + shift - size, glyph, color);
        };
        const bool isPicture = glyph.colors != nullptr;
        if (m_shadowColor != kNoShadow && !isPicture) put(size / 30 + 1, m_shadowColor);
        // Black text in relief is hardly more than its edges. Coloured text would be lost in that way.
        const bool isRaised = (m_emboss || m_engrave) && !isPicture;
        const int32_t light = m_emboss ? -1 : 1;
        // Under coloured text the white copy shows at one edge; over black text it leaves black at
        // the opposite edge.
        if (isRaised && m_color != 0) put(light, kWhite);
        put(0, m_color);
        if (isRaised && m_color == 0) put(light, kWhite);
    };
    const bool isLineOutside = angle == 0 && (y > device.height() || y + 2 * size < 0);
    int32_t pen = 0;
    LetterMarks marks(font);
    int32_t letterPen = 0;
    for (size_t i = 0, next = 0; i < text.size(); i = next) {
        const char32_t code = CharacterAt(text, i);
        next = i + UnitsOf(code);
        const int32_t from = pen;
        int32_t given = 0;
        // A surrogate pair adds up both its advances: 0 and 12 give 12. A sum of 0, as beyond the
        // end of `advances`, selects the font's own advance, but a mark on a letter then leaves
        // the pen where it is.
        for (size_t k = i; k < std::min(next, advances.size()); ++k) given += advances[k];
        const bool isOnLetter = IsLetterMark(code) && marks.hasLetter();
        pen += given != 0 || isOnLetter ? given : font.advance(code);
        pen = std::min(pen, kFarAway);
        if (!isOnLetter) {
            marks.start(IsLetterMark(code) ? 0 : code);
            letterPen = from;
        }
        const bool isOutside = angle == 0 && (x + pen < -size || x + from > device.width() + size);
        if (isLineOutside || isOutside) continue;
        VxPoint base{start.x + from, start.y};
        if (isOnLetter) {
            base.x = start.x + letterPen;
            base += marks.place(code, next < text.size() ? text[next] : 0);
        }
        // The font counts angles counter-clockwise and `rotate` clockwise, so 90 becomes 270.
        const SizedFont::Drawn drawn = font.drawn(code, angle == 0 ? 0 : 360 - angle);
        if (!drawn.glyph || drawn.glyph->size() == 0) continue;

        base += drawn.shift;
        // Marks that follow are placed from the shifted letter.
        if (!isOnLetter) letterPen += drawn.shift.x;
        draw(*drawn.glyph, angle != 0 ? rotate(base) : base);
    }
    return font.toLogical(pen);
}

}  // namespace kx
