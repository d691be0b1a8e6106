/*
 * Converts between anchors, which tie the edges of an object to fractions of cells, and frames in
 * the pixels of a layout. An edge has a pixel only relative to the first entry of a pane, its
 * origin, so an object can have one frame in each pane and another across the whole view. SpanOf
 * and anchorToRect lead from anchor to pixels, and EdgesAt leads back for setFrameRect. Painting,
 * hit testing and picture decoding first use ReachesInto to drop what a pane does not show, and
 * compute frames for the rest.
 */
#include "engine/sheet/shapes/shape_placement.h"

#include <ranges>

#include "engine/common/task/task.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/shapes/blip_list.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"

namespace kx::sheet {

namespace {

using Entry = xlsSheetLayout::Entry;

// One direction of a pane. An edge lies on the grid line in front of its cell, and a fraction of the cell
// behind that.
struct PaneAxis {
    const xlsScrollAxis& axis;
    const Entry& origin;
    int32_t units;

    // Offsets outside the cell are pulled to its edges. With 1024 units, offset 256 in a column 64
    // pixels wide whose span starts at 101 gives 100 + 16 = 116.
    int32_t pixelOf(int32_t index, int32_t offset) const {
        return axis.spanFrom(origin, index, index).start - 1 +
               MulDivRound(axis.sizeInPixels(index), std::clamp(offset, 0, units), units);
    }
};

struct Edge {
    int32_t index;
    int32_t offset;
};

bool IsFrozen(const xlsScrollAxis& axis, int32_t index) {
    // An index before the first frozen entry counts as frozen too, since it lies on that side of
    // the border.
    return !axis.frozenEntries().empty() && index < axis.frozenFirst() + axis.frozenCount();
}

// The first entry of the pane that the index belongs to, as if the axis had one.
Entry OriginFor(const xlsScrollAxis& axis, int32_t index) {
    // If nothing is scrolled, an index behind the frozen part is counted from the first entry of
    // the axis as well.
    if (!IsFrozen(axis, index) && !axis.scrolledEntries().empty()) return axis.scrolledEntries().front();
    return axis.entries().empty() ? Entry() : axis.entries().front();
}

// The pixels of an anchor along one axis. `origins` are those of the panes that its first and last edge are
// counted in.
using Origins = std::pair<Entry, Entry>;
PixelSpan SpanOf(const xlsScrollAxis& axis, int32_t units, const Origins& origins, Edge first, Edge last) {
    const int32_t start = PaneAxis{axis, origins.first, units}.pixelOf(first.index, first.offset);
    const int32_t end = PaneAxis{axis, origins.second, units}.pixelOf(last.index, last.offset);
    // The end of an object that begins among frozen cells may have been scrolled beneath them.
    const bool isSplit = origins.first.index != origins.second.index;
    // Keeps the span from running backwards. Within one pane an anchor without extent gives start
    // and start - 1. In a split one, with scrolled content starting at 200 and an end that works
    // out at 150, the span ends at 199, just before the content.
    return {start, std::max(end, isSplit ? axis.contentStart() : start) - 1};
}

SheetRect anchorToRect(const xlsSheetLayout& layout, const Origins& rows, const Origins& columns,
                       const xlsShapeBase& shape) {
    const xlsClientAnchor at = cornersOf(layout.sheet(), shape.anchor);
    const SheetRect covered = layout.rectOf(
        SpanOf(layout.rows, at.kRowUnits, rows, {at.firstRow, at.dy1}, {at.lastRow, at.dy2}),
        SpanOf(layout.columns, at.kColumnUnits, columns, {at.firstCol, at.dx1}, {at.lastCol, at.dx2}));
    // The anchor tells which box is covered on the sheet, and the swap turns that into the frame.
    // setFrameRect applies the same swap in the other direction, so the two must stay alike.
    return swapIfQuarterTurn(covered, shape.rotation);
}

// The edges of a span of pixels, each counted in the pane that it lies in.
std::pair<Edge, Edge> EdgesAt(const xlsScrollAxis& axis, int32_t start, int32_t length, int32_t units) {
    const auto edgeAt = [&](int32_t pixel) {
        const bool isFrozen = !axis.frozenEntries().empty() && pixel < axis.contentStart();
        const Entry origin = OriginFor(axis, isFrozen ? axis.frozenFirst() : axis.limitIndex());
        const Entry scrolled = OriginFor(axis, axis.limitIndex());
        // The axis looks pixels up in the scrolled part as if that continued beneath the frozen one.
        const int32_t shift = scrolled.start - axis.spanFrom(origin, scrolled.index, scrolled.index).start;
        // The 1 makes up for the one that pixelOf subtracts, so that an edge read from an anchor
        // finds its cell again.
        const xlsScrollAxis::Hit hit = axis.hitTest(pixel + shift + 1, units, false);
        return Edge{hit.index, std::min(hit.fraction, units - 1)};
    };
    const bool isFrozen = !axis.frozenEntries().empty() && start < axis.contentStart();
    const Entry origin = OriginFor(axis, isFrozen ? axis.frozenFirst() : axis.limitIndex());
    // Only the start is limited and the length stays, so an object is moved into the sheet and not
    // cut: with the first grid line at 39, a start of 20 and a length of 100 give edges at 39 and
    // 139.
    start = std::max(start, axis.spanFrom(origin, 0, 0).start - 1);
    return {edgeAt(start), edgeAt(start + length)};
}

SheetRect TwipsOf(const xlsSheet& sheet, xlsCellRange cells) {
    // From the start of the first cell to the full extent of the last one, so both end cells are
    // covered completely.
    return anchorToTwips(sheet, {{cells, 0, 0, xlsClientAnchor::kColumnUnits, xlsClientAnchor::kRowUnits}});
}

// An object whose rows or columns are all hidden or deleted has no width or height. Only a line may have one
// that is 0.
bool IsShown(const xlsShapeBase& shape) {
    if (!shape.visible) return false;
    const SheetRect twips = anchorToTwips(shape.sheet(), shape.anchor);
    if (twips.hasArea()) return true;
    // At least one side is 0 here. The column or row that a flat object lies in tells whether it
    // is flat by nature or because its cells are hidden.
    const bool isHidden = twips.width == 0 ? shape.sheet().isColumnHidden(shape.anchor.firstCol)
                                           : shape.sheet().isRowHidden(shape.anchor.firstRow);
    // A level line of 600 by 0 twips in a visible row passes, while one of 0 by 0 does not. Having
    // two handles is what marks a line here.
    return twips.width + twips.height > 0 && !isHidden &&
           (shape.handles().size() == 2 || shape.getObjType() == ObjectType::polygon);
}

bool ReachesInto(const xlsShapeBase& shape, SheetRect twips) {
    constexpr int32_t kRoundingSlack = 60;
    // Twips and pixels round differently, so an object just outside the pane is let through rather
    // than lost at its border.
    twips.inflate(kRoundingSlack, kRoundingSlack);
    return IsShown(shape) && shape.getOuterBounds().intersects(twips);
}

struct SeenPicture {
    int32_t index;
    std::optional<PixelSize> pixels;
};

// Both preparePictures and isPictureUnprepared use this list, so they agree on which pictures at
// which sizes are needed. A picture that reaches into two panes, or that two objects share, is
// listed more than once.
std::vector<SeenPicture> PicturesIn(const xlsSheetLayout& layout) {
    std::vector<SeenPicture> pictures;
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        const SheetRect seen = TwipsOf(layout.sheet(), pane.range());
        for (const auto& shape : xlsDrawingList::objectsOf(layout.sheet())) {
            const auto* picture = dynamic_cast<const xlsShapeImage*>(shape.get());
            if (!picture || !ReachesInto(*picture, seen)) continue;
            const SheetRect frame = frameInPane(layout, pane, *picture);
            const PixelSize size{std::abs(frame.width), std::abs(frame.height)};
            pictures.push_back({picture->pictureIndex, picture->neededPixels(size)});
        }
    }
    return pictures;
}

}  // namespace

