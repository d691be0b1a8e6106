/*
 * Writes documents to real files and checks either the XML that comes out or what a fresh load
 * makes of it. A case starts from markup built into a package, from a stored file, or from a
 * document typed and changed in memory. The result is then queried by a Python expression over its
 * parts, which does not depend on the app's own reader, or is opened again and compared in terms
 * of the model. Where a property must outlive the binary format too, the file goes through DOC
 * twice and back to the same path, so that one query can be asked before and after. Queries
 * concern whatever was saved last at that path.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>

#include "engine/common/errors.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ooxml/chart_reader/chart_shadow.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/style_list.h"
#include "tests/docx/outline.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

// Content that begins with "<" is taken as finished block markup and goes in as it is; other text,
// the empty string too, is wrapped in a paragraph, since a cell must contain one. Bare runs
// therefore need P() around them before they are passed.
std::string Cell(const std::string& content, const std::string& props = "") {
    return "<w:tc><w:tcPr>" + props + "</w:tcPr>" + (content.starts_with('<') ? content : P(content)) +
           "</w:tc>";
}
std::string Row(const std::string& cells) { return "<w:tr>" + cells + "</w:tr>"; }
std::string Table(const std::string& rows) { return "<w:tbl>" + rows + "</w:tbl>"; }
std::string Pict(const std::string& vml) { return "<w:r><w:pict>" + vml + "</w:pict></w:r>"; }
std::string TextBox(const std::string& content) {
    return Pict("<v:rect style='width:90pt;height:30pt'><v:textbox>" + content + "</v:textbox></v:rect>");
}
// The list is the number of a w:num, and levels count from 0, so Item("c", 1, 2) is on the third
// level of list 1. The numbering part has to define that list.
std::string Item(const std::string& text, int list, int level) {
    return P(text, "<w:numPr>" + Val("ilvl", std::to_string(level)) + Val("numId", std::to_string(list)) +
                       "</w:numPr>");
}
std::string Level(int index, const std::string& format, const std::string& text, int start = 1) {
    return "<w:lvl w:ilvl='" + std::to_string(index) + "'>" + Val("start", std::to_string(start)) +
           Val("numFmt", format) + Val("lvlText", text) + "</w:lvl>";
}

// The picture is that of fill pattern 5. One case below uses these bytes as the image of a pattern
// fill and expects the reader to recognise number 5 again, so another pattern here must be changed
// there too.
std::string PngBytes() {
    const SharedBytes png = PatternFillPicture({.pattern = 5})->bytes;
    return {png.span().begin(), png.span().end()};
}

class DocxSave : public testing::Test {
protected:
    // Laid out first, so that the writer meets broken lines and divided tables.
    void save(const DocxParts& parts) {
        const std::unique_ptr<CWpDocument> document = OpenDocx(BuildDocx(parts));
        SaveAsDispatch(*document, path);
    }
    // Loads the whole text through the filter but asks for no layout. Cases that compare positions
    // or count pages have to call layoutDocument or finishLoading on the result first.
    std::unique_ptr<CWpDocument> reopen(const char* password = "") {
        std::unique_ptr<CWpDocument> document = DocumentOpenByType(path, DocumentType::docx, password);
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        return document;
    }
    // Saves it as DOC, that again, and that as DOCX in its place.
    void passThroughDoc() {
        // The way is saved.docx, 1.doc, 2.doc, saved.docx. The step from DOC to DOC matters: it
        // shows whether what the DOC reader found can be written again, not only what the DOCX
        // reader handed over.
        std::string last = path;
        for (const char* next : {"1.doc", "2.doc", "saved.docx"}) {
            const auto document = DocumentOpenByType(last, ClassifyDocumentPath(last), "");
            // An unchanged document may be copied as a file when the format stays the same, which
            // would leave the writer out of the step from 1.doc to 2.doc. The flag forces a real
            // save.
            document->m_bModified = true;
            SaveAsDispatch(*document, last = folder / next);
        }
    }
    // What an expression gives for the saved file, with `part(name)` as the root element of a part.
    std::string ask(const std::string& expression) {
        // The second line of the script parses every XML and relationship part, so a malformed one
        // stops the script even if the expression never touches it. The helper all() hides
        // Python's own and lists elements in document order; text() joins w:t only, so deleted
        // text and field instructions do not count. The value is printed with str(), so lists
        // appear as Python writes them, with quotes and doubled backslashes.
        return RunPython(
            "import zipfile, xml.etree.ElementTree as T\nz = zipfile.ZipFile(sys.argv[1])\n"
            "[T.fromstring(z.read(n)) for n in z.namelist() if n.endswith(('.xml', '.rels'))]\n"
            "W = '{http://schemas.openxmlformats.org/wordprocessingml/2006/main}'\n"
            "part = lambda name: T.fromstring(z.read('word/' + name + '.xml'))\n"
            "all = lambda tag, name='document': list(part(name).iter(W + tag))\n"
            "text = lambda element: ''.join(t.text or '' for t in element.iter(W + 't'))\n"
            "sys.stdout.buffer.write(str(" +
                expression + ").encode())",
            path);
    }

    // Has to be declared before the path, which is built from it, because members are initialised
    // in the order of their declaration.
    TestFolder folder;
    const std::string path = folder / "saved.docx";
};

// A text box would have a fixed height, or only that of its text.
TEST_F(DocxSave, ACopyOfAFrameWithALeastHeightStillGrowsWithItsText) {
    const std::string frame =
        "<w:framePr w:w='3000' w:h='2000' w:hRule='atLeast' w:vAnchor='text' "
        "w:hAnchor='page' w:x='5000' w:y='200'/>";
    const auto document = OpenDocx(BuildDocx({{"document", P("framed", frame) + P("beside")}}));
    finishLoading(*document);
    // The copy of page 1 becomes page 2, so the file must contain two frames with the same height
    // and the same rule. A copy that had become a text box would leave only one w:framePr to find.
    ASSERT_TRUE(insertPageRecorded(*document, 2, [&](int32_t at) -> CPage& {
        return copyPage(*document, at, *document->m_Pages.getPage(1));
    }));
    SaveAsDispatch(*document, path);
    EXPECT_EQ(ask("[(f.get(W + 'h'), f.get(W + 'hRule')) for f in all('framePr')]"),
              "[('2000', 'atLeast'), ('2000', 'atLeast')]");
}

TEST_F(DocxSave, ADrawingInATableStaysInItsCellOrOnThePageInEveryFormat) {
    // The two drawings differ in o:allowincell alone; both ask for a place relative to the page.
    // The one that may be in its cell is afterwards placed from the column, as the cell is what
    // surrounds it, and the other still from the page.
    const auto cellWith = [](const std::string& attribute) {
        return Cell(P(Pict("<v:rect " + attribute +
                           " style='position:absolute;margin-left:20pt;margin-top:5pt;width:9pt;height:9pt;"
                           "mso-position-horizontal-relative:page'/>")));
    };
    save({{"document", Table(Row(cellWith("") + cellWith("o:allowincell='f'"))) + P("a")}});
    passThroughDoc();
    const auto saved = reopen();
    std::vector<HorzRelative> bases;
    // The list of frames also contains the table that holds the two cells, so it is passed over.
    // The bases that remain are in the order of the drawings.
    for (const CFrame& frame : saved->m_Frames)
        if (!frame.getTable()) bases.push_back(frame.m_nHorzRelative);
    EXPECT_EQ(bases, (std::vector{HorzRelative::column, HorzRelative::page}));
}

TEST_F(DocxSave, AFloatingTableStaysAlignedInEveryFormat) {
    const std::string place =
        "<w:tblpPr w:horzAnchor='page' w:tblpXSpec='right' w:vertAnchor='margin' w:tblpYSpec='bottom'/>";
    save({{"document",
           "<w:tbl><w:tblPr>" + place + "</w:tblPr>" + Row(Cell(P("a") + P("b"))) + "</w:tbl>" + P("c")}});
    passThroughDoc();
    // ElementTree writes an attribute as {namespace}name, and the split drops the namespace. The
    // four parts are looked for one by one, so neither their order nor further attributes of the
    // element matter. The alignments must come back as words and not as the distances they amount
    // to.
    const std::string found = ask("{k.split('}')[1]: v for k, v in all('tblpPr')[0].items()}");
    for (const char* part :
         {"'horzAnchor': 'page'", "'tblpXSpec': 'right'", "'vertAnchor': 'margin'", "'tblpYSpec': 'bottom'"})
        EXPECT_THAT(found, testing::HasSubstr(part));
}

TEST_F(DocxSave, ADocumentIsShownAsBeforeWhenItComesFromADocFile) {
    save({{"document", "<w:tbl>" + Row("<w:tc><w:tcPr><w:hideMark/></w:tcPr><w:p/></w:tc>" + Cell("a")) +
                           "</w:tbl>" + P("<w:ins w:id='1' w:author='Ann'>" + R("b") + "</w:ins>")}});
    passThroughDoc();
    // The empty insertion list is not what counts here: the settings must say that markup is off,
    // so that the text of Ann appears as plain text. The second query finds that w:hideMark is
    // still at the empty cell and at no other.
    EXPECT_EQ(ask("[v.get(W + 'markup') for v in all('revisionView', 'settings')]"), "['0']");
    EXPECT_EQ(ask("[text(c) for c in all('tc') if list(c.iter(W + 'hideMark'))]"), "['']");
}

TEST_F(DocxSave, TextBesideAPictureKeepsItsLineSpacing) {
    const std::string picture = Pict("<v:rect style='width:90pt;height:30pt'/>");
    const auto document = ReadDocx({{"document", P(picture + R("a")) + P(picture)}});
    CParaAttr wide;
    wide.lineRule = LineRule::percent;
    wide.lineValue = 200;
    // Formats in the pool are shared through their index, so one is not changed in place. The
    // changed copy is added, or found if there is an equal one, and the line is given its index.
    for (CLine* line = getFirstLine(*document); line; line = line->getNextLine())
        line->m_nParaAttr = document->m_ParaAttrPool.findOrAdd(wide);
    SaveAsDispatch(*document, path);
    // With proportional spacing w:line counts 240ths of a line, so 200 percent is about 480 and
    // single spacing 240; 360 lies between them. The first paragraph has text beside its picture
    // and is written wide. The second has a picture alone and must not be.
    EXPECT_EQ(ask("[int(s.get(W + 'line')) > 360 for s in all('spacing')]"), "[True, False]");
}

// As after a split and a merge, which give only the merged cell a height.
TEST_F(DocxSave, ARowIsAsHighAsTheHighestOfItsCellsAsksFor) {
    const auto document = ReadDocx({{"document", Table(Row(Cell("a") + Cell("b"))) + P("c")}});
    // Row 0, cell 1: the second cell asks for 900 and the first for nothing. The file has one
    // height for a whole row, so the writer must look at all the cells and not just at the first.
    BodyFrames(*document)[0]->getTable()->getRowFrames()[0][1]->m_pCell->m_nMinHeight = 900;
    SaveAsDispatch(*document, path);
    EXPECT_EQ(ask("[h.get(W + 'val') for h in all('trHeight')]"), "['900']");
}

TEST_F(DocxSave, TextInWiderLinesStandsWhereItWillAfterReopening) {
    // Lives outside the block, so that the first document is gone before the file is opened again.
    // The value is the one measured after layout, and the reopened line may differ from it by no
    // more than a unit of rounding.
    int32_t drop = 0;
    {
        const auto document = ReadDocx({{"document", P(R("a"))}});
        CParaAttr wide;
        wide.lineRule = LineRule::percent;
        wide.lineValue = 200;
        CLine& line = *getFirstLine(*document);
        line.m_nParaAttr = document->m_ParaAttrPool.findOrAdd(wide);
        layoutDocument(*document);
        drop = getTextDrop(*document, line);
        SaveAsDispatch(*document, path);
    }
    const auto saved = reopen();
    layoutDocument(*saved);
    EXPECT_NEAR(getTextDrop(*saved, *getFirstLine(*saved)), drop, 1);
}

// As other programs do, some of which begin each name with a capital letter.
TEST_F(DocxSave, StylesThatAllProgramsHaveAreKnownInAnyCase) {
    // The two names are written in the wrong case on purpose, "Heading 1" and "normal". They must
    // be taken for the styles "heading 1" and "Normal" that the app has, both straight from DOCX
    // and after the way through DOC.
    const auto style = [](const std::string& id, const std::string& name) {
        return "<w:style w:type='paragraph' w:styleId='" + id + "'>" + Val("name", name) + "</w:style>";
    };
    save({{"document", P("a", Val("pStyle", "h")) + P("b", Val("pStyle", "n"))},
          {"styles", style("h", "Heading 1") + style("n", "normal")}});
    for (const bool isPassed : {false, true}) {
        if (isPassed) passThroughDoc();
        const auto saved = reopen();
        const CStyleList& styles = *saved->m_StyleList;
        const auto nameOf = [&](const CLine* line) { return styles.findById(line->m_nStyleId)->name; };
        EXPECT_EQ(nameOf(getFirstLine(*saved)).view(), u"heading 1");
        EXPECT_EQ(nameOf(getLastLine(*saved)).view(), u"Normal");
        // Exactly one of each name: the style of the file must have been joined with the built-in
        // one. If it had been added beside it, the paragraphs would still show the right name
        // while the list held two.
        for (const char16_t* name : {u"heading 1", u"Normal"})
            EXPECT_EQ(std::count_if(styles.begin(), styles.end(),
                                    [&](const auto& each) { return each->name.view() == name; }),
                      1);
    }
}

TEST_F(DocxSave, AStyleOfTheUsersOwnIsNotTakenForOneThatAllProgramsHave) {
    // The names differ in case only, as in the case above, but here w:customStyle marks the second
    // as the user's own. It must stay a style apart, so a has "normal" and b, which names no
    // style, has the default "Normal".
    save({{"document", P("a", Val("pStyle", "own")) + P("b")},
          {"styles", "<w:style w:type='paragraph' w:default='1' w:styleId='n'>" + Val("name", "Normal") +
                         "</w:style><w:style w:type='paragraph' w:customStyle='1' w:styleId='own'>" +
                         Val("name", "normal") + "<w:rPr>" + Val("sz", "60") + "</w:rPr></w:style>"}});
    const auto saved = reopen();
    const auto nameOf = [&](const CLine* line) {
        return saved->m_StyleList->findById(line->m_nStyleId)->name;
    };
    EXPECT_EQ(nameOf(getFirstLine(*saved)).view(), u"normal");
    EXPECT_EQ(nameOf(getLastLine(*saved)).view(), u"Normal");
}

TEST_F(DocxSave, ParagraphsKeepTheirSpacesInTheOtherFormatAlsoWhereTheseAddUp) {
    const std::string text = P("a", "<w:spacing w:before='200' w:after='300'/>");
    // With the compatibility setting the spaces add up, so 300 below the first paragraph and 200
    // above the second make 500. The formats themselves must stay 200 and 300 either way; the
    // difference belongs in the flag of the document, not in changed numbers.
    for (const std::string rule : {"", "<w:compat><w:doNotUseHTMLParagraphAutoSpacing/></w:compat>"}) {
        save({{"document", text + text}, {"settings", rule}});
        passThroughDoc();
        const auto saved = reopen();
        EXPECT_EQ(saved->m_bAddsSpaces, !rule.empty());
        for (const CLine* line : {getFirstLine(*saved), getLastLine(*saved)}) {
            const CParaAttr& format = saved->m_ParaAttrPool.get(line->m_nParaAttr);
            EXPECT_EQ(std::pair(format.spaceBefore, format.spaceAfter), std::pair(200, 300)) << rule;
        }
    }
}

TEST_F(DocxSave, TextInAGridKeepsTheLineSpacingThatItIsGiven) {
    const auto document =
        ReadDocx({{"document", P(R("a", Val("sz", "21"))) + P(R("b", Val("sz", "21"))) +
                                   "<w:sectPr><w:docGrid w:type='lines' w:linePitch='312'/></w:sectPr>"}});
    CLine& line = *getFirstLine(*document);
    // Paragraph 1 is left alone and serves as the measure: its spacing comes from the grid of 312
    // and the size of its text. It has to return nearly exactly, within 0.1, while paragraph 0
    // must return with the 130 that it is given here.
    const double inGrid = FormatOf(*document, 1).lineValue;
    CParaAttr wide = document->m_ParaAttrPool.get(line.m_nParaAttr);
    wide.lineValue = 130;
    line.m_nParaAttr = document->m_ParaAttrPool.findOrAdd(wide);
    // The format is set behind the back of the editing commands, so the document is marked as
    // changed by hand. Otherwise a save in its own format could just copy the file it was opened
    // from.
    document->m_bModified = true;
    for (const char* name : {"saved.docx", "saved.doc"}) {
        SaveAsDispatch(*document, folder / name);
        const auto saved = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        finishLoading(*saved);
        EXPECT_NEAR(FormatOf(*saved, 0).lineValue, 130, 1) << name;
        EXPECT_NEAR(FormatOf(*saved, 1).lineValue, inGrid, 0.1) << name;
    }
}

TEST_F(DocxSave, LineSpacingFollowsTheSizeThatTextIsGiven) {
    struct Case {
        std::string spacing, section;
        bool isInPercent;  // of the size, so it stays
    };
    const std::string grid = "<w:sectPr><w:docGrid w:type='lines' w:linePitch='312'/></w:sectPr>";
    // The three cases are one and a half lines, at least 300 units, and a grid without a spacing
    // of its own. Only the first is a share of the text size, so only there may the stored value
    // stay the same when the text grows.
    for (const auto& [spacing, section, isInPercent] :
         {Case{"<w:spacing w:line='360' w:lineRule='auto'/>", "", true},
          Case{"<w:spacing w:line='300' w:lineRule='atLeast'/>", "", false}, Case{"", grid, false}}) {
        const auto spacingOf = [](CWpDocument& document) {
            const CParaAttr& attr = FormatOf(document, 0);
            return std::pair(attr.lineRule, attr.lineValue);
        };
        std::pair<LineRule, double> shown;
        {
            const auto document = ReadDocx({{"document", P("ab", spacing) + section}});
            layoutDocument(*document);
            const auto before = spacingOf(*document);
            CLine& line = *getFirstLine(*document);
            // Only b, the cell from 1 to 2, becomes larger. Sizes are in twentieths of a point, so
            // 900 is 45pt, which is more than the 300 units of the second case and the pitch of
            // 312 of the third; one large letter is enough to change the line.
            applyCharFormatToRange(*document, {{&line, 1}, {&line, 2}},
                                   {{.size = 900, .size2 = 900}, kMaskSizes});
            shown = spacingOf(*document);
            EXPECT_EQ(shown == before, isInPercent) << spacing;
            SaveAsDispatch(*document, path);
        }
        // What is compared is the spacing as it was after the change and not as the source had it,
        // so a writer that put back the old markup would be noticed.
        EXPECT_EQ(spacingOf(*reopen()), shown) << spacing;
    }
}

// Such a break is left when the page between is deleted.
TEST_F(DocxSave, ABreakBeforeWhatBeginsAPageAnywayGivesNoEmptyPage) {
    save({{"document", P(R("a") + "<w:r><w:br w:type='page'/></w:r>") + P("b", "<w:pageBreakBefore/>")}});
    passThroughDoc();
    const auto document = reopen();
    layoutDocument(*document);
    // The break ends page 1, and b asks for a new page of its own. Taken separately, the two would
    // leave an empty page between a and b and make three; they have to act as one.
    EXPECT_EQ(document->getActivePages().getCount(), 2);
}

TEST_F(DocxSave, LineSpacingIsAsBeforeOnceLettersOfAnotherScriptAreDeleted) {
    const std::string fonts = "<w:rPr><w:rFonts w:ascii='Arial' w:eastAsia='Malgun Gothic'/></w:rPr>";
    const auto document = ReadDocx({{"document", P("<w:r>" + fonts + "<w:t>ab</w:t></w:r>")}});
    layoutDocument(*document);
    // Looks the line up anew at each use, so that no reference to it is held across the insertion
    // and the deletion.
    const auto line = [&]() -> CLine& { return *getFirstLine(*document); };
    const int32_t before = line().m_nParaAttr;
    const CTextCharArray korean(u"\uD55C", 1, line().getChar(0)->attrIndex);
    insertAt(*document, {&line(), 1}, TextFragment(korean));
    // The Korean letter brings in the second font, and the format of the paragraph changes with
    // it. After the letter is deleted the index itself must be the old one, not merely a similar
    // value: equal formats share one place in the pool.
    EXPECT_NE(line().m_nParaAttr, before);
    deleteRange(*document, {{&line(), 1}, {&line(), 2}});
    EXPECT_EQ(line().m_nParaAttr, before);
}

// The letters of its part decide, or the mark where it is empty.
TEST_F(DocxSave, LineSpacingFollowsWhenAParagraphIsDividedAndJoined) {
    const std::string fonts = "<w:rPr><w:rFonts w:ascii='Arial' w:eastAsia='Malgun Gothic'/></w:rPr>";
    const auto document =
        ReadDocx({{"document", P("<w:r>" + fonts + "<w:t>ab\uD55C</w:t></w:r>") + P("cd")}});
    layoutDocument(*document);
    // Counts lines, not paragraphs. That comes to the same here, because the paragraphs are too
    // short to be broken.
    const auto line = [&](int32_t number) -> CLine& {
        CLine* at = getFirstLine(*document);
        while (--number >= 0) at = at->getNextLine();
        return *at;
    };
    const int32_t korean = line(0).m_nParaAttr;
    const CTextCharArray mark(u"\n", 1, line(0).getChar(0)->attrIndex);
    // The later place comes first, so that offset 2 is still right for the second insertion. "ab",
    // U+D55C and the mark become three paragraphs: "ab", the Korean letter alone, and an empty one
    // with the old mark.
    insertAt(*document, {&line(0), 3}, TextFragment(mark));
    insertAt(*document, {&line(0), 2}, TextFragment(mark));
    // "ab" no longer has the Korean letter and gets another spacing, the letter's own paragraph
    // keeps the old one, and the empty one goes by its mark, which gives the same as "ab".
    EXPECT_NE(line(0).m_nParaAttr, korean);
    EXPECT_EQ(line(1).m_nParaAttr, korean);
    EXPECT_EQ(line(2).m_nParaAttr, line(0).m_nParaAttr);
    // Deletes just the mark behind "ab". The two parts are one paragraph again, with the Korean
    // letter in it, and the first format has to come back.
    deleteRange(*document, {{&line(0), 2}, {&line(1), 0}});
    EXPECT_EQ(line(0).m_nParaAttr, korean);
}

TEST_F(DocxSave, ATableStaysFirstWhereObjectsFloatOnItsPage) {
    PaintedDocument document;
    CLine& line = document.addParagraph(u"", {});
    document.addParagraph(u"after", {});
    finishLoading(document);
    // No paragraph is added behind the table, so the only one left on the page is "after". The
    // shape floats and needs a paragraph to hang from in the file.
    NewTableRequest request{.paragraphAfter = false};
    ASSERT_TRUE(insertTableAt(document, {&line, 0}, request));
    reflowRange(document, &line);
    document.addShape(CPresetShape::kRectangle, {500, 500, 900, 900}, 0);
    SaveAsDispatch(document, path);
    // The children of the body in their order. The shape must hang from the paragraph behind the
    // table; one made for it in front would push the table off the top of the page and show here
    // as a leading 'p'.
    EXPECT_EQ(ask("[e.tag.split('}')[1] for e in part('document')[0]]"), "['tbl', 'p', 'sectPr']");
}

TEST_F(DocxSave, PicturesOfFormulasStayLoweredInTheirLine) {
    save({{"document", P(R("x") + "<w:r><w:rPr>" + Val("position", "-10") +
                         "</w:rPr><w:pict><v:rect style='width:30pt;height:14pt'/></w:pict></w:r>")}});
    passThroughDoc();
    // The value counts half points, so -10 lowers the picture by 5pt. The run with x has no
    // position, and the list with a single entry shows that it did not get one on the way.
    EXPECT_EQ(ask("[e.get(W + 'val') for e in all('position')]"), "['-10']");
}

TEST_F(DocxSave, AShapeStaysAlignedInTheOtherFormat) {
    const std::string place =
        "mso-position-horizontal:right;mso-position-horizontal-relative:page;"
        "mso-position-vertical:bottom;mso-position-vertical-relative:margin";
    save({{"document", P(Pict("<v:rect style='position:absolute;width:30pt;height:14pt;" + place + "'/>"))}});
    passThroughDoc();
    // The alignment is compared as the end of the style, in this order. A property that the writer
    // came to add behind these four would break the comparison although the shape is still
    // aligned.
    EXPECT_EQ(ask("part('document').find('.//{urn:schemas-microsoft-com:vml}rect').get('style').endswith('" +
                  place + "')"),
              "True");
}

TEST_F(DocxSave, ATableStaysWhereTheFirstLineOfItsParagraphBegan) {
    PaintedDocument document;
    CParaAttr indented;
    // The first line of the empty paragraph begins 700 units in, and the table that is put there
    // starts from that line and not from the margin.
    indented.firstIndent = 700;
    CLine& line = document.addParagraph(u"", {}, indented);
    finishLoading(document);
    NewTableRequest request;
    ASSERT_TRUE(insertTableAt(document, {&line, 0}, request));
    reflowRange(document, &line);
    SaveAsDispatch(document, path);
    const auto saved = reopen();
    finishLoading(*saved);
    // Compares laid out frames on both sides, which is why the saved file is loaded to the end
    // first. The tolerance of 20 units is one point, far less than the indent of 700 that could
    // get lost.
    EXPECT_NEAR(saved->m_Frames.getFirst()->m_rcFrame.left, document.m_Frames.getFirst()->m_rcFrame.left, 20);
}

TEST_F(DocxSave, WhatIsSavedOpensAsTheSameText) {
    // Both lists use one definition, whose first level starts at 3, so list 1 begins with "Article
    // III."; list 2 overrides the start and begins with "Article I.". Labels are cells of their
    // line, so a wrong number shows in the outline that is compared.
    const std::string numbering =
        "<w:abstractNum w:abstractNumId='0'>" + Level(0, "upperRoman", "Article %1.", 3) +
        Level(1, "lowerLetter", "%1.%2)") + Level(2, "bullet", "-") + "</w:abstractNum>" +
        "<w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num><w:num w:numId='2'>" +
        Val("abstractNumId", "0") + "<w:lvlOverride w:ilvl='0'>" + Val("startOverride", "1") +
        "</w:lvlOverride></w:num>";
    std::string longText, longTable;
    for (int i = 0; i < 1500; ++i) longText += "word ";
    // The first cell is merged down over the 150 rows and holds 1500 words, which are more than a
    // page has room for. The merged cell must therefore be divided over pages and still be written
    // as one.
    for (int i = 0; i < 150; ++i)
        longTable += Row(Cell(i == 0 ? longText : "", Val("vMerge", i == 0 ? "restart" : "continue")) +
                         Cell(std::to_string(i)));
    const std::pair<const char*, std::string> bodies[] = {
        {"runs",
         P(R(" a &amp; &lt;b ") + R("한글", "<w:b/>") + "<w:r><w:tab/><w:br/></w:r>" + R("c")) + P("")},
        {"page break", P(R("a") + "<w:r><w:br w:type='page'/></w:r>") + P("b")},
        {"long paragraph", P(longText)},
        {"link in a comment", P("<w:commentRangeStart w:id='1'/><w:hyperlink r:id='hyperlink'>" + R("a") +
                                "</w:hyperlink>" + R("b") + "<w:commentRangeEnd w:id='1'/>")},
        {"bookmark",
         P("<w:bookmarkStart w:id='1' w:name='m'/>" + R("a")) + P("<w:bookmarkEnd w:id='1'/>" + R("b"))},
        {"lists", Item("a", 1, 0) + Item("b", 1, 1) + Item("c", 1, 2) + P("d") + Item("e", 1, 1) +
                      Item("f", 1, 0) + Item("g", 1, 1) + Item("h", 2, 0) + Item("i", 2, 1)},
        {"nested table", Table(Row(Cell(Table(Row(Cell("a") + Cell("b"))) + P("c")) + Cell("d"))) + P("e")},
        {"table over pages", Table(longTable + Row(Cell(longText) + Cell("z"))) + P("")},
        {"floating table",
         "<w:tbl><w:tblPr><w:tblpPr w:tblpX='99'/></w:tblPr>" + Row(Cell("a")) + "</w:tbl>" + P("b")},
        {"text box", P(TextBox(P("a") + Table(Row(Cell("b"))) + P("c")) + R("d"))},
        {"empty end of a section", P("a") + P("") + P("", "<w:sectPr/>") + P("b")},
        {"empty item at the end of a section",
         Item("a", 1, 0) + Item("", 1, 0) + P("", "<w:sectPr/>") + Item("b", 1, 0)},
    };
    for (const auto& [name, body] : bodies) {
        // Every body gets the same numbering, link and comment parts, though some refer to none of
        // them, so the table above has to name the body alone.
        const DocxParts parts{{"document", body},
                              {"numbering", numbering},
                              {"hyperlink", "http://a.example/"},
                              {"comments", "<w:comment w:id='1'>" + P("why") + "</w:comment>"}};
        // The expected text is what a first reading gives, and the saved file is read in the same
        // way. This proves that saving loses nothing of what was read; it does not prove that the
        // reading itself is right.
        std::string expected = Outline(*ReadDocx(parts));
        save(parts);
        EXPECT_EQ(Outline(*reopen()), expected) << name;
    }
}

// The second item is bold with its number, the third has a bold mark only.
TEST_F(DocxSave, ItemsKeepTheLooksOfTheirNumbersInOneList) {
    const CCharFormat bold{{.effects = kBold}, kMaskBold};
    for (const char* name : {"saved.docx", "saved.doc"}) {
        {
            // The brackets select the four lines, which then become one list.
            EditedDocument document("[one\ntwo\nthree\nfour]");
            setNumbering(document, 1, false);
            // Offsets count the labels too. "1. one" and its mark take 0 to 6 and the second label
            // 7 to 9, so 10 to 13 is the word "two". "three" begins at 17, and 22 is the place in
            // front of its mark, where bold goes to the mark and not to the word.
            document.select(10, 13);
            applyCharFormat(document, bold);
            document.place(22);
            applyCharFormat(document, bold);
            ASSERT_EQ(document.shown(), "1. one\n2. two\n3. three|\n4. four");
            SaveAsDispatch(document, folder / name);
        }
        const auto document = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        std::vector<bool> boldNumbers;
        for (int index = 0; index < 4; ++index) {
            const CLine& item = Paragraph(*document, index);
            // Cell 0 of an item is the first cell of its label. Only the second number may be
            // bold, since its whole text is; a bold mark alone does not reach the number of the
            // third.
            boldNumbers.push_back(document->getCharAttr(*item.getChar(0)).effects & kBold);
            // All four must still belong to one list. A writer could keep the looks by giving the
            // bold item a list of its own, but the numbers would then no longer follow from one
            // another when the text is edited.
            EXPECT_EQ(item.m_nBulletId, Paragraph(*document, 0).m_nBulletId) << name << index;
        }
        EXPECT_EQ(boldNumbers, (std::vector{false, true, false, false})) << name;
    }
}

// Else they would keep their size when the text of the saved file is made larger.
TEST_F(DocxSave, NumbersWithAFontOfTheirOwnHaveTheSizeOfTheirText) {
    save({{"numbering", "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + Val("numFmt", "decimal") +
                            Val("lvlText", "%1.") +
                            "<w:rPr><w:rFonts w:ascii='Courier New' w:hAnsi='Courier New'/></w:rPr></w:lvl>"
                            "</w:abstractNum><w:num w:numId='1'><w:abstractNumId w:val='0'/></w:num>"},
          {"document", Item("a", 1, 0) + Item("b", 1, 0)}});
    passThroughDoc();
    // One pair for each w:rPr in the numbering part: how many fonts and how many sizes it has. The
    // level keeps its font, 1, and has no size, 0. The outer list has one entry, so the way
    // through DOC must not have made further levels with looks of their own.
    EXPECT_EQ(ask("[[len(list(r.iter(W + name))) for name in ('rFonts', 'sz')] "
                  "for r in all('rPr', 'numbering')]"),
              "[[1, 0]]");
}

TEST_F(DocxSave, ANoteKeepsTheSignThatItsAuthorGaveIt) {
    save({{"document", P("<w:r><w:endnoteReference w:customMarkFollows='1' w:id='1'/><w:t>*</w:t></w:r>" +
                         R(" and more"))},
          {"endnotes", "<w:endnote w:id='1'>" + P("* own") + "</w:endnote>"}});
    // The flag 1 says that the author's own sign follows, and the star stands in a run by itself.
    // The notes part begins with two paragraphs without text, which the writer puts in front of
    // the note. The last list must add nothing: an automatic number beside the star would appear
    // there.
    EXPECT_EQ(ask("[r.get(W + 'customMarkFollows') for r in all('endnoteReference')] + "
                  "[text(r) for r in all('r')] + "
                  "[text(p) for p in all('p', 'endnotes')] + all('endnoteRef', 'endnotes')"),
              "['1', '*', ' and more', '', '', '* own']");
}

TEST_F(DocxSave, AnotherReaderFindsTheSpansNotesCommentsAndLinks) {
    save({{"document",
           Table(Row(Cell("wide", Val("gridSpan", "2")) + Cell("tall", Val("vMerge", "restart"))) +
                 Row(Cell("a") + Cell("b") + Cell("", "<w:vMerge/>"))) +
               P("<w:commentRangeStart w:id='7'/><w:hyperlink r:id='hyperlink'>" + R("😀", "<w:b/>") +
                 "</w:hyperlink><w:commentRangeEnd w:id='7'/><w:r><w:footnoteReference "
                 "w:id='9'/><w:endnoteReference w:id='4'/></w:r>")},
          {"hyperlink", "http://a.example/5%?b c#d#e"},
          {"footnotes", "<w:footnote w:id='9'>" + P("foot") + P("note") + "</w:footnote>"},
          {"endnotes", "<w:endnote w:id='4'>" + P("end") + "</w:endnote>"},
          {"comments", "<w:comment w:id='7'>" + P("one") + P("two") + "</w:comment>"}});
    // Spans come before merges because the query asks for them in this order. The source has a
    // bare w:vMerge in the lower cell, which means a continued merge, and the writer spells that
    // out as 'continue'.
    EXPECT_EQ(
        ask("([text(c) for c in all('tc')], [e.get(W + 'val') for e in all('gridSpan') + all('vMerge')])"),
        "(['wide', 'tall', 'a', 'b', ''], ['2', 'restart', 'continue'])");
    // The writer may give the notes other numbers than the 9 and 4 of the source, so a note is
    // found through the id in its reference. The two paragraphs of the footnote are joined by
    // text(), hence 'footnote'.
    EXPECT_EQ(ask("[text(n) for kind in ('footnote', 'endnote') for n in all(kind, kind + 's') "
                  "if n.get(W + 'id') == all(kind + 'Reference')[0].get(W + 'id')]"),
              "['footnote', 'end']");
    EXPECT_EQ(ask("[text(p) for p in all('p', 'comments')]"), "['one', 'two']");
    // The face takes two UTF-16 units, and so two cells in the model. They must stay together in
    // one run; the 1 behind it is the number of bold marks, which would be 2 if the pair had been
    // divided.
    EXPECT_EQ(ask("text(all('hyperlink')[0]) + str(len(list(all('hyperlink')[0].iter(W + 'b'))))"), "😀1");
    // The percent sign has no two hex digits behind it and becomes %25, and the space becomes %20.
    // The first # begins the fragment and stays, so the second must be %23.
    EXPECT_EQ(ask("[r.get('Target') for r in T.fromstring(z.read('word/_rels/document.xml.rels')) if "
                  "r.get('TargetMode')]"),
              "['http://a.example/5%25?b%20c#d%23e']");
}

TEST_F(DocxSave, WhatIsNotShownIsKept) {
    const std::string core =
        "http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties";
    // The core properties lie at an unusual place, core.xml in the root. They have to be found
    // through the type of their relationship, and are written to docProps/core.xml whatever the
    // source called them.
    const std::string rootLinks = "<Relationships><Relationship Id='a' Type='" +
                                  OfficeRelationshipType("officeDocument") +
                                  "' Target='word/document.xml'/><Relationship Id='b' Type='" + core +
                                  "' Target='core.xml'/></Relationships>";
    const auto document = OpenDocx(BuildDocx(
        {{"document", P(R("Title", "<w:caps/>") + R("aside", "<w:vanish/>") +
                        "<w:r><w:softHyphen/></w:r><w:hyperlink w:anchor='end'>" + R("go") +
                        "</w:hyperlink><w:r><w:commentReference w:id='1'/></w:r>")},
         {"comments",
          "<w:comment w:id='1' w:author='Zoë' w:date='2020-02-03T04:05:06Z'>" + P("why") + "</w:comment>"},
         {"settings",
          "<w:zoom w:percent='75'/><w:mirrorMargins/><w:trackRevisions/><w:documentProtection "
          "w:edit='comments' w:hash='abcd'/><w:docVars><w:docVar w:name='a' w:val='b'/></w:docVars>"}},
        {{"_rels/.rels", rootLinks},
         {"core.xml", "<cp:coreProperties><dc:title>A &amp; B</dc:title></cp:coreProperties>"}}));
    SaveAsDispatch(*document, path);
    // Hidden text must be in the file although it is not seen, and the title must keep its small
    // letters: w:caps is a look, so the stored text is 'Title' and not 'TITLE'.
    EXPECT_EQ(ask("[text(r) for tag in ('caps', 'vanish') for r in all('r') if list(r.iter(W + tag))]"),
              "['Title', 'aside']");
    EXPECT_EQ(ask("len(all('softHyphen'))"), "1");
    EXPECT_EQ(ask("all('hyperlink')[0].get(W + 'anchor')"), "end");
    EXPECT_EQ(ask("[all('comment', 'comments')[0].get(W + name) for name in ('author', 'date')]"),
              "['Zoë', '2020-02-03T04:05:06Z']");
    // The hash is passed on as it was read, together with the kind of protection, so that the
    // protection can still be lifted with the old password.
    EXPECT_EQ(ask("list(all('documentProtection', 'settings')[0].attrib.values())"), "['comments', 'abcd']");
    EXPECT_EQ(ask("[len(all(tag, 'settings')) for tag in ('mirrorMargins', 'trackRevisions', 'docVar')] + "
                  "[z.get(W + 'percent') for z in all('zoom', 'settings')]"),
              "[1, 1, 1, '75']");
    EXPECT_EQ(ask("T.fromstring(z.read('docProps/core.xml'))[0].text"), "A & B");
}

TEST_F(DocxSave, AProtectedFileStaysProtectedFromFormatToFormat) {
    const std::string password = "Sésame\u04161";
    const auto open = [](const std::string& path, const std::string& password) {
        // The context is not tied to one document. Its password is reset before each opening, so
        // that one left from the opening before cannot stand in for the one under test.
        GetDecryptionContext().setPassword("");
        auto document = DocumentOpenByType(path, ClassifyDocumentPath(path), password);
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        return document;
    };
    std::string last = KX_TEST_DATA "/office/protected.docx";
    // The source is DOCX, and the chain writes DOCX, DOC twice, the app's own format, and DOCX
    // again. Each file must refuse to open without the password and with a wrong one, and must
    // show its text with the right one.
    for (const char* next : {"1.docx", "2.doc", "3.doc", "4.tvk", "5.docx"}) {
        const auto document = open(last, password);
        document->m_bModified = true;
        SaveAsDispatch(*document, last = folder / next);
        EXPECT_THROW(open(last, ""), EngineError) << next;
        EXPECT_THROW(open(last, "Sesame"), EngineError) << next;
        EXPECT_NE(Outline(*open(last, password)).find("The secret text."), std::string::npos) << next;
    }
    const auto document = open(last, password);
    // The password has 16 characters, one more than the DOC format takes. The save has to fail
    // then, instead of cutting the password short or writing the text without protection.
    document->m_LockPassword = "sixteen letters!";
    EXPECT_THROW(SaveAsDispatch(*document, folder / "6.doc"), EngineError);
    // Leaves nothing in the shared context for the cases that run after this one.
    GetDecryptionContext().setPassword("");
}

TEST_F(DocxSave, TextKeepsItsStylesAndRepeatsNothingOfThem) {
    save({{"styles", "<w:docDefaults><w:rPrDefault><w:rPr>" + Val("sz", "22") +
                         "</w:rPr></w:rPrDefault></w:docDefaults><w:style w:type='paragraph' "
                         "w:default='1' w:styleId='N'>" +
                         Val("name", "Normal") + "</w:style><w:style w:type='paragraph' w:styleId='H'>" +
                         Val("name", "heading 1") + Val("basedOn", "N") + "<w:pPr><w:keepNext/><w:numPr>" +
                         Val("numId", "1") +
                         "</w:numPr><w:spacing w:after='90'/></w:pPr><w:rPr><w:b/></w:rPr></w:style>"
                         "<w:style w:type='character' w:default='1' w:styleId='D'>" +
                         Val("name", "Default Paragraph Font") +
                         "</w:style><w:style w:type='character' w:styleId='E'>" + Val("name", "Emphasis") +
                         "<w:rPr><w:i/></w:rPr></w:style>"},
          {"document", P(R("Title") + R("plain", Val("b", "0")), Val("pStyle", "H")) +
                           P("close", Val("pStyle", "H") + "<w:spacing w:after='0'/>") +
                           P(R("text") + R("said", Val("rStyle", "E")) +
                             R("plain", Val("rStyle", "E") + Val("i", "0")))}});
    EXPECT_EQ(ask("[s.get(W + 'styleId') for s in all('style', 'styles')]"), "['N', 'H', 'D', 'E']");
    // The third paragraph names no style in the source and is written with the default one, N.
    EXPECT_EQ(ask("[p.get(W + 'val') for p in all('pStyle')]"), "['H', 'H', 'N']");
    // One list per run, in the order of the text. "Title" is bold through its style and repeats
    // nothing; "plain" takes the bold away and must say so. "said" names its character style
    // alone, while the last run also has to state that it is not italic.
    EXPECT_EQ(ask("[[c.tag[len(W):] for c in r.find(W + 'rPr')] for r in all('r')]"),
              "[[], ['b', 'bCs'], [], [], ['rStyle'], ['rStyle', 'i', 'iCs']]");
    // Here the values that paragraphs have are written: 90 for the first, which has it from its
    // style, and 0 for the second, which sets it against the style. The third has a w:spacing
    // without space after it, hence None.
    EXPECT_EQ(ask("[s.get(W + 'after') for s in all('spacing')]"), "['90', '0', None]");
    const auto document = reopen();
    EXPECT_TRUE(document->getCharAttr(*Paragraph(*document, 0).getFirstChar()).effects & kBold);
    EXPECT_EQ(FormatOf(*document, 1).spaceAfter, 0);
}

TEST_F(DocxSave, WhatTheModelHasNoPlaceForGoesBackWhereItWas) {
    const auto mark = [](const std::string& type, const std::string& content = "") {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'>" + content + "</w:fldChar></w:r>";
    };
    // Leaves out the end mark, because a field may go on in the next paragraph, as the table of
    // contents below does. Whoever calls this has to add mark("end") at the right place.
    const auto field = [&](const std::string& instruction, const std::string& result) {
        return mark("begin") + "<w:r><w:instrText>" + instruction + "</w:instrText></w:r>" +
               mark("separate") + result;
    };
    const std::string formula =
        "<m:oMath><m:sSup><m:e><m:r><w:rPr><w:rPrChange/></w:rPr><m:t>x</m:t></m:r></m:e><m:sup>"
        "<m:r><m:t>2</m:t></m:r></m:sup></m:sSup></m:oMath>";
    const std::string paragraphs[] = {
        "<w:ins w:id='1' w:author='Zoë'>" + R("new") +
            "</w:ins><w:del w:id='2'><w:r><w:delText>old &amp; "
            "gone</w:delText></w:r></w:del>",
        formula,
        formula,
        "<w:sdt><w:sdtPr><w:alias w:val='City'/></w:sdtPr><w:sdtContent>" + R("Seoul") +
            "</w:sdtContent></w:sdt>",
        field(" TOC ", R("one") + field(" PAGEREF a ", R("1")) + mark("end")),
        R("two") + mark("end"),
        mark("begin", "<w:ffData><w:checkBox><w:default w:val='1'/></w:checkBox></w:ffData>") +
            "<w:r><w:instrText> FORMCHECKBOX </w:instrText></w:r>" + mark("end"),
        field(" DATE ", R("today") + mark("end"))};
    std::string body;
    for (const std::string& paragraph : paragraphs) body += "<w:p>" + paragraph + "</w:p>";
    const auto document = OpenDocx(BuildDocx({{"document", body}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    // A formula whose text is changed, and a field whose result is gone, are no more.
    *Paragraph(*document, 2).getChar(2) = {0, u'3'};
    // Paragraph 7 is the date. The five cells from 1 on are "today", so the marks of the field are
    // left with nothing between them, and the whole field disappears from the file.
    Paragraph(*document, 7).m_Chars.removeRange(1, 5);
    SaveAsDispatch(*document, path);

    // Each paragraph becomes one string of tag=text, or tag=type for the marks of a field. The
    // field of the contents begins in one paragraph and ends in the next, so its two halves must
    // be found in two strings.
    const std::string seen =
        ask("[' '.join(e.tag.split('}')[1] + '=' + (e.text or e.get(W + 'fldCharType') or '').strip() for e "
            "in p.iter() "
            "if e.tag.split('}')[1] in ('ins', 'delText', 'sSup', 'alias', 'fldChar', 'instrText', "
            "'checkBox', 't')) "
            "for p in all('p')]");
    EXPECT_EQ(seen,
              "['ins= t=new delText=old & gone', 'sSup= t=x t=2', 't=x t=3', 'alias= t=Seoul', "
              "'fldChar=begin instrText=TOC fldChar=separate t=one fldChar=begin instrText=PAGEREF a "
              "fldChar=separate t=1 fldChar=end', 't=two fldChar=end', "
              "'fldChar=begin checkBox= instrText=FORMCHECKBOX fldChar=end', '']");
}

TEST_F(DocxSave, ControlsStandAroundTheirParagraphsAndMovesAndSilentFieldsStay) {
    const auto control = [](const std::string& content) {
        return "<w:sdt><w:sdtPr><w:tag w:val='a'/><w:dataBinding w:xpath='x'/></w:sdtPr><w:sdtContent>" +
               content + "</w:sdtContent></w:sdt>";
    };
    save({{"document",
           control(P("one") + control(P("two")) + Table(Row(Cell("three")))) +
               P("<w:moveTo w:id='1'>" + R("moved") + "</w:moveTo>") + "<w:altChunk r:id='hyperlink1'/>" +
               P("<w:moveFrom w:id='2'>" + R("moved") +
                 "</w:moveFrom><w:r><w:fldChar w:fldCharType='begin'/></w:r><w:r><w:instrText>eq \\f(a,b)"
                 "</w:instrText></w:r><w:r><w:fldChar w:fldCharType='end'/></w:r>")},
          {"hyperlink1", "chunk.html"}});
    // What the user changes must not give way to the data that a control is bound to.
    EXPECT_EQ(ask("[' '.join(c.tag[len(W):] for c in b) for b in all('body') + all('sdtContent')]"
                  " + [text(p) + ''.join(i.text for i in p.iter(W + 'instrText')) for p in all('p')]"
                  " + all('dataBinding')"),
              "['sdt p altChunk p sectPr', 'p sdt tbl', 'p', 'one', 'two', 'three', 'moved', "
              "'movedeq \\\\f(a,b)']");
    // The moved text is seen once, at its new place; the old place and the field without a result
    // are kept in the file but give no text in the model.
    EXPECT_EQ(Outline(*reopen()), "one|two|{[three|]}|moved||");
}

TEST_F(DocxSave, ControlsStandAroundTablesRowsAndCells) {
    const auto control = [](const std::string& tag, const std::string& content) {
        return "<w:sdt><w:sdtPr>" + Val("tag", tag) + "</w:sdtPr><w:sdtContent>" + content +
               "</w:sdtContent></w:sdt>";
    };
    const auto row = [](const std::string& text) { return Row(Cell(text)); };
    save(
        {{"document", control("table", Table(row("a") + control("rows", control("row", row("b")) + row("c")) +
                                             Row(Cell("d") + control("cell", Cell("e"))))) +
                          P("f")}});
    // For each control: its tag, the kind of its first child, and its text. "rows" begins with a
    // control because "row" stands inside it around the first of its two rows. The order is that
    // of the opening tags, from the outermost inwards.
    EXPECT_EQ(ask("[(s.find('*/' + W + 'tag').get(W + 'val'), s[1][0].tag[len(W):], text(s)) "
                  "for s in all('sdt')] + [b.tag[len(W):] for b in all('body')[0]]"),
              "[('table', 'tbl', 'abcde'), ('rows', 'sdt', 'bc'), ('row', 'tr', 'b'), ('cell', 'tc', 'e'), "
              "'sdt', 'p', 'sectPr']");
}

