// The attributes of a shape item. A shape has a list of these, at most one of each kind; a missing attribute
// has its default value. The kind is also the tag of the stored record.
//
// Colours are 0x00BBGGRR, with 0xFFFFFFFF for none; lengths are twips.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class ByteReader;
class CStream;

// An attribute that is a single number.
template <uint8_t kind, typename T, T initial>
struct MemoNumber {
    static constexpr uint8_t kKind = kind;
    T value = initial;
};

using MemoRotation = MemoNumber<0, int16_t, 0>;  // degrees, clockwise
using MemoFillColor = MemoNumber<3, uint32_t, 0xFFFFFFFF>;
using MemoFillBackColor = MemoNumber<4, uint32_t, 0xFFFFFFFF>;
using MemoFillPattern = MemoNumber<9, uint16_t, 0xFFFF>;  // 1..59
using MemoFillOpacity = MemoNumber<10, uint8_t, 255>;
using MemoLineDash = MemoNumber<11, uint8_t, 1>;      // pen style, 0 for no line
using MemoLineCompound = MemoNumber<12, uint8_t, 1>;  // 1..5, 0 for no line
using MemoLineBackColor = MemoNumber<14, uint32_t, 0xFFFFFFFF>;
using MemoLineWidth = MemoNumber<15, int16_t, 1>;
using MemoLinePattern = MemoNumber<21, int16_t, -1>;

struct MemoFlip {
    static constexpr uint8_t kKind = 1;
    bool vertical = false;
    bool horizontal = false;
};

struct MemoFill {
    enum Type : uint16_t { kNone = 0, kSolid = 1, kPattern = 2, kGradient = 3, kPicture = 4, kTexture = 5 };

    static constexpr uint8_t kKind = 2;
    uint16_t type = kNone;
    uint16_t flags = 0;  // 1: shaded by opacity
};

// The picture that fills a shape, or that a picture frame shows. Crops are thousandths of its size.
struct MemoShapePicture {
    static constexpr uint8_t kKind = 5;
    uint32_t value = 0;
    uint16_t picture = 0xFFFF;  // in MemoPage::m_Pictures, 0xFFFF for none
    uint16_t pictureKind = 0;   // 0: as the picture itself says
    uint32_t value2 = 0;
    uint32_t transparentColor = 0xFFFFFFFF;
    int32_t cropLeft = 0;
    int32_t cropTop = 0;
    int32_t cropRight = 0;
    int32_t cropBottom = 0;
    uint16_t colorMode = 0;
    uint16_t brightness = 0;
    uint16_t contrast = 0;
    uint16_t adjust4 = 0;
    uint16_t adjust3 = 0;
    uint32_t value3 = 0;
    bool isGreyscale = false;
    uint8_t value4 = 0;
    uint8_t layout = 0;
    bool isBlackAndWhite = false;
    uint8_t brushOption = 0;
    bool isFill = true;  // else the picture of a picture frame
};

struct MemoGradient {
    static constexpr uint8_t kKind = 6;
    uint8_t style = 0;    // 1..6
    uint8_t variant = 0;  // 1..4
};

struct MemoShadow {
    static constexpr uint8_t kKind = 7;
    uint8_t type = 0;   // 0 for none
    uint8_t style = 0;  // 1..20
    uint32_t color = 0;
    uint32_t color2 = 0;
    VxPoint offset;
    VxPoint offset2;
    std::array<int32_t, 4> scale{};  // 16.16: x to x, x to y, y to x, y to y
    VxPoint perspective;
    VxPoint origin;
    uint16_t weight = 0;
    uint8_t opacity = 255;
};

struct MemoAdjust {
    static constexpr uint8_t kKind = 8;
    uint8_t index = 0;  // 0..9
    int32_t value = 0;
};

struct MemoLineColor {
    static constexpr uint8_t kKind = 13;
    uint32_t color = 0xFFFFFFFF;
    uint16_t opacity = 255;  // not stored
};

// At the start (kind 16) or the end (17) of a line.
template <uint8_t kind>
struct MemoArrowhead {
    static constexpr uint8_t kKind = kind;
    uint8_t type = 0;
    uint8_t size = 0;
};
using MemoStartArrow = MemoArrowhead<16>;
using MemoEndArrow = MemoArrowhead<17>;

// The vertices of a freeform shape, in page coordinates.
struct MemoPoints {
    static constexpr uint8_t kKind = 18;
    uint8_t flag = 0;
    std::vector<VxPoint> points;
    int32_t value = 0;
};

// Text that is drawn as a shape.
struct TextEffectAttribute {
    static constexpr uint8_t kKind = 19;
    int16_t fontSize = 0;
    std::u16string faceName;  // up to 32 units are stored
    uint16_t value = 0;
    std::array<uint8_t, 4> styles{};
    uint32_t color = 0;
    std::u16string text;
    uint8_t mode = 0;
};

struct MemoNumbers {
    static constexpr uint8_t kKind = 20;
    std::vector<int32_t> values;
};

// A bullet or another symbol.
struct MemoSymbol {
    static constexpr uint8_t kKind = 22;
    uint8_t symbol = 1;
    uint32_t color = 0;
    int16_t parameter = 0;
};

// The geometry of a custom shape, with the values of Office drawing records. Empty parts are those of the
// preset shape.
struct MemoCustomGeometry {
    static constexpr uint8_t kKind = 25;

    struct Formula {
        uint16_t operation = 0;
        std::array<int16_t, 3> operands{};
    };
    struct Coordinate {
        // See ShapeCoordinate::Kind. Any other number is a plain position.
        enum Kind : uint16_t {
            kFormulaPosition = 1,
            kLength = 3,
            kFormulaLength = 4,
            kRaw = 5,
            kFormulaRaw = 6,
        };
        uint16_t kind = 0;
        int32_t value = 0;
    };
    struct Vertex {
        Coordinate x;
        Coordinate y;
    };
    struct Segment {
        uint16_t command = 0;
        uint16_t count = 0;
    };

    std::optional<VxRect> bounds;
    std::vector<Formula> formulas;
    std::vector<Vertex> vertices;
    std::vector<Segment> segments;
    std::optional<int32_t> stretchX;
    std::optional<int32_t> stretchY;
    std::vector<int32_t> shades;
};

using MemoAttribute =
    std::variant<MemoRotation, MemoFlip, MemoFill, MemoFillColor, MemoFillBackColor, MemoShapePicture,
                 MemoGradient, MemoShadow, MemoAdjust, MemoFillPattern, MemoFillOpacity, MemoLineDash,
                 MemoLineCompound, MemoLineColor, MemoLineBackColor, MemoLineWidth, MemoStartArrow,
                 MemoEndArrow, MemoPoints, TextEffectAttribute, MemoNumbers, MemoLinePattern, MemoSymbol,
                 MemoCustomGeometry>;

// Each attribute is one record. Unknown kinds are skipped.
std::vector<MemoAttribute> ReadMemoAttributes(ByteReader records);
void WriteMemoAttribute(CStream& target, const MemoAttribute& attribute);

}  // namespace kx
