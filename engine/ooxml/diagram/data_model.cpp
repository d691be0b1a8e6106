/*
 * Reads the points and connections of a diagram and links them into a tree below the document
 * point. Reading only collects, because connections name their points by id; `connect` builds the
 * tree and the index of presentation points, so it has to run once after reading and before
 * `document` or `findPresPoint` is used. The tree, the indexes and the parent links all hold plain
 * pointers into `m_points`, which owns the points.
 */
#include "engine/ooxml/diagram/data_model.h"

#include <algorithm>

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

using Type = DiagramPointType;

// Limits the recursion of `adoptChildren`: a point at this depth is still adopted, but its own
// children are not.
constexpr int32_t kDeepestPoint = 24;

// clang-format off
constexpr Named<Type> kTypes[] = {
    {"node", Type::node}, {"all", Type::all}, {"asst", Type::asst}, {"doc", Type::doc},
    {"nonAsst", Type::nonAsst}, {"nonNorm", Type::nonNorm}, {"norm", Type::norm}, {"parTrans", Type::parTrans},
    {"pres", Type::pres}, {"sibTrans", Type::sibTrans}};
// Used when an element has no "val". `DefaultOf` gives an empty text for names that are not
// listed.
constexpr Named<std::string_view> kVariableDefaults[] = {
    {"animLvl", "none"}, {"animOne", "one"}, {"bulletEnabled", "0"}, {"chMax", "-1"}, {"chPref", "-1"},
    {"dir", "norm"}, {"hierBranch", "std"}, {"orgChart", "0"}, {"resizeHandles", "rel"}};
// clang-format on

double ReadScale(const AttributeReader& attributes, std::string_view name) {
    // A value of 150000 gives 1.5. Missing, zero and negative values give 1, so a scale can
    // neither collapse nor mirror a shape.
    const int32_t scale = attributes.percentage(name).value_or(0);
    return scale > 0 ? scale / 100000.0 : 1;
}

double ReadShare(const AttributeReader& attributes, std::string_view name) {
    // Unlike a scale, a share may be negative and is 0 when missing: -25000 gives -0.25.
    return attributes.percentage(name).value_or(0) / 100000.0;
}

}  // namespace

std::optional<Type> DiagramPointTypeFromName(std::string_view name) { return ValueOfName(kTypes, name); }

// The view refers to the stored string, so it is valid only until that entry is read again or the
// object is gone.
std::optional<std::string_view> DiagramLayoutVars::find(std::string_view name) const {
    auto found = m_values.find(name);
    return found == m_values.end() ? std::nullopt : std::optional<std::string_view>(found->second);
}

std::string_view DiagramLayoutVars::DefaultOf(std::string_view name) {
    return ValueOfName(kVariableDefaults, name).value_or("");
}

void DiagramLayoutVars::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    // An element without "val" still creates an entry, so `find` returns the default for it, but
    // nothing for an element that is absent.
    m_values[std::string(name)] = AttributeReader(event).find("val").value_or(DefaultOf(name));
    event.skip = true;
}

// Called by the point that owns this set, since the attributes are on the element itself, whereas
// `startElement` only sees its children. `SetIfGiven` keeps the initial value of a member whose
// attribute is missing.
void DiagramPrSet::read(ElementEvent& event) {
    const AttributeReader attributes(event);
    presAssocId = attributes.text("presAssocID");
    presName = attributes.text("presName");
    presStyleLbl = attributes.text("presStyleLbl");
    SetIfGiven(presStyleIdx, attributes.number("presStyleIdx", 0));
    SetIfGiven(presStyleCnt, attributes.number("presStyleCnt", 0));
    SetIfGiven(custAng, ReadDegrees(attributes, "custAng"));
    SetIfGiven(custFlipHor, attributes.flag("custFlipHor"));
    SetIfGiven(custFlipVert, attributes.flag("custFlipVert"));
    SetIfGiven(custT, attributes.flag("custT"));
    custScaleX = ReadScale(attributes, "custScaleX");
    custScaleY = ReadScale(attributes, "custScaleY");
    custLinFactX = ReadShare(attributes, "custLinFactX");
    custLinFactY = ReadShare(attributes, "custLinFactY");
    custLinFactNeighborX = ReadShare(attributes, "custLinFactNeighborX");
    custLinFactNeighborY = ReadShare(attributes, "custLinFactNeighborY");
    HandChildrenTo(*this, event);
}

void DiagramPrSet::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "presLayoutVars")
        HandChildrenTo(vars, event);
    else if (name == "style")
        HandChildrenTo(style.emplace(), event);
    else
        event.skip = true;
}

// The selecting types stand for groups: an assistant matches `node`, `nonNorm`, `asst` and `all`,
// but not `norm`. The document is not a `node`.
bool DiagramPoint::matches(Type wanted) const {
    // clang-format off
    switch (wanted) {
        case Type::all: return true;
        case Type::node: return type == Type::node || type == Type::asst;
        case Type::norm:
        case Type::nonAsst: return type == Type::node;
        case Type::nonNorm: return type == Type::asst;
        default: return type == wanted;
    }
    // clang-format on
}

