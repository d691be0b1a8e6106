/*
 * Keeps the attributes of a w:framePr as optional fields, so that a value not given stays apart
 * from a 0. Objects from several levels of formatting are merged with applyOver, isGiven tells
 * whether the result amounts to a frame, and frame() turns it into word::FrameProps. Defaults are
 * filled in only there: set any earlier, they would override what another level gives.
 */
#include "engine/ooxml/docx_reader/parts/frame_props.h"

#include <tuple>

#include "engine/ooxml/docx_reader/parts/values.h"

namespace kx::docx {

DocxFrameProps::DocxFrameProps(const AttributeReader& attributes) {
    using Wrap = FrameProps::Wrap;
    using DropCap = FrameProps::DropCap;
    constexpr Named<Wrap> kWraps[] = {{"none", Wrap::none}, {"notBeside", Wrap::notBeside}};
    constexpr Named<DropCap> kDropCaps[] = {{"drop", DropCap::inText}, {"margin", DropCap::inMargin}};

    // If either attribute is present, the whole Place is replaced, so an offset at this level also
    // drops an inherited alignment, and the reverse. With neither, the field stays empty and the
    // inherited place survives.
    const auto readPlace = [&](std::optional<Place>& place, const char* offset, const char* alignment) {
        if (!attributes.find(offset) && !attributes.find(alignment)) return;
        const std::string_view align = attributes.text(alignment);
        place = Place{.isInline = align == "inline"};
        SetIfGiven(place->axis.offset, ReadTwips(attributes, offset));
        SetPlacementAlignment(place->axis, align);
    };
    // The base is kept apart from the place, since one level may give only w:hAnchor and inherit
    // w:x from another.
    const auto readBase = [&](std::optional<Axis::Base>& base, const char* name) {
        Axis axis;
        SetPlacementBase(axis, attributes.text(name));
        if (attributes.find(name)) base = axis.base;
    };
    readPlace(m_horizontal, "w:x", "w:xAlign");
    readPlace(m_vertical, "w:y", "w:yAlign");
    readBase(m_horizontalBase, "w:hAnchor");
    readBase(m_verticalBase, "w:vAnchor");
    m_width = ReadTwips(attributes, "w:w", 0);
    if (const std::optional<int32_t> height = ReadTwips(attributes, "w:h", 0))
        m_height = {*height, *height > 0 && attributes.text("w:hRule") == "exact"};
    m_hSpace = ReadTwips(attributes, "w:hSpace", 0);
    m_vSpace = ReadTwips(attributes, "w:vSpace", 0);
    // An unknown word still counts as given and becomes `around`, overriding an inherited wrap.
    // Only a missing attribute leaves the field empty.
    if (attributes.find("w:wrap")) m_wrap = attributes.choice("w:wrap", kWraps).value_or(Wrap::around);
    if (attributes.find("w:dropCap"))
        m_dropCap = attributes.choice("w:dropCap", kDropCaps).value_or(DropCap::none);
}

// Both sides of applyOver use this one list, which keeps the fields paired. A field missing from
// it would not be inherited.
auto DocxFrameProps::valuesOf(auto& props) {
    return std::tie(props.m_horizontal, props.m_vertical, props.m_horizontalBase, props.m_verticalBase,
                    props.m_width, props.m_height, props.m_hSpace, props.m_vSpace, props.m_wrap,
                    props.m_dropCap);
}

void DocxFrameProps::applyOver(const DocxFrameProps& source) { Overlay(valuesOf(*this), valuesOf(source)); }

// Spacing and wrap do not make a frame by themselves: w:hSpace of 180 alone gives false, w:w of
// 2000 gives true. Any vertical alignment counts, but a horizontal one only if it is not `start`.
bool DocxFrameProps::isGiven() const {
    const auto isPlaced = [](const std::optional<Place>& place) { return place && place->axis.offset != 0; };
    const auto alignment = m_horizontal ? m_horizontal->axis.alignment : std::nullopt;
    return isPlaced(m_horizontal) || isPlaced(m_vertical) ||
           alignment.value_or(Axis::Alignment::start) != Axis::Alignment::start ||
           (m_vertical && m_vertical->axis.alignment) ||
           m_horizontalBase.value_or(Axis::Base::text) != Axis::Base::text ||
           m_verticalBase == Axis::Base::page || m_width.value_or(0) > 0 ||
           m_height.value_or(Height()).least > 0 ||
           m_dropCap.value_or(FrameProps::DropCap::none) != FrameProps::DropCap::none;
}

word::FrameProps DocxFrameProps::frame() const {
    FrameProps frame;
    // Along an axis without a position, the frame is relative to its text.
    const auto placeOf = [](const std::optional<Place>& place, std::optional<Axis::Base> base,
                            Axis::Base usual) {
        Axis axis = place.value_or(Place()).axis;
        // The usual base has to be set before the given one, which replaces it. So w:x of 720
        // without w:hAnchor is measured from the page, and with w:hAnchor from the base named
        // there.
        if (axis != Axis()) axis.base = usual;
        SetIfGiven(axis.base, base);
        return axis;
    };
    frame.placement = {placeOf(m_horizontal, m_horizontalBase, Axis::Base::page),
                       placeOf(m_vertical, m_verticalBase, Axis::Base::margin)};
    frame.isInline = m_vertical && m_vertical->isInline;
    frame.width = m_width.value_or(0);
    frame.height = m_height.value_or(Height()).least;
    frame.hasExactHeight = m_height && m_height->isExact;
    frame.hSpace = m_hSpace.value_or(0);
    frame.vSpace = m_vSpace.value_or(0);
    frame.wrap = m_wrap.value_or(frame.wrap);
    frame.dropCap = m_dropCap.value_or(frame.dropCap);
    return frame;
}

}  // namespace kx::docx
