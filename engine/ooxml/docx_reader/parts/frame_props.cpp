#include "engine/ooxml/docx_reader/parts/frame_props.h"

#include "engine/ooxml/docx_reader/parts/values.h"

namespace kx::docx {

DocxFrameProps::DocxFrameProps(const AttributeReader& attributes) {
    using Base = word::AxisPlacement::Base;
    constexpr Named<Wrap> kWraps[] = {{"none", Wrap::none}, {"notBeside", Wrap::notBeside}};
    constexpr Named<DropCap> kDropCaps[] = {{"drop", DropCap::inText}, {"margin", DropCap::inMargin}};

    SetIfGiven(placement.horizontal.offset, ReadTwips(attributes, "w:x"));
    SetIfGiven(placement.vertical.offset, ReadTwips(attributes, "w:y"));
    SetPlacementAlignment(placement.horizontal, attributes.text("w:xAlign"));
    SetPlacementAlignment(placement.vertical, attributes.text("w:yAlign"));
    // Along an axis without a position, the frame is relative to its text.
    if (placement.horizontal != word::AxisPlacement()) placement.horizontal.base = Base::page;
    if (placement.vertical != word::AxisPlacement()) placement.vertical.base = Base::margin;
    SetPlacementBase(placement.horizontal, attributes.text("w:hAnchor"));
    SetPlacementBase(placement.vertical, attributes.text("w:vAnchor"));

    SetIfGiven(width, ReadTwips(attributes, "w:w", 0));
    SetIfGiven(height, ReadTwips(attributes, "w:h", 0));
    SetIfGiven(hSpace, ReadTwips(attributes, "w:hSpace", 0));
    SetIfGiven(vSpace, ReadTwips(attributes, "w:vSpace", 0));
    attributes.update("w:wrap", kWraps, wrap);
    hasExactHeight = height > 0 && attributes.text("w:hRule") == "exact";
    isInline = attributes.text("w:yAlign") == "inline";
    attributes.update("w:dropCap", kDropCaps, dropCap);
}

}  // namespace kx::docx
