/*
 * Gives the drawing objects of a sheet their common behaviour: copying, placing, drawing and hit
 * testing. The anchor holds the box that a turned object covers, and swapIfQuarterTurn leads from
 * that box to the frame and back. Points on the screen go through toLocal and fromLocal, on which
 * the handles and dragging are built. Both conversions read the current rotation, so it has to be
 * set before a frame is stored.
 */
#include "engine/sheet/shapes/shape_base.h"

#include <cmath>

#include "engine/common/maths.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/hit_test.h"
#include "engine/sheet/shapes/outlines/outline.h"
#include "engine/sheet/shapes/shape_draw.h"

namespace kx::sheet {

namespace {

constexpr int32_t kUsualLineWidth = 15;
constexpr double kFarthest = 1 << 29;

// The limit keeps the result well within int32_t: even the sum of two results is at most 2^30.
int32_t Rounded(double value) { return ToInt(std::round(std::clamp(value, -kFarthest, kFarthest))); }

ShapePoint CentreOf(const SheetRect& frame) {
    return {frame.x + frame.width / 2.0, frame.y + frame.height / 2.0};
}

// Clockwise for positive angles, as y grows downwards: (1, 0) turned by 90 degrees becomes (0, 1).
ShapePoint Turned(ShapePoint point, int32_t degrees) {
    if (degrees == 0) return point;
    const double sine = std::sin(DegToRad(degrees)), cosine = std::cos(DegToRad(degrees));
    return {point.x * cosine - point.y * sine, point.y * cosine + point.x * sine};
}

ShapePoint Mirrored(ShapePoint point, const ShapeProperties& shape) {
    return {shape.flipHorizontal ? -point.x : point.x, shape.flipVertical ? -point.y : point.y};
}

// From the centre, in halves of the frame's size.
VxPoint DirectionOf(FrameHandle handle) {
    // Indexed by the enumerators of FrameHandle, so the order has to be the same as there.
    constexpr VxPoint kDirections[] = {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}};
    return kDirections[static_cast<size_t>(handle)];
}

uint64_t NextSerial() {
    static uint64_t last = 0;
    return ++last;
}

}  // namespace

xlsShapeBase::xlsShapeBase(xlsSheet& sheet, int32_t shapeType) : m_sheet(&sheet), m_serial(NextSerial()) {
    kind = shapeType;
    line.set(kPenSolid, kAutomaticForeground, kUsualLineWidth, true);
}

xlsShapeBase::~xlsShapeBase() = default;

std::unique_ptr<xlsShapeBase> xlsShapeBase::clone(xlsEditContext& context) const {
    std::unique_ptr<xlsShapeBase> twin = copy(context);
    // The defaulted copy constructor takes over the sheet and the serial too. Without these two
    // lines the twin would point to the source's sheet and share its serial.
    twin->m_sheet = &context.target();
    twin->m_serial = NextSerial();
    for (ColorValue* color : {&twin->fill.foreColor, &twin->fill.backColor, &twin->line.color})
        *color = context.mapColor(*color);
    if (shadow) {
        twin->shadow->color = context.mapColor(shadow->color);
        if (shadow->highlightColor) twin->shadow->highlightColor = context.mapColor(*shadow->highlightColor);
    }
    twin->fill.pictureIndex = mapBlip(context, fill.pictureIndex);
    for (RichRun& run : twin->text.textRuns) run.font = context.mapFont(run.font);
    return twin;
}

// ---- Place

xlsShapeBase::xlsAnchorRect xlsShapeBase::getAnchorPosition() const {
    // As doubles, so that the divisions below keep their fractions: half of kColumnUnits in column
    // 3 gives 3.5.
    constexpr double kAcross = xlsClientAnchor::kColumnUnits, kDown = xlsClientAnchor::kRowUnits;
    const xlsClientAnchor corners = cornersOf(sheet(), anchor);
    return {corners.firstCol + corners.dx1 / kAcross, corners.firstRow + corners.dy1 / kDown,
            corners.lastCol + corners.dx2 / kAcross, corners.lastRow + corners.dy2 / kDown};
}

bool xlsShapeBase::setAnchorPosition(const xlsAnchorRect& position) {
    const auto corners = anchorFromPositions(position.x1, position.y1, position.x2, position.y2);
    // Building the anchor anew drops a fixed size, which would otherwise override the last corner
    // that is being set.
    if (corners) anchor = {*corners, anchor.placement};
    return corners.has_value();
}

SheetRect xlsShapeBase::frameInTwips() const {
    return swapIfQuarterTurn(anchorToTwips(sheet(), anchor), rotation);
}

