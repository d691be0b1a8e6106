/*
 * Turns PDF shadings into display items. Axial and radial shadings become gradients filling a path
 * that covers the clip, a function shading becomes a sampled picture, and triangle and patch
 * meshes become lists of triangle vertices. Gradients and pictures keep their own coordinates
 * along with a matrix, whereas mesh vertices are mapped to base units at once. The result is null
 * when a gradient or function shading has a matrix without an inverse, or when no part of a
 * function's domain is visible, so callers must check it.
 */
#include "engine/pdf4/record/shadings.h"

#include <GfxState.h>

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/item_painter.h"
#include "engine/pdf4/items/mesh_item.h"
#include "engine/pdf4/items/path_item.h"
#include "engine/pdf4/items/picture_item.h"
#include "engine/pdf4/record/graphics_state.h"

namespace kx::pdf {

namespace {

// ---- Gradients

std::vector<GradientStop> StopsOf(GfxUnivariateShading& shading) {
    // Gives 513 stops, as both ends are included. For a domain from 0 to 2, stop 128 has offset
    // 0.25 and the colour at 1/2.
    constexpr int kSteps = 512;
    std::vector<GradientStop> stops;
    for (int i = 0; i <= kSteps; ++i) {
        const double offset = double(i) / kSteps;
        GfxColor colour{};
        shading.getColor(std::lerp(shading.getDomain0(), shading.getDomain1(), offset), &colour);
        stops.push_back({offset, OpaqueColourOf(*shading.getColorSpace(), colour)});
    }
    return stops;
}

GradientEnds EndsOf(const GfxUnivariateShading& shading) {
    return {shading.getExtend0(), shading.getExtend1()};
}

// The gradient is defined in the space of the shading, but the area to fill is known in base
// units. So the clip is taken back through the inverse, and the item's matrix puts it in place
// again: if the matrix doubles, an edge at 100 is stored as 50.
std::unique_ptr<PdfDisplayItem> FilledWith(std::shared_ptr<const Shader> gradient, const ShadedArea& area) {
    constexpr double kOverhang = kBaseDpi / 4.0;  // so that the edge is always that of the clip, at any zoom
    const std::optional<CanvasMatrix> back = area.matrix.inverse();
    if (!back) return nullptr;
    CanvasPath path;
    path.addRect(Inflated(area.clip, kOverhang));
    path.transform(*back);
    return std::make_unique<PdfPathItem>(std::move(path), area.matrix, std::move(gradient));
}

// ---- Meshes

// Converts the colours of a mesh to vertex colours: palette indexes if the mesh has a colour function.
template <typename Shading>
class MeshColours {
public:
    explicit MeshColours(Shading& shading) : m_shading(shading) {}

