// A font for the canvas. Glyphs are outlines, which are drawn like any other path.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/image/bitmap/image_source.h"
#include "platform/canvas/canvas.h"

namespace kx {

class FontFace;
class FreeType;

class Typeface {
public:
    // They return null if the data is not a font, or if it does not have this face. The typeface shares the
    // ownership of the bytes.
    static std::shared_ptr<Typeface> fromFile(const std::string& path, int32_t face = 0);
    static std::shared_ptr<Typeface> fromMemory(SharedBytes data, int32_t face = 0);
    // The font in which texts show a character that their own font lacks. Null if there is none.
    static std::shared_ptr<Typeface> withCharacter(char32_t character, bool bold);
    ~Typeface();

    bool isItalic() const;
    uint32_t glyphOf(char32_t character) const;  // 0 when the font lacks it
    uint32_t glyphNamed(const char* name) const;
    double advance(uint32_t glyph) const;          // at a size of one unit
    CanvasPath readOutline(uint32_t glyph) const;  // like `outline`, but not cached
    // At a size of one unit, with the baseline at y = 0; empty for a glyph without a shape. Cached until
    // purgeOutlines.
    const CanvasPath& outline(uint32_t glyph) const;
    void purgeOutlines() { m_outlines.clear(); }

private:
    Typeface(std::shared_ptr<FreeType> library, SharedBytes data, std::shared_ptr<const FontFace> face);
    static std::shared_ptr<Typeface> make(std::shared_ptr<FreeType> library, SharedBytes data,
                                          std::shared_ptr<const FontFace> face);

    std::shared_ptr<FreeType> m_library;  // these two outlive the face
    SharedBytes m_data;
    std::shared_ptr<const FontFace> m_face;
    mutable std::unordered_map<uint32_t, CanvasPath> m_outlines;
};

// Draws one glyph; the matrix contains its size and position.
void DrawGlyph(Canvas& canvas, const Typeface& typeface, uint32_t glyph, const CanvasMatrix& matrix,
               const CanvasPaint& paint);

}  // namespace kx
