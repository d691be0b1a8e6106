// Finds and opens the fonts, and selects one for each character. Most code should use CTextMeasure
// (text_measure.h) instead.
//
// Fonts are taken from the app's list, else from the font folder. The library adds two of its own, with the
// signs of symbol fonts, and on a phone the system's fonts have the letters that all of these lack. Without
// any fonts, text is measured with the built-in width tables and drawn as boxes.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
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

// Opens the fonts; this is also done on the first use of a CTextMeasure.
void CreateFontHandle();
// False once the memory has had no room for a font or a letter. They are missing until the fonts are closed.
bool AreFontsWhole();
// Closes the fonts and frees all glyphs.
void DestroyFontHandle();

// Sets the folder for fonts, which is searched recursively. Takes effect when the fonts are opened the next
// time. Returns the previous folder.
std::string SetFontFolder(std::string path);

// The default names, then the installed fonts that are not among them.
std::vector<std::u16string> EnumerateFaces();

// ---- For text_measure and glyph_draw

// The styles of one font.
struct FontFamily {
    FontFamily();
    ~FontFamily();
    FontFamily(FontFamily&&) noexcept;
    FontFamily& operator=(FontFamily&&) noexcept;

    // A family may have that of a larger one, too: "Roboto Black" is also "Roboto".
    bool hasName(std::u16string_view name) const;
    const std::u16string& ownName() const;
    // The face closest to the style among those with the character, or among all faces if there is none.
    const FontFace& face(bool bold, bool italic, char32_t character = u' ') const;

    std::vector<std::shared_ptr<const FontFace>> faces;
    // The letters are higher than those of other fonts, so they are drawn lower by a tenth of their size.
    bool standsHigh = false;
    // The font has symbols instead of letters, so it is never used as a substitute for a text font.
    bool isSymbolic = false;
    SignTable signs;  // the symbols, if known
};

// The glyph for a character. Without a face it is drawn as a box.
struct FoundGlyph {
    const FontFace* face = nullptr;
    uint32_t glyphIndex = 0;
    bool standsHigh = false;
};

class FontManager {
public:
    // The single instance, created on the first call.
    static FontManager& get();

    ~FontManager();

    // The font in this size and style. Valid until `generation` changes.
    SizedFont& sizedFont(const FontAttributes& attributes);
    static uint32_t generation;

    // Null for a name that no loaded font has. Of several families, it is the one with that name alone, else
    // that with the most usual letters.
    const FontFamily* findFamily(std::u16string_view name) const;
    // The default font, also used for characters that a font lacks; null if there are no fonts.
    const FontFamily* defaultFamily() const;
    using Families = std::initializer_list<const FontFamily*>;
    // Searches the `preferred` families first, then all others.
    FoundGlyph chooseFace(char32_t character, bool bold, bool italic, Families preferred) const {
        return choose(character, bold, italic, preferred, true);
    }
    // The same without coloured pictures, which only emoji are.
    FoundGlyph chooseOutline(char32_t character, bool bold, bool italic, Families preferred) const {
        return choose(character, bold, italic, preferred, false);
    }
    // Whether the font with this name, or any font if the name is empty, has the character.
    bool hasGlyph(std::u16string_view name, char32_t character) const;
    // The default font's own widths of Latin letters, at kWidthTableSize.
    int32_t defaultWidth(char32_t letter, bool bold) const;
    // Whether the letters of the default font have about the same width.
    bool isUniform() const { return m_isUniform; }

    // The FreeType instance, for code that opens other fonts.
    const std::shared_ptr<FreeType>& freeType() const { return m_freeType; }

    // Returns a rendered glyph from the cache, or a box if it cannot be rendered.
    const GlyphRecord& glyph(const GlyphKey& key);

private:
    friend void CreateFontHandle();
    friend void DestroyFontHandle();
    friend std::vector<std::u16string> EnumerateFaces();

    FontManager();
    FoundGlyph choose(char32_t character, bool bold, bool italic, Families preferred,
                      bool withPictures) const;
    FoundGlyph findInSystem(char32_t character, bool withPictures) const;
    void addFace(std::shared_ptr<const FontFace> face);
    void openSystemFonts();
    void openFontFolder();
    void openOwnFonts();
    void putVariantsLast();
    void buildWidthTables();

    std::shared_ptr<GlyphCache> m_glyphs;
    std::shared_ptr<FreeType> m_freeType;
    std::vector<FontFamily> m_families;
    // Those of the system that were needed so far, and where in Unicode none has a character.
    mutable std::vector<std::shared_ptr<const FontFace>> m_systemFaces;
    mutable std::set<std::pair<char32_t, bool>> m_missingBlocks;
    size_t m_faceCount = 0;
    LatinWidths m_defaultWidths[2] = {};  // regular, bold
    bool m_isUniform = false;
    std::vector<std::unique_ptr<SizedFont>> m_sizedFonts;  // the last used first
};

}  // namespace kx
