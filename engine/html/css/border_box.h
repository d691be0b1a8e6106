// The four sides of a box in CSS, and their borders.
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/table/borders.h"

namespace kx::html {

// In the order of CSS shorthand properties.
enum Side : uint8_t { kTop, kRight, kBottom, kLeft };
constexpr Side kSides[] = {kTop, kRight, kBottom, kLeft};

// The index of the value for a side, in a list of one to four values.
constexpr size_t ValueOfSide(Side side, size_t count) {
    return side < count ? side : side == kLeft && count > 1 ? kRight : kTop;
}

enum class BorderStyle : uint8_t { none, solid, dashed, dotted, dotDotDash, doubled };

// Missing values may be given by another rule, or by the attributes of a table.
struct CssBorder {
    std::optional<BorderStyle> style;
    std::optional<int32_t> width;   // twips
    std::optional<uint32_t> color;  // kNoColor for a transparent one

    // Overrides the values that the other one has.
    void merge(const CssBorder& other);
    bool isVisible() const { return style > BorderStyle::none && width != 0 && color != kNoColor; }
    // Returns an empty line if the border is not visible. Without a colour it has that of the text.
    CBorderLine toLine(uint32_t textColor = 0) const;
};

struct CssBorderBox {
    std::array<CssBorder, 4> sides;

    // "border", "border-top", "border-width", "border-left-color" and so on. Other properties are ignored.
    void read(std::string_view property, std::string_view value);
    void merge(const CssBorderBox& other);
    // Null if no border is visible.
    const CssBorder* firstVisible() const;
};

}  // namespace kx::html
