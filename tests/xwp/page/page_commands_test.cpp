/*
 * Checks page commands on small documents: moving, copying, inserting and deleting pages, changing
 * the page setup, and what cuts and history steps do to pages. A test builds its text by typing
 * into an EditedDocument, runs a command, and compares the result with an expected string or with
 * a ModelDump taken earlier. In shown() a \f stands for a page break, | for the caret, [ ] for a
 * selection, @ for a text box in the text and ^n for a note number. Dumps have to be taken after
 * the set-up and before the command, because undo is expected to lead back to exactly that state
 * and redo to the one behind it. Some tests write model fields directly to reach a state; such
 * writes are not history steps, so undo leaves them alone.
 */
#include "engine/xwp/page/page_commands.h"

#include <gtest/gtest.h>

#include <array>

#include "engine/common/text/utf8.h"
#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/export/sections.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/page_videos.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/xwp/edited_document.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

// Runs a move, a copy, an insertion and a deletion one after the other on the pages a, b and c,
// then goes through the history in both directions. The text box on page c shows that objects
// travel, get copied and vanish together with their page.
TEST(Pages, KeepTheirTextWhereverTheyGo) {
    EditedDocument document("a|");
    // The break has to come before the letter, so that b and c each begin a page of their own.
    for (const char16_t* text : {u"b", u"c"}) insertPageBreak(document), document.type(text);
    AddTextBox(document, u"box");
    const std::string start = ModelDump(document);

    // The arguments are the first page, the last page and the number that the moved page has
    // afterwards: page 3 becomes page 1, and a and b move up by one.
    EXPECT_TRUE(movePages(document, 3, 3, 1));
    EXPECT_EQ(document.shown(), "c@\fa\fb");
    // The callback builds the page at the number it is handed and returns it; insertPageRecorded
    // makes one history step of it. Page 1 is c with its box by now, so the copy at the end adds a
    // second c@.
    insertPageRecorded(document, 4, [&](int32_t at) -> CPage& {
        return copyPage(document, at, *document.m_Pages.getPage(1));
    });
    insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
        return insertPageLike(document, at, *document.m_Pages.getPage(1));
    });
    EXPECT_EQ(document.shown(), "c@\f\fa\fb\fc@");
    // Pages 1 to 5 are all there are, and a document has to keep at least one, so the call is
    // refused and nothing changes.
    EXPECT_FALSE(deletePagesRecorded(document, 1, 5));
    // A range outside the document is refused as well. With these extreme values, a page count
    // worked out as last minus first would not fit into 32 bits.
    EXPECT_FALSE(movePages(document, INT32_MIN, INT32_MAX, 2));
    EXPECT_TRUE(deletePagesRecorded(document, 4, 5));
    EXPECT_EQ(document.shown(), "c@\f\fa");
    // Two boxes existed after the copy. The one on the copied page went with pages 4 and 5, so the
    // box on page 1 is the one left.
    EXPECT_EQ(document.m_Frames.getCount(), 1);
    const std::string end = ModelDump(document);

    // The view is sent to page 1 first, so that the page number checked after the undo can only
    // come from the undo itself.
    document.m_CmdEngine->gotoPage(1);
    undo(document);
    EXPECT_EQ(document.m_CmdEngine->getCurPageNum(), 4) << "the first of those that are back";
    redo(document);

    // With true, a single call goes back over all four page changes to the dump taken before them;
    // the redo below does the same forwards.
    undo(document, true);
    EXPECT_EQ(ModelDump(document), start);
    redo(document, true);
    EXPECT_EQ(ModelDump(document), end);
    EXPECT_EQ(document.m_Pages.getCount(), 3);
}

// Gives one character for each page in page order: T if the page has a line of text, - if it has
// none. "T-T" is thus a document of three pages whose middle one is held by something other than
// text.
std::string PagesWithText(const CWpDocument& document) {
    std::string pages;
    for (const auto& page : document.m_Pages) pages += page->getFirstLine() ? 'T' : '-';
    return pages;
}

// Pairs the paper width with the top margin of each page, in page order. Comparing two such lists
// shows a changed format as well as a changed number or order of pages.
std::vector<std::pair<int32_t, int32_t>> PapersOf(const CWpDocument& document) {
    std::vector<std::pair<int32_t, int32_t>> papers;
    for (const auto& page : document.m_Pages)
        papers.emplace_back(page->m_Size.width, page->m_Setup.marginTop);
    return papers;
}

// Page 2 loses its text but stays because of its box, then goes when the box is deleted. Undo has
// to bring it back between the same neighbours, with its own paper and with the box on it.
TEST(Pages, ThatGoWithTheirDrawingComeBackAtTheirPlace) {
    EditedDocument document("|");
    while (document.m_Pages.getCount() < 2) document.type(u"words\n");
    document.type(u"x");
    insertPageBreak(document);
    document.type(u"end");
    // Both the caret and the view are put on page 2 before the setup, so that the new paper goes
    // to that page.
    document.caret().moveTo(document.m_Pages.getPage(2)->getFirstLine(), 0);
    document.m_CmdEngine->gotoPage(2);
    // Only the pages of notes have paper of their own.
    const DocumentType type = std::exchange(document.m_nTypeCode, DocumentType::note);
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{7000, 9000}}));
    // The type goes back before the cut, because pages of notes get an empty line when their text
    // is cut, and then page 2 would not be the page without text that this test needs.
    document.m_nTypeCode = type;
    CFrame& box =
        *document.m_Frames.append(createTextFrame(document, *document.m_Pages.getPage(2), {0, 0, 100, 100}));
    // Twelve characters are two typed lines of "words" with their breaks, 2 * 6. With that much
    // gone, the text before the page break fits on page 1, and page 2 is left with its box alone.
    document.select(0, 12);
    deleteSelection(document);
    ASSERT_EQ(PagesWithText(document), "T-T");
    // The inequality below makes sure that page 2 really differs from page 3; otherwise the later
    // comparison of papers could not tell a wrong page from the right one.
    const auto papers = PapersOf(document);
    EXPECT_NE(papers[1], papers[2]);

    selectFrame(document, box);
    deleteSelectedFrames(document);
    EXPECT_EQ(PagesWithText(document), "TT");
    undo(document);
    EXPECT_EQ(PagesWithText(document), "T-T");
    EXPECT_EQ(PapersOf(document), papers);
    // The frame list and the page list are restored together: the box that came back must point to
    // the page object that now is page 2.
    EXPECT_EQ(document.m_Frames.getFirst()->m_pPage, document.m_Pages.getPage(2));

    // Page 1 with its text goes to the end or away, so the page without text becomes the first. It
    // needs an empty line and a break of its own there, hence the \f before "end"; without it
    // "end" would run onto the page of the drawing.
    for (const bool isMoved : {true, false}) {
        EXPECT_TRUE(isMoved ? movePages(document, 1, 1, 3) : deletePagesRecorded(document, 1, 1));
        EXPECT_TRUE(document.shown().starts_with("\fend")) << "text stays behind the drawing of another page";
        undo(document);
        EXPECT_EQ(PagesWithText(document), "T-T");
    }
}

