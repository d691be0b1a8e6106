// From a VML record to the word processor's frame.
#pragma once

#include <functional>
#include <memory>

#include "engine/office/word/placement.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/vml/shape.h"

namespace kx::vml {

// The lines that a handler of Context::createTextHandler has read.
using TakeText = std::function<std::unique_ptr<CLineList>(ElementHandler&)>;

// A picture, a text box in the shape's form, or a group with its members in their places.
std::unique_ptr<CFrame> CreateFrame(const FrameMaker& maker, const Shape& shape, const VxRect& box,
                                    const TakeText& takeText);

// Of a shape whose position is absolute.
word::FloatingAnchor AnchorFromVmlStyle(const Shape& shape);

}  // namespace kx::vml
