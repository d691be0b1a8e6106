/*
 * Reads the position, size, rotation and flips of a shape and converts them between coordinate
 * systems. read() takes the attributes and lets startElement collect the offset and extent pairs;
 * the other methods then work on these pairs in place. Pairs that were not given stay empty and
 * are left alone by the conversions.
 */
#include "engine/ooxml/drawing/transform.h"

#include <algorithm>
#include <cmath>

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

TransformPair ReadPair(const AttributeReader& attributes, std::string_view x, std::string_view y) {
    const auto emu = [&](std::string_view name) {
        return std::round(ParseLength(attributes.text(name), LengthUnit::emu, LengthUnit::emu).value_or(0));
    };
    return TransformPair::fromDoubles(emu(x), emu(y));
}

}  // namespace

// Limits the values before the cast, since casting NaN or a double beyond int64_t is undefined.
// Sums of two limited values still fit easily.
TransformPair TransformPair::fromDoubles(double px, double py) {
    static constexpr double kFarthest = 1e15;
    const auto limited = [](double value) {
        return static_cast<int64_t>(std::isnan(value) ? 0 : std::clamp(value, -kFarthest, kFarthest));
    };
    return {limited(px), limited(py)};
}

void ShapeTransform::read(ElementEvent& event) {
    const AttributeReader attributes(event);
    rot = NormalDegrees(ReadDegrees(attributes, "rot").value_or(0));
    flipH = attributes.flag("flipH").value_or(false);
    flipV = attributes.flag("flipV").value_or(false);
    HandChildrenTo(*this, event);
}

void ShapeTransform::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    event.skip = true;
    if (name == "off") offset = ReadPair(attributes, "x", "y");
    if (name == "ext") extent = ReadPair(attributes, "cx", "cy");
    if (name == "chOff") childOffset = ReadPair(attributes, "x", "y");
    if (name == "chExt") childExtent = ReadPair(attributes, "cx", "cy");
}

VxRect ShapeTransform::rect() const {
    const TransformPair origin = offset.value_or(TransformPair()), size = extent.value_or(TransformPair());
    return {origin.point(), TransformPair(origin.x + size.x, origin.y + size.y).point()};
}

// True from 45 to 134 and from 225 to 314 degrees: 134 gives 179 / 90 = 1, but 135 gives 2.
bool ShapeTransform::liesOnItsSide() const { return (rot + 45) / 90 % 2 == 1; }

void ShapeTransform::turnBoxByQuarter() {
    if (!offset || !extent) return;
    // Keeps the centre in place. A box of 100 by 40 at (0, 0) shifts by 50 - 20 = 30 to (30, -30)
    // and becomes 40 by 100, still centred on (50, 20). A second turn restores the box.
    const int64_t shift = ((extent->x + 1) >> 1) - ((extent->y + 1) >> 1);
    offset = {offset->x + shift, offset->y - shift};
    std::swap(extent->x, extent->y);
}

// Converts from the group's child space to the space the group lies in, so both must use the same
// unit. With a group at 1000, 500 wide, and a child space from 0, 250 wide, a child at 100 moves
// to 1000 + 500 * 100 / 250 = 1200. For nested groups, start with the innermost.
void ShapeTransform::mapOutOf(const ShapeTransform& group) {
    if (!group.offset || !group.extent) return;
    const TransformPair origin = group.childOffset.value_or(TransformPair()),
                        space = group.childExtent.value_or(TransformPair());
    auto scaled = [](double length, int64_t to, int64_t from) {
        // A child space without size has no scale, so lengths are kept as they are.
        return from == 0 ? length : static_cast<double>(to) * (length / static_cast<double>(from));
    };
    if (offset)
        offset = TransformPair::fromDoubles(
            static_cast<double>(group.offset->x) +
                scaled(static_cast<double>(offset->x - origin.x), group.extent->x, space.x),
            static_cast<double>(group.offset->y) +
                scaled(static_cast<double>(offset->y - origin.y), group.extent->y, space.y));
    if (extent)
        extent = TransformPair::fromDoubles(scaled(static_cast<double>(extent->x), group.extent->x, space.x),
                                            scaled(static_cast<double>(extent->y), group.extent->y, space.y));
}

// Changes the pairs in place without recording the unit, so it must run only once for each
// transform.
void ShapeTransform::convertToTwips() {
    const auto twips = [](int64_t emu) { return EmuToTwips(static_cast<double>(emu)); };
    for (std::optional<TransformPair>* pair : {&offset, &extent, &childOffset, &childExtent})
        if (*pair) *pair = {twips((*pair)->x), twips((*pair)->y)};
}

}  // namespace kx::dml
