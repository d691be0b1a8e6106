// Converts a VML record to a frame of the word processor.
#pragma once

#include <functional>
#include <memory>

#include "engine/office/word/placement.h"
#include "engine/ooxml/frames/frame_maker.h"
#include "engine/ooxml/vml/shape.h"

namespace kx::vml {

// Returns the lines read by a handler of Context::createTextHandler.
using TakeText = std::function<std::unique_ptr<CLineList>(ElementHandler&)>;

// Creates a picture, a text box with the shape's outline, or a group with its members.
std::unique_ptr<CFrame> CreateFrame(const FrameMaker& maker, const Shape& shape, const VxRect& box,
                                    const TakeText& takeText);

// For a shape with an absolute position.
word::FloatingAnchor AnchorFromVmlStyle(const Shape& shape);

}  // namespace kx::vml
