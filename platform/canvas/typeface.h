// A font as the canvas sees it: outlines, which are drawn like any other path.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/image/bitmap/image_source.h"
#include "platform/canvas/canvas.h"

namespace kx {

class Typeface {
public:
    // Null for what is no font, and for a face that the file doesn't have. The bytes stay alive with the
    // typeface.
    static std::shared_ptr<Typeface> fromFile(const std::string& path, int32_t face = 0);
    static std::shared_ptr<Typeface> fromMemory(SharedBytes data, int32_t face = 0);

    bool isItalic() const;
    uint32_t glyphOf(char32_t character) const;  // 0 when the font lacks it
    // At a size of one unit, standing on y = 0. Kept until purgeOutlines.
    const CanvasPath& outline(uint32_t glyph) const;
    static void purgeOutlines();
};

// Draws one glyph; the matrix holds its size and place.
void DrawGlyph(Canvas& canvas, const Typeface& typeface, uint32_t glyph, const CanvasMatrix& matrix,
               const CanvasPaint& paint);

}  // namespace kx
