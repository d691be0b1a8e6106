// Places connectors from the shape of one point to that of another: as an arrow, a line, or along a circle.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <unordered_map>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/diagram/place.h"
#include "engine/ooxml/drawing/measures.h"

namespace kx::dml {

namespace {

using Algorithm = DiagramNode::Algorithm;
using Type = DiagramConstraintType;

constexpr double kDegreesOfRadian = 180 / std::numbers::pi;
// The defaults, as shares of the distance.
constexpr double kBeginPad = 0.22, kEndPad = 0.25, kThickness = 0.62;

// In shares of a box.
constexpr Named<DiagramPosition> kSites[] = {{"tL", {0, 0}},     {"tCtr", {0.5, 0}},  {"tR", {1, 0}},
                                             {"midL", {0, 0.5}}, {"ctr", {0.5, 0.5}}, {"midR", {1, 0.5}},
                                             {"bL", {0, 1}},     {"bCtr", {0.5, 1}},  {"bR", {1, 1}}};

struct Site {
    DiagramPosition at;
    bool isOnSide = false;  // a line starts there towards the left or the right
};

double Distance(DiagramPosition a, DiagramPosition b) { return std::hypot(b.x - a.x, b.y - a.y); }
double Direction(DiagramPosition from, DiagramPosition to) {
    return std::atan2(to.y - from.y, to.x - from.x) * kDegreesOfRadian;
}
DiagramPosition Between(DiagramPosition from, DiagramPosition to, double share) {
    return {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share)};
}

// The listed site that is nearest to `other`, or without a list, the point at which a line to it leaves the
// shape.
Site SiteOf(const DiagramNode& node, std::string_view names, DiagramPosition other) {
    const DiagramBox& box = node.box;
    std::optional<Site> nearest;
    // Unknown names are skipped, and of equally near sites the first listed wins.
    for (std::string_view name = TakeWord(names); !name.empty(); name = TakeWord(names)) {
        const std::optional<DiagramPosition> share = ValueOfName(kSites, name);
        if (!share) continue;
        const Site site{{box.left + share->x * box.width, box.top + share->y * box.height}, share->y == 0.5};
        if (!nearest || Distance(site.at, other) < Distance(nearest->at, other)) nearest = site;
    }
    if (nearest) return *nearest;
    // Measured in half sizes of the box, so that 1 is its border. For a rectangle of 100 by 50 and
    // an `other` 200 to the right and 50 below the centre, x is 4 and y is 2: the border is a
    // quarter of the way, on a side since x > y. If `other` is within the shape, the share stops
    // at 1 and the site is `other` itself.
    const double x = std::abs(other.x - box.centre().x) / std::max(box.width / 2, kDiagramTolerance);
    const double y = std::abs(other.y - box.centre().y) / std::max(box.height / 2, kDiagramTolerance);
    const double reach = node.shape.type == "ellipse" ? std::hypot(x, y) : std::max(x, y);
    return {Between(box.centre(), other, 1 / std::max(reach, 1.0)), x > y};
}

std::vector<DiagramPosition> BentLine(const Site& begin, const Site& end, const DiagramNode& connector) {
    const DiagramPosition a = begin.at, b = end.at;
    // Ends of different kinds need one corner: from a side at (0, 0) to a top at (10, 20) it is
    // (10, 0). Ends of the same kind need two, both at the bend.
    if (begin.isOnSide != end.isOnSide)
        return {a, begin.isOnSide ? DiagramPosition{b.x, a.y} : DiagramPosition{a.x, b.y}, b};
    const double length = std::max(std::abs(begin.isOnSide ? b.x - a.x : b.y - a.y), kDiagramTolerance);
    const double distance = connector.valueOf(Type::bendDist);
    // bendDist counts only if it falls between the ends; otherwise the bend is halfway. With a
    // length of 100, a bendDist of 20 gives 0.2, or 0.8 when measured from the end.
    const double share = distance > 0 && distance < length ? distance / length : 0.5;
    const DiagramPosition bend = Between(a, b, connector.alg.param("bendPt") == "end" ? 1 - share : share);
    if (begin.isOnSide) return {a, {bend.x, a.y}, {bend.x, b.y}, b};
    return {a, {a.x, bend.y}, {b.x, bend.y}, b};
}

// Places one connector. place() sets the thickness and the padded range before it picks a route,
// since the methods for the routes read them.
class Connector {
public:
    Connector(DiagramPlacer& placer, DiagramNode& node, const DiagramNode& source, const DiagramNode& target)
        : m_placer(placer), m_node(node), m_source(source), m_target(target) {}

