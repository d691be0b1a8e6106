// The position of a DrawingML shape (xfrm, ECMA-376 20.1.7.5 and 20.1.7.6). It is read in EMU, and converted
// to twips when the shape is placed (shape_tree.h).
#pragma once

#include <optional>

#include "engine/common/geometry.h"
#include "engine/common/xml/element_handler.h"

namespace kx::dml {

// The groups of a workbook count from the first cell of the sheet, and far down that takes more than 32 bits.
struct TransformPair {
    int64_t x = 0;
    int64_t y = 0;

    constexpr TransformPair() = default;
    constexpr TransformPair(int64_t px, int64_t py) : x(px), y(py) {}
    constexpr TransformPair(VxPoint point) : x(point.x), y(point.y) {}
    // Truncates toward zero, and limits what is beyond every drawing.
    static TransformPair fromDoubles(double px, double py);
    // Saturates.
    VxPoint point() const { return VxPoint::fromDoubles(static_cast<double>(x), static_cast<double>(y)); }
};

class ShapeTransform : public ElementHandler {
public:
    // May be missing for a placeholder.
    std::optional<TransformPair> offset;
    std::optional<TransformPair> extent;
    // For a group: the box in the coordinates of its children that is mapped to its own box.
    std::optional<TransformPair> childOffset;
    std::optional<TransformPair> childExtent;
    int32_t rot = 0;  // degrees, clockwise, 0 to 359
    bool flipH = false;
    bool flipV = false;

    // From the attributes of xfrm; it gets the children.
    void read(ElementEvent& event);

    // Right and bottom are the offset plus the extent. Missing values are 0. Saturates.
    VxRect rect() const;
    // Whether its rotation is nearer to 90 or 270 degrees than to 0 or 180.
    bool liesOnItsSide() const;
    // Exchanges width and height about the centre.
    void turnBoxByQuarter();
    // Converts from the coordinates of a group's children to those of the group itself. An axis without child
    // extent is only shifted.
    void mapOutOf(const ShapeTransform& group);
    void convertToTwips();

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
