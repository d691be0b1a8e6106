// Editing what each page has a copy of: the header of its section, with the frames that hang there.
#include <gmock/gmock.h>

#include <array>
#include <functional>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/state/globals.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/queries/note_objects.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pen.h"
#include "engine/xwp/object/sketches.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

using testing::Contains;
using testing::EndsWith;

// Edits a text of three pages that share one section header, and checks that a change to one
// page's copy reaches the others, can be undone and redone, and is saved. The constructor opens a
// plain text through the app's requests, then hangs a header with two boxes on the section of the
// first line; layoutDocument gives the pages their copies. Tests work on the copy that headerOn
// returns and compare the pages through boxTexts, lists of their own or a ModelDump of the whole
// document. Changes made straight to the model show on the pages after a layout.
class Headers : public EngineTest {
protected:
    // Three pages under one header, in which two boxes hang.
    Headers() {
        SetDocumentDriver(nullptr);
        start();
        std::string text;
        for (int i = 0; i < 120; ++i) text += "line\n";
        WriteTestFile(folder / "a.txt", text);
        open((folder / "a.txt").c_str());
        tickUntilIdle();
        send(EventCode::printLayout, ViewModeEvent{});
        tickUntilIdle();

        std::shared_ptr<CFrame> header = createBareFrame(doc(), FrameType::header, {});
        initFrameText(doc(), *header);
        // Both boxes are put in at position 0, so the second one stands in front: in the line's
        // order boxes[1] comes first and boxes[0] last.
        boxes = {hangBox(*header->getFirstLine()), hangBox(*header->getFirstLine())};
        auto section = std::make_shared<CSectionBreak>();
        // The new section takes over the size of the page that is there, so that it does not
        // change the paper.
        section->pageSize = doc().m_Pages.getPage(1)->m_Size;
        section->marginLeft = section->marginTop = section->marginRight = section->marginBottom = 1440;
        section->headerDistance = 400;
        section->furniture.emplace().headers.normal = header;
        getFirstLine(doc())->m_pSection = section;
        // Until here the header belongs to the section alone; the layout makes the copies on the
        // pages.
        layoutDocument(doc());
    }

    int32_t hangBox(CLine& line) {
        std::unique_ptr<CFrame> box = createTextFrame(doc(), *doc().m_Pages.getPage(1), {0, 0, 900, 400});
        // The box was made on page 1 and is taken off it again, because from now on it belongs to
        // a character of the line.
        box->setPage(doc(), nullptr, kAllParts);
        // Read before the box is moved away; the pointer is empty afterwards.
        const int32_t id = box->getId();
        line.m_Chars.insertAt(0, adoptAnchoredFrame(doc(), std::move(box), 0));
        // The new character has pushed those behind it on by one place, so the line's anchors are
        // bound anew.
        rebindAnchors(doc(), line);
        return id;
    }

    // Passes each on, reopened.
    void saveInEachKindOfFile(const std::function<void(CWpDocument&)>& check) {
        const std::pair<const char*, DocumentType> files[] = {
            {"a.tvk", DocumentType::note}, {"a.docx", DocumentType::docx}, {"a.doc", DocumentType::doc}};
        // The three files are written before one of them is opened, so they come from the same
        // state of the document.
        for (const auto& [name, type] : files) SaveAsDispatch(doc(), folder / name);
        for (const auto& [name, type] : files) {
            SCOPED_TRACE(name);
            const auto saved = DocumentOpenByType(folder / name, type, "");
            // Opening alone does not read the whole text; the checks go through all pages and need
            // the rest as well.
            finishLoading(*saved);
            check(*saved);
        }
    }

    CWpDocument& doc() { return *GetTextDocument(*GetEngineContext()); }
    // An edit can replace a page's copy, so take it anew after an edit and do not keep the
    // reference.
    CFrame& headerOn(int32_t page) { return *doc().m_Pages.getPage(page)->getHeaderFrame(); }
    // The boxes of all headers, page by page.
    std::vector<std::string> boxTexts() {
        std::vector<std::string> texts;
        for (const auto& page : doc().m_Pages) {
            std::string& text = texts.emplace_back();
            // A comma ends each box's text, so two empty boxes give ",," and the place of a text
            // shows which box has it.
            for (const CFrame* box : page->getHeaderFrame()->getHeldFrames(doc()))
                text += Utf16ToUtf8(getFlowAt({box->getFirstLine(), 0}).getText()) + ",";
        }
        return texts;
    }

