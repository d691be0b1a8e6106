// Writes XML: a writer builds a tree of elements, and XmlWriter writes it to a stream as UTF-8, without line
// breaks. Large parts are flushed regularly, so that the tree never contains all of them.
//
//     XmlWriter xml(part, "w:document");
//     xml.root().addNamespace("xmlns:w");
//     XmlElementNode& body = xml.root().addChildElement("w:body");
//     for (...) {
//         writeParagraph(body.addChildElement("w:p"));
//         xml.flush(body);
//     }
//     xml.write();
//
// Names, values and texts are escaped automatically; characters that XML cannot represent (control
// characters, invalid UTF-8) are removed.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

// The namespaces that can be declared with "xmlns" without a prefix.
enum class DefaultNamespace : uint8_t {
    contentTypes,
    relationships,
    extendedProperties,
    customProperties,
    spreadsheet,
};

// An element owns its children; their addresses are stable until they are written or deleted. Its text is
// written after its children.
class XmlElementNode {
public:
    struct Attribute {
        std::string name;
        std::string value;
    };

    explicit XmlElementNode(std::string_view name) : m_name(name) {}

    const std::string& name() const { return m_name; }
    const std::vector<std::unique_ptr<XmlElementNode>>& children() const { return m_children; }
    XmlElementNode& addChildElement(std::string_view name);
    // For an element that was created separately.
    XmlElementNode& appendChild(std::unique_ptr<XmlElementNode> child);
    XmlElementNode& insertChild(size_t index, std::unique_ptr<XmlElementNode> child);

    // These return the element, so that calls can be chained.
    XmlElementNode& addAttribute(std::string_view name, Utf8Text value);
    XmlElementNode& addIntAttribute(std::string_view name, int64_t value);
    // Six hexadecimal digits: RRGGBB.
    XmlElementNode& addColorAttribute(std::string_view name, uint32_t color);
    // Declares a standard prefix of the office formats, such as "xmlns:w", with its namespace. Also supports
    // "mc:Ignorable".
    XmlElementNode& addNamespace(std::string_view name);
    XmlElementNode& addNamespace(DefaultNamespace meaning);
    // Null when there is no such attribute.
    const std::string* findAttribute(std::string_view name) const;
    const std::vector<Attribute>& attributes() const { return m_attributes; }

    XmlElementNode& addText(const Utf8Text& text);
    const std::string& text() const { return m_text; }

private:
    friend class XmlWriter;
    XmlElementNode* m_parent = nullptr;
    std::string m_name;
    std::vector<Attribute> m_attributes;
    std::vector<std::unique_ptr<XmlElementNode>> m_children;
    std::string m_text;
    bool m_isOpen = false;  // its start tag has been written
};

class XmlWriter {
public:
    XmlWriter(CStream& output, std::string_view rootName) : m_output(output), m_root(rootName) {}

    XmlElementNode& root() { return m_root; }

    // Writes and deletes the tree up to this element. The element and its ancestors stay open for further
    // children. The stream has all of the text only after write().
    void flush(XmlElementNode& element);
    // The same, and also closes and deletes the element. Must not be called for the root.
    void close(XmlElementNode& element);
    // Writes the rest of the part.
    void write();

private:
    void openUpTo(XmlElementNode& element);
    void writeElement(XmlElementNode& element);
    void writeStart(XmlElementNode& element, bool isEmpty);
    void writeChildren(XmlElementNode& element);
    void put(std::string_view text);
    void putEscaped(std::string_view text, bool isAttribute);
    void sendBuffer();

    CStream& m_output;
    XmlElementNode m_root;
    std::string m_buffer;
    bool m_isDeclared = false;
};

}  // namespace kx