    void place() {
        const DiagramAlgorithm& alg = m_node.alg;
        const Site begin = SiteOf(m_source, alg.param("begPts"), m_target.box.centre());
        const Site end = SiteOf(m_target, alg.param("endPts"), m_source.box.centre());
        const double distance = std::max(Distance(begin.at, end.at), kDiagramTolerance);
        // Stored before the solver runs, so that the node's constraints can refer to it. The pads
        // are read afterwards, as the solver may set them.
        m_node.constraintValues[Type::connDist] = {distance};
        m_thickness = m_node.valueOf(Type::h) > 0 ? m_node.valueOf(Type::h) : distance * kThickness;
        m_placer.solver.apply(m_node, {m_node.valueOf(Type::w, distance), m_thickness});
        // A pad takes at most 0.45 of the distance, so at least a tenth of the path is left; a
        // negative one extends it towards the shape. By default, a distance of 100 is used from 22
        // to 75.
        m_from = std::clamp(m_node.valueOf(Type::begPad, distance * kBeginPad) / distance, -1.0, 0.45);
        m_to = 1 - std::clamp(m_node.valueOf(Type::endPad, distance * kEndPad) / distance, -1.0, 0.45);

        const std::string_view route = alg.param("connRout", "stra");
        const DiagramPosition from = Between(begin.at, end.at, m_from), to = Between(begin.at, end.at, m_to);
        // Bent lines go from site to site, without pads. A curve needs a cycle as parent for its
        // circle; elsewhere such a route is drawn straight.
        if (route == "bend")
            placeLine(BentLine(begin, end, m_node));
        else if (route != "stra" && m_node.parent->is(Algorithm::cycle))
            placeCurve();
        else if (isLine())
            placeLine({from, to});
        else
            placeArrow(from, to);
    }

private:
    bool isLine() const { return m_node.alg.param("dim") == "1D"; }

    // Replaces only the placeholder conn, so a shape that the layout has chosen is kept.
    void chooseShape(std::string_view type) {
        if (m_node.shape.type == "conn") m_node.shape.type = type;
    }

    void placeLine(std::vector<DiagramPosition> points) {
        DiagramBox box = DiagramBox::Around(points.front(), {});
        for (DiagramPosition point : points) box = box.united(DiagramBox::Around(point, {}));
        m_placer.place(m_node, box);
        m_node.line = std::move(points);
    }

    // The box is that of a level arrow around the midpoint, as wide as the path is long, and the
    // rotation then turns it: from (0, 0) to (0, 100), the width is 100 and the rotation 90.
    void placeArrow(DiagramPosition from, DiagramPosition to) {
        const bool atBegin = m_node.hasArrowAtBegin(), atEnd = m_node.hasArrowAtEnd();
        chooseShape(atBegin && atEnd ? "leftRightArrow"
                    : atBegin        ? "leftArrow"
                    : atEnd          ? "rightArrow"
                                     : "rect");
        m_placer.place(m_node, DiagramBox::Around(Between(from, to, 0.5), {Distance(from, to), m_thickness}));
        m_node.rotation = ToInt(RoundHalfAwayD(Direction(from, to)));
    }

