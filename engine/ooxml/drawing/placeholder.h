// What makes a shape of a slide a placeholder (ECMA-376 19.3.1.36): it takes what it lacks from the matching
// shape of the layout or the master.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/common/element_handler.h"

namespace kx::dml {

// clang-format off
enum class PlaceholderKind : uint8_t {
    unknown, body, chart, clipArt, ctrTitle, dgm, dt, ftr, hdr, media, obj, pic, sldImg, sldNum, subTitle, tbl,
    title
};
// clang-format on
PlaceholderKind placeholderKindFromName(std::string_view name);

// Loosely, a title or a body matches without its size and index.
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

    bool isSameAs(const PlaceholderProps& other) const {
        return type == other.type && sz == other.sz && idx == other.idx;
    }
    // Whether this one, of a text shape on a layout or master, is what `wanted` inherits from.
    bool serves(const PlaceholderProps& wanted, PlaceholderMatch match) const;
};

}  // namespace kx::dml
