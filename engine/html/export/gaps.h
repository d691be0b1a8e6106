// The space between two paragraphs, as CSS divides it into margins and padding. Lengths are twips.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {
struct CParaAttr;
}

namespace kx::html {

// Whether it has a background or a border, which lie around its padding.
bool HasBox(const CParaAttr& paragraph);
// The part of the space below a paragraph that is its padding. Above a bottom border, that is a part of the
// text.
int32_t PaddingInGap(const CParaAttr& above);

struct GapParts {
    int32_t whole;
    int32_t margin;      // the larger of both, since adjacent margins collapse
    int32_t paddingTop;  // of the lower paragraph
};

// The formats have the spaces that are seen. There is nothing above the start of a text.
GapParts GapBetween(const std::optional<CParaAttr>& above, const CParaAttr& below, bool addsSpaces);

}  // namespace kx::html