    TestFolder folder;
    std::array<int32_t, 2> boxes;
};

TEST_F(Headers, TheAppSetsTheTextOfABoxOnEveryPage) {
    const std::vector<std::string> before = boxTexts();
    ASSERT_GE(before.size(), 3u);
    send(EventCode::setObjectText, ObjectTextEvent{.id = boxes[0], .text = "word"});
    tickUntilIdle();
    // The box in front is boxes[1] and stays empty, then comes boxes[0] with the word: "," and
    // "word," make ",word,".
    EXPECT_EQ(boxTexts(), std::vector<std::string>(before.size(), ",word,"));
    undo(doc(), true);
    EXPECT_EQ(boxTexts(), before);
}

TEST_F(Headers, WhatTheAppKeepsWithABoxIsSavedWithTheNote) {
    constexpr int32_t kSignature = 20;
    ASSERT_TRUE(SetObjectType(doc(), boxes[0], kSignature));
    ASSERT_TRUE(SetObjectDataOfId(doc(), 1, boxes[0], "place", {"at home"}));
    SaveAsDispatch(doc(), folder / "a.tvk");
    const auto saved = DocumentOpenByType(folder / "a.tvk", DocumentType::note, "");
    finishLoading(*saved);
    const std::optional<VxObjectValue> kept = GetObjectDataOfId(*saved, 1, boxes[0], "place");
    EXPECT_TRUE(kept && kept->text == "at home");
    for (const auto& page : saved->m_Pages) {
        const std::vector<CFrame*> held = page->getHeaderFrame()->getHeldFrames(*saved);
        // Finding the value by the id, as above, could be answered from one copy; this looks for
        // the kind and the value in the header of each page.
        EXPECT_TRUE(std::ranges::any_of(held, [&](const CFrame* box) {
            return box->m_nNoteObjType == kSignature && box->m_aNoteData.size() == 1 &&
                   box->m_aNoteData.front().value == "at home";
        })) << page->m_nPageNumber;
    }
}

TEST_F(Headers, TheAppKnowsABoxByOneIdOnEveryPage) {
    const std::vector<std::string> before = boxTexts();
    const auto idOn = [&](int32_t page) {
        // The view has to be on the page first, since the point is asked for in coordinates of the
        // screen.
        doc().m_CmdEngine->gotoPage(page);
        const CFrame& box = *headerOn(page).getHeldFrames(doc()).front();
        const VxPoint point = doc().m_CmdEngine->docToScreenPoint(box.m_pPage, box.m_rcFrame.center());
        return GetObjectTypeAtPoint(doc(), point).id;
    };
    const int32_t id = idOn(1);
    EXPECT_THAT(boxes, Contains(id));
    for (const int32_t page : {3, 2}) {
        EXPECT_EQ(idOn(page), id);
        const std::vector<CFrame*> held = headerOn(page).getHeldFrames(doc());
        // The copies of a box share m_nOrderId, so the search finds this page's copy of the box
        // that the app knows by id.
        selectFrame(doc(), **std::ranges::find(held, id, &CFrame::m_nOrderId));
        EXPECT_EQ(GetTavloObjID(doc()), id);
        EXPECT_EQ(idOn(page), id);
        const std::string text = "on " + std::to_string(page);
        send(EventCode::setObjectText, ObjectTextEvent{.id = id, .text = text});
        tickUntilIdle();
        EXPECT_EQ(GetObjectTextOfId(doc(), id, false), text);
        // The text was set while page 3 or page 2 was selected, and must be in the header of each
        // page.
        EXPECT_THAT(boxTexts(), testing::Each(testing::HasSubstr(text)));
    }
    // Takes back both texts, "on 3" and "on 2", in one call.
    undo(doc(), true);
    EXPECT_EQ(boxTexts(), before);
}

