/*
 * Makes one pass over the XML and notes the width of the line and whether a solid fill lies
 * directly in it. What lies in other elements is skipped, so a fill in a deeper element does not
 * count.
 */
#include "engine/office/xls/chart/shape_props_scan.h"

#include "engine/common/xml/xml_reader.h"
#include "engine/common/xml/xml_values.h"

namespace kx::xls {

namespace {

constexpr int32_t kWidestLine = 20116800;  // ECMA-376 20.1.10.35

struct ShapePropsScanHandler : ElementHandler {
    void startElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        const bool isInLine = event.data1;
        if (name == "ln") {
            scan.lineWidth =
                ParseBounded(event.attributes.find("w").value_or(""), 0, kWidestLine).value_or(0);
            event.data1 = true;
        } else if (name != "spPr") {
            scan.hasSolidLine |= isInLine && name == "solidFill";
            event.skip = true;
        }
    }

    ShapePropsScan scan;
};

}  // namespace

ShapePropsScan ScanShapeProperties(std::span<const uint8_t> xml) {
    CMemStream input(xml);
    ShapePropsScanHandler handler;
    // A handler stopped by damage may hold half a result, so it is dropped.
    return !xml.empty() && SaxParseStream(input, {&handler}) ? handler.scan : ShapePropsScan();
}

}  // namespace kx::xls
