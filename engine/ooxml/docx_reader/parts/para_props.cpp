/*
 * Reads the children of a w:pPr into DocxParaProps, one level of formatting, and merges such
 * levels. startElement sends each element to a field, a reader such as readIndents, or a nested
 * handler. Fields stay empty unless the file gives them, and applyOver relies on that to copy only
 * what the source has. Related attributes are settled while reading, so that a length and its
 * counterpart in characters or lines do not contradict each other after merging.
 */
#include "engine/ooxml/docx_reader/parts/para_props.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/parts/tab_leader.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

using Props = DocxParaProps;

// Twips, about 10.4 inches.
constexpr int32_t kWidestIndent = 15000;
constexpr int32_t kMostIndentChars = 10000;  // hundredths
constexpr int32_t kMostSpaceLines = 10000;   // hundredths
constexpr size_t kMostTabStops = 64;

// clang-format off
constexpr Named<std::optional<bool> Props::*> kSwitches[] = {
    {"keepNext", &Props::keepNext}, {"keepLines", &Props::keepLines}, {"widowControl", &Props::widowControl},
    {"pageBreakBefore", &Props::pageBreakBefore}, {"snapToGrid", &Props::snapToGrid},
    {"wordWrap", &Props::wordWrap}, {"bidi", &Props::bidi},
    {"contextualSpacing", &Props::contextualSpacing}};
constexpr Named<Props::SpacingRule> kSpacingRules[] = {
    {"auto", Props::SpacingRule::automatic}, {"atLeast", Props::SpacingRule::atLeast},
    {"exact", Props::SpacingRule::exact}};
constexpr Named<VertAlign> kTextAlignments[] = {
    {"top", VertAlign::top}, {"center", VertAlign::center}, {"bottom", VertAlign::bottom},
    {"baseline", VertAlign::automatic}, {"auto", VertAlign::automatic}};
// Words not listed here, such as "left", leave the tab at its default kind.
constexpr Named<TabKind> kTabKinds[] = {
    {"right", TabKind::right}, {"end", TabKind::right}, {"center", TabKind::center},
    {"decimal", TabKind::decimal}};
// clang-format on

auto ValuesOf(auto& props) {
    // The properties that applyOver copies as plain optionals. The id and level of a list are
    // separate entries, so a level of formatting may change one and inherit the other. A new
    // inherited property has to be added here or to kSwitches, or get its own line in applyOver.
    return std::tie(props.jc, props.textAlignment, props.left, props.right, props.firstLine, props.leftChars,
                    props.rightChars, props.firstLineChars, props.before, props.after,
                    props.beforeAutospacing, props.afterAutospacing, props.line, props.lineRule,
                    props.numPr.numId, props.numPr.ilvl, props.shading);
}

// Word processors write both, where the length is the width of the characters. Some programs write only
// these, or a length of 0 with them.
void setIndent(std::optional<int32_t>& length, std::optional<int32_t>& chars,
               std::optional<int32_t> newLength, std::optional<int32_t> newChars) {
    SetIfGiven(length, newLength);
    // The 0 is stored as a given value, so that a plain length also cancels inherited characters.
    // A left of 720 with leftChars of 200 gives 720 and 0; a left of 0 with 200 gives 0 and 200;
    // leftChars alone leaves the length as it was.
    if (newLength)
        chars = *newLength == 0 ? newChars.value_or(0) : 0;
    else
        SetIfGiven(chars, newChars);
}

// As for indents. A line counts as one of 12 points.
std::optional<int32_t> SpaceOf(std::optional<int32_t> length, std::optional<int32_t> lines) {
    constexpr int32_t kLine = 240, kHundredths = 100;
    // 50 hundredths of a line without a length, or with one of 0, give 50 * 240 / 100 = 120 twips.
    // With a length of 100 the lines are ignored.
    return length.value_or(0) == 0 && lines ? *lines * kLine / kHundredths : length;
}

DocxTabStop readTabStop(const AttributeReader& attributes) {
    // A bar is only a vertical line, and not a tab stop.
    DocxTabStop tab{.clears = attributes.text("w:val") == "clear" || attributes.text("w:val") == "bar"};
    SetIfGiven(tab.stop.tabPos, ReadTwips(attributes, "w:pos"));
    attributes.update("w:val", kTabKinds, tab.stop.tabKind);
    tab.stop.tabLeader = ReadTabLeader(attributes);
    return tab;
}

}  // namespace

// The source wins wherever it has a value, so the levels must be applied from the most general to
// the most specific. Frames are merged attribute by attribute if both sides have one. The style
// id, the mark's run properties, the section flag and the tracked change are left alone.
void DocxParaProps::applyOver(const DocxParaProps& source) {
    Overlay(ValuesOf(*this), ValuesOf(source));
    for (const auto& [name, field] : kSwitches) SetIfGiven(this->*field, source.*field);
    for (const DocxTabStop& tab : source.tabs) setTabStop(tab);
    borders.applyOver(source.borders);
    if (frameProps && source.frameProps)
        frameProps->applyOver(*source.frameProps);
    else
        SetIfGiven(frameProps, source.frameProps);
}

