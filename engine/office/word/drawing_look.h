// What a drawing was like when its file was read. An edit that has only moved it, made it larger or changed
// its text leaves all else to the markup that the file has.
#pragma once

#include <memory>
#include <vector>

#include "engine/image/bitmap/image_attributes.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx::word {

struct DrawingPlace {
    explicit DrawingPlace(const CFrame& frame);

    HorzRelative horizontal;
    VertRelative vertical;
    VxPoint offset;
    VxPoint size;
    // Whatever the size.
    bool isSamePlace(const DrawingPlace& other) const {
        return horizontal == other.horizontal && vertical == other.vertical && offset == other.offset;
    }
};

class DrawingLook {
public:
    // The plain figures of other formats are never the same.
    explicit DrawingLook(const CFrame& frame);

    // Whatever the order: a frame may have gone behind the text.
    bool isStillOf(const CFrame& frame) const;
    const DrawingPlace& place() const { return m_place; }
    bool isBehindText() const { return m_frame.m_bBehindText; }

private:
    DrawingPlace m_place;
    FrameProperties m_frame;
    std::unique_ptr<const CDrawObject> m_drawing;
    ImageAttributes m_picture;
    std::vector<DrawingLook> m_members;  // of a group, which stay in their places in it
};

}  // namespace kx::word
