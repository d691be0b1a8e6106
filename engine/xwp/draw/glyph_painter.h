// Draws text in the font, size and effects of a character attribute.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "engine/common/geometry.h"
#include "engine/image/font/text_measure.h"

namespace kx {

class CWpDocument;
class RasterPainter;
struct CCharAttr;

// The attributes that determine the shapes of glyphs.
struct GlyphFont {
    int32_t fontId = 0;
    int32_t pixelSize = 0;
    uint16_t effects = 0;  // CharEffect
    uint16_t widthScale = 0;

    friend bool operator==(const GlyphFont&, const GlyphFont&) = default;
};

class GlyphPainter {
public:
    GlyphPainter(const CWpDocument& document, RasterPainter& painter)
        : m_document(document), m_painter(painter) {}

    // Does nothing if the font is already selected.
    const CTextMeasure& select(const GlyphFont& font);
    // Draws from a point of the baseline, rotated clockwise by degrees. For `advances` see drawString.
    void draw(std::u16string_view text, VxPoint origin, uint32_t color, int32_t angle = 0,
              std::span<const uint16_t> advances = {});

private:
    const CWpDocument& m_document;
    RasterPainter& m_painter;
    std::optional<GlyphFont> m_font;
    CTextMeasure m_measure;
};

}  // namespace kx
