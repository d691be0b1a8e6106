/*
 * Finds the effects in the shape properties directly under chartSpace and resolves their shadow
 * against the theme.
 */
#include "engine/ooxml/chart_reader/chart_shadow.h"

#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"

namespace kx::chart {

namespace {

// Enters only chartSpace and skips its other children, so that the spPr of a title, plot area or
// series is not taken for that of the chart.
struct ChartSpaceHandler : ElementHandler {
    void startElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        if (name == "spPr")
            HandChildrenTo(look, event);
        else
            event.skip = name != "chartSpace";
    }

    dml::ShapePropertiesHandler look;
};

}  // namespace

std::optional<dml::ResolvedShadow> ReadChartShadow(const OpcPackage& package, const std::string& part,
                                                   const dml::ThemeContext& theme) {
    ChartSpaceHandler space;
    if (!package.parseItem(part, {&space})) return {};
    return ResolveShadow(dml::OrNull(space.look.effects), nullptr, theme);
}

}  // namespace kx::chart
