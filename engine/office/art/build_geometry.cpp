/*
 * Turns the paths of an outline into the vertex and segment arrays of a property table, and a text
 * rectangle into one more array. All lengths take the same conversion, so vertices, text rectangle
 * and the extent of the shape share one coordinate space. Segments hold no coordinates but take
 * the vertices in turn, so both lists must be filled in the order of the paths.
 */
#include "engine/office/art/build_geometry.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/office/art/shape_codes.h"

namespace kx::art {

namespace {

constexpr int32_t kUnitsInTwip = 8;
// Larger coordinates would be interpreted as references to formulas.
constexpr int32_t kFarthest = 1 << 28;
constexpr uint16_t kMostInSegment = 0xFFF;

// The count must stay below the bits of the type, or it would change the type.
constexpr uint16_t Segment(PathType type, int count) {
    return static_cast<uint16_t>(type << kPathTypeShift | count);
}

int32_t Coordinate(double twips) {
    return std::clamp(ToInt(RoundHalfAwayD(twips * kUnitsInTwip)), -kFarthest, kFarthest);
}

// Consecutive lines are one segment, and so are consecutive curves.
void AddDrawn(std::vector<uint16_t>& segments, PathType type) {
    // True if the last segment has this type and room for one more: 4,096 lines in a row become a
    // segment of 4,095 and one of 1.
    const bool goesOn = !segments.empty() && segments.back() >= Segment(type, 0) &&
                        segments.back() < Segment(type, kMostInSegment);
    if (goesOn)
        ++segments.back();
    else
        segments.push_back(Segment(type, 1));
}

void AddSegments(const OutlinePath& path, std::vector<uint16_t>& segments) {
    for (PathCommand command : path.commands) {
        if (command == PathCommand::moveTo) segments.push_back(Segment(msopathMoveTo, 0));
        if (command == PathCommand::lineTo) AddDrawn(segments, msopathLineTo);
        if (command == PathCommand::curveTo) AddDrawn(segments, msopathCurveTo);
        if (command == PathCommand::close) segments.push_back(Segment(msopathClose, 1));
    }
    // The escapes belong to the path being written, so they come before its end segment.
    if (path.fill == PathFill::none) segments.push_back(Segment(msopathEscape, msopathEscapeNoFill << 8));
    if (!path.stroked) segments.push_back(Segment(msopathEscape, msopathEscapeNoLine << 8));
    segments.push_back(Segment(msopathEnd, 0));
}

}  // namespace

void WriteCustomGeometry(CShapePropTable& table, const ShapeOutline& outline, int32_t width, int32_t height) {
    ByteWriter vertices, words;
    std::vector<uint16_t> segments;
    for (const OutlinePath& path : outline.paths) {
        for (ShapePoint point : path.points) vertices.u32(Coordinate(point.x)).u32(Coordinate(point.y));
        AddSegments(path, segments);
    }
    for (uint16_t segment : segments) words.u16(segment);
    // A flat shape gets an extent of 1 twip, which is 8 units, so that no side of the coordinate
    // space is 0.
    table.addProperty(Property::geoRight, Coordinate(std::max(width, 1)));
    table.addProperty(Property::geoBottom, Coordinate(std::max(height, 1)));
    table.addProperty(Property::shapePath, msoshapeComplex);
    table.addArray(Property::pVertices, 2 * sizeof(int32_t), vertices.data());
    table.addArray(Property::pSegmentInfo, sizeof(uint16_t), words.data());
}

void WriteTextRectangle(CShapePropTable& table, const ShapeRect& text) {
    ByteWriter sides;
    for (const double side : {text.left, text.top, text.right, text.bottom}) sides.u32(Coordinate(side));
    table.addArray(Property::pInscribe, 4 * sizeof(int32_t), sides.data());
}

}  // namespace kx::art