// Each edit replaces the copies on the other pages, from which the history has kept something.
TEST_F(Headers, EditsOfTheirTablesAreUndoneWhateverPageTheyWereMadeOn) {
    // Position 2 is behind the anchors of the two boxes.
    editTextAt(doc(), {headerOn(1).getFirstLine(), 2});
    ASSERT_TRUE(insertTable(doc(), 2, 2, 0));
    AddTextBox(doc(), u"in a cell");
    layoutDocument(doc());
    reflowAroundFrame(doc(), *doc().m_Caret->getFrame());
    std::vector<std::string> states;
    // The edit is finished before the dump is taken, so that a state compares with the one that
    // undo or redo leads to, which is finished in the same way.
    const auto noteState = [&] {
        finishEdit(doc());
        states.push_back(ModelDump(doc()));
    };
    // State 0 already has the table and the box in its cell, so the undoing below stops before it
    // would remove them.
    noteState();
    for (const int32_t page : {1, 3, 2}) {
        const std::vector<CFrame*> held = headerOn(page).getHeldFrames(doc());
        CFrame& cell = **std::ranges::find(held, FrameType::cell, &CFrame::m_nType);
        // The copy of the cell on this page must hold its copy of the box before the edit is made
        // there.
        ASSERT_EQ(cell.getHeldFrames(doc()).size(), 1u) << page;
        editTextAt(doc(), {cell.getFirstLine(), 0});
        // The caret stands in the first cell, which decides where the new cells go: a column to
        // its right on page 3, a row below it on pages 1 and 2.
        ASSERT_TRUE(insertRowsOrColumns(doc(), page == 3 ? InsertSide::right : InsertSide::below));
        noteState();
    }
    const std::vector<CFrame*> held = headerOn(3).getHeldFrames(doc());
    CTableCell& cell = *(*std::ranges::find(held, FrameType::cell, &CFrame::m_nType))->m_pCell;
    doc().m_TableSelection->select(cell, cell);
    ASSERT_TRUE(clearCellTexts(doc()));
    noteState();
    // There are five states: the first, three insertions and the clearing. The condition lowers i
    // before the body runs, so the first undo is compared with state 3 and the last with state 0.
    for (size_t i = states.size() - 1; i-- > 0;) {
        undo(doc());
        finishEdit(doc());
        EXPECT_EQ(ModelDump(doc()), states[i]) << i;
    }
    // Goes back up through states 1 to 4, so that redoing is checked after each step too.
    for (size_t i = 1; i < states.size(); ++i) {
        redo(doc());
        finishEdit(doc());
        EXPECT_EQ(ModelDump(doc()), states[i]) << i;
    }
}

TEST_F(Headers, ALinkOfTheirObjectsIsOnEachPageAndSaved) {
    const auto linksIn = [](const CWpDocument& document) {
        std::vector<int> links;
        for (const auto& page : document.m_Pages)
            links.push_back(
                std::ranges::count_if(page->getHeaderFrame()->getHeldFrames(document),
                                      [](const CFrame* box) { return box->getHyperlinkId() != 0; }));
        return links;
    };
    // One number for each page: none has 0 throughout, one has 1 throughout.
    const std::vector<int> none(doc().m_Pages.getCount()), one(doc().m_Pages.getCount(), 1);
    // The link is set on page 2 and redone with the caret on page 3, so neither may depend on the
    // copy where it began.
    selectFrame(doc(), *headerOn(2).getHeldFrames(doc()).front());
    ASSERT_TRUE(insertHyperlink(doc(), "http://a.example/", "there"));
    EXPECT_EQ(linksIn(doc()), one);
    undo(doc());
    EXPECT_EQ(linksIn(doc()), none);
    editTextAt(doc(), {headerOn(3).getFirstLine(), 2});  // whose copy has never had it
    redo(doc());
    EXPECT_EQ(linksIn(doc()), one);
    saveInEachKindOfFile([&](CWpDocument& saved) { EXPECT_EQ(linksIn(saved), one); });
}

