// The lines around the cells of a table, and across them.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

struct CBorderLine {
    uint32_t color = 0;  // 0x00BBGGRR; kNoColor is drawn as a light guide
    uint8_t dashStyle = 1;
    uint8_t compoundKind = 1;  // both 0 for no line
    int32_t width = 5;         // twips

    friend bool operator==(const CBorderLine&, const CBorderLine&) = default;
};

struct CCellBorders {
    CBorderLine left;
    CBorderLine top;
    CBorderLine right;
    CBorderLine bottom;

    friend bool operator==(const CCellBorders&, const CCellBorders&) = default;
};

struct CCellDiagonals {
    std::optional<CBorderLine> up;    // from the bottom left corner
    std::optional<CBorderLine> down;  // from the top left corner

    friend bool operator==(const CCellDiagonals&, const CCellDiagonals&) = default;
};

}  // namespace kx
