// The handler interface for parsing XML. No tree is built: the reader (xml_reader.h) passes each element to
// an ElementHandler.
//
// A handler gets the start events of all child elements of its own. For each it may set `target` to the
// handler for that element's children; the default is itself. The end event of an element is sent to the
// handler that got its start, but only if there is text directly before the end tag, or if the start event
// set `wantEnd`.
//
//     void Paragraph::startElement(ElementEvent& event) {
//         if (event.name == "w:pPr") event.target = &m_properties;
//         else if (event.name == "w:del") event.skip = true;
//         else if (auto id = event.attributes.find("w:rsidR")) m_revision = *id;
//     }
//
// Handlers ignore unknown elements. An exception ends the parse and is rethrown to the caller of the reader.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

class ElementHandler;
class SaxReaderContext;

// A handler with two words of user data: values set at the start of an element are passed with its end event
// and the start events of its children.
struct ElementBinding {
    ElementHandler* target = nullptr;
    intptr_t data1 = 0;
    intptr_t data2 = 0;
};

// UTF-8, terminated with a zero byte.
struct XmlAttribute {
    std::string_view name;  // with its prefix
    std::string_view value;
};

class XmlAttributes {
public:
    class Iterator {
    public:
        explicit Iterator(const char* const* pair) : m_pair(pair) {}
        XmlAttribute operator*() const { return {m_pair[0], m_pair[1]}; }
        Iterator& operator++() { return m_pair += 2, *this; }
        bool operator!=(std::nullptr_t) const { return m_pair && *m_pair; }

    private:
        const char* const* m_pair;
    };

    // Alternating names and values, terminated with a null pointer.
    explicit XmlAttributes(const char* const* pairs = nullptr) : m_pairs(pairs) {}
    Iterator begin() const { return Iterator(m_pairs); }
    std::nullptr_t end() const { return nullptr; }
    std::optional<std::string_view> find(std::string_view name) const {
        for (XmlAttribute attribute : *this)
            if (attribute.name == name) return attribute.value;
        return std::nullopt;
    }

private:
    const char* const* m_pairs;
};

struct ElementEvent : ElementBinding {
    std::string_view name;        // with its prefix
    XmlAttributes attributes;     // of a start
    std::string_view text;        // since the previous tag
    const std::string& partName;  // the package part that is being read
    SaxReaderContext& reader;

    // Set by a start handler to skip the content of the element and its end event.
    bool skip = false;
    // Set by a start handler to get the end event even if there is no text.
    bool wantEnd = false;
};

class ElementHandler {
public:
    virtual ~ElementHandler();
    virtual void startElement(ElementEvent& event) = 0;
    virtual void endElement(ElementEvent& event);
};

// The part of a name after its last colon: "w:p" gives "p".
std::string_view XmlLocalName(std::string_view name);

}  // namespace kx
