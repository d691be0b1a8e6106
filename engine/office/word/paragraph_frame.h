// Creates the text box for framed paragraphs: a drop cap, a page number beside a footer, a note in the
// margin.
#pragma once

#include <memory>

#include "engine/office/word/placement.h"

namespace kx::word {

// Consecutive paragraphs with equal properties share a frame.
struct FrameProps {
    enum class Wrap : uint8_t { none, around, notBeside };
    enum class DropCap : uint8_t { none, inText, inMargin };

    Placement placement;
    int32_t width = 0;  // twips; 0 for the width of the text
    int32_t height = 0;
    bool hasExactHeight = false;
    int32_t hSpace = 0;
    int32_t vSpace = 0;
    Wrap wrap = Wrap::around;
    bool isInline = false;  // the paragraph remains in the text
    DropCap dropCap = DropCap::none;

    friend bool operator==(const FrameProps&, const FrameProps&) = default;
};

// Without an explicit width it is as wide as its longest paragraph, limited by the width of the story.
std::unique_ptr<CFrame> buildPositionedFrame(CWpDocument& document, const Room& room, const FrameProps& props,
                                             std::unique_ptr<CLineList> lines);

}  // namespace kx::word
