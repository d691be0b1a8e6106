/*
 * Turns a text notation of shapes into formulas, operands and paths, and evaluates these for a
 * given size and adjust values. The parser goes through the text once and appends a formula for
 * each operation, so a formula refers only to earlier ones. Names exist only while parsing;
 * afterwards operands are constants, sizes, adjust numbers or formula numbers. `outline` and
 * `evaluateResults` set up the formulas anew for each call and leave the definition unchanged, so
 * one definition serves shapes of every size.
 */
#include "engine/shape/geometry/shape_definition.h"

#include <cmath>
#include <limits>
#include <string>

#include "engine/common/errors.h"
#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"

namespace kx {

namespace {

using Kind = ShapeOperand::Kind;

// Angles are in 60,000ths of a degree, and a number with the suffix `d` is multiplied by this:
// `90d` is 5400000.
constexpr int32_t kFineDegree = 60000;
constexpr int32_t kUnlimited = std::numeric_limits<int32_t>::max();

// How many operands one turn of a path command takes.
size_t OperandsOf(char command) {
    switch (command) {
        case 'M':
        case 'L':
            return 2;
        case 'Q':
        case 'A':
            return 4;
        case 'C':
            return 6;
        case 'Z':
            return 0;
        default:
            throw EngineError(kErrorCannotOpen, std::string("no path command: ") + command);
    }
}

// ---- Reading the notation

class Parser {
public:
    explicit Parser(std::string_view notation) : m_rest(notation) {}

    ShapeDefinition parse() {
        // Without a `text` line, the text area is the whole shape.
        m_shape.text = {0, 0, Kind::width, Kind::height};
        while (skipLineEnds()) {
            const std::string_view before = m_rest;
            const std::string_view word = takeWord();
            // A keyword followed by `=` is an ordinary guide name, so `text = w/2` defines a guide
            // called `text`.
            if (word == "adjust" && !isNext('=')) {
                readAdjusts();
            } else if (word == "text" && !isNext('=')) {
                for (ShapeOperand& side : m_shape.text) side = takeOperand();
            } else if (word == "handle" && !isNext('=')) {
                readHandle();
            } else if (word == "path" && !isNext('=')) {
                readPath();
            } else if (word == "becomes" && !isNext('=')) {
                do m_shape.results.push_back(takeSum());
                while (take(','));
            } else {
                // The word just taken is the name of the first guide, so it is put back for
                // `readGuides`.
                m_rest = before;
                readGuides();
            }
        }
        return std::move(m_shape);
    }

private:
    struct Name {
        std::string_view name;
        ShapeOperand operand;
    };

    // ---- Characters and words

    // Lines that begin with spaces go on with the one before.
    void skipSpaces() {
        while (!m_rest.empty() && (m_rest[0] == ' ' || m_rest.starts_with("\n "))) m_rest.remove_prefix(1);
    }
    // Unlike `skipSpaces`, this also passes plain line ends, so it belongs between statements
    // only. Returns false at the end of the notation, which ends parsing.
    bool skipLineEnds() {
        while (!m_rest.empty() && IsSpaceChar(m_rest[0])) m_rest.remove_prefix(1);
        return !m_rest.empty();
    }
    bool isNext(char c) {
        skipSpaces();
        return !m_rest.empty() && m_rest[0] == c;
    }
    // Skips spaces first, so after a result of false `m_rest[0]` exists and is not a space.
    // `readPath` and `isPathCommand` rely on this.
    bool atLineEnd() {
        skipSpaces();
        return m_rest.empty() || m_rest[0] == '\n';
    }
    // Consumes the character only if it is next; otherwise only spaces are skipped, so callers can
    // try one character after another.
    bool take(char c) {
        if (!isNext(c)) return false;
        m_rest.remove_prefix(1);
        return true;
    }
    void expect(char c) {
        if (!take(c)) fail();
    }
    [[noreturn]] void fail() const {
        throw EngineError(kErrorCannotOpen, "shape notation: " + std::string(m_rest.substr(0, 40)));
    }
    std::string_view takeWord() {
        skipSpaces();
        size_t length = 0;
        while (length < m_rest.size() && IsAsciiAlnum(m_rest[length])) ++length;
        if (length == 0) fail();
        const std::string_view word = m_rest.substr(0, length);
        m_rest.remove_prefix(length);
        return word;
    }

    // ---- Values

    ShapeOperand addFormula(ShapeOperation operation, ShapeOperand a, ShapeOperand b = 0,
                            ShapeOperand c = 0) {
        m_shape.formulas.push_back({operation, a, b, c});
        return {Kind::formula, static_cast<int32_t>(m_shape.formulas.size()) - 1};
    }

    static bool isNumber(std::string_view word) {
        if (word.back() == 'd') word.remove_suffix(1);
        return !word.empty() && word.find_first_not_of("0123456789") == word.npos;
    }

