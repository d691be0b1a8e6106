/*
 * Builds a tree of elements and writes it as XML, either all at once or in steps that free what is
 * already written. flush() and close() send an element's predecessors and open ancestors first,
 * through openUpTo, which marks each start tag as written. Output collects in a buffer, and
 * write() must come last, because it closes the root and sends the remainder.
 */
#include "engine/common/xml/xml_writer.h"

#include <algorithm>
#include <cstdio>

#include "engine/common/errors.h"
#include "engine/common/xml/namespaces.h"
#include "engine/common/xml/xml_markup.h"

namespace kx {

namespace {

// A threshold and not a limit: a long text can make the buffer larger before it is sent.
constexpr size_t kBufferSize = 16384;

#define OFFICE_SCHEMA "http://schemas.openxmlformats.org/"
// In the order of DefaultNamespace.
constexpr std::string_view kDefaultNamespaces[] = {
    OFFICE_SCHEMA "package/2006/content-types",
    OFFICE_SCHEMA "package/2006/relationships",
    OFFICE_SCHEMA "officeDocument/2006/extended-properties",
    OFFICE_SCHEMA "officeDocument/2006/custom-properties",
    OFFICE_SCHEMA "spreadsheetml/2006/main",
};
#undef OFFICE_SCHEMA

}  // namespace

XmlElementNode& XmlElementNode::addChildElement(std::string_view name) {
    return appendChild(std::make_unique<XmlElementNode>(name));
}

XmlElementNode& XmlElementNode::appendChild(std::unique_ptr<XmlElementNode> child) {
    return insertChild(m_children.size(), std::move(child));
}

// The writer finds its way up to the root through the parent pointer set here. An index past the
// end appends.
XmlElementNode& XmlElementNode::insertChild(size_t index, std::unique_ptr<XmlElementNode> child) {
    child->m_parent = this;
    auto place = m_children.begin() + static_cast<ptrdiff_t>(std::min(index, m_children.size()));
    return **m_children.insert(place, std::move(child));
}

// Takes the value unescaped, since writeStart escapes it. Attributes added after the start tag is
// written do not appear in the output.
XmlElementNode& XmlElementNode::addAttribute(std::string_view name, Utf8Text value) {
    m_attributes.push_back({std::string(name), std::move(value).str()});
    return *this;
}

XmlElementNode& XmlElementNode::addIntAttribute(std::string_view name, int64_t value) {
    return addAttribute(name, std::to_string(value));
}

XmlElementNode& XmlElementNode::addColorAttribute(std::string_view name, uint32_t color) {
    char digits[9];
    // Pads to six digits, so 0xFF gives "0000FF". A value above 0xFFFFFF takes up to eight, which
    // the array holds with the final zero.
    std::snprintf(digits, sizeof digits, "%06X", color);
    return addAttribute(name, digits);
}

XmlElementNode& XmlElementNode::addNamespace(std::string_view name) {
    constexpr std::string_view kDeclaration = "xmlns:";
    // This is an ordinary attribute that lists prefixes, so no address is looked up. The listed
    // prefixes need declarations of their own.
    if (name == "mc:Ignorable") return addAttribute(name, "w14 wp14");
    if (name.starts_with(kDeclaration))
        if (const std::string_view address = NamespaceOf(name.substr(kDeclaration.size())); !address.empty())
            return addAttribute(name, address);
    throw EngineError(kErrorCannotWriteFile, "no address is known for " + std::string(name));
}

// The enumerator is the index into the table, so both must change together.
XmlElementNode& XmlElementNode::addNamespace(DefaultNamespace meaning) {
    return addAttribute("xmlns", kDefaultNamespaces[static_cast<size_t>(meaning)]);
}

// The pointer is valid only until another attribute is added, which may move the stored ones.
const std::string* XmlElementNode::findAttribute(std::string_view name) const {
    for (const Attribute& attribute : m_attributes) {
        if (attribute.name == name) return &attribute.value;
    }
    return nullptr;
}

// All text of an element is written behind its children, whatever the order of the calls.
XmlElementNode& XmlElementNode::addText(const Utf8Text& text) {
    m_text += text.str();
    return *this;
}

// Leaves the element open for more children. Those written are destroyed, so references to them
// must not be used again.
void XmlWriter::flush(XmlElementNode& element) {
    openUpTo(element);
    writeChildren(element);
}

void XmlWriter::close(XmlElementNode& element) {
    openUpTo(element);
    writeElement(element);
    auto& siblings = element.m_parent->m_children;
    // openUpTo has removed all earlier siblings, so the first one is the element itself, which is
    // destroyed here. The root has no parent and must not be passed.
    siblings.erase(siblings.begin());
}

void XmlWriter::write() {
    openUpTo(m_root);
    writeElement(m_root);
    sendBuffer();
}

// Writes everything before the element, then its start tag.
void XmlWriter::openUpTo(XmlElementNode& element) {
    if (!m_isDeclared) put("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n");
    m_isDeclared = true;
    if (element.m_parent) {
        // Ancestors come first, so that start tags are written from the root downwards.
        openUpTo(*element.m_parent);
        auto& siblings = element.m_parent->m_children;
        auto isElement = [&](const auto& sibling) { return sibling.get() == &element; };
        auto place = std::find_if(siblings.begin(), siblings.end(), isElement);
        for (auto before = siblings.begin(); before != place; ++before) writeElement(**before);
        // Removed so that a later call does not write them again.
        siblings.erase(siblings.begin(), place);
    }
    if (!element.m_isOpen) writeStart(element, false);
    element.m_isOpen = true;
}

void XmlWriter::writeElement(XmlElementNode& element) {
    // An element without a name holds finished markup as its text.
    if (element.m_name.empty()) return put(element.m_text);
    // If the start tag is already out, the element needs an end tag even when nothing is left to
    // write.
    bool isEmpty = !element.m_isOpen && element.m_children.empty() && element.m_text.empty();
    if (!element.m_isOpen) writeStart(element, isEmpty);
    if (isEmpty) return;
    writeChildren(element);
    putEscaped(element.m_text, false);
    put("</");
    put(element.m_name);
    put(">");
}

void XmlWriter::writeStart(XmlElementNode& element, bool isEmpty) {
    put("<");
    put(element.m_name);
    for (const XmlElementNode::Attribute& attribute : element.m_attributes) {
        put(" ");
        put(attribute.name);
        put("=\"");
        putEscaped(attribute.value, true);
        put("\"");
    }
    put(isEmpty ? " />" : ">");
}

void XmlWriter::writeChildren(XmlElementNode& element) {
    for (const auto& child : element.m_children) writeElement(*child);
    // Frees the written children, which keeps memory low for large parts and prevents a second
    // output.
    element.m_children.clear();
}

void XmlWriter::putEscaped(std::string_view text, bool isAttribute) {
    isAttribute ? AppendXmlAttributeValue(m_buffer, text) : AppendXmlText(m_buffer, text);
    if (m_buffer.size() >= kBufferSize) sendBuffer();
}

void XmlWriter::put(std::string_view text) {
    m_buffer += text;
    if (m_buffer.size() >= kBufferSize) sendBuffer();
}

void XmlWriter::sendBuffer() {
    m_output.write(m_buffer.data(), m_buffer.size());
    m_buffer.clear();
}

}  // namespace kx