// Relies on the order in which `adoptChildren` adds points: transition, child, transition. For the
// first child, the places 0 and 2 both lead to place 1. Only valid for a transition that has a
// parent.
const DiagramPoint& DiagramPoint::transitionOwner() const {
    return *parent->children[type == Type::parTrans ? place + 1 : place - 1];
}

void DiagramPoint::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "prSet")
        prSet.read(event);
    else if (name == "spPr")
        HandChildrenTo(spPr, event);
    else if (name == "t")
        HandChildrenTo(text, event);
    else
        event.skip = true;
}

// Other elements are not skipped, because pt and cxn are nested in list elements that have to be
// entered.
void DiagramDataModel::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "pt")
        addPoint(event);
    else if (name == "cxn")
        addConnection(event);
    else if (name == "bg" || name == "whole")
        HandChildrenTo(background, event);
    else if (name == "dataModelExt")
        drawingRelId = AttributeReader(event).text("relId");
}

void DiagramDataModel::addPoint(ElementEvent& event) {
    const AttributeReader attributes(event);
    event.skip = attributes.text("modelId").empty();
    if (event.skip) return;
    // A deque does not move its elements when it grows at the end, so this reference and the
    // pointers in the index stay valid.
    DiagramPoint& point = HandChildrenTo(m_points.emplace_back(), event);
    point.modelId = attributes.text("modelId");
    attributes.update("type", kTypes, point.type);
    // `emplace` keeps the first point of an id; a later duplicate cannot be found by it.
    m_pointsById.emplace(point.modelId, &point);
}

// Those between presentation points are ignored, since they follow from the layout definition.
void DiagramDataModel::addConnection(const ElementEvent& event) {
    const AttributeReader attributes(event);
    const std::string_view type = attributes.find("type").value_or("parOf");
    auto id = [&](std::string_view name) { return std::string(attributes.text(name)); };
    // The source is the point with the text, the destination the presentation point that shows it.
    // It is stored by destination, as `pointsShownBy` looks it up that way.
    if (type == "presOf") m_shownPoints[id("destId")].push_back(id("srcId"));
    if (type != "parOf") return;
    m_connections[id("srcId")].push_back(
        {attributes.number("srcOrd").value_or(0), id("destId"), id("parTransId"), id("sibTransId")});
}

DiagramPoint* DiagramDataModel::findPoint(const std::string& modelId) const {
    auto found = m_pointsById.find(modelId);
    return found == m_pointsById.end() ? nullptr : found->second;
}

// Files generated by other programs may have no transitions, so missing ones are created.
DiagramPoint& DiagramDataModel::transition(const std::string& modelId, Type type) {
    DiagramPoint* point = findPoint(modelId);
    // A transition that already has a parent cannot be used again, as a point has room for one
    // parent and one place. A created one has no id and is not in the index.
    if (point && point->type == type && !point->parent) return *point;
    m_points.emplace_back().type = type;
    return m_points.back();
}

void DiagramDataModel::adoptChildren(DiagramPoint& parent) {
    auto adopt = [&](DiagramPoint& child) {
        child.parent = &parent;
        child.place = parent.children.size();
        child.depth = parent.depth + 1;
        parent.children.push_back(&child);
    };
    // Taking the list out means that the connections of an id are followed only once.
    std::vector<Connection> connections = std::exchange(m_connections[parent.modelId], {});
    // Connections of equal order keep the order of the file.
    std::ranges::stable_sort(connections, {}, &Connection::order);
    for (const Connection& connection : connections) {
        DiagramPoint* child = findPoint(connection.destId);
        // A point is adopted only once, which also ends cycles: if A leads to B and B back to A, A
        // already has a parent. The document has none, but is rejected by its type.
        if (!child || child->parent || !child->matches(Type::node)) continue;
        // These three steps have to stay in this order, since `transitionOwner` counts on it. The
        // second child thus has place 4.
        adopt(transition(connection.parTransId, Type::parTrans));
        adopt(*child);
        adopt(transition(connection.sibTransId, Type::sibTrans));
        if (child->depth < kDeepestPoint) adoptChildren(*child);
    }
}

void DiagramDataModel::connect() {
    for (DiagramPoint& point : m_points) {
        // The first document point counts, and likewise the first presentation point of each pair
        // below.
        if (point.type == Type::doc && !m_document) m_document = &point;
        if (point.type == Type::pres)
            m_presPoints.emplace(std::pair(point.prSet.presAssocId, point.prSet.presName), &point);
    }
    // Has to follow the loop, since created transitions are appended to `m_points`, which would
    // invalidate its iterators.
    if (m_document) adoptChildren(*m_document);
}

const DiagramPoint* DiagramDataModel::findPresPoint(const DiagramPoint& point,
                                                    const std::string& presName) const {
    auto found = m_presPoints.find({point.modelId, presName});
    return found == m_presPoints.end() ? nullptr : found->second;
}

std::vector<const DiagramPoint*> DiagramDataModel::pointsShownBy(const DiagramPoint& presPoint) const {
    std::vector<const DiagramPoint*> points;
    const auto shown = m_shownPoints.find(presPoint.modelId);
    if (shown == m_shownPoints.end()) return points;
    // The points come in the order of their connections, and ids without a point are left out.
    for (const std::string& id : shown->second)
        if (const DiagramPoint* point = findPoint(id)) points.push_back(point);
    return points;
}

}  // namespace kx::dml