    // Numbers come first, so a name of digits alone could not be referred to. Names are searched
    // from the last to the first: a later definition hides an earlier one of the same name, and
    // any definition hides a built-in name such as `w`.
    ShapeOperand operandOf(std::string_view word) {
        if (isNumber(word)) return ParseDecimal(word) * (word.back() == 'd' ? kFineDegree : 1);
        for (size_t i = m_names.size(); i-- > 0;)
            if (m_names[i].name == word) return m_names[i].operand;
        return builtIn(word);
    }

    ShapeOperand builtIn(std::string_view word) {
        if (word == "l" || word == "t") return 0;
        if (word == "r" || word == "w") return Kind::width;
        if (word == "b" || word == "h") return Kind::height;
        if (word == "hc") return addFormula(ShapeOperation::product, Kind::width, 1, 2);
        if (word == "vc") return addFormula(ShapeOperation::product, Kind::height, 1, 2);
        if (word == "ss") return addFormula(ShapeOperation::minimum, Kind::width, Kind::height);
        // The rest are fractions: `wd2` is half the width and `ssd8` an eighth of the shorter
        // side. The first `d` separates the base, which may itself be a defined name, from the
        // divisor.
        const size_t divisor = word.find('d') + 1;
        if (divisor == 0 || divisor == word.size() || !isNumber(word.substr(divisor))) fail();
        return addFormula(ShapeOperation::product, operandOf(word.substr(0, divisor - 1)), 1,
                          ParseDecimal(word.substr(divisor)));
    }

    // A name or a number, as in a path.
    ShapeOperand takeOperand() {
        // Operators are not read here, because the operands of a path are separated by spaces
        // alone: `10 -5` is two operands, but a subtraction in `takeSum`. A negated number stays a
        // constant, which `readAdjusts` needs; any other operand is subtracted from 0 by a
        // formula.
        if (!take('-')) return operandOf(takeWord());
        const ShapeOperand operand = operandOf(takeWord());
        return operand.kind == Kind::constant ? ShapeOperand(-operand.value)
                                              : addFormula(ShapeOperation::sum, 0, 0, operand);
    }

    ShapeOperand takeSum() {
        // A leading minus is left for the loop, which subtracts the whole product from 0: `-a*b+c`
        // is (0 - a*b) + c. After another operator a minus needs parentheses, as in `a*(-b)`,
        // since `takeFactor` accepts no sign.
        ShapeOperand left = isNext('-') ? ShapeOperand(0) : takeProduct();
        for (;;) {
            if (take('+'))
                left = addFormula(ShapeOperation::sum, left, takeProduct());
            else if (take('-'))
                left = addFormula(ShapeOperation::sum, left, 0, takeProduct());
            else
                return left;
        }
    }

    // Binds more tightly than the sums and works from left to right: `a/b*c` is (a/b)*c. A
    // quotient is a sum divided by the third operand, with 0 as the second summand.
    ShapeOperand takeProduct() {
        ShapeOperand left = takeFactor();
        for (;;) {
            if (take('*'))
                left = addFormula(ShapeOperation::product, left, takeFactor());
            else if (take('/'))
                left = addFormula(ShapeOperation::sumQuotient, left, 0, takeFactor());
            else
                return left;
        }
    }

    ShapeOperand takeFactor() {
        if (take('(')) {
            const ShapeOperand inner = takeSum();
            expect(')');
            return inner;
        }
        const std::string_view word = takeWord();
        // Only the parenthesis makes a word a function, so a guide may be called `min` and still
        // be used without one.
        return take('(') ? takeCall(word) : operandOf(word);
    }

    // The opening parenthesis has already been taken. A fourth argument is an error, but the count
    // is not compared with what the function needs. Each argument is a full sum, so calls can be
    // nested and arguments may begin with a minus.
    ShapeOperand takeCall(std::string_view function) {
        std::array<ShapeOperand, 3> arguments;
        size_t count = 0;
        do {
            if (count == arguments.size()) fail();
            arguments[count++] = takeSum();
        } while (take(','));
        expect(')');

        struct Function {
            std::string_view name;
            ShapeOperation operation;
        };
        static constexpr Function kFunctions[] = {
            {"min", ShapeOperation::minimum},   {"max", ShapeOperation::maximum},
            {"abs", ShapeOperation::absolute},  {"sqrt", ShapeOperation::squareRoot},
            {"if", ShapeOperation::choice},     {"pin", ShapeOperation::pin},
            {"length", ShapeOperation::length}, {"angle", ShapeOperation::fineAngle},
        };
        for (const Function& one : kFunctions)
            if (one.name == function)
                return addFormula(one.operation, arguments[0], arguments[1], arguments[2]);
        // The trigonometric operations take a factor before the angle. It is 1 here, as the
        // notation multiplies outside the call: `w*sin(a)`.
        if (function == "sin") return addFormula(ShapeOperation::fineSine, 1, arguments[0]);
        if (function == "cos") return addFormula(ShapeOperation::fineCosine, 1, arguments[0]);
        if (function == "tan") return addFormula(ShapeOperation::fineTangent, 1, arguments[0]);
        fail();
    }