// Above the first line of its section, a page has a header of its own.
TEST_F(Headers, APageThatLeavesItsSectionChangesOnlyItsOwn) {
    // The anchors of the boxes add nothing to this text: "head" typed behind them compares equal
    // to "head" alone.
    const auto textsIn = [](const CWpDocument& document) {
        std::vector<std::u16string> texts;
        for (const auto& page : document.m_Pages)
            texts.push_back(getFlowAt({page->getHeaderFrame()->getFirstLine(), 0}).getText());
        return texts;
    };
    const auto typeInto = [&](int32_t page, std::u16string_view text) {
        editTextAt(doc(), {headerOn(page).getFirstLine(), 2});
        ASSERT_TRUE(insertText(doc(), text));
        finishEdit(doc());
    };
    typeInto(2, u"head");
    // Page 3 goes to the front. The section's first line is then on page 2, and the new page 1
    // stands above it with a header of its own.
    ASSERT_TRUE(movePages(doc(), 3, 3, 1));
    typeInto(1, u"own ");
    const std::vector<std::u16string> edited = textsIn(doc());
    // "own " goes in at position 2, in front of "head", and stays on page 1.
    EXPECT_EQ(edited, (std::vector<std::u16string>{u"own head", u"head", u"head"}));
    undo(doc());
    EXPECT_EQ(textsIn(doc()), std::vector<std::u16string>(3, u"head"));
    // With true it goes back to the beginning: this call takes back both the moving of the page
    // and "head", and the headers are empty.
    undo(doc(), true);
    EXPECT_EQ(textsIn(doc()), std::vector<std::u16string>(3));
    redo(doc(), true);
    EXPECT_EQ(textsIn(doc()), edited);

    typeInto(3, u"a ");
    send(EventCode::search,
         SearchEvent{.text = "head", .replace = SearchEvent::Replace::all, .replacement = "brow"});
    tickUntilIdle();
    // Page 3 passes "a " on to page 2, with which it shares the section, but not to page 1.
    // Replacing reaches both headers.
    EXPECT_EQ(textsIn(doc()), (std::vector<std::u16string>{u"own brow", u"a brow", u"a brow"}));
    // One step for the replacing and one for "a ".
    undo(doc());
    undo(doc());
    EXPECT_EQ(textsIn(doc()), edited);

    saveInEachKindOfFile([&](CWpDocument& saved) {
        const std::vector<std::u16string> texts = textsIn(saved);
        // Must hold before the first two texts are read. How many pages a reopened file has beyond
        // that is left open.
        ASSERT_GT(texts.size(), 2u);
        EXPECT_EQ(texts[0], u"own head");
        EXPECT_EQ(texts[1], u"head");
    });
}

TEST_F(Headers, WhatHangsBehindDeletedTextKeepsItsAnchorInAnyCopy) {
    CLine& first = *headerOn(1).getFirstLine();
    // The letter goes in front of both anchors and takes the look of the line's last character.
    first.m_Chars.insertAt(0, {first.getLastChar()->attrIndex, u'x'});
    rebindAnchors(doc(), first);
    // Carries the letter to the other pages; the check on page 2 below relies on it.
    reflowRange(doc(), &first);
    CLine& line = *headerOn(2).getFirstLine();
    ASSERT_EQ(line.getChar(0)->code, u'x');
    ASSERT_TRUE(CRange({&line, 0}, {&line, 1}).replaceText(u"", Undo::recorded));
    // With the letter gone the anchors are back at 0 and 1, and both must lead to a frame,
    // although the deletion was made in another copy than the insertion.
    for (const int32_t index : {0, 1}) EXPECT_TRUE(line.getChar(index)->getAnchoredFrame(&doc())) << index;
}

