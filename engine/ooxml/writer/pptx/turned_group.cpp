/*
 * Turns the members of a group back by the group's angle, and then gives that angle to the group.
 * Each member's box is rotated about the origin of the slide while the common bounds are
 * collected. From these bounds the group gets its child coordinates, and from their centre, turned
 * forward again, its position on the slide. The members must therefore be written before the
 * group's own transform.
 */
#include "engine/ooxml/writer/pptx/turned_group.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "engine/common/xml/xml_source.h"

namespace kx::pptx {

namespace {

// Angles in the XML are whole numbers of 60000ths of a degree, so a quarter turn is 5400000.
constexpr int64_t kDegree = 60000, kCircle = 360 * kDegree;

struct Point {
    double x = 0, y = 0;
};

// Clockwise.
Point Turned(Point point, int64_t angle) {
    // As y grows downwards on a slide, the usual formula turns clockwise: (1, 0) turned by 90
    // degrees becomes (0, 1), from right to down.
    const double radians = static_cast<double>(angle) / kDegree * std::numbers::pi / 180;
    const double sine = std::sin(radians), cosine = std::cos(radians);
    return {point.x * cosine - point.y * sine, point.x * sine + point.y * cosine};
}

int64_t Whole(double length) { return std::llround(length); }

struct Bounds {
    double left, top, right, bottom;
};

// "a:xfrm": a box, and the angle by which it is turned about its centre.
struct Place {
    // The stored offset is the corner of the box before its rotation. The centre is kept instead,
    // since rotating the box about itself does not move it.
    explicit Place(XmlSource transform)
        : width(static_cast<double>(transform.child("ext").number("cx"))),
          height(static_cast<double>(transform.child("ext").number("cy"))),
          centre{static_cast<double>(transform.child("off").number("x")) + width / 2,
                 static_cast<double>(transform.child("off").number("y")) + height / 2},
          angle(transform.number("rot")) {}

    void turn(int64_t by) {
        centre = Turned(centre, by);
        // The remainder of a negative number is negative in C++, hence the second step: 0 turned
        // by -90 degrees gives -5400000 and then 16200000, which is 270 degrees.
        angle = ((angle + by) % kCircle + kCircle) % kCircle;
    }
    // Opposite corners mirror each other about the centre, so two neighbouring ones are enough. A
    // box of 200 by 100 turned by 90 degrees reaches 50 to each side and 100 up and down.
    Bounds bounds() const {
        const Point one = Turned({width / 2, height / 2}, angle),
                    other = Turned({width / 2, -height / 2}, angle);
        const double x = std::max(std::abs(one.x), std::abs(other.x)),
                     y = std::max(std::abs(one.y), std::abs(other.y));
        return {centre.x - x, centre.y - y, centre.x + x, centre.y + y};
    }
    // Turning changes neither the size nor the child coordinates of a nested group, so just the
    // offset and the angle are replaced.
    std::string written(XmlSource transform) const {
        const std::string placed = transform.withChildren([&](XmlSource child) {
            if (child.name() != "off") return std::string(child.text);
            const std::string moved = child.withNumber("x", Whole(centre.x - width / 2));
            return XmlSource{moved}.withNumber("y", Whole(centre.y - height / 2));
        });
        return angle == 0 ? XmlSource{placed}.withAttribute("rot", std::nullopt)
                          : XmlSource{placed}.withNumber("rot", angle);
    }

    double width, height;
    Point centre;
    int64_t angle;
};

class UprightMembers {
public:
    explicit UprightMembers(int64_t angle) : m_angle(angle) {}

    // Grows with each transform that write() comes across, and remains empty if there is none.
    std::optional<Bounds> bounds;

    // Formulas have one element for each kind of program.
    std::string write(XmlSource member) {
        const std::string_view name = member.name();
        if (name == "AlternateContent" || name == "Choice" || name == "Fallback")
            return member.withChildren([&](XmlSource child) { return write(child); });
        return member.withChildren([&](XmlSource child) {
            // A nested group is moved by its own transform alone. Its members are copied as they
            // are, since their coordinates are relative to it and follow along.
            if (child.name() != "spPr" && child.name() != "grpSpPr") return std::string(child.text);
            return child.withChildren([&](XmlSource property) {
                return property.name() == "xfrm" ? place(property) : std::string(property.text);
            });
        });
    }

private:
    std::string place(XmlSource transform) {
        Place place(transform);
        place.turn(-m_angle);
        const Bounds own = place.bounds();
        bounds = !bounds ? own
                         : Bounds{std::min(bounds->left, own.left), std::min(bounds->top, own.top),
                                  std::max(bounds->right, own.right), std::max(bounds->bottom, own.bottom)};
        return place.written(transform);
    }

    int64_t m_angle;
};

std::string WithNumbers(XmlSource element, const char* first, double one, const char* second, double other) {
    const std::string changed = element.withNumber(first, Whole(one));
    return XmlSource{changed}.withNumber(second, Whole(other));
}

}  // namespace

std::string WithOwnAngle(std::string group, int32_t degrees) {
    const XmlSource source{group};
    if (degrees == 0 || source.name() != "grpSp" || !source.descendants("graphicFrame").empty()) return group;
    const int64_t angle = degrees * kDegree;
    UprightMembers members(angle);
    // The group's own properties are copied for now, as its box is known only after the last
    // member.
    const std::string upright = source.withChildren([&](XmlSource child) {
        const bool isMember =
            child.name() != "nvGrpSpPr" && child.name() != "grpSpPr" && child.name() != "extLst";
        return isMember ? members.write(child) : std::string(child.text);
    });
    if (!members.bounds) return group;

    // The members have been turned about the corner of the slide, and the group brings them back.
    const auto [left, top, right, bottom] = *members.bounds;
    // An example with one member of 200 by 100, centred at (300, 100) and turned by 90 degrees:
    // turned back, its centre is (100, -300) and its bounds run from (0, -350) to (200, -250).
    // Turned forward, the centre is (300, 100) again, so the group gets the offset (200, 50) and
    // the child offset (0, -350).
    const Point centre = Turned({(left + right) / 2, (top + bottom) / 2}, angle);
    const XmlSource transform = XmlSource{upright}.child("grpSpPr").child("xfrm");
    const std::string placed = transform.withChildren([&](XmlSource child) {
        const std::string_view name = child.name();
        if (name == "off")
            return WithNumbers(child, "x", centre.x - (right - left) / 2, "y", centre.y - (bottom - top) / 2);
        if (name == "chOff") return WithNumbers(child, "x", left, "y", top);
        // Both "ext" and "chExt" get this size, so that the group does not scale its members.
        return WithNumbers(child, "cx", right - left, "cy", bottom - top);
    });
    return Replaced(upright, transform.text, XmlSource{placed}.withNumber("rot", angle));
}

}  // namespace kx::pptx
