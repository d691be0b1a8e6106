#include "engine/image/font/sized_font.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

constexpr int32_t kLargestSize = 4000;  // pixels; no screen shows more than a part of such a letter

struct Range {
    char32_t first;
    char32_t last;
};

// Signs that East Asian fonts draw as wide as their letters, whatever other fonts make of them.
constexpr Range kWideSigns[] = {
    {0x2010, 0x2010}, {0x2015, 0x2015}, {0x2025, 0x2026}, {0x2030, 0x2030}, {0x203B, 0x203B},
    {0x2103, 0x2103}, {0x2116, 0x2116}, {0x2121, 0x2121}, {0x212B, 0x212B}, {0x2160, 0x2169},
    {0x2190, 0x2190}, {0x2192, 0x2192}, {0x21D2, 0x21D2}, {0x21D4, 0x21D4}, {0x2200, 0x2200},
    {0x2203, 0x2203}, {0x2207, 0x2208}, {0x220B, 0x220B}, {0x2211, 0x2211}, {0x221D, 0x221D},
    {0x221F, 0x2220}, {0x2227, 0x222A}, {0x222C, 0x222C}, {0x222E, 0x222E}, {0x2234, 0x2235},
    {0x223D, 0x223D}, {0x2252, 0x2252}, {0x2261, 0x2261}, {0x2266, 0x2267}, {0x226A, 0x226B},
    {0x2282, 0x2283}, {0x2286, 0x2287}, {0x22A5, 0x22A5}, {0x22BF, 0x22BF}, {0x2312, 0x2312},
    {0x2460, 0x2473}, {0x2500, 0x254B}, {0x25A0, 0x25A1}, {0x25B2, 0x25B3}, {0x25BC, 0x25BD},
    {0x25C6, 0x25C7}, {0x25CB, 0x25CB}, {0x25CE, 0x25CF}, {0x25EF, 0x25EF}, {0x2605, 0x2606},
    {0x266D, 0x266D}, {0x3000, 0x3003}, {0x3008, 0x3015}, {0x301D, 0x301D}, {0x301F, 0x301F},
    {0x308E, 0x308E}, {0x3231, 0x3232}, {0x3239, 0x3239}, {0x32A4, 0x32A8}, {0x3303, 0x3303},
    {0x330D, 0x330D}, {0x3314, 0x3314}, {0x3318, 0x3318}, {0x3322, 0x3323}, {0x3326, 0x3327},
    {0x332B, 0x332B}, {0x3336, 0x3336}, {0x333B, 0x333B}, {0x3349, 0x334A}, {0x334D, 0x334D},
    {0x3351, 0x3351}, {0x3357, 0x3357}, {0x337B, 0x337E}, {0x338E, 0x338F}, {0x339C, 0x339E},
    {0x33A1, 0x33A1}, {0x33C4, 0x33C4}, {0x33CD, 0x33CD}, {0x4EDD, 0x4EDD}, {0xFF01, 0xFF0F},
    {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFF5E}, {0xFFE0, 0xFFE6},
};

// These would become blots if they were stretched to the widths of some fonts. They are stretched no more
// than an "a".
constexpr std::u16string_view kNarrowLetters = u"'!()*,./1:;I[\\]`fijlrt{|}";

bool IsWideSign(char32_t code) {
    return std::any_of(std::begin(kWideSigns), std::end(kWideSigns),
                       [code](const Range& range) { return range.first <= code && code <= range.last; });
}

// Hangul and ideographs fill their cell in every font.
bool FillsCell(char32_t code) {
    return (code >= 0x1100 && code <= 0x11F9) || (code >= 0x3131 && code <= 0x318E) || IsIdeograph(code) ||
           (code >= 0xAC00 && code <= 0xD7A3);
}

// Line ends and tabs are the layout's, and so is the no-break space; U+E5E5 marks objects in the text. The
// second half of a surrogate pair has its place in the first.
bool HasNoWidth(char32_t code) {
    if (code < 0x200B) return code == u'\t' || code == u'\n' || code == u'\r' || code == 0xA0;
    return IsSurrogate(code) || code == 0xE5E5 || IsInvisible(code);
}

// The usual one that stands in for a font of which nothing else is known.
FontId FontOfLook(FontLook look) {
    switch (look) {
        case FontLook::serif:
            return FontId::timesNewRoman;
        case FontLook::fixedPitch:
            return FontId::courierNew;
        case FontLook::halfWidth:
            return FontId::gulimChe;
        case FontLook::unknown:
            break;
    }
    return FontId::unknown;
}

