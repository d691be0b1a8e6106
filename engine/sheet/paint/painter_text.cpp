// The font of the Painter, and runs of text.

#include <algorithm>
#include <numbers>

#include "engine/image/font/bidi_text.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/sheet/paint/blanks.h"
#include "engine/sheet/paint/painter.h"

namespace kx::sheet {

namespace {

// Swaps one unit for one space, so the length and the positions of the other units stay the same.
// measureText() and textOut() both go through it, which keeps the measured width in step with what
// is drawn.
std::u16string withPlainBlanks(std::u16string_view text) {
    std::u16string plain(text);
    std::ranges::replace_if(plain, IsBlankWithoutWidth, u' ');
    return plain;
}

}  // namespace

void Painter::setFont(const xlsFont& font) {
    // realizeFont() leaves a height of at least 1, so 0 stands for a font not yet realized, and
    // then even an equal font goes on.
    if (m_fontHeight != 0 && font == m_font) return;
    m_font = font;
    realizeFont();
}

void Painter::realizeFont() {
    // Raised and lowered letters get two thirds of the height: 240 twips become 160.
    const int32_t size = m_font.script == FontScript::normal ? m_font.height : m_font.height * 2 / 3;
    m_measure.setDeviceMetrics(MappingMode::twips, m_zoom, m_dpi, m_dpi);
    m_measure.setFaceName(m_font.name.view());
    m_measure.setFont(size, m_font.bold, m_font.underline, m_font.strikeout, m_font.italic);
    m_fontHeight = std::max(twipToPixel(size), 1);
    m_fontDescent = m_measure.getDescent();
    // Needs the descent from the line above. The cap keeps ascent and descent together within the
    // height: with height 16 and descent 4, a measured ascent of 15 becomes 12.
    m_fontAscent = std::min(m_measure.getAscent(), m_fontHeight - m_fontDescent);
}

int32_t Painter::charWidth(char16_t unit) const {
    return twipToPixel(m_measure.getCharAdvance(DrawnCharacter(unit)));
}

// The text is measured as a whole, since joined Arabic letters are narrower than single ones.
int32_t Painter::measureText(std::u16string_view text) const {
    const std::u16string plain = withPlainBlanks(text);
    return twipToPixel(
        m_measure.getStringAdvance(ContainsHebrewArabic(text) ? ReorderText(plain, true).text : plain));
}

void Painter::textOut(std::u16string_view text, VxPoint at) {
    at += origin;
    m_measure.setColor(colorRef(textColor));
    m_measure.drawString(canvas, at.x, at.y, withPlainBlanks(text));
}

void Painter::drawTextScript(std::u16string_view text, VxPoint at) { drawTextAngle(text, at, 0); }

void Painter::drawTextAngle(std::u16string_view text, VxPoint at, int32_t degrees,
                            std::optional<VxPoint> centre) {
    if (text.empty()) return;
    // Taken before the shifts below, so raised or lowered text still turns about the point the
    // caller meant.
    const VxPoint pivot = centre.value_or(at);
    // As far as the letters of the full size reach.
    if (m_font.script == FontScript::superscript) at.y -= m_fontAscent / 2;
    if (m_font.script == FontScript::subscript) at.y += m_fontDescent / 2;
    if (degrees != 0) {
        m_measure.setAngle(degrees);
        // textOut() adds the origin to the position only, so the pivot needs it added here.
        m_measure.setRotationCentre(pivot.x + origin.x, pivot.y + origin.y);
    }
    textOut(text, at);
    // m_measure keeps its angle, and text drawn later with 0 degrees does not set it.
    if (degrees != 0) m_measure.setAngle(0);
    if (m_font.underline || m_font.strikeout) decorate(text, at, degrees, pivot);
}

void Painter::decorate(std::u16string_view text, VxPoint at, int32_t degrees, VxPoint centre) {
    const int32_t width = measureText(text), baseline = at.y + m_fontHeight;
    const auto strokeAt = [&](int32_t y) {
        // The angle goes in as radians with its sign reversed, so 90 degrees become minus half of
        // pi. Both ends turn about one centre, which keeps the line parallel to the text.
        const double turn = -degrees * std::numbers::pi / 180;
        const VxPoint from = toCanvas(rotatePoint({at.x, y}, centre, turn));
        const VxPoint to = toCanvas(rotatePoint({at.x + width, y}, centre, turn));
        DrawLineWithPen(canvas, from.x, from.y, to.x, to.y, 1, colorRef(textColor));
    };
    // A third of the descent below the baseline, but at least one pixel: a descent of 6 gives 2,
    // and one of 2 gives 1.
    const int32_t below = baseline + std::max(m_fontDescent / 3, 1);
    if (m_font.underline) strokeAt(below);
    if (m_font.underline && m_font.underlineIsDouble) strokeAt(below + 2);
    if (m_font.strikeout) strokeAt(baseline - m_fontAscent / 3);
}

}  // namespace kx::sheet
