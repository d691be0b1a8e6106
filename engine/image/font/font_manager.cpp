/*
 * Holds the one manager that opens fonts, groups their faces into families and finds a face and
 * glyph for a character. Its constructor opens the system's fonts, the font folder only if that
 * gave none, then the embedded sign fonts; it orders the families and measures the default widths
 * last. Searches go through the families in that order. Rendered glyphs are cached, and sized
 * fonts are kept in a short list, the last used first. `generation` rises when a sized font is
 * dropped or the manager is destroyed, since references to sized fonts end there.
 */
#include "engine/image/font/font_manager.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <tuple>
#include <utility>

#include "engine/common/app_fonts.h"
#include "engine/common/embedded_file.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/image/font/glyph_cache.h"
#include "engine/image/font/sized_font.h"

KX_EMBED_FILE(kx_dingbats_font, KX_URW_FONTS "/D050000L.otf");
KX_EMBED_FILE(kx_symbol_font, KX_URW_FONTS "/StandardSymbolsPS.otf");

namespace kx {

namespace {

// Checked before a system or folder font is added; the embedded sign fonts are added regardless of
// it.
constexpr size_t kMostFaces = 128;
constexpr size_t kMostSizedFonts = 64;

// Fonts for ordinary text, the best first; what a document's own font lacks is looked for in these.
constexpr std::u16string_view kGeneralFamilies[] = {u"Droid Sans", u"Roboto", u"Noto Sans",
                                                    u"Liberation Sans", u"DejaVu Sans"};

// These have signs where other fonts have letters.
struct SignFamily {
    std::u16string_view name;
    const SignTable& signs;
};
const SignFamily kSignFamilies[] = {{u"D050000L", kZapfDingbatsSigns},
                                    {u"Standard Symbols PS", kSymbolSigns}};

SignTable SignsOfFamily(std::u16string_view name) {
    for (const SignFamily& family : kSignFamilies)
        if (family.name == name) return family.signs;
    // An empty table marks a family as one of ordinary letters.
    return {};
}

// Signs that few fonts have, and what they are shown as then.
constexpr std::u16string_view kRareSigns = u"▪○◦◇▶►▸‣▷☑☒⟡", kUsualSigns = u"■❍❍❖➤➤➤➤➢✔✘✧";
// Both strings are read by the same index: ▪ is replaced by ■. No replacement may itself be a rare
// sign, or `choose` could go on calling itself.
static_assert(kRareSigns.size() == kUsualSigns.size());

// Droid Sans and its companions, and a Korean font, have their letters higher in the line than others.
constexpr std::u16string_view kHighFamilies[] = {u"Droid Sans", u"NanumMyeongjo"};

std::string& FontFolder() {
    static std::string folder = GetFileInfo("/system/fonts") ? "/system/fonts" : "/usr/share/fonts";
    return folder;
}

// Whether the file name contains a known family name, as in "LiberationSans-Bold".
bool HasKnownFamily(const std::filesystem::path& file) {
    // The file name has to begin with the family name without its spaces, so "Liberation Sans"
    // matches "LiberationSans-Bold", and "Noto Sans" also matches "NotoSansArabic-Regular".
    const std::string name = file.stem().string();
    auto isFamilyOf = [&name](std::u16string_view family) {
        std::string joined(family.begin(), family.end());
        std::erase(joined, ' ');
        return name.starts_with(joined);
    };
    return std::ranges::any_of(kGeneralFamilies, isFamilyOf) ||
           std::ranges::any_of(TwinFamilies(), isFamilyOf, &NamedFont::name) ||
           std::ranges::any_of(kSignFamilies, isFamilyOf, &SignFamily::name);
}

// Those that matter most come first: there may be more than can be opened.
std::vector<std::string> FontFilesIn(const std::string& folder) {
    namespace fs = std::filesystem;
    std::vector<fs::path> files;
    // With an error code the walk does not throw: a missing folder gives an empty list, and a
    // failure on the way ends the walk with the files found so far.
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error),
         end;
         !error && entry != end; entry.increment(error)) {
        const fs::path extension = entry->path().extension();
        if (extension == ".ttf" || extension == ".otf" || extension == ".ttc") files.push_back(entry->path());
    }
    // Directories are listed in no certain order. Sorting makes the result repeatable, and the
    // stable partition keeps it sorted within both groups.
    std::ranges::sort(files);
    std::stable_partition(files.begin(), files.end(), HasKnownFamily);
    return {files.begin(), files.end()};
}

