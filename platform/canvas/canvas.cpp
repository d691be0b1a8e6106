/*
 * Draws paths, coverages and bitmaps into a pixel block under a stack of states with a matrix and
 * a clip. Trace puts an outline, if needed dashed and stroked, into the rasterizer; its sweep
 * hands runs to a SpanPainter, which applies the clip mask and calls the blending functions. Path
 * clips take the same route but sweep into a Coverage, which combineClip merges with the current
 * clip. The rasterizer and the row buffers are shared by all drawings of a canvas, so one sweep
 * must end before the next Trace begins.
 */
#include "platform/canvas/canvas.h"

#include <agg_conv_curve.h>
#include <agg_conv_stroke.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/paint/raster/dashes.h"
#include "engine/paint/raster/scan_converter.h"
#include "platform/canvas/blending.h"

namespace kx {

namespace {

// The matrix as the scan converter takes it.
struct Placement {
    // A reference, so the matrix must outlive the placement.
    const CanvasMatrix& matrix;

    void transform(double* x, double* y) const {
        const CanvasPoint placed = matrix.map({*x, *y});
        *x = placed.x;
        *y = placed.y;
    }
};

// The path as the library reads it. Nothing lies further away than `far`: the library cuts curves of any size
// into pieces of a pixel. A line of no length gets the length `shortest`: its round ends make a dot, and the
// library draws none without a direction.
class Vertices {
public:
    // Keeps a reference to the path. Both lengths are in units of the path, so the caller divides
    // pixels by the scale.
    Vertices(const CanvasPath& path, double far, double shortest)
        : m_path(path), m_far(far), m_shortest(shortest) {}

    void rewind(unsigned) { m_verb = m_point = m_ofCurve = 0; }
    // Returns one point per call, so a cubic takes three calls, and its verb is passed with the
    // third. m_ofCurve runs on across curves, which works because it grows by three for each of
    // them.
    unsigned vertex(double* x, double* y) {
        if (m_verb == m_path.verbs().size()) return agg::path_cmd_stop;
        const CanvasPath::Verb verb = m_path.verbs()[m_verb];
        if (verb != CanvasPath::Verb::cubic || ++m_ofCurve % 3 == 0) ++m_verb;
        if (verb == CanvasPath::Verb::close) {
            *x = *y = 0;
            // Closing has no point of its own, so m_point stays.
            return unsigned{agg::path_cmd_end_poly} | agg::path_flags_close;
        }
        const CanvasPoint& point = m_path.points()[m_point++];
        *x = limit(point.x);
        *y = limit(point.y);
        if (verb == CanvasPath::Verb::cubic) return agg::path_cmd_curve4;
        // Just the end point moves, and just in what is returned; the path keeps its coordinates.
        if (verb == CanvasPath::Verb::line && isDot()) *x += m_shortest;
        return verb == CanvasPath::Verb::move ? agg::path_cmd_move_to : agg::path_cmd_line_to;
    }

private:
    // NaN needs its own test, because clamp would let it through.
    double limit(double value) const { return std::isnan(value) ? 0 : std::clamp(value, -m_far, m_far); }
    // Whether the line just read is all of its outline and ends where it starts.
    bool isDot() const {
        const auto& verbs = m_path.verbs();
        // m_verb and m_point have already passed the line: for a move and a line they are both 2,
        // so the move is verb 0 and its point is point 0.
        if (m_verb < 2 || verbs[m_verb - 2] != CanvasPath::Verb::move) return false;
        const CanvasPoint &start = m_path.points()[m_point - 2], &end = m_path.points()[m_point - 1];
        // A following move or close ends the outline; anything else continues it, and then the
        // line is no dot.
        const bool goesOn = m_verb < verbs.size() && verbs[m_verb] != CanvasPath::Verb::move &&
                            verbs[m_verb] != CanvasPath::Verb::close;
        return start.x == end.x && start.y == end.y && !goesOn;
    }

