/*
 * Builds a CustomGeometry from the vertex, guide and segment arrays of a shape's property table.
 * ReadCustomGeometry reads the frame first, since its size decides how 16-bit vertices are read,
 * then the arrays, and makes up segments if there are none. Garbled outlines are dropped before
 * ConvertArcs rewrites the angles of arcs as formulas. ReadOwnGeometry then decides whether the
 * result or the preset outline of the type counts, and gives arcs a path of their own.
 */
#include "engine/office/art/apply_geometry.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/office/art/shape_codes.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/preset/preset_types.h"

namespace kx::art {

namespace {

// DecodeSegment uses the escape code as an index into kEscapes, so the order of the entries is
// fixed by the codes. PointsEach searches the same table by command. pointsEach is a divisor and
// must not be 0.
struct Escape {
    int16_t command;
    int16_t pointsEach;  // the count of an escape is that of its points, but a segment has the number of
                         // repetitions
};

// By MSOPATHESCAPE.
constexpr Escape kEscapes[] = {{PathSegment::lineTo, 1},
                               {PathSegment::arcByAnglesToo, 3},
                               {PathSegment::arcByAngles, 3},
                               {PathSegment::arcByPointsToo, 4},
                               {PathSegment::arcByPoints, 4},
                               {PathSegment::clockwiseByPointsToo, 4},
                               {PathSegment::clockwiseByPoints, 4},
                               {PathSegment::quadrantX, 1},
                               {PathSegment::quadrantY, 1},
                               {PathSegment::quadraticTo, 2},
                               {PathSegment::noFill, 1},
                               {PathSegment::noStroke, 1}};

// 16-bit coordinates are signed, unless the frame is too large for that.
void ReadVertices(PropertyArray array, CustomGeometry& geometry) {
    // An element is a pair of coordinates, thus 8 bytes if wide and 4 if not. Any other size
    // leaves the vertices empty, and ReadCustomGeometry then returns null.
    const bool isWide = array.elementSize == 2 * sizeof(int32_t);
    if (!isWide && array.elementSize != 2 * sizeof(int16_t)) return;
    const bool isUnsigned = std::max(geometry.frame.right, geometry.frame.bottom) > INT16_MAX;
    const auto next = [&] {
        // Wide values pass through unpackCoordinate, which sets the kind of the coordinate as
        // well; narrow ones keep the default kind.
        if (isWide) return unpackCoordinate(array.elements.u32());
        return ShapeCoordinate{.value = isUnsigned ? array.elements.u16() : array.elements.i16()};
    };
    // The elements of a braced list are evaluated from left to right, so x is read before y. As
    // arguments of an ordinary call, the two reads would have no fixed order.
    for (size_t i = 0; i < array.count; ++i) geometry.vertices.push_back({next(), next()});
}

void ReadGuides(PropertyArray array, CustomGeometry& geometry) {
    // A guide is four 16-bit numbers, the operation and its three operands. With another size no
    // formulas are read.
    if (array.elementSize != 4 * sizeof(int16_t)) return;
    for (size_t i = 0; i < array.count; ++i) {
        const uint16_t operation = array.elements.u16();
        const int16_t operands[] = {array.elements.i16(), array.elements.i16(), array.elements.i16()};
        geometry.formulas.push_back(
            ShapeFormula::fromRecord(operation, operands[0], operands[1], operands[2]));
    }
}

void ReadSegments(PropertyArray array, CustomGeometry& geometry) {
    // The count alone doesn't end the loop: it also stops when fewer than two bytes are left.
    for (size_t i = 0; i < array.count && array.elements.left() >= sizeof(uint16_t); ++i) {
        const PathSegment segment = DecodeSegment(array.elements.u16());
        if (segment.command != 0) geometry.segments.push_back(segment);
    }
}

// The number of vertices that one repetition of a command takes. Commands that aren't in kEscapes
// take one, except curveTo with two control points and an end.
size_t PointsEach(int16_t command) {
    const auto escape = std::ranges::find(kEscapes, command, &Escape::command);
    if (escape != std::end(kEscapes)) return static_cast<size_t>(escape->pointsEach);
    return command == PathSegment::curveTo ? 3 : 1;
}

// For an arc by angles, the file has its start and how far it goes counter-clockwise, in degrees of 16.16
// fixed point. The outline needs start and end, clockwise.
void ConvertAngles(ShapeVertex& angles, CustomGeometry& geometry) {
    constexpr int32_t kFixedOne = 65536;
    const auto degrees = [&](int32_t fixed) {
        // The angle is negated and divided by 65536 in a formula, which the coordinate then refers
        // to by index. Appending leaves the indexes of the guides from the file valid. A start of
        // 5898240 (90 degrees) with a sweep of 2949120 (45 degrees) becomes -90 and -135.
        geometry.formulas.push_back({ShapeOperation::product, fixed, -1, kFixedOne});
        return ShapeCoordinate{ShapeCoordinate::Kind::formulaRaw,
                               static_cast<int32_t>(geometry.formulas.size() - 1)};
    };
    constexpr int32_t kWhole = 360 * kFixedOne;
    // The sweep is limited to one full turn either way. The start may be any 32-bit number, so the
    // sum is formed with WrapAdd.
    const int32_t start = angles.x.value, sweep = std::clamp(angles.y.value, -kWhole, kWhole);
    angles = {degrees(start), degrees(WrapAdd(start, sweep))};
}

// Walks through the segments and keeps in step with the vertices they use: next is the first
// vertex after the current segment. Commands from close on take no vertices, so they don't move
// it.
void ConvertArcs(CustomGeometry& geometry) {
    std::vector<ShapeVertex>& vertices = geometry.vertices;
    size_t next = 0;
    for (PathSegment& segment : geometry.segments) {
        const size_t first = next, each = PointsEach(segment.command);
        if (segment.command < PathSegment::close) next += static_cast<size_t>(segment.count) * each;
        if (segment.command != PathSegment::arcByAngles && segment.command != PathSegment::arcByAnglesToo)
            continue;
        // The segments may ask for more vertices than there are, so the end is limited to both. An
        // arc takes centre, radii and angles: two arcs from vertex 1 on are the groups at 1 and 4.
        for (size_t at = first; at + each <= std::min(next, vertices.size()); at += each) {
            ShapeVertex &radii = vertices[at + 1], &angles = vertices[at + 2];
            const bool isPlain = angles.x.kind == ShapeCoordinate::Kind::position &&
                                 angles.y.kind == ShapeCoordinate::Kind::position;
            if (!isPlain) continue;
            // Start and end don't tell which way the arc runs, so a negative sweep is kept in the
            // command. The number of vertices was taken before this change and stays 3.
            if (angles.y.value < 0) segment.command = PathSegment::clockwiseByAngles;
            // Radii are distances, not points in the frame, so plain numbers change their kind. A
            // radius that comes from a formula keeps its own.
            for (ShapeCoordinate* radius : {&radii.x, &radii.y})
                if (radius->kind == ShapeCoordinate::Kind::position)
                    radius->kind = ShapeCoordinate::Kind::length;
            ConvertAngles(angles, geometry);
        }
    }
}

// Without segments, shapePath determines how the vertices are joined.
void JoinVertices(uint32_t shapePath, CustomGeometry& geometry) {
    // Needs at least one vertex, or the subtraction would wrap; the caller has returned by then if
    // there are none. Of 7 vertices, 1 is for moveTo and 6 are left, which makes 6 lines or 2
    // curves.
    const auto rest = static_cast<int16_t>(std::min<size_t>(geometry.vertices.size() - 1, INT16_MAX));
    geometry.segments.push_back({PathSegment::moveTo, 1});
    if (shapePath == msoshapeCurves || shapePath == msoshapeCurvesClosed)
        geometry.segments.push_back({PathSegment::curveTo, static_cast<int16_t>(rest / 3)});
    else
        geometry.segments.push_back({PathSegment::lineTo, rest});
    // Any value other than the two open forms closes the path, including one that isn't known.
    if (shapePath != msoshapeLines && shapePath != msoshapeCurves)
        geometry.segments.push_back({PathSegment::close, 0});
}

// Some writers leave the frame empty, cut the numbers in its formulas to 16 bits, and write arcs as lines,
// which leaves points over. Such points are anywhere.
bool IsGarbled(const CustomGeometry& geometry) {
    const ShapeRect& frame = geometry.frame;
    // Just a frame with neither width nor height is suspect; all others pass at once.
    if (frame.left != frame.right || frame.top != frame.bottom) return false;
    constexpr ShapeOperand kCut = INT16_MAX;
    const auto isCut = [&](const ShapeFormula& formula) {
        return formula.a == kCut || formula.b == kCut || formula.c == kCut;
    };
    const auto isFormula = [](const ShapeCoordinate& coordinate) {
        using enum ShapeCoordinate::Kind;
        return coordinate.kind == formulaPosition || coordinate.kind == formulaLength ||
               coordinate.kind == formulaRaw;
    };
    const auto isCalculated = [&](const ShapeVertex& vertex) {
        return isFormula(vertex.x) || isFormula(vertex.y);
    };
    // A cut number matters only if some vertex is calculated; formulas that no vertex uses do no
    // harm to the outline.
    if (std::ranges::any_of(geometry.vertices, isCalculated) && std::ranges::any_of(geometry.formulas, isCut))
        return true;
    // Counts the points that moves and lines use. A moveTo of 1 and a lineTo of 3 with 6 vertices
    // leave 2 over, so the outline is garbled. Another command that takes points ends the test, as
    // this sum wouldn't cover it. Segments from JoinVertices use up to INT16_MAX + 1 vertices and
    // leave none of those over.
    size_t joined = 0;
    for (const PathSegment& segment : geometry.segments) {
        if (segment.command == PathSegment::moveTo || segment.command == PathSegment::lineTo)
            joined += static_cast<size_t>(segment.count);
        else if (segment.command < PathSegment::close)
            return false;
    }
    return joined < geometry.vertices.size();
}

// ---- Arcs

// The corners of the ellipse's box, the start and the end; the same again for the fill, and the centre.
constexpr size_t kVerticesOfArc = 9;

// Whether the arc runs from the top to the right, which is the default.
bool IsUsualArc(const CShapePropTable& table) {
    // Adding 360 before fmod brings -90 to 270 and 360 to 0, so these count as the usual angles
    // too. A missing adjust value counts as the usual one.
    const auto isAt = [&](int index, int32_t usual) {
        const double degrees = table.getFixed(Property::adjustValue + index).value_or(usual);
        return std::fmod(degrees + 360, 360) == usual;
    };
    return isAt(0, 270) && isAt(1, 0);
}

// The box goes from -21600 to 21600 across and from 0 to 43200 down, so the centre is (0, 21600).
// The arc from (0, 0) to (21600, 21600) is its upper right quarter. Two passes of 4 vertices and
// the centre make the 9 of kVerticesOfArc.
void AddUsualArc(CustomGeometry& geometry) {
    constexpr int32_t kSide = 21600;
    const auto add = [&](int32_t x, int32_t y) { geometry.vertices.push_back({{.value = x}, {.value = y}}); };
    for (int times = 0; times < 2; ++times) {
        add(-kSide, 0);
        add(kSide, 2 * kSide);
        add(0, 0);
        add(kSide, kSide);
    }
    add(0, kSide);
}

}  // namespace

PathSegment DecodeSegment(uint16_t word) {
    // A count of 0 is read as 1 for lines, curves and moves. An escape has just the low 8 bits for
    // its count, which is divided by the points each repetition takes: code 2 with a count of 6 is
    // 2 arcs by angles. Codes from 12 on give an empty segment.
    const auto count = static_cast<int16_t>(std::max(word & 0xFFF, 1));
    switch (word >> kPathTypeShift) {
        case msopathLineTo:
            return {PathSegment::lineTo, count};
        case msopathCurveTo:
            return {PathSegment::curveTo, count};
        case msopathMoveTo:
            return {PathSegment::moveTo, count};
        case msopathClose:
            return {PathSegment::close, 0};
        case msopathEnd:
            return {PathSegment::endPath, 0};
        case msopathEscape:
            if (const size_t code = word >> 8 & 0x1F; code < std::size(kEscapes))
                return {kEscapes[code].command,
                        static_cast<int16_t>((word & 0xFF) / kEscapes[code].pointsEach)};
            break;
    }
    return {};
}

std::shared_ptr<CustomGeometry> ReadCustomGeometry(const CShapePropTable& table) {
    auto geometry = std::make_shared<CustomGeometry>();
    ShapeRect& frame = geometry->frame;
    const std::pair<Property, double&> sides[] = {{Property::geoLeft, frame.left},
                                                  {Property::geoTop, frame.top},
                                                  {Property::geoRight, frame.right},
                                                  {Property::geoBottom, frame.bottom}};
    for (const auto& [id, side] : sides)
        if (const auto value = table.getSigned(id)) side = *value;

    ReadVertices(table.getArray(Property::pVertices), *geometry);
    if (geometry->vertices.empty()) return nullptr;
    ReadGuides(table.getArray(Property::pGuides), *geometry);
    ReadSegments(table.getArray(Property::pSegmentInfo), *geometry);
    if (geometry->segments.empty())
        JoinVertices(table.get(Property::shapePath).value_or(msoshapeLinesClosed), *geometry);
    // This must come before ConvertArcs, which adds formulas and makes vertices refer to them, and
    // so would change what IsGarbled looks at.
    if (IsGarbled(*geometry)) return nullptr;
    // Angles in 16.16 fixed point don't fit into 16 bits, 90 degrees being 5898240, so arcs are
    // converted only if the vertices are 32 bits wide.
    const bool mayHaveFixedPoint = table.getArray(Property::pVertices).elementSize == 2 * sizeof(int32_t);
    if (mayHaveFixedPoint) ConvertArcs(*geometry);
    geometry->stretchesX = table.has(Property::xLimo);
    geometry->stretchesY = table.has(Property::yLimo);
    return geometry;
}

std::shared_ptr<const CustomGeometry> ReadOwnGeometry(const CShapePropTable& table, int32_t type) {
    std::shared_ptr<CustomGeometry> geometry = ReadCustomGeometry(table);
    // Vertices alone don't replace the outline of a type that has a preset one; the table must
    // also have segments or a shapePath.
    const bool hasOwnPath = table.has(Property::pSegmentInfo) || table.has(Property::shapePath);
    if (geometry && (hasOwnPath || !hasPresetGeometry(type))) return geometry;
    if (type != msosptArc) return nullptr;
    if (!geometry && IsUsualArc(table)) AddUsualArc(*(geometry = std::make_shared<CustomGeometry>()));
    if (!geometry || geometry->vertices.size() != kVerticesOfArc) return nullptr;
    using enum PathSegment::Command;
    // The first part is the curve, which is stroked but not filled. The second repeats it, goes to
    // the centre and closes, for a filled sector without a stroke. They take 4 and 4 + 1 vertices,
    // which is why there must be exactly 9.
    geometry->segments = {{clockwiseByPoints, 1}, {noFill, 0}, {endPath, 0},
                          {clockwiseByPoints, 1}, {lineTo, 1}, {close, 0},
                          {noStroke, 0},          {endPath, 0}};
    return geometry;
}

}  // namespace kx::art
