// The four sides of a box in CSS, and their borders.
#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "engine/xwp/table/borders.h"

namespace kx::html {

// In the order in which CSS lists them.
enum Side : uint8_t { kTop, kRight, kBottom, kLeft };
constexpr Side kSides[] = {kTop, kRight, kBottom, kLeft};

// Which of one to four values a side takes.
constexpr size_t ValueOfSide(Side side, size_t count) {
    return side < count ? side : side == kLeft && count > 1 ? kRight : kTop;
}

enum class BorderStyle : uint8_t { none, solid, dashed, dotted, dotDotDash, doubled };

// What is not given may come from another rule, or from the attributes of a table.
struct CssBorder {
    std::optional<BorderStyle> style;
    std::optional<int32_t> width;  // twips
    std::optional<uint32_t> color;

    // Takes what the other gives.
    void merge(const CssBorder& other);
    bool isVisible() const { return style > BorderStyle::none && width != 0; }
    // No line unless it is visible.
    CBorderLine toLine() const;
};

struct CssBorderBox {
    std::array<CssBorder, 4> sides;

    // "border", "border-top", "border-width", "border-left-color" and so on. Other properties are ignored.
    void read(std::string_view property, std::string_view value);
    void merge(const CssBorderBox& other);
    // Null when none is.
    const CssBorder* firstVisible() const;
};

}  // namespace kx::html
