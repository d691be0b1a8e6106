#include "engine/ooxml/drawing/transform.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

VxPoint ReadPair(const AttributeReader& attributes, std::string_view x, std::string_view y) {
    return {ReadEmu(attributes, x).value_or(0), ReadEmu(attributes, y).value_or(0)};
}

}  // namespace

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
    const VxPoint origin = offset.value_or(VxPoint()), size = extent.value_or(VxPoint());
    return {origin, VxPoint::fromDoubles(1.0 * origin.x + size.x, 1.0 * origin.y + size.y)};
}

bool ShapeTransform::liesOnItsSide() const { return (rot + 45) / 90 % 2 == 1; }

void ShapeTransform::turnBoxByQuarter() {
    if (!offset || !extent) return;
    const int32_t shift = WrapSub(WrapAdd(extent->x, 1) >> 1, WrapAdd(extent->y, 1) >> 1);
    offset->offset(shift, WrapSub(0, shift));
    std::swap(extent->x, extent->y);
}

void ShapeTransform::mapOutOf(const ShapeTransform& group) {
    if (!group.offset || !group.extent) return;
    const VxPoint origin = group.childOffset.value_or(VxPoint()),
                  space = group.childExtent.value_or(VxPoint());
    auto scaled = [](double length, int32_t to, int32_t from) {
        return from == 0 ? length : to * (length / from);
    };
    if (offset)
        offset = VxPoint::fromDoubles(
            group.offset->x + scaled(1.0 * offset->x - origin.x, group.extent->x, space.x),
            group.offset->y + scaled(1.0 * offset->y - origin.y, group.extent->y, space.y));
    if (extent)
        extent = VxPoint::fromDoubles(scaled(extent->x, group.extent->x, space.x),
                                      scaled(extent->y, group.extent->y, space.y));
}

void ShapeTransform::convertToTwips() {
    for (std::optional<VxPoint>* pair : {&offset, &extent, &childOffset, &childExtent})
        if (*pair) (*pair)->set(EmuToTwips((*pair)->x), EmuToTwips((*pair)->y));
}

}  // namespace kx::dml
