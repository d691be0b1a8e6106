/*
 * Checks what PptxLoader makes of small decks written as XML strings and, for the password, of one
 * protected file from the test data. TwoMasters supplies the shared deck, keyed by part name; a
 * test changes single parts or lets SlideOf put its own shapes on slide 1, then compares fields of
 * the loaded SlideRecord. Lengths and font sizes are expected in units of 635 EMU, 20 to the
 * point, so 12192000 EMU become 19200 and 12 point text becomes 240. An expected value often comes
 * from the layout, master or theme and not from the slide, so a change to TwoMasters reaches many
 * tests.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/ooxml/pptx_reader/timing.h"
#include "engine/paint/brush_pen.h"
#include "engine/paint/gradient_rings.h"
#include "engine/ppt/display/text_fit.h"
#include "engine/shape/geometry/shape_shadow.h"
#include "engine/viewer/memo/document_reader.h"
#include "tests/ooxml/xml_snippet.h"
#include "tests/pptx/pptx_deck.h"

namespace kx::pptx {
namespace {

using ppt::SlideRecord;
using ppt::SlideShape;

// Red is in the lowest byte, so srgbClr 'FF0000' is expected back as 0x0000FF and '0000FF' as
// 0xFF0000.
constexpr uint32_t kRed = 0x0000FF, kBlue = 0xFF0000, kWhite = 0xFFFFFF;

// The colorMap attributes decide which theme colors bg1 and tx1 stand for, so the same text serves
// as a light and as a dark master. The background and the title's letters follow that map, while
// the body's accent1 is not mapped here and depends on the theme alone.
std::string Master(const std::string& colorMap) {
    return "<cSld><bg><bgRef idx='1001'><schemeClr val='bg1'/></bgRef></bg><spTree>" +
           Sp("type='title'", Xfrm(100, 200, 9000, 1000), "<bodyPr anchor='ctr' lIns='0'/>" + Para("Title")) +
           Sp("type='body' idx='1'", Xfrm(100, 2000, 9000, 5000) + Solid("accent1"), "<bodyPr/>") +
           "</spTree></cSld><clrMap " + colorMap + R"(/><txStyles>
        <titleStyle><lvl1pPr algn='ctr'><defRPr sz='4400'>)" +
           Solid("tx1") + R"(<latin typeface='+mj-lt'/></defRPr></lvl1pPr></titleStyle>
        <bodyStyle><lvl1pPr marL='342900' indent='-342900'><buFont typeface='Arial'/><buChar char='*'/><defRPr sz='3200'/></lvl1pPr>
          <lvl2pPr marL='742950' indent='-285750'><buChar char='-'/><defRPr sz='2800' b='1'/></lvl2pPr></bodyStyle></txStyles>)";
}

// The three slides have the same shapes, so what differs between them is inherited. By the
// expectations below, slides 1 and 3 use the first layout, master and theme, and slide 2 the
// second ones. A part that begins with attributes, such as slideLayout2, continues the start tag
// of its root element.
DeckParts TwoMasters() {
    // The title has no place here, and idx 1 and 2 have neither type nor fill, so the search has
    // to go on to the master's title and body.
    const std::string layout = Tree(
        Sp("type='title'", "", "<bodyPr/>") +
        Sp("idx='1'", Xfrm(100, 2000, 4000, 5000),
           "<lstStyle><lvl2pPr><defRPr sz='2000'/></lvl2pPr></lstStyle>") +
        Sp("idx='2'", Xfrm(5000, 2000, 4000, 5000), "<lstStyle><lvl1pPr><buNone/></lvl1pPr></lstStyle>"));
    // idx 2 comes before idx 1, the reverse of the layout, so matching by position instead of idx
    // would swap the two places. The type ctrTitle has to find the layout's plain title.
    const std::string slide =
        Tree(Sp("type='ctrTitle'", "", "<bodyPr><normAutofit fontScale='62500'/></bodyPr>" + Para("Hello")) +
             Sp("idx='2'", "", Para("right", "<pPr><defRPr sz='900'/></pPr>")) +
             Sp("idx='1'", "",
                Para("one", "<pPr><buClr><schemeClr val='accent1'/></buClr></pPr>") +
                    Para("two", "<pPr lvl='1'/>") +
                    Para("three", "<pPr><buAutoNum type='romanLcParenR' startAt='3'/></pPr>")) +
             Sp("", Xfrm(0, 0, 10, 10), "<p><fld type='slidenum'><t>#</t></fld></p>"));
    // defaultTextStyle describes level 1 and no other; the test of text outside of placeholders
    // relies on level 2 being absent.
    return {{"presentation",
             "<sldSz cx='12192000' cy='6858000'/><defaultTextStyle><lvl1pPr><defRPr "
             "sz='1200'/></lvl1pPr></defaultTextStyle>"},
            {"theme1", Theme("FF0000")},
            {"theme2", Theme("0000FF")},
            {"slideMaster1", Master("bg1='lt1' tx1='dk1'")},
            {"slideMaster2", Master("bg1='dk1' tx1='lt1'")},
            {"slideLayout1", " type='twoObj'>" + layout},
            {"slideLayout2", " showMasterSp='false'>" + layout},
            {"slide1", slide},
            {"slide2", slide},
            {"slide3",
             " show='0'>" + slide + "<clrMapOvr><overrideClrMapping bg1='accent1' tx1='lt1'/></clrMapOvr>"},
            {"notesMaster1", Tree(Sp("type='body'", "", Para("Text"))) +
                                 "<notesStyle><lvl1pPr algn='r'><defRPr sz='900'/></lvl1pPr></notesStyle>"},
            {"notesSlide2",
             Tree(Sp("type='sldNum'", "", Para("2")) + Sp("type='body' idx='1'", "", Para("Speak up")))}};
}

// Looks at the first run alone. The shape must have text, as the pointer is not checked, and it
// must outlive the returned reference; a missing paragraph or run throws from at().
const ppt::TextRunFormat& FormatOf(const SlideShape& shape, size_t paragraph = 0) {
    return shape.text->paragraphs.at(paragraph).runs.at(0).format;
}

// Replaces slide 1, so the shapes inherit from the first layout, master and theme unless parts
// says otherwise. Groups are resolved afterwards, which puts their members into slide coordinates;
// tests that call loadSlide directly go without this step.
SlideRecord SlideOf(const std::string& shapes, DeckParts parts = TwoMasters()) {
    parts["slide1"] = Tree(shapes);
    SlideRecord slide = OpenDeck(parts).loadSlide(1);
    ppt::ResolveGroups(slide.shapes);
    return slide;
}

TEST(PptxPlaceholders, TakeWhatTheyLeaveOpenFromLayoutAndMaster) {
    const SlideRecord slide = OpenDeck(TwoMasters()).loadSlide(1);
    ASSERT_EQ(slide.shapes.size(), 4u);
    const SlideShape &title = slide.shapes[0], &right = slide.shapes[1], &left = slide.shapes[2];
    // The rectangle is the master's Xfrm(100, 200, 9000, 1000) given as edges: 100 + 9000 = 9100
    // and 200 + 1000 = 1200.
    EXPECT_EQ(title.pose.rect(), VxRect(100, 200, 9100, 1200));
    EXPECT_EQ(title.text->anchor, ppt::ShapeTextFormat::Anchor::middle);
    EXPECT_EQ(title.text->insets.left, 0);
    EXPECT_EQ(title.text->paragraphs[0].alignment, ppt::TextAlignment::centre);
    // 44 points at 62.5 % are 27.5, which is rounded to 28 whole points, and 28 * 20 = 560. The
    // face +mj-lt is a reference that the theme resolves.
    EXPECT_EQ(std::pair(FormatOf(title).faceName, FormatOf(title).size),
              std::pair(std::u16string(u"Cambria"), 560));

    EXPECT_EQ(right.pose.rect().left, 5000);
    // buNone in the layout removes the '*' that the master's body style would give.
    EXPECT_FALSE(right.text->paragraphs[0].bullet);
    // The defRPr of the paragraph itself beats the 32 points of the master: 9 * 20 = 180.
    EXPECT_EQ(FormatOf(right).size, 180);
    EXPECT_EQ(left.fill.color, kRed);
    const auto& lines = left.text->paragraphs;
    EXPECT_EQ(std::get<ppt::BulletChar>(lines[0].bullet->sign).character, u'*');
    EXPECT_TRUE(lines[0].bullet->color == kRed && lines[0].bullet->faceName == u"Arial");
    // marL is 742950 / 635 = 1170, and the indent of -285750 / 635 = -450 counts from there, so
    // the first line starts at 720. Properties are merged one by one: the layout's 20 points
    // replace the master's 28, but bold, which the layout leaves open, stays.
    EXPECT_EQ(std::tuple(lines[1].firstLineIndent, lines[1].textIndent, FormatOf(left, 1).size,
                         FormatOf(left, 1).bold),
              std::tuple(720, 1170, 400, true));
    // The paragraph's own numbering replaces the inherited character, and its count begins at
    // startAt.
    EXPECT_EQ(std::get<ppt::BulletNumber>(lines[2].bullet->sign),
              (ppt::BulletNumber{ppt::BulletNumber::Digits::lowerRoman,
                                 ppt::BulletNumber::Punctuation::parenthesis, 3}));
    EXPECT_EQ(FormatOf(slide.shapes[3]).size, 240);
}

// The fill of the master's body would be red, so white shows that the style on the slide's own
// shape is asked first.
TEST(PptxPlaceholders, HaveTheLookOfTheirOwnStyleBeforeThatOfTheMaster) {
    const std::string style = "<style><fillRef idx='1'><schemeClr val='lt1'/></fillRef></style>";
    std::string body = Sp("type='body' idx='1'", "", Para("x", "<pPr marR=" + Emu(300) + "/>"));
    // Sp has no argument for a style, so it is inserted where it belongs in an sp, between the
    // properties and the text.
    body.insert(body.find("<txBody>"), style);
    const SlideShape shape = SlideOf(body).shapes.at(0);
    EXPECT_EQ(shape.fill.color, kWhite);
    EXPECT_EQ(shape.text->paragraphs.at(0).endIndent, 300);
}

TEST(PptxLoader, GivesEachSlideItsOwnMasterInAnyOrder) {
    PptxLoader loader = OpenDeck(TwoMasters());
    ASSERT_EQ(loader.slideCount(), 3);
    EXPECT_EQ(loader.slideSize(), VxPoint(19200, 10800));
    // Loading backwards and comparing the keys with those of fresh loaders shows that a key does
    // not depend on which slides were loaded before.
    const SlideRecord third = loader.loadSlide(3), second = loader.loadSlide(2), first = loader.loadSlide(1);
    EXPECT_EQ(first.masterKey, OpenDeck(TwoMasters()).loadSlide(1).masterKey);
    EXPECT_EQ(second.masterKey, OpenDeck(TwoMasters()).loadSlide(2).masterKey);

    EXPECT_EQ(std::tuple(FormatOf(first.shapes[0]).color, first.layout, first.isHidden),
              std::tuple(0u, SlideLayoutType::twoColumns, false));
    // The second master maps tx1 to lt1, hence the white title, and the second theme has blue as
    // accent1.
    EXPECT_EQ(std::pair(FormatOf(second.shapes[0]).color, second.shapes[2].fill.color),
              std::pair(kWhite, kBlue));
    // The field stores '#', which the number of the slide replaces.
    EXPECT_EQ(second.shapes[3].text->plainText(), u"2");
    // The notes slide also has a slide number shape with the text "2"; the notes must be its body
    // placeholder. Alignment and size then come from the notesStyle of the notes master, 9 * 20 =
    // 180.
    EXPECT_EQ(second.notes->text->plainText(), u"Speak up");
    EXPECT_EQ(second.notes->text->paragraphs[0].alignment, ppt::TextAlignment::right);
    EXPECT_EQ(FormatOf(*second.notes).size, 180);
    EXPECT_FALSE(first.notes || first.background);
    // Slide 3 has no bg element, but its override turns the bg1 of the master's background into
    // accent1. The master's own background would then have the wrong color, so the slide carries
    // one itself. Slide 1 has no override and needs none.
    EXPECT_TRUE(third.isHidden && third.background->color == kRed &&
                FormatOf(third.shapes[0]).color == kWhite);

    // The key of a slide leads to its layout and the key of the layout to the master, so
    // loadMaster serves for both steps.
    const SlideRecord layout = loader.loadMaster(second.masterKey);
    EXPECT_FALSE(layout.showsMasterShapes);
    // The second master maps bg1 to dk1, so its background is black.
    EXPECT_EQ(loader.loadMaster(layout.masterKey).background->color, 0u);
    EXPECT_EQ(loader.layouts().size(), 2u);
}

// An override on a layout reaches the slides that use it, and one on a slide stays there. All
// three slides come from one loader, so a shared theme changed in place for slide 1 would show up
// as white on slide 3.
TEST(PptxLoader, ASlideOrLayoutMayChangeTheTheme) {
    const auto accent = [](const std::string& color) {
        return "<clrScheme><accent1><srgbClr val='" + color + "'/></accent1></clrScheme>";
    };
    DeckParts parts = TwoMasters();
    parts["themeOverrideslide1"] = accent("FFFFFF");
    parts["themeOverrideslideLayout2"] = accent("00FF00");
    PptxLoader loader = OpenDeck(parts);
    EXPECT_EQ(loader.loadSlide(1).shapes[2].fill.color, kWhite);
    EXPECT_EQ(loader.loadSlide(2).shapes[2].fill.color, 0x00FF00u);
    EXPECT_EQ(loader.loadSlide(3).shapes[2].fill.color, kRed);
}

TEST(PptxLoader, DamageCostsOnlyWhatItHits) {
    DeckParts parts = TwoMasters();
    parts["slide1"] = "<<";
    // The damage follows a complete shape, which must survive it.
    parts["slide3"] = "<cSld><spTree>" + Sp("", "", Para("kept")) + "<<";
    parts["slideLayout2"] = "<<";
    PptxLoader loader = OpenDeck(parts);
    // OpenDeck has accepted the deck with this broken slide in it; the error comes when the slide
    // itself is asked for. A number beyond the last slide is an error too.
    EXPECT_THROW(loader.loadSlide(1), EngineError);
    EXPECT_THROW(loader.loadSlide(4), EngineError);
    // With its layout unreadable, the slide still reaches the second master, where the title has
    // its place.
    EXPECT_EQ(loader.loadSlide(2).shapes[0].pose.rect(), VxRect(100, 200, 9100, 1200));
    EXPECT_EQ(loader.loadSlide(3).shapes.at(0).text->plainText(), u"kept");
    // A slide without layout and master is no error; its key says that there is none.
    EXPECT_EQ(OpenDeck({{"slide1", Tree(Sp("type='title'", "", Para("alone")))}}).loadSlide(1).masterKey,
              ppt::kNoMaster);
    // Damage to the presentation part concerns the whole deck, so here opening throws already.
    EXPECT_THROW(OpenDeck({{"presentation", "<<"}}), EngineError);
}

TEST(PptxLoader, AProtectedFileAsksForItsPassword) {
    // Returns 0 if the file opens and shows the expected text, otherwise the error code.
    // Exceptions of other types are not caught and fail the test.
    const auto errorWith = [](const char* password) {
        try {
            PptxLoader loader(DocumentFile{KX_TEST_DATA "/office/protected.pptx", password});
            EXPECT_EQ(loader.loadSlide(1).shapes.at(0).text->plainText(), u"The secret slide.");
            return 0;
        } catch (const EngineError& error) {
            return error.code();
        }
    };
    EXPECT_EQ(errorWith(""), kErrorPasswordNeeded);
    EXPECT_EQ(errorWith("wrong"), kErrorWrongPassword);
    // This password has a letter outside of ASCII, so the conversion of its bytes matters as well.
    EXPECT_EQ(errorWith("Sésame"), 0);
    // The context is reached through a free function and belongs to no loader, so it is set here
    // to keep later tests independent of the attempts above.
    GetDecryptionContext().setPassword("");
}

TEST(PptxShapes, GroupsStretchAndFillTheirMembersAndStylesComeFromTheTheme) {
    const std::string styled =
        "<sp><spPr>" + Xfrm(50, 0, 50, 100) +
        "<prstGeom prst='ellipse'/></spPr><style>"
        "<lnRef idx='1'><schemeClr val='tx1'/></lnRef><fillRef idx='1'><schemeClr val='accent1'/></fillRef>"
        "<fontRef idx='minor'><schemeClr val='lt1'/></fontRef></style><txBody>" +
        Para("x") + "</txBody></sp>";
    const SlideRecord slide =
        SlideOf("<grpSp><grpSpPr>" +
                    Xfrm(1000, 1000, 400, 100, "flipH='true'",
                         "<chOff x='0' y='0'/><chExt cx=" + Emu(200) + " cy=" + Emu(100) + "/>") +
                    Solid("lt1") + "</grpSpPr>" + Sp("", Xfrm(0, 0, 50, 100) + "<grpFill/>", "") +
                    "<AlternateContent><Choice><sp/></Choice><Fallback>" + styled +
                    "</Fallback></AlternateContent></grpSp>"
                    "<pic><blipFill><blip r:embed='missing'/></blipFill></pic><pic><blipFill><blip "
                    "r:embed='image1'/><srcRect l='25000'/></blipFill></pic>" +
                    Sp("", "", Para("x", "<pPr><buBlip><blip r:embed='image1'/></buBlip></pPr>")),
                [] {
                    DeckParts parts = TwoMasters();
                    parts["image1"] = "bytes";
                    return parts;
                }());
    ASSERT_EQ(slide.shapes.size(), 4u);
    const std::vector<SlideShape>& members = slide.shapes[0].members;
    // The Choice holds an empty sp. Two members, and not three, mean that of the alternatives just
    // the Fallback was read.
    ASSERT_EQ(members.size(), 2u);
    // The group shows a child space 200 wide at a width of 400, so 0 to 50 becomes 0 to 100. flipH
    // mirrors that to 300 to 400, which is 1300 to 1400 on the slide. The height is not scaled,
    // and grpFill takes the white of the group.
    EXPECT_EQ(std::pair(members[0].pose.rect(), members[0].fill.color),
              std::pair(VxRect(1300, 1000, 1400, 1100), kWhite));
    // The shape sets none of these colors or widths itself; its style refers to the theme for the
    // line, the fill and the letters.
    EXPECT_EQ(
        std::tuple(members[1].type, members[1].fill.color, members[1].line.width, FormatOf(members[1]).color),
        std::tuple(SlideShape::kEllipse, kRed, 40, kWhite));
    // A picture whose image cannot be found stays in the list as a gray shape.
    EXPECT_TRUE(!slide.shapes[1].picture && slide.shapes[1].fill.color == 0xF0F0F0);
    // The image data is passed on undecoded: "bytes" is no image, yet its 5 bytes arrive. Crops
    // are given in thousandths of a percent, so 25000 is 0.25.
    EXPECT_TRUE(slide.shapes[2].picture->image.data.read().size() == 5 &&
                slide.shapes[2].picture->attributes.crop.left == 0.25);
    EXPECT_EQ(slide.shapes[3].text->paragraphs[0].bullet->picture.size(), 5u);
}

TEST(PptxShapes, ALineThatRisesEndsAtItsTop) {
    const SlideRecord slide = SlideOf(
        Sp("", Xfrm(0, 0, 50, 100) + "<prstGeom prst='lineInv'/><ln><tailEnd type='triangle'/></ln>", ""));
    const SlideShape& shape = slide.shapes.at(0);
    // A plain line falls from top left to bottom right. Mirrored, it runs from top right to bottom
    // left, which covers the same stroke as lineInv but in the opposite direction. The arrowhead
    // at the tail of the file's line, at the top right, therefore belongs to the start of the
    // loaded one.
    EXPECT_TRUE(shape.pose.flipH && !shape.pose.flipV);
    EXPECT_EQ(std::pair(shape.line.start.type, shape.line.end.type),
              std::pair(ArrowheadType::triangle, ArrowheadType::none));
}

TEST(PptxShapes, GradientsRunFromTheirFirstStopToTheirLastInTheNearestDirection) {
    const std::string blueEnd = "<gs pos='100000'><srgbClr val='0000FF'/></gs>";
    const std::string blueMiddle =
        "<gs pos='100000'><srgbClr val='FF0000'/></gs><gs pos='50000'><srgbClr val='0000FF'/></gs>";
    // Angles are in 60000ths of a degree. 16200000 is 270 degrees, still a vertical gradient but
    // reversed, hence variant 2. With blue in the middle of two reds the variant is 3. A
    // fillToRect with l and t at 100 % shrinks to the lower right corner, and its values may be
    // written as '100000' or as '100%'.
    const std::tuple<std::string, std::string, GradientType, int> cases[] = {
        {blueEnd, "<lin ang='0'/>", GradientType::across, 1},
        {blueEnd, "<lin ang='16200000'/>", GradientType::down, 2},
        {blueMiddle, "<lin ang='2700000'/>", GradientType::diagonalDown, 3},
        {blueEnd, "<path path='rect'><fillToRect l='100000' t='100000'/></path>", GradientType::corner, 4},
        {blueEnd, "<path path='rect'><fillToRect l='50%' t='50%' r='50%' b='50%'/></path>",
         GradientType::centre, 1},
        {blueEnd, "<path path='circle'><fillToRect l='50%' t='50%' r='50%' b='50%'/></path>",
         GradientType::focus, RingVariantOf({0.5, 0.5})},
        {blueEnd, "<path path='circle'><fillToRect l='100%' t='100%'/></path>", GradientType::focus,
         RingVariantOf({1, 1})}};
    for (const auto& [stops, direction, type, variant] : cases) {
        // The stop at position 0 is written last, so the colors come out right only if the stops
        // are ordered by position and not as they stand in the file.
        const ShapeFill fill =
            SlideOf(Sp("",
                       "<gradFill><gsLst>" + stops + "<gs pos='0'><srgbClr val='FF0000'/></gs></gsLst>" +
                           direction + "</gradFill>",
                       ""))
                .shapes.at(0)
                .fill;
        EXPECT_EQ(std::tuple(fill.color, fill.backColor, GradientType{fill.gradientType},
                             int{fill.gradientVariant}),
                  std::tuple(kRed, kBlue, type, variant))
            << direction;
    }
}

TEST(PptxShapes, KeepWhatTwoColorsOrAHardEdgeCannotTell) {
    const SlideShape shape =
        SlideOf(
            Sp("",
               "<gradFill><gsLst><gs pos='0'><srgbClr val='FF0000'/></gs><gs pos='40000'><srgbClr "
               "val='0000FF'/></gs><gs pos='100000'><srgbClr val='FFFFFF'><alpha val='0'/></srgbClr></gs>"
               "</gsLst><lin ang='0'/></gradFill><effectLst><outerShdw blurRad=" +
                   Emu(60) + " dist=" + Emu(20) +
                   " sx='120000' sy='150000' algn='ctr'><srgbClr val='000000'/></outerShdw></effectLst>",
               "<p><r><rPr spc='-150'><highlight><srgbClr val='FF0000'/></highlight></rPr><t>x</t></r></p>"))
            .shapes.at(0);
    // Two colors cannot express the blue at 0.4, so the whole list is kept, with an opacity for
    // each stop.
    EXPECT_EQ(shape.fill.stops, (ColorStops{{0, kRed}, {0.4, kBlue}, {1, kWhite, 0}}));
    // The transparent last stop must not make the whole fill transparent.
    EXPECT_EQ(shape.fill.opacity, 255);
    EXPECT_EQ(shape.shadow.blur, 60);
    // sx and sy count 100000 as full size, so 120000 is 1.2. The tolerance allows for a scale that
    // ScaleOf works out from the shadow.
    EXPECT_NEAR(ScaleOf(shape.shadow).x, 1.2, 0.001);
    EXPECT_NEAR(ScaleOf(shape.shadow).y, 1.5, 0.001);
    // spc is in hundredths of a point: -1.5 points * 20 = -30.
    EXPECT_EQ(std::pair(FormatOf(shape).letterSpacing, FormatOf(shape).highlight),
              std::pair(-30, std::optional(kRed)));
    const std::string glow =
        "<effectLst><glow rad=" + Emu(40) + "><srgbClr val='FF0000'/></glow></effectLst>";
    // A glow is loaded as a shadow without offset. Its radius of 40 counts on both sides, which
    // gives a blur of 80, whereas blurRad above is taken as it is.
    const ShapeShadowFormat shadow = SlideOf(Sp("", glow, Para("x"))).shapes.at(0).shadow;
    EXPECT_EQ(std::tuple(shadow.blur, shadow.offset, shadow.color), std::tuple(80, VxPoint(), kRed));
}

TEST(PptxShapes, WarpedTextIsATextEffectAndCamerasTurnOnlyWhatIsNotSeenFromTheFront) {
    // The argument has to close the start tag of the camera itself, so that a rot element can
    // follow it.
    auto scene = [](const std::string& camera) {
        return Sp("", "<scene3d><camera " + camera + "</camera></scene3d>", "");
    };
    const SlideRecord slide =
        SlideOf(Sp("", "", "<bodyPr><prstTxWarp prst='textArchUp'/></bodyPr>" + Para("Arch")) +
                scene("prst='isometricTopUp'>") + scene("prst='orthographicFront'>") +
                scene("prst='isometricTopUp'><rot lat='21000000' lon='0' rev='0'/>"));
    EXPECT_TRUE(IsTextEffectShapeType(slide.shapes[0].type) && slide.shapes[0].textEffect.text == u"Arch");
    // Without a rot element the angles come from the name of the camera.
    EXPECT_EQ(std::pair(slide.shapes[1].scene3D->rotationX, slide.shapes[1].scene3D->rotationZ),
              std::pair(35.0, -60.0));
    EXPECT_FALSE(slide.shapes[2].scene3D);
    // An explicit rot replaces the angles of the named camera. 21000000 / 60000 = 350 degrees of
    // latitude become a rotation of 10, the rest of the full turn.
    EXPECT_EQ(std::pair(slide.shapes[3].scene3D->rotationX, slide.shapes[3].scene3D->rotationY),
              std::pair(10.0, 0.0));
}

TEST(PptxShapes, ShowTheirTextWhateverIsDoneToIt) {
    const std::string turned = Xfrm(0, 0, 2000, 1000, "rot='5400000'");
    const SlideRecord slide = SlideOf(
        Sp("", turned, "<bodyPr upright='1'/>" + Para("upright")) +
        Sp("", Solid("accent1"), "<bodyPr><prstTxWarp prst='textArchUp'/></bodyPr>" + Para("in a shape")) +
        Sp("", "", "<p><r><rPr><ln>" + Solid("accent1") + "</ln><noFill/></rPr><t>hollow</t></r></p>") +
        Sp("", "",
           "<p><fld type='datetime3'><rPr lang='en-US'/><t>old</t></fld>"
           "<fld type='datetime3'><rPr lang='de-DE'/><t>3. Mai</t></fld></p>") +
        Sp("", "", "<bodyPr vert='vert' rot='5400000'/>" + Para("turned twice")) +
        Sp("", "<noFill/><effectLst><outerShdw dist='9525'><srgbClr val='000000'/></outerShdw></effectLst>",
           Para("pale")));
    // Upright text does not turn with its shape. At 90 degrees the box of 2000 by 1000 is seen as
    // 1000 wide and 2000 high, so the text gets these sides and no angle.
    const ShapePose text = slide.shapes[0].textPose();
    EXPECT_EQ(std::tuple(text.degrees, text.width, text.height), std::tuple(0, 1000.0, 2000.0));
    // This filled shape has no Xfrm and keeps its words as ordinary text; the next test gives such
    // a shape a size, and there it is split in two.
    EXPECT_EQ(std::pair(slide.shapes[1].fill.color, slide.shapes[1].text->plainText()),
              std::pair(kRed, std::u16string(u"in a shape")));
    // Letters with an outline and no fill take the color of the outline, as they would have none
    // otherwise.
    EXPECT_TRUE(FormatOf(slide.shapes[2]).isHollow && FormatOf(slide.shapes[2]).color == kRed);
    // The English date is written anew from the current time, so "old" disappears, while the
    // German field keeps the text stored in the file.
    EXPECT_EQ(slide.shapes[3].text->plainText(), ppt::makeDateText(LocalDateTime(), 2) + u"3. Mai");
    EXPECT_EQ(slide.shapes[4].text->rotation, 0);
    // Nothing of the shape itself is filled, so its shadow is handed to the letters.
    EXPECT_TRUE(slide.shapes[5].hasTextShadow());
}

TEST(PptxShapes, ThatAreSeenThemselvesHaveBentLettersOnThem) {
    const SlideRecord slide = SlideOf(Sp("", Xfrm(1000, 1000, 4000, 2000, "rot='5400000'") + Solid("accent1"),
                                         "<bodyPr><prstTxWarp prst='textArchUp'/></bodyPr>" + Para("bent")));
    const std::vector<SlideShape>& members = slide.shapes.at(0).members;
    // A text effect shape has no room for the shape's own fill, so a group takes its place: first
    // the filled shape, then the bent letters above it.
    ASSERT_EQ(members.size(), 2u);
    EXPECT_EQ(members[0].fill.color, kRed);
    EXPECT_EQ(members[1].textEffect.text, u"bent");
    EXPECT_EQ(members[1].pose.degrees, 90);
    // pose.x is the middle of the shape, 1000 + 4000 / 2 = 3000, and a turn about the middle
    // leaves it there. The letters must turn along with the shape.
    EXPECT_NEAR(members[1].pose.x, 3000, 2);
}

TEST(PptxShapes, WhiteLettersWithAnOutlineAreHollowOnlyWhereAllIsWhiteBehindThem) {
    const std::string text =
        "<p><r><rPr><ln>" + Solid("accent1") + "</ln>" + Solid("bg1") + "</rPr><t>white</t></r></p>";
    const std::string gradient =
        "<gradFill><gsLst><gs pos='0'><schemeClr val='bg1'/></gs><gs pos='100000'>"
        "<schemeClr val='accent1'/></gs></gsLst></gradFill>";
    const std::string there = Xfrm(5000, 5000, 900, 900), red = Solid("accent1");
    // What is at 100 is shown at 5100.
    const auto group = [](const std::string& members) {
        const std::string space = "<chOff x='0' y='0'/><chExt cx=" + Emu(900) + " cy=" + Emu(900) + "/>";
        return "<grpSp><grpSpPr>" + Xfrm(5000, 5000, 900, 900, "", space) + "</grpSpPr>" + members +
               "</grpSp>";
    };
    const std::string inside = Xfrm(100, 100, 300, 300), white = Sp("", there, text);
    // The master's background is white, so the first text is hollow. It stops being so if its own
    // fill, the background or a shape below it is not wholly white. Red at 100 does not touch text
    // at 5000. The cases with groups compare places as seen on the slide: in the last one red and
    // text are both at 100 by their numbers, but the group shows the text at 5100, clear of the
    // red.
    const struct {
        std::string shapes;  // the text is in the last one
        bool isHollow;
        std::string background = {};
    } kCases[] = {
        {white, true},
        {Sp("", there + Solid("bg1"), text), true},
        {white, false, "<bg><bgPr>" + gradient + "</bgPr></bg>"},
        {white + Sp("", there + red, text), false},
        {Sp("", there + gradient, text), false},
        {Sp("", there + red, "") + white, false},
        {Sp("", inside + red, "") + white, true},
        {group(Sp("", inside + red, "")) + Sp("", Xfrm(5100, 5100, 300, 300), text), false},
        {group(Sp("", inside + red, "") + Sp("", inside, text)), false},
        {Sp("", there + red, "") + group(Sp("", inside, text)), false},
        {Sp("", inside + red, "") + group(Sp("", inside, text)), true},
    };
    for (const auto& [shapes, isHollow, background] : kCases) {
        DeckParts parts = TwoMasters();
        parts["slide1"] = "<cSld>" + background + "<spTree>" + shapes + "</spTree></cSld>";
        // SlideOf is not used, as it would leave no way to set a background. Groups are thus
        // unresolved here, and loadSlide alone has to find what lies behind the text.
        const SlideRecord slide = OpenDeck(parts).loadSlide(1);
        const SlideShape& last = slide.shapes.back();
        EXPECT_EQ(FormatOf(last.members.empty() ? last : last.members.back()).isHollow, isHollow) << shapes;
    }
}

TEST(PptxText, OutsideOfPlaceholdersIsFormattedByThePresentationAndOnlyElseByTheMaster) {
    using enum ppt::TextAlignment;
    DeckParts parts = TwoMasters();
    std::string& master = parts["slideMaster1"];
    master.insert(master.find("</txStyles>"),
                  "<otherStyle><lvl1pPr algn='r'/><lvl2pPr algn='r'/></otherStyle>");
    const SlideRecord slide =
        SlideOf(Sp("", Xfrm(0, 0, 10, 10), Para("one") + Para("two", "<pPr lvl='1'/>")), parts);
    const std::vector<ppt::TextParagraph>& paragraphs = slide.shapes.at(0).text->paragraphs;
    // The level is the unit of choice. The presentation describes level 1, if only by a size, so
    // the master's right alignment is not mixed in; level 2 is missing there and comes from the
    // master's otherStyle.
    EXPECT_EQ(std::pair(paragraphs.at(0).alignment, paragraphs.at(1).alignment), std::pair(left, right));
}

TEST(PptxShapes, ShrinkTheirTextAsTheirFileSaysAndLetTheirColorThroughIt) {
    const auto body = [&](const std::string& fit) {
        return Sp("idx='1'", Xfrm(0, 0, 9000, 200), "<bodyPr>" + fit + "</bodyPr>" + Para("line"));
    };
    SlideRecord slide = SlideOf(
        body("<normAutofit/>") + body("<normAutofit fontScale='90000'/>") + body("<noAutofit/>") +
        Sp("", Solid("accent1"),
           "<p><r><rPr><solidFill><srgbClr val='000000'><alpha val='50000'/></srgbClr></solidFill></rPr>"
           "<t>pale</t></r></p>") +
        Sp("idx='1'", "",
           "<bodyPr><normAutofit fontScale='50000'/></bodyPr>" +
               Para("with its bullet", "<pPr><buSzPts val='3200'/></pPr>")));
    // 10800 is the height of the slide in the deck. Boxes 200 high are too low for 32 point text,
    // so a fit by measurement would shrink it.
    ppt::FitTexts(slide.shapes, 10800);
    EXPECT_EQ(FormatOf(slide.shapes[0]).size, 640);
    // 32 points at 90 % are 28.8, rounded to 29, and 29 * 20 = 580. Without a fontScale the size
    // stays at 640.
    EXPECT_EQ(FormatOf(slide.shapes[1]).size, 580);
    EXPECT_EQ(FormatOf(slide.shapes[2]).size, 640);
    // Half transparent black over the red fill leaves half of the red, 0x80.
    EXPECT_EQ(FormatOf(slide.shapes[3]).color, 0x000080u);
    // The bullet's 32 points are compared with the text's 32 points before shrinking. Measured
    // against the shrunk 16 points, it would come to 200 %.
    EXPECT_EQ(slide.shapes[4].text->paragraphs[0].bullet->sizePercent, 100);
}

TEST(PptxShapes, APictureThatIsStretchedBeyondItsShapeIsCropped) {
    const auto cropOf = [](const std::string& source, const std::string& place) {
        DeckParts parts = TwoMasters();
        parts["image1"] = "bytes";
        const std::string fill = "<blipFill><blip r:embed='image1'/><srcRect " + source +
                                 "/><stretch><fillRect " + place + "/></stretch></blipFill>";
        return SlideOf(Sp("", fill, ""), parts).shapes.at(0).fill.picture.attributes.crop;
    };
    // Reaching half a width beyond either side, the picture is twice as wide as the shape. The
    // shape shows the middle half, so a quarter of the picture is cut off left and right.
    EXPECT_EQ(cropOf("", "l='-50000' r='-50000'"), (ImageCrop{0.25, 0, 0.25, 0}));
    // The lower half of the picture fills the lower half of the shape. Continued upwards at that
    // scale, the upper half of the picture fills the rest, so no crop remains.
    EXPECT_EQ(cropOf("t='50000'", "t='50000'"), (ImageCrop{0, 0, 0, 0}));
    // An inset of 100 % leaves no width to scale by, and the crop stays at its default.
    EXPECT_EQ(cropOf("", "l='100000'"), (ImageCrop{}));
}

TEST(PptxTables, HaveTheirStyleMergedCellsAndRowsThatFitTheText) {
    auto cell = [](const std::string& text, const std::string& attributes = "", const std::string& own = "") {
        return "<tc " + attributes + "><txBody>" + Para(text) + "</txBody><tcPr>" + own + "</tcPr></tc>";
    };
    auto row = [](const std::string& cells) { return "<tr h=" + Emu(600) + ">" + cells + "</tr>"; };
    const SlideRecord slide = SlideOf(
        "<graphicFrame>" + Xfrm(1000, 1000, 1, 1) +
        "<graphic><graphicData><tbl><tblPr firstRow='true' bandRow='1'>"
        "<tableStyleId>{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}</tableStyleId></tblPr><tblGrid><gridCol w=" +
        Emu(1000) + "/><gridCol w=" + Emu(2000) + "/></tblGrid>" +
        row(cell("head", "gridSpan='9'") + cell("", "hMerge='1'")) +
        row(cell("many words that need many lines", "", "<lnT w=" + Emu(90) + "/>") +
            cell("b", "", "<lnL><noFill/></lnL><noFill/>") + cell("beyond")) +
        row("<tc><txBody>" + Para("Unbreakable") + "</txBody><tcPr vert='vert270'/></tc>" + cell("d")) +
        "</tbl></graphicData></graphic></graphicFrame>");
    const SlideShape& table = slide.shapes.at(0);
    const std::vector<SlideShape>& parts = table.members;
    ASSERT_EQ(table.role, SlideShape::Role::table);
    // The frame's size of 1 by 1 is ignored in favor of the columns, 1000 + 2000 wide.
    // gridSpan='9' is cut to the two columns there are, so the head ends at 4000, and the hMerge
    // cell gives no part of its own.
    EXPECT_EQ(parts[0].pose.rect(), VxRect(1000, 1000, 4000, 1600));
    EXPECT_TRUE(parts[0].fill.color == kRed && FormatOf(parts[0]).bold && FormatOf(parts[0]).color == kWhite);
    // The row asks for 600 but grows until the wrapped text fits into a column 1000 wide.
    EXPECT_GT(parts[1].pose.height, 1200);
    EXPECT_GT(parts[3].pose.height, 1200) << "a word of turned text is not broken";
    // A noFill in the cell itself beats the fill of the table style.
    EXPECT_EQ(parts[2].fill.type, ShapeFill::Type::none);
    EXPECT_NE(parts[1].fill.color, parts[3].fill.color);
    // Growing rows push down the ones below them, and the table ends where its last row does.
    EXPECT_EQ(std::pair(parts[3].pose.rect().top, parts[4].pose.rect().bottom),
              std::pair(parts[1].pose.rect().bottom, table.pose.rect().bottom));

    int between = 0;
    std::vector<int32_t> belowHead;
    // Members 0 to 4 are the cells, without "beyond", which lies past the last column. The borders
    // follow as lines.
    for (const SlideShape& line : std::span(parts).subspan(5)) {
        // The columns meet at x = 1000 + 1000 = 2000. The head spans that edge, and in the second
        // row noFill at the left of "b" removes the line, which leaves the one in the last row.
        between += line.pose.x == 2000 && line.pose.width == 0;
        if (line.pose.y == 1600) belowHead.push_back(line.line.width);
    }
    EXPECT_EQ(between, 1) << "the cell's own lack of a line hides its neighbour's";
    EXPECT_THAT(belowHead, testing::ElementsAre(90, testing::Lt(90)))
        << "each cell below the merged one has its own border";
}

// The value set is 'visible' for any kind, even for 'exit', so whether a shape appears or vanishes
// can be told from presetClass alone.
std::string Effect(const std::string& kind, int shape) {
    return "<par><cTn presetClass='" + kind + "'><childTnLst><set><cBhvr><cTn dur='1'/><tgtEl><spTgt spid='" +
           std::to_string(shape) +
           "'><txEl><pRg st='1' "
           "end='2'/></txEl></spTgt></tgtEl><attrNameLst><attrName>style.visibility</attrName></"
           "attrNameLst></cBhvr>"
           "<to><strVal val='visible'/></to></set></childTnLst></cTn></par>";
}

// Four steps of the main sequence and one interactive step hold effects that should count and
// others that should not, which the build steps of the test below sort out.
std::string Timing() {
    auto click = [](const std::string& delay, const std::string& effects) {
        return "<par><cTn><stCondLst><cond delay='" + delay +
               "'/></stCondLst><childTnLst><par><cTn><childTnLst>" + effects +
               "</childTnLst></cTn></par></childTnLst></cTn></par>";
    };
    return "<tnLst><par><cTn nodeType='tmRoot'><childTnLst><seq><cTn nodeType='mainSeq'><childTnLst>" +
           click("0", Effect("entr", 2)) + click("indefinite", Effect("entr", 3) + Effect("emph", 4)) +
           click("indefinite", Effect("entr", 3)) + click("indefinite", Effect("exit", 3)) +
           "</childTnLst></cTn></seq><seq><cTn nodeType='interactiveSeq'><childTnLst>" +
           click("indefinite", Effect("entr", 5)) +
           "</childTnLst></cTn></seq></childTnLst></cTn></par></tnLst>";
}

TEST(PptxShow, ClicksBecomeBuildStepsAndWrappedTransitionsAreRead) {
    const auto timing = Read<TimingRoot>(Timing());
    const TimeNode& set = timing.animatedShapes().at(1).effect->children.nodes.at(0);
    EXPECT_TRUE(set.values.at(0).value == "visible" && set.attributeNames.at(0) == "style.visibility" &&
                set.target.paragraphs->end == 2);

    // Like the shapes above, the transition is wrapped in alternatives, and the split of the
    // Fallback is expected rather than the vortex of the Choice.
    const SlideRecord slide =
        OpenDeck({{"slide1",
                   "<AlternateContent><Choice><transition><vortex/></transition></Choice><Fallback>"
                   "<transition spd='slow' advClick='false' advTm='3000'><split orient='vert' "
                   "dir='in'/><sndAc/></transition>"
                   "</Fallback></AlternateContent><timing>" +
                       Timing() + "</timing>"}})
            .loadSlide(1);
    using enum SlideTransition::Direction;
    EXPECT_EQ(slide.transition, (SlideTransition{SlideTransition::Kind::split, SlideTransition::Speed::slow,
                                                 in, vertical, false, false, 3000}));
    // Six effects leave two steps. Shape 2 starts without a click, shape 4 is merely emphasized,
    // shape 5 is outside of the main sequence, and the second entrance of shape 3 finds it already
    // shown.
    ASSERT_EQ(slide.buildSteps.size(), 2u);
    EXPECT_TRUE(slide.buildSteps[0].objectId == 3 && slide.buildSteps[0].effect == BuildStep::Effect::appear);
    // The range from st to end includes both of its ends.
    EXPECT_EQ(slide.buildSteps[0].paragraphs, (std::vector<int32_t>{1, 2})) << "the others are seen before";
    EXPECT_TRUE(slide.buildSteps[1].objectId == 3 && slide.buildSteps[1].effect == BuildStep::Effect::vanish);
}

}  // namespace
}  // namespace kx::pptx
