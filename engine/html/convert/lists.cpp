/*
 * Turns UL, OL, DL and their items into labelled, indented paragraphs of the story. ConvertList
 * keeps the running count on its own stack, hangs it on the format of a UL or OL and writes the
 * children. ConvertListItem finds it there through NextLabel, which works out the marker, the
 * number and the numbering definition. The label goes to the story before the content of the item
 * and is taken back behind it.
 */
#include "engine/html/convert/lists.h"

#include "engine/common/text/utf8.h"
#include "engine/html/convert/converter.h"
#include "engine/html/export/gaps.h"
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
        {"disc", {bullet, u'●'}}, {"circle", {bullet, u'○'}}, {"square", {bullet, u'▪'}}};
    // In ASCII order, capitals before small letters, as FindSorted needs. Case counts here: A and
    // a are different types.
    constexpr Keyword<Marker> kNumbers[] = {{"1", {decimal, 0}},
                                            {"A", {upperLetter, 0}},
                                            {"I", {upperRoman, 0}},
                                            {"a", {lowerLetter, 0}},
                                            {"i", {lowerRoman, 0}}};
    const std::optional<Marker> number = FindSorted(kNumbers, type);
    return number ? number : FindKeyword(kBullets, type);
}

// Style names first become the letters of the type attribute: upper-latin gives A and then
// upperLetter. Other names, such as disc, go on as they are; a quoted text matches nothing, so the
// caller falls back.
std::optional<Marker> MarkerOfStyle(const std::optional<std::string>& name) {
    constexpr Keyword<std::string_view> kTypes[] = {
        {"decimal", "1"},     {"lower-alpha", "a"}, {"lower-latin", "a"}, {"lower-roman", "i"},
        {"upper-alpha", "A"}, {"upper-latin", "A"}, {"upper-roman", "I"}};
    if (!name) return std::nullopt;
    if (*name == "none") return Marker{.isShown = false};
    return MarkerOfType(FindKeyword(kTypes, *name).value_or(*name));
}

// The marker given by the element itself, in its style or else its type.
std::optional<Marker> MarkerOf(const Node& node) {
    const std::optional<Marker> styled = MarkerOfStyle(node.css.listMarker);
    return styled ? styled : MarkerOfType(node.attributes()["type"]);
}

// An ornament before the text of an item does not take the place of its number.
Marker MarkerOfItem(const Node& item, const Marker& ofList) {
    const Marker own = MarkerOf(item).value_or(ofList);
    const std::optional<Marker> before = MarkerOfStyle(item.css.markerBeforeItem);
    const bool isNumber = own.isShown && own.format != NumberFormat::bullet;
    // In an OL, a disc before the text leaves the decimal number; in a UL, a decimal before it
    // replaces the bullet. A hidden marker has the format of a bullet, so it hides a bullet but
    // not a number.
    return before && !(isNumber && before->format == NumberFormat::bullet) ? *before : own;
}

// The marker that the style gives as a text, such as '1) '. Nothing for any other.
std::optional<std::u16string> TextOf(const CssComputedValues& css) {
    // Only a value that begins with a quotation mark is a text. One of spaces alone becomes empty
    // here, which NextLabel takes for no marker.
    const bool isText = css.listMarker && css.listMarker->find_first_of("'\"") == 0;
    return isText ? std::optional(Utf8ToUtf16(Trimmed(Unquoted(*css.listMarker)))) : std::nullopt;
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

struct Counting {
    NumberFormat format = NumberFormat::none;
    size_t at = 0;      // of the number in a label
    size_t length = 0;  // 0 when there is none
};

// Formats that have no name in HTML are only looked for where the list names none.
Counting FindNumber(std::u16string_view label, int32_t number, NumberFormat format, bool isNamed) {
    using enum NumberFormat;
    constexpr NumberFormat kUnnamed[] = {circled,        twoDigits,       wideDigits, ideograph,
                                         hangulSyllable, hangulConsonant, katakana,   heavenlyStem,
                                         upperCyrillic,  lowerCyrillic};
    // Searches from the end: in '1.1)' the number 1 is found at position 2, so the outer 1 belongs
    // to the prefix.
    const auto find = [&](NumberFormat tried) -> Counting {
        const RefString text = FormatNumber(number, tried);
        const size_t at = text.isEmpty() ? label.npos : label.rfind(text.view());
        if (at == label.npos) return {};
        return {tried, at, text.view().size()};
    };
    // The first format whose text for this number occurs in the label wins, so the order of the
    // table matters. The format of the list itself is the last resort.
    for (const NumberFormat unnamed : kUnnamed) {
        if (isNamed) break;
        if (const Counting found = find(unnamed); found.length > 0) return found;
    }
    return find(format);
}

// The items after this one count on with the same text around their numbers.
void ApplyText(std::u16string_view label, int32_t number, bool isNamed, CNumberingDef& definition) {
    const NumberFormat format = definition.levels.front().format;
    const bool isBullet = format == NumberFormat::bullet;
    const Counting counting = isBullet ? Counting() : FindNumber(label, number, format, isNamed);
    for (CNumberingLevel& level : definition.levels) {
        // With '1.1)' and number 1 the prefix is '1.' and the suffix ')', so item 2 reads '1.2)'.
        // When the number is not in the label, a numbered list keeps the definition it came with.
        if (counting.length > 0) {
            level.format = counting.format;
            level.prefix = RefString(label.substr(0, counting.at));
            level.suffix = RefString(label.substr(counting.at + counting.length));
        } else if (isBullet) {
            // NextLabel has returned before for an empty label, so there is a first character.
            // '->' gives the bullet '-' and the suffix '>'.
            level.bulletChar = label.front();
            level.suffix = RefString(label.substr(1));
        }
    }
}

Side StartOf(const Node& node) { return node.format.paragraph.rightToLeft ? kRight : kLeft; }

int32_t StartMargin(const Node& node) {
    const Format& format = node.format;
    const CssComputedValues::Length& margin = node.css.margin[StartOf(node)];
    return margin ? margin->cssLengthToTwips(format.fontSize(), format.width) : 0;
}

}  // namespace

