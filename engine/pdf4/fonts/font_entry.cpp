#include "engine/pdf4/fonts/font_entry.h"

#include <GfxFont.h>
#include <GlobalParams.h>
#include <PDFDocEncoding.h>
#include <XRef.h>
#include <fofi/FoFiTrueType.h>

#include <algorithm>

#include "engine/common/text/code_page.h"
#include "engine/pdf4/fonts/truetype_repair.h"
#include "engine/pdf4/fonts/vertical_signs.h"
#include "platform/canvas/typeface.h"

namespace kx::pdf {

namespace {

constexpr int kSimpleCodes = 256;

// Takes ownership of an array that the core has allocated.
std::vector<int> Adopted(int* values, int count) {
    // The owner frees the array even if the copy throws. A null array becomes an empty vector,
    // which glyphIdForCode takes for "no map".
    const std::unique_ptr<int, void (*)(void*)> owner(values, gfree);
    return values ? std::vector<int>(values, values + count) : std::vector<int>();
}

// The result has 256 places whatever the font names; a code without a name, or with one that the
// typeface lacks, stays at glyph 0.
std::vector<int> GlyphsByName(Gfx8BitFont& font, const Typeface& typeface) {
    std::vector<int> glyphs(kSimpleCodes);
    for (int code = 0; code < kSimpleCodes; ++code) {
        const char* name = font.getCharName(code);
        if (!name) continue;
        glyphs[code] = static_cast<int>(typeface.glyphNamed(name));
        // The alternate name is tried only after the first one has led to glyph 0, so a direct
        // match wins.
        const char* other = glyphs[code] == 0 ? GfxFont::getAlternateName(name) : nullptr;
        if (other) glyphs[code] = static_cast<int>(typeface.glyphNamed(other));
    }
    return glyphs;
}

std::vector<int> GlyphsOfSimpleFont(Gfx8BitFont& font, const Typeface& typeface, FoFiTrueType* tables) {
    // The core's map relies on the tables of a TrueType file. Type 1 fonts, and TrueType files
    // whose tables cannot be read, are matched by glyph name instead.
    const bool isTrueType = font.getType() == fontTrueType || font.getType() == fontTrueTypeOT;
    return isTrueType && tables ? Adopted(font.getCodeToGIDMap(tables), kSimpleCodes)
                                : GlyphsByName(font, typeface);
}

// FreeType itself takes the CIDs of a bare CFF font for glyph indexes, but not those of one wrapped in
// OpenType.
std::vector<int> GlyphsOfCidFont(GfxCIDFont& font, FoFiTrueType* tables) {
    // This map still belongs to the font, so it is copied; Adopted would free it under the font's
    // feet. The one from getCIDToGIDMap below is ours to free.
    if (const int* map = font.getCIDToGID()) return {map, map + font.getCIDToGIDLen()};
    if (!tables || !tables->isOpenTypeCFF()) return {};
    int count = 0;
    int* const map = tables->getCIDToGIDMap(&count);
    return Adopted(map, count);
}

// The core also finds the forms that glyphs have in vertical writing.
std::vector<int> VerticalGlyphs(GfxCIDFont& font, const GfxFontLoc& file) {
    const auto tables = FoFiTrueType::load(file.path.c_str(), file.fontNum);
    int count = 0;
    int* const map = tables ? font.getCodeToGIDMap(tables.get(), &count) : nullptr;
    return Adopted(map, count);
}

// The search for a font like a decorative one may end at ornaments.
bool HasSignsForLetters(const Typeface& typeface) {
    // In a font of letters the character A and the glyph name "A" lead to the same glyph. One
    // without even a "space" has no usable names, so it is not judged.
    const bool hasNames = typeface.glyphNamed("space") != 0;
    return hasNames && typeface.glyphOf(U'A') != typeface.glyphNamed("A");
}

GlyphPtr GlyphOf(CanvasPath outline) {
    return outline.isEmpty() ? nullptr : std::make_shared<PdfGlyph>(std::move(outline));
}

// To the room that the document gives it, if it gives any.
GlyphPtr Narrowed(CanvasPath outline, double room) {
    // Measured from the origin to the right edge, not across the box. With an edge at 0.8 and room
    // for 0.6, x is scaled by 0.75; the height stays, and nothing is ever widened.
    const double width = outline.bounds().right;
    if (room > 0 && width > room) outline.transform({room / width, 0, 0, 0, 1, 0});
    return GlyphOf(std::move(outline));
}

// In the encoding of the built-in fonts; 0 for a character that they lack.
uint8_t BuiltinCodeOf(Unicode character) {
    // The place in the table is the code: the euro sign, U+20AC, is found at 160.
    const Unicode* const found = std::ranges::find(pdfDocEncoding, character);
    return character == 0 || found == std::end(pdfDocEncoding) ? 0
                                                               : static_cast<uint8_t>(found - pdfDocEncoding);
}

// The built-in Symbol font has its own codes. Some of its signs have other characters in Adobe's glyph list
// than in kSymbolSigns, or none but those for private use.
uint8_t SymbolCodeOf(Unicode character) {
    struct Row {
        Unicode first;
        uint8_t code;
        uint8_t count = 1;
    };
    constexpr Row kOthers[] = {{0x2206, 68},     {0x2126, 87},      {0x00B5, 109}, {0xF8E5, 96},
                               {0xF8E6, 189, 2}, {0xF6DA, 210},     {0xF6D9, 211}, {0xF6DB, 212},
                               {0xF8E8, 226, 3}, {0xF8EB, 230, 10}, {0xF8F5, 244}, {0xF8F6, 246, 9}};
    // The subtraction is unsigned, so a character before the row wraps to a huge number and fails
    // the test as well. U+F8E9 is 1 past U+F8E8, which is less than 3, and gives 226 + 1 = 227.
    for (const Row& row : kOthers)
        if (character - row.first < row.count) return static_cast<uint8_t>(row.code + character - row.first);
    return static_cast<uint8_t>(SignOfCharacter(kSymbolSigns, character));
}

uint8_t DingbatCodeOf(Unicode character) {
    return static_cast<uint8_t>(SignOfCharacter(kZapfDingbatsSigns, character));
}

// By the start of the PostScript name, such as Wingdings-Regular.
SignTable SignsOfName(std::string_view name) {
    if (name.starts_with("MonotypeSorts")) return kZapfDingbatsSigns;
    // The plain "Wingdings" must come after the two numbered names, since it is a prefix of both
    // and would catch them first.
    for (const auto& [start, font] : {std::pair("Wingdings2", FontId::wingdings2),
                                      {"Wingdings3", FontId::wingdings3},
                                      {"Wingdings", FontId::wingdings},
                                      {"Webdings", FontId::webdings}})
        if (name.starts_with(start)) return SignsOfFont(font);
    return {};
}

// Most fonts have the glyphs of Latin letters in the same order, but not these.
bool HasOtherGlyphOrder(std::string_view name) {
    constexpr std::string_view kFamilies[] = {"ArialUnicode", "Calibri",    "Cambria", "Candara",
                                              "Consolas",     "Constantia", "Corbel",  "Segoe"};
    // Names are written with and without spaces: "Arial Unicode MS" has to match "ArialUnicode".
    std::string plain(name);
    std::erase(plain, ' ');
    return std::ranges::any_of(kFamilies, [&](std::string_view family) { return plain.starts_with(family); });
}

// They begin with the characters of the Macintosh (OpenType, "post" table).
char32_t CharacterOfUsualGlyph(uint32_t glyph) {
    constexpr uint32_t kSpace = 3, kTilde = 97, kLast = 225;
    constexpr int kCodePageMacintosh = 10000;
    if (glyph < kSpace || glyph > kLast) return 0;
    // Glyph 36 is 36 - 3 + 32 = 65, the letter A, and glyph 97 is the tilde.
    if (glyph <= kTilde) return glyph - kSpace + U' ';
    // The order goes on with the upper half of the Macintosh code page and leaves out the delete
    // character at 0x7F: glyph 98 is code 0x80, and the last, 225, is 0xFF.
    const char code = static_cast<char>(glyph - kTilde + 0x7F);
    const std::u16string character = MultiByteToWide(kCodePageMacintosh, {&code, 1});
    return character.empty() ? 0 : character[0];
}

// TeX puts its bitmap fonts into Type 3 fonts that do not say what their glyphs are. The core takes the codes
// for characters, which is right except for the ligatures: both encodings of TeX have them at control codes.
char32_t LigatureOfTex(uint32_t code) {
    constexpr uint32_t kFirstInOldEncoding = 11, kFirstInCorkEncoding = 27, kCount = 5;
    constexpr char32_t kLigatures[kCount] = {0xFB00, 0xFB01, 0xFB02, 0xFB03, 0xFB04};  // ff fi fl ffi ffl
    // Codes 11 to 15 and 27 to 31 both become 0 to 4, so 12 and 28 are each "fi". A code below 11
    // wraps to a huge index, and those from 16 to 26 give 5 or more; both fail the range test.
    const uint32_t index = code - (code < kFirstInCorkEncoding ? kFirstInOldEncoding : kFirstInCorkEncoding);
    return index < kCount ? kLigatures[index] : 0;
}

// In a font with an identity encoding the codes are glyph indexes, unless something says otherwise.
CodeMeaning MeaningOfCodes(GfxFont& font, XRef* xref) {
    // Simple fonts and fonts with a usable ToUnicode map get correct characters from the core. The
    // cast below depends on this test.
    if (!font.isCIDFont() || font.hasToUnicodeCMap()) return CodeMeaning::text;
    const auto& cidFont = static_cast<GfxCIDFont&>(font);
    const std::string& encoding = font.getEncodingName();
    const bool isIdentity = (encoding.ends_with("Identity-H") || encoding.ends_with("Identity-V")) &&
                            cidFont.getCollection() && cidFont.getCollection()->toStr() == "Adobe-Identity";
    // With an explicit map from CIDs to glyphs the code is not itself a glyph index.
    if (!isIdentity || cidFont.getCIDToGID()) return CodeMeaning::text;
    // ToUnicode may also be the name of a predefined map instead of a stream. That too says that
    // the codes stand for text, and it shows only in the dictionary itself.
    const Object dictionary = xref->fetch(*font.getID());
    if (dictionary.isDict() && dictionary.dictLookup("ToUnicode").isName()) return CodeMeaning::text;
    Ref stream;
    // An embedded font may number its glyphs in any way, and the listed families have an order of
    // their own, so a glyph index tells nothing about the character.
    if (font.getEmbeddedFontID(&stream) || HasOtherGlyphOrder(font.getName().value_or("")))
        return CodeMeaning::glyph;
    return font.getType() == fontCIDType2 ? CodeMeaning::usualGlyph : CodeMeaning::text;
}

}  // namespace

PdfBuiltinFontEntry::PdfBuiltinFontEntry(Gfx8BitFont& font, StandardFontName name, StandardFontSet& fonts)
    : m_font(fonts.getFont(name)) {
    // Each kind of package has its own codes, so the font decides how a character is turned into
    // one. In a text font the name "A" becomes U+0041 and then code 65.
    auto* const codeOf = name == StandardFontName::symbol         ? SymbolCodeOf
                         : name == StandardFontName::zapfDingbats ? DingbatCodeOf
                                                                  : BuiltinCodeOf;
    for (int code = 0; code < kSimpleCodes; ++code) {
        const char* const glyphName = font.getCharName(code);
        if (glyphName) m_codes[code] = codeOf(globalParams->mapNameToUnicodeAll(glyphName));
    }
}

GlyphPtr PdfBuiltinFontEntry::builtinGlyph(uint32_t code, const CanvasPath& curves) const {
    const uint8_t own = code < m_codes.size() ? m_codes[code] : 0;
    if (own == 0) return nullptr;
    // Curves from an installed font are preferred for the outline; the coarser outline of the
    // package fills in when there are none.
    CanvasPath outline = curves.isEmpty() ? m_font.outline(own) : curves;
    if (outline.isEmpty()) return nullptr;
    // The callback holds its own copy of the font, so the glyph does not depend on this entry
    // staying alive.
    return std::make_shared<PdfGlyph>(std::move(outline), [font = m_font, own](double size, double shift) {
        return font.renderGlyph(own, size, shift);
    });
}

PdfTypefaceEntry::PdfTypefaceEntry(GfxFont& font, XRef* xref, StandardFontSet& systemFonts)
    : m_systemFonts(systemFonts) {
    if (!loadEmbedded(font, xref)) loadStandIn(font, xref);
}

bool PdfTypefaceEntry::loadEmbedded(GfxFont& font, XRef* xref) {
    Ref stream;
    if (!font.getEmbeddedFontID(&stream)) return false;
    m_file = font.readEmbFontFile(xref).value_or(std::vector<uint8_t>());
    if (m_file.empty()) return false;
    const auto tables = FoFiTrueType::make(m_file.data(), static_cast<int>(m_file.size()));
    // The typeface borrows the bytes, so m_file must not be changed or freed while it is in use.
    m_typeface = Typeface::fromMemory(SharedBytes::borrowed(m_file));
    // The file is rebuilt only if it cannot be opened as it is, because the rebuilt one lacks
    // tables such as "cmap".
    std::vector<uint8_t> repaired = m_typeface ? std::vector<uint8_t>() : EmbeddedFontFile(m_file);
    if (!repaired.empty()) m_typeface = Typeface::fromMemory(SharedBytes::borrowed(repaired));
    if (!m_typeface) return false;
    // The map is still made from the tables of the original file, since the rebuilt one has no
    // "cmap". This has to happen before the swap.
    m_codeToGlyph = font.isCIDFont()
                        ? GlyphsOfCidFont(static_cast<GfxCIDFont&>(font), tables.get())
                        : GlyphsOfSimpleFont(static_cast<Gfx8BitFont&>(font), *m_typeface, tables.get());
    // Swapping vectors leaves their buffers in place: the typeface goes on reading the rebuilt
    // bytes, which now belong to m_file instead of a local variable.
    if (!repaired.empty()) m_file.swap(repaired);
    return true;
}

void PdfTypefaceEntry::loadStandIn(GfxFont& font, XRef* xref) {
    Ref stream;
    m_isStandIn = true;
    // Asked before invalidateEmbeddedFont, after which the font no longer admits to having a file.
    m_hasLostFile = !font.isCIDFont() && font.getEmbeddedFontID(&stream);
    const std::string name = font.getName().value_or("");
    const FontLook look =
        LookOfFont(name, {font.isFixedWidth(), font.isSerif(), font.isBold(), font.isItalic()});
    m_isItalic = look.isItalic;
    m_isBold = look.isBold;
    m_isVertical = font.isCIDFont() && font.getWMode() != 0;
    m_file = {};
    // Otherwise locateFont would answer with the embedded file that has just failed to load.
    font.invalidateEmbeddedFont();
    std::optional<StandardFontName> standard = StandardFontNamed(name);
    // A font with exactly a standard name skips the search and goes straight to the installed or
    // built-in version.
    if (const auto file = standard ? std::nullopt : font.locateFont(xref, nullptr)) {
        m_typeface = m_systemFonts.fontOfFile(file->path, file->fontNum);
        if (m_typeface && HasSignsForLetters(*m_typeface)) m_typeface = nullptr;
        if (m_typeface && m_isVertical) m_codeToGlyph = VerticalGlyphs(static_cast<GfxCIDFont&>(font), *file);
    }
    m_latinFont = StandardFontLike(look);
    // Reached without a typeface if the search found nothing or only ornaments; the standard font
    // that looks most alike takes over. It may not be installed, so m_typeface can still be null
    // after the next line.
    if (!m_typeface && !standard) standard = m_latinFont;
    if (standard) m_typeface = m_systemFonts.installedFont(*standard);
    if (font.isCIDFont()) return;
    // For a sign font neither a map nor built-in glyphs are set up. Each code then yields glyph
    // index 0, so that standInGlyph goes by the character.
    m_signs = SignsOfName(name);
    if (!m_signs.empty()) return;
    auto& simple = static_cast<Gfx8BitFont&>(font);
    if (standard) m_builtin.emplace(simple, *standard, m_systemFonts);
    if (!m_typeface) return;
    // The built-in italics are slanted upright letters, unlike the true italics of an installed
    // font, so the two must not be mixed.
    if (m_builtin && m_builtin->isSlanted()) m_builtin.reset();
    m_codeToGlyph = GlyphsByName(simple, *m_typeface);
}

uint32_t PdfTypefaceEntry::glyphIdForCode(uint32_t code) const {
    return code < m_codeToGlyph.size() ? static_cast<uint32_t>(m_codeToGlyph[code]) : m_isStandIn ? 0 : code;
}

// Condensed to the room that the document gives it, and slanted if the original font was.
GlyphPtr PdfTypefaceEntry::standInGlyph(uint32_t code, char32_t character, double room) const {
    // The sources are tried in turn: the built-in font if there is no typeface, the glyph mapped
    // to the code, the character in the same typeface, the Latin font, some other font with the
    // character, and last the built-in signs.
    constexpr double kSlant = -0.25, kUnseenNarrowing = 0.99;

    if (GlyphPtr builtin = m_builtin && !m_typeface ? m_builtin->builtinGlyph(code, {}) : nullptr)
        return builtin;
    if (m_isVertical) character = PlainSign(character);
    std::shared_ptr<Typeface> typeface = m_typeface;
    uint32_t id = glyphIdForCode(code);
    if (id == 0 && character != 0 && typeface) id = typeface->glyphOf(character);
    if (id == 0 && character == 0) return nullptr;
    if (id == 0) {
        if (GlyphPtr latin = latinGlyph(character, room)) return latin;
        // From here on the local typeface is the one that has the glyph. Width, slant and the
        // comparison with m_typeface below have to refer to it.
        typeface = Typeface::withCharacter(character, m_isBold);
        id = typeface ? typeface->glyphOf(character) : 0;
    }
    if (id == 0) return signGlyph(character, room);
    // An advance of 0.8 in a room of 0.6 gives 0.75. A room of 0 sets no limit.
    const double width = typeface->advance(id), narrowing = room > 0 && width > room ? room / width : 1;
    const double slant = m_isItalic && !typeface->isItalic() ? kSlant : 0;
    // The glyph is the one for ordinary horizontal text, not a vertical form that the map has
    // supplied, so its outline has to be adapted.
    const bool isPlainSign = m_isVertical && id == typeface->glyphOf(character);
    CanvasPath outline = isPlainSign ? VerticalOutline(*typeface, character) : typeface->readOutline(id);
    // x becomes narrowing * x + slant * y. As y grows downward, a point at -0.8 moves right by 0.2
    // and the letter leans forward.
    outline.transform({narrowing, slant, 0, 0, 1, 0});
    // The built-in renderer knows neither narrowing nor slant, so it may draw the glyph only when
    // both are absent, or the narrowing is under one percent, and the outline is from the font
    // that it stands for.
    const bool looksAsBuiltin =
        m_builtin && typeface == m_typeface && narrowing > kUnseenNarrowing && slant == 0;
    const GlyphPtr builtin = looksAsBuiltin ? m_builtin->builtinGlyph(code, outline) : nullptr;
    return builtin ? builtin : GlyphOf(std::move(outline));
}

// Fonts for East Asian text may have no Latin letters and digits.
GlyphPtr PdfTypefaceEntry::latinGlyph(char32_t character, double room) const {
    // m_latinFont comes from StandardFontLike, which never returns a symbol font, so BuiltinCodeOf
    // has the right codes for it. A character that is missing here too gives null, and the caller
    // tries elsewhere.
    const std::shared_ptr<Typeface> installed = m_systemFonts.installedFont(m_latinFont);
    const uint32_t id = installed ? installed->glyphOf(character) : 0;
    return Narrowed(id != 0 ? installed->readOutline(id)
                            : m_systemFonts.getFont(m_latinFont).outline(BuiltinCodeOf(character)),
                    room);
}

GlyphPtr PdfTypefaceEntry::signGlyph(char32_t character, double room) const {
    CanvasPath dingbat =
        m_systemFonts.getFont(StandardFontName::zapfDingbats).outline(DingbatCodeOf(character));
    return Narrowed(!dingbat.isEmpty()
                        ? std::move(dingbat)
                        : m_systemFonts.getFont(StandardFontName::symbol).outline(SymbolCodeOf(character)),
                    room);
}

const GlyphPtr& PdfTypefaceEntry::glyph(uint32_t code, char32_t character, double width) {
    // Null results are kept as well, so a code without a glyph is not searched for again. The key
    // is the code alone: the character and width of the first call decide. References into the map
    // stay valid as it grows.
    const auto [place, isNew] = m_glyphs.try_emplace(code);
    if (isNew)
        place->second = m_isStandIn ? standInGlyph(code, character, width)
                                    : GlyphOf(m_typeface->readOutline(glyphIdForCode(code)));
    return place->second;
}

// ---- Type 3

namespace {
constexpr uint32_t kAnyColour = 0;
}

GlyphPtr PdfType3FontEntry::find(uint32_t code, uint32_t colour) const {
    // A glyph that takes the text's colour is stored once for all colours; only the others need a
    // recording for each.
    auto found = m_glyphs.find({code, kAnyColour});
    if (found == m_glyphs.end()) found = m_glyphs.find({code, colour});
    return found == m_glyphs.end() ? nullptr : found->second;
}

void PdfType3FontEntry::add(uint32_t code, uint32_t colour, GlyphPtr glyph) {
    // The key is made before the glyph is moved from.
    const std::pair key(code, glyph->takesColour() ? kAnyColour : colour);
    m_glyphs[key] = std::move(glyph);
}

// ---- The cache

std::u32string PdfFontEntry::textOf(uint32_t code, std::span<const uint32_t> reported) const {
    if (const char32_t sign = typeface ? typeface->signOf(code) : 0) return {sign};
    // In a Type 3 font a character equal to its code suggests that the core had nothing better to
    // report, so code 12 may be "fi".
    const bool isBareCode = !typeface && reported.size() == 1 && reported[0] == code;
    // A damaged font had the encoding as well. Most keep to ASCII.
    const bool isUnknown = reported.empty() && typeface && typeface->hasLostFile();
    if (const char32_t ligature = isBareCode || isUnknown ? LigatureOfTex(code) : 0) return {ligature};
    if (isUnknown && code > ' ' && code <= '~') return {code};
    if (meaning == CodeMeaning::text) return {reported.begin(), reported.end()};
    // CodeMeaning::glyph leaves 0, and thus an empty string: no text is better than the wrong
    // characters that the core reports.
    const char32_t character = meaning == CodeMeaning::usualGlyph ? CharacterOfUsualGlyph(code) : 0;
    return std::u32string(character == 0 ? 0 : 1, character);
}

std::shared_ptr<PdfFontEntry> PdfTypefaceCache::lookup(GfxFont& font, XRef* xref) {
    constexpr size_t kMostEntries = 64;

    // The object number fills the upper half and the generation the lower. Object numbers are
    // unique only within one document, so a cache must not be shared between documents.
    const uint64_t id =
        uint64_t{static_cast<uint32_t>(font.getID()->num)} << 32 | static_cast<uint32_t>(font.getID()->gen);
    if (const auto found = std::ranges::find(m_entries, id, &PdfFontEntry::id); found != m_entries.end()) {
        // Moves the node to the front without copying it, which keeps the list in order of use.
        m_entries.splice(m_entries.begin(), m_entries, found);
        return m_entries.front();
    }
    auto entry = std::make_shared<PdfFontEntry>();
    entry->id = id;
    entry->meaning = MeaningOfCodes(font, xref);
    if (font.getType() != fontType3) entry->typeface.emplace(font, xref, m_systemFonts);
    m_entries.push_front(entry);
    // Drops the entry used longest ago. Whoever still holds its pointer can go on using it.
    if (m_entries.size() > kMostEntries) m_entries.pop_back();
    return entry;
}

}  // namespace kx::pdf
