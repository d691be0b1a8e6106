// Changes XML as text, so that all other parts of it remain identical. Functions throw DamagedData for
// mismatched tags.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

class XmlElementNode;

// One element, from its "<" to its last ">". It points into the text of the document. A missing element has
// no text, attributes and children.
struct XmlSource {
    struct Attribute {
        std::string_view name;
        std::string_view value;  // with escapes
        std::string_view text;   // name and value, with the blank before them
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
    // Elements with this name at any depth, but not those nested in each other.
    std::vector<XmlSource> descendants(std::string_view name) const;
    std::string_view content() const;
    std::string characters() const;  // its content without escapes

    // ---- Copies of the element with one change
    std::string withName(std::string_view qualifiedName) const;
    std::string withContent(std::string_view content) const;
    // The value must be escaped. Without a value, the attribute is removed.
    std::string withAttribute(std::string_view name, std::optional<std::string_view> value) const;
    std::string withNumber(std::string_view attribute, int64_t value) const;
    // Replaces each child, or each of the descendants, with the result of `change`.
    using Rewrite = std::function<std::string(XmlSource)>;
    std::string withChildren(const Rewrite& change) const;
    std::string withDescendants(std::string_view name, const Rewrite& change) const;
};

// Replaces `piece`, which must point into the text.
std::string Replaced(std::string_view text, std::string_view piece, std::string_view other);
// Adds elements given as XML text to the children of one that is being written.
void AddSource(XmlElementNode& parent, std::string_view elements);
// The elements that `write` adds.
std::string ElementText(const std::function<void(XmlElementNode&)>& write);

}  // namespace kx
