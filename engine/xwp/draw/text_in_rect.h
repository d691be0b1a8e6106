// Draws a short text in a rectangle, without layout: for prompts and captions.
#pragma once

#include <string_view>

#include "engine/common/geometry.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/para_attr.h"

namespace kx {

struct CCharAttr;

struct TextPlacement {
    ParaAlign align = ParaAlign::left;
    TextAnchor anchor = TextAnchor::top;
    bool isVertical = false;  // it runs down the box
    bool shrinks = false;     // until it fits
};

// The box is in pixels. The first character determines which of the attribute's fonts is used; without an
// attribute the text is black and 12 points high. False when it should shrink but does not fit at any size.
bool DrawTextInRect(const CWpDocument& document, const FrameDrawing& drawing, std::u16string_view text,
                    const CCharAttr* attr, const VxRect& box, TextPlacement placement);

}  // namespace kx
