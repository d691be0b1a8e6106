/*
 * Checks how diagrams become shapes on a slide. Most tests write data and a layout as XML, wrap
 * them with DiagramDeck, and let ShapesOf load the slide and return what is drawn in the frame;
 * WithText then leaves the boxes that carry text. Changes made by hand enter as extra points of
 * type pres, tied to a data point by presAssocID and to a layout node by presName. Lengths and
 * font sizes are in twentieths of a point, and the x and y of a pose are its centre.
 */
#include <gtest/gtest.h>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/writer/diagram_drawing.h"
#include "tests/pptx/diagram_deck.h"

namespace kx::pptx {
namespace {

using ppt::SlideShape;

// The frame is the first shape of the slide and the drawn shapes are its members. Groups are
// resolved before the members are taken out, as the tests compare poses with positions on the
// slide. A slide without shapes makes at(0) throw, which fails the test.
std::vector<SlideShape> ShapesOf(const DeckParts& parts) {
    ppt::SlideRecord slide = OpenDeck(parts).loadSlide(1);
    ppt::ResolveGroups(slide.shapes);
    return slide.shapes.at(0).members;
}

// Keeps the order of the shapes, so an index into the result counts boxes alone and connectors
// don't shift it.
std::vector<SlideShape> WithText(std::vector<SlideShape> shapes) {
    std::erase_if(shapes, [](const SlideShape& shape) { return !shape.hasText(); });
    return shapes;
}

TEST(Diagrams, EachFamilyFillsItsFrameWithoutOverlap) {
    // `shapes` counts all that is drawn and `texts` only what has text. The difference is the
    // connectors: 3 between four boxes in a row, 5 around a ring of five, 5 in a tree of six.
    struct Case {
        const char* name;
        std::string layout;
        std::vector<int> parents;
        size_t shapes, texts;
    };
    const Case cases[] = {
        {"process", RunLayout("<alg type='lin'/>", "roundRect", kArrow), {0, 0, 0, 0}, 7, 4},
        {"snake", RunLayout("<alg type='snake'/>", "rect", "<alg type='sp'/>"), {0, 0, 0, 0, 0, 0, 0}, 7, 7},
        {"cycle", RunLayout("<alg type='cycle'/>", "ellipse", kArrow), {0, 0, 0, 0, 0}, 10, 5},
        {"arc", ArcLayout(), {0, 0, 0, 0, 0}, 5, 5},
        {"tree", TreeLayout(), {0, 1, 1, 2, 2, 3}, 11, 6},
        {"pyramid", PyramidLayout(), {0, 0, 0}, 3, 3},
        {"list", ListLayout(), {0, 1, 1, 1, 0, 0, 6}, 5, 5},
    };
    // The count of texts is asserted before boxes[0] is read, because the union has to start from
    // a real box. A wrong count ends the whole test, so later cases don't run.
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const std::vector<SlideShape> shapes = ShapesOf(DiagramDeck(DiagramData(c.parents), c.layout));
        const std::vector<SlideShape> boxes = WithText(shapes);
        EXPECT_EQ(shapes.size(), c.shapes);
        ASSERT_EQ(boxes.size(), c.texts);
        VxRect covered = boxes[0].pose.rect();
        for (const SlideShape& box : boxes) {
            covered.unite(box.pose.rect());
            // 200 is 10 points: the text must stay readable after it has been fitted.
            EXPECT_GE(box.text->paragraphs[0].largestSize(), 200);
            for (const SlideShape& other : boxes) {
                // Half the sum of the widths less the distance of the centres is how far two boxes
                // overlap in x. Widths of 2000 with centres 2500 apart give -500, which is a gap.
                // Boxes collide only if both directions overlap, and less than 2 units counts as
                // rounding.
                const double x =
                    (box.pose.width + other.pose.width) / 2 - std::abs(box.pose.x - other.pose.x);
                const double y =
                    (box.pose.height + other.pose.height) / 2 - std::abs(box.pose.y - other.pose.y);
                EXPECT_TRUE(&box == &other || x < 2 || y < 2);
            }
        }
        // The frame with one unit to spare on each side for rounding.
        EXPECT_TRUE(covered.left >= 999 && covered.top >= 1999 && covered.right <= 11001 &&
                    covered.bottom <= 8001);
        // One full direction is enough, since a layout that keeps its proportions may leave room
        // in the other. The limits are 9900 of 10000 across and 5900 of 6000 down.
        EXPECT_TRUE(covered.width() > 9900 || covered.height() > 5900);
    }
}

TEST(Diagrams, ShapesFollowTheOrderAndNestingOfTheData) {
    const auto ring = WithText(
        ShapesOf(DiagramDeck(DiagramData({0, 0, 0}), RunLayout("<alg type='cycle'/>", "ellipse", kArrow))));
    // The ring starts at the top and runs clockwise; y grows downwards, so the first box has the
    // smallest.
    EXPECT_TRUE(ring[0].pose.y < ring[1].pose.y && ring[1].pose.x > ring[0].pose.x &&
                ring[2].pose.x < ring[0].pose.x);
    // Colours hold red in the lowest byte, so these are red, green and blue. The middle one lies
    // halfway in hue between the ends of the colour list; a plain mix of red and blue would give
    // purple.
    EXPECT_EQ(std::tuple(ring[0].fill.color, ring[1].fill.color, ring[2].fill.color),
              std::tuple(0x0000FFu, 0x00FF00u, 0xFF0000u));

    const auto tree = ShapesOf(DiagramDeck(DiagramData({0, 1, 1}), TreeLayout()));
    const auto boxes = WithText(tree);
    EXPECT_NEAR(boxes[0].pose.x, (boxes[1].pose.x + boxes[2].pose.x) / 2, 2);
    // tree[0] is a connector, as connectors lie beneath the boxes and come first. It must fill
    // exactly the space between the parent and its child.
    EXPECT_NEAR(tree[0].pose.rect().top, boxes[0].pose.rect().bottom, 2);
    EXPECT_NEAR(tree[0].pose.rect().bottom, boxes[1].pose.rect().top, 2);

    const auto list = ShapesOf(DiagramDeck(DiagramData({0, 1, 2}), ListLayout()));
    const auto& items = list.at(1).text->paragraphs;
    // Point 3 hangs below point 2, so both are paragraphs of the one list under heading 1, the
    // second indented further.
    EXPECT_TRUE(items.size() == 2 && items[0].bullet && items[1].textIndent > items[0].textIndent);
}

TEST(Diagrams, ATreeMakesRoomForABoxThatWasWidened) {
    std::string data = DiagramData({0, 1, 1});
    // Scales are in thousandths of a percent, so 300000 is three times the width. The id 9 is
    // free, as DiagramData has used 0 to 3.
    data.insert(
        data.find("</ptLst>"),
        "<pt modelId='9' type='pres'><prSet presAssocID='2' presName='box' custScaleX='300000'/></pt>");
    const auto boxes = WithText(ShapesOf(DiagramDeck(data, TreeLayout())));
    EXPECT_NEAR(boxes[1].pose.width, 3 * boxes[2].pose.width, 5);
    // Widening the box in place would push it over its sibling; the tree has to move them apart.
    EXPECT_LT(boxes[1].pose.rect().right, boxes[2].pose.rect().left);
}

TEST(Diagrams, ATextInABoxOfItsOwnFollowsAShapeThatWasMovedAndScaled) {
    // Both nodes show the text of the same child, but tile has no text algorithm. They stand
    // outside any forEach, so their data point is the document, and the change below is tied to 0.
    const std::string layout = R"(<layoutNode><alg type='composite'/><constrLst>
        <constr type='w' for='ch' refType='w' fact='0.5'/><constr type='h' for='ch' refType='h' fact='0.5'/></constrLst>
        <layoutNode name='tile'><alg type='sp'/><shape type='rect'/><presOf axis='ch' ptType='node'/></layoutNode>
        <layoutNode name='text'><alg type='tx'/><shape type='rect' hideGeom='1'/><presOf axis='ch' ptType='node'/></layoutNode>
        </layoutNode>)";
    std::string data = DiagramData({0});
    data.insert(data.find("</ptLst>"),
                "<pt modelId='9' type='pres'><prSet presAssocID='0' presName='tile' custScaleX='50000' "
                "custLinFactNeighborX='60000'/></pt>");
    const auto shapes = ShapesOf(DiagramDeck(data, layout));
    ASSERT_EQ(shapes.size(), 2u);
    // Only tile was halved and moved, yet the text box must end on the same rectangle, or the
    // words would stay where the shape had been.
    EXPECT_EQ(shapes[1].pose.rect(), shapes[0].pose.rect());
    EXPECT_TRUE(shapes[1].text && !shapes[0].text);
}

