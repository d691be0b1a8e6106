/*
 * Builds note files from the texts of their parts, opens them and checks the text, frames, tables
 * and answers to queries that come out. Opening leaves later pages unread; loadMorePages goes on a
 * little, and finishLoading reads to the end and throws DamagedData if something there is broken.
 * One fixture holds the same expectations against a note as it was built and after a save. The
 * other tests use small bodies, and several of them damage or cut the file on purpose.
 */
#include "engine/common/errors.h"
#include "engine/note/format/note_names.h"
#include "engine/viewer/queries/note_objects.h"
#include "engine/viewer/queries/note_pages.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "tests/note/note_document.h"
#include "tests/support/independent.h"
#include "tests/support/loose_parts.h"
#include "tests/xwp/edited_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

// A note in the bare vocabulary, as it is and after we have saved it.
class OlderNoteTest : public testing::TestWithParam<bool> {
protected:
    OlderNoteTest() {
        BuildNote(folder / "a.tvk", SplitLooseParts(ReadTestFile(KX_TEST_DATA "/note/older.note_parts")));
        // The document that is saved here is a temporary and gone at the end of the statement,
        // before the same file is opened again for the tests.
        if (GetParam()) SaveAnew(*OpenWhole(folder / "a.tvk"), folder / "a.tvk");
        note = OpenWhole(folder / "a.tvk");
    }

    // Declared before the note and so destroyed after it.
    TestFolder folder;
    std::unique_ptr<CWpDocument> note;
};

// Each test of the fixture runs twice, first with the note as built and then with the saved one.
INSTANTIATE_TEST_SUITE_P(, OlderNoteTest, testing::Bool());

TEST_P(OlderNoteTest, Text) {
    // Here \v is a line break, \n the end of a paragraph, \f the end of a page and @ a character
    // that holds an object, such as the picture at the end.
    EXPECT_EQ(ShownText(*note), "A <marked>{link}^1\vsoft\n@\n1.\titem\ftwo@");
    // The text of a footnote is not part of the text of the pages, so it is looked up by the
    // number of its note.
    EXPECT_EQ(ShownText(*note, findNoteLine(*note, NoteKind::footnote, 1)), "^1below");
    const CLine& first = *getFirstLine(*note);
    EXPECT_EQ(note->m_ParaAttrPool.get(first.m_nParaAttr).align, ParaAlign::center);
    EXPECT_EQ(note->getCharAttr(*first.getChar(0)).size, 240);
    // Neither bold nor the size is inherited. A symbol font is never the default one, and keeps its text.
    EXPECT_EQ(note->getCharAttr(*first.getChar(3)), (CCharAttr{.effects = kItalic, .textColor = 0x0000FF}));
    EXPECT_EQ(note->m_FontTable->getFont(0)->faceName, "Arial");
    EXPECT_EQ(note->m_FontTable->getFont(0)->charSet, 0xCC);
    EXPECT_EQ(note->m_BookmarkList->findById(4)->m_strName, "here");
    EXPECT_EQ(first.getChar(11)->getKind(), CharKind::field);
}

TEST_P(OlderNoteTest, PagesAndSettings) {
    ASSERT_EQ(note->m_Pages.getCount(), 2);
    // 10466 is 11906 - 1440 and 15398 is 16838 - 1440, which fits an A4 page in twentieths of a
    // point with an inch left free at the right and the bottom.
    EXPECT_EQ(note->m_Pages.getPage(1)->m_pColumns->getFirst()->m_rcFrame, VxRect(1440, 1701, 10466, 15398));
    EXPECT_EQ(note->m_Pages.getPage(2)->m_pColumns->getLast()->m_rcFrame, VxRect(4700, 1701, 7560, 4560));
    EXPECT_EQ(note->m_Pages.getPage(2)->m_Setup.separatorColor, 0);
    EXPECT_EQ(note->m_Pages.getPage(1)->m_Tags, (std::vector<RefString>{"red", "green"}));
    EXPECT_EQ(GetAbsPageNumber(*note, "one"), 1);
    EXPECT_EQ(GetAbsPageNumber(*note, ""), 2);
    EXPECT_EQ(GetVideoPath(*note, 1, 0), "/cat.mp4");
    EXPECT_EQ(GetTavloBackGroundIndex(*note), 3);
    // The path of a recording is the name of an item in the file, so its bytes are looked up
    // there. A missing item would give an empty string and fail the comparison.
    EXPECT_EQ(ItemsOf(folder / "a.tvk")[GetRecordDataPath(*note, 1, 0).value()], "a recording");
    EXPECT_EQ(GetRevisionText(*note, 0), "first");
    EXPECT_TRUE(GetConnectKalendro(*note));
    EXPECT_EQ(GetDocTemplateInfo(*note), 21);

    // Masters have a page list and a frame list of their own, apart from those of the note.
    EXPECT_EQ(note->m_MasterPages.getCount(), 2);
    EXPECT_TRUE(note->m_MasterPages.getPage(1)->m_pColumns->isEmpty());
    ASSERT_EQ(note->m_MasterFrames.getCount(), 1);
    EXPECT_EQ(note->m_MasterFrames.getFirst()->getDrawObject()->m_Stroke.width, 40);
}

