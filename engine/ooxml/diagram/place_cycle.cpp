// Children are on a circle, or on a part of one; the first may be in its centre.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/common/numbers.h"
#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;

constexpr double kRadiansOfDegree = std::numbers::pi / 180;

double Longer(DiagramSize size) { return std::max(size.width, size.height); }

}  // namespace

void PlaceCycle(DiagramPlacer& placer, DiagramNode& node) {
    std::vector<std::pair<DiagramNode*, DiagramSize>> ring;
    for (const auto& child : node.children)
        if (!child->isGap()) ring.emplace_back(child.get(), placer.wantedSize(*child, node.box.size()));
    if (ring.empty()) return;

    std::optional<double> hub;
    if (node.alg.param("ctrShpMap") == "fNode") {
        placer.place(*ring.front().first, DiagramBox::Around({}, ring.front().second));
        hub = Longer(ring.front().second);
        ring.erase(ring.begin());
    }
    double largest = 0;
    for (const auto& [child, size] : ring) largest = std::max(largest, Longer(size));

    const double span = node.alg.number("spanAng", 360);
    const double steps = static_cast<double>(ring.size()) - (std::abs(span) >= 360 ? 0 : 1);
    const double step = steps > 0 ? span / steps : 0;
    // Large enough to keep the distances to the centre and between adjacent children.
    double radius = hub ? (*hub + largest) / 2 + node.valueOf(Type::sp) : 0;
    if (const double chord = 2 * std::abs(std::sin(step * kRadiansOfDegree / 2));
        ring.size() > 1 && chord > kDiagramTolerance)
        radius = std::max(radius, (largest + node.valueOf(Type::sibSp)) / chord);

    double angle = node.alg.number("stAng", 0);
    for (const auto& [child, size] : ring) {
        const double radians = angle * kRadiansOfDegree;
        placer.place(*child,
                     DiagramBox::Around({radius * std::sin(radians), -radius * std::cos(radians)}, size));
        if (node.alg.param("rotPath") == "alongPath") child->rotation = ToInt(std::fmod(angle, 360));
        angle += step;
    }
    // Curved connectors follow the circle.
    for (const auto& child : node.children)
        if (child->isGap()) child->box = DiagramBox::Around({}, {2 * radius, 2 * radius});
    DiagramPlacer::FitChildren(node, DiagramPlacer::CoveredByChildren(node), DiagramPlacer::Scaling::fill,
                               {});
}

}  // namespace kx::dml