    // Before this call, the connector's box is that of the circle.
    void placeCurve() {
        constexpr int kSegments = 24;
        const DiagramPosition centre = m_node.box.centre();
        const double radius = std::max(m_node.box.width / 2, kDiagramTolerance);
        const double turn = m_node.parent->alg.number("spanAng", 360) < 0 ? -1 : 1;
        double start = Direction(centre, m_source.box.centre());
        // The degrees from source to target in the direction of `turn`. From 150 to -150 with a
        // turn of 1, -300 + 720 = 420 leaves 60. The 720 keeps the dividend positive, as fmod
        // would otherwise return a negative rest.
        double sweep = std::fmod((Direction(centre, m_target.box.centre()) - start) * turn + 720, 360);
        // The angle that a shape covers on either side of its centre, with half its longer side
        // taken as an arc: 50 at a radius of 200 is 0.25 radians, about 14 degrees.
        auto hidden = [&](const DiagramNode& node) {
            return std::max(node.box.width, node.box.height) / 2 / radius * kDegreesOfRadian;
        };
        // A band runs from centre to centre without gaps. Its angles go clockwise, so for the
        // other direction it begins at the target.
        if (!isLine() && !m_node.hasArrowAtEnd())
            return placeBand(centre, radius, turn > 0 ? start : start - sweep, sweep);
        start += hidden(m_source) * turn;
        // At least 1 degree remains, even if the shapes cover the whole arc between them.
        sweep = std::max(sweep - hidden(m_source) - hidden(m_target), 1.0) * turn;

        std::vector<DiagramPosition> points;
        for (int i = 0; i <= kSegments; ++i) {
            const double angle =
                (start + sweep * std::lerp(m_from, m_to, 1.0 * i / kSegments)) / kDegreesOfRadian;
            points.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
        }
        // An arrow does not follow the arc: it goes straight from its first point to its last.
        if (isLine())
            placeLine(std::move(points));
        else
            placeArrow(points.front(), points.back());
    }

    void placeBand(DiagramPosition centre, double radius, double start, double sweep) {
        constexpr double kBandShare = 0.04;
        chooseShape("blockArc");
        // The circle runs about along the middle of the band: the outer edge is at 1.04 of the
        // radius, and a thickness of 0.04 of the diameter is about 0.083 of the radius.
        const double diameter = 2 * radius * (1 + kBandShare);
        m_placer.place(m_node, DiagramBox::Around(centre, {diameter, diameter}));
        m_node.shape.adj = {
            {1, std::fmod(start + 720, 360)}, {2, std::fmod(start + sweep + 720, 360)}, {3, kBandShare}};
    }

    DiagramPlacer& m_placer;
    DiagramNode& m_node;
    const DiagramNode& m_source;
    const DiagramNode& m_target;
    double m_thickness = 0;
    // The shares of the path at which it begins and ends.
    double m_from = 0;
    double m_to = 1;
};

// The transition after the last sibling closes the circle.
std::pair<const DiagramPoint*, const DiagramPoint*> EndsOf(const DiagramPoint& point) {
    if (!point.isTransition()) return {point.parent, &point};
    const DiagramPoint& owner = point.transitionOwner();
    if (point.type == DiagramPointType::parTrans) return {point.parent, &owner};
    const std::vector<const DiagramPoint*>& siblings = point.parent->children;
    // The point of the next child is two places after this transition, wrapping round at the end.
    // With two children, thus six points, place 2 leads to 4 and place 5 to 1.
    return {&owner, siblings[(point.place + 2) % siblings.size()]};
}

// A node with the given name wins, then the first visible one. The last is the fallback, so null
// is returned only for a point without nodes.
const DiagramNode* EndNode(const std::vector<const DiagramNode*>& nodes, std::string_view name) {
    for (const DiagramNode* node : nodes)
        if (!name.empty() && node->definition.name == name) return node;
    for (const DiagramNode* node : nodes)
        if (node->isVisible()) return node;
    return nodes.empty() ? nullptr : nodes.back();
}

}  // namespace

void PlaceConnectors(DiagramPlacer& placer, DiagramNode& root) {
    // Collected before a connector is placed, since its ends may come later in the tree. The boxes
    // of these nodes must be set by now, as the connectors are measured from them.
    std::unordered_map<const DiagramPoint*, std::vector<const DiagramNode*>> nodesOf;
    std::vector<DiagramNode*> connectors;
    root.forEach([&](DiagramNode& node) {
        if (!node.is(Algorithm::conn))
            nodesOf[&node.point].push_back(&node);
        else if (node.parent)
            connectors.push_back(&node);
    });
    for (DiagramNode* node : connectors) {
        const auto [from, to] = EndsOf(node->point);
        // A point without nodes gives null, and an only child is its own next sibling. In both
        // cases there is nothing to connect, and the connector is hidden.
        const DiagramNode* source = EndNode(nodesOf[from], node->alg.param("srcNode"));
        const DiagramNode* target = EndNode(nodesOf[to], node->alg.param("dstNode"));
        if (source && target && source != target)
            Connector(placer, *node, *source, *target).place();
        else
            node->shape.hideGeom = true;
    }
}

}  // namespace kx::dml
