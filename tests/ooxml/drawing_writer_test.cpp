/*
 * Writes shapes, fills, lines and paragraphs of the model as DrawingML and compares the text with
 * what is expected, or reads it back and compares the outlines. The writers put their elements
 * below a root, which Written() turns into a plain string. Lengths go in as twips and come out as
 * EMU, 635 to each; colours change from red in the lowest byte to red first; opacities out of 255
 * become 1000ths of a percent.
 */
#include <gtest/gtest.h>

#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/drawing/shape_properties.h"
#include "engine/ooxml/writer/drawingml/properties.h"
#include "engine/ooxml/writer/drawingml/shape_tree.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/shape/preset/preset_types.h"
#include "tests/ooxml/xml_snippet.h"

namespace kx::drawingml {
namespace {

// What is written below a root, without the declarations of namespaces.
template <typename Write>
std::string Written(Write write) {
    CMemStream part;
    XmlWriter xml(part, "root");
    write(xml.root());
    xml.write();
    std::string text(part.getBuffer().begin(), part.getBuffer().end());
    // Erases from the space before the declaration to its closing quote. The root has to lose its
    // declarations before the search for "<root>" below can succeed.
    for (size_t at; (at = text.find(" xmlns:")) != text.npos;)
        text.erase(at, text.find('"', text.find('"', at) + 1) + 1 - at);
    for (size_t at; (at = text.find(" />")) != text.npos;) text.erase(at, 1);
    // Single quotes let the expected strings do without escapes.
    std::ranges::replace(text, '"', '\'');
    // The 6 is the length of "<root>". The closing tag is sought from the end.
    const size_t start = text.find("<root>") + 6;
    return text.substr(start, text.rfind("</root>") - start);
}

TEST(DrawingWriter, EveryPresetReadsBackWithTheSameOutline) {
    // Goes through all numbers in the range and skips those without an outline, so a preset that
    // gains one is tested without a change here.
    for (int32_t type = 1; type < 300; ++type) {
        for (bool inDrawingUnits : {false, true}) {
            if (!HasPresetOutline(type)) continue;
            ShapeGeometry given(type);
            given.setSize(3000, 1700);
            given.setDrawingUnits(inDrawingUnits);
            // A value set by hand shows whether adjustments survive being written; with the
            // defaults alone, losing them would go unnoticed.
            given.setAdjust(0, 7000);
            const auto read = Read<dml::ShapePropertiesHandler>(
                Written([&](XmlElementNode& root) { WriteGeometry(root, given); }));
            ShapeGeometry found(read.presetType());
            found.setSize(3000, 1700);
            read.applyGeometry(found);
            // The buttons of binary documents are raised, and DrawingML has only flat ones.
            const bool isRaised =
                !inDrawingUnits && type >= msosptActionButtonBlank && type <= msosptActionButtonMovie;
            // The outlines may differ by 30 in a shape of 3000 by 1700, as rounding to the units
            // of the file moves points a little. For a raised button only the type is compared.
            EXPECT_TRUE(isRaised ? read.presetType() == type : found.outline().looksLike(given.outline(), 30))
                << type << ' ' << inDrawingUnits;
        }
    }
}

TEST(DrawingWriter, FillsLinesAndShadows) {
    // A picture fill without a picture becomes noFill. An opacity of 51 out of 255 is 20%, written
    // as 20000. The gradient with stops runs from the middle to both sides, so a stop at 0.2
    // appears twice, at 50% less 10% and at 50% plus 10%, or 40000 and 60000. Its end stop has an
    // opacity of its own, 0, while the others take the 102 of the fill, 40%. In the duotone the
    // dark colour comes first, then the light one.
    const std::pair<Fill, const char*> fills[] = {
        {ToFill({.type = ShapeFill::Type::picture}), "<a:noFill/>"},
        {SolidFill{0x0000FF, 51},
         "<a:solidFill><a:srgbClr val='FF0000'><a:alpha val='20000'/></a:srgbClr></a:solidFill>"},
        {ToFill({.type = ShapeFill::Type::gradient,
                 .color = 1,
                 .backColor = 2,
                 .gradientType = 2,
                 .gradientVariant = 2}),
         "<a:gradFill rotWithShape='1'><a:gsLst><a:gs pos='0'><a:srgbClr val='010000'/></a:gs><a:gs "
         "pos='100000'>"
         "<a:srgbClr val='020000'/></a:gs></a:gsLst><a:lin ang='10800000' scaled='1'/></a:gradFill>"},
        {ToFill({.type = ShapeFill::Type::gradient,
                 .color = 0,
                 .opacity = 102,
                 .gradientType = 1,
                 .gradientVariant = 4,
                 .stops = {{0, 0}, {0.2, 0xFF}, {1, 0, 0}}}),
         "<a:gradFill rotWithShape='1'><a:gsLst><a:gs pos='0'><a:srgbClr val='000000'><a:alpha val='0'/>"
         "</a:srgbClr></a:gs><a:gs pos='40000'><a:srgbClr val='FF0000'><a:alpha "
         "val='40000'/></a:srgbClr></a:gs>"
         "<a:gs pos='50000'><a:srgbClr val='000000'><a:alpha val='40000'/></a:srgbClr></a:gs><a:gs "
         "pos='60000'>"
         "<a:srgbClr val='FF0000'><a:alpha val='40000'/></a:srgbClr></a:gs><a:gs pos='100000'><a:srgbClr "
         "val='000000'><a:alpha val='0'/></a:srgbClr></a:gs></a:gsLst><a:lin ang='5400000' "
         "scaled='1'/></a:gradFill>"},
        {PictureFill{"rId1", {.tintColor = 0x00FFFF, .lightenColor = 0x800000}},
         "<a:blipFill rotWithShape='1'><a:blip r:embed='rId1'><a:duotone><a:srgbClr val='000080'/><a:srgbClr "
         "val='FFFF00'/>"
         "</a:duotone></a:blip><a:stretch><a:fillRect/></a:stretch></a:blipFill>"},
        {PictureFill{"rId1", {.crop = {.left = 0.25}, .greyscale = true}},
         "<a:blipFill rotWithShape='1'><a:blip r:embed='rId1'><a:grayscl/></a:blip><a:srcRect "
         "l='25000'/><a:stretch><a:fillRect/></a:stretch></a:blipFill>"}};
    for (const auto& [fill, expected] : fills)
        EXPECT_EQ(Written([&](XmlElementNode& root) { writeFill(root, fill); }), expected);

    EXPECT_EQ(
        Written([](XmlElementNode& root) {
            // A line without properties is written as noFill rather than left out, since a missing
            // line could be taken from a style.
            writeLine(root, {});
            // The width of 20 twips gives 20 * 635 = 12700.
            writeLine(
                root,
                {.style = kPenDash, .kind = 2, .color = 0, .width = 20, .end = {ArrowheadType::open, 7}});
            // An offset of 40 straight down becomes a distance of 25400 and a direction of 90
            // degrees, 5400000. The shadow after it has no offset but a blur, a scale and a skew
            // of -45 degrees.
            writeEffectList(root, {{0}, {0, 40}});
            writeEffectList(root, {{0}, {}, 20, 1.2, 1.5, 0.5, 1, -1});
        }),
        "<a:ln><a:noFill/></a:ln><a:ln w='12700' cmpd='dbl'><a:solidFill><a:srgbClr "
        "val='000000'/></a:solidFill>"
        "<a:prstDash val='dash'/><a:miter/><a:tailEnd type='arrow' w='lg' len='sm'/></a:ln>"
        "<a:effectLst><a:outerShdw dist='25400' dir='5400000' algn='tl' rotWithShape='0'><a:srgbClr "
        "val='000000'/></a:outerShdw></a:effectLst>"
        "<a:effectLst><a:outerShdw blurRad='12700' dist='0' dir='0' sx='120000' sy='150000' kx='-2700000' "
        "algn='b' rotWithShape='0'><a:srgbClr val='000000'/></a:outerShdw></a:effectLst>");
}

TEST(DrawingWriter, TextKeepsItsBreaksAndFieldsInTheOrderOfTheSchema) {
    // The level is cut from 12 to 8, the highest that the schema allows. The \v splits the text
    // into two runs with a br between them, and all three carry the same format. Bold set to false
    // is written as b='0', because leaving it out would let an inherited bold show through. Space
    // before, bullet and tabs have to come in this order for the file to be valid.
    const DmlParagraph paragraph{DmlParaProps{.level = 12,
                                              .spaceBefore = {{120}},
                                              .bullet = Bullet{.kind = Bullet::Kind::number, .startAt = 3},
                                              .tabList = {{20}}},
                                 {{{.size = 1, .bold = false}, u"a\vb"}, {{}, u"7", "slidenum"}}};
    EXPECT_EQ(Written([&](XmlElementNode& root) { WriteParagraph(root, paragraph); }),
              "<a:p><a:pPr lvl='8' rtl='0'><a:spcBef><a:spcPts val='600'/></a:spcBef><a:buAutoNum "
              "type='arabicPeriod' startAt='3'/>"
              "<a:tabLst><a:tab algn='l' pos='12700'/></a:tabLst></a:pPr><a:r><a:rPr sz='100' "
              "b='0'/><a:t>a</a:t></a:r>"
              "<a:br><a:rPr sz='100' b='0'/></a:br><a:r><a:rPr sz='100' b='0'/><a:t>b</a:t></a:r>"
              "<a:fld id='{B9320F77-B9A0-41C5-862A-B4B631284C64}' "
              "type='slidenum'><a:rPr/><a:t>7</a:t></a:fld></a:p>");
}

TEST(DrawingWriter, EachVocabularyHasItsOwnOuterElements) {
    const DmlShape title{{.id = 2, .placeholder = DmlPlaceholder{"title"}, .isLocked = true}};
    // Type 32 is a connector, so a different outer element is expected than for an ordinary shape.
    const DmlShape line{{.id = 3}, {.geometry = ShapeGeometry(32)}};
    auto shape = [](Vocabulary vocabulary, const DmlShape& given) {
        return Written([&](XmlElementNode& root) { DrawingMLWriter(vocabulary).writeShape(root, given); });
    };
    EXPECT_EQ(shape(Vocabulary::presentation, title),
              "<p:sp><p:nvSpPr><p:cNvPr id='2' name=''/><p:cNvSpPr><a:spLocks "
              "noGrp='1' noChangeArrowheads='1'/></p:cNvSpPr><p:nvPr><p:ph type='title'/>"
              "</p:nvPr></p:nvSpPr><p:spPr/></p:sp>");
    // Compares only the beginning, which holds the elements that depend on the vocabulary.
    EXPECT_TRUE(
        shape(Vocabulary::spreadsheet, line)
            .starts_with(
                "<xdr:cxnSp><xdr:nvCxnSpPr><xdr:cNvPr id='3' name=''/><xdr:cNvCxnSpPr/></xdr:nvCxnSpPr>"
                "<xdr:spPr><a:prstGeom prst='straightConnector1'>"));
}

}  // namespace
}  // namespace kx::drawingml
