// Computes the positions of the members of groups in Office files.
//
// The members are in the coordinate system of the group, which is stretched to the box of the group. Groups
// may be rotated, mirrored and nested. Shapes are never skewed: a shape rotated by about a quarter turn is
// stretched along its own sides, any other one as if it were not rotated.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

// Whether an angle is nearer to a quarter turn than to 0. Binary Office files store the box of such a shape
// after the rotation, that of all others before it.
bool IsSideways(int32_t degrees);

// The box of a shape before its rotation, with rotation and flips. The shape is rotated first, then mirrored.
struct ShapePose {
    double x = 0;  // of its centre
    double y = 0;
    double width = 0;
    double height = 0;
    int32_t degrees = 0;  // clockwise
    bool flipH = false;
    bool flipV = false;

    // A shape that is neither rotated nor flipped.
    static ShapePose ofBox(const VxRect& box) { return fromFile(box, true, 0, false, false); }
    // If `isUpright` is false, the box of a sideways shape is the one after its rotation.
    static ShapePose fromFile(const VxRect& box, bool isUpright, int32_t degrees, bool flipH, bool flipV);
    // DrawingML mirrors first, then rotates.
    static ShapePose fromDrawingMl(double left, double top, double width, double height, int32_t degrees = 0,
                                   bool flipH = false, bool flipV = false);
    VxRect rect() const;
};

class GroupTransform {
public:
    // `memberSpace` is the extent of the members' coordinate system. `outer` is the transform of the
    // containing group, and must outlive this one.
    GroupTransform(const ShapePose& group, const ShapePose& memberSpace, const GroupTransform* outer);

    // The final position of a member on the page.
    ShapePose apply(const ShapePose& member) const;

private:
    // The same without the rotations and flips of the groups.
    ShapePose stretch(const ShapePose& member) const;
    void turn(ShapePose& pose) const;

    const GroupTransform* m_outer;
    ShapePose m_group;
    double m_x = 0;  // the centre of the members' coordinate system
    double m_y = 0;
    double m_scaleX = 1;
    double m_scaleY = 1;
};

}  // namespace kx
