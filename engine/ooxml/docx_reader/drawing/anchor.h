// Makes a frame float where the file wants it. The model knows only offsets, so alignments become offsets
// here, for the pages of the section that is being read.
#pragma once

#include "engine/ooxml/docx_reader/parts/placement.h"
#include "engine/xwp/frame/frame.h"

namespace kx::docx {

class DocxModel;
struct StoryContext;

struct FloatingAnchor {
    Placement placement;
    WrapMode wrap = WrapMode::none;
    FrameInsets distances;  // to the text around it
    bool isBehindText = false;
    int32_t zOrder = CFrameList::kTop;
};

// The frame has its size. One in a header or footer that no text flows around lies behind the page's text.
void ApplyAnchor(const DocxModel& model, const StoryContext& context, const FloatingAnchor& anchor,
                 CFrame& frame);

}  // namespace kx::docx