TEST_F(DocxSave, ChangesOfFormatsAndTablesCanStillBeRejected) {
    const std::string by = " w:id='1' w:author='Z'";
    // Gives a row whose properties carry one tracked change: "del", "ins" or "trPrChange".
    const auto row = [&](const std::string& text, const std::string& change) {
        return "<w:tr><w:trPr><w:" + change + by + "/></w:trPr>" + Cell(text) + "</w:tr>";
    };
    const auto deleted = [&](const std::string& text) { return row(text, "del"); };
    const DocxParts parts{
        {"document",
         P(R("plain ") + R("bold", "<w:b/><w:rPrChange" + by + "><w:rPr><w:i/></w:rPr></w:rPrChange>") +
               R(" plain"),
           "<w:jc w:val='center'/><w:pPrChange" + by + "><w:pPr><w:ind w:left='9'/></w:pPr></w:pPrChange>") +
             Table(deleted("1") + row("2", "ins") + deleted("3") + deleted("4") + row("5", "trPrChange") +
                   deleted("6")) +
             Table(deleted("7")) + P("end", "<w:sectPr/><w:pPrChange" + by + "><w:pPr/></w:pPrChange>") +
             P("")}};
    // The deleted rows 1, 3, 4 and 6 are not in the model, and the table whose only row is deleted
    // is gone altogether. All of them must nevertheless be in the saved file.
    EXPECT_EQ(Outline(*ReadDocx(parts)), "plain bold plain|{[2|][5|]}|end||");
    save(parts);
    // The second turn looks at a file made from the first saved one. Rows that the model does not
    // hold must be carried along again, and not just once from the original.
    for (int saves = 0; saves < 2; ++saves) {
        // The first list follows a run into its change and gives the first old property, i for the
        // bold word. The second gives the last two children of the paragraph properties, since the
        // change must be the last of them, and how many old properties it has: 1 for the indent
        // and 0 for none.
        EXPECT_EQ(ask("[(text(r), r[0][-1][0][0].tag[len(W):]) for r in all('r') if r.find('*/' + W + "
                      "'rPrChange') is not None] + [(text(p), [e.tag[len(W):] for e in p[0]][-2:], "
                      "len(p[0][-1][0])) for p in all('p') if p.find('*/' + W + 'pPrChange') is not None]"),
                  "[('bold', 'i'), ('plain bold plain', ['rPr', 'pPrChange'], 1), "
                  "('end', ['sectPr', 'pPrChange'], 0)]");
        // The change is the last child of the row's properties. Rows that are hidden in the model
        // must come back between the right neighbours: 1 in front of 2, 3 and 4 together behind
        // it, and 6 at the end.
        EXPECT_EQ(ask("[[(text(r), r[0][-1].tag[len(W):]) for r in t.iter(W + 'tr')] for t in all('tbl')]"),
                  "[[('1', 'del'), ('2', 'ins'), ('3', 'del'), ('4', 'del'), ('5', 'trPrChange'), "
                  "('6', 'del')], [('7', 'del')]]");
        const auto document = reopen();
        document->m_bModified = true;
        SaveAsDispatch(*document, path);
    }
}

