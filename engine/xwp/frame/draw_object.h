// Drawings: what all of them have in common, and what a frame asks of the one it owns.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
struct FrameDrawing;
enum class FrameType : uint8_t;

// How a drawing looks. The document keeps one of these for new drawings.
class CDrawAttr {
public:
    CDrawAttr() = default;
    virtual ~CDrawAttr() = default;

    bool m_bFlipH = false;
    bool m_bFlipV = false;
    int32_t m_nRotation = 0;  // degrees, clockwise; not reduced
    uint8_t m_nAlpha = 0;
};

// Lines, rectangles, curves and preset shapes derive from it. A drawing frame owns one as its content, any
// other as its border and background.
class CDrawObject : public CDrawAttr {
public:
    virtual std::unique_ptr<CDrawObject> clone() const = 0;
    virtual void draw(const FrameDrawing& drawing, const VxRect& frame, bool outlineOnly) = 0;
    // A point of the page.
    virtual bool hitTest(int32_t x, int32_t y, const CFrame& frame) const = 0;
    virtual void flipVertical(int32_t /*frameHeight*/) {}
    virtual void flipHorizontal(int32_t /*frameWidth*/) {}
};

// The drawing of a new drawing frame.
std::unique_ptr<CDrawObject> NewDrawObject(FrameType type);

}  // namespace kx