TEST_P(OlderNoteTest, Objects) {
    const CFrame &box = *note->m_Frames.findById(41), &group = *note->m_Frames.findById(42);
    EXPECT_EQ(note->m_Frames.getCount(), 5);
    // The order of drawing does not follow the ids: 42 lies below 41.
    EXPECT_LT(group.getZOrderIndex(), box.getZOrderIndex());
    EXPECT_EQ(box.m_rcFrame, VxRect(2000, 6000, 5000, 7000));
    EXPECT_EQ(box.m_pShapeAttr->m_nKind, CPresetShape::kRoundRectangle);
    EXPECT_EQ(box.m_pShapeAttr->m_Fill.opacity, 128);
    EXPECT_EQ(box.m_pShapeAttr->m_Stroke.width, 40);
    EXPECT_EQ(box.getHyperlinkId(), 3);
    EXPECT_EQ(GetObjectTextOfId(*note, 41, false), "boxed");
    EXPECT_EQ(GetObjectDataOfId(*note, 1, 41, "who").value().rectangle.right, 8);
    EXPECT_EQ(group.getChildren()->getFirst()->m_rcFrame, VxRect(1500, 8250, 2500, 8500));
    EXPECT_EQ(group.getChildren()->getLast()->getDrawObject()->m_Stroke.end.type, ArrowheadType::stealth);
    // The last line reads two@, so the character at index 3 is the one that holds the picture. Its
    // frame stays in the line although the picture itself is missing.
    CFrame* picture = getLastLine(*note)->getChar(3)->getAnchoredFrame(note.get());
    EXPECT_TRUE(picture->isInline() && AsPictureFrame(picture)->m_bPictureMissing);
}

TEST_P(OlderNoteTest, Table) {
    // A table can stand in a cell of another one. Its anchor line then lies in a frame that has a
    // cell, which is how the outer table is told from it.
    const auto frame = std::find_if(note->m_Frames.begin(), note->m_Frames.end(), [](auto& each) {
        return each.getTable() && !each.m_pAnchorLine->getFrame()->m_pCell;
    });
    const std::vector<CTableCell*> cells = frame->getTable()->getCells();
    // The checks below go up to index 3, so a wrong count has to end the test here.
    ASSERT_EQ(cells.size(), 4u);
    EXPECT_EQ(cells[0]->getBottom(), cells[2]->getBottom());
    EXPECT_EQ(cells[3]->getWidth(), 3000);
    EXPECT_EQ(getCellShading(*cells[0]->getFrame()), 0x00FF00u);
    EXPECT_EQ(cells[1]->getFrame()->m_rcTextInset, (FrameInsets{20, 10, 40, 30}));
    EXPECT_EQ(cells[1]->m_Borders.top.dashStyle, 0);
    EXPECT_EQ(cells[1]->m_nMinHeight, 600);
    EXPECT_EQ(ShownText(*note, cells[1]->getFrame()->getFirstLine()), "b\vc");
    EXPECT_EQ(ShownText(*note, cells[2]->getFrame()->getFirstLine()), "@\nd");
}

// Builds the body of a note with the given number of pages, one line on each. The numbers start at
// 0, so page1 is the text of the second page. The end goes into the run after the text, as a
// break, for instance.
std::string Pages(int count, const std::string& end) {
    std::string body;
    for (int i = 0; i < count; ++i)
        body += "<tv:page/><tv:l><tv:r><tv:t>page" + std::to_string(i) + "</tv:t>" + end + "</tv:r></tv:l>";
    return body;
}