TEST_F(DocxSave, UnderlinesAndTheirLikeKeepTheirKindUntilTheyAreTakenAway) {
    const std::string wave = "<w:u w:val='wave' w:color='FF0000'/>";
    const auto document = OpenDocx(
        BuildDocx({{"document", P(R("wave", wave) + R("gone", wave) + R("one", Val("u", "single")) +
                                  R("two", "<w:dstrike/><w:u w:val='double'/>") +
                                  R("box", "<w:bdr w:val='single' w:sz='4'/><w:em w:val='dot'/>"))}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    for (CTextChar& cell : Paragraph(*document, 0).m_Chars) {
        // Takes the underline from g, o and n, and stops at the first n. "wave" has none of these
        // letters, so "gon" loses its line, while the e behind it and the word "one" keep theirs.
        if (cell.code != u'g' && cell.code != u'o' && cell.code != u'n') continue;
        CCharAttr plain = document->getCharAttr(cell);
        // Only the effect bit is cleared. The kind and colour of the old line may still be known
        // to the format, and the writer must not use them once the bit is gone.
        plain.effects &= ~kUnderline;
        cell.attrIndex = document->m_CharAttrPool.findOrAdd(plain);
        if (cell.code == u'n') break;
    }
    SaveAsDispatch(*document, path);
    const std::string kinds =
        "[(text(r), [e.get(W + 'color') or e.get(W + 'val') or e.tag[len(W):] for e in r[0] if "
        "e.tag[len(W):] "
        "in ('u', 'strike', 'dstrike', 'bdr', 'em')]) for r in all('r')]";
    // A line is shown by its colour if it has one, else by its value, else by its tag. The e must
    // still be red and wavy, although the letters before it share the run that it came from.
    EXPECT_EQ(ask(kinds),
              "[('wave', ['FF0000']), ('gon', []), ('e', ['FF0000']), ('one', ['single']), "
              "('two', ['dstrike', 'double']), ('box', ['single', 'dot'])]");
}

TEST_F(DocxSave, TextKeepsItsLanguagesInEveryFormat) {
    const auto lang = [](const char* latin, const char* others = "") {
        return "<w:lang w:val='" + std::string(latin) + "' " + others + "/>";
    };
    save({{"styles", "<w:style w:type='paragraph' w:styleId='Swiss'>" + Val("name", "Swiss") + "<w:rPr>" +
                         lang("de-CH") + "</w:rPr></w:style>"},
          {"document", P(R("Grüezi ") + R("salut ", lang("fr-CH")) + R("int x;", lang("x-none")) +
                             R("你好", lang("de-CH", "w:eastAsia='zh-TW' w:bidi='he-IL'")),
                         Val("pStyle", "Swiss"))}});
    // Three entries for four runs: the first has its language from the style, so nothing is
    // repeated at the text. The last names three languages, for Latin, East Asian and
    // right-to-left letters, and they must stay apart in DOC too.
    const std::string languages = "[list(e.attrib.values()) for e in all('lang')]";
    const std::string kept = "[['fr-CH'], ['x-none'], ['de-CH', 'zh-TW', 'he-IL']]";
    EXPECT_EQ(ask(languages), kept);
    passThroughDoc();
    EXPECT_EQ(ask(languages), kept);
}

TEST_F(DocxSave, ChangesOfFormatsAndRowsAreStillKnownInTheOtherFormat) {
    // The seconds are 0 because DOC keeps such dates to the minute only; others would not come
    // back.
    const std::string by = " w:id='1' w:author='Zoë' w:date='2020-02-03T04:05:00Z'";
    save({{"document",
           P(R("a") + R("b", "<w:b/><w:rPrChange" + by + "><w:rPr><w:i/></w:rPr></w:rPrChange>") + "<w:ins" +
                 by + ">" + R("c", "<w:rPrChange" + by + "><w:rPr/></w:rPrChange>") + "</w:ins>",
             "<w:jc w:val='center'/><w:pPrChange" + by + "><w:pPr/></w:pPrChange>") +
               Table(Row(Cell("d")) + "<w:tr><w:trPr><w:ins" + by + "/></w:trPr>" + Cell("e") + "</w:tr>") +
               P("f")}});
    passThroughDoc();
    EXPECT_EQ(ask("[(e.tag[len(W):], text(e), e.get(W + 'author'), e.get(W + 'date')) "
                  "for e in part('document').iter() if e.get(W + 'author')]"),
              "[('pPrChange', '', 'Zoë', '2020-02-03T04:05:00Z'), "
              "('rPrChange', '', 'Zoë', '2020-02-03T04:05:00Z'), "
              "('ins', 'c', 'Zoë', '2020-02-03T04:05:00Z'), "
              "('rPrChange', '', 'Zoë', '2020-02-03T04:05:00Z'), "
              "('ins', '', 'Zoë', '2020-02-03T04:05:00Z')]");
    // A change of a format stands inside the properties and has no text of its own, so the query
    // above cannot tell what it belongs to. This one starts from runs and rows and finds b and c
    // by their format and e by its row.
    EXPECT_EQ(ask("[text(r) for r in all('r') + all('tr') if r.find('*/' + W + 'rPrChange') is not None or "
                  "r.find('*/' + W + 'ins') is not None]"),
              "['b', 'c', 'e']");
}

// Its program gives the end of a row the look of the next one's text.
TEST_F(DocxSave, TheRowAboveADeletedOneIsNotDeletedInTheOtherFormat) {
    const auto document = DocumentOpenByType(KX_TEST_DATA "/doc/changed_rows.doc", DocumentType::doc, "");
    document->m_bModified = true;
    SaveAsDispatch(*document, path);
    // Lists the rows that are not marked as deleted. "kept" is the one at risk: it stands above a
    // deleted row, and a reader that took the mark from the end of a row would take it for deleted
    // too.
    EXPECT_EQ(ask("[text(r) for r in all('tr') if r.find('*/' + W + 'del') is None]"),
              "['kept', '', 'last']");
}

TEST_F(DocxSave, ADrawingStaysAsItIsUntilItIsChanged) {
    const std::string shape =
        "<w:r><w:pict><v:rect id='r' alt='What it shows' style='width:90pt;height:30pt'><v:textbox>"
        "<w:txbxContent>" +
        P("inside") + "</w:txbxContent></v:textbox></v:rect></w:pict></w:r>";
    const auto seen = [&] {
        return ask(
            "[s.get('alt') or text(s) for s in part('document').iter() "
            "if s.get('alt') or s.tag.endswith('}txbxContent')]");
    };
    const auto document = OpenDocx(BuildDocx({{"document", P(shape)}, {"styles", ""}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    SaveAsDispatch(*document, path);
    // The drawing is untouched so far, and its description and its text come out as they went in.
    EXPECT_EQ(seen(), "['What it shows', 'inside']");
    // Two cells less make "side" of "inside". The same document is saved again without being
    // reopened, so the writer has to notice that the stored markup no longer fits the text, and
    // must still give the new drawing its description.
    BodyFrames(*document)[0]->getFirstLine()->m_Chars.removeRange(0, 2);
    SaveAsDispatch(*document, path);
    EXPECT_EQ(seen(), "['What it shows', 'side']");
}

TEST_F(DocxSave, ADocumentKeepsWhatItSaysOfItselfInEveryFormat) {
    const DocumentProperties expected{.core = {{"dc:title", "Über A & B"},
                                               {"dc:subject", "tests"},
                                               {"dc:creator", "Zoë"},
                                               {"cp:category", "letters"},
                                               {"dcterms:created", "1999-12-31T23:59:58Z"}},
                                      .company = "정원",
                                      .manager = "M.",
                                      .custom = {{"Client", "lpwstr", "Šk"},
                                                 {"Due", "filetime", "2024-02-29T00:00:00Z"},
                                                 {"Paid", "bool", "true"},
                                                 {"Pages", "i4", "-3"},
                                                 {"Price", "r8", "0.5"}}};
    // Stands in for a file that the letter came from. It has nothing to load and only tells the
    // properties, which are held by reference; they are declared before the letter and so outlive
    // it.
    class Filter : public DocumentFilter {
    public:
        explicit Filter(const DocumentProperties& properties) : m_properties(properties) {}
        bool load(CWpDocument&, int32_t) override { return true; }
        DocumentProperties properties() const override { return m_properties; }

    private:
        const DocumentProperties& m_properties;
    };
    EditedDocument letter;
    letter.m_pDocFilter = std::make_unique<Filter>(expected);
    // Taken before the first save, so that the time of change in each file can be no earlier. The
    // comparison is one of text, which puts times written in this form in their right order.
    const std::string before = CurrentTimeText();
    std::string last = folder / "0.doc";
    SaveAsDispatch(letter, last);
    // In this order each of the three formats is written from its own kind and from another. A
    // property that one reader drops is therefore missed at the next step, and the message names
    // the file it was last seen in.
    for (const char* next : {"1.doc", "2.docx", "3.docx", "4.tvk", "5.tvk", "6.doc", "7.docx"}) {
        const auto document = DocumentOpenByType(last, ClassifyDocumentPath(last), "");
        DocumentProperties found = document->m_pDocFilter->properties();
        // If there is no such entry, the lookup gives an empty text, which is less than any time,
        // so a missing date fails here as well.
        EXPECT_GE(found.core["dcterms:modified"], before) << last;
        // The files may say more than was asked of them, the time of change for one. Whatever the
        // expectation does not name is taken out before the two are compared.
        std::erase_if(found.core, [&](const auto& entry) { return !expected.core.contains(entry.first); });
        EXPECT_EQ(found.core, expected.core) << last;
        EXPECT_EQ(std::pair(found.company, found.manager), std::pair(expected.company, expected.manager));
        // The custom properties may be stored in another order, so they are compared as a set of
        // entries, each with its name, type and value.
        EXPECT_TRUE(std::ranges::is_permutation(found.custom, expected.custom)) << last;
        document->m_bModified = true;
        SaveAsDispatch(*document, last = folder / next);
    }
}

TEST_F(DocxSave, TrackedChangesCanStillBeAcceptedAndRejectedInTheOtherFormat) {
    const std::string by = " w:author='Zoë' w:date='2020-02-03T04:05:00Z'>";
    save({{"document", P("<w:ins w:id='1'" + by + R("new ") + "</w:ins>" + R("kept ") + "<w:del w:id='2'" +
                         by + "<w:r><w:delText>old &amp; gone</w:delText></w:r></w:del>")}});
    passThroughDoc();
    // Deleted text is in w:delText, which text() leaves out, so it is gathered separately. An
    // insertion has its words in the fourth place and a deletion in the fifth.
    EXPECT_EQ(
        ask("[(e.tag[len(W):], e.get(W + 'author'), e.get(W + 'date'), text(e), "
            "''.join(t.text for t in e.iter(W + 'delText'))) for e in all('p')[0] if e.get(W + 'author')]"),
        "[('ins', 'Zoë', '2020-02-03T04:05:00Z', 'new ', ''), "
        "('del', 'Zoë', '2020-02-03T04:05:00Z', '', 'old & gone')]");
    // The colour and lines by which the app shows them are none of the text's own.
    EXPECT_EQ(ask("all('u') + all('strike') + [c for c in all('color') if c.get(W + 'val') != '000000']"),
              "[]");
}

TEST_F(DocxSave, ParagraphsCanStillBeDividedAndJoinedAgain) {
    // The text is deleted by Z and the mark of the paragraph by Zoë. The query looks at the
    // properties of the mark, so the names prove that the change of the mark was kept and not
    // confused with that of the text.
    const auto paragraph = [](const std::string& text, const std::string& change) {
        return P("<w:del w:id='1' w:author='Z'><w:r><w:delText>" + text + "</w:delText></w:r></w:del>",
                 "<w:ind w:left='720'/><w:rPr>" + change + "</w:rPr>");
    };
    save({{"document", paragraph("one", "<w:del w:id='2' w:author='Zoë'/>") +
                           paragraph("two", "<w:del w:id='3' w:author='Zoë'/>") +
                           P("three", "<w:rPr><w:ins w:id='4' w:author='Max'/></w:rPr>") + P("four")}});
    const auto seen = [&] {
        return ask(
            "[(''.join(t.text for t in p.iter() if t.tag in (W + 't', W + 'delText')), [(c.tag[len(W):], "
            "c.get(W + 'author')) for c in p.find(W + 'pPr').find(W + 'rPr') if c.get(W + 'author')]) "
            "for p in all('p')]");
    };
    const std::string expected =
        "[('one', [('del', 'Zoë')]), ('two', [('del', 'Zoë')]), ('three', [('ins', 'Max')]), ('four', [])]";
    EXPECT_EQ(seen(), expected);
    // The indents show that the joined paragraphs still have a format each: the first two keep
    // their 720, and the others have an indent of 0 that is written out.
    EXPECT_EQ(ask("[i.get(W + 'left') for i in all('ind')]"), "['720', '720', '0', '0']");
    passThroughDoc();
    EXPECT_EQ(seen(), expected);
    // Strikes and underlines are how the app shows tracked changes. They must not have become
    // looks of the text itself.
    EXPECT_EQ(ask("all('strike') + all('u')"), "[]");
}

TEST_F(DocxSave, ACommentKeepsItsAuthorAndDateInTheOtherFormat) {
    save(
        {{"document", P(R("a") + "<w:r><w:commentReference w:id='1'/></w:r>")},
         {"comments", "<w:comment w:id='1' w:author='Zoë Šk' w:initials='ZŠ' w:date='2020-02-03T04:05:00Z'>" +
                          P("why") + "</w:comment>"}});
    // The initials are stored apart from the author and must not be made anew from the name. The
    // date has no seconds, as DOC would not keep them.
    passThroughDoc();
    EXPECT_EQ(ask("[all('comment', 'comments')[0].get(W + name) for name in ('author', 'initials', 'date')]"),
              "['Zoë Šk', 'ZŠ', '2020-02-03T04:05:00Z']");
}

TEST_F(DocxSave, AStyleOfTextAndALinkToAnotherFileStayInTheOtherFormat) {
    const auto style = [](const std::string& type, const std::string& name, const std::string& look) {
        return "<w:style w:type='" + type + "' w:styleId='" + name + "'>" + Val("name", name) + "<w:rPr>" +
               look + "</w:rPr></w:style>";
    };
    const auto mark = [](const std::string& type) { return "<w:fldChar w:fldCharType='" + type + "'/>"; };
    // The paragraph style has 30pt, the size 60 in half points. It is there to be found in the
    // wrong places: neither the runs nor the character style may have picked it up afterwards.
    save({{"styles", style("character", "Default Paragraph Font", "") + style("character", "Loud", "<w:b/>") +
                         style("paragraph", "index 1", "<w:sz w:val='60'/>")},
          {"document", P(R("a ") + R("b ", Val("rStyle", "Loud")) +
                             R("c", Val("rStyle", "Loud") + "<w:b w:val='0'/><w:i/>" + Val("position", "6")),
                         Val("pStyle", "index 1")) +
                           P("<w:r>" + mark("begin") +
                             "<w:instrText> LINK Excel.Sheet.8 \"C:\\\\a.xls\" \"\" \\a \\p "
                             "</w:instrText>" +
                             mark("separate") + "<w:t>7</w:t>" + mark("end") + "</w:r>")}});
    passThroughDoc();
    // Only what differs from the styles is written: nothing for a, the style alone for b. The c
    // takes the bold of its style away and adds italics and a raised position, so these must be
    // stated beside the style.
    EXPECT_EQ(ask("[(text(r), [c.tag[len(W):] for c in r[0]]) for r in all('r')[:3]]"),
              "[('a ', []), ('b ', ['rStyle']), ('c', ['rStyle', 'b', 'bCs', 'i', 'iCs', 'position'])]");
    // The character style must hold bold and nothing else; a size here would have come from the
    // paragraph around the text.
    EXPECT_EQ(ask("[[e.tag[len(W):] for e in s.find(W + 'rPr')] for s in all('style', 'styles') "
                  "if s[0].get(W + 'val') == 'Loud']"),
              "[['b', 'bCs']]");
    // The path has two backslashes in the instruction, as field codes need them. Python prints
    // each one doubled and the C++ literal doubles them again, so eight stand here for two.
    EXPECT_EQ(ask("[i.text.strip() for i in all('instrText')]"),
              "['LINK Excel.Sheet.8 \"C:\\\\\\\\a.xls\" \"\" \\\\a \\\\p']");
}

TEST_F(DocxSave, AFieldKeepsTheFieldsInItsInstruction) {
    const auto mark = [](const std::string& type) {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>";
    };
    const auto code = [](const std::string& text) {
        return "<w:r><w:instrText>" + text + "</w:instrText></w:r>";
    };
    // The result of the inner field is split on purpose: "to" is instruction text and "day" is
    // plain text. Inside the instruction of the outer field both belong to the code, and they come
    // out as one piece, "today".
    save({{"document",
           P(mark("begin") + code("IF ") + mark("begin") + code("DATE") + mark("separate") + code("to") +
             R("day") + mark("end") + code(" = 1 yes no") + mark("separate") + R("no") + mark("end"))}});
    const std::string expected = "begin|IF |begin|DATE|separate|today|end| = 1 yes no|separate|no|end";
    const auto seen = [&] {
        // Strings the pieces together in document order, each being the text of an element or, for
        // a mark, its type. The inner field must stay between the two halves of the outer
        // instruction.
        return ask(
            "'|'.join(e.text or e.get(W + 'fldCharType') for e in all('p')[0].iter() "
            "if e.text or e.get(W + 'fldCharType'))");
    };
    EXPECT_EQ(seen(), expected);
    passThroughDoc();
    EXPECT_EQ(seen(), expected);
}

TEST_F(DocxSave, ReadingsAndHyphensThatKeepALineTogetherStay) {
    const std::string ruby = "<w:r><w:ruby><w:rubyPr/><w:rt>" + R("ふり") + "</w:rt><w:rubyBase>" +
                             R("担当") + "</w:rubyBase></w:ruby></w:r>";
    save({{"document", P(R("e") + "<w:r><w:rPr><w:b/></w:rPr><w:noBreakHyphen/></w:r>" + R("mail") + ruby)}});
    // The hyphen is an element and not a letter, so "e" and "mail" meet in the joined text, and
    // its bold mark is counted instead. The reading stands in front of the word it belongs to. "is
    // not None" is needed because an element without children counts as false in Python.
    EXPECT_EQ(ask("([text(r) for r in all('rubyBase')], [len(list(r.iter(W + 'b'))) for r in all('r') "
                  "if r.find(W + 'noBreakHyphen') is not None], text(all('p')[0]))"),
              "(['担当'], [1], 'emailふり担当')");
    // After the way through DOC only the hyphen is asked for. A plain one would be a letter in w:t
    // and give 0 here.
    passThroughDoc();
    EXPECT_EQ(ask("len(all('noBreakHyphen'))"), "1");
}

TEST_F(DocxSave, TheEntriesOfATableOfContentsStillLeadToTheirHeadings) {
    const auto mark = [](const std::string& type) {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>";
    };
    save({{"document",
           P(mark("begin") + "<w:r><w:instrText>TOC \\h</w:instrText></w:r>" + mark("separate") +
             "<w:hyperlink w:anchor='_Toc1'>" + R("One") + "</w:hyperlink>" + mark("end")) +
               P("<w:bookmarkStart w:id='1' w:name='_Toc1'/>" + R("One") + "<w:bookmarkEnd w:id='1'/>")}});
    passThroughDoc();
    // The link in the source is a w:hyperlink element; after DOC it is a field inside the field of
    // the contents, and it must still name the bookmark. The split and join even out the spaces,
    // which may differ.
    EXPECT_EQ(ask("[' '.join(i.text.split()) for i in all('instrText')]"),
              "['TOC \\\\h', 'HYPERLINK \\\\l \"_Toc1\"']");
}

TEST_F(DocxSave, AFormCanStillBeFilledInInTheOtherFormat) {
    // Builds one form field from its settings, its instruction and its result. With an empty
    // result there is no separating mark either, as for the box and the list below.
    const auto field = [](const std::string& data, const std::string& name, const std::string& result) {
        const auto mark = [](const std::string& type, const std::string& content = "") {
            return "<w:r><w:fldChar w:fldCharType='" + type + "'>" + content + "</w:fldChar></w:r>";
        };
        return mark("begin", "<w:ffData>" + Val("name", "f") + data + "</w:ffData>") + "<w:r><w:instrText>" +
               name + "</w:instrText></w:r>" + (result.empty() ? "" : mark("separate") + R(result)) +
               mark("end");
    };
    save({{"document",
           P(field("<w:textInput>" + Val("type", "date") + Val("default", "Tag &amp; Jahr") +
                       Val("maxLength", "9") + "</w:textInput>",
                   "FORMTEXT", "typed") +
             field(Val("enabled", "0") + "<w:helpText w:type='text' w:val='Why'/><w:checkBox>" +
                       Val("size", "30") + Val("default", "0") + Val("checked", "1") + "</w:checkBox>",
                   "FORMCHECKBOX", "") +
             field("<w:ddList>" + Val("result", "1") + Val("listEntry", "a") + Val("listEntry", "é") +
                       "</w:ddList>",
                   "FORMDROPDOWN", ""))}});
    passThroughDoc();
    // Names each setting that has a value, so the elements that only hold others are left out. The
    // entries enabled=1 and calcOnExit=0 are not in the source; they are the defaults, written
    // out. The box keeps both its default of 0 and its present state of 1.
    EXPECT_EQ(ask("[[e.tag[len(W):] + '=' + e.get(W + 'val', '') for e in d.iter() if e.get(W + 'val')] "
                  "for d in all('ffData')]"),
              "[['name=f', 'enabled=1', 'calcOnExit=0', 'type=date', 'default=Tag & Jahr', 'maxLength=9'], "
              "['name=f', 'enabled=0', 'calcOnExit=0', 'helpText=Why', 'size=30', 'default=0', 'checked=1'], "
              "['name=f', 'enabled=1', 'calcOnExit=0', 'result=1', 'listEntry=a', 'listEntry=é']]");
    // The typed text is the only text of the paragraph, since the box and the list have no result.
    EXPECT_EQ(ask("([i.text.strip() for i in all('instrText')], text(all('p')[0]))"),
              "(['FORMTEXT', 'FORMCHECKBOX', 'FORMDROPDOWN'], 'typed')");
}

TEST_F(DocxSave, WhatADrawingShowsIsToldInEveryFormat) {
    const std::string picture =
        "<w:r><w:drawing><wp:inline><wp:extent cx='914400' cy='914400'/><wp:docPr id='1' descr='A &amp; B'/>"
        "<pic:pic><pic:blipFill><a:blip r:embed='image'/></pic:blipFill></pic:pic></wp:inline></w:drawing>"
        "</w:r>";
    save({{"document", P(picture + Pict("<v:oval alt='An egg' style='width:90pt;height:30pt'/>"))},
          {"image", PngBytes()}});
    const auto read = [](const std::string& path) {
        auto document = DocumentOpenByType(path, ClassifyDocumentPath(path), "");
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        return document;
    };
    std::string last = path;
    // Goes through the four formats, and twice from DOC to DOC and back, so that no format can
    // hide behind what another has kept.
    for (const char* next : {"1.docx", "2.doc", "3.doc", "4.docx", "5.tvk", "6.docx", "7.mht"}) {
        const auto document = read(last);
        std::vector<RefString> texts;
        for (CFrame* frame : BodyFrames(*document)) {
            texts.push_back(frame->m_strTag);
            // Marks the drawing as changed, so that the writer cannot put its stored markup back.
            // The description must then come from the tag in the model.
            frame->setEdited(kObjectEdited);
        }
        EXPECT_EQ(texts, (std::vector{RefString(u"A & B"), RefString(u"An egg")})) << last;
        document->m_bModified = true;
        SaveAsDispatch(*document, last = folder / next);
    }
    // The loop looks at a file before it writes the next one, so the last of them, the web
    // archive, is looked at here.
    EXPECT_EQ(BodyFrames(*read(last))[0]->m_strTag, "A & B");
}

TEST_F(DocxSave, AnAddressInTheTextIsALinkForOtherPrograms) {
    EditedDocument letter("Mail office@club.org. Or see www.club.org/a; call 555-1234.|");
    for (const char* name : {"a.docx", "a.doc"}) {
        SaveAsDispatch(letter, folder / name);
        const auto copy = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        copy->m_pDocFilter->load(*copy, DocumentFilter::kAllPages);
        std::string links;
        // Goes through all fields of the copy, so a link that should not be there, such as one for
        // the telephone number, would appear in the text. The cast throws if a field is something
        // other than a link.
        for (const auto& field : *copy->m_FieldList)
            links += Utf16ToUtf8(field->m_strDisplay) + '=' +
                     Utf16ToUtf8(dynamic_cast<const CHyperlink&>(*field).m_strTarget) + ' ';
        EXPECT_EQ(links, "office@club.org=mailto:office@club.org www.club.org/a=http://www.club.org/a ");
    }
}

TEST_F(DocxSave, APictureInTheNetworkKeepsItsAddressAndWordsWithTheirLook) {
    const std::string page = folder / "page.html", address = "http://example.org/a.png?b&c";
    WriteTestFile(
        page,
        "<p>a <b style='color:red'><img src='http://example.org/a.png?b&amp;c' alt='A sea' width=90 "
        "height=30></b></p>");
    std::string last = page;
    for (const char* next : {"1.docx", "2.doc", "3.doc", "4.mht", "5.docx"}) {
        const auto document = DocumentOpenByType(last, ClassifyDocumentPath(last), "");
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        const CPictureFrame& picture = *AsPictureFrame(BodyFrames(*document).at(0));
        // The picture is not fetched and has to be known as missing. What is kept is the address,
        // with the &amp; of the page read as a plain &.
        EXPECT_TRUE(picture.m_bPictureMissing) << last;
        EXPECT_EQ(picture.m_strPicturePath, address.c_str()) << last;
        EXPECT_EQ(picture.m_strTag, "A sea") << last;
        // The look of a picture is that of the cell that holds its place in the line. It has the
        // bold and the red of the words around it, which would be seen if its description were
        // shown instead.
        const CCharAttr& look =
            document->getCharAttr(*picture.m_pAnchorLine->getChar(picture.m_nAnchorIndex));
        // Colours have blue in the highest byte and red in the lowest, so 0x0000FF is red.
        EXPECT_EQ(std::pair(look.textColor, look.effects), std::pair(0x0000FFu, uint16_t{kBold})) << last;
        document->m_bModified = true;
        SaveAsDispatch(*document, last = folder / next);
    }
}

TEST_F(DocxSave, AnEmbeddedObjectKeepsItsData) {
    save({{"document",
           P("<w:r><w:object><v:shape id='s' style='width:50pt;height:20pt'><v:imagedata r:id='image'/>"
             "</v:shape><o:OLEObject Type='Embed' ProgID='Notes.1' ShapeID='s' r:id='oleObject'/></w:object>"
             "</w:r>")},
          {"image", PngBytes()},
          {"oleObject", "the data"}});
    // Searches a part as plain text, so the text asked for has to be written just as the writer
    // puts it, with its quotes.
    const auto holds = [&](const char* part, const char* text) {
        return TextOf(OpcPackage(path).openItem(part)->readRest()).find(text) != std::string::npos;
    };
    EXPECT_TRUE(holds("word/embeddings/object1.xml", "the data"));
    EXPECT_TRUE(holds("word/document.xml", "ProgID=\"Notes.1\""));

    // In DOC the object lies in a compound file, and that form is kept on the way back. The data
    // is therefore looked for one level deeper, in the stream "Package", and has to be the whole
    // part as it was.
    passThroughDoc();
    const CompoundFile object(
        std::shared_ptr<CStream>(OpcPackage(path).openItem("word/embeddings/oleObject1.bin")));
    EXPECT_EQ(TextOf(object.openStream(u"Package")->readRest()), "<w:oleObject>the data</w:oleObject>");
    EXPECT_TRUE(holds("word/document.xml", "ProgID=\"Notes.1\""));
}

TEST_F(DocxSave, ADeletedObjectDoesNotReturnBehindThePictureThatFollowsIt) {
    const std::string shape =
        "<v:shape id='s' style='width:50pt;height:20pt'><v:imagedata r:id='image'/></v:shape>";
    // The object and the picture behind it have the same shape and the same image. A writer that
    // went by these alone would take the second for the first.
    save({{"document",
           P("<w:r><w:object>" + shape +
             "<o:OLEObject Type='Embed' ProgID='Notes.1' ShapeID='s' r:id='oleObject'/></w:object></w:r>") +
               P(Pict(shape))},
          {"image", PngBytes()},
          {"oleObject", "the data"}});
    const auto document = DocumentOpenByType(path, ClassifyDocumentPath(path), "");
    document->m_bModified = true;
    SaveAsDispatch(*document, folder / "a.doc");
    const auto edited = DocumentOpenByType(folder / "a.doc", ClassifyDocumentPath(folder / "a.doc"), "");
    edited->m_pDocFilter->load(*edited, DocumentFilter::kAllPages);
    // With the mark behind it, as when the text there is deleted too.
    CTextCharArray& cells = Paragraph(*edited, 0).m_Chars;
    // The cells of a field may stand in front of the picture, so the first one that holds a frame
    // is searched for. The paragraph must contain one, as the loop has no other end.
    int32_t picture = 0;
    while (!cells.getAt(picture)->getAnchoredFrame(edited.get())) ++picture;
    // Two cells: the picture and the mark behind it.
    cells.removeRange(picture, 2);
    edited->m_bModified = true;
    SaveAsDispatch(*edited, path);
    // No object may be left, and one picture must be. A picture can be written in the older or the
    // newer form, so the two are counted together.
    EXPECT_EQ(ask("(len(all('object')), len(all('pict')) + len(all('drawing')))"), "(0, 1)");
}

TEST_F(DocxSave, ParagraphsAndRunsKeepTheirFormats) {
    const std::string formats[] = {
        "<w:keepNext/><w:ind w:left='700' w:right='90' w:hanging='300'/><w:spacing w:before='60' "
        "w:line='300' w:lineRule='exact'/>",
        "<w:bidi/><w:ind w:left='500'/><w:tabs><w:tab w:val='right' w:leader='dot' w:pos='900'/></w:tabs>" +
            Val("jc", "right"),
        "<w:pBdr><w:top w:val='thinThickSmallGap' w:sz='12' w:space='4' w:color='FF0000'/></w:pBdr><w:shd "
        "w:val='pct50' w:color='00FF00' w:fill='0000FF'/>",
        "<w:pBdr><w:top w:val='single' w:shadow='1'/><w:left w:val='single'/><w:bottom w:val='single'/>"
        "<w:right w:val='single'/></w:pBdr>",
        "<w:pBdr><w:bottom w:val='double' w:sz='6'/><w:between w:val='double' w:sz='6'/></w:pBdr>"};
    const std::string look = "<w:i/><w:strike/><w:rtl/>" + Val("sz", "20") + Val("szCs", "31") +
                             Val("spacing", "14") + Val("highlight", "yellow") + Val("position", "-6");
    DocxParts parts;
    std::vector<CParaAttr> expected;
    for (const std::string& format : formats) parts["document"] += P(R("a", look), format);
    // The source is declared in the head of the loop and lives as long as the formats are read
    // from it. The number of formats so far is also the index of the next paragraph.
    for (const auto source = ReadDocx(parts); expected.size() < std::size(formats);)
        expected.push_back(FormatOf(*source, std::ssize(expected)));
    // The line has 6 eighths of a point, 0.75pt or 15 units. A double line is two of these and a
    // gap of the same width, 45 together.
    EXPECT_EQ(expected.back().borderWidth, 3 * 15);  // two lines and their gap
    EXPECT_TRUE(expected[3].borderSides & kBorderShadow);
    save(parts);
    const auto document = reopen();
    for (int32_t i = 0; i < std::ssize(expected); ++i) EXPECT_EQ(FormatOf(*document, i), expected[i]) << i;
    const CCharAttr& run = document->getCharAttr(*Paragraph(*document, 0).getFirstChar());
    // The run is written from right to left, so its size is the one for such text: 31 half points
    // are 310 units, and the 20 in w:sz is not used. Yellow is 0x00FFFF, with red in the lowest
    // byte.
    EXPECT_EQ(std::tuple(run.effects, run.size, run.letterSpacing, run.backColor, run.rightToLeft),
              std::tuple(kItalic | kStrikeThrough, 310, 14, 0x00FFFF, true));
    // Six half points down are 3pt or 60 units. The cast brings back the sign of the stored value.
    EXPECT_EQ(static_cast<int16_t>(run.verticalOffset), -60);
}

TEST_F(DocxSave, SectionsKeepTheirPagesAndWriteEachHeaderOnce) {
    auto section = [](const std::string& props) { return P("a", "<w:sectPr>" + props + "</w:sectPr>"); };
    save({{"document",
           section("<w:headerReference r:id='header1'/><w:headerReference w:type='first' "
                   "r:id='header2'/><w:titlePg/>") +
               section(
                   "<w:pgSz w:w='16000' w:h='9000'/><w:cols w:num='2' w:sep='1'/><w:pgNumType w:start='5'/>" +
                   Val("textDirection", "tbRl")) +
               P("c") + "<w:sectPr><w:headerReference r:id='header2'/>" + Val("type", "oddPage") +
               "</w:sectPr>"},
          {"header1", P("<w:fldSimple w:instr='PAGE'>" + R("1") + "</w:fldSimple>")},
          {"header2", P("title")}});
    // The second section names no header in the source and must name none in the file, since it
    // takes over those before it. The added list of w:br must be empty, so that the sections alone
    // begin the new pages.
    EXPECT_EQ(ask("[len(s.findall(W + 'headerReference')) for s in all('sectPr')] + all('br')"), "[2, 0, 1]");
    const auto document = reopen();
    // A section hangs from the paragraph that ends it, so here the index of a paragraph is also
    // that of its section.
    const CSectionBreak &first = *Paragraph(*document, 0).m_pSection,
                        &second = *Paragraph(*document, 1).m_pSection;
    // The header of the first page gives "title", and the normal one of the second section, taken
    // over from the first, gives the page number "#".
    EXPECT_EQ(Outline(*document, *first.furniture->headers.first) +
                  Outline(*document, *second.furniture->headers.normal),
              "title|#|");
    EXPECT_EQ(std::tuple(second.pageSize.width, second.columnCount, second.firstPageNumber),
              std::tuple(16000, 2, 5));
    EXPECT_TRUE(second.isVertical && !first.isVertical);
    EXPECT_TRUE(second.hasColumnLines && !first.hasColumnLines);
    EXPECT_EQ(Paragraph(*document, 2).m_pSection->kind, BreakKind::oddPage);
}

TEST_F(DocxSave, HeadersOfPagesThatAreNotSetApartAtPresentStayInEveryFormat) {
    save({{"document", P("a") + "<w:sectPr><w:headerReference w:type='first' r:id='header1'/>"
                                "<w:headerReference w:type='even' r:id='header2'/></w:sectPr>"},
          {"header1", P("first")},
          {"header2", P("even")}});
    passThroughDoc();
    // The headers for first and even pages are kept although no page uses them. A w:titlePg, which
    // would make the first page use its own, must not be added and would lengthen the list.
    EXPECT_EQ(ask("[h.get(W + 'type') for h in all('headerReference')] + all('titlePg')"),
              "['first', 'even']");
    const auto document = reopen();
    const HeaderFooterSet& headers = Paragraph(*document, 0).m_pSection->furniture->headers;
    EXPECT_EQ(Outline(*document, *headers.first) + Outline(*document, *headers.even), "first|even|");
}

TEST_F(DocxSave, OneFooterShowsTheNumbersOfEachSectionInEveryFormat) {
    save({{"document", P("a",
                         "<w:sectPr><w:footerReference r:id='footer1'/><w:pgNumType w:fmt='lowerRoman'/>"
                         "</w:sectPr>") +
                           P("b") + "<w:sectPr><w:pgNumType w:start='1'/></w:sectPr>"},
          {"footer1", P("<w:fldSimple w:instr='PAGE'>" + R("9") + "</w:fldSimple>")}});
    passThroughDoc();
    // The footer is named once, and the second section inherits it.
    EXPECT_EQ(ask("[len(s.findall(W + 'footerReference')) for s in all('sectPr')]"), "[1, 0]");
    // The second section says 'decimal' outright. Its source gives no format, and the roman
    // numbers of the section before must not reach it.
    EXPECT_EQ(ask("([n.get(W + 'fmt') for n in all('pgNumType')], all('pgNumType')[1].get(W + 'start'))"),
              "(['lowerRoman', 'decimal'], '1')");
    // The field asks for the plain page number without a format of its own; otherwise the one
    // footer could not show roman numbers in one section and decimal ones in the other.
    EXPECT_EQ(ask("[i.text for i in part('footer1').iter(W + 'instrText')]"), "[' PAGE ']");
}

// Only there does it matter that it is continuous.
TEST_F(DocxSave, TheFirstSectionBeginsANewPageBehindAnInsertedOne) {
    const auto document =
        OpenDocx(BuildDocx({{"document", P("a", "<w:sectPr><w:type w:val='continuous'/></w:sectPr>") +
                                             P("b") + "<w:sectPr><w:type w:val='continuous'/></w:sectPr>"}}));
    finishLoading(*document);
    attachEditor(*document);
    // Number 1 puts the copy in front, so the section that was first now has a page before it. It
    // says that it is continuous, which had no effect at the top of the file.
    ASSERT_TRUE(insertPageRecorded(*document, 1, [&](int32_t at) -> CPage& {
        return copyPage(*document, at, *document->m_Pages.getPage(1));
    }));
    ASSERT_EQ(document->m_Pages.getCount(), 2);
    constexpr const char* kNames[] = {"saved.docx", "saved.doc"};
    for (const char* name : kNames) SaveAsDispatch(*document, folder / name);
    for (const char* name : kNames) {
        const auto saved = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        finishLoading(*saved);
        // If the section were still saved as continuous, its text would follow on the page of the
        // copy, and one page would be left of the two.
        EXPECT_EQ(saved->m_Pages.getCount(), 2) << name;
    }
}

TEST_F(DocxSave, TextThatJoinsTheSectionAboveGetsItsPageBorders) {
    const std::string borders = "<w:pgBorders><w:top w:val='single' w:sz='8' w:space='10'/></w:pgBorders>";
    const auto document = OpenDocx(BuildDocx(
        {{"document", P("a", "<w:sectPr>" + borders + "</w:sectPr>") + P("b") + "<w:sectPr></w:sectPr>"}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    // The paragraph loses its own section and falls into the one above, which has the borders.
    Paragraph(*document, 1).m_pSection.reset();
    document->m_bModified = true;
    SaveAsDispatch(*document, path);
    // One section with one set of borders: the list has a single entry, so the end of the text
    // must not have been given a second section without them.
    EXPECT_EQ(ask("[len(s.findall(W + 'pgBorders')) for s in all('sectPr')]"), "[1]");
}

TEST_F(DocxSave, PageBordersStayOnThePagesOfASectionThatHaveThem) {
    using Pages = std::vector<bool>;
    // A page counts as bordered if its master page holds frames, for borders are kept there. The
    // document has to be laid out to the end first, since the pages do not exist before.
    const auto borderedPages = [](CWpDocument& document) {
        finishLoading(document);
        Pages bordered;
        for (const auto& page : document.m_Pages)
            bordered.push_back(!MasterFramesOf(document, page->m_nMasterPage).empty());
        return bordered;
    };
    const std::string pageBreak = "<w:r><w:br w:type='page'/></w:r>",
                      text = P("a") + P(pageBreak + R("b")) + P(pageBreak + R("c"));
    for (const auto& [display, expected] : {std::pair("", Pages{true, true, true}),
                                            {"w:display='firstPage'", Pages{true, false, false}},
                                            {"w:display='notFirstPage'", Pages{false, true, true}}}) {
        auto document = OpenDocx(BuildDocx(
            {{"document", text + "<w:sectPr><w:pgBorders " + display +
                              "><w:top w:val='single' w:sz='8' w:space='10'/></w:pgBorders></w:sectPr>"}}));
        EXPECT_EQ(borderedPages(*document), expected) << display;
        // The reopened file takes the place of the document, so the DOCX file is written from what
        // DOC has kept and not from the source.
        for (const char* name : {"saved.doc", "saved.docx"}) {
            SaveAsDispatch(*document, folder / name);
            document = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
            EXPECT_EQ(borderedPages(*document), expected) << display << name;
        }
    }
}

// Where no paragraph of the text begins, or only that of a table, in front of which a file has room on the
// page before.
TEST_F(DocxSave, ADrawingStaysOnAPageThatATableFills) {
    std::string rows;
    // 150 rows are enough to fill page 2 and go on behind it, as the assertion on the page count
    // below makes sure.
    for (int i = 0; i < 150; ++i) rows += Row(Cell("row"));
    const std::string pageBreak = "<w:p><w:r><w:br w:type='page'/></w:r></w:p>",
                      newPage = Row(Cell(P("row", "<w:pageBreakBefore/>")));
    // Page 2 is reached in four ways: by the length of the table, by a break in front of it, by a
    // first row that asks for a new page, and by both of the latter at once.
    for (const std::string& text :
         {Table(rows), pageBreak + Table(rows), Table(newPage + rows), pageBreak + Table(newPage + rows)}) {
        SCOPED_TRACE(text.substr(0, 80));
        const auto document = OpenDocx(BuildDocx({{"document", P("a") + text + P("b")}}));
        finishLoading(*document);
        attachEditor(*document);
        const int32_t pages = document->m_Pages.getCount();
        ASSERT_GT(pages, 2);
        CPage& second = *document->m_Pages.getPage(2);
        // One box is added to the list of frames directly and the other through the command for
        // insertion. Both belong to page 2, where the table leaves no paragraph of the text to
        // hang them from.
        document->m_Frames.append(createTextFrame(*document, second, {900, 900, 2900, 1900}));
        insertFrame(*document, second, createTextFrame(*document, second, {5900, 5900, 7900, 6900}));
        constexpr const char* kNames[] = {"saved.docx", "saved.doc"};
        for (const char* name : kNames) SaveAsDispatch(*document, folder / name);
        for (const char* name : kNames) {
            const auto saved = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
            finishLoading(*saved);
            // A paragraph made just to hold the boxes could push the table on, so the number of
            // pages must stay the same too.
            EXPECT_EQ(saved->m_Pages.getCount(), pages) << name;
            std::vector<int32_t> places;
            for (const CFrame& box : saved->m_Frames) {
                if (box.m_nType != FrameType::textBox) continue;
                EXPECT_EQ(box.m_pPage->m_nPageNumber, 2) << name;
                // Both boxes have the same distance from the left and from the top, 900 and 5900.
                // This checks the height of a box without knowing which of the two it is.
                EXPECT_NEAR(box.m_rcFrame.left, box.m_rcFrame.top, 20) << name;
                places.push_back(MulDivRound(box.m_rcFrame.left, 1, 100));
            }
            // Rounded to hundreds, 900 is 9 and 5900 is 59. The order of the boxes in the file
            // does not matter.
            EXPECT_THAT(places, testing::UnorderedElementsAre(9, 59)) << name;
        }
    }
}

TEST_F(DocxSave, ADrawingThatIsEnlargedAtThePagesEdgeStaysWhereItIsThenSeen) {
    const auto document = OpenDocx(BuildDocx({{"document", P("a")}}));
    finishLoading(*document);
    attachEditor(*document);
    CPage& page = *document->m_Pages.getPage(1);
    const int32_t edge = page.m_Size.width;
    // The box is 1500 wide and ends at the right edge of the paper. Made 6000 wide, it has no room
    // on that side.
    insertFrame(*document, page, createTextFrame(*document, page, {edge - 1500, 5000, edge, 6500}));
    ASSERT_TRUE(setSelectedFrameSize(*document, 6000, 3000));
    const VxRect seen = document->m_Frames.getFirst()->m_rcFrame;
    // The box is moved to the left as it grows and still ends at the edge. It is this place, and
    // not the left side it had before, that has to be in the file.
    EXPECT_EQ(seen.right, edge);
    constexpr const char* kNames[] = {"saved.docx", "saved.doc"};
    for (const char* name : kNames) SaveAsDispatch(*document, folder / name);
    for (const char* name : kNames) {
        const auto saved = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        finishLoading(*saved);
        ASSERT_EQ(saved->m_Frames.getCount(), 1) << name;
        EXPECT_NEAR(saved->m_Frames.getFirst()->m_rcFrame.left, seen.left, 20) << name;
    }
}

TEST_F(DocxSave, ThePicturesOfAWholePageStayBelowAndAboveItsDrawings) {
    const auto document = ReadDocx({{"document", P("a")}});
    layoutDocument(*document);
    CPage& page = *document->m_Pages.getPage(1);
    // Added before the two pictures, so that the one for the background must be put below a frame
    // that is there already.
    document->m_Frames.append(createTextFrame(*document, page, {900, 900, 2900, 1900}));
    for (const PageLayer layer : {PageLayer::background, PageLayer::overlay})
        ASSERT_TRUE(
            setPagePicture(*document, page, layer, LoadPictureFile(KX_TEST_DATA "/image/color.jpg"), 0, -1));
    for (const char* name : {"saved.docx", "saved.doc"}) {
        SaveAsDispatch(*document, folder / name);
        const auto saved = DocumentOpenByType(folder / name, ClassifyDocumentPath(name), "");
        finishLoading(*saved);
        std::vector<bool> arePictures;
        for (CFrame& frame : saved->m_Frames) arePictures.push_back(AsPictureFrame(&frame) != nullptr);
        // The list runs from the bottom to the top: picture, drawing, picture. The wrong order
        // would show as two pictures side by side.
        EXPECT_EQ(arePictures, (std::vector{true, false, true})) << name;
    }
}

TEST_F(DocxSave, SectionsKeepWhatTheModelDoesNotKnowOfThem) {
    const std::string lines = "<w:lnNumType w:countBy='5'/>", centred = Val("vAlign", "center");
    const std::string names =
        "[[e.tag[len(W):] for e in s if e.tag[len(W):] in ('formProt', 'lnNumType', "
        "'vAlign')] for s in all('sectPr')]";
    save({{"document", P("a", "<w:sectPr>" + centred + "</w:sectPr>") + P("b") + "<w:sectPr>" + lines +
                           "<w:formProt w:val='0'/><w:docGrid w:type='linesAndChars' w:charSpace='-99'/>" +
                           "</w:sectPr>"}});
    // Each section gets back its own settings and none of the other's. The model knows nothing of
    // them, so they have to be carried along from the old markup.
    EXPECT_EQ(ask(names), "[['vAlign'], ['lnNumType', 'formProt']]");
    EXPECT_EQ(ask("[all('lnNumType')[0].get(W + 'countBy'), all('docGrid')[0].get(W + 'charSpace')]"),
              "['5', '-99']");
}

// As libraries for XML write them.
TEST_F(DocxSave, ASectionStaysWhereAFileHasOtherPrefixes) {
    const std::string main =
        "<ns0:document xmlns:ns0='http://schemas.openxmlformats.org/wordprocessingml/2006/main'><ns0:body>"
        "<ns0:p><ns0:r><ns0:t>a</ns0:t></ns0:r></ns0:p><ns0:sectPr><ns0:pgSz ns0:w='9000' ns0:h='16000'/>"
        "<ns0:titlePg/></ns0:sectPr></ns0:body></ns0:document>";
    // Replaces the main part as a whole, because the usual builder would write it with the usual
    // prefix.
    const auto document = OpenDocx(BuildDocx({}, {{"word/document.xml", main}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    // Without the flag the file could be copied as it is, and the prefixes would not matter.
    document->m_bModified = true;
    SaveAsDispatch(*document, path);
    // The page width is known to the model too, but the settings are put together with the old
    // section, which must be found by its namespace and not by the letters in front of the colon.
    EXPECT_EQ(ask("[all('pgSz')[0].get(W + 'w'), len(all('titlePg'))]"), "['9000', 1]");
}

// Two styles of one name would be one to other programs, and text in tables would have the wrong size.
TEST_F(DocxSave, EachStyleOfAnotherFormatIsThereOnce) {
    save({{"document", P("a") + Item("b", 1, 0) + Table(Row(Cell(P("c"))))},
          {"numbering", "<w:abstractNum w:abstractNumId='0'>" + Level(0, "decimal", "%1.") +
                            "</w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num>"},
          {"styles",
           "<w:style w:type='paragraph' w:default='1' w:styleId='N'><w:name w:val='Normal'/><w:rPr>" +
               Val("sz", "26") + "</w:rPr></w:style>"}});
    passThroughDoc();
    // Picks out the styles by their name, as another program would. The answer has one entry, so
    // there is one style of that name, and it is the default and has the size of 26 half points.
    const std::string normal =
        "[s for s in all('style', 'styles') if s.find(W + 'name').get(W + 'val') == 'Normal']";
    EXPECT_EQ(
        ask("[(s.get(W + 'default'), s.find('.//' + W + 'sz').get(W + 'val')) for s in " + normal + "]"),
        "[('1', '26')]");
}

TEST_F(DocxSave, DrawingsKeepTheirPlaceAndLook) {
    const std::string place =
        "position:absolute;margin-left:72.05pt;margin-top:10pt;width:144.7pt;height:40pt;mso-position-"
        "horizontal-relative:page;";
    save({{"image", PngBytes()},
          {"document",
           P(Pict("<v:shape type='#_x0000_t13' adj='9000' style='" + place +
                  "z-index:-4;rotation:30;flip:x' fillcolor='#0000fe' strokeweight='2.25pt'>"
                  "<v:fill type='gradient' color2='red' colors='0 #0000fe;.25 yellow;1 red' "
                  "angle='-90' opacity='.2' rotate='f'/><v:stroke "
                  "dashstyle='dash' endarrow='oval'/></v:shape>") +
             Pict("<v:shape style='width:20pt;height:30pt'>"
                  "<v:shadow on='t' offset='-5pt,0'/>"
                  "<v:imagedata r:id='image' cropleft='.25' blacklevel='.1'/></v:shape>") +
             "<w:r><w:drawing><wp:inline><wp:extent cx='914400' "
             "cy='914400'/><pic:pic><pic:blipFill><a:blip r:embed='image'><a:grayscl/>"
             "</a:blip></pic:blipFill><pic:spPr><a:solidFill><a:srgbClr val='0000FE'/></a:solidFill>"
             "</pic:spPr></pic:pic></wp:inline></w:drawing></w:r>" +
             Pict("<v:group style='width:100pt;height:100pt' coordsize='10,10'><v:oval "
                  "style='width:5;height:5'><v:fill type='pattern' r:id='image'/></v:oval>"
                  "<v:shape style='left:5;top:5;width:5;height:5' coordsize='4,4' "
                  "path='m0,0l4,0,2,4xe'/></v:group>") +
             Pict("<v:rect style='position:absolute;width:9pt;height:9pt'>"
                  "<w10:wrap type='square' side='left'/></v:rect>"))}});
    // Three drawings use the image, yet it is stored once. Two of them are written in the newer
    // form: the picture with the shadow, although it came in the older one, and the one that was
    // in it before.
    EXPECT_EQ(ask("([n for n in z.namelist() if 'media' in n], len(all('drawing')))"),
              "(['word/media/image.png'], 2)");
    const auto document = reopen();
    const std::vector<CFrame*> frames = BodyFrames(*document);
    // The five drawings hang in one paragraph, and their indexes below follow the order of the
    // source.
    ASSERT_EQ(frames.size(), 5u);
    EXPECT_EQ(frames[4]->m_nWrapSide, WrapSide::left);

    const CFrame& arrow = *frames[0];
    const CPresetShape& shape = *arrow.m_pShapeAttr;
    // A point is 20 units: 72.05pt gives 1441, 10pt gives 200, and 144.7pt gives 2894. The
    // negative z-index puts the arrow behind the text.
    EXPECT_EQ(std::tuple(arrow.m_nPosX, arrow.m_nPosY, arrow.getWidth(), arrow.m_nHorzRelative,
                         arrow.m_bBehindText),
              std::tuple(1441, 200, 2894, HorzRelative::page, true));
    EXPECT_EQ(std::tuple(shape.m_nKind, shape.m_AdjustValues[0], shape.m_nRotation, shape.m_bFlipH),
              std::tuple(13, 9000, 30, true));
    // Colours have blue in the highest byte, so #0000fe is 0xFE0000 and red is 0xFF. The opacity
    // of .2 is counted up to 255, which makes 51.
    EXPECT_EQ(std::tuple(shape.m_Fill.color, shape.m_Fill.backColor, shape.m_Fill.gradientStyle,
                         shape.m_Fill.opacity),
              std::tuple(0xFE0000, 0xFF, 1, 51));
    EXPECT_EQ(shape.m_Fill.stops, (ColorStops{{0, 0xFE0000}, {0.25, 0xFFFF}, {1, 0xFF}}));
    EXPECT_FALSE(shape.m_Fill.turns);
    // 2.25pt are 45 units.
    EXPECT_EQ(std::tuple(shape.m_Stroke.width, shape.m_Stroke.style, shape.m_Stroke.end.type),
              std::tuple(45, kPenDash, ArrowheadType::oval));

    EXPECT_TRUE(std::ranges::equal(AsPictureFrame(frames[1])->getEncodedData().span(), BytesOf(PngBytes())));
    // The crop is a share of the width and stays .25. The black level runs up to .5, so .1 of it
    // is a brightness of 20 percent.
    EXPECT_EQ(std::pair(frames[1]->getPictureAttr().crop.left, frames[1]->getPictureAttr().brightness),
              std::pair(0.25, 20));
    ASSERT_TRUE(frames[1]->getDrawObject()->hasShadow());
    // The offset of -5pt is -100 units: the shadow falls to the left.
    EXPECT_EQ(frames[1]->getDrawObject()->m_Shadow->toShapeShadow().offset, VxPoint(-100, 0));
    EXPECT_EQ(frames[2]->getDrawObject()->m_Fill.color, 0xFE0000u);
    EXPECT_TRUE(frames[2]->getPictureAttr().greyscale);
    // 914400 EMU are an inch, which is 1440 units.
    EXPECT_EQ(frames[2]->getWidth(), 1440);

    // The image of the fill is recognised as one of the known patterns by its dots, and so becomes
    // its number again.
    EXPECT_EQ(frames[3]->getChildren()->getFirst()->m_pShapeAttr->m_Fill.pattern, 5);
    const CFrame& triangle = *frames[3]->getChildren()->getLast();
    // The group is 100pt or 2000 units wide and has 10 units of its own across, 200 each. The
    // triangle from 5 to 10 therefore goes from 1000 to 2000.
    EXPECT_EQ(triangle.m_rcFrame, VxRect(1000, 1000, 2000, 2000));
    // The third point is 2,4 in a space of 4 by 4, so it lies in the middle of the lower side:
    // half of 1000, and all of 1000.
    EXPECT_EQ(triangle.m_pShapeAttr->toShapeItem(triangle.m_rcFrame).geometry.outline().paths[0].points[2],
              (ShapePoint{500, 1000}));
}

// Not all of them read the older form of these.
TEST_F(DocxSave, PicturesAreMirroredAndBrighterInOtherProgramsToo) {
    const auto picture = [](const std::string& style, const std::string& look) {
        return Pict("<v:shape type='#_x0000_t75' style='width:9pt;height:9pt" + style +
                    "'><v:imagedata r:id='image'" + look + "/></v:shape>");
    };
    save({{"image", PngBytes()},
          {"document", P(picture("", "") + picture(";flip:x", "") + picture("", " blacklevel='.1'"))}});
    // The plain picture may stay in the older form. Only the mirrored and the brighter one have to
    // be written in the newer.
    EXPECT_EQ(ask("len(all('drawing'))"), "2");
}

// Some programs would turn it by less, because its first member is turned in it. So it is stored upright,
// around turned members.
TEST_F(DocxSave, ATurnedGroupInTheTextHasRoomForItsMembers) {
    save({{"document", P(Pict("<v:group style='width:100pt;height:20pt;rotation:90'>"
                              "<v:rect style='width:1000;height:1000;rotation:180'/></v:group>"))}});
    // A quarter turn swaps the sides, so 100 by 20 becomes 20 by 100 and no rotation is left at
    // the group.
    EXPECT_EQ(ask("[g.get('style') for g in part('document').iter('{urn:schemas-microsoft-com:vml}group')]"),
              "['width:20pt;height:100pt;mso-wrap-distance-left:0;mso-wrap-distance-right:0']");
    const auto document = reopen();
    const CFrame& group = *BodyFrames(*document).at(0);
    EXPECT_EQ(std::pair(group.getWidth(), group.getHeight()), std::pair(400, 2000));
    // The quarter turn of the group is added to the half turn of its member, 90 + 180 = 270, so
    // the member looks as it did.
    EXPECT_EQ(group.getChildren()->getFirst()->getRotation(), 270);
}

TEST_F(DocxSave, ATurnedGroupHasNoMoreRoomThanItsMembersTake) {
    const std::string corners =
        "<v:rect style='width:100;height:100;rotation:90'/>"
        "<v:rect style='left:900;top:900;width:100;height:100'/>";
    save({{"document", P(Pict("<v:group style='position:absolute;width:100pt;height:100pt;rotation:45'>" +
                              corners + "</v:group>"))}});
    // The members lie at two opposite corners, and the turn by 45 degrees puts them one above the
    // other. A square of 100 in 1000 units is 200 units wide here, and stands on its corner: 200
    // times the root of 2, about 283. The turned box of the whole group would give ten times that.
    EXPECT_NEAR(BodyFrames(*reopen()).at(0)->getWidth(), 200 * std::sqrt(2), 2);
}

TEST_F(DocxSave, AShapeTypeThatTwoGroupsShareStandsOutsideBoth) {
    const std::string group =
        Pict("<v:group style='width:9pt;height:9pt'><v:rect style='width:500;height:500'><v:textbox>" +
             P("a") + "</v:textbox></v:rect></v:group>");
    save({{"document", P(group + group)}});
    // The definition stands in front of the first group and not inside it, and the second group
    // uses it without repeating it.
    EXPECT_EQ(ask("[[e.tag.split('}')[1] for e in p] for p in all('pict')]"),
              "[['shapetype', 'group'], ['group']]");
}

TEST_F(DocxSave, AChartGoesAlongWithAllThatItLeadsTo) {
    const std::string links =
        "<Relationships><Relationship Id='data' Type='t' Target='book.xlsx'/>"
        "<Relationship Id='self' Type='t' Target='chart.xml'/></Relationships>";
    const auto archive =
        BuildDocx({{"chart", "<c/>"}, {"document", P(Pict("<v:shape><v:imagedata r:id='none'/></v:shape>"))}},
                  {{"word/_rels/chart.xml.rels", links}, {"word/book.xlsx", "numbers"}});
    const auto document = OpenDocx(archive);
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    // The picture in the markup has no image and only holds a place; here it is given the chart of
    // the package.
    AsPictureFrame(BodyFrames(*document)[0])
        ->setPictureSource(document->m_pPackage->addChart("word/document.xml", "chart",
                                                          std::make_shared<ChartSurroundings>()));
    SaveAsDispatch(*document, path);

    OpcPackage saved(path);
    const std::string chart = saved.findPart({{"chart"}});
    // The names of the parts may change on the way, so the workbook is looked for through its
    // relationship and known by its content.
    EXPECT_EQ(TextOf(saved.openItem(saved.relationshipsOf(chart).findById("data")->target)->readRest()),
              "numbers");
    // The link to itself must lead to the chart under its new name, not to a second copy of it.
    EXPECT_EQ(saved.relationshipsOf(chart).findById("self")->target, chart);
}

// Other programs show nothing that is automatic in a chart without the formats of a theme.
TEST_F(DocxSave, ADocumentThatGetsAChartHasATheme) {
    constexpr VxPoint kSize{7200, 4800};
    EditedDocument letter;
    const auto chart = DocumentChart::createFromChartRecord(
        {.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}}, kSize);
    ASSERT_TRUE(insertPictureSource(letter, chart->toSource(kSize), {kSize}));
    SaveAsDispatch(letter, path);
    EXPECT_NE(OpcPackage(path).findPart({{"theme"}}), "");

    // The second half does the same for a document that was read from a file without a theme,
    // where the writer starts from the parts of that file.
    const auto opened = OpenDocx(std::dynamic_pointer_cast<CMemStream>(
        BuildDocx({{"document", P(Pict("<v:shape><v:imagedata r:id='none'/></v:shape>"))}})));
    opened->m_pDocFilter->load(*opened, DocumentFilter::kAllPages);
    AsPictureFrame(BodyFrames(*opened)[0])->setPictureSource(chart->toSource(kSize));
    SaveAsDispatch(*opened, path);
    EXPECT_NE(OpcPackage(path).findPart({{"theme"}}), "");
}

// A document with a text and a chart whose part is "word/space.xml".
static std::shared_ptr<CMemStream> DocxWithChart(const std::string& look) {
    const auto archive = BuildDocx(
        {{"document", P("Sales") + P(Pict("<v:shape><v:imagedata r:id='none'/></v:shape>"))}},
        {{"word/owner.xml", "<o/>"},
         {"word/_rels/owner.xml.rels", "<Relationships><Relationship Id='c' Type='" +
                                           OfficeRelationshipType("chart") +
                                           "' Target='space.xml'/></Relationships>"},
         {"word/space.xml", "<c:chartSpace xmlns:c='http://c/' xmlns:a='http://a/'><c:chart/><c:spPr>" +
                                look + "</c:spPr></c:chartSpace>"}});
    return std::dynamic_pointer_cast<CMemStream>(archive);
}
static CPictureFrame& ReadWithChart(CWpDocument& document) {
    // The text comes first, for the picture that receives the chart exists only after that. The
    // frame belongs to the document and is valid as long as that is.
    document.m_pDocFilter->load(document, DocumentFilter::kAllPages);
    CPictureFrame& frame = *AsPictureFrame(BodyFrames(document)[0]);
    frame.setPictureSource(
        document.m_pPackage->addChart("word/owner.xml", "c", std::make_shared<ChartSurroundings>()));
    return frame;
}

TEST_F(DocxSave, AChartKeepsItsGlowUntilItGetsAShadow) {
    const auto document = OpenDocx(
        DocxWithChart("<a:effectLst><a:glow rad='139700'><a:srgbClr val='4F81BD'/></a:glow></a:effectLst>"));
    CPictureFrame& frame = ReadWithChart(*document);
    // The shadow is read from the chart itself, which has only a glow, and is given to the frame
    // as it is. So the frame says just what the file says, and nothing counts as changed.
    const auto shadow = chart::ReadChartShadow(*document->m_pPackage, "word/space.xml", {dml::DmlTheme()});
    frame.getDrawObject()->m_Shadow.emplace(shadow->toShapeShadow());
    const auto savedEffect = [&] {
        SaveAsDispatch(*document, path);
        return ask(
            "[e[0].tag.split('}')[1] for n in z.namelist() if 'charts/' in n "
            "for e in T.fromstring(z.read(n)).iter() if e.tag.endswith('effectLst')]");
    };
    // The old effects are written back, with the glow that the model has no field for here.
    EXPECT_EQ(savedEffect(), "['glow']");
    // Now the frame differs from the chart, so the effects are written anew from the model, and
    // the glow gives way to the shadow.
    frame.getDrawObject()->m_Shadow->offset = {60, 60};
    EXPECT_EQ(savedEffect(), "['outerShdw']");
}

TEST_F(DocxSave, ADamagedChartDoesNotKeepTheTextFromBeingSaved) {
    const auto archive = DocxWithChart("");
    std::string bytes(archive->getBuffer().begin(), archive->getBuffer().end());
    // The first place where the name is found is the header in front of the part's own data; the
    // directory at the end of the archive comes later and stays whole. So the package still opens,
    // and reading this one part fails.
    const size_t data = bytes.find("word/space.xml") + std::string_view("word/space.xml").size();
    bytes.replace(data, 16, 16, '\xFF');
    const auto document = OpenDocx(std::make_shared<CMemStream>(AsBytes(bytes)));
    ReadWithChart(*document);
    // The save itself must not throw, and the words around the chart must be in the file.
    SaveAsDispatch(*document, path);
    EXPECT_EQ(ask("text(part('document'))"), "Sales");
}

TEST_F(DocxSave, WhatTheFormatCannotHoldInItsPlaceIsKeptBesideIt) {
    save({{"document",
           P(TextBox(P(R("outer") + TextBox(P("inner"))))) + Table(Row(Cell("a"))) + Table(Row(Cell("b")))}});
    // A text box inside another is hung beside it in the same paragraph. The two tables follow
    // each other directly in the source and would be read as one, so an empty paragraph stands
    // between them.
    EXPECT_EQ(Outline(*reopen()), "{outer|}{inner|}|{[a|]}||{[b|]}||");
}

TEST_F(DocxSave, ATypedLetterIsSaved) {
    {
        EditedDocument letter;
        // U+0001 is not allowed in XML and must be left out, as it would make the whole part
        // unreadable.
        letter.type(u"Dear\x01 you");
        AddNote(letter, kFootnoteRef, u"note");
        AddTextBox(letter, u"box");
        AddTable(letter, 2, 2);
        SaveAsDispatch(letter, path);
    }
    // The text box is part of the main text here, so its word follows the typed ones, while the
    // note is in a part of its own. Two rows of two cells make 4.
    EXPECT_EQ(ask("(text(part('document')), text(part('footnotes')), len(all('tc')))"),
              "('Dear youbox', 'note', 4)");
}

TEST_F(DocxSave, AnUnchangedDocumentIsCopiedAndAFailedSaveLeavesNothingBehind) {
    const std::string source = folder / "source.docx";
    // The unknown element is something that the writer would not produce by itself. If the saved
    // file is equal byte for byte, it must have been copied.
    const auto archive = BuildDocx({{"document", P("a") + "<w:unknown/>"}});
    archive->seek(0);
    WriteTestFile(source, TextOf(archive->readRest()));
    const auto document = DocumentOpenByType(source, DocumentType::docx, "");
    SaveAsDispatch(*document, path);
    EXPECT_EQ(ReadTestFile(path), ReadTestFile(source));

    document->m_bModified = true;
    // A folder that is not empty has the name of the target, so the finished file cannot take its
    // place and the save fails at its last step.
    std::filesystem::create_directories(folder / "taken.docx/inside");
    EXPECT_THROW(SaveAsDispatch(*document, folder / "taken.docx"), EngineError);
    // Three entries: the source, the copy and the folder. A fourth would be a half-written file
    // that the failed save has left.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 3);
    // Writes the changed document over the file it was opened from. The copy made before still has
    // the old bytes, so the two now differ.
    SaveAsDispatch(*document, source);
    EXPECT_NE(ReadTestFile(path), ReadTestFile(source));
}

}  // namespace
}  // namespace kx
