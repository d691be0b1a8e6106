// A wrapper for FreeType that uses the font heap and the engine's file functions. It adds effects that
// FreeType lacks: outlined, bold and slanted letters, and colour emoji at any size.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/file.h"
#include "engine/image/font/glyph_record.h"
#include "engine/image/font/mark_anchors.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct FT_MemoryRec_;
struct FT_StreamRec_;

namespace kx {

class CanvasPath;
struct GlyphOutline;

// The size and style that a glyph is rendered in.
struct GlyphShape {
    int32_t pixelSize = 0;
    int32_t stretch = 0x10000;  // horizontal, 16.16
    int32_t angle = 0;          // degrees, counter-clockwise
    bool embolden = false;
    bool slant = false;
    bool hollow = false;

    friend bool operator==(const GlyphShape&, const GlyphShape&) = default;
};

struct FaceMetrics {
    int32_t ascender = 0;   // 1/64 pixels
    int32_t descender = 0;  // below 0
};

// One open font.
class FontFace : public std::enable_shared_from_this<FontFace> {
public:
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    // The names in all languages of the font.
    const std::vector<std::u16string>& familyNames() const { return m_familyNames; }
    bool isBold() const { return m_isBold; }
    bool isItalic() const { return m_isItalic; }
    // How much heavier or lighter its letters are than those of usual text, bold or not: 0 to 1000.
    int32_t weightDifference(bool bold) const { return std::abs(m_weight - (bold ? kBold : kRegular)); }
    // Has symbols in place of letters, so it never substitutes for a text font.
    bool isSymbolic() const { return m_isSymbolic; }
    // Coloured ones instead of outlines, as emoji have.
    bool hasPictures() const { return m_hasPictures; }

    // Returns 0 if the font lacks the character. The characters of a symbolic font are 0x20 to 0xFE.
    uint32_t glyphIndex(char32_t character) const;
    bool hasGlyph(char32_t character) const { return glyphIndex(character) != 0; }
    FaceMetrics metrics(int32_t pixelSize) const;
    // No value if the font is damaged or memory is short. The record of a space has no pixels.
    std::optional<GlyphRecord> render(uint32_t glyphIndex, const GlyphShape& shape) const;
    bool readOutline(uint32_t glyphIndex, const GlyphShape& shape, GlyphOutline& outline) const;
    // The unscaled outline, for an em of 1 and with the baseline at y = 0.
    CanvasPath readPath(uint32_t glyphIndex) const;
    double readAdvance(uint32_t glyphIndex) const;
    uint32_t glyphNamed(const char* postScriptName) const;  // 0 when there is none
    // The distance in pixels from the origin of a letter's glyph to that of a mark on it, both upright; no
    // value if the font leaves it open. `onLastLetter`: see MarkAnchors.
    std::optional<VxPoint> markOffset(uint32_t letter, const GlyphShape& letterShape, uint32_t mark,
                                      const GlyphShape& markShape, bool onLastLetter) const;

private:
    friend class FreeType;
    struct Source;
    static constexpr int32_t kRegular = 400, kBold = 700;

    FontFace(FT_FaceRec_* face, std::unique_ptr<Source> source);
    bool setSize(int32_t pixelSize) const;
    bool loadGlyph(uint32_t glyphIndex, const GlyphShape& shape) const;
    std::optional<GlyphRecord> renderPicture(const GlyphShape& shape) const;

    std::unique_ptr<Source> m_source;  // outlives the face
    FT_FaceRec_* m_face;
    std::vector<std::u16string> m_familyNames;
    bool m_isBold;
    bool m_isItalic;
    int32_t m_weight;
    bool m_isSymbolic;
    bool m_hasPictures;
    mutable std::optional<MarkAnchors> m_markAnchors;  // read on demand
};

class FreeType {
public:
    // `makeRoom` is called to free memory of the font heap; it returns false if nothing more can be freed.
    explicit FreeType(std::function<bool()> makeRoom);
    // Must be destroyed after all faces.
    ~FreeType();
    FreeType(const FreeType&) = delete;
    FreeType& operator=(const FreeType&) = delete;

    // Both return null if the data is not a font, or if the index is invalid. The face keeps the owner of its
    // bytes; those without one are always there.
    std::unique_ptr<FontFace> openFile(const std::string& path, int32_t index = 0);
    std::unique_ptr<FontFace> openMemory(std::span<const uint8_t> data, int32_t index = 0,
                                         std::shared_ptr<const void> owner = nullptr);
    // Whether it has ever been refused any.
    bool hasLackedMemory() const { return m_hasLackedMemory; }

    // Allocates a block of the font heap; null if no memory can be freed.
    void* fontMemoryAlloc(size_t size);

private:
    void* fontMemoryRealloc(void* block, size_t size);
    std::unique_ptr<FontFace> open(std::unique_ptr<FontFace::Source> source, int32_t index);

    std::function<bool()> m_makeRoom;
    std::unique_ptr<FT_MemoryRec_> m_memory;
    bool m_hasLackedMemory = false;
    FT_LibraryRec_* m_library = nullptr;
};

}  // namespace kx