TEST(NoteReadingTest, AGroupLeavesHiddenMembersOutAndKeepsKindsAndBoxes) {
    const TestFolder folder;
    BuildNote(folder / "a.tvk",
              {{"body",
                "<tv:page/><tv:TavloObj><tv:pict>"
                "<v:group style='position:absolute;width:50pt;height:50pt'>"
                "<v:oval style='width:100;height:100;visibility:hidden'/>"
                "<v:shape type='#_x0000_t300' style='width:100;height:100'/>"
                "<v:polyline style='left:200;top:300;width:400;height:500' points='0,0,100,250,200,0'/>"
                "</v:group></tv:pict></tv:TavloObj>"}});
    const auto note = OpenWhole(folder / "a.tvk");
    const CFrame* group = note->m_Frames.getFirst();
    // Of the three members the hidden oval is left out. The lines below dereference both children,
    // hence the assertion.
    ASSERT_TRUE(group && group->getChildren()->getCount() == 2);
    // The kind is the number at the end of the type, though the group defines no such shape.
    EXPECT_EQ(group->getChildren()->getFirst()->m_pShapeAttr->m_nKind, 300);
    const CFrame& polyline = *group->getChildren()->getLast();
    // Left 200 plus width 400 is 600, and top 300 plus height 500 is 800.
    EXPECT_EQ(polyline.m_rcFrame, VxRect(200, 300, 600, 800));
    // Its points keep their size, whatever room the frame has.
    const ShapeItem drawn = polyline.m_pShapeAttr->toShapeItem(polyline.m_rcFrame);
    // The points span 200 by 250 and the frame 400 by 500. If they were stretched to fit, the
    // middle one would stand at 200, 500 instead of 100, 250.
    const std::vector<ShapePoint>& points = drawn.geometry.outline().paths.front().points;
    EXPECT_EQ(std::pair(points[1].x, points[2].x), std::pair(100.0, 200.0));
    EXPECT_EQ(points[1].y, 250.0);
}

// They write the same element for both, and all pages of a former DOCX file as one.
TEST(NoteReadingTest, OlderNotesHaveLineBreaksAndPageBreaks) {
    const TestFolder folder;
    const auto line = [](const std::string& text, const std::string& end, int format = 0) {
        return "<tv:l tv:pStyle='Para" + std::to_string(format) + "'><tv:r><tv:t>" + text +
               "</tv:t></tv:r><tv:r><tv:" + end + "/></tv:r></tv:l>";
    };
    // What a tv:br means depends on what follows. After a the next line has the same format, so it
    // is a line break. Alone in its line, before a line of another format (c, then d) or before a
    // tv:page (e, then f), it ends the page.
    BuildNote(folder / "a.tvk", {{"body", "<tv:page/>" + line("a", "br") + line("b", "paraend") +
                                              "<tv:l tv:pStyle='Para0'><tv:r><tv:br/></tv:r></tv:l>" +
                                              line("c", "br") + line("d", "paraend", 1) + line("e", "br") +
                                              "<tv:page/>" + line("f", "paraend")}});
    EXPECT_EQ(ShownText(*OpenWhole(folder / "a.tvk")), "a\vb\n\fc\fd\ne\ff");
}

TEST(NoteReadingTest, UnknownElementsCostNoText) {
    const TestFolder folder;
    const std::string line = "<tv:l><tv:r><tv:t>text</tv:t><tv:paraend/></tv:r></tv:l>";
    // The same line stands inside a tv:page and two levels deep in unknown elements. The word more
    // has an unknown element around its run and another one inside it. All three texts must come
    // out in the order of the file.
    BuildNote(
        folder / "a.tvk",
        {{"body", "<tv:page>" + line + "</tv:page><tv:new><tv:newer>" + line + "</tv:newer></tv:new>" +
                      "<tv:l><tv:new "
                      "tv:val='1'><tv:r><tv:new><tv:t>more</tv:t></tv:new></tv:r></tv:new><tv:r><tv:paraend/>"
                      "</tv:r></tv:l>"}});
    EXPECT_EQ(ShownText(*OpenWhole(folder / "a.tvk")), "text\ntext\nmore");
}

