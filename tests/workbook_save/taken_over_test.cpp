// What a workbook has no place for stays in its XLSX file, and goes on meaning the same cells.
#include <set>

#include "engine/common/xml/xml_source.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/block_shift.h"
#include "engine/sheet/edit/clipboard.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/edit/sheet_copy.h"
#include "engine/sheet/edit/table_growth.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/text/reference_text.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"

namespace kx::sheet {
namespace {

// Builds XLSX packages from text, opens them as workbooks, edits them through the sheet model,
// saves them over the same file and compares the saved XML with what is expected. open() and
// openDrawing() put a package at path and load it into book, and save() writes book back there.
// elements() and cells() open the package at path anew, so they see the last saved state and not
// the model: an edit shows there after a save(). Rows and columns count from 0, so {7, 0} is A8,
// and ranges give first row, first column, last row, last column.
class TakenOver : public testing::Test {
protected:
    // A test that brings its own package calls open() again, which replaces both the file and the
    // workbook made here. The others work on this shared package, whose sheets are called Shop and
    // Lists.
    TakenOver() { open(ReadTestFile(KX_TEST_DATA "/workbook/taken_over.xlsx_parts")); }

    // Assigning book destroys the workbook before it, so references to its sheets, cells or
    // objects, and edits made on them, must not be used after a second open().
    void open(std::string_view parts) {
        WriteTestFile(path, TextOf(PackageOfText(parts)->readRest()));
        book = WorkbookOpen(path);
        book->loadAllSheets();
    }
    // A sheet with nothing but these anchored objects.
    void openDrawing(const std::string& anchors, const std::string& moreParts = "") {
        // The sheet reaches the drawing through the relationship d. The root declares the prefix a
        // for the drawing namespace, so anchors are written without a prefix and shape properties
        // with a:. The text in moreParts follows on a new line and so has to begin with a part
        // heading of its own, such as "--- _rels/drawing.rels".
        open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData/><drawing r:id="d"/></worksheet>
--- _rels/one.rels
<Relationships><Relationship Id="d" Target="drawing" Type=")" +
             OfficeRelationshipType("drawing") + R"("/></Relationships>
--- drawing
<wsDr xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main">)" +
             anchors + "</wsDr>\n" + moreParts);
    }
    // Looks the sheet up in the current book at each call, so it stays right after book is
    // replaced. An index without a sheet is not checked for.
    xlsSheet& sheet(int32_t index = 0) { return *book->getSheet(index); }
    // A fatal assertion returns only from the function it stands in. When saving fails here, the
    // test is marked as failed but runs on, and its later checks read whatever is at path.
    void save() { ASSERT_TRUE(WorkbookSave(*book, path, WorkbookFormat::xlsx)); }

    // The elements of this name in a part that a link of this kind leads to, without their line breaks.
    std::string elements(std::string_view name, std::string_view kind = {}) {
        // Opening the file at each call is what makes the result follow the last save(); nothing
        // is kept between calls.
        OpcPackage package{Utf8Text(path)};
        // Without a kind this is the workbook part. A worksheet is looked up directly, and other
        // kinds are first looked for among the links of that worksheet, as tables, drawings and
        // comments hang there.
        const std::string part = kind.empty() ? package.mainPart()
                                 : kind == "worksheet"
                                     ? package.findPart({{kind}})
                                     : package.findPart(package.findPart({{"worksheet"}}), {{kind}});
        // Styles, shared strings and the theme are not linked from a worksheet, so the lookup
        // above comes back empty for them and is made once more without a starting part.
        const std::string text = ReadXmlPart(package, part.empty() ? package.findPart({{kind}}) : part);
        const XmlSource root = XmlSource::RootOf(text);
        // The root has to be tested by itself, as in elements("theme", "theme"), because the loop
        // below goes through what lies inside it. Names are matched without their prefix: asking
        // for "row" in a drawing finds <xdr:row>.
        std::string found(root.name() == name ? root.text : "");
        for (const XmlSource& element : root.descendants(name)) found += element.text;
        // The packages in the tests break lines between elements for reading. Dropping the breaks
        // lets the expected strings be written in one piece.
        std::erase(found, '\n');
        return found;
    }
    // Reads the attribute from the first of the elements found, so for a sheet with two
    // conditionalFormatting elements the answer is about the first one. An attribute that is
    // missing gives "none", which a test can tell from an empty value.
    std::string cells(std::string_view name, std::string_view attribute,
                      std::string_view kind = "worksheet") {
        const std::string text = elements(name, kind);
        return std::string(XmlSource{text}.attribute(attribute).value_or("none"));
    }

    // Members are built in this order and destroyed in the reverse one. The folder must come
    // before path, which is made from it, and book comes last so that it is gone before the folder
    // that its file lies in.
    TestFolder folder;
    // One file serves as source and target. Saving therefore replaces the package that the
    // workbook was opened from, and several tests save many times in a row to make sure that this
    // works repeatedly.
    const std::string path = folder / "book.xlsx";
    std::unique_ptr<xlsWorkbook> book;
};

TEST_F(TakenOver, StaysWhenACellIsTyped) {
    // Pairs an element with the kind of link that leads to its part; an empty kind stands for the
    // workbook part. The rows reach over the sheet, table, drawing, styles, workbook and pivot
    // cache, so a loss in one of these parts is told apart by the element's name.
    constexpr struct {
        std::string_view element, part;
    } kKept[] = {{"conditionalFormatting", "worksheet"},
                 {"dataValidations", "worksheet"},
                 {"tabColor", "worksheet"},
                 {"firstHeader", "worksheet"},
                 {"tableColumns", "table"},
                 {"filterColumn", "table"},
                 {"sp", "drawing"},
                 {"cellStyles", "styles"},
                 {"dxfs", "styles"},
                 {"workbookProtection", ""},
                 {"pivotCaches", ""},
                 {"worksheetSource", "pivotCacheDefinition"}};
    // Has to be taken before the first save(), while path still holds the package as it was
    // opened.
    std::vector<std::string> before;
    for (const auto& [element, part] : kKept) before.push_back(elements(element, part));
    sheet().setCellValue(7, 0, 5.0);
    // The new format must reach the styles part, which is checked below by opening the file again.
    // cellStyles and dxfs lie in the same part and still have to come out letter for letter.
    sheet().changeFormats({7, 0, 7, 0}, [](xlsXF& xf) { xf.wrapText = true; });
    save();
    for (size_t i = 0; i < before.size(); ++i) {
        // Two empty strings would be equal too, so a misspelt element or a part that is not found
        // would pass the comparison below without this check.
        EXPECT_FALSE(before[i].empty()) << kKept[i].element;
        EXPECT_EQ(elements(kKept[i].element, kKept[i].part), before[i]);
    }
    // The comment of a name and the number 7 of a sheet are kept from the file. Numbering the
    // sheets afresh from 1 would break the second check.
    EXPECT_NE(elements("definedName").find("comment=\"of today\""), std::string::npos);
    EXPECT_NE(elements("sheet").find("sheetId=\"7\""), std::string::npos);
    // Cells that look alike keep their own named styles.
    const std::string sheetCells = elements("c", "worksheet");
    // If equal formats were merged into one on saving, both cells would get the same s, and one of
    // them would lose the named style that its index leads to.
    EXPECT_NE(sheetCells.find("r=\"C4\" s=\"1\""), std::string::npos) << sheetCells;
    EXPECT_NE(sheetCells.find("r=\"C5\" s=\"2\""), std::string::npos) << sheetCells;

    // A second workbook is opened so that the checks are about what a reader gets from the file
    // and not about what is still in memory.
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    EXPECT_TRUE(copy->getXF(copy->getSheet(0)->getXFIndexAt(7, 0)).wrapText);
    EXPECT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0)).size(), 2u);
}

// Readers reject a package with two.
TEST_F(TakenOver, OneSetOfPropertiesIsSaved) {
    // The id doubles as the target, so core("own") links to the part that titled("own", ...)
    // writes.
    const auto core = [](std::string_view id) {
        return "<Relationship Id=\"" + std::string(id) + "\" Target=\"" + std::string(id) +
               "\" "
               "Type=\"http://schemas.openxmlformats.org/package/2006/relationships/metadata/"
               "core-properties\"/>";
    };
    const auto titled = [](std::string_view part, std::string_view title) {
        return "--- " + std::string(part) +
               "\n<cp:coreProperties xmlns:cp=\"cp\" xmlns:dc=\"dc\"><dc:title>" + std::string(title) +
               "</dc:title></cp:coreProperties>\n";
    };
    // Both property parts are in the package in both rounds, but the second one is linked only
    // when hasTwo is set. The first round shows that a lone link is kept as one, the second that
    // two links are reduced to one.
    for (const bool hasTwo : {false, true}) {
        open("--- _rels/.rels\n<Relationships><Relationship Id=\"book\" Target=\"book\" Type=\"" +
             OfficeRelationshipType("officeDocument") + "\"/>" + core("own") + (hasTwo ? core("other") : "") +
             "</Relationships>\n" + titled("own", "Ours") + titled("other", "Theirs") + R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData/></worksheet>)");
        sheet().setCellValue(0, 0, 5.0);
        save();
        OpcPackage saved{Utf8Text(path)};
        const auto isCore = [](const OpcRelationship& link) {
            return link.type.ends_with("/core-properties");
        };
        EXPECT_EQ(std::ranges::count_if(saved.relationshipsOf().all(), isCore), 1);
        // Of two linked parts the one that is linked first counts, so the title is "Ours" in both
        // rounds.
        EXPECT_EQ(ReadDocumentProperties(saved).core.at("dc:title"), "Ours");
    }
}

// What the workbook knows only roughly, or does not show.
TEST_F(TakenOver, LooksTheSameWhenACellIsTyped) {
    // Collects details in many parts at once: a formatted text in the shared strings, a note with
    // its box, a button with a link, a frozen pane, column widths and an embedded object. The
    // cells that they belong to lie to the right of the column that is inserted or in it, so those
    // tied to a column have to move by one.
    open(R"(--- book
<workbook><fileSharing algorithmName="SHA-512" hashValue="aGFzaA=="/><sheets><sheet name="S" r:id="one"/></sheets><calcPr iterateDelta="0.01"/><extLst xmlns:x15="urn:later"><ext uri="u"><x15:workbookPr/></ext></extLst></workbook>
--- styles
<styleSheet><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders>
<cellXfs><xf/><xf pivotButton="1"/></cellXfs></styleSheet>
--- strings
<sst><si><r><t>a</t></r><r><rPr><color theme="4"/><scheme val="minor"/></rPr><t>b</t></r></si></sst>
--- _rels/one.rels
<Relationships><Relationship Id="c" Target="comments" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/comments"/>
<Relationship Id="v" Target="boxes" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/vmlDrawing"/>
<Relationship Id="d" Target="drawing" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/drawing"/>
<Relationship Id="o" Target="object" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/oleObject"/></Relationships>
--- object
bytes
--- comments
<comments><authors><author>Ann</author></authors><commentList><comment ref="B2" authorId="0"><text><r><rPr><i/></rPr><t>why</t></r></text></comment></commentList></comments>
--- boxes
<xml xmlns:v="urn:schemas-microsoft-com:vml" xmlns:x="urn:schemas-microsoft-com:office:excel"><v:shape id="n" fillcolor="red"><x:ClientData ObjectType="Note"><x:Anchor>2, 0, 1, 0, 4, 0, 5, 0</x:Anchor><x:Row>1</x:Row><x:Column>1</x:Column></x:ClientData></v:shape></xml>
--- _rels/drawing.rels
<Relationships><Relationship Id="go" Target="#S!B9" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink"/></Relationships>
--- drawing
<wsDr xmlns="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><twoCellAnchor><from><col>4</col><row>3</row></from><to><col>6</col><row>5</row></to>
<sp><nvSpPr><cNvPr id="2" name="Button"><a:hlinkClick r:id="go"/></cNvPr><cNvSpPr/></nvSpPr><spPr><a:prstGeom prst="rect"/></spPr></sp><clientData/></twoCellAnchor></wsDr>
--- one
<worksheet><sheetViews><sheetView><pane xSplit="900" topLeftCell="C1" activePane="topRight"/></sheetView></sheetViews>
<sheetFormatPr baseColWidth="10"/>
<cols><col min="2" max="3" width="9.140625" bestFit="1"/></cols>
<sheetData><row r="1"><c r="A1" s="1" t="s"><v>0</v></c></row></sheetData>
<hyperlinks><hyperlink ref="B2" location="S!A1" display="Up"/></hyperlinks><pageSetup scale="0"/><drawing r:id="d"/><legacyDrawing r:id="v"/><oleObjects><oleObject progId="Package" shapeId="1025" r:id="o"/></oleObjects></worksheet>)");
    xlsSSUndoableEdit edit(sheet());
    // Puts a whole new column before A. With it A1 becomes B1, the note goes from B2 to C2, and
    // columns 2 to 3 of <cols> become 3 to 4.
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, kLastRow, 0}, ShiftAxis::Horizontal, edit));
    sheet().setCellValue(7, 0, 5.0);
    save();
    // Element, kind of link and a piece of text that must be in the saved element. In the box of
    // the note the first and the fifth number are columns, so "2, 0, 1, 0, 4, 0, 5, 0" turns into
    // "3, 0, 1, 0, 5, ..." while the rows 1 and 5 stay. The pane keeps its xSplit of 900, as that
    // is a width and not a column.
    const std::array<const char*, 3> kept[] = {
        {"calcPr", "", "iterateDelta=\"0.01\""},
        {"extLst", "", "xmlns:x15=\"urn:later\""},
        {"fileSharing", "", "<fileSharing algorithmName=\"SHA-512\" hashValue=\"aGFzaA==\"/>"},
        {"xf", "styles", "pivotButton=\"1\""},
        {"c", "worksheet", "<c r=\"B1\" s=\"1\""},
        {"si", "sharedStrings", "<color theme=\"4\"/><scheme val=\"minor\"/>"},
        {"comment", "comments", "<comment ref=\"C2\" authorId=\"0\"><text><r><rPr><i/></rPr>"},
        {"shape", "vmlDrawing",
         "fillcolor=\"red\"><x:ClientData ObjectType=\"Note\"><x:Anchor>3, 0, 1, 0, 5,"},
        {"pane", "worksheet", "xSplit=\"900\""},
        {"sheetFormatPr", "worksheet", "baseColWidth=\"10\""},
        {"col", "worksheet", "<col min=\"3\" max=\"4\" width=\"9.140625\" bestFit=\"1\""},
        {"hlinkClick", "drawing", "r:id=\"go\""},
        {"hyperlink", "worksheet", "display=\"Up\""},
        {"oleObject", "worksheet", "r:id=\"o\""},  // which no shape shows
    };
    // Searching for a piece and not comparing whole elements leaves the writer free to add other
    // attributes beside it.
    for (const auto& [element, part, expected] : kept)
        EXPECT_NE(elements(element, part).find(expected), std::string::npos)
            << expected << " in " << elements(element, part);
    // The file says scale="0", which is no usable size for printing; the model reads it as 100
    // percent.
    EXPECT_EQ(sheet().pageSetup.scale, 100);
    OpcPackage package{Utf8Text(path)};
    const std::string drawing = package.findPart(package.findPart({{"worksheet"}}), {{"drawing"}});
    // The button's r:id="go" is worth nothing without the relationship of that name, so the saved
    // drawing must still have it. Its target stays the text "#S!B9".
    ASSERT_TRUE(package.relationshipsOf(drawing).findById("go"));
    EXPECT_EQ(package.relationshipsOf(drawing).findById("go")->target, "#S!B9");
    // The embedded object has no shape in the drawing, yet the sheet's link must still lead to its
    // part.
    EXPECT_FALSE(package.findPart(package.findPart({{"worksheet"}}), {{"oleObject"}}).empty());
}