SheetRect frameInPane(const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane,
                      const xlsShapeBase& shape) {
    const Entry row = pane.rows.front(), column = pane.columns.front();
    // Both edges are counted from the same origin, so the span is never treated as split.
    return anchorToRect(layout, {row, row}, {column, column}, shape);
}

SheetRect frameInView(const xlsSheetLayout& layout, const xlsShapeBase& shape) {
    const xlsClientAnchor at = cornersOf(layout.sheet(), shape.anchor);
    const auto originsOf = [](const xlsScrollAxis& axis, int32_t first, int32_t last) {
        return Origins(OriginFor(axis, first), OriginFor(axis, last));
    };
    return anchorToRect(layout, originsOf(layout.rows, at.firstRow, at.lastRow),
                        originsOf(layout.columns, at.firstCol, at.lastCol), shape);
}

// Needs the frame before its corners are sorted, because only the sign of the width and height
// tells that a side has passed the opposite one.
void turnOver(xlsShapeBase& shape, const SheetRect& frame) {
    constexpr int32_t kAlwaysUpright[] = {kRectangleShape, kPictureShape, kChartShape, kTextBoxShape};
    if (std::ranges::count(kAlwaysUpright, shape.kind) > 0) return;
    // Toggles, so a second turn over the same side restores the object.
    shape.flipHorizontal ^= frame.width < 0;
    shape.flipVertical ^= frame.height < 0;
}

