// How the parts of a document are read from XML: no tree is built, the reader (xml_reader.h) hands each
// element to an ElementHandler as it passes.
//
// A handler gets the starts of all elements within its own and, for each, says who gets that element's
// children: itself again, unless it puts another handler into `target`. The end of an element comes to the
// handler that got its start, but only when text stood right before the end tag or the start asked for it.
//
//     void Paragraph::startElement(ElementEvent& event) {
//         if (event.name == "w:pPr") event.target = &m_properties;
//         else if (event.name == "w:del") event.skip = true;
//         else if (auto id = event.attributes.find("w:rsidR")) m_revision = *id;
//     }
//
// Nothing fails in a handler: what it doesn't know it skips. What it throws ends the parse and reaches the
// caller of the reader.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

class ElementHandler;
class SaxReaderContext;

// A handler with two words of its own data: what it sets at an element's start it gets back at the element's
// end and at the starts of its children.
struct ElementBinding {
    ElementHandler* target = nullptr;
    intptr_t data1 = 0;
    intptr_t data2 = 0;
};

// UTF-8, and followed by a zero byte.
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

    // Names and values in turn, up to a null pointer.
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
    std::string_view text;        // of an end: what stood between it and the tag before
    const std::string& partName;  // the item of the package that is read
    SaxReaderContext& reader;

    // For the start to set: nobody gets the content of this element, nor its end.
    bool skip = false;
    // For the start to set: the end comes even without text.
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
