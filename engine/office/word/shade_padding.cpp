/*
 * Gives coloured paragraphs that have no border the thin border that a file needs in its place,
 * and measures the room it takes. BorderInFile derives the border from the shade colour and the
 * spaces; FindShadePadding calls it for a paragraph and both neighbours, and adds up the twips
 * above and below.
 */
#include "engine/office/word/shade_padding.h"

#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::word {

namespace {

constexpr int32_t kThinnest = 5;

// The line itself counts too: a space of 100 gives 105. A side without a border gives 0, whatever
// its space.
int32_t RoomAt(const ParaBorder& padded, ParaBorderSide side, int32_t space) {
    return padded.borderSides & side ? space + kThinnest : 0;
}

}  // namespace

ParaBorder BorderInFile(const CParaAttr& attr) {
    ParaBorder border = attr.border();
    if (border.borderSides != 0 || attr.shadeColor == ParaShading::kNone) return border;
    // A side gets a border only where it has room, so a shade without spaces leaves the border as
    // it was.
    for (const auto& [side, space] : {std::pair(kBorderTop, border.borderSpaceTop),
                                      {kBorderBottom, border.borderSpaceBottom},
                                      {kBorderLeft, border.borderSpaceLeft},
                                      {kBorderRight, border.borderSpaceRight}})
        if (space > 0) border.borderSides |= side;
    if (border.borderSides == 0) return border;
    border.borderColor = attr.shadeColor;
    border.borderStyle = border.borderStyle2 = 1;
    border.borderWidth = kThinnest;
    return border;
}

ShadePadding FindShadePadding(const CWpDocument& document, const CLine& first) {
    const auto attrOf = [&](const CLine& line) -> const CParaAttr& {
        return document.m_ParaAttrPool.get(line.m_nParaAttr);
    };
    // Nothing where it has a border of its own, and between paragraphs in one box.
    const auto borderTo = [&](const CLine& line, const CLine* neighbour) {
        // Two neighbours whose borders are equal form one box, with no edge between them.
        const ParaBorder border = BorderInFile(attrOf(line));
        const bool isInBox = neighbour && BorderInFile(attrOf(*neighbour)) == border;
        return attrOf(line).borderSides != 0 || isInBox ? ParaBorder() : border;
    };
    const CLine *above = first.getPrevLine(), *last = &first;
    while (!last->m_bParaEnd && last->getNextLine()) last = last->getNextLine();
    const CLine* below = last->getNextLine();
    const ParaBorder top = borderTo(first, above), bottom = borderTo(first, below),
                     other = above ? borderTo(*above, &first) : ParaBorder();
    // Above, the bottom edge of the previous paragraph counts as well: spaces of 100 here and 40
    // there give 105 + 45 = 150.
    return {
        RoomAt(top, kBorderTop, top.borderSpaceTop) + RoomAt(other, kBorderBottom, other.borderSpaceBottom),
        RoomAt(bottom, kBorderBottom, bottom.borderSpaceBottom)};
}

}  // namespace kx::word
