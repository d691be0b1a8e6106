// Measures and draws text in a font.
//
// Objects are cheap to create and copy. Setters only store a value; some return the previous one. Font sizes
// and widths are in the unit of the mapping mode; ascent, descent and line height are in pixels. Colours are
// 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

class DeviceContext;
class SizedFont;

enum class MappingMode : uint8_t { pixels, twips };

constexpr uint32_t kNoShadow = 0xFFFFFFFF;

// What a document tells of a font, for those whose names say nothing.
enum class FontLook : uint8_t {
    unknown,
    serif,
    fixedPitch,
    halfWidth,  // of fixed pitch, and made for East Asia
};

// The attributes that determine the size of characters.
struct FontAttributes {
    std::u16string faceName;
    FontLook look = FontLook::unknown;
    int32_t size = 10;
    bool bold = false;
    bool italic = false;
    bool outline = false;
    MappingMode mappingMode = MappingMode::pixels;
    int32_t zoom = 100;  // percent
    int32_t xDpi = 96;
    int32_t yDpi = 96;
    int32_t scale = 100;  // horizontal, percent

    friend bool operator==(const FontAttributes&, const FontAttributes&) = default;
};

// The outline of a glyph, in 1/64 pixels from the start of its baseline, with y growing downwards. Figures
// begin with kFigureStart; three curve points are one quadratic curve, its start included; the last point of
// a figure also has kFigureEnd.
struct GlyphOutline {
    static constexpr uint8_t kFigureEnd = 1;
    static constexpr uint8_t kLinePoint = 2;
    static constexpr uint8_t kCurvePoint = 4;
    static constexpr uint8_t kFigureStart = 6;

    std::vector<VxPoint> points;
    std::vector<uint8_t> kinds;  // one for each point
    int32_t advance = 0;
    int32_t lineHeight = 0;  // pixels
};

class CTextMeasure {
public:
    // ---- The font
    void setFont(int32_t size, bool bold = false, bool underline = false, bool strikeout = false,
                 bool italic = false, uint32_t shadowColor = kNoShadow, int32_t angle = 0,
                 bool outline = false);
    void setFontAttributes(int32_t size, bool bold, bool italic, uint8_t red, uint8_t green, uint8_t blue);
    // A font that is not installed is emulated, with widths from tables and the letters of a similar font.
    void setFaceName(std::u16string_view name, FontLook look = FontLook::unknown);
    int32_t setSize(int32_t size);
    void setScale(int32_t percent);  // 0 means 100
    void setDeviceMetrics(MappingMode mode, int32_t zoom, int32_t xDpi, int32_t yDpi);
    void setBold(bool on) { change().bold = on; }
    void setItalic(bool on) { change().italic = on; }
    void setOptionA(bool outline) { change().outline = outline; }
    const FontAttributes& font() const { return m_font; }
    int32_t getFontSize() const { return m_font.size; }
    // Releases the shared font data; it is looked up again on the next use.
    void invalidate() { m_sizedFont = nullptr; }

    // ---- Drawing attributes
    void setOptionB(bool emboss) { m_emboss = emboss; }
    void setOptionC(bool engrave) { m_engrave = engrave; }
    uint32_t setColor(uint32_t color);
    uint32_t setColorRGB(uint8_t red, uint8_t green, uint8_t blue);
    void setShadowColor(uint32_t color) { m_shadowColor = color; }
    uint32_t getColor() const { return m_color; }
    // Sets the rotation in degrees, clockwise on the page, only for the next call of drawString. Widths are
    // always those of unrotated text.
    int32_t setAngle(int32_t degrees);
    int32_t getAngle() const { return m_angle; }
    // The centre of the rotation; (0, 0) means the start of the text.
    void setRotationCentre(int32_t x, int32_t y) { m_rotationCentre = {x, y}; }
    // Only stored: the caller must draw these lines.
    void setUnderline(bool on) { m_underline = on; }
    void setStrikeout(bool on) { m_strikeout = on; }
    bool isUnderline() const { return m_underline; }

    // ---- Measuring. The second half of a surrogate pair, joiners and variation selectors have no width; for
    // the first half use CharacterAt (utf8.h).
    int32_t getAscent() const;
    int32_t getDescent() const;
    int32_t getLineHeight() const;

    // The width for layout. Hangul and ideographs are as wide as the font is high, scaled.
    int32_t getCharWidth(char32_t code) const;
    // The same, but Hangul and ideographs are looked up in the font like any other character.
    int32_t getPlainCharWidth(char32_t code) const;
    // The width of the character as it is drawn.
    int32_t getCharAdvance(char32_t code) const;
    int32_t getThaiCharWidth(char32_t code) const;

    // The unrounded width relative to the font height, for adding up the widths of lines.
    double getExactWidth(char32_t code) const;

    // Sums over a text; RefString::view() gives one.
    int32_t getStringWidth(std::u16string_view text) const;
    int32_t getPlainStringWidth(std::u16string_view text) const;
    int32_t getStringAdvance(std::u16string_view text) const;
    int32_t getThaiStringWidth(std::u16string_view text) const;

    // How many pixels a combining mark must be raised to be above another character.
    int32_t getRiseAbove(char32_t mark, char32_t other) const;
    // How far the character overlaps the previous one.
    int32_t getOverhang(char32_t code) const;

    // Whether a loaded font of this name, or any font when the name is empty, can show the character.
    static bool hasGlyph(std::u16string_view faceName, char32_t code);
    // Empty when the character has no shape.
    GlyphOutline getGlyphOutline(char32_t code) const;

    // ---- Drawing
    // Draws with the top left corner of the first character cell at (x, y), and returns the width of the
    // text. `advances` are in pixels, one for each unit (a surrogate pair has the sum of both); if they are 0
    // or missing, the width of the character is used.
    int32_t drawString(DeviceContext& device, int32_t x, int32_t y, std::u16string_view text,
                       std::span<const uint16_t> advances = {}) const;

private:
    FontAttributes& change() { return m_sizedFont = nullptr, m_font; }
    inline SizedFont& sizedFont() const;  // in sized_font.h
    void realize() const;

    FontAttributes m_font;
    mutable SizedFont* m_sizedFont = nullptr;  // the font manager's; valid for its generation only
    mutable uint32_t m_generation = 0;
    uint32_t m_color = 0;
    uint32_t m_shadowColor = kNoShadow;
    int32_t m_angle = 0;
    mutable bool m_rotateNext = false;
    bool m_emboss = false;
    bool m_engrave = false;
    bool m_underline = false;
    bool m_strikeout = false;
    VxPoint m_rotationCentre;
};

}  // namespace kx
