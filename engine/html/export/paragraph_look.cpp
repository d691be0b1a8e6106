#include "engine/html/export/paragraph_look.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/html/export/gaps.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::html {

namespace {

void AddBorders(StyleText& style, const ParaBorder& border, uint8_t sides) {
    constexpr Keyword<uint8_t> kSides[] = {{"border-top", kBorderTop},
                                           {"border-left", kBorderLeft},
                                           {"border-bottom", kBorderBottom},
                                           {"border-right", kBorderRight}};
    constexpr uint8_t kAllSides = kBorderTop | kBorderLeft | kBorderBottom | kBorderRight;
    const std::string line = LineWidthText(border.borderWidth) + ' ' +
                             std::string(borderStyleName(border.borderStyle, border.borderStyle2)) + ' ' +
                             colorText(border.borderColor);
    if ((sides & kAllSides) == kAllSides) {
        style.add("border", line);
        return;
    }
    for (const auto& [property, side] : kSides) {
        if (sides & side) style.add(property, line);
    }
}

bool HaveSameLine(const ParaBorder& a, const ParaBorder& b) {
    return a.borderStyle == b.borderStyle && a.borderStyle2 == b.borderStyle2 &&
           a.borderWidth == b.borderWidth && a.borderColor == b.borderColor;
}

// A table is written outside of the box around it.
bool AreInOneBox(const CWpDocument& document, const CLine& above, const CLine& below) {
    if (above.m_Holds.table || below.m_Holds.table) return false;
    const ParaBorder& upper = document.m_ParaAttrPool.get(above.m_nParaAttr).border();
    const ParaBorder& lower = document.m_ParaAttrPool.get(below.m_nParaAttr).border();
    if (upper.borderSides == 0 || lower.borderSides == 0) return false;
    return upper == lower || (HaveSameLine(upper, lower) && !(upper.borderSides & kBorderBottom) &&
                              !(lower.borderSides & kBorderTop));
}

// Whether one box is drawn around both, however far they are indented in it.
bool AreDrawnAsOne(const CWpDocument& document, const CLine& above, const CLine& below) {
    const ParaShading& upper = document.m_ParaAttrPool.get(above.m_nParaAttr).shading();
    const ParaShading& lower = document.m_ParaAttrPool.get(below.m_nParaAttr).shading();
    const bool holdTable = above.m_Holds.table || below.m_Holds.table;
    return AreInOneBox(document, above, below) ||
           (upper.shadeColor != ParaShading::kNone && upper == lower && !holdTable);
}

// Those of the box that each paragraph is in.
std::vector<BoxEdges> FindBoxEdges(const CWpDocument& document, std::span<const Paragraph> paragraphs) {
    std::vector<BoxEdges> edges;
    BoxEdges box;
    for (size_t index = 0; index < paragraphs.size(); ++index) {
        const CLine& line = *paragraphs[index].firstLine;
        box.unite(document.m_ParaAttrPool.get(line.m_nParaAttr));
        const bool goesOn =
            index + 1 < paragraphs.size() && AreDrawnAsOne(document, line, *paragraphs[index + 1].firstLine);
        if (goesOn) continue;
        edges.resize(index + 1, box);
        box = {};
    }
    return edges;
}

}  // namespace

void BoxEdges::unite(const CParaAttr& attr) {
    left = std::clamp(WrapSub(attr.leftIndent, attr.borderSpaceLeft), 0, left);
    right = std::clamp(WrapSub(attr.rightIndent, attr.borderSpaceRight), 0, right);
}

void BoxEdges::applyTo(CParaAttr& attr) const {
    attr.borderSpaceLeft = std::max(attr.borderSpaceLeft, WrapSub(attr.leftIndent, left));
    attr.borderSpaceRight = std::max(attr.borderSpaceRight, WrapSub(attr.rightIndent, right));
}