void setFrameRect(const xlsSheetLayout& layout, xlsShapeBase& shape, SheetRect frame) {
    turnOver(shape, frame);
    VxRect sides = frame.corners();
    SortCorners(sides.left, sides.top, sides.right, sides.bottom);
    const SheetRect covered = swapIfQuarterTurn(SheetRect::fromCorners(sides), shape.rotation);
    // Has to be taken while the shape still has its old anchor, as it shows below which edges have
    // moved.
    const SheetRect present = swapIfQuarterTurn(frameInView(layout, shape), shape.rotation);
    const xlsClientAnchor before = cornersOf(layout.sheet(), shape.anchor);

    const auto startOf = [&](const SheetRect& box) {
        // The column axis counts from the right edge in a sheet that runs right to left: in a view
        // 800 pixels wide, a box from 100 to 300 starts at 500.
        return layout.isRightToLeft() ? layout.options().size.x - box.right() : box.x;
    };
    const int32_t start = startOf(covered), presentStart = startOf(present);
    auto [left, right] = EdgesAt(layout.columns, start, covered.width, xlsClientAnchor::kColumnUnits);
    auto [top, bottom] = EdgesAt(layout.rows, covered.y, covered.height, xlsClientAnchor::kRowUnits);
    // Pixels are rounded, so an edge that has not moved keeps its exact place.
    if (start == presentStart) left = {before.firstCol, before.dx1};
    // Each edge is compared by itself, so dragging one side leaves the exact offset of the other
    // alone.
    if (start + covered.width == presentStart + present.width) right = {before.lastCol, before.dx2};
    if (covered.y == present.y) top = {before.firstRow, before.dy1};
    if (covered.bottom() == present.bottom()) bottom = {before.lastRow, before.dy2};
    // Keeps the placement but not the size of the old anchor; moveFrameTo puts that back itself.
    shape.anchor = {{{top.index, left.index, bottom.index, right.index},
                     left.offset,
                     top.offset,
                     right.offset,
                     bottom.offset},
                    shape.anchor.placement};
}

void moveFrameTo(const xlsSheetLayout& layout, xlsShapeBase& shape, const SheetRect& frame) {
    const ShapeAnchor before = shape.anchor;
    const SheetRect size = anchorToTwips(shape.sheet(), before);
    // Used only to find the new position. Its edges are rounded to pixels one by one, so the size
    // would drift a little with every move if it were taken from here.
    setFrameRect(layout, shape, frame);
    SheetRect moved = anchorToTwips(shape.sheet(), shape.anchor);
    moved.setSize(size.width, size.height);
    shape.anchor = {twipsToAnchor(shape.sheet(), moved), before.placement, before.size};
}

xlsShapeBase* objectAt(const xlsSheetLayout& layout, VxPoint point) {
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        if (!pane.area.containsPoint(point.x, point.y)) continue;
        const SheetRect seen = TwipsOf(layout.sheet(), pane.range());
        // Painting goes through the list from front to back of the container, so the last object
        // lies on top and has to be tried first.
        for (const auto& shape : xlsDrawingList::objectsOf(layout.sheet()) | std::views::reverse) {
            // Tests the frame of the pane under the point, since the same object may be seen
            // elsewhere in another pane.
            if (ReachesInto(*shape, seen) && shape->hitTest(frameInPane(layout, pane, *shape), point))
                return shape.get();
        }
    }
    return nullptr;
}

void paintDrawingObjects(Painter& painter, const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane) {
    const SheetRect seen = TwipsOf(layout.sheet(), pane.range());
    for (const auto& shape : xlsDrawingList::objectsOf(layout.sheet())) {
        if ((shape->printable || layout.options().medium != xlsSheetLayout::Medium::paper) &&
            ReachesInto(*shape, seen))
            shape->draw(painter, frameInPane(layout, pane, *shape));
    }
}

void paintDrawingObjects(Painter& painter, const xlsSheetLayout& layout) {
    if (!layout.sheet().drawings) return;
    for (const xlsSheetLayout::Pane& pane : layout.panes()) {
        const Painter::Clip clip(painter, pane.area.corners());
        if (!clip.isEmpty()) paintDrawingObjects(painter, layout, pane);
    }
}

void preparePictures(const xlsSheetLayout& layout) {
    const xlsWorkbook& workbook = layout.sheet().workbook();
    // The layout may change while they are decoded.
    for (const auto& [index, pixels] : PicturesIn(layout)) {
        // The list holds indexes and sizes rather than objects, so it stays usable if a task that
        // runs in between removes a shape. The workbook has to outlive the loop.
        bitmapOfBlip(workbook, index, pixels);
        YieldToNextTask();
    }
}

bool isPictureUnprepared(const xlsSheetLayout& layout) {
    return std::ranges::any_of(PicturesIn(layout), [&](const SeenPicture& picture) {
        return !isBitmapReady(layout.sheet().workbook(), picture.index, picture.pixels);
    });
}

std::optional<xlsCellRange> getDrawingsExtent(const xlsSheet& sheet, const xlsCellRange& within,
                                              xlsSheetLayout::Medium medium) {
    std::optional<xlsCellRange> extent;
    for (const auto& shape : xlsDrawingList::objectsOf(sheet)) {
        if (!IsShown(*shape) || (medium != xlsSheetLayout::Medium::window && !shape->printable)) continue;
        // Uses the outer bounds instead of the anchor, and gives nothing for an object wholly
        // outside `within`.
        const auto cells = twipsToAnchor(sheet, shape->getOuterBounds()).intersect(within);
        // The first object is united with itself, which starts the extent without a special case.
        if (cells) extent = extent.value_or(*cells).united(*cells);
    }
    return extent;
}

}  // namespace kx::sheet