// Other programs are to calculate them, as we only have the results of the file.
TEST_F(TakenOver, FormulasThatWeDoNotKnowGoOnNamingTables) {
    // Both formulas name the columns of the table Sales and carry the results of the file. SUMIFS
    // also has a plain reference, A2, to show that such references follow the cells while the
    // names beside them stay.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- _rels/one.rels
<Relationships><Relationship Id="t" Target="table" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/table"/></Relationships>
--- table
<table id="1" displayName="Sales" ref="A1:B2"><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Price"/></tableColumns></table>
--- one
<worksheet><sheetData><row r="1"><c r="A1" t="str"><v>Item</v></c><c r="B1" t="str"><v>Price</v></c></row>
<row r="2"><c r="A2"><v>1</v></c><c r="B2"><v>2</v></c></row>
<row r="4"><c r="A4"><f>SUMIFS(Sales[Price],Sales[Item],A2)</f><v>2</v></c>
<c r="B4"><f t="array" ref="B4">_xlfn.UNIQUE(Sales[Item])</f><v>1</v></c></row></sheetData></worksheet>)");
    xlsSSUndoableEdit edit(sheet());
    // A row inserted on top moves the formulas from row 4 to row 5. A2 becomes A3 and the range of
    // the array formula goes from B4 to B5. Sales[Price] and Sales[Item] need no change, as they
    // name columns and not positions.
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    save();
    EXPECT_EQ(elements("f", "worksheet"),
              "<f>SUMIFS(Sales[Price],Sales[Item],A3)</f>"
              "<f t=\"array\" ref=\"B5\">_xlfn.UNIQUE(Sales[Item])</f>");
    // Tells the program that opens the file to calculate everything on loading, because the stored
    // results may be out of date after the edit.
    EXPECT_NE(elements("calcPr").find("fullCalcOnLoad=\"1\""), std::string::npos);
}

// WorkbookSave returns false when the file it writes lacks something that the workbook had. The
// test separates content that another XLSX file can take from content that an XLS file cannot
// hold.
TEST_F(TakenOver, AnyOtherFileTellsThatItLacksWhatTheWorkbookDoesNotHold) {
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData><row r="1"><c r="B1"><f t="dataTable" ref="B1:B2" r1="A1"/><v>1</v></c></row></sheetData></worksheet>)");
    // A what-if table is refused in both formats once the target is not the file that was opened.
    for (const WorkbookFormat format : {WorkbookFormat::xlsx, WorkbookFormat::xls})
        EXPECT_FALSE(WorkbookSave(*book, folder / "other", format));

    // Starts with a line break, because the text is put right after </worksheet> and a part
    // heading needs a line of its own. The part gets the fixed name "part" and the id p, so there
    // can be one of it in a package.
    const auto part = [](const std::string& kind, const std::string& content) {
        return R"(
--- _rels/one.rels
<Relationships><Relationship Id="p" Target="part" Type=")" +
               OfficeRelationshipType(kind) + R"("/></Relationships>
--- part
)" + content;
    };
    const std::string
        pivotTable = part("pivotTable", "<pivotTableDefinition/>"),
        slantedNote = part(
            "comments",
            R"(<comments><commentList><comment ref="A1"><text><r><rPr><i/></rPr><t>due</t></r></text></comment></commentList></comments>)");
    const std::string picture = R"(<row r="1"><c r="A1" t="e" vm="1"><v>#VALUE!</v></c></row>)",
                      smallChart = "<extLst><ext><x14:sparklineGroups/></ext></extLst>";
    // The first entry spells out std::tuple, since the type of the list is deduced from it; the
    // braced ones after it are converted to that type. Each case fills one of the three places:
    // cells, the rest of the sheet, or further parts.
    for (const auto& [cells, rest, parts] : {std::tuple(std::string(), std::string(), pivotTable),
                                             {std::string(), std::string(), slantedNote},
                                             {picture, std::string(), std::string()},
                                             {std::string(), smallChart, std::string()}}) {
        open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData>)" +
             cells + "</sheetData>" + rest + "</worksheet>" + parts);
        // Another XLSX file can take over such content from the opened one, so nothing is
        // reported. An XLS file has no place for it, and the same workbook has to give false
        // there.
        EXPECT_TRUE(WorkbookSave(*book, folder / "other", WorkbookFormat::xlsx)) << cells << rest << parts;
        EXPECT_FALSE(WorkbookSave(*book, folder / "other", WorkbookFormat::xls)) << cells << rest << parts;
    }
}

// A list in C1 and a text in D1 that rules take from there, as later versions of the format have it.
TEST_F(TakenOver, AnXlsFileGetsTheRulesOfLaterVersionsOrTellsThatItLacksThem) {
    // The rule goes into the extension list for B2:B9, beside a data bar for A1:A9 that is
    // described twice: in the ordinary form and, joined to it by the id {1}, in the later one. The
    // names are inserted as they are into the workbook part, and leaving them out gives an empty
    // list.
    const auto openWith = [&](const std::string& rule, const std::string& names = "") {
        open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets><definedNames>)" +
             names + R"(</definedNames></workbook>
--- one
<worksheet><sheetData/><conditionalFormatting sqref="A1:A9"><cfRule type="dataBar" priority="2"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF0000FF"/></dataBar><extLst><ext><x14:id>{1}</x14:id></ext></extLst></cfRule></conditionalFormatting>
<extLst><ext><x14:conditionalFormattings><x14:conditionalFormatting><x14:cfRule type="dataBar" id="{1}"><x14:dataBar/></x14:cfRule><xm:sqref>A1:A9</xm:sqref></x14:conditionalFormatting>
<x14:conditionalFormatting>)" +
             rule +
             R"(<xm:sqref>B2:B9</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext>
<ext><x14:dataValidations><x14:dataValidation type="list"><x14:formula1><xm:f>$C$1:$C$5</xm:f></x14:formula1><xm:sqref>E1</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst></worksheet>)");
    };
    // Comes with two formulas, the full condition and the bare text cell, and with a bold font
    // written into the rule itself and not into the styles part.
    const std::string beginsWith =
        "<x14:cfRule type=\"beginsWith\" priority=\"1\" operator=\"beginsWith\" id=\"{2}\">"
        "<xm:f>LEFT(B2,LEN($D$1))=$D$1</xm:f><xm:f>$D$1</xm:f>"
        "<x14:dxf><font><b/></font></x14:dxf></x14:cfRule>";
    const std::string other = folder / "other.xls";
    openWith(beginsWith);
    // The result has to be true here: prefix rule, data bar and list can all be said in the older
    // format.
    ASSERT_TRUE(WorkbookSave(*book, other, WorkbookFormat::xls));
    // From here on book holds what was read from the XLS file. The save() after it writes that to
    // path as XLSX, so the checks below see the rules after a trip through both formats.
    book = WorkbookOpen(other);
    book->loadAllSheets();
    save();
    const std::string rules = elements("conditionalFormatting", "worksheet");
    // The condition now stands in an ordinary <formula> of the sheet and no longer in the
    // extension list. Its bold look has moved to the dxfs of the styles part.
    EXPECT_NE(rules.find("<formula>LEFT(B2,LEN($D$1))=$D$1</formula>"), std::string::npos) << rules;
    EXPECT_EQ(XmlSource{elements("dxf", "styles")}.descendants("b").size(), 1u);
    EXPECT_NE(elements("dataValidation", "worksheet").find("$C$1:$C$5"), std::string::npos);

    openWith(
        "<x14:cfRule type=\"iconSet\" priority=\"1\" id=\"{2}\"><x14:iconSet "
        "iconSet=\"3Stars\"/></x14:cfRule>");
    EXPECT_FALSE(WorkbookSave(*book, other, WorkbookFormat::xls)) << "it has no stars";
    // The rule is the same that could be saved above; what differs is the name Tax, which depends
    // on Rate, and Rate is defined nowhere in the workbook. That alone must turn the result to
    // false.
    openWith(beginsWith, "<definedName name=\"Tax\">Rate*2</definedName>");
    EXPECT_FALSE(WorkbookSave(*book, other, WorkbookFormat::xls)) << "nobody knows the rate";
}

TEST_F(TakenOver, APivotTableStaysWhileItsCellsDo) {
    // The pivot table covers A3:B5, and B5, the cell {4, 1}, is the one number in it.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData><row r="5"><c r="B5"><v>7</v></c></row></sheetData></worksheet>
--- _rels/one.rels
<Relationships><Relationship Id="p" Target="pivot" Type=")" +
         OfficeRelationshipType("pivotTable") + R"("/></Relationships>
--- pivot
<pivotTableDefinition><location ref="A3:B5"/></pivotTableDefinition>)");
    // Saves first, so each call writes the present state to path and then asks that file whether
    // the sheet still links to a pivot table.
    const auto hasPivotTable = [&] {
        save();
        OpcPackage package{Utf8Text(path)};
        return !package.findPart(package.findPart({{"worksheet"}}), {{"pivotTable"}}).empty();
    };
    xlsCell& number = *sheet().getCell(4, 1);
    // Another number keeps the table, as refreshing could have brought it.
    number.setValue(8);
    EXPECT_TRUE(hasPivotTable());
    // An empty cell or a text in the place of a number means that the table no longer describes
    // its cells, so it is left out of the file.
    for (const xlsOperand& other : {xlsOperand(), xlsOperand(RefString(u"words"))}) {
        number.setValue(other);
        EXPECT_FALSE(hasPivotTable());
    }
    // The saves above wrote files without the pivot table. It has to come back once the cell is a
    // number again, so the workbook must not forget the part when it leaves it out.
    number.setValue(8);

    // The deletion below gets an edit of its own, so that all.undo() takes back that step and
    // leaves the inserted row where it is.
    xlsSSUndoableEdit edit(sheet()), all(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    EXPECT_TRUE(hasPivotTable());
    // After the insertion the table lies in A4:B6, which is rows 3 to 5 counted from 0. The range
    // row cuts through its middle, and rows covers it completely.
    const xlsCellRange row(4, 0, 4, kLastColumn), rows(3, 0, 5, kLastColumn);
    // Blocks that would tear the table apart are refused with false: a row through it, a column
    // between its two columns, and cells above column B alone, which would push down one half of
    // it.
    EXPECT_FALSE(insertBlock(sheet(), row, ShiftAxis::Vertical, edit)) << "through it";
    EXPECT_FALSE(insertBlock(sheet(), {0, 1, kLastRow, 1}, ShiftAxis::Horizontal, edit));
    EXPECT_FALSE(insertBlock(sheet(), {0, 1, 2, 1}, ShiftAxis::Vertical, edit))
        << "and one above a part of it";
    // Deleting one of its rows is refused too, and so is changing B6, a cell inside it. None of
    // the refused steps may have harmed it, which the check after them shows.
    EXPECT_FALSE(deleteBlocks(sheet(), {&row, 1}, ShiftAxis::Vertical, edit));
    EXPECT_EQ(checkRange(sheet(), xlsCellRange(5, 1)), RangeVerdict::locked);
    EXPECT_TRUE(hasPivotTable());
    // Deleting all its rows together is allowed and removes the table; undoing brings back the
    // part as well as the cells.
    ASSERT_TRUE(deleteBlocks(sheet(), {&rows, 1}, ShiftAxis::Vertical, all));
    EXPECT_FALSE(hasPivotTable());
    all.undo();
    EXPECT_TRUE(hasPivotTable());
}

