// Children are on a circle, or on a part of one; the first may be in its centre.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/common/numbers.h"
#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;
using Ring = std::vector<std::pair<DiagramNode*, DiagramSize>>;

constexpr double kRadiansOfDegree = std::numbers::pi / 180;

double Longer(DiagramSize size) { return std::max(size.width, size.height); }

// A composite with a given width alone is as high as what it holds.
DiagramSize SizeOnCycle(DiagramPlacer& placer, DiagramNode& child, DiagramSize room) {
    DiagramSize size = placer.wantedSize(child, room);
    if (child.is(DiagramNode::Algorithm::composite) && !child.children.empty() && child.findValue(Type::w) &&
        !child.findValue(Type::h))
        size.height = placer.contentSize(child, size).height;
    return size;
}

// From the centre of a box to its side, in the direction of an angle that counts clockwise from the top.
double DistanceToSide(DiagramSize size, double radians) {
    const double x = std::abs(std::sin(radians)), y = std::abs(std::cos(radians));
    return std::min(size.width / std::max(x, kDiagramTolerance),
                    size.height / std::max(y, kDiagramTolerance)) /
           2;
}

// The least between the centres of any two neighbours. Flat children are close where they are above each
// other.
double DistanceOnArc(const Ring& ring, double start, double step) {
    double distance = 0;
    for (size_t next = 1; next < ring.size(); ++next) {
        const double tangent = (start + (static_cast<double>(next) - 0.5) * step + 90) * kRadiansOfDegree;
        distance = std::max(distance, DistanceToSide(ring[next - 1].second, tangent) +
                                          DistanceToSide(ring[next].second, tangent));
    }
    return distance;
}

}  // namespace

void PlaceCycle(DiagramPlacer& placer, DiagramNode& node) {
    Ring ring;
    for (const auto& child : node.children)
        if (!child->isGap()) ring.emplace_back(child.get(), SizeOnCycle(placer, *child, node.box.size()));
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
    const double start = node.alg.number("stAng", 0);
    const double chord = 2 * std::abs(std::sin(step * kRadiansOfDegree / 2));
    // Large enough to keep the distances to the centre and between adjacent children.
    double radius = hub ? (*hub + largest) / 2 + node.valueOf(Type::sp) : 0;
    if (ring.size() > 1 && chord > kDiagramTolerance) {
        const double distance = std::abs(span) < 360 ? DistanceOnArc(ring, start, step) : largest;
        radius = std::max(radius, (distance + node.valueOf(Type::sibSp)) / chord);
    }

    double angle = start;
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