// A page with many lines gets into a section with low paper, where its text needs several pages.
// Undo has to join these into the one page there was, not just put the first of them back.
TEST(Pages, ComeBackWholeThoughTheyHaveLessRoomInAnotherSection) {
    EditedDocument document("first|");
    // The section is written straight onto the first line of the page, which is no history step.
    // The layout must follow at once, since the next call looks its page up by number.
    const auto beginSection = [&](int32_t page, int32_t height) {
        document.m_Pages.getPage(page)->getFirstLine()->m_pSection =
            std::make_shared<CSectionBreak>(CSectionBreak{.pageSize = {7000, height}});
        layoutDocument(document);
    };
    beginSection(1, 6000);
    insertPageBreak(document);
    for (int i = 0; i < 9; ++i) document.type(u"line\n");
    insertPageBreak(document);
    document.type(u"small");
    beginSection(3, 1000);
    ASSERT_EQ(document.m_Pages.getCount(), 3);
    const std::string start = ModelDump(document);
    // Both moves lead to the same order: the page with the nine typed lines comes behind "small"
    // and falls under its section, whose paper is 1000 high instead of 6000. That is why more than
    // three pages come out.
    for (const auto& [from, to] : {std::pair(2, 3), {3, 2}}) {
        ASSERT_TRUE(movePages(document, from, from, to));
        EXPECT_GT(document.m_Pages.getCount(), 3) << from;
        const std::string moved = ModelDump(document);
        undo(document);
        EXPECT_EQ(ModelDump(document), start) << from;
        redo(document);
        EXPECT_EQ(ModelDump(document), moved) << from;
        undo(document);
    }
}

// The section is held by the line "a". Once page b stands before that line, it is no longer behind
// the start of its section, so the export has to get the format for b from elsewhere.
TEST(Pages, ThatAreMovedBeforeTheirSectionAreSavedWithItsLineGrid) {
    EditedDocument document("a|");
    document.m_Pages.getPage(1)->getFirstLine()->m_pSection = std::make_shared<CSectionBreak>(
        CSectionBreak{.pageSize = {7000, 6000}, .gridType = 1, .linePitch = 312});
    layoutDocument(document);
    insertPageBreak(document), document.type(u"b");
    EXPECT_TRUE(movePages(document, 2, 2, 1));
    // Checks all sections that the export collects, since the moved page and the rest may be
    // written as separate ones; both the grid type and the pitch must survive.
    for (const ExportSection& section : CollectDocumentText(document).sections) {
        EXPECT_EQ(section.format.gridType, 1);
        EXPECT_EQ(section.format.linePitch, 312);
    }
}

// Page 1 holds two sections and page 2 a third with wider paper. A copy must bring along the
// formats of what it copies, and the text that follows the copy must not fall under them.
TEST(Pages, ThatAreCopiedKeepTheirSectionsAndThoseOfTheTextBehindThem) {
    EditedDocument document("one|");
    for (const char16_t* text : {u"two", u"three", u"four"}) document.type(u"\n"), document.type(text);
    // Finds the line by its whole text and gives it a copy of the section. The layout runs only
    // after all three are set, when all lines can still be reached from page 1.
    const auto beginSection = [&](std::u16string_view text, const CSectionBreak& section) {
        CLine* line = document.m_Pages.getPage(1)->getFirstLine();
        while (FlowDocument::TextOf(*line) != text) line = line->getNextLine();
        line->m_pSection = std::make_shared<CSectionBreak>(section);
    };
    beginSection(u"one", {.pageSize = {7000, 9000}});
    // A continuous section goes on within the page, so "one" and "two" share page 1. Its columns
    // are counted together below: 1 for the first section and 2 for the second make 3.
    beginSection(u"two", {.pageSize = {7000, 9000}, .kind = BreakKind::continuous, .columnCount = 2});
    beginSection(u"four", {.pageSize = {9000, 7000}});
    layoutDocument(document);
    ASSERT_EQ(document.m_Pages.getCount(), 2);
    const std::string start = ModelDump(document);
    // The copy is put before the original, between it and the wide page, and behind the wide page.
    // In the last case it follows a section of 9000 width and still has to be 7000 wide.
    for (const int32_t place : {1, 2, 3}) {
        ASSERT_TRUE(insertPageRecorded(document, place, [&](int32_t at) -> CPage& {
            return copyPage(document, at, *document.m_Pages.getPage(1));
        }));
        // With the copy at 1 or 2, "four" is pushed from page 2 to page 3; with the copy at 3 it
        // stays on page 2.
        const int32_t wide = place == 3 ? 2 : 3;  // the page with "four"
        ASSERT_EQ(document.m_Pages.getCount(), 3) << place;
        for (const auto& page : document.m_Pages) {
            const bool isWide = page->m_nPageNumber == wide;
            EXPECT_EQ(page->m_Size.width, isWide ? 9000 : 7000) << place << page->m_nPageNumber;
            EXPECT_EQ(page->m_pColumns->getCount(), isWide ? 1 : 3) << place << page->m_nPageNumber;
        }
        const std::string copied = ModelDump(document);
        undo(document);
        EXPECT_EQ(ModelDump(document), start) << place;
        redo(document);
        EXPECT_EQ(ModelDump(document), copied) << place;
        // Takes the copy away once more, so that the next place starts from the same two pages.
        undo(document);
    }
}

// The callback returns one page, but its text runs over several. The history step has to cover all
// pages that the layout adds, not just the one returned.
TEST(Pages, ThatAreInsertedGoAgainHoweverManyTheirTextTakes) {
    EditedDocument document("a|");
    const std::string start = ModelDump(document);
    std::u16string text;
    while (text.size() < 200) text += u"x\n";
    ASSERT_TRUE(insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
        CPage& page = insertPageLike(document, at, *document.m_Pages.getPage(1));
        const CTextCharArray cells(text.data(), static_cast<int32_t>(text.size()), 0);
        // The fragment goes in while the page is being built, so the insertion of the text belongs
        // to the same history step as the page.
        insertFragment(document, {page.getFirstLine(), 0}, TextFragment(cells));
        return page;
    }));
    ASSERT_GT(document.m_Pages.getCount(), 3);
    const std::string end = ModelDump(document);
    undo(document);
    EXPECT_EQ(ModelDump(document), start);
    redo(document);
    EXPECT_EQ(ModelDump(document), end);
}

