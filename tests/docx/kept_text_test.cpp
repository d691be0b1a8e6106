// What a save leaves as the file has it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_source.h"
#include "engine/office/word/note_marks.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/text_direction.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/arrange.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/docx/outline.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

using Edit = std::function<void(CWpDocument&)>;

// Most markup in these tests has its attributes in single quotes. Paragraphs that the save writes
// anew come out with double quotes, so an expected string in single quotes asks for text taken
// over word by word, and one in double quotes for text that was written again. Keep the quotes as
// they are when you change a helper like this one.
std::string Cell(const std::string& text) { return "<w:tc><w:tcPr/>" + P(text) + "</w:tc>"; }
// The attribute is there for more than looks: it puts a space behind the name of the element, and
// ATableKeepsItsStyleWhenSomeCellsLookDifferent finds the last row by searching backwards for a
// row tag with that space.
std::string Row(const std::string& cells) { return "<w:tr w:rsidR='1'><w:trPr/>" + cells + "</w:tr>"; }
// The id is fixed at 4, so the tests that use it give their comment the same id in the comments
// part, and a document can have one such comment. The three elements are the start of the range,
// its end and the reference.
std::string Comment(const char* element) { return std::string("<w:") + element + " w:id='4'/>"; }
// A field written this way is a sequence of runs: the sign "begin", the code, the sign "separate",
// the result and the sign "end". Tests put these signs into different paragraphs or cells to get
// fields that reach over several of them, so a helper that wrote a whole field at once would not
// do.
std::string FieldSign(const char* type) {
    return std::string("<w:r><w:fldChar w:fldCharType='") + type + "'/></w:r>";
}

// Counts places, not separate pieces: the search goes on one character behind the last hit, so
// overlapping hits count too, as with "aa", which is found twice in "aaa". For the tags and values
// that are counted here this makes no difference.
int CountOf(const std::string& text, const std::string& piece) {
    int found = 0;
    for (size_t at = 0; (at = text.find(piece, at)) != text.npos; ++at) ++found;
    return found;
}

// Whatever the quotes around it.
int CountOfValue(const std::string& text, const std::string& value) {
    // The quotes belong to what is searched, so the value has to be the whole attribute: "1" is
    // not counted in "12". Both kinds of quotes are added up because a saved body can have kept
    // paragraphs and newly written ones side by side.
    return CountOf(text, '"' + value + '"') + CountOf(text, '\'' + value + '\'');
}

// Goes through the lines from the given one and returns the first that has the character as plain
// text. For a table that is anchored in a line, it also looks at the first line of each cell, but
// not at further lines of a cell or at tables within it. The line passed in must not be null, as
// the document is taken from it before the loop tests it.
CLine& LineWith(CLine* line, char16_t code) {
    const CWpDocument* document = line->getDocument();
    // The code alone is not enough: a cell of the line may have the number of a letter and still
    // be no plain text, and a test that edited such a cell would change something other than a
    // letter.
    const auto isWanted = [&](const CTextChar& cell) {
        return cell.code == code && IsPlainTextCharacter(cell);
    };
    for (; line; line = line->getNextLine()) {
        // Text and tables are examined in the order of the characters, so a letter in front of an
        // anchor wins over the same letter in the table behind it. Tests that use a letter twice,
        // like the "b" in AListStaysOneBesideAnItemInBold, count on getting the first.
        for (const CTextChar& cell : line->m_Chars) {
            if (isWanted(cell)) return *line;
            const CFrame* frame = cell.getAnchoredFrame(document);
            // For a character without a frame, or with a frame that is no table, the conditional
            // gives an empty list, and the inner loop does nothing. So no case of its own is
            // needed for ordinary letters.
            for (const CFrame* inner :
                 frame && frame->getTable() ? frame->getTable()->getCellFrames() : std::vector<CFrame*>())
                if (std::ranges::any_of(inner->getFirstLine()->m_Chars, isWanted))
                    return *inner->getFirstLine();
        }
    }
    // Callers take a reference and use it at once, without a test. A letter that a test expects
    // but the document lacks therefore ends the test with this exception instead of going on with
    // a null line.
    throw std::logic_error("no such text");
}

// Types an "x" behind a letter.
Edit TypeBehind(char16_t code) {
    // Nothing is looked up when the edit is made, but when it is run on a loaded document, so one
    // edit can serve for several saves. It writes into the characters of the line directly,
    // without caret, selection or undo record. Behind the "a" of "ab" it gives "axb".
    return [code](CWpDocument& document) {
        CTextCharArray& cells = LineWith(getFirstLine(document), code).m_Chars;
        // The loop below has no bound of its own. It ends because LineWith has just found a line
        // with this code. It compares the code alone, so a cell with the same number that is no
        // plain text would be taken if it stood in front of the letter.
        int32_t at = 0;
        while (cells.getAt(at)->code != code) ++at;
        // The new character takes the attribute index of the letter in front of it, so the two
        // look the same and the edit brings no new format into the document. What differs in the
        // saved paragraph beyond the "x" then comes from the writing, not from the edit.
        cells.insertAt(at + 1, {cells.getAt(at)->attrIndex, u'x'});
    };
}

std::string ShapeDrawing(const std::string& content) {
    // Lengths here are in EMU, of which 12700 make a point and 635 a twentieth of a point, the
    // unit of the model. So the offset of 127000 is 200 in the model, and the extent of 1270000 by
    // 635000 is 2000 by 1000. The tests that move or resize this shape compute their expected
    // numbers from these. The attribute "locked" serves as a sign that the drawing was kept.
    return "<w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
           "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
           "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape'>"
           "<wp:anchor locked='1'><wp:positionH relativeFrom='column'><wp:posOffset>127000</wp:posOffset>"
           "</wp:positionH><wp:positionV relativeFrom='paragraph'><wp:posOffset>0</wp:posOffset>"
           "</wp:positionV><wp:extent cx='1270000' cy='635000'/><wp:wrapNone/><a:graphic><a:graphicData>"
           "<wps:wsp><wps:spPr><a:prstGeom prst='rect'/></wps:spPr>" +
           content + "</wps:wsp></a:graphicData></a:graphic></wp:anchor></w:drawing>";
}

// A test gives the parts of a file and an edit, and gets back the body that the saved file has.
// For checks of other parts, or of what a reader makes of the result, it opens the file at the
// path again. Every save in a test goes to the same path, so what a former save wrote has to be
// read before the next one.
class DocxKeep : public testing::Test {
protected:
    // The body that the saved file has.
    std::string save(const DocxParts& parts, const Edit& edit, const DocxParts& items = {}) {
        // The parts are named without folder and ending, as "document" or "header1", while the
        // items are raw entries of the package under their full names, as
        // "word/_rels/header1.xml.rels". Tests use the second way for entries that the first would
        // not write as they need them.
        const auto document = OpenDocx(BuildDocx(parts, items, kDeclarations));
        // The text is read in two calls, a small step and then a large one, so that long documents
        // are put together from more than one step of reading before the edit sees them.
        // NothingIsLostWhereOneStepOfReadingEnds depends on this division.
        loadMorePages(*document, 1);
        loadMorePages(*document, 100);
        edit(*document);
        // Several edits write into lines, frames or fields directly and do not go through a
        // command, and a few do nothing at all. Setting the flag here makes the document count as
        // changed in all these cases alike.
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
        return bodyOf(path);
    }
    static std::string bodyOf(const std::string& path) {
        // Returns what is between the tags of the body, without the body element itself. Hence the
        // result may have several elements side by side, and tests that walk through it as XML
        // often put a root around it first. It is copied into a string of its own, as the source
        // it is cut from ends with this function.
        const std::string part = ReadXmlPart(OpcPackage(path), "word/document.xml");
        return std::string(XmlSource::RootOf(part).child("body").content());
    }

    // The order of these two members matters: the path is made from the folder, and members are
    // initialized in the order in which they are declared.
    TestFolder folder;
    const std::string path = folder / "saved.docx";
};

// Everything but the paragraph with the "b" stays word by word, what no program here knows included.
TEST_F(DocxKeep, OnlyTheEditedParagraphIsWrittenAnew) {
    // The bookmark that starts here ends in the text behind the edited paragraph, so a range
    // reaches over the paragraph that is written anew. The element "w:future" stands for anything
    // that a reader does not know, and the link and the table for things that it does know but
    // must not write again.
    const std::string before =
        P("a",
          "<w:suppressLineNumbers/><w:pBdr><w:between w:val='single' w:sz='4'/></w:pBdr><w:future "
          "w:val='7'/>") +
        "<w:proofErr w:type='spellStart'/><w:bookmarkStart w:id='3' w:name='m'/>" +
        "<w:p w:rsidR='00AA' w14:paraId='12'><w:hyperlink r:id='hyperlink'>" + R("link", "<w:webHidden/>") +
        "</w:hyperlink></w:p><w:tbl><w:tblPr><w:tblStyle w:val='T'/></w:tblPr>" + Row(Cell("c")) + "</w:tbl>";
    // This begins right behind the edited paragraph with a lone end of a bookmark and goes to the
    // section properties at the very end. A mark between two paragraphs belongs to neither, so it
    // is the kind of thing that could be lost or doubled when one neighbour is written anew.
    const std::string after =
        "<w:bookmarkEnd w:id='3'/>" + P("d") + P("", "<w:numPr><w:numId w:val='1'/></w:numPr>") +
        "<w:sectPr><w:pgSz w:w='9000' w:h='12000'/><w:vAlign w:val='center'/></w:sectPr>";
    // The edit touches the one paragraph between the two strings. The link and the list get their
    // parts too, so that the references in the kept text lead somewhere.
    const std::string body =
        save({{"document", before + P("b", "<w:suppressLineNumbers/><w:outlineLvl w:val='2'/>") + after},
              {"hyperlink", "http://a.example/"},
              {"numbering", "<w:num w:numId='1'/>"}},
             TypeBehind(u'b'));
    // An assertion that ends the test, because the substring below is cut out by the lengths of
    // both strings. If the body did not begin with the first of them, the cut would show an
    // arbitrary piece.
    ASSERT_TRUE(body.starts_with(before)) << body;
    EXPECT_TRUE(body.ends_with(after)) << body;
    const std::string edited = body.substr(before.size(), body.size() - before.size() - after.size());
    // The level has double quotes here though the source has single ones, which shows that the
    // paragraph was in fact written anew and still has its properties. The letters "bx" stand in
    // one text element, so the typed character has joined the run of its neighbour.
    for (const char* kept : {"<w:suppressLineNumbers", "<w:outlineLvl w:val=\"2\"", ">bx<"})
        EXPECT_NE(edited.find(kept), edited.npos) << edited;
}

// The gutter is at another side of a page that was turned, but the text stays where it is.
TEST_F(DocxKeep, ATurnedPageHasTheMarginsThatItWasGiven) {
    const auto turn = [](CWpDocument& document) {
        // The section is copied, changed and then put in place of the former one. The line holds
        // it by a shared pointer, so changing it in place would change it for whoever else holds
        // it as well.
        auto section = std::make_shared<CSectionBreak>(*getFirstLine(document)->m_pSection);
        std::swap(section->pageSize.width, section->pageSize.height);
        getFirstLine(document)->m_pSection = std::move(section);
    };
    // With a gutter of 300 and a left margin of 1000, the text begins 1300 from the edge of the
    // page. The model has that sum as its left margin, as the check below shows.
    save({{"document", P("a") + "<w:sectPr><w:pgSz w:w='9000' w:h='12000'/><w:pgMar w:left='1000' "
                                "w:bottom='1000' w:gutter='300'/></w:sectPr>"}},
         turn);
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    const CSectionBreak& section = *getFirstLine(*saved)->m_pSection;
    // After the sides are swapped the width is 12000. The left margin is still 1000 + 300 = 1300,
    // and the bottom margin has not taken up the gutter, which would make it 1300 too. These
    // numbers come from the file read again, not from the document that was saved.
    EXPECT_EQ(std::tuple(section.pageSize.width, section.marginLeft, section.marginBottom),
              std::tuple(12000, 1300, 1000));
}

TEST_F(DocxKeep, ATableInAHeaderOfTwoSectionsIsAsWideAsInTheFileWhenOneIsTurned) {
    // With margins of 1000 on both sides, the text is 9000 - 2000 = 7000 wide, just the width of
    // the table in the header. On the turned page there is room for 12000 - 2000 = 10000, so a
    // table that followed the page would be told by its width.
    const std::string page = "<w:pgSz w:w='9000' w:h='12000'/><w:pgMar w:left='1000' w:right='1000'/>";
    const std::string table =
        "<w:tbl><w:tblPr><w:tblW w:w='7000' w:type='dxa'/></w:tblPr><w:tblGrid><w:gridCol "
        "w:w='7000'/></w:tblGrid>" +
        Row(Cell("club")) + "</w:tbl>";
    // Takes the first frame that the header of the given page holds. The page has to be laid out
    // already and its header must hold a frame, as nothing on the way is tested for null or for an
    // empty list.
    const auto widthOn = [](CWpDocument& document, int32_t number) {
        return document.m_Pages.getPage(number)
            ->getHeaderFrame()
            ->getHeldFrames(document)
            .front()
            ->getWidth();
    };
    // Set within the edit and compared after the save. It stays 0 if one of the assertions in the
    // edit fails, and then the last check fails as well.
    int32_t shown = 0;
    // The second section names no header of its own, and in this format it then goes on with the
    // one of the section before. So a single header part serves an upright page and a turned one.
    save({{"document", P("a", "<w:sectPr><w:headerReference r:id='header1'/>" + page + "</w:sectPr>") +
                           P("b") + "<w:sectPr>" + page + "</w:sectPr>"},
          {"header1", table + P("")}},
         [&](CWpDocument& document) {
             // The layout comes first because the page setup and the width are asked of real
             // pages. A failed assertion in this function leaves just the function: the save that
             // called it still goes on and the test reaches its last lines.
             layoutDocument(document);
             attachEditor(document);
             ASSERT_TRUE(setPageSetup(document, {.landscape = true}));
             ASSERT_EQ(document.m_Pages.getPage(1)->m_Size.width, 12000);
             shown = widthOn(document, 1);
         });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    layoutDocument(*saved);
    // The width that the editor showed on the turned page is what a reader has to find in the
    // saved file. No fixed number is expected, so the test says nothing of how wide a table on a
    // turned page should be.
    EXPECT_EQ(shown, widthOn(*saved, 1));
}

// Former saves have formats in styles that nobody has chosen.
TEST_F(DocxKeep, AParagraphLeavesTheFormatOfAFormerSave) {
    // The paragraph is centered by its style and has one property directly. The name of the style
    // is of the pattern that former saves gave to the formats they made up, and the edit sets an
    // alignment against it.
    save({{"document", P("a", "<w:pStyle w:val='Para1'/><w:suppressAutoHyphens/>")},
          {"styles",
           "<w:style w:type='paragraph' w:customStyle='1' w:styleId='Para1'><w:name "
           "w:val='ParaAttribute1'/><w:pPr><w:jc w:val='center'/></w:pPr></w:style>"}},
         [](CWpDocument& document) {
             attachEditor(document);
             editTextAt(document, {getFirstLine(document), 0});
             // Makes sure that the style did take effect, as otherwise the paragraph would be on
             // the left from the start and the edit below would prove nothing.
             ASSERT_EQ(document.m_Caret->getParaAttr()->align, ParaAlign::center);
             ASSERT_TRUE(setAlignment(document, ParaAlign::left));
         });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    // Read back, the alignment is the one that was set, so the style of the former save no longer
    // has a say in it. The count below shows that the property which the paragraph had directly is
    // still there, and not twice.
    EXPECT_EQ(saved->m_ParaAttrPool.get(getFirstLine(*saved)->m_nParaAttr).align, ParaAlign::left);
    EXPECT_EQ(CountOf(bodyOf(path), "suppressAutoHyphens"), 1);
}

// The text that is kept refers to them.
TEST_F(DocxKeep, TheStylesOfAPartThatEndsEarlyStay) {
    // One whole style, followed in the part by a second whose start tag breaks off within an
    // attribute. The part is thus no well-formed XML, but what comes before the break can be used.
    const std::string style = "<w:style w:type='paragraph' w:styleId='A'><w:name w:val='A'/></w:style>";
    save({{"document", P("a", "<w:pStyle w:val='A'/>") + P("b")}, {"styles", style + "<w:style w:type='"}},
         TypeBehind(u'b'));
    // The paragraph with the "a" is not edited and goes on naming the style "A". If the part were
    // given up because of its broken end, that reference would lead to nothing.
    const std::string saved = ReadXmlPart(OpcPackage(path), "word/styles.xml");
    EXPECT_NE(saved.find(style), saved.npos) << saved;
}

// Some programs give all their parts the same list of links.
TEST_F(DocxKeep, APartThatOthersLeadToIsThereOnce) {
    std::string links;
    // Makes one relationship for each part. The type is taken from the name up to a "2": for
    // "header2" the search finds place 7 and leaves "header", while for "styles" it finds nothing
    // and the whole name is used.
    for (const char* id : {"styles", "numbering", "settings", "comments", "header2"})
        links += std::string("<Relationship Id='") + id + "' Type='" +
                 OfficeRelationshipType(std::string_view(id).substr(0, std::string_view(id).find('2'))) +
                 "' Target='" + id + ".xml'/>";
    const std::string reference = "<w:headerReference w:type='";
    // The text leads to the styles, the numbering, the comments and the second header, and the
    // list that the first header gets as a raw item leads to the same ones. Written once per
    // reference, the parts would be in the package twice.
    save({{"document", P("a") + "<w:sectPr>" + reference + "first' r:id='header1'/>" + reference +
                           "default' r:id='header2'/></w:sectPr>"},
          {"header1", P("first")},
          {"header2", P("b")},
          {"styles", ""},
          {"numbering", ""},
          {"settings", ""},
          {"comments", ""}},
         TypeBehind(u'a'), {{"word/_rels/header1.xml.rels", "<Relationships>" + links + "</Relationships>"}});
    OpcPackage saved(path);
    std::set<std::string> names;
    // Inserting into a set reports whether the name was new, so an entry that is there a second
    // time fails here with its name.
    for (const ZipItem& item : saved.itemRecords()) EXPECT_TRUE(names.insert(item.name).second) << item.name;
    EXPECT_TRUE(names.contains("word/header1.xml"));
    EXPECT_TRUE(names.contains("word/styles.xml"));
    // The other direction: whatever the kept header leads to has to be an entry of the package.
    // Leaving the parts out would satisfy the check for doubles but leave these links without a
    // target.
    for (const OpcRelationship& link : saved.relationshipsOf("word/header1.xml").all())
        EXPECT_TRUE(names.contains(link.target)) << link.target;
}

// Without a fallback, nothing of it is shown here.
TEST_F(DocxKeep, WhatOnlyNewerProgramsShowStays) {
    // Wraps content into a choice for a newer vocabulary and gives no fallback. A reader that does
    // not take the choice has nothing to show in its place.
    const auto unshown = [](const std::string& content) {
        return "<mc:AlternateContent "
               "xmlns:mc=\"http://schemas.openxmlformats.org/markup-compatibility/2006\"><mc:Choice "
               "Requires=\"w14\">" +
               content + "</mc:Choice></mc:AlternateContent>";
    };
    const auto run = [](const char* text) { return "<w:r><w:t>" + std::string(text) + "</w:t></w:r>"; };
    const auto paragraph = [&](const char* text) { return unshown("<w:p>" + run(text) + "</w:p>"); };
    // The wrapped content stands at the places where it has different neighbours: between
    // paragraphs, between the runs of one paragraph, in front of the paragraph of a cell, and at
    // the end of the body.
    const std::string body =
        save({{"document", P("a") + paragraph("one") + P(R("b") + unshown(run("two")) + R("c")) +
                               "<w:tbl><w:tblPr/>" +
                               Row("<w:tc><w:tcPr/>" + paragraph("three") + P("f") + "</w:tc>" + Cell("d")) +
                               "</w:tbl>" + P("e") + paragraph("four")}},
             [](CWpDocument& document) {
                 // None of the four wrapped texts is in the outline, so the model does not have
                 // them as text. The edits that follow change the paragraphs around them, and
                 // typing behind the "b" has the very paragraph written anew that holds one of
                 // them.
                 EXPECT_EQ(Outline(document), "a|bc|{[f|d|]}|e|");
                 for (char16_t code : {u'a', u'b', u'd', u'e'}) TypeBehind(code)(document);
             });
    // Each is searched as a whole, wrapper and namespace included. Finding only the words would
    // also be true if the choice had been dissolved into ordinary text.
    for (const std::string& kept :
         {paragraph("one"), unshown(run("two")), paragraph("three"), paragraph("four")})
        EXPECT_NE(body.find(kept), body.npos) << kept << '\n' << body;
}

// Until somebody changes the form that is shown here.
TEST_F(DocxKeep, AlternativesOfWholeParagraphsStay) {
    // The two paragraphs of the fallback are what the model shows, and the paragraph in the choice
    // is left to other programs. The document below has this block twice, so that an edit in one
    // can be compared with the untouched other.
    const std::string shown = P("b") + P("c"),
                      both = "<mc:AlternateContent xmlns:mc='http://mc/'><mc:Choice Requires='w14'>" +
                             P("new") + "</mc:Choice><mc:Fallback>" + shown +
                             "</mc:Fallback></mc:AlternateContent>";
    const DocxParts parts{{"document", P("a") + both + P("d") + both}};
    // The edit is in the paragraph in front, so both blocks have to come out as they were, with
    // the paragraph between them.
    EXPECT_THAT(save(parts, TypeBehind(u'a')), testing::HasSubstr(both + P("d") + both));
    // The "c" that is found is that of the first block. Its fallback is then written as plain
    // paragraphs and its choice is dropped, as the "new" in it would no longer agree with the
    // shown text. One "new" is left, from the second block.
    const std::string edited = save(parts, TypeBehind(u'c'));
    EXPECT_THAT(edited, testing::AllOf(testing::HasSubstr(">b<"), testing::HasSubstr(">cx<")));
    EXPECT_EQ(CountOf(edited, ">new<"), 1) << edited;
}

TEST_F(DocxKeep, AFramedParagraphStaysOneWhenADrawingComesToTheTextBesideIt) {
    // A paragraph with frame properties is a frame in the model, and its anchor is in the line of
    // the text behind it. The unknown element in its properties shows whether the paragraph was
    // taken over or made again.
    const std::string framed = P("a", "<w:framePr w:x='900' w:y='9'/><w:future/>");
    const std::string body = save({{"document", framed + P("b")}}, [](CWpDocument& document) {
        // The drawing is built by hand and made floating, and then put into the line in which the
        // framed paragraph is anchored. From then on that line has two anchors, one from the file
        // and one that is new.
        std::unique_ptr<CFrame> drawing = createBareFrame(document, FrameType::rectangle, {0, 0, 900, 900});
        drawing->m_nInlineMode = CFrame::kFloating;
        CLine& line = *BodyFrames(document).front()->m_pAnchorLine;
        // The list of frames takes over the drawing, and what it returns is the character that
        // stands for it in the text. It is put in front of the anchor that is there already, whose
        // place is then 1 instead of 0.
        line.m_Chars.insertAt(0, adoptAnchoredFrame(document, std::move(drawing), 0));
        // Needed because the insertion has moved the characters behind it: an anchor that was
        // noted with its place in the line would otherwise point to the wrong one.
        rebindAnchors(document, line);
    });
    // The framed paragraph comes out first and unchanged, although the line that anchors it had to
    // be written anew. The new drawing is counted separately, since it has no text in the file
    // that could be kept.
    EXPECT_TRUE(body.starts_with(framed)) << body;
    EXPECT_EQ(CountOf(body, "<w:pict>"), 1) << body;
}

TEST_F(DocxKeep, OnlyTheEditedOneOfSeveralFramedParagraphsIsWrittenAnew) {
    // Neighbouring paragraphs with the same frame properties form a single frame, so the model has
    // one frame with three lines here. The file still has them as three paragraphs, which have to
    // be kept or written one by one.
    const std::string frame = "<w:framePr w:x='900' w:y='9'/><w:future/>";
    const std::string body = save(
        {{"document", P("a", frame) + P("b", frame) + P("c", frame) + P("d")}}, [](CWpDocument& document) {
            // The first line of the frame is the "a", and the next in its list the "b". That the
            // three are in one frame can be seen here too, as the second is reached without going
            // to another frame.
            CTextCharArray& cells = BodyFrames(document).front()->getFirstLine()->getNextInList()->m_Chars;
            cells.insertAt(1, {cells.getAt(0)->attrIndex, u'x'});
        });
    // Both neighbours in the frame stay word by word. The count of three says that the edited one
    // is still framed like the others: without its properties it would fall out of the frame and
    // divide it.
    EXPECT_TRUE(body.starts_with(P("a", frame))) << body;
    EXPECT_THAT(body, testing::AllOf(testing::HasSubstr(">bx<"), testing::HasSubstr(P("c", frame))));
    EXPECT_EQ(CountOf(body, "<w:framePr"), 3) << body;
}

