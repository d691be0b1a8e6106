#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/image/font/sized_font.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/device_context.h"

namespace kx {

namespace {

constexpr uint32_t kWhite = 0xFFFFFF;
constexpr int32_t kFarAway = 1 << 26;  // beyond any page

// Turns points about a centre, clockwise on the page.
class Rotation {
public:
    Rotation(VxPoint centre, int32_t degrees)
        : m_centre(centre), m_sine(std::sin(DegToRad(degrees))), m_cosine(std::cos(DegToRad(degrees))) {}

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

// From where the letter is drawn to where its accent is: over the middle of the letter, or below it. Fonts
// leave this to their positioning tables.
VxPoint AccentOffset(SizedFont& font, char16_t letter, char16_t accent) {
    const GlyphRecord* glyph = font.drawn(letter).glyph;
    if (!glyph) return {};
    const int32_t middle = glyph->left + glyph->width / 2, top = glyph->top;
    glyph = font.drawn(accent).glyph;
    if (!glyph) return {};
    const int32_t bottom = glyph->top + glyph->rows;
    const bool standsAbove = bottom < font.pixelSize() * 2 / 3;
    return {middle - (glyph->left + glyph->width / 2), standsAbove ? std::min(0, top - bottom) : 0};
}

}  // namespace

int32_t CTextMeasure::drawString(DeviceContext& device, int32_t x, int32_t y, std::u16string_view text,
                                 std::span<const uint16_t> advances) const {
    SizedFont& font = sizedFont();
    const int32_t size = font.pixelSize();
    const int32_t angle = m_rotateNext ? m_angle : 0;
    m_rotateNext = false;
    x = std::clamp(x, -kFarAway, kFarAway);
    y = std::clamp(y, -kFarAway, kFarAway);
    // Characters stand on their baseline, `size` below the top of their cell.
    const VxPoint start{x, y + size};
    const Rotation rotate(m_rotationCentre == VxPoint() ? start : m_rotationCentre, angle);

    auto put = [&](const GlyphRecord& glyph, VxPoint base, int32_t shift, uint32_t color) {
        device.drawGlyphClipped(base.x + shift, base.y + shift - size, glyph, color);
    };
    const bool isLineOutside = angle == 0 && (y > device.height() || y + 2 * size < 0);
    int32_t pen = 0;
    char16_t letter = 0;
    int32_t letterPen = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        const int32_t from = pen;
        pen += i < advances.size() && advances[i] != 0 ? advances[i] : font.advance(text[i]);
        pen = std::min(pen, kFarAway);
        const bool isOutside = angle == 0 && (x + pen < -size || x + from > device.width() + size);
        if (isLineOutside || isOutside) continue;
        VxPoint base{start.x + from, start.y};
        if (!IsCombiningMark(text[i])) {
            letter = text[i];
            letterPen = from;
        } else if (letter > u' ') {
            base.x = start.x + letterPen;
            base += AccentOffset(font, letter, text[i]);
        }
        const SizedFont::Drawn drawn = font.drawn(text[i], angle == 0 ? 0 : 360 - angle);
        if (!drawn.glyph || drawn.glyph->size() == 0) continue;

        base.y += drawn.lowered;
        if (angle != 0) base = rotate(base);
        if (m_shadowColor != kNoShadow) put(*drawn.glyph, base, size / 30 + 1, m_shadowColor);
        put(*drawn.glyph, base, 0, m_color);
        if (m_emboss)
            put(*drawn.glyph, base, -1, kWhite);
        else if (m_engrave)
            put(*drawn.glyph, base, 1, kWhite);
    }
    return font.toLogical(pen);
}

}  // namespace kx