TEST_F(Headers, FindAndReplaceReachThemOnceInBothDirections) {
    editTextAt(doc(), {headerOn(2).getFirstLine(), 2});
    ASSERT_TRUE(insertText(doc(), u"a head"));
    editTextAt(doc(), {getFirstLine(doc()), 0});
    ASSERT_TRUE(insertText(doc(), u"a head"));
    finishEdit(doc());

    for (const bool backward : {false, true}) {
        CFindEngine find;
        find.setFindText("head", {.backward = backward});
        std::vector<FrameType> hits;
        // Both directions begin from a caret that is nowhere in the text.
        doc().m_Caret->reset();
        while (find.OnFind(doc()) == FindResult::found) hits.push_back(doc().m_Caret->getFrame()->m_nType);
        if (backward) std::ranges::reverse(hits);
        // The word is in the body once and in the header of three pages, but the header counts as
        // one place. Backward gives the opposite order, which the line above turns round.
        EXPECT_EQ(hits, (std::vector{FrameType::body, FrameType::header})) << backward;
    }

    const auto headerTexts = [&] {
        // A set keeps equal texts once, so a size of 1 says that the copies agree.
        std::set<std::u16string> texts;
        for (const auto& page : doc().m_Pages)
            texts.insert(CRange(getFlowAt({page->getHeaderFrame()->getFirstLine(), 0})).getText());
        return texts;
    };
    const std::set<std::u16string> before = headerTexts();
    EXPECT_EQ(before.size(), 1u);
    send(EventCode::search,
         SearchEvent{.text = "head", .replace = SearchEvent::Replace::all, .replacement = "brow"});
    tickUntilIdle();
    // One in the body and one in the header, not one for each page that shows it.
    EXPECT_EQ(GetEngineContext()->replaceCount, 2);
    EXPECT_EQ(headerTexts().size(), 1u);
    EXPECT_TRUE(headerTexts().begin()->ends_with(u"a brow"));
    undo(doc());
    EXPECT_EQ(headerTexts(), before);
}

// The long page of the web layout shows neither headers nor what floats on paper.
TEST_F(Headers, UndoReachesThemFromTheWebLayout) {
    const std::vector<std::string> before = boxTexts();
    editTextAt(doc(), {headerOn(2).getFirstLine(), 2});
    ASSERT_TRUE(insertText(doc(), u"a head"));
    editTextAt(doc(), {headerOn(2).getHeldFrames(doc()).front()->getFirstLine(), 0});
    ASSERT_TRUE(insertText(doc(), u"a box"));
    finishEdit(doc());
    // Taken with both texts in the headers and before the one from the web layout, which is not
    // redone below.
    const std::string edited = ModelDump(doc());

    send(EventCode::webLayout, ViewModeEvent{});
    tickUntilIdle();
    editTextAt(doc(), {getFirstLine(doc()), 0});
    ASSERT_TRUE(insertText(doc(), u"on the web "));
    // Three edits are taken back here, two of which were made in headers that this layout does not
    // show.
    send(EventCode::undoAll);
    EXPECT_TRUE(doc().m_bContinuousView);
    EXPECT_FALSE(doc().m_Undo->canUndo());
    EXPECT_EQ(boxTexts(), before);
    EXPECT_FALSE(doc().m_Caret->isInText());  // there it could not be seen
    // Two steps bring back the text of the header and that of the box. They are redone in the web
    // layout and compared once the paper is shown again.
    send(EventCode::redo);
    send(EventCode::redo);
    send(EventCode::printLayout, ViewModeEvent{});
    tickUntilIdle();
    EXPECT_EQ(ModelDump(doc()), edited);
}

TEST_F(Headers, WhatIsDrawnInTheWebLayoutIsOnPaperToo) {
    send(EventCode::webLayout, ViewModeEvent{});
    tickUntilIdle();
    const CFrame* drawn = insertObject(doc(), {.kind = ObjectKind::ellipse, .size = {600, 450}});
    ASSERT_TRUE(drawn);
    ASSERT_TRUE(copySelection(doc()) && PasteClipboard(doc()));
    // Keeps ids and not pointers, because the frames are looked up anew after the change of
    // layout.
    const std::array ids = {drawn->getId(), doc().m_ObjectSelection.getFirstFrame()->getId()};
    send(EventCode::printLayout, ViewModeEvent{});
    tickUntilIdle();
    for (const int32_t id : ids) {
        const CFrame* frame = doc().findFrameById(id);
        ASSERT_TRUE(frame && frame->m_pPage);
        // The long page of the web layout belongs to m_AltPages; a frame left there would fail
        // here.
        EXPECT_EQ(frame->m_pPage->m_pOwnerList, &doc().m_Pages);
    }
    // The clipboard is global and would outlast this test's document.
    Globals().clip.reset();
}