    const CanvasPath& m_path;
    double m_far;
    double m_shortest;
    size_t m_verb = 0;
    size_t m_point = 0;
    size_t m_ofCurve = 0;
};

// The most that a line grows by.
double LargestScale(const CanvasMatrix& matrix) {
    const CanvasPoint scale = matrix.scale();
    return std::max(scale.x, scale.y);
}

// Lines and gaps in pairs, as many as the library takes; none when they can't be seen. The round ends of wide
// lines close small gaps.
std::span<const double> ShownDashes(const CanvasPaint& paint, double scale) {
    constexpr size_t kMostLengths = 32;
    // An odd last length is dropped, so 5 lengths become 4.
    const auto dashes = std::span(paint.dashes).first(std::min(paint.dashes.size() / 2 * 2, kMostLengths));
    const double period = std::accumulate(dashes.begin(), dashes.end(), 0.0);
    // Written as a negation so that NaN is caught as well.
    if (!(period > 0) || !std::isfinite(period)) return {};
    double widestGap = 0;
    for (size_t i = 1; i < dashes.size(); i += 2) widestGap = std::max(widestGap, dashes[i]);
    const bool closes =
        paint.cap == CanvasPaint::Cap::round && 4 * widestGap * widestGap * scale <= paint.strokeWidth;
    return closes ? std::span<const double>() : dashes;
}

template <typename Source>
void StrokeInto(ScanlineRasterizer& rasterizer, Source& source, const CanvasPaint& paint,
                const CanvasMatrix& matrix) {
    constexpr double kWidest = 1e5;  // pixels; round joins of wider lines have too many points
    const double largest = LargestScale(matrix), mean = matrix.meanScale();
    // A width of 0 means a line about one pixel wide, so the width is one pixel divided by the
    // mean scale. A matrix that flattens everything gets 0 instead of a division by 0.
    const double width = paint.strokeWidth > 0 ? paint.strokeWidth : mean > 0 ? 1 / mean : 0;
    agg::conv_stroke<Source> stroke(source);
    // The line is widened in units of the path and transformed afterwards, so an uneven matrix
    // also distorts its width. The limit is divided by the scale for the same reason.
    stroke.width(std::min(width, kWidest / largest));
    stroke.miter_limit(paint.miterLimit);
    // Tells the library the final size, so that round ends and joins get enough points when
    // enlarged.
    stroke.approximation_scale(largest);
    switch (paint.cap) {
        case CanvasPaint::Cap::butt:
            stroke.line_cap(agg::butt_cap);
            break;
        case CanvasPaint::Cap::round:
            stroke.line_cap(agg::round_cap);
            break;
        case CanvasPaint::Cap::square:
            stroke.line_cap(agg::square_cap);
            break;
    }
    switch (paint.join) {
        case CanvasPaint::Join::miter:
            // Beyond the miter limit this join falls back to a plain bevel.
            stroke.line_join(agg::miter_join_revert);
            break;
        case CanvasPaint::Join::round:
            stroke.line_join(agg::round_join);
            break;
        case CanvasPaint::Join::bevel:
            stroke.line_join(agg::bevel_join);
            break;
    }
    const Placement placement{matrix};
    rasterizer.addPath(stroke, &placement);
}

// Leaves the outline of a filled or stroked path in the rasterizer, as far as it lies inside the clip.
void Trace(ScanlineRasterizer& rasterizer, const CanvasPath& path, const CanvasMatrix& matrix,
           const CanvasPaint* stroke, const VxRect& clip) {
    // Comes before the early returns, so that a sweep after one of them finds an empty rasterizer
    // and not the previous outline.
    rasterizer.resetAll();
    if (!HasInside(clip)) return;
    rasterizer.setClipBox(clip);

    constexpr double kFar = 1e9, kShortest = 1e-3;  // pixels
    constexpr double kLargestScale = 1e12;
    const double scale = LargestScale(matrix);
    // NaN fails this test too. The bounds also keep the divisions by the scale below finite.
    if (!(scale > 1 / kLargestScale && scale < kLargestScale)) return;
    // Other ends get 0, which leaves a line of no length without a direction, so nothing is drawn
    // for it.
    const bool hasDots = stroke && stroke->cap == CanvasPaint::Cap::round;
    Vertices outline(path, kFar / scale, hasDots ? kShortest / scale : 0);
    agg::conv_curve<Vertices> curves(outline);
    curves.approximation_scale(scale);
    if (!stroke) {
        if (path.fillRule() == CanvasPath::FillRule::evenOdd) rasterizer.fillRule = FillRule::evenOdd;
        const Placement placement{matrix};
        rasterizer.addPath(curves, &placement);
    } else if (const auto pattern = ShownDashes(*stroke, scale); !pattern.empty() && matrix.meanScale() > 0) {
        // The curves are flattened before they are cut, so the dashes are measured along straight
        // pieces.
        PaintPath line;
        line.concat_path(curves);
        // CanvasMatrix counts its elements by rows, while AGG takes them by columns, hence the
        // order 0, 3, 1, 4, 2, 5.
        const agg::trans_affine toPage(matrix[0], matrix[3], matrix[1], matrix[4], matrix[2], matrix[5]);
        VxRect reach = clip;  // of lines whose middle may lie outside
        const int32_t width = ToInt(std::min(1e5, stroke->strokeWidth * scale)) + 1;
        // A line outside the clip can still reach into it by half its width. The full width plus a
        // pixel is added: a width of 10 at scale 2 gives 21 pixels.
        reach.inflate(width, width);
        PaintPath dashes = CutIntoDashes(line, pattern, reach, &toPage, stroke->dashPhase);
        StrokeInto(rasterizer, dashes, *stroke, matrix);
    } else {
        StrokeInto(rasterizer, curves, *stroke, matrix);
    }
}

// The rectangle in whole pixels, when it is one.
std::optional<VxRect> WholePixels(const CanvasRect& rect) {
    // Allows for rounding errors of the matrix: 10.0000001 counts as 10, while 10.5 doesn't. The
    // bound of 1e9 keeps the conversion inside 32 bits.
    auto isWhole = [](double value) {
        return std::fabs(value - std::round(value)) < 1e-6 && std::fabs(value) < 1e9;
    };
    if (!isWhole(rect.left) || !isWhole(rect.top) || !isWhole(rect.right) || !isWhole(rect.bottom)) return {};
    auto whole = [](double value) { return ToInt(std::round(value)); };
    return VxRect(whole(rect.left), whole(rect.top), whole(rect.right), whole(rect.bottom));
}

// The right and bottom edges lie outside, as in the loops over pixels.
bool Holds(const VxRect& rect, int32_t x, int32_t y) {
    return rect.left <= x && x < rect.right && rect.top <= y && y < rect.bottom;
}

// Combines coverages from 0 to 255 as if they were independent: for 128 and 128, `both` is 64, so
// unite gives 192, exclusiveOr 128 and subtract 64.
int32_t Combined(int32_t a, int32_t b, ClipOperation operation) {
    const int32_t both = (a * b + 127) / 255;
    switch (operation) {
        case ClipOperation::unite:
            return a + b - both;
        case ClipOperation::intersect:
            return both;
        case ClipOperation::exclusiveOr:
            return a + b - 2 * both;
        case ClipOperation::subtract:
            return a - both;
        case ClipOperation::replace:
            break;
    }
    return b;
}

}  // namespace

Coverage::Coverage(const VxRect& pixels) {
    // An empty rectangle leaves no values, so nothing may be read from such a coverage.
    if (!HasInside(pixels)) return;
    area = pixels;
    values.resize(static_cast<size_t>(width()) * static_cast<size_t>(area.bottom - area.top));
}

VxRect TouchedPixels(const CanvasRect& rect) {
    constexpr double kFar = 1 << 29;  // so that any two can be added
    // An edge that misses a whole pixel by a rounding error doesn't touch the next one: 10.2 to
    // 19.5 gives 10 to 20, but a right edge of 20.0000001 still gives 20.
    constexpr double kRoundingError = 1e-6;
    const auto whole = [&](double value) { return ToInt(std::clamp(value, -kFar, kFar)); };
    return {whole(std::floor(rect.left + kRoundingError)), whole(std::floor(rect.top + kRoundingError)),
            whole(std::ceil(rect.right - kRoundingError)), whole(std::ceil(rect.bottom - kRoundingError))};
}

// Buffers that every drawing needs, kept because they are costly to allocate.
struct Canvas::Scratch {
    // Its contents last from Trace to the end of the sweep; the next drawing overwrites them.
    ScanlineRasterizer rasterizer;
    std::vector<CanvasColor> colors;  // for a row of the target, like the next
    std::vector<uint8_t> covers;
};

// Paints runs of pixels that lie inside the clip's rectangle.
class Canvas::SpanPainter {
public:
    // The colours are those of `shaded`, or else the paint's.
    SpanPainter(Canvas& canvas, const CanvasPaint& paint, const ColorRow* shaded)
        : m_target(*canvas.m_target),
          m_scratch(*canvas.m_scratch),
          m_mask(canvas.state().clipMask.get()),
          m_paint(paint),
          m_shaded(shaded),
          m_color(CanvasColor::fromWord(paint.color)) {}