// A page without text is moved to the front, or gets a new page behind it. Text that follows needs
// something to stand behind, so the empty page gets a line first, and undo has to take that line
// away again.
TEST(Pages, ThatLostAllTextGetSomeBeforeOthers) {
    for (const bool isMoved : {true, false}) {
        EditedDocument document("a|");
        // Adds a page in the format of page 1 at the given number and passes on whether that
        // worked.
        const auto addPage = [&](int32_t number) {
            return insertPageRecorded(document, number, [&](int32_t at) -> CPage& {
                return insertPageLike(document, at, *document.m_Pages.getPage(1));
            });
        };
        addPage(2);
        document.m_Pages.getPage(2)->m_nFavorite = 1;  // so that it stays
        // Selects "a" and the break behind it, so that typing b leaves page 2 without a line.
        document.select(0, 2);
        document.type(u"b");
        ASSERT_EQ(document.m_Pages.getCount(), 2);
        ASSERT_FALSE(document.m_Pages.getPage(2)->getFirstLine());
        EXPECT_TRUE(isMoved ? movePages(document, 2, 2, 1) : addPage(3));
        // Moved to the front, the empty page gives "\fb". With a third page added instead, page 2
        // has to get a line as well, which makes two breaks: "b\f\f".
        const std::string arranged = isMoved ? "\fb" : "b\f\f";
        EXPECT_EQ(document.shown(), arranged);
        undo(document);
        EXPECT_EQ(PagesWithText(document), "T-");
        EXPECT_EQ(document.shown(), "b");
        undo(document);
        // The step before the page command holds positions from the time when page 2 had no line.
        // It fits again only if the line given to page 2 was removed by the first undo.
        EXPECT_EQ(document.shown(), "[a\f]") << "what was overwritten before can still come back";
        redo(document, true);
        EXPECT_EQ(document.shown(), arranged);
    }
}

// All three pages hold a box, so cuts through the text take no page away but can leave some
// without text. Undo has to return the text to the pages it came from.
TEST(Pages, GetTheirTextBackBesideTheirDrawings) {
    struct Deletion {
        int32_t from, to;
        std::string_view shown;
    };
    // The text is a\fb\fc, with positions 0 to 5. The cut {1, 2} takes just the first break and
    // joins a and b; {1, 4} takes "\fb\f" and joins a and c. The pair of a position and its
    // neighbour thus tells breaks and letters apart.
    for (const Deletion& deletion : {Deletion{0, 5, "|"}, {0, 2, "|b\fc"}, {1, 2, "a|b\fc"}, {1, 4, "a|c"}}) {
        EditedDocument document("a|");
        for (const char16_t* text : {u"b", u"c"}) insertPageBreak(document), document.type(text);
        for (int32_t page = 1; page <= 3; ++page) {
            CPage& holder = *document.m_Pages.getPage(page);
            document.m_Frames.append(createTextFrame(document, holder, {0, 0, 100, 100}));
        }
        document.select(deletion.from, deletion.to);
        deleteSelection(document);
        // Only breaks between pages with text are seen here: after {0, 2} there is one \f although
        // three pages are still there.
        EXPECT_EQ(document.shown(), deletion.shown);
        EXPECT_EQ(PagesWithText(document)[0], 'T') << "the text goes to the page where the cut was";
        undo(document);
        EXPECT_EQ(PagesWithText(document), "TTT") << deletion.shown;
    }
}

// The same kind of cuts as in the test above, but in a note each page that stays gets an empty
// line, so that one can write on it. The expected strings therefore keep both breaks.
TEST(Pages, OfNotesCanBeWrittenInWhenOnlyTheirDrawingsAreLeft) {
    struct Deletion {
        int32_t from, to;
        std::string_view shown;
    };
    for (const Deletion& deletion : {Deletion{0, 5, "|\f\f"}, {1, 2, "a|b\f\fc"}, {3, 5, "a\fb|\f"}}) {
        EditedDocument document("a|");
        // The type has to be set before the cut, since it decides whether a page that lost its
        // text gets a line.
        document.m_nTypeCode = DocumentType::note;
        for (const char16_t* text : {u"b", u"c"}) insertPageBreak(document), document.type(text);
        for (const auto& page : document.m_Pages)
            document.m_Frames.append(createTextFrame(document, *page, {0, 0, 100, 100}));
        const std::string before = ModelDump(document);
        document.select(deletion.from, deletion.to);
        deleteSelection(document);
        EXPECT_EQ(document.shown(), deletion.shown);
        EXPECT_EQ(PagesWithText(document), "TTT");
        // A line that was only created has no place on the page yet. A baseline above 0 shows that
        // the layout has been over it, which is checked after the cut and again after the redo.
        const auto expectLaidOut = [&] {
            for (const auto& page : document.m_Pages) EXPECT_GT(page->getFirstLine()->m_nBaseline, 0);
        };
        expectLaidOut();
        const std::string after = ModelDump(document);
        undo(document);
        EXPECT_EQ(ModelDump(document), before) << deletion.shown;
        redo(document);
        EXPECT_EQ(ModelDump(document), after) << deletion.shown;
        expectLaidOut();
    }
}

// A page without text is made while the document is no note yet, and only then is the type
// changed. The line is given when the page is tapped, not when the type changes.
TEST(Pages, OfOlderNotesThatHaveNoTextGetItWhenTheyAreTapped) {
    EditedDocument document("a|");
    insertPageBreak(document);
    document.m_Frames.append(createTextFrame(document, *document.m_Pages.getPage(2), {0, 0, 100, 100}));
    typeChar(document, u'b');
    // Cuts the break and b, which leaves page 2 with its box alone.
    document.select(1, 3);
    deleteSelection(document);
    ASSERT_EQ(PagesWithText(document), "T-");
    document.m_nTypeCode = DocumentType::note;
    CCmdEngine& view = *document.m_CmdEngine;
    view.gotoPage(2);
    // The point is given on the page and turned into a screen point by the view, which has to show
    // page 2 for that. The tap then has to create the line and put the caret into it, or c would
    // be typed on page 1.
    EXPECT_TRUE(placeAtPoint(document, view.docToScreenPoint(document.m_Pages.getPage(2), {2000, 2000})));
    document.type(u"c");
    EXPECT_EQ(document.shown(), "a\fc|");
}

// Recordings and backgrounds belong to pages but are written here without a history step. When
// pages go and come back, these must neither be lost nor end up on another page.
TEST(Pages, HaveTheirRecordingsAndPicturesAgainWithTheirText) {
    EditedDocument document("|");
    while (document.m_Pages.getCount() < 5) document.type(u"words\n");
    const auto voice = [](CPage& page) { page.m_VoiceRecords.emplace_back(u"voice.3gp"); };
    voice(*document.m_Pages.getPage(3));
    // An empty frame is enough, since places() only asks whether a background is there.
    document.m_Pages.getPage(4)->m_pBackground = std::make_unique<CFrame>();
    // One character for each page: B for a background, V for a recording, - for neither. The
    // background is asked first, so it would hide a recording on the same page.
    const auto places = [&] {
        std::string found;
        for (const auto& page : document.m_Pages)
            found += page->m_pBackground ? 'B' : !page->m_VoiceRecords.empty() ? 'V' : '-';
        return found;
    };
    selectFlow(document.caret());
    deleteSelection(document);
    // Pages 2 and 5 had nothing but text and go. Page 1 keeps the caret, and pages 3 and 4 stay
    // because of what is on them, so V and B are now on pages 2 and 3.
    EXPECT_EQ(places(), "-VB");
    undo(document);
    EXPECT_EQ(places(), "--VB-");
    redo(document);
    EXPECT_EQ(places(), "-VB");

    // Recordings are no steps of the history.
    document.m_Pages.getPage(1)->m_VoiceRecords.emplace_back(u"new.3gp");
    undo(document);
    // The recording that was added between redo and undo stays on page 1, and the older one
    // returns to page 3. Restoring the list as it was saved would have lost the new one.
    EXPECT_EQ(places(), "V-VB-");
    document.m_Pages.getPage(4)->m_nFavorite = 1;
    redo(document);
    EXPECT_EQ(places(), "VVB") << "moved by the layout alone";
    undo(document);
    document.m_Pages.getPage(1)->m_VoiceRecords.clear();
    EXPECT_EQ(places(), "--VB-");
}