TEST(Diagrams, ABoxInAColumnIsMovedBySharesOfItselfAndOfTheGapBesideIt) {
    const std::string layout =
        R"(<layoutNode><alg type='lin'><param type='linDir' val='fromT'/></alg><constrLst>
        <constr type='h' for='ch' forName='box' refType='h'/><constr type='h' for='ch' forName='gap' refType='h' fact='0.25'/>
        </constrLst><forEach axis='ch' ptType='node'>)" +
        TextNode("rect") + "<layoutNode name='gap'><alg type='sp'/></layoutNode></forEach></layoutNode>";
    // Lays out the same two boxes with the given attributes on the first, and returns the tops of
    // both. An empty string still adds the pres point, so the runs differ in the attributes alone.
    const auto tops = [&](const std::string& moved) {
        std::string data = DiagramData({0, 0});
        data.insert(data.find("</ptLst>"),
                    "<pt modelId='9' type='pres'><prSet presAssocID='1' presName='box' " + moved + "/></pt>");
        const auto boxes = WithText(ShapesOf(DiagramDeck(data, layout)));
        return std::pair(boxes.at(0).pose.rect().top, boxes.at(1).pose.rect().top);
    };
    const auto [first, second] = tops("");
    // From one top to the next is a box and a gap of a quarter of it, which makes 1.25 heights.
    const double height = (second - first) / 1.25;
    EXPECT_EQ(tops("custScaleX='200000'"), std::pair(first, second)) << "a broader one makes none lower";
    // The neighbour share is measured on the gap: 100 percent of it is 0.25 of a box height.
    EXPECT_NEAR(tops("custLinFactNeighborY='100000'").first, first + 0.25 * height, 2);
    // The plain share is measured on the box itself, and the two add up: 0.2 + 0.25 = 0.45 of a
    // height.
    EXPECT_NEAR(tops("custLinFactY='20000' custLinFactNeighborY='100000'").first, first + 0.45 * height, 2);
}