TEST_F(DocxKeep, AHeaderThatEndsWithATableGetsNoHigher) {
    // A table with no paragraph behind it. A model that needs a line of text after a table has to
    // add one when it reads this header.
    const std::string table = "<w:tbl><w:tblPr/>" + Row(Cell("b")) + "</w:tbl>";
    save({{"document", P("a") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"},
          {"header1", table}},
         TypeBehind(u'a'));
    // Such an added line must not get into the file, as an empty paragraph behind the table would
    // make the header higher by one line. Hence the part has to end with the table, directly in
    // front of its closing tag.
    EXPECT_THAT(ReadXmlPart(OpcPackage(path), "word/header1.xml"), testing::EndsWith(table + "</w:hdr>"));
}

TEST_F(DocxKeep, TextOfMergedCellsIsSavedOnce) {
    // Builds a cell that begins or continues a vertical merge. Cells that continue one are covered
    // by the first, but the file can still have text of its own in them, and this test is about
    // that text.
    const auto merged = [](const char* how, const std::string& text) {
        return "<w:tc><w:tcPr><w:vMerge w:val='" + std::string(how) + "'/></w:tcPr>" + text + "</w:tc>";
    };
    // A covered cell whose text was also moved away under tracked changes. It is kept in a string
    // of its own because the last check wants it word by word.
    const std::string unshown =
        merged("continue", "<w:p><w:moveFrom w:id='3' w:author='q'>" + R("gone") + "</w:moveFrom></w:p>");
    // The first column is one merged cell over four rows. Its covered cells have a paragraph with
    // text, the moved text and a bookmark without any text. The edit is in the second column, in
    // the row of the covered "moved".
    const std::string body =
        save({{"document", "<w:tbl><w:tblPr/>" + Row(merged("restart", P("a")) + Cell("b")) +
                               Row(merged("continue", P("moved")) + Cell("c")) + Row(unshown + Cell("e")) +
                               Row(merged("continue",
                                          "<w:p><w:bookmarkStart w:id='1' w:name='spot'/>"
                                          "<w:bookmarkEnd w:id='1'/></w:p>") +
                                   Cell("f")) +
                               "</w:tbl>" + P("d")}},
             TypeBehind(u'c'));
    for (const char* once : {"moved", "spot"}) {
        // The first and the last place being the same means that the word is there once. The check
        // before it is needed because a word that is missing gives the same value for both
        // searches.
        EXPECT_NE(body.find(once), body.npos) << body;
        EXPECT_EQ(body.find(once), body.rfind(once)) << body;
    }
    EXPECT_NE(body.find(unshown), body.npos) << body;
}

// Elements around and between its characters, and looks that the model does not tell apart.
TEST_F(DocxKeep, AnEditedParagraphKeepsWhatTheModelDoesNotKnow) {
    // The elements lie around runs, between them and within one: a permission range over two runs,
    // a change of direction around one, a tab with an alignment and a field for the day. The edit
    // is behind the "a", so the paragraph with all of them is written anew.
    const std::string around =
        save({{"document",
               P("<w:permStart w:id='9' w:edGrp='everyone'/>" + R("a") + "<w:bdo w:val='rtl'>" + R("b") +
                 "</w:bdo><w:permEnd w:id='9'/><w:r><w:ptab w:alignment='center'/>" + "<w:dayLong/></w:r>")}},
             TypeBehind(u'a'));
    // The space behind the name admits an element without attributes too, as the writer puts one
    // in front of the closing slash. It also keeps a name from being found as the beginning of a
    // longer one.
    for (const char* element : {"permStart", "bdo", "permEnd", "ptab", "dayLong"})
        EXPECT_THAT(around, testing::HasSubstr(std::string("<w:") + element + " "));

    // Four runs in a row that may all look the same in the model: one has emphasis marks and one a
    // glow, which are in the file alone. If runs were joined by what the model knows of them,
    // these two would be lost or spread to their neighbours.
    const std::string runs = "<x>" +
                             save({{"document", P(R("a") + R("b", "<w:em w:val='dot'/>") +
                                                  R("c", "<w14:glow w14:rad='9'/>") + R("d"))}},
                                  TypeBehind(u'd')) +
                             "</x>";
    // Writes down the text of each run and behind it the names of its properties in brackets. The
    // expected string says that the marks belong to the "b" and the glow to the "c", while the
    // edited "d" and the typed "x" have nothing. Whether these two share a run makes no difference
    // to it.
    std::string looks;
    for (const XmlSource& run : XmlSource{runs}.descendants("r")) {
        looks += run.child("t").characters();
        for (const XmlSource& look : run.child("rPr").children())
            looks += '(' + std::string(look.name()) + ')';
    }
    EXPECT_EQ(looks, "ab(em)c(glow)dx");
}

TEST_F(DocxKeep, AllParagraphsKeepThatAlsoWhenTheWholeTextLooksDifferent) {
    // The property is written with a space in front of the slash, the form that the writer uses
    // itself. So the count at the end finds it in kept paragraphs and in new ones.
    const std::string own = "<w:suppressAutoHyphens />", bold = "<w:rPr><w:b/></w:rPr>";
    const std::string body =
        save({{"document", P("a", own) + P("") + P("b", own) + P("", bold) + P("c", own)}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 editTextAt(document, {getFirstLine(document), 0});
                 selectFlow(*document.m_Caret);
                 // The mask says which attributes the change is about, and here it is bold alone.
                 // The selection covers the whole text, the two empty paragraphs included, one of
                 // which has bold already and so is the least changed of all.
                 CCharFormat change{{}, kMaskBold};
                 change.attr.effects = kBold;
                 ASSERT_TRUE(applyCharFormat(document, change));
             });
    // Each of the three paragraphs with the property still has it. The empty ones between them
    // never had it, so a property that went to a neighbour would show as a higher count.
    EXPECT_EQ(CountOf(body, own), 3) << body;
}

// The data with which a program for citations finds them again, a lock that keeps a date, and the like.
TEST_F(DocxKeep, AnEditedParagraphKeepsWhatItsFieldsAndTagsHaveWithThem) {
    // Begins a field that carries data of its own in its first sign, followed by its code. It
    // writes neither the separator nor the end, so that a call can be put inside the code of
    // another field.
    const auto begin = [](const std::string& data, const std::string& instruction) {
        return "<w:r><w:fldChar w:fldCharType='begin'><w:fldData>" + data +
               "</w:fldData></w:fldChar></w:r><w:r><w:instrText>" + instruction + "</w:instrText></w:r>";
    };
    // Two fields, one in the code of the other. The inner one ends before the outer one gets its
    // separator, so it has no result, and "(1)" is the result of the outer field.
    const std::string citation = begin("QUE=", "ADDIN CITE") + begin("QkI=", "ADDIN CITE.DATA") +
                                 FieldSign("end") + FieldSign("separate") + R("(1)") + FieldSign("end");
    const std::string body = save(
        {{"document",
          P(R("a") + citation + "<w:fldSimple w:instr='DATE' w:fldLock='1'>" + R("then") + "</w:fldSimple>" +
            "<w:smartTag w:element='e'><w:smartTagPr><w:attr w:name='n' w:val='v'/></w:smartTagPr>" +
            R("Rome") + "</w:smartTag><w:subDoc r:id='hyperlink'/><w:del w:id='3' w:author='Ann'>" +
            "<w:r><w:object><w:control r:id='image'/></w:object></w:r></w:del>") +
              "<w:sectPr><w:sectPrChange w:id='5' w:author='Ann'><w:sectPr/></w:sectPrChange></w:sectPr>"},
         {"hyperlink", "chapter.docx"},
         {"image", "picture"}},
        TypeBehind(u'a'));
    // Each search goes on from where the last piece was found, so the list is a check of the order
    // as well as of the presence. In the saved text the lock comes before the code of the date
    // field, while the source has them the other way round.
    size_t place = 0;
    for (const char* kept :
         {"ax<", ">QUE=<", "ADDIN CITE<", ">QkI=<", "CITE.DATA", "(1)", "w:fldLock=\"1\"", "DATE", "then",
          "<w:smartTagPr", "Rome", "<w:subDoc r:id=", "<w:del ", "<w:control r:id=", "<w:sectPrChange"}) {
        const size_t found = body.find(kept, place);
        // Ends the test at the first piece that is missing. Going on would set the place to the
        // largest number there is, and the searches behind it would fail without telling anything.
        ASSERT_NE(found, body.npos) << kept << " in " << body;
        place = found;
    }
}

// A merged or updated value gets the look of its field's code.
TEST_F(DocxKeep, TheCodeOfAFieldKeepsItsLook) {
    // The signs, the code and the result of the field are all in bold here. What the user sees is
    // the result, so the looks of the others can get lost without any change on the screen.
    const std::string bold = "<w:rPr><w:b/></w:rPr>";
    const auto run = [&](const std::string& content) { return "<w:r>" + bold + content + "</w:r>"; };
    const std::string body =
        save({{"document", P(R("a") + run("<w:fldChar w:fldCharType='begin'/>") +
                             run("<w:instrText> MERGEFIELD Name </w:instrText>") +
                             run("<w:fldChar w:fldCharType='separate'/>") + run("<w:t>Ann</w:t>") +
                             run("<w:fldChar w:fldCharType='end'/>"))}},
             TypeBehind(u'a'));
    // The patterns ask that bold stands in the properties directly in front of the sign or the
    // code, that is, in the same run. The space before the slash is optional, as kept text has
    // none and newly written text does.
    for (const char* type : {"begin", "end"})
        EXPECT_THAT(body, testing::ContainsRegex(std::string("<w:b ?/></w:rPr><w:fldChar [^>]*") + type));
    EXPECT_THAT(body, testing::ContainsRegex("<w:b ?/></w:rPr><w:instrText")) << body;
}

TEST_F(DocxKeep, TextTypedAtTheEdgeOfAFormulaLeavesItAFormula) {
    const std::string formula =
        "<m:oMath "
        "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r><m:t>ab</m:t></m:r></"
        "m:oMath>";
    // The same formula is edited twice, behind its last letter and between its two letters. The
    // first is text beside the formula, and the second changes the formula itself.
    const std::string behind = save({{"document", P(formula)}}, TypeBehind(u'b')),
                      within = save({{"document", P(formula)}}, TypeBehind(u'a'));
    // The comparison puts the typed letter behind the start of the formula, in a run of its own.
    // In the case of the inner edit, the letters come out as plain text "axb" and no formula is
    // left.
    EXPECT_LT(behind.find("<m:oMath"), behind.find(">x<")) << behind;
    // Two addresses, one within a formula and one in plain text behind it. The letter "d" is at
    // the end of the plain one and nowhere in the formulas, so the edit goes there.
    const std::string withAddress =
        P(formula + "<m:oMath><m:r><m:t>www.a.example/b =1</m:t></m:r></m:oMath>" + R(" www.c.example/d"));
    // The source has no link, yet the saved text has one, around the address in the plain text and
    // with the typed "x" in it. The pattern wants an ordinary run right behind the start of the
    // link, so a formula cannot have been taken into it.
    EXPECT_THAT(save({{"document", withAddress}}, TypeBehind(u'd')),
                testing::ContainsRegex("<w:hyperlink[^>]*><w:r>.*>www.c.example/dx<"));
    EXPECT_THAT(within,
                testing::AllOf(testing::HasSubstr(">axb<"), testing::Not(testing::HasSubstr("oMath"))));
}

// What only the file has of them is marked in the text, beside the characters that the user selects.
TEST_F(DocxKeep, AFormulaInALinkOrBookmarkStaysAFormula) {
    // The formula has two runs, "f" and "g", so a mark around both has to enclose the formula as a
    // whole and not just one of them.
    const std::string formula =
        "<m:oMath "
        "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r><m:t>f</m:t></"
        "m:r><m:r><m:t>g</m:t></m:r></m:oMath>";
    // Runs the given command with the letters of the formula selected, and expects it to succeed.
    // The command gets a document with an editor, as it works on the selection of the caret.
    const auto saveWith = [&](const std::function<bool(CWpDocument&)>& mark) {
        return save({{"document", P(R("a") + formula + R("b"))}}, [&](CWpDocument& document) {
            attachEditor(document);
            CLine& line = *getFirstLine(document);
            // The place of the "f" is searched for and not assumed, because marks of the formula
            // may stand in front of it in the line. The selection takes the two characters from
            // there on and leaves such marks outside.
            int32_t start = 0;
            while (line.getChar(start)->code != u'f') ++start;
            document.m_Caret->select({&line, start}, {&line, start + 2});
            EXPECT_TRUE(mark(document));
        });
    };
    const std::string marked = saveWith([](CWpDocument& document) { return addBookmark(document, "one"); });
    // The bookmark has to start directly in front of the formula and end directly behind it. If
    // the marks had gone between the letters and the signs that delimit the formula, this order
    // would come out differently.
    EXPECT_THAT(marked,
                testing::ContainsRegex("<w:bookmarkStart[^>]*/><m:oMath[^>]*>.*</m:oMath><w:bookmarkEnd"));
    const std::string linked =
        saveWith([](CWpDocument& document) { return insertHyperlink(document, "http://a.example/", "fg"); });
    EXPECT_THAT(linked, testing::ContainsRegex("<w:hyperlink[^>]*><m:oMath[^>]*>.*</m:oMath></w:hyperlink>"));
}

TEST_F(DocxKeep, AFormulaStaysOneInAnotherSizeAndInAnotherDocument) {
    // A formula that is a paragraph of its own, with an alignment that belongs to the paragraph
    // form. The other one, below, stands within a line of text. The two are written in different
    // elements, so both are carried through each step of the test.
    const std::string formula =
        "<m:oMathPara xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:oMathParaPr>"
        "<m:jc m:val='left'/></m:oMathParaPr><m:oMath><m:r><m:t>f</m:t></m:r></m:oMath></m:oMathPara>";
    const std::string inText =
        "<m:oMath "
        "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r><m:t>g</m:t></m:r>"
        "</m:oMath>";
    // One pattern for all three results: the paragraph form with its alignment around the "f",
    // closed before the formula in the text with the "g" begins.
    const std::string kept = "<m:oMathPara.*<m:jc.*<m:oMath.*>f<.*</m:oMathPara>.*<m:oMath.*>g<";
    // Declared out here because the clip is taken in one document and pasted into two others. It
    // has to stay usable after the document that it comes from is gone, which is at the end of the
    // first save.
    std::unique_ptr<CClipContent> clip;
    const std::string larger =
        save({{"document", P(formula) + P(R("b ") + inText + R(" c"))}}, [&](CWpDocument& document) {
            attachEditor(document);
            CLine *first = getFirstLine(document), *last = first->getNextLine();
            // The selection ends in front of the last paragraph mark, as the last place in a line
            // is that of its mark. The mark of the first paragraph is within the selection, so the
            // clip has two paragraphs.
            document.m_Caret->select({first, 0}, {last, last->getCharCount() - 1});
            clip = copyToClip(document);
            // Sizes in the model are twentieths of a point, so 480 is 24 points, or 48 in the half
            // points of the file. Changing the size gives the characters of the formula another
            // format, and they must still be known as a formula.
            EXPECT_TRUE(applyCharFormat(document, {{.size = 480}, kMaskSizes}));
        });
    EXPECT_THAT(larger, testing::ContainsRegex(kept));

    const std::string other = save({{"document", P("c")}}, [&](CWpDocument& document) {
        attachEditor(document);
        EXPECT_TRUE(pasteClip(document, *clip));
    });
    EXPECT_THAT(other, testing::ContainsRegex(kept));
    // A document that was never opened from a file. What the formulas need to be written has to
    // come from the clip, as there is no source here to take anything over from.
    EditedDocument fresh;
    EXPECT_TRUE(pasteClip(fresh, *clip));
    SaveAsDispatch(fresh, path);
    EXPECT_THAT(bodyOf(path), testing::ContainsRegex(kept));
}

TEST_F(DocxKeep, ALinkOfWhatIsTypedBehindAFormulaDoesNotTakeItIn) {
    const std::string formula =
        "<m:oMath "
        "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r><m:t>f</m:t></m:r></"
        "m:oMath>";
    // Typing behind the formula and then making a link of just what was typed puts the start of
    // the link at the very place where the formula ends. The order of the two marks at this place
    // is what the test is about.
    const std::string body = save({{"document", P(R("a") + formula + R("b"))}}, [](CWpDocument& document) {
        attachEditor(document);
        CLine& line = *getFirstLine(document);
        // Starts at 1 because the loop looks at the character in front of the place. When it ends,
        // the place is directly behind the "f", where the caret goes and where the selection of
        // three letters begins.
        int32_t behind = 1;
        while (line.getChar(behind - 1)->code != u'f') ++behind;
        document.m_Caret->moveTo(&line, behind);
        EXPECT_TRUE(insertText(document, u"new"));
        document.m_Caret->select({&line, behind}, {&line, behind + 3});
        EXPECT_TRUE(insertHyperlink(document, "http://a.example/", "new"));
    });
    // The formula is closed before the link is opened, and the link begins with an ordinary run.
    // Had the two marks changed places, the link would hold the end of the formula.
    EXPECT_THAT(body, testing::ContainsRegex("</m:oMath><w:hyperlink[^>]*><w:r>.*new"));
}

TEST_F(DocxKeep, TextBehindARubyDoesNotGetTheSizeOfItsReading) {
    // A ruby text has a small reading above its base: here "r" in a size of 12 half points, which
    // is 6 points, above "b". The text behind it has no size of its own.
    const std::string ruby = "<w:r><w:ruby><w:rubyPr/><w:rt>" + R("r", Val("sz", "12")) +
                             "</w:rt><w:rubyBase>" + R("b") + "</w:rubyBase></w:ruby></w:r>";
    const std::string body = save({{"document", P(ruby + R("rest"))}}, [](CWpDocument& document) {
        attachEditor(document);
        CLine& line = *getFirstLine(document);
        // One less than the count is the place in front of the paragraph mark, hence at the end of
        // "rest". The typed text takes on the look that it finds there.
        document.m_Caret->moveTo(&line, line.getCharCount() - 1);
        EXPECT_TRUE(insertText(document, u"new"));
    });
    // Behind the ruby there is a run with no properties, or with an empty element for them, and
    // both texts in one piece. A size that had leaked from the reading would stand between the run
    // and its text, and the pattern would not match.
    EXPECT_THAT(body, testing::ContainsRegex("</w:ruby></w:r><w:r>(<w:rPr ?/>)?<w:t>restnew"));
}

TEST_F(DocxKeep, ANewListDoesNotNumberParagraphsWhoseOwnIsMissing) {
    // The paragraph names list 1, but the file has no numbering part, so it is shown without a
    // number. The reference itself stays in the file.
    const std::string lost = "<w:numPr><w:numId w:val='1'/></w:numPr>";
    const std::string body = save({{"document", P("a", lost) + P("b")}}, [](CWpDocument& document) {
        attachEditor(document);
        document.m_Caret->moveTo(getFirstLine(document)->getNextLine(), 0);
        EXPECT_TRUE(setNumbering(document, 1, false));
    });
    // The kept reference is in single quotes and the new one in double quotes. The new list has to
    // be 2: with the next free number by what the file defines, it would be 1, and the paragraph
    // with the "a" would suddenly become an item of it.
    EXPECT_THAT(body, testing::ContainsRegex("w:numId w:val='1'/>.*w:numId w:val=\"2\""));
}

TEST_F(DocxKeep, TextGoesOnBehindATableThatEndsTheFile) {
    // The body ends with the table, which leaves no paragraph behind it to type into. The model
    // has a line there nevertheless, which is the one that the edit goes to.
    const std::string table = "<w:tbl><w:tr><w:tc>" + P(R("a")) + "</w:tc></w:tr></w:tbl>";
    const std::string body = save({{"document", table}}, [](CWpDocument& document) {
        attachEditor(document);
        CLine& line = *getFirstLine(document)->getNextLine();
        // Makes sure that the line behind the one with the table is ordinary text and not the
        // table again. The text typed into it has to appear as a paragraph after the table.
        EXPECT_FALSE(line.m_Holds.table);
        document.m_Caret->moveTo(&line, 0);
        EXPECT_TRUE(insertText(document, u"new"));
    });
    EXPECT_THAT(body, testing::ContainsRegex("</w:tbl><w:p>.*new"));
}

TEST_F(DocxKeep, ABookmarkAtTheEndOfAParagraphBeginsBeforeItEnds) {
    // The paragraph has a mark of another kind at its end, behind its last run. The new bookmark
    // is made at that place without a selection, so its start and its end fall together there.
    const std::string body =
        save({{"document", P(R("a") + "<w:moveToRangeStart w:id='7' w:name='m'/>") + P(R("b"))}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 CLine& line = *getFirstLine(document);
                 document.m_Caret->moveTo(&line, line.getCharCount() - 1);
                 EXPECT_TRUE(addBookmark(document, "one"));
             });
    // The end follows the start directly. If the two were sorted apart by the mark that is already
    // there, the file could have the end of the bookmark in front of its beginning.
    EXPECT_THAT(body, testing::ContainsRegex("<w:bookmarkStart[^>]*w:name=\"one\"[^>]*/><w:bookmarkEnd"));
}

// Behind the first character of the second line.
void CopyFirstCharacter(CWpDocument& document) {
    // Copies one character of the first line and pastes it behind the first character of the
    // second. What the character is does not matter here: in the test below it is the one that
    // stands for a picture. The document needs at least two lines.
    attachEditor(document);
    CLine* line = getFirstLine(document);
    document.m_Caret->select({line, 0}, {line, 1});
    const auto clip = copyToClip(document);
    editTextAt(document, {line->getNextLine(), 1});
    pasteClip(document, *clip);
}

TEST_F(DocxKeep, ACopiedPictureIsStoredOnce) {
    // The bytes come from a picture that the program can make itself, so that the test needs no
    // file of its own. They are the contents of the image part and, at the end, the measure by
    // which copies of it are found.
    const SharedBytes png = PatternFillPicture({.pattern = 5})->bytes;
    const Edit copy = CopyFirstCharacter;
    const std::string body = save({{"image", {png.span().begin(), png.span().end()}},
                                   {"document", P("<w:r><w:pict><v:shape style='width:9pt;height:9pt'>"
                                                  "<v:imagedata r:id='image'/></v:shape></w:pict></w:r>") +
                                                    P("b")}},
                                  copy);
    // Two different places for the first and the last hit mean that the text has at least two
    // references to a picture.
    EXPECT_NE(body.find("<v:imagedata"), body.rfind("<v:imagedata")) << body;
    OpcPackage saved(path);
    // Entries are compared by their size, which is that of the picture for each copy of it. One
    // entry with that size means that both references lead to the same part.
    EXPECT_EQ(std::ranges::count_if(saved.itemRecords(),
                                    [&](const ZipItem& item) { return item.size == png.size(); }),
              1);
}

TEST_F(DocxKeep, FormulasFieldsAndDrawingsGoWithMovedText) {
    // The first paragraph is made of three things that a plain text would lose: a formula, a
    // drawing with an effect that only its markup says, and a field with code. Their letters "x"
    // and "y" serve as the ends of the selection.
    const std::string formula =
        "<m:oMath "
        "xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r><m:t>x</m:t></m:r></"
        "m:oMath>";
    const std::string field = "<w:fldSimple w:instr=' REF there '>" + R("y") + "</w:fldSimple>";
    const std::string cloud =
        "<w:r><w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
        "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape'><wp:inline>"
        "<wp:extent cx='914400' cy='914400'/><wp:docPr id='7'/><a:graphic><a:graphicData><wps:wsp><wps:spPr>"
        "<a:prstGeom prst='cloud'/><a:effectLst><a:softEdge rad='9'/></a:effectLst></wps:spPr></wps:wsp>"
        "</a:graphicData></a:graphic></wp:inline></w:drawing></w:r>";
    const Edit move = [](CWpDocument& document) {
        attachEditor(document);
        const CLine& first = *getFirstLine(document);
        // Gives the place of a character in the first line. There is no bound, so the letter has
        // to be there, and it is asked before the text is deleted.
        const auto indexOf = [&](char16_t code) {
            int32_t at = 0;
            while (first.getChar(at)->code != code) ++at;
            return at;
        };
        CLine* line = getFirstLine(document);
        // From the "x" to behind the "y", with the drawing between them. Both ends are within the
        // formula and the field, so the marks around these are not selected themselves but have to
        // go along.
        document.m_Caret->select({line, indexOf(u'x')}, {line, indexOf(u'y') + 1});
        const auto clip = copyToClip(document);
        // The clip is taken before the deletion and pasted after it, as with cutting and pasting.
        // The second line is asked for again afterwards, as the next one of a line that the
        // deletion leaves in place.
        deleteSelection(document);
        editTextAt(document, {line->getNextLine(), 1});
        pasteClip(document, *clip);
    };
    const std::string body = save(
        {{"document", P(formula + cloud + field) + P("b")}, {"styles", "<w:style w:styleId='A'/>"}}, move);
    // The paragraph with the "b" was the second, and the formula has to be behind it now. The
    // search that follows starts one character later and must find no second formula, so it was
    // moved and not copied.
    const size_t target = body.find(">b<"), moved = body.find("<m:oMath");
    EXPECT_LT(target, moved) << body;
    EXPECT_EQ(body.find("<m:oMath", moved + 1), body.npos) << body;
    EXPECT_LT(moved, body.find("softEdge")) << body;
    EXPECT_LT(body.find("softEdge"), body.find(" REF there ")) << body;
    // The comparison in front of this is also true when the code of the field is missing, since a
    // search without a hit gives the largest number there is. This check rules that out.
    EXPECT_NE(body.find(" REF there "), body.npos) << body;
}

TEST_F(DocxKeep, AnEditedCellLeavesItsTableAsItIs) {
    // A reference to a style and a set of flags for it, but no styles part. The model can hardly
    // show what the style looks like, so writing the table anew could not bring back what the file
    // said.
    const std::string table =
        "<w:tbl><w:tblPr><w:tblStyle w:val='T'/><w:tblLook w:val='04A0'/></w:tblPr><w:tblGrid><w:gridCol "
        "w:w='900'/><w:gridCol w:w='900'/></w:tblGrid>" +
        Row(Cell("a") + Cell("b")) + Row(Cell("c") + Cell("d")) + "</w:tbl>";
    const std::string body = save({{"document", table + P("e")}}, TypeBehind(u'd'));
    // Everything up to the paragraph of the edited cell is compared word by word, which covers the
    // properties, the grid, the first row and the start of the second.
    const size_t edited = table.find(P("d"));
    EXPECT_TRUE(body.starts_with(table.substr(0, edited))) << body;
    EXPECT_NE(body.find(">dx<"), body.npos) << body;
    // Behind the edited paragraph, the cell, the row and the table are closed, with nothing put in
    // between, and the paragraph after the table is still as it was.
    EXPECT_NE(body.find("</w:tc></w:tr></w:tbl>" + P("e")), body.npos) << body;
}

// Other programs would put the old value of a bound cell over the new text.
TEST_F(DocxKeep, WhatStandsBetweenAndAroundCellsIsThereOnce) {
    // Puts a control with a binding around a whole cell. Such a control is no part of the cell but
    // stands between it and its row, so it is lost easily when cells are written one by one.
    const auto bound = [](const std::string& path, const std::string& cell) {
        return "<w:sdt><w:sdtPr><w:dataBinding w:xpath='" + path + "'/></w:sdtPr><w:sdtContent>" + cell +
               "</w:sdtContent></w:sdt>";
    };
    // The bookmark starts between the first and the second row and ends between the second and the
    // third. The letters in the loop below have the row edited before it, the row within it and
    // the row behind it.
    const std::string table = "<w:tbl><w:tblPr/>" + Row(Cell("a") + Cell("b")) +
                              "<w:bookmarkStart w:id='1' w:name='spot'/>" +
                              Row(bound("one", Cell("c")) + bound("two", Cell("d"))) +
                              "<w:bookmarkEnd w:id='1'/>" + Row(Cell("e") + Cell("f")) + "</w:tbl>";
    for (const char16_t letter : {u'a', u'c', u'e'}) {
        const std::string body = save({{"document", table + P("g")}}, TypeBehind(letter));
        EXPECT_EQ(CountOf(body, "<w:bookmarkStart"), 1) << body;
        EXPECT_EQ(CountOf(body, "<w:bookmarkEnd"), 1) << body;
        EXPECT_LT(body.find("<w:bookmarkStart"), body.find(">c")) << body;
        // A comparison of a number with a truth value: the binding has to be there once if another
        // cell is edited, and not at all if it is the cell with the "c". The control beside it,
        // with the path "two", keeps its binding each time.
        EXPECT_EQ(CountOfValue(body, "one"), letter != u'c') << body;
        EXPECT_EQ(CountOfValue(body, "two"), 1) << body;
    }
}

// The table, or also its text, looks different afterwards, so its rows are told by what they say.
TEST_F(DocxKeep, ANewRowIsNoPartOfATrackedChange) {
    // A row that was inserted or deleted under tracked changes. The mark for that stands in the
    // properties of the row, so a new row that copied the properties of its neighbour would be
    // part of the change as well.
    const auto tracked = [](const char* change, const std::string& text) {
        return "<w:tr><w:trPr><w:" + std::string(change) + " w:id='3' w:author='Ann'/></w:trPr>" +
               Cell(text) + "</w:tr>";
    };
    const std::string table = "<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w='2000'/></w:tblGrid>" +
                              Row(Cell("a")) + tracked("ins", "b") + tracked("del", "gone") + Row(Cell("c")) +
                              "</w:tbl>";
    // The first of two ways to give the whole table another look: the cells are changed directly
    // in the model. The second goes through the command for table styles.
    const auto centreCells = [](CWpDocument& document) {
        for (CFrame* cell : BodyFrames(document).front()->getTable()->getCellFrames())
            cell->m_nTextAnchor = TextAnchor::middle;
    };
    const auto changeStyle = [](CWpDocument& document) { EXPECT_TRUE(setTableStyle(document, 5)); };
    for (const Edit& look : {Edit(centreCells), Edit(changeStyle)}) {
        // The row goes in above the inserted one, next to its mark. The look changes only after
        // that, so both changes are in the document at the time of the save.
        const auto insertRow = [&](CWpDocument& document) {
            attachEditor(document);
            editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
            EXPECT_TRUE(insertRowsOrColumns(document, InsertSide::above));
            look(document);
        };
        const std::string body = "<x>" + save({{"document", table + P("d")}}, insertRow) + "</x>";
        // Each row becomes its text, then a "+" if it is marked as inserted or a "-" if it is
        // marked as deleted, then a space. The new row has neither text nor mark, so it shows as
        // the second of two spaces behind the "a". The deleted row is in the file but was never an
        // anchor for the new one.
        std::string rows;
        for (const XmlSource& row : XmlSource{body}.descendants("tr")) {
            for (const XmlSource& text : row.descendants("t")) rows += text.characters();
            rows += row.child("trPr").child("ins") ? "+ " : row.child("trPr").child("del") ? "- " : " ";
        }
        EXPECT_EQ(rows, "a  b+ gone- c ") << body;
    }
}

// Word 2007 and 2010 indent their text, later versions their edge; a file without settings is as old.
TEST_F(DocxKeep, TablesStayInTheirPlaceWhateverVersionTheFileIsOf) {
    // Collects the indents of the lines that hold tables. A multiset keeps equal values apart, so
    // two tables with the same indent still count as two, and the order in the text plays no part
    // in the comparison.
    const auto indentsOf = [](CWpDocument& document) {
        std::multiset<int32_t> indents;
        for (const CLine* line = findLastFrame(document)->getFirstLine(); line; line = line->getNextLine())
            if (line->m_Holds.table)
                indents.insert(document.m_ParaAttrPool.get(line->m_nParaAttr).leftIndent);
        return indents;
    };
    const std::string compatibility = "<w:compat><w:compatSetting w:name='compatibilityMode' w:val='",
                      table = "<w:tbl><w:tblPr/>" + Row(Cell("a")) + "</w:tbl>" + P("b");
    // The three cases are a file with no settings part, one that names mode 14 and one that names
    // mode 15. Where the edge of a table lies for a given indent depends on this mode, so a new
    // table has to be written in the way of the file that it goes into.
    for (const DocxParts& settings : {DocxParts{},
                                      {{"settings", compatibility + "14'/></w:compat>"}},
                                      {{"settings", compatibility + "15'/></w:compat>"}}}) {
        DocxParts parts = settings;
        parts["document"] = table;
        std::multiset<int32_t> before;
        // The new table goes in front of the "b", behind the one from the file. One of the two is
        // thus read from the old text and the other written for the first time.
        save(parts, [&](CWpDocument& document) {
            attachEditor(document);
            editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
            insertTable(document, 1, 1, 1);
            before = indentsOf(document);
        });
        // Without both tables, equal sets would say little: two empty ones are equal as well.
        ASSERT_EQ(before.size(), 2u);
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*saved);
        // The indents seen in the editor have to be those that a reader gets. If the new table
        // were written by the rules of another version, its indent would differ by the margin of
        // its cells.
        EXPECT_EQ(indentsOf(*saved), before) << (settings.empty() ? "" : settings.at("settings"));
    }
}

