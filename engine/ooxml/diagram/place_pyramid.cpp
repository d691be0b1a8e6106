// Each child is one level of a triangle, and may have an accent with more text at its side.
#include <algorithm>

#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

constexpr double kUsualAccentShare = 0.34;

bool IsNamedBy(const DiagramNode& part, const DiagramNode& pyramid, std::string_view parameter) {
    // An unnamed part would otherwise match a parameter that is empty.
    return !part.definition.name.empty() && part.definition.name == pyramid.alg.param(parameter);
}

bool IsAccent(const DiagramNode& part, const DiagramNode& pyramid) {
    return IsNamedBy(part, pyramid, "pyraAcctBkgdNode") || IsNamedBy(part, pyramid, "pyraAcctTxNode");
}

bool HasAccents(const DiagramNode& pyramid) {
    // Searches the parts inside the levels, because accents are siblings of a level's own shape,
    // not levels themselves.
    return std::ranges::any_of(pyramid.children, [&](const auto& level) {
        return std::ranges::any_of(level->children,
                                   [&](const auto& part) { return IsAccent(*part, pyramid); });
    });
}

// `inset` is the difference between the wide and the narrow edge of a level, on each side.
void PlacePart(DiagramPlacer& placer, DiagramNode& part, const DiagramNode& pyramid, const DiagramBox& band,
               double inset) {
    if (!IsAccent(part, pyramid)) {
        placer.place(part, band);
        // The slope is stored as a share of the shorter side: an inset of 15 in a band of 60 by 20
        // gives 0.75. The lower bound prevents a division by zero for a flat band.
        const double shorterSide = std::max(std::min(band.width, band.height), kDiagramTolerance);
        if (part.shape.type == "trapezoid") part.shape.adj[1] = inset / shorterSide;
        return;
    }
    const bool isBefore = pyramid.alg.param("pyraAcctPos") == "bef";
    // The background extends under the slope of the level.
    const double overlap = IsNamedBy(part, pyramid, "pyraAcctBkgdNode") ? inset : 0;
    const double left = isBefore ? pyramid.box.left : band.right() - overlap;
    const double right = isBefore ? band.left + overlap : pyramid.box.right();
    placer.place(part, {left, band.top, right - left, band.height});
    if (overlap > 0) part.shape.type = "rect";
}

}  // namespace

void PlacePyramid(DiagramPlacer& placer, DiagramNode& node) {
    const double share = node.valueOf(DiagramConstraintType::pyraAcctRatio);
    // With accents, a ratio that is not strictly between 0 and 1 gives way to the usual share.
    // Without them the triangle gets the full width.
    const double accent = !HasAccents(node) ? 0 : share > 0 && share < 1 ? share : kUsualAccentShare;
    const double width = node.box.width * (1 - accent);
    const double left = node.alg.param("pyraAcctPos") == "bef" ? node.box.right() - width : node.box.left;
    const auto count = static_cast<double>(node.children.size());
    const double height = node.box.height / count;
    double index = 0;
    for (const auto& level : node.children) {
        // The wide edge of this level. With three levels and a width of 90 the bands are 30, 60
        // and 90 wide, or 90, 60 and 30 with "fromT".
        const double bandWidth =
            width * (node.alg.param("linDir") == "fromT" ? count - index : index + 1) / count;
        level->box = {left + (width - bandWidth) / 2, node.box.top + index * height, bandWidth, height};
        placer.solver.apply(*level, level->box.size());
        // Neighbouring bands differ by width / count, half of it on each side. In the example that
        // is 90 / 3 / 2 = 15, so the band of 30 ends in a point.
        for (const auto& part : level->children)
            PlacePart(placer, *part, node, level->box, width / count / 2);
        ++index;
    }
}

}  // namespace kx::dml