void xlsShapeBase::setFrameInTwips(const SheetRect& frame) {
    const SheetRect box = swapIfQuarterTurn(frame, rotation);
    anchor.setCorners(twipsToAnchor(sheet(), box));
    // A fixed size stays fixed, but takes the measures of the box and not of the frame, because
    // the anchor describes the box.
    if (anchor.size) anchor.size = {box.width, box.height};
}

SheetRect xlsShapeBase::boxInBinaryFiles() const {
    return swapIfQuarterTurn(frameInTwips(), rotationBeforeFlips());
}

xlsClientAnchor xlsShapeBase::cornersInBinaryFiles() const {
    // When both angles agree, the box is the anchor's own, and its corners are used without a
    // detour through twips.
    const bool isSame = IsSideways(rotation) == IsSideways(rotationBeforeFlips());
    return isSame ? cornersOf(sheet(), anchor) : twipsToAnchor(sheet(), boxInBinaryFiles());
}

SheetRect xlsShapeBase::frameToSave() const {
    SheetRect box = anchorToTwips(sheet(), anchor);
    const SheetRect revealed = anchorToTwips(AnchorGrid(sheet(), anchor), anchor);
    // The position comes from the real grid and the size from the revealed one, whose positions
    // are not those of the sheet. The swap has to wait for the final size, since it works about
    // the centre.
    box.setSize(revealed.width, revealed.height);
    return swapIfQuarterTurn(box, rotation);
}

void xlsShapeBase::frameFromRecord(const ShapePose& twips, const AnchorGrid& grid) {
    flipHorizontal = twips.flipH;
    flipVertical = twips.flipV;
    rotation = (twips.degrees % 360 + 360) % 360;
    // The record's angle applies before the flips. The conversion is its own inverse, so the same
    // method also gives the angle after them. It reads the flips and the normalised rotation,
    // which therefore are set first. For -90 degrees with one flip: 270, then 90.
    rotation = rotationBeforeFlips();
    const SheetRect frame{Rounded(twips.x - twips.width / 2), Rounded(twips.y - twips.height / 2),
                          Rounded(std::abs(twips.width)), Rounded(std::abs(twips.height))};
    anchor = {twipsToAnchor(grid, swapIfQuarterTurn(frame, rotation)), anchor.placement};
}

SheetRect xlsShapeBase::getOuterBounds() const {
    // Arrowheads and mitred corners reach this many widths of their line, or of a usual one.
    constexpr int32_t kLineReach = 6, kWidestLine = 1 << 16;
    const SheetRect frame = frameInTwips();
    ShapeRect local{0, 0, 1.0 * frame.width, 1.0 * frame.height};
    if (getObjType() == ObjectType::drawing || getObjType() == ObjectType::polygon) {
        const ShapeGeometry geometry = buildOutline(frame.width, frame.height);
        for (const OutlinePath& path : geometry.outline().paths) {
            for (const auto [x, y] : path.points)
                local = {std::min(local.left, x), std::min(local.top, y), std::max(local.right, x),
                         std::max(local.bottom, y)};
        }
    }
    std::vector<VxPoint> corners;
    for (const double x : {local.left, local.right}) {
        // All four corners are converted, as after a turn any of them can be the outermost one.
        for (const double y : {local.top, local.bottom})
            corners.push_back(fromLocal(frame, {Rounded(frame.x + x), Rounded(frame.y + y)}));
    }
    SheetRect bounds = SheetRect::fromCorners(BoundingRectOfPoints(corners));
    // A line of width 30 with arrowheads gives 180, and a shadow offset of (40, 40) adds its
    // length, 57. An invisible line gives 0, with or without arrowheads.
    int32_t margin = line.isVisible() ? std::clamp(line.width, kUsualLineWidth, kWidestLine) : 0;
    if (line.hasArrowheads()) margin *= kLineReach;
    if (shadow) margin += std::min(Rounded(std::hypot(shadow->offset.x, shadow->offset.y)), kWidestLine);
    bounds.inflate(margin, margin);
    return bounds;
}

// ---- Drawing

void xlsShapeBase::draw(Painter& painter, const SheetRect& frame) const {
    ShapeDrawing(*this, painter, frame).draw();
}

ShapeGeometry xlsShapeBase::presetGeometry(int32_t type, int32_t width, int32_t height) const {
    ShapeGeometry geometry(type);
    geometry.setSize(width, height);
    geometry.setDrawingUnits(adjusts.inDrawingUnits);
    for (size_t index = 0; index < adjusts.values.size(); ++index) {
        // A value that is not set is skipped, and the geometry keeps its own.
        if (adjusts.values[index]) geometry.setAdjust(index, *adjusts.values[index]);
    }
    return geometry;
}

