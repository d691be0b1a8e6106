#include "engine/ooxml/package/pptx_source.h"

#include <gtest/gtest.h>

#include "engine/common/platform.h"
#include "tests/ooxml/package_builder.h"

namespace kx {
namespace {

// Three slides, whose names say nothing about their order: b, a, c. The first has notes and a chart, and
// links to the last.
const Parts kPresentation = {
    {"[Content_Types].xml",
     "<Types><Default Extension=\"bin\" ContentType=\"application/X-Own\"/>"
     "<Override PartName=\"/ppt/presentation.xml\" ContentType=\"main\"/>"
     "<Override PartName=\"/ppt/charts/chart1.xml\" ContentType=\"chart\"/></Types>"},
    {"_rels/.rels", Links("rId1 officeDocument ppt/presentation.xml rId2 thumbnail docProps/t.bin")},
    {"docProps/t.bin", "thumbnail"},
    {"ppt/presentation.xml",
     "<p:presentation><p:sldMasterIdLst><p:sldMasterId id=\"1\" r:id=\"m\"/></p:sldMasterIdLst><p:sldIdLst>"
     "<p:sldId id=\"256\" r:id=\"rId9\"/><p:sldId id=\"257\" r:id=\"rId1\"/><p:sldId "
     "r:id=\"x\"/></p:sldIdLst>"
     "</p:presentation>"},
    {"ppt/_rels/presentation.xml.rels",
     Links(
         "rId1 slide slides/a.xml m slideMaster masters/m.xml rId9 slide slides/b.xml x slide slides/c.xml")},
    {"ppt/masters/m.xml", "master"},
    {"ppt/masters/_rels/m.xml.rels", Links("l slideLayout l.xml")},
    {"ppt/masters/l.xml", "layout"},
    {"ppt/masters/_rels/l.xml.rels", Links("m slideMaster m.xml")},
    {"ppt/slides/a.xml", "slide a"},
    {"ppt/slides/b.xml", "slide b"},
    {"ppt/slides/c.xml", "slide c"},
    {"ppt/slides/_rels/b.xml.rels",
     Links("l slideLayout ../masters/l.xml n notesSlide ../notes/n1.xml c chart ../charts/chart1.xml "
           "i image ../media/i.png jump slide c.xml web hyperlink http://host/")},
    {"ppt/notes/n1.xml", "notes"},
    {"ppt/notes/_rels/n1.xml.rels", Links("s slide ../slides/b.xml")},
    {"ppt/charts/chart1.xml", "chart"},
    {"ppt/charts/_rels/chart1.xml.rels", Links("w package ../embeddings/book1.xlsx")},
    {"ppt/embeddings/book1.xlsx", "workbook"},
    {"ppt/media/i.png", "picture"},
};

class PptxSourceTest : public testing::Test {
protected:
    PptxSourceTest() {
        impNativeSetTempPath(m_folder.path());
        WriteTestFile(m_folder / "source.pptx", BuildPackage(kPresentation));
    }
    ~PptxSourceTest() override { DeleteTempDirectory(); }

