#include "engine/paint/raster/scan_converter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

#include "engine/common/memory/heap_account.h"

namespace kx {

namespace {

// Beyond this many cells (16 MB) they are folded: outlines from files may cross a page any number of times.
constexpr unsigned kMostCells = 1 << 20;

// Keeps what files may hold (infinities, NaN) out of the clipper's divisions.
double Sane(double coordinate) {
    constexpr double kFar = 1e9;
    return coordinate > -kFar ? std::min(coordinate, kFar) : coordinate <= -kFar ? -kFar : 0;
}

using OutlineCells = agg::rasterizer_cells_aa<OutlineCell>;

// The library frees its arrays before it allocates larger ones: if that failed, it would free them again.
void SortCells(OutlineCells& cells) {
    const BoundsLifted lifted;
    cells.sort_cells();
}

// The library does not free its list of blocks when it got no memory for the first of them.
void AddEdge(OutlineCells& cells, int x1, int y1, int x2, int y2) {
    std::optional<BoundsLifted> lifted;
    if (cells.total_cells() == 0) lifted.emplace();
    cells.line(x1, y1, x2, y2);
}

// Nothing for any other path.
std::optional<VxRect> WholePixels(const PaintPath& path) {
    constexpr size_t kCorners = 4;
    constexpr double kFar = 1 << 22;
    if (path.total_vertices() != kCorners + 1) return std::nullopt;
    std::array<PointD, kCorners> corners;
    for (unsigned index = 0; index < kCorners; ++index) {
        PointD& corner = corners[index];
        if (!agg::is_vertex(path.vertex(index, &corner.x, &corner.y))) return std::nullopt;
        const auto isWhole = [](double value) {
            return std::abs(value) < kFar && value == std::floor(value);
        };
        if (!isWhole(corner.x) || !isWhole(corner.y)) return std::nullopt;
    }
    const auto [a, b, c, d] = corners;
    if (a.y != b.y || b.x != c.x || c.y != d.y || d.x != a.x) return std::nullopt;
    return VxRect{ToInt(std::min(a.x, c.x)), ToInt(std::min(a.y, c.y)), ToInt(std::max(a.x, c.x)),
                  ToInt(std::max(a.y, c.y))};
}

}  // namespace

void qsort_cells(OutlineCell** cells, unsigned count) {
    constexpr unsigned kShortRow = 48;
    if (count > kShortRow) {
        std::ranges::sort(cells, cells + count, {}, &OutlineCell::x);
        return;
    }
    for (unsigned i = 1; i < count; ++i) {
        OutlineCell* cell = cells[i];
        unsigned place = i;
        for (; place > 0 && cells[place - 1]->x > cell->x; --place) cells[place] = cells[place - 1];
        cells[place] = cell;
    }
}

void ScanlineRasterizer::reset() {
    m_cells.reset();
    m_sums = {};
    m_pixels.reset();
    m_isEmpty = true;
    m_isDrawing = false;
    m_lineCount = 0;
    m_isCutShort = false;
}

void ScanlineRasterizer::resetAll() {
    reset();
    coverageMode = CoverageMode::raw;
    fillRule = FillRule::winding;
    aliased = false;
    m_autoClose = true;
    m_figureMode = FigureMode::standard;
    m_startIsKept = false;
    m_start = m_current = {0, 0};
}

void ScanlineRasterizer::setClipBox(const VxRect& box) {
    reset();
    // The cells count in 1/256 pixels, so the end of an absurdly long bitmap stays unpainted.
    constexpr int32_t kFarthest = (INT32_MAX >> agg::poly_subpixel_shift) - 1;
    m_clipBox.left = std::clamp(box.left, 0, kFarthest);
    m_clipBox.top = std::clamp(box.top, 0, kFarthest);
    m_clipBox.right = std::clamp(box.right, m_clipBox.left, kFarthest);
    m_clipBox.bottom = std::clamp(box.bottom, m_clipBox.top, kFarthest);
    m_clipper.clip_box(m_clipBox.left, m_clipBox.top, m_clipBox.right, m_clipBox.bottom);
}

void ScanlineRasterizer::setFigureMode(FigureMode mode) {
    if (mode == FigureMode::keepFirstStart || m_figureMode == FigureMode::keepFirstStart) {
        m_startIsKept = false;
    } else if (mode == FigureMode::keepStart) {
        m_start = m_current;
    }
    m_figureMode = mode;
    if (mode != FigureMode::standard) m_autoClose = false;
}

void ScanlineRasterizer::moveTo(double x, double y) {
    if (m_autoClose) closePolygon();
    PointD point{Sane(x), Sane(y)};

    bool keepsStart = m_figureMode == FigureMode::keepStart ||
                      (m_figureMode == FigureMode::keepFirstStart && m_startIsKept);
    if (m_isEmpty || !keepsStart) {
        m_start = point;
        m_startIsKept = true;
    }
    if (m_isEmpty) m_min = m_max = point;
    m_isEmpty = false;
    m_isDrawing = false;
    m_clipper.move_to(point.x, point.y);
    m_current = point;
    include(point);
}

void ScanlineRasterizer::lineTo(double x, double y) {
    PointD point{Sane(x), Sane(y)};
    drawTo(point);
    include(point);
    m_isDrawing = true;
}

void ScanlineRasterizer::closePolygon() {
    if (!m_isDrawing) return;
    drawTo(m_start);
    m_isDrawing = false;
}

void ScanlineRasterizer::addVertex(double x, double y, unsigned command) {
    if (agg::is_move_to(command)) {
        moveTo(x, y);
    } else if (agg::is_vertex(command)) {
        lineTo(x, y);
    } else if (agg::is_close(command)) {
        closePolygon();
    }
}

void ScanlineRasterizer::drawTo(PointD point) {
    constexpr int32_t kShort = 256;  // what is already begun is drawn whole, unless it goes on and on
    constexpr int64_t kCellsPerOperation = 8;
    Edges edges{*this};
    const int64_t cells = m_cells.total_cells();
    m_clipper.line_to(edges, point.x, point.y);
    const bool isWorkLeft = WorkBudget::spend(1 + (m_cells.total_cells() - cells) / kCellsPerOperation);
    m_isCutShort |= !isWorkLeft && ++m_lineCount > kShort;
    m_current = point;
    if (m_cells.total_cells() > kMostCells) foldCells();
}

void ScanlineRasterizer::include(PointD point) {
    m_min = {std::min(m_min.x, point.x), std::min(m_min.y, point.y)};
    m_max = {std::max(m_max.x, point.x), std::max(m_max.y, point.y)};
}

void ScanlineRasterizer::setInside(PaintPath& path, const agg::trans_affine* transform) {
    reset();
    if (!transform) m_pixels = WholePixels(path);
    if (!m_pixels) return addPath(path, transform);
    m_isEmpty = false;
    m_min = PointD(m_pixels->left, m_pixels->top);
    m_max = PointD(m_pixels->right, m_pixels->bottom);
}

VxRect ScanlineRasterizer::getBounds() const {
    if (m_isEmpty) return {};
    return {ToInt(std::floor(m_min.x)), ToInt(std::floor(m_min.y)), ToInt(std::floor(m_max.x)),
            ToInt(std::floor(m_max.y))};
}

void ScanlineRasterizer::Edges::line(int x1, int y1, int x2, int y2) {
    if (rasterizer.aliased) return rasterizer.addAliasedEdge(x1, y1, x2, y2);
    // The library would draw wider ones twice, and higher ones overflow it.
    constexpr int64_t kLongest = (int64_t{16384} << agg::poly_subpixel_shift) - 1;
    if (std::abs(int64_t{x2} - x1) > kLongest || std::abs(int64_t{y2} - y1) > kLongest) {
        int x = std::midpoint(x1, x2), y = std::midpoint(y1, y2);
        line(x1, y1, x, y);
        return line(x, y, x2, y2);
    }
    AddEdge(rasterizer.m_cells, x1, y1, x2, y2);
}

// In every row that the edge crosses it covers all that lies right of one pixel column. An edge on the left
// side of a column's pixel does just that. Neighbours share their edge, whichever way each of them draws it.
void ScanlineRasterizer::addAliasedEdge(int x1, int y1, int x2, int y2) {
    const bool down = y2 > y1;
    if (!down) std::swap(x1, x2), std::swap(y1, y2);
    const int row = y1 >> agg::poly_subpixel_shift;
    const int rows = (y2 >> agg::poly_subpixel_shift) - row;
    for (int i = 0; i < rows; ++i) {
        const int x = x1 + static_cast<int>((int64_t{x2} - x1) * i / rows);
        const int column = x & ~agg::poly_subpixel_mask;
        const int top = (row + i) * agg::poly_subpixel_scale, bottom = top + agg::poly_subpixel_scale;
        AddEdge(m_cells, column, down ? top : bottom, column, down ? bottom : top);
    }
}

bool ScanlineRasterizer::finish() {
    if (m_autoClose) closePolygon();
    if (m_isCutShort) return false;
    if (m_sums) foldCells();
    SortCells(m_cells);
    return m_sums || m_cells.total_cells() != 0;
}

// Cells of one pixel only ever get added up, so one sum for each pixel can stand for any number of them.
// While there is no memory for the sums, the cells go on growing.
void ScanlineRasterizer::foldCells() {
    int width = m_clipBox.right - m_clipBox.left + 1;
    int height = m_clipBox.bottom - m_clipBox.top + 1;
    if (!m_sums) {
        m_sums = HeapBlock::zeroed(sizeof(Column) * static_cast<size_t>(width) * static_cast<size_t>(height));
        if (!m_sums) return;
        for (int y = m_clipBox.top; y <= m_clipBox.bottom; ++y) {
            int x = m_clipBox.left;
            for (Column& sum : sumsOfRow(y)) sum.x = x++;
        }
    }
    SortCells(m_cells);
    if (m_cells.total_cells() != 0) {
        for (int y = m_cells.min_y(); y <= m_cells.max_y(); ++y) {
            std::span<Column> sums = sumsOfRow(y);
            CellRow row = cellsOfRow(y);
            for (Column column{}; row.next(column);) {
                Column& sum = sums[static_cast<size_t>(column.x - m_clipBox.left)];
                sum.cover += column.cover;
                sum.area += column.area;
            }
        }
    }
    m_cells.reset();
}

std::span<ScanlineRasterizer::Column> ScanlineRasterizer::sumsOfRow(int y) const {
    size_t width = static_cast<size_t>(m_clipBox.right - m_clipBox.left + 1);
    return {reinterpret_cast<Column*>(m_sums.data()) + static_cast<size_t>(y - m_clipBox.top) * width, width};
}

void ScanlineRasterizer::renderSolid(SurfaceRenderer& renderer, Rgba color) {
    struct Sink {
        SurfaceRenderer& renderer;
        Rgba color;
        void run(int x, int y, int length, uint8_t coverage) {
            renderer.blendRun(x, y, length, color, coverage);
        }
        void span(int x, int y, int length, const uint8_t* coverages) {
            renderer.blendSpan(x, y, length, color, coverages);
        }
    };
    sweep(Sink{renderer, color});
}

}  // namespace kx