ShapeGeometry xlsShapeBase::buildOutline(int32_t width, int32_t height) const {
    ShapeGeometry geometry = presetGeometry(kind, width, height);
    geometry.setOutline(outlineOfType(kind, adjusts, width, height));
    return geometry;
}

// ---- Hit testing

bool xlsShapeBase::hitTest(const SheetRect& frame, VxPoint point) const {
    return hitTestFrameEdge(*this, frame, point, fill.isVisible() || hasText());
}

VxPoint xlsShapeBase::toLocal(const SheetRect& frame, VxPoint point) const {
    const ShapePoint centre = CentreOf(frame);
    // Undoes fromLocal in reverse order: first the turn, then the mirroring. In a frame centred at
    // (100, 50) and turned by 90 degrees, the point (100, 80) becomes (130, 50).
    const ShapePoint local = Mirrored(Turned({point.x - centre.x, point.y - centre.y}, -rotation), *this);
    return {Rounded(centre.x + local.x), Rounded(centre.y + local.y)};
}

VxPoint xlsShapeBase::fromLocal(const SheetRect& frame, VxPoint point) const {
    const ShapePoint centre = CentreOf(frame);
    const ShapePoint seen = Turned(Mirrored({point.x - centre.x, point.y - centre.y}, *this), rotation);
    return {Rounded(centre.x + seen.x), Rounded(centre.y + seen.y)};
}

std::span<const FrameHandle> xlsShapeBase::handles() const {
    using enum FrameHandle;
    // Static, because the returned span still refers to it after the call.
    static constexpr FrameHandle kAll[] = {topLeft, top,        topRight, left,
                                           right,   bottomLeft, bottom,   bottomRight};
    return kAll;
}

VxPoint xlsShapeBase::getHandlePoint(const SheetRect& frame, FrameHandle handle) const {
    const VxPoint way = DirectionOf(handle);
    // Multiplying before halving keeps the middle in whole numbers: for a width of 101 it is at
    // 50.
    return fromLocal(frame,
                     {frame.x + frame.width * (way.x + 1) / 2, frame.y + frame.height * (way.y + 1) / 2});
}

std::optional<FrameHandle> xlsShapeBase::hitTestHandles(const SheetRect& frame, VxPoint point,
                                                        int32_t reach) const {
    const auto distanceTo = [&](FrameHandle handle) {
        const VxPoint at = getHandlePoint(frame, handle);
        // The larger of the two distances makes the reach a square around the handle. 64 bits keep
        // the difference of far coordinates from overflowing.
        return std::max(std::abs(int64_t{at.x} - point.x), std::abs(int64_t{at.y} - point.y));
    };
    // Needs at least one handle. Of equally near ones the first in the list wins.
    const FrameHandle nearest = std::ranges::min(handles(), {}, distanceTo);
    return distanceTo(nearest) <= reach ? std::optional(nearest) : std::nullopt;
}

SheetRect xlsShapeBase::applyHandleDrag(const SheetRect& frame, FrameHandle handle, VxPoint point) const {
    const VxPoint way = DirectionOf(handle), local = toLocal(frame, point);
    VxRect sides = frame.corners();
    // A corner handle moves two sides, an edge handle just one; the other coordinate of the point
    // is then ignored.
    if (way.x != 0) (way.x < 0 ? sides.left : sides.right) = local.x;
    if (way.y != 0) (way.y < 0 ? sides.top : sides.bottom) = local.y;
    const SheetRect dragged = SheetRect::fromCorners(sides);

    // The object turns about its centre, which has moved along the object's own axes.
    const ShapePoint before = CentreOf(frame), after = CentreOf(dragged);
    // Example: a frame of 100 by 40 at (0, 0), turned by 90 degrees, has its right handle at (50,
    // 70). Dragging that to (50, 90) makes the width 120 and shifts the centre by (10, 0), which
    // is (0, 10) on the screen. The result lies at (-10, 10), and the left handle stays at (50,
    // -30).
    const ShapePoint shift = Turned(Mirrored({after.x - before.x, after.y - before.y}, *this), rotation);
    return {Rounded(before.x + shift.x - dragged.width / 2.0),
            Rounded(before.y + shift.y - dragged.height / 2.0), dragged.width, dragged.height};
}

}  // namespace kx::sheet