// The hollow square for a character that no font has.
GlyphRecord MakeBox(int32_t pixelSize) {
    GlyphRecord box;
    box.width = std::max(3, pixelSize / 2);
    box.rows = std::max(3, pixelSize * 2 / 3);
    box.left = pixelSize / 16;
    box.top = pixelSize - box.rows;
    box.advance = box.width + 2 * box.left;
    box.coverage.reset(static_cast<uint8_t*>(FontHeapMalloc(box.size())));
    if (!box.coverage) return {};
    const int32_t line = 1 + pixelSize / 24;
    for (int32_t y = 0, i = 0; y < box.rows; ++y)
        for (int32_t x = 0; x < box.width; ++x, ++i) {
            const int32_t toEdge = std::min({x, y, box.width - 1 - x, box.rows - 1 - y});
            box.coverage.get()[i] = toEdge < line ? 255 : 0;
        }
    return box;
}

// Owned here: made by FontManager::get on first use and deleted by DestroyFontHandle, after which
// the next use makes a new one.
FontManager* instance = nullptr;

}  // namespace

uint32_t FontManager::generation = 0;

void CreateFontHandle() { FontManager::get(); }

void DestroyFontHandle() {
    delete std::exchange(instance, nullptr);
    ++FontManager::generation;
}

bool AreFontsWhole() { return !instance || !instance->freeType()->hasLackedMemory(); }

// The folder is read while a manager is being created, so a change does not affect one that exists
// already. The old path is returned.
std::string SetFontFolder(std::string path) { return std::exchange(FontFolder(), std::move(path)); }

// The default names come first, whether or not such a font is there. Families of signs are left
// out, and so are names already among the defaults.
std::vector<std::u16string> EnumerateFaces() {
    std::vector<std::u16string> names(std::begin(kDefaultFaceNames), std::end(kDefaultFaceNames));
    for (const FontFamily& family : FontManager::get().m_families) {
        const std::u16string& name = family.ownName();
        if (family.signs.empty() && std::ranges::find(kDefaultFaceNames, name) == std::end(kDefaultFaceNames))
            names.push_back(name);
    }
    return names;
}

// ---- Families

FontFamily::FontFamily() = default;
FontFamily::~FontFamily() = default;
FontFamily::FontFamily(FontFamily&&) noexcept = default;
FontFamily& FontFamily::operator=(FontFamily&&) noexcept = default;

// The first face speaks for the whole family. There is one, because addFace puts a face into each
// family it creates.
bool FontFamily::hasName(std::u16string_view name) const {
    const std::vector<std::u16string>& names = faces[0]->familyNames();
    return std::any_of(names.begin(), names.end(),
                       [name](const auto& own) { return SameFaceName(own, name); });
}

const std::u16string& FontFamily::ownName() const { return faces[0]->familyNames()[0]; }

// Tuples compare from the left, so having the character matters most, then the slant, then
// boldness, then the distance in weight. If bold italic is wanted and there are only a regular
// italic and a bold upright face with the character, the italic one is taken.
const FontFace& FontFamily::face(bool bold, bool italic, char32_t character) const {
    auto difference = [=](const std::shared_ptr<const FontFace>& face) {
        return std::tuple(!face->hasGlyph(character), face->isItalic() != italic, face->isBold() != bold,
                          face->weightDifference(bold));
    };
    return **std::min_element(faces.begin(), faces.end(),
                              [&](const auto& a, const auto& b) { return difference(a) < difference(b); });
}

// ---- The manager

