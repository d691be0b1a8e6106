// Effects that blend, that show the new page through a shape, or that uncover it in a random order.

#include <algorithm>
#include <cstdlib>
#include <numeric>

#include "engine/common/maths.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/bitmap/scale_image.h"
#include "engine/viewer/transition/transition_effect.h"

namespace kx {

namespace {

// ---- Immediate change, and fading through black

// Draws nothing, because the new page is shown when any effect ends.
void Nothing(TransitionCanvas&, int32_t) {}

// The second frame draws nothing but is needed: the new page is drawn right after the last frame,
// so with a single frame the black would be replaced at once. The interval in the table keeps it
// visible.
void CutThroughBlack(TransitionCanvas& canvas, int32_t frame) {
    if (frame == 0) canvas.darken(255);
}

constexpr int32_t kFadeFrames = 16;
constexpr int32_t kFadeStep = 8;

// Each frame blends onto the one before.
void Fade(TransitionCanvas& canvas, int32_t frame) {
    // Alpha runs from 0 to 120. It need not reach 255, because the blends accumulate and the exact
    // new page is drawn at the end.
    canvas.blendIn(static_cast<uint8_t>(kFadeStep * frame));
}

void FadeThroughBlack(TransitionCanvas& canvas, int32_t frame) {
    // Frames 0 to 15 darken with alpha 0 to 120, and frames 16 to 31 blend in the new page with 8
    // to 128. The + 1 lets the second half start with a visible change.
    if (frame < kFadeFrames)
        canvas.darken(static_cast<uint8_t>(kFadeStep * frame));
    else
        canvas.blendIn(static_cast<uint8_t>(kFadeStep * (frame - kFadeFrames + 1)));
}

// ---- Random order

constexpr int32_t kBarFrames = 20;

// The limit must be positive. lrand48() is never negative, so the result is from 0 to limit - 1.
int32_t RandomBelow(int32_t limit) { return static_cast<int32_t>(lrand48() % limit); }

// Draws the next `most` pieces out of `count`.
template <typename Draw>
void DrawInRandomOrder(TransitionCanvas& canvas, int32_t frame, int32_t count, int32_t most, Draw draw) {
    // The order is kept in the canvas so that all frames of an effect share it; the next effect
    // gets a new canvas and so a new order.
    std::vector<int32_t>& order = canvas.order;
    if (order.empty()) {
        order.resize(count);
        std::iota(order.begin(), order.end(), 0);
        // Swapping keeps every number exactly once, so no piece is missed or drawn twice.
        for (int32_t i = 0; i < count; ++i) std::swap(order[RandomBelow(count)], order[RandomBelow(count)]);
    }
    // The last frame may have fewer pieces: with 250 pieces and 13 a frame, frame 19 draws 247 to
    // 249.
    for (int32_t i = frame * most; i < std::min(count, (frame + 1) * most); ++i) draw(order[i]);
}

// Rounded up so that about 20 frames are enough: a length of 250 gives 13 bars a frame.
int32_t BarsInFrame(int32_t length) { return (length + kBarFrames - 1) / kBarFrames; }
// Short pages take fewer frames: a length of 30 has 2 bars a frame and needs 15. The length must
// be at least 1, or the divisor is 0.
int32_t BarFrames(int32_t length) { return (length + BarsInFrame(length) - 1) / BarsInFrame(length); }

void HorizontalBars(TransitionCanvas& canvas, int32_t frame) {
    DrawInRandomOrder(canvas, frame, canvas.height(), BarsInFrame(canvas.height()), [&](int32_t y) {
        canvas.reveal({0, y, canvas.width(), y + 1});
    });
}

void VerticalBars(TransitionCanvas& canvas, int32_t frame) {
    DrawInRandomOrder(canvas, frame, canvas.width(), BarsInFrame(canvas.width()), [&](int32_t x) {
        canvas.reveal({x, 0, x + 1, canvas.height()});
    });
}

// Square cells, about 128 of them.
struct Cells {
    // The cell side is the root of a 128th of the page's area, and at least 1 so that the
    // divisions work for tiny pages. For 640 by 480 that is 48, which gives 14 columns and 10
    // rows, 140 cells.
    explicit Cells(PixelSize page)
        : size(std::max(1, static_cast<int32_t>(SqrtNewton(page.width * page.height / 128)))),
          columns((page.width - 1 + size) / size),
          rows((page.height - 1 + size) / size) {}