    // An opaque colour with full coverage and no mask overwrites the pixels directly. Any other
    // run is spread out into a row of equal coverages and handled by span.
    void run(int x, int y, int length, uint8_t coverage) {
        if (isPlain() && !m_mask && coverage == 255 && m_color.opacity == 255)
            return FillColor(m_target, x, y, length, m_color);
        std::fill_n(m_scratch.covers.begin(), length, coverage);
        span(x, y, length, m_scratch.covers.data());
    }

    void span(int x, int y, int length, const uint8_t* coverages) {
        const auto covers = clipped(x, y, {coverages, static_cast<size_t>(length)});
        if (isPlain()) return PaintColor(m_target, x, y, m_color, covers);
        const std::span<CanvasColor> colors(m_scratch.colors.data(), covers.size());
        if (m_shaded) {
            m_shaded->read(x, y, colors);
            // Dithering comes before fading, because DitherToRgb565 skips colours that aren't
            // opaque.
            if (m_paint.dither && m_target.bitCount == 16) DitherToRgb565(colors, x, y);
            // Colours from a shader don't contain the paint's opacity yet, whereas m_color brings
            // its own.
            if (m_paint.opacity() != 255)
                for (CanvasColor& color : colors) color = color.faded(m_paint.opacity());
        } else {
            std::ranges::fill(colors, m_color);
        }
        BlendColors(m_target, x, y, colors.data(), covers, m_paint.mode);
    }

