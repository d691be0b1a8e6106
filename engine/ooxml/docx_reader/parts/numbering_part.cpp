/*
 * Reads the numbering part into two maps by id, one of abstract definitions and one of instances,
 * and answers questions about levels from them. DocxNumbering hands the children of each element
 * to the object in the map, which in turn hands those of a w:lvl to a DocxNumLevel. After parsing,
 * and once linkStyle has been called for the styles, resolveNumbering pairs an instance with its
 * definition as a DocxList. That holds references into the maps, so it must not outlive the
 * DocxNumbering.
 */
#include "engine/ooxml/docx_reader/parts/numbering_part.h"

#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

constexpr int kMostStyleLinks = 10;
// About half of what int32_t can hold, which leaves a billion numbers to count on from the highest
// start.
constexpr int32_t kHighestStart = 1 << 30;
constexpr Named<char16_t> kSuffixes[] = {{"tab", u'\t'}, {"space", u' '}, {"nothing", 0}};

// Nothing for an index beyond the nine levels.
std::optional<size_t> ReadLevelIndex(const ElementEvent& event) {
    const int32_t index = AttributeReader(event).number("w:ilvl").value_or(0);
    return index >= 0 && index < DocxNumPr::kLevelCount ? std::optional<size_t>(index) : std::nullopt;
}

// A second w:lvl for the same index starts from the defaults again; nothing of the first is kept.
void StartLevel(std::unique_ptr<DocxNumLevel>& level, ElementEvent& event) {
    level = std::make_unique<DocxNumLevel>();
    HandChildrenTo(*level, event);
}

template <typename Map>
auto* Find(const Map& map, const typename Map::key_type& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}  // namespace

void DocxNumLevel::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "start") {
        SetIfGiven(start, attributes.number("w:val", 0, kHighestStart));
    } else if (name == "numFmt") {
        numFmt = DocxNumberFormatCode(attributes.text("w:val"));
    } else if (name == "isLgl") {
        isLgl = ReadOnOff(attributes);
    } else if (name == "lvlJc") {
        SetIfGiven(lvlJc, ReadJustification(attributes));
    } else if (name == "lvlRestart") {
        SetIfGiven(lvlRestart, attributes.number("w:val", 0, DocxNumPr::kLevelCount));
    } else if (name == "lvlText") {
        lvlText = attributes.wideText("w:val");
    } else if (name == "suff") {
        attributes.update("w:val", kSuffixes, suff);
    } else if (name == "pStyle") {
        pStyle = attributes.text("w:val");
    } else if (name == "pPr") {
        HandChildrenTo(paraProps, event);
    } else if (name == "rPr") {
        HandChildrenTo(runProps, event);
    } else if (!FollowFallback(event)) {
        event.skip = true;
    }
}

void DocxAbstractNum::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const std::optional<size_t> index = ReadLevelIndex(event);
    // Returns early because the skip below would drop the children just handed over. A w:lvl with
    // an index beyond the nine falls through and is skipped.
    if (name == "lvl" && index) return StartLevel(levels[*index], event);
    if (name == "multiLevelType") isSingleLevel = AttributeReader(event).text("w:val") == "singleLevel";
    if (name == "numStyleLink") numStyleLink = AttributeReader(event).text("w:val");
    event.skip = true;
}

// Within w:lvlOverride the first state word is its level.
void DocxNum::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // The index comes from the w:lvlOverride, not from the w:ilvl of the w:lvl in it. An override
    // with an index out of range is skipped with its children, so it never reaches the arrays.
    const auto overridden = static_cast<size_t>(event.data1);
    if (name == "abstractNumId")
        SetIfGiven(abstractNumId, attributes.number("w:val"));
    else if (std::optional<size_t> index = ReadLevelIndex(event); index && name == "lvlOverride")
        event.data1 = static_cast<intptr_t>(*index);
    else if (name == "startOverride")
        startOverrides[overridden] = attributes.number("w:val", 0, kHighestStart);
    else if (name == "lvl")
        StartLevel(levelOverrides[overridden], event);
    else
        event.skip = true;
}

// An override replaces the level of the definition as a whole; the two are not merged. In a
// single-level list that defines only level 0, level(3) gives level 0 while hasOwnLevel(3) is
// false. `ilvl` must be 0 to 8, since it indexes the arrays unchecked.
const DocxNumLevel* DocxList::level(int32_t ilvl) const {
    const auto index = static_cast<size_t>(ilvl);
    if (num.levelOverrides[index]) return num.levelOverrides[index].get();
    const std::unique_ptr<DocxNumLevel>& own = definition.levels[index];
    return (own || !definition.isSingleLevel ? own : definition.levels.front()).get();
}

bool DocxList::hasOwnLevel(int32_t ilvl) const {
    const auto index = static_cast<size_t>(ilvl);
    return num.levelOverrides[index] || definition.levels[index];
}

// A start override wins even over the start in an overriding level. Without either a start
// override or a level, it is 0.
int32_t DocxList::start(int32_t ilvl) const {
    return num.startOverrides[static_cast<size_t>(ilvl)].value_or(level(ilvl) ? level(ilvl)->start : 0);
}

int32_t DocxList::levelOfStyle(std::string_view styleId) const {
    // An empty id must not be compared, as it would match the first level that has no linked
    // style. If several levels name the style, the lowest wins.
    for (int32_t ilvl = 0; ilvl < DocxNumPr::kLevelCount && !styleId.empty(); ++ilvl)
        if (level(ilvl) && level(ilvl)->pStyle == styleId) return ilvl;
    return 0;
}

// Goes from instance to definition, and by its numStyleLink to the instance of that style, until a
// definition has no known link. The result keeps the instance first asked for, so its overrides
// still apply. If 5 uses a definition linked to a style with instance 7, the result is instance 5
// with the definition of 7. A cycle ends when the count of links runs out.
std::optional<DocxList> DocxNumbering::resolveNumbering(int32_t numId) const {
    const DocxNum* const named = numId == DocxNumPr::kNoList ? nullptr : Find(m_nums, numId);
    const DocxNum* num = named;
    for (int links = 0; num && links <= kMostStyleLinks; ++links) {
        const DocxAbstractNum* definition = Find(m_abstractNums, num->abstractNumId);
        if (!definition) break;
        const int32_t* linked = Find(m_listOfStyle, definition->numStyleLink);
        if (!linked) return DocxList{*named, *definition};
        num = Find(m_nums, *linked);
    }
    return std::nullopt;
}

void DocxNumbering::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "abstractNum")
        HandChildrenTo(m_abstractNums[attributes.number("w:abstractNumId").value_or(-1)], event);
    else if (name == "num")
        HandChildrenTo(m_nums[attributes.number("w:numId").value_or(DocxNumPr::kNoList)], event);
    else if (name != "numbering")
        event.skip = true;
}

}  // namespace kx::docx