    // Only the first element is used, as a position from 0 to 255 in palette(). In a domain from 2
    // to 6, the parameter 3 gives 63.75; the fraction is kept. An empty domain gives 0 instead of
    // a division by zero.
    std::array<float, 3> ofParameter(double t) const {
        const double low = m_shading.getParameterDomainMin(), range = m_shading.getParameterDomainMax() - low;
        return {range > 0 ? static_cast<float>((t - low) / range * 255) : 0};
    }
    std::array<float, 3> ofColour(const GfxColor& colour) const {
        const CanvasColor rgb = CanvasColor::fromWord(OpaqueColourOf(*m_shading.getColorSpace(), colour));
        return {float(rgb.red), float(rgb.green), float(rgb.blue)};
    }
    // Entry i belongs to the parameter that ofParameter maps to i, so both must keep the same 255
    // steps. Interpolating the parameter and looking up the colour afterwards preserves colour
    // changes inside a triangle, which blending the corner colours would lose. Without a colour
    // function the palette is empty.
    std::vector<CanvasColor> palette() const {
        std::vector<CanvasColor> colours;
        for (int i = 0; m_shading.isParameterized() && i < 256; ++i) {
            GfxColor colour{};
            m_shading.getParameterizedColor(
                std::lerp(m_shading.getParameterDomainMin(), m_shading.getParameterDomainMax(), i / 255.0),
                &colour);
            colours.push_back(CanvasColor::fromWord(OpaqueColourOf(*m_shading.getColorSpace(), colour)));
        }
        return colours;
    }

private:
    Shading& m_shading;
};

// Clamped while still double, so that far-off points do not become infinite as floats. Both axes
// use the horizontal limits.
MeshVertex VertexAt(CanvasPoint point, std::array<float, 3> colour) {
    const auto bounded = [](double value) {
        return static_cast<float>(std::clamp(value, kEverywhere.left, kEverywhere.right));
    };
    return {bounded(point.x), bounded(point.y), colour};
}

// The weights of the four control points of a cubic curve, which add up to 1. For 0.5 they are
// 0.125, 0.375, 0.375 and 0.125; for 0 and 1 only an end point counts.
std::array<double, 4> Bernstein(double t) {
    const double s = 1 - t;
    return {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
}

// The first index of the control points goes with u and the second with v. ColourOnPatch must pair
// them alike, or the colours would land on the wrong corners.
CanvasPoint PointOnPatch(const GfxPatch& patch, double u, double v) {
    const std::array<double, 4> across = Bernstein(u), down = Bernstein(v);
    CanvasPoint point;
    for (int i = 0; i < 4; ++i) {
        for (int k = 0; k < 4; ++k) {
            point.x += patch.x[i][k] * across[i] * down[k];
            point.y += patch.y[i][k] * across[i] * down[k];
        }
    }
    return point;
}

std::array<float, 3> ColourOnPatch(const GfxPatch& patch, double u, double v, GfxPatchMeshShading& shading) {
    const auto component = [&](int c) {
        const auto& corner = patch.color;
        // Blends along v on both sides, then between the sides along u. If the corners are 0 at u
        // = 0 and 100 at u = 1, u = 0.25 gives 25.
        return std::lerp(std::lerp(corner[0][0].c[c], corner[0][1].c[c], v),
                         std::lerp(corner[1][0].c[c], corner[1][1].c[c], v), u);
    };
    const MeshColours colours(shading);
    if (shading.isParameterized()) return colours.ofParameter(component(0));
    GfxColor colour{};
    // The components of GfxColor are integers, so the blended values are converted.
    for (int c = 0; c < shading.getColorSpace()->getNComps(); ++c) colour.c[c] = ToInt(component(c));
    return colours.ofColour(colour);
}

// A patch 240 units wide gets 240 / 24 + 2 = 12 divisions. With 1000 patches, the limit on cells
// lowers that to the root of 100, which is 10. Very many patches would bring it below one, hence
// the lower bound. patchCount must not be zero.
int32_t DivisionsOf(const GfxPatch& patch, const CanvasMatrix& matrix, int32_t patchCount) {
    constexpr double kCellSide = 24;  // base units
    constexpr double kMostDivisions = 40, kMostCells = 100'000;
    // Four corners and two inner control points give a rough size, which only decides how fine the
    // grid is.
    const auto [left, right] = std::minmax(
        {patch.x[0][0], patch.x[0][3], patch.x[3][0], patch.x[3][3], patch.x[1][1], patch.x[2][2]});
    const auto [top, bottom] = std::minmax(
        {patch.y[0][0], patch.y[0][3], patch.y[3][0], patch.y[3][3], patch.y[1][1], patch.y[2][2]});
    const double side = std::max(right - left, bottom - top) * matrix.meanScale();
    return std::max(
        ToInt(std::min({side / kCellSide + 2, kMostDivisions, std::sqrt(kMostCells / patchCount)})), 1);
}

}  // namespace

std::unique_ptr<PdfDisplayItem> ShadingItem(GfxAxialShading& shading, const ShadedArea& area) {
    CanvasPoint from, to;
    shading.getCoords(&from.x, &from.y, &to.x, &to.y);
    return FilledWith(MakeLinearGradient(from, to, StopsOf(shading), TileMode::clamp, EndsOf(shading)), area);
}

std::unique_ptr<PdfDisplayItem> ShadingItem(GfxRadialShading& shading, const ShadedArea& area) {
    CanvasPoint from, to;
    double fromRadius, toRadius;
    shading.getCoords(&from.x, &from.y, &fromRadius, &to.x, &to.y, &toRadius);
    return FilledWith(MakeRadialGradient(from, fromRadius, to, toRadius, StopsOf(shading), TileMode::clamp,
                                         EndsOf(shading)),
                      area);
}

// Samples the function into a picture of the visible part.
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxFunctionShading& shading, const ShadedArea& area) {
    constexpr double kSampleSide = 3;  // base units
    constexpr int32_t kMostSamples = 512;

    // The right-hand matrix applies first: from the domain to the space of the shading, then to
    // base units.
    const CanvasMatrix toBase = Concat(area.matrix, ToCanvasMatrix(shading.getMatrix()));
    const std::optional<CanvasMatrix> back = toBase.inverse();
    CanvasRect domain;
    shading.getDomain(&domain.left, &domain.top, &domain.right, &domain.bottom);
    // Only the visible part is sampled, so the samples are not spent on what the clip hides. For a
    // turned shading this is the box around the clip, somewhat more than is seen.
    if (back) domain = Intersection(domain, back->mapRect(area.clip));
    if (!back || !HasArea(domain)) return nullptr;

    const CanvasMatrix toDomain = CanvasMatrix::fromRects(kUnitSquare, domain),
                       placement = Concat(toBase, toDomain);
    const auto count = [&](double length) {
        // A side of 300 units gets 100 samples and one of 6000 stops at 512. A tiny side still
        // gets one, so the block is never empty.
        return std::clamp(ToInt(length / kSampleSide), 1, kMostSamples);
    };
    const PixelBlockPtr pixels = NewTransparentPixels(count(placement.scale().x), count(placement.scale().y));
    for (int32_t y = 0; y < pixels->height; ++y) {
        auto* const row = reinterpret_cast<CanvasColor*>(pixels->row(y));
        for (int32_t x = 0; x < pixels->width; ++x) {
            // Samples are taken at pixel centres: with 100 columns, the first is at 0.005 of the
            // width.
            const CanvasPoint place = toDomain.map({(x + 0.5) / pixels->width, (y + 0.5) / pixels->height});
            GfxColor colour{};
            shading.getColor(place.x, place.y, &colour);
            row[x] = CanvasColor::fromWord(OpaqueColourOf(*shading.getColorSpace(), colour));
        }
    }
    // Interpolated when drawn, so that coarse samples do not show as squares.
    return std::make_unique<PdfPictureItem>(
        std::make_shared<PdfImageContent>(PdfImageContent{pixels, nullptr, true}), placement);
}

std::unique_ptr<PdfDisplayItem> ShadingItem(GfxGouraudTriangleShading& shading, const ShadedArea& area) {
    const MeshColours colours(shading);
    std::vector<MeshVertex> vertices;
    for (int i = 0; i < shading.getNTriangles(); ++i) {
        CanvasPoint p[3];
        double t[3] = {};
        GfxColor c[3] = {};
        // The core has one overload for parameters and one for colours; the array that is not
        // filled stays zero and is not read.
        if (shading.isParameterized())
            shading.getTriangle(i, &p[0].x, &p[0].y, &t[0], &p[1].x, &p[1].y, &t[1], &p[2].x, &p[2].y, &t[2]);
        else
            shading.getTriangle(i, &p[0].x, &p[0].y, &c[0], &p[1].x, &p[1].y, &c[1], &p[2].x, &p[2].y, &c[2]);
        for (int k = 0; k < 3; ++k)
            vertices.push_back(VertexAt(area.matrix.map(p[k]), shading.isParameterized()
                                                                   ? colours.ofParameter(t[k])
                                                                   : colours.ofColour(c[k])));
    }
    return std::make_unique<PdfMeshItem>(std::move(vertices), colours.palette());
}

// Each patch is cut into a grid of triangles.
std::unique_ptr<PdfDisplayItem> ShadingItem(GfxPatchMeshShading& shading, const ShadedArea& area) {
    std::vector<MeshVertex> vertices, grid;
    for (int index = 0; index < shading.getNPatches(); ++index) {
        const GfxPatch& patch = *shading.getPatch(index);
        // A grid of 12 divisions has 13 points on each side: 169 points for 144 cells.
        const int32_t divisions = DivisionsOf(patch, area.matrix, shading.getNPatches()),
                      stride = divisions + 1;
        grid.clear();
        for (int32_t i = 0; i < stride * stride; ++i) {
            // The last column and row reach exactly 1, so the grid ends on the edges of the patch.
            const double u = double(i % stride) / divisions, v = double(i / stride) / divisions;
            grid.push_back(
                VertexAt(area.matrix.map(PointOnPatch(patch, u, v)), ColourOnPatch(patch, u, v, shading)));
        }
        for (int32_t i = 0; i < divisions * divisions; ++i) {
            // Skips the last point of each row, which starts no cell. With 2 divisions, cell 3
            // starts at point 4 and has the corners 4, 5, 7 and 8.
            const MeshVertex* cell = &grid[i / divisions * stride + i % divisions];
            // Two triangles that share the diagonal from cell[1] to cell[stride], so they leave no
            // gap.
            vertices.insert(vertices.end(),
                            {cell[0], cell[1], cell[stride], cell[1], cell[stride], cell[stride + 1]});
        }
    }
    return std::make_unique<PdfMeshItem>(std::move(vertices), MeshColours(shading).palette());
}

}  // namespace kx::pdf