    // Returns the input itself when there is nothing to change, or else the scratch buffer. The
    // input may be that same buffer, as it is after run, because each value is read before its
    // place is written.
    std::span<const uint8_t> clipped(int x, int y, std::span<const uint8_t> covers) {
        uint8_t* const out = m_scratch.covers.data();
        if (!m_paint.antiAlias) {
            // Without antialiasing a pixel is in or out: 127 becomes 0 and 128 becomes 255.
            for (size_t i = 0; i < covers.size(); ++i) out[i] = covers[i] < 128 ? 0 : 255;
            covers = {out, covers.size()};
        }
        if (!m_mask) return covers;
        // The run must lie inside the mask's area. It does, because combineClip gives clip and
        // mask the same area and clipPixels only shrinks the clip.
        const uint8_t* const mask = m_mask->at(x, y);
        for (size_t i = 0; i < covers.size(); ++i)
            out[i] = static_cast<uint8_t>((covers[i] * mask[i] + 127) / 255);
        return {out, covers.size()};
    }

private:
    bool isPlain() const { return !m_shaded && m_paint.mode == BlendMode::sourceOver; }

    PixelBlock& m_target;
    Scratch& m_scratch;
    const Coverage* m_mask;
    const CanvasPaint& m_paint;
    const ColorRow* m_shaded;
    CanvasColor m_color;
};

Canvas::Canvas(PixelBlockPtr target) : m_target(std::move(target)), m_scratch(std::make_unique<Scratch>()) {
    // The bottom state has no mask and the whole target as its clip. restore and restoreToCount
    // leave it in place, so state() finds one.
    m_states.push_back({{}, m_target->bounds(), nullptr});
    m_scratch->colors.resize(m_target->width + 1);
    m_scratch->covers.resize(m_target->width + 1);
}
Canvas::~Canvas() = default;
Canvas::Canvas(Canvas&&) noexcept = default;
Canvas& Canvas::operator=(Canvas&&) noexcept = default;

// ---- State

int32_t Canvas::save() {
    // The copy shares its clip mask with the saved state. A mask must therefore be replaced and
    // not changed, as combineClip does.
    m_states.push_back(m_states.back());
    // The number of states before the call, which restoreToCount takes to undo it: the first save
    // returns 1.
    return static_cast<int32_t>(m_states.size()) - 1;
}

void Canvas::restore() {
    if (m_states.size() > 1) m_states.pop_back();
}

void Canvas::restoreToCount(int32_t count) {
    // A count above the present one changes nothing, and one below 1 keeps the bottom state.
    m_states.resize(std::clamp<size_t>(std::max(count, 1), 1, m_states.size()));
}

void Canvas::rotate(double degrees) {
    CanvasMatrix turn;
    turn.setRotate(degrees);
    concat(turn);
}

void Canvas::clipRect(const CanvasRect& rect, ClipOperation operation) {
    CanvasPath path;
    path.addRect(rect);
    clipPath(path, operation);
}

// Leaves the mask alone. It may then be larger than the clip, but not smaller.
void Canvas::clipPixels(const VxRect& pixels) { state().clip = Overlap(state().clip, pixels); }

void Canvas::clipPath(const CanvasPath& path, ClipOperation operation) {
    // A rectangle that stays one under the matrix is clipped at whole pixels, without soft edges.
    // All else becomes a coverage.
    const std::optional<CanvasRect> rect = matrix().keepsRectangles() ? path.asRect() : std::nullopt;
    const bool narrows = operation == ClipOperation::intersect;
    if (!rect) {
        // With perspective the target's bounds are used instead of those of the mapped path.
        const VxRect touched =
            matrix().hasPerspective() ? m_target->bounds() : TouchedPixels(matrix().mapRect(path.bounds()));
        // Intersecting can't reach beyond the current clip, but the other operations may need the
        // path's coverage outside it.
        const VxRect pixels = Overlap(touched, narrows ? clipBounds() : m_target->bounds());
        return combineClip(rasterize(path, matrix(), nullptr, pixels), operation);
    }
    const CanvasRect placed = matrix().mapRect(*rect);
    // Rounds halves upwards, also below 0, so two rectangles with a common edge meet without a gap
    // or an overlap: 10.5 becomes 11 for both.
    auto whole = [](double value) { return ToInt(std::floor(value + 0.5)); };
    const VxRect pixels(whole(placed.left), whole(placed.top), whole(placed.right), whole(placed.bottom));
    if (narrows) return clipPixels(pixels);
    // The other operations need a coverage, here a full one, cut to the target to limit its size.
    Coverage area(Overlap(pixels, m_target->bounds()));
    std::ranges::fill(area.values, 255);
    combineClip(area, operation);
}

void Canvas::clipStroke(const CanvasPath& path, const CanvasPaint& stroke) {
    clipCoverage(rasterize(path, matrix(), &stroke, clipBounds()));
}

Coverage Canvas::coverageOf(const CanvasPath& path, const CanvasMatrix& matrix, const VxRect& pixels) {
    return rasterize(path, matrix, nullptr, pixels);
}

Coverage Canvas::rasterize(const CanvasPath& path, CanvasMatrix matrix, const CanvasPaint* stroke,
                           const VxRect& pixels) {
    struct Sink {
        uint8_t* values;
        ptrdiff_t width;
        // No bounds are checked here: the clip box given to Trace has the size of the coverage and
        // keeps runs inside.
        void run(int x, int y, int length, uint8_t level) {
            std::fill_n(values + y * width + x, length, level);
        }
        void span(int x, int y, int length, const uint8_t* levels) {
            std::copy_n(levels, length, values + y * width + x);
        }
    };
    Coverage coverage(pixels);
    const VxRect& area = coverage.area;
    // Moves the corner of the area to (0, 0), where the values start. The matrix is passed by
    // value for this.
    matrix.postTranslate(-area.left, -area.top);
    Trace(m_scratch->rasterizer, path, matrix, stroke, {0, 0, coverage.width(), area.bottom - area.top});
    m_scratch->rasterizer.sweep(Sink{coverage.values.data(), coverage.width()});
    return coverage;
}

void Canvas::combineClip(const Coverage& area, ClipOperation operation) {
    const VxRect clip = state().clip;
    // Borrowed from the state, so it must not be used once clipMask is replaced at the end.
    const Coverage* const mask = state().clipMask.get();
    if (operation == ClipOperation::intersect) {
        // The result covers the overlap alone, where both old clip and new area have values, so
        // neither lookup can leave its area.
        auto combined = std::make_shared<Coverage>(Overlap(clip, area.area));
        const VxRect& pixels = combined->area;
        for (int32_t y = pixels.top; y < pixels.bottom; ++y) {
            uint8_t* const out = combined->at(pixels.left, y);
            std::copy_n(area.at(pixels.left, y), combined->width(), out);
            if (!mask) continue;
            const uint8_t* const old = mask->at(pixels.left, y);
            for (int32_t x = 0; x < combined->width(); ++x)
                out[x] = static_cast<uint8_t>((out[x] * old[x] + 127) / 255);
        }
        state().clip = pixels;
        state().clipMask = std::move(combined);
        return;
    }
    // Subtracting can't enlarge the clip, so its rectangle is enough. The other operations left
    // here may set pixels anywhere in the target.
    auto combined =
        std::make_shared<Coverage>(operation == ClipOperation::subtract ? clip : m_target->bounds());
    const VxRect& pixels = combined->area;
    for (int32_t y = pixels.top; y < pixels.bottom; ++y) {
        for (int32_t x = pixels.left; x < pixels.right; ++x) {
            // Outside its rectangle the old clip counts as 0; inside, without a mask, as 255.
            const int32_t a = !Holds(clip, x, y) ? 0 : mask ? *mask->at(x, y) : 255;
            const int32_t b = Holds(area.area, x, y) ? *area.at(x, y) : 0;
            *combined->at(x, y) = static_cast<uint8_t>(Combined(a, b, operation));
        }
    }
    // The rectangle isn't shrunk to the pixels that are set, so it may be the whole target while
    // the mask is mostly 0.
    state().clip = pixels;
    state().clipMask = std::move(combined);
}

// ---- Drawing

void Canvas::drawColor(uint32_t color, BlendMode mode) {
    CanvasPaint paint;
    paint.color = color;
    paint.mode = mode;
    save();
    // The clip is in pixels, so its rectangle must be drawn without the matrix. save and restore
    // keep that change from the caller.
    state().matrix.reset();
    const VxRect& clip = clipBounds();
    drawRect({double(clip.left), double(clip.top), double(clip.right), double(clip.bottom)}, paint);
    restore();
}

void Canvas::drawRect(const CanvasRect& rect, const CanvasPaint& paint) {
    CanvasPath path;
    path.addRect(rect);
    drawPath(path, paint);
}

void Canvas::drawLine(CanvasPoint from, CanvasPoint to, const CanvasPaint& paint) {
    CanvasPath path;
    path.moveTo(from.x, from.y);
    path.lineTo(to.x, to.y);
    // A line has no inside, so it is stroked whatever the style of the paint says.
    drawOutline(path, paint, true);
}

void Canvas::drawPath(const CanvasPath& path, const CanvasPaint& paint) {
    if (paint.style != CanvasPaint::Style::stroke) drawOutline(path, paint, false);
    // The stroke comes second and covers the inner half of its own width in the fill; with a
    // translucent paint both show there.
    if (paint.style != CanvasPaint::Style::fill) drawOutline(path, paint, true);
}

void Canvas::drawOutline(const CanvasPath& path, const CanvasPaint& paint, bool stroke) {
    std::unique_ptr<ColorRow> shaded = paint.shader ? paint.shader->prepare(matrix()) : nullptr;
    // A shader that can't be prepared for this matrix draws nothing, instead of the plain colour.
    if (paint.shader && !shaded) return;
    Trace(m_scratch->rasterizer, path, matrix(), stroke ? &paint : nullptr, clipBounds());
    m_scratch->rasterizer.sweep(SpanPainter(*this, paint, shaded.get()));
}

void Canvas::drawCoverage(const Coverage& coverage, VxPoint shift, const CanvasPaint& paint) {
    const VxRect& area = coverage.area;
    // The shift moves the coverage on the target and is taken off again for reading: an area from
    // 10 with a shift of 5 is painted from 15 and read at 10.
    const VxRect pixels = Overlap(
        {area.left + shift.x, area.top + shift.y, area.right + shift.x, area.bottom + shift.y}, clipBounds());
    if (!HasInside(pixels)) return;
    SpanPainter painter(*this, paint, nullptr);
    for (int32_t y = pixels.top; y < pixels.bottom; ++y)
        painter.span(pixels.left, y, pixels.right - pixels.left,
                     coverage.at(pixels.left - shift.x, y - shift.y));
}

// The layer must have 32 bits per pixel, as its rows are read as CanvasColor. It is copied pixel
// for pixel, without the matrix.
void Canvas::drawLayer(const PixelBlock& layer, VxPoint corner, const CanvasPaint& paint) {
    const VxRect pixels =
        Overlap({corner.x, corner.y, corner.x + layer.width, corner.y + layer.height}, clipBounds());
    if (!HasInside(pixels)) return;
    SpanPainter painter(*this, paint, nullptr);
    // The opacity is passed as coverage, so that clipped can multiply it by the mask. It has its
    // own buffer, because clipped writes to the scratch row and would otherwise fade it further
    // with each row.
    const std::vector<uint8_t> opacity(pixels.right - pixels.left, paint.opacity());
    for (int32_t y = pixels.top; y < pixels.bottom; ++y) {
        const auto* colors =
            reinterpret_cast<const CanvasColor*>(layer.row(y - corner.y)) + (pixels.left - corner.x);
        BlendColors(*m_target, pixels.left, y, colors, painter.clipped(pixels.left, y, opacity), paint.mode);
    }
}

void Canvas::drawBitmapRect(const PixelBlockPtr& bitmap, const VxRect& part, const CanvasRect& rect,
                            const CanvasPaint& paint) {
    const VxRect present = Overlap(part, bitmap->bounds());
    if (!HasInside(present)) return;
    // No turn, skew or mirroring, so the rectangle can go to DibStretchDraw if it also falls on
    // whole pixels.
    const bool isUpright = matrix()[1] == 0 && matrix()[3] == 0 && matrix()[0] > 0 && matrix()[4] > 0;
    const std::optional<VxRect> pixels = isUpright ? WholePixels(matrix().mapRect(rect)) : std::nullopt;
    const bool isPlain = paint.opacity() == 255 && paint.mode == BlendMode::sourceOver && paint.filterBitmaps;
    // DibStretchDraw gets a clip rectangle but no mask, opacity or mode, so anything that needs
    // these takes the shader below.
    if (pixels && isPlain && !state().clipMask && !bitmap->isMask && m_target->bitCount == 16) {
        DibStretchDraw(*m_target, *pixels, clipBounds(), *bitmap, present);
        return;
    }
    CanvasPaint shaded = paint;
    shaded.style = CanvasPaint::Style::fill;
    // Starts at (0, 0) and not at the corner of `present`, because the shader's matrix measures
    // from the part it is given.
    const CanvasRect from{0, 0, double(present.right - present.left), double(present.bottom - present.top)};
    // The colour is made opaque here, because SpanPainter applies the paint's opacity later and it
    // would count twice.
    shaded.shader = MakeBitmapShader({bitmap, present, TileMode::clamp, CanvasMatrix::fromRects(from, rect),
                                      paint.filterBitmaps, paint.color | 0xFF000000});
    drawRect(rect, shaded);
}

void Canvas::drawBitmap(const PixelBlockPtr& bitmap, const CanvasMatrix& matrix, const CanvasPaint& paint) {
    save();
    concat(matrix);
    drawBitmapRect(bitmap, bitmap->bounds(), {0, 0, double(bitmap->width), double(bitmap->height)}, paint);
    restore();
}

}  // namespace kx