int32_t ToPixels(const FontAttributes& font, int32_t size, int32_t dpi) {
    return font.mappingMode == MappingMode::pixels ? size : TwipsToPixels(size, dpi, font.zoom);
}

}  // namespace

int32_t WidthMap::set(char32_t code, int32_t width) {
    if (code > 0xFFFF) return width;
    std::unique_ptr<Page>& page = m_pages[code >> 8];
    if (!page) {
        page = std::make_unique<Page>();
        page->fill(kUnknown);
    }
    return (*page)[code & 0xFF] = width;
}

SizedFont::SizedFont(FontManager& manager, FontAttributes attributes)
    : m_manager(manager),
      m_font(std::move(attributes)),
      m_pixelSize(std::clamp(ToPixels(m_font, m_font.size, m_font.yDpi), 1, kLargestSize)),
      m_id(FindFontId(m_font.faceName)),
      m_family(manager.findFamily(m_font.faceName)) {
    if (m_family) return;
    if (m_id == FontId::unknown && !(m_font.look == FontLook::serif && IsSansSerif(m_font.faceName)))
        m_id = FontOfLook(m_font.look);
    m_twin = manager.findFamily(TwinFamily(m_id));
    m_signs = SignsOfFont(m_id);
    // Without a table of the font's widths, those of its twin are the best there are.
    if (m_twin && !KnownCharWidth(m_id, m_font.bold, u'a')) m_family = m_twin;
    if (m_twin || manager.isUniform()) return;
    for (const std::u16string_view name : FamiliesLike(m_id))
        if (!m_lookAlike) m_lookAlike = manager.findFamily(name);
}

FaceMetrics SizedFont::metrics() const {
    const FontFamily* family = m_family ? m_family : m_twin ? m_twin : m_manager.defaultFamily();
    if (!family) return {m_pixelSize * 64, -m_pixelSize * 16};
    return family->face(m_font.bold, m_font.italic).metrics(m_pixelSize);
}

int32_t SizedFont::toLogical(int32_t pixels) const {
    return m_font.mappingMode == MappingMode::pixels ? pixels
                                                     : PixelsToTwips(pixels, m_font.xDpi, m_font.zoom);
}

// ---- Widths

bool SizedFont::isTableChar(char32_t code) const {
    if (code == u' ') return true;
    return !m_family && m_signs.empty() && (HasLatinWidth(code) || IsIdeograph(code) || IsHangul(code));
}

// Latin fonts have some of these signs, too, in widths of their own.
bool SizedFont::isWideSign(char32_t code) const {
    constexpr char32_t kIdeograph = 0x4E00;
    if (!IsWideSign(code)) return false;
    const FontFamily* family = m_family ? m_family : m_twin;
    return !family || !family->faces[0]->hasGlyph(code) || family->faces[0]->hasGlyph(kIdeograph);
}

double SizedFont::tableWidth(char32_t code, bool ofDefaultFont) const {
    if (!ofDefaultFont || m_twin)
        if (std::optional<int32_t> known = KnownCharWidth(m_id, m_font.bold, code)) return *known;
    return HasLatinWidth(code) ? m_manager.defaultWidth(code, m_font.bold) : kWidthTableSize;
}

int32_t SizedFont::scaledTableWidth(char32_t code, bool ofDefaultFont) const {
    return ToInt(m_font.size * (tableWidth(code, ofDefaultFont) * m_font.scale / 100) / kWidthTableSize);
}

int32_t SizedFont::measureCharWidth(char32_t code) {
    return FillsCell(code) ? ToInt(m_font.size * (m_font.scale / 100.0)) : measurePlainCharWidth(code);
}

int32_t SizedFont::measurePlainCharWidth(char32_t code) {
    return isTableChar(code) ? scaledTableWidth(code, false) : toLogical(advance(code));
}

double SizedFont::exactWidth(char32_t code) {
    constexpr double kExactUnit = 1 << 20;
    int32_t width = m_exactWidths.at(code);
    if (width == WidthMap::kUnknown)
        width = m_exactWidths.set(code, ToInt(measureExactWidth(code) * kExactUnit + 0.5));
    return width / kExactUnit;
}

double SizedFont::measureExactWidth(char32_t code) {
    const FontFamily* family = m_family ? m_family : m_twin;
    if (family && m_signs.empty() && !FillsCell(code) && !isWideSign(code) && !HasNoWidth(code)) {
        const FontFace& face = family->face(m_font.bold, m_font.italic, code);
        if (const uint32_t glyph = face.glyphIndex(code)) return face.readAdvance(glyph) * m_font.scale / 100;
    }
    return static_cast<double>(charWidth(code)) / m_font.size;
}