// Our grid ends before.
TEST_F(TakenOver, ReferencesToRowsFarBelowStay) {
    // The ranges end in rows 70000 and 100000, which the model cannot hold as cells. They appear
    // in plain and shared formulas, in a defined name, in the hidden name of the filter, in the
    // filter itself and in a validation.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets><definedNames><definedName name="All">S!$A$2:$A$100000</definedName>
<definedName name="_xlnm._FilterDatabase" localSheetId="0" hidden="1">S!$B$1:$C$100000</definedName></definedNames></workbook>
--- one
<worksheet><sheetData><row r="1"><c r="B1"><f>SUM($A$2:$A$100000)</f></c><c r="C1"><f t="shared" ref="C1:C2" si="0">SUM(A2:A70000)</f></c></row>
<row r="2"><c r="A2"><v>1</v></c><c r="C2"><f t="shared" si="0"/></c></row></sheetData><autoFilter ref="B1:C100000"/>
<dataValidations count="1"><dataValidation sqref="D2:D100000"/></dataValidations></worksheet>)");
    // C2 shares the formula of C1 one row above, so its references are one row further down:
    // A2:A70000 becomes A3:A70001. Each cell gets its formula written out.
    const std::string before = "<f>SUM($A$2:$A$100000)</f><f>SUM(A2:A70000)</f><f>SUM(A3:A70001)</f>";
    save();
    EXPECT_EQ(elements("f", "worksheet"), before);
    EXPECT_NE(elements("definedName").find("S!$A$2:$A$100000"), std::string::npos);
    xlsSSUndoableEdit edit(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    save();
    // The inserted row moves the starts, which lie in the grid: $A$2 becomes $A$3. The ends lie
    // below the grid and stay at 100000, 70000 and 70001, so a range that meant "all the way down"
    // keeps its end.
    EXPECT_EQ(elements("f", "worksheet"),
              "<f>SUM($A$3:$A$100000)</f><f>SUM(A3:A70000)</f><f>SUM(A4:A70001)</f>");
    EXPECT_NE(elements("autoFilter", "worksheet").find("B2:C100000"), std::string::npos);
    EXPECT_NE(elements("definedName").find("S!$B$2:$C$100000"), std::string::npos);
    EXPECT_NE(elements("dataValidation", "worksheet").find("D3:D100000"), std::string::npos);
}

TEST_F(TakenOver, AConditionThatWeDoNotKnowStaysWithItsColumn) {
    // colId counts from the first column of the filter, so 1 in A1:B9 means column B.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData><row r="1"><c r="A1"><v>1</v></c><c r="B1"><v>2</v></c></row></sheetData>
<autoFilter ref="A1:B9"><filterColumn colId="1"><top10 val="3"/></filterColumn></autoFilter></worksheet>)");
    xlsSSUndoableEdit edit(sheet());
    // The new column goes in at B, so the filtered column becomes C, which is number 2 from A. The
    // condition inside is copied as it stands, while the number around it is changed.
    ASSERT_TRUE(insertBlock(sheet(), {0, 1, kLastRow, 1}, ShiftAxis::Horizontal, edit));
    save();
    EXPECT_EQ(elements("filterColumn", "worksheet"),
              "<filterColumn colId=\"2\"><top10 val=\"3\"/></filterColumn>");
}

// Sets and clears a filter on column A, which makes the sheet decide again about its rows. The
// condition on column B must then hide the same rows as the file did.
TEST_F(TakenOver, FiltersOfAllKindsLetTheSameRowsThroughWhenAnotherColumnChanges) {
    // Digit by digit, 1 stands for a hidden row. With filterVal="3" the values 3 and 4 pass,
    // giving "1100". With today, from 2 up to but not including 3, only the 2 passes, giving
    // "1011". Day 2 of the calendar is 2 January 1900, so the date group gives the same, and the
    // whole year 1900 lets the four values through.
    constexpr struct {
        std::string_view condition, hidden;  // of the rows with 1, 2, 3 and 4
    } kCases[] = {
        {R"(<top10 val="2" filterVal="3"/>)", "1100"},
        {R"(<top10 top="0" val="1" filterVal="1"/>)", "0111"},
        {R"(<dynamicFilter type="aboveAverage" val="2.5"/>)", "1100"},
        {R"(<dynamicFilter type="today" val="2" maxVal="3"/>)", "1011"},
        {R"(<filters><dateGroupItem year="1900" month="1" day="2" dateTimeGrouping="day"/></filters>)",
         "1011"},
        {R"(<filters blank="1"><filter val="x"/><dateGroupItem year="1900" dateTimeGrouping="year"/></filters>)",
         "0000"},
    };
    for (const auto& [condition, hidden] : kCases) {
        SCOPED_TRACE(condition);
        std::string rows;
        // The values 1 to 4 go into B2:B5 below the heading row, so value n is in row n + 1 of the
        // file, which is also row n when counted from 0. The hidden flags come from the case.
        for (int row = 1; row <= 4; ++row)
            rows += R"(<row r=")" + std::to_string(row + 1) + R"(" hidden=")" + hidden[row - 1] +
                    R"("><c r="B)" + std::to_string(row + 1) + R"("><v>)" + std::to_string(row) +
                    "</v></c></row>";
        open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- one
<worksheet><sheetData>)" +
             rows + R"(</sheetData><autoFilter ref="A1:B5"><filterColumn colId="1">)" +
             std::string(condition) + "</filterColumn></autoFilter></worksheet>\n");
        xlsSSUndoableEdit edit(sheet());
        // Number format 14 is the built-in short date. The date groups are about dates, so the
        // plain numbers in B2:B5 have to be shown as such.
        constexpr uint16_t kDate = 14;
        sheet().changeFormats({1, 1, 4, 1}, [](xlsXF& xf) { xf.numberFormat = kDate; });
        // Fills A2 alone. Choosing "one" in column A lets just that row through, and choosing
        // "All" removes this condition again. What is hidden afterwards has to be worked out from
        // the condition on column B.
        sheet().setCellText(1, 0, "one");
        ASSERT_TRUE(runFilterItem(sheet(), 0, false, "one", edit));
        ASSERT_TRUE(runFilterItem(sheet(), 0, true, "All", edit));
        for (int row = 1; row <= 4; ++row)
            EXPECT_EQ(sheet().rowRuns.seek(row).hidden, hidden[row - 1] == '1') << row;
        save();
        // The condition must also stand in the file as it was written, including values such as
        // filterVal that were used for the decision.
        EXPECT_NE(elements("filterColumn", "worksheet").find(condition), std::string::npos);
    }
}

// Shifts both sheets, deletes a row and renames the second sheet, then checks that everything tied
// to cells has moved with them. Undoing has to bring back the places of the file.
TEST_F(TakenOver, FollowsItsCells) {
    xlsSSUndoableEdit edit(sheet());
    const auto row = [](int32_t index) { return xlsCellRange(index, 0, index, kLastColumn); };
    ASSERT_TRUE(insertBlock(sheet(), row(0), ShiftAxis::Vertical, edit));
    ASSERT_TRUE(insertBlock(sheet(1), row(0), ShiftAxis::Vertical, edit));
    // This is row 5 after the insertion, a data row of the table. The rule's cells C4:C9 first
    // become C5:C10 and lose one row here, which leaves C5:C9. The table goes from B3:C6 over
    // B4:C7 to B4:C6.
    const xlsCellRange tea = row(4);
    ASSERT_TRUE(deleteBlocks(sheet(), {&tea, 1}, ShiftAxis::Vertical, edit));
    // The new name has a space, so references to the sheet need quotes from now on.
    ASSERT_TRUE(sheet(1).renameSheet("My lists"));
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "C5:C9");
    // Both effects meet in one reference: Lists!$A$1 has moved down by the row inserted on the
    // second sheet and has taken its new name.
    EXPECT_EQ(elements("formula", "worksheet"),
              "<formula>C5&gt;'My lists'!$A$2</formula><formula>A1&gt;1</formula>");
    EXPECT_EQ(elements("formula1", "worksheet"),
              "<formula1>'My lists'!$A$2:$A$4</formula1><formula1>1</formula1>");
    EXPECT_EQ(cells("table", "ref", "table"), "B4:C6");
    EXPECT_EQ(cells("autoFilter", "ref", "table"), "B4:C6");
    // The formula names the column of the table, so it stays the same whatever happened to the
    // rows.
    EXPECT_EQ(elements("f", "worksheet"), "<f>SUM(Sales[Price])</f>");
    EXPECT_EQ(cells("worksheetSource", "ref", "pivotCacheDefinition"), "B4:C6");
    EXPECT_EQ(elements("row", "drawing"),
              "<xdr:row>4</xdr:row><xdr:row>5</xdr:row><xdr:row>4</xdr:row><xdr:row>5</xdr:row>");

    // One edit was handed to the steps on both sheets, so a single undo takes back the insertions
    // and the deletion.
    edit.undo();
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "C4:C9");
    EXPECT_EQ(cells("autoFilter", "ref", "table"), "B3:C6");

    // A row behind its cells has their formats, and so their rules.
    xlsSSUndoableEdit another(sheet());
    // Row 10 lies right below the last cell with rules. The rules grow by it to C10 and B10, while
    // the table, which ends in row 6, does not change.
    ASSERT_TRUE(insertBlock(sheet(), row(9), ShiftAxis::Vertical, another));
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "C4:C10");
    EXPECT_EQ(cells("dataValidation", "sqref"), "B4:B10");
    EXPECT_EQ(cells("table", "ref", "table"), "B3:C6");
}

TEST_F(TakenOver, CellsThatAreMovedKeepTheirRules) {
    // The condition is one formula for the whole of B2:C9, written as for its first cell B2. $H$1
    // lies outside the moved cells, which matters once they go to another sheet.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="T" r:id="two"/></sheets></workbook>
--- two
<worksheet><sheetData/></worksheet>
--- one
<worksheet><sheetData/><conditionalFormatting sqref="B2:C9"><cfRule type="expression" priority="1"><formula>$B2&gt;$H$1</formula></cfRule></conditionalFormatting>
<dataValidations count="1"><dataValidation type="custom" sqref="B2:B9"><formula1>B2&gt;0</formula1></dataValidation></dataValidations></worksheet>)");
    xlsSSUndoableEdit edit(sheet());
    // Goes the way a user would: select, cut, select the target cell, paste. The steps share the
    // edit of the test, so one undo later takes back the moves together.
    const auto move = [&](const xlsCellRange& cells, CellPosition to) {
        SheetClipboard clipboard;
        sheet().window.selection().clear();
        sheet().window.selection().selectRange(cells);
        ASSERT_TRUE(clipboard.cut(sheet(), edit));
        sheet().window.selection().selectCell(to);
        ASSERT_TRUE(clipboard.paste(sheet(), CopyMode::everything, edit));
        save();
    };
    // The formulas are expected to be the same in each stage on this sheet. Pieces of the range
    // that lie apart still count from the first cell of the first piece, B2.
    const auto ranges = [&](std::string_view formats, std::string_view validation) {
        EXPECT_EQ(cells("conditionalFormatting", "sqref"), formats);
        EXPECT_EQ(cells("dataValidation", "sqref"), validation);
        EXPECT_EQ(elements("formula", "worksheet"), "<formula>$B2&gt;$H$1</formula>");
        EXPECT_EQ(elements("formula1", "worksheet"), "<formula1>B2&gt;0</formula1>");
    };
    // Moves B4:C5 to E4. The range is split around the gap, giving B2:C3 and B6:C9 with E4:F5
    // between them; the validation is on column B alone and so gets E4:E5.
    move({3, 1, 4, 2}, {3, 4});
    ranges("B2:C3 E4:F5 B6:C9", "B2:B3 E4:E5 B6:B9");
    // Moving the cells back must join the pieces into one range again, or the list of ranges would
    // grow with each move.
    move({3, 4, 4, 5}, {3, 1});
    ranges("B2:C9", "B2:B9");
    // B12 has no rules, and moving it onto B8 puts a cell without rules there. B8 drops out of
    // both lists, while C8 beside it keeps the conditional format.
    move({11, 1, 11, 1}, {7, 1});  // over some of them
    ranges("B2:C7 C8 B9:C9", "B2:B7 B9");
    edit.undo();
    save();
    ranges("B2:C9", "B2:B9");

    // To another sheet, which had none.
    xlsSSUndoableEdit away(sheet());
    // Moves B4:B5 to A1 of the second sheet, so a rule has to be set up on a sheet that had
    // neither list.
    SheetClipboard clipboard;
    sheet().window.selection().clear();
    sheet().window.selection().selectRange({3, 1, 4, 1});
    ASSERT_TRUE(clipboard.cut(sheet(), away));
    sheet(1).window.selection().selectCell({});
    ASSERT_TRUE(clipboard.paste(sheet(1), CopyMode::everything, away));
    save();
    OpcPackage saved{Utf8Text(path)};
    // elements() looks at the first worksheet, so the second one is fetched by its place in the
    // workbook.
    const std::string other = ReadXmlPart(saved, saved.findParts(saved.mainPart(), "worksheet").at(1));
    EXPECT_NE(other.find("<conditionalFormatting sqref=\"A1:A2\">"), std::string::npos) << other;
    // For the new first cell A1 the reference $B4 has become $A1, as it was moved along. $H$1
    // stayed behind and now needs the name of its sheet in front.
    EXPECT_NE(other.find("<formula>$A1&gt;S!$H$1</formula>"), std::string::npos) << other;
    EXPECT_NE(other.find("<dataValidations count=\"1\"><dataValidation type=\"custom\" sqref=\"A1:A2\">"),
              std::string::npos)
        << other;
    away.undo();

    // Cells that shift leave those beside them.
    xlsSSUndoableEdit shift(sheet());
    // Pushes down column C from row 5 by two cells. Its part of the rule grows from C2:C9 to
    // C2:C11, and column B keeps B2:B9, so the one range becomes two.
    ASSERT_TRUE(insertBlock(sheet(), {4, 2, 5, 2}, ShiftAxis::Vertical, shift));
    save();
    ranges("B2:B9 C2:C11", "B2:B9");
}

