// What the P element of a paragraph says of its look: the CSS for its line height, indents, gaps, borders and
// background.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/html/export/markup.h"
#include "engine/html/parse/attributes.h"

namespace kx {
class CWpDocument;
struct CParaAttr;
struct Paragraph;
}  // namespace kx

namespace kx::html {

// How far the sides of a box are from those of the text's room.
struct BoxEdges {
    int32_t left = kLongestLength;
    int32_t right = kLongestLength;

    // Makes room for one more paragraph.
    void unite(const CParaAttr& attr);
    // The paragraph's own box gets these sides.
    void applyTo(CParaAttr& attr) const;
};

struct ParagraphPlace {
    // The adjacent paragraphs; null at the start and end of the text.
    const CParaAttr* above;
    const CParaAttr* below;
    // Whether they are in one box with the paragraph, without margins in between.
    bool joinsAbove;
    bool joinsBelow;
    bool shareSpace;  // adjacent spacings collapse to the larger one
    BoxEdges box;     // that it is in
};

// One for each paragraph of a text.
std::vector<ParagraphPlace> FindPlaces(const CWpDocument& document, std::span<const Paragraph> paragraphs);

// In CSS; empty for the usual one.
std::string LineHeightOf(const CParaAttr& attr, const Paragraph& paragraph, bool holdsObject);

AttributeText ParagraphAttributes(const CParaAttr& attr, const ParagraphPlace& place,
                                  const std::string& lineHeight);

}  // namespace kx::html
