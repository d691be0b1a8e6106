/*
 * Turns small pieces of DrawingML and VML into documents and checks the frames that come out:
 * their place, size, wrapping, fill, line, text and outline. The helpers wrap a shape in a run, P
 * and BuildDocx make a package of it, and BodyFrames gives the frames to check. Tests that depend
 * on layout call finishLoading, while the others just read the document. Expected lengths are in
 * twips, 635 EMU or a twentieth of a point each, and colours have red in their lowest byte. Two of
 * the Vml tests call the path converter and the colour parser directly, without a document.
 */
#include <gtest/gtest.h>

#include "engine/ooxml/vml/color.h"
#include "engine/ooxml/vml/geometry.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/outline.h"

namespace kx {
namespace {

// P takes content that starts with a bracket as XML, so the run goes into the paragraph as it is,
// and several can be joined there.
std::string Pict(const std::string& shapes) { return "<w:r><w:pict>" + shapes + "</w:pict></w:r>"; }
std::string TextBox(const std::string& content) { return "<w:txbxContent>" + content + "</w:txbxContent>"; }
// `placement` holds the elements that come before the extent, such as position and wrapping. The
// size is fixed: 1270000 by 635000 EMU, divided by 635, gives the 2000 by 1000 twips that many
// tests expect.
std::string Drawing(const std::string& wrapper, const std::string& placement, const std::string& object) {
    return "<w:r><w:drawing><wp:" + wrapper + ">" + placement +
           "<wp:extent cx='1270000' cy='635000'/><a:graphic><a:graphicData>" + object +
           "</a:graphicData></a:graphic></wp:" + wrapper + "></w:drawing></w:r>";
}

// Both forms describe one picture in different units. The offset of 2286000 EMU and the 2.5in are
// both 3600 twips, 17.64mm rounds to 1000, and a crop of 25000 in 100000 equals 16384 in 65536, a
// quarter.
TEST(DocxDrawings, TheSamePictureLandsInTheSamePlaceInEitherVocabulary) {
    const auto document = ReadDocx(
        {{"image", "bytes"},
         {"document",
          P(Drawing("anchor",
                    "<wp:positionH relativeFrom='rightMargin'><wp:align>right</wp:align></wp:positionH>"
                    "<wp:positionV "
                    "relativeFrom='page'><wp:posOffset>2286000</wp:posOffset></wp:positionV>"
                    "<wp:wrapTight wrapText='largest'/>",
                    "<pic:pic><pic:blipFill><a:blip r:embed='image'/><a:srcRect "
                    "l='25000'/></pic:blipFill></pic:pic>") +
            Pict("<v:shape type='#_x0000_t75' style='position:absolute; "
                 "margin-top:2.5in;width:100pt;height:17.64mm;"
                 "mso-position-horizontal:right;mso-position-horizontal-relative:right-margin-area;"
                 "mso-position-vertical-relative:page'><v:imagedata r:id='image' "
                 "cropleft='16384f'/><w10:wrap type='tight' side='largest'/></v:shape>"))}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0]->m_nWrapSide, WrapSide::larger);
    EXPECT_EQ(frames[1]->m_nWrapSide, WrapSide::larger);
    for (CFrame* frame : frames) {
        EXPECT_EQ(frame->m_rcFrame, VxRect(0, 0, 2000, 1000));
        // At the right of the right margin area the picture ends at the page's edge, so its left
        // side is at 11906 - 2000 = 9906. The position is kept relative to the left margin, which
        // takes off another 1440.
        EXPECT_EQ(std::tuple(frame->m_nHorzRelative, frame->m_nPosX),
                  std::tuple(HorzRelative::margin, 11906 - 1440 - 2000));
        EXPECT_EQ(std::tuple(frame->m_nVertRelative, frame->m_nPosY), std::tuple(VertRelative::page, 3600));
        // Tight wrapping is read as square in both forms.
        EXPECT_EQ(std::tuple(frame->m_nWrapMode, frame->getPictureAttr().crop.left),
                  std::tuple(WrapMode::square, 0.25));
        EXPECT_NE(AsPictureFrame(frame)->getPictureSource(), nullptr);
        EXPECT_EQ(frame->m_pAnchorLine, &Paragraph(*document, 0));
    }
}

// The effect extent of 635000 EMU on the left adds 1000 to the width of 2000, and 1270000 at the
// bottom adds 2000 to the height of 1000. The frame keeps the size of the bare shape; the
// additions count just for the room in the line.
TEST(DocxDrawings, ALineHasRoomForTheShadowOfItsShape) {
    const auto document = ReadDocx(
        {{"document", P(Drawing("inline", "<wp:effectExtent l='635000' b='1270000'/>", "<wps:wsp/>"))}});
    const CFrame& shape = *BodyFrames(*document).at(0);
    EXPECT_EQ(shape.m_rcFrame, VxRect(0, 0, 2000, 1000));
    EXPECT_EQ(GetInlineExtent(shape), VxPoint(3000, 3000));
}

TEST(DocxDrawings, AFillIsSeenThroughItsPicture) {
    const auto document =
        ReadDocx({{"image", "bytes"},
                  {"document",
                   P(Drawing("inline", "",
                             "<pic:pic><pic:blipFill><a:blip r:embed='image'/></pic:blipFill><pic:spPr>"
                             "<a:solidFill><a:srgbClr val='0000FF'/></a:solidFill></pic:spPr></pic:pic>"))}});
    const CFillAttr& fill = BodyFrames(*document).at(0)->getDrawObject()->m_Fill;
    EXPECT_TRUE(fill.isVisible());
    // The file writes blue as RRGGBB, 0000FF, while the model has blue in its highest byte.
    EXPECT_EQ(fill.color, 0xFF0000u);
}

TEST(DocxDrawings, APictureInAShapeIsCutAndTranslucentAsTheFileSays) {
    const auto document = ReadDocx(
        {{"image", "bytes"},
         {"document", P(Drawing("inline", "",
                                "<wps:wsp><wps:spPr><a:blipFill><a:blip r:embed='image'><a:alphaModFix "
                                "amt='40000'/></a:blip><a:srcRect l='25000'/><a:stretch/></a:blipFill>"
                                "</wps:spPr></wps:wsp>"))}});
    const CFrame& shape = *BodyFrames(*document).at(0);
    // The file gives how opaque the picture is, 40000 in 100000 or 40 percent, and the frame how
    // transparent, hence 100 - 40 = 60.
    EXPECT_EQ(std::pair(shape.getPictureAttr().crop.left, shape.getTransparency()), std::pair(0.25, 60));
}

// An index from 1001 up selects from the theme's background fills, so 1001 is the first of them.
// The id "own" is declared in the theme's relationships and not in the document's, so the picture
// is found only if the id is looked up in the part that uses it. ReadDocx takes no extra items,
// which is why the package is built by hand.
TEST(DocxDrawings, AShapeMayBeFilledWithAPictureOfTheTheme) {
    const auto document = OpenDocx(BuildDocx(
        {{"image", "bytes"},
         {"theme",
          "<a:fmtScheme><a:bgFillStyleLst><a:blipFill><a:blip r:embed='own'/><a:stretch/></a:blipFill>"
          "</a:bgFillStyleLst></a:fmtScheme>"},
         {"document", P(Drawing("inline", "",
                                "<wps:wsp><wps:style><a:fillRef idx='1001'><a:srgbClr val='0000FF'/>"
                                "</a:fillRef></wps:style></wps:wsp>"))}},
        {{"word/_rels/theme.xml.rels", "<Relationships><Relationship Id='own' Type='" +
                                           OfficeRelationshipType("image") +
                                           "' Target='media/image.png'/></Relationships>"}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    EXPECT_NE(AsPictureFrame(BodyFrames(*document).at(0))->getPictureSource(), nullptr);
}

// The space of 4000 after the header's first paragraph makes the header reach far into the page
// and pushes the body down. The frame hangs from the bottom margin, so its lower edge must stay at
// 16838 - 1440 = 15398 on the default page.
TEST(DocxDrawings, ATallHeaderDoesNotMoveWhatStandsAtTheBottomMargin) {
    const auto document = OpenDocx(BuildDocx(
        {{"header1", P("head", "<w:spacing w:after='4000'/>") + P("more")},
         {"document", P("foot", "<w:framePr w:w='2000' w:h='500' w:hRule='exact' w:yAlign='bottom'/>") +
                          P("text") + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"}}));
    finishLoading(*document);
    EXPECT_EQ(BodyFrames(*document).at(0)->m_rcFrame.bottom, 16838 - 1440);
}

// An offset of 0 from the paragraph is right only once the paragraph has moved below the header.
// If the drawing were placed from the paragraph's earlier position, it would overlap the header.
TEST(DocxDrawings, WhatFloatsInTheFirstParagraphStandsBelowATallHeader) {
    const auto document = OpenDocx(BuildDocx(
        {{"header1", P("head", "<w:spacing w:after='4000'/>") + P("more")},
         {"document", P(Drawing("anchor",
                                "<wp:positionV relativeFrom='paragraph'><wp:posOffset>0</wp:posOffset>"
                                "</wp:positionV><wp:wrapSquare wrapText='bothSides'/>",
                                "<wps:wsp/>") +
                        R("text")) +
                          "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"}}));
    finishLoading(*document);
    const CFrame& header = *document->m_Pages.getPage(1)->getHeaderFrame();
    EXPECT_GE(BodyFrames(*document).at(0)->m_rcFrame.top, header.m_rcFrame.bottom);
}

// The drawing comes first in the file, so keeping the frames in the order of reading would put the
// framed text or the table last. The drawing must be last in m_Frames all the same, because it is
// in front of the text.
TEST(DocxDrawings, WhatStandsInFramesAndTablesLiesBelowTheDrawingsInFrontOfTheText) {
    const std::string drawing =
        "<w:r><w:drawing><wp:anchor relativeHeight='9'><wp:extent cx='9000' cy='9000'/>"
        "<wp:wrapNone/><a:graphic><a:graphicData><wps:wsp/></a:graphicData></a:graphic>"
        "</wp:anchor></w:drawing></w:r>";
    for (const std::string& text :
         {P("framed", "<w:framePr w:w='2000' w:x='1000'/>"),
          std::string("<w:tbl><w:tblPr><w:tblpPr w:tblpX='1000'/></w:tblPr><w:tr><w:tc>") + P("cell") +
              "</w:tc></w:tr></w:tbl>"}) {
        const auto document = ReadDocx({{"document", P(drawing) + text + P("text")}});
        EXPECT_EQ(document->m_Frames.getLast(), BodyFrames(*document).at(0)) << text;
    }
}

// A height without a rule counts as a minimum, just like "atLeast": one letter leaves the frame at
// 1500 and the long text makes it grow. With "exact" the same long text must not change the
// height.
TEST(DocxDrawings, AFrameIsAtLeastAsHighAsItsFileSays) {
    const auto heightOf = [](const std::string& text, const std::string& rule) {
        const auto document = OpenDocx(
            BuildDocx({{"document", P(R(text), "<w:framePr w:w='2000' w:h='1500' w:x='1000' " + rule + "/>") +
                                        P("text")}}));
        finishLoading(*document);
        return BodyFrames(*document).at(0)->getHeight();
    };
    // Sixty repetitions are 660 characters, which need far more than 1500 twips of height in a
    // column 2000 wide.
    std::string longText;
    for (int i = 0; i < 60; ++i) longText += "many words ";
    for (const char* const rule : {"", "w:hRule='atLeast'"}) {
        EXPECT_EQ(heightOf("a", rule), 1500);
        EXPECT_GT(heightOf(longText, rule), 1500);
    }
    EXPECT_EQ(heightOf(longText, "w:hRule='exact'"), 1500);
}

// As word processors do it since 2013; before, such a drawing went along with the text.
TEST(DocxDrawings, WhatTextRunsOverStaysWhenABoxPushesTheTextAside) {
    // Gives the left edge of the second drawing, the one without wrapping. Both drawings ask for
    // the same corner of the same paragraph, and the first pushes the text to its right.
    const auto leftIn = [](const std::string& mode) {
        const auto drawing = [](const std::string& wrap) {
            return Drawing(
                "anchor",
                "<wp:positionH relativeFrom='column'><wp:posOffset>0</wp:posOffset></wp:positionH>"
                "<wp:positionV relativeFrom='paragraph'><wp:posOffset>0</wp:posOffset></wp:positionV>" +
                    wrap,
                "<wps:wsp/>");
        };
        const auto document =
            OpenDocx(BuildDocx({{"settings", "<w:compat><w:compatSetting w:name='compatibilityMode' w:val='" +
                                                 mode + "'/></w:compat>"},
                                {"document", P(drawing("<wp:wrapSquare wrapText='bothSides'/>") +
                                               drawing("<wp:wrapNone/>") + R("text"))}}));
        finishLoading(*document);
        return BodyFrames(*document).at(1)->m_rcFrame.left;
    };
    // In mode 15 the second drawing stays at the margin of 1440. In mode 14 it follows the text
    // past the first drawing, which is 2000 wide, so it begins at 3440 or later.
    EXPECT_EQ(leftIn("15"), 1440);
    EXPECT_GE(leftIn("14"), 1440 + 2000);
}

TEST(DocxDrawings, ADropCapStandsBesideItsLinesOrInTheMargin) {
    std::string text;
    for (int i = 0; i < 40; ++i) text += "many words ";
    for (const bool isInMargin : {false, true}) {
        const std::string frame = isInMargin ? "<w:framePr w:dropCap='margin' w:hAnchor='page'/>"
                                             : "<w:framePr w:dropCap='drop' w:hAnchor='text'/>";
        // The cap has an exact height of 827 twips, about three lines of the 12 point text beside
        // it at some 276 each. Sizes are in half points, so 24 means 12 points.
        const auto document =
            OpenDocx(BuildDocx({{"document", P(R("T", Val("sz", "104")),
                                               frame + "<w:spacing w:line='827' w:lineRule='exact'/>") +
                                                 P(R(text, Val("sz", "24")))}}));
        finishLoading(*document);
        const VxRect cap = BodyFrames(*document).at(0)->m_rcFrame;
        // In the margin the cap ends where the text begins; dropped into the text, it begins
        // there.
        EXPECT_EQ(isInMargin ? cap.right : cap.left, 1440);
        // After layout the paragraph is a chain of lines. A line whose first position is above 0
        // starts to the right of the column's edge, so it makes room for the cap. The text is long
        // enough to go on below the cap, where lines are full again.
        int32_t shortLines = 0;
        for (const CLine* line = &Paragraph(*document, 0); line; line = line->getNextInList())
            shortLines += line->m_Positions[0] > 0;
        EXPECT_EQ(shortLines, isInMargin ? 0 : 3);
    }
}

// Covers four drawings in one paragraph: a VML group, a text box, a locked canvas and an object of
// an unknown kind. The hidden rectangle leaves no frame, while the unknown object keeps an empty
// one of the stated size, so that its place in the line is not lost.
TEST(DocxDrawings, GroupsMapTheirMembersAndTextBoxesKeepTheirText) {
    const auto document = ReadDocx(
        {{"document",
          P(Pict("<v:shapetype id='bare' o:spt='202' stroked='f'/>"
                 "<v:group style='width:144pt;height:72pt' coordsize='1000,500' coordorigin='100,100'>"
                 "<v:shape type='#bare' style='left:600;top:350;width:500;height:250' "
                 "fillcolor='#00a'><v:textbox inset='2.5mm,,0'>" +
                 TextBox(P("in") + P("group")) +
                 "</v:textbox></v:shape><v:line from='1100,100' to='100,600' strokeweight='2pt'/></v:group>"
                 "<v:rect style='visibility:hidden'/>") +
            Drawing(
                "inline", "",
                "<wps:wsp><wps:txbx>" + TextBox(P("new")) + "</wps:txbx><wps:bodyPr anchor='b'/></wps:wsp>") +
            Drawing("inline", "",
                    "<lc:lockedCanvas><a:sp><a:spPr><a:xfrm><a:off x='5' y='5'/><a:ext cx='9' "
                    "cy='9'/></a:xfrm></a:spPr>"
                    "<a:txSp><a:txBody><a:p><a:r><a:t>canvas</a:t></a:r></a:p></a:txBody></a:txSp></a:sp></"
                    "lc:lockedCanvas>") +
            Drawing("inline", "", "<unknown/>"))}});
    EXPECT_EQ(Outline(*document), "{{in|group|}{|}}{new|}{{canvas|}}{|}|");
    const std::vector<CFrame*> frames = BodyFrames(*document);
    const CFrame &box = *frames[0]->getChildren()->getFirst(), &line = *frames[0]->getChildren()->getLast();
    // The group maps 1000 by 500 units onto 2880 by 1440 twips, 2.88 for each unit, counted from
    // its origin at 100,100. So left is (600 - 100) * 2.88 = 1440 and top is (350 - 100) * 2.88 =
    // 720.
    EXPECT_EQ(box.m_rcFrame, VxRect(1440, 720, 2880, 1440));
    // 2.5mm rounds to 142 and the third value is a real 0. The second value, left empty, and the
    // fourth, left out, take the default of 72.
    EXPECT_EQ(box.m_rcTextInset, (FrameInsets{142, 72, 0, 72}));
    // The shape says nothing about its line; that it has none is inherited from the type "bare".
    EXPECT_FALSE(box.m_pShapeAttr->m_Stroke.isVisible());
    // The text names no colour, so it turns white on the dark blue fill.
    EXPECT_EQ(document->getCharAttr(*box.getFirstLine()->getFirstChar()).textColor, 0xFFFFFFu);
    // The line runs from right to left, which is kept as a flip, and its 2pt are 40 twips.
    EXPECT_TRUE(line.m_pShapeAttr->isLine() && line.isFlippedHorizontal() &&
                line.m_pShapeAttr->m_Stroke.width == 40);
    EXPECT_EQ(frames[1]->m_nTextAnchor, TextAnchor::bottom);
    // The one shape of the canvas is stretched over the whole extent, whatever its own small
    // offset and size are.
    EXPECT_EQ(frames[2]->getChildren()->getFirst()->m_rcFrame, VxRect(0, 0, 2000, 1000));
    EXPECT_EQ(frames[3]->m_rcFrame, VxRect(0, 0, 2000, 1000));
}

// The same group is written in both vocabularies, with 200 by 100 units on 2000 by 1000 twips, so
// a unit is 10 twips. The member's own turn of 30 degrees must not change its rectangle, which is
// kept as it is before turning.
TEST(DocxDrawings, MembersOfAGroupAreMeasuredInItsOwnSpace) {
    const auto expectMember = [](int degrees, const VxRect& expected) {
        const auto document = ReadDocx(
            {{"document",
              P(Drawing("inline", "",
                        "<wpg:wgp><wpg:grpSpPr><a:xfrm rot='" + std::to_string(degrees * 60000) +
                            "'><a:off x='0' y='0'/><a:ext cx='1270000' cy='635000'/><a:chOff x='100' "
                            "y='100'/><a:chExt cx='200' cy='100'/></a:xfrm></wpg:grpSpPr><wps:wsp><wps:spPr>"
                            "<a:xfrm rot='1800000'><a:off x='150' y='100'/><a:ext cx='100' cy='50'/></a:xfrm>"
                            "</wps:spPr></wps:wsp></wpg:wgp>") +
                Pict("<v:group style='width:100pt;height:50pt;rotation:" + std::to_string(degrees) +
                     "' coordsize='200,100' coordorigin='100,100'><v:rect "
                     "style='left:150;top:100;width:100;height:50;rotation:30'/></v:group>"))}});
        ASSERT_EQ(BodyFrames(*document).size(), 2u);
        for (const CFrame* group : BodyFrames(*document))
            EXPECT_EQ(group->getChildren()->getFirst()->m_rcFrame, expected) << degrees;
    };
    // Unturned, the member begins at (150 - 100) * 10 = 500 and is 1000 by 500.
    expectMember(0, VxRect(500, 0, 1500, 500));
    // A quarter turn of the group carries the member's centre around the group's centre at
    // 1000,500, from 1000,250 to 1250,500. The member keeps its unturned width and height about
    // the new centre, which gives 750,250 to 1750,750.
    expectMember(90, VxRect(750, 250, 1750, 750));
}

// The list style gives centred, bold text of 36 points, 720 twips. Each paragraph overrides one
// thing: the first run switches bold off and the second paragraph goes to the right. What they
// leave unsaid must still come from the style.
TEST(DocxDrawings, TextOfShapesFollowsTheirListStyle) {
    const std::string level = "<a:lvl1pPr algn='ctr'><a:defRPr sz='3600' b='1'/></a:lvl1pPr>";
    const auto document = ReadDocx(
        {{"document",
          P(Drawing(
              "inline", "",
              "<lc:lockedCanvas><a:sp><a:txSp><a:txBody><a:lstStyle>" + level +
                  "</a:lstStyle><a:p><a:r><a:rPr b='0'/><a:t>a</a:t></a:r></a:p><a:p><a:pPr algn='r'/><a:r>"
                  "<a:t>b</a:t></a:r></a:p></a:txBody></a:txSp></a:sp></lc:lockedCanvas>"))}});
    const CLine& first = *BodyFrames(*document).at(0)->getChildren()->getFirst()->getFirstLine();
    const auto lookOf = [&](const CLine& line) {
        const CCharAttr& look = document->getCharAttr(*line.getFirstChar());
        return std::tuple(document->m_ParaAttrPool.get(line.m_nParaAttr).align, look.size, look.effects);
    };
    EXPECT_EQ(lookOf(first), std::tuple(ParaAlign::center, 720, 0));
    EXPECT_EQ(lookOf(*first.getNextInList()), std::tuple(ParaAlign::right, 720, int{kBold}));
}

// Each box stands in the file twice, as a shape and as a VML fallback with other text and, in the
// third box, red colours. "box" missing from the outline shows that the fallback's text was not
// read too, and the third entry of the looks shows that its colours were not taken over.
TEST(DocxDrawings, ATextBoxIsReadOnceAndHasTheLooksOfItsNewerForm) {
    auto box = [](const std::string& properties, const std::string& attributes) {
        return "<w:r><mc:AlternateContent><mc:Choice Requires='wps'><w:drawing><wp:anchor><wp:extent "
               "cx='63500' cy='63500'/><a:graphic>"
               "<a:graphicData><wps:wsp><wps:spPr>" +
               properties + "</wps:spPr><wps:txbx>" + TextBox(P("newer")) +
               "</wps:txbx></wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing></mc:Choice>"
               "<mc:Fallback><w:pict><v:rect style='width:100pt;height:50pt' " +
               attributes + "><v:textbox>" + TextBox(P("box")) +
               "</v:textbox></v:rect></w:pict></mc:Fallback></mc:AlternateContent></w:r>";
    };
    const std::string blue = "<a:solidFill><a:srgbClr val='0000FF'/></a:solidFill>";
    const auto document =
        ReadDocx({{"document", P(box(blue, "") + box("<a:ln w='12700'>" + blue + "</a:ln>", "") +
                                 box("", "fillcolor='red' strokecolor='red'"))}});
    EXPECT_EQ(Outline(*document), "{newer|}{newer|}{newer|}|");
    // Comparing whole records needs one value for "nothing there", so a fill or a line that is
    // absent counts as kNoColor, whatever colour the object still holds.
    struct Looks {
        uint32_t fill;
        int32_t stroke;
        uint32_t strokeColor;
        auto operator<=>(const Looks&) const = default;
    };
    std::vector<Looks> looks;
    for (CFrame* frame : BodyFrames(*document)) {
        const CDrawObject& object = *frame->getDrawObject();
        looks.push_back({object.m_Fill.kind == FillKind::none ? kNoColor : object.m_Fill.color,
                         object.m_Stroke.width, object.m_Stroke.width ? object.m_Stroke.color : kNoColor});
    }
    // A line width of 12700 EMU is 20 twips, and blue is 0xFF0000 here.
    EXPECT_EQ(looks, (std::vector<Looks>{
                         {0xFF0000, 0, kNoColor}, {kNoColor, 20, 0xFF0000}, {kNoColor, 0, kNoColor}}));
}

// The same shape is offered twice, once for a vocabulary the reader knows and once for one it does
// not. The second must come from the fallback, a rectangle of 9pt, which is 180 twips.
TEST(DocxDrawings, AShapeIsReadFromDrawingMlAndFromItsFallbackWhereThatIsUnknown) {
    const auto either = [](const std::string& needs, const std::string& shape) {
        return "<w:r><mc:AlternateContent><mc:Choice Requires='" + needs + "'>" + shape +
               "</mc:Choice><mc:Fallback><w:pict><v:rect "
               "style='width:9pt;height:9pt'/></w:pict></mc:Fallback>"
               "</mc:AlternateContent></w:r>";
    };
    const std::string shape = Drawing(
        "inline", "",
        "<wps:wsp><wps:spPr><a:prstGeom prst='cloud'/><a:solidFill><a:srgbClr val='000080'/></a:solidFill>"
        "<a:effectLst><a:outerShdw dist='63500' dir='0'><a:srgbClr val='FF0000'/></a:outerShdw></a:effectLst>"
        "</wps:spPr><wps:txbx>" +
            TextBox(P("upwards")) + "</wps:txbx><wps:bodyPr vert='vert270'/></wps:wsp>");
    // Cuts off the 5 characters of <w:r> in front and the 6 of </w:r> behind, 11 together, because
    // the choice already stands within a run.
    const std::string inner = shape.substr(5, shape.size() - 11);  // without its run
    const auto document = ReadDocx({{"document", P(either("wps", inner) + either("future", inner))}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    ASSERT_EQ(frames.size(), 2u);
    constexpr int32_t kCloud = 323;
    EXPECT_EQ(frames[0]->m_pShapeAttr->m_nKind, kCloud);
    // Text turned by vert270 is marked as vertical, and the direction tells it from the other
    // vertical kinds.
    EXPECT_EQ(std::pair(frames[0]->m_bVerticalText, frames[0]->m_nTextDirection),
              std::pair(true, uint8_t{4}));
    EXPECT_EQ(document->getCharAttr(*frames[0]->getFirstLine()->getFirstChar()).textColor, 0xFFFFFFu);
    ASSERT_TRUE(frames[0]->m_pShapeAttr->hasShadow());
    // A distance of 63500 EMU is 100 twips, and direction 0 points to the right, so nothing is
    // added downwards.
    EXPECT_EQ(frames[0]->m_pShapeAttr->m_Shadow->offset, VxPoint(100, 0));
    EXPECT_EQ(frames[1]->m_rcFrame, VxRect(0, 0, 180, 180));
}

// Three shapes for each kind of fill: without the attribute, with 1 and with 0. Leaving it out
// must mean the same as 1, for a gradient as well as for a picture.
TEST(DocxDrawings, AFillTurnsWithItsShapeUnlessTheFileSaysOtherwise) {
    const auto shapes = [](const std::string& fill, const std::string& content) {
        std::string drawings;
        for (const std::string turns : {"", " rotWithShape='1'", " rotWithShape='0'"})
            drawings +=
                Drawing("inline", "",
                        "<wps:wsp><wps:spPr><a:xfrm rot='2700000'/><a:prstGeom prst='rect'/><a:" + fill +
                            turns + ">" + content + "</a:" + fill + "></wps:spPr></wps:wsp>");
        return drawings;
    };
    const auto document = ReadDocx(
        {{"image", "bytes"},
         {"document", P(shapes("gradFill",
                               "<a:gsLst><a:gs pos='0'><a:srgbClr val='FF0000'/></a:gs><a:gs pos='100000'>"
                               "<a:srgbClr val='0000FF'/></a:gs></a:gsLst>") +
                        shapes("blipFill", "<a:blip r:embed='image'/>"))}});
    std::vector<bool> turns;
    for (const CFrame* frame : BodyFrames(*document)) turns.push_back(frame->m_pShapeAttr->m_Fill.turns);
    EXPECT_EQ(turns, (std::vector{true, true, false, true, true, false}));
}

// As the page numbers in the shapes of Word's own footers.
TEST(DocxDrawings, TextStaysUprightInATurnedShapeIfTheFileSaysSo) {
    // `turn` goes to the shape and `body` to its text, so a shape can turn while its text does
    // not.
    const auto shape = [](const std::string& turn, const std::string& body) {
        return Drawing("inline", "",
                       "<wps:wsp><wps:spPr><a:xfrm " + turn + "/></wps:spPr><wps:txbx>" + TextBox(P("1")) +
                           "</wps:txbx><wps:bodyPr " + body + "/></wps:wsp>");
    };
    const std::string upright = "upright='1'";
    const auto document =
        ReadDocx({{"document", P(shape("rot='10800000' flipH='1'", upright) +
                                 shape("rot='1800000'", upright) + shape("rot='1800000'", ""))}});
    std::vector<int32_t> angles;
    for (const CFrame* frame : BodyFrames(*document)) angles.push_back(getTextAngle(*document, *frame));
    // Angles in the file are in 60000ths of a degree. The text of the first two shapes stays
    // level, at half a turn with a flip as well as at 30 degrees; without the attribute it turns
    // by 1800000 / 60000 = 30.
    EXPECT_EQ(angles, (std::vector{0, 0, 30}));
}

// The file has the member with z-index 2 first, yet the triangle with z-index 1 must be first in
// the list, since the list runs from back to front.
TEST(DocxDrawings, MembersStandInTheOrderOfTheirDepthAndWithoutMargins) {
    const auto document = ReadDocx(
        {{"image", "bytes"},
         {"document",
          P(Pict("<v:group style='width:100pt;height:100pt'>"
                 "<v:shape style='left:500;margin-left:100;width:500;height:500;z-index:2'><v:imagedata "
                 "r:id='image'/><v:textbox>" +
                 TextBox(P("over a picture")) +
                 "</v:textbox></v:shape>"
                 "<v:shape style='width:500;height:500;z-index:1' "
                 "path='m0,0l1000,0,500,1000xe'/></v:group>"))}});
    EXPECT_EQ(Outline(*document), "{{|}{over a picture|}}|");
    CFrameList& members = *BodyFrames(*document).at(0)->getChildren();
    const CFrame& triangle = *members.getFirst();
    // Without a coordsize the path has 1000 units each way. The triangle is also 1000 twips wide
    // and high, so its third point keeps its numbers.
    EXPECT_EQ(triangle.m_pShapeAttr->toShapeItem(triangle.m_rcFrame).geometry.outline().paths[0].points[2],
              (ShapePoint{500, 1000}));
    // The group puts 1000 units on 2000 twips, so the left of 500 becomes 1000. Had the margin of
    // 100 counted, it would be 1200.
    EXPECT_EQ(members.getLast()->m_rcFrame, VxRect(1000, 0, 2000, 1000));
    EXPECT_NE(AsPictureFrame(members.getLast()), nullptr);
}

// Both members are of the picture type and neither has a picture. The one without an imagedata
// element is the canvas's own area and becomes a plain shape without fill or line. The other has
// the element but no picture to go with it, and must remain a picture frame.
TEST(DocxDrawings, TheAreaOfADrawingCanvasIsNoMissingPicture) {
    // Leaves the element open, so that each use can add its own content and close it.
    const std::string area =
        "<v:shape type='#_x0000_t75' style='width:1000;height:1000' o:preferrelative='f'>";
    const auto document =
        ReadDocx({{"document", P(Pict("<v:group editas='canvas' style='width:100pt;height:100pt'>" + area +
                                      "<v:fill o:detectmouseclick='t'/></v:shape>" + area +
                                      "<v:imagedata o:title='lost'/></v:shape></v:group>"))}});
    CFrameList& members = *BodyFrames(*document).at(0)->getChildren();
    CFrame &canvas = *members.getFirst(), &lost = *members.getLast();
    EXPECT_EQ(AsPictureFrame(&canvas), nullptr);
    EXPECT_FALSE(canvas.getDrawObject()->m_Fill.isVisible() || canvas.getDrawObject()->m_Stroke.isVisible());
    EXPECT_NE(AsPictureFrame(&lost), nullptr);
}

// With a width of 100 and the adjustment 20, @0 is 100 + 0 - 20 = 80 and @1 is the middle of 80
// and 0, which is 40. Numbers left out between commas count as 0, and the unknown command zz is
// passed over together with its numbers.
TEST(Vml, PathsFollowFormulasRelativeCommandsAndMissingNumbers) {
    const std::string formulas[] = {"sum width 0 #0", "mid @0 0"};
    const int32_t adjusts[] = {20};
    const ShapeOutline outline =
        vml::ConvertVmlGeometry("m,l@0,,@1#0r10-5zz1,2c,,,,100,100xe", formulas, {0, 0}, {100, 100})
            ->outline(1000, 1000, adjusts);
    std::vector<std::pair<double, double>> points;
    for (ShapePoint point : outline.paths.at(0).points) points.emplace_back(point.x, point.y);
    // Points come out ten times larger, as 100 units are drawn on 1000. The relative step of 10,-5
    // goes from 40,20 to 50,15, and the last three points belong to the curve, whose control
    // points are both left out.
    EXPECT_EQ(points,
              (decltype(points){{0, 0}, {800, 0}, {400, 200}, {500, 150}, {0, 0}, {0, 0}, {1000, 1000}}));
}

// Some programs write paths whose numbers stand for formulas that only they know.
TEST(Vml, AnUnreadablePathLeavesTheShapeTheFormOfItsType) {
    const std::string path = " path='m0,0l-2147483645,0l-2147483645,-2147483646xe'",
                      size = " style='width:50pt;height:50pt'";
    // The second shape names a type that the document does not define, so its form has to come
    // from the number in the type's name.
    const auto document =
        ReadDocx({{"document", P(Pict("<v:rect" + path + size + "/>") +
                                 Pict("<v:shape type='_x0000_t23'" + path + size + "/>"))}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    constexpr int32_t kDonut = 23;
    EXPECT_EQ(frames.at(0)->m_pShapeAttr->m_nKind, CPresetShape::kRectangle);
    EXPECT_EQ(frames.at(1)->m_pShapeAttr->m_nKind, kDonut);
}

// The text is 10000 - 1000 - 1000 = 8000 wide, and that is the width of the first rule. The share
// is given in tenths of a percent, so 250 is a quarter, or 2000.
TEST(Vml, AHorizontalRuleWithoutAWidthHasThatOfTheTextOrAShareOfIt) {
    const std::string rule = "<v:rect style='width:0;height:1.5pt' o:hr='t' ";
    const auto document = ReadDocx({{"document", P(Pict(rule + "/>") + Pict(rule + "o:hrpct='250'/>")) +
                                                     "<w:sectPr><w:pgSz w:w='10000' w:h='10000'/>"
                                                     "<w:pgMar w:left='1000' w:right='1000'/></w:sectPr>"}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    EXPECT_EQ(frames.at(0)->m_rcFrame.right - frames.at(0)->m_rcFrame.left, 8000);
    EXPECT_EQ(frames.at(1)->m_rcFrame.right - frames.at(1)->m_rcFrame.left, 2000);
}

// The arc is cut from an ellipse that reaches from -21600 to 21600, twice as wide as the
// coordinate space. The frame must show the coordinate space and not the whole ellipse; otherwise
// the arc would start in the middle, at 500 instead of 0.
TEST(Vml, AnArcFillsItsFrame) {
    const auto document = ReadDocx(
        {{"document",
          P(Pict(
              "<v:shapetype id='_x0000_t19' coordsize='21600,21600' o:spt='19' "
              "path='wr-21600,,21600,43200,,,21600,21600nfewr-21600,,21600,43200,,,21600,21600l,21600nsxe'/>"
              "<v:shape type='#_x0000_t19' style='width:50pt;height:50pt'/>"))}});
    const CFrame& arc = *BodyFrames(*document).at(0);
    const auto outline = arc.m_pShapeAttr->toShapeItem(arc.m_rcFrame).geometry.outline();
    EXPECT_NEAR(outline.paths.at(0).points.front().x, 0, 1);
    EXPECT_NEAR(outline.paths.at(0).points.back().y, 1000, 1);
}

// Angles of an arc run clockwise from the top: 90 is the middle of the right side, 2000,500, and
// 180 the middle of the bottom, 1000,1000. The curve's points are counted from the frame's corner,
// so its end is 50 - 10 = 40pt to the right, which is 800.
TEST(Vml, ArcsAndCurvesHaveElementsOfTheirOwn) {
    const auto document = ReadDocx(
        {{"document",
          P(Pict("<v:arc style='width:100pt;height:50pt' startangle='90' endangle='180'/>") +
            Pict("<v:curve from='10pt,10pt' control1='20pt,40pt' control2='30pt,40pt' to='50pt,10pt'/>"))}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    const std::pair<ShapePoint, ShapePoint> ends[] = {{{2000, 500}, {1000, 1000}}, {{0, 0}, {800, 0}}};
    for (size_t i = 0; i < std::size(ends); ++i) {
        const CFrame& frame = *frames.at(i);
        const auto outline = frame.m_pShapeAttr->toShapeItem(frame.m_rcFrame).geometry.outline();
        const auto& points = outline.paths.at(0).points;
        EXPECT_NEAR(points.front().x, ends[i].first.x, 1);
        EXPECT_NEAR(points.front().y, ends[i].first.y, 1);
        EXPECT_NEAR(points.back().x, ends[i].second.x, 1);
        EXPECT_NEAR(points.back().y, ends[i].second.y, 1);
    }
}

// The shape's own `stroked` decides when it is there, even against the `on` of the stroke element.
// Without it `on` decides, and if that is missing too, there is a line. Each case begins within
// the opening tag of the rectangle and closes that tag itself.
TEST(Vml, AShapeSaysBeforeItsStrokeWhetherItHasALine) {
    const std::pair<const char*, bool> cases[] = {{"stroked='f'><v:stroke on='t'/>", false},
                                                  {"stroked='t'><v:stroke on='f'/>", true},
                                                  {"><v:stroke on='f'/>", false},
                                                  {"><v:stroke dashstyle='dash'/>", true}};
    for (const auto& [stroke, isVisible] : cases) {
        const auto document = ReadDocx(
            {{"document",
              P(Pict(std::string("<v:rect style='width:9pt;height:9pt' ") + stroke + "</v:rect>"))}});
        EXPECT_EQ(BodyFrames(*document).at(0)->getDrawObject()->m_Stroke.width > 0, isVisible) << stroke;
    }
}

// A focus of 100% turns the direction round: 90 degrees alone runs to the left, and with that
// focus to the right. -90 with the focus runs to the right as well, so it cannot simply be treated
// as 270, which runs there without one. A focus of 50% starts from the middle.
TEST(Vml, AGradientRunsTheSameWayWithAnAngleOfEitherSign) {
    constexpr int32_t kRight = 0, kLeft = 1, kDown = 2, kUp = 3, kFromMiddle = 5, kDownLeft = 9;
    const struct {
        const char* direction;
        int32_t style;
    } cases[] = {{"angle='-90' focus='100%'", kRight},
                 {"angle='90' focus='100%'", kRight},
                 {"angle='90'", kLeft},
                 {"angle='270'", kRight},
                 {"angle='0'", kUp},
                 {"angle='180'", kDown},
                 {"angle='-180' focus='100%'", kDown},
                 {"angle='90' focus='50%'", kFromMiddle},
                 {"angle='30'", kDownLeft}};
    for (const auto& [direction, style] : cases) {
        const auto document =
            ReadDocx({{"document", P(Pict(std::string("<v:rect style='width:9pt;height:9pt'><v:fill "
                                                      "type='gradient' ") +
                                          direction + "/></v:rect>"))}});
        EXPECT_EQ(BodyFrames(*document).at(0)->m_pShapeAttr->m_Fill.gradientStyle, style) << direction;
    }
}

// The second argument is the fill that "fill" refers to, here a green of 128. Darkening by 128 of
// 255 leaves about half of it, 0x40, while lightening by 0 gives white. The index in brackets
// after a colour is ignored, and #1a3 is short for 11AA33. Names that look alike differ: darkRed
// is 0x80 and dkRed 0x8B.
TEST(Vml, Colours) {
    const std::pair<const char*, uint32_t> cases[] = {{"#1a3 [3204]", 0x33AA11},
                                                      {"FF0000", 0xFF},
                                                      {"black [3213]", 0},
                                                      {"none", 0xFFFFFF},
                                                      {"darkRed", 0x80},
                                                      {"dkRed", 0x8B},
                                                      {"orange", 0x00A5FF},
                                                      {"fill darken(128)", 0x004000},
                                                      {"fill lighten(0)", 0xFFFFFF}};
    for (const auto& [text, color] : cases)
        EXPECT_EQ(vml::ParseVmlFillModifier(text, 0x008000), color) << text;
}

}  // namespace
}  // namespace kx
