// The frame that a paragraph is in (w:framePr, ECMA-376 17.3.1.11).
#pragma once

#include "engine/office/word/paragraph_frame.h"
#include "engine/ooxml/frames/placement_words.h"

namespace kx {
class AttributeReader;
}

namespace kx::docx {

struct DocxFrameProps : word::FrameProps {
    explicit DocxFrameProps(const AttributeReader& attributes);
};

}  // namespace kx::docx