    // ---- Lines

    void readAdjusts() {
        do {
            const std::string_view name = takeWord();
            expect('=');
            // The index is the size before the default is added, so the two statements must keep
            // this order. It is also the adjust's position in the values given to `outline`.
            m_names.push_back({name, {Kind::adjust, static_cast<int32_t>(m_shape.adjusts.size())}});
            // Only the operand's value is kept, so a default has to be a number, with a sign or
            // the suffix `d` if needed.
            m_shape.adjusts.push_back(takeOperand().value);
        } while (take(','));
    }

    void readGuides() {
        do {
            const std::string_view name = takeWord();
            expect('=');
            // The sum is read before the name is added, so `x = x + 1` uses the previous `x` and
            // then hides it.
            m_names.push_back({name, takeSum()});
        } while (take(';'));
    }

    // Reads a position and, after the colon, the adjusts that dragging changes, as in `handle x1
    // t: x adj 0 50000`. Several are separated by commas.
    void readHandle() {
        using Direction = AdjustHandle::Direction;
        ShapeDefinition::Handle handle;
        handle.x = takeOperand();
        handle.y = takeOperand();
        expect(':');
        do {
            const std::string_view word = takeWord();
            const Direction direction = word == "x"        ? Direction::x
                                        : word == "y"      ? Direction::y
                                        : word == "radius" ? Direction::radius
                                                           : Direction::angle;
            const ShapeOperand adjust = takeOperand();
            // Only a name from an `adjust` line will do, since the operand's value is stored as
            // the number of the adjust.
            if (adjust.kind != Kind::adjust) fail();
            // Limits are given as a pair or not at all; without them the range is practically
            // unbounded.
            const bool isLimited = !atLineEnd() && !isNext(',');
            const ShapeOperand minimum = isLimited ? takeOperand() : ShapeOperand(-kUnlimited);
            const ShapeOperand maximum = isLimited ? takeOperand() : ShapeOperand(kUnlimited);
            handle.ranges.push_back({direction, static_cast<uint8_t>(adjust.value), minimum, maximum});
        } while (take(','));
        m_shape.handles.push_back(std::move(handle));
    }

    void readPath() {
        ShapeDefinition::Path path;
        while (!take(':')) {
            const std::string_view word = takeWord();
            // Two numbers before the colon are the size of the path's own coordinate system, which
            // `DrawPath` scales to the shape.
            if (isNumber(word)) {
                path.width = ParseDecimal(word);
                path.height = ParseDecimal(takeWord());
            } else if (word == "unstroked") {
                path.stroked = false;
            } else {
                path.fill = fillOf(word);
            }
        }
        while (!atLineEnd()) {
            const char command = m_rest[0];
            m_rest.remove_prefix(1);
            const size_t count = OperandsOf(command);
            // A command letter applies to all the operands up to the next one: `L 0 0 10 10` is
            // stored as two `L` commands with two operands each. `Z` takes none and must leave the
            // loop at once, or it would repeat without consuming anything.
            do {
                path.commands.push_back(command);
                for (size_t i = 0; i < count; ++i) path.operands.push_back(takeOperand());
            } while (count > 0 && !atLineEnd() && !isPathCommand());
        }
        m_shape.paths.push_back(std::move(path));
    }

    // Only the commands are single capital letters.
    bool isPathCommand() const {
        // The next character tells a command from a name: `L` is a command, `L1` an operand. So a
        // space has to follow a later command letter, and a guide named by a single capital could
        // be taken for a command.
        return m_rest[0] >= 'A' && m_rest[0] <= 'Z' && (m_rest.size() == 1 || !IsAsciiAlnum(m_rest[1]));
    }

    PathFill fillOf(std::string_view word) const {
        if (word == "unfilled") return PathFill::none;
        if (word == "darken") return PathFill::darken;
        if (word == "darkenLess") return PathFill::darkenLess;
        if (word == "lighten") return PathFill::lighten;
        if (word == "lightenLess") return PathFill::lightenLess;
        fail();
    }

