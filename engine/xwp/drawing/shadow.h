// The shadow of a drawing: a copy of its form beside it, in a fill of its own.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/drawing/fill.h"

namespace kx {

struct CDrawParams;
struct ShapeShadowFormat;

enum class ShadowDirection : uint8_t {
    none = 0,
    rightDown = 1,
    leftDown = 2,
    rightUp = 3,
    leftUp = 4,
    right = 5,
    left = 6,
    up = 7,
    down = 8,
};

ShadowDirection DirectionOfVector(VxPoint vector);
// An offset for the four slanting directions; 0, 0 for the others.
VxPoint DirectionPoint(ShadowDirection direction);

struct CShapeAttr : CFillAttr {
    CShapeAttr() { color = 0xC0C0C0; }
    explicit CShapeAttr(const ShapeShadowFormat& shadow);

    VxPoint offset;    // twips
    int32_t blur = 0;  // twips: how wide its soft edge is

    // ---- As Office drawings describe it, to be written back. Lengths are EMU, scales 16.16 fixed point.
    int32_t shadowType = -1;  // -1 for none given
    VxPoint shadowOffset{25400, 25400};
    VxPoint shadowSecondOffset;
    int32_t shadowScaleXToX = 0;
    int32_t shadowScaleYToX = 0;
    int32_t shadowScaleXToY = 0;
    int32_t shadowScaleYToY = 0;
    VxPoint shadowPerspective;
    VxPoint shadowOrigin;
    int32_t shadowWeight = 0;

    // Two millimetres to that side; `none` changes nothing.
    void setOffsetByDirection(ShadowDirection direction);
    // Once a reader has filled the description.
    void offsetFromProperties();
    // Whatever their opacity and description.
    bool equals(const CShapeAttr& other) const {
        return CFillAttr::equals(other) && offset == other.offset && blur == other.blur;
    }

    // Solid, unless it names another kind.
    CFillAttr getFill() const;
    // What engine/shape draws for it.
    ShapeShadowFormat toShapeShadow() const;

    // Where the shadow of a figure of the page falls, in pixels. To draw it, fill the figure there with this.
    VxRect getPlace(const VxRect& figure, const CDrawParams& view) const;
    std::vector<VxPoint> getPlace(std::span<const VxPoint> figure, const CDrawParams& view) const;
};

}  // namespace kx
