// The outlines of the built-in standard fonts: eight packages of 256 glyphs each, which the build makes
// (tools/standard_fonts). The slanted fonts use the packages of the upright ones.
//
// A package is its length and then three tables of a 16-bit number for each glyph, all big-endian: the
// offsets of the glyph's box to the right of its origin and above it, and the length of its program. The
// programs follow. A program is closed contours of moves, each a horizontal and then a vertical step, from
// the top of the box. A step is a signed byte, or an escape and 16 bits. A separate move leads from one
// contour to the next.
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

// Returns the deflated package. Text fonts use the codes of PDFDocEncoding, symbol fonts their own.
std::span<const uint8_t> StoredFontPackage(int32_t number);

// The points of a closed contour relative to the glyph's origin, with y growing downward. It runs clockwise
// around ink, and the last point equals the first.
using PackageContour = std::vector<VxPoint>;

class StandardFontPackage {
public:
    // Throws EngineError if the data is not a font package.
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