// The path of a video is held in a list of a page, while the frame only knows an id. The test
// moves frames and deletes pages to show that the path is found from whichever page the frame is
// on.
TEST(Pages, HaveTheVideosThatAreSeenOnThem) {
    EditedDocument document("a|");
    for (const char16_t* text : {u"b", u"c"}) insertPageBreak(document), document.type(text);
    // Writes the paths page by page and ends each page with |, so "|cat||" means three pages with
    // the video on the second.
    const auto videos = [&] {
        std::string paths;
        for (const auto& page : document.m_Pages) {
            for (const PageVideo& video : getPageVideos(document, *page)) paths += Utf16ToUtf8(video.path);
            paths += '|';
        }
        return paths;
    };
    CPage &first = *document.m_Pages.getPage(1), &second = *document.m_Pages.getPage(2);
    CFrame& moved = *document.m_Frames.append(createTextFrame(document, second, {0, 0, 100, 100}));
    moved.attachVideo(std::u16string_view(u"cat"));
    EXPECT_EQ(videos(), "|cat||");
    moved.setPage(document, &first, kAllParts);
    EXPECT_EQ(videos(), "cat|||");
    // The id is kept because attaching another video gives the frame another id. Setting the old
    // one again, as an undo would, must still find the path "cat".
    const int32_t cat = moved.m_nVideoId;
    moved.attachVideo(std::u16string_view(u"cow"));
    EXPECT_EQ(videos(), "cow|||") << "in place of the other one";
    moved.m_nVideoId = cat;
    EXPECT_EQ(videos(), "cat|||") << "the history brings it back";
    // The video was attached while the frame was on page 2, and that is where its path was listed.
    // The frame is on page 1 now and must not lose the path when page 2 is deleted.
    ASSERT_TRUE(deletePagesRecorded(document, 2, 2));
    EXPECT_EQ(videos(), "cat||") << "the path was in the list of the page that is gone";
    selectFrame(document, moved);
    deleteSelectedFrames(document);
    EXPECT_EQ(videos(), "||");
    undo(document);
    EXPECT_EQ(videos(), "cat||");

    // Puts the caret before c, the first letter of the second page, so that the new pages come
    // behind page 1 and its video stays where it is.
    document.place(2);
    while (document.m_Pages.getCount() < 4) document.type(u"words\n");
    CFrame& later = insertFrame(document, *document.m_Pages.getPage(3),
                                createTextFrame(document, *document.m_Pages.getPage(3), {0, 0, 100, 100}));
    later.attachVideo(std::u16string_view(u"dog"));
    const std::string all = videos();
    EXPECT_EQ(all, "cat||dog||");
    undo(document, true);
    // Makes sure that the undo has really removed pages; otherwise the redo would not have to
    // build the page with the path of "dog" anew.
    ASSERT_LT(document.m_Pages.getCount(), 4);
    redo(document, true);
    EXPECT_EQ(videos(), all) << "the page with its path was gone";
}

// Cuts that take page breaks also take pages with a changed setup. What undo brings back must
// match the old papers in size, margin and order.
TEST(Pages, ThatGoWithTheirTextComeBackOnTheirOwnPaper) {
    EditedDocument document("a|");
    for (const char16_t* text : {u"b", u"c", u"d"}) insertPageBreak(document), document.type(text);
    document.m_CmdEngine->gotoPage(2);
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{7000, 9000}}));
    document.m_CmdEngine->gotoPage(3);
    ASSERT_TRUE(setPageSetup(document, {.margins = VxRect(300, 900, 300, 300)}));
    const auto before = PapersOf(document);
    // The text is a\fb\fc\fd, with positions 0 to 7. The four cuts take everything, the break
    // behind a, the break behind b, and "b\fc\f", which takes the two middle pages together.
    for (const auto& [from, to] : {std::pair(0, 7), {1, 2}, {3, 4}, {2, 6}}) {
        document.select(from, to);
        deleteSelection(document);
        const auto after = PapersOf(document);
        EXPECT_LT(after.size(), before.size());
        undo(document);
        EXPECT_EQ(PapersOf(document), before) << from;
        redo(document);
        EXPECT_EQ(PapersOf(document), after) << from;
        undo(document);
    }
}

// The page that held all the text is deleted, and what remains was only there for its drawing. It
// has to end up with a line that can be typed into.
TEST(Pages, ThatAreLeftCanBeWrittenIn) {
    for (const int32_t deleted : {1, 2}) {
        EditedDocument document("a|");
        insertPageBreak(document);
        for (const auto& page : document.m_Pages)
            document.m_Frames.append(createTextFrame(document, *page, {0, 0, 100, 100}));
        // All text is on the first page then.
        document.select(1, 2);
        deleteSelection(document);
        // To try the other order, the page with the text is first moved behind the one with the
        // drawing, so that it is page 2 that gets deleted.
        if (deleted == 2) movePages(document, 1, 1, 2);
        EXPECT_TRUE(deletePagesRecorded(document, deleted, deleted));
        document.place(0);
        document.type(u"b");
        EXPECT_EQ(document.shown(), "b|");
    }
}

// A history step can come while the text stands on the one endless page. The step must then leave
// that single page alone and still bring the own pages into the right state for when they are
// shown again.
TEST(Pages, ComeAndGoWithTheHistoryInTheWebLayoutToo) {
    EditedDocument document("a|");
    insertPageBreak(document), document.type(u"b");
    const std::string start = ModelDump(document);
    insertPageRecorded(document, 1, [&](int32_t at) -> CPage& {
        return copyPage(document, at, *document.m_Pages.getPage(2));
    });
    const std::string end = ModelDump(document);
    setupLongPage(*document.m_AltPages.getPage(1));
    // Switches to the endless page, runs the step there, checks that there still is one such page,
    // and goes back. The dump is taken after the switch and finishLoading, because start and end
    // were taken on the own pages too. The step is a plain function pointer, so the lambdas passed
    // may capture nothing.
    const auto inWebLayout = [&](bool (*step)(CWpDocument&)) {
        switchPageList(document, TextPages::endless);
        EXPECT_TRUE(step(document));
        EXPECT_EQ(document.m_AltPages.getCount(), 1);
        switchPageList(document, TextPages::own);
        finishLoading(document);
        return ModelDump(document);
    };
    EXPECT_EQ(inWebLayout([](CWpDocument& text) { return text.m_Undo->undo(text); }), start);
    EXPECT_EQ(inWebLayout([](CWpDocument& text) { return text.m_Undo->redo(text); }), end);
}