TEST_F(Headers, ASketchBesideThePaperComesOntoItWhole) {
    send(EventCode::webLayout, ViewModeEvent{});
    tickUntilIdle();
    const CPage& paper = *doc().m_Pages.getPage(1);
    const int32_t edge = 2 * paper.m_Size.width;
    // The long page is made twice as wide as the paper, so that there is room for strokes beyond
    // the paper's right edge.
    ASSERT_TRUE(fitLongPage(doc(), edge));
    layoutDocument(doc());
    setPenMode(doc(), PenMode::draw);
    const CPage* page = doc().m_AltPages.getPage(1);
    std::vector<const CFrame*> strokes;
    // One stroke lies flat, from 900 to 100 before the far edge; the other slants down below it,
    // beginning 400 further right. Together they must move as one sketch.
    for (const auto& [from, to] : {std::pair(VxPoint(edge - 900, 400), VxPoint(edge - 100, 400)),
                                   {VxPoint(edge - 500, 400), VxPoint(edge - 300, 900)}}) {
        for (const VxPoint point : {from, to})
            drawPenStrokeStep(doc(), doc().m_CmdEngine->docToScreenPoint(page, point));
        ASSERT_TRUE(finishPenStroke(doc()));
        // The stroke just finished is the last in the document's list of frames.
        strokes.push_back(doc().m_Frames.getLast());
    }
    setPenMode(doc(), PenMode::off);
    const CFrame &above = *strokes[0], &below = *strokes[1];
    const VxRect drawn = above.m_rcFrame;
    const int32_t apart = below.m_rcFrame.left - drawn.left;
    {
        // While this object lives, the strokes are on the paper; at the end of the block they are
        // back beside it.
        const SketchesOnPaper whileSaving(doc());
        EXPECT_LE(above.m_rcFrame.right, paper.m_Size.width);
    }
    EXPECT_EQ(above.m_rcFrame, drawn) << "it stays beside its words";
    ASSERT_TRUE(bringSketchesOntoPaper(doc()));
    EXPECT_LE(above.m_rcFrame.right, paper.m_Size.width);
    // Both strokes have moved by the same amount, so the sketch keeps its form.
    EXPECT_EQ(below.m_rcFrame.left - above.m_rcFrame.left, apart);
    // Nothing lies beside the paper any more, so a second call has nothing to do and says so.
    EXPECT_FALSE(bringSketchesOntoPaper(doc()));
    undo(doc());
    // Looked up by its id, since undoing may put another frame in place of the one referred to.
    EXPECT_EQ(doc().findFrameById(above.getId())->m_rcFrame, drawn);
}

TEST_F(Headers, TheAppHearsWhenAnEditChangesTheNumberOfPages) {
    // The view is on the last page while the caret goes to the first line, so that the answers
    // show what becomes of the page in view.
    doc().m_CmdEngine->gotoPage(doc().m_Pages.getCount());
    editTextAt(doc(), {getFirstLine(doc()), 0});
    selectFlow(*doc().m_Caret);
    // The number must be told exactly once for an edit; the front of the answer, which names the
    // event, is left open.
    const auto told = [](const char* pages) { return Contains(EndsWith(pages)).Times(1); };
    answers();
    send(EventCode::deleteCharacter, KeyEvent{});
    // Without its text the document has one page, and the view falls back from page 3 to page 1.
    EXPECT_THAT(answers(), told(":7 1 1/1"));
    send(EventCode::undo);
    EXPECT_THAT(answers(), told(":7 1 3/3"));
    selectFlow(*doc().m_Caret);
    send(EventCode::insertTable, InsertTableEvent{.rows = 99, .columns = 1});
    // 99 rows in place of the text take six pages, and the view stays on the third.
    EXPECT_THAT(answers(), told(":7 1 3/6"));
}