    ShapeDefinition m_shape;
    std::string_view m_rest;
    std::vector<Name> m_names;
};

// ---- Drawing it

// Angles of arcs are seen from the centre; this is the ellipse's own parameter, in degrees of the same turn.
double ParameterOf(double fineAngle, double radiusX, double radiusY) {
    const double degrees = fineAngle / kFineDegree;
    if (radiusX == 0 || radiusY == 0) return degrees;  // from the centre of a flat one all is seen at one angle
    const double seen = DegToRad(degrees);
    // The point at parameter t is (radiusX * cos t, radiusY * sin t), which gives this tangent.
    // With radii 2 and 1, an angle of 45 degrees becomes about 63.4.
    const double parameter = RadToDeg(std::atan2(radiusX * std::sin(seen), radiusY * std::cos(seen)));
    // The arc tangent is between -180 and 180, so whole turns are added to come nearest to the
    // original angle: 270 gives -90, then 270 again. Without them a sweep could change its length
    // or direction.
    return parameter + std::round((degrees - parameter) / 360) * 360;
}

// Keeps infinities and NaN, for example from a division by zero in a formula, out of the outline.
double FiniteOrZero(double value) { return std::isfinite(value) ? value : 0; }

OutlinePath DrawPath(const ShapeDefinition::Path& path, ShapeFormulas& formulas, double width,
                     double height) {
    OutlinePath result;
    result.fill = path.fill;
    result.stroked = path.stroked;
    // A path without its own size is already in the units of the shape. With a path width of 100
    // and a shape width of 250, x = 40 becomes 100.
    const double scaleX = path.width > 0 ? width / path.width : 1;
    const double scaleY = path.height > 0 ? height / path.height : 1;

    auto next = path.operands.begin();
    auto value = [&] { return FiniteOrZero(formulas.operandValue(*next++)); };
    auto point = [&] {
        // `value` advances through the operands, so the order of calls matters. Separate
        // declarators are evaluated in turn, whereas the order of function arguments is
        // unspecified; this is also why control points get variables of their own below.
        const double x = value() * scaleX, y = value() * scaleY;
        return ShapePoint{x, y};
    };
    for (char command : path.commands) {
        switch (command) {
            case 'M':
                result.moveTo(point());
                break;
            case 'L':
                result.lineTo(point());
                break;
            case 'C': {
                const ShapePoint control1 = point(), control2 = point();
                result.curveTo(control1, control2, point());
                break;
            }
            case 'Q': {
                const ShapePoint control = point();
                result.quadraticTo(control, point());
                break;
            }
            case 'A': {
                double radiusX = value(), radiusY = value();
                const double angle = value(), sweep = value();
                // The angles are seen in the path's own coordinates, so they are converted with
                // the radii before scaling. The parameter itself does not change when the axes are
                // stretched.
                const double start = ParameterOf(angle, radiusX, radiusY);
                const double end = ParameterOf(angle + sweep, radiusX, radiusY);
                radiusX *= scaleX;
                radiusY *= scaleY;
                // An arc starts at the current point, and its centre follows from that: from (0,
                // 50), with radii of 50 and a start of 180 degrees, the offset is (-50, 0) and the
                // centre (50, 50).
                const ShapePoint from = result.current(), offset = ellipsePoint({}, radiusX, radiusY, start);
                result.arcTo({from.x - offset.x, from.y - offset.y}, radiusX, radiusY, start, end - start);
                break;
            }
            case 'Z':
                result.close();
                break;
        }
    }
    return result;
}

}  // namespace

ShapeDefinition ShapeDefinition::parse(std::string_view notation) { return Parser(notation).parse(); }

ShapeOutline ShapeDefinition::outline(double width, double height, std::span<const int32_t> values) const {
    ShapeFormulas evaluated(formulas, {.width = width, .height = height, .adjusts = values});
    auto valueOf = [&](const ShapeOperand& operand) { return FiniteOrZero(evaluated.operandValue(operand)); };

    ShapeOutline result;
    // The text area and handles are in units of the shape; the size of a path's coordinate system
    // does not affect them.
    result.text = {valueOf(text[0]), valueOf(text[1]), valueOf(text[2]), valueOf(text[3])};
    for (const Handle& handle : handles) {
        AdjustHandle& placed = result.handles.emplace_back();
        placed.position = {valueOf(handle.x), valueOf(handle.y)};
        for (const Handle::Range& range : handle.ranges)
            placed.ranges.push_back(
                {range.direction, range.adjust, valueOf(range.minimum), valueOf(range.maximum)});
    }
    for (const Path& path : paths) result.paths.push_back(DrawPath(path, evaluated, width, height));
    return result;
}

// Evaluates the sums of the `becomes` lines, in the order of the notation, and converts them to
// integers.
std::vector<int32_t> ShapeDefinition::evaluateResults(double width, double height,
                                                      std::span<const int32_t> values) const {
    ShapeFormulas evaluated(formulas, {.width = width, .height = height, .adjusts = values});
    std::vector<int32_t> converted;
    for (const ShapeOperand& result : results) converted.push_back(ToInt(evaluated.operandValue(result)));
    return converted;
}

}  // namespace kx