// The copied page has a reference to a footnote, so the copy needs a note too. Shared with the
// original, the note would be taken away by the undo of the copy and the dump would differ from
// the start.
TEST(Pages, ThatAreCopiedHaveNotesOfTheirOwn) {
    EditedDocument document("a|");
    AddNote(document, kFootnoteRef, u"first");
    insertPageBreak(document), document.type(u"b");
    AddNote(document, kFootnoteRef, u"second");
    const std::string start = ModelDump(document);
    insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
        return copyPage(document, at, *document.m_Pages.getPage(1));
    });
    const std::string end = ModelDump(document);
    undo(document, true);
    EXPECT_EQ(ModelDump(document), start);
    redo(document, true);
    EXPECT_EQ(ModelDump(document), end);
}

// A footnote too long for its page continues on the following one. Page commands have to treat it
// as a whole that belongs to the page of its reference, wherever its lines stand.
TEST(Pages, TakeAllLinesOfTheirFootnotesAlong) {
    EditedDocument document("a|");
    const std::string first(800, 'f');
    AddNote(document, kFootnoteRef, std::u16string(first.begin(), first.end()));
    // Position 2 is behind the letter and the reference, so the break leaves both on page 1.
    document.place(2);
    insertPageBreak(document), document.type(u"b");
    AddNote(document, kFootnoteRef, u"second");
    const auto notes = [&] { return ShownText(document, findNoteLine(document, NoteKind::footnote, 1)); };
    const std::string start = ModelDump(document);
    const std::string both = "^1" + first + "\n^2second";
    ASSERT_EQ(notes(), both);
    // Makes sure that the long note really ends on a later page than its reference; without that
    // the test would prove nothing.
    ASSERT_NE(getNoteRunEnd(*findNoteLine(document, NoteKind::footnote, 1)).getPage()->m_nPageNumber, 1);

    EXPECT_TRUE(deletePagesRecorded(document, 1, 1));
    EXPECT_EQ(notes(), "^1second");
    undo(document);
    EXPECT_EQ(notes(), both);
    // All pages from 2 on are deleted, among them those where the long note continues. All 800
    // letters must still be there, since their reference is on page 1.
    EXPECT_TRUE(deletePagesRecorded(document, 2, document.m_Pages.getCount()));
    EXPECT_EQ(notes(), "^1" + first);
    undo(document);
    EXPECT_TRUE(movePages(document, 1, 1, 2));
    // The numbers follow the order of the references, so after the move "second" is note 1 and the
    // long one note 2.
    EXPECT_EQ(notes(), "^1second\n^2" + first);
    undo(document);
    EXPECT_EQ(notes(), both);
    EXPECT_EQ(ModelDump(document), start);
}

// The rows that begin on them go, with the text behind the table.
TEST(Pages, ThatShareATableWithOthersLoseTheirContent) {
    // Enough rows of one column to reach over three pages, as the assertion below checks; page 2
    // then holds nothing but rows of the table.
    constexpr int32_t kRows = 20;
    EditedDocument document("a|\nend");
    AddTable(document, kRows, 1);
    // A table that runs over several pages has a frame on each of them, so the rows of a page are
    // the sum over the table frames that stand there.
    const auto rowsOn = [&](int32_t page) {
        int32_t rows = 0;
        for (const CFrame& frame : document.m_Frames)
            if (frame.getTable() && frame.m_pPage->m_nPageNumber == page)
                rows += frame.getTable()->getRowCount();
        return rows;
    };
    const int32_t above = rowsOn(1), middle = rowsOn(2), last = document.m_Pages.getCount();
    ASSERT_GE(last, 3);
    const std::string start = ModelDump(document);

    EXPECT_TRUE(deletePagesRecorded(document, 2, 2));
    // Rows may move up after the deletion, so the sum over the first three pages is compared: 20
    // less those that were on page 2.
    EXPECT_EQ(rowsOn(1) + rowsOn(2) + rowsOn(3), kRows - middle);
    EXPECT_TRUE(document.shown().ends_with("end")) << document.shown();
    undo(document);
    EXPECT_EQ(ModelDump(document), start);
    EXPECT_TRUE(deletePagesRecorded(document, 2, last));
    // From page 2 to the last, both the remaining rows and the text behind the table go. Page 1
    // keeps the rows it had, and no row moves on to another page.
    EXPECT_EQ(std::pair(rowsOn(1), rowsOn(2)), std::pair(above, 0));
    EXPECT_FALSE(document.shown().ends_with("end"));
    undo(document);
    EXPECT_EQ(ModelDump(document), start);
}

// Letters and forms are often laid out in a table.
TEST(Pages, ThatShareARowWithOthersLoseTheLinesThatAreSeenOnThem) {
    // One row reaches over all pages: its first cell holds 26 lines of text, its second a nested
    // table with 26 rows. A deletion cannot go by rows of the outer table here, only by the lines
    // and nested rows seen on the page.
    EditedDocument document("|end");
    // Returns the ids of the cells instead of their frames; enter() looks the frame up again by
    // its id right before the caret is put into it.
    const auto addTable = [&](int32_t rows, int32_t columns) {
        std::vector<int32_t> cells;
        const TableGrid grid(AddTable(document, rows, columns));
        for (const GridCell& at : grid.getCells()) cells.push_back(GetCellId(*at.cell));
        return cells;
    };
    const auto enter = [&](int32_t cell) {
        editTextAt(document, {document.findFrameById(cell)->getFirstLine(), 0});
    };
    const std::vector<int32_t> cells = addTable(1, 2);
    enter(cells[0]);
    for (char16_t letter = 'a'; letter <= 'z'; ++letter) document.type(std::u16string{letter, u'\n'});
    enter(cells[1]);
    char16_t letter = 'A';
    // The table is added while the caret is in the second cell, which makes it a nested one. Its
    // rows get A to Z, so capitals tell the nested rows from the plain lines.
    for (const int32_t row : addTable(26, 1)) enter(row), document.type(std::u16string{letter++});
    // Collects the letters in all table frames, nested ones included, from the first page to the
    // last one given, and sorts them, since the order of the frames does not matter. Line breaks
    // are left out. If first is greater than last, no page fits and the result is empty.
    const auto seenOn = [&](int32_t first, int32_t last) {
        std::string letters;
        for (const CFrame& frame : document.m_Frames) {
            if (!frame.getTable() || frame.m_pPage->m_nPageNumber < first ||
                frame.m_pPage->m_nPageNumber > last)
                continue;
            for (const CFrame* cell : frame.getTable()->getCellFrames())
                for (const CLine* line = cell->getFirstLine(); line; line = line->getNextInList())
                    for (const CTextChar& letter : line->m_Chars)
                        if (IsPlainTextCharacter(letter) && !IsLineBreakChar(letter))
                            letters += static_cast<char>(letter.code);
        }
        std::ranges::sort(letters);
        return letters;
    };
    const int32_t last = document.m_Pages.getCount();
    ASSERT_GE(last, 3);
    // 26 small letters and 26 capitals: each is found exactly once before anything is deleted, so
    // neither cell is counted twice.
    ASSERT_EQ(seenOn(1, last).size(), 52u);
    const std::string start = ModelDump(document);
    for (const int32_t page : {1, 2, last}) {
        // What is on the other pages has to be all that is left. For page 1 the first part is
        // seenOn(1, 0) and for the last page the second is seenOn(last + 1, last), both empty. Two
        // sorted strings joined are not sorted, hence the sort below.
        std::string others = seenOn(1, page - 1) + seenOn(page + 1, last);
        std::ranges::sort(others);
        EXPECT_TRUE(deletePagesRecorded(document, page, page));
        EXPECT_EQ(seenOn(1, last), others) << page;
        undo(document);
        EXPECT_EQ(ModelDump(document), start);
    }
}

