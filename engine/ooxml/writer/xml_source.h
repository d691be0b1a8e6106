// XML that is changed as text, so that all of it that is not touched stays byte for byte. What finds that the
// tags do not add up throws DamagedData.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

class OpcPackage;
class XmlElementNode;

// One element, from its "<" to its last ">". It points into the text that it was found in. One that is not
// there has no text, and neither attributes nor children.
struct XmlSource {
    struct Attribute {
        std::string_view name;
        std::string_view value;  // as it is written
        std::string_view text;   // both, with the blank before them
    };

    std::string_view text;

    static XmlSource RootOf(std::string_view document);

    explicit operator bool() const { return !text.empty(); }
    std::string_view name() const;  // without its prefix
    std::string_view qualifiedName() const;
    std::vector<Attribute> attributes() const;
    std::optional<std::string_view> attribute(std::string_view name) const;
    int64_t number(std::string_view attribute) const;  // 0 without one
    std::vector<XmlSource> children() const;
    std::vector<XmlSource> children(std::string_view name) const;
    XmlSource child(std::string_view name) const;  // the first
    // Those of this name at any depth, but not within each other.
    std::vector<XmlSource> descendants(std::string_view name) const;
    std::string_view content() const;
    std::string characters() const;  // its content as it is meant

    // ---- The same element, but for one thing
    std::string withName(std::string_view qualifiedName) const;
    std::string withContent(std::string_view content) const;
    // The value is escaped already. None takes the attribute away.
    std::string withAttribute(std::string_view name, std::optional<std::string_view> value) const;
    std::string withNumber(std::string_view attribute, int64_t value) const;
    // With what `change` makes of each child, or of each of the descendants.
    using Rewrite = std::function<std::string(XmlSource)>;
    std::string withChildren(const Rewrite& change) const;
    std::string withDescendants(std::string_view name, const Rewrite& change) const;
};

// The text with another in the place of a piece, which points into it.
std::string Replaced(std::string_view text, std::string_view piece, std::string_view other);
// Puts elements that are XML already among the children of one that is being written.
void AddSource(XmlElementNode& parent, std::string_view elements);
// The elements that `write` adds.
std::string ElementText(const std::function<void(XmlElementNode&)>& write);

// In UTF-8, whatever the part is written in.
std::string ReadXmlPart(const OpcPackage& package, const std::string& name);
// A whole part of a presentation, whose root declares the prefixes "a", "r" and "p" that we write.
std::string WithNamespaces(std::string_view document);

}  // namespace kx