TEST_F(TakenOver, CellsThatAreMovedKeepTheirRulesWhenTheirSheetIsDeleted) {
    // The first sheet has validations in both forms, an ordinary one in column B and one in the
    // extension list for column C whose source is on T. T has an entry of its own in its extension
    // list for H1, to which others are added at the end.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="T" r:id="two"/></sheets></workbook>
--- two
<worksheet><sheetData/><extLst><ext uri="v" xmlns:x14="urn:new"><x14:dataValidations count="1" xmlns:xm="urn:main"><x14:dataValidation><xm:sqref>H1</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst></worksheet>
--- one
<worksheet xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:xr="urn:revision"><sheetData/>
<conditionalFormatting sqref="B2:C9"><cfRule type="expression" priority="1"><formula>$B2&gt;$C$3</formula></cfRule></conditionalFormatting>
<dataValidations count="1"><dataValidation xr:uid="{1}" type="custom" sqref="B2:B9"><formula1>B2&gt;0</formula1></dataValidation></dataValidations>
<extLst><ext uri="v" xmlns:x14="urn:new"><x14:dataValidations count="1" xmlns:xm="urn:main"><x14:dataValidation type="list"><x14:formula1><xm:f>T!$A$1:$A$3</xm:f></x14:formula1><xm:sqref>C2:C9</xm:sqref></x14:dataValidation></x14:dataValidations></ext></extLst></worksheet>)");
    // The new sheet stands third, after S and T. The cells go there first, and S, where the rules
    // came from, is deleted afterwards.
    ASSERT_TRUE(book->insertSheets(2, 1));
    // The edit lives as long as the call, so these moves are not undone later.
    const auto move = [&](int32_t from, const xlsCellRange& cells, int32_t to) {
        xlsSSUndoableEdit edit(sheet(from));
        SheetClipboard clipboard;
        sheet(from).window.selection().clear();
        sheet(from).window.selection().selectRange(cells);
        ASSERT_TRUE(clipboard.cut(sheet(from), edit));
        sheet(to).window.selection().selectCell({});
        ASSERT_TRUE(clipboard.paste(sheet(to), CopyMode::everything, edit));
    };
    // B2:C9 goes to A1:B8, one row up and one column to the left. Deleting S then makes the new
    // sheet number 1, which is the index that is checked.
    move(0, {1, 1, 8, 2}, 2);
    ASSERT_TRUE(book->deleteSheets(0, 1));
    const auto check = [&](int32_t index, std::string_view lists) {
        save();
        OpcPackage saved{Utf8Text(path)};
        const std::string xml = ReadXmlPart(saved, saved.findParts(saved.mainPart(), "worksheet").at(index));
        const XmlSource root = XmlSource::RootOf(xml);
        EXPECT_EQ(root.child("conditionalFormatting").attribute("sqref"), "A1:B8") << xml;
        // $C$3 lay inside the moved block, so it goes along and becomes $B$2 without a sheet name.
        // A reference that still led to S would be lost with that sheet.
        EXPECT_EQ(root.child("conditionalFormatting").child("cfRule").child("formula").characters(),
                  "$A1>$B$2");
        EXPECT_EQ(root.child("dataValidations").children().size(), 1u) << xml;
        // The moved validation carries an xr:uid attribute. Its prefix has to be declared on the
        // new sheet, or the XML would be malformed for readers that know namespaces.
        EXPECT_EQ(root.attribute("xmlns:xr"), "urn:revision");
        std::string cells;
        // Lists the cells of the validations in the extension list, in the order of the file and
        // with a space after each.
        for (const XmlSource each : root.child("extLst").descendants("sqref"))
            cells += each.characters() + ' ';
        EXPECT_EQ(cells, lists) << xml;
    };
    check(1, "B1:B8 ");
    // T already has a list with H1. The moved entry has to be added behind it, not put in its
    // place.
    move(1, {0, 0, 7, 1}, 0);  // where others are
    check(0, "H1 B1:B8 ");
}

TEST_F(TakenOver, RulesFollowTheirCellsOverASheetThatIsDeletedAndBack) {
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="T" r:id="two"/></sheets></workbook>
--- two
<worksheet><sheetData/></worksheet>
--- one
<worksheet><sheetData/><conditionalFormatting sqref="B2:C9"><cfRule type="expression" priority="1"><formula>$B2&gt;5</formula></cfRule></conditionalFormatting></worksheet>)");
    // The added sheet stands between the two others and serves as a stopover: cells go through it,
    // and it is then deleted.
    ASSERT_TRUE(book->insertSheets(1, 1));
    const auto move = [&](xlsSheet& from, const xlsCellRange& cells, xlsSheet& to, xlsSSUndoableEdit& edit) {
        SheetClipboard clipboard;
        from.window.selection().clear();
        from.window.selection().selectRange(cells);
        ASSERT_TRUE(clipboard.cut(from, edit));
        to.window.selection().selectCell({});
        ASSERT_TRUE(clipboard.paste(to, CopyMode::everything, edit));
    };
    // Gives range and formula of each conditional format on the sheet, each followed by a space. A
    // sheet without any gives an empty string.
    const auto rulesOf = [&](int32_t index) {
        save();
        OpcPackage saved{Utf8Text(path)};
        const std::string xml = ReadXmlPart(saved, saved.findParts(saved.mainPart(), "worksheet").at(index));
        std::string cells;
        for (const XmlSource rule : XmlSource::RootOf(xml).children("conditionalFormatting"))
            cells += std::string(rule.attribute("sqref").value_or("")) + ' ' +
                     rule.child("cfRule").child("formula").characters() + ' ';
        return cells;
    };
    // Taken as references because the positions change when sheets are deleted and come back.
    // rulesOf(), in contrast, takes the position at the time of the call.
    xlsSheet &home = sheet(0), &between = sheet(1), &target = sheet(2);
    // One edit for each step, so that they can be undone one by one. The last deletion is recorded
    // on target, since home is the sheet that goes away in it.
    xlsSSUndoableEdit away(home), on(between), without(home), last(home), alone(target);
    move(home, {1, 1, 2, 2}, between, away);
    move(between, {0, 0, 1, 1}, target, on);
    // Takes away the sheet over which the rules came. target moves to position 1 and must still
    // have them, and home has kept the rest of its range, B4:C9.
    ASSERT_TRUE(book->deleteSheets(1, 1, &without));
    EXPECT_EQ(rulesOf(1), "A1:B2 $A1>5 ");
    EXPECT_EQ(rulesOf(0), "B4:C9 $B4>5 ");

    // Brings the remaining six rows to A1, over the two that are already there. Both had the same
    // rule, and the result is a single range A1:B6.
    move(home, {3, 1, 8, 2}, target, last);
    EXPECT_EQ(rulesOf(1), "A1:B6 $A1>5 ");
    ASSERT_TRUE(book->deleteSheets(0, 1, &alone));
    EXPECT_EQ(rulesOf(0), "A1:B6 $A1>5 ");

    // Undone strictly backwards, as each step builds on the sheets that the one before it left.
    // After two steps home is back in place and target has its two rows again.
    alone.undo();
    last.undo();
    EXPECT_EQ(rulesOf(1), "A1:B2 $A1>5 ");
    // Restores the sheet between, and then the move out of it. Its rules must be found there again
    // although the sheet had been deleted meanwhile.
    without.undo();
    on.undo();
    EXPECT_EQ(rulesOf(1), "A1:B2 $A1>5 ");
    EXPECT_EQ(rulesOf(2), "");
    away.undo();
    EXPECT_EQ(rulesOf(0), "B2:C9 $B2>5 ");
    // Redone in the order in which the steps were first made, ending in the same state as before
    // the undoing.
    for (xlsSSUndoableEdit* edit : {&away, &on, &without, &last, &alone}) edit->redo();
    EXPECT_EQ(rulesOf(0), "A1:B6 $A1>5 ");
}

TEST_F(TakenOver, CellsThatAreCopiedBringTheirRules) {
    // The conditional format covers B2 and B3, but the validation has B2 and not B3. Copying the
    // two cells thus brings one that has a validation and one that has none.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="T" r:id="two"/></sheets></workbook>
--- two
<worksheet><sheetData/></worksheet>
--- one
<worksheet><sheetData/><conditionalFormatting sqref="B2:B9"><cfRule type="expression" priority="1"><formula>$A2&gt;5</formula></cfRule></conditionalFormatting>
<dataValidations count="1"><dataValidation type="custom" sqref="B2:C2 H1:H9"><formula1>B2&gt;0</formula1></dataValidation></dataValidations></worksheet>)");
    SheetClipboard clipboard;
    xlsSSUndoableEdit edit(sheet());
    const auto select = [&](const xlsCellRange& cells) {
        sheet().window.selection().clear();
        sheet().window.selection().selectRange(cells);
    };
    const auto paste = [&](const xlsCellRange& cells, CopyMode mode = CopyMode::everything) {
        select(cells);
        ASSERT_TRUE(clipboard.paste(sheet(), mode, edit));
        save();
    };
    // $A2 is fixed to column A, so the rule says the same six columns further right and needs no
    // second formula. That is why the copied cells can join the range of the original.
    const auto expectRules = [&](std::string_view formats, std::string_view validation) {
        EXPECT_EQ(cells("conditionalFormatting", "sqref"), formats);
        EXPECT_EQ(cells("dataValidation", "sqref"), validation);
        EXPECT_EQ(elements("formula", "worksheet"), "<formula>$A2&gt;5</formula>");
    };
    select({1, 1, 2, 1});
    ASSERT_TRUE(clipboard.copy(sheet()));
    // The insertion comes after the copying and far below the rules. What was copied has to remain
    // usable when the sheet changes before pasting.
    xlsSSUndoableEdit shift(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {20, 0, 20, kLastColumn}, ShiftAxis::Vertical, shift));
    // Pasting contents alone must leave the rules of the target cells as they were.
    paste({1, 7, 4, 7}, CopyMode::contents);
    expectRules("B2:B9", "B2:C2 H1:H9");
    // Two copied rows fill four, so H2 and H4 get the validation of B2. H3 and H5 get the lack of
    // one from B3 and drop out of H1:H9, which leaves H1 and H6:H9.
    paste({1, 7, 4, 7});  // twice below each other
    expectRules("B2:B9 H2:H5", "B2:C2 H2 H4 H1 H6:H9");
    // Takes back both pastes, as they were recorded in the same edit. The row inserted with the
    // other edit stays.
    edit.undo();
    save();
    expectRules("B2:B9", "B2:C2 H1:H9");

    // On another sheet they count from cells of that one.
    const auto other = [&] {
        save();
        OpcPackage saved{Utf8Text(path)};
        return ReadXmlPart(saved, saved.findParts(saved.mainPart(), "worksheet").at(1));
    };
    const std::string before = other();
    xlsSSUndoableEdit away(sheet(1));
    // B2:B3 goes to B5:B6 of the second sheet. The references are counted anew from there, $A2
    // becoming $A5, and no sheet name is put in front, unlike after a cut.
    sheet(1).window.selection().selectCell({4, 1});
    ASSERT_TRUE(clipboard.paste(sheet(1), CopyMode::everything, away));
    const std::string after = other();
    expectRules("B2:B9", "B2:C2 H1:H9");
    for (const char* rule : {"<conditionalFormatting sqref=\"B5:B6\">", "<formula>$A5&gt;5</formula>",
                             "<dataValidation type=\"custom\" sqref=\"B5\"><formula1>B5&gt;0</formula1>"})
        EXPECT_NE(after.find(rule), std::string::npos) << after;
    // Compares the whole text of the sheet, so an empty list left behind by the paste would be
    // noticed too.
    away.undo();
    EXPECT_EQ(other(), before);
}

