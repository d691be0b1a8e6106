// The outlines that the engine carries of the standard fonts: eight packages of 256 glyphs each, which the
// build makes (tools/standard_fonts). The slanted fonts share those of the upright ones.
//
// A package is its length and then three tables of a 16-bit number for each glyph, all big-endian: how far
// the glyph's box lies right of its origin, how far above it, and the length of its program. The programs
// follow. A program is closed contours of moves, each a horizontal and then a vertical step, from the top of
// the box. A step is a signed byte, or an escape and 16 bits. Between two contours a move of its own leads
// on.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"

namespace kx::pdf {

constexpr int32_t kFontPackageCount = 8;
constexpr int32_t kPackageGlyphCount = 256;
constexpr int32_t kPackageUnitsPerEm = 250;
constexpr int8_t kEscapeInContour = 0, kEscapeBetweenContours = INT8_MIN;

// Deflated. The glyph codes of the text fonts are those of PDFDocEncoding, the others are the font's own.
std::span<const uint8_t> StoredFontPackage(int32_t number);

// The points that its moves lead to, from the glyph's origin and with y growing downward. It goes clockwise
// around ink, and its last point is its first.
using PackageContour = std::vector<VxPoint>;

class StandardFontPackage {
public:
    // Throws EngineError for what is no package.
    explicit StandardFontPackage(std::span<const uint8_t> deflated);

    std::vector<PackageContour> contoursOf(uint8_t code) const;

private:
    struct Glyph {
        int16_t left = 0;
        int16_t top = 0;
        std::vector<uint8_t> program;
    };

    std::array<Glyph, kPackageGlyphCount> m_glyphs;
};

}  // namespace kx::pdf
