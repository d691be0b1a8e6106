// The pens, brushes and fonts that a metafile creates. Styles and modes have the values of the formats,
// colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <variant>

#include "engine/paint/brush_pen.h"

namespace kx {

struct MetafilePenObject {
    int32_t style = kPenSolid;
    uint32_t color = 0;
    int32_t width = 0;  // units; 0 for one pixel
    LineCap cap = LineCap::round;
    LineJoin join = LineJoin::round;

    // As both formats describe it.
    static MetafilePenObject fromRecord(uint32_t style, int32_t width, uint32_t color);
    // Takes the style that is nearest to these lengths of dashes and gaps, in the units of the width.
    void setDashes(std::span<const uint32_t> lengths);
};

struct MetafileBrushObject {
    enum class Kind : uint8_t { hollow, solid, hatch, pattern, picture };
    Kind kind = Kind::solid;
    uint32_t color = 0xFFFFFF;
    PatternBits bits{};     // a pattern is drawn in the colours of the text and its background
    PixelBlockPtr picture;  // of tiles

    static MetafileBrushObject fromRecord(uint32_t style, uint32_t color, uint32_t hatch);
};

struct MetafileFontObject {
    std::u16string faceName;
    int32_t height = 0;  // units; negative for that of the letters, positive for that of a line, 0 for any
    int32_t width = 0;   // of an average letter, 0 for the font's own
    int32_t angle = 0;   // tenths of a degree, counter-clockwise
    bool isBold = false;
    bool isItalic = false;
    bool isUnderlined = false;
    bool isStruckOut = false;
    uint8_t charset = 0;

    // Whether the character codes are those of symbols.
    bool isSymbolic() const;
    // Drawn with the signs that are known by this name.
    bool isSymbolFont() const { return faceName.find(u"Symbol") != faceName.npos; }
};

// A palette or region, which is not used for drawing but needs an entry in the table.
struct MetafileOther {};

// An unused entry of the table has no object.
using MetafileObject =
    std::variant<std::monostate, MetafilePenObject, MetafileBrushObject, MetafileFontObject, MetafileOther>;

}  // namespace kx
