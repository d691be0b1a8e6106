// What the P element of a paragraph says of its look: the CSS for its line height, indents, gaps, borders and
// background.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/html/export/markup.h"
#include "engine/html/parse/attributes.h"
#include "engine/xwp/model/para_attr.h"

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
    // The adjacent paragraphs, with the spaces that are seen; nothing at the start and end of the text.
    std::optional<CParaAttr> above;
    std::optional<CParaAttr> below;
    // Whether they are in one box with the paragraph, without margins in between.
    bool joinsAbove = false;
    bool joinsBelow = false;
    bool addsSpaces = false;  // those below and above two paragraphs
    BoxEdges box;             // that it is in
};

// One for each paragraph of a text.
std::vector<ParagraphPlace> FindPlaces(const CWpDocument& document, std::span<const Paragraph> paragraphs);

// In CSS; empty for the usual one.
std::string LineHeightOf(const CWpDocument& document, const CParaAttr& attr, const Paragraph& paragraph,
                         bool holdsObject);

// They come behind what the style has already.
AttributeText ParagraphAttributes(const CParaAttr& attr, const ParagraphPlace& place,
                                  const std::string& lineHeight, StyleText style = {});

// The box around the paragraphs of a list, with their labels. Its end is that of the last one.
struct ListBox {
    bool goesOn = false;  // from the paragraph above
    int32_t left = 0;     // in twips, from the sides of the text's room
    int32_t right = 0;
    StyleText start;  // all but what is below the text
    StyleText end;
};

// Nothing for a paragraph without one.
std::optional<ListBox> FindListBox(const CParaAttr& attr, const ParagraphPlace& place);
// Leaves the paragraph what it has within the box. Returns its place there.
ParagraphPlace EnterListBox(CParaAttr& attr, const ParagraphPlace& place, const ListBox& box, bool isFirst);

}  // namespace kx::html
