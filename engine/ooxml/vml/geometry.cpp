/*
 * Translates VML paths, formulas and polylines to a CustomGeometry of vertices, segments and
 * formulas. A path is read as letters followed by parameters, which GeometryBuilder turns into
 * vertices and a segment for the outline. Where a value depends on a formula or adjust value, it
 * can't be calculated here, so auxiliary formulas are appended and referred to by index. The frame
 * must be set first, then the formulas converted, then the path.
 */
#include "engine/ooxml/vml/geometry.h"

#include <algorithm>

#include "engine/ooxml/vml/style.h"
#include "engine/shape/geometry/custom_geometry.h"

namespace kx::vml {

namespace {

using Op = ShapeOperation;
using Kind = ShapeOperand::Kind;
using Coordinate = ShapeCoordinate::Kind;

constexpr int32_t kFixedOne = 65536;  // angles are degrees in 16.16 fixed point

// The number of points fixes how many parameters one repetition takes, two for each point; angles
// and radii count in pairs as well. Relative commands share the segment of their absolute twin, as
// addPoints resolves the offsets.
struct Command {
    PathSegment::Command segment;
    size_t points;  // for one repetition of the command
    bool isRelative = false;
};

// clang-format off
constexpr Named<Command> kCommands[] = {
    {"m", {PathSegment::moveTo, 1}}, {"t", {PathSegment::moveTo, 1, true}},
    {"l", {PathSegment::lineTo, 1}}, {"r", {PathSegment::lineTo, 1, true}},
    {"c", {PathSegment::curveTo, 3}}, {"v", {PathSegment::curveTo, 3, true}},
    {"al", {PathSegment::arcByAngles, 3}}, {"ae", {PathSegment::arcByAnglesToo, 3}},
    {"ar", {PathSegment::arcByPoints, 4}}, {"at", {PathSegment::arcByPointsToo, 4}},
    {"wr", {PathSegment::clockwiseByPoints, 4}}, {"wa", {PathSegment::clockwiseByPointsToo, 4}},
    {"qx", {PathSegment::quadrantX, 1}}, {"qy", {PathSegment::quadrantY, 1}},
    {"x", {PathSegment::close, 0}}, {"e", {PathSegment::endPath, 0}},
    {"nf", {PathSegment::noFill, 0}}, {"ns", {PathSegment::noStroke, 0}}};

// "sum" needs no row, because parseFormula falls back to it. "val" relies on this too: its missing
// arguments are 0, so the sum is its first argument.
constexpr Named<Op> kOperations[] = {
    {"prod", Op::product}, {"product", Op::product}, {"mid", Op::middle}, {"abs", Op::absolute},
    {"min", Op::minimum}, {"max", Op::maximum}, {"if", Op::choice}, {"mod", Op::length},
    {"atan2", Op::angle}, {"sin", Op::sineOfFixed}, {"cos", Op::cosineOfFixed}, {"tan", Op::tangent},
    {"cosatan2", Op::cosineOfPoint}, {"sinatan2", Op::sineOfPoint}, {"sqrt", Op::squareRoot},
    {"sumangle", Op::fixedSum}, {"ellipse", Op::ellipse}};
// clang-format on

bool IsLetter(char letter) { return letter >= 'a' && letter <= 'z'; }

// A number, "@n" for the result of a formula, or "#n" for an adjust value.
ShapeOperand ParsePathParam(std::string_view text) {
    // The lower bound of 0 keeps a negative index out; an unreadable one becomes 0.
    if (text.starts_with('@') || text.starts_with('#'))
        return {text.front() == '@' ? Kind::formula : Kind::adjust,
                ParseBounded(text.substr(1), 0).value_or(0)};
    return ParseBounded(text).value_or(0);
}

// Missing numbers between commas are 0.
std::vector<ShapeOperand> TakeParameters(std::string_view& path) {
    // Consumes `path` up to the next lower-case letter or its end. "5,,7" gives 5, 0, 7, and "5,"
    // gives 5, 0. Blanks separate numbers but stand for none, so "5 , 7" is just 5, 7.
    std::vector<ShapeOperand> parameters;
    bool afterNumber = false, afterComma = false;
    while (!path.empty() && !IsLetter(path.front())) {
        size_t length = 1;
        if (path.front() == ',') {
            if (!afterNumber) parameters.emplace_back(0);
            afterNumber = false;
            afterComma = true;
        } else if (path.front() > ' ') {
            // The search starts at the second character, so a sign, "@" or "#" is accepted only at
            // the front and otherwise begins the next parameter: "10-5@2" is 10, -5 and formula 2.
            length = std::min(path.find_first_not_of("0123456789.", 1), path.size());
            parameters.push_back(ParsePathParam(path.substr(0, length)));
            afterNumber = true;
            afterComma = false;
        }
        path.remove_prefix(length);
    }
    if (afterComma) parameters.emplace_back(0);
    return parameters;
}

// Appends to a geometry owned by the caller, which must outlive the builder.
class GeometryBuilder {
public:
    explicit GeometryBuilder(CustomGeometry& geometry) : m_geometry(geometry) {}

