#include "engine/ooxml/package/package.h"

#include <gmock/gmock.h>

#include "engine/common/errors.h"
#include "engine/ooxml/package/vml_shape.h"
#include "engine/ooxml/package/whole_package.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "tests/ooxml/package_builder.h"

namespace kx {
namespace {

// Reads on from the archive.
OpcPackage Open(const std::string& archive) {
    return OpcPackage(std::make_shared<CMemStream>(BytesOf(archive)));
}

class Names : public ElementHandler {
public:
    std::string log;
    void startElement(ElementEvent& event) override {
        log += std::string(event.name) + "@" + event.partName + " ";
    }
};

TEST(OpcPackage, FindsPartsAlongTheirLinks) {
    std::string archive = BuildPackage({
        {"[Content_Types].xml",
         "<Types><Default Extension=\"PNG\" ContentType=\"Image/PNG\"/>"
         "<Override PartName=\"/PPT/presentation.xml\" ContentType=\"Main\"/></Types>"},
        {"_rels/.rels", Links("rId1 officeDocument ppt/presentation.xml")},
        {"ppt/presentation.xml", "<p/>"},
        {"ppt/_rels/presentation.xml.rels",
         Links("a slideMaster slideMasters/m1.xml b slide slides/s1.xml c slide /ppt/Slides/S2.xml "
               "d slideMaster slideMasters/m2.xml e slide slides/missing.xml")},
        {"ppt/slideMasters/m1.xml", "<m1/>"},
        {"ppt/slideMasters/m2.xml", "<m2/>"},
        {"ppt/slideMasters/_rels/m2.xml.rels",
         Links("x slideLayout ../layouts/l1.xml y slideLayout ../layouts/l2.xml")},
        {"ppt/layouts/l1.xml", "<l1/>"},
        {"ppt/layouts/l2.xml", "<l2/>"},
        {"ppt/layouts/_rels/l2.xml.rels", Links("m slideMaster ../slideMasters/m2.xml")},
        {"ppt/slides/s1.xml", "<s1/>"},
        {"ppt/slides/s2.xml", "<s2><broken></s2>"},
        {"ppt/slides/_rels/s1.xml.rels",
         Links("l slideLayout ../layouts/l2.xml n notesSlide ../notes/n1.xml i image ../media/a.png "
               "v audio file:///C:/my%20song.mp3 h hyperlink http://host/a#b?c w image http://host/a.png")},
        {"ppt/notes/n1.xml", "<n1/>"},
        {"ppt/media/a.png", "pixels"},
    });
    OpcPackage package = Open(archive);
    Names names;
    EXPECT_EQ(package.mainPart(), "ppt/presentation.xml");
    EXPECT_TRUE(package.parseSlide({&names}, "b"));
    EXPECT_TRUE(package.parseNotesSlide({&names}, "b"));
    EXPECT_FALSE(package.parseNotesSlide({&names}, "c"));
    EXPECT_FALSE(package.parseSlide({&names}, "a")) << "a link of another kind";
    EXPECT_FALSE(package.parseSlide({&names}, "e"));
    EXPECT_FALSE(package.parseSlide({&names}, "c")) << "damaged, but read up to there";
    EXPECT_EQ(names.log,
              "s1@ppt/slides/s1.xml n1@ppt/notes/n1.xml s2@ppt/slides/s2.xml broken@ppt/slides/s2.xml ");

    EXPECT_EQ(package.countSlideMasters(), 2u);
    EXPECT_EQ(package.countSlideLayoutsOfMaster(1), 2u);
    EXPECT_EQ(package.countSlideLayoutsOfMaster(7), 0u);
    EXPECT_EQ(package.slideLayoutOfMaster(1, 1), "ppt/layouts/l2.xml");
    EXPECT_EQ(package.slideLayoutOfMaster(1, 2), "");
    EXPECT_EQ(package.getSlideMasterIdOfSlide("b"), "d");
    EXPECT_EQ(package.getImageTarget("PPT/slides/s1.xml", "i"), "ppt/media/a.png");
    EXPECT_EQ(package.getImageTarget("ppt/slides/s1.xml", "w"), "") << "no part of the package";
    EXPECT_EQ(package.getHyperlinkTarget("ppt/slides/s1.xml", "h"), "http://host/a#b?c");
    EXPECT_EQ(package.getMediaTarget("ppt/slides/s1.xml", "v", true), "C:/my song.mp3");
    EXPECT_EQ(package.contentTypes().getContentType("ppt/presentation.xml"), "Main");
    EXPECT_EQ(package.contentTypes().getContentType("ppt/media/a.png"), "image/png");
}

TEST(OpcPackage, FindsPartsHoweverTheirNamesAreSpelled) {
    const std::string strict = "http://purl.oclc.org/ooxml/officeDocument/relationships/";
    const std::string archive = BuildPackage({
        {"[Content_Types].xml",
         "<Types><Override PartName=\"/a%20b/\uD55C.xml\" ContentType=\"Main\"/></Types>"},
        {"_rels/.rels", "<Relationships><Relationship Id=\"x\" Type=\"" + strict +
                            "officeDocument\" Target=\"a%20b/%ED%95%9C.xml\"/></Relationships>"},
        {"a b\\\uD55C.xml", "<main/>"},
        {"a b/_rels/\uD55C.xml.rels", Links("i image ../100%25.png")},
        {"100%.png", "pixels"},
    });
    OpcPackage package = Open(archive);
    Names names;
    EXPECT_TRUE(package.parseMainDocumentPart({&names}));
    EXPECT_EQ(names.log, "main@a b/\uD55C.xml ");
    EXPECT_EQ(package.contentTypes().getContentType(package.mainPart()), "Main");
    EXPECT_TRUE(package.hasItem(package.getImageTarget(package.mainPart(), "i")));
}

TEST(OpcPackage, NamesTheWorkbooksOfExternalLinks) {
    const char* cases[][2] = {
        {"books/a.xlsx", "a.xlsx"},
        {"file:///C:\\books\\My%20Book.xlsx", "My Book.xlsx"},
        {"file:///\\\\server\\%ED%95%9C.xlsx", "\uD55C.xlsx"},
        {"https://host/books/a.xlsx?web=1", "a.xlsx"},
    };
    for (auto [target, name] : cases) {
        const std::string archive = BuildPackage({
            {"[Content_Types].xml", "<Types/>"},
            {"_rels/.rels", Links("rId1 officeDocument xl/workbook.xml")},
            {"xl/workbook.xml", "<workbook/>"},
            {"xl/_rels/workbook.xml.rels", Links("x externalLink link.xml")},
            {"xl/link.xml", "<externalLink/>"},
            {"xl/_rels/link.xml.rels", Links(std::string("p externalLinkPath ") + target)},
        });
        OpcPackage package = Open(archive);
        EXPECT_EQ(package.getExternalLinkPath("x"), name) << target;
    }
}

TEST(OpcPackage, RefusesWhatIsNoPackage) {
    EXPECT_THROW(Open("no archive at all"), DamagedData);
    EXPECT_THROW(Open(BuildPackage({{"_rels/.rels", Links("")}})), DamagedData);
    EXPECT_THROW(Open(BuildPackage({{"[Content_Types].xml", "<Types/>"}})), DamagedData);
    EXPECT_THROW(Open(BuildPackage({{"[Content_Types].xml", "<Types>"}, {"_rels/.rels", Links("")}})),
                 DamagedData);
    EXPECT_THROW(OpcPackage("/no/such/file.docx"), EngineError);
}

TEST(OpcPackage, LinksAfterAnUnescapedAddressAreThere) {
    const std::string archive = BuildPackage({
        {"[Content_Types].xml", "<Types/>"},
        {"_rels/.rels", Links("rId1 officeDocument word/document.xml")},
        {"word/document.xml", "<document/>"},
        {"word/_rels/document.xml.rels",
         Links("web hyperlink http://a/?b=1&c=2&amp;d&#e&#38;f head header h.xml")},
    });
    OpcPackage package = Open(archive);
    const OpcRelationshipList& links = package.relationshipsOf("word/document.xml");
    ASSERT_TRUE(links.findById("head"));
    EXPECT_THAT(links.findById("web")->target, testing::HasSubstr("?b=1&c=2&d&#e&f"));
}

TEST(OpcPackage, IsNotWholeWhenLinksAreMissing) {
    for (const std::string end : {"", "<Relationship>"}) {
        const std::string archive =
            BuildPackage({{"[Content_Types].xml", "<Types/>"},
                          {"_rels/.rels", Links("rId1 officeDocument a.xml")},
                          {"a.xml", "<a/>"},
                          {"_rels/a.xml.rels", "<Relationships>" + end + "</Relationships>"}});
        OpcPackage package = Open(archive);
        package.relationshipsOf("a.xml");
        EXPECT_EQ(IsWhole(package), end.empty());
    }
}

TEST(OpcRelationshipList, KeepsAddressesAlsoIfTheyAreNotMarkedAsExternal) {
    CMemStream part(
        BytesOf("<Relationships><Relationship Id='web' Target='http://host/a/../b?c#d'/>"
                "<Relationship Id='mail' Target='mailto:a@host' TargetMode='Internal'/>"
                "<Relationship Id='part' Target='../media/a.png'/></Relationships>"));
    OpcRelationshipList links("ppt/slides/slide1.xml");
    ASSERT_TRUE(SaxParseStream(part, {&links}));
    EXPECT_EQ(links.findById("web")->target, "http://host/a/../b?c#d");
    EXPECT_EQ(links.findById("mail")->target, "mailto:a@host");
    EXPECT_EQ(links.findById("part")->target, "ppt/media/a.png");
}

TEST(OpcRelationshipList, GivesFreeIds) {
    OpcRelationshipList links("ppt/slides/slide1.xml");
    for (std::string id : {"rId1", "rId3", "", "", "rId1"})
        links.addRelationship({id, "type", "ppt/media/a.png"});
    links.addRelationship({"web", "type", "http://a/?b&c", true});
    CMemStream part;
    links.write(part);
    OpcRelationshipList read("ppt/slides/slide1.xml");
    part.seek(0);
    ASSERT_TRUE(SaxParseStream(part, {&read}));
    std::string ids;
    for (const OpcRelationship& link : read.all()) ids += link.id + " ";
    EXPECT_EQ(ids, "rId1 rId3 rId2 rId4 rId5 web ");
    EXPECT_EQ(read.findById("rId4")->target, "ppt/media/a.png");
    EXPECT_EQ(read.findById("web")->target, "http://a/?b&c");
    EXPECT_TRUE(read.findById("web")->isExternal);
}

TEST(VmlShapeReader, ReadsOneShape) {
    const std::string drawing = R"(<xml xmlns:v="v" xmlns:o="o" xmlns:x="x">
<v:shapetype id="s1"><v:imagedata o:relid="wrong"/></v:shapetype>
<v:shape id="s0" style="width:1pt"><v:imagedata o:relid="wrong"/></v:shape>
<v:shape style="position:absolute;margin-left:12.5pt;mso-width-percent:0;width:96pt;height:2in" o:spid="s1">
<v:imagedata o:relid="rId7"/><x:ClientData><x:Row>3</x:Row><x:Anchor>
 1, 15, 0, 2, 3, 15, 4, 9</x:Anchor></x:ClientData></v:shape>
<v:shape id="s2"><x:ClientData><x:Anchor>7,7,7</x:Anchor></x:ClientData></v:shape></xml>)";
    VmlShapeReader shape("s1");
    CMemStream stream(BytesOf(drawing));
    ASSERT_TRUE(SaxParseStream(stream, {&shape}));
    EXPECT_EQ(shape.imageRelId, "rId7");
    EXPECT_EQ(shape.left, 12.5);
    EXPECT_EQ(shape.width, 96);
    EXPECT_EQ(shape.height, 0) << "only points count";
    int32_t anchor[] = {shape.firstColumn, shape.leftOffset,  shape.firstRow, shape.topOffset,
                        shape.lastColumn,  shape.rightOffset, shape.lastRow,  shape.bottomOffset};
    EXPECT_THAT(anchor, testing::ElementsAre(1, 15, 0, 2, 3, 15, 4, 9));
}

TEST(OpcPackage, ItsOwnElementsMayHaveAPrefix) {
    const std::string archive = BuildPackage({
        {"[Content_Types].xml",
         "<ns0:Types xmlns:ns0='t'><ns0:Default Extension='png' ContentType='image/png'/>"
         "<ns0:Override PartName='/xl/workbook.xml' ContentType='book'/></ns0:Types>"},
        {"_rels/.rels",
         "<ns0:Relationships xmlns:ns0='r'><ns0:Relationship Id='a' Target='xl/workbook.xml' Type='" +
             OfficeRelationshipType("officeDocument") + "'/></ns0:Relationships>"},
        {"xl/workbook.xml", "<workbook/>"},
    });
    OpcPackage package = Open(archive);
    EXPECT_EQ(package.mainPart(), "xl/workbook.xml");
    EXPECT_EQ(package.contentTypes().getContentType("xl/workbook.xml"), "book");
    EXPECT_EQ(package.contentTypes().getContentType("a.png"), "image/png");
}

TEST(OpcWriter, PartsKeepTheirTypesWithoutAnExtension) {
    const std::string archived = BuildPackage({
        {"[Content_Types].xml", "<Types><Override PartName='/media/logo' ContentType='image/png'/></Types>"},
        {"_rels/.rels", Links("a image media/logo")},
        {"media/logo", "picture"},
    });
    OpcPackage source = Open(archived);
    OpcWriter writer;
    EXPECT_EQ(writer.copyPart(source, "media/logo"), "media/logo");
    EXPECT_EQ(writer.copyPart(source, "media/logo", "media/image", "other"), "media/image1");
    writer.openPart("a part.my file", "text/plain");
    writer.relate("", "image", "media/logo");
    const auto archive = std::make_shared<CMemStream>();
    writer.write(*archive);
    archive->seek(0);

    const OpcPackage written(archive);
    const OpcContentTypes& types = written.contentTypes();
    EXPECT_EQ(types.getContentType("media/logo"), "image/png");
    EXPECT_EQ(types.getContentType("media/image1"), "image/png");
    EXPECT_EQ(types.getContentType("a part.my file"), "text/plain");
    EXPECT_THAT(types.defaults(),
                testing::Each(testing::Field(&ContentTypeDefault::extension, testing::AnyOf("rels", "xml"))));
}

}  // namespace
}  // namespace kx
