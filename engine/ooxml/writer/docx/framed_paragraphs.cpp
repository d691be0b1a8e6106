/*
 * Describes a floating frame as the "w:framePr" that its paragraphs carry. Each axis is handled on
 * its own: an alignment found by AlignedFrames gives the anchor and a word such as "center", and
 * otherwise the floating place of the frame gives the anchor and an offset in numbers.
 */
#include "engine/ooxml/writer/docx/framed_paragraphs.h"

#include <algorithm>

#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/frame/frame.h"

namespace kx::docx_writer {

namespace {

using word::AxisPlacement;

constexpr const char* kBases[] = {"margin", "page", "text"};  // by AxisPlacement::Base

// Also guards the index into kBases: a base beyond its three entries counts as not aligned, and
// the offset is written instead.
bool IsAligned(const std::optional<AxisPlacement>& place) {
    return place && static_cast<size_t>(place->base) < std::size(kBases);
}

}  // namespace

std::string FramePropertiesOf(const CWpDocument& document, const CFrame& frame) {
    // By AxisPlacement::Alignment.
    constexpr const char* kSides[] = {"left", "center", "right"};
    constexpr const char* kEnds[] = {"top", "center", "bottom"};
    const FloatingPlace place = GetFloatingPlace(frame);
    const auto [across, down] = word::AlignedFrames::find(document, frame);
    const bool followsText =
        place.vertical == VertRelative::paragraph || place.vertical == VertRelative::line;
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& properties = root.addChildElement("w:framePr");
        // The height is the least one, with the rule "atLeast", so the frame can grow with its
        // text. There is one distance for each axis, taken from the left and the top; a negative
        // one becomes 0.
        properties.addIntAttribute("w:w", frame.getWidth())
            .addIntAttribute("w:h", frame.m_pShapeAttr->m_nLeastHeight)
            .addAttribute("w:hRule", "atLeast")
            .addIntAttribute("w:hSpace", std::max(frame.m_rcWrapDist.left, 0))
            .addIntAttribute("w:vSpace", std::max(frame.m_rcWrapDist.top, 0))
            .addAttribute("w:wrap", frame.m_nWrapMode == WrapMode::topAndBottom ? "notBeside" : "around");
        // The anchor must fit the position written below. An aligned axis uses the base of its
        // alignment, any other the base that its offset is measured from.
        properties.addAttribute("w:vAnchor", IsAligned(down) ? kBases[static_cast<size_t>(down->base)]
                                             : followsText   ? "text"
                                             : place.vertical == VertRelative::page ? "page"
                                                                                    : "margin");
        properties.addAttribute("w:hAnchor", IsAligned(across) ? kBases[static_cast<size_t>(across->base)]
                                             : place.horizontal == HorzRelative::page   ? "page"
                                             : place.horizontal == HorzRelative::margin ? "margin"
                                                                                        : "text");
        // The axes can differ: centred across and 300 down gives "w:xAlign" with "center" and
        // "w:y" with 300.
        if (IsAligned(across))
            properties.addAttribute("w:xAlign", kSides[static_cast<size_t>(*across->alignment)]);
        else
            properties.addIntAttribute("w:x", place.offset.x);
        if (IsAligned(down))
            properties.addAttribute("w:yAlign", kEnds[static_cast<size_t>(*down->alignment)]);
        else
            properties.addIntAttribute("w:y", place.offset.y);
    });
}

}  // namespace kx::docx_writer