std::vector<ParagraphPlace> FindPlaces(const CWpDocument& document, std::span<const Paragraph> paragraphs) {
    const std::vector<BoxEdges> boxes = FindBoxEdges(document, paragraphs);
    const auto attrOf = [&](const CLine* line) {
        return line ? &document.m_ParaAttrPool.get(line->m_nParaAttr) : nullptr;
    };
    std::vector<ParagraphPlace> places;
    for (size_t index = 0; index < paragraphs.size(); ++index) {
        const CLine& line = *paragraphs[index].firstLine;
        const CLine* above = index > 0 ? paragraphs[index - 1].firstLine : nullptr;
        const CLine* below = index + 1 < paragraphs.size() ? paragraphs[index + 1].firstLine : nullptr;
        places.push_back({.above = attrOf(above),
                          .below = attrOf(below),
                          .joinsAbove = above && AreInOneBox(document, *above, line),
                          .joinsBelow = below && AreInOneBox(document, line, *below),
                          .shareSpace = document.m_bCompatLayout,
                          .box = boxes[index]});
    }
    return places;
}

std::string LineHeightOf(const CParaAttr& attr, const Paragraph& paragraph, bool holdsObject) {
    if (attr.lineRule == LineRule::percent)
        return attr.lineValue > 0 ? formatDecimal(attr.lineValue / 100) : "";
    if (holdsObject) return {};
    int32_t tallest = 0;
    for (const CLine* line = paragraph.firstLine; line;
         line = line == paragraph.lastLine ? nullptr : line->getNextLine())
        tallest = std::max(tallest, line->getHeight());
    const int32_t value = ClampTwips(attr.lineValue);
    if (attr.lineRule == LineRule::exact) return value > 0 ? PointText(value) : "";
    if (tallest == 0) return {};
    return PointText(attr.lineRule == LineRule::atLeast ? std::max(tallest, value)
                                                        : ClampTwips(tallest) + value);
}

AttributeText ParagraphAttributes(const CParaAttr& attr, const ParagraphPlace& place,
                                  const std::string& lineHeight) {
    AttributeText attributes;
    if (attr.align != ParaAlign::left || attr.rightToLeft)
        attributes.add("align", alignKeyword(attr.align));
    if (attr.rightToLeft) attributes.add("dir", "rtl");

    StyleText style;
    if (!lineHeight.empty()) style.add("line-height", lineHeight);
    if (attr.firstIndent != 0) style.add("text-indent", PointText(attr.firstIndent));
    const bool hasBox = HasBox(attr);
    const auto addIndent = [&](const std::string& side, int32_t indent, int32_t padding) {
        // A border that extends into the page margin cannot be expressed in CSS.
        if (!hasBox || padding > indent) padding = 0;
        if (indent != padding) style.add("margin-" + side, PointText(indent - padding));
        if (padding != 0) style.add("padding-" + side, PointText(padding));
    };
    const int32_t hanging = std::max(WrapSub(0, attr.firstIndent), 0);
    addIndent("left", std::max(WrapAdd(attr.leftIndent, hanging), 0), WrapAdd(attr.borderSpaceLeft, hanging));
    addIndent("right", attr.rightIndent, attr.borderSpaceRight);
    if (attr.shadeColor != ParaShading::kNone) style.add("background", colorText(attr.shadeColor));

    const bool joinsAbove = place.joinsAbove, joinsBelow = place.joinsBelow;
    const GapParts gap = GapBetween(place.above, attr, place.shareSpace);
    const int32_t paddingTop = joinsAbove ? gap.whole : gap.paddingTop;
    style.add("margin-top", PixelText(joinsAbove ? 0 : gap.margin));
    if (paddingTop != 0) style.add("padding-top", PixelText(paddingTop));
    // Browsers collapse adjacent margins to the larger one, which is that of the lower paragraph.
    int32_t marginBottom = joinsBelow ? 0 : std::max(attr.spaceAfter - PaddingInGap(attr), 0);
    if (place.below)
        marginBottom =
            std::min(marginBottom, GapBetween(&attr, *place.below, place.shareSpace).margin);
    style.add("margin-bottom", PixelText(marginBottom));
    const int32_t paddingBottom =
        attr.borderSides & kBorderBottom ? attr.borderSpaceBottom : PaddingInGap(attr);
    if (!joinsBelow && paddingBottom != 0) style.add("padding-bottom", PixelText(paddingBottom));
    AddBorders(style, attr.border(),
               attr.borderSides & ~(joinsAbove ? kBorderTop : 0) & ~(joinsBelow ? kBorderBottom : 0));
    return attributes.add(style);
}

}  // namespace kx::html