// With the totals and looks of the original, in a part of its own.
TEST_F(TakenOver, ACopiedTableIsSavedAsOne) {
    xlsSSUndoableEdit edit(sheet());
    // B3:C6 is the entire table with its heading row. Pasting it at B21 makes a second table, and
    // not just cells, which is named Sales_2.
    const CellBlock block(sheet(), {2, 1, 5, 2});
    block.pasteOver(sheet(), {20, 1, 23, 2}, {20, 1}, CopyMode::everything, edit);
    // Uses the new name before saving, so the copy must already be known to formulas in the model.
    ASSERT_TRUE(sheet().setFormulaText(0, 7, u"SUM(Sales_2[Price])"));
    save();
    OpcPackage package{Utf8Text(path)};
    const std::vector<std::string> parts = package.findParts(package.findPart({{"worksheet"}}), "table");
    ASSERT_EQ(parts.size(), 2u);
    const std::string text = ReadXmlPart(package, parts[1]);
    const XmlSource copy = XmlSource::RootOf(text);
    // Name and id must differ from those of the first table, as both have to be unique in a
    // workbook.
    EXPECT_EQ(copy.attribute("displayName"), "Sales_2");
    EXPECT_EQ(copy.attribute("ref"), "B21:C24");
    EXPECT_EQ(copy.attribute("id"), "2");
    EXPECT_NE(elements("f", "worksheet").find("SUM(Sales_2[Price])"), std::string::npos);

    EXPECT_FALSE(WorkbookSave(*book, folder / "plain.xls", WorkbookFormat::xls))
        << "it has a picture in a cell";
    // The false above tells of a loss but does not mean that there is no file. It can be opened,
    // and the formula in it names the cells C22:C24, the Price column of the copy below its
    // heading in row 21.
    const auto plain = WorkbookOpen(folder / "plain.xls");
    plain->loadAllSheets();
    EXPECT_EQ(getFormulaText(*plain->getSheet(0), 0, 7), RefString("SUM(Shop!$C$22:$C$24)"));
}

TEST_F(TakenOver, ATableWithMergedCellsBecomesPlainOnes) {
    // B4:B5 lies in the data rows of the table, and a table cannot have merged cells.
    sheet().merged.add({3, 1, 4, 1});
    save();
    EXPECT_EQ(elements("tableParts", "worksheet"), "");
    // With the table gone a formula with its name would have no meaning, so the reference has to
    // be turned into a plain range while the SUM around it stays.
    EXPECT_EQ(elements("f", "worksheet").find("Sales["), std::string::npos) << elements("f", "worksheet");
    EXPECT_NE(elements("f", "worksheet").find("SUM("), std::string::npos);
}

// Two small tables below each other: T in A1:A3 with a filter that has no condition, and U in
// A5:A7 with one that lets the value 2 through. Several tests change this text before opening it,
// by searching for pieces such as "<tableParts", so these must remain in it.
constexpr std::string_view kTwoTables = R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/></sheets></workbook>
--- _rels/one.rels
<Relationships><Relationship Id="t" Target="first" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/table"/>
<Relationship Id="u" Target="second" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/table"/></Relationships>
--- first
<table id="1" name="T" displayName="T" ref="A1:A3"><autoFilter ref="A1:A3"/><tableColumns count="1"><tableColumn id="1" name="a"/></tableColumns></table>
--- second
<table id="2" name="U" displayName="U" ref="A5:A7"><autoFilter ref="A5:A7"><filterColumn colId="0"><filters><filter val="2"/></filters></filterColumn></autoFilter>
<tableColumns count="1"><tableColumn id="1" name="b"/></tableColumns></table>
--- one
<worksheet><sheetData><row r="1"><c r="A1" t="str"><v>a</v></c></row><row r="2"><c r="A2"><v>1</v></c></row><row r="5"><c r="A5" t="str"><v>b</v></c></row>
<row r="6"><c r="A6"><v>2</v></c></row></sheetData><tableParts count="2"><tablePart r:id="t"/><tablePart r:id="u"/></tableParts></worksheet>)";

// A sheet shows one filter. The others stay in the file, and do not take its place.
TEST_F(TakenOver, AFilterThatIsTurnedOffStaysOffBesideThoseOfOtherTables) {
    open(kTwoTables);
    // Replaces book, so the test gets the sheet through sheet() again at each step and keeps no
    // reference to it.
    const auto reopen = [&] {
        save();
        book = WorkbookOpen(path);
        book->loadAllSheets();
    };
    // A sheet without a filter gives the range of a default xlsAutoFilter, which equals
    // xlsCellRange::unset().
    const auto shown = [&] { return sheet().autoFilterInfo.value_or(xlsAutoFilter()).filterRange; };
    const xlsCellRange first(0, 0, 2, 0), second(4, 0, 6, 0);
    EXPECT_EQ(shown(), first);
    // The second round starts from a file that already lacks the first filter and has the second
    // one. Such a file must not be read as if the filter of U were the one the sheet shows.
    for (int time = 0; time < 2; ++time) {
        sheet().autoFilterInfo.reset();
        reopen();
        EXPECT_EQ(shown(), xlsCellRange::unset());
        OpcPackage package{Utf8Text(path)};
        const std::string part = package.findParts(package.findPart({{"worksheet"}}), "table").at(1);
        // The condition of the other table stays in its part although the sheet shows no filter.
        EXPECT_NE(ReadXmlPart(package, part).find("<filter val=\"2\"/>"), std::string::npos);
    }
    sheet().autoFilterInfo = {.filterRange = first};
    reopen();
    EXPECT_EQ(shown(), first);
    // Here the second table's filter is chosen on purpose, and after reopening it has to be shown
    // in place of the first one.
    sheet().autoFilterInfo = {.filterRange = second};
    reopen();
    EXPECT_EQ(shown(), second);
}

TEST_F(TakenOver, RulesGoOnInARowThatATableTakesIn) {
    std::string parts(kTwoTables);
    const std::string_view end = "</sheetData>";
    // Puts both rules right behind the cells. They cover A6:A7, the two data rows of the second
    // table.
    open(parts.replace(
        parts.find(end), end.size(),
        R"(</sheetData><conditionalFormatting sqref="A6:A7"><cfRule type="expression" priority="1"><formula>$A6&gt;5</formula></cfRule></conditionalFormatting>
<dataValidations count="1"><dataValidation type="custom" sqref="A6:A7"><formula1>A6&gt;0</formula1></dataValidation></dataValidations>)"));
    // Fills the last row of the table, A7, and the one right below it, A8.
    sheet().setCellValue(6, 0, 3);
    sheet().setCellValue(7, 0, 4);
    xlsSSUndoableEdit edit(sheet());
    // Tells of the typed cell A8, which touches the table, so that it grows to A5:A8. The rules of
    // the rows above have to go on in the new row, and undoing has to shorten them again.
    growTables(sheet(), {{{7, 0}}}, edit);
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "A6:A8");
    EXPECT_EQ(cells("dataValidation", "sqref"), "A6:A8");
    edit.undo();
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "A6:A7");
}

TEST_F(TakenOver, AFilterMovesFromPlainCellsIntoTheSecondTable) {
    std::string parts(kTwoTables);
    // Adds a filter that belongs to the sheet itself. It is shown although both tables have
    // filters too.
    parts.insert(parts.find("<tableParts"), "<autoFilter ref=\"D1:D3\"/>");
    open(parts);
    ASSERT_EQ(sheet().autoFilterInfo->filterRange, xlsCellRange(0, 3, 2, 3));
    // Moves it to the cells of the second table. On reopening it must be found there, neither in
    // D1:D3 nor in the first table, whose filter comes earlier in the file.
    sheet().autoFilterInfo = {.filterRange = {4, 0, 6, 0}};
    save();
    book = WorkbookOpen(path);
    book->loadAllSheets();
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, xlsCellRange(4, 0, 6, 0));
}

TEST_F(TakenOver, AFileWithoutPaperPrintsOnThatOfTheCountry) {
    open(kTwoTables);
    save();
    // Nothing is known about the page, so nothing is written. A paper size put in by default would
    // overrule the one that a reader takes from its own settings.
    EXPECT_EQ(elements("pageSetup", "worksheet"), "");
    sheet().pageSetup.landscape = true;
    save();
    // One changed setting brings the element into the file, with just that attribute and still
    // without a paper size.
    EXPECT_EQ(elements("pageSetup", "worksheet"), "<pageSetup orientation=\"landscape\" />");
}

// Some programs count the totals among the rows of the filter.
TEST_F(TakenOver, AFilterLeavesTheTotalsOfItsTableInPlace) {
    std::string parts(kTwoTables);
    // find() meets the ref of the table before that of its filter, so only the table gets a totals
    // row. The filter goes on naming A1:A3, including row 3 with the totals. The number 11 is the
    // length of ref="A1:A3".
    parts.replace(parts.find("ref=\"A1:A3\""), 11, "ref=\"A1:A3\" totalsRowCount=\"1\"");
    open(parts);
    // The totals row is taken off on loading, which leaves A1:A2, and the saved table has the
    // shortened range as well.
    EXPECT_EQ(sheet().autoFilterInfo->filterRange, xlsCellRange(0, 0, 1, 0));
    save();
    EXPECT_EQ(cells("autoFilter", "ref", "table"), "A1:A2");
}

TEST_F(TakenOver, AFilterStaysWhenAnotherTableBecomesPlainCells) {
    open(kTwoTables);
    // A2:A3 are the data rows of the first table, which therefore becomes plain cells. The first
    // table found in the file is then U, and its filter with the value 2 must not disappear
    // together with that of T.
    sheet().merged.add({1, 0, 2, 0});
    save();
    EXPECT_EQ(cells("table", "ref", "table"), "A5:A7");
    EXPECT_NE(elements("filter", "table").find("val=\"2\""), std::string::npos);
}

// A row that fits its text has another height in each program.
TEST_F(TakenOver, ObjectsChangeTheirDistancesOnlyWithRowsThatTheUserHasSized) {
    std::string parts = ReadTestFile(KX_TEST_DATA "/workbook/taken_over.xlsx_parts");
    const std::string_view offset = "<row>3</row><rowOff>0<";
    // 63500 EMU are 100 twips of 635 EMU each, the distance of the object from the top of its row.
    open(parts.replace(parts.find(offset), offset.size(), "<row>3</row><rowOff>63500<"));
    const std::string before = elements("rowOff", "drawing");
    // With these further arguments the height does not count as one that the user has set, so the
    // distances in the file have to stay as they were.
    sheet().setRowHeights(3, 3, 900, false, true);
    save();
    EXPECT_EQ(elements("rowOff", "drawing"), before);
    // At a third of its height, as before; the model counts by 256ths.
    constexpr int32_t kHeight = 900, kEmuInTwip = 635;
    // The plain call sets the height as a user does. A third of 900 twips is 300, or 190500 EMU;
    // the allowance is one 256th of the row's height, about 2232 EMU.
    sheet().setRowHeights(3, 3, kHeight);
    save();
    const std::string moved = elements("rowOff", "drawing");
    // Start of the closing tag behind the first number. The text from there on, with the offsets
    // that follow, is compared separately, as only the first object stands in the resized row at a
    // distance.
    const size_t end = before.find('<', 1);
    const int32_t distance = std::stoi(moved.substr(moved.find('>') + 1));
    EXPECT_NEAR(distance, kHeight * kEmuInTwip / 3, kHeight * kEmuInTwip / 256);
    EXPECT_EQ(moved.substr(moved.find('<', 1)), before.substr(end)) << "the others stay";
}