int32_t SizedFont::drawnWidth(char32_t code) {
    return m_manager.isUniform() && isTableChar(code) ? scaledTableWidth(code, true) : charWidth(code);
}

int32_t SizedFont::advance(char32_t code) {
    if (HasNoWidth(code)) return 0;
    if (isTableChar(code))
        return ToPixels(m_font, scaledTableWidth(code, m_manager.isUniform()), m_font.xDpi);
    if (isWideSign(code) && m_signs.empty() && m_id != FontId::msPGothic)
        return ToInt(m_pixelSize * (m_font.scale / 100.0));
    return drawn(code).glyph->advance;
}

// ---- Shapes

double SizedFont::widthOfStandIn(char32_t letter) const {
    const FontFace* face = m_lookAlike ? &m_lookAlike->face(m_font.bold, m_font.italic, letter) : nullptr;
    const uint32_t glyph = face ? face->glyphIndex(letter) : 0;
    return glyph == 0 ? tableWidth(letter, true) : face->readAdvance(glyph) * kWidthTableSize;
}

// Letters of a substitute font are stretched to the width of the original ones.
double SizedFont::stretchOf(char32_t code) const {
    const double scale = m_font.scale / 100.0;
    if (code == u' ' || !isTableChar(code) || m_manager.isUniform()) return scale;
    auto ratioOf = [this](char32_t letter) {
        const double own = widthOfStandIn(letter);
        return own > 0 ? tableWidth(letter, false) / own : 1;
    };
    double ratio = ratioOf(code);
    if (kNarrowLetters.find(code) != kNarrowLetters.npos)
        ratio = std::min(ratio, ratioOf(u'a'));
    else if (m_font.bold && m_font.zoom <= 99 && ratio > 1)
        ratio *= 0.9;
    return ratio * scale;
}

const SizedFont::Shown& SizedFont::shown(char32_t code) {
    auto [place, isNew] = m_shown.try_emplace(code);
    Shown& shown = place->second;
    if (!isNew) return shown;

    const auto find = [this](char32_t character) {
        return m_manager.chooseFace(character, m_font.bold, m_font.italic, {m_family, m_twin, m_lookAlike});
    };
    // The check mark of a list is no emoji.
    FoundGlyph found;
    if (!m_signs.empty())
        found = m_manager.chooseOutline(CharacterOfSign(m_signs, code), m_font.bold, m_font.italic,
                                        {m_family, m_twin, m_lookAlike});
    if (found.glyphIndex == 0) found = find(m_signs.empty() ? code : CharacterOfSign(m_signs, code));
    // A sign of an unknown symbol font, such as a digit of a bar code. Web pages have icons behind these.
    if (found.glyphIndex == 0 && IsInSymbolArea(code) && WithoutSymbolArea(code) <= u'~')
        found = find(WithoutSymbolArea(code));
    shown.standsHigh = found.standsHigh;
    shown.key = {found.face,
                 found.glyphIndex,
                 {.pixelSize = m_pixelSize,
                  .stretch = ToInt(stretchOf(code) * 0x10000),
                  .embolden = m_font.bold,
                  .slant = m_font.italic,
                  .hollow = m_font.outline}};
    // Letters that are stretched less leave some of the original ones' width.
    if (code != u' ' && HasLatinWidth(code) && isTableChar(code))
        shown.spareWidth = std::max(advance(code) - m_manager.glyph(shown.key).advance, 0);
    return shown;
}

SizedFont::Drawn SizedFont::drawn(char32_t code, int32_t angle) {
    if (code == u' ' || HasNoWidth(code)) return {};
    const Shown& shown = this->shown(code);
    GlyphKey key = shown.key;
    key.shape.angle = angle;
    const VxPoint shift(shown.spareWidth / 2, shown.standsHigh ? m_pixelSize / 10 : 0);
    return {&m_manager.glyph(key), shift};
}

std::optional<VxPoint> SizedFont::markOffset(char32_t letter, char32_t mark) {
    const GlyphKey& holder = shown(letter).key;
    const GlyphKey& held = shown(mark).key;
    if (!held.face || held.face != holder.face) return std::nullopt;
    // Tanwin ends a word, so it is on the alef of a lam-alef; other vowel signs there are mostly the lam's.
    const bool isTanwin = mark >= 0x064B && mark <= 0x064D;
    return held.face->markOffset(holder.glyphIndex, holder.shape, held.glyphIndex, held.shape, isTanwin);
}

bool SizedFont::readOutline(char32_t code, GlyphOutline& outline) {
    const GlyphKey& key = shown(code).key;
    return key.face && key.face->readOutline(key.glyphIndex, key.shape, outline);
}

}  // namespace kx
