/*
 * Draws strings through one text measure that keeps its font between calls. select() has to come
 * first, because draw() adds only the colour and the angle and otherwise uses what was selected
 * last. Runs of equal format therefore cost a comparison instead of a new setup.
 */
#include "engine/xwp/draw/glyph_painter.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/paint/raster_painter.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

static uint32_t ShadowColorOf(uint16_t effects) {
    constexpr uint32_t kDark = 0x808080, kLight = 0xC0C0C0;
    // If both effects are set, the darker shadow wins.
    return effects & kShadowOption ? kDark : effects & kShadow ? kLight : kNoShadow;
}

const CTextMeasure& GlyphPainter::select(const GlyphFont& font) {
    if (m_font == font) return m_measure;
    // The font table is asked only when the font id changes; a new size or effect keeps the face.
    if (!m_font || m_font->fontId != font.fontId) {
        const FontRecord* record = m_document.m_FontTable->getFont(font.fontId);
        m_measure.setFaceName(record ? record->faceName.view() : std::u16string_view(),
                              record ? record->look() : FontLook::unknown);
    }
    m_measure.setSize(font.pixelSize);
    m_measure.setScale(font.widthScale);
    m_measure.setBold(font.effects & kBold);
    m_measure.setItalic(font.effects & kItalic);
    m_measure.setOptionA(font.effects & kOutline);
    m_measure.setOptionB(font.effects & kEmboss);
    m_measure.setOptionC(font.effects & kImprint);
    m_measure.setShadowColor(ShadowColorOf(font.effects));
    m_font = font;
    return m_measure;
}

void GlyphPainter::draw(std::u16string_view text, VxPoint origin, uint32_t color, int32_t angle,
                        std::span<const uint16_t> advances) {
    m_measure.setColor(RgbOf(color));
    // Brings any angle into 0 to 359: -90 becomes 270.
    m_measure.setAngle((angle % 360 + 360) % 360);
    // `origin` is on the baseline, while the string is placed one font size above it.
    m_measure.drawString(m_painter, origin.x, WrapSub(origin.y, m_measure.getFontSize()), text, advances);
}

}  // namespace kx
