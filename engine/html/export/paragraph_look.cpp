/*
 * Turns the format of paragraphs into CSS, with neighbours that look alike drawn as one box.
 * FindPlaces goes first, once over the whole text, because what a paragraph gets depends on those
 * above and below it. ParagraphAttributes then writes one paragraph by its format and place. For a
 * list, FindListBox makes the box, and EnterListBox takes out of the format what the box shows, so
 * it must come after. Where two paragraphs are joined, the gap between them turns from margin into
 * padding, so that background and side borders run on through it.
 */
#include "engine/html/export/paragraph_look.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/html/export/gaps.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/paragraph_gap.h"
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
    // Two paragraphs without borders are equal too, but have no box to share.
    if (upper.borderSides == 0 || lower.borderSides == 0) return false;
    // The borders may also differ in their sides: one with top, left and right above one with
    // left, right and bottom makes a single box, as long as nothing is drawn where they meet.
    return upper == lower || (HaveSameLine(upper, lower) && !(upper.borderSides & kBorderBottom) &&
                              !(lower.borderSides & kBorderTop));
}

void AddRoomAbove(StyleText& style, const CParaAttr& attr, const ParagraphPlace& place) {
    const GapParts gap = GapBetween(place.above, attr, place.addsSpaces);
    // In a joined pair the lower paragraph has the whole gap as padding, and the upper one writes
    // none below itself; otherwise the gap would be counted twice. margin-top is written even at
    // zero, since browsers give a P margins of its own.
    const int32_t padding = place.joinsAbove ? gap.whole : gap.paddingTop;
    style.add("margin-top", PixelText(place.joinsAbove ? 0 : gap.margin));
    if (padding != 0) style.add("padding-top", PixelText(padding));
}

void AddRoomBelow(StyleText& style, const CParaAttr& attr, const ParagraphPlace& place) {
    // Browsers collapse adjacent margins to the larger one, which is that of the lower paragraph.
    int32_t margin = place.joinsBelow ? 0 : std::max(attr.spaceAfter - PaddingInGap(attr), 0);
    // Not more than the margin that the lower paragraph writes above itself, so that collapsing
    // leaves just that one: 200 after the text and a gap of 120 give 120 here.
    if (place.below) margin = std::min(margin, GapBetween(attr, *place.below, place.addsSpaces).margin);
    style.add("margin-bottom", PixelText(margin));
    const int32_t padding = attr.borderSides & kBorderBottom ? attr.borderSpaceBottom : PaddingInGap(attr);
    if (!place.joinsBelow && padding != 0) style.add("padding-bottom", PixelText(padding));
}

uint8_t SidesOf(const CParaAttr& attr, const ParagraphPlace& place) {
    // A line where two joined paragraphs meet would cut their box in two.
    return attr.borderSides & ~(place.joinsAbove ? kBorderTop : 0) & ~(place.joinsBelow ? kBorderBottom : 0);
}

// Whether one box is drawn around both, however far they are indented in it.
bool AreDrawnAsOne(const CWpDocument& document, const CLine& above, const CLine& below) {
    const ParaShading& upper = document.m_ParaAttrPool.get(above.m_nParaAttr).shading();
    const ParaShading& lower = document.m_ParaAttrPool.get(below.m_nParaAttr).shading();
    const bool holdTable = above.m_Holds.table || below.m_Holds.table;
    return AreInOneBox(document, above, below) ||
           (upper.shadeColor != ParaShading::kNone && upper == lower && !holdTable);
}

// Whether the background goes on between them, without a border there.
bool ShareBackground(const CWpDocument& document, const CLine& above, const CLine& below) {
    const CParaAttr &upper = document.m_ParaAttrPool.get(above.m_nParaAttr),
                    &lower = document.m_ParaAttrPool.get(below.m_nParaAttr);
    // AreInOneBox is false without borders, so here equal shading decides. A bordered paragraph
    // and a plain one in the same colour get common box edges by AreDrawnAsOne, but are not
    // joined.
    return upper.borderSides == 0 && lower.borderSides == 0 && AreDrawnAsOne(document, above, below);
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
        // Fills in the finished run: if paragraphs 0 to 2 are drawn as one, nothing is added until
        // index 2, where three entries get the same box. The last paragraph ends a run in any
        // case, so there is an entry for each.
        edges.resize(index + 1, box);
        box = {};
    }
    return edges;
}

}  // namespace

