// Where a DrawingML shape is (xfrm, ECMA-376 20.1.7.5 and 20.1.7.6). It is read in EMU; placing the shape
// (shape_tree.h) turns it into twips.
#pragma once

#include <optional>

#include "engine/common/geometry.h"
#include "engine/common/xml/element_handler.h"

namespace kx::dml {

class ShapeTransform : public ElementHandler {
public:
    // A placeholder may leave these out.
    std::optional<VxPoint> offset;
    std::optional<VxPoint> extent;
    // Of a group: the box, in the coordinates of its children, that is stretched over its own.
    std::optional<VxPoint> childOffset;
    std::optional<VxPoint> childExtent;
    int32_t rot = 0;  // degrees, clockwise, 0 to 359
    bool flipH = false;
    bool flipV = false;

    // From the attributes of xfrm; it gets the children.
    void read(ElementEvent& event);

    // Right and bottom are the offset plus the extent. What is left out counts as 0.
    VxRect rect() const;
    // Whether it is turned nearer to a quarter of a circle than to none or a half.
    bool liesOnItsSide() const;
    // Exchanges width and height about the centre.
    void turnBoxByQuarter();
    // From the coordinates of a group's children to those that the group itself is in. An axis without
    // child extent is only moved.
    void mapOutOf(const ShapeTransform& group);
    void convertToTwips();

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
