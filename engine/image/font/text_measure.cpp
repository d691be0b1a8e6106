/*
 * Collects the attributes of a font and answers questions about its measures. The setters write to
 * the attributes through change(), while color, underline and angle are kept beside them. The
 * measuring methods get their SizedFont from sizedFont(), which calls realize() if none is held or
 * the font manager's generation has moved on, and leave the work to it.
 */
#include "engine/image/font/text_measure.h"

#include <algorithm>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/font_manager.h"
#include "engine/image/font/sized_font.h"

namespace kx {

namespace {

// Red is the lowest byte: 0x12, 0x34, 0x56 give 0x563412.
constexpr uint32_t ColorOf(uint8_t red, uint8_t green, uint8_t blue) {
    return red | static_cast<uint32_t>(green) << 8 | static_cast<uint32_t>(blue) << 16;
}

// The sum of the widths of all characters, limited to what a number can hold.
template <typename Width>
int32_t SumOf(std::u16string_view text, Width widthOf) {
    // The index moves by code units, so this relies on the second half of a surrogate pair
    // measuring 0. The 64-bit sum keeps long texts from overflowing before the limit is applied.
    int64_t sum = 0;
    for (size_t i = 0; i < text.size(); ++i) sum += widthOf(CharacterAt(text, i));
    return static_cast<int32_t>(std::min<int64_t>(sum, INT32_MAX));
}

}  // namespace

// ---- Attributes

void CTextMeasure::setFont(int32_t size, bool bold, bool underline, bool strikeout, bool italic,
                           uint32_t shadowColor, int32_t angle, bool outline) {
    FontAttributes& font = change();
    // At least 1, because SizedFont divides by the size for exact widths.
    font.size = std::max(1, size);
    font.bold = bold;
    font.italic = italic;
    font.outline = outline;
    m_underline = underline;
    m_strikeout = strikeout;
    m_shadowColor = shadowColor;
    setAngle(angle);
}

void CTextMeasure::setFontAttributes(int32_t size, bool bold, bool italic, uint8_t red, uint8_t green,
                                     uint8_t blue) {
    FontAttributes& font = change();
    font.size = std::max(1, size);
    font.bold = bold;
    font.italic = italic;
    m_color = ColorOf(red, green, blue);
}

void CTextMeasure::setFaceName(std::u16string_view name, FontLook look) {
    // Cuts the name at the first null character; without one, find returns npos and the whole name
    // is kept.
    change().faceName = name.substr(0, name.find(u'\0'));
    m_font.look = look;
}

// Returns the former size, so that a caller can restore it.
int32_t CTextMeasure::setSize(int32_t size) { return std::exchange(change().size, size); }

// Widths are multiplied by the scale, so 0 stands for the normal 100 percent.
void CTextMeasure::setScale(int32_t percent) { change().scale = percent == 0 ? 100 : percent; }

// yDpi determines the pixel size of the glyphs, xDpi the conversion of widths. Neither matters in
// pixel mode.
void CTextMeasure::setDeviceMetrics(MappingMode mode, int32_t zoom, int32_t xDpi, int32_t yDpi) {
    FontAttributes& font = change();
    font.mappingMode = mode;
    font.zoom = zoom;
    font.xDpi = xDpi;
    font.yDpi = yDpi;
}

uint32_t CTextMeasure::setColor(uint32_t color) { return std::exchange(m_color, color); }

uint32_t CTextMeasure::setColorRGB(uint8_t red, uint8_t green, uint8_t blue) {
    return setColor(ColorOf(red, green, blue));
}

int32_t CTextMeasure::setAngle(int32_t degrees) {
    m_rotateNext = degrees != 0;
    return std::exchange(m_angle, degrees);
}

// ---- Measuring

void CTextMeasure::realize() const {
    m_sizedFont = &FontManager::get().sizedFont(m_font);
    // Read after the call, so that a change of generation during it does not make the new pointer
    // look outdated.
    m_generation = FontManager::generation;
}

// Metrics are in 64ths of a pixel, and adding 32 rounds: 680 gives 11.
int32_t CTextMeasure::getAscent() const { return (sizedFont().metrics().ascender + 32) >> 6; }

int32_t CTextMeasure::getDescent() const { return (32 - sizedFont().metrics().descender) >> 6; }

// Cuts off the fraction of the sum, so it can differ from ascent plus descent: 680 and -160 give
// 13, not 11 + 3.
int32_t CTextMeasure::getLineHeight() const {
    const FaceMetrics metrics = sizedFont().metrics();
    return (metrics.ascender - metrics.descender) >> 6;
}

int32_t CTextMeasure::getCharWidth(char32_t code) const { return sizedFont().charWidth(code); }

int32_t CTextMeasure::getPlainCharWidth(char32_t code) const { return sizedFont().plainCharWidth(code); }

int32_t CTextMeasure::getCharAdvance(char32_t code) const {
    SizedFont& font = sizedFont();
    return font.toLogical(font.advance(code));
}

// Differs from getCharWidth only for characters measured by table while the manager is uniform.
int32_t CTextMeasure::getThaiCharWidth(char32_t code) const { return sizedFont().drawnWidth(code); }

// A fraction of the font size, not a width in logical units.
double CTextMeasure::getExactWidth(char32_t code) const { return sizedFont().exactWidth(code); }

int32_t CTextMeasure::getStringWidth(std::u16string_view text) const {
    return SumOf(text, [&font = sizedFont()](char32_t code) { return font.charWidth(code); });
}

int32_t CTextMeasure::getPlainStringWidth(std::u16string_view text) const {
    return SumOf(text, [&font = sizedFont()](char32_t code) { return font.plainCharWidth(code); });
}

int32_t CTextMeasure::getStringAdvance(std::u16string_view text) const {
    // Each advance is converted before adding, so the rounding of single characters adds up.
    return SumOf(text, [&font = sizedFont()](char32_t code) { return font.toLogical(font.advance(code)); });
}

int32_t CTextMeasure::getThaiStringWidth(std::u16string_view text) const {
    return SumOf(text, [&font = sizedFont()](char32_t code) { return font.drawnWidth(code); });
}

// Pixels by which the mark's lower edge reaches below the other's top, with y downwards: a mark
// with top -20 and 6 rows ends at -14, which is 2 below a top of -16.
int32_t CTextMeasure::getRiseAbove(char32_t mark, char32_t other) const {
    SizedFont& font = sizedFont();
    const GlyphRecord* above = font.drawn(mark).glyph;
    // Computed before the next drawn(), which may invalidate the glyph.
    const int32_t end = above ? above->top + above->rows : 0;
    const GlyphRecord* below = font.drawn(other).glyph;
    return below ? std::max(0, end - below->top) : 0;
}

int32_t CTextMeasure::getOverhang(char32_t code) const {
    SizedFont& font = sizedFont();
    const GlyphRecord* glyph = font.drawn(code).glyph;
    // A negative left means ink before the origin: -3 gives 3 pixels, converted to logical units.
    return glyph ? font.toLogical(std::max(0, -glyph->left)) : 0;
}

bool CTextMeasure::hasGlyph(std::u16string_view faceName, char32_t code) {
    return FontManager::get().hasGlyph(faceName, code);
}

GlyphOutline CTextMeasure::getGlyphOutline(char32_t code) const {
    SizedFont& font = sizedFont();
    GlyphOutline outline;
    outline.advance = font.toLogical(font.advance(code));
    outline.lineHeight = getLineHeight();
    // If there is no face to read from, the advance and line height set above still stand.
    font.readOutline(code, outline);
    return outline;
}

}  // namespace kx
