#include "engine/html/convert/lists.h"

#include "engine/html/convert/converter.h"
#include "engine/html/text/ascii.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/numbering.h"

namespace kx::html {

namespace {

constexpr int32_t kLevelCount = 9;

struct Marker {
    NumberFormat format = NumberFormat::bullet;
    char16_t bullet = u'●';
    bool isShown = true;
};

std::optional<Marker> MarkerOfType(std::string_view type) {
    using enum NumberFormat;
    constexpr Keyword<Marker> kBullets[] = {
        {"disc", {bullet, u'●'}}, {"circle", {bullet, u'○'}}, {"square", {bullet, u'■'}}};
    constexpr Keyword<Marker> kNumbers[] = {{"1", {decimal, 0}},
                                            {"A", {upperLetter, 0}},
                                            {"I", {upperRoman, 0}},
                                            {"a", {lowerLetter, 0}},
                                            {"i", {lowerRoman, 0}}};
    const std::optional<Marker> number = FindSorted(kNumbers, type);
    return number ? number : FindKeyword(kBullets, type);
}

std::optional<Marker> MarkerOfStyle(const CssComputedValues& css) {
    constexpr Keyword<std::string_view> kTypes[] = {
        {"decimal", "1"},     {"lower-alpha", "a"}, {"lower-latin", "a"}, {"lower-roman", "i"},
        {"upper-alpha", "A"}, {"upper-latin", "A"}, {"upper-roman", "I"}};
    if (!css.listMarker) return std::nullopt;
    if (*css.listMarker == "none") return Marker{.isShown = false};
    return MarkerOfType(FindKeyword(kTypes, *css.listMarker).value_or(*css.listMarker));
}

// The marker given by the element itself, in its style or else its type.
std::optional<Marker> MarkerOf(const Node& node) {
    const std::optional<Marker> styled = MarkerOfStyle(node.css);
    return styled ? styled : MarkerOfType(node.attributes()["type"]);
}

CNumberingDef DefinitionOf(const Marker& marker) {
    CNumberingDef definition;
    definition.labelAttrMask = kMaskPlain;
    const bool isBullet = marker.format == NumberFormat::bullet;
    for (int32_t level = 0; level < (isBullet ? 1 : kLevelCount); ++level) {
        definition.levels.push_back({.firstLineIndent = -ItemLabel::kWidth,
                                     .leftIndent = ItemLabel::kWidth * level,
                                     .bulletChar = marker.bullet,
                                     .format = marker.format,
                                     .suffix = isBullet ? "" : "."});
    }
    return definition;
}

int32_t StartMargin(const Node& node) {
    const Format& format = node.format;
    const CssComputedValues::Length& margin = node.css.margin[format.paragraph.rightToLeft ? kRight : kLeft];
    return margin ? margin->cssLengthToTwips(format.fontSize(), format.width) : 0;
}

}  // namespace

struct ListInProgress {
    Marker marker;
    int32_t level = 0;
    int32_t nextNumber = 1;
    bool hasItems = false;
};

void ConvertList(const Node& node) {
    const Marker usual = node.element.tag == Tag::ol ? Marker{NumberFormat::decimal, 0} : Marker();
    ListInProgress list{
        .marker = MarkerOf(node).value_or(usual),
        .level = node.format.list ? std::min(node.format.list->level + 1, kLevelCount - 1) : 0,
        .nextNumber = ParseCount(node.attributes()["start"]).value_or(1)};
    if (node.element.tag != Tag::dl) {
        node.format.list = &list;
        node.format.indentStart(ItemLabel::kWidth + StartMargin(node));
    }
    node.converter.writeChildren(node.element, node.story, node.format);
    node.format.list = nullptr;
}

// Nothing for an item without a marker.
static std::optional<ItemLabel> NextLabel(const Node& item) {
    ListInProgress none;
    ListInProgress& list = item.format.list ? *item.format.list : none;
    const Marker marker = MarkerOf(item).value_or(list.marker);
    const int32_t number = ParseCount(item.attributes()["value"]).value_or(list.nextNumber);
    const bool isFirst = !std::exchange(list.hasItems, true) || number != list.nextNumber;
    list.nextNumber = number + 1;
    if (!marker.isShown) return std::nullopt;
    const CNumberingDef definition = DefinitionOf(marker);
    return ItemLabel{.text = std::u16string(definition.levels.front().formatLabel(number).view()) + u'\t',
                     .bulletId = item.document().m_Numbering->findOrAdd(definition) + 1,
                     .level = list.level,
                     .number = number,
                     .isFirst = isFirst};
}

void ConvertListItem(const Node& item) {
    if (!IsBlock(item.element, item.css)) {
        item.story.addSpace(item.pen());
        item.converter.writeChildren(item.element, item.story, item.format);
        return item.story.addSpace(item.pen());
    }
    item.format.indentStart(StartMargin(item));
    const bool isDefinition = item.element.tag == Tag::dd;
    std::optional<ItemLabel> label = isDefinition ? std::optional(ItemLabel{.text = u"\t"}) : NextLabel(item);
    if (isDefinition) item.format.indentStart(ItemLabel::kDefinitionWidth);
    if (label) label->look = item.pen().look;
    item.story.setLabel(std::move(label));
    item.converter.writeChildren(item.element, item.story, item.format);
    item.story.setLabel(std::nullopt);
}

}  // namespace kx::html
