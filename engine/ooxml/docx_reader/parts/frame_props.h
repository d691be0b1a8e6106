// The frame that a paragraph is in (w:framePr, ECMA-376 17.3.1.11), as one level of formatting gives it.
#pragma once

#include <optional>

#include "engine/office/word/paragraph_frame.h"
#include "engine/ooxml/frames/placement_words.h"

namespace kx {
class AttributeReader;
}

namespace kx::docx {

class DocxFrameProps {
public:
    explicit DocxFrameProps(const AttributeReader& attributes);

    // Overrides what `source` gives.
    void applyOver(const DocxFrameProps& source);
    // Whether there is a frame: some programs write an empty one into their styles.
    bool isGiven() const;
    word::FrameProps frame() const;

private:
    using FrameProps = word::FrameProps;
    using Axis = word::AxisPlacement;

    // An offset and an alignment replace each other.
    struct Place {
        Axis axis;
        bool isInline = false;
    };
    struct Height {
        int32_t least = 0;
        bool isExact = false;
    };

    static auto valuesOf(auto& props);

    std::optional<Place> m_horizontal, m_vertical;
    std::optional<Axis::Base> m_horizontalBase, m_verticalBase;
    std::optional<int32_t> m_width;
    std::optional<Height> m_height;
    std::optional<int32_t> m_hSpace, m_vSpace;
    std::optional<FrameProps::Wrap> m_wrap;
    std::optional<FrameProps::DropCap> m_dropCap;
};

}  // namespace kx::docx
