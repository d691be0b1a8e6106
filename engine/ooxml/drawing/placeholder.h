// The placeholder properties of a shape on a slide (ECMA-376 19.3.1.36): it inherits missing properties from
// the matching shape of the layout or the master.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/common/xml/element_handler.h"

namespace kx::dml {

// clang-format off
enum class PlaceholderKind : uint8_t {
    unknown, body, chart, clipArt, ctrTitle, dgm, dt, ftr, hdr, media, obj, pic, sldImg, sldNum, subTitle, tbl,
    title
};
// clang-format on
PlaceholderKind placeholderKindFromName(std::string_view name);

// The placeholders of a layout are matched strictly, first by their index; those of a master loosely, by
// their type of content.
enum class PlaceholderMatch : uint8_t { strict, loose };

struct PlaceholderProps {
    enum class Size : uint8_t { unspecified, full, half, quarter };

    PlaceholderProps() = default;
    explicit PlaceholderProps(const ElementEvent& event);

    PlaceholderKind type = PlaceholderKind::body;
    Size sz = Size::unspecified;
    std::optional<int32_t> idx;
    bool isVertical = false;
    bool hasCustomPrompt = false;

    bool isTitle() const { return type == PlaceholderKind::title || type == PlaceholderKind::ctrTitle; }
    // Text or an object: types for which a master has only a body placeholder.
    bool isContent() const;
    // How well `wanted` matches this placeholder of a layout or master; 0 for no match.
    int likeness(const PlaceholderProps& wanted, PlaceholderMatch match) const;
};

}  // namespace kx::dml
