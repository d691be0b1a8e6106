/*
 * Reads short pieces of DrawingML into the handlers and checks what the program makes of them,
 * from single colours up to nested groups of shapes. Read() turns a snippet into a model object,
 * and what depends on a theme is then resolved against one parsed from kTheme. Results are in the
 * units of the model: twips of 635 EMU for lengths, degrees for angles that the XML gives in
 * 60000ths, and colours with red in the lowest byte. The tests share no changing state, only the
 * constant theme text.
 */
#include <gtest/gtest.h>

#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/drawing/custom_geometry.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/drawing/table_style.h"
#include "engine/ooxml/drawing/text_properties.h"
#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/shape/preset/preset_names.h"
#include "tests/ooxml/xml_snippet.h"

namespace kx::dml {
namespace {

// The gaps are wanted by the tests below: accent2 refers to itself, accent3 and the major font are
// absent, the East Asian typeface is empty and the first fill style is noFill. Filling one of them
// in would take away the case that a test relies on.
const char* const kTheme = R"(<a:theme><a:themeElements>
  <a:clrScheme><a:dk1><a:sysClr val="windowText" lastClr="000000"/></a:dk1><a:lt1><a:srgbClr val="FFFFFF"/></a:lt1>
    <a:accent1><a:srgbClr val="4F81BD"/></a:accent1><a:accent2><a:schemeClr val="accent2"/></a:accent2></a:clrScheme>
  <a:fontScheme><a:minorFont><a:latin typeface="Calibri"/><a:ea typeface=""/></a:minorFont></a:fontScheme>
  <a:fmtScheme><a:fillStyleLst><a:noFill/><a:solidFill><a:schemeClr val="phClr"/></a:solidFill>
      <a:gradFill><a:lin ang="5400000"/></a:gradFill></a:fillStyleLst>
    <a:lnStyleLst><a:ln w="9525"/><a:ln w="25400"/></a:lnStyleLst>
    <a:effectStyleLst><a:effectStyle><a:effectLst/></a:effectStyle><a:effectStyle><a:effectLst>
      <a:outerShdw dir="2700000" dist="20000"><a:prstClr val="navy"/></a:outerShdw></a:effectLst></a:effectStyle>
    </a:effectStyleLst></a:fmtScheme></a:themeElements></a:theme>)";

TEST(DrawingColors, ResolveAsOfficeProgramsShowThem) {
    const auto theme = Read<DmlTheme>(kTheme);
    // Changes are applied in the order of the XML. A shade works on linear light: accent1 at 50%
    // has the blue 8A, where halving the stored BD would give 5E. Between gamma and invGamma the
    // same shade halves the stored values, so FF8040 becomes 804020. Hues are 60000ths of a
    // degree: 7200000 is 120 degrees, green, and the same amount back from red ends at 240, blue.
    const Named<uint32_t> cases[] = {
        {R"(<schemeClr val="accent1"><lumMod val="75000"/></schemeClr>)", 0x376092},
        {R"(<schemeClr val="accent1"><lumMod val="60000"/><lumOff val="40000"/></schemeClr>)", 0x95B3D7},
        {R"(<schemeClr val="accent1"><shade val="50%"/></schemeClr>)", 0x385D8A},
        {R"(<schemeClr val="accent1"><satMod val="100000"/></schemeClr>)", 0x4F81BD},
        {R"(<schemeClr val="tx1"><tint val="0"/></schemeClr>)", 0xFFFFFF},
        {R"(<srgbClr val="102030"><inv/><redMod val="0"/></srgbClr>)", 0x00DFCF},
        {R"(<scrgbClr r="50000" g="0" b="100000"/>)", 0xBC00FF},
        {R"(<hslClr hue="7200000" sat="100000" lum="50000"/>)", 0x00FF00},
        {R"(<srgbClr val="FF0000"><hueOff val="-7200000"/><lumOff val="-25000"/></srgbClr>)", 0x000080},
        {R"(<srgbClr val="FF8040"><gamma/><shade val="50000"/><invGamma/></srgbClr>)", 0x804020},
        {R"(<prstClr val="dkOrange"/>)", 0xFF8C00},
    };
    for (auto [xml, rgb] : cases) {
        const auto color = Read<DmlColorHolder>(std::string(xml)).getColor({&theme.colorScheme});
        // The table is written with red first, as in the XML, and the model keeps red in the
        // lowest byte.
        EXPECT_EQ(color, ResolvedColor{SwapRedBlue(rgb)}) << xml;
    }
    // A colour that refers to itself, one that the theme lacks and a preset of unknown name give
    // no colour at all rather than black. The first also shows that the lookup ends instead of
    // going round.
    for (const char* xml :
         {R"(<schemeClr val="accent2"/>)", R"(<schemeClr val="accent3"/>)", R"(<prstClr val="x"/>)"})
        EXPECT_EQ(Read<DmlColorHolder>(xml).getColor({&theme.colorScheme}), std::nullopt) << xml;
    const char* translucent = R"(<prstClr val="red"><alpha val="80%"/><alphaMod val="50%"/></prstClr>)";
    // 80% times 50% is 40%, and 40% of 255 is 102. No scheme is passed, since a preset colour
    // needs none.
    EXPECT_EQ(Read<DmlColorHolder>(translucent).getColor({})->alpha, 102);
}

TEST(DrawingTables, KnowThePredefinedStylesWithoutTheirDefinitions) {
    const TableCellPlace heading{.look = {.firstRow = true}, .rows = {0, 0, 3}, .columns = {0, 0, 2}};
    // The list is given no definitions, so find() has to supply the styles from their ids alone.
    // The pointers belong to the list and must stay valid while later calls add more styles.
    TableStyleList styles;
    const TableStyle* banded = styles.find("{21E4AEA4-8DFA-4A89-87EB-49C32662AFE0}");
    const TableStyle* grid = styles.find("{5940675A-B579-460E-94D1-54222C63F5DA}");
    ASSERT_TRUE(banded && grid);
    EXPECT_EQ(banded->cellFill(heading)->fill->as<DmlSolidFill>()->holder.color->name, "accent2");
    EXPECT_EQ(banded->cellTextFormat(heading)->bold, true);
    const TableStyle* dark = styles.find("{0660B408-B3CF-4A94-85FC-2B1E0A45F4A2}");
    const TableStyle* themed = styles.find("{D113A9D2-9D6B-4929-AA2D-F23B5EE8CBE7}");
    ASSERT_TRUE(dark && themed);
    EXPECT_EQ(dark->cellFill(heading)->fill->as<DmlSolidFill>()->holder.color->name, "accent2");
    EXPECT_EQ(themed->tableBackground()->fillRef->color.color->name, "accent1");
    // This style draws only lines: the absence of a fill is an answer of its own, not a fill
    // without colour.
    EXPECT_FALSE(grid->cellFill(heading));
    EXPECT_TRUE(grid->cellBorder(heading, CellEdge::bottom));
    // The second id has a wrong mark in place of a hyphen, so an id that is merely similar must
    // not be found.
    for (const char* unknown :
         {"{00000000-0000-0000-0000-000000000000}", "{5C22544A<7EE6-4342-B048-85BDC9FD1C3A}"})
        EXPECT_EQ(TableStyleList().find(unknown), nullptr) << unknown;
}

TEST(DrawingTheme, ServesMapsStylesAndFonts) {
    const auto theme = Read<DmlTheme>(kTheme);
    const DmlColorMap dark{{{"bg1", ColorSlot::dk1}}};
    // Without a map bg1 means the light colour, white; with the map it is redirected to dk1,
    // black.
    EXPECT_EQ(theme.colorScheme.resolveSchemeColor("bg1", nullptr)->color, 0xFFFFFFu);
    EXPECT_EQ(theme.colorScheme.resolveSchemeColor("bg1", &dark)->color, 0u);

    // Style numbers start at 1. Number 1 is noFill here and gives null, just as the number 0 does
    // for lines below.
    EXPECT_EQ(theme.fillStyle(1), nullptr);
    // phClr in a style stands for the colour of the shape that uses it, and the alpha of 9 has to
    // come along with it.
    EXPECT_EQ(theme.fillStyle(2)->getColor({.placeholder = ResolvedColor{0x123456, 9}}),
              (ResolvedColor{0x123456, 9}));
    EXPECT_EQ(theme.lineStyle(2)->width, 25400);
    EXPECT_EQ(theme.lineStyle(0), nullptr);
    const DmlEffect* shadow = theme.effectStyle(2)->find(DmlEffect::Kind::outerShdw);
    ASSERT_NE(shadow, nullptr);
    EXPECT_EQ(shadow->direction, 45);
    EXPECT_EQ(shadow->color.getColor({})->color, 0x800000u);

    const auto run = Read<DmlRunProperties>(R"(<latin typeface="+mn-lt"/><ea typeface="+mn-ea"/>)");
    // The run formats are asked in turn, and a null among them is passed over.
    EXPECT_EQ(resolveLatinTypeface({nullptr, &run}, &theme), u"Calibri");
    // The theme names an empty East Asian typeface, so the built-in font steps in. A reference to
    // the major font, which this theme lacks, comes back as it was.
    EXPECT_EQ(resolveEastAsianTypeface({&run}, &theme), u"굴림");
    EXPECT_EQ(theme.resolveThemeFontRef(u"+mj-lt"), u"+mj-lt");
}

TEST(DrawingFills, AGradientWithoutDirectionRunsAsItsStyleDoes) {
    const auto theme = Read<DmlTheme>(kTheme);
    // Resolves a gradient of the shape's own together with a style of the theme, and gives the
    // angle that results.
    const auto angleOf = [&](const char* own, int32_t style) {
        const auto gradient = Read<DmlGradientFill>(own);
        const StyleMatrixReference reference{.idx = style};
        return ResolveFill(&gradient, &reference, {theme}).fill->as<DmlGradientFill>()->angle;
    };
    EXPECT_EQ(angleOf("<gsLst/>", 3), 90);
    EXPECT_EQ(angleOf("<gsLst/>", 2), std::nullopt);
    // An angle of 0 is a direction too and must win over the 90 degrees of the style, which is why
    // the angle is optional and not compared with 0.
    EXPECT_EQ(angleOf("<lin ang='0'/>", 3), 0);
}

TEST(DrawingLines, DashesOfTheirOwnLookLikeTheMostSimilarPreset) {
    const auto theme = Read<DmlTheme>(kTheme);
    // Stops are in 1000ths of a percent of the line width, so 300000 is a dash three widths long
    // and 100000 a gap of one width.
    const auto dashOf = [&](const std::string& stops) {
        const auto line = Read<DmlLineProperties>(("<custDash>" + stops + "</custDash>").c_str());
        return ResolveLine(&line, nullptr, {theme}).dash;
    };
    // The lengths need not equal those of a preset. The number of stops and the rough proportions
    // decide, so a dash of three widths with two dots still becomes lgDashDotDot.
    const std::string dot = "<ds d='100000' sp='100000'/>", dash = "<ds d='300000' sp='100000'/>",
                      longDash = "<ds d='800000' sp='300000'/>";
    EXPECT_EQ(dashOf(dot + dot), PresetDash::sysDot);
    EXPECT_EQ(dashOf(dash), PresetDash::dash);
    EXPECT_EQ(dashOf(longDash), PresetDash::lgDash);
    EXPECT_EQ(dashOf(dot + dash), PresetDash::dashDot);
    EXPECT_EQ(dashOf(longDash + dot), PresetDash::lgDashDot);
    EXPECT_EQ(dashOf(dash + dot + dot), PresetDash::lgDashDotDot);
}

TEST(DrawingText, KeepsEveryFieldInItsPlaceAndTheFormats) {
    const auto body =
        Read<TextBodyHandler>(R"(<bodyPr wrap="none" anchor="ctr" lIns="0" rot="-5400000" upright="true">
        <normAutofit fontScale="62500"/><prstTxWarp prst="textDoubleWave1"><avLst/></prstTxWarp></bodyPr>
      <p><pPr marL="457200" indent="-342900"><lnSpc><spcPct val="90000"/></lnSpc><spcBef><spcPts val="600"/></spcBef>
          <buAutoNum type="romanUcPeriod" startAt="3"/><buSzPct val="80000"/></pPr>
        <fld type="slidenum"><t>7</t></fld><r><rPr sz="1050" b="true" u="sng"/><t> grün </t></r><br/>
        <fld type="datetime1"><t>today</t></fld></p><p/>)");
    // The spaces around the word survive. The first line break is the br element, and the second
    // stands between the paragraphs, the latter of which is empty.
    EXPECT_EQ(body.plainText(), u"7 grün \ntoday\n");
    EXPECT_TRUE(!body.bodyPr->wrap && body.bodyPr->upright && body.bodyPr->anchor == TextAnchor::center);
    // The left inset is given as 0 and must not be taken for missing. The right one is missing and
    // gets the default of a tenth of an inch, 144 twips.
    EXPECT_EQ(std::tuple(body.bodyPr->lIns, body.bodyPr->rIns, body.bodyPr->rot, body.bodyPr->warp),
              std::tuple(0, 144, -90, 158));

    const TextParagraph& paragraph = body.paragraphs[0];
    EXPECT_EQ(paragraph.runs[0].field->type, "slidenum");
    // The br element is a run too, number 2, so the second field has the index 3.
    EXPECT_EQ(paragraph.runs[3].field->type, "datetime1");
    const DmlRunProperties& run = *paragraph.runs[1].rPr;
    // The size is in hundredths of a point, 10.5 here. Italic is not mentioned in the XML and
    // stays unset, which differs from being switched off.
    EXPECT_TRUE(run.size == 1050 && run.bold == true && !run.italic && run.underline == Underline::sng);
    const DmlParagraphProperties& format = *paragraph.pPr;
    EXPECT_TRUE(format.leftMargin == 720 && format.indent == -540);
    // 90% of a line of 240 is 216. Below, 600 hundredths of a point are 6 points or 120 twips,
    // whatever the base is.
    EXPECT_EQ(spacingValue(240, format.spacingOf(TextSpacing::Kind::line)), 216);
    EXPECT_EQ(spacingValue(0, format.spacingOf(TextSpacing::Kind::before)), 120);
    EXPECT_EQ(format.bullet->kind, DmlBulletProperties::Kind::autoNumber);
    EXPECT_EQ(format.bullet->scheme, AutoNumberScheme::romanUcPeriod);
    // The emoji needs two UTF-16 units and the bullet has room for one, so the ordinary round
    // bullet replaces it.
    const char* emoji = "<buChar char='\U0001F600'/>";
    EXPECT_EQ(Read<DmlParagraphProperties>(emoji).bullet->character, u'\u2022');
}

TEST(DrawingFills, KeepAllEffectsOfAPicture) {
    const auto picture = Read<DmlBlipFill>(R"(<blip r:embed="rId4"><alphaModFix amt="50000"/><grayscl/>
        <duotone><prstClr val="black"/><srgbClr val="FF0000"/><prstClr val="white"/></duotone></blip><srcRect l="10000"/>)");
    // A relation id has a meaning only within its part, so the name of the part is kept beside it.
    EXPECT_EQ(picture.part + picture.relationId, "part.xmlrId4");
    // Half of 255 is 127.5, and the fraction is dropped.
    EXPECT_EQ(picture.getAlpha(), 127);
    // Of the three colours given, the second counts here, red; the white one after it is left
    // aside.
    EXPECT_EQ(picture.effects.find(DmlEffect::Kind::duotone)->secondColor.getColor({})->color, 0xFFu);
    EXPECT_EQ(picture.sourceRect, RelativeRect{10000});
}

TEST(DrawingShapes, AreMappedThroughTheirGroupsIntoTwipsOnce) {
    auto box = [](const char* tag, int x, int y, int width, int height) {
        // The test thinks in twips and the XML in EMU, 635 to the twip.
        auto emu = [](int twips) { return "'" + std::to_string(twips * 635) + "'"; };
        return "<" + std::string(tag) + " x=" + emu(x) + " y=" + emu(y) + "/><ext cx=" + emu(width) +
               " cy=" + emu(height) + "/>";
    };
    // Neither group says what coordinates its children use, so the space that the children cover
    // is taken. Here that is 100 by 100, mapped onto 400 by 100, which makes widths four times as
    // large: the first child grows from 50 to 200. The inner group has one child, which therefore
    // fills it completely, though its own numbers are 7, 7, 1 and 1.
    auto group = Read<GroupShapeHandler>(
        "<grpSpPr><xfrm>" + box("off", 1000, 2000, 400, 100) + "</xfrm></grpSpPr>" +
        "<sp><nvSpPr><cNvPr id='2' hidden='0'/></nvSpPr><spPr><xfrm flipH='true'>" +
        box("off", 0, 0, 50, 100) + "</xfrm></spPr></sp>" +
        "<mc:AlternateContent><mc:Choice><sp/></mc:Choice><mc:Fallback><grpSp><grpSpPr><xfrm>" +
        box("off", 50, 0, 50, 50) + "</xfrm></grpSpPr><graphicFrame><xfrm>" + box("off", 7, 7, 1, 1) +
        "</xfrm><graphic><graphicData><c:chart "
        "r:id='rId9'/></graphicData></graphic></graphicFrame></grpSp></mc:Fallback></mc:AlternateContent>");
    group.place();
    // The second call must change nothing, or the children would be scaled and moved twice.
    group.place();
    // The alternatives count as one child: the Fallback is read and the shape in the Choice is
    // not.
    ASSERT_EQ(group.children.size(), 2u);
    EXPECT_EQ(group.children[0]->getRect(), VxRect(1000, 2000, 1200, 2100));
    EXPECT_TRUE(!group.children[0]->isHidden() && group.children[0]->getTransform().flipH);
    const auto* frame = group.children[1]->as<GroupShapeHandler>()->children[0]->as<GraphicFrameHandler>();
    EXPECT_EQ(frame->getRect(), VxRect(1200, 2000, 1400, 2050));
    EXPECT_EQ(std::get<ChartGraphic>(frame->graphic).chartRelId, "rId9");
}

// A group that itself asks for grpFill hands on the fill of the group around it. The last group
// has no fill and does not ask, so its member ends up with none instead of reaching further out.
TEST(DrawingShapes, MembersReferToTheFillOfTheirOwnGroup) {
    const std::string member = "<sp><spPr><grpFill/></spPr></sp>";
    const auto group = Read<GroupShapeHandler>("<grpSpPr><pattFill/></grpSpPr>" + member +
                                               "<grpSp><grpSpPr><grpFill/></grpSpPr>" + member +
                                               "</grpSp><grpSp><grpSpPr/>" + member + "</grpSp>");
    const auto firstOf = [&](size_t child) -> const ShapePropertiesHandler& {
        return group.children[child]->as<GroupShapeHandler>()->children[0]->spPr;
    };
    EXPECT_TRUE(group.spPr.fill && group.children[0]->spPr.fill == group.spPr.fill);
    EXPECT_EQ(firstOf(1).fill, group.spPr.fill);
    EXPECT_TRUE(firstOf(2).noFill && !firstOf(2).fill);
}

TEST(DrawingShapes, PlaceholdersFindWhatTheyInheritFrom) {
    auto shape = [](const std::string& ph) {
        return Read<ShapeHandler>("<nvSpPr><nvPr><ph " + ph + "/></nvPr></nvSpPr>");
    };
    const PlaceholderProps centred = *shape("type='ctrTitle'").nonVisual.placeholder;
    EXPECT_TRUE(shape("type='title'").matchesPlaceholder(centred, PlaceholderMatch::loose));
    EXPECT_FALSE(shape("type='body'").matchesPlaceholder(centred, PlaceholderMatch::strict));
    // Without a position of its own a placeholder gives no rectangle, so that the caller can tell
    // it must be inherited; an empty rectangle would look like a real one.
    EXPECT_EQ(shape("idx='1'").getRect(), std::nullopt);
}

TEST(DrawingGeometry, GuidesKeepLargeNumbersAndArcsTheirAngles) {
    const auto properties =
        Read<ShapePropertiesHandler>(R"(<custGeom><avLst><gd name="adj" fmla="val 25000"/></avLst>
        <gdLst><gd name="x1" fmla="*/ w adj 100000"/></gdLst><rect l="x1" t="t" r="r" b="vc"/>
        <pathLst><path><moveTo><pt x="x1" y="63500"/></moveTo><lnTo/><arcTo wR="wd4" hR="hd4" stAng="cd2" swAng="cd2"/></path>
          <path w="10" h="10" fill="none"><moveTo><pt y="5" x="10"/></moveTo><close/></path></pathLst></custGeom>)");
    const ShapeDefinition& definition = *properties.custGeom->definition();
    // The outline is asked for 2000 by 1000, so x1 is 2000 * 25000 / 100000 = 500, and vc is 500.
    const ShapeOutline outline = definition.outline(2000, 1000, definition.adjusts);
    EXPECT_EQ(std::tuple(outline.text.left, outline.text.right, outline.text.bottom),
              std::tuple(500.0, 2000.0, 500.0));
    // The arc starts at (500, 100), because 63500 EMU are 100 twips and the lnTo without a point
    // leaves the pen where it is. With a radius of 500 across, half a turn from 180 degrees ends
    // at 1500 on the same height.
    EXPECT_NEAR(outline.paths[0].points.back().x, 1500, 0.01);
    EXPECT_NEAR(outline.paths[0].points.back().y, 100, 0.01);
    // The second path has a grid of its own, 10 by 10, so its point (10, 5) lies at the right
    // edge, halfway down.
    EXPECT_EQ(std::pair(outline.paths[1].points[0].x, outline.paths[1].points[0].y),
              std::pair(2000.0, 500.0));

    const auto preset = Read<ShapePropertiesHandler>(
        "<prstGeom prst='can'><avLst><gd name='adj2' fmla='val -5'/></avLst></prstGeom>");
    // The adjustment is filed by the number in its name. The first place stays empty, which leaves
    // the default of the preset in force.
    EXPECT_TRUE(!preset.adjusts().values[0] && preset.adjusts().values[1] == -5);
}

TEST(DrawingGeometry, ALineThatRisesIsTheMirrorImageOfOneThatRunsBack) {
    const DmlTheme theme;
    for (const char* flip : {"0", "1"}) {
        const auto rising =
            Read<ShapePropertiesHandler>("<xfrm flipH='" + std::string(flip) +
                                         "'/><prstGeom prst='lineInv'/><ln><tailEnd type='triangle'/></ln>");
        // A rising line is kept as a falling one mirrored across, so the flip read from the XML is
        // turned round: 0 becomes true and 1 false.
        EXPECT_EQ(rising.presetType(), presetTypeFromName("line"));
        EXPECT_EQ(rising.transform.flipH, *flip == '0');
        EXPECT_FALSE(rising.transform.flipV);  // which would turn its text
        const ResolvedLine line = ResolveLine(OrNull(rising.line), nullptr, {theme});
        // The mirrored line runs from the other end, so the arrow given for the tail has to change
        // places to stay at the same corner.
        EXPECT_EQ(line.headEnd.type, DmlLineEnd::Type::triangle);
        EXPECT_EQ(line.tailEnd.type, DmlLineEnd::Type::none);
    }
}

}  // namespace
}  // namespace kx::dml
