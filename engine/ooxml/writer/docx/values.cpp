/*
 * Turns paragraph and character attributes of the document model into property elements of
 * WordprocessingML. The small writers for borders, shading, colours, sizes, tabs and indents each
 * handle one element, and the larger ones string them together. One group of these states a format
 * in full. The other compares it with a named style and writes where the two differ, adding what
 * is needed to cancel a value that the style or an enclosing table brings in. Lengths come in as
 * twips and are converted where the format wants points or half points. Nothing is kept between
 * calls: all output goes into the element passed in.
 */
#include "engine/ooxml/writer/docx/values.h"

#include <algorithm>
#include <tuple>

#include "engine/common/numbers.h"
#include "engine/common/text/language.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/word/borders.h"
#include "engine/office/word/shade_padding.h"
#include "engine/ooxml/docx_reader/parts/styles.h"
#include "engine/ooxml/writer/docx/named_styles.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"

namespace kx::docx_writer {
namespace {

// Bound for indents in either direction, in twips: 22 inches at 1440 twips to the inch.
constexpr int32_t kLongestLength = 31680;

// clang-format off
constexpr Named<int32_t> kDashStyles[] = {
    {"dotted", 2}, {"dotted", 3}, {"dashed", 4}, {"dotDash", 5}, {"dashed", 6}, {"dotDash", 7}, {"dotDotDash", 8},
    {"dotDotDash", 9}};
// A kind that is not listed, such as 1, lets the dash style decide the name; see
// DocxBorderStyleName.
constexpr Named<int32_t> kCompoundKinds[] = {
    {"double", 2}, {"thinThickSmallGap", 3}, {"thickThinSmallGap", 4}, {"thinThickThinSmallGap", 5}};
// The numbers have gaps, for example 9, 12 and 13. DocxWriteShading writes those as pct12.
constexpr Named<int32_t> kPatterns[] = {
    {"solid", 0}, {"pct5", 1}, {"pct10", 2}, {"pct20", 3}, {"pct25", 4}, {"pct30", 5}, {"pct40", 6}, {"pct50", 7},
    {"pct70", 8}, {"horzStripe", 10}, {"vertStripe", 11}, {"horzCross", 14}, {"diagCross", 15},
    {"thinHorzStripe", 16}, {"thinVertStripe", 17}, {"thinReverseDiagStripe", 18}, {"thinDiagStripe", 19},
    {"thinHorzCross", 20}, {"thinDiagCross", 21}, {"pct60", 26}, {"pct75", 27}, {"pct80", 28}, {"pct90", 29},
    {"reverseDiagStripe", 39}, {"diagStripe", 40}};
// The search goes from value to name, so two formats may share a name: upperLetter and
// upperLetters both end up as "upperLetter" and cannot be told apart in the output.
constexpr Named<NumberFormat> kNumberFormats[] = {
    {"upperRoman", NumberFormat::upperRoman}, {"lowerRoman", NumberFormat::lowerRoman},
    {"upperLetter", NumberFormat::upperLetter}, {"lowerLetter", NumberFormat::lowerLetter},
    {"upperLetter", NumberFormat::upperLetters}, {"lowerLetter", NumberFormat::lowerLetters},
    {"ganada", NumberFormat::hangulSyllable}, {"decimalEnclosedCircle", NumberFormat::circled},
    {"chosung", NumberFormat::hangulConsonant}, {"chineseCountingThousand", NumberFormat::ideograph},
    {"ideographTraditional", NumberFormat::heavenlyStem}, {"aiueoFullWidth", NumberFormat::katakana},
    {"decimalFullWidth", NumberFormat::wideDigits}, {"russianUpper", NumberFormat::upperCyrillic},
    {"russianLower", NumberFormat::lowerCyrillic}, {"numberInDash", NumberFormat::inDashes},
    {"decimalZero", NumberFormat::twoDigits}, {"ordinal", NumberFormat::ordinal},
    {"cardinalText", NumberFormat::cardinalWords}, {"ordinalText", NumberFormat::ordinalWords},
    {"bullet", NumberFormat::bullet}, {"none", NumberFormat::none}};
constexpr Named<TabKind> kTabKinds[] = {
    {"right", TabKind::right}, {"center", TabKind::center}, {"decimal", TabKind::decimal}};
// The leader is held as the character itself, so the values here are character codes.
constexpr Named<int32_t> kLeaders[] = {
    {"dot", '.'}, {"underscore", '_'}, {"hyphen", '-'}, {"middleDot", u'·'}};
constexpr Named<VertAlign> kTextAlignments[] = {
    {"bottom", VertAlign::bottom}, {"center", VertAlign::center}, {"top", VertAlign::top}};
// clang-format on

template <typename T, size_t count>
std::string_view NameOf(const Named<T> (&names)[count], std::type_identity_t<T> wanted,
                        std::string_view otherwise) {
    // The first entry with the value wins. T is deduced from the table alone, because the
    // type_identity_t parameter takes no part in deduction; an argument of another arithmetic type
    // is converted to it.
    for (const auto& [name, value] : names)
        if (value == wanted) return name;
    return otherwise;
}

// The sides that have an element of their own in w:pBdr. The shadow bit is left out, since it only
// adds an attribute to sides that are written.
constexpr uint8_t kFileBorders =
    kBorderTop | kBorderLeft | kBorderBottom | kBorderRight | kBorderBetweenParagraphs;

// A side in sidesTakenAway that the paragraph does not draw is written as "nil", which cancels a
// line from a style or table. With top in borderSides and top and bottom in sidesTakenAway, w:top
// gets its line and w:bottom gets "nil".
void writeParaBorders(XmlElementNode& properties, const ParaBorder& border, uint8_t sidesTakenAway = 0) {
    // Without this return a paragraph with no sides to draw or cancel would get an empty w:pBdr.
    if (!((border.borderSides | sidesTakenAway) & kFileBorders)) return;
    // The schema fixes the order of these children. The line between paragraphs has no distance of
    // its own here and uses the one for the top.
    const std::tuple<const char*, ParaBorderSide, int32_t> sides[] = {
        {"w:top", kBorderTop, border.borderSpaceTop},
        {"w:left", kBorderLeft, border.borderSpaceLeft},
        {"w:bottom", kBorderBottom, border.borderSpaceBottom},
        {"w:right", kBorderRight, border.borderSpaceRight},
        {"w:between", kBorderBetweenParagraphs, border.borderSpaceTop}};
    XmlElementNode& borders = properties.addChildElement("w:pBdr");
    for (const auto& [name, side, space] : sides) {
        if (border.borderSides & side) {
            const bool isBetween = side == kBorderBetweenParagraphs;
            XmlElementNode& written = DocxWriteBorder(
                borders, name, isBetween ? border.lineBetweenParagraphs() : border.line(), space);
            // The model has one shadow bit for the whole frame, while the file wants the attribute
            // on each side.
            if (border.borderSides & kBorderShadow) written.addAttribute("w:shadow", "1");
        } else if (sidesTakenAway & side) {
            AddValue(borders, name, "nil");
        }
    }
}

void WriteParaShading(XmlElementNode& properties, const ParaShading& shading) {
    constexpr uint8_t kNoPattern = 255;
    // A pattern counts only if its number is not 255 and a shade colour is set. Otherwise
    // DocxWriteShading gets no pattern and uses the shade colour as a plain fill.
    const bool hasPattern = shading.shadePattern != kNoPattern && shading.shadeColor != ParaShading::kNone;
    DocxWriteShading(properties, shading.shadeColor,
                     hasPattern ? std::optional<int32_t>(shading.shadePattern) : std::nullopt,
                     shading.shadeBackColor);
}

// Adds an on/off property.
void AddSwitch(XmlElementNode& properties, const char* name, bool isOn) {
    // An element without a value means on. Off has to be said with "0", because leaving the
    // element out would let an inherited value through.
    if (isOn)
        properties.addChildElement(name);
    else
        AddValue(properties, name, "0");
}

// The model has two fonts and the file four slots, so the Latin font also serves w:hAnsi and w:cs.
// A slot whose index finds no font record gets no attribute.
void WriteFonts(XmlElementNode& properties, const CFontTable& fonts, const CCharAttr& attr) {
    XmlElementNode& element = properties.addChildElement("w:rFonts");
    for (auto [slot, index] : {std::pair("w:ascii", attr.fontIdLatin),
                               {"w:eastAsia", attr.fontIdFar},
                               {"w:hAnsi", attr.fontIdLatin},
                               {"w:cs", attr.fontIdLatin}})
        if (const FontRecord* font = fonts.getFont(index)) element.addAttribute(slot, font->faceName);
}

// The position of each entry matters: WriteChangedRunProperties compares the lists of two
// attributes index by index. Names ending in "Cs" repeat the value of the entry before them for
// complex scripts, and that function finds them by this ending.
std::array<std::pair<const char*, bool>, 12> TogglesOf(const CCharAttr& attr) {
    auto has = [&](CharEffect effect) { return (attr.effects & effect) != 0; };
    return {{{"w:b", has(kBold)},
             {"w:bCs", has(kBold)},
             {"w:i", has(kItalic)},
             {"w:iCs", has(kItalic)},
             {"w:caps", attr.allCaps},
             {"w:smallCaps", attr.smallCaps},
             {"w:strike", has(kStrikeThrough)},
             {"w:outline", has(kOutline)},
             {"w:shadow", has(kShadow)},
             {"w:emboss", has(kEmboss)},
             {"w:imprint", has(kImprint)},
             {"w:vanish", attr.hidden}}};
}

// Toggles that are on are written in either mode. Those that are off are written as "0" only with
// Toggles::all, where they must override something inherited.
void WriteToggles(XmlElementNode& properties, const CCharAttr& attr, Toggles toggles) {
    for (const auto& [name, isOn] : TogglesOf(attr)) {
        if (isOn) properties.addChildElement(name);
        if (!isOn && toggles == Toggles::all) AddValue(properties, name, "0");
    }
}

int32_t LetterSpacing(const CCharAttr& attr) {
    // Unless given in twips, the spacing is a percentage of the font size. At a size of 200 twips,
    // 5 percent gives 200 * 5 / 100 = 10 twips; fractions are cut off.
    return attr.spacingInTwips ? attr.letterSpacing : attr.size * attr.letterSpacing / 100;
}

int32_t WidthScale(const CCharAttr& attr) {
    constexpr int32_t kWidest = 600;
    // Zero stands for a scale that was not set and counts as 100 percent. Larger values are cut at
    // 600, so 700 becomes 600.
    return attr.widthScale == 0 ? 100 : std::min<int32_t>(attr.widthScale, kWidest);
}

void WriteLanguages(XmlElementNode& properties, const TextLanguages& languages) {
    if (languages == TextLanguages()) return;
    XmlElementNode& element = properties.addChildElement("w:lang");
    // A language for which there is no tag gets no attribute.
    for (const auto& [name, language] : {std::pair("w:val", languages.latin),
                                         {"w:eastAsia", languages.eastAsian},
                                         {"w:bidi", languages.complexScript}})
        if (const std::string tag = TagOfLanguage(language); !tag.empty()) element.addAttribute(name, tag);
}

const char* ScriptName(const CCharAttr& attr) {
    // Superscript wins if both bits are set. "baseline" is the value that cancels a raised or
    // lowered script from a style.
    return attr.effects & kSuperscript ? "superscript" : attr.effects & kSubscript ? "subscript" : "baseline";
}

// ECMA-376 17.18.40. Empty for a colour that only a shading can have.
std::string_view HighlighterName(const CCharAttr& attr, Background background) {
    // In the order of the colours of [MS-DOC].
    constexpr std::string_view kNames[] = {"",         "black",     "blue",        "cyan",    "green",
                                           "magenta",  "red",       "yellow",      "white",   "darkBlue",
                                           "darkCyan", "darkGreen", "darkMagenta", "darkRed", "darkYellow",
                                           "darkGray", "lightGray"};
    // Inverse text is excluded because its background is drawn in the text colour, so the name of
    // backColor would be wrong for it.
    const bool isHighlight = background == Background::highlight && attr.shaded && !(attr.effects & kInverse);
    // The result indexes the names directly and so must lie between 0 and 16. Index 0 has the
    // empty name, which makes the callers fall back to w:shd.
    return isHighlight ? kNames[HighlightToIco(attr.backColor)] : "";
}

// Without a name it turns off that of the style, which would lie over the shading.
void WriteHighlighter(XmlElementNode& properties, std::string_view name) {
    AddValue(properties, "w:highlight", name.empty() ? "none" : name);
}

}  // namespace

XmlElementNode& AddWidth(XmlElementNode& parent, std::string_view name, int32_t twips) {
    // The type "dxa" tells readers that the width is in twips.
    return parent.addChildElement(name).addIntAttribute("w:w", twips).addAttribute("w:type", "dxa");
}

XmlElementNode& AddColor(XmlElementNode& element, std::string_view attribute, uint32_t color) {
    // "auto" leaves the choice of colour to the reader. Both branches return the element, so that
    // calls can be nested as in DocxWriteShading.
    return color == kNoColor ? element.addAttribute(attribute, "auto")
                             : element.addColorAttribute(attribute, SwapRedBlue(RgbOf(color)));
}

void AddSize(XmlElementNode& properties, int32_t twips) {
    // Sizes in the file are half points of 10 twips each, rounded to the nearest: 235 twips become
    // (235 + 5) / 10 = 24, or 12 points. The lower limit of 2 keeps a size of zero or less at one
    // point.
    for (const char* name : {"w:sz", "w:szCs"}) AddNumber(properties, name, std::max((twips + 5) / 10, 2));
}

std::string_view DocxBorderStyleName(const CBorderLine& line) {
    // One missing part is enough for the line to count as absent, whatever the other two say.
    if (line.dashStyle == 0 || line.compoundKind == 0 || line.color == kNoColor) return "nil";
    // The compound kind goes before the dash style. Kind 2 with dash 4 gives "double", kind 1 with
    // dash 4 gives "dashed", and 1 with 1 is in neither table and gives "single".
    return NameOf(kCompoundKinds, line.compoundKind, NameOf(kDashStyles, line.dashStyle, "single"));
}

XmlElementNode& DocxWriteBorder(XmlElementNode& parent, std::string_view side, const CBorderLine& line,
                                int32_t space) {
    constexpr int32_t kFarthest = 31;  // points
    const std::string_view style = DocxBorderStyleName(line);
    XmlElementNode& border = AddValue(parent, side, style);
    // A border that is not drawn needs no width, distance or colour.
    if (style == "nil") return border;
    border.addIntAttribute("w:sz", word::StrokeWidthOf(line));
    // The distance changes from twips to whole points and is kept between 0 and 31: 100 twips
    // become 5 points, while 700 would be 35 and become 31.
    AddColor(border.addIntAttribute("w:space", std::clamp(space / 20, 0, kFarthest)), "w:color", line.color);
    return border;
}

void DocxWriteShading(XmlElementNode& parent, uint32_t color, std::optional<int32_t> pattern,
                      uint32_t backColor) {
    XmlElementNode& shading =
        AddValue(parent, "w:shd", pattern ? NameOf(kPatterns, *pattern, "pct12") : "clear");
    // The role of color depends on the pattern. With one, color draws the pattern and backColor
    // fills behind it. Without one, color itself is the fill, the value is "clear" and w:color is
    // "auto".
    AddColor(AddColor(shading, "w:color", pattern ? color : kNoColor), "w:fill", pattern ? backColor : color);
}

void DocxWriteJustification(XmlElementNode& parent, ParaAlign align, bool rightToLeft) {
    constexpr const char* kNames[] = {"left", "right", "center",     "both",
                                      "both", "both",  "distribute", "distribute"};
    const auto code = static_cast<size_t>(align);
    // In a right-to-left paragraph the file's "left" means the leading edge, which is on the
    // right, so the codes 0 and 1 change places: right alignment, code 1, is written as kNames[0],
    // "left". Other alignments are unaffected, and a code beyond the table becomes "left".
    AddValue(parent, "w:jc",
             code >= std::size(kNames) ? "left"
                                       : kNames[rightToLeft && align <= ParaAlign::right ? 1 - code : code]);
}

std::string_view NumberFormatName(NumberFormat format) { return NameOf(kNumberFormats, format, "decimal"); }

Indents Indents::of(const CParaAttr& attr) {
    // Bounding each length before the subtraction below keeps that subtraction from overflowing.
    auto bounded = [](int32_t length) { return std::clamp(length, -kLongestLength, kLongestLength); };
    const int32_t first = bounded(attr.firstIndent);
    // The model measures the leading indent to a hanging first line, the file to the lines after
    // it, so a negative first indent is taken off. Leading 720 with first -360 gives start 1080
    // and hanging 360, which puts the first line back at 720. In right-to-left paragraphs the
    // right indent is the leading one.
    return {bounded(attr.rightToLeft ? attr.rightIndent : attr.leftIndent) - std::min(first, 0),
            bounded(attr.rightToLeft ? attr.leftIndent : attr.rightIndent), first};
}

XmlElementNode& Indents::write(XmlElementNode& properties) const {
    XmlElementNode& element = properties.addChildElement("w:ind").addIntAttribute("w:left", start);
    // A zero end is left out here; WriteChangedFormat adds it when a style has to be overridden.
    if (end != 0) element.addIntAttribute("w:right", end);
    // The file has no negative first line; it uses w:hanging with a positive length instead.
    // Widening to 64 bits first keeps abs defined for the lowest 32-bit value.
    return element.addIntAttribute(firstLine < 0 ? "w:hanging" : "w:firstLine", std::abs(int64_t{firstLine}));
}

static void AddTabs(XmlElementNode& tabs, const CParaAttr& attr) {
    for (const TabStop& stop : attr.tabs) {
        XmlElementNode& tab = AddValue(tabs, "w:tab", NameOf(kTabKinds, stop.tabKind, "left"));
        // No leader means no attribute. A leader character that is not in the table is written as
        // dots.
        if (stop.tabLeader != 0) tab.addAttribute("w:leader", NameOf(kLeaders, stop.tabLeader, "dot"));
        tab.addIntAttribute("w:pos", stop.tabPos);
    }
}

void WriteTabs(XmlElementNode& properties, const CParaAttr& attr) {
    if (!attr.tabs.empty()) AddTabs(properties.addChildElement("w:tabs"), attr);
}

static void WriteChangedTabs(XmlElementNode& properties, const CParaAttr& attr, const CParaAttr& style) {
    XmlElementNode& tabs = properties.addChildElement("w:tabs");
    // Tab stops add to those of the style, so the ones the paragraph lacks must be cleared by
    // position. With 720 and 1440 in the style and 1440 and 2880 here, 720 is cleared and then
    // 1440 and 2880 are written. The caller makes sure the lists differ, so w:tabs does not stay
    // empty.
    for (const TabStop& stop : style.tabs)
        if (std::ranges::count(attr.tabs, stop.tabPos, &TabStop::tabPos) == 0)
            AddValue(tabs, "w:tab", "clear").addIntAttribute("w:pos", stop.tabPos);
    AddTabs(tabs, attr);
}

void WriteLineSpacing(XmlElementNode& spacing, const FileLineSpacing& line) {
    constexpr const char* kRules[] = {"auto", "atLeast", "exact"};
    // The rule is used as an index into the names; a value outside them falls back to "auto".
    const auto rule = static_cast<size_t>(line.rule);
    spacing.addIntAttribute("w:line", line.line)
        .addAttribute("w:lineRule", kRules[rule < std::size(kRules) ? rule : 0]);
}

// States the format without comparing it to a style. The elements are added in the order that the
// schema prescribes for w:pPr, so a new property has to go in at its proper place and not at the
// end.
void WriteParagraphFormat(XmlElementNode& properties, const CParaAttr& attr,
                          const std::optional<FileLineSpacing>& line) {
    if (attr.keepWithNext) properties.addChildElement("w:keepNext");
    if (attr.keepLinesTogether) properties.addChildElement("w:keepLines");
    if (attr.pageBreakBefore) properties.addChildElement("w:pageBreakBefore");
    AddNumber(properties, "w:widowControl", attr.widowControl);
    writeParaBorders(properties, word::BorderInFile(attr));
    if (attr.shadeColor != ParaShading::kNone) WriteParaShading(properties, attr);
    WriteTabs(properties, attr);
    // Wrapping and the grid are on by default in the file, so only turning them off is written.
    if (!attr.farWordWrap) AddValue(properties, "w:wordWrap", "0");
    if (attr.rightToLeft) properties.addChildElement("w:bidi");
    if (!isSpacedByGrid(attr)) AddValue(properties, "w:snapToGrid", "0");
    // Negative distances are raised to zero, since the file allows none before or after a
    // paragraph.
    XmlElementNode& spacing = properties.addChildElement("w:spacing")
                                  .addIntAttribute("w:before", std::max(attr.spaceBefore, 0))
                                  .addIntAttribute("w:after", std::max(attr.spaceAfter, 0));
    if (line) WriteLineSpacing(spacing, *line);
    Indents::of(attr).write(properties);
    if (attr.dropsSpaceBetween) properties.addChildElement("w:contextualSpacing");
    DocxWriteJustification(properties, attr.align, attr.rightToLeft);
    // Automatic alignment is expressed by leaving the element out. Other values missing from the
    // table become "baseline".
    if (attr.vertAlign != VertAlign::automatic)
        AddValue(properties, "w:textAlignment", NameOf(kTextAlignments, attr.vertAlign, "baseline"));
}

// Writes what sets the paragraph apart from its style. The caller builds numbering and spacing
// beforehand and hands over ownership; either may be null. They are passed in instead of being
// appended by the caller because they belong in the middle of the schema's order.
void WriteChangedFormat(XmlElementNode& properties, const CParaAttr& attr, const NamedStyle& named,
                        const docx::DocxFormats* table, std::unique_ptr<XmlElementNode> numbering,
                        std::unique_ptr<XmlElementNode> spacing) {
    const CParaAttr& style = named.look->paraFormat.attr;
    // Without a table the reference binds to an empty set of properties, so the tests below need
    // no null check.
    const docx::DocxParaProps none, &ofTable = table ? table->paraProps : none;
    // A switch equal to that of the style is still written if the table sets it too, so that the
    // table's value cannot show through.
    const auto writeSwitch = [&](const char* name, bool CParaAttr::*field, std::optional<bool> inTable) {
        if (attr.*field != style.*field || inTable) AddSwitch(properties, name, attr.*field);
    };
    // This has to be noted now, because numbering is null once it has been moved into the
    // properties, and the indents further down still depend on it.
    const bool isInList = numbering != nullptr;
    writeSwitch("w:keepNext", &CParaAttr::keepWithNext, ofTable.keepNext);
    writeSwitch("w:keepLines", &CParaAttr::keepLinesTogether, ofTable.keepLines);
    writeSwitch("w:pageBreakBefore", &CParaAttr::pageBreakBefore, ofTable.pageBreakBefore);
    writeSwitch("w:widowControl", &CParaAttr::widowControl, ofTable.widowControl);
    if (numbering) properties.appendChild(std::move(numbering));
    // Collects the sides that the style or the table may draw. Those that the paragraph does not
    // have are then written as "nil".
    uint8_t otherBorders = style.borderSides;
    for (const auto& [line, side] : {std::pair(ofTable.borders.top, kBorderTop),
                                     {ofTable.borders.left, kBorderLeft},
                                     {ofTable.borders.bottom, kBorderBottom},
                                     {ofTable.borders.right, kBorderRight},
                                     {ofTable.borders.insideH, kBorderBetweenParagraphs}})
        if (line) otherBorders |= side;
    // The second test catches a side that only the table has: if neither style nor paragraph has
    // borders and the table gives insideH, w:between is still written as "nil".
    if (const ParaBorder border = word::BorderInFile(attr);
        border != word::BorderInFile(style) || otherBorders != style.borderSides)
        writeParaBorders(properties, border, otherBorders);
    if (attr.shading() != style.shading() || ofTable.shading) WriteParaShading(properties, attr);
    if (attr.tabs != style.tabs) WriteChangedTabs(properties, attr, style);
    writeSwitch("w:wordWrap", &CParaAttr::farWordWrap, ofTable.wordWrap);
    writeSwitch("w:bidi", &CParaAttr::rightToLeft, ofTable.bidi);
    const bool isInGrid = isSpacedByGrid(attr);
    const bool hasLeftGrid = attr.snapToGrid && !isInGrid;  // a style of the file may not say that it snaps
    // The first condition covers a style that does not claim to snap: isInGrid and
    // style.snapToGrid are then both false, and the comparison alone would write nothing.
    if (hasLeftGrid || isInGrid != style.snapToGrid || ofTable.snapToGrid)
        AddSwitch(properties, "w:snapToGrid", isInGrid);
    if (spacing) properties.appendChild(std::move(spacing));
    const Indents indents = Indents::of(attr);
    // The indents of the list would override those of the style.
    if (isInList || indents != Indents::of(style) || ofTable.left || ofTable.right || ofTable.firstLine) {
        XmlElementNode& element = indents.write(properties);
        // Indents::write leaves out a zero end, which would let the right indent of the style
        // through.
        if (indents.end == 0) element.addIntAttribute("w:right", 0);
        // Indents given in characters, such as w:leftChars, take precedence over those in twips.
        // The ones that the style uses are set to zero so that the lengths just written take
        // effect.
        for (const std::string& name : named.relativeLengths)
            if (name.ends_with("Chars")) element.addIntAttribute(name, 0);
    }
    writeSwitch("w:contextualSpacing", &CParaAttr::dropsSpaceBetween, ofTable.contextualSpacing);
    // A change of direction counts even if the alignment is the same, because it changes which
    // name stands for left and right.
    if (attr.align != style.align || attr.rightToLeft != style.rightToLeft || ofTable.jc)
        DocxWriteJustification(properties, attr.align, attr.rightToLeft);
    // Unlike in WriteParagraphFormat, automatic alignment is written too, as "baseline", so that
    // it replaces the one of the style.
    if (attr.vertAlign != style.vertAlign || ofTable.textAlignment)
        AddValue(properties, "w:textAlignment", NameOf(kTextAlignments, attr.vertAlign, "baseline"));
}

void WriteRaise(XmlElementNode& properties, const CCharAttr& attr) {
    // The cast reads the lowest 16 bits as a signed number: 65476 becomes -60 and then -6 half
    // points, which lowers the text.
    AddNumber(properties, "w:position", static_cast<int16_t>(attr.verticalOffset) / 10);
}

// States the character format in full. The optional elements are left out only if both attr and
// inherited have the neutral value; if just inherited differs from it, the neutral value is
// written to cancel it.
void writeRunProperties(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                        Toggles toggles, const CCharAttr& inherited, Background background) {
    const bool isInverse = attr.effects & kInverse;
    const std::string_view highlighter = HighlighterName(attr, background);
    WriteFonts(properties, *document.m_FontTable, attr);
    WriteToggles(properties, attr, toggles);
    // Inverse text swaps its colours: the letters take the background colour here, and the shading
    // below takes the text colour.
    AddColor(properties.addChildElement("w:color"), "w:val", isInverse ? attr.backColor : attr.textColor);
    // The union shows which effects need an element at all. If only the inherited text is
    // underlined, the bit is set here and w:u is written as "none".
    const uint16_t effects = attr.effects | inherited.effects;
    if (attr.letterSpacing != 0 || inherited.letterSpacing != 0)
        AddNumber(properties, "w:spacing", LetterSpacing(attr));
    if (WidthScale(attr) != 100 || WidthScale(inherited) != 100)
        AddNumber(properties, "w:w", WidthScale(attr));
    if (attr.verticalOffset != 0 || inherited.verticalOffset != 0) WriteRaise(properties, attr);
    AddSize(properties, attr.size);
    if (!highlighter.empty() || inherited.shaded) WriteHighlighter(properties, highlighter);
    if (effects & kUnderline) AddValue(properties, "w:u", attr.effects & kUnderline ? "single" : "none");
    // Shading is the fallback for a background without a highlighter name. If only the inherited
    // text is shaded, kNoColor yields a clear shading that removes it.
    if (highlighter.empty() && (attr.shaded || inherited.shaded || isInverse))
        DocxWriteShading(properties, isInverse ? attr.textColor : attr.shaded ? attr.backColor : kNoColor);
    if (effects & kScript) AddValue(properties, "w:vertAlign", ScriptName(attr));
    WriteLanguages(properties, attr.languages);
}

// Takes inherited by value, because it is changed into what the style and the table bring in
// together. What the table sets is then written out even where attr is neutral.
void WriteTableText(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                    const docx::DocxFormats& table, CCharAttr inherited) {
    const docx::DocxRunProps& ofTable = table.runProps;
    if (ofTable.underline) inherited.effects |= kUnderline;
    // The kind of script does not matter: this bit only makes writeRunProperties emit w:vertAlign,
    // whose value comes from attr.
    if (ofTable.script) inherited.effects |= kSuperscript;
    inherited.shaded |= ofTable.shading || ofTable.highlight;
    SetIfGiven(inherited.letterSpacing, ofTable.spacing);
    SetIfGiven(inherited.widthScale, ofTable.scale);
    SetIfGiven(inherited.verticalOffset, ofTable.position);
    writeRunProperties(properties, document, attr, Toggles::all, inherited, Background::highlight);
    if (attr.rightToLeft) properties.addChildElement("w:rtl");
}

void WriteChangedRunProperties(XmlElementNode& properties, const CWpDocument& document, const CCharAttr& attr,
                               const CCharAttr& style, bool hasComplexScript, Background background) {
    // Inverse text has its colours exchanged, so comparing them one by one with the style would
    // mislead; it is written in full instead.
    if (attr.effects & kInverse) return writeRunProperties(properties, document, attr, Toggles::all);
    // The background colour counts only while the text is shaded; a leftover colour on unshaded
    // text is no difference.
    const bool hasOtherBackground =
        attr.shaded != style.shaded || (attr.shaded && attr.backColor != style.backColor);
    const std::string_view highlighter =
        hasOtherBackground ? HighlighterName(attr, background) : std::string_view();
    // Readers show text without a colour of its own in white on a dark shading.
    const bool isOnShading = hasOtherBackground && attr.shaded && highlighter.empty();
    const auto differs = [&](auto CCharAttr::*field) { return attr.*field != style.*field; };
    // Exclusive or leaves the effect bits that differ, whether they were added or removed.
    const uint16_t changed = attr.effects ^ style.effects;
    // Right-to-left text is treated as complex script, for which fonts, sizes and the "Cs" toggles
    // are stated even if they equal those of the style.
    hasComplexScript |= attr.rightToLeft;
    if (hasComplexScript || differs(&CCharAttr::fontIdLatin) || differs(&CCharAttr::fontIdFar))
        WriteFonts(properties, *document.m_FontTable, attr);
    const auto toggles = TogglesOf(attr), inStyle = TogglesOf(style);
    for (size_t i = 0; i < toggles.size(); ++i)
        if (toggles[i] != inStyle[i] ||
            (hasComplexScript && std::string_view(toggles[i].first).ends_with("Cs")))
            AddSwitch(properties, toggles[i].first, toggles[i].second);
    // On a new shading the colour is written even if it equals that of the style.
    if (attr.textColor != style.textColor || isOnShading)
        AddColor(properties.addChildElement("w:color"), "w:val", attr.textColor);
    // The unit is compared as well, because the same number means different distances as twips and
    // as a percentage.
    if (differs(&CCharAttr::letterSpacing) || differs(&CCharAttr::spacingInTwips))
        AddNumber(properties, "w:spacing", LetterSpacing(attr));
    if (differs(&CCharAttr::widthScale)) AddNumber(properties, "w:w", WidthScale(attr));
    if (differs(&CCharAttr::verticalOffset)) WriteRaise(properties, attr);
    if (hasComplexScript || differs(&CCharAttr::size)) AddSize(properties, attr.size);
    // An empty name here writes "none". It is needed when the style is shaded, because its
    // highlighter would otherwise cover the new background.
    if (!highlighter.empty() || (style.shaded && hasOtherBackground))
        WriteHighlighter(properties, highlighter);
    if (changed & kUnderline) AddValue(properties, "w:u", attr.effects & kUnderline ? "single" : "none");
    // If the text has lost the shading of its style, kNoColor gives an automatic fill that takes
    // it away.
    if (hasOtherBackground && highlighter.empty())
        DocxWriteShading(properties, attr.shaded ? attr.backColor : kNoColor);
    if (changed & kScript) AddValue(properties, "w:vertAlign", ScriptName(attr));
    if (differs(&CCharAttr::rightToLeft)) AddSwitch(properties, "w:rtl", attr.rightToLeft);
    if (differs(&CCharAttr::languages)) WriteLanguages(properties, attr.languages);
}

}  // namespace kx::docx_writer