FontManager& FontManager::get() {
    if (!instance) {
        // The app is asked for its fonts, and what it does meanwhile may need them, too.
        std::unique_ptr<FontManager> created(new FontManager);
        // `instance` is still null during construction, so a nested call builds a manager of its
        // own. That one stays, as references to it may be in use, and the outer one is deleted.
        if (!instance) instance = created.release();
    }
    return *instance;
}

FontManager::FontManager()
    : m_glyphs(std::make_shared<GlyphCache>()),
      m_freeType(std::make_shared<FreeType>([glyphs = std::weak_ptr(m_glyphs)] {
          // The weak pointer keeps the callback from extending the life of the cache; once the
          // cache is gone, the answer is false. As `m_glyphs` is used here, it has to be declared
          // before `m_freeType`.
          const auto cache = glyphs.lock();
          return cache && cache->evictOldest();
      })) {
    openSystemFonts();
    if (m_families.empty()) openFontFolder();
    // On their own, the sign fonts would become the default family. Without any family, the width
    // tables use known widths instead.
    if (!m_families.empty()) openOwnFonts();
    // Has to follow the opening of all fonts, whose names it compares, and precede the width
    // tables, which measure the first suitable family.
    putVariantsLast();
    buildWidthTables();
}

FontManager::~FontManager() = default;

void FontManager::addFace(std::shared_ptr<const FontFace> face) {
    // A font that could not be opened is ignored and does not count towards the limit.
    if (!face) return;
    ++m_faceCount;
    const std::u16string& name = face->familyNames()[0];
    auto family = std::find_if(m_families.begin(), m_families.end(),
                               [&](const FontFamily& one) { return one.ownName() == name; });
    if (family == m_families.end()) {
        family = m_families.emplace(m_families.end());
        // Part of the name is enough, so companions such as "Droid Sans Fallback" are included.
        family->standsHigh = std::any_of(std::begin(kHighFamilies), std::end(kHighFamilies),
                                         [&](auto high) { return name.find(high) != name.npos; });
        family->signs = SignsOfFamily(name);
        family->isSymbolic = face->isSymbolic() || !family->signs.empty();
    }
    family->faces.push_back(std::move(face));
}

void FontManager::openSystemFonts() {
    for (const SystemFont& font : GetSystemFontInfo()) {
        if (m_faceCount == kMostFaces) return;
        addFace(font.data.empty() ? m_freeType->openFile(font.path)
                                  : m_freeType->openMemory(font.data, 0, OwnerOfFontBytes(font.data)));
    }
}

void FontManager::openFontFolder() {
    // Opened ahead of the folder, so the limit cannot shut it out; the loop skips the same path to
    // avoid adding it twice.
    addFace(m_freeType->openFile(BGetFontFilePath()));
    for (const std::string& file : FontFilesIn(FontFolder())) {
        if (m_faceCount == kMostFaces) break;
        if (file != BGetFontFilePath()) addFace(m_freeType->openFile(file));
    }
    // The rank is the place in the list: "Roboto" comes before "DejaVu Sans", and unlisted
    // families come after both, in the order in which they were opened.
    auto rank = [](const FontFamily& family) {
        return std::find_if(std::begin(kGeneralFamilies), std::end(kGeneralFamilies),
                            [&](auto name) { return family.hasName(name); });
    };
    std::stable_sort(m_families.begin(), m_families.end(),
                     [&](const FontFamily& a, const FontFamily& b) { return rank(a) < rank(b); });
}

// What no other font has is looked for in these.
void FontManager::openOwnFonts() {
    addFace(m_freeType->openMemory({kx_dingbats_font, kx_dingbats_font_end}));
    addFace(m_freeType->openMemory({kx_symbol_font, kx_symbol_font_end}));
}