// The endnotes stand behind the last text, so they share a page with c although their references
// are on pages 1 and 2. Deleting or moving pages must go by the references and keep the notes at
// the end.
TEST(Pages, LeaveTheEndnotesOfOthersBehindAllText) {
    EditedDocument document("a|");
    AddNote(document, kEndnoteRef, u"first");
    document.place(2);
    insertPageBreak(document), document.type(u"b");
    AddNote(document, kEndnoteRef, u"second");
    // Position 5 is behind "a", its reference, the break, "b" and its reference.
    document.place(5);
    insertPageBreak(document), document.type(u"c");
    const std::string start = ModelDump(document);
    ASSERT_EQ(document.shown(), "a^1\fb^2\fc|\n^1first\n^2second");

    EXPECT_TRUE(deletePagesRecorded(document, 3, 3));
    // The notes stood on the deleted page or behind it, but belong to a and b, so they now follow
    // the text of page 2.
    EXPECT_EQ(document.shown(), "a^1\fb^2\n^1first\n^2second");
    undo(document);
    EXPECT_EQ(ModelDump(document), start);
    redo(document);
    EXPECT_TRUE(movePages(document, 2, 2, 1));
    // Both the numbers and the order of the notes change with the references: b now comes first,
    // so "second" becomes note 1.
    EXPECT_EQ(document.shown(), "b^1\fa^2\n^1second\n^2first");
    EXPECT_TRUE(deletePagesRecorded(document, 1, 1));
    EXPECT_EQ(document.shown(), "a^1\n^1first");
    insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
        return copyPage(document, at, *document.m_Pages.getPage(1));
    });
    const std::string end = ModelDump(document);
    EXPECT_EQ(document.shown(), "a^1\fa^2\n^1first\n^2first");

    // Four steps are on the history: deleting page 3, moving page 2, deleting page 1 and copying.
    // The undo and redo of the first one in between add none.
    for (int step = 0; step < 4; ++step) undo(document);
    EXPECT_EQ(ModelDump(document), start);
    for (int step = 0; step < 4; ++step) redo(document);
    EXPECT_EQ(ModelDump(document), end);
}

// The row is cut by the page end, so page 1 shows only a piece of its cells. The copy has to be a
// table in its own right, with complete cells that do not wait for a continuation.
TEST(Pages, ThatAreCopiedHaveWholeCells) {
    EditedDocument document("|");
    editTextAt(document, {AddTable(document, 1, 2).getFirstCell()->getFrame()->getFirstLine(), 0});
    // The \v breaks the line within the paragraph, so the cell holds a single paragraph that is
    // cut in the middle at the page end.
    for (int line = 0; line < 15; ++line) document.type(u"e\v");
    ASSERT_EQ(document.m_Pages.getCount(), 2);
    insertPageRecorded(document, 3, [&](int32_t at) -> CPage& {
        return copyPage(document, at, *document.m_Pages.getPage(1));
    });
    EXPECT_EQ(document.m_Pages.getCount(), 3);  // its rows are no higher there
    int tables = 0;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.getTable() || frame.m_pPage->m_nPageNumber != 3) continue;
        ++tables;
        for (const CTableCell* cell : frame.getTable()->getCells()) {
            EXPECT_FALSE(cell->isPiece());
            // The part on page 1 stops within the paragraph. In the copy that last line has to end
            // it, since nothing follows.
            EXPECT_TRUE(cell->getFrame()->getLastLine()->m_bParaEnd);
        }
    }
    // Without this count the checks in the loop would also pass if no table had been copied at
    // all.
    EXPECT_EQ(tables, 1);
}

// In a presentation a new paper goes to all slides, not just to the one in view, and one undo
// gives all of them the old size back.
TEST(Pages, OfSlidesHaveOneSize) {
    EditedDocument document("a|");
    insertPageBreak(document);
    document.m_bSlides = true;
    const CPageSize old = document.m_Pages.getPage(1)->m_Size;
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{7000, 9000}, .landscape = false}));
    for (const auto& slide : document.m_Pages) EXPECT_EQ(slide->m_Size.width, 7000);
    undo(document);
    for (const auto& slide : document.m_Pages) EXPECT_EQ(slide->m_Size, old);
}

// Borders and background are frames on a master page that the section refers to. On a change of
// format they must be fitted to the new paper, and a page added in the likeness of another must
// get them as well.
TEST(Pages, KeepTheirBordersAndBackgroundWhenTurnedAndPassThemOn) {
    // The margins are 1000. A border 300 from the edge is taken to belong to the edge; one at 900
    // is only 100 from the text and has to follow the margins.
    for (const int32_t distance : {300, 900}) {  // from the edge, and from the text
        EditedDocument document("a|");
        auto section = std::make_shared<CSectionBreak>();
        section->pageSize = {8000, 12000};
        section->marginLeft = section->marginTop = section->marginRight = section->marginBottom = 1000;
        CPage& master = *document.m_MasterPages.append(std::make_unique<CPage>(&document.m_MasterPages));
        // The number of a master page counts from 1, so the count after appending is the number of
        // the one just added.
        section->masterPage = document.m_MasterPages.getCount();
        const auto add = [&](const VxRect& rect, FrameType type) {
            std::unique_ptr<CFrame> frame = createBareFrame(document, type, rect);
            frame->createContent();
            frame->setPage(document, &master, kAllParts);
            document.m_MasterFrames.append(std::move(frame));
        };
        // In this order the frames are compared below: the background over the whole paper, the
        // line on the left and the line at the foot.
        add({0, 0, 8000, 12000}, FrameType::rectangle);
        add({distance, distance, distance, 12000 - distance}, FrameType::line);
        add({distance, 12000 - distance, 8000 - distance, 12000 - distance}, FrameType::line);
        getFirstLine(document)->m_pSection = section;
        layoutDocument(document);

        // Takes the distance at the left and top apart from the one at the right and foot, because
        // the new margins differ: 1100 for the former, 1200 for the latter.
        const auto expectFrames = [&](int32_t width, int32_t height, int32_t before, int32_t behind) {
            const CSectionBreak& now = *getFirstLine(document)->m_pSection;
            std::vector<VxRect> places;
            for (const CFrame* frame : MasterFramesOf(document, now.masterPage))
                places.push_back(frame->m_rcFrame);
            EXPECT_EQ(places,
                      (std::vector<VxRect>{{0, 0, width, height},
                                           {before, before, before, height - behind},
                                           {before, height - behind, width - behind, height - behind}}));
        };
        ASSERT_TRUE(setPageSetup(document, {.margins = VxRect(1100, 1100, 1200, 1200), .landscape = true}));
        const bool isAroundText = distance == 900;
        // Turned, the paper is 12000 by 8000. A border at 300 stays at 300 on all sides. One at
        // 900 goes along with the margins, which grew by 100 and 200: its left line runs at 1000
        // from 1000 to 6900, and its foot line ends at 10900.
        expectFrames(12000, 8000, distance + (isAroundText ? 100 : 0), distance + (isAroundText ? 200 : 0));
        undo(document);
        expectFrames(8000, 12000, distance, distance);

        ASSERT_TRUE(insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
            return insertPageLike(document, at, *document.m_Pages.getPage(1));
        }));
        const CPage& added = *document.m_Pages.getPage(2);  // with narrower margins
        // Index 1 is the line on the left. If it follows the text, it stays 100 outside the left
        // margin of the new page, as 900 - 1000 is -100; otherwise it keeps its distance from the
        // edge.
        EXPECT_EQ(MasterFramesOf(document, added.m_pSection->masterPage).at(1)->m_rcFrame.left,
                  isAroundText ? distance - 1000 + added.m_Setup.marginLeft : distance);
    }
}