TEST_F(TakenOver, GoesAlongWithACopyOfItsSheet) {
    // Adds a print area to the first sheet, which a copy has to get as a name of its own.
    xlsDefinedName& area = book->appendName();
    area.setNameText("Print_Area");
    area.setSheet(1);
    ASSERT_TRUE(area.setDefinition(u"Shop!$A$1:$C$9"));
    const auto insertRow = [](xlsSheet& sheet) {
        xlsSSUndoableEdit edit(sheet);
        ASSERT_TRUE(insertBlock(sheet, {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    };
    insertRow(sheet());
    // Each copy is placed right behind the sheet it is made from. The original got one row, and
    // each copy gets another one after being copied, so the second copy is three rows below the
    // file.
    for (const int32_t copy : {1, 2}) {  // the second is one of the first
        ASSERT_TRUE(book->insertSheets(copy, 1));
        CopySheet(sheet(copy - 1), sheet(copy));
        insertRow(sheet(copy));
    }
    save();
    OpcPackage package{Utf8Text(path)};
    // The third worksheet is the copy of the copy. Three rows turn C4:C9 into C7:C12 and the print
    // area $A$1:$C$9 into $A$4:$C$12. Lists!$A$1 stays, as no row was inserted on that sheet.
    const std::string copy = ReadXmlPart(package, package.findParts(package.mainPart(), "worksheet")[2]);
    const XmlSource root = XmlSource::RootOf(copy);
    EXPECT_EQ(root.child("conditionalFormatting").attribute("sqref"), "C7:C12");
    EXPECT_EQ(root.child("conditionalFormatting").descendants("formula")[0].content(), "C7&gt;Lists!$A$1");
    EXPECT_EQ(root.child("dataValidations").child("dataValidation").attribute("sqref"), "B7:B12");
    EXPECT_TRUE(root.child("tableParts"));
    // A code name ties a sheet to its macro module and must not occur twice, so the copy goes
    // without one.
    EXPECT_FALSE(root.child("sheetPr").attribute("codeName"));
    // localSheetId counts the sheets from 0, so 2 is the third sheet, which the definition calls
    // Sheet3.
    EXPECT_NE(elements("definedName").find("localSheetId=\"2\">Sheet3!$A$4:$C$12</definedName>"),
              std::string::npos)
        << elements("definedName");
}

TEST_F(TakenOver, ThreadsLastAsLongAsTheirComment) {
    xlsSSUndoableEdit edit(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    // Puts a new comment into A10 after the rows have moved. A thread that belonged to a comment
    // there must not be saved any more, while those of A9 and A21 follow their cells.
    sheet().comments.addOrReplace({9, 0}, "New");
    EXPECT_EQ(sheet().comments.textAt({20, 0}), RefString("Only here"));
    save();
    OpcPackage package{Utf8Text(path)};
    std::string threads;
    // The type of these links is recognised by its ending, and the parts are put together into one
    // text before their content is compared.
    for (const OpcRelationship& link : package.relationshipsOf(package.findPart({{"worksheet"}})).all())
        if (link.type.ends_with("/threadedComment")) threads += ReadXmlPart(package, link.target);
    // The reply keeps the parentId of the question that it belongs to, so the ids must be saved
    // unchanged. Both name the cell A9.
    EXPECT_EQ(XmlSource::RootOf(threads).content(),
              "<threadedComment ref=\"A9\" id=\"{1}\"><text>Why?</text></threadedComment>"
              "<threadedComment ref=\"A9\" id=\"{3}\" parentId=\"{1}\"><text>Because</text></threadedComment>"
              "<threadedComment ref=\"A21\" id=\"{4}\"><text>Only here</text></threadedComment>");
    // The text of the thread must also be in the ordinary comments part, where programs that know
    // no threads look for it.
    EXPECT_NE(elements("comments", "comments").find("Only here"), std::string::npos);
}

TEST_F(TakenOver, TablesAreCalledByTheirHeadings) {
    xlsSSUndoableEdit edit(sheet());
    // Inserts a column between the two of the table, which now reaches from B to D. The heading
    // row is row 3.
    ASSERT_TRUE(insertBlock(sheet(), {0, 2, kLastRow, 2}, ShiftAxis::Horizontal, edit));
    sheet().setCellText(2, 1, "Thing");
    sheet().setCellValue(2, 3, 2024.0);
    save();
    // The new column stands second but gets the id 3, as 1 and 2 are taken and must stay with
    // their columns. Its heading cell is empty, so it is given a name. The number 2024 becomes the
    // name "2024", and the formula follows it.
    EXPECT_EQ(elements("tableColumns", "table"),
              "<tableColumns count=\"3\"><tableColumn id=\"1\" name=\"Thing\"/>"
              "<tableColumn id=\"3\" name=\"Column2\"/>"
              "<tableColumn id=\"2\" name=\"2024\" dataDxfId=\"0\"/></tableColumns>");
    EXPECT_EQ(elements("f", "worksheet"), "<f>SUM(Sales[2024])</f>");
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    // The name Column2 stands only in the list of the table. On reading, the heading cell C3 must
    // still be empty.
    EXPECT_TRUE(copy->getSheet(0)->valueAt(2, 2).isEmpty());
    // Square brackets mark off column names in formulas, so those that belong to a name are
    // written with an apostrophe in front of each.
    sheet().setCellText(2, 3, "Cost [net]");
    save();
    EXPECT_EQ(elements("f", "worksheet"), "<f>SUM(Sales[Cost '[net']])</f>");
}

// Although other programs find texts there.
TEST_F(TakenOver, HeadingsOfTablesStayNumbersAndFormulas) {
    sheet().setCellValue(2, 1, 2024.0);
    // The heading is the result of a formula that depends on the other heading, so it has to be
    // calculated before it can serve as a name.
    ASSERT_TRUE(sheet().setFormulaText(2, 2, u"\"Price \"&B3"));
    book->recalculateNow();
    save();
    const std::string headings = elements("tableColumns", "table");
    EXPECT_NE(headings.find("name=\"Price 2024\""), std::string::npos) << headings;
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    // The list of the table has the names as texts. The cells must come back as what they were, a
    // number in B3 and a formula in C3.
    EXPECT_EQ(copy->getSheet(0)->valueAt(2, 1), xlsOperand(2024.0));
    EXPECT_EQ(copy->getSheet(0)->valueAt(2, 2), xlsOperand(RefString("Price 2024")));
    EXPECT_EQ(getFormulaText(*copy->getSheet(0), 2, 2), RefString("\"Price \"&B3"));
}

TEST_F(TakenOver, ObjectsStayAsTheyAreUntilTheyAreChanged) {
    xlsSSUndoableEdit edit(sheet());
    xlsShapeBase& button = *xlsDrawingList::objectsOf(sheet())[0];
    xlsShapeBase& other = *xlsDrawingList::objectsOf(sheet())[1];
    // Remembers the object as it is now, so it has to come before the anchor is changed.
    rememberCopy(button, edit);
    button.anchor.firstRow = button.anchor.lastRow = 9;
    removeObject(other, edit);
    save();
    EXPECT_NE(elements("sp", "drawing").find("macro=\"Go\""), std::string::npos);
    EXPECT_EQ(elements("sp", "drawing").find("Stop"), std::string::npos);
    // Two rows are left, both from the button. Those of the removed object are gone together with
    // it.
    EXPECT_EQ(elements("row", "drawing"), "<xdr:row>9</xdr:row><xdr:row>9</xdr:row>");

    // Changes the look and the name of a shape that was saved once already. Macro and glow, which
    // the model does not set here, must still be taken from the file's own text while the new
    // colour and name are put in.
    button.fill.set(xlsFillAttr::kSolid, ExplicitColor(0x0000FF));
    button.name = "Renamed";
    save();
    const std::string shape = elements("sp", "drawing");
    for (const char* expected : {"macro=\"Go\"", "<a:glow rad=\"9\"/>", "0000FF", "name=\"Renamed\""})
        EXPECT_NE(shape.find(expected), std::string::npos) << expected << " in " << shape;
}

TEST_F(TakenOver, AnotherFontLeavesTheRestOfAText) {
    // Two paragraphs, the first with a bullet and a link, the second with wider spacing. They make
    // up one text with a line break between them.
    openDrawing(R"(<absoluteAnchor><pos x="0" y="0"/><ext cx="900000" cy="900000"/>
<sp><nvSpPr><cNvPr id="2" name="t"/><cNvSpPr/></nvSpPr><spPr><a:prstGeom prst="rect"/></spPr><txBody><a:bodyPr/>
<a:p><a:pPr><a:buChar char="*"/></a:pPr><a:r><a:rPr><a:hlinkClick r:id="l"/></a:rPr><a:t>one</a:t></a:r></a:p>
<a:p><a:r><a:rPr spc="300"/><a:t>two</a:t></a:r></a:p></txBody></sp><clientData/></absoluteAnchor>)");
    xlsShapeBase& shape = *xlsDrawingList::objectsOf(sheet())[0];
    ASSERT_EQ(shape.text.text, RefString("one\ntwo"));
    // A text without runs is in the first font of the workbook, so that one is the starting point
    // in this case.
    xlsFont bold = book->fonts[shape.text.textRuns.empty() ? 0 : shape.text.textRuns[0].font];
    bold.bold = true;
    // A single run that begins at character 0 covers both paragraphs. Bold has to be put into the
    // existing text properties, not written in place of the paragraphs.
    shape.text.textRuns = {{0, book->addFont(bold)}};
    save();
    const std::string text = elements("txBody", "drawing");
    for (const char* expected : {"<a:buChar char=\"*\"/>", "hlinkClick", "spc=\"300\"", "b=\"1\""})
        EXPECT_NE(text.find(expected), std::string::npos) << expected << " in " << text;
}

TEST_F(TakenOver, TextsStayTheirCellsWhenADamagedLinkTakesThemForATheme) {
    std::string links;
    // The link for the theme leads to the part with the shared strings, which also has its proper
    // link. The ids are the kinds themselves, so the sheet is named by r:id="worksheet".
    for (const auto& [kind, target] : {std::pair("worksheet", "one"),
                                       {"theme", "xl/sharedStrings.xml"},
                                       {"sharedStrings", "xl/sharedStrings.xml"}})
        links += std::string("<Relationship Id='") + kind + "' Type='" + OfficeRelationshipType(kind) +
                 "' Target='" + target + "'/>";
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="worksheet"/></sheets></workbook>
--- one
<worksheet><sheetData><row r="1"><c r="A1" t="s"><v>1</v></c></row></sheetData></worksheet>
--- xl/sharedStrings.xml
<sst><si><t>unused</t></si><si><t>used</t></si></sst>
--- _rels/book.rels
<Relationships>)" +
         links + "</Relationships>\n");
    save();
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    // The cell has the index 1, the second string. If the part were lost, or written over as a
    // theme, the cell could not show "used".
    EXPECT_EQ(getDisplayText(*copy->getSheet(0), 0, 0), RefString("used"));
}

TEST_F(TakenOver, ATextWithAFormulaIsShownWithOrWithoutALikeness) {
    // The formula variant is in Choice, which asks for the extension a14, and Fallback holds an
    // ordinary shape for programs without it. An empty likeness leaves Fallback empty.
    const auto anchorOf = [](const std::string& likeness) {
        const std::string shape =
            R"(<sp><nvSpPr><cNvPr id="2" name="own"/><cNvSpPr/></nvSpPr><spPr><a:prstGeom prst="rect"/></spPr></sp>)";
        return R"(<absoluteAnchor><pos x="0" y="0"/><ext cx="900000" cy="900000"/><AlternateContent><Choice Requires="a14">)" +
               shape + "</Choice><Fallback>" + likeness +
               "</Fallback></AlternateContent><clientData/></absoluteAnchor>";
    };
    openDrawing(
        anchorOf("") +
        anchorOf(
            R"(<sp><nvSpPr><cNvPr id="2" name="like"/><cNvSpPr/></nvSpPr><spPr><a:prstGeom prst="rect"/></spPr></sp>)"));
    const auto objects = xlsDrawingList::objectsOf(sheet());
    ASSERT_EQ(std::ssize(objects), 2);
    // Without a likeness the shape from Choice is shown, as there is no other; with one, the
    // likeness is what the sheet has.
    EXPECT_EQ(objects[0]->name, RefString("own"));
    EXPECT_EQ(objects[1]->name, RefString("like"));
    // The changed object must be written anew and still keep its Choice, where the formula variant
    // lies.
    objects[0]->anchor.size = VxPoint(1000, 600);
    save();
    EXPECT_NE(elements("Choice", "drawing").find("name=\"own\""), std::string::npos);
}

TEST_F(TakenOver, AnObjectThatIsFreeOfCellsStaysSo) {
    openDrawing(R"(<absoluteAnchor><pos x="635000" y="381000"/><ext cx="900000" cy="900000"/>
<sp><nvSpPr><cNvPr id="2" name="t"/><cNvSpPr/></nvSpPr><spPr><a:prstGeom prst="rect"/></spPr></sp><clientData/></absoluteAnchor>)");
    // Sizes are in twips of 635 EMU: 1000 by 600 makes 635000 by 381000 in the file. The position
    // has not changed and keeps its numbers, and the object must not be tied to cells by the
    // resizing.
    xlsDrawingList::objectsOf(sheet())[0]->anchor.size = VxPoint(1000, 600);
    save();
    EXPECT_EQ(elements("pos", "drawing") + elements("ext", "drawing"),
              "<xdr:pos x=\"635000\" y=\"381000\" /><xdr:ext cx=\"635000\" cy=\"381000\" />");
}

TEST_F(TakenOver, TheLinkOfAnObjectGoesToARenamedSheet) {
    // The link is kept as the id of a relationship whose target begins with "#", the mark of a
    // place in the same workbook. The model has it without that mark.
    openDrawing(R"(<twoCellAnchor><from/><to><col>2</col><row>2</row></to>
<sp><nvSpPr><cNvPr id="2" name="Go"><a:hlinkClick r:id="go"/></cNvPr></nvSpPr><spPr/></sp><clientData/></twoCellAnchor>)",
                "--- _rels/drawing.rels\n<Relationships><Relationship Id=\"go\" Target=\"#S!B3\" Type=\"" +
                    OfficeRelationshipType("hyperlink") + "\"/></Relationships>\n");
    EXPECT_EQ(xlsDrawingList::objectsOf(sheet()).front()->link.location, "S!B3");
    ASSERT_TRUE(sheet().renameSheet("My plan"));
    save();
    book = WorkbookOpen(path);
    book->loadAllSheets();
    // Because of its space the new name is put in quotes. Opening the file again shows that the
    // relationship itself was changed and not just the model.
    EXPECT_EQ(xlsDrawingList::objectsOf(sheet()).front()->link.location, "'My plan'!B3");
}

TEST_F(TakenOver, AChangedPictureIsStoredOnce) {
    openDrawing(R"(<absoluteAnchor><pos x="0" y="0"/><ext cx="900000" cy="900000"/>
<pic><nvPicPr><cNvPr id="2" name="p"/><cNvPicPr/></nvPicPr><blipFill><a:blip r:embed="p"/></blipFill><spPr/></pic><clientData/></absoluteAnchor>)",
                R"(--- _rels/drawing.rels
<Relationships><Relationship Id="p" Target="photo.png" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/image"/></Relationships>
--- photo.png
a large one
)");
    xlsShapeBase& picture = *xlsDrawingList::objectsOf(sheet())[0];
    picture.line = xlsLineAttr();
    // 40 twips are 25400 EMU, the w that is looked for in the saved line.
    picture.line.width = 40;
    xlsEditContext context(sheet(), sheet());
    // The drawing now has the picture twice, both changed and both with the same image.
    xlsDrawingList::of(sheet()).append(picture.clone(context));
    save();
    EXPECT_NE(elements("pic", "drawing").find("w=\"25400\""), std::string::npos);
    OpcPackage package{Utf8Text(path)};
    // Compares by content and not by name, so a second copy of the image would be counted whatever
    // its part was called.
    const auto isPhoto = [&](const ZipItem& item) {
        return TextOf(package.openItem(item.name)->readRest()).starts_with("a large one");
    };
    EXPECT_EQ(std::ranges::count_if(package.itemRecords(), isPhoto), 1);
}

