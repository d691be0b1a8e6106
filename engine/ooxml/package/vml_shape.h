// Some data is only in legacy VML drawings: the place of a cell comment's note, and the preview picture of an
// embedded object. This reads one shape of such a drawing, by its id:
//
//     VmlShapeReader shape("_x0000_s1025");
//     package.parseItem(package.getVmlDrawingTarget(sheet), {&shape});
//
// Properties that the drawing does not have stay 0 or empty.
#pragma once

#include <cstdint>
#include <string>

#include "engine/common/text/utf8_text.h"
#include "engine/common/xml/element_handler.h"

namespace kx {

class VmlShapeReader : public ElementHandler {
public:
    explicit VmlShapeReader(const Utf8Text& shapeId) : m_shapeId(shapeId.str()) {}

    std::string imageRelId;

    // From the style, in points.
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;

    // Cells, and offsets in pixels into them.
    int32_t firstColumn = 0;
    int32_t leftOffset = 0;
    int32_t firstRow = 0;
    int32_t topOffset = 0;
    int32_t lastColumn = 0;
    int32_t rightOffset = 0;
    int32_t lastRow = 0;
    int32_t bottomOffset = 0;

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::string m_shapeId;
};

}  // namespace kx
