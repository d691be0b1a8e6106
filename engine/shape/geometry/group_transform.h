// Groups of shapes as Office files have them: how the members come to their places on the page.
//
// The members are in a space of the group's own, which ends where they end and is stretched to the group's
// box. The group may be turned and mirrored with all that is in it, and be a member of another. Shapes are
// never slanted: one that lies on its side is stretched along its sides, at any other angle as if it stood
// upright.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

// Whether an angle is nearer to a quarter turn than to none. Binary Office files give the box of such a shape
// as it lies there, all others as it was before it was turned.
bool IsSideways(int32_t degrees);

// A shape with the box that it has before it is turned. It is turned first and mirrored then.
struct ShapePose {
    double x = 0;  // of its centre
    double y = 0;
    double width = 0;
    double height = 0;
    int32_t degrees = 0;  // clockwise
    bool flipH = false;
    bool flipV = false;

    // Without an upright box, that of a shape on its side is the one that it covers there.
    static ShapePose fromFile(const VxRect& box, bool isUpright, int32_t degrees, bool flipH, bool flipV);
    // DrawingML mirrors first and turns then.
    static ShapePose fromDrawingMl(double left, double top, double width, double height, int32_t degrees = 0,
                                   bool flipH = false, bool flipV = false);
    VxRect rect() const;
};

class GroupTransform {
public:
    enum class Space : uint8_t { own, page };  // the members of some files are already where the group is

    // `outer` is that of the group around it, and must outlive this.
    GroupTransform(const ShapePose& group, std::span<const ShapePose> members, Space space,
                   const GroupTransform* outer);
    // For a file that says what the members' space is.
    GroupTransform(const ShapePose& group, const ShapePose& memberSpace, const GroupTransform* outer);

    // Where a member is on the page in the end.
    ShapePose apply(const ShapePose& member) const;

private:
    // As if no group were turned or mirrored.
    ShapePose stretch(const ShapePose& member) const;
    void turn(ShapePose& pose) const;

    const GroupTransform* m_outer;
    ShapePose m_group;
    double m_x = 0;  // the middle of the members' space
    double m_y = 0;
    double m_scaleX = 1;
    double m_scaleY = 1;
};

}  // namespace kx