// In B4:G9, twice as wide as high. The boxes are as high as the group.
std::string BoxInGroup(int32_t id, int32_t x) {
    const std::string place = "<a:off x=\"" + std::to_string(x) + "\" y=\"0\"/>";
    return "<sp><nvSpPr><cNvPr id=\"" + std::to_string(id) +
           "\" name=\"b\"/><cNvSpPr/></nvSpPr><spPr><a:xfrm>" + place +
           "<a:ext cx=\"900000\" cy=\"900000\"/></a:xfrm><a:prstGeom prst=\"rect\"/></spPr></sp>";
}
// The inner coordinates of the group are as large as the group itself, so its members are not
// scaled. A box at 0 fills the left half, and one at 900000 fills the right half.
std::string GroupOf(const std::string& members) {
    return "<twoCellAnchor><from><col>1</col><row>3</row></from><to><col>6</col><row>9</row></to><grpSp>"
           "<nvGrpSpPr><cNvPr id=\"2\" name=\"g\"/><cNvGrpSpPr/></nvGrpSpPr><grpSpPr><a:xfrm><a:off x=\"0\" "
           "y=\"0\"/><a:ext cx=\"1800000\" cy=\"900000\"/><a:chOff x=\"0\" y=\"0\"/><a:chExt cx=\"1800000\" "
           "cy=\"900000\"/></a:xfrm></grpSpPr>" +
           members + "</grpSp><clientData/></twoCellAnchor>";
}

// What else is in the group is unknown.
TEST_F(TakenOver, AGroupKeepsItsSizeWhenTheSheetHasOnlyOneOfItsMembers) {
    // One box covers the left half; the right half has nothing that the sheet knows. A group
    // measured from its members would therefore shrink to half its width.
    openDrawing(GroupOf(BoxInGroup(3, 0)));
    ASSERT_EQ(xlsDrawingList::objectsOf(sheet()).size(), 1u);
    const std::string place = elements("to", "drawing");
    save();
    EXPECT_EQ(elements("to", "drawing"), place);

    xlsShapeBase& member = *xlsDrawingList::objectsOf(sheet())[0];
    const int32_t lastRow = member.anchor.lastRow;
    xlsSSUndoableEdit edit(sheet());
    // Moves the member down by a row. The group must follow, its lower end going from row 9 to 10,
    // and still reach to column 6 on the right.
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    ASSERT_EQ(member.anchor.lastRow, lastRow + 1);
    save();
    EXPECT_NE(elements("to", "drawing").find("<xdr:col>6</xdr:col>"), std::string::npos);
    EXPECT_NE(elements("to", "drawing").find("<xdr:row>10</xdr:row>"), std::string::npos);
}

TEST_F(TakenOver, AGroupWhoseMembersAreChangedInSizeIsWrittenAnew) {
    // With two boxes the group is filled completely, so its size can be worked out from them.
    openDrawing(GroupOf(BoxInGroup(3, 0) + BoxInGroup(4, 900000)));
    xlsSSUndoableEdit edit(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    save();
    EXPECT_FALSE(elements("grpSp", "drawing").empty());
    xlsShapeBase& member = *xlsDrawingList::objectsOf(sheet())[1];
    // Stretches the second box far below the group, which must grow with it. Reading the file back
    // has to give the same last row for that member.
    member.anchor.lastRow = 20;
    save();
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    ASSERT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0)).size(), 2u);
    EXPECT_EQ(xlsDrawingList::objectsOf(*copy->getSheet(0))[1]->anchor.lastRow, 20);
}

// Programs show the shapes that are stored with it.
TEST_F(TakenOver, ADiagramIsAsWideInTheFileAsOnTheSheet) {
    // The frame holds just the id of the data part. That part names, by relId, the relationship to
    // the part with the drawn shapes, whose one rectangle is 3000000 EMU wide.
    openDrawing(
        R"(<twoCellAnchor><from><col>1</col><row>3</row></from><to><col>6</col><row>9</row></to><graphicFrame>
<nvGraphicFramePr><cNvPr id="2" name="d"/></nvGraphicFramePr><xfrm/><a:graphic><a:graphicData><relIds r:dm="m"/></a:graphicData></a:graphic>
</graphicFrame><clientData/></twoCellAnchor>)",
        R"(--- _rels/drawing.rels
<Relationships><Relationship Id="m" Target="data" Type=")" +
            OfficeRelationshipType("diagramData") +
            R"("/><Relationship Id="s" Target="shapes" Type="http://schemas.microsoft.com/office/2007/relationships/diagramDrawing"/></Relationships>
--- data
<dataModel><extLst><ext><dataModelExt relId="s"/></ext></extLst></dataModel>
--- shapes
<drawing xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"><spTree><sp><spPr><a:xfrm><a:off x="0" y="0"/>
<a:ext cx="3000000" cy="400000"/></a:xfrm><a:prstGeom prst="rect"/></spPr></sp></spTree></drawing>
)");
    ASSERT_EQ(xlsDrawingList::objectsOf(sheet()).size(), 1u);
    xlsSSUndoableEdit edit(sheet());
    // A new column inside the anchor makes the diagram wider on the sheet, and the stored shapes
    // have to be widened accordingly.
    ASSERT_TRUE(insertBlock(sheet(), {0, 3, kLastRow, 3}, ShiftAxis::Horizontal, edit));
    save();
    EXPECT_FALSE(elements("relIds", "drawing").empty());
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    xlsSheet& saved = *copy->getSheet(0);
    ASSERT_EQ(xlsDrawingList::objectsOf(saved).size(), 1u);
    // Works out the width from the anchor and the columns of the given sheet, so the widths of two
    // workbooks can be compared.
    const auto widthOn = [](xlsSheet& on) {
        return anchorToTwips(on, xlsDrawingList::objectsOf(on)[0]->anchor).width;
    };
    EXPECT_NEAR(widthOn(saved), widthOn(sheet()), 40);

    // A copy of its sheet has one of its own.
    ASSERT_TRUE(copy->insertSheets(1, 1));
    CopySheet(saved, *copy->getSheet(1));
    xlsSSUndoableEdit another(*copy->getSheet(1));
    // Widens the diagram on the copied sheet alone. If both sheets shared the same parts, one of
    // the two widths would be wrong in the file.
    ASSERT_TRUE(insertBlock(*copy->getSheet(1), {0, 3, kLastRow, 3}, ShiftAxis::Horizontal, another));
    ASSERT_TRUE(WorkbookSave(*copy, path, WorkbookFormat::xlsx));
    OpcPackage package{Utf8Text(path)};
    // Sets count different part names: two sheets with parts of their own make two entries, shared
    // ones would make one.
    std::set<std::string> data, shapes;
    for (const std::string& part : package.findParts(package.mainPart(), "worksheet")) {
        const std::string drawing = package.findPart(part, {{"drawing"}});
        EXPECT_FALSE(XmlSource::RootOf(ReadXmlPart(package, drawing)).descendants("relIds").empty());
        data.insert(package.findPart(drawing, {{"diagramData"}}));
        for (const OpcRelationship& link : package.relationshipsOf(drawing).all())
            if (link.type.ends_with("/diagramDrawing")) shapes.insert(link.target);
    }
    EXPECT_EQ(data.size(), 2u);
    EXPECT_EQ(shapes.size(), 2u);
    const auto both = WorkbookOpen(path);
    both->loadAllSheets();
    ASSERT_EQ(xlsDrawingList::objectsOf(*both->getSheet(1)).size(), 1u);
    EXPECT_GT(widthOn(*both->getSheet(1)), widthOn(*both->getSheet(0)));
}

