// The formulas of shape definitions, which refer to the shape's size, its adjust values and each other.
// Documents contain such tables for custom shapes; the presets also use them (shape_definition.h).
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace kx {

// The operands are a, b and c. Angles are in degrees, except for the last four, which use 60,000ths of a
// degree and are never stored in documents.
enum class ShapeOperation : uint16_t {
    sum = 0,                // a + b - c
    product = 1,            // a * b / c; a constant 0 or 1 for c doesn't divide
    middle = 2,             // (a + b) / 2
    absolute = 3,           // of a
    minimum = 4,            // of a and b
    maximum = 5,            // of a and b
    choice = 6,             // b if a > 0, else c
    length = 7,             // of the vector (a, b, c)
    angle = 8,              // of the point (a, b)
    sine = 9,               // a * sin b
    cosine = 10,            // a * cos b
    cosineOfPoint = 11,     // a * cos of the angle of (b, c)
    sineOfPoint = 12,       // a * sin of the angle of (b, c)
    squareRoot = 13,        // of a
    sumToo = 14,            // as sum
    ellipse = 15,           // c * sqrt(1 - (a / b)^2)
    tangentOfRadians = 16,  // a * tan b
    sumQuotient = 17,       // (a + b) / c
    angleInRadians = 18,    // of the point (a, b)
    sineOfRadians = 19,     // a * sin b
    pin = 20,               // b, kept between a and c
    cosineOfRadians = 21,   // a * cos b
    tangent = 22,           // a * tan b
    fixedSum = 23,          // a + (b - c) * 65536
    sineOfFixed = 24,       // a * sin b, where b is 16.16
    cosineOfFixed = 25,     // a * cos b, where b is 16.16
    otherLeg = 128,         // sqrt(c^2 - a^2)
    turnedX = 129,          // x of (a, b) turned by c about (10800, 10800)
    turnedY = 130,          // y of the same

    fineAngle = 256,  // of the point (a, b)
    fineSine,         // a * sin b
    fineCosine,       // a * cos b
    fineTangent,      // a * tan b
};

struct ShapeOperand {
    enum class Kind : uint8_t {
        constant,
        formula,  // by its index
        adjust,   // by its index
        width,    // of the frame that the shape is defined in
        height,
        stretchedWidth,  // the same with the aspect ratio of the shape
        stretchedHeight,
        scaleX,  // from the frame to the shape
        scaleY,
        pi,
    };
    Kind kind = Kind::constant;
    int32_t value = 0;

    constexpr ShapeOperand() = default;
    constexpr ShapeOperand(int32_t constant) : value(constant) {}
    constexpr ShapeOperand(Kind operandKind, int32_t index = 0) : kind(operandKind), value(index) {}
    // Decodes an operand of a document.
    static ShapeOperand fromRecord(int16_t word, bool isReference);

    friend bool operator==(const ShapeOperand&, const ShapeOperand&) = default;
};

struct ShapeFormula {
    ShapeOperation operation = ShapeOperation::sum;
    ShapeOperand a;
    ShapeOperand b;
    ShapeOperand c;

    // Four words: the operation, with a bit for each operand that is a reference, then the operands.
    static ShapeFormula fromRecord(uint16_t operation, int16_t a, int16_t b, int16_t c);
};

// The values that formulas refer to.
struct ShapeFrame {
    double width = 0;
    double height = 0;
    double stretchX = 1;
    double stretchY = 1;
    double scaleX = 1;
    double scaleY = 1;
    std::span<const int32_t> adjusts;
};

// Evaluates each formula once, on demand. Circular and invalid references give 0. Results may be infinite or
// NaN if a document divides by zero.
class ShapeFormulas {
public:
    ShapeFormulas(std::span<const ShapeFormula> formulas, const ShapeFrame& frame)
        : m_formulas(formulas), m_frame(frame), m_results(formulas.size()) {}

    double formulaValue(size_t index);
    double operandValue(const ShapeOperand& operand);

private:
    struct Result {
        enum class State : uint8_t { unknown, evaluating, known } state = State::unknown;
        double value = 0;
    };

    double evalShapeFormula(const ShapeFormula& formula);

    std::span<const ShapeFormula> m_formulas;
    ShapeFrame m_frame;
    std::vector<Result> m_results;
    int m_depth = 0;
};

}  // namespace kx
