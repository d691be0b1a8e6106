// Where something floats: a drawing, a framed paragraph or a table. Each has its own words for it in the
// file.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace kx::docx {

// Along one axis.
struct AxisPlacement {
    // `text` is the column or the paragraph, `character` also the line. The two areas are the page's margins
    // themselves: the left or top one, and the other.
    enum class Base : uint8_t { margin, page, text, character, startArea, endArea };
    enum class Alignment : uint8_t { start, center, end };

    Base base = Base::text;
    std::optional<Alignment> alignment;  // in place of the offset
    int32_t offset = 0;                  // twips

    // Each leaves the placement alone for a word that it does not know.
    void setBase(std::string_view word);
    void setAlignment(std::string_view word);

    friend bool operator==(const AxisPlacement&, const AxisPlacement&) = default;
};

struct Placement {
    AxisPlacement horizontal;
    AxisPlacement vertical;

    friend bool operator==(const Placement&, const Placement&) = default;
};

}  // namespace kx::docx