    // The file's formulas keep their indexes; auxiliary formulas are added after them.
    void convertVmlFormulas(std::span<const std::string> texts) {
        // Reserves the indexes of the file's formulas before an auxiliary one is added. With two
        // texts, the first auxiliary formula gets index 2, and "@1" still means the second text.
        m_geometry.formulas.resize(texts.size());
        for (size_t i = 0; i < texts.size(); ++i) {
            // parseFormula may append to the same vector and move its elements, so the slot is
            // looked up only after it has returned.
            const ShapeFormula formula = parseFormula(texts[i]);
            m_geometry.formulas[i] = formula;
        }
    }

    void convertVmlPath(std::string_view path) {
        // Drops numbers before the first command. From here on the path is empty or begins with a
        // letter.
        TakeParameters(path);
        while (!path.empty()) {
            // Commands may be written without separators, so the first letter must tell the
            // length: "nfe" is "nf" and "e", while "xe" is "x" and "e".
            const bool hasTwoLetters = std::string_view("ahnqw").find(path.front()) != std::string_view::npos;
            const std::string_view name = path.substr(0, hasTwoLetters ? 2 : 1);
            path.remove_prefix(name.size());
            // Taken even if the command turns out to be unknown, so that its numbers are not left
            // in front of the next one.
            std::vector<ShapeOperand> parameters = TakeParameters(path);
            if (std::optional<Command> command = ValueOfName(kCommands, name))
                add(*command, std::move(parameters));
        }
    }

private:
    // The returned index stays valid because formulas are only appended from here on, never
    // removed or reordered.
    ShapeOperand compute(const ShapeFormula& formula) {
        m_geometry.formulas.push_back(formula);
        return {Kind::formula, static_cast<int32_t>(m_geometry.formulas.size() - 1)};
    }

    ShapeOperand parseFormulaArg(std::string_view text) {
        const ShapeRect& frame = m_geometry.frame;
        if (text == "width" || text == "w") return Kind::width;
        if (text == "height" || text == "h") return Kind::height;
        // The centres are worked out at once from the frame and become constants: 10800 for a
        // frame from 0 to 21600. This is why the frame must be set before the formulas are
        // converted.
        if (text == "xcenter") return ToInt((frame.left + frame.right) / 2);
        if (text == "ycenter") return ToInt((frame.top + frame.bottom) / 2);
        return ParsePathParam(text);
    }

    ShapeFormula parseFormula(std::string_view text) {
        ShapeFormula formula{ValueOfName(kOperations, TakeField(text, " ")).value_or(Op::sum)};
        // TakeField shortens the text, so the order of this list is the order of the arguments.
        for (ShapeOperand* argument : {&formula.a, &formula.b, &formula.c})
            *argument = parseFormulaArg(TakeField(text, " ,"));
        // The file gives the angle in fixed point; dividing by 65536 makes it degrees for this
        // operation.
        if (formula.operation == Op::tangent) formula.b = compute({Op::product, formula.b, 1, kFixedOne});
        // The reverse case: the angle itself becomes an auxiliary formula, and the file's index
        // gets the product that scales it to fixed point, as other formulas expect it.
        if (formula.operation == Op::angle) return {Op::product, compute(formula), kFixedOne, 1};
        return formula;
    }

    void add(const Command& command, std::vector<ShapeOperand> parameters) {
        if (command.points == 0) return appendPathCommand(command.segment, 0);
        const size_t perTurn = command.points * 2;
        // Rounds up to whole repetitions, at least one, and fills up with zeros. Five numbers
        // after "l" become six, so three points; "c" without numbers becomes a curve with six
        // zeros.
        parameters.resize(std::max((parameters.size() + perTurn - 1) / perTurn, size_t{1}) * perTurn);
        for (size_t first = 0; first < parameters.size(); first += perTurn) {
            const std::span<ShapeOperand> turn = std::span(parameters).subspan(first, perTurn);
            if (command.segment == PathSegment::arcByAngles || command.segment == PathSegment::arcByAnglesToo)
                addArcByAngles(turn);
            else
                addPoints(command, turn);
        }
    }

    void addPoints(const Command& command, std::span<ShapeOperand> turn) {
        // All points of one repetition are offset from the point where it began, not from each
        // other. From 5,5 the command "r10,0,10,0" leads to 15,5 and then 25,5, as m_current moves
        // on after each repetition.
        for (size_t i = 0; command.isRelative && i < turn.size(); ++i)
            turn[i] = sum(turn[i], m_current[i % 2]);
        for (size_t i = 0; i < turn.size(); i += 2)
            addVertex(turn[i], turn[i + 1], Coordinate::position, Coordinate::formulaPosition);
        m_current = {turn[turn.size() - 2], turn.back()};
        appendPathCommand(command.segment, 1);
    }

