// A note's XML is read as small trees: whole side parts, and the body one page at a time. The writer uses the
// same type of tree, so that it can read back what it has just written (exact_values.h).
#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <ranges>
#include <string_view>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/common/xml/element_handler.h"
#include "engine/common/xml/xml_values.h"
#include "engine/common/xml/xml_writer.h"

namespace kx {
class CStream;
class OpcPackage;
}  // namespace kx

namespace kx::note {

constexpr int32_t kLongestLength = 1 << 22;  // twips

// A view of an element. For a missing element it has no name, attributes or children.
//
//     width = page["tv:pgSz"].length("tv:w").value_or(kA4Width);
class Element {
public:
    static constexpr std::string_view kValue = "tv:val";

    Element() = default;
    Element(const XmlElementNode& node) : m_node(&node) {}

    explicit operator bool() const { return m_node; }
    const XmlElementNode& node() const;
    std::string_view name() const { return node().name(); }
    // The text before its end tag.
    std::string_view content() const { return node().text(); }

    // The first child of this name.
    Element operator[](std::string_view name) const;
    auto children() const {
        return node().children() | std::views::transform([](const auto& child) { return Element(*child); });
    }
    auto children(std::string_view name) const {
        return children() | std::views::filter([name](Element child) { return child.name() == name; });
    }
    std::vector<Element> childList() const;

    // ---- Attributes
    std::optional<std::string_view> find(std::string_view attribute = kValue) const;
    std::string_view text(std::string_view attribute = kValue) const { return find(attribute).value_or(""); }
    RefString wideText(std::string_view attribute = kValue) const;
    std::optional<int32_t> number(std::string_view attribute = kValue,
                                  int32_t lowest = std::numeric_limits<int32_t>::min(),
                                  int32_t highest = std::numeric_limits<int32_t>::max()) const {
        return ParseBounded(text(attribute), lowest, highest);
    }
    std::optional<int32_t> length(std::string_view attribute = kValue) const {
        return number(attribute, -kLongestLength, kLongestLength);
    }
    template <typename T, size_t N>
    std::optional<T> choice(const Named<T> (&table)[N], std::string_view attribute = kValue) const {
        return ValueOfName(table, text(attribute));
    }
    // For an element whose presence means "on", unless its value is "off". Nothing for a missing element.
    std::optional<bool> isOn() const;

private:
    const XmlElementNode* m_node = nullptr;
};

// Builds a tree below a root from parser events. Throws DamagedData for a tree that is too deep.
class TreeBuilder : public ElementHandler {
public:
    explicit TreeBuilder(XmlElementNode& root) : m_open{&root} {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::vector<XmlElementNode*> m_open;
};

// A whole part.
class PartTree {
public:
    PartTree(const OpcPackage& package, std::string_view part);
    explicit PartTree(CStream& xml);

    Element root() const;
    // False for a part that is missing or damaged. The elements before the damage are available.
    bool isComplete() const { return m_isComplete; }

private:
    std::unique_ptr<XmlElementNode> m_holder;
    bool m_isComplete = false;
};

// Adds a child with only a tv:val.
XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, int64_t value);
XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, Utf8Text value);

}  // namespace kx::note
