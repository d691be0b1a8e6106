/*
 * Builds the tree of a chart part while the XML is parsed. Each ordinary element becomes a child
 * node that handles its own content, while shape properties, text bodies, colour maps and cached
 * points go to fields of the node that contains them. Depth and number of children are limited,
 * and what exceeds the limits is skipped.
 */
#include "engine/ooxml/chart_reader/chart_node.h"

#include "engine/ooxml/package/element_flow.h"
#include "engine/sheet/chart/model/chart_types.h"

namespace kx::chart {

namespace {

constexpr int32_t kMaxDepth = 16;
// Marks events inside a cached point, whose children become no nodes.
constexpr intptr_t kWithinPoint = 1;

}  // namespace

void ChartTextBody::startElement(ElementEvent& event) {
    constexpr int32_t kPerDegree = 60000, kFullTurn = 360 * kPerDegree;  // more means automatic
    if (XmlLocalName(event.name) == "bodyPr") {
        const std::optional<int32_t> angle = AttributeReader(event).number("rot");
        // An angle beyond a full turn leaves the rotation unset, as if it were missing: 5400000 is
        // 90 degrees.
        if (angle && *angle >= -kFullTurn && *angle <= kFullTurn) rotation = *angle / kPerDegree;
    }
    TextBodyHandler::startElement(event);
}

const ChartNode& ChartNode::operator[](std::string_view child) const {
    static const ChartNode kMissing;
    const auto found = std::ranges::find(children, child, &ChartNode::name);
    return found == children.end() ? kMissing : *found;
}

std::optional<bool> ChartNode::flag() const {
    if (!*this) return {};
    return val ? ParseBoolean(*val) : true;
}

void ChartNode::startElement(ElementEvent& event) {
    if (event.data1 == kWithinPoint || FollowFallback(event)) return;
    const std::string_view child = XmlLocalName(event.name);
    if (child == "pt") {
        const int32_t index = AttributeReader(event).number("idx", 0, kMaxPoints).value_or(kMaxPoints);
        event.data1 = kWithinPoint;
        // A point without a readable index is dropped, as it belongs to no position.
        event.skip = index == kMaxPoints;
        if (!event.skip) points.push_back({index});
    } else if (child == "spPr") {
        HandChildrenTo(*(spPr = std::make_unique<dml::ShapePropertiesHandler>()), event);
    } else if (child == "txPr" || child == "rich") {
        HandChildrenTo(*(body = std::make_unique<ChartTextBody>()), event);
    } else if (child == "clrMapOvr") {
        fillColorMap(*(colorMap = std::make_unique<dml::DmlColorMap>()), event.attributes);
    } else if ((child == "extLst" && name != "ser" && name != "plotArea") || m_depth == kMaxDepth ||
               std::ssize(children) > kMaxPoints) {
        event.skip = true;
    } else {
        addChild(event, child);
    }
}

void ChartNode::addChild(ElementEvent& event, std::string_view child) {
    const AttributeReader attributes(event);
    // Growing the vector moves earlier siblings, but those are complete by then.
    ChartNode& node = HandChildrenTo(children.emplace_back(), event);
    node.name = child;
    node.m_depth = m_depth + 1;
    node.text = attributes.text("formatCode");
    node.val = attributes.find(child == "numFmt" ? "sourceLinked" : "val");
}

void ChartNode::endElement(ElementEvent& event) {
    const std::string_view child = XmlLocalName(event.name);
    if (event.data1 == kWithinPoint) {
        if (child == "v" && !points.empty()) points.back().text = event.text;
    } else if (!children.empty() && children.back().name == child && children.back().text.empty()) {
        children.back().text = event.text;
    }
}

}  // namespace kx::chart