// In one drawing order lie the frames of headers, those of the text, and the parts of tables, which come and
// go.
TEST_F(Headers, UndoPutsFramesBackAboveWhatTheyCovered) {
    editTextAt(doc(), {getFirstLine(doc()), 0});
    // With 90 rows the table runs over several pages, so its parts come and go with the layout and
    // stand among the other frames.
    AddTable(doc(), 90, 1);
    CLocation end;
    ASSERT_TRUE(end.jumpDocEnd(doc()));
    editTextAt(doc(), end);
    AddTextBox(doc(), u"below").m_nInlineMode = CFrame::kFloating;
    CFrame& above = AddTextBox(doc(), u"above");
    above.m_nInlineMode = CFrame::kFloating;
    layoutDocument(doc());
    finishEdit(doc());
    const std::string before = ModelDump(doc());

    // First a box of the text, then one from the header's copy on page 2.
    for (CFrame* covering : {&above, headerOn(2).getHeldFrames(doc()).back()}) {
        selectFrame(doc(), *covering);
        ASSERT_TRUE(deleteSelectedFrames(doc()));
        finishEdit(doc());
        // Makes sure that the deletion changed something, without which the comparison after
        // undoing would say nothing.
        EXPECT_NE(ModelDump(doc()), before);
        undo(doc());
        finishEdit(doc());
        EXPECT_EQ(ModelDump(doc()), before);
    }
}

TEST_F(Headers, HaveTheirObjectsInTheMiddleOfOtherPaperToo) {
    CFrame& box = *doc().findFrameById(boxes[0]);
    const CPage& page = *doc().m_Pages.getPage(1);
    const CPageSize paper = page.m_Size;
    box.m_nHorzRelative = HorzRelative::page;
    box.m_nPosX = (paper.width - box.getWidth()) / 2;
    const auto expectInMiddle = [&](int32_t width) {
        const std::vector<CFrame*> held = page.getHeaderFrame()->getHeldFrames(doc());
        const auto copy = std::ranges::find(held, boxes[0], &CFrame::m_nOrderId);
        EXPECT_EQ(page.m_Size.width, width);
        // Left plus right is twice the middle, which is the paper's width: a box of 900 on paper
        // of 12000 lies from 5550 to 6450, and on 15000 from 7050 to 7950. The 2 allows for
        // rounding.
        EXPECT_NEAR((*copy)->m_rcFrame.left + (*copy)->m_rcFrame.right, width, 2);
    };
    ASSERT_TRUE(setPageSetup(doc(), {.paper = CPageSize{paper.width + 3000, paper.height}}));
    expectInMiddle(paper.width + 3000);
    undo(doc());
    expectInMiddle(paper.width);
}

TEST_F(Headers, HaveTheirPageNumbersAtTheEdgeOfOtherPaperToo) {
    const CPageSize paper = doc().m_Pages.getPage(1)->m_Size;
    const int32_t room = paper.width - 2 * 1440;
    // This is the section's own header, from which the pages are supplied, and not a copy on a
    // page.
    CLine& line = *getFirstLine(doc())->m_pSection->furniture->headers.normal->getFirstLine();
    CParaAttr attr = doc().m_ParaAttrPool.get(line.m_nParaAttr);
    attr.tabs = {{.tabPos = 700}, {.tabPos = room, .tabKind = TabKind::right}};
    // Paragraph attributes are shared through the pool, so a changed set is added and the line
    // pointed to it; the old one stays as it was for others.
    line.m_nParaAttr = doc().m_ParaAttrPool.findOrAdd(attr);
    // Not recorded, so that the undo below takes back the page setup and not this tab.
    insertCharAt(doc(), line, 0, {line.getFirstChar()->attrIndex, u'\t'}, Undo::unrecorded);
    ASSERT_TRUE(setPageSetup(doc(), {.paper = CPageSize{paper.width + 3000, paper.height}}));
    const auto stops = [&] { return doc().m_ParaAttrPool.get(headerOn(1).getFirstLine()->m_nParaAttr).tabs; };
    // The stop at 700 is expected to stay, and the right one to move with the edge of the text.
    // The width is read from the page because it may be off by 1.
    attr.tabs.back().tabPos = doc().m_Pages.getPage(1)->getBodyRect().width();
    EXPECT_NEAR(attr.tabs.back().tabPos, room + 3000, 1);
    EXPECT_EQ(stops(), attr.tabs);
    undo(doc());
    attr.tabs.back().tabPos = room;
    EXPECT_EQ(stops(), attr.tabs);
}