// Some programs show what a style says of cells wherever these have no fill.
TEST_F(DocxKeep, ATableInAnotherStyleHasOnlyTheTextOfTheFormerOne) {
    // The fill stands twice in the style, once for the whole table and once for its first row, and
    // the first row is also bold. So the style says something of the text and something of the
    // cells.
    const std::string shade = "<w:tcPr><w:shd w:val='clear' w:fill='00FF00'/></w:tcPr>";
    const std::string table = "<w:tbl><w:tblPr><w:tblStyle w:val='T'/><w:tblLook w:val='04A0'/></w:tblPr>" +
                              Row(Cell("a")) + Row(Cell("b")) + "</w:tbl>";
    // The caret goes into the second row, and the table gets a preset in place of the style of the
    // file. The text of the first row was bold through the old style and is to stay so.
    save({{"document", table + P("c")},
          {"styles", "<w:style w:type='table' w:styleId='T'><w:name w:val='Green'/>" + shade +
                         "<w:tblStylePr w:type='firstRow'><w:rPr><w:b/></w:rPr>" + shade +
                         "</w:tblStylePr></w:style>"}},
         [](CWpDocument& document) {
             attachEditor(document);
             editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
             EXPECT_TRUE(setTableStyle(document, 2));
         });
    const std::string styles = ReadXmlPart(OpcPackage(path), "word/styles.xml");
    // The file has bold once in the style, so a second one shows that the look of the former text
    // went into the new styles. The fills are still the two of the old style, so no new style
    // repeats them. A program that lets a style shine through empty cells has no old color to
    // show.
    EXPECT_EQ(CountOf(styles, "<w:b/>"), 2) << styles;
    EXPECT_EQ(CountOf(styles, "<w:shd"), 2) << styles;
}

TEST_F(DocxKeep, ATableKeepsItsStyleWhenSomeCellsLookDifferent) {
    // Two columns of 2000 each, a style that is named but not defined, and one cell with a
    // property that the model may not know. Each part of this test changes something in the first
    // row and looks at what is left of the rest.
    const std::string table =
        "<w:tbl><w:tblPr><w:tblStyle w:val='T'/><w:tblW w:w='4000' w:type='dxa'/></w:tblPr><w:tblGrid>"
        "<w:gridCol w:w='2000'/><w:gridCol w:w='2000'/></w:tblGrid>" +
        Row(Cell("a") + Cell("b")) +
        Row("<w:tc><w:tcPr><w:noWrap/></w:tcPr>" + P("c") + "</w:tc>" + Cell("d")) + "</w:tbl>";
    // Makes an edit of a function that gets the cell with the "a". The caret is put there first,
    // since some commands work on the cell at the caret and others on the one that is given.
    const auto editCell = [](const std::function<bool(CWpDocument&, CTableCell&)>& edit) -> Edit {
        return [edit](CWpDocument& document) {
            attachEditor(document);
            CLine& line = LineWith(getFirstLine(document), u'a');
            editTextAt(document, {&line, 0});
            EXPECT_TRUE(edit(document, *line.getFrame()->m_pCell));
        };
    };
    // Moving the edge between the columns by 300 makes them 2000 + 300 = 2300 and 2000 - 300 =
    // 1700. These are the widths that are looked for, in double quotes, as the grid had to be
    // written anew.
    const std::string wider =
        save({{"document", table + P("e")}},
             editCell([](CWpDocument& d, CTableCell& cell) { return moveColumnEdge(d, cell, 300); }));
    for (const char* part : {"<w:tblStyle", "<w:noWrap", "\"2300\"", "\"1700\""})
        EXPECT_THAT(wider, testing::HasSubstr(part));
    // The table had no lines of its own on its cells. Having them appear would mean that the looks
    // of the cells had been written out when only the widths had changed.
    EXPECT_THAT(wider, testing::Not(testing::HasSubstr("<w:tcBorders")));
    // Aligns the whole text once for each value, from the first line up to the paragraph behind
    // the table, and returns the properties of the table as they are in the file. The selection is
    // made again for each step, since a command may leave it elsewhere.
    const auto alignAll = [&](std::initializer_list<ParaAlign> alignments) {
        const std::string saved = save({{"document", table + P("e")}}, [&](CWpDocument& document) {
            attachEditor(document);
            for (const ParaAlign alignment : alignments) {
                document.m_Caret->select({getFirstLine(document), 0},
                                         {&LineWith(getFirstLine(document), u'e'), 1});
                EXPECT_TRUE(setAlignment(document, alignment));
            }
        });
        return std::string(XmlSource{saved}.descendants("tblPr").front().text);
    };
    // Three of the four pieces are as in the source, single quotes included, and only the
    // alignment is added at the end. So the properties were extended and not rebuilt.
    const std::string centered =
        "<w:tblPr><w:tblStyle w:val='T'/><w:tblW w:w='4000' w:type='dxa'/><w:jc "
        "w:val=\"center\" /></w:tblPr>";
    EXPECT_EQ(alignAll({ParaAlign::center}), centered);
    // Tables have no justified form, so the second step changes the paragraphs but leaves the
    // table where the first step has put it.
    EXPECT_EQ(alignAll({ParaAlign::center, ParaAlign::justify}), centered);
    const std::string inserted =
        save({{"document", table + P("e")}},
             editCell([](CWpDocument& d, CTableCell&) { return insertRowsOrColumns(d, InsertSide::left); }));
    EXPECT_THAT(inserted, testing::AllOf(testing::HasSubstr("<w:tblStyle"), testing::HasSubstr("<w:noWrap")));
    // Two rows with three cells each. A column that was added to the first row alone would give
    // five.
    EXPECT_EQ(XmlSource{inserted}.descendants("tc").size(), 6u) << inserted;
    const std::string shaded = save({{"document", table + P("e")}}, editCell([](CWpDocument& d, CTableCell&) {
                                        CellFormatRecord format;
                                        // The lowest byte of a color in the model is red, so
                                        // 0x0000FF is written as "FF0000". Reading the number as
                                        // if it were in the order of the file would give blue.
                                        format.shading = 0x0000FF;
                                        return applyCellFormat(d, format);
                                    }));
    // From the start of the last row to the paragraph behind the table, nothing has changed. In
    // the first row, the neighbour of the shaded cell is also taken over word by word.
    EXPECT_THAT(shaded, testing::HasSubstr(table.substr(table.rfind("<w:tr ")) + P("e")));
    EXPECT_THAT(shaded, testing::AllOf(testing::HasSubstr("<w:tblStyle"), testing::HasSubstr("\"FF0000\""),
                                       testing::HasSubstr(Cell("b"))));
}

// What each cell and its text look like, wherever that comes from.
std::vector<std::string> LooksOfCells(CWpDocument& document) {
    // One string per cell, so that a difference between the saved document and the one read back
    // shows which cell and which property it is about. It reads what the cells end up with, so a
    // look that comes from a style and the same look set directly give equal strings.
    std::vector<std::string> looks;
    // For a border that is not drawn the width is given as 0, whatever number the model still has
    // in it. Two cells without a line are thus equal even if their unused widths are not.
    const auto describe = [](const CBorderLine& line) {
        return std::to_string(line.compoundKind == 0 ? 0 : line.width) + ' ';
    };
    for (const CLine* line = getFirstLine(document); line; line = line->getNextLine()) {
        // Just the first character of a line is asked for a table, which is enough for the
        // documents that this is used with. Lines without one give an empty list and are passed
        // over.
        const CFrame* frame = line->getFirstChar()->getAnchoredFrame(&document);
        for (CTableCell* cell :
             frame && frame->getTable() ? frame->getTable()->getCells() : std::vector<CTableCell*>()) {
            // The first character speaks for the whole cell. In an empty cell that is the
            // paragraph mark, which has a format too, so cells that a command has added can be
            // described in the same way.
            const CLine& text = *cell->getFrame()->getFirstLine();
            const CParaAttr& format = document.m_ParaAttrPool.get(text.m_nParaAttr);
            const CCharAttr& look = document.getCharAttr(*text.getChar(0));
            const CCellBorders& lines = cell->m_Borders;
            looks.push_back(static_cast<char>(text.getChar(0)->code) + std::string(" fill ") +
                            std::to_string(getCellShading(*cell->getFrame())) + " anchor " +
                            std::to_string(static_cast<int>(cell->getFrame()->m_nTextAnchor)) + " lines " +
                            describe(lines.left) + describe(lines.top) + describe(lines.right) +
                            describe(lines.bottom) + "align " +
                            std::to_string(static_cast<int>(format.align)) + " indent " +
                            std::to_string(format.leftIndent) + " effects " + std::to_string(look.effects) +
                            " shaded " + std::to_string(look.shaded));
        }
    }
    return looks;
}

TEST_F(DocxKeep, WhatTheStyleOfATableSaysDoesNotComeBack) {
    // A fill together with a vertical alignment, so the bands and the first row of the style say
    // both for their cells.
    const auto shade = [](const char* color) {
        return std::string("<w:tcPr><w:shd w:val='clear' w:fill='") + color +
               "'/><w:vAlign w:val='center'/></w:tcPr>";
    };
    const auto part = [](const char* type, const std::string& formats) {
        return std::string("<w:tblStylePr w:type='") + type + "'>" + formats + "</w:tblStylePr>";
    };
    // The style says something at every level that a cell can get its look from: the paragraph,
    // the characters, the lines of the table, two kinds of rows in turn, the first row and the
    // last column. The flags in the table switch on the first row, the last column and the rows in
    // turn. Inner lines have a sixth of the width of the outer ones, 4 against 24, so a line from
    // the wrong place shows.
    const std::string
        lines =
            "<w:tblPr><w:tblBorders><w:top w:val='single' w:sz='24'/><w:bottom w:val='single' "
            "w:sz='24'/><w:insideH w:val='single' w:sz='4'/></w:tblBorders></w:tblPr>",
        style =
            "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/>"
            "</w:style><w:style w:type='table' w:styleId='T'><w:pPr><w:jc w:val='center'/><w:ind "
            "w:left='300'/></w:pPr><w:rPr><w:u w:val='single'/><w:highlight "
            "w:val='yellow'/></w:rPr>" +
            lines + part("band1Horz", shade("FF0000")) + part("band2Horz", shade("00FF00")) +
            part("firstRow", "<w:rPr><w:b/></w:rPr>" + shade("0000FF")) +
            part("lastCol", "<w:rPr><w:i/></w:rPr>") + "</w:style>",
        merged = "<w:tc><w:tcPr><w:vMerge/></w:tcPr>" + P("") + "</w:tc>",
        table =
            "<w:tbl><w:tblPr><w:tblStyle w:val='T'/><w:tblLook w:firstRow='1' w:lastColumn='1' "
            "w:noHBand='0' w:noVBand='1'/></w:tblPr><w:tblGrid><w:gridCol w:w='2000'/><w:gridCol "
            "w:w='2000'/></w:tblGrid>" +
            Row(Cell("a") + Cell("b")) + Row(Cell("c") + Cell("d")) +
            Row(Cell("e") + "<w:tc><w:tcPr><w:vMerge w:val='restart'/></w:tcPr>" + P("f") + "</w:tc>") +
            Row(Cell("g") + merged) + "</w:tbl>" + P("h");
    // An empty look with a mask takes away what the mask names. With underline and bold in the
    // mask, the text of the first row loses both, and the style must not bring them back.
    const auto change = [](CCharAttr look, uint32_t mask) {
        return [=](CWpDocument& document) { return applyCharFormat(document, {look, mask}); };
    };
    // Each entry has the letter of the cell to select and the command for it. The first ones take
    // away or replace what the style says: the fill, the alignments, the indent, the effects, the
    // highlight and the style itself. The later ones add or remove rows and columns, which gives
    // the remaining cells another place among the stripes, the first row and the last column.
    const struct {
        char16_t at;
        std::function<bool(CWpDocument&)> edit;
    } edits[] = {{u'c', [](CWpDocument& d) { return applyCellFormat(d, {.shading = kNoColor}); }},
                 {u'c', [](CWpDocument& d) { return setFrameVerticalAlignment(d, TextAnchor::top); }},
                 {u'c', [](CWpDocument& d) { return setAlignment(d, ParaAlign::left); }},
                 {u'c',
                  [](CWpDocument& d) {
                      // Empty values with the left indent in the mask set that indent to nothing.
                      // The style has 300, so the file has to say explicitly that there is none.
                      return applyParagraphChange(d, {{}, kMaskLeftIndent});
                  }},
                 {u'a', change({}, kMaskUnderline | kMaskBold)},
                 {u'a', change({}, kMaskShaded | kMaskBackColor)},
                 {u'b', [](CWpDocument& d) { return setTableStyle(d, 1); }},
                 {u'f',
                  [](CWpDocument& d) {
                      // The mask names the lower line alone, and the two flags that its kind and
                      // its width are meant. The cell with the "f" is merged over two rows, so its
                      // lower line is at the end of the table, where the style has a line too.
                      CellFormatRecord bottom{.mask = 1 << kBottomLine, .setsKind = true, .setsWidth = true};
                      bottom.lines[kBottomLine].width = 60;
                      return applyCellFormat(d, bottom);
                  }},
                 {u'a', [](CWpDocument& d) { return insertRowsOrColumns(d, InsertSide::above); }},
                 {u'c', [](CWpDocument& d) { return insertRowsOrColumns(d, InsertSide::below); }},
                 {u'g', [](CWpDocument& d) { return insertRowsOrColumns(d, InsertSide::below); }},
                 {u'b', [](CWpDocument& d) { return insertRowsOrColumns(d, InsertSide::right); }},
                 {u'a', [](CWpDocument& d) { return deleteRowsOrColumns(d, Band::rows); }},
                 {u'b', [](CWpDocument& d) { return deleteRowsOrColumns(d, Band::columns); }}};
    for (const auto& edit : edits) {
        std::vector<std::string> looks;
        save({{"document", table}, {"styles", style}}, [&](CWpDocument& document) {
            attachEditor(document);
            CLine& line = LineWith(getFirstLine(document), edit.at);
            // The cell is given as both ends of the range, which selects just this one. Commands
            // for rows and columns take their place from it as well.
            document.m_TableSelection->select(*line.getFrame()->m_pCell, *line.getFrame()->m_pCell);
            EXPECT_TRUE(edit.edit(document));
            // Taken from the model directly after the command, which makes the document itself the
            // measure. The test does not say how a cell should look, but that the reader sees what
            // the user saw.
            looks = LooksOfCells(document);
        });
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*saved);
        // The number in the message is the place of the entry in the list above, as the commands
        // have no names to print.
        EXPECT_EQ(LooksOfCells(*saved), looks) << &edit - edits << bodyOf(path);
    }
}

TEST_F(DocxKeep, BulletsWithASizeOfTheirOwnGrowWithTheirText) {
    // Level and list of an item, used for both paragraphs, so that they are in the same list.
    const std::string item = "<w:numPr>" + Val("ilvl", "0") + Val("numId", "1") + "</w:numPr>";
    // The bullet has a size of 16 half points, which is 8 points, while the text has none of its
    // own. A size from the numbering belongs to the label alone, so a change of the text could
    // pass it by.
    save({{"numbering", "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + Val("numFmt", "bullet") +
                            Val("lvlText", "•") + "<w:rPr>" + Val("sz", "16") +
                            "</w:rPr></w:lvl></w:abstractNum><w:num w:numId='1'>" +
                            Val("abstractNumId", "0") + "</w:num>"},
          {"document", P("a", item) + P("b", item)}},
         [](CWpDocument& document) {
             attachEditor(document);
             editTextAt(document, {getFirstLine(document), 0});
             selectFlow(*document.m_Caret);
             EXPECT_TRUE(setFontSize(document, 480));
         });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    // The first character of the line is the bullet. It has 480 twentieths, that is 24 points,
    // after reading back, so the size in the numbering no longer holds it at 8.
    EXPECT_EQ(saved->getCharAttr(*getFirstLine(*saved)->getChar(0)).size, 480) << bodyOf(path);
}