// The first programs with diagrams wrote such layouts, and no drawing beside them.
TEST(Diagrams, WhereTheLayoutDoesNotSayWhoseTextABoxHasTheDataDoes) {
    std::string layout = TreeLayout(), data = DiagramData({0, 1});
    // 21 is the length of the erased element. The layout describes its box once for all depths, so
    // one cut leaves no node that says whose text it shows.
    layout.erase(layout.find("<presOf axis='self'/>"), 21);
    for (const std::string item : {"1", "2"}) {
        data.insert(data.find("</ptLst>"), "<pt modelId='box" + item + "' type='pres'><prSet presAssocID='" +
                                               item + "' presName='box'/></pt>");
        // The connection of type presOf leads from the data point to the pres point and is what
        // now gives the box its text. It stands among the parent connections, so the reader must
        // tell them apart by type.
        data.insert(data.find("</cxnLst>"),
                    "<cxn type='presOf' srcId='" + item + "' destId='box" + item + "'/>");
    }
    const auto boxes = WithText(ShapesOf(DiagramDeck(data, layout)));
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_EQ(boxes[1].text->paragraphs.at(0).runs.at(0).text, u"item 2");
}

TEST(Diagrams, GapsOfAColumnShrinkWithItsBoxes) {
    // Boxes and gaps both ask for shares of the full height, so four of each can't fit and must
    // shrink. The gap is set from the outer node and the box from the list, and both have to
    // shrink alike.
    const std::string layout =
        R"(<layoutNode><alg type='composite'/><constrLst>
        <constr type='h' for='des' forName='gap' refType='h' fact='0.1'/></constrLst>
        <layoutNode name='list'><alg type='lin'><param type='linDir' val='fromT'/></alg><constrLst>
        <constr type='h' for='ch' forName='box' refType='h'/></constrLst><forEach axis='ch' ptType='node'>)" +
        TextNode("rect") +
        "<layoutNode name='gap'><alg type='sp'/></layoutNode></forEach></layoutNode></layoutNode>";
    const auto boxes = WithText(ShapesOf(DiagramDeck(DiagramData({0, 0, 0, 0}), layout)));
    ASSERT_EQ(boxes.size(), 4u);
    const double gap = boxes[1].pose.rect().top - boxes[0].pose.rect().bottom;
    // If the boxes alone shrank, each would have at most a quarter of the height beside a gap of a
    // tenth, a ratio of 0.4 or more.
    EXPECT_NEAR(gap / boxes[0].pose.height, 0.1, 0.01);
}

