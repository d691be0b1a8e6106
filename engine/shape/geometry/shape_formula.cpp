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
    constexpr int kFormulaMark = 0x400, kFirstAdjust = 327, kLastAdjust = 336;
    if (!isReference) return word;
    if (word & kFormulaMark) return {Kind::formula, word & 0xFF};
    if (word >= kFirstAdjust && word <= kLastAdjust) return {Kind::adjust, word - kFirstAdjust};
    switch (word) {
        case 1:
            return Kind::scaleX;
        case 2:
            return Kind::scaleY;
        case 3:
            return Kind::pi;
        case 11:
            return Kind::width;
        case 12:
            return Kind::height;
        case 320:
        case 321:
            return 0;
        case 322:
            return Kind::stretchedWidth;
        case 323:
            return Kind::stretchedHeight;
        default:
            return word;
    }
}

ShapeFormula ShapeFormula::fromRecord(uint16_t operation, int16_t a, int16_t b, int16_t c) {
    return {static_cast<ShapeOperation>(operation & 0xFF), ShapeOperand::fromRecord(a, operation & 0x2000),
            ShapeOperand::fromRecord(b, operation & 0x4000), ShapeOperand::fromRecord(c, operation & 0x8000)};
}

double ShapeFormulas::operandValue(const ShapeOperand& operand) {
    using Kind = ShapeOperand::Kind;
    switch (operand.kind) {
        case Kind::constant:
            return operand.value;
        case Kind::formula:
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
    if (result.state == Result::State::unknown && m_depth < kDeepest) {
        result.state = Result::State::evaluating;
        ++m_depth;
        result.value = evaluate(m_formulas[index]);
        --m_depth;
        result.state = Result::State::known;
    }
    return result.value;
}

double ShapeFormulas::evaluate(const ShapeFormula& formula) {
    const double a = operandValue(formula.a);
    // Only the chosen branch is looked at: the other may lead back here.
    if (formula.operation == ShapeOperation::choice) return operandValue(a > 0 ? formula.b : formula.c);
    const double b = operandValue(formula.b), c = operandValue(formula.c);
    switch (formula.operation) {
        case ShapeOperation::sum:
        case ShapeOperation::sumToo:
            return a + b - c;
        case ShapeOperation::product:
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
