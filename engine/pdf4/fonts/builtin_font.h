// One of the standard fonts, rendered from the font package that is built into the engine. Its outlines have
// only horizontal and vertical edges, so integer arithmetic gives the exact coverage of a pixel.
#pragma once

#include <memory>

#include "engine/pdf4/fonts/font_package.h"
#include "platform/canvas/canvas.h"

namespace kx::pdf {

class StandardFont {
public:
    // The slant is a shear, in hundredths.
    StandardFont(std::shared_ptr<const StandardFontPackage> package, int32_t slant)
        : m_package(std::move(package)), m_slant(slant) {}

    bool isSlanted() const { return m_slant != 0; }
    // At `pixelSize` to the em, with the origin `shift` of a pixel to the right of (0, 0).
    Coverage renderGlyph(uint8_t code, double pixelSize, double shift = 0) const;
    // In ems, for text that is rotated, stretched or stroked. Empty for a code without a glyph.
    CanvasPath outline(uint8_t code) const;

private:
    std::vector<PackageContour> contoursOf(uint8_t code) const;

    std::shared_ptr<const StandardFontPackage> m_package;
    int32_t m_slant;
};

}  // namespace kx::pdf
