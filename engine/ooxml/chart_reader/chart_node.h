// The elements of a chart part as a tree. The meaning of an element often depends on later ones, so the whole
// part is read before it is converted. Missing elements are empty nodes:
//
//     gapWidth = group["gapWidth"].number(0, 500).value_or(150);
#pragma once

#include <memory>
#include <ranges>
#include <vector>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/drawing/text_body.h"

namespace kx::chart {

class ChartTextBody : public dml::TextBodyHandler {
public:
    // Degrees clockwise. Without a value, the layout chooses the rotation.
    std::optional<int32_t> rotation;

    void startElement(ElementEvent& event) override;
};

class ChartNode : public ElementHandler {
public:
    struct CachedPoint {
        int32_t index = 0;
        std::string text;
    };

    std::string name;  // without its prefix
    std::optional<std::string> val;
    std::string text;  // its content; of numFmt, the code
    std::vector<ChartNode> children;
    // ---- Parsed children, instead of nodes
    std::vector<CachedPoint> points;
    std::unique_ptr<dml::ShapePropertiesHandler> spPr;
    std::unique_ptr<ChartTextBody> body;  // txPr or rich
    std::unique_ptr<dml::DmlColorMap> colorMap;

    explicit operator bool() const { return !name.empty(); }
    // The first child of that name.
    const ChartNode& operator[](std::string_view child) const;
    auto all(std::string_view child) const {
        return children | std::views::filter([child](const ChartNode& each) { return each.name == child; });
    }

    // An element without a value means true.
    std::optional<bool> flag() const;
    std::optional<int32_t> number(int32_t lowest, int32_t highest) const {
        return ParseBounded(val.value_or(""), lowest, highest);
    }
    std::optional<double> real() const { return ParseReal(val.value_or("")); }
    template <typename T, size_t N>
    std::optional<T> choice(const Named<T> (&table)[N]) const {
        return val ? ValueOfName(table, *val) : std::nullopt;
    }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void addChild(ElementEvent& event, std::string_view child);

    int32_t m_depth = 0;
};

}  // namespace kx::chart