    TestFolder m_folder;
    PackageWriter m_output;
};

TEST_F(PptxSourceTest, CopiesWhatWasNotChanged) {
    // Slide 1 is on the second and the third page; the last slide was deleted, and page 4 is new.
    PptxSourcePackage source(m_folder / "source.pptx", {2, 1, 1, 0}, m_output);
    EXPECT_EQ(source.sourceSlide(1), "ppt/slides/a.xml");
    source.copyPackageRelationships();
    OpcRelationshipList presentation("ppt/presentation.xml");
    source.copyPresentationRelationships(presentation);
    for (int page : {1, 2, 3}) source.copySlide(page);
    for (int page : {1, 2, 3, 4}) presentation.addRelationship(source.presentationLink(page));
    EXPECT_EQ(source.newPartName("ppt/charts/chart1.xml"), "ppt/charts/chart3.xml");
    source.writePresentationRelationships(presentation);
    source.writeContentTypes();
    m_output.commit(m_folder / "saved.pptx");

    OpcPackage saved(m_folder / "saved.pptx");
    auto textOf = [&](const std::string& part) { return TextOf(saved.openItem(part)->readRest()); };
    auto linksOf = [&](const std::string& part) {
        std::string links;
        for (const OpcRelationship& link : saved.relationshipsOf(part).all())
            links += link.id + "=" + link.target + " ";
        return links;
    };
    EXPECT_EQ(
        textOf("ppt/slides/slide1.xml") + textOf("ppt/slides/slide2.xml") + textOf("ppt/slides/slide3.xml"),
        "slide aslide bslide b");
    EXPECT_EQ(linksOf("ppt/slides/slide2.xml"),
              "l=ppt/masters/l.xml n=ppt/notes/n1.xml c=ppt/charts/chart1.xml i=ppt/media/i.png "
              "jump=ppt/slides/slide2.xml web=http://host/ ");
    EXPECT_EQ(linksOf("ppt/slides/slide3.xml"),
              "l=ppt/masters/l.xml n=ppt/notes/n2.xml c=ppt/charts/chart2.xml i=ppt/media/i.png "
              "jump=ppt/slides/slide3.xml web=http://host/ ");
    EXPECT_EQ(linksOf("ppt/notes/n1.xml") + linksOf("ppt/notes/n2.xml"),
              "s=ppt/slides/slide2.xml s=ppt/slides/slide3.xml ");
    EXPECT_EQ(linksOf("ppt/charts/chart2.xml"), "w=ppt/embeddings/book2.xlsx ");
    EXPECT_EQ(textOf("ppt/embeddings/book2.xlsx"), "workbook");
    EXPECT_EQ(linksOf("ppt/presentation.xml"),
              "m=ppt/masters/m.xml rId1=ppt/slides/slide1.xml rId9=ppt/slides/slide2.xml "
              "rId2=ppt/slides/slide3.xml rId3=ppt/slides/slide4.xml ");
    EXPECT_EQ(saved.contentTypes().getContentType("ppt/charts/chart2.xml"), "chart");
    EXPECT_EQ(saved.contentTypes().getContentType("ppt/presentation.xml"), "main");
    EXPECT_TRUE(saved.contentTypes().getContentType("ppt/slides/slide4.xml").ends_with(".slide+xml"));
    EXPECT_EQ(saved.contentTypes().findDefault("bin")->contentType, "application/X-Own");

    EXPECT_EQ(textOf("_rels/.rels").find("thumbnail"), std::string::npos) << "it shows what was deleted";

    for (std::string part : {"ppt/masters/m.xml", "ppt/masters/_rels/l.xml.rels",
                             "ppt/charts/_rels/chart1.xml.rels", "ppt/media/i.png"}) {
        EXPECT_EQ(textOf(part), kPresentation.at(part)) << part;
    }
    EXPECT_FALSE(saved.hasItem("ppt/slides/c.xml"));
}

TEST_F(PptxSourceTest, WhatASlideDeletesFromAPartIsStillThereForTheOthersThatShareIt) {
    const std::string drawing = "ppt/drawings/v1.vml", two = "<a id='rId1'/><b id=\"rId2\"/>";
    Parts parts = kPresentation;
    parts[drawing] = two;
    parts["ppt/drawings/_rels/v1.vml.rels"] = Links("rId1 image ../media/j.png rId2 image ../media/i.png");
    parts["ppt/media/j.png"] = "deleted";
    parts["ppt/slides/_rels/a.xml.rels"] = parts["ppt/slides/_rels/c.xml.rels"] =
        Links("v vmlDrawing ../drawings/v1.vml");
    WriteTestFile(m_folder / "source.pptx", BuildPackage(parts));
    struct Case {
        std::vector<int> slides;
        int changed;
        std::string contents;  // of the drawing that each page has
        bool hasPicture;
    };
    const std::string one = "<b id=\"rId2\"/>";
    const Case cases[] = {{{2}, 1, one, false},
                          {{2, 1}, 1, one, false},
                          {{2, 3}, 1, one + two, true},
                          {{2, 3}, 2, two + one, true},
                          {{2, 2}, 1, one + two, true}};
    for (const auto& [slides, changed, contents, hasPicture] : cases) {
        SCOPED_TRACE(contents);
        PackageWriter output;
        PptxSourcePackage source(m_folder / "source.pptx", slides, output);
        source.copyPackageRelationships();
        std::string found;
        std::vector<std::string> drawings;
        for (int page = 1; page <= std::ssize(slides); ++page) {
            if (page == changed) source.substitute(drawing, one);
            const OpcRelationshipList links = source.copySlideRelationships(page);
            if (const OpcRelationship* link = links.findById("v")) drawings.push_back(link->target);
        }
        source.writeContentTypes();
        output.commit(m_folder / "saved.pptx");
        const OpcPackage saved(m_folder / "saved.pptx");
        for (const std::string& each : drawings) found += TextOf(saved.openItem(each)->readRest());
        EXPECT_EQ(found, contents);
        EXPECT_EQ(saved.hasItem("ppt/media/j.png"), hasPicture);
        EXPECT_TRUE(saved.hasItem("ppt/media/i.png"));
    }
}

TEST_F(PptxSourceTest, KeepsEveryPartOfAnUnchangedPresentation) {
    const std::string relationships = "application/vnd.openxmlformats-package.relationships+xml";
    const Parts parts = {
        {"[Content_Types].xml",
         "<Types><Default Extension=\"xml\" ContentType=\"application/xml\"/>"
         "<Override PartName=\"/_rels/.rels\" ContentType=\"" +
             relationships +
             "\"/>"
             "<Override PartName=\"/ppt/_rels/presentation.xml.rels\" ContentType=\"" +
             relationships +
             "\"/>"
             "<Override PartName=\"/ppt/slides/slide1.xml\" ContentType=\"application/"
             "vnd.openxmlformats-officedocument.presentationml.slide+xml\"/></Types>"},
        {"_rels/.rels", Links("rId1 officeDocument ppt/presentation.xml")},
        {"ppt/presentation.xml", "<presentation><sldIdLst><sldId r:id=\"b\"/></sldIdLst></presentation>"},
        {"ppt/_rels/presentation.xml.rels", Links("b slide slides/slide1.xml a theme theme.xml")},
        {"ppt/theme.xml", "theme"},
        {"ppt/slides/slide1.xml", "slide"},
    };
    WriteTestFile(m_folder / "whole.pptx", BuildPackage(parts));
    PptxSourcePackage source(m_folder / "whole.pptx", {1}, m_output);
    source.copyPackageRelationships();
    OpcRelationshipList links("ppt/presentation.xml");
    source.copyPresentationRelationships(links);
    source.copySlide(1);
    links.addRelationship(source.presentationLink(1));
    source.writePresentationRelationships(links);
    source.writeContentTypes();
    m_output.commit(m_folder / "saved.pptx");

    OpcPackage saved(m_folder / "saved.pptx");
    for (const auto& [name, text] : parts) {
        if (name == "ppt/presentation.xml") continue;  // the caller writes it
        EXPECT_EQ(TextOf(saved.openItem(name)->readRest()), text) << name;
    }
}

TEST_F(PptxSourceTest, LeavesTheNotesToWhoWritesThemAnew) {
    PptxSourcePackage source(m_folder / "source.pptx", {1}, m_output);
    OpcRelationshipList links = source.copySlideRelationships(1, false);
    EXPECT_EQ(links.findById("n")->target, "ppt/notes/n1.xml");
    EXPECT_FALSE(m_output.hasPart("ppt/notes/n1.xml"));
    EXPECT_TRUE(m_output.hasPart("ppt/charts/chart1.xml"));
    EXPECT_EQ(source.copyNotesRelationships(1).findById("s")->target, "ppt/slides/slide1.xml");
}

}  // namespace
}  // namespace kx
