/*
 * Offers the glyphs of a font face as canvas paths, together with their numbers and widths. The
 * three ways to get a typeface lead through `make`, which returns null when there is no face; the
 * other methods therefore use m_face without a test. Outlines are read from the face on first use
 * and then kept in the typeface.
 */
#include "platform/canvas/typeface.h"

#include <utility>

#include "engine/image/font/font_manager.h"
#include "engine/image/font/freetype_layer.h"

namespace kx {

Typeface::Typeface(std::shared_ptr<FreeType> library, SharedBytes data, std::shared_ptr<const FontFace> face)
    : m_library(std::move(library)), m_data(std::move(data)), m_face(std::move(face)) {}
Typeface::~Typeface() = default;

std::shared_ptr<Typeface> Typeface::make(std::shared_ptr<FreeType> library, SharedBytes data,
                                         std::shared_ptr<const FontFace> face) {
    if (!face) return nullptr;
    // make_shared could not reach the private constructor.
    return std::shared_ptr<Typeface>(new Typeface(std::move(library), std::move(data), std::move(face)));
}

std::shared_ptr<Typeface> Typeface::fromFile(const std::string& path, int32_t face) {
    const auto& library = FontManager::get().freeType();
    return make(library, {}, library->openFile(path, face));
}

std::shared_ptr<Typeface> Typeface::fromMemory(SharedBytes data, int32_t face) {
    const auto& library = FontManager::get().freeType();
    // `data` is not moved, because the same call also reads its span, and the order in which
    // arguments are evaluated is not fixed.
    return make(library, data, library->openMemory(data.span(), face));
}

std::shared_ptr<Typeface> Typeface::withCharacter(char32_t character, bool bold) {
    const FontManager& fonts = FontManager::get();
    const FontFace* face = fonts.chooseOutline(character, bold, false, {}).face;
    // Takes a share in the face that the font manager found, instead of opening it again.
    return face ? make(fonts.freeType(), {}, face->shared_from_this()) : nullptr;
}

bool Typeface::isItalic() const { return m_face->isItalic(); }
uint32_t Typeface::glyphOf(char32_t character) const { return m_face->glyphIndex(character); }
uint32_t Typeface::glyphNamed(const char* name) const { return m_face->glyphNamed(name); }
double Typeface::advance(uint32_t glyph) const { return m_face->readAdvance(glyph); }
CanvasPath Typeface::readOutline(uint32_t glyph) const { return m_face->readPath(glyph); }

const CanvasPath& Typeface::outline(uint32_t glyph) const {
    // One lookup both finds and inserts. References to elements of an unordered_map survive later
    // insertions, so a returned outline stays valid until purgeOutlines.
    const auto [place, isNew] = m_outlines.try_emplace(glyph);
    if (isNew) place->second = m_face->readPath(glyph);
    return place->second;
}

void DrawGlyph(Canvas& canvas, const Typeface& typeface, uint32_t glyph, const CanvasMatrix& matrix,
               const CanvasPaint& paint) {
    // A copy, since the transformation would otherwise change the cached outline.
    CanvasPath path = typeface.outline(glyph);
    path.transform(matrix);
    canvas.drawPath(path, paint);
}

}  // namespace kx