// Its grid was never computed, and the widths of the cells are only their proportions.
TEST_F(DocxKeep, ACellThatLooksDifferentLeavesTheColumnsAsTheyAre) {
    // A cell with a width of its own, apart from the grid. In this test the two contradict each
    // other.
    const auto cell = [](const char* text, const char* width) {
        return std::string("<w:tc><w:tcPr><w:tcW w:w='") + width + "' w:type='dxa'/></w:tcPr>" + P(text) +
               "</w:tc>";
    };
    // The table is 8000 wide and the grid divides it in half, but the cells ask for 1000 and 3000.
    // Taken as proportions these are a quarter and three quarters.
    const std::string table =
        "<w:tbl><w:tblPr><w:tblW w:w='8000' w:type='dxa'/></w:tblPr><w:tblGrid><w:gridCol w:w='4000'/>"
        "<w:gridCol w:w='4000'/></w:tblGrid>" +
        Row(cell("a", "1000") + cell("b", "3000")) + Row(cell("c", "1000") + cell("d", "3000")) + "</w:tbl>";
    const auto firstWidth = [](CWpDocument& document) {
        return LineWith(getFirstLine(document), u'a').getFrame()->m_pCell->getWidth();
    };
    save({{"document", table + P("e")}}, [&](CWpDocument& document) {
        // A quarter of 8000 is 2000, so the model follows the cells and not the grid, which would
        // give 4000. The check comes before the edit to fix what the test starts from.
        EXPECT_EQ(firstWidth(document), 2000);
        attachEditor(document);
        editTextAt(document, {&LineWith(getFirstLine(document), u'a'), 0});
        CellFormatRecord format;
        format.shading = 0x0000FF;
        EXPECT_TRUE(applyCellFormat(document, format));
    });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    // If the save put the grid in force, or wrote the widths of the edited row in another measure
    // than those of the other row, the first column would come back with another width.
    EXPECT_EQ(firstWidth(*saved), 2000) << bodyOf(path);
}

// Some programs misplace cells without one beside new cells, and add up the grids.
TEST_F(DocxKeep, AllCellsHaveAWidthAndTheTableOneGridOnceAColumnIsInserted) {
    // The same grid is used twice below, in front of the row and behind it. A reader that adds up
    // the grids finds four columns instead of two.
    const std::string grid = "<w:tblGrid><w:gridCol w:w='4000'/><w:gridCol w:w='4000'/></w:tblGrid>";
    // One cell has no properties at all, and the other has two but no width. For the table with a
    // new column, the widths have to be put into both.
    const std::string table =
        "<w:tbl>" + grid +
        Row("<w:tc>" + P("a") + "</w:tc><w:tc><w:tcPr><w:cnfStyle w:val='1'/><w:noWrap/></w:tcPr>" + P("b") +
            "</w:tc>") +
        grid + "</w:tbl>";
    save({{"document", table + P("e")}}, [](CWpDocument& document) {
        attachEditor(document);
        editTextAt(document, {&LineWith(getFirstLine(document), u'a'), 0});
        EXPECT_TRUE(insertRowsOrColumns(document, InsertSide::right));
    });
    const std::string body = bodyOf(path);
    // Three cells with a width each, and a single grid with three columns. If the second grid had
    // stayed, there would be more than three.
    EXPECT_EQ(CountOf(body, "<w:tcW "), 3) << body;
    EXPECT_EQ(CountOf(body, "<w:gridCol "), 3) << body;
    // The cell with the "b" is the last one, so the last width in the body is its own. It has to
    // stand in front of the other property, as the order of the elements in the properties of a
    // cell is fixed in this format.
    EXPECT_LT(body.rfind("<w:tcW "), body.find("<w:noWrap")) << body;
}

TEST_F(DocxKeep, ATableThatLostAColumnNoLongerFillsThePage) {
    // The width is given in fiftieths of a percent, so 5000 means the whole width of the page. As
    // long as the table says that, any cells that are left are stretched to fill it.
    const std::string table =
        "<w:tbl><w:tblPr><w:tblW w:w='5000' w:type='pct'/></w:tblPr><w:tblGrid><w:gridCol w:w='4000'/>"
        "<w:gridCol w:w='4000'/></w:tblGrid>" +
        Row(Cell("a") + Cell("b")) + "</w:tbl>";
    const auto widthOf = [](CWpDocument& document) {
        return LineWith(getFirstLine(document), u'a').getFrame()->m_pCell->getWidth();
    };
    int32_t width = 0;
    save({{"document", table + P("e")}}, [&](CWpDocument& document) {
        attachEditor(document);
        // Measured before the column goes, and compared twice: in the model directly after the
        // command, and in the file that is read back. The second check fails if the saved table
        // still asks for the whole page.
        width = widthOf(document);
        editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
        EXPECT_TRUE(deleteRowsOrColumns(document, Band::columns));
        EXPECT_EQ(widthOf(document), width);
    });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    EXPECT_EQ(widthOf(*saved), width) << bodyOf(path);
}

TEST_F(DocxKeep, TheGapBeforeARowIsAsWideAsTheColumnsAboveIt) {
    // The second row leaves out one column of the grid and says the width of this gap also as a
    // length. Both agree as long as the first column is 2000 wide.
    const std::string table =
        "<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w='2000'/><w:gridCol w:w='2000'/></w:tblGrid>" +
        Row(Cell("a") + Cell("b")) +
        "<w:tr><w:trPr><w:gridBefore w:val='1'/><w:wBefore w:w='2000' w:type='dxa'/></w:trPr>" + Cell("c") +
        "</w:tr></w:tbl>";
    const std::string body = save({{"document", table + P("e")}}, [](CWpDocument& document) {
        attachEditor(document);
        CLine& line = LineWith(getFirstLine(document), u'a');
        editTextAt(document, {&line, 0});
        // The first column becomes 2000 + 300 = 2300 wide. The length in the second row, still
        // 2000, would then contradict the grid.
        EXPECT_TRUE(moveColumnEdge(document, *line.getFrame()->m_pCell, 300));
    });
    // The number of columns left out stays, and the length is dropped, so that the gap is as wide
    // as the grid makes it.
    EXPECT_THAT(body, testing::AllOf(testing::HasSubstr("<w:gridBefore"),
                                     testing::Not(testing::HasSubstr("<w:wBefore"))));
}

TEST_F(DocxKeep, LinksInAnEditedParagraphKeepTheirTips) {
    // A link with any attributes, by a name within the document or by the id of a relationship.
    // The test gives each of its links one attribute that is not part of the target.
    const auto link = [](const std::string& attributes, const std::string& text) {
        return "<w:hyperlink " + attributes + ">" + R(text) + "</w:hyperlink>";
    };
    // The edit is in the second link, but both are in the same paragraph and are written anew
    // together.
    const std::string body = save({{"document", P(link("w:anchor='m' w:tooltip='first'", "a") + R(" and ") +
                                                  link("r:id='hyperlink' w:tgtFrame='_blank'", "b"))},
                                   {"hyperlink", "http://a.example/"}},
                                  TypeBehind(u'b'));
    const std::string whole = "<x>" + body + "</x>";
    // The sources are views into the string that they were made from, which is why the body with
    // its root is put into a variable of its own first.
    const std::vector<XmlSource> links = XmlSource{whole}.descendants("hyperlink");
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(links[0].attribute("w:tooltip"), "first");
    EXPECT_EQ(links[1].attribute("w:tgtFrame"), "_blank");

    // The other half of the rule: a tip belongs to its target. Every field of this document is a
    // link, so the cast to a reference holds, and it would throw if one were not.
    const std::string elsewhere = save(
        {{"document", P(link("r:id='hyperlink' w:tooltip='old'", "a"))}, {"hyperlink", "http://a.example/"}},
        [](CWpDocument& document) {
            for (const auto& field : *document.m_FieldList)
                dynamic_cast<CHyperlink&>(*field).m_strTarget = "http://new.example/";
        });
    // The tip described the old address, so it must not go along to the new one.
    EXPECT_EQ(elsewhere.find("old"), elsewhere.npos) << elsewhere;
}

// In the file it begins in one paragraph and ends in another, one of which may be written anew.
TEST_F(DocxKeep, ALinkByFieldStaysInAllItsParagraphs) {
    // A link written as a field: its code has the address and, behind the switch, the tip. In
    // contrast to a link element, which lies within one paragraph, such a field can reach over
    // several.
    const std::string field =
        FieldSign("begin") +
        "<w:r><w:instrText>HYPERLINK \"http://a.example/\" \\o \"tip\"</w:instrText></w:r>" +
        FieldSign("separate");
    // The link begins in the first paragraph and ends in the third, while the edit is in the
    // fourth, outside of it.
    const std::string whole =
        "<x>" +
        save({{"document", P(field + R("a")) + P("b") + P(R("c") + FieldSign("end")) + P("d")}},
             TypeBehind(u'd')) +
        "</x>";
    // Puts together the text and the tip of each link element. The result has three, one per
    // paragraph, each with the same tip, so the field was divided into links that can each stand
    // in a paragraph of their own.
    std::string links;
    for (const XmlSource& link : XmlSource{whole}.descendants("hyperlink"))
        links += link.child("r").child("t").characters() + std::string(*link.attribute("w:tooltip"));
    EXPECT_EQ(links, "atipbtipctip") << whole;
}