// Otherwise the black or light letters of a font might stand in for another font.
void FontManager::putVariantsLast() {
    // The names are copied beforehand, because the partition moves the families while the test
    // runs. A family counts as a variant if it also bears another family's own name: "Roboto
    // Black" that is also called "Roboto" goes behind, provided that there is a "Roboto".
    std::vector<std::u16string> names;
    for (const FontFamily& family : m_families) names.push_back(family.ownName());
    std::stable_partition(m_families.begin(), m_families.end(), [&](const FontFamily& family) {
        return std::ranges::none_of(
            names, [&](const auto& name) { return name != family.ownName() && family.hasName(name); });
    });
}

void FontManager::buildWidthTables() {
    const FontFamily* family = defaultFamily();
    for (bool bold : {false, true}) {
        LatinWidths& widths = m_defaultWidths[bold];
        // Entries are counted from the space, U+0020. The space itself is not measured but set to
        // a quarter of the size, one more in bold.
        widths[0] = kWidthTableSize / 4 + bold;
        for (char16_t unit = 0x21; HasLatinWidth(unit); ++unit) {
            int32_t width = *KnownCharWidth(FontId::arial, bold, unit);
            if (family) {
                const FontFace& face = family->face(bold, false);
                width =
                    glyph({&face, face.glyphIndex(unit), {.pixelSize = kWidthTableSize, .embolden = bold}})
                        .advance;
            }
            widths[unit - 0x20u] = static_cast<uint8_t>(std::clamp(width, 0, 255));
        }
    }
    // W is far wider than L unless the letters of the font all have much the same width.
    m_isUniform = defaultWidth(u'W', false) - defaultWidth(u'L', false) < 20;
}

const FontFamily* FontManager::findFamily(std::u16string_view name) const {
    const auto difference = [&](const FontFamily& family) {
        // A family's own name beats a further name it bears, and among equals the one nearest to
        // regular weight wins.
        return family.hasName(name) ? std::tuple(false, !SameFaceName(family.ownName(), name),
                                                 family.face(false, false).weightDifference(false))
                                    : std::tuple(true, true, 0);
    };
    const auto nearest = std::ranges::min_element(m_families, {}, difference);
    // The nearest family may be one without the name, if no family has it, so the name is tested
    // again.
    return nearest != m_families.end() && nearest->hasName(name) ? &*nearest : nullptr;
}

// Symbolic families and those without an "a" are passed over, but the first family is better than
// none. Null only if there are no families.
const FontFamily* FontManager::defaultFamily() const {
    for (const FontFamily& family : m_families)
        if (!family.isSymbolic && family.faces[0]->hasGlyph(u'a')) return &family;
    return m_families.empty() ? nullptr : &m_families[0];
}

FoundGlyph FontManager::choose(char32_t character, bool bold, bool italic, Families preferred,
                               bool withPictures) const {
    // Glyph index 0 means that the face lacks the character, and the search goes on. A face with
    // pictures counts as lacking it unless pictures are allowed.
    auto glyphOf = [&](const FontFamily& family, char32_t code) -> FoundGlyph {
        const FontFace& face = family.face(bold, italic, code);
        if (face.hasPictures() && !withPictures) return {};
        return {&face, face.glyphIndex(code), family.standsHigh};
    };
    for (const FontFamily* family : preferred)
        if (family)
            if (FoundGlyph found = glyphOf(*family, character); found.glyphIndex != 0) return found;
    for (const FontFamily& family : m_families)
        if (!family.isSymbolic)
            if (FoundGlyph found = glyphOf(family, character); found.glyphIndex != 0) return found;
    // Sign families have their own codes, so the character is translated before the glyph is
    // looked up.
    for (const FontFamily& family : m_families)
        if (char16_t code = SignOfCharacter(family.signs, character))
            if (FoundGlyph found = glyphOf(family, code); found.glyphIndex != 0) return found;
    const auto rare = std::ranges::find(kRareSigns, character);
    return rare == kRareSigns.end()
               ? findInSystem(character, withPictures)
               : choose(kUsualSigns[rare - kRareSigns.begin()], bold, italic, preferred, withPictures);
}

