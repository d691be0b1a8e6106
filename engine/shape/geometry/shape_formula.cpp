/*
 * Evaluates tables of formulas that refer to each other, and decodes them from document records. A
 * caller asks for an operand or for a formula by index; operandValue and formulaValue then call
 * each other through evalShapeFormula, so that what is needed is computed first, whatever its
 * place in the table. m_results keeps finished values and marks those in progress, which ends
 * circular references, and m_depth limits the recursion.
 */
#include "engine/shape/geometry/shape_formula.h"

#include <cmath>

#include "engine/common/maths.h"

namespace kx {

namespace {

constexpr double kFineDegree = 60000;
constexpr double kFixedOne = 65536;
constexpr double kFrameCentre = 10800;
// A document may chain its formulas as long as its table is; the stack is not that deep.
constexpr int kDeepest = 500;

double SineOfDegrees(double degrees) { return std::sin(DegToRad(degrees)); }
double CosineOfDegrees(double degrees) { return std::cos(DegToRad(degrees)); }

}  // namespace

ShapeOperand ShapeOperand::fromRecord(int16_t word, bool isReference) {
    // The larger ones are the numbers of the shape's properties ([MS-ODRAW] 2.3.6).
    enum Reference : int16_t {
        kScaleX = 1,
        kScaleY = 2,
        kPi = 3,
        kWidth = 11,
        kHeight = 12,
        kGeoLeft = 320,
        kGeoTop = 321,
        kGeoRight = 322,
        kGeoBottom = 323,
        kFirstAdjust = 327,
        kLastAdjust = 336,
        kFormulaMark = 0x400,
    };
    if (!isReference) return word;
    // The formula bit is tested before the numbers, and the low eight bits are the index: 0x402 is
    // formula 2, while 328 is adjust value 1 and 322 the stretched width. A number that is not
    // known here stays a constant.
    if (word & kFormulaMark) return {Kind::formula, word & 0xFF};
    if (word >= kFirstAdjust && word <= kLastAdjust) return {Kind::adjust, word - kFirstAdjust};
    switch (word) {
        case kScaleX:
            return Kind::scaleX;
        case kScaleY:
            return Kind::scaleY;
        case kPi:
            return Kind::pi;
        case kWidth:
            return Kind::width;
        case kHeight:
            return Kind::height;
        case kGeoLeft:
        case kGeoTop:
            return 0;
        case kGeoRight:
            return Kind::stretchedWidth;
        case kGeoBottom:
            return Kind::stretchedHeight;
        default:
            return word;
    }
}

ShapeFormula ShapeFormula::fromRecord(uint16_t operation, int16_t a, int16_t b, int16_t c) {
    constexpr uint16_t kOperation = 0xFF, kRefersInA = 0x2000, kRefersInB = 0x4000, kRefersInC = 0x8000;
    // Only the low byte is the operation, so the fine operations from 256 on can't come from a
    // record. With 0x6001, the result is a product whose a and b are references and whose c is a
    // plain number. A code without an enumerator is kept, and evaluates to 0.
    return {static_cast<ShapeOperation>(operation & kOperation),
            ShapeOperand::fromRecord(a, operation & kRefersInA),
            ShapeOperand::fromRecord(b, operation & kRefersInB),
            ShapeOperand::fromRecord(c, operation & kRefersInC)};
}

double ShapeFormulas::operandValue(const ShapeOperand& operand) {
    using Kind = ShapeOperand::Kind;
    switch (operand.kind) {
        case Kind::constant:
            return operand.value;
        case Kind::formula:
            // A negative index becomes a huge one by the cast, and fails the bounds check in
            // formulaValue just as one beyond the table does.
            return formulaValue(static_cast<size_t>(operand.value));
        case Kind::adjust:
            return static_cast<size_t>(operand.value) < m_frame.adjusts.size()
                       ? m_frame.adjusts[static_cast<size_t>(operand.value)]
                       : 0;
        case Kind::width:
            return m_frame.width;
        case Kind::height:
            return m_frame.height;
        case Kind::stretchedWidth:
            return m_frame.width * m_frame.stretchX;
        case Kind::stretchedHeight:
            return m_frame.height * m_frame.stretchY;
        case Kind::scaleX:
            return m_frame.scaleX;
        case Kind::scaleY:
            return m_frame.scaleY;
        case Kind::pi:
            return kPi;
    }
    return 0;
}

double ShapeFormulas::formulaValue(size_t index) {
    if (index >= m_formulas.size()) return 0;
    Result& result = m_results[index];
    // A formula that is still being evaluated, or lies too deep, gives its initial 0. Take formula
    // 0 = formula 1 + 5 and formula 1 = formula 0: asked for 0 first, they become 5 and 0; asked
    // for 1 first, both become 5. One that was too deep stays unknown and can be computed by a
    // later, shallower call.
    if (result.state == Result::State::unknown && m_depth < kDeepest) {
        result.state = Result::State::evaluating;
        ++m_depth;
        result.value = evalShapeFormula(m_formulas[index]);
        --m_depth;
        result.state = Result::State::known;
    }
    return result.value;
}

double ShapeFormulas::evalShapeFormula(const ShapeFormula& formula) {
    const double a = operandValue(formula.a);
    // Only the chosen branch is evaluated, because the other may be circular.
    if (formula.operation == ShapeOperation::choice) return operandValue(a > 0 ? formula.b : formula.c);
    const double b = operandValue(formula.b), c = operandValue(formula.c);
    switch (formula.operation) {
        case ShapeOperation::sum:
        case ShapeOperation::sumToo:
            return a + b - c;
        case ShapeOperation::product:
            // This compares the operand, not its value: a constant 0 leaves out the division, but
            // a reference that evaluates to 0 does divide, giving an infinity or NaN.
            return formula.c == ShapeOperand(0) ? a * b : a * b / c;
        case ShapeOperation::middle:
            return (a + b) / 2;
        case ShapeOperation::absolute:
            return std::fabs(a);
        case ShapeOperation::minimum:
            return a < b ? a : b;
        case ShapeOperation::maximum:
            return a > b ? a : b;
        case ShapeOperation::length:
            return std::sqrt(a * a + b * b + c * c);
        case ShapeOperation::angle:
            return RadToDeg(std::atan2(b, a));
        case ShapeOperation::sine:
            return a * SineOfDegrees(b);
        case ShapeOperation::cosine:
            return a * CosineOfDegrees(b);
        case ShapeOperation::cosineOfPoint:
            // The angle is that of the point, so for (3, 4) the factor is 0.6 here and 0.8 for the
            // sine.
            return a * std::cos(std::atan2(c, b));
        case ShapeOperation::sineOfPoint:
            return a * std::sin(std::atan2(c, b));
        case ShapeOperation::squareRoot:
            return std::sqrt(a);
        case ShapeOperation::ellipse:
            return c * std::sqrt(1 - (a / b) * (a / b));
        case ShapeOperation::tangentOfRadians:
            return a * std::tan(b);
        case ShapeOperation::sumQuotient:
            return (a + b) / c;
        case ShapeOperation::angleInRadians:
            return std::atan2(b, a);
        case ShapeOperation::sineOfRadians:
            return a * std::sin(b);
        case ShapeOperation::pin:
            // The lower limit wins if the limits cross: for a = 10, b = 5 and c = 3 the result is
            // 10.
            return a > b ? a : b > c ? c : b;
        case ShapeOperation::cosineOfRadians:
            return a * std::cos(b);
        case ShapeOperation::tangent:
            return a * std::tan(DegToRad(b));
        case ShapeOperation::fixedSum:
            return a + (b - c) * kFixedOne;
        case ShapeOperation::sineOfFixed:
            return a * SineOfDegrees(b / kFixedOne);
        case ShapeOperation::cosineOfFixed:
            return a * CosineOfDegrees(b / kFixedOne);
        case ShapeOperation::otherLeg:
            return std::sqrt(c * c - a * a);
        case ShapeOperation::turnedX:
            // With y pointing down this turns counter-clockwise: (21600, 10800) turned by 90 gives
            // (10800, 0).
            return kFrameCentre + (a - kFrameCentre) * CosineOfDegrees(c) +
                   (b - kFrameCentre) * SineOfDegrees(c);
        case ShapeOperation::turnedY:
            return kFrameCentre + (b - kFrameCentre) * CosineOfDegrees(c) -
                   (a - kFrameCentre) * SineOfDegrees(c);
        case ShapeOperation::fineAngle:
            return RadToDeg(std::atan2(b, a)) * kFineDegree;
        case ShapeOperation::fineSine:
            return a * SineOfDegrees(b / kFineDegree);
        case ShapeOperation::fineCosine:
            return a * CosineOfDegrees(b / kFineDegree);
        case ShapeOperation::fineTangent:
            return a * std::tan(DegToRad(b / kFineDegree));
        case ShapeOperation::choice:
            break;
    }
    return 0;  // an operation that documents don't have
}

}  // namespace kx