// Otherwise what was drawn over the text of an older note would no longer fit it.
TEST(NoteReadingTest, TextStandsInTheMiddleOfItsLine) {
    const auto note = NewNote();
    CParaAttr wide;
    wide.lineRule = LineRule::percent;
    wide.lineValue = 200;
    CLine& line = *getFirstLine(*note);
    // The line refers to its format by an index into the pool, so the new format has to be added
    // there first.
    line.m_nParaAttr = note->m_ParaAttrPool.findOrAdd(wide);
    const int32_t spacing = note->m_ParaAttrPool.get(line.m_nParaAttr).getLineSpacingExtra(*note, line);
    EXPECT_GT(spacing, 100);
    // Half of the extra space goes above the text, which leaves the other half below it.
    EXPECT_EQ(getTextDrop(*note, line), spacing / 2);
}

TEST(NoteReadingTest, OnlyWhatIsAskedForIsRead) {
    const TestFolder folder;
    BuildNote(folder / "a.tvk",
              {{"body", Pages(50, "<tv:br/>") + "<tv:page><tv:pagePr tv:pageName='last'/></tv:page>"}});
    // OpenWhole would read the note to its end, so it cannot be used here.
    const auto note = DocumentOpenByType(folder / "a.tvk", DocumentType::note, "");
    loadMorePages(*note, 1);
    EXPECT_LE(note->m_Pages.getCount(), 4);
    // Page 51 lies far beyond the four pages at most that have been read, so the query itself has
    // to find it.
    EXPECT_EQ(GetAbsPageNumber(*note, "last"), 51);
}

TEST(NoteReadingTest, DamageIsReportedAndNeverSavedOver) {
    const TestFolder folder;
    const std::string path = folder / "a.tvk";
    // Gives the code of the error with which a note of these parts fails to open and load, or 0 if
    // it is read to its end.
    const auto errorOf = [&](NoteParts parts) {
        BuildNote(path, std::move(parts));
        try {
            OpenWhole(path);
        } catch (const EngineError& error) {
            return error.code();
        }
        return 0;
    };
    std::string nested;
    // Every round adds a table, a row and a cell around the last, which makes 300 elements in one
    // another. Such a body is refused.
    for (int i = 0; i < 100; ++i) nested = "<tv:tbl><tv:tr><tv:tc>" + nested + "</tv:tc></tv:tr></tv:tbl>";
    EXPECT_EQ(errorOf({{"body", nested}}), kErrorCannotOpen);
    // The only page is bare here, so there is no text to rescue, and damage in another part is
    // enough to refuse the note. The loop below has text on its pages and opens.
    EXPECT_EQ(errorOf({{"body", "<tv:page/>"}, {"settings", "no XML"}}), kErrorCannotOpen);
    EXPECT_EQ(errorOf({{"body", "<tv:page/>"}, {"master", "<cut"}}), kErrorCannotOpen);
    // BuildNote adds a body, a master and settings by itself, so the parts are all well formed;
    // what is missing is a page. With one, as in the next line, the note opens.
    EXPECT_EQ(errorOf({}), kErrorCannotOpen);
    EXPECT_EQ(errorOf({{"body", "<tv:page/>"}}), 0);

    for (const char* damaged : {"body", "master", "settings", "styles", "footnotes"}) {
        NoteParts parts{{"body", Pages(2, "<tv:footnoteReference tv:id='1'/><tv:br/>")}};
        // Adds to the pages of the body, but creates the other parts, which then consist of the
        // broken tag alone.
        parts[damaged] += "<cut";
        BuildNote(path, parts);
        const auto note = DocumentOpenByType(path, DocumentType::note, "");
        EXPECT_THROW(finishLoading(*note), DamagedData);
        EXPECT_THAT(TextOf(*note), testing::HasSubstr("page1"));
        // The damaged file may hold more than could be read, so it must not be replaced. Saving
        // under another name is allowed, and what was read is complete there.
        EXPECT_THROW(SaveAnew(*note, path), EngineError);
        SaveAnew(*note, folder / "rescued.tvk");
        EXPECT_EQ(TextOf(*OpenWhole(folder / "rescued.tvk")), TextOf(*note));
    }
}