// An object near the foot would lie beyond the edge of lower paper. It has to move up just far
// enough, and undo has to return it to its old place.
TEST(Pages, KeepTheirObjectsInSightOnLowerPaper) {
    EditedDocument document("a|");
    const int32_t id = insertObject(document, {.kind = ObjectKind::ellipse})->getId();
    const auto bottom = [&] { return document.findFrameById(id)->m_rcFrame.bottom; };
    CPage& page = *document.m_Pages.getPage(1);
    // Moves the object so that its foot is 300 above that of the paper. With the paper 800 lower,
    // it would hang 500 below the edge.
    moveSelectedFrames(document, page, {0, page.m_Size.height - 300 - bottom()});
    const int32_t before = bottom();
    const int32_t lower = page.m_Size.height - 800;
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{page.m_Size.width, lower}}));
    EXPECT_EQ(bottom(), lower);
    undo(document);
    EXPECT_EQ(bottom(), before);
}

// An object that touches an edge of the text area should touch it still when the paper grows. All
// four corners are tried, since those at the right and the foot have to move while the others
// stay.
TEST(Pages, KeepTheirObjectsAtTheEdgeThatTheyStoodAt) {
    // Gives the distances to the text area at the left, top, right and bottom, in the order of
    // Side below, so its values serve as indexes. 0 means that the object touches that edge.
    const auto gaps = [](const CFrame& frame) {
        const VxRect body = frame.m_pPage->getBodyRect(), &own = frame.m_rcFrame;
        return std::array{own.left - body.left, own.top - body.top, body.right - own.right,
                          body.bottom - own.bottom};
    };
    enum Side { left, top, right, bottom };
    for (const auto& [across, down] : {std::pair(left, top), {right, top}, {left, bottom}, {right, bottom}}) {
        EditedDocument document("a|");
        CFrame& object = *insertObject(document, {.kind = ObjectKind::ellipse});
        object.m_nVertRelative = VertRelative::page;  // as in a file
        updateAnchorOffsets(object);
        const int32_t id = object.getId();
        CPage& page = *document.m_Pages.getPage(1);
        const auto before = gaps(*document.findFrameById(id));
        // Moves by the measured gap, to the left and up with a minus sign, to the right and down
        // without, which brings both chosen gaps to 0.
        moveSelectedFrames(
            document, page,
            {across == left ? -before[left] : before[right], down == top ? -before[top] : before[bottom]});
        ASSERT_EQ(gaps(*document.findFrameById(id))[across], 0);
        const std::string placed = ModelDump(document);
        const CPageSize paper = page.m_Size;
        // The paper grows by 900 and 700, so an object in the lower right corner has to move by
        // just as much, and one in the upper left not at all.
        ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{paper.width + 900, paper.height + 700}}));
        EXPECT_EQ(gaps(*document.findFrameById(id))[across], 0);
        EXPECT_EQ(gaps(*document.findFrameById(id))[down], 0);
        undo(document);
        EXPECT_EQ(ModelDump(document), placed);
    }
}

// Turning the page makes it lower, so drawings at the foot have to move up. Those that belong
// together keep their places to each other, others make way, and if there is no room they are made
// smaller.
TEST(Pages, OfNotesKeepTheirDrawingsInSightWhenTheyAreTurned) {
    EditedDocument document("a|");
    document.m_nTypeCode = DocumentType::note;
    CPage& page = *document.m_Pages.getPage(1);
    ASSERT_TRUE(setPageSetup(document, {.landscape = false}));
    const CPageSize upright = page.m_Size;
    std::vector<int32_t> ids;
    const auto add = [&](VxPoint corner) {
        std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::ellipse, {corner, corner});
        frame->createContent();
        frame->setRect(VxRect(0, 0, 200, 200).offsetByPoint(corner));
        ids.push_back(insertFrame(document, page, std::move(frame)).getId());
    };
    // A drawing 200 high that begins here ends exactly at the foot of the upright page.
    const int32_t foot = upright.height - 200;
    add({100, 100});
    add({100, foot});
    add({350, foot - 100});           // beside that one
    add({100, upright.width - 300});  // in their way
    const auto place = [&](size_t index) { return document.findFrameById(ids[index])->m_rcFrame; };
    const std::string before = ModelDump(document);
    ASSERT_TRUE(setPageSetup(document, {.landscape = true}));
    EXPECT_EQ(place(0).topLeft(), VxPoint(100, 100));
    EXPECT_EQ(place(1).bottom, page.m_Size.height);
    // The two stood 350 - 100 = 250 apart across, the second 100 higher; they moved up as a group,
    // so that still holds.
    EXPECT_EQ(place(2).topLeft() -= place(1).topLeft(), VxPoint(250, -100));
    // The old width is the height of the turned page, so this drawing ended 100 above the new
    // foot, right where the two others come to. It has to end above the higher one of them.
    EXPECT_LT(place(3).bottom, place(2).top);
    undo(document);
    EXPECT_EQ(ModelDump(document), before);

    // A text box near the foot, which the layout keeps on its page, too.
    std::unique_ptr<CFrame> box = createBareFrame(document, FrameType::textBox, {{100, 0}, {100, 0}});
    box->createContent();
    box->m_Fit.rule = Autofit::growFrame;
    box->m_nEditFlags |= kNewFrame;
    box->setRect({1000, foot - 400, 3000, foot - 100});
    // The position fields repeat the corner of the rectangle, so that the layout of the box starts
    // from the same place.
    box->m_nPosX = 1000;
    box->m_nPosY = foot - 400;
    const int32_t boxId = insertFrame(document, page, std::move(box)).getId();
    layOutFrame(document, *document.findFrameById(boxId));
    const VxRect uprightBox = document.findFrameById(boxId)->m_rcFrame;
    ASSERT_TRUE(setPageSetup(document, {.landscape = true}));
    const VxRect turnedBox = document.findFrameById(boxId)->m_rcFrame;
    // Near the foot before, the box has to be near the foot of the lower page too; undo and redo
    // must then give exactly the two rectangles measured.
    EXPECT_GT(turnedBox.top, page.m_Size.height - 1000);
    undo(document);
    EXPECT_EQ(document.findFrameById(boxId)->m_rcFrame, uprightBox);
    redo(document);
    EXPECT_EQ(document.findFrameById(boxId)->m_rcFrame, turnedBox);
    undo(document);

    // There is no room for as many on the lower page.
    for (int32_t y = 400; y < upright.height - 200; y += 250) add({100, y});
    ASSERT_TRUE(setPageSetup(document, {.landscape = true}));
    for (size_t i = 0; i < ids.size(); ++i) EXPECT_LE(place(i).bottom, page.m_Size.height);
    // All drawings end on the page, but at the price of their size: this one was 200 high.
    EXPECT_LT(place(1).height(), 200);
}