    // VML has centre, radii, start and sweep, counter-clockwise; the outline needs start and end, clockwise.
    void addArcByAngles(std::span<const ShapeOperand> turn) {
        // The factor -1 reverses the direction of the angles, and the divisor removes the fixed
        // point. A start of 0 with a sweep of 5898240, which is 90 degrees, gives a start of 0 and
        // an end of -90.
        auto degrees = [&](ShapeOperand fixed) { return compute({Op::product, fixed, -1, kFixedOne}); };
        addVertex(turn[0], turn[1], Coordinate::position, Coordinate::formulaPosition);
        addVertex(turn[2], turn[3], Coordinate::length, Coordinate::formulaLength);
        addVertex(degrees(turn[4]), degrees(sum(turn[4], turn[5])), Coordinate::raw, Coordinate::formulaRaw);
        // The direction can be told only from a constant sweep; one that comes from a formula or
        // adjust value is treated as counter-clockwise.
        const bool isClockwise = turn[5].kind == Kind::constant && turn[5].value < 0;
        appendPathCommand(isClockwise ? PathSegment::clockwiseByAngles : PathSegment::arcByAngles, 1);
    }

    ShapeOperand sum(ShapeOperand a, ShapeOperand b) {
        // Adding constants here avoids a formula for every relative point with plain numbers.
        if (a.kind == Kind::constant && b.kind == Kind::constant) return WrapAdd(a.value, b.value);
        return compute({Op::sum, a, b, 0});
    }

    void addVertex(ShapeOperand x, ShapeOperand y, Coordinate plain, Coordinate computed) {
        auto coordinate = [&](ShapeOperand operand) {
            // A coordinate holds either a number or the index of a formula, so an adjust value is
            // wrapped in a formula that adds nothing to it.
            if (operand.kind == Kind::adjust) operand = compute({Op::sum, operand, 0, 0});
            return ShapeCoordinate{operand.kind == Kind::formula ? computed : plain, operand.value};
        };
        m_geometry.vertices.push_back({coordinate(x), coordinate(y)});
    }

    void appendPathCommand(PathSegment::Command command, int16_t count) {
        std::vector<PathSegment>& segments = m_geometry.segments;
        // Equal commands in a row share one segment: "l1,1,2,2" is a single lineTo with count 2. A
        // new segment begins when the 16-bit count is full.
        if (!segments.empty() && segments.back().command == command && segments.back().count < INT16_MAX)
            segments.back().count += count;
        else
            segments.push_back({command, count});
    }

    CustomGeometry& m_geometry;
    // The absolute end of the last repetition handled by addPoints, as x and y; its parts may be
    // formulas.
    std::array<ShapeOperand, 2> m_current;
};

}  // namespace

bool IsVmlPath(std::string_view path) {
    constexpr int32_t kFarthest = 1 << 30;
    const auto isFar = [](const ShapeOperand& operand) {
        // Widened first, since the absolute value of the smallest int32_t does not fit in 32 bits.
        return std::abs(int64_t{operand.value}) > kFarthest;
    };
    if (path.empty()) return false;
    // Each round checks the numbers up to the next letter and then drops that letter, so the loop
    // ends. Command names are not checked: only an empty path or a number beyond 2^30 is refused.
    while (std::ranges::none_of(TakeParameters(path), isFar)) {
        if (path.empty()) return true;
        path.remove_prefix(1);
    }
    return false;
}

std::shared_ptr<CustomGeometry> ConvertVmlGeometry(std::string_view path,
                                                   std::span<const std::string> formulas, VxPoint origin,
                                                   VxPoint size) {
    auto geometry = std::make_shared<CustomGeometry>();
    // A horizontal or vertical line has no extent along one axis.
    const auto extent = [](int32_t length) { return length != 0 ? length : 1.0; };
    geometry->frame = {1.0 * origin.x, 1.0 * origin.y, origin.x + extent(size.x), origin.y + extent(size.y)};
    GeometryBuilder builder(*geometry);
    // Must come before the path, whose auxiliary formulas would otherwise take the indexes that
    // "@n" refers to.
    builder.convertVmlFormulas(formulas);
    builder.convertVmlPath(path);
    return geometry;
}

std::shared_ptr<CustomGeometry> ConvertVmlPolyline(std::span<const VxPoint> points, VxPoint size) {
    auto geometry = std::make_shared<CustomGeometry>();
    // Without points there are no bounds, so the geometry stays empty.
    if (points.empty()) return geometry;
    const VxRect bounds = BoundingRectOfPoints(points);
    geometry->frame = {1.0 * bounds.left, 1.0 * bounds.top,
                       size.x > 0 ? 1.0 * bounds.left + size.x : bounds.right,
                       size.y > 0 ? 1.0 * bounds.top + size.y : bounds.bottom};
    for (VxPoint point : points) {
        geometry->vertices.push_back({{.value = point.x}, {.value = point.y}});
        geometry->segments.push_back(
            {geometry->segments.empty() ? PathSegment::moveTo : PathSegment::lineTo, 1});
    }
    // The outline is closed only if it returns exactly to its first point; this also holds for a
    // single point.
    if (points.front() == points.back()) geometry->segments.push_back({PathSegment::close, 0});
    return geometry;
}

}  // namespace kx::vml