// The dynamic mark of an array formula, a picture in a cell, and how a text is read.
TEST_F(TakenOver, MarksGoWithTheContentOfCells) {
    // Reads the last worksheet and gives each mark as cell name, attribute and a space, for
    // instance "A6ph ". Cells without marks leave nothing.
    const auto cellsOfLists = [&] {
        OpcPackage package{Utf8Text(path)};
        const std::string text =
            ReadXmlPart(package, package.findParts(package.mainPart(), "worksheet").back());
        std::string found;
        for (const XmlSource& cell : XmlSource::RootOf(text).descendants("c"))
            for (const char* mark : {"ph", "cm", "vm"})
                if (cell.attribute(mark)) found += std::string(*cell.attribute("r")) + mark + ' ';
        return found;
    };
    xlsSSUndoableEdit edit(sheet(1));
    // The marked cells stand in row 5 of the file and are expected in row 6.
    ASSERT_TRUE(insertBlock(sheet(1), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    save();
    EXPECT_EQ(cellsOfLists(), "A6ph B6cm C6vm ");
    EXPECT_EQ(elements("rPh", "sharedStrings"), "<rPh sb=\"0\" eb=\"1\"><t>ひがし</t></rPh>");
    // The mark vm on a cell is an index into this list, so keeping the one without the other would
    // leave it pointing at nothing.
    EXPECT_FALSE(elements("valueMetadata", "sheetMetadata").empty());

    // Gives the three cells new content of the same kinds: a text, a formula and a number. The
    // marks described the old content and must go, and so must the reading in the shared strings.
    sheet(1).setCellText(5, 0, "East");
    sheet(1).setFormulaText(5, 1, u"SUM(A2:A3)");
    sheet(1).setCellValue(5, 2, 3.0);
    save();
    EXPECT_EQ(cellsOfLists(), "");
    EXPECT_EQ(elements("rPh", "sharedStrings"), "");
}

TEST_F(TakenOver, AChangedChartKeepsWhatTheModelLacks) {
    const auto chartText = [&] {
        OpcPackage package{Utf8Text(path)};
        const std::string sheet = package.findParts(package.mainPart(), "worksheet").back();
        return ReadXmlPart(package, package.findPart(package.findPart(sheet, {{"drawing"}}), {{"chart"}}));
    };
    // The first object on the second sheet is a chart. Changing its title and axis means that its
    // part can no longer be copied as it is.
    auto& object = *chart::xlsChartObject::of(xlsDrawingList::objectsOf(sheet(1))[0].get());
    object.chart.title.text = "Now";
    object.chart.data.valueAxis.setTitleText("Pieces");
    object.markDataStale();
    save();
    const std::string changed = chartText();
    // Error bars, the theme colour and the index 5 of a series come from the file and must remain
    // beside the two new titles.
    for (const char* expected : {"errBars", "schemeClr val=\"accent3\"", "<a:t>Now</a:t>",
                                 "<a:t>Pieces</a:t>", "<c:idx val=\"5\"/>"})
        EXPECT_NE(changed.find(expected), std::string::npos) << expected << " in " << changed;

    // Both axes are still those of the bars.
    const auto copy = WorkbookOpen(path);
    copy->loadAllSheets();
    const auto* read = chart::xlsChartObject::of(xlsDrawingList::objectsOf(*copy->getSheet(1))[0].get());
    EXPECT_EQ(read->chart.title.text, "Now");
    EXPECT_EQ(read->chart.data.valueAxis.getTitleText(), "Pieces");
    // A title written to the wrong axis, or an axis added for it, would be read as a second value
    // axis.
    EXPECT_FALSE(read->chart.data.secondaryValueAxis);
}

// Some programs draw a chart from the values that its part has of the cells.
TEST_F(TakenOver, AChartHasTheValuesThatItsCellsHaveToday) {
    // Declares two points however many are given, so that a cache can be incomplete.
    const auto cacheOf = [](std::string_view kind, std::string_view points) {
        return "<c:" + std::string(kind) + "><c:ptCount val=\"2\"/>" + std::string(points) +
               "</c:" + std::string(kind) + ">";
    };
    const std::string typeOfChart = "application/vnd.openxmlformats-officedocument.drawingml.chart+xml";
    // The title has an empty cache, the categories have two levels without points, and the values
    // have the first of two points. The values name their cells as two separate ones in brackets,
    // C2 and C3.
    openDrawing(
        R"(<absoluteAnchor><pos x="0" y="0"/><ext cx="900000" cy="900000"/><graphicFrame><a:graphic><a:graphicData><chart r:id="c"/></a:graphicData></a:graphic></graphicFrame><clientData/></absoluteAnchor>)",
        "--- [Content_Types].xml\n<Types><Override PartName=\"/chart\" ContentType=\"" + typeOfChart +
            "\"/></Types>\n--- _rels/drawing.rels\n<Relationships><Relationship Id=\"c\" Target=\"chart\" "
            "Type=\"" +
            OfficeRelationshipType("chart") +
            "\"/></Relationships>\n--- chart\n<c:chartSpace "
            "xmlns:c=\"chart\"><c:chart><c:title><c:tx><c:strRef>"
            "<c:f>S!$A$1</c:f><c:strCache/></c:strRef></c:tx></c:title><c:plotArea><c:barChart><c:ser><c:cat>"
            "<c:multiLvlStrRef><c:f>S!$A$2:$B$3</c:f>" +
            cacheOf("multiLvlStrCache", "<c:lvl/><c:lvl/>") +
            "</c:multiLvlStrRef></c:cat><c:val><c:numRef><c:f>(S!$C$2,S!$C$3)</c:f>" +
            cacheOf("numCache", "<c:pt idx=\"0\" formatCode=\"0.0\"><c:v>5.0</c:v></c:pt>") +
            "</c:numRef></c:val></c:ser></c:barChart></c:plotArea></c:chart></c:chartSpace>\n");
    sheet().setCellValue(0, 0, RefString("A & B"));
    // Fills B2:B3 with the inner categories and C2:C3 with 5 and 10. A2 gets the outer category
    // and A3 stays empty.
    for (int32_t row : {1, 2}) {
        sheet().setCellValue(row, 1, RefString(row == 1 ? "one" : "two"));
        sheet().setCellValue(row, 2, row * 5.0);
    }
    sheet().setCellValue(1, 0, RefString("both"));
    save();
    OpcPackage package{Utf8Text(path)};
    const std::string drawing = package.findPart(package.findPart({{"worksheet"}}), {{"drawing"}});
    const std::string chart = ReadXmlPart(package, package.findPart(drawing, {{"chart"}}));
    const auto pointOf = [](int32_t index, std::string_view value) {
        return "<c:pt idx=\"" + std::to_string(index) + "\"><c:v>" + std::string(value) + "</c:v></c:pt>";
    };
    // Column B, the inner level, comes first, and column A follows with a single point since A3 is
    // empty. The first value is still 5, so its point keeps the spelling 5.0 and its format; the
    // missing second one is added as 10.
    for (const std::string& expected :
         {"<c:strCache>" + pointOf(0, "A &amp; B") + "</c:strCache>",
          "<c:lvl>" + pointOf(0, "one") + pointOf(1, "two") + "</c:lvl><c:lvl>" + pointOf(0, "both") +
              "</c:lvl>",
          "<c:pt idx=\"0\" formatCode=\"0.0\"><c:v>5.0</c:v></c:pt>" + pointOf(1, "10")})
        EXPECT_NE(chart.find(expected), std::string::npos) << expected << " in " << chart;
}

// On a sheet of its own without a size, and with a cell that looks relative.
TEST_F(TakenOver, AChartIsSeenAndFollowsItsCellsHoweverTheFileSaysIt) {
    // The second sheet is a chart sheet whose anchor has the size 0 by 0. Its series names the
    // cell as S!A1, without dollar signs.
    open(R"(--- book
<workbook><sheets><sheet name="S" r:id="one"/><sheet name="C" r:id="own"/></sheets></workbook>
--- _rels/book.rels
<Relationships><Relationship Id="one" Target="one" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/worksheet"/>
<Relationship Id="own" Target="own" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/chartsheet"/></Relationships>
--- one
<worksheet><sheetData><row r="1"><c r="A1"><v>7</v></c></row></sheetData></worksheet>
--- own
<chartsheet><drawing r:id="d"/></chartsheet>
--- _rels/own.rels
<Relationships><Relationship Id="d" Target="drawing" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/drawing"/></Relationships>
--- drawing
<wsDr><absoluteAnchor><pos x="0" y="0"/><ext cx="0" cy="0"/><graphicFrame><graphic><graphicData><chart r:id="c"/></graphicData></graphic></graphicFrame></absoluteAnchor></wsDr>
--- _rels/drawing.rels
<Relationships><Relationship Id="c" Target="chart" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/chart"/></Relationships>
--- chart
<chartSpace><chart><title/><plotArea><barChart><ser><val><numRef><f>S!A1</f></numRef></val></ser></barChart></plotArea></chart></chartSpace>
)");
    const auto* chart = chart::xlsChartObject::ofChartSheet(sheet(1));
    ASSERT_TRUE(chart);
    // A size is found for the chart although the file gives none, so it can be seen.
    EXPECT_GT(anchorToTwips(sheet(1), chart->anchor).width, 10000);
    xlsSSUndoableEdit edit(sheet());
    ASSERT_TRUE(insertBlock(sheet(), {0, 0, 0, kLastColumn}, ShiftAxis::Vertical, edit));
    // The 7 has moved to A2 on the other sheet, and the chart must still find it there. A
    // reference taken as it is written would give the empty A1.
    EXPECT_EQ(chart->itemsOf(0, chart::ValueKind::values).items, std::vector<xlsOperand>{7.0});

    // A theme or the name of a program that the file lacks would change the looks of what it has.
    save();
    EXPECT_EQ(OpcPackage{Utf8Text(path)}.findPart({{"theme"}}), "");
    EXPECT_FALSE(OpcPackage{Utf8Text(path)}.hasItem("docProps/app.xml"));

    // The only series has no name that XLS files could show as the title.
    const std::string other = folder / "book.xls";
    // The result is not checked, as the test is about the title and not about what else the format
    // may lack.
    WorkbookSave(*book, other, WorkbookFormat::xls);
    book = WorkbookOpen(other);
    book->loadAllSheets();
    // The title element in the file is empty. After the trip through XLS it must still be the
    // default one, not a fixed text.
    EXPECT_TRUE(chart::xlsChartObject::ofChartSheet(sheet(1))->chart.title.isDefaultText());
}

TEST_F(TakenOver, RulesGoAlongIntoXls) {
    const std::string other = folder / "book.xls";
    // The result is left unchecked: this package has a picture in a cell, of which saving as XLS
    // tells with false. The rules have to be in the file nevertheless.
    WorkbookSave(*book, other, WorkbookFormat::xls);
    book = WorkbookOpen(other);
    book->loadAllSheets();
    // Writes the workbook that was read from the XLS file to path, so the checks compare ranges,
    // formulas and headers after going through both formats.
    save();
    EXPECT_EQ(cells("conditionalFormatting", "sqref"), "C4:C9");
    EXPECT_EQ(elements("formula", "worksheet"),
              "<formula>C4&gt;Lists!$A$1</formula><formula>A1&gt;1</formula>");
    EXPECT_EQ(elements("formula1", "worksheet"),
              "<formula1>Lists!$A$1:$A$3</formula1><formula1>1</formula1>");
    EXPECT_EQ(elements("headerFooter", "worksheet"),
              "<headerFooter differentFirst=\"1\"><oddHeader>all</oddHeader><firstHeader>first</firstHeader>"
              "</headerFooter>");

    // Without a look of its own, a rule only ends those behind it. Colours of others stay exact.
    open(R"(--- book
<workbook><sheets><sheet name='S' r:id='one'/></sheets></workbook>
--- styles
<styleSheet><dxfs><dxf><font><color rgb="FF9C0006"/></font></dxf></dxfs></styleSheet>
--- one
<worksheet><sheetData/><conditionalFormatting sqref="A1"><cfRule type="expression" priority="1">
<formula>A1&gt;1</formula></cfRule><cfRule type="expression" priority="2" dxfId="0"><formula>=A1&gt;0</formula></cfRule>
</conditionalFormatting></worksheet>)");
    // The first rule has no dxfId and the second has one. The second formula also begins with "=",
    // which is not part of the formula and is gone afterwards.
    WorkbookSave(*book, other, WorkbookFormat::xls);
    book = WorkbookOpen(other);
    book->loadAllSheets();
    save();
    EXPECT_EQ(elements("formula", "worksheet"), "<formula>A1&gt;1</formula><formula>A1&gt;0</formula>");
    // The rule without a look comes back with an empty entry, and the colour has the same six
    // digits as before.
    EXPECT_EQ(elements("dxf", "styles"), "<dxf /><dxf><font><color rgb=\"FF9C0006\" /></font></dxf>");
}

TEST_F(TakenOver, PartsOfAStrictFileAreWrittenInTheUsualForm) {
    // The strict form of the format differs in its namespaces. The theme is copied from the file
    // and not made by the model, so its namespace has to be exchanged in the text; otherwise it
    // would not fit the parts around it.
    open(R"(--- book
<workbook xmlns="http://purl.oclc.org/ooxml/spreadsheetml/main"><sheets><sheet name='S' r:id='one'/></sheets></workbook>
--- theme
<a:theme xmlns:a="http://purl.oclc.org/ooxml/drawingml/main" name="T"/>
--- one
<worksheet xmlns="http://purl.oclc.org/ooxml/spreadsheetml/main"><sheetData/></worksheet>)");
    save();
    EXPECT_EQ(elements("theme", "theme"),
              R"(<a:theme xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" name="T"/>)");
}

TEST_F(TakenOver, ScenariosOutliveTheCellsOfTheirResults) {
    open(R"(--- book
<workbook><sheets><sheet name='S' r:id='one'/></sheets></workbook>
--- one
<worksheet><sheetData/><scenarios current="0" sqref="B3"><scenario name="Best" count="2"><inputCells r="A1" val="1"/>
<inputCells r="A9" val="2"/></scenario></scenarios></worksheet>)");
    xlsSSUndoableEdit edit(sheet());
    // Row 3 holds B3, the result cell of the scenarios, and lies between the two input cells.
    const xlsCellRange third(2, 0, 2, kLastColumn);
    ASSERT_TRUE(deleteBlocks(sheet(), {&third, 1}, ShiftAxis::Vertical, edit));
    save();
    // With its single cell deleted, sqref is left out, and the scenarios themselves stay. A1 lies
    // above the row and keeps its place, A9 moves up to A8, and both keep their values.
    EXPECT_EQ(cells("scenarios", "sqref"), "none");
    EXPECT_EQ(elements("inputCells", "worksheet"),
              R"(<inputCells r="A1" val="1"/><inputCells r="A8" val="2"/>)");
}

TEST_F(TakenOver, ScalesAndIconsGoAlongIntoXlsAndBack) {
    // Written with the spaces and the order of attributes that saving produces, because the result
    // is compared as a whole. The text does not survive as such on the way through XLS and is made
    // anew from the model.
    std::string rules = R"(
<conditionalFormatting sqref="A1:A9 C1"><cfRule type="colorScale" priority="1"><colorScale><cfvo type="min" />
<cfvo type="percentile" val="50" /><cfvo type="formula" val="$B$1*2" /><color rgb="FFF8696B" />
<color rgb="FFFFEB84" /><color rgb="FF63BE7B" /></colorScale></cfRule></conditionalFormatting>
<conditionalFormatting sqref="B1:B9"><cfRule type="dataBar" priority="2">
<dataBar minLength="0" maxLength="100" showValue="0"><cfvo type="num" val="-2.5" /><cfvo type="max" />
<color rgb="FF638EC6" /></dataBar></cfRule><cfRule type="iconSet" priority="3">
<iconSet iconSet="4Arrows" reverse="1"><cfvo type="percent" val="0" /><cfvo type="percent" val="25" />
<cfvo type="percent" val="50" gte="0" /><cfvo type="percent" val="75" /></iconSet></cfRule>
</conditionalFormatting>)";
    // elements() drops line breaks too, so both sides of the comparison need the same treatment.
    std::erase(rules, '\n');
    const auto package = PackageOfText(
        "--- book\n<workbook><sheets><sheet name='S' r:id='one'/></sheets></workbook>\n"
        "--- one\n<worksheet><sheetData/>" +
        rules + "</worksheet>");
    WriteTestFile(path, TextOf(package->readRest()));
    const std::string other = folder / "book.xls";
    // The first round reads the XLSX file and writes the XLS one, the second goes back. The source
    // is whichever of the two files is not the target. Both must be saved without loss, as
    // WorkbookSave has to return true.
    for (const auto& [target, format] :
         {std::pair(other, WorkbookFormat::xls), {path, WorkbookFormat::xlsx}}) {
        book = WorkbookOpen(target == other ? path : other);
        book->loadAllSheets();
        ASSERT_TRUE(WorkbookSave(*book, target, format));
    }
    EXPECT_EQ(elements("conditionalFormatting", "worksheet"), rules);
}

}  // namespace
}  // namespace kx::sheet
