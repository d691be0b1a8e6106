// XML that is changed as text, so that all of it that is not touched stays byte for byte.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kx {
class XmlElementNode;
}

namespace kx::pptx {

// One element, from its "<" to its last ">". It points into the text that it was found in.
struct XmlSource {
    std::string_view text;

    // Throws DamagedData for a text without an element.
    static XmlSource RootOf(std::string_view document);

    std::string_view name() const;  // without its prefix
    std::string_view startTag() const;
    std::optional<std::string_view> attribute(std::string_view name) const;
    // Throws DamagedData where the nesting does not add up.
    std::vector<XmlSource> children() const;
    // The first of this name; one with an empty text when there is none.
    XmlSource child(std::string_view name) const;
    // The same element with other content.
    std::string withContent(std::string_view content) const;
};

// The first element that `write` adds. It declares the prefixes of slides itself, and so can stand in any
// part.
std::string ElementText(const std::function<void(XmlElementNode&)>& write);
// For a child of such an element that is taken out of it.
std::string WithNamespaces(std::string_view element);

// The text with another in the place of a piece, which points into it.
std::string Replaced(std::string_view text, std::string_view piece, std::string_view other);

}  // namespace kx::pptx
