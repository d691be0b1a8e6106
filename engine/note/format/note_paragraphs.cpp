/*
 * Reads paragraph attributes from tv:pPr on top of a given CParaAttr, and writes them. A read step
 * changes only what its element states, so absent values stay as they were in the starting record.
 * Order matters: the text direction decides the usual alignment and which indent is the left one,
 * exact values override ordinary ones, and hidden spaces are added after those. The writer reads
 * its own result back, starting from the defaults, to find what tv:exact must hold.
 */
#include "engine/note/format/note_paragraphs.h"

#include <algorithm>
#include <map>

#include "engine/common/numbers.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_values.h"

namespace kx::note {

namespace {

// Ties a border element to its bit in borderSides and to the field for its space, so that reading
// and writing walk the same table.
struct Side {
    std::string_view name;
    ParaBorderSide bit;
    int32_t ParaBorder::*space;
};

// clang-format off
constexpr Named<LineRule> kLineRules[] = {
    {"exact", LineRule::add}, {"percent", LineRule::percent}, {"fix", LineRule::exact}, {"least", LineRule::atLeast}};
// Two names differ only in a capital letter but not in a harmless way: "baseline" means automatic
// and "baseLine" means baseline, so the comparison must respect case.
constexpr Named<VertAlign> kTextAlignments[] = {
    {"bottom", VertAlign::bottom}, {"center", VertAlign::center}, {"top", VertAlign::top},
    {"auto", VertAlign::automatic}, {"baseline", VertAlign::automatic}, {"baseLine", VertAlign::baseline}};
constexpr Named<bool CParaAttr::*> kSwitches[] = {
    {"tv:wordWrap", &CParaAttr::farWordWrap}, {"tv:widowControl", &CParaAttr::widowControl},
    {"tv:keepNext", &CParaAttr::keepWithNext}, {"tv:keepLines", &CParaAttr::keepLinesTogether},
    {"tv:pageBreakBefore", &CParaAttr::pageBreakBefore}, {"tv:snapToGrid", &CParaAttr::snapToGrid}};
// Older notes call a decimal tab "both".
constexpr Named<TabKind> kTabKinds[] = {
    {"left", TabKind::left}, {"right", TabKind::right}, {"center", TabKind::center},
    {"decimal", TabKind::decimal}, {"both", TabKind::decimal}};
// Several names share a character: "heavy" is read as dots, and both spellings of the hyphen are
// accepted.
constexpr Named<int32_t> kLeaders[] = {
    {"dot", '.'}, {"heavy", '.'}, {"hypen", '-'}, {"hyphen", '-'}, {"underscore", '_'},
    {"middleDot", u'·'}};
constexpr Side kSides[] = {
    {"tv:top", kBorderTop, &ParaBorder::borderSpaceTop}, {"tv:left", kBorderLeft, &ParaBorder::borderSpaceLeft},
    {"tv:bottom", kBorderBottom, &ParaBorder::borderSpaceBottom},
    {"tv:right", kBorderRight, &ParaBorder::borderSpaceRight}};
// clang-format on

// ---- Reading

void ReadSpacing(Element spacing, CParaAttr& attr) {
    SetIfGiven(attr.spaceBefore, spacing.length("tv:before"));
    SetIfGiven(attr.spaceAfter, spacing.length("tv:after"));
    SetIfGiven(attr.lineValue, spacing.length("tv:line"));
    SetIfGiven(attr.lineRule, spacing.choice(kLineRules, "tv:lineRule"));
}

// Older notes have only what is seen of a space here, and keep what a neighbour hides apart from it.
void AddHiddenSpaces(Element exact, CParaAttr& attr) {
    for (const auto& [name, side] :
         {std::pair("tv:droppedBefore", kSpaceBefore), {"tv:droppedAfter", kSpaceAfter}}) {
        const int32_t hidden = exact.length(name).value_or(0);
        // A visible space of 100 with a hidden part of 80 becomes 180.
        attr.*side.length += hidden;
        // A hidden part marks the space as automatic unless dropsSpaceBetween is set. A flag that
        // is already on stays on.
        attr.*side.isAutomatic |= hidden != 0 && !attr.dropsSpaceBetween;
    }
}

void ReadIndents(Element indents, CParaAttr& attr) {
    SetIfGiven(attr.firstIndent, indents.length("tv:firstLine"));
    // In a right-to-left paragraph the two fields change places, so a tv:left of 400 goes into
    // rightIndent. This needs the final rightToLeft, and WriteIndents must make the same swap.
    SetIfGiven(attr.rightToLeft ? attr.rightIndent : attr.leftIndent, indents.length("tv:left"));
    SetIfGiven(attr.rightToLeft ? attr.leftIndent : attr.rightIndent, indents.length("tv:right"));
}

void ReadTabs(Element list, CParaAttr& attr) {
    // The map replaces a stop at the same position and sorts the result. Stops at 720 and 1440,
    // with a right tab given at 1440 and a left one at 360, become 360, 720 and 1440, the last one
    // now a right tab.
    std::map<int32_t, TabStop> stops;
    for (const TabStop& stop : attr.tabs) stops[stop.tabPos] = stop;
    for (Element tab : list.children("tv:tab")) {
        const int32_t position = tab.length("tv:pos").value_or(0);
        if (position == 0 || tab.text() == "clear") continue;
        stops[position] = {position, tab.choice(kLeaders, "tv:leader").value_or(0),
                           tab.choice(kTabKinds).value_or(TabKind::left)};
    }
    attr.tabs.clear();
    for (const auto& [position, stop] : stops) attr.tabs.push_back(stop);
}

// All sides share one line.
void ReadBorders(Element borders, CParaAttr& attr) {
    for (const Side& side : kSides) {
        const Element border = borders[side.name];
        // An absent side keeps the state it had, while a side with dash style 0 is switched off
        // below.
        if (!border) continue;
        const CBorderLine line = ReadBorder(border);
        attr.borderSides &= ~side.bit;
        if (line.dashStyle == 0) continue;
        attr.borderSides |= side.bit;
        // Each visible side overwrites the shared line, so the last one in the order of kSides
        // decides: with a red top and a blue right side, both end up blue. Only the space is kept
        // per side.
        attr.borderStyle = line.dashStyle;
        attr.borderStyle2 = line.compoundKind;
        attr.borderColor = line.color;
        attr.borderWidth = line.width;
        attr.*side.space = ReadBorderSpace(border);
    }
}

// ---- Writing

void WriteSpacing(XmlElementNode& properties, const CParaAttr& attr) {
    XmlElementNode& spacing = properties.addChildElement("tv:spacing");
    if (attr.spaceBefore != 0) spacing.addIntAttribute("tv:before", attr.spaceBefore);
    if (attr.spaceAfter != 0) spacing.addIntAttribute("tv:after", attr.spaceAfter);
    // The attribute takes a whole number, so a spacing such as 112.5 cannot be restored from it
    // and differs when read back.
    spacing.addIntAttribute("tv:line", ToInt(attr.lineValue))
        .addAttribute("tv:lineRule", NameOfValue(kLineRules, attr.lineRule));
}

void WriteIndents(XmlElementNode& properties, const CParaAttr& attr) {
    const auto [left, right] = attr.rightToLeft ? std::pair(attr.rightIndent, attr.leftIndent)
                                                : std::pair(attr.leftIndent, attr.rightIndent);
    XmlElementNode& indents = properties.addChildElement("tv:ind").addIntAttribute("tv:left", left);
    if (right != 0) indents.addIntAttribute("tv:right", right);
    if (attr.firstIndent != 0) indents.addIntAttribute("tv:firstLine", attr.firstIndent);
}

void WriteTabs(XmlElementNode& properties, const CParaAttr& attr) {
    if (attr.defaultTab != 0) AddValue(properties, "tv:DefaultTab", attr.defaultTab);
    if (attr.tabs.empty()) return;
    XmlElementNode& list = properties.addChildElement("tv:tabs");
    for (const TabStop& stop : attr.tabs) {
        XmlElementNode& tab = AddValue(list, "tv:tab", NameOfValue(kTabKinds, stop.tabKind));
        // A leader without a name in the table, such as 0, gets no attribute, and ReadTabs then
        // takes 0.
        if (const auto leader = NameOfValue(kLeaders, stop.tabLeader); !leader.empty())
            tab.addAttribute("tv:leader", leader);
        tab.addIntAttribute("tv:pos", stop.tabPos);
    }
}

void WriteParagraphBorders(XmlElementNode& properties, const ParaBorder& border) {
    if (border.borderSides == 0) return;
    XmlElementNode& borders = properties.addChildElement("tv:pBdr");
    const CBorderLine line = border.line();
    for (const Side& side : kSides) {
        if (border.borderSides & side.bit) WriteBorderElement(borders, side.name, line, border.*side.space);
    }
}

}  // namespace

// The writer leaves out values that equal these defaults, so changing one here also changes what
// notes saved earlier mean.
CParaAttr DefaultParagraphProperties(bool isRightToLeftNote) {
    constexpr double kLineSpacing = 150;  // percent
    CParaAttr attr;
    attr.align = isRightToLeftNote ? ParaAlign::right : ParaAlign::left;
    attr.lineValue = kLineSpacing;
    attr.defaultTab = 0;
    attr.farWordWrap = attr.widowControl = attr.snapToGrid = true;
    return attr;
}

CParaAttr ReadParagraphProperties(Element properties, CParaAttr attr) {
    // The direction comes first because tv:jc and tv:ind are read according to it. Stating it also
    // resets the alignment, which tv:jc may then change.
    if (const std::optional<bool> isRightToLeft = properties["tv:bidi"].isOn()) {
        attr.rightToLeft = *isRightToLeft;
        attr.align = *isRightToLeft ? ParaAlign::right : ParaAlign::left;
    }
    ReadSpacing(properties["tv:spacing"], attr);
    SetIfGiven(attr.align, ReadJustification(properties["tv:jc"], attr.rightToLeft));
    SetIfGiven(attr.vertAlign, properties["tv:textAlignment"].choice(kTextAlignments));
    ReadIndents(properties["tv:ind"], attr);
    for (const auto& [name, field] : kSwitches) SetIfGiven(attr.*field, properties[name].isOn());
    SetIfGiven(attr.defaultTab, properties["tv:DefaultTab"].length());
    ReadTabs(properties["tv:tabs"], attr);
    // With a tv:sectPr inside, borders and shading are not read from the ordinary elements and
    // stay as passed in.
    if (!properties["tv:sectPr"]) {
        ReadBorders(properties["tv:pBdr"], attr);
        if (const Element shading = properties["tv:shd"])
            static_cast<ParaShading&>(attr) = paraShading(shading);
    }
    ReadExact(properties, attr);
    // Hidden parts are added after ReadExact, since an exact space applied later would overwrite
    // the sum.
    AddHiddenSpaces(properties[kExactElement], attr);
    // Clamping at the end also covers a value that came from tv:exact.
    attr.lineValue = std::clamp<double>(attr.lineValue, -kLongestLength, kLongestLength);
    return attr;
}

void WriteParagraphProperties(XmlElementNode& parent, const CParaAttr& attr) {
    // Left-to-right defaults serve for each paragraph. For a right-to-left one, tv:bidi sets the
    // direction and its usual alignment when the element is read.
    const CParaAttr defaults = DefaultParagraphProperties(false);
    XmlElementNode& properties = parent.addChildElement("tv:pPr");
    if (attr.rightToLeft) properties.addChildElement("tv:bidi");
    WriteSpacing(properties, attr);
    WriteJustification(properties, attr.align, attr.rightToLeft);
    if (attr.vertAlign != VertAlign::automatic)
        AddValue(properties, "tv:textAlignment", NameOfValue(kTextAlignments, attr.vertAlign));
    WriteIndents(properties, attr);
    for (const auto& [name, field] : kSwitches) {
        if (attr.*field == defaults.*field) continue;
        XmlElementNode& element = properties.addChildElement(name);
        // An element without a value means on. As widowControl is on by default, switching it off
        // writes "false", while leaving it on writes nothing.
        if (!(attr.*field)) element.addAttribute(Element::kValue, "false");
    }
    WriteParagraphBorders(properties, attr);
    WriteShading(properties, attr);
    WriteTabs(properties, attr);
    // The properties are read back from the same defaults that decided what to leave out, so
    // omitted values do not count as differences.
    AddExact(properties, attr, ReadParagraphProperties(properties, defaults));
}

}  // namespace kx::note