    int32_t size;
    int32_t columns;
    int32_t rows;
};

void Dissolve(TransitionCanvas& canvas, int32_t frame) {
    const Cells cells(canvas.newPage.size());
    // Each frame draws as many cells as there are rows, and the table asks for as many frames as
    // there are columns, so all cells get their turn.
    DrawInRandomOrder(canvas, frame, cells.columns * cells.rows, cells.rows, [&](int32_t cell) {
        // Cells are numbered row by row: with 14 columns of size 48, cell 17 is in column 3 of row
        // 1, at 144, 48.
        const int32_t left = cell % cells.columns * cells.size, top = cell / cells.columns * cells.size;
        canvas.reveal({left, top, left + cells.size, top + cells.size});
    });
}

// ---- Through shapes

// Adds one of `segments` equal sectors, clockwise from the top: a triangle from the centre that extends
// beyond the corners of the page. It overlaps the previous one a little, so that no gap remains.
void AddSegment(ClipRegion& region, int32_t segments, int32_t segment) {
    const VxPoint middle(region.width() / 2, region.height() / 2);
    // The distance from the centre to a corner of the page.
    const double radius = SqrtNewton(static_cast<double>(region.width()) * region.width() +
                                     static_cast<double>(region.height()) * region.height()) /
                          2;
    // Since y grows downward, increasing angles run clockwise and -90 degrees points up.
    auto corner = [&](double degrees) {
        return VxPoint::fromDoubles(middle.x + radius * CosApprox(DegToRad(degrees)),
                                    middle.y + radius * SinApprox(DegToRad(degrees)));
    };
    const double angle = 360.0 / segments;
    // The sector begins one degree early to overlap its neighbour. With 24 segments, segment 0
    // spans -91 to -75 degrees.
    const VxPoint triangle[] = {corner(angle * segment - 91), corner(angle * (segment + 1) - 90), middle};
    region.addPolygon(triangle, CombineMode::unite);
}

// The spokes turn together, each through its own share of the circle. Wheel<4, 18> has 72 sectors
// of 5 degrees, and frame 0 draws sectors 0, 18, 36 and 54. The table must give `framesEach` as
// the frame count, or the shares are not completed.
template <int32_t spokes, int32_t framesEach>
void Wheel(TransitionCanvas& canvas, int32_t frame) {
    ClipRegion region(canvas.width(), canvas.height());
    for (int32_t spoke = 0; spoke < spokes; ++spoke)
        AddSegment(region, spokes * framesEach, spoke * framesEach + frame);
    canvas.reveal(region);
}

constexpr int32_t kWedgeFrames = 18;

void Wedge(TransitionCanvas& canvas, int32_t frame) {
    ClipRegion region(canvas.width(), canvas.height());
    // Two sectors of 10 degrees run down both sides from the top, mirroring each other, and meet
    // at the bottom as sectors 17 and 18 in frame 17.
    AddSegment(region, 2 * kWedgeFrames, frame);
    AddSegment(region, 2 * kWedgeFrames, 2 * kWedgeFrames - 1 - frame);
    canvas.reveal(region);
}

constexpr int32_t kGrowingFrames = 20;

// A rectangle in the middle of the page that covers it in the last frame.
VxRect GrowingRect(const TransitionCanvas& canvas, int32_t frame) {
    // The growth per frame is rounded up, so the last rectangle may be larger than the page: a
    // width of 250 grows by 13 to 260, with left at -5.
    const int32_t width = (canvas.width() + kGrowingFrames - 1) / kGrowingFrames * (frame + 1);
    const int32_t height = (canvas.height() + kGrowingFrames - 1) / kGrowingFrames * (frame + 1);
    const int32_t left = (canvas.width() - width) / 2, top = (canvas.height() - height) / 2;
    return {left, top, left + width, top + height};
}

// The whole ellipse is copied each time, not just its new rim. The corners of the page that it
// never reaches are drawn when the effect completes.
void Circle(TransitionCanvas& canvas, int32_t frame) {
    const VxRect rect = GrowingRect(canvas, frame);
    ClipRegion region(canvas.width(), canvas.height());
    region.addEllipse(rect.left, rect.top, rect.right, rect.bottom, CombineMode::unite);
    canvas.reveal(region);
}

void Diamond(TransitionCanvas& canvas, int32_t frame) {
    ClipRegion region(canvas.width(), canvas.height());
    region.addPolygon(DiamondAroundRect(GrowingRect(canvas, frame)), CombineMode::unite);
    canvas.reveal(region);
}

constexpr int32_t kNewsflashFrames = 18;

// The new page grows from the centre while it rotates.
void Newsflash(TransitionCanvas& canvas, int32_t frame) {
    const PixelSize size{canvas.width() * (frame + 1) / kNewsflashFrames,
                         canvas.height() * (frame + 1) / kNewsflashFrames};
    const ScaledImage scaled = ScaleToNew(canvas.newPage, size);
    // A frame without a scaled picture is skipped; later frames and the final page are not
    // affected.
    if (!scaled) return;
    // Draws into the old page itself, so earlier, smaller pictures remain where later ones do not
    // cover them. That content is lost, but complete() overwrites the old page anyway. The last
    // frame has angle 350, one step before upright.
    DibDrawRotated(canvas.oldPage, canvas.width() / 2, canvas.height() / 2, *scaled.pixels, 180 + 10 * frame,
                   false, false);
    canvas.show(canvas.oldPage, {}, canvas.bounds());
}

// The optional fourth value is the interval. Effects that draw nothing still need one frame,
// because step() completes an effect only after drawing a frame.
constexpr TransitionEffect kEffects[] = {
    {0, Frames<1>, Nothing},
    {1, Frames<kFadeFrames>, Fade},
    {2, Frames<2 * kFadeFrames>, FadeThroughBlack, 50},
    {3, Frames<1>, Nothing},
    {4, Frames<2>, CutThroughBlack, 300},
    {5, [](PixelSize page) { return Cells(page).columns; }, Dissolve},
    {10, Frames<kWedgeFrames>, Wedge},
    {21, Frames<24>, Wheel<1, 24>},
    {22, Frames<24>, Wheel<2, 24>},
    {23, Frames<15>, Wheel<3, 15>},
    {24, Frames<18>, Wheel<4, 18>},
    {25, Frames<15>, Wheel<8, 15>},
    {34, Frames<kGrowingFrames>, Circle},
    {35, Frames<kGrowingFrames>, Diamond},
    {37, Frames<kNewsflashFrames>, Newsflash},
    {56, [](PixelSize page) { return BarFrames(page.height); }, HorizontalBars},
    {57, [](PixelSize page) { return BarFrames(page.width); }, VerticalBars},
};

}  // namespace

const std::span<const TransitionEffect> kShapeEffects = kEffects;

}  // namespace kx