TEST(NoteReadingTest, FootnotesOutliveTheLinkToTheirPart) {
    const TestFolder folder;
    // BuildNote derives the kind of a relationship from the key, and with .xml in it that is not
    // the kind for footnotes. The part can still be found by its name in the file.
    BuildNote(folder / "a.tvk",
              {{"body", "<tv:page/><tv:l><tv:r><tv:footnoteReference tv:id='7'/><tv:paraend/></tv:r></tv:l>"},
               {"footnotes.xml",
                "<tv:footnotes><tv:footnote tv:id='7'><tv:l><tv:r><tv:t>below</tv:t>"
                "<tv:paraend/></tv:r></tv:l></tv:footnote></tv:footnotes>"}});
    const auto note = OpenWhole(folder / "a.tvk");
    // There is no number before the text because this footnote has no character for it.
    EXPECT_EQ(ShownText(*note, findNoteLine(*note, NoteKind::footnote, 1)), "below");
}

TEST(NoteReadingTest, AnEditDoesNotWaitForLaterPagesNorFailWithThem) {
    const TestFolder folder;
    BuildNote(folder / "a.tvk", {{"body", Pages(30, "<tv:br/>") + "<cut"}});
    const auto note = DocumentOpenByType(folder / "a.tvk", DocumentType::note, "");
    loadMorePages(*note, 1);
    ensureCaret(*note);
    // The caret stands at the start of the second page, so deleting backwards takes away the page
    // break and joins page0 and page1.
    editTextAt(*note, {note->m_Pages.getPage(2)->getFirstLine(), 0});
    EXPECT_TRUE(deleteChar(*note, Side::before));
    // The damage comes after the 30 pages. Had the edit read on to the end, it would have met it;
    // so the error is left to finishLoading.
    EXPECT_FALSE(note->m_bFullyRead);
    EXPECT_THROW(finishLoading(*note), DamagedData);
    EXPECT_THAT(ShownText(*note), testing::StartsWith("page0|page1\fpage2\f"));
}

// As after a download that broke off.
TEST(NoteReadingTest, ANoteWithoutTheEndOfItsFileStillHasItsText) {
    const TestFolder folder;
    const std::string path = folder / "whole.tvk", cut = folder / "cut.tvk";
    BuildNote(path, {{"body", Pages(3, "<tv:br/>")}});
    const std::string text = TextOf(*OpenWhole(path));
    // Only opens the cut file, without reading to its end, since a password has to be asked for at
    // once.
    const auto errorOf = [&](const char* password) {
        try {
            DocumentOpenByType(cut, DocumentType::note, password);
        } catch (const EngineError& error) {
            return error.code();
        }
        return 0;
    };
    for (const char* password : {"", "secret"}) {
        const auto note = OpenWhole(path);
        note->m_bLocked = *password != 0;
        note->m_LockPassword = password;
        SaveAnew(*note, folder / "saved.tvk");
        const std::string whole = ReadTestFile(folder / "saved.tvk");
        // A ZIP file has the name of an item in front of its data and again in the directory at
        // its end. The search finds the first of the two, so these are places among the data.
        const size_t body = whole.find(note::kMainPart.name), last = whole.find("docProps/core.xml");
        // A ZIP file ends in a record of at least 22 bytes, so 20 bytes less already make its
        // directory unreachable. The other cuts fall into the last item, into the fonts and into
        // the body itself.
        for (size_t size : {whole.size() - 20, last + 5, whole.find(note::kFontPart.name) + 5, body + 500}) {
            SCOPED_TRACE(password + std::to_string(size));
            WriteTestFile(cut, whole.substr(0, size));
            const auto rest = DocumentOpenByType(cut, DocumentType::note, password);
            EXPECT_THROW(finishLoading(*rest), DamagedData);
            // The first two sizes lie beyond the start of the last item, so the whole text must be
            // there. For the others it is enough that the second page can be read.
            EXPECT_THAT(TextOf(*rest), testing::HasSubstr(size > last ? text : "page1"));
            EXPECT_EQ(rest->m_bLocked, note->m_bLocked);
            EXPECT_THROW(SaveAnew(*rest, cut), EngineError);
            // The errors below are about passwords and come only with a locked note.
            if (!note->m_bLocked) continue;
            EXPECT_EQ(errorOf(""), kErrorPasswordNeeded);
            EXPECT_EQ(errorOf("guess"), kErrorWrongPassword);
        }
        // Cut before the name of the main part, the file no longer shows what it is, with a
        // password or without.
        WriteTestFile(cut, whole.substr(0, body));
        EXPECT_EQ(errorOf(password), kErrorUnknownFileKind);
    }
}

}  // namespace
}  // namespace kx
