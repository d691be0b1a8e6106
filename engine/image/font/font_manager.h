// The engine's fonts: finds and opens them, and says which one shows a character. Text producers use a
// CTextMeasure (text_measure.h); only the engine's start and end and the font lists need this.
//
// Fonts come from the app's list, else from the font folder. Without any, text is measured by the built-in
// width tables and drawn as boxes.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/image/font/font_widths.h"
#include "engine/image/font/sign_fonts.h"

namespace kx {

class FontFace;
class FreeType;
class GlyphCache;
class SizedFont;
struct FontAttributes;
struct GlyphKey;
struct GlyphRecord;

// The font names that are offered first, whether or not such fonts are installed.
constexpr std::u16string_view kDefaultFaceNames[] = {u"Times New Roman", u"Arial", u"Tahoma", u"Courier New",
                                                     u"Verdana"};

// Opens the fonts; the first use of a CTextMeasure does it too.
void CreateFontHandle();
// Closes the fonts and frees all glyphs.
void DestroyFontHandle();

// Where fonts are looked for, subfolders included. Takes effect when the fonts are opened next. Answers the
// folder before.
std::string SetFontFolder(std::string path);

// The default names, then the installed fonts that are not among them.
std::vector<std::u16string> EnumerateFaces();

// ---- What text_measure and glyph_draw are built on

// The styles of one font.
struct FontFamily {
    FontFamily();
    ~FontFamily();
    FontFamily(FontFamily&&) noexcept;
    FontFamily& operator=(FontFamily&&) noexcept;

    bool hasName(std::u16string_view name) const;
    // The face closest to the style, among those that have the character, or among all faces when none has
    // it.
    const FontFace& face(bool bold, bool italic, char32_t character = u' ') const;

    std::vector<std::unique_ptr<FontFace>> faces;
    // Its letters are higher than those of other fonts: they are drawn a tenth of their size lower.
    bool standsHigh = false;
    // Has symbols in place of letters, so it never substitutes for a text font.
    bool isSymbolic = false;
    SignTable signs;  // which ones, when that is known
};

// Where a character's shape is found. Without a face it is a box.
struct FoundGlyph {
    const FontFace* face = nullptr;
    uint32_t glyphIndex = 0;
    bool standsHigh = false;
};

class FontManager {
public:
    // The one manager, made at the first call.
    static FontManager& get();

    ~FontManager();

    // The font in this size and style. It stays until `generation` changes.
    SizedFont& sizedFont(const FontAttributes& attributes);
    static uint32_t generation;

    // Null for a name that no loaded font has.
    const FontFamily* findFamily(std::u16string_view name) const;
    // The font for text that names none, and for what its own font doesn't have; null without any font.
    const FontFamily* defaultFamily() const;
    // In the first of the `preferred` families that has the character, else in any.
    FoundGlyph chooseFace(char32_t character, bool bold, bool italic,
                          std::initializer_list<const FontFamily*> preferred) const;
    // Whether a font of this name, or any font when the name is empty, has the character.
    bool hasGlyph(std::u16string_view name, char32_t character) const;
    // The default font's own widths of Latin letters, at kWidthTableSize.
    int32_t defaultWidth(char32_t letter, bool bold) const;
    // Whether the letters of the default font are all about as wide.
    bool isUniform() const { return m_isUniform; }

    // The engine's one font library, for those who open fonts of their own.
    const std::shared_ptr<FreeType>& freeType() const { return m_freeType; }

    // Rendered once and kept. A box for what can't be rendered.
    const GlyphRecord& glyph(const GlyphKey& key);

private:
    friend void CreateFontHandle();
    friend void DestroyFontHandle();
    friend std::vector<std::u16string> EnumerateFaces();

    FontManager();
    void addFace(std::unique_ptr<FontFace> face);
    void openSystemFonts();
    void openFontFolder();
    void buildWidthTables();

    std::shared_ptr<GlyphCache> m_glyphs;
    std::shared_ptr<FreeType> m_freeType;
    std::vector<FontFamily> m_families;
    size_t m_faceCount = 0;
    LatinWidths m_defaultWidths[2] = {};  // regular, bold
    bool m_isUniform = false;
    std::vector<std::unique_ptr<SizedFont>> m_sizedFonts;  // the last used first
};

}  // namespace kx
