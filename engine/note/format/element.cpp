/*
 * Builds a tree of nodes from the XML of a note and gives access to it through Element, a light
 * handle that may be empty. Reading from an empty handle gives empty results, so lookups can be
 * chained without a test at each step. PartTree feeds the parser's events to a TreeBuilder and
 * keeps the nodes.
 */
#include "engine/note/format/element.h"

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/note/format/note_names.h"
#include "engine/ooxml/package/package.h"

namespace kx::note {

const XmlElementNode& Element::node() const {
    // One shared empty node stands in for every missing element.
    static const XmlElementNode missing("");
    return m_node ? *m_node : missing;
}

Element Element::operator[](std::string_view name) const {
    // Returns in the first round: the first child of this name, or an empty Element.
    for (Element child : children(name)) return child;
    return {};
}

std::vector<Element> Element::childList() const {
    std::vector<Element> list;
    for (Element child : children()) list.push_back(child);
    return list;
}

// The view points into the node's own string and is valid only while the tree lives unchanged.
std::optional<std::string_view> Element::find(std::string_view attribute) const {
    const std::string* value = node().findAttribute(attribute);
    return value ? std::optional<std::string_view>(*value) : std::nullopt;
}

RefString Element::wideText(std::string_view attribute) const { return Utf8ToRefString(text(attribute)); }

std::optional<bool> Element::isOn() const {
    // An element that is present without a readable boolean counts as on; only a missing element
    // gives no value.
    return m_node ? std::optional(ParseBoolean(text()).value_or(true)) : std::nullopt;
}

void TreeBuilder::startElement(ElementEvent& event) {
    constexpr size_t kElementsPerFrame = 8;
    // Bounds the depth, so that hostile or broken nesting ends in DamagedData.
    if (m_open.size() > (kDeepestFrame + 2) * kElementsPerFrame)
        throw DamagedData("elements are nested too deeply");
    XmlElementNode& element = m_open.back()->addChildElement(event.name);
    for (XmlAttribute attribute : event.attributes) element.addAttribute(attribute.name, attribute.value);
    m_open.push_back(&element);
    // Without this request endElement would not be called, and m_open would keep the finished
    // element as the parent of its siblings.
    event.wantEnd = true;
}

void TreeBuilder::endElement(ElementEvent& event) {
    if (!event.text.empty()) m_open.back()->addText(event.text);
    m_open.pop_back();
}

PartTree::PartTree(const OpcPackage& package, std::string_view part)
    : m_holder(std::make_unique<XmlElementNode>("")) {
    TreeBuilder builder(*m_holder);
    m_isComplete = package.parseItem(part, {&builder});
}

PartTree::PartTree(CStream& xml) : m_holder(std::make_unique<XmlElementNode>("")) {
    TreeBuilder builder(*m_holder);
    m_isComplete = SaxParseStream(xml, {&builder});
}

Element PartTree::root() const {
    // The holder is a nameless node above the real root, which gives the builder a parent to start
    // with. It has no children if nothing could be parsed.
    return m_holder->children().empty() ? Element() : Element(*m_holder->children().front());
}

XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, int64_t value) {
    return parent.addChildElement(name).addIntAttribute(Element::kValue, value);
}

XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, Utf8Text value) {
    return parent.addChildElement(name).addAttribute(Element::kValue, std::move(value));
}

}  // namespace kx::note
