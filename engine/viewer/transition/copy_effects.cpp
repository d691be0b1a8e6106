// Effects that move the new or the old page, or uncover the new one piece by piece. Drawing a frame advances
// an effect from step `frame` to step `frame + 1`.

#include "engine/viewer/transition/transition_effect.h"

namespace kx {

namespace {

// Frames 0 to 19 take an effect from step 0 to step 20, where Share() returns the full length.
constexpr int32_t kSteps = 20;

// Multiplies before dividing, so rounding down happens once and the result is exactly `length`
// when step equals steps. Share(250, 7) is 1750 / 20 = 87.
int32_t Share(int32_t length, int32_t step, int32_t steps = kSteps) { return length * step / steps; }

VxRect Moved(const VxRect& rect, VxPoint shift) { return VxRect(rect).offsetBy(shift.x, shift.y); }

// A centred rectangle with this fraction of the page's size.
VxRect Centred(const VxRect& page, int32_t step, int32_t steps) {
    // The page starts at 0, 0, so its right and bottom edges are its size. For a page of 100 by 60
    // at step 5 of 20 the result is {37, 22, 62, 37}.
    const int32_t width = Share(page.right, step, steps), height = Share(page.bottom, step, steps);
    const int32_t left = (page.right - width) / 2, top = (page.bottom - height) / 2;
    return {left, top, left + width, top + height};
}

// ---- Pages that move toward (dx, dy)

// The offset of the old page moving out.
template <int dx, int dy>
VxPoint Leaving(const VxRect& page, int32_t step) {
    // Each axis moves by a share of its own length, so a diagonal move clears both edges at the
    // same step.
    return {dx * Share(page.right, step), dy * Share(page.bottom, step)};
}

// The offset of the new page moving in.
template <int dx, int dy>
VxPoint Coming(const VxRect& page, int32_t step) {
    // Starts a full page length behind the final position and reaches 0 at step 20. With dx = 1, a
    // width of 200 and step 5 this is -150, while Leaving() gives 50: the two pages stay exactly
    // one page length apart.
    return {-dx * (page.right - Share(page.right, step)), -dy * (page.bottom - Share(page.bottom, step))};
}

// The old page needs no drawing, because it is still on the display wherever the new one has not
// arrived. Each frame also covers the area of the frame before.
template <int dx, int dy>
void Cover(TransitionCanvas& canvas, int32_t frame) {
    canvas.show(canvas.newPage, Coming<dx, dy>(canvas.bounds(), frame + 1), canvas.bounds());
}

// The old page slides away over a new page that stays in place. Only the strip that this frame
// uncovers is copied from the new page; earlier strips are already on the display.
template <int dx, int dy>
void Pull(TransitionCanvas& canvas, int32_t frame) {
    const VxRect page = canvas.bounds();
    const VxPoint shift = Leaving<dx, dy>(page, frame + 1);
    // What the old page still covered after the previous frame, which is the whole page for frame
    // 0.
    const VxRect before = Overlap(page, Moved(page, Leaving<dx, dy>(page, frame)));
    // With dx = 1 and a width of 200, frame 4 moves the old page from 40 to 50, so columns 40 to
    // 49 are revealed.
    for (const VxRect& part : Outside(before, Moved(page, shift))) canvas.reveal(part);
    canvas.show(canvas.oldPage, shift, page);
}

// Takes a step, not a frame. One of dx and dy must be 0: the two pages then fill the strip without
// a gap, whereas a diagonal move would leave two corners covered by neither.
template <int dx, int dy>
void PushWithin(TransitionCanvas& canvas, const VxRect& strip, int32_t step) {
    canvas.show(canvas.oldPage, Leaving<dx, dy>(canvas.bounds(), step), strip);
    canvas.show(canvas.newPage, Coming<dx, dy>(canvas.bounds(), step), strip);
}

template <int dx, int dy>
void Push(TransitionCanvas& canvas, int32_t frame) {
    PushWithin<dx, dy>(canvas, canvas.bounds(), frame + 1);
}

void CombHorizontal(TransitionCanvas& canvas, int32_t frame) {
    constexpr int32_t kStrips = 16;
    // Rounded up so that the strips reach the bottom edge. A height of 100 gives strips of 7 rows,
    // 112 in all; show() clips the excess and ignores a strip that lies wholly outside.
    const int32_t height = (canvas.height() + kStrips - 1) / kStrips;
    for (int32_t i = 0; i < kStrips; ++i) {
        const VxRect strip(0, i * height, canvas.width(), (i + 1) * height);
        // Neighbouring strips move in opposite directions, even ones to the left and odd ones to
        // the right.
        if (i % 2 == 0)
            PushWithin<-1, 0>(canvas, strip, frame + 1);
        else
            PushWithin<1, 0>(canvas, strip, frame + 1);
    }
}

void CombVertical(TransitionCanvas& canvas, int32_t frame) {
    constexpr int32_t kStrips = 20;
    // Rounded up as in CombHorizontal(): a width of 250 gives 20 strips of 13 columns, 260 in all.
    const int32_t width = (canvas.width() + kStrips - 1) / kStrips;
    for (int32_t i = 0; i < kStrips; ++i) {
        const VxRect strip(i * width, 0, (i + 1) * width, canvas.height());
        if (i % 2 == 0)
            PushWithin<0, -1>(canvas, strip, frame + 1);
        else
            PushWithin<0, 1>(canvas, strip, frame + 1);
    }
}

// ---- Areas that grow until the new page shows in all of them

using Areas = std::vector<VxRect>;

// Draws just the difference between the areas of two steps. `areasAt` must return the same number
// of areas in the same order for both steps, because they are paired by index, and an area must
// not shrink. At step 0 the areas are empty, so frame 0 draws all of step 1.
template <Areas (*areasAt)(const VxRect& page, int32_t step)>
void Grow(TransitionCanvas& canvas, int32_t frame) {
    const Areas before = areasAt(canvas.bounds(), frame), after = areasAt(canvas.bounds(), frame + 1);
    for (size_t i = 0; i < after.size(); ++i)
        for (const VxRect& part : Outside(after[i], before[i])) canvas.reveal(part);
}

// The area that Cover() would have filled by this step, but the picture itself does not move. With
// dx = 1, a width of 200 and step 5 it is columns 0 to 49.
template <int dx, int dy>
Areas Wipe(const VxRect& page, int32_t step) {
    return {Overlap(page, Moved(page, Coming<dx, dy>(page, step)))};
}

Areas HorizontalSplitIn(const VxRect& page, int32_t step) {
    // Half the height is rounded down: of 101 rows the two bands cover 50 each, and the middle row
    // appears when the effect completes.
    const int32_t height = Share(page.bottom / 2, step);
    return {{0, 0, page.right, height}, {0, page.bottom - height, page.right, page.bottom}};
}
Areas HorizontalSplitOut(const VxRect& page, int32_t step) {
    // The band grows by the same amount up and down from the middle. An odd last row is again left
    // to the end of the effect.
    const int32_t middle = page.bottom / 2, height = Share(middle, step);
    return {{0, middle - height, page.right, middle + height}};
}
Areas VerticalSplitIn(const VxRect& page, int32_t step) {
    const int32_t width = Share(page.right / 2, step);
    return {{0, 0, width, page.bottom}, {page.right - width, 0, page.right, page.bottom}};
}
Areas VerticalSplitOut(const VxRect& page, int32_t step) {
    const int32_t middle = page.right / 2, width = Share(middle, step);
    return {{middle - width, 0, middle + width, page.bottom}};
}

Areas BoxOut(const VxRect& page, int32_t step) { return {Centred(page, step, kSteps)}; }

constexpr int32_t kBoxInSteps = 40;
// Closes in from the edges by counting the steps of Centred() down from 40 to 0. Each frame
// reveals the ring between the previous hole and the smaller one: for a width of 200, frame 0
// shrinks the hole from 200 to 195 columns.
void BoxIn(TransitionCanvas& canvas, int32_t frame) {
    const VxRect page = canvas.bounds();
    const VxRect before = Centred(page, kBoxInSteps - frame, kBoxInSteps);
    for (const VxRect& part : Outside(before, Centred(page, kBoxInSteps - 1 - frame, kBoxInSteps)))
        canvas.reveal(part);
}

// A cross whose bars grow thicker.
Areas Plus(const VxRect& page, int32_t step) {
    const VxPoint middle(page.right / 2, page.bottom / 2);
    // The growth per step is rounded up before it is multiplied, so the bars may pass the page
    // edge, where reveal() clips them. A middle of 105 grows by 6 a step and is passed at step 18.
    const int32_t width = (middle.x + kSteps - 1) / kSteps * step,
                  height = (middle.y + kSteps - 1) / kSteps * step;
    // The bars cross in the centre, so some pixels are copied twice, which changes nothing.
    return {{0, middle.y - height, page.right, middle.y + height},
            {middle.x - width, 0, middle.x + width, page.bottom}};
}

constexpr int32_t kBlinds = 6;
constexpr int32_t kBlindStep = 2;  // pixels in a frame
// Rounded up so that six blinds cover the whole length: 320 gives 54, and 6 * 54 = 324.
int32_t BlindPitch(int32_t length) { return (length + kBlinds - 1) / kBlinds; }
// The blinds open at a fixed speed, so the frame count depends on the page: a length of 320 needs
// 54 / 2 = 27 frames. The table must pass the same dimension that the effect uses for its pitch.
int32_t BlindFrames(int32_t length) { return (BlindPitch(length) + kBlindStep - 1) / kBlindStep; }

Areas HorizontalBlinds(const VxRect& page, int32_t step) {
    Areas areas;
    for (int32_t i = 0; i < kBlinds; ++i) {
        const int32_t top = i * BlindPitch(page.bottom);
        // Each blind opens downward from its own top edge.
        areas.emplace_back(0, top, page.right, top + step * kBlindStep);
    }
    return areas;
}
Areas VerticalBlinds(const VxRect& page, int32_t step) {
    Areas areas;
    for (int32_t i = 0; i < kBlinds; ++i) {
        const int32_t left = i * BlindPitch(page.right);
        areas.emplace_back(left, 0, left + step * kBlindStep, page.bottom);
    }
    return areas;
}

// Every other row or column of cells begins half a cell outside the page.
Areas HorizontalChecker(const VxRect& page, int32_t step) {
    constexpr int32_t kAcross = 7, kDown = 10;
    // Rounded up so that the cells cover the page. For a width of 250 they are 36 wide: even rows
    // have 7 of them from 0, odd rows 8 from -18. The count does not depend on the step, as Grow()
    // requires.
    const int32_t width = (page.right + kAcross - 1) / kAcross, height = (page.bottom + kDown - 1) / kDown;
    Areas areas;
    for (int32_t row = 0; row < kDown; ++row)
        for (int32_t left = row % 2 == 0 ? 0 : -(width / 2); left < page.right; left += width)
            areas.emplace_back(left, row * height, left + Share(width, step), (row + 1) * height);
    return areas;
}
Areas VerticalChecker(const VxRect& page, int32_t step) {
    constexpr int32_t kAcross = 14, kDown = 5;
    // Here the columns are staggered and the cells open downward.
    const int32_t width = (page.right + kAcross - 1) / kAcross, height = (page.bottom + kDown - 1) / kDown;
    Areas areas;
    for (int32_t column = 0; column < kAcross; ++column)
        for (int32_t top = column % 2 == 0 ? 0 : -(height / 2); top < page.bottom; top += height)
            areas.emplace_back(column * width, top, (column + 1) * width, top + Share(height, step));
    return areas;
}

// ---- Square cells, one diagonal after the other, toward (dx, dy)

constexpr int32_t kStripCell = 40;
int32_t StripCells(int32_t length) { return (length + kStripCell - 1) / kStripCell; }

template <int dx, int dy>
void Strips(TransitionCanvas& canvas, int32_t frame) {
    // Cells are counted from the edge where the effect starts, so a partial cell falls at the
    // opposite edge. For a length of 250 in the negative direction, cell 0 is 210 to 250 and cell
    // 6 is -30 to 10.
    auto start = [](int direction, int32_t length, int32_t cell) {
        return direction > 0 ? cell * kStripCell : length - (cell + 1) * kStripCell;
    };
    for (int32_t column = 0; column < StripCells(canvas.width()); ++column) {
        // A frame draws the cells whose column and row add up to its number, which is one
        // diagonal.
        const int32_t row = frame - column;
        if (row < 0 || row >= StripCells(canvas.height())) continue;
        const int32_t left = start(dx, canvas.width(), column), top = start(dy, canvas.height(), row);
        canvas.reveal({left, top, left + kStripCell, top + kStripCell});
    }
}

// Enough frames for every diagonal. A page of 250 by 100 has 7 by 3 cells and gets 10 frames; its
// far corner, column 6 and row 2, is drawn in frame 8.
int32_t StripFrames(PixelSize page) { return StripCells(page.width) + StripCells(page.height); }

constexpr auto kTwenty = Frames<kSteps>;

// No entry sets an interval, so these effects may draw a frame at every call of step(). A frame
// count must match the step count that its drawing function uses.
constexpr TransitionEffect kEffects[] = {
    {6, kTwenty, Grow<Wipe<0, 1>>},
    {7, kTwenty, Grow<Wipe<-1, 0>>},
    {8, kTwenty, Grow<Wipe<1, 0>>},
    {9, kTwenty, Grow<Wipe<0, -1>>},
    {11, kTwenty, Pull<0, 1>},
    {12, kTwenty, Pull<-1, 0>},
    {13, kTwenty, Pull<1, 0>},
    {14, kTwenty, Pull<0, -1>},
    {15, kTwenty, Pull<-1, 1>},
    {16, kTwenty, Pull<-1, -1>},
    {17, kTwenty, Pull<1, 1>},
    {18, kTwenty, Pull<1, -1>},
    {19, Frames<kBoxInSteps>, BoxIn},
    {20, kTwenty, Grow<BoxOut>},
    {26, kTwenty, Grow<HorizontalSplitIn>},
    {27, kTwenty, Grow<HorizontalSplitOut>},
    {28, kTwenty, Grow<VerticalSplitIn>},
    {29, kTwenty, Grow<VerticalSplitOut>},
    {30, StripFrames, Strips<-1, 1>},
    {31, StripFrames, Strips<-1, -1>},
    {32, StripFrames, Strips<1, 1>},
    {33, StripFrames, Strips<1, -1>},
    {36, kTwenty, Grow<Plus>},
    {38, kTwenty, Push<0, 1>},
    {39, kTwenty, Push<-1, 0>},
    {40, kTwenty, Push<1, 0>},
    {41, kTwenty, Push<0, -1>},
    {42, kTwenty, Cover<0, 1>},
    {43, kTwenty, Cover<-1, 0>},
    {44, kTwenty, Cover<1, 0>},
    {45, kTwenty, Cover<0, -1>},
    {46, kTwenty, Cover<-1, 1>},
    {47, kTwenty, Cover<-1, -1>},
    {48, kTwenty, Cover<1, 1>},
    {49, kTwenty, Cover<1, -1>},
    {50, [](PixelSize page) { return BlindFrames(page.height); }, Grow<HorizontalBlinds>},
    {51, [](PixelSize page) { return BlindFrames(page.width); }, Grow<VerticalBlinds>},
    {52, kTwenty, Grow<HorizontalChecker>},
    {53, kTwenty, Grow<VerticalChecker>},
    {54, kTwenty, CombHorizontal},
    {55, kTwenty, CombVertical},
};

}  // namespace

// The header's extern declaration gives this constant external linkage; the table that it refers
// to stays local to the file.
const std::span<const TransitionEffect> kCopyEffects = kEffects;

}  // namespace kx