// Takes the smaller of the edge so far and the side of this paragraph's border, but not less than
// 0. With left at 320, an indent of 1000 with a border space of 80 gives 920 and leaves 320; an
// indent of 300 gives 220. The edges must not be negative before, or the clamp has no valid range.
void BoxEdges::unite(const CParaAttr& attr) {
    left = std::clamp(WrapSub(attr.leftIndent, attr.borderSpaceLeft), 0, left);
    right = std::clamp(WrapSub(attr.rightIndent, attr.borderSpaceRight), 0, right);
}

void BoxEdges::applyTo(CParaAttr& attr) const {
    // Widens the space up to the common edge: an indent of 920 in a box at 320 needs 600. A space
    // that is larger already stays.
    attr.borderSpaceLeft = std::max(attr.borderSpaceLeft, WrapSub(attr.leftIndent, left));
    attr.borderSpaceRight = std::max(attr.borderSpaceRight, WrapSub(attr.rightIndent, right));
}

std::vector<ParagraphPlace> FindPlaces(const CWpDocument& document, std::span<const Paragraph> paragraphs) {
    const std::vector<BoxEdges> boxes = FindBoxEdges(document, paragraphs);
    const auto formatOf = [&](const CLine* line) {
        return line ? std::optional(getSeenFormat(document, *line)) : std::nullopt;
    };
    // The same question is asked of a pair from both sides, so joinsBelow of one paragraph equals
    // joinsAbove of the next. The gaps and borders rely on that.
    const auto joins = [&](const CLine& upper, const CLine& lower) {
        return AreInOneBox(document, upper, lower) || ShareBackground(document, upper, lower);
    };
    std::vector<ParagraphPlace> places;
    for (size_t index = 0; index < paragraphs.size(); ++index) {
        const CLine& line = *paragraphs[index].firstLine;
        const CLine* above = index > 0 ? paragraphs[index - 1].firstLine : nullptr;
        const CLine* below = index + 1 < paragraphs.size() ? paragraphs[index + 1].firstLine : nullptr;
        places.push_back({.above = formatOf(above),
                          .below = formatOf(below),
                          .joinsAbove = above && joins(*above, line),
                          .joinsBelow = below && joins(line, *below),
                          .addsSpaces = document.m_bAddsSpaces,
                          .box = boxes[index]});
    }
    return places;
}

std::string LineHeightOf(const CWpDocument& document, const CParaAttr& attr, const Paragraph& paragraph,
                         bool holdsObject) {
    // A percentage becomes a bare factor, 100 becoming 1, which CSS multiplies by the size of the
    // letters.
    if (attr.lineRule == LineRule::percent)
        return attr.lineValue > 0 ? formatDecimal(attr.lineValue / 100) : "";
    if (holdsObject) return {};
    // CSS has one line height for the paragraph, so the tallest of its lines stands for them. The
    // walk ends at lastLine, since the list of lines may go on behind it.
    int32_t tallest = 0;
    for (const CLine* line = paragraph.firstLine; line;
         line = line == paragraph.lastLine ? nullptr : line->getNextLine())
        tallest = std::max(tallest, line->getHeight(document));
    const int32_t value = ClampTwips(attr.lineValue);
    if (attr.lineRule == LineRule::exact) return value > 0 ? PointText(value) : "";
    if (tallest == 0) return {};
    // With a tallest line of 240 twips and a value of 300, atLeast gives 300, and the remaining
    // rule, which adds to the line, gives 540.
    return PointText(attr.lineRule == LineRule::atLeast ? std::max(tallest, value)
                                                        : ClampTwips(tallest) + value);
}