// The state that the items of one list share. NextLabel moves nextNumber on by step, which is -1
// for a reversed list.
struct ListInProgress {
    Marker marker;
    bool isNamed = false;  // the page says which marker
    std::optional<std::u16string> text;
    int32_t level = 0;
    int32_t nextNumber = 1;
    int32_t step = 1;
    bool hasItems = false;
};

// A list that is reversed ends with 1.
static int32_t UsualStart(const HtmlElement& list, bool isReversed) {
    // Only direct LI children count: three of them give 3, 2, 1.
    return isReversed ? static_cast<int32_t>(std::ranges::count_if(
                            list.children, [](const auto& child) { return child->is(Tag::li); }))
                      : 1;
}

void ConvertList(const Node& node) {
    const Marker usual = node.element.tag == Tag::ol ? Marker{NumberFormat::decimal, 0} : Marker();
    const std::optional<Marker> stated = MarkerOf(node);
    const bool isReversed = node.element.tag == Tag::ol && node.attributes().has("reversed");
    // node.format.list is still the enclosing list here and gives the level: 0 for an outermost
    // list, 1 for one inside it, and 8 at most. A start attribute goes before the usual start.
    ListInProgress list{
        .marker = stated.value_or(usual),
        .isNamed = stated.has_value(),
        .text = TextOf(node.css),
        .level = node.format.list ? std::min(node.format.list->level + 1, kLevelCount - 1) : 0,
        .nextNumber = ParseCount(node.attributes()["start"]).value_or(UsualStart(node.element, isReversed)),
        .step = isReversed ? -1 : 1};
    if (node.element.tag != Tag::dl) {
        // Points to a local variable, so it has to be cleared before this function returns.
        node.format.list = &list;
        // Without markers, a padding of its own is where the text begins.
        const bool isPadded = !list.marker.isShown && node.css.padding[StartOf(node)];
        node.format.indentStart((isPadded ? 0 : ItemLabel::kWidth) + StartMargin(node));
    }
    node.converter.writeChildren(node.element, node.story, node.format);
    node.format.list = nullptr;
}

// Nothing for an item without a marker.
static std::optional<ItemLabel> NextLabel(const Node& item) {
    ListInProgress none;
    ListInProgress& list = item.format.list ? *item.format.list : none;
    const Marker marker = MarkerOfItem(item, list.marker);
    const int32_t number = ParseCount(item.attributes()["value"]).value_or(list.nextNumber);
    // The exchange comes first in the condition so that hasItems is set in any case. Numbering
    // begins anew at the first item, at a value that breaks the sequence, and at each item of a
    // reversed list.
    const bool isFirst = !std::exchange(list.hasItems, true) || number != list.nextNumber || list.step != 1;
    // Moved on before the return below, so that an item without a marker still takes a number. In
    // a list that counts up, value=5 gives the next item 6.
    list.nextNumber = number + list.step;
    const std::optional<std::u16string> own = TextOf(item.css), text = own ? own : list.text;
    if (!marker.isShown || (text && text->empty())) return std::nullopt;
    CNumberingDef definition = DefinitionOf(marker);
    if (text) ApplyText(*text, number, list.isNamed, definition);
    // The id is the index plus 1, since the story takes 0 for a label without numbering.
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
    const int32_t margin = StartMargin(item);
    item.format.indentStart(margin);
    CParaAttr& paragraph = item.format.paragraph;
    const bool hasOwnBox = item.css.background || item.css.borders.firstVisible();
    // The indent has just moved the text by the margin. A box that comes from further out must not
    // move with it, so its space beside the text grows by the same amount.
    if (!hasOwnBox && HasBox(paragraph))
        (paragraph.rightToLeft ? paragraph.borderSpaceRight : paragraph.borderSpaceLeft) += margin;
    const bool isDefinition = item.element.tag == Tag::dd;
    std::optional<ItemLabel> label = isDefinition ? std::optional(ItemLabel{.text = u"\t"}) : NextLabel(item);
    if (isDefinition) item.format.indentStart(ItemLabel::kDefinitionWidth);
    if (label) label->look = item.pen().look;
    item.story.setLabel(std::move(label));
    item.converter.writeChildren(item.element, item.story, item.format);
    // An item that began no paragraph has not used its label, and the text behind it must not get
    // it.
    item.story.setLabel(std::nullopt);
}

NumberFormat NumberFormatOf(std::string_view style) {
    const std::optional<Marker> marker = MarkerOfStyle(Lowered(style));
    // The names of bullets, and none, come out as decimal too.
    return marker && marker->format != NumberFormat::bullet ? marker->format : NumberFormat::decimal;
}

}  // namespace kx::html