// Judged on the merged attributes, as a frame may get its width from one level and its position
// from another. An inline frame counts as none.
std::optional<word::FrameProps> DocxParaProps::frame() const {
    if (!frameProps || !frameProps->isGiven()) return std::nullopt;
    const word::FrameProps frame = frameProps->frame();
    return frame.isInline ? std::nullopt : std::optional(frame);
}

// Keeps the list sorted with one entry for each position. A clearing stop is an entry like the
// others: at 720 it overwrites the stop there. When the list is full, a new position is dropped,
// but an existing one can still be replaced.
void DocxParaProps::setTabStop(const DocxTabStop& tab) {
    auto place =
        std::ranges::find_if(tabs, [&](const auto& other) { return other.stop.tabPos >= tab.stop.tabPos; });
    if (place != tabs.end() && place->stop.tabPos == tab.stop.tabPos)
        *place = tab;
    else if (tabs.size() < kMostTabStops)
        tabs.insert(place, tab);
}

void DocxParaProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "pStyle") {
        styleId = attributes.text("w:val");
    } else if (name == "rPr") {
        HandChildrenTo(markRunProps, event);
    } else if (name == "spacing") {
        readSpacing(attributes);
    } else if (name == "ind") {
        readIndents(attributes);
    } else if (name == "jc") {
        SetIfGiven(jc, ReadJustification(attributes));
    } else if (name == "tab") {
        setTabStop(readTabStop(attributes));
    } else if (name == "numId") {
        // An id of 0 (kNoList) is kept as a given value, so it overrides an inherited list instead
        // of letting it through.
        numPr.numId = attributes.number("w:val");
    } else if (name == "ilvl") {
        numPr.ilvl = attributes.number("w:val", 0, DocxNumPr::kLevelCount - 1);
    } else if (const auto field = ValueOfName(kSwitches, name)) {
        this->*(*field) = ReadOnOff(attributes);
    } else if (name == "pBdr") {
        HandChildrenTo(borders, event);
    } else if (name == "shd") {
        shading.emplace(attributes);
    } else if (name == "framePr") {
        frameProps.emplace(attributes);
    } else if (name == "textAlignment") {
        attributes.update("w:val", kTextAlignments, textAlignment);
    } else if (name == "pPrChange") {
        KeepChange(event);
        // Has to be created here, since endElement writes the markup into it.
        former = std::make_shared<FormerProps>(ReadTrackedChange(event));
    } else if (name != "tabs" && name != "numPr") {
        hasSectPr |= name == "sectPr";
        event.skip = true;
    }
}

void DocxParaProps::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "pPrChange") former->markup = TakeMarkup(event.reader);
}

void DocxParaProps::readIndents(const AttributeReader& attributes) {
    const auto lengthOf = [&](std::string_view name) {
        const std::optional<int32_t> value = ReadTwips(attributes, name);
        // An indent that is too wide is treated as not given, and the inherited one stays. An
        // empty optional compares as less than any number, so it passes through, as do negative
        // indents.
        return value > kWidestIndent ? std::nullopt : value;
    };
    const auto charsOf = [&](std::string_view name) {
        return attributes.number(name, -kMostIndentChars, kMostIndentChars);
    };
    const auto either = [](std::optional<int32_t> one, std::optional<int32_t> other) {
        return one ? one : other;
    };
    // A hanging indent wins over a first-line one and is stored as negative: 360 becomes -360. A
    // hanging of 0 gives way to a first-line value if there is one; alone it gives 0, which still
    // overrides an inherited indent.
    const auto firstOf = [](std::optional<int32_t> hanging, std::optional<int32_t> first) {
        return hanging && (*hanging != 0 || !first) ? -*hanging : first;
    };
    setIndent(left, leftChars, either(lengthOf("w:left"), lengthOf("w:start")),
              either(charsOf("w:leftChars"), charsOf("w:startChars")));
    setIndent(right, rightChars, either(lengthOf("w:right"), lengthOf("w:end")),
              either(charsOf("w:rightChars"), charsOf("w:endChars")));
    setIndent(firstLine, firstLineChars, firstOf(lengthOf("w:hanging"), lengthOf("w:firstLine")),
              firstOf(charsOf("w:hangingChars"), charsOf("w:firstLineChars")));
}

void DocxParaProps::readSpacing(const AttributeReader& attributes) {
    SetIfGiven(before, SpaceOf(ReadTwips(attributes, "w:before", 0),
                               attributes.number("w:beforeLines", 0, kMostSpaceLines)));
    SetIfGiven(after, SpaceOf(ReadTwips(attributes, "w:after", 0),
                              attributes.number("w:afterLines", 0, kMostSpaceLines)));
    SetIfGiven(beforeAutospacing, attributes.flag("w:beforeAutospacing"));
    SetIfGiven(afterAutospacing, attributes.flag("w:afterAutospacing"));
    if (std::optional<int32_t> given = ReadTwips(attributes, "w:line")) {
        line = given;
        // A line height without a rule is automatic, whatever rule was there before: 360 then
        // means 360 / 240 = 1.5 lines. The w:lineRule must be read after this, or it would be
        // overwritten.
        lineRule = SpacingRule::automatic;
    }
    attributes.update("w:lineRule", kSpacingRules, lineRule);
}

}  // namespace kx::docx