TEST(Diagrams, TheSizeOfATextCountsIfItsAuthorHasSetIt) {
    for (const bool isSet : {false, true}) {
        std::string data = DiagramData({0});
        // The first run is that of item 1, as the document point has no text. Its properties go in
        // right after the opening tag, and 1100 is 11 points, or 220 units.
        data.insert(data.find("<r>") + 3, "<rPr sz='1100'/>");
        data.insert(data.find("</ptLst>"),
                    "<pt modelId='9' type='pres'><prSet presAssocID='1' presName='box'" +
                        std::string(isSet ? " custT='1'" : "") + "/></pt>");
        const auto boxes = WithText(ShapesOf(DiagramDeck(data, TreeLayout())));
        // Without custT the stored size is ignored and the text is fitted to its box, which must
        // lead to some other size.
        EXPECT_EQ(boxes.at(0).text->paragraphs[0].largestSize() == 220, isSet);
    }
}

TEST(Diagrams, ATextWithABoxOfItsOwnIsShownOnceAndInTheColourOfItsShape) {
    // The ellipse and the box named text both present the same point, but the words may appear
    // only in the second.
    const std::string layout =
        R"(<layoutNode><alg type='composite'/><constrLst><constr type='h' for='ch' forName='text' fact='0.5' refType='h'/>
        </constrLst><forEach axis='ch' ptType='node'>)" +
        TextNode("ellipse") +
        R"(<layoutNode name='text' styleLbl='plain'><alg type='tx'/><shape type='rect' hideGeom='1'/>
        <presOf axis='self'/></layoutNode></forEach></layoutNode>)";
    DeckParts parts = DiagramDeck(DiagramData({0}), layout);
    // Only node1 has a style here and there is none for the label plain, so the green can't come
    // from the text box itself and has to come from the ellipse.
    parts["diagramQuickStyle1"] =
        "<styleLbl name='node1'><style><fontRef idx='minor'><srgbClr "
        "val='00FF00'/></fontRef></style></styleLbl>";
    const auto shapes = ShapesOf(parts), texts = WithText(shapes);
    EXPECT_TRUE(shapes.size() == 2 && texts.size() == 1);
    // Half of the frame height of 6000, which shows that the text box holds the words.
    EXPECT_EQ(texts.at(0).pose.height, 3000);
    EXPECT_EQ(texts.at(0).text->paragraphs[0].runs[0].format.color, 0x00FF00u);
}

TEST(Diagrams, AListUnderItsHeadingGrowsWithItsText) {
    // Heading and list start with the same height, 0.9 of the heading's font size. The list begins
    // where the heading ends, and only its rule for h lets it grow.
    const std::string layout =
        R"(<layoutNode><alg type='lin'/><constrLst>
        <constr type='primFontSz' for='des' val='65'/><constr type='w' for='ch' refType='w'/>
        <constr type='h' for='des' forName='box' refType='primFontSz' refFor='des' refForName='box' fact='0.9'/>
        <constr type='h' for='des' forName='list' refType='primFontSz' refFor='des' refForName='box' fact='0.9'/>
        </constrLst><forEach axis='ch' ptType='node'><layoutNode><alg type='composite'/><constrLst>
        <constr type='w' for='ch' refType='w'/><constr type='t' for='ch' forName='list' refType='h' refFor='ch' refForName='box'/>
        </constrLst>)" +
        TextNode("rect") +
        R"(<layoutNode name='list'><alg type='tx'/><shape type='rect'/><presOf axis='des' ptType='node'/>
        <ruleLst><rule type='h' val='INF'/></ruleLst></layoutNode></layoutNode></forEach></layoutNode>)";
    const auto shapes = ShapesOf(DiagramDeck(DiagramData({0, 1, 1, 1, 1}), layout));
    const VxRect heading = shapes.at(0).pose.rect(), list = shapes.at(1).pose.rect();
    EXPECT_NEAR(list.top, heading.bottom, 2);
    EXPECT_GT(list.bottom - list.top, 2 * (heading.bottom - heading.top));
    // The pair has to use most of the frame height of 6000, so the font may not shrink more than
    // the fit needs.
    EXPECT_GT(list.bottom - heading.top, 5000);
}

