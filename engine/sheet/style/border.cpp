/*
 * Turns a cell's border into strokes, appended in painting order. Each side goes through DrawSide
 * together with its two neighbours, since their styles decide how far it reaches into the corners.
 * The diagonals come last and so lie over the sides. PenOf gives a stroke its width, dash and
 * colour before its end points are set.
 */
#include "engine/sheet/style/border.h"

namespace kx::sheet {

namespace {

using enum BorderStyle;

// A double line takes the default branch, solid and one pixel wide, because DrawSide and
// DrawDiagonal add two such strokes for it.
BorderStroke PenOf(const BorderLine& line) {
    BorderStroke pen{.width = line.style == thick ? 3 : line.isMedium() ? 2 : 1, .color = line.color};
    switch (line.style) {
        case dashed:
        case mediumDashed:
            pen.dash = BorderStroke::kDashed;
            break;
        case dotted:
        case hair:
            pen.dash = BorderStroke::kDotted;
            break;
        case dashDot:
        case mediumDashDot:
        case slantDashDot:
            pen.dash = BorderStroke::kDashDot;
            break;
        case dashDotDot:
        case mediumDashDotDot:
            pen.dash = BorderStroke::kDashDotDot;
            break;
        default:
            break;
    }
    return pen;
}

void AddStroke(std::vector<BorderStroke>& strokes, const BorderLine& line, VxPoint from, VxPoint to) {
    BorderStroke& stroke = strokes.emplace_back(PenOf(line));
    stroke.from = from;
    stroke.to = to;
}

// One side of a cell, with the two adjacent sides.
struct Side {
    const BorderLine& line;
    const BorderLine& before;
    const BorderLine& after;
    bool isVertical;
    bool isNear;  // left or top
    int32_t across;
    int32_t from;
    int32_t to;
};

void DrawSide(std::vector<BorderStroke>& strokes, Side side) {
    auto add = [&](int32_t across, int32_t from, int32_t to) {
        if (side.isVertical)
            AddStroke(strokes, side.line, {across, from}, {across, to});
        else
            AddStroke(strokes, side.line, {from, across}, {to, across});
    };
    // Two lines, one pixel either side of the edge: 9 and 11 for a top edge at 10. If the left
    // side, at 20, is double too, the inner line starts at 21 instead of 19, just where the left
    // side's inner line runs, so the two meet without crossing.
    if (side.line.style == doubleLine) {
        int32_t outward = side.isNear ? -1 : 1;
        add(side.across + outward, side.from, side.to);
        add(side.across - outward, side.from + (side.before.style == doubleLine ? 2 : 0),
            side.to - (side.after.style == doubleLine ? 2 : 0));
        return;
    }
    if (side.line.isMedium()) {
        --side.across;
        --side.to;
    }
    // A wide side fills the corner at its start, in clockwise order.
    if (side.line.isMedium() || side.line.style == thick) {
        // Clockwise, top and right begin at `from`, but left and bottom begin at `to`, so these
        // grow at the other end. For a medium left side above a wide bottom this cancels the
        // `--side.to` above.
        bool isTopOrRight = side.isNear != side.isVertical;
        if (isTopOrRight && (side.before.isWide() || side.before.isMedium())) --side.from;
        if (!isTopOrRight && side.after.isWide() && (side.isVertical || side.line.style == thick)) ++side.to;
    }
    add(side.across, side.from, side.to);
}

void DrawDiagonal(std::vector<BorderStroke>& strokes, const BorderLine& line, VxPoint top, VxPoint bottom) {
    if (line.style != doubleLine) return AddStroke(strokes, line, top, bottom);
    // A double diagonal from (10, 10) to (50, 30) becomes (12, 10) to (50, 28) and (10, 12) to
    // (48, 30).
    int32_t inward = top.x < bottom.x ? 2 : -2;
    AddStroke(strokes, line, {top.x + inward, top.y}, {bottom.x, bottom.y - 2});
    AddStroke(strokes, line, {top.x, top.y + 2}, {bottom.x - inward, bottom.y});
}

}  // namespace

bool BorderLine::isMedium() const {
    return style == medium || style == mediumDashed || style == mediumDashDot || style == mediumDashDotDot ||
           style == slantDashDot;
}

void xlsBorder::draw(std::vector<BorderStroke>& strokes, const VxRect& cell, const BorderDrawing& how) const {
    // `how` is not swapped along with the lines: its left and right mean the sides as drawn.
    // Diagonals are neither mirrored nor simplified.
    xlsBorder shown = *this;
    if (how.rightToLeft) std::swap(shown.left, shown.right);
    for (BorderLine* line : {&shown.left, &shown.top, &shown.right, &shown.bottom}) {
        if (how.simple && *line) line->style = thin;
    }
    // Without a left side, the horizontal sides of a cell at 20 start at 20 rather than 19.
    int32_t x = how.left ? cell.left : cell.left + 1;
    // A medium line moves back by one pixel, so at 1 it lands on 0 instead of -1.
    int32_t leftEdge = how.rightToLeft && cell.left == 0 ? 1 : cell.left;

    if (how.top && shown.top)
        DrawSide(strokes, {shown.top, shown.left, shown.right, false, true, cell.top, x - 1, cell.right + 1});
    if (how.left && shown.left)
        DrawSide(strokes,
                 {shown.left, shown.top, shown.bottom, true, true, leftEdge, cell.top - 1, cell.bottom + 1});
    if (how.right && shown.right)
        DrawSide(strokes, {shown.right, shown.top, shown.bottom, true, false, cell.right + 1, cell.top - 1,
                           cell.bottom + 1});
    if (how.bottom && shown.bottom)
        DrawSide(strokes, {shown.bottom, shown.left, shown.right, false, false, cell.bottom + 1, x - 1,
                           cell.right + 1});
    if (diagonal && (diagonalKind & kDown))
        DrawDiagonal(strokes, diagonal, {x, cell.top}, {cell.right, cell.bottom});
    if (diagonal && (diagonalKind & kUp))
        DrawDiagonal(strokes, diagonal, {cell.right, cell.top}, {x, cell.bottom});
}

}  // namespace kx::sheet
