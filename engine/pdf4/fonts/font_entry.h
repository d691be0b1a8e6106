// The fonts of a document for recording a page: they map character codes to glyphs.
#pragma once

#include <list>
#include <map>
#include <unordered_map>

#include "engine/image/font/sign_fonts.h"
#include "engine/pdf4/fonts/standard_fonts.h"
#include "engine/pdf4/items/glyph.h"

class Gfx8BitFont;
class GfxFont;
class XRef;

namespace kx::pdf {

// A simple font that is replaced by one of the engine's built-in standard fonts.
class PdfBuiltinFontEntry {
public:
    PdfBuiltinFontEntry(Gfx8BitFont& font, StandardFontName name, StandardFontSet& fonts);

    bool isSlanted() const { return m_font.isSlanted(); }
    // `curves` is the glyph's outline from an installed font, or empty. Null for a code without a glyph here.
    GlyphPtr builtinGlyph(uint32_t code, const CanvasPath& curves) const;

private:
    StandardFont m_font;
    std::array<uint8_t, kPackageGlyphCount> m_codes{};  // in the package; 0 has no glyph
};

// A font with outlines: embedded, or a system font as its substitute.
class PdfTypefaceEntry {
public:
    PdfTypefaceEntry(GfxFont& font, XRef* xref, StandardFontSet& systemFonts);

    // Null for a code without a glyph. The rest is for substitute fonts: the character, 0 if unknown, and the
    // width that the document gives it, in ems, 0 for any.
    const GlyphPtr& glyph(uint32_t code, char32_t character, double width);
    // Whether it is the substitute of a simple font that is embedded, but damaged.
    bool hasLostFile() const { return m_hasLostFile; }
    // The symbol at a code of a font that has no letters and is not embedded. 0 for any other font.
    char32_t signOf(uint32_t code) const { return m_signs.empty() ? 0 : CharacterOfSign(m_signs, code); }

private:
    bool loadEmbedded(GfxFont& font, XRef* xref);
    void loadStandIn(GfxFont& font, XRef* xref);
    uint32_t glyphIdForCode(uint32_t code) const;
    GlyphPtr standInGlyph(uint32_t code, char32_t character, double room) const;
    GlyphPtr latinGlyph(char32_t character, double room) const;
    GlyphPtr signGlyph(char32_t character, double room) const;

    StandardFontSet& m_systemFonts;
    std::vector<uint8_t> m_file;  // outlives the typeface
    std::shared_ptr<Typeface> m_typeface;
    std::vector<int> m_codeToGlyph;  // empty when the codes are the glyph indexes
    std::optional<PdfBuiltinFontEntry> m_builtin;
    SignTable m_signs;
    bool m_isStandIn = false;
    bool m_hasLostFile = false;
    bool m_isItalic = false;
    bool m_isBold = false;
    bool m_isVertical = false;
    StandardFontName m_latinFont = StandardFontName::helvetica;  // for what the substitute lacks
    std::unordered_map<uint32_t, GlyphPtr> m_glyphs;
};

// A Type 3 font, whose glyphs are content streams. They are recorded when they are first used.
class PdfType3FontEntry {
public:
    // Glyphs with colours of their own may also use the colour of the text, so this is part of the key.
    GlyphPtr find(uint32_t code, uint32_t colour) const;
    void add(uint32_t code, uint32_t colour, GlyphPtr glyph);

private:
    std::map<std::pair<uint32_t, uint32_t>, GlyphPtr> m_glyphs;
};

// What the codes of a font are. The core reports characters for glyph indexes too, but these are wrong. Those
// of a missing font are read in the order that most fonts have.
enum class CodeMeaning : uint8_t { text, glyph, usualGlyph };

struct PdfFontEntry {
    // Empty if nothing says what the code reads as.
    std::u32string textOf(uint32_t code, std::span<const uint32_t> reported) const;

    uint64_t id = 0;
    CodeMeaning meaning = CodeMeaning::text;
    std::optional<PdfTypefaceEntry> typeface;  // none in a Type 3 font
    PdfType3FontEntry type3;
};

// The most recently used fonts. The core creates new font objects for each page.
class PdfTypefaceCache {
public:
    explicit PdfTypefaceCache(StandardFontSet systemFonts = StandardFontSet())
        : m_systemFonts(std::move(systemFonts)) {}

    std::shared_ptr<PdfFontEntry> lookup(GfxFont& font, XRef* xref);

private:
    StandardFontSet m_systemFonts;
    std::list<std::shared_ptr<PdfFontEntry>> m_entries;  // the latest first
};

}  // namespace kx::pdf