TEST(Diagrams, StoredShapesAreShownAsTheyAre) {
    // dataModelExt names the part with the stored drawing. The pyramid layout would make one shape
    // with the text item 1, so the result tells which source was used.
    DeckParts parts =
        DiagramDeck(DiagramData({0}) + "<extLst><ext><dataModelExt relId='diagramDrawing1'/></ext></extLst>",
                    PyramidLayout());
    parts["diagramDrawing1"] = "<spTree><sp><spPr>" + Xfrm(100, 100, 400, 800, "rot='5400000'") +
                               "<prstGeom prst='chevron'/></spPr><txBody>" + Para("upright") +
                               "</txBody><txXfrm rot='-5400000'><off x='0' y='0'/><ext cx=" + Emu(600) +
                               " cy=" + Emu(300) + "/></txXfrm></sp></spTree>";
    const auto shapes = ShapesOf(parts);
    ASSERT_EQ(shapes.size(), 2u);
    // Positions in the drawing count from the corner of the frame: 100, 100 becomes 1100, 2100.
    // Angles are in 60000ths of a degree, so 5400000 is 90.
    EXPECT_EQ(std::pair(shapes[0].pose.rect(), shapes[0].pose.degrees),
              std::pair(VxRect(1100, 2100, 1500, 2900), 90));
    // The text has a rectangle of its own and so becomes a second shape. Its angle adds to that of
    // the shape, and 90 - 90 leaves it upright.
    EXPECT_EQ(std::pair(shapes[1].pose.rect(), shapes[1].pose.degrees),
              std::pair(VxRect(1000, 2000, 1600, 2300), 0));

    // A stored drawing without shapes doesn't count, and the layout is used after all.
    parts["diagramDrawing1"] = "<spTree/>";
    EXPECT_EQ(ShapesOf(parts).at(0).text->plainText(), u"item 1");
}

TEST(Diagrams, EndlessOnesKeepTheirRoomAndCirclesInTheDataAreCut) {
    // The loop refers to itself on the axis self and never gets deeper into the data, so it has to
    // be stopped. The frame must still be on the slide, since ShapesOf reads its members.
    EXPECT_TRUE(
        ShapesOf(DiagramDeck(
                     DiagramData({0}),
                     "<layoutNode><forEach name='a' axis='self'><forEach ref='a'/></forEach></layoutNode>"))
            .empty());
    // Points 2 and 3 are each other's parents and can't be reached from the document, and point 1
    // is also named as its own child. Only one box for point 1 may remain, with no connector.
    EXPECT_EQ(ShapesOf(DiagramDeck(DiagramData({0, 3, 2}) + "<cxnLst><cxn srcId='1' destId='1'/></cxnLst>",
                                   TreeLayout()))
                  .size(),
              1u);
}

// A box that lies on its side gets wider by its height.
TEST(Diagrams, StoredShapesAreScaledAsTheyAreSeen) {
    // The box is stored as 400 by 100 around the centre 300, 250. Turned by 90 degrees it is seen
    // as 100 by 400 from 250, 50, which is just the rectangle of the text.
    const std::string box = Xfrm(100, 200, 400, 100, "rot='5400000'"),
                      text = "<txXfrm rot='-5400000'><off x=" + Emu(250) + " y=" + Emu(50) +
                             "/><ext cx=" + Emu(100) + " cy=" + Emu(400) + "/></txXfrm>";
    OpcPackage package(
        BuildDeck({{"slide1", ""},
                   {"diagramData1", "<extLst><ext><dataModelExt relId='diagramDrawing1'/></ext></extLst>"},
                   {"diagramDrawing1", "<spTree><sp><spPr>" + box + "</spPr>" + text + "</sp></spTree>"}}));
    // Scales by 2 across and by 1 down, working on the package itself without loading a slide.
    const auto drawings = ScaledDiagramDrawings(package, "slide1", "diagramData1", 2, 1);
    ASSERT_EQ(drawings.size(), 1u);
    const XmlSource scaled = XmlSource::RootOf(drawings[0].text).descendants("sp").at(0);
    // 635 EMU are one unit, a twentieth of a point.
    const auto boxOf = [](XmlSource place) {
        const XmlSource from = place.child("off"), size = place.child("ext");
        return std::vector<int64_t>{from.number("x") / 635, from.number("y") / 635, size.number("cx") / 635,
                                    size.number("cy") / 635};
    };
    // Seen, the box grows to 200 by 400 around 600, 250. Stored lying down, that is 400 by 200
    // from 600 - 200 and 250 - 100, so the factor for x has gone to the stored height.
    EXPECT_EQ(boxOf(scaled.child("spPr").child("xfrm")), (std::vector<int64_t>{400, 150, 400, 200}));
    // The text is upright once both turns are added, so its own x and width are doubled.
    EXPECT_EQ(boxOf(scaled.child("txXfrm")), (std::vector<int64_t>{500, 50, 200, 400}));
}

}  // namespace
}  // namespace kx::pptx
