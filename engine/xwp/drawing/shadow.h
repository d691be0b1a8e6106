// The shadow of a drawing: its shape at an offset, with its own fill.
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

    // ---- The description in Office drawings, kept for saving. Lengths are EMU, scales 16.16 fixed point.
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
    // Computes the offset from the description, after a reader has set this.
    void offsetFromProperties();
    // Ignores the opacity and the description.
    bool equals(const CShapeAttr& other) const {
        return CFillAttr::equals(other) && offset == other.offset && blur == other.blur;
    }

    // The fill, which is solid unless another kind is set.
    CFillAttr getFill() const;
    // The shadow as engine/shape draws it.
    ShapeShadowFormat toShapeShadow() const;

    // The shadow of a figure on the page, in pixels. To draw the shadow, fill this with getFill.
    VxRect getPlace(const VxRect& figure, const CDrawParams& view) const;
    std::vector<VxPoint> getPlace(std::span<const VxPoint> figure, const CDrawParams& view) const;
};

}  // namespace kx