FoundGlyph FontManager::findInSystem(char32_t character, bool withPictures) const {
    constexpr const char* kFolder = "/system/fonts";
    constexpr char32_t kFirst = 0x370, kFirstPrivate = 0xE000, kLastPrivate = 0xF8FF;
    constexpr int kBlockBits = 8;
    const auto fits = [&](const std::shared_ptr<const FontFace>& face) {
        return face && face->hasGlyph(character) && (withPictures || !face->hasPictures());
    };
    const auto known = std::ranges::find_if(m_systemFaces, fits);
    // Faces found earlier are tried before the list of missing blocks, so a character can still be
    // found in them when its block is on that list.
    if (known != m_systemFaces.end()) return {known->get(), (*known)->glyphIndex(character)};
    // Opening them all takes a while, so it is not done for each letter of a script that none has.
    const std::pair block(character >> kBlockBits, withPictures);
    // One failure rules out 256 characters: after U+0E01, block 0x0E, no files are opened for
    // U+0E00 to U+0EFF. Pictures are recorded separately, as a search that allows them may succeed
    // where the other failed.
    if (character < kFirst || (character >= kFirstPrivate && character <= kLastPrivate) ||
        m_missingBlocks.contains(block))
        return {};
    std::vector<std::string> files = FontFilesIn(kFolder);
    std::ranges::stable_partition(
        files, [](const std::string& file) { return file.find("-Regular.") != file.npos; });
    for (const std::string& file : files) {
        const std::shared_ptr<const FontFace> face = m_freeType->openFile(file);
        if (!fits(face)) continue;
        // Keeps the face open, since the result holds only a plain pointer to it. Files that do
        // not fit are released at once.
        m_systemFaces.push_back(face);
        return {face.get(), face->glyphIndex(character)};
    }
    m_missingBlocks.insert(block);
    return {};
}

bool FontManager::hasGlyph(std::u16string_view name, char32_t character) const {
    // A family that is present answers for itself alone, without substitutes. Otherwise an unknown
    // name gives false, while an empty name or a known sign font is answered by whatever font has
    // the character.
    if (const FontFamily* family = findFamily(name))
        return family->face(false, false, character).hasGlyph(character);
    const SignTable signs = SignsOfFont(FindFontId(name));
    if (!name.empty() && signs.empty()) return false;
    return chooseFace(CharacterOfSign(signs, character), false, false, {}).face != nullptr;
}

int32_t FontManager::defaultWidth(char32_t letter, bool bold) const {
    // The letter has to be a space or one that HasLatinWidth accepts, as the index is not checked:
    // "W", U+0057, is entry 55.
    return m_defaultWidths[bold][letter - 0x20u];
}

const GlyphRecord& FontManager::glyph(const GlyphKey& key) {
    if (const GlyphRecord* known = m_glyphs->find(key)) return *known;
    std::optional<GlyphRecord> rendered;
    if (key.face) rendered = key.face->render(key.glyphIndex, key.shape);
    // The box is cached like a real glyph, so a glyph that failed to render is not tried again
    // while its entry lasts.
    return m_glyphs->insert(key, rendered ? std::move(*rendered) : MakeBox(key.shape.pixelSize));
}

SizedFont& FontManager::sizedFont(const FontAttributes& attributes) {
    auto found = std::find_if(m_sizedFonts.begin(), m_sizedFonts.end(),
                              [&](const auto& font) { return font->attributes() == attributes; });
    if (found == m_sizedFonts.end()) {
        if (m_sizedFonts.size() == kMostSizedFonts) {
            // The last in the list has gone unused for longest. References to it end here, hence
            // the new generation.
            m_sizedFonts.pop_back();
            ++generation;
        }
        found = m_sizedFonts.insert(m_sizedFonts.end(), std::make_unique<SizedFont>(*this, attributes));
    }
    // Asking for C in A, B, C gives C, A, B. Only the owning pointers move, so references to the
    // fonts stay valid.
    std::rotate(m_sizedFonts.begin(), found, found + 1);
    return *m_sizedFonts.front();
}

}  // namespace kx