AttributeText ParagraphAttributes(const CParaAttr& attr, const ParagraphPlace& place,
                                  const std::string& lineHeight, StyleText style) {
    AttributeText attributes;
    // Right-to-left text starts at the right by default, so there even left has to be said.
    if (attr.align != ParaAlign::left || attr.rightToLeft) attributes.add("align", alignKeyword(attr.align));
    if (attr.rightToLeft) attributes.add("dir", "rtl");

    if (!lineHeight.empty()) style.add("line-height", lineHeight);
    if (attr.firstIndent != 0) style.add("text-indent", PointText(attr.firstIndent));
    const bool hasBox = HasBox(attr);
    // Margin and padding add up to the indent: 720 with a padding of 80 gives a margin of 640. An
    // indent of 50 is less than that padding, so all of it becomes margin.
    const auto addIndent = [&](const std::string& side, int32_t indent, int32_t padding) {
        // A border that extends into the page margin cannot be expressed in CSS.
        if (!hasBox || padding > indent) padding = 0;
        if (indent != padding) style.add("margin-" + side, PointText(indent - padding));
        if (padding != 0) style.add("padding-" + side, PointText(padding));
    };
    // With a negative first indent, leftIndent is where the first line starts, and the others
    // start further in. For a left indent of 720, a first indent of -360 and a border space of 80,
    // the left side becomes 1080 with a padding of 440: the border stays at 640, and text-indent
    // takes the first line back to 720.
    const int32_t hanging = std::max(WrapSub(0, attr.firstIndent), 0);
    addIndent("left", std::max(WrapAdd(attr.leftIndent, hanging), 0), WrapAdd(attr.borderSpaceLeft, hanging));
    addIndent("right", attr.rightIndent, attr.borderSpaceRight);
    if (attr.shadeColor != ParaShading::kNone) style.add("background", colorText(attr.shadeColor));

    AddRoomAbove(style, attr, place);
    AddRoomBelow(style, attr, place);
    AddBorders(style, attr.border(), SidesOf(attr, place));
    return attributes.add(style);
}

std::optional<ListBox> FindListBox(const CParaAttr& attr, const ParagraphPlace& place) {
    if (!HasBox(attr)) return {};
    ListBox box{.goesOn = place.joinsAbove, .left = place.box.left, .right = place.box.right};
    if (attr.shadeColor != ParaShading::kNone) box.start.add("background", colorText(attr.shadeColor));
    // The bottom border goes to the end, because the box is closed after its last paragraph, which
    // may be another one than the first.
    const uint8_t sides = SidesOf(attr, place);
    AddRoomAbove(box.start, attr, place);
    AddBorders(box.start, attr.border(), sides & ~kBorderBottom);
    AddRoomBelow(box.end, attr, place);
    AddBorders(box.end, attr.border(), sides & kBorderBottom);
    return box;
}

ParagraphPlace EnterListBox(CParaAttr& attr, const ParagraphPlace& place, const ListBox& box, bool isFirst) {
    // The box has the room above its first paragraph already; the others carry the whole gap to
    // the one above, since spaceAfter is dropped. The gap has to be taken before the borders and
    // shading are cleared below, as GapBetween gets the whole format.
    attr.spaceBefore = isFirst ? 0 : GapBetween(place.above, attr, place.addsSpaces).whole;
    attr.spaceAfter = 0;
    attr.leftIndent = std::max(WrapSub(attr.leftIndent, box.left), 0);
    attr.rightIndent = std::max(WrapSub(attr.rightIndent, box.right), 0);
    // The box draws both now; left in place, they would be drawn again around each paragraph.
    static_cast<ParaBorder&>(attr) = {};
    static_cast<ParaShading&>(attr) = {};
    // Without neighbours and joins, the margins come from the paragraph's own spaces alone.
    return {.addsSpaces = place.addsSpaces};
}

}  // namespace kx::html
