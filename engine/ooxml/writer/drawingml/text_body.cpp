// The text of shapes, cells and charts (ECMA-376 21.1.2). Values are limited to the ranges of the schema,
// since strict readers reject the whole file for an invalid one.
#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/drawingml/properties.h"

namespace kx::drawingml {
namespace {

// A twip is 1/20 of a point, so 240 twips are 12 points, written as 1200.
constexpr int32_t kHundredthsPerTwip = 5;  // of a point
// Percentages are written in thousandths: 90% becomes 90000.
constexpr int32_t kPercent = 1000;
// In twips: 56 inches or 51206400 EMU, the limit of the schema for margins.
constexpr int32_t kWidestMargin = 80640;
// Both sizes are in twips, from 1 to 4000 points; in the file that is 100 to 400000.
constexpr int32_t kSmallestSize = 20;
constexpr int32_t kLargestSize = 80000;
// Levels count from 0 to 8 in the "lvl" attribute, but from 1 to 9 in the names of the list
// style's elements.
constexpr size_t kLevelCount = 9;
constexpr size_t kMostTabs = 32;
constexpr const char* kFieldId = "{B9320F77-B9A0-41C5-862A-B4B631284C64}";

void AddIfGiven(XmlElementNode& element, std::string_view name, const std::string& value) {
    if (!value.empty()) element.addAttribute(name, value);
}

// False is written as 0, since it may have to override an inherited true. Only a missing value
// leaves the attribute out.
void AddIfGiven(XmlElementNode& element, std::string_view name, std::optional<bool> value) {
    if (value) element.addIntAttribute(name, *value);
}

// Limits the value while it is still in twips, so the result in EMU stays within the schema and
// within 32 bits. Negative lengths become 0 unless the caller passes a negative `least`.
void AddLength(XmlElementNode& element, std::string_view name, std::optional<int32_t> twips,
               int32_t least = 0) {
    if (twips) element.addIntAttribute(name, ToEmu(std::clamp(*twips, least, kWidestMargin)));
}

void WriteFont(XmlElementNode& parent, std::string_view element, std::u16string_view face) {
    if (!face.empty()) parent.addChildElement(element).addAttribute("typeface", face);
}

// The value is in percent or in twips, depending on its flag. Line spacing of 90 percent gives
// "a:spcPct" with 90000; 120 twips give "a:spcPts" with 600, which is 6 points. Adding 0.5 before
// the conversion to an integer rounds to the nearest unit.
void WriteSpacing(XmlElementNode& parent, std::string_view element,
                  const std::optional<DmlParaProps::Spacing>& spacing) {
    constexpr int32_t kMostPercent = 13200 * kPercent, kMostHundredths = 158400;
    if (!spacing) return;
    const auto [value, isPercent] = *spacing;
    parent.addChildElement(element)
        .addChildElement(isPercent ? "a:spcPct" : "a:spcPts")
        .addIntAttribute("val", std::clamp(ToInt(value * (isPercent ? kPercent : kHundredthsPerTwip) + 0.5),
                                           0, isPercent ? kMostPercent : kMostHundredths));
}

// The schema fixes the order: colour, size, font, then the one element for the kind. Colour, size
// or font that is not given is left out and therefore inherited.
void WriteBullet(XmlElementNode& parent, const Bullet& bullet) {
    // Writes an explicit "no bullet", which also stops one inherited from a list level. Colour,
    // size and font of the bullet are ignored here.
    if (bullet.kind == Bullet::Kind::none) {
        parent.addChildElement("a:buFontTx");
        parent.addChildElement("a:buNone");
        return;
    }
    if (bullet.color) writeRgbColor(parent.addChildElement("a:buClr"), {*bullet.color});
    if (bullet.sizePercent)
        parent.addChildElement("a:buSzPct")
            .addIntAttribute("val", std::clamp(*bullet.sizePercent, 25, 400) * kPercent);
    WriteFont(parent, "a:buFont", bullet.font);
    if (bullet.kind == Bullet::Kind::picture) {
        // The prefix "r" is declared on this element, so the root of the part need not have it.
        // The id must be that of a relationship of the part that receives the text.
        parent.addChildElement("a:buBlip")
            .addChildElement("a:blip")
            .addNamespace("xmlns:r")
            .addAttribute("r:embed", bullet.pictureId);
        return;
    }
    if (bullet.kind == Bullet::Kind::character) {
        parent.addChildElement("a:buChar").addAttribute("char", std::u16string_view(bullet.character));
        return;
    }
    // Every kind other than none, picture and character ends here as a numbered list.
    XmlElementNode& number = parent.addChildElement("a:buAutoNum").addAttribute("type", bullet.numbering);
    // 1 is the default and is left out; 32767 is the highest start that the schema allows.
    if (bullet.startAt > 1) number.addIntAttribute("startAt", std::min<int32_t>(bullet.startAt, INT16_MAX));
}

// Serves both the paragraph's own "a:pPr" and the levels of list styles, which have the same
// content under other names. The child elements below are in the order of the schema: spacing,
// bullet, tabs, default run properties.
void writeParaProps(XmlElementNode& parent, std::string_view name, const DmlParaProps& properties) {
    XmlElementNode& element = parent.addChildElement(name);
    AddLength(element, "marL", properties.marginLeft);
    AddLength(element, "marR", properties.marginRight);
    // The indent is relative to the left margin, so a hanging first line needs a negative one:
    // margin 360 with indent -360 starts it at 0.
    AddLength(element, "indent", properties.indent, -kWidestMargin);
    AddLength(element, "defTabSz", properties.defTabSize);
    AddIfGiven(element, "latinLnBrk", properties.breaksLatinWords);
    // Level 0 is the default and is left out; anything deeper than 8 is written as 8.
    if (properties.level > 0)
        element.addIntAttribute("lvl", std::min<int32_t>(properties.level, kLevelCount - 1));
    AddIfGiven(element, "algn", properties.align);
    AddIfGiven(element, "fontAlgn", properties.fontAlign);
    // Written even when false, so that a right-to-left direction is not inherited by left-to-right
    // text.
    element.addIntAttribute("rtl", properties.rightToLeft);

    WriteSpacing(element, "a:lnSpc", properties.lineSpacing);
    WriteSpacing(element, "a:spcBef", properties.spaceBefore);
    WriteSpacing(element, "a:spcAft", properties.spaceAfter);
    if (properties.bullet) WriteBullet(element, *properties.bullet);
    if (!properties.tabList.empty()) {
        // Takes the first 32 tabs, the most that the schema allows, and drops the rest.
        XmlElementNode& tabs = element.addChildElement("a:tabLst");
        for (const auto& [position, align] :
             std::span(properties.tabList).first(std::min(properties.tabList.size(), kMostTabs)))
            AddLength(tabs.addChildElement("a:tab").addAttribute("algn", align), "pos", position);
    }
    if (properties.defRunProps) WriteRunProps(element, "a:defRPr", *properties.defRunProps);
}

void WriteText(XmlElementNode& element, const DmlRunProps& properties, std::u16string_view text) {
    WriteRunProps(element, "a:rPr", properties);
    element.addChildElement("a:t").addText(text);
}

// A field keeps its text in one piece, as the result to show until a reader updates it. Other text
// is split at line breaks, because "a:t" cannot express them; without text nothing is written.
void writeRun(XmlElementNode& paragraph, const DmlRun& run) {
    if (!run.fieldType.empty())
        return WriteText(paragraph.addChildElement("a:fld")
                             .addAttribute("id", kFieldId)
                             .addAttribute("type", run.fieldType),
                         run.runProps, run.text);
    // Each turn takes the text up to the next break, or the break itself if `rest` begins with
    // one. Thus u"ab\n\ncd" gives a run, two "a:br" and a run. Removing at least one character for
    // a break keeps the loop moving.
    for (std::u16string_view rest = run.text; !rest.empty();) {
        const std::u16string_view text = rest.substr(0, rest.find_first_of(u"\n\v"));
        if (text.empty())
            WriteRunProps(paragraph.addChildElement("a:br"), "a:rPr", run.runProps);
        else
            WriteText(paragraph.addChildElement("a:r"), run.runProps, text);
        rest.remove_prefix(std::max<size_t>(text.size(), 1));
    }
}

void WriteBodyProps(XmlElementNode& parent, const DmlBodyProps& properties) {
    // Indexed by the value of DmlBodyProps::Autofit, so the order must match that enumeration.
    constexpr const char* kAutofits[] = {"a:noAutofit", "a:normAutofit", "a:spAutoFit"};
    XmlElementNode& element = parent.addChildElement("a:bodyPr");
    // From degrees to 60000ths of a degree, after whole turns are removed: 450 becomes 90 and is
    // written as 5400000. The sign is kept.
    if (properties.rotation) element.addIntAttribute("rot", *properties.rotation % 360 * 60000);
    if (properties.wraps) element.addAttribute("wrap", *properties.wraps ? "square" : "none");
    if (const std::optional<VxRect>& insets = properties.insets)
        for (auto [name, twips] : {std::pair("lIns", insets->left),
                                   {"tIns", insets->top},
                                   {"rIns", insets->right},
                                   {"bIns", insets->bottom}})
            AddLength(element, name, twips, -kWidestMargin);
    // The gap means something only between columns, so it is written only together with their
    // number.
    if (properties.columns > 1) {
        element.addIntAttribute("numCol", properties.columns);
        AddLength(element, "spcCol", properties.columnGap);
    }
    AddIfGiven(element, "vert", properties.vertical);
    // A placeholder would also take the centring of its layout.
    if (properties.anchor)
        element.addAttribute("anchor", AnchorName(*properties.anchor)).addAttribute("anchorCtr", "0");
    if (!properties.warpPreset.empty())
        element.addChildElement("a:prstTxWarp")
            .addAttribute("prst", properties.warpPreset)
            .addChildElement("a:avLst");
    if (properties.autofit) {
        XmlElementNode& fit = element.addChildElement(kAutofits[static_cast<size_t>(*properties.autofit)]);
        // It is always named: without it, readers look for one themselves.
        if (properties.autofit == DmlBodyProps::Autofit::shrinkText)
            fit.addIntAttribute("fontScale", properties.fontScale);
    }
}

// The id is written even if it is empty, as for a link that has only an action: the schema
// requires the attribute. The id belongs to a relationship of the part that holds the text.
void WriteHyperlink(XmlElementNode& run, const std::string& relationId, const std::string& action) {
    XmlElementNode& link = run.addChildElement("a:hlinkClick");
    link.addNamespace("xmlns:r").addAttribute("r:id", relationId);
    if (!action.empty()) link.addAttribute("action", action);
    WriteOwnLinkColor(link.addChildElement("a:extLst"));
}

}  // namespace

// The value "tx" makes a link keep the colour of its run instead of the theme's hyperlink colour.
// `extensions` is the "a:extLst" of the link.
void WriteOwnLinkColor(XmlElementNode& extensions) {
    extensions.addChildElement("a:ext")
        .addAttribute("uri", "{A12FA001-AC4F-418D-AE19-62706E023703}")
        .addChildElement("ahyp:hlinkClr")
        .addAttribute("xmlns:ahyp", "http://schemas.microsoft.com/office/drawing/2018/hyperlinkcolor")
        .addAttribute("val", "tx");
}

std::string_view AnchorName(Anchor anchor) {
    return anchor == Anchor::top ? "t" : anchor == Anchor::middle ? "ctr" : "b";
}

// The same content is used for "a:rPr", "a:defRPr" and "a:endParaRPr". Values that are not given
// are left out and so inherited. The children must stay in this order: outline, fill, effects,
// highlight, fonts, link.
void WriteRunProps(XmlElementNode& parent, std::string_view name, const DmlRunProps& properties) {
    XmlElementNode& element = parent.addChildElement(name);
    AddIfGiven(element, "lang", properties.language);
    AddIfGiven(element, "altLang", properties.otherLanguage);
    // From twips to hundredths of a point: 360 twips are 18 points, written as 1800.
    if (properties.size)
        element.addIntAttribute(
            "sz", std::clamp(*properties.size, kSmallestSize, kLargestSize) * kHundredthsPerTwip);
    AddIfGiven(element, "b", properties.bold);
    AddIfGiven(element, "i", properties.italic);
    AddIfGiven(element, "u", properties.underline);
    // False gives "noStrike" and so cancels an inherited line; a missing value leaves it in force.
    if (properties.strike) element.addAttribute("strike", *properties.strike ? "sngStrike" : "noStrike");
    AddIfGiven(element, "cap", properties.capitals);
    if (properties.spacing)
        element.addIntAttribute(
            "spc", std::clamp(*properties.spacing, -kLargestSize, kLargestSize) * kHundredthsPerTwip);
    // In percent of the font size: 30 raises the text and is written as 30000, negative values
    // lower it.
    if (properties.baseline)
        element.addIntAttribute("baseline", std::clamp(*properties.baseline, -100, 100) * kPercent);

    if (properties.outline) writeLine(element, *properties.outline);
    if (properties.fill) writeFill(element, *properties.fill);
    if (properties.shadow) writeEffectList(element, *properties.shadow);
    if (properties.highlight) writeRgbColor(element.addChildElement("a:highlight"), {*properties.highlight});
    WriteFont(element, "a:latin", properties.latinFont);
    WriteFont(element, "a:ea", properties.eastAsianFont);
    WriteFont(element, "a:cs", properties.complexFont);
    WriteFont(element, "a:sym", properties.symbolFont);
    if (!properties.hyperlinkId.empty() || !properties.hyperlinkAction.empty())
        WriteHyperlink(element, properties.hyperlinkId, properties.hyperlinkAction);
}

void WriteParagraph(XmlElementNode& parent, const DmlParagraph& paragraph) {
    XmlElementNode& element = parent.addChildElement("a:p");
    if (paragraph.paraProps) writeParaProps(element, "a:pPr", *paragraph.paraProps);
    for (const DmlRun& run : paragraph.runs) writeRun(element, run);
    // Must be the last child. It formats the paragraph's end, and so sets the height of a
    // paragraph without runs.
    if (paragraph.endParaRunProps) WriteRunProps(element, "a:endParaRPr", *paragraph.endParaRunProps);
}

// The first entry becomes "a:lvl1pPr"; entries after the ninth are dropped, since the schema has
// no element for them.
void WriteListLevels(XmlElementNode& parent, const std::vector<DmlParaProps>& levels) {
    for (size_t i = 0; i < std::min(levels.size(), kLevelCount); ++i)
        writeParaProps(parent, "a:lvl" + std::to_string(i + 1) + "pPr", levels[i]);
}

void WriteTextBody(XmlElementNode& parent, std::string_view name, const DmlTextBody& body) {
    XmlElementNode& element = parent.addChildElement(name);
    WriteBodyProps(element, body.bodyProps);
    WriteListLevels(element.addChildElement("a:lstStyle"), body.listStyle);
    for (const DmlParagraph& paragraph : body.paragraphs) WriteParagraph(element, paragraph);
    // The schema requires at least one paragraph, even in a body without text.
    if (body.paragraphs.empty()) WriteParagraph(element, {});
}

}  // namespace kx::drawingml