// A page inserted at 2 lands in the middle of a paragraph that runs over the page end and cuts it
// in two. Deleting that page has to join the halves again.
TEST(Pages, ThatAreDeletedAgainLeaveTheParagraphWhole) {
    std::string text;
    while (text.size() < 900) text += "some words ";
    EditedDocument document(text + "|");
    const int32_t count = document.m_Pages.getCount();
    ASSERT_GT(count, 1);
    // The caret may move with the commands, so its mark is taken out and only the text and its
    // breaks are compared.
    const auto shown = [&] {
        std::string words = document.shown();
        std::erase(words, '|');
        return words;
    };
    const std::string before = shown();
    const auto insert = [&] {
        return insertPageRecorded(document, 2, [&](int32_t at) -> CPage& {
            return insertPageLike(document, at, *document.m_Pages.getPage(1));
        });
    };
    ASSERT_TRUE(insert());
    EXPECT_NE(shown(), before);
    ASSERT_TRUE(deletePagesRecorded(document, 2, 2));
    EXPECT_EQ(shown(), before);
    undo(document, true);
    redo(document, true);
    EXPECT_EQ(shown(), before);

    // Now a break is set by hand within page 1. Inserting and deleting the page behind it leads
    // through the same steps, but this break was there before and must not be removed with those
    // of the inserted page.
    document.place(20);
    insertPageBreak(document);
    const std::string broken = shown();
    ASSERT_TRUE(insert());
    ASSERT_TRUE(deletePagesRecorded(document, 2, 2));
    EXPECT_EQ(shown(), broken) << "a break that somebody has typed stays";
}

// A table that fills the text area has to do so after the paper has changed: 1000 more paper at
// the same margins makes the table 1000 wider.
TEST(Pages, KeepTheirTablesAsWideAsTheText) {
    EditedDocument document("a|");
    const int32_t wide = AddTable(document, 2, 2).getFrame().getId();
    const auto width = [&] { return document.findFrameById(wide)->getWidth(); };
    const auto room = [&] {
        const VxRect body = document.m_Pages.getPage(1)->getBodyRect();
        return body.right - body.left;
    };
    const int32_t before = width();
    ASSERT_EQ(before, room());
    const CPageSize paper = document.m_Pages.getPage(1)->m_Size;
    ASSERT_TRUE(setPageSetup(document, {.paper = CPageSize{paper.width + 1000, paper.height}}));
    EXPECT_EQ(width(), room());
    EXPECT_EQ(width(), before + 1000);
    undo(document);
    EXPECT_EQ(width(), before);
}

// With two columns the outer table gets narrower and its cells with it. The nested table has to
// follow its cell, not the page, or it would stick out.
TEST(Pages, KeepATableWithinTheCellAroundIt) {
    EditedDocument document("a|");
    CFrame& outer = *AddTable(document, 1, 2).getCellFrames().front();
    editTextAt(document, {outer.getFirstLine(), 0});
    const int32_t nested = AddTable(document, 1, 2).getFrame().getId();
    // The line that the nested table is anchored to lies in the cell, so this is the width of the
    // cell less that of the table. The difference has to stay the same whatever the widths are.
    const auto beside = [&] {
        const CFrame& table = *document.findFrameById(nested);
        return table.m_pAnchorLine->getFrame()->getWidth() - table.getWidth();
    };
    const int32_t before = beside();
    const std::string placed = ModelDump(document);
    ASSERT_TRUE(setPageSetup(document, {.columns = 2}));
    EXPECT_EQ(beside(), before);
    undo(document);
    EXPECT_EQ(ModelDump(document), placed);
    redo(document);
    EXPECT_EQ(beside(), before);
}

// A setup has to leave room for text, and headers and footers have to be fitted to the new text
// area on all sides.
TEST(Pages, TakeAnotherFormatThatLeavesRoomForText) {
    EditedDocument document(std::string(900, 'x'));
    for (const auto& page : document.m_Pages) {
        for (const HeaderFooterPart part : {kHeaderPart, kFooterPart}) {
            auto frame =
                createBareFrame(document, part == kHeaderPart ? FrameType::header : FrameType::footer, {});
            initFrameText(document, *frame);
            setHeaderFooter(document, *page, part, std::move(frame));
        }
        placeHeaderAndFooter(*page);
    }
    layoutDocument(document);
    const int32_t count = document.m_Pages.getCount();
    // Side margins of 3000 each leave too little width for text on this paper, so the setup is
    // refused as a whole.
    EXPECT_FALSE(setPageSetup(document, {.margins = VxRect(3000, 0, 3000, 0)}));
    // The values stand for paper, margins, landscape and columns, in that order; all four change
    // in one step.
    EXPECT_TRUE(setPageSetup(document, {GetPaperPreset(1), GetMarginPreset(0), true, 2}));
    const CPage& page = *document.m_Pages.getPage(1);
    for (const CFrame* furniture : {page.getHeaderFrame(), page.getFooterFrame()}) {
        EXPECT_EQ(furniture->m_rcFrame.left, page.getBodyRect().left);
        EXPECT_EQ(furniture->m_rcFrame.right, page.getBodyRect().right);
        EXPECT_GT(furniture->getHeight(), 0);
    }
    // The footer has to lie wholly below the text area, not just end below it, so that no text
    // runs into it.
    EXPECT_GT(page.getFooterFrame()->m_rcFrame.top, page.getBodyRect().bottom);
    EXPECT_EQ(page.m_Size.width, 16838);
    EXPECT_EQ(page.m_pColumns->getCount(), 2);
    // With the larger paper and two columns all 900 letters fit on one page; undo brings the
    // former number of pages back.
    EXPECT_EQ(document.m_Pages.getCount(), 1);
    undo(document);
    EXPECT_EQ(document.m_Pages.getCount(), count);
}

}  // namespace
}  // namespace kx