TEST_F(Headers, HaveTheirObjectsInTheMiddleOfInsertedPagesToo) {
    CFrame& box = *doc().findFrameById(boxes[0]);
    const int32_t width = doc().m_Pages.getPage(1)->m_Size.width;
    box.m_nHorzRelative = HorzRelative::margin;
    // Counted from the margin and not from the paper's edge, so the position depends on the left
    // margin, here 1440.
    box.m_nPosX = (width - 2 * 1440 - box.getWidth()) / 2;
    ASSERT_TRUE(insertPageRecorded(doc(), 2, [&](int32_t at) -> CPage& {
        return insertPageLike(doc(), at, *doc().m_Pages.getPage(1));
    }));
    // The added page has a smaller left margin; with the same distance from it, the box would be
    // left of the middle.
    EXPECT_LT(doc().m_Pages.getPage(2)->m_Setup.marginLeft, 1440);
    // boxes[0] is the last in the line, since boxes[1] was put in front of it.
    const CFrame& copy = *headerOn(2).getHeldFrames(doc()).back();
    EXPECT_NEAR(copy.m_rcFrame.left + copy.m_rcFrame.right, width, 2);
}

TEST_F(Headers, StandOnPagesAddedToALetterWithinItsMargins) {
    CSectionBreak& section = *getFirstLine(doc())->m_pSection;
    section.furniture->titlePage = true;
    // The header with the boxes becomes that of the first page, and an empty one takes its place
    // for the pages after it.
    section.furniture->headers.first = section.furniture->headers.normal;
    section.furniture->headers.normal = createBareFrame(doc(), FrameType::header, {});
    initFrameText(doc(), *section.furniture->headers.normal);
    section.marginLeft = 2000;
    // The section has already been laid out; clearing the mark makes the layout apply its new
    // margin and headers.
    getFirstLine(doc())->m_bSectionApplied = false;
    layoutDocument(doc());
    const int32_t count = doc().m_Pages.getCount();

    send(EventCode::insertNotePage, NotePagesEvent{.target = 1});
    tickUntilIdle();
    ASSERT_EQ(doc().m_Pages.getCount(), count + 1);
    const CPage& added = *doc().m_Pages.getPage(2);
    // A single character is the end of the paragraph, so the page is empty.
    EXPECT_EQ(added.getFirstLine()->getParaLastLine()->getCharCount(), 1);
    EXPECT_FALSE(added.getFirstLine()->m_pSection);
    // The page has no section of its own and must still have the margins of the letter, 2000 on
    // the left.
    EXPECT_EQ(added.getBodyRect(), doc().m_Pages.getPage(1)->getBodyRect());
    EXPECT_TRUE(headerOn(2).getHeldFrames(doc()).empty()) << "only the letter's first page has the boxes";
    undo(doc());
    EXPECT_EQ(doc().m_Pages.getCount(), count);

    send(EventCode::deleteNotePages, NotePagesEvent{.first = 1, .last = count});
    tickUntilIdle();
    ASSERT_EQ(doc().m_Pages.getCount(), 1) << "an empty one to go on with";
    EXPECT_EQ(getFirstLine(doc())->getCharCount(), 1);
    // The page that is left keeps the section's margin, although the text it came with is gone.
    EXPECT_EQ(doc().m_Pages.getPage(1)->m_Setup.marginLeft, 2000);
    undo(doc());
    EXPECT_EQ(doc().m_Pages.getCount(), count);
}

}  // namespace
}  // namespace kx