// Its end properties, and what the file has behind the last paragraph.
TEST_F(DocxKeep, ControlsStayWholeAroundAnEditedText) {
    // The control has properties for its end, two paragraphs and a bookmark behind the last of
    // them. That bookmark is within the control but in no paragraph, so it has no line in the
    // model that it could go with.
    const std::string control =
        "<w:sdt><w:sdtPr><w:tag w:val='t'/></w:sdtPr><w:sdtEndPr><w:rPr><w:i/></w:rPr>"
        "</w:sdtEndPr><w:sdtContent>" +
        P("a") + P("b") +
        "<w:bookmarkStart w:id='1' w:name='behind'/><w:bookmarkEnd w:id='1'/>"
        "</w:sdtContent></w:sdt>";
    const std::string body = save({{"document", control + P("c")}}, TypeBehind(u'a'));
    for (const char* kept : {"<w:sdtEndPr", "behind", "<w:bookmarkEnd"})
        EXPECT_NE(body.find(kept), body.npos) << body;
    // Here the edit is behind the element and not in it, so its start tag and the place where it
    // closes have to be as they were, directly behind the "b".
    const std::string named =
        save({{"document", "<w:customXml w:element=\"e\">" + P("a") + P("b") + "</w:customXml>" + P("c")}},
             TypeBehind(u'c'));
    EXPECT_THAT(named, testing::AllOf(testing::StartsWith("<w:customXml w:element=\"e\""),
                                      testing::HasSubstr(P("b") + "</w:customXml>")));
    // A table of contents in a control. Its field ends in a paragraph of its own that has no text,
    // so in the model this paragraph looks empty. It still has to be written, as the field would
    // otherwise stay open.
    const std::string contents =
        "<w:sdt><w:sdtPr><w:tag w:val='t'/></w:sdtPr><w:sdtContent>" +
        P(FieldSign("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>" + FieldSign("separate") + R("a")) +
        P(FieldSign("end")) + "</w:sdtContent></w:sdt>";
    EXPECT_THAT(save({{"document", contents + P("c")}}, TypeBehind(u'c')),
                testing::HasSubstr(P(FieldSign("end")) + "</w:sdtContent></w:sdt>"));
    // Some programs would lose the other entries.
    const std::string withBox = save({{"document", contents + P("c")}}, [](CWpDocument& document) {
        // A box is added first and then anchored at the end of the entry, in front of its
        // paragraph mark. The entry is within the result of the field, so the drawing gets into it
        // too.
        attachEditor(document);
        CFrame& box = *insertObject(document, {ObjectKind::textBox});
        insertText(document, u"box");
        CLine& entry = LineWith(getFirstLine(document), u'a');
        moveAnchor(document, box, {&entry, entry.getCharCount() - 1});
    });
    // Behind the entry comes a field with an own code, and the drawing is between its separator
    // and its end. The box is thus the result of a small field within the large one, and the large
    // one is not interrupted.
    EXPECT_THAT(withBox, testing::ContainsRegex(">a<.*ADDIN.*\"separate\".*<w:pict>.*\"end\""));
}

TEST_F(DocxKeep, ACheckBoxIsTickedAsItsSignSays) {
    // The state of the box is written in two ways: as a value in the properties, here 0, and as
    // the sign in the text. The properties also say which sign means which state, 2612 for the
    // crossed box and 2610 for the empty one.
    const auto box = [](const std::string& content) {
        return "<w:sdt><w:sdtPr><w14:checkbox><w14:checked w14:val='0'/><w14:checkedState w14:val='2612'/>"
               "<w14:uncheckedState w14:val='2610'/></w14:checkbox></w:sdtPr><w:sdtContent>" +
               content + "</w:sdtContent></w:sdt>";
    };
    // The control stands at three levels: around a run, around a whole paragraph and around a
    // cell. The tag with the state is the same each time, but it is reached in a different way
    // when the text is written.
    const std::string places[] = {P(box(R("☐")) + R("b")), box(P("☐")),
                                  "<w:tbl><w:tblPr/>" + Row(box(Cell("☐")) + Cell("b")) + "</w:tbl>"};
    for (const std::string& place : places) {
        // The crossed box and a plain "x" both count as ticked, though the properties name just
        // the first. Putting the empty box in its own place changes nothing.
        for (const char16_t sign : {u'☒', u'x', u'☐'}) {
            const auto replace = [&](CWpDocument& document) {
                for (CTextChar& cell : LineWith(getFirstLine(document), u'☐').m_Chars)
                    if (cell.code == u'☐') cell.code = sign;
            };
            const std::string body = save({{"document", place + P("c")}}, replace);
            // The value 1 in double quotes can only have been written by the save, as the source
            // has 0 in single quotes. It is expected for the two signs that differ from the empty
            // box.
            EXPECT_EQ(CountOf(body, "w14:checked w14:val=\"1\""), sign != u'☐') << body;
        }
    }
}

// The end of the field needs a paragraph, which must not move the table.
TEST_F(DocxKeep, ATableBehindTheEndOfAContentsTableStaysWhereItIs) {
    // Finishes the loading first, as the place of a frame is known only once the pages in front of
    // it are laid out. Used for the edited document and for the one read back.
    const auto placeOf = [](CWpDocument& document) {
        finishLoading(document);
        return BodyFrames(document).at(0)->m_rcFrame.top;
    };
    int32_t place = 0;
    // The field ends in a second paragraph without text, and the table is to go in behind that
    // end. The "b" is the text after it.
    save({{"document", P(FieldSign("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>" +
                         FieldSign("separate") + R("a")) +
                           P(FieldSign("end")) + P("b")}},
         [&](CWpDocument& document) {
             attachEditor(document);
             CLine& last = *LineWith(getFirstLine(document), u'a').getNextLine();
             // The caret is put in front of the mark of the paragraph that ends the field, hence
             // behind the end itself.
             editTextAt(document, {&last, last.getCharCount() - 1});
             ASSERT_TRUE(insertTable(document, 1, 1, 1));
             place = placeOf(document);
         });
    // The two places may differ by 25 twentieths of a point, a little more than one point. A
    // paragraph added in front of the table would push it down by a whole line, which is far more
    // than that.
    EXPECT_NEAR(placeOf(*DocumentOpenByType(path, DocumentType::docx, "")), place, 25);
}

// What touches a control neither changes it nor the texts beside it.
TEST_F(DocxKeep, AControlStaysAsItIsWhateverIsAroundAndWithinIt) {
    // The properties have a flag for a placeholder and a binding, and both are things that an edit
    // within the control would take away. As the edits here are outside, both have to stay.
    const std::string properties = "<w:sdtPr><w:showingPlcHdr/><w:dataBinding w:xpath='/a'/></w:sdtPr>",
                      framed = P("f", "<w:framePr w:w='99' w:hAnchor='margin' w:x='1' w:y='1'/><w:future/>"),
                      table = "<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w='99'/></w:tblGrid>" +
                              Row(Cell("t")) + "</w:tbl>",
                      sectionEnd = "<w:p><w:pPr><w:future/><w:sectPr/></w:pPr></w:p>";
    const auto control = [&](const std::string& content) {
        return "<w:sdt>" + properties + "<w:sdtContent>" + content + "</w:sdtContent></w:sdt>";
    };
    // A bookmark without text, start and end together. It can stand between paragraphs, so it gets
    // in front of a control, behind one, or into it beside a paragraph.
    const auto bookmark = [](const std::string& id) {
        return "<w:bookmarkStart w:id='" + id + "' w:name='m" + id + "'/><w:bookmarkEnd w:id='" + id + "'/>";
    };
    const std::string kept = P("k", "<w:future/>"), mark = bookmark("1"), other = bookmark("2");
    // The cases put at the edges of a control what has no paragraph of its own or is no ordinary
    // one: marks, a table, a framed paragraph, nothing at all, a control in another, and the
    // paragraph that ends a section. In each of them something could be counted to the wrong side
    // of the edge.
    const std::string cases[] = {
        mark + control(kept),       mark + control(table) + P("l", "<w:future/>"),
        control(framed) + kept,     control(mark + kept + other) + kept,
        control("") + kept,         "<w:sdt><w:sdtContent>" + kept + "</w:sdtContent></w:sdt>",
        control(kept) + sectionEnd, control(control(kept)) + other + sectionEnd + kept,
    };
    for (const std::string& text : cases) {
        // Reduces markup to the names of its start tags in their order. Quotes, spaces and
        // attributes do not count, and end tags are left out, so what is compared is which
        // elements there are and in what sequence.
        const auto elements = [](const std::string& body) {
            std::string names;
            for (size_t at = 0; (at = body.find('<', at)) != body.npos; ++at)
                if (body[at + 1] != '/') names += body.substr(at, body.find_first_of(" />", at) - at);
            return names;
        };
        const std::string body = save({{"document", P("a") + text + P("b")}}, TypeBehind(u'a'));
        // The part between the first paragraph and the last: it begins behind the first closing
        // tag, which is 6 characters long, and ends where the last paragraph without attributes
        // opens, which is the "b".
        const size_t start = body.find("</w:p>") + 6, end = body.rfind("<w:p>");
        EXPECT_EQ(elements(body.substr(start, end - start)), elements(text)) << body;
    }
}

// The text comes in steps, and what ends behind a paragraph may come in the next one.
TEST_F(DocxKeep, NothingIsLostWhereOneStepOfReadingEnds) {
    // Each of the 99 rounds has a page break and the end of a section, so the text spans many
    // pages and is read in several steps. A boundary between steps then falls on a control or a
    // section end in many places.
    constexpr int kCount = 99;
    std::string text;
    for (int i = 0; i < kCount; ++i)
        text += "<w:sdt><w:sdtPr><w:tag w:val='t'/></w:sdtPr><w:sdtContent>" +
                P("<w:r><w:t>k</w:t><w:br w:type='page'/><w:t>l</w:t></w:r>", "<w:future/>") +
                "</w:sdtContent></w:sdt><w:p><w:pPr><w:future/><w:sectPr/></w:pPr></w:p>";
    // The edit is at the very beginning. All the rest has to come from the file, though it was
    // read in pieces.
    const std::string body = save({{"document", P("a") + text + P("b")}}, TypeBehind(u'a'));
    const std::string document = "<x>" + body + "</x>";
    const XmlSource whole{document};
    EXPECT_EQ(whole.descendants("sdt").size(), kCount);
    // Each round has the unknown element twice, once in the paragraph of the control and once in
    // that of the section, so 198 are expected. One fewer would mean a paragraph lost at the end
    // of a step, and one more a paragraph taken twice.
    EXPECT_EQ(whole.descendants("future").size(), 2 * kCount);
}

// One paragraph of several that belong together is edited: what it shares with the others stays whole.
TEST_F(DocxKeep, CommentsAndFieldsOverSeveralParagraphsStayWhole) {
    // The reference to a comment is in a run of its own behind the range. The three pieces have to
    // agree on the id, which the helper gives them.
    const std::string reference = "<w:r>" + Comment("commentReference") + "</w:r>";
    // The range begins in the first paragraph and ends in the third. The paragraph between them
    // has no sign of the comment at all, and the field below is built in the same way.
    const std::string comment = P(Comment("commentRangeStart") + R("a")) + P("b") +
                                P(R("c") + Comment("commentRangeEnd") + reference);
    const std::string field =
        P(FieldSign("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>" + FieldSign("separate") + R("a")) +
        P("b") + P(R("c") + FieldSign("end"));
    // Each of the three paragraphs is edited in turn: the one with the beginning, the one in the
    // middle and the one with the end. Whichever is written anew, its neighbours are taken over,
    // and a piece could be written by both or by neither.
    for (const char16_t letter : {u'a', u'b', u'c'}) {
        const std::string commented =
            save({{"document", comment}, {"comments", "<w:comment w:id='4'>" + P("why") + "</w:comment>"}},
                 TypeBehind(letter));
        // The comment keeps one of each of its pieces. The signs of the field are counted further
        // down in both kinds of quotes, as the edited paragraph has the one kind and the kept ones
        // the other.
        for (const char* element : {"commentRangeStart ", "commentRangeEnd ", "commentReference "})
            EXPECT_EQ(CountOf(commented, element), 1) << commented;
        const std::string listed = save({{"document", field}}, TypeBehind(letter));
        for (const char* type : {"begin", "separate", "end"})
            EXPECT_EQ(CountOfValue(listed, type), 1) << listed;
    }
}

// A table of contents in front of its chapters, an index in columns, a cover.
TEST_F(DocxKeep, FieldsAndControlsOverTheEndOfASectionStayWhole) {
    // A paragraph that ends a section, with content if needed. Its section properties stand in its
    // own properties, so it is both text and the end of a section.
    const auto end = [](const std::string& content = "") {
        return "<w:p><w:pPr><w:sectPr><w:vAlign w:val='center'/></w:sectPr></w:pPr>" + content + "</w:p>";
    };
    const std::string begin =
        FieldSign("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>" + FieldSign("separate");
    // In the first text, the end of the section is in a paragraph of its own within the field. In
    // the second, the field begins in a paragraph that ends a section and also ends in one.
    for (const std::string& text : {P(begin + R("a")) + end() + P(FieldSign("end") + R("b")) + P("c"),
                                    P("a") + end(begin) + P("b") + end(FieldSign("end")) + P("c")})
        for (const char16_t letter : {u'a', u'b', u'c'}) {
            const std::string body = save({{"document", text}}, TypeBehind(letter));
            for (const char* type : {"begin", "separate", "end"})
                EXPECT_EQ(CountOfValue(body, type), 1) << body;
            // The count alone would be satisfied by signs in any place. This makes sure that the
            // beginning is still in front of the text that it belongs to.
            EXPECT_LT(body.find("begin"), body.find(">b")) << body;
        }
    // A control with a section end between its two paragraphs. The "c" is behind it, so editing
    // the "c" leaves the control untouched, and the other two letters are within it.
    const std::string cover = "<w:sdt><w:sdtPr><w:dataBinding w:xpath='x'/></w:sdtPr><w:sdtContent>" +
                              P("a") + end() + P("b") + "</w:sdtContent></w:sdt>" + P("c");
    for (const char16_t letter : {u'a', u'b', u'c'}) {
        const std::string body = "<x>" + save({{"document", cover}}, TypeBehind(letter)) + "</x>";
        // The three paragraphs are the "a", the end of the section and the "b". They have to be in
        // one control each time, so the section end must not divide it. The binding stays just
        // when the edit is outside.
        EXPECT_EQ(XmlSource{body}.child("sdt").descendants("p").size(), 3u) << body;
        EXPECT_EQ(CountOf(body, "<w:dataBinding"), letter == u'c') << body;
    }
}

TEST_F(DocxKeep, ABreakAtTheEndOfTheTextStays) {
    // A paragraph with nothing but a page break, at the end of the body. No text follows that the
    // break could be a property of.
    const std::string end = P("<w:r><w:br w:type='page'/></w:r>");
    EXPECT_THAT(save({{"document", P("a") + end}}, TypeBehind(u'a')), testing::HasSubstr(end));
    // The second case has the break in the edited paragraph itself, behind its text. It is counted
    // in both kinds of quotes, as it may be written anew, and it must not get doubled either.
    EXPECT_EQ(
        CountOfValue(save({{"document", P(R("a") + "<w:r><w:br w:type='page'/></w:r>")}}, TypeBehind(u'a')),
                     "page"),
        1);
}

// Each page has its own copy of a header, whose drawings are numbered apart from those of the text.
TEST_F(DocxKeep, DrawingsStayAsTheyAreInAnEditedHeader) {
    // The made-up attribute tells whether the markup of a drawing was kept, and its value which of
    // the two drawings it is. The height is its place in the stack, and a negative number puts it
    // behind the text.
    const auto boxAt = [](const std::string& height, const std::string& future) {
        return "<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect future='" + future +
               "' style='position:absolute;width:9pt;height:9pt;z-index:" + height + "'/></w:pict></w:r>";
    };
    const std::string box = boxAt("5", "7"), behindText = boxAt("-251658230", "8");
    // The same edit with and without taking it back. In the first case the paragraph in the header
    // is written anew with its drawing, and in the second the part has to be as if nothing had
    // happened.
    for (const bool isUndone : {false, true}) {
        save({{"document", P(behindText + R("a")) +
                               "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"},
              {"header1", P(box + R("b"))},
              {"styles",
               "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"}},
             [&](CWpDocument& document) {
                 attachEditor(document);
                 // Place 1 is behind the character that stands for the drawing, so the typed
                 // letter goes between the drawing and the "b".
                 editTextAt(document, {document.m_Pages.getPage(1)->getHeaderFrame()->getFirstLine(), 1});
                 EXPECT_TRUE(insertText(document, u"x"));
                 if (isUndone) document.m_Undo->undo(document);
             });
        const std::string header = ReadXmlPart(OpcPackage(path), "word/header1.xml");
        // The value of the attribute says that the drawing of the header was written from its own
        // markup. If the numbers of the two drawings were mixed up, the "8" of the other one would
        // be here.
        EXPECT_EQ(CountOfValue(header, "7"), 1) << header;
        // The paragraph is found word by word exactly if the edit was undone. The comparison
        // covers both directions, so an edit that did not get into the header fails as well.
        EXPECT_EQ(header.find(P(box + R("b"))) != header.npos, isUndone) << header;
    }
}

TEST_F(DocxKeep, ACopiedDrawingThatIsBroughtToTheFrontHasTheHigherNumber) {
    const std::string body =
        save({{"document", P("<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect "
                             "style='position:absolute;width:9pt;height:9pt;z-index:5'/></w:pict></w:r>" +
                             R("a"))},
              {"styles",
               "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 // The copy is pasted while its original is selected, and then the last frame in
                 // the list, which is the copy, is brought to the front.
                 selectFrame(document, *document.m_Frames.getFirst());
                 EXPECT_TRUE(pasteClip(document, *copyToClip(document)));
                 selectFrame(document, *document.m_Frames.getLast());
                 bringToFront(document);
             });
    EXPECT_EQ(CountOf(body, "z-index:"), 2) << body;
    // Two drawings are in the text, and just one has the number 5 of the source. The copy starts
    // from the same markup, so its number had to be replaced.
    EXPECT_EQ(CountOf(body, "z-index:5"), 1) << body;
}

TEST_F(DocxKeep, TheParagraphThatOnlyEndsASectionIsNotTakenForTheOneBeforeIt) {
    // The second paragraph has no text: its mark is deleted under tracked changes, and it carries
    // the properties of the section. In the model little is left of it, so its properties could be
    // taken for those of the paragraph in front.
    const std::string format = "<w:outlineLvl w:val='3'/>",
                      end =
                          "<w:p><w:pPr><w:rPr><w:del w:id='1' w:author='Ann'/></w:rPr>"
                          "<w:sectPr><w:vAlign w:val='center'/></w:sectPr></w:pPr></w:p>";
    const std::string body = save({{"document", P("a", format) + end + P("b")}}, TypeBehind(u'a'));
    const std::string whole = "<x>" + body + "</x>";
    const std::vector<XmlSource> paragraphs = XmlSource{whole}.children("p");
    ASSERT_EQ(paragraphs.size(), 3u) << body;
    // Each property is looked for in its own paragraph: the level in the first, and the section in
    // the second. The deletion of the mark must not be in the first, as accepting the change would
    // then join the wrong paragraphs.
    EXPECT_TRUE(paragraphs[0].child("pPr").child("outlineLvl")) << body;
    EXPECT_FALSE(paragraphs[0].child("pPr").child("rPr").child("del")) << body;
    EXPECT_TRUE(paragraphs[1].child("pPr").child("sectPr").child("vAlign")) << body;

    // Marks between them may be in a content control that ends there.
    const std::string marks = "<w:bookmarkStart w:id='1' w:name='m'/><w:bookmarkEnd w:id='1'/>",
                      control = "<w:sdt><w:sdtContent>" + P("c") + marks + "</w:sdtContent></w:sdt>",
                      behind = save({{"document", P("a") + control + end + P("b")}}, TypeBehind(u'a'));
    // Now a control with marks at its end comes directly before that paragraph. The tags of the
    // control, the bookmark and the text behind it each have to be there once.
    for (const char* once : {"<w:sdt>", "</w:sdt>", "<w:bookmarkStart ", ">b<"})
        EXPECT_EQ(CountOf(behind, once), 1) << behind;
}

// Whatever the text refers to is in the file: from a table and from deleted text too.
TEST_F(DocxKeep, NotesStayThatNobodyHasTouched) {
    const auto reference = [](const std::string& id) {
        return "<w:r><w:footnoteReference w:id='" + id + "'/></w:r>";
    };
    const auto note = [](const std::string& id) {
        return "<w:footnote w:id='" + id + "'>" + P("note " + id) + "</w:footnote>";
    };
    // The references are where a search through the plain lines of the text would pass them by:
    // one in a cell, and one in a run that is deleted under tracked changes.
    const std::string body = P("a") + "<w:tbl><w:tr><w:tc><w:p>" + reference("2") +
                             "</w:p></w:tc></w:tr></w:tbl><w:p><w:del w:id='9' w:author='A'>" +
                             reference("3") + "</w:del></w:p>" + P("b");
    // The part has three notes but the text refers to two. The one with the number 4 is not
    // referred to from anywhere and is dropped by the save.
    save({{"document", body}, {"footnotes", note("2") + note("3") + note("4")}}, TypeBehind(u'a'));
    const std::string notes = ReadXmlPart(OpcPackage(path), "word/footnotes.xml");
    EXPECT_NE(notes.find("note 2"), notes.npos) << notes;
    EXPECT_NE(notes.find("note 3"), notes.npos) << notes;
    EXPECT_EQ(notes.find("note 4"), notes.npos) << notes;
}

// The text of a paragraph does not show these, and they must not come back as the file had them.
TEST_F(DocxKeep, EditsBesideTheCharactersAreSaved) {
    const std::string linked = "<w:hyperlink r:id='hyperlink'>" + R("a") + "</w:hyperlink>";
    save({{"document", P(linked) + P("b")}, {"hyperlink", "http://old.example/"}}, [](CWpDocument& document) {
        CFieldList& fields = *document.m_FieldList;
        // The id is read before the field is removed, because the removal ends the field. The new
        // one takes over the same id: the marks in the text name the field by it and stay as they
        // are, so not a single character of the paragraph changes.
        const int32_t id = (*fields.begin())->m_nId;
        fields.removeById(id);
        auto link = std::make_unique<CHyperlink>(LinkType::web, "a", "http://new.example/");
        link->m_nId = id;
        fields.append(std::move(link));
    });
    // The address of a link is not in the text of the document but in its list of relationships,
    // so the check is made there.
    const std::string links = ReadXmlPart(OpcPackage(path), "word/_rels/document.xml.rels");
    EXPECT_NE(links.find("new.example"), links.npos) << links;
    EXPECT_EQ(links.find("old.example"), links.npos) << links;

    const std::string table =
        "<w:tbl><w:tblGrid><w:gridCol w:w='900'/></w:tblGrid>" + Row(Cell("a")) + "</w:tbl>";
    const std::string crossed = save({{"document", table + P("b")}}, [](CWpDocument& document) {
        CFrame& frame = *BodyFrames(document).front();
        // A diagonal belongs to the cell and shows in none of its characters. A save that compared
        // just the text would take the table over and lose the line.
        frame.getTable()->getFirstCell()->m_Diagonals.down = CBorderLine{.width = 10};
    });
    // The name stands for the line from the top left to the bottom right, the direction that was
    // set in the model.
    EXPECT_NE(crossed.find("tl2br"), crossed.npos) << crossed;
}

// Frames that the file has in front of their paragraph.
TEST_F(DocxKeep, AFrameThatWasChangedOrDeletedLeavesNoOldCopy) {
    // Frames at different heights have different properties, so the two stay separate frames. Both
    // are anchored in the line of the paragraph that comes after them.
    const auto framed = [](const std::string& text, const std::string& place) {
        return P(text,
                 "<w:framePr w:w='2000' w:hAnchor='page' w:vAnchor='page' w:x='900' w:y='" + place + "'/>");
    };
    const std::string text = framed("one", "900") + framed("two", "5000") + P("a");
    const std::string changed = save({{"document", text}}, [](CWpDocument& document) {
        // The second of the two frames is changed, and the first stays as it was. The old text of
        // the second must not be taken over beside the new one, hence the search for it below.
        CTextCharArray& cells = BodyFrames(document).at(1)->getFirstLine()->m_Chars;
        cells.insertAt(0, {cells.getAt(0)->attrIndex, u'x'});
    });
    EXPECT_NE(changed.find("xtwo"), changed.npos) << changed;
    EXPECT_EQ(changed.find(">two"), changed.npos) << changed;
    const std::string whole = "<x>" + changed + "</x>";
    EXPECT_EQ(XmlSource{whole}.descendants("framePr").size(), 2u) << changed;
    const std::string cut = save({{"document", text}}, [](CWpDocument& document) {
        // The first character of the line is the anchor of the first frame, so removing it takes
        // that frame out of the text. The second frame has its anchor behind it and stays.
        LineWith(getFirstLine(document), u'a').m_Chars.removeAt(0);
    });
    EXPECT_EQ(cut.find(">one"), cut.npos) << cut;
    EXPECT_NE(cut.find(">two"), cut.npos) << cut;
    const std::string marked = save({{"document", text}}, [](CWpDocument& document) {
        const int32_t id = document.m_BookmarkList->create("new").m_nId;
        CTextCharArray& cells = LineWith(getFirstLine(document), u'a').m_Chars;
        // Both marks are put in at place 0, so the one that is inserted last comes to stand in
        // front. The end is therefore put in first and the start second.
        for (const BookmarkSubKind kind : {kBookmarkEnd, kBookmarkStart})
            cells.insertAt(0, BookmarkMark(id, kind));
    });
    EXPECT_NE(marked.find("\"new\""), marked.npos) << marked;

    // Of two paragraphs, the first is deleted with its frame, and the other changed.
    const std::string next = framed("one", "900") + P("a") + framed("two", "5000") + P("b");
    const std::string left = save({{"document", next}}, [](CWpDocument& document) {
        attachEditor(document);
        CLine* first = getFirstLine(document);
        // From the beginning of the first line, with the anchor of its frame, to the beginning of
        // the next text. The selection thus has the first paragraph and its frame, and the second
        // frame stays with the paragraph that follows.
        document.m_Caret->select({first, 0}, {&LineWith(first, u'b'), 0});
        EXPECT_TRUE(deleteSelection(document));
        // The paragraph that is left is changed as well, so it is written anew together with what
        // stands in front of it in the file. That is where the deleted frame could come back.
        TypeBehind(u'b')(document);
    });
    EXPECT_EQ(left.find(">one"), left.npos) << left;
    EXPECT_NE(left.find(">two"), left.npos) << left;
}

// The parts of a file may each count from the start.
// The model knows neither "print" nor "locked". Lists are numbered anew only where they are counted.
TEST_F(DocxKeep, AnEditedDrawingKeepsWhatTheModelDoesNotKnow) {
    // The text of the box has two paragraphs. The first has an unknown property, and the second
    // names a list that the file does not define.
    const std::string text = "<w:txbxContent>" + P("ab", "<w:future w:val='7'/>") +
                             P("c", "<w:numPr><w:numId w:val='1'/></w:numPr>") + "</w:txbxContent>";
    // Builds the same box as a rectangle or as a shape of a given type. The offset of 9 points and
    // the width of 90 points are what the moved and the resized case start from.
    const auto vmlOf = [&](const std::string& element, const std::string& type) {
        return "<w:pict><v:" + element + " xmlns:v='urn:schemas-microsoft-com:vml' print='f'" + type +
               " style='position:absolute;margin-left:9pt;width:90pt;height:60pt'><v:textbox>" + text +
               "</v:textbox></v:" + element + "></w:pict>";
    };
    const std::string vml = vmlOf("rect", "");
    // Only the first drawing of a document defines the type of its shapes.
    const std::string types =
        "<w:r><w:pict><v:shapetype xmlns:v='urn:schemas-microsoft-com:vml' id='_x0000_t202'/></w:pict></w:r>";
    const std::string typed = vmlOf("shape", " type='#_x0000_t202'");
    // The same text in the newer vocabulary. There, the drawing keeps "locked" where the older one
    // has "print", and both serve as the sign that the rest of the markup is still that of the
    // file.
    const std::string drawing = ShapeDrawing("<wps:txbx>" + text + "</wps:txbx>");
    const std::string alternatives =
        "<mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'>"
        "<mc:Choice Requires='wps'>" +
        drawing +
        "</mc:Choice><mc:Fallback><w:pict><v:shape xmlns:v='urn:schemas-microsoft-com:vml' "
        "type=\"#_x0000_t202\"/></w:pict></mc:Fallback></mc:AlternateContent>";
    // This is a view into the drawing, not a copy, so the string with the drawing has to live as
    // long as it is used.
    const std::string_view place = XmlSource{drawing}.descendants("positionH").front().text;
    // Here not the whole drawing but its horizontal position comes in two forms. The choice is for
    // a still newer vocabulary, and the fallback is the position that was cut out of the drawing,
    // with its offset of 127000.
    const std::string inAlternatives =
        "<mc:AlternateContent><mc:Choice Requires='wp14'><wp:positionH/></mc:Choice>"
        "<mc:Fallback>" +
        std::string(place) + "</mc:Fallback></mc:AlternateContent>";
    // Puts the two forms in place of the plain position and cuts off the start of the tag, as that
    // is written again here with the two further namespaces that the new piece needs.
    const std::string relative =
        "<w:drawing xmlns:wp14='http://schemas.microsoft.com/office/word/2010/wordprocessingDrawing' "
        "xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006' " +
        Replaced(drawing, place, inAlternatives).substr(std::string_view("<w:drawing ").size());
    // The first frame that has text of its own. It is looked up anew in each edit, and the
    // document must have one, since the result of the search is used without a test.
    const auto boxOf = [](CWpDocument& document) -> CFrame& {
        return *std::ranges::find_if(document.m_Frames,
                                     [](const CFrame& frame) { return frame.getTextBody(); });
    };
    // Types between the two letters of the first paragraph in the box, which makes "axb". The
    // characters are changed without a command, so the frame is marked as changed by hand.
    const Edit type = [&](CWpDocument& document) {
        CLine& line = *boxOf(document).getFirstLine();
        line.m_Chars.insertAt(1, {line.getChar(0)->attrIndex, u'x'});
        boxOf(document).setModified();
    };
    // 200 twentieths to the right are 10 points. In the older vocabulary the offset goes from 9 to
    // 19 points, and in the newer from 127000 to 127000 + 200 * 635 = 254000.
    const Edit move = [&](CWpDocument& document) {
        selectFrame(document, boxOf(document));
        EXPECT_TRUE(moveSelectedFrames(document, *boxOf(document).m_pPage, {200, 0}));
    };
    // A width of 4000 is 200 points, or 4000 * 635 = 2540000 in the newer vocabulary. Both forms
    // are in the table of cases.
    const Edit resize = [&](CWpDocument& document) {
        selectFrame(document, boxOf(document));
        EXPECT_TRUE(setSelectedFrameSize(document, 4000, -1));
    };
    // The members are references to the strings and edits above, so nothing is copied, and these
    // have to be declared before the list and live as long as it does.
    const struct {
        const std::string& markup;
        const Edit& edit;
        const char* kept;
        const char* changed;
    } cases[] = {
        {vml, type, " print=\"f\"", ">axb<"},           {vml, move, " print=\"f\"", ";margin-left:19pt;"},
        {vml, resize, " print=\"f\"", ";width:200pt;"}, {drawing, type, " locked=\"1\"", ">axb<"},
        {drawing, move, " locked=\"1\"", ">254000<"},   {drawing, resize, " locked=\"1\"", " cx=\"2540000\""},
        {alternatives, type, " locked=\"1\"", ">axb<"}, {typed, type, " print=\"f\"", ">axb<"},
        {relative, type, ">127000<", ">axb<"},
    };
    for (const auto& [markup, edit, kept, changed] : cases) {
        // A paragraph that just defines a type of shapes comes first, as the typed case refers to
        // it. The box is in a run beside ordinary text.
        const std::string body = save(
            {{"document", P(types) + P("<w:r>" + markup + "</w:r>" + R("beside"))},
             {"styles",
              "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"}},
            edit);
        EXPECT_THAT(body, testing::AllOf(testing::HasSubstr(kept), testing::HasSubstr(changed)));
        // There is one text of a box in the saved body, also where the source has a choice and a
        // fallback. It still has two paragraphs, and the first of them has its unknown property,
        // even if the box was only moved.
        const std::vector<XmlSource> texts = XmlSource{body}.descendants("txbxContent");
        ASSERT_EQ(texts.size(), 1u) << changed;
        const std::vector<XmlSource> paragraphs = texts.front().children("p");
        ASSERT_EQ(paragraphs.size(), 2u) << changed;
        EXPECT_TRUE(paragraphs.front().child("pPr").child("future")) << changed;
    }
}

TEST_F(DocxKeep, AnUndoneEditInABoxLeavesItsDrawingAsItIs) {
    // The drawing is in a choice, and the fallback has markup with a made-up attribute. Both
    // together are one string, as the whole paragraph is expected to come back word by word.
    const std::string box = P(
        "<w:r><mc:AlternateContent "
        "xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'><mc:Choice Requires='wps'>" +
        ShapeDrawing("<wps:txbx><w:txbxContent>" + P("b") + "</w:txbxContent></wps:txbx>") +
        "</mc:Choice><mc:Fallback><w:pict future='7'/></mc:Fallback></mc:AlternateContent></w:r>");
    // Once nothing but the undone edit happens, and once another paragraph is edited after it. In
    // both cases the paragraph with the box is as it was.
    for (const bool isBesideEdit : {false, true}) {
        const std::string body = save({{"document", box + P("a")}}, [&](CWpDocument& document) {
            attachEditor(document);
            for (const CFrame& frame : document.m_Frames)
                if (frame.getTextBody()) editTextAt(document, {frame.getFirstLine(), 1});
            // The letter is typed behind the "b" in the box and taken back at once. The box has
            // then been changed twice but has its old text, and it has to be treated as unchanged.
            EXPECT_TRUE(insertText(document, u"x"));
            document.m_Undo->undo(document);
            if (isBesideEdit) TypeBehind(u'a')(document);
        });
        EXPECT_THAT(body, testing::HasSubstr(box));
    }
}

TEST_F(DocxKeep, ABoxWhoseTextIsTurnedOrAlignedIsSavedSoUntilThatIsUndone) {
    const std::string box =
        P("<w:r>" + ShapeDrawing("<wps:txbx><w:txbxContent>" + P("b") + "</w:txbxContent></wps:txbx>") +
          "</w:r>");
    // The strings are the values that the two settings have in the style of the older vocabulary,
    // though the source has the shape in the newer one.
    const struct {
        std::function<bool(CWpDocument&)> change;
        const char* saved;
    } cases[] = {
        {[](CWpDocument& document) { return setFrameTextDirection(document, kBottomToTop); },
         "bottom-to-top"},
        {[](CWpDocument& document) { return setFrameVerticalAlignment(document, TextAnchor::bottom); },
         "v-text-anchor:bottom"},
    };
    for (const auto& [change, saved] : cases)
        for (const bool isUndone : {false, true}) {
            const std::string body = save({{"document", box + P("a")}}, [&](CWpDocument& document) {
                attachEditor(document);
                for (const CFrame& frame : document.m_Frames)
                    if (frame.getTextBody()) editTextAt(document, {frame.getFirstLine(), 0});
                // The command works on the frame at the caret, which the loop before has put into
                // the box.
                EXPECT_TRUE(change(document));
                if (isUndone) document.m_Undo->undo(document);
            });
            // With the change, its value has to be in the body, and after undoing it, the whole
            // paragraph as in the source. The two results exclude each other, as the source has
            // neither value.
            EXPECT_THAT(body, testing::HasSubstr(isUndone ? box : saved));
        }
}

TEST_F(DocxKeep, AMovedShapeWithoutTextStaysInItsVocabulary) {
    // The shape gets no content, so there is no text that would have to be written in the box. It
    // has a style for the document's paragraphs, so that these have something to refer to.
    const std::string body =
        save({{"document", P("<w:r>" + ShapeDrawing("") + "</w:r>" + R("a"))},
              {"styles",
               "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"}},
             [](CWpDocument& document) {
                 // Without text, the shape cannot be found as in the tests with boxes, so it is
                 // searched by its drawing object.
                 CFrame& shape = *std::ranges::find_if(
                     document.m_Frames, [](const CFrame& frame) { return frame.getDrawObject(); });
                 selectFrame(document, shape);
                 EXPECT_TRUE(moveSelectedFrames(document, *shape.m_pPage, {200, 0}));
             });
    // 127000 + 200 * 635 = 254000. The attribute shows that the markup of the drawing was kept and
    // that just the number in it was replaced.
    EXPECT_THAT(body, testing::AllOf(testing::HasSubstr(" locked=\"1\""), testing::HasSubstr(">254000<")));
}

TEST_F(DocxKeep, APageBreakWithinAParagraphStaysThereWhenItIsWrittenAnew) {
    // One paragraph in the file with a break between its two letters. In the model, the text
    // behind the break begins on another page, so it may be more than one line there.
    const std::string broken = P(R("a") + "<w:r><w:br w:type='page'/></w:r>" + R("b"));
    for (const char16_t edited : {u'a', u'b'}) {
        const std::string body = save({{"document", P("c") + broken + P("d")}}, TypeBehind(edited));
        const std::string whole = "<w:body>" + body + "</w:body>";
        const std::vector<XmlSource> paragraphs = XmlSource{whole}.children("p");
        // The part behind the break must not become a paragraph of its own, so there are still
        // three, and the middle one has the break once, whichever side of it was edited.
        ASSERT_EQ(paragraphs.size(), 3u) << body;
        EXPECT_EQ(paragraphs[1].descendants("br").size(), 1u);
    }
    const Edit divide = [](CWpDocument& document) {
        attachEditor(document);
        // A paragraph mark is typed directly behind the break. That leaves the "a" in one
        // paragraph, the break in a second and the "b" in a third.
        editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
        EXPECT_TRUE(insertText(document, u"\n"));
    };
    EXPECT_EQ(CountOf(save({{"document", broken}}, divide), "</w:p>"), 3);  // an empty one is its own
}

// Most of them stay in text that is taken over word by word.
TEST_F(DocxKeep, DrawingsLieOnEachOtherAsTheUserHasLeftThem) {
    // The width tells the drawings apart later on, and the height is the place in the stack that
    // the file gives them.
    const auto vml = [](const std::string& width, const std::string& height) {
        return "<w:r><w:pict xmlns:v='urn:schemas-microsoft-com:vml'><v:rect "
               "style='position:absolute;width:" +
               width + "pt;height:9pt;z-index:" + height + "'/></w:pict></w:r>";
    };
    // The same in the newer vocabulary. Four zeros are added to the width, so "10" becomes 100000.
    // A drawing behind the text is marked by a flag here, and not by a negative number.
    const auto drawingMl = [](const std::string& width, const std::string& height, bool isBehindText) {
        return "<w:r><w:drawing "
               "xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
               "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
               "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape'>"
               "<wp:anchor behindDoc='" +
               std::to_string(isBehindText) + "' relativeHeight='" + height + "'><wp:extent cx='" + width +
               "0000' cy='90000'/><wp:wrapNone/><a:graphic>" +
               "<a:graphicData><wps:wsp><wps:spPr><a:xfrm><a:off x='0' y='0'/><a:ext cx='" + width +
               "0000' cy='90000'/></a:xfrm><a:prstGeom prst='rect'/></wps:spPr></wps:wsp></a:graphicData>"
               "</a:graphic></wp:anchor></w:drawing></w:r>";
    };
    // Lists the frames by their widths in the order in which the document has them, with a minus
    // sign for those behind the text. One comparison thus covers which drawing is where and on
    // which side of the text it is.
    const auto widthsIn = [](CWpDocument& document) {
        std::vector<int32_t> widths;
        for (const CFrame& frame : document.m_Frames)
            widths.push_back(frame.m_bBehindText ? -frame.m_rcFrame.width() : frame.m_rcFrame.width());
        return widths;
    };
    using Change = bool (*)(CWpDocument&);
    // The caret is put into the text first, so that the box is not inserted into a drawing that is
    // selected. The editing is reset afterwards, and the comma makes the expression true whatever
    // the reset gives back.
    constexpr Change kNew = [](CWpDocument& document) {
        editTextAt(document, {getFirstLine(document), 0});
        return insertObject(document, {ObjectKind::textBox}) && (resetEditState(document), true);
    };
    constexpr Change kNewBetween = [](CWpDocument& document) {
        if (!kNew(document)) return false;
        CFrameList& frames = document.m_Frames;
        // The frame below the new one is found before the new one is unlinked, while it is still
        // its neighbour. Putting the new one in front of it in the list makes it the last but one,
        // so it needs a number between two that are there.
        CFrame* below = frames.getLast()->getPrevInList();
        return frames.insertBefore(below, frames.unlink(*frames.getLast())) != nullptr;
    };
    constexpr Change kCopy = [](CWpDocument& document) { return pasteClip(document, *copyToClip(document)); };
    // The difference between the numbers of neighbours. With 1024 there is room for a drawing in
    // between, with 1 there is none, and with 0 all three have the same number and are ordered by
    // their place in the text alone.
    for (const std::string step : {"1024", "1", "0"})
        for (const auto& [name, change] : {std::pair<const char*, Change>{"new", kNew},
                                           {"new between", kNewBetween},
                                           {"front", bringToFront},
                                           {"from behind", bringToFront},
                                           {"forward", bringForward},
                                           {"back", sendToBack},
                                           {"copy", kCopy}}) {
            // For the third drawing and a step of 1024 this gives 251658240 + 2 * 1024 =
            // 251660288.
            const auto height = [&](int times) {
                return std::to_string(251658240 + times * std::stoi(step));
            };
            for (const bool isVml : {true, false}) {
                const bool isBehind = name == std::string("from behind");
                // In the case "from behind", the first drawing lies behind the text in the file
                // and is then brought to the front. In all other cases the three lie in front of
                // the text in the order of the numbers.
                const auto shape = [&](const char* width, int32_t place) {
                    const bool isThis = isBehind && place == 0;
                    return isVml ? vml(width, isThis ? "-251658240" : height(place))
                                 : drawingMl(width, height(place), isThis);
                };
                std::vector<int32_t> before;
                const std::string body =
                    save({{"document", P(shape("10", 0) + shape("20", 1) + shape("30", 2)) + P("a")},
                          {"styles",
                           "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name "
                           "w:val='Normal'/></w:style>"}},
                         [&](CWpDocument& document) {
                             attachEditor(document);
                             // The first in the list is the lowest one, so bringing it forward or
                             // to the front has an effect each time.
                             selectFrame(document, *document.m_Frames.getFirst());
                             EXPECT_TRUE(change(document)) << name;
                             before = widthsIn(document);
                         });
                const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
                finishLoading(*saved);
                // What is compared is the order that the user has left and the one that a reader
                // finds. The numbers that the save chooses for it are free.
                EXPECT_EQ(widthsIn(*saved), before) << name << ' ' << step << ' ' << isVml;
                // At least the three drawings of the source are still in the vocabulary that they
                // came in. Those that a command adds may be written in another, so there can be
                // more, but not fewer.
                EXPECT_GE(CountOf(body, isVml ? "<v:rect" : "<a:prstGeom"), 3) << name << body;
            }
        }
}

TEST_F(DocxKeep, AGroupKeepsItsDrawingWhenItIsMovedOrItsTextEdited) {
    // A shape within a group: its place and size are in the coordinates of the group. It has an
    // effect, and its text has an unknown property, so that both the drawing and the text of each
    // member can be checked.
    const auto box = [](const std::string& text, const std::string& place) {
        return "<wps:wsp><wps:spPr><a:xfrm><a:off x='" + place +
               "' y='0'/><a:ext cx='900000' cy='600000'/></a:xfrm><a:prstGeom "
               "prst='rect'/><a:effectLst><a:glow "
               "rad='9'/></a:effectLst></wps:spPr><wps:txbx><w:txbxContent>" +
               P(text, "<w:future w:val='7'/>") + "</w:txbxContent></wps:txbx></wps:wsp>";
    };
    // The size of the group and that of its inner coordinates are the same, so lengths within it
    // are not scaled at first. The two boxes are at 0 and 1100000.
    const std::string group =
        "<w:r><w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
        "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape' "
        "xmlns:wpg='http://schemas.microsoft.com/office/word/2010/wordprocessingGroup'><wp:anchor>"
        "<wp:extent cx='2000000' cy='600000'/><wp:wrapNone/><a:graphic><a:graphicData><wpg:wgp><wpg:grpSpPr>"
        "<a:xfrm><a:off x='0' y='0'/><a:ext cx='2000000' cy='600000'/><a:chOff x='0' y='0'/><a:chExt "
        "cx='2000000' cy='600000'/></a:xfrm></wpg:grpSpPr>" +
        box("one", "0") + box("two", "1100000") +
        "</wpg:wgp></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>";
    const auto groupOf = [](CWpDocument& document) -> CFrame& {
        return *std::ranges::find_if(document.m_Frames,
                                     [](const CFrame& frame) { return frame.getChildren(); });
    };
    // The last child is the second box, where the "x" makes "txwo". The line is changed directly,
    // so the frame of the child, and not the group, is marked as changed.
    const Edit type = [&](CWpDocument& document) {
        CFrame& second = *groupOf(document).getChildren()->getLast();
        CLine& line = *second.getFirstLine();
        line.m_Chars.insertAt(1, {line.getChar(0)->attrIndex, u'x'});
        second.setModified();
    };
    const Edit move = [&](CWpDocument& document) {
        selectFrame(document, groupOf(document));
        EXPECT_TRUE(moveSelectedFrames(document, *groupOf(document).m_pPage, {200, 0}));
    };
    // A width of 6300 is 6300 * 635 = 4000500 in the units of the file.
    const Edit resize = [&](CWpDocument& document) {
        selectFrame(document, groupOf(document));
        EXPECT_TRUE(setSelectedFrameSize(document, 6300, -1));
    };
    for (const auto& [edit, changed] :
         {std::pair(type, ">txwo<"), {move, ">two<"}, {resize, "cx=\"4000500\""}}) {
        const std::string body = save(
            {{"document", P(group + R("beside"))},
             {"styles",
              "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/></w:style>"}},
            edit);
        const std::string whole = "<x>" + body + "</x>";
        // Both effects and both unknown properties are there, so neither member was drawn anew
        // from the model, also not the one whose text was edited.
        EXPECT_EQ(XmlSource{whole}.descendants("glow").size(), 2u) << body;
        EXPECT_EQ(XmlSource{whole}.descendants("future").size(), 2u) << body;
        // Without its first letter, the text of the second box is found in both forms, "two" and
        // "txwo". The members keep their order in each case.
        EXPECT_LT(body.find(">one<"), body.find("wo<")) << body;
        // The size of the members is still 900000, even when the group gets twice as wide. Their
        // lengths count in the inner coordinates of the group, so it is enough to change the outer
        // size.
        EXPECT_THAT(body, testing::AllOf(testing::HasSubstr(changed), testing::HasSubstr("cx=\"900000\"")));
    }
}

TEST_F(DocxKeep, AMovedPictureKeepsItsEffectsAndTheAlignmentThatIsLeft) {
    // The picture has no offsets but is aligned, to the right margin and to the top one. A move
    // can leave one of the two in force.
    const std::string picture =
        "<w:r><w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
        "xmlns:pic='http://schemas.openxmlformats.org/drawingml/2006/picture'><wp:anchor>"
        "<wp:positionH relativeFrom='margin'><wp:align>right</wp:align></wp:positionH>"
        "<wp:positionV relativeFrom='margin'><wp:align>top</wp:align></wp:positionV>"
        "<wp:extent cx='914400' cy='914400'/><wp:wrapNone/><a:graphic><a:graphicData><pic:pic><pic:blipFill>"
        "<a:blip r:embed='image'/></pic:blipFill><pic:spPr><a:effectLst><a:softEdge rad='9'/></a:effectLst>"
        "</pic:spPr></pic:pic></a:graphicData></a:graphic></wp:anchor></w:drawing></w:r>";
    // The image part has no real picture in it, which does not matter here, as it is about the
    // place and the effect.
    const std::string body =
        save({{"document", P(picture + R("beside"))}, {"image", "no picture"}}, [](CWpDocument& document) {
            CFrame& frame = *document.m_Frames.getFirst();
            selectFrame(document, frame);
            // Down by 1000 and not to the side. The vertical alignment has to give way to an
            // offset, 1000 * 635 = 635000 from the margin, and the horizontal one stays as it is.
            EXPECT_TRUE(moveSelectedFrames(document, *frame.m_pPage, {0, 1000}));
        });
    EXPECT_THAT(body,
                testing::AllOf(testing::HasSubstr("softEdge"), testing::HasSubstr(">right<"),
                               testing::Not(testing::HasSubstr(">top<")), testing::HasSubstr(">635000<")));
}

TEST_F(DocxKeep, AMovedOrResizedDiagramStaysADiagram) {
    // The drawing has no shapes of its own, just references to the parts with the data. What the
    // model shows as a group comes from another part, and writing it out would make loose shapes
    // of the diagram.
    const std::string diagram =
        "<w:r><w:drawing xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
        "xmlns:dgm='http://schemas.openxmlformats.org/drawingml/2006/diagram'><wp:anchor>"
        "<wp:positionH relativeFrom='column'><wp:posOffset>0</wp:posOffset></wp:positionH>"
        "<wp:extent cx='2000000' cy='600000'/><wp:wrapNone/><a:graphic><a:graphicData>"
        "<dgm:relIds r:dm='diagramData1'/></a:graphicData></a:graphic></wp:anchor>"
        "</w:drawing></w:r>";
    const auto selectGroup = [](CWpDocument& document) -> CFrame& {
        // Selects the group and gives it back, so that an edit can also ask for its page. In the
        // case of resizing, the selection alone is needed.
        CFrame& group =
            *std::ranges::find_if(document.m_Frames, [](const CFrame& frame) { return frame.getChildren(); });
        selectFrame(document, group);
        return group;
    };
    const Edit move = [&](CWpDocument& document) {
        EXPECT_TRUE(moveSelectedFrames(document, *selectGroup(document).m_pPage, {200, 0}));
    };
    const Edit resize = [&](CWpDocument& document) {
        selectGroup(document);
        EXPECT_TRUE(setSelectedFrameSize(document, 6300, -1));
    };
    // The offset starts at 0, so a move of 200 gives 200 * 635 = 127000, and the width of 6300
    // gives 4000500.
    for (const auto& [edit, changed] : {std::pair(move, ">127000<"), {resize, "cx=\"4000500\""}}) {
        // The data part names the drawing part by its id, and there is the single shape that the
        // group is made of. If it were missing, there would be no group to select.
        const std::string body =
            save({{"document", P(diagram + R("beside"))},
                  {"diagramData1", "<dataModelExt relId='diagramDrawing1'/>"},
                  {"diagramDrawing1",
                   "<spTree><sp><spPr><xfrm><off x='0' y='0'/><ext cx='900000' cy='600000'/></xfrm>"
                   "<prstGeom prst='rect'/></spPr></sp></spTree>"},
                  {"styles",
                   "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name "
                   "w:val='Normal'/></w:style>"}},
                 edit);
        EXPECT_THAT(body, testing::AllOf(testing::HasSubstr("<dgm:relIds"), testing::HasSubstr(changed)));
    }
}

TEST_F(DocxKeep, IdsOfOtherPartsAreNotTakenForThoseOfTheText) {
    // The same id, 0, is used in the text and in the header, with different names. Each part
    // counts its bookmarks for itself, so an id means something only within its part.
    const auto marked = [](const std::string& name, const std::string& text) {
        return P("<w:bookmarkStart w:id='0' w:name='" + name + "'/>" + R(text) + "<w:bookmarkEnd w:id='0'/>");
    };
    const std::string body =
        save({{"document", marked("chapter", "a") +
                               "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"},
              {"header1", marked("top", "b")}},
             TypeBehind(u'a'));
    // The paragraph in the text is written anew with its bookmark, and the name has to be the one
    // from the text, not "top" from the header.
    EXPECT_NE(body.find("\"chapter\""), body.npos) << body;

    // These two notes are the lines that separate notes from the text. The text does not refer to
    // them, but they take up the ids 0 and 1.
    const std::string separators =
        "<w:footnote w:type='separator' w:id='0'><w:p/></w:footnote>"
        "<w:footnote w:type='continuationSeparator' w:id='1'><w:p/></w:footnote>";
    save({{"document", P("a")}, {"footnotes", separators}}, [](CWpDocument& document) {
        word::NoteTexts notes(document, NoteKind::footnote);
        // A copy of the paragraph mark, not a reference, as the characters of this line are
        // changed further down. It gives the new text its format and its end.
        CTextChar mark = *getFirstLine(document)->getLastChar();
        CTextCharArray cells;
        cells.add({mark.attrIndex, u'n'});
        cells.add(mark);
        CLineList text;
        text.append(std::make_unique<CLine>(cells));
        // Adding the text of the note returns the character that refers to it, which goes to the
        // beginning of the line. The texts are put into the document after that, in one piece.
        getFirstLine(document)->m_Chars.insertAt(0, notes.add(text, document.getCharAttr(mark)));
        appendFootnoteText(document, notes.text());
    });
    const std::string notes = ReadXmlPart(OpcPackage(path), "word/footnotes.xml");
    std::set<int64_t> ids;
    for (const XmlSource& note : XmlSource::RootOf(notes).children("footnote"))
        ids.insert(note.number("w:id"));
    // Three different ids: those of the two separators and one for the new note. If the new note
    // had been given 0 or 1, the set would have just two.
    EXPECT_EQ(ids.size(), 3u) << notes;
}

TEST_F(DocxKeep, WhatIsWrittenForTheSecondReferenceToANoteStays) {
    // Two references with the same id, so the file has one note for both. The model can have a
    // text for each of them.
    const std::string reference = "<w:r><w:footnoteReference w:id='2'/></w:r>";
    const std::string body = save({{"document", P(reference + R("a")) + P(reference + R("b"))},
                                   {"footnotes", "<w:footnote w:id='2'>" + P("first") + "</w:footnote>"}},
                                  [](CWpDocument& document) {
                                      // Changes the text that belongs to the second reference. The
                                      // letter goes in behind the "f", which is at place 1, as
                                      // there is a character in front of it.
                                      CTextCharArray& cells =
                                          findNoteLine(document, NoteKind::footnote, 2)->m_Chars;
                                      cells.insertAt(2, {cells.getAt(1)->attrIndex, u'x'});
                                  });
    const std::string notes = ReadXmlPart(OpcPackage(path), "word/footnotes.xml");
    // Both forms have to be in the part now, the old one for the first reference and the edited
    // one for the second.
    EXPECT_NE(notes.find(">first<"), notes.npos) << notes;
    EXPECT_NE(notes.find(">fxirst<"), notes.npos) << notes;
    const std::string whole = "<x>" + body + "</x>";
    const std::vector<XmlSource> references = XmlSource{whole}.descendants("footnoteReference");
    ASSERT_EQ(references.size(), 2u);
    // With one id for both, one of the two texts could not be reached any more.
    EXPECT_NE(references[0].number("w:id"), references[1].number("w:id")) << body;
}

// The field would need a paragraph of its own to begin or end in.
TEST_F(DocxKeep, ATableAtTheEndsOfAFieldIsBesideIt) {
    const std::string start =
        FieldSign("begin") + "<w:r><w:instrText>TOC</w:instrText></w:r>" + FieldSign("separate");
    // The three cases: in front of a field that begins its paragraph, in front of one that has
    // text before it, and behind one with text after it. The outline says where the table is to be
    // in the file read back.
    const struct {
        std::string text;
        char16_t letter;  // in front of which the caret is, or behind
        bool isBehind;
        const char* outline;
    } cases[] = {{P(start + R("ab")) + P(R("c") + FieldSign("end")), u'a', false, "x|{[|]}|ab|c|"},
                 {P(R("y") + start + R("ab") + FieldSign("end")), u'a', false, "x|y|{[|]}|ab|"},
                 {P(start + R("ab") + FieldSign("end") + R("c")), u'b', true, "x|ab|{[|]}|c|"}};
    for (const auto& each : cases) {
        save({{"document", P("x") + each.text}}, [&](CWpDocument& document) {
            attachEditor(document);
            CLine& line = LineWith(getFirstLine(document), each.letter);
            int32_t place = 0;
            while (line.getChar(place)->code != each.letter) ++place;
            // The truth value counts as 0 or 1, so the caret is in front of the letter or behind
            // it. The letter is the first or the last of the result, which makes this the edge of
            // the field.
            editTextAt(document, {&line, place + each.isBehind});
            ASSERT_TRUE(insertTable(document, 1, 1, 1));
        });
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*saved);
        // In the second and third cases the paragraph is divided, with the table between the two
        // parts. The text of the field is in one piece on its side of the table, and no empty
        // paragraph is added.
        EXPECT_EQ(Outline(*saved), each.outline);
    }
}

TEST_F(DocxKeep, TheLastLetterOfACommentedTextGoesWithoutTheNoteBehindIt) {
    // The comment covers a letter and the reference to a note behind it. Once the letter is
    // deleted, the note is all that is left in its range.
    const std::string body =
        save({{"document",
               P(Comment("commentRangeStart") + R("a") + "<w:r><w:footnoteReference w:id='1'/></w:r>" +
                 Comment("commentRangeEnd") + "<w:r>" + Comment("commentReference") + "</w:r>" + R("b"))},
              {"footnotes", "<w:footnote w:id='1'>" + P("n") + "</w:footnote>"},
              {"comments", "<w:comment w:id='4' w:author='Ann'>" + P("c") + "</w:comment>"}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 CLine& line = *getFirstLine(document);
                 int32_t place = 0;
                 while (line.getChar(place)->code != u'a') ++place;
                 editTextAt(document, {&line, place});
                 // Deletes the character behind the caret, which is the "a". The comment has no
                 // letters then, but neither it nor the note was what the user deleted.
                 deleteChar(document, Side::after);
             });
    EXPECT_THAT(body, testing::Not(testing::HasSubstr(">a<")));
    EXPECT_THAT(body, testing::HasSubstr("<w:footnoteReference"));
    EXPECT_THAT(body, testing::HasSubstr("<w:commentReference"));
}

// All the others get new numbers then.
TEST_F(DocxKeep, NotesBehindADeletedOneStayAsTheyAre) {
    // Each paragraph has a note and an unknown property in front of its text. The property shows
    // later that the paragraph was not written anew.
    const auto reference = [](const char* id, const char* text) {
        return P(std::string("<w:r><w:footnoteReference w:id='") + id + "'/></w:r>" + R(text),
                 "<w:future w:val='7'/>");
    };
    std::string notes;
    for (const char* id : {"2", "3", "4"})
        notes += std::string("<w:footnote w:id='") + id + "'>" +
                 P(id[0] == '2' ? "first" : "ibid.", "<w:future w:val='8'/>") + "</w:footnote>";
    // All that is behind the first paragraph, in one string. One of the two notes in it is
    // referred to from within a table.
    const std::string rest = reference("3", "b") + "<w:tbl><w:tblPr/><w:tr><w:tc><w:tcPr/>" +
                             reference("4", "c") + "</w:tc></w:tr></w:tbl>" + P("d");
    const std::string body =
        save({{"document", reference("2", "a") + rest}, {"footnotes", notes}}, [](CWpDocument& document) {
            attachEditor(document);
            CLine* first = getFirstLine(document);
            // From the beginning of the first paragraph to the beginning of the second, so that
            // the first goes with its mark and its note.
            document.m_Caret->select({first, 0}, {first->getNextLine(), 0});
            deleteSelection(document);
        });
    // The notes now show as 1 and 2 instead of 2 and 3. In the file the reference has an id and
    // not this number, so the paragraphs need no change and stay word by word.
    EXPECT_TRUE(body.starts_with(rest)) << body;
    const std::string saved = ReadXmlPart(OpcPackage(path), "word/footnotes.xml");
    EXPECT_EQ(saved.find("first"), saved.npos) << saved;
    // The value in single quotes says that the remaining notes were taken over from the file,
    // while the text of the deleted note is gone from the part.
    EXPECT_NE(saved.find("w:val='8'"), saved.npos) << saved;
}

// The items behind it go on from there, though nobody has changed them.
TEST_F(DocxKeep, AListThatWasMadeToBeginAgainDoesSoInTheFile) {
    // Four items of one list. The third is made to begin again, and the test is about the fourth,
    // which just follows it.
    std::string items;
    for (const char* item : {"a", "b", "c", "d"})
        items += P(item, "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>");
    const std::string numbering =
        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt "
        "w:val='decimal'/><w:lvlText w:val='%1.'/></w:lvl></w:abstractNum><w:num "
        "w:numId='1'><w:abstractNumId "
        "w:val='0'/></w:num>";
    const std::string body = save({{"document", items}, {"numbering", numbering}}, [](CWpDocument& document) {
        // Does by hand what a command would do: the mark on the line, and then the new numbers for
        // this item and the next, both in the order that the line notes and in the digit of its
        // label. The digit is the first character of the line.
        LineWith(getFirstLine(document), u'c').m_bRestartsNumbering = true;
        for (const auto& [item, number] : {std::pair(u'c', 1), {u'd', 2}}) {
            CLine& line = LineWith(getFirstLine(document), item);
            line.m_nOutlineOrder = number;
            line.m_Chars.getAt(0)->code = u'0' + number;
        }
    });
    const auto document = DocumentOpenByType(path, DocumentType::docx, "");
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    // The labels of the reopened file are counted from its numbering, so they show 1 and 2 only if
    // both items now belong to a list that begins again at the third.
    EXPECT_EQ(Outline(*document), "1.\ta|2.\tb|1.\tc|2.\td|") << body;
}

// A label may take several lines there.
TEST_F(DocxKeep, ItemsInNarrowCellsCountAsBefore) {
    // An item in a cell that is 240 twentieths, or 12 points, wide. The label "10." does not fit
    // there in one line, so the layout divides it.
    const std::string list = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    std::string rows;
    // With twelve rows the count goes up to labels of two digits. The first cell has text, and the
    // others have nothing but their label.
    for (int row = 0; row < 12; ++row)
        rows += Row("<w:tc><w:tcPr><w:tcW w:w='240' w:type='dxa'/></w:tcPr>" + P(row == 0 ? "a" : "", list) +
                    "</w:tc>");
    const DocxParts parts = {
        {"document",
         "<w:tbl><w:tblPr><w:tblLayout w:type='fixed'/></w:tblPr><w:tblGrid><w:gridCol "
         "w:w='240'/></w:tblGrid>" +
             rows + "</w:tbl>" + P("b")},
        {"numbering",
         "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt "
         "w:val='decimal'/><w:lvlText w:val='%1.'/></w:lvl></w:abstractNum><w:num "
         "w:numId='1'><w:abstractNumId "
         "w:val='0'/></w:num>"}};
    std::string outline;
    const std::string body = save(parts, [&](CWpDocument& document) {
        // The outline is taken before the layout, which breaks the labels over lines. It is what
        // the file has to show again afterwards.
        outline = Outline(document);
        attachEditor(document);
        // The character "1" is found in the first label, so the caret is in the table and the
        // whole procedure needs no letter from the text.
        editTextAt(document, {&LineWith(getFirstLine(document), u'1'), 0});
        layoutDocument(document);
        CellFormatRecord format;
        format.shading = 0x0000FF;
        EXPECT_TRUE(applyCellFormat(document, format));
    });
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    saved->m_pDocFilter->load(*saved, DocumentFilter::kAllPages);
    EXPECT_EQ(Outline(*saved), outline);
    // No second list was made. That would be the result if the broken labels were read as numbers
    // that do not go on from each other.
    EXPECT_EQ(body.find("w:numId w:val=\"2\""), body.npos) << body;
}

TEST_F(DocxKeep, AnItemStaysInTheLastOfTheListsThatItsParagraphNames) {
    // The reference to a list is written as the save writes it, in double quotes and with a space
    // before the slash. So the check for its number below works for kept text and for new text
    // alike.
    const auto list = [](const char* id) {
        return "<w:numPr>" + Val("ilvl", "0") + "<w:numId w:val=\"" + id + "\" /></w:numPr>";
    };
    const std::string body = save(
        {{"document", P("a", "<w:pStyle w:val='S'/>" + list("1") + list("2"))},
         {"styles", "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Special'/></w:style>"},
         {"numbering",
          "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'/></w:abstractNum><w:num w:numId='1'>"
          "<w:abstractNumId w:val='0'/></w:num><w:num w:numId='2'><w:abstractNumId w:val='0'/></w:num>"}},
        [](CWpDocument& document) {
            attachEditor(document);
            editTextAt(document, {getFirstLine(document), 0});
            EXPECT_TRUE(setAlignment(document, ParaAlign::center));
        });
    // The alignment had the properties written anew, with one list in them. The first list must be
    // gone, as a program that takes the first of two would show another item.
    EXPECT_THAT(body, testing::HasSubstr("<w:numId w:val=\"2\""));
    EXPECT_THAT(body, testing::Not(testing::HasSubstr("<w:numId w:val=\"1\"")));
}

// The first save replaces the file that the text is taken over from.
TEST_F(DocxKeep, ItemsOfEndnotesAreNotCountedOnFromThoseOfTheText) {
    // The same list is used for paragraphs of the text and for those in the notes.
    const std::string list = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>";
    const auto note = [](const char* id, const std::string& text) {
        return std::string("<w:endnote w:id='") + id + "'>" + text + "</w:endnote>";
    };
    const auto referTo = [](const char* id) {
        return std::string("<w:r><w:endnoteReference w:id='") + id + "'/></w:r>";
    };
    // The first endnote has two items and the second has one. The text refers to one note from
    // each of its first two items.
    const DocxParts parts = {
        {"numbering",
         "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:lvlText "
         "w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"},
        {"endnotes", note("2", P("x", list) + P("y", list)) + note("3", P("z", list))},
        {"document", P(R("a") + referTo("2"), list) + P(R("b") + referTo("3"), list) + P("c")}};
    save(parts, [](CWpDocument& document) {
        // The notes follow behind the text in the outline. Their items begin at 1 although the
        // text has already got to 2, and they go on from one note to the next, so the "z" has 3.
        EXPECT_EQ(Outline(document), "1.\ta^1|2.\tb^2|c|^11.\tx|2.\ty|^23.\tz|");
        attachEditor(document);
        CLine& item = LineWith(getFirstLine(document), u'a');
        editTextAt(document, {&item, item.getCharCount() - 1});
        // The caret is behind the reference at the end of the first item, so this deletes the
        // reference, and the note with the "x" and the "y" goes with it. The new paragraph is an
        // item too.
        deleteChar(document, Side::before);
        typeChar(document, u'\n');
        // The new item takes the 2 and the "b" moves on to 3. The remaining note is the first now,
        // and its item counts from 1, as there are no items of notes in front of it any more.
        EXPECT_EQ(Outline(document), "1.\ta|2.\t|3.\tb^1|c|^11.\tz|");
    });
}

TEST_F(DocxKeep, ASecondSaveOverTheSameFileHasTheEditsOfBoth) {
    const std::string text = P("a", "<w:future w:val='7'/>") + P("b") + P("c");
    // A save with an edit that does nothing, to have a file at the path that the program itself
    // has written. The test goes on with that file.
    save({{"document", text}}, [](CWpDocument&) {});
    const auto document = DocumentOpenByType(path, DocumentType::docx, "");
    loadMorePages(*document, 100);
    // Both rounds work on the same open document and save it over the file that it was opened
    // from. In the second round, what is taken over has to come from a file that the first round
    // has replaced.
    for (const char16_t letter : {u'b', u'c'}) {
        TypeBehind(letter)(*document);
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
    }
    const std::string body = bodyOf(path);
    // The property in single quotes belongs to the paragraph that was never edited, and it has
    // gone through three saves. The other two are the edits of the two rounds.
    for (const char* kept : {"<w:future w:val='7'/>", ">bx<", ">cx<"})
        EXPECT_NE(body.find(kept), body.npos) << body;
}

TEST_F(DocxKeep, TablesOfOneStyleShareItAfterASecondSave) {
    save({{"document", P("a") + P("b")}}, [](CWpDocument&) {});
    // The document is opened again for each table. So the second one is added to a file that
    // already has the style which the first one brought along.
    for (const char16_t letter : {u'b', u'a'}) {
        const auto document = DocumentOpenByType(path, DocumentType::docx, "");
        loadMorePages(*document, 100);
        editTextAt(*document, {&LineWith(getFirstLine(*document), letter), 0});
        ASSERT_TRUE(insertTable(*document, 2, 2, 3));
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
    }
    // Two tables name the style, and the part defines it once. A second definition would need
    // another name, or it would be an id that is there twice.
    EXPECT_EQ(CountOfValue(bodyOf(path), "TableStyle3"), 2);
    EXPECT_EQ(CountOfValue(ReadXmlPart(OpcPackage(path), "word/styles.xml"), "TableStyle3"), 1);
}

// So its next rows have their stripes. The text goes on with what the old style says of it.
TEST_F(DocxKeep, ATableThatGetsAnotherStyleIsSavedWithIt) {
    // The style of the file makes the first row italic. This is the look of the text that is
    // followed through several presets.
    const std::string style =
        "<w:style w:type='table' w:styleId='S'><w:name w:val='Old'/>"
        "<w:tblStylePr w:type='firstRow'><w:rPr><w:i/></w:rPr></w:tblStylePr></w:style>";
    const std::string table =
        "<w:tbl><w:tblPr><w:tblStyle w:val='S'/><w:tblLook w:firstRow='1'/></w:tblPr>"
        "<w:tblGrid><w:gridCol w:w='2000'/></w:tblGrid>" +
        Row(Cell("a")) + Row(Cell("b")) + "</w:tbl>";
    const auto restyle = [](CWpDocument& document, int32_t id) {
        attachEditor(document);
        editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
        EXPECT_TRUE(setTableStyle(document, id));
    };
    // The first change replaces the style of the file by a preset. The three rounds below each
    // open the last result, look at it and change it again.
    save({{"document", table + P("c")}, {"styles", style}}, [&](CWpDocument& d) { restyle(d, 3); });
    // The pairs are the style that the opened file should have and the one to set next, so the
    // "next" of a pair is the "saved" of the one after it. The last pair sets the same style once
    // more.
    for (const auto& [saved, next] : {std::pair(3, 5), {5, 1}, {1, 1}}) {
        const auto document = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*document);
        EXPECT_EQ(BodyFrames(*document).front()->getTable()->m_nStyleId, saved);
        // The effects are read from the "a" in the first row, which is italic only through the
        // style. They are compared before the next change is made.
        const uint16_t effects =
            document->getCharAttr(*LineWith(getFirstLine(*document), u'a').getChar(0)).effects;
        EXPECT_EQ((effects & kItalic) != 0, saved != 1) << "the first preset has plain text";
        restyle(*document, next);
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
    }
}

TEST_F(DocxKeep, AByteOrderMarkMovesNothing) {
    // An unknown property in the first paragraph, to see whether it is cut out of the file at the
    // right place. The three bytes in front of the document shift each place in the part by 3
    // against the text without them.
    const std::string text = P("a", "<w:future w:val='7'/>") + P("b");
    const auto document =
        OpenDocx(BuildDocx({}, {{"word/document.xml", "\xEF\xBB\xBF<w:document" + std::string(kDeclarations) +
                                                          "><w:body>" + text + "</w:body></w:document>"}}));
    loadMorePages(*document, 100);
    TypeBehind(u'b')(*document);
    document->m_bModified = true;
    SaveAsDispatch(*document, path);
    // If the places were counted without the mark at the beginning, the kept paragraph would start
    // and end three bytes off.
    EXPECT_TRUE(bodyOf(path).starts_with(P("a", "<w:future w:val='7'/>"))) << bodyOf(path);
}

// Other programs would not open the file.
TEST_F(DocxKeep, ControlCharactersAreNotTakenOver) {
    // The paragraph with the control character is not edited, so its text is taken over. Such a
    // character is not allowed in this version of XML, not even in a kept paragraph.
    save({{"document", P("a\x1E", "<w:future w:val='7'/>") + P("b")}}, TypeBehind(u'b'));
    // Reads the bytes of the part as they are. Going through the reader of the program could hide
    // the character that is looked for.
    const HeapBlock saved = OpcPackage(path).openItem("word/document.xml")->readRest();
    // A space stands in the place of the character, so the text keeps its length.
    EXPECT_NE(AsText(saved.span()).find("a </w:t>"), std::string_view::npos) << AsText(saved.span());
}

TEST_F(DocxKeep, EntitiesOfItsOwnLeaveAFileReadable) {
    // The part declares an entity and uses it in the paragraph that is not edited. The declaration
    // is in front of the root element and so is no part of the text that is taken over.
    const auto document = OpenDocx(
        BuildDocx({}, {{"word/document.xml", "<!DOCTYPE x [<!ENTITY own \"kept\">]><w:document" +
                                                 std::string(kDeclarations) + "><w:body>" + P("a &own;") +
                                                 P("b") + "</w:body></w:document>"}}));
    loadMorePages(*document, 100);
    TypeBehind(u'b')(*document);
    document->m_bModified = true;
    SaveAsDispatch(*document, path);
    // The value has to be written in place of the reference. The reference by itself, without its
    // declaration, would make the part unreadable.
    EXPECT_NE(bodyOf(path).find("a kept"), std::string::npos) << bodyOf(path);
    EXPECT_EQ(bodyOf(path).find("&own;"), std::string::npos) << bodyOf(path);
}

// A changed property replaces that alone.
TEST_F(DocxKeep, AnotherAlignmentLeavesTheOtherPropertiesOfAParagraph) {
    const std::string body =
        save({{"document", P("a",
                             "<w:pStyle w:val='S'/><w:spacing w:beforeLines='50' w:before='120'/><w:jc "
                             "w:val='left'/><w:divId w:val='9'/>")},
              {"styles", "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Special'/></w:style>"}},
             [](CWpDocument& document) {
                 // The format is copied from the pool, changed, and added again as a format of its
                 // own. The line then gets the index of this one. Changing the entry in the pool
                 // would change every paragraph that has the same index.
                 CLine& line = *getFirstLine(document);
                 CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
                 attr.align = ParaAlign::center;
                 line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
             });
    // The space is given in lines as well as in a length, and the division id is something that
    // only the file knows. Both are there in the new properties beside the new alignment.
    for (const char* kept : {"w:beforeLines=\"50\"", "<w:jc w:val=\"center\"", "<w:divId"})
        EXPECT_NE(body.find(kept), body.npos) << body;
}

// Nor is anything else lost where no style stands behind it.
TEST_F(DocxKeep, AParagraphWithoutAStyleKeepsItsOtherPropertiesToo) {
    // The lines above and below the paragraph have different colors, so it can be seen that both
    // were kept and not one taken for the other.
    const std::string body = save(
        {{"document", P("a",
                        "<w:pBdr><w:top w:val='single' w:sz='4' w:color='FF0000'/><w:bottom w:val='single' "
                        "w:sz='4' w:color='00FF00'/></w:pBdr><w:outlineLvl w:val='2'/>")}},
        [](CWpDocument& document) {
            attachEditor(document);
            editTextAt(document, {getFirstLine(document), 0});
            EXPECT_TRUE(setAlignment(document, ParaAlign::center));
        });
    for (const char* kept : {"FF0000", "00FF00", "<w:outlineLvl", "<w:jc w:val=\"center\""})
        EXPECT_NE(body.find(kept), body.npos) << body;
}

// The style's numbers of characters and automatic spaces would have priority over lengths.
TEST_F(DocxKeep, AParagraphGetsOtherIndentsAndSpacesThanItsStyleHas) {
    // The first style gives both spaces as automatic, with lengths of 100 beside them that do not
    // count then. The second is based on it and has an indent of two characters, with 420 as its
    // length.
    const std::string styles =
        "<w:style w:type='paragraph' w:styleId='B'><w:name w:val='Base'/><w:pPr><w:spacing w:before='100' "
        "w:beforeAutospacing='1' w:after='100' w:afterAutospacing='1'/></w:pPr></w:style>"
        "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Special'/><w:basedOn w:val='B'/>"
        "<w:pPr><w:ind w:firstLineChars='200' w:firstLine='420'/></w:pPr></w:style>";
    const std::string body = save(
        {{"document", P("a", "<w:pStyle w:val='S'/>") + P("b", "<w:pStyle w:val='S'/>")}, {"styles", styles}},
        [](CWpDocument& document) {
            CLine& line = LineWith(getFirstLine(document), u'b');
            CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
            // What the paragraph shows at first: the indent of 420 and two automatic spaces of
            // 280, which is 14 points, and not the 100 that stand beside them.
            EXPECT_EQ(std::tuple(attr.firstIndent, attr.spaceBefore, attr.spaceAfter),
                      std::tuple(420, 280, 280));
            attr.firstIndent = 0;
            // The indent can be set in the format itself. The space goes through a function that
            // gets the line too, as what is seen above a paragraph depends on more than its own
            // format.
            setSeenSpace(document, line, kSpaceBefore, 0, attr);
            line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        });
    const auto saved = ReadDocx({{"document", body}, {"styles", styles}});
    const CParaAttr& format = saved->m_ParaAttrPool.get(LineWith(getFirstLine(*saved), u'b').m_nParaAttr);
    // The changed indent and space are gone, and the space below, which nobody has touched, is
    // still the automatic one. Writing a length of 0 for the space alone would leave the automatic
    // one of the style in force.
    EXPECT_EQ(std::tuple(format.firstIndent, format.spaceBefore, format.spaceAfter), std::tuple(0, 0, 280))
        << body;
    // The number of characters has to be set to 0 as well. The style has 200 there, which would
    // win over a length of 0.
    EXPECT_NE(body.find("w:firstLineChars=\"0\""), body.npos) << body;
}

// The highlighters of other programs know only some colours.
TEST_F(DocxKeep, TextGetsAnotherBackgroundThanTheHighlightOfItsStyle) {
    using testing::AllOf, testing::HasSubstr, testing::Not;
    // Gives the only letter a background and saves it. The style of the paragraph has a yellow
    // highlight, which the new color has to cover.
    const auto saveWith = [&](uint32_t color) {
        return save(
            {{"document", P("a", "<w:pStyle w:val='S'/>")},
             {"styles",
              "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Special'/><w:rPr><w:highlight "
              "w:val='yellow'/></w:rPr></w:style>"}},
            [color](CWpDocument& document) {
                CTextChar& letter = *getFirstLine(document)->m_Chars.getAt(0);
                CCharAttr look = document.getCharAttr(letter);
                look.backColor = color;
                letter.attrIndex = document.m_CharAttrPool.findOrAdd(look);
            });
    };
    // Pure green is one of the colors that a highlight can have, so it is written as one, and no
    // fill is needed.
    EXPECT_THAT(saveWith(0x00FF00),
                AllOf(HasSubstr("<w:highlight w:val=\"green\""), Not(HasSubstr("<w:shd"))));
    const std::string shaded = saveWith(0x402010);
    // 0x402010 has its red in the lowest byte, which makes it "102040" in the file. There is no
    // highlight of that color, so it becomes a fill, and the highlight is set to none, as that of
    // the style would lie over it.
    EXPECT_THAT(shaded, AllOf(HasSubstr("<w:highlight w:val=\"none\""), HasSubstr("w:fill=\"102040\"")));
    EXPECT_THAT(shaded, HasSubstr("<w:color w:val=\"000000\""));  // on a dark ground it would become white
}

// Some programs take the notes in the order of their ids, whatever the references say.
TEST_F(DocxKeep, TheIdsOfNotesAscendAlsoWhenTheirOrderHasChanged) {
    // The text of each note has the number that it had at the beginning, so it can be told later
    // which note is which, whatever id it has then.
    const auto note = [](const std::string& id) {
        return "<w:footnote w:id='" + id + "'>" + P("note " + id) + "</w:footnote>";
    };
    const auto reference = [](const std::string& id) {
        return P(R("text") + "<w:r><w:footnoteReference w:id='" + id + "'/></w:r>");
    };
    const std::string body =
        save({{"footnotes", note("1") + note("2")}, {"document", reference("1") + reference("2") + P("end")}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 // The second paragraph is copied with its reference and pasted in front of the
                 // first. The references are then to the second note, the first and the second
                 // again.
                 CLine& second = *getFirstLine(document)->getNextLine();
                 editTextAt(document, {&second, 0});
                 document.m_Caret->select({&second, 0}, {second.getNextLine(), 0});
                 ASSERT_TRUE(copySelection(document));
                 editTextAt(document, {getFirstLine(document), 0});
                 ASSERT_TRUE(PasteClipboard(document));
             });
    const std::string notes = ReadXmlPart(OpcPackage(path), "word/footnotes.xml"),
                      whole = "<x>" + body + "</x>";
    // The ids in the order of the text. They must not go down anywhere, though the notes were
    // mixed.
    std::vector<int64_t> ids;
    for (const XmlSource& each : XmlSource{whole}.descendants("footnoteReference"))
        ids.push_back(each.number("w:id"));
    EXPECT_TRUE(ids.size() == 3 && std::ranges::is_sorted(ids)) << testing::PrintToString(ids);
    std::vector<std::string> texts;
    // Looks up the text for each id, one after another. Ascending ids alone could be had by
    // numbering the references anew and leaving the notes where they were, so the texts have to
    // agree with them as well.
    for (const int64_t id : ids)
        for (const XmlSource& each : XmlSource::RootOf(notes).children("footnote"))
            if (each.number("w:id") == id) texts.emplace_back(each.descendants("t").front().content());
    EXPECT_THAT(texts, testing::ElementsAre("note 2", "note 1", "note 2"));
}

// Such spaces are there only around the list.
TEST_F(DocxKeep, ANewItemIsSpacedAsTheOthersAre) {
    // Automatic spaces with lengths beside them, for an item of a list. Between items such spaces
    // are not shown, so the model has nothing there that would tell of them.
    const std::string item =
        "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr><w:spacing w:before='100' "
        "w:beforeAutospacing='1' w:after='100' w:afterAutospacing='1'/>";
    const std::string numbering =
        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt "
        "w:val='decimal'/><w:lvlText w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'>"
        "<w:abstractNumId w:val='0'/></w:num>";
    // The new item comes behind the first, the second and the last of the three in turn. At the
    // last one, the automatic space below the list is shown, and the new item takes that place.
    for (const char16_t divided : {u'a', u'b', u'c'}) {
        const std::string body =
            save({{"document", P("x") + P("a", item) + P("b", item) + P("c", item) + P("y")},
                  {"numbering", numbering}},
                 [&](CWpDocument& document) {
                     attachEditor(document);
                     CLine& line = LineWith(getFirstLine(document), divided);
                     editTextAt(document, {&line, line.getCharCount() - 1});
                     typeChar(document, kParagraphMark);
                     insertText(document, u"new");
                 });
        // Four items with a space above and one below make 8 values of 100. The new item therefore
        // has the same properties as its neighbours, and none of the four has its automatic spaces
        // switched off, which the last count shows.
        EXPECT_EQ(CountOfValue(body, "100"), 8) << body;
        EXPECT_EQ(CountOf(body, "<w:numId w:val="), 4) << body;
        EXPECT_EQ(CountOf(body, "Autospacing=\"0\""), 0) << body;
    }
}

// Between the items of a list there are none.
TEST_F(DocxKeep, AutomaticSpacesAreThereInTheSavedFileWhereTheyAreSeen) {
    // The paragraphs around the list have automatic spaces as well. So at the edges of the list,
    // and at each place where the edits divide it, a space can appear or disappear.
    const std::string spaces =
        "<w:spacing w:before='100' w:beforeAutospacing='1' w:after='100' w:afterAutospacing='1'/>";
    const std::string item = "<w:numPr><w:ilvl w:val='0'/><w:numId w:val='1'/></w:numPr>" + spaces;
    const std::string numbering =
        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'><w:start w:val='1'/><w:numFmt "
        "w:val='decimal'/><w:lvlText w:val='%1.'/></w:lvl></w:abstractNum><w:num w:numId='1'>"
        "<w:abstractNumId w:val='0'/></w:num>";
    // Four ways to interrupt a list at the "b": it stops being an item, a paragraph without a
    // number comes behind it, it gets a bullet instead, or it is moved out. Its neighbours then
    // border on something that is no item of their list.
    const std::function<void(CWpDocument&)> divisions[] = {
        [](CWpDocument& document) { removeNumbering(document); },
        [](CWpDocument& document) {
            for (int i = 0; i < 2; ++i) typeChar(document, kParagraphMark);
            insertText(document, u"text");
        },
        [](CWpDocument& document) { setBullets(document, 1); },
        [](CWpDocument& document) {
            // The selection starts behind the label, as that is not part of what the user can
            // select, and goes to the beginning of the next line, so that the paragraph mark is in
            // the clip too.
            CLocation start{document.m_Caret->getLine(), 0};
            skipBulletForward(start);
            document.m_Caret->select(start, {start.line->getNextLine(), 0});
            const auto item = copyToClip(document);
            deleteSelection(document);
            editTextAt(document, {&LineWith(getFirstLine(document), u'y'), 0});
            pasteClip(document, *item);
        }};
    for (const auto& divide : divisions) {
        Spaces seen;
        // Four items, of which the second is the place of the edit, so there are items left on
        // both sides of it.
        save({{"document",
               P("x", spaces) + P("a", item) + P("b", item) + P("c", item) + P("d", item) + P("y", spaces)},
              {"numbering", numbering}},
             [&](CWpDocument& document) {
                 attachEditor(document);
                 CLine& line = LineWith(getFirstLine(document), u'b');
                 editTextAt(document, {&line, line.getCharCount() - 1});
                 divide(document);
                 // Notes the spaces as the editor shows them. The saved file has to give the same
                 // ones when it is read, even though the writer has to decide for each of them
                 // between an automatic one and a length.
                 seen = SeenSpaces(document);
             });
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*saved);
        EXPECT_EQ(SeenSpaces(*saved), seen);
    }
}

std::string ListOf(const std::vector<std::string>& levels, const std::string& id = "1") {
    // Makes the definition of a list and the list itself with the same id, so that several can be
    // put one behind the other. Each string is the content of one level, beginning with level 0,
    // and each level counts from 1.
    std::string list = "<w:abstractNum w:abstractNumId='" + id + "'>";
    for (size_t i = 0; i < levels.size(); ++i)
        list += "<w:lvl w:ilvl='" + std::to_string(i) + "'><w:start w:val='1'/>" + levels[i] + "</w:lvl>";
    return list + "</w:abstractNum><w:num w:numId='" + id + "'><w:abstractNumId w:val='" + id + "'/></w:num>";
}

std::string InList(int level, const std::string& id = "1") {
    // Levels count from 0, so 1 is an item that is indented once.
    return "<w:numPr><w:ilvl w:val='" + std::to_string(level) + "'/><w:numId w:val='" + id + "'/></w:numPr>";
}

std::string TextOf(CWpDocument& document) {
    // The text of the lines as it is in the model, labels and paragraph marks included, so that
    // the numbers can be compared as they are shown. Text in tables is not gone into. The codes
    // are taken as units of UTF-16 and turned into UTF-8 at the end.
    std::u16string text;
    for (const CLine* line = getFirstLine(document); line; line = line->getNextLine())
        for (const CTextChar& cell : line->m_Chars) text += static_cast<char16_t>(cell.code);
    return Utf16ToUtf8(text);
}

TEST_F(DocxKeep, AnItemBehindADeletedOneStaysInItsList) {
    // The third and the fourth paragraph have an item before them that is deleted under tracked
    // changes, with its mark. It is not shown and has no number, but the file has it.
    const std::string deleted = "<w:del w:id='1' w:author='Z'><w:r><w:delText>gone</w:delText></w:r></w:del>";
    const DocxParts parts = {
        {"document", P("a", InList(0)) +
                         P(deleted, InList(0) + "<w:rPr><w:del w:id='2' w:author='Z'/></w:rPr>") +
                         P("b", InList(0)) + P("c", InList(0))},
        {"numbering", ListOf({Val("lvlText", "%1."), Val("lvlText", "%1.%2.")})}};
    // The second edit moves the item behind the deleted one to the next level, which needs a
    // decision about the list that it belongs to. The first just types a letter into it.
    const Edit indent = [](CWpDocument& document) {
        attachEditor(document);
        editTextAt(document, {&LineWith(getFirstLine(document), u'b'), 0});
        EXPECT_TRUE(increaseListLevel(document));
    };
    for (const Edit& edit : {Edit(TypeBehind(u'b')), indent}) {
        const std::string body = save(parts, edit);
        // Each of the four paragraphs names a list, the deleted one included, and none names a
        // second list. A gap in the count would be a reason to begin a new one.
        EXPECT_EQ(CountOf(body, "<w:numId "), 4) << body;
        EXPECT_EQ(CountOf(body, "<w:numId w:val=\"2\""), 0) << body;
    }
}

TEST_F(DocxKeep, AListStaysOneBesideAnItemInBold) {
    const std::string body =
        save({{"document", P("a", InList(0)) + P("b", InList(0)) + P("c", InList(0)) + P("b")},
              {"numbering", ListOf({"<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/>"})}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 CLine& line = LineWith(getFirstLine(document), u'b');
                 // The selection covers the label and the text, up to the mark, so the label gets
                 // bold too and looks different from those of its neighbours.
                 document.m_Caret->select({&line, 0}, {&line, line.getCharCount() - 1});
                 applyCharFormat(document, {.attr = {.effects = kBold}, .mask = kMaskBold});
                 // Asked for again after the command and not taken from the variable above, so the
                 // test does not depend on whether formatting leaves the line in place.
                 CLine& bold = LineWith(getFirstLine(document), u'b');
                 editTextAt(document, {&bold, bold.getCharCount() - 1});
                 insertText(document, u"\nnew");
                 EXPECT_EQ(TextOf(document), "1.\ta\n2.\tb\n3.\tnew\n4.\tc\nb\n");
             });
    // Four items name list 1, the new one included. The label in bold did not lead to a list of
    // its own.
    EXPECT_EQ(CountOfValue(body, "1"), 4) << body;
    EXPECT_EQ(CountOfValue(body, "2"), 0) << body;
}

// The bullets of the usual list are signs of three fonts.
TEST_F(DocxKeep, AnItemThatIsIndentedHasTheBulletOfItsLevel) {
    // One level with a sign and the font that it is to be shown in. In this kind of font, the
    // letter means nothing without the font.
    const auto bullet = [](const std::string& sign, const std::string& font) {
        return "<w:numFmt w:val='bullet'/><w:lvlText w:val='" + sign + "'/><w:rPr><w:rFonts w:ascii='" +
               font + "' w:hAnsi='" + font + "'/></w:rPr>";
    };
    // Moves an item one level down and gives back the sign and the font of its new label. The line
    // is searched again after that, since it gets another label.
    const auto labelAfterIndent = [](CWpDocument& document, char16_t letter) {
        CLine& line = LineWith(getFirstLine(document), letter);
        editTextAt(document, {&line, line.getCharCount() - 1});
        EXPECT_TRUE(increaseListLevel(document));
        const CTextChar& label = *LineWith(getFirstLine(document), letter).getFirstChar();
        return std::pair(
            label.code,
            Utf16ToUtf8(document.m_FontTable->getFont(document.getCharAttr(label).fontIdLatin)->faceName));
    };
    // What the second and the third level should show. The file has the last sign as U+F0A7, and
    // the model has its lower byte, A7, together with the font.
    const std::pair<int32_t, std::string> second{u'o', "Courier New"}, third{0xA7, "Wingdings"};
    save({{"document", P("a", InList(0)) + P("b", InList(0))},
          {"numbering",
           ListOf({bullet("\uF0B7", "Symbol"), bullet("o", "Courier New"), bullet("\uF0A7", "Wingdings")})}},
         [&](CWpDocument& document) {
             attachEditor(document);
             EXPECT_EQ(labelAfterIndent(document, u'b'), second);
         });
    const std::string other = folder / "saved.doc";
    // The file that was just saved is opened and written in the older binary format as well, so
    // that the levels of the list are checked in both.
    SaveAsDispatch(*DocumentOpenByType(path, DocumentType::docx, ""), other);
    for (const auto& [file, type] : {std::pair(path, DocumentType::docx), {other, DocumentType::doc}}) {
        const auto saved = DocumentOpenByType(file, type, "");
        finishLoading(*saved);
        attachEditor(*saved);
        // The item that was moved in the first part is on the second level in the files, so it
        // goes on to the third. The other one goes from the first to the second.
        EXPECT_EQ(labelAfterIndent(*saved, u'b'), third) << file;
        EXPECT_EQ(labelAfterIndent(*saved, u'a'), second) << file;
    }
}

TEST_F(DocxKeep, TheItemsOfADeletedChapterGoOnWithThoseBefore) {
    save({{"document",
           P("a", InList(0)) + P("b", InList(1)) + P("c", InList(0)) + P("d", InList(1)) + P("e", InList(1))},
          {"numbering", ListOf({"<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/>",
                                "<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.%2'/>"})}},
         [&](CWpDocument& document) {
             attachEditor(document);
             CLine& chapter = LineWith(getFirstLine(document), u'c');
             // The paragraph of the chapter is deleted with its mark. Its items are then behind
             // those of the first chapter and go on from 1.1 with 1.2 and 1.3, instead of
             // beginning again.
             deleteRange(document, {{&chapter, 0}, {chapter.getNextLine(), 0}}, Deletion::range);
             EXPECT_EQ(TextOf(document), "1.\ta\n1.1\tb\n1.2\td\n1.3\te\n");
         });
}

// Some programs give each level a list of its own.
TEST_F(DocxKeep, AnItemGoesOnWithTheListOfItsNewLevel) {
    // List 1 has numbers on both levels, and list 2 has letters on its second level. The text
    // takes its first level from the one and its second from the other.
    const std::string number = "<w:numFmt w:val='decimal'/><w:lvlText w:val='%1.'/>",
                      letter = "<w:numFmt w:val='lowerLetter'/><w:lvlText w:val='%2)'/>";
    save({{"document", P("a", InList(0)) + P("b", InList(1, "2")) + P("c", InList(1, "2")) +
                           P("d", InList(1, "2")) + P("e", InList(0))},
          {"numbering", ListOf({number, number}) + ListOf({number, letter}, "2")}},
         [&](CWpDocument& document) {
             attachEditor(document);
             const auto goTo = [&](char16_t code) {
                 CLine& line = LineWith(getFirstLine(document), code);
                 editTextAt(document, {&line, line.getCharCount() - 1});
             };
             // The three items with letters lie between two of the other list, and the "e" goes on
             // there with 2.
             EXPECT_EQ(TextOf(document), "1.\ta\na)\tb\nb)\tc\nc)\td\n2.\te\n");
             goTo(u'c');
             decreaseListLevel(document);
             // The "c" gets the next number of list 1, although its own list has a first level
             // too, which would begin with 1. The letters start again behind it, and the last item
             // moves on to 3.
             EXPECT_EQ(TextOf(document), "1.\ta\na)\tb\n2.\tc\na)\td\n3.\te\n");
             goTo(u'e');
             increaseListLevel(document);
             // The way back: the "e" gets a letter and continues the list of the "d" in front of
             // it, instead of taking the second level of its own list, where it would have a
             // number.
             EXPECT_EQ(TextOf(document), "1.\ta\na)\tb\n2.\tc\na)\td\nb)\te\n");
         });
}

// As most lists have it, whose paragraphs then stand close together.
TEST_F(DocxKeep, AParagraphGetsSpaceInAStyleThatDropsItBetweenItsParagraphs) {
    // The second string is a space with the setting that drops it between paragraphs of the same
    // style. The first three paragraphs have it through the style "S", and the last two have it
    // directly and are in the default style.
    const std::string item = "<w:pStyle w:val='S'/>",
                      own = "<w:spacing w:after='200'/><w:contextualSpacing/>";
    const DocxParts parts{
        {"document", P("a", item) + P("b", item) + P("c", item) + P("d", own) + P("e", own)},
        {"styles", "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Item'/><w:pPr>" + own +
                       "</w:pPr></w:style><w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name "
                       "w:val='Normal'/></w:style>"}};
    // The space that is seen below a paragraph, which can be 0 while its format has another value.
    const auto spaceBelow = [](CWpDocument& document, char16_t code) {
        return getSeenFormat(document, LineWith(getFirstLine(document), code)).spaceAfter;
    };
    const std::string body = save(parts, [&](CWpDocument& document) {
        for (const char16_t code : {u'b', u'd'}) {
            EXPECT_EQ(spaceBelow(document, code), 0);
            CLine& line = LineWith(getFirstLine(document), code);
            CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
            // The space is to be seen below these two, though a paragraph of the same style
            // follows. For that it is not enough to set the length, as it is 200 already: the
            // dropping has to be switched off too.
            setSeenSpace(document, line, kSpaceAfter, 200, attr);
            line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        }
    });
    const auto saved = ReadDocx({{"document", body}, {"styles", parts.at("styles")}});
    // The "a" still has no space below it, so the setting in the style was left alone and the
    // exceptions are with the two paragraphs that were changed.
    for (const auto& [code, space] : {std::pair(u'a', 0), {u'b', 200}, {u'd', 200}})
        EXPECT_EQ(spaceBelow(*saved, code), space) << body;
}

// The style has another size for complex scripts, and the text gets the same for all.
TEST_F(DocxKeep, LettersOfTwoScriptsInOneRunHaveTheirOwnSizesUntilTheyGetAnother) {
    // 22 half points are 220 in the model and 32 are 320. The second size is for complex scripts,
    // to which Thai belongs.
    const std::string styles =
        "<w:style w:type='paragraph' w:styleId='S'><w:name w:val='Special'/><w:rPr><w:sz w:val='22'/>"
        "<w:szCs w:val='32'/></w:rPr></w:style>";
    const auto sizesIn = [](CWpDocument& document) {
        std::vector<int32_t> sizes;
        for (const CTextChar& cell : getFirstLine(document)->m_Chars)
            if (cell.code != kParagraphMark) sizes.push_back(document.getCharAttr(cell).size);
        return sizes;
    };
    const std::string body =
        save({{"document", P("ab ไทย 5 c", "<w:pStyle w:val='S'/>")}, {"styles", styles}},
             [&](CWpDocument& document) {
                 // The ten characters are two letters and a space in the first size, three Thai
                 // letters, a space, a digit and another space in the second, and the last letter
                 // in the first again. The spaces and the digit go with the script in front of
                 // them.
                 EXPECT_EQ(sizesIn(document),
                           (std::vector<int32_t>{220, 220, 220, 320, 320, 320, 320, 320, 320, 220}));
                 // Gives all characters but the last, the paragraph mark, the format of the first
                 // one. The Thai letters then have the smaller size, which is not the one that
                 // their style has for them.
                 CTextCharArray& cells = getFirstLine(document)->m_Chars;
                 for (int32_t i = 1; i + 1 < cells.getCount(); ++i)
                     cells.getAt(i)->attrIndex = cells.getAt(0)->attrIndex;
             });
    // The size is 220 for each character, Thai or not. For the Thai ones, the file has to say so,
    // as the style would make them 320.
    EXPECT_THAT(sizesIn(*ReadDocx({{"document", body}, {"styles", styles}})), testing::Each(220)) << body;
}

TEST_F(DocxKeep, AStyleOfTheAppKeepsItsLookWhereTheFileHasOneOfItsName) {
    // The style has the name of one that the program offers itself, but a size of 60 half points,
    // which is 600 in the model.
    const std::string styles =
        "<w:style w:type='paragraph' w:styleId='B'><w:name w:val='Bullet'/><w:rPr><w:sz "
        "w:val='60'/></w:rPr></w:style>";
    const std::string body =
        save({{"document", P("a") + P("b", "<w:pStyle w:val='B'/>")}, {"styles", styles}},
             [](CWpDocument& document) {
                 constexpr int32_t kBullet = 7;
                 attachEditor(document);
                 document.m_Caret->moveTo(getFirstLine(document), 0);
                 ASSERT_TRUE(applyStyleByIndex(document, kBullet));
                 // The paragraph gets the look that the program has for this style, 200, and not
                 // the one of the file with the same name.
                 EXPECT_EQ(document.getCharAttr(*getFirstLine(document)->getFirstTextChar()).size, 200);
             });
    const auto saved = ReadDocx({{"document", body}, {"styles", styles}});
    // In the saved file, each of the two paragraphs has its own size. The style of the program
    // must neither take over the definition in the file nor replace it.
    EXPECT_EQ(saved->getCharAttr(*LineWith(getFirstLine(*saved), u'a').getFirstTextChar()).size, 200) << body;
    EXPECT_EQ(saved->getCharAttr(*LineWith(getFirstLine(*saved), u'b').getFirstTextChar()).size, 600) << body;
}

TEST_F(DocxKeep, SpaceBetweenLinesIsAddedToTheLargestText) {
    // The size of 48 half points is 480 in the model. The rule that is set here adds a space to
    // the height of the text.
    const std::string body =
        save({{"document", "<w:p>" + R("a", "<w:sz w:val='48'/>") + "</w:p>"}}, [](CWpDocument& document) {
            CLine& line = *getFirstLine(document);
            CParaAttr attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
            attr.lineRule = LineRule::add;
            attr.lineValue = 100;
            line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
        });
    // 480 for the text and 100 between the lines make 580. The file has no rule for adding, so the
    // sum is written.
    EXPECT_NE(body.find("w:line=\"580\""), body.npos) << body;
}

// ---- What a second save could lose

// A file that was saved before has styles with names like these, and other programs take any number for an
// id.
TEST_F(DocxKeep, NothingNewGetsANameThatTheFileHasForSomethingElse) {
    // A character style with one effect. The names that the tests give them are of the pattern
    // that saves use for formats they make up, so a new format could get a name that is taken.
    const auto styleOf = [](const char* name, const char* id, const char* look) {
        return std::string("<w:style w:type='character' w:styleId='") + id + "'>" + Val("name", name) +
               "<w:rPr><w:" + look + "/></w:rPr></w:style>";
    };
    const std::string drawing = "<w:r>" + ShapeDrawing("") + "</w:r>";
    // One drawing has an id and the other, made of the same string, has none. The id is
    // 2147483647, the largest number with a sign in 32 bits, so the next id cannot be had by
    // adding one to the largest.
    std::string numbered = drawing;
    numbered.insert(numbered.find("<wp:wrapNone/>"), "<wp:docPr id='2147483647' name='a'/>");
    const std::string body =
        save({{"styles",
               styleOf("CharAttribute1", "Character1", "b") + styleOf("CharAttribute2", "Character2", "i")},
              {"document", P(numbered + R("a", Val("rStyle", "Character1"))) + P("b")}},
             [](CWpDocument& document) {
                 attachEditor(document);
                 selectFrame(document, *document.m_Frames.getFirst());
                 // The copy of the drawing goes into the second paragraph and needs an id of its
                 // own there. After that, the letter in this paragraph gets an effect that no
                 // style of the file has, so a new style is needed as well.
                 const auto drawn = copyToClip(document);
                 editTextAt(document, {getFirstLine(document)->getNextLine(), 1});
                 pasteClip(document, *drawn);
                 CTextChar& letter = *getFirstLine(document)->getNextLine()->m_Chars.getAt(0);
                 CCharAttr struck = document.getCharAttr(letter);
                 struck.effects |= kStrikeThrough;
                 letter.attrIndex = document.m_CharAttrPool.findOrAdd(struck);
             });
    std::set<std::string> styles;
    const std::string part = ReadXmlPart(OpcPackage(path), "word/styles.xml");
    // An id that is there twice fails at its second insertion. The same is done below for the ids
    // of the drawings, of which there have to be two.
    for (const XmlSource& style : XmlSource::RootOf(part).children("style"))
        EXPECT_TRUE(styles.emplace(style.attribute("w:styleId").value_or("")).second) << part;
    std::set<int64_t> drawings;
    const std::string whole = "<x>" + body + "</x>";
    for (const XmlSource& each : XmlSource{whole}.descendants("docPr"))
        EXPECT_TRUE(drawings.insert(each.number("id")).second) << body;
    EXPECT_EQ(drawings.size(), 2u) << body;
    const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
    finishLoading(*saved);
    const CTextCharArray& first = LineWith(getFirstLine(*saved), u'a').m_Chars;
    // The first line begins with the anchor of the drawing, so the first plain character is looked
    // for. The two letters have the effects they should, so neither style was replaced by the
    // other.
    EXPECT_EQ(saved->getCharAttr(*std::ranges::find_if(first, IsPlainTextCharacter)).effects, kBold);
    EXPECT_EQ(saved->getCharAttr(*LineWith(getFirstLine(*saved), u'b').m_Chars.getAt(0)).effects,
              kStrikeThrough);
}

// A letter shows whole paragraphs, tables and pictures under a condition. All that it might show is in the
// code of the field.
TEST_F(DocxKeep, AConditionOverSeveralParagraphsStaysOneField) {
    // A piece of the code of a field. The code in this test is spread over runs in several
    // paragraphs and over a cell.
    const auto code = [](const std::string& text) {
        return "<w:r><w:instrText>" + text + "</w:instrText></w:r>";
    };
    const std::string shape = "<w:r>" + ShapeDrawing("") + "</w:r>";
    const std::string before = P("a"),
                      field = P(R("b") + FieldSign("begin") + code("IF 1 = 1") + shape, "<w:keepNext/>") +
                              "<w:tbl><w:tblPr/>" + Row("<w:tc><w:tcPr/>" + P(code("one")) + "</w:tc>") +
                              "</w:tbl>" + P(code("two")) +
                              P(code("three") + FieldSign("separate") + R("c")) +
                              P(R("d") + FieldSign("end") + R("e"));
    const DocxParts parts{{"document", before + field + P("f")}};
    const auto opened = ReadDocx(parts);
    // The "b" and the "c" are in the same paragraph of the model, since all that is between them
    // is code. Neither the table nor the drawing is to be seen.
    EXPECT_EQ(Outline(*opened), "a|bc|de|f|");

    // The edit is outside of the field, so all of its paragraphs are kept as one block, together
    // with the one behind them.
    std::string body = save(parts, TypeBehind(u'a'));
    EXPECT_NE(body.find(field + P("f")), body.npos) << body;
    for (const char16_t letter : {u'b', u'c', u'd', u'e'}) {
        body = save(parts, TypeBehind(letter));
        size_t at = 0;
        // The order in which the pieces of the field have to follow. It also has the places where
        // one paragraph ends and the next begins, so the code must not be drawn together into one
        // paragraph.
        for (const char* piece : {">b", "\"begin\"", "IF 1", "<w:drawing", "</w:p><w:tbl>", "one", "two",
                                  "</w:p><w:p>", "three", "\"separate\"", ">c", ">d", "\"end\"", ">e"}) {
            // Works on a copy in which all quotes are double, so that one list of pieces will do
            // for kept text and for new text.
            std::string either = body;
            std::ranges::replace(either, '\'', '"');
            const size_t found = either.find(piece, at);
            ASSERT_NE(found, either.npos) << piece << " in " << body;
            at = found;
        }
        // One table and one drawing, both from the code. The property that the first paragraph has
        // is also there once, though the model has that paragraph and the last one of the code as
        // a single one.
        EXPECT_EQ(CountOf(body, "<w:tbl>") + CountOf(body, "<w:drawing"), 2) << body;
        EXPECT_EQ(CountOf(body, "<w:keepNext"), 1) << body;
        const auto saved = DocumentOpenByType(path, DocumentType::docx, "");
        finishLoading(*saved);
        std::string text = "a|bc|de|f|";
        // Makes the expected outline from the one before the edit by putting the "x" behind the
        // letter that was typed at.
        text.insert(text.find(static_cast<char>(letter)) + 1, "x");
        EXPECT_EQ(Outline(*saved), text);
    }
    // Deleting what it shows deletes the field.
    const auto deleteResult = [](CWpDocument& document) {
        attachEditor(document);
        CLine* line = &LineWith(getFirstLine(document), u'c');
        // From the beginning of the first line with the result to the end of the text behind the
        // field. The whole result is selected, and no part of the code is, as the selection cannot
        // show it.
        document.m_Caret->select({line, 0}, {line->getNextLine(), line->getNextLine()->getCharCount() - 1});
        deleteSelection(document);
    };
    body = save(parts, deleteResult);
    // With the result gone, none of the three signs is left, so neither the code nor the table and
    // the drawing in it stay behind with nothing to show them.
    EXPECT_EQ(CountOf(body, "fldChar"), 0) << body;
}

// A code without an end would hide all that follows.
TEST_F(DocxKeep, ACodeThatNeverEndsHidesNoText) {
    // A field that begins and has a code, but neither a separator nor an end. It stands once at
    // the end of a paragraph and once at the beginning of one.
    const std::string begin = FieldSign("begin") + "<w:r><w:instrText>IF 1 = 1</w:instrText></w:r>";
    const auto document = ReadDocx({{"document", P(R("a") + begin) + P("b") + P(begin + R("c")) + P("d")}});
    // All four letters are shown, the "c" directly behind the open code included. The code itself
    // is not shown as text.
    EXPECT_EQ(Outline(*document), "a|b|c|d|");
}

// Text that was deleted while changes were tracked, and hidden drawings, are only in the file.
TEST_F(DocxKeep, WhatIsNotShownKeepsItsNotesCommentsAndPictures) {
    const SharedBytes png = PatternFillPicture({.pattern = 5})->bytes;
    // Gives the reference for a note or for a comment, according to the element.
    const auto reference = [](const std::string& element, const std::string& id) {
        return "<w:r><w:" + element + "Reference w:id='" + id + "'/></w:r>";
    };
    const std::string picture =
        "<w:r><w:pict><v:shape style='width:9pt;height:9pt'><v:imagedata r:id='image'/></v:shape></w:pict>"
        "</w:r>";
    // A box that is marked as hidden and has a link on it, so it refers to another part although
    // nothing of it is shown.
    std::string hidden = ShapeDrawing("<wps:txbx><w:txbxContent>" + P("box") + "</w:txbxContent></wps:txbx>");
    hidden.insert(hidden.find("<wp:wrapNone/>"),
                  "<wp:docPr id='4' hidden='1'><a:hlinkClick r:id='image'/></wp:docPr>");
    // In the first paragraph, the deleted run has a note, a picture and a comment. The second
    // paragraph has a note that is shown, so the notes of shown and of deleted text are in one
    // part.
    const DocxParts parts{
        {"document", P(R("a") + "<w:del w:id='9' w:author='Ann'>" + reference("footnote", "2") + picture +
                       reference("comment", "4") + "</w:del><w:r>" + hidden + "</w:r>") +
                         P(R("b") + reference("footnote", "3"))},
        {"image", {png.span().begin(), png.span().end()}},
        {"comments", "<w:comment w:id='4'>" + P("why") + "</w:comment>"},
        {"footnotes", "<w:footnote w:id='2'>" + P("second") + "</w:footnote><w:footnote w:id='3'>" +
                          P("third") + "</w:footnote>"}};
    const std::string body = save(parts, TypeBehind(u'a'));
    // Each of these is in the edited paragraph once. The text of the note and that of the comment
    // are then looked for in their parts, as a reference alone would lead to nothing.
    for (const char* kept :
         {"<w:footnoteReference w:id=\"2\"", "<v:imagedata", "commentReference", "hidden=", "box"})
        EXPECT_EQ(CountOf(body, kept), 1) << kept << " in " << body;
    OpcPackage saved(path);
    EXPECT_THAT(ReadXmlPart(saved, "word/footnotes.xml"), testing::HasSubstr("second"));
    EXPECT_THAT(ReadXmlPart(saved, "word/comments.xml"), testing::HasSubstr("why"));

    // When the paragraphs change places, the numbers of the notes still ascend, each with its own text.
    save(parts, [](CWpDocument& document) {
        attachEditor(document);
        CLine* second = getFirstLine(document)->getNextLine();
        // Selects the letter and the reference behind it. Pasted in front of the first paragraph,
        // the note then comes before the one that is in the deleted text.
        document.m_Caret->select({second, 0}, {second, 2});
        const auto clip = copyToClip(document);
        editTextAt(document, {getFirstLine(document), 0});
        pasteClip(document, *clip);
    });
    const std::string notes = ReadXmlPart(OpcPackage(path), "word/footnotes.xml");
    // The note of the deleted text is there once and the copied one twice, as the pasted reference
    // has a note of its own.
    EXPECT_EQ(CountOf(notes, "second"), 1) << notes;
    EXPECT_EQ(CountOf(notes, "third"), 2) << notes;

    // A copy of the drawing has a number of its own.
    const std::string twice = save(parts, [](CWpDocument& document) {
        attachEditor(document);
        CLine* first = getFirstLine(document);
        // The whole first paragraph is copied in front of itself, with the hidden drawing and its
        // id.
        document.m_Caret->select({first, 0}, {first->getNextLine(), 0});
        const auto clip = copyToClip(document);
        editTextAt(document, {first, 0});
        pasteClip(document, *clip);
    });
    // Both drawings are there and both are still hidden. At most one has the id 4, as an id must
    // not be there twice.
    EXPECT_EQ(CountOf(twice, "hidden="), 2) << twice;
    EXPECT_LE(CountOf(twice, "<wp:docPr id=\"4\""), 1) << twice;
}

// The comment ends between two cells, and the text refers to it in the second.
TEST_F(DocxKeep, ACommentOnCellsStaysWhicheverIsEdited) {
    // The range begins in the first cell and ends between the two, where it belongs to no
    // paragraph. The reference is in the second cell, so the comment has a piece at each of three
    // places.
    const std::string table = "<w:tbl><w:tblPr/>" +
                              Row("<w:tc><w:tcPr/>" + P(Comment("commentRangeStart") + R("a")) + "</w:tc>" +
                                  Comment("commentRangeEnd") + "<w:tc><w:tcPr/>" +
                                  P(R("b") + "<w:r>" + Comment("commentReference") + "</w:r>") + "</w:tc>") +
                              "</w:tbl>";
    // The edits go into the cell with the beginning, into the one with the reference, and into the
    // text behind the table. In each case the mark between the cells has to come out once,
    // although no edited paragraph has it.
    for (const char16_t letter : {u'a', u'b', u'c'}) {
        const std::string body = save(
            {{"document", table + P("c")}, {"comments", "<w:comment w:id='4'>" + P("why") + "</w:comment>"}},
            TypeBehind(letter));
        for (const char* element : {"commentRangeStart ", "commentRangeEnd ", "commentReference "})
            EXPECT_EQ(CountOf(body, element), 1) << body;
    }
}

}  // namespace
}  // namespace kx
