// A font in one size and style, with its metrics and glyphs. Created by the font manager, which caches the
// most recently used ones. Widths are cached.
//
// A font that is not installed is emulated: the letters of another font are stretched to the widths in
// font_widths.h.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>

#include "engine/common/geometry.h"
#include "engine/image/font/font_manager.h"
#include "engine/image/font/glyph_cache.h"
#include "engine/image/font/sign_fonts.h"
#include "engine/image/font/text_measure.h"

namespace kx {

// A cache of widths. Characters beyond U+FFFF are rare and not cached.
class WidthMap {
public:
    static constexpr int32_t kUnknown = INT32_MIN;

    int32_t at(char32_t code) const {
        const Page* page = code <= 0xFFFF ? m_pages[code >> 8].get() : nullptr;
        return page ? (*page)[code & 0xFF] : kUnknown;
    }
    int32_t set(char32_t code, int32_t width);

private:
    using Page = std::array<int32_t, 256>;
    std::array<std::unique_ptr<Page>, 256> m_pages;
};

class SizedFont {
public:
    SizedFont(FontManager& manager, FontAttributes attributes);

    const FontAttributes& attributes() const { return m_font; }
    int32_t pixelSize() const { return m_pixelSize; }
    FaceMetrics metrics() const;

    // Both return widths in the unit of the attributes. charWidth returns the font height for Hangul and
    // ideographs.
    int32_t charWidth(char32_t code) {
        const int32_t known = m_widths.at(code);
        return known != WidthMap::kUnknown ? known : m_widths.set(code, measureCharWidth(code));
    }
    int32_t plainCharWidth(char32_t code) {
        const int32_t known = m_plainWidths.at(code);
        return known != WidthMap::kUnknown ? known : m_plainWidths.set(code, measurePlainCharWidth(code));
    }
    double exactWidth(char32_t code);
    // The width of the character when it is drawn: in the unit of the attributes, and in pixels.
    int32_t drawnWidth(char32_t code);
    int32_t advance(char32_t code);
    int32_t toLogical(int32_t pixels) const;

    struct Drawn {
        const GlyphRecord* glyph = nullptr;  // valid until the next call; null if nothing is drawn
        VxPoint shift;  // pixels to move it to the right, into the middle of its width, and down
    };
    Drawn drawn(char32_t code, int32_t angle = 0);
    // The distance in pixels from the origin of a letter to that of a mark on it; no value if the font leaves
    // it open.
    std::optional<VxPoint> markOffset(char32_t letter, char32_t mark);
    bool readOutline(char32_t code, GlyphOutline& outline);

private:
    struct Shown {
        GlyphKey key;
        bool standsHigh = false;
        int32_t spareWidth = 0;  // pixels, of which half stands before it
    };

    bool isTableChar(char32_t code) const;
    bool isWideSign(char32_t code) const;
    double tableWidth(char32_t code, bool ofDefaultFont) const;
    int32_t scaledTableWidth(char32_t code, bool ofDefaultFont) const;
    int32_t measureCharWidth(char32_t code);
    int32_t measurePlainCharWidth(char32_t code);
    double measureExactWidth(char32_t code);
    double widthOfStandIn(char32_t letter) const;
    double stretchOf(char32_t code) const;
    const Shown& shown(char32_t code);

    FontManager& m_manager;
    FontAttributes m_font;
    int32_t m_pixelSize;
    FontId m_id;
    const FontFamily* m_family;  // null if the font is emulated
    const FontFamily* m_twin = nullptr;
    const FontFamily* m_lookAlike =
        nullptr;        // the font whose letters are stretched; null for the default font
    SignTable m_signs;  // empty for a text font
    WidthMap m_widths;
    WidthMap m_plainWidths;
    WidthMap m_exactWidths;  // fixed-point
    std::unordered_map<char32_t, Shown> m_shown;
};

inline SizedFont& CTextMeasure::sizedFont() const {
    if (!m_sizedFont || m_generation != FontManager::generation) realize();
    return *m_sizedFont;
}

}  // namespace kx
