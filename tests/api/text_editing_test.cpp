// Requests that edit and save an open text, and what the app hears of them.

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/api/exports/editor_queries.h"
#include "engine/api/exports/note_queries.h"
#include "engine/api/exports/view_queries.h"
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/common/scoped_value.h"
#include "engine/common/screen.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pen.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/lookups.h"
#include "tests/api/engine_fixture.h"
#include "tests/docx/docx_document.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

class TextEditing : public EngineTest {
protected:
    TextEditing() {
        SetDocumentDriver(nullptr);
        start();
        WriteTestFile(folder / "a.txt", "one cat\ntwo Cats\nconcat");
        open((folder / "a.txt").c_str());
        tickUntilIdle();
    }

    // Looks the document up at each call, because opening another one replaces it. It may be
    // called only while a text is open.
    CWpDocument& doc() { return *GetTextDocument(*GetEngineContext()); }
    // Sends the request, lets the engine come to rest and returns the value of the last answer
    // with this code, or nothing if none came. The listener refers to a local variable and is
    // therefore removed before returning; one that a test had set is lost with it. Callers that
    // want only the effect pass an empty code.
    std::optional<int32_t> answerTo(EventCode event, AnyRecord record, ResultCode code) {
        std::optional<int32_t> answer;
        listener = [&](const ResultRecord& result) {
            if (result.code == code) answer = result.value;
        };
        send(event, std::move(record));
        tickUntilIdle();
        listener = nullptr;
        return answer;
    }
    std::string textAfter(EventCode event, AnyRecord record = {}) {
        answerTo(event, std::move(record), {});
        return ShownText(doc());
    }

    TestFolder folder;
};

// The system may end an app there, and the keyboard's last word would be refused.
TEST_F(TextEditing, NothingIsLostWhenTheAppGoesToTheBackground) {
    std::vector<int32_t> saved;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::saved) saved.push_back(result.value);
    };
    // The text is not committed, so it stays a word in progress, and the next call replaces it
    // instead of adding to it.
    const auto compose = [&](const char* word) {
        send(EventCode::insertText, InsertTextEvent{.text = word});
    };
    compose("on");
    send(EventCode::save, SaveEvent{.path = folder / "a.txt"});
    compose("one ");  // waits for the save
    send(EventCode::suspend);
    // No tick was made. Suspending has itself brought the save to its end and then carried out the
    // waiting word.
    EXPECT_EQ(saved, std::vector{1});
    // The file has the word as it was when the save was requested: "on" directly before "one cat".
    EXPECT_THAT(ReadTestFile(folder / "a.txt"), testing::StartsWith("onone cat"));
    compose("lost");

    send(EventCode::save, SaveEvent{.path = folder / "a.txt"});
    // While suspended there are no ticks, so the save has to be finished when send() returns.
    EXPECT_EQ(saved, (std::vector{1, 1}));
    // The word that waited has taken the place of "on", and "lost" was refused.
    EXPECT_THAT(ReadTestFile(folder / "a.txt"), testing::StartsWith("one one cat"));
    EXPECT_EQ(tick(), kRequestSuspended);

    send(EventCode::resume);
    compose("one or ");
    EXPECT_THAT(ShownText(doc()), testing::StartsWith("one or |one cat")) << "the word is still composed";
    // An empty committed text ends the word as it stands, so "one or " is kept in the first round
    // and "two " follows it. In the second round "and " is committed in place of that "two ", and
    // a new "two " comes behind it.
    for (const char* end : {"", "and "}) {
        send(EventCode::suspend);
        send(EventCode::insertText, InsertTextEvent{.text = end, .committed = 1});
        send(EventCode::resume);
        compose("two ");
    }
    EXPECT_THAT(ShownText(doc()), testing::StartsWith("one or and two |one cat"));

    send(EventCode::search,
         SearchEvent{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"});
    compose("thre");  // waits for that
    send(EventCode::suspend);
    // Takes the place of "thre", although that had to wait for the replacement and the app is
    // suspended by now. "four" then starts a new word.
    send(EventCode::insertText, InsertTextEvent{.text = "three ", .committed = 1});
    send(EventCode::resume);
    tickUntilIdle();
    compose("four");
    EXPECT_THAT(ShownText(doc()), testing::HasSubstr("three four"));
}

// A keyboard replaces what it has read.
TEST_F(TextEditing, WhatIsReadAtTheCaretHasWhatWasWrittenDuringASave) {
    const auto type = [this](const char* text) {
        send(EventCode::insertText, InsertTextEvent{.text = text, .committed = 1});
    };
    type("a");
    // The first save runs while the text is "a", and "b" waits for it; the second runs with "ab"
    // while "c" waits. The expected columns 2 and 3 therefore include the waiting letter.
    for (const bool isTemporary : {true, false}) {
        send(EventCode::save, SaveEvent{.path = folder / "b.txt", .isTemporary = isTemporary});
        EXPECT_EQ(VxGetCaretBeforeString_Editor(9).value_or(""), isTemporary ? "a" : "ab");
        EXPECT_TRUE(Status().save.isRunning()) << "nothing waits for it";
        type(isTemporary ? "b" : "c");
        // With typed text waiting, the query first brings the save to its end and carries out the
        // typing. The query above had nothing to wait for and left the save running.
        EXPECT_EQ(VxGetCharPos_Editor()->column, isTemporary ? 2 : 3);
        EXPECT_FALSE(Status().save.isRunning());
    }
    // An app tells its keyboard where the caret is by then.
    std::vector<int32_t> told;
    listener = [&](const ResultRecord& result) {
        const std::optional<VxCharPosition> caret = VxGetCharPos_Editor();
        // The query is made inside the answer. It has to give 4 after "d" and 5 after "e", and not
        // 5 twice because both letters were already in.
        if (result.code == ResultCode::insertTextDone) told.push_back(caret ? caret->column : -1);
    };
    send(EventCode::save, SaveEvent{.path = folder / "b.txt"});
    type("d");
    type("e");
    tickUntilIdle();
    listener = nullptr;
    EXPECT_EQ(told, (std::vector{4, 5}));
}

TEST_F(TextEditing, TheAppAsksWhereTheCaretIsAndWhatIsThere) {
    const struct {
        int32_t line, index, edge;
        bool isInWord;
    } cases[] = {{0, 0, 1, true}, {0, 2, 0, true}, {1, 0, 0, true}, {2, 6, 2, true}};
    // The edge is 1 at the start of the text, 2 at its end and 0 elsewhere. Column 0 of the second
    // line is thus no edge, while column 6 of the third, behind "concat", is the end.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.line * 10 + c.index);
        CLine* line = getFirstLine(doc());
        for (int32_t i = 0; i < c.line; ++i) line = line->getNextLine();
        doc().m_Caret->moveTo(line, c.index);
        EXPECT_EQ(VxGetCaretPos_Editor(), c.edge);
        EXPECT_EQ(VxGetWordArea().has_value(), c.isInWord);
    }
    // The word is as wide as it is painted: "one" on the first line, and "two" on the second, below it.
    doc().m_Caret->moveTo(getFirstLine(doc()), 1);
    const VxRect first = *VxGetWordArea();
    doc().m_Caret->moveTo(getFirstLine(doc())->getNextLine(), 1);
    const VxRect second = *VxGetWordArea();
    EXPECT_EQ(first.left, second.left);
    EXPECT_GT(first.width(), 0);
    // The two areas may share one row of pixels.
    EXPECT_GE(second.top, first.bottom - 1);

    // A point goes from the screen to the page and back.
    const std::optional<VxPagePoint> place = VxGetTouchInfo(VxPoint(first.left, first.top));
    ASSERT_TRUE(place);
    EXPECT_EQ(place->page, 1);
    const std::optional<VxPoint> back = VxGetTouchInfo(*place);
    ASSERT_TRUE(back);
    // Going from pixels to page units and back may round, so one pixel of difference is allowed.
    EXPECT_NEAR(back->x, first.left, 1);
    EXPECT_NEAR(back->y, first.top, 1);

    // Highlighted text.
    EXPECT_EQ(VxCheckHighlightArea(), VxHighlight::none);
    const CLocation start(getFirstLine(doc()), 0), word(getFirstLine(doc()), 3);
    doc().m_Caret->select(start, word);
    // The mask names the attributes to apply. Without it the other members of the format, which
    // are all at their defaults, would have to be taken as wishes too.
    CCharFormat highlight{{}, kMaskShaded};
    highlight.attr.shaded = 1;
    applyCharFormat(doc(), highlight);
    EXPECT_EQ(VxCheckHighlightArea(), VxHighlight::all);
    // Columns 0 to 7 hold "one cat", of which only the first three letters are shaded.
    doc().m_Caret->select(start, {getFirstLine(doc()), 7});
    EXPECT_EQ(VxCheckHighlightArea(), VxHighlight::some);

    EXPECT_GT(VxGetFontStyleAttrCount_Editor(), 0);
    EXPECT_EQ(VxGetFontStyleAttr_Editor(1)->name, "Standard");
    EXPECT_FALSE(VxGetFontStyleAttr_Editor(-1));
}

TEST_F(TextEditing, ButtonsDialogAndAnswerAgreeOnTheAlignmentOfAParagraph) {
    doc().m_Caret->moveTo(getFirstLine(doc()), 0);
    const struct {
        // Three numberings meet here: the button's request, the number used by dialog and query,
        // and the engine's own value. For right alignment they are 267, 1 and ParaAlign::right.
        uint16_t button;  // as for the cells of a workbook
        int32_t code;
        ParaAlign align;
    } cases[] = {{267, 1, ParaAlign::right},
                 {266, 2, ParaAlign::center},
                 {268, 3, ParaAlign::justify},
                 {265, 0, ParaAlign::left}};
    // Neighbouring cases differ, so each request has something to change. This loop ends with left
    // and the next begins with right, so that holds across both of them.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.button);
        answerTo(static_cast<EventCode>(c.button), {}, {});
        EXPECT_EQ(doc().m_Caret->getParaAttr()->align, c.align);
        EXPECT_EQ(VxGetParaAttInfo_Editor().horizontalAlignment, c.code);
    }
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        answerTo(EventCode::paragraphAttributes,
                 ParagraphEvent{.horizontalAlignment = c.code, .mask = kMaskAlign}, {});
        EXPECT_EQ(doc().m_Caret->getParaAttr()->align, c.align);
    }
}

TEST_F(TextEditing, DialogsShowTheLinesThatTheySet) {
    answerTo(EventCode::insertTable, InsertTableEvent{.rows = 2, .columns = 2}, {});
    doc().m_TableSelection->selectAllCells();
    for (const int32_t code : {3, 4, 9, 11}) {
        SCOPED_TRACE(code);
        answerTo(EventCode::cellBorders, CellBordersEvent{.mask = 0x43F, .style = code, .width = 20}, {});
        EXPECT_EQ(VxGetCellProperty_Editor().lineStyle, code);
        // Repeats the code in the six upper hex digits, one for each edge: 3 gives 0x33333300 and
        // 11 gives 0xBBBBBB00. A code above 15 would spill into its neighbour.
        const uint32_t styles = 0x11111100u * code;
        answerTo(EventCode::borders,
                 BordersEvent{.mask = 0xE3F, .styles = styles, .edgeColors = {1, 2, 3, 4, 5, 6}}, {});
        EXPECT_EQ(VxGetBorderProerty_Editor().styles, styles);
        EXPECT_THAT(VxGetBorderProerty_Editor().edgeColors, ::testing::ElementsAre(1, 2, 3, 4, 5, 6));
    }
    // The selection of cells is given up before the shape is inserted, so that the dash is set on
    // the shape.
    doc().m_TableSelection->clear();
    answerTo(EventCode::insertShapeAt, InsertShapeEvent{201}, {});
    for (const int32_t code : {3, 4, 9, 11}) {
        answerTo(EventCode::objectAttributes,
                 ObjectAttributesEvent{.mask = ObjectAttributesEvent::kDash, .dash = code}, {});
        EXPECT_EQ(VxGetXWPGrapAttrInfo_Editor().dash, code);
    }
}

TEST_F(TextEditing, TheCellsOfASelectedTableTakeItsColours) {
    constexpr uint32_t kFill = 0x80E0FF, kLines = 0xFF;
    answerTo(EventCode::insertTable, InsertTableEvent{.rows = 2, .columns = 2}, {});
    // The id is kept instead of a pointer, and the frame is looked up again after the requests
    // have changed the document.
    const int32_t id = doc().m_Frames.getFirst()->getId();
    selectFrame(doc(), *doc().findFrameById(id));
    const std::string before = ModelDump(doc());
    // Tables have no shadow, so this request must leave no step behind. Otherwise there would be
    // three steps for the three requests.
    answerTo(EventCode::objectAttributes, ObjectAttributesEvent{.mask = ObjectAttributesEvent::kShadowStyle},
             {});
    answerTo(EventCode::colors, ColorsEvent{1, {kFill}}, {});
    answerTo(EventCode::colors, ColorsEvent{2, {kLines}}, {});
    for (const CTableCell* cell : doc().findFrameById(id)->getTable()->getCells()) {
        EXPECT_EQ(getCellShading(*cell->getFrame()), kFill);
        EXPECT_EQ(cell->m_Borders.top.color, kLines);
    }
    // One step for the fill and one for the lines.
    undo(doc());
    undo(doc());
    EXPECT_EQ(ModelDump(doc()), before) << "what tables do not have makes no step";
}

TEST_F(TextEditing, TabPutsSelectedItemsOnADeeperLevel) {
    ASSERT_TRUE(insertText(doc(), u"one\ntwo"));
    selectFlow(*doc().m_Caret);
    ASSERT_TRUE(setNumbering(doc(), 1, false));
    answerTo(EventCode::insertCharacter, KeyEvent{.key = '\t'}, {});
    // The text after the list is still there, so the tab was not typed over the selection.
    EXPECT_THAT(ShownText(doc()), ::testing::HasSubstr("concat"));
    EXPECT_EQ(doc().m_Caret->getLine()->m_nLevel, 1);
}

TEST_F(TextEditing, TabLeavesSelectedCellsAsTheyAre) {
    answerTo(EventCode::insertTable, InsertTableEvent{.rows = 1, .columns = 2}, {});
    ASSERT_TRUE(insertText(doc(), u"word"));
    const std::string before = ShownText(doc(), doc().m_Caret->getLine());
    doc().m_TableSelection->selectAllCells();
    answerTo(EventCode::insertCharacter, KeyEvent{.key = '\t'}, {});
    // The key gives up the selection of cells but writes nothing into them.
    EXPECT_FALSE(doc().m_TableSelection->hasCells());
    EXPECT_EQ(ShownText(doc(), doc().m_Caret->getLine()), before);
}

TEST_F(TextEditing, TheAppAsksForTheLastCellAndForDrawnLines) {
    EXPECT_FALSE(VxGetCurrentTableMaxRowColInfo_Editor());
    answerTo(EventCode::insertTable, InsertTableEvent{.rows = 3, .columns = 2}, ResultCode::insertTableDone);
    doc().m_TableSelection->selectAllCells();
    const std::optional<VxLastCell> last = VxGetCurrentTableMaxRowColInfo_Editor();
    ASSERT_TRUE(last);
    // Row and column count from 0, so the last cell of three rows and two columns is (2, 1).
    EXPECT_EQ(VxPoint(last->row, last->column), VxPoint(2, 1));
    doc().m_TableSelection->clear();

    EXPECT_FALSE(VxIsPenData());
    setPenMode(doc(), PenMode::draw);
    // A stroke consists of any number of steps in pen mode and becomes pen data with the finishing
    // call.
    drawPenStrokeStep(doc(), {50, 50});
    drawPenStrokeStep(doc(), {90, 70});
    finishPenStroke(doc());
    EXPECT_TRUE(VxIsPenData());
    EXPECT_TRUE(VxIsNewPenData());
    deletePenStrokes(doc());
    // Deleting the strokes also ends the mark for new ones.
    EXPECT_FALSE(VxIsNewPenData());
}

TEST_F(TextEditing, TheAppMayCloseTheTextInEachAnswerToAnEdit) {
    const struct {
        EventCode request;
        AnyRecord record;
    } edits[] = {
        {EventCode::copy, ClipboardEvent{}},
        {EventCode::cut, ClipboardEvent{}},
        {EventCode::paste, ClipboardEvent{}},
        {EventCode::undo, {}},
        {EventCode::insertText, InsertTextEvent{.text = "typed", .committed = 1, .length = 5}},
        {EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1}},
        {EventCode::fontAttributes, FontEvent{.size = 20, .mask = 4}},
        {EventCode::insertTable, InsertTableEvent{.rows = 2, .columns = 2}},
        {EventCode::insertShape, InsertShapeEvent{1}},
        {EventCode::touch, TouchEvent{.point = {100, 100}}},
        {EventCode::search,
         SearchEvent{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"}},
        {EventCode::search, SearchEvent{.text = "cat"}},
        {EventCode::save, SaveEvent{.path = folder / "b.txt"}},
        {EventCode::viewMode, ViewModeEvent{}},
    };
    for (const auto& [request, record] : edits) {
        int heard = 0;
        // Round n closes the document at the nth answer, and the rounds end when a request gives
        // fewer than n. With two answers, rounds 1 and 2 close the text; round 3 hears two and
        // closes nothing, and since 4 is not 2 + 1 the loop stops.
        for (int last = 1; last == heard + 1; ++last) {
            SCOPED_TRACE(std::to_string(Number(request)) + ", answer " + std::to_string(last));
            // The round before has usually closed the document, so each one starts from a newly
            // opened file.
            open((folder / "a.txt").c_str());
            tickUntilIdle();
            send(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1, .length = 1});
            // Copying, cutting and formatting need a selection to work on, and the typed letter
            // gives undo a step.
            send(EventCode::selectAll);
            tickUntilIdle();
            heard = 0;
            listener = [&](const ResultRecord&) {
                if (++heard == last) send(EventCode::close);
            };
            send(request, record);
            tickUntilIdle();
            listener = nullptr;
            // Answers may still come after the closing, for example to the closing itself. Without
            // the cut, a count of 3 in round 2 would make the loop end too early.
            heard = std::min(heard, last);
            // The document is gone exactly when the chosen answer has come.
            EXPECT_EQ(GetEngineContext() == nullptr, heard == last);
        }
        EXPECT_GT(heard, 0) << Number(request);
    }
}

TEST_F(TextEditing, WhatTheAppRequestsInsteadOfAnAnswerIsDoneAfterwards) {
    // Registers itself for as long as it lives and takes itself out at the end, so that the engine
    // does not keep a pointer to a dead object. The function has to be set before the engine asks,
    // since calling an empty one throws.
    struct App : AppQueries {
        std::function<void()> request;
        App() { SetAppQueries(this); }
        ~App() override { SetAppQueries(nullptr); }
        // Runs the test's function first and then answers no.
        bool BNativeIsForegroundDrawing() override { return request(), false; }
    } app;
    WriteTestFile(folder / "b.txt", "next");
    // The engine is in the middle of deleting when it asks. Closing and opening are accepted, but
    // even a tick made from here must not carry them out, because the delete still uses the
    // document.
    app.request = [&] {
        EXPECT_EQ(send(EventCode::close), kRequestTaken);
        EXPECT_EQ(open((folder / "b.txt").c_str()), kRequestTaken);
        tick();
        EXPECT_EQ(ShownText(doc()).substr(0, 3), "one") << "the engine still works on it";
    };
    // Deleting a page break asks whether the app has drawn on the page.
    answerTo(EventCode::printLayout, ViewModeEvent{}, {});
    doc().m_Caret->moveTo(getFirstLine(doc()), 3);
    ASSERT_TRUE(insertPageBreak(doc()) && insertPageBreak(doc()));
    // Moves to the page break, so that the backspace below deletes one and the question is asked.
    doc().m_Caret->moveTo(doc().m_Caret->getLocation().line->getPrevLine(), 0);
    send(EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1});
    tickUntilIdle();
    // Both requests have been done after the delete, in their order: the old text is closed and
    // the other one is open.
    EXPECT_EQ(ShownText(doc()), "next");

    // A query executes no requests itself.
    app.request = [&] { send(EventCode::close); };
    // Called outside any request. The close that is sent from within has to wait for the ticks
    // after it.
    IsForegroundDrawing();
    EXPECT_TRUE(GetEngineContext());
    tickUntilIdle();
    EXPECT_FALSE(GetEngineContext());
}

TEST_F(TextEditing, AnOpenedNoteGetsTheTextsThatTheAppHasForItsFields) {
    // A field of type 12 asks for the text with number 7. Any other number gets "a hint", so a
    // wrong question shows up in the text.
    constexpr int32_t kDateField = 12, kDateText = 7;
    struct App : AppQueries {
        App() { SetAppQueries(this); }
        ~App() override { SetAppQueries(nullptr); }
        std::optional<ResourceText> BNativeOnGetResStringID(int32_t id) override {
            return ResourceText{id == kDateText ? u"today" : u"a hint", id != kDateText};
        }
    };
    answerTo(EventCode::printLayout, ViewModeEvent{}, {});
    insertObject(doc(), {.kind = ObjectKind::textBox})->m_nNoteObjType = kDateField;
    SaveAsDispatch(doc(), folder / "a.tvk");
    // Registered only now, after the note was built and written, so the text can come only from
    // the opening.
    const App app;
    open((folder / "a.tvk").c_str());
    tickUntilIdle();
    std::u16string text;
    const CLine& line = *doc().m_Frames.getFirst()->getFirstLine();
    // Stops one short of the count, leaving out the character that ends the line.
    line.getText(0, 0, line.getCharCount() - 1, text);
    EXPECT_EQ(text, u"today");
    // Filling in the field has changed the note, so there is something to save.
    EXPECT_TRUE(doc().m_bModified);
}

// An app that hears "saved" may close the document unless something is left to save.
TEST_F(TextEditing, WhatWaitsForASaveIsToBeSaved) {
    // Saves, types the word while the save is running and returns what both queries say at the
    // moment the app hears "saved". The result stays empty if that answer never comes.
    const auto save = [this](const char* word) {
        std::vector<bool> modified;
        listener = [&](const ResultRecord& result) {
            if (result.code != ResultCode::saved) return;
            modified = {VxDocumentModified_Editor(), (VxGetEditStauts_Editor() & EditStatus::kModified) != 0};
        };
        send(EventCode::save, SaveEvent{.path = folder / "b.txt"});
        if (*word) send(EventCode::insertText, InsertTextEvent{.text = word, .committed = 1});
        tickUntilIdle();
        listener = nullptr;
        return modified;
    };
    // "late" waits for the save and is not in the file, so the document already counts as
    // modified. The second call writes it, and with nothing waiting both queries say no.
    EXPECT_THAT(save("late"), testing::ElementsAre(true, true));
    EXPECT_THAT(save(""), testing::ElementsAre(false, false));
}

TEST_F(TextEditing, SavedIsAnsweredOnlyWithAFileAndOnlyASaveEndsTheModification) {
    const struct {
        const char* name;
        bool isTemporary, isSaved, staysModified;
    } cases[] = {
        {"b.txt", false, true, false},      {"a.txt", false, true, false},
        {"c.txt", true, true, true},        {"d.pdf", false, true, true},
        {"e.txtx", false, false, true},     {"none/f.txt", false, false, true},
        {"none/g.pdf", false, false, true},
    };
    // A copy and a PDF are written but leave the text modified, because neither takes the place of
    // the document. An unknown ending or a folder that does not exist gives neither a file nor the
    // value 1.
    for (const auto& [name, isTemporary, isSaved, staysModified] : cases) {
        SCOPED_TRACE(name);
        send(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1, .length = 1});
        const auto answer = answerTo(
            EventCode::save, SaveEvent{.path = folder / name, .isTemporary = isTemporary}, ResultCode::saved);
        ASSERT_TRUE(answer);
        EXPECT_EQ(*answer == 1, isSaved);
        EXPECT_EQ(std::filesystem::exists(folder / name), isSaved);
        EXPECT_EQ(doc().m_bModified, staysModified);
    }
    // One x was typed before each case. When a.txt was written, as the second case, there were
    // two; the later ones went elsewhere.
    EXPECT_EQ(std::ranges::count(ReadTestFile(folder / "a.txt"), 'x'), 2);
}

TEST_F(TextEditing, ARecoveredCopyIsToBeSavedAlsoWhenItWantsItsPasswordFirst) {
    const std::string copy = folder / "copy.docx", other = folder / "other.docx";
    for (const std::string& path : {copy, other})
        std::filesystem::copy_file(KX_TEST_DATA "/office/protected.docx", path);
    for (const std::string& path : {copy, other}) {
        // The protected file cannot be opened without its password, so the wish to count as
        // modified has to be remembered until the second request.
        answerTo(EventCode::open, OpenEvent{.path = copy, .modifyOnOpen = true}, {});
        answerTo(EventCode::openWithPassword,
                 OpenWithPasswordEvent{.path = path, .password = "S\u00E9same\u04161"}, {});
        ASSERT_TRUE(GetEngineContext());
        // The wish belongs to the path. It holds when the password comes for the same file, and is
        // dropped when another file is opened instead.
        EXPECT_EQ(doc().m_bModified, path == copy);
    }
}

TEST_F(TextEditing, ATextFileIsSavedInPartWhileItHasObjects) {
    constexpr int32_t kSaved = 1, kSavedInPart = 16;
    const auto save = [this](const char* name) {
        return answerTo(EventCode::save, SaveEvent{.path = folder / name}, ResultCode::saved);
    };
    answerTo(EventCode::insertTable, InsertTableEvent{.rows = 2, .columns = 2}, {});
    // Plain text has no place for a table. The file is written, but the answer is 16 and the
    // document stays modified, so that the app can still offer another format.
    EXPECT_EQ(save("a.txt"), kSavedInPart);
    EXPECT_TRUE(doc().m_bModified);
    answerTo(EventCode::undo, {}, {});
    // Without the table nothing is left out, so the same name gets a full answer.
    EXPECT_EQ(save("a.txt"), kSaved);
    answerTo(EventCode::redo, {}, {});
    EXPECT_EQ(save("a.docx"), kSaved);
    open((folder / "a.docx").c_str());
    tickUntilIdle();
    // The document has just been opened and not edited, so the text file counts as a full save in
    // spite of the table.
    EXPECT_EQ(save("b.txt"), kSaved);

    answerTo(EventCode::newDocument, NewDocumentEvent{.path = folder / "a.tvk"}, {});
    // 8 by 8 pixels with 4 bytes each make 256 bytes.
    answerTo(EventCode::insertImage,
             ImageEvent{.data = std::vector<uint8_t>(8 * 8 * 4, 0x80),
                        .format = ImageDataFormat::rgba8888,
                        .pixelWidth = 8,
                        .pixelHeight = 8,
                        .target = ImageEvent::Target::pageBackground,
                        .page = 1},
             {});
    EXPECT_EQ(save("a.txt"), kSavedInPart) << "the photo behind the words";
}

TEST_F(TextEditing, IsSavedInPartWhereTheFormatHasNoPlaceForAll) {
    WriteTestFile(folder / "mail.mht",
                  "MIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary=\"b\"\r\n\r\n"
                  "--b\r\nContent-Type: text/html\r\n\r\n<p>See the plan.</p>\r\n"
                  "--b\r\nContent-Type: application/zip\r\n"
                  "Content-Disposition: attachment; filename=\"plan.zip\"\r\n\r\nPK\r\n--b--\r\n");
    WriteTestFile(folder / "link.html", "<p>See <a href='https://a.org/plan'>the plan</a>.</p>");
    WriteTestFile(folder / "address.html", "<p>See <a href='https://a.org/'>a.org</a>.</p>");
    // Builds a document around one paragraph and returns its bytes. The stream is set back to the
    // start, since the rest is read from wherever it stands.
    const auto docxOf = [](const std::string& paragraph) {
        const auto docx = BuildDocx({{"document", P(paragraph)}});
        docx->seek(0);
        return std::string(TextOf(docx->readRest()));
    };
    WriteTestFile(folder / "reviewed.docx", docxOf("<w:del w:id='1' w:author='Ann'><w:r><w:delText>not "
                                                   "</w:delText></w:r></w:del>" +
                                                   R("agreed")));
    WriteTestFile(folder / "form.docx", docxOf("<w:sdt><w:sdtPr><w:dropDownList><w:listItem w:value='yes'/>"
                                               "</w:dropDownList></w:sdtPr><w:sdtContent>" +
                                               R("yes") + "</w:sdtContent></w:sdt>"));
    constexpr int32_t kSaved = 1, kSavedInPart = 16;
    const struct {
        const char *source, *target;
        bool isEdited;
        // Neighbouring rows differ in one thing. The mail's attachment is lost in a.docx but kept
        // in a.mht, and its loss is told only after an edit. The address behind "the plan" is lost
        // in plain text, whereas the words "a.org" already show where that link leads. The
        // deletion under review is kept in a.doc and lost in a.tvk, and the list of choices is
        // kept only in a.docx.
        int32_t answer;
    } cases[] = {{"mail.mht", "a.docx", false, kSaved},      {"mail.mht", "a.docx", true, kSavedInPart},
                 {"mail.mht", "a.tvk", true, kSavedInPart},  {"mail.mht", "a.mht", true, kSaved},
                 {"link.html", "a.txt", true, kSavedInPart}, {"link.html", "a.tvk", true, kSaved},
                 {"address.html", "a.txt", true, kSaved},    {"reviewed.docx", "a.tvk", true, kSavedInPart},
                 {"reviewed.docx", "a.doc", true, kSaved},   {"form.docx", "a.doc", true, kSavedInPart},
                 {"form.docx", "a.docx", true, kSaved}};
    for (const auto& [source, target, isEdited, answer] : cases) {
        SCOPED_TRACE(std::string(source) + " as " + target);
        open((folder / source).c_str());
        tickUntilIdle();
        if (isEdited) answerTo(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1}, {});
        EXPECT_EQ(answerTo(EventCode::save, SaveEvent{.path = folder / target}, ResultCode::saved), answer);
        // A partial save leaves the edit unsaved, so the document must still count as modified. In
        // the row without an edit it never was.
        EXPECT_EQ(doc().m_bModified, answer == kSavedInPart);
    }
}

TEST_F(TextEditing, IsSavedWhileTheUserComposesAWord) {
    // Uncommitted text replaces the word in progress. Committed text does so too, and ends it.
    const auto compose = [&](const char* text, uint8_t committed) {
        return textAfter(EventCode::insertText,
                         InsertTextEvent{.text = text, .committed = committed, .length = 1});
    };
    EXPECT_EQ(compose("a", 0), "a|one cat\ntwo Cats\nconcat");
    EXPECT_EQ(textAfter(EventCode::save, SaveEvent{.path = folder / "b.txt", .isTemporary = true}),
              "a|one cat\ntwo Cats\nconcat");
    // "b" has replaced "a", so the copy saved in between has not ended the word.
    EXPECT_EQ(compose("b", 0), "b|one cat\ntwo Cats\nconcat");
    EXPECT_EQ(compose("c", 1), "c|one cat\ntwo Cats\nconcat");

    const auto save = [&] { return textAfter(EventCode::save, SaveEvent{.path = folder / "c.txt"}); };
    compose("d", 0);
    EXPECT_EQ(save(), "cd|one cat\ntwo Cats\nconcat");
    EXPECT_EQ(compose("e", 0), "ce|one cat\ntwo Cats\nconcat") << "the input method goes on after a save";
    save();
    // An empty text that is not committed takes the word away.
    EXPECT_EQ(compose("", 0), "c|one cat\ntwo Cats\nconcat");
    compose("f", 0);
    save();
    // An empty text that is committed ends the word and leaves it, so "f" stays and "g" is added
    // to it.
    compose("", 1);
    EXPECT_EQ(compose("g", 0), "cfg|one cat\ntwo Cats\nconcat") << "the input method had ended its word";
    save();
    // Moving the caret ends the word as well. "h" starts a new one at the front, and "g" remains.
    editTextAt(doc(), {getFirstLine(doc()), 0});
    EXPECT_EQ(compose("h", 0), "h|cfgone cat\ntwo Cats\nconcat");
}

TEST_F(TextEditing, GoesOnAfterASaveAsBefore) {
    const auto save = [&] { return textAfter(EventCode::save, SaveEvent{.path = folder / "a.docx"}); };
    const CLocation start(getFirstLine(doc()), 0);
    editTextAt(doc(), {start.line, 3});
    // With no selection the colour belongs to what is typed next and is kept at the caret. A save
    // must not reset it.
    setTextColour(doc(), 0xFF, false);
    EXPECT_EQ(save(), "one| cat\ntwo Cats\nconcat");
    EXPECT_EQ(doc().m_Caret->m_TypingAttr.textColor, 0xFFu);
    EXPECT_EQ(textAfter(EventCode::insertCharacter, KeyEvent{.key = '\r'}), "one\n| cat\ntwo Cats\nconcat");
    save();
    // The line break typed before the save can still be taken back after it, so the caret has kept
    // its place in the new line.
    EXPECT_EQ(textAfter(EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1}),
              "one| cat\ntwo Cats\nconcat");
    doc().m_Caret->select({getFirstLine(doc()), 0}, {getFirstLine(doc()), 3});
    EXPECT_EQ(save(), "[one] cat\ntwo Cats\nconcat");
}

struct Notices : AppQueries {
    Notices() { SetAppQueries(this); }
    ~Notices() override { SetAppQueries(nullptr); }
    // Adds 1 for a notice of refusal and 0 for any other code.
    void OnNotify(int32_t code) override { refusals += code == kNoticeOfRefusal; }
    int refusals = 0;
};

TEST_F(TextEditing, ATextBoxKeepsWhatHasNoRoomOnItsPage) {
    answerTo(EventCode::printLayout, ViewModeEvent{}, {});
    const int32_t id = insertObject(doc(), {.kind = ObjectKind::textBox, .size = {3000, 1500}})->getId();
    // Looked up by id at each use, as the text is laid out again in between.
    const auto box = [&]() -> CFrame& { return *doc().findFrameById(id); };
    const auto isSeen = [&] { return box().getLastLine()->isPlaced(); };
    std::string words;
    // 22 characters, 400 times, make 8800. The box is to hold one more, for the end of its
    // paragraph.
    for (int i = 0; i < 400; ++i) words += "words that go on, and ";
    answerTo(EventCode::insertText, InsertTextEvent{.text = words, .committed = 1}, {});
    EXPECT_EQ(getWholeText(box()).countChars(), std::ssize(words) + 1);
    // The box has grown as far as the page allows, from its top edge over its full height.
    EXPECT_EQ(box().m_rcFrame.top, 0);
    EXPECT_EQ(box().getHeight(), box().m_pPage->m_Size.height);
    // The last line has no place on the page, yet the count above shows that its words are still
    // in the document.
    EXPECT_FALSE(isSeen());
    doc().m_Caret->select(getWholeText(box()));
    setFontSize(doc(), 80);
    // At this size of letters all lines find a place, which they could not do had the overflow
    // been dropped.
    EXPECT_TRUE(isSeen());
}

TEST_F(TextEditing, WhoWritesInADocumentThatMayOnlyBeReadIsToldSo) {
    const Notices app;
    doc().m_bReadOnly = true;
    const std::string before = ShownText(doc());
    EXPECT_EQ(textAfter(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1}), before);
    EXPECT_EQ(textAfter(EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1}), before);
    // One notice for the insertion and one for the deletion. Moving the caret afterwards must not
    // add a third.
    EXPECT_EQ(app.refusals, 2);
    textAfter(EventCode::caretRight, KeyEvent{});
    EXPECT_EQ(app.refusals, 2) << "reading needs no such word";
}

TEST_F(TextEditing, ACopyHasTheAngleOfTheTextBoxThatIsEdited) {
    constexpr int32_t kAngle = 30;
    const auto angle = [this] { return doc().m_Frames.getFirst()->getRotation(); };
    answerTo(EventCode::printLayout, ViewModeEvent{}, {});
    insertObject(doc(), {.kind = ObjectKind::textBox});
    selectFrame(doc(), *doc().m_Frames.getFirst());
    rotateFrame(doc(), kAngle);
    editTextAt(doc(), {doc().m_Frames.getFirst()->getFirstLine(), 0});
    // Showing the caret in the box turns the box upright, so its angle in the document is 0 while
    // the real one is remembered.
    doc().m_Caret->show();
    EXPECT_EQ(angle(), 0) << "upright while it is edited";
    // The copy has to be written with the real angle of 30, but the box on the screen must stay
    // upright, since the user goes on editing.
    answerTo(EventCode::save, SaveEvent{.path = folder / "copy.docx", .isTemporary = true}, {});
    EXPECT_EQ(angle(), 0);
    open((folder / "copy.docx").c_str());
    tickUntilIdle();
    EXPECT_EQ(angle(), kAngle);
}

TEST_F(TextEditing, ASaveTakesAPenStrokeThatHasNotEndedAndLeavesItOne) {
    const auto touch = [&](TouchEvent::Kind kind, VxPoint point) {
        answerTo(EventCode::touch, TouchEvent{kind, point}, {});
    };
    // Reads the saved file as a separate document, apart from the open one. Loading goes in steps
    // and has to be finished before the frames are counted.
    const auto savedStrokes = [&] {
        const auto saved = DocumentOpenByType(folder / "a.docx", DocumentType::docx, "");
        finishLoading(*saved);
        return saved->m_Frames.getCount();
    };
    answerTo(EventCode::printLayout, ViewModeEvent{}, {});
    answerTo(EventCode::penMode, NumberEvent{1}, {});
    touch(TouchEvent::Kind::down, {100, 100});
    touch(TouchEvent::Kind::move, {200, 100});
    // The pen is still down at this point, and the file is to contain the stroke as far as it
    // goes.
    EXPECT_EQ(answerTo(EventCode::save, SaveEvent{.path = folder / "a.docx"}, ResultCode::saved), 1);
    EXPECT_EQ(savedStrokes(), 1);

    touch(TouchEvent::Kind::move, {200, 180});
    touch(TouchEvent::Kind::up, {200, 180});
    // The later moves have continued the same stroke; the save has not split it in two.
    ASSERT_EQ(doc().m_Frames.getCount(), 1);
    const VxRect drawn = doc().m_Frames.getFirst()->m_rcFrame;
    // The pen went 100 to the right and 80 down, so width to height is 5 to 4, and 4 times the
    // width should nearly equal 5 times the height. A second half alone would have no width to
    // speak of.
    EXPECT_NEAR(drawn.width() * 4, drawn.height() * 5, 100);
    EXPECT_EQ(answerTo(EventCode::save, SaveEvent{.path = folder / "a.docx"}, ResultCode::saved), 1);
    EXPECT_EQ(savedStrokes(), 1);

    touch(TouchEvent::Kind::down, {100, 200});
    touch(TouchEvent::Kind::move, {200, 200});
    // Undo comes while the second stroke is being drawn and removes just that one. Lifting the pen
    // later must neither bring it back nor count as a tap that sets the caret in the text.
    answerTo(EventCode::undo, {}, {});
    EXPECT_EQ(doc().m_Frames.getCount(), 1) << "it was the last step";
    answerTo(EventCode::save, SaveEvent{.path = folder / "a.docx"}, {});
    touch(TouchEvent::Kind::up, {200, 200});
    EXPECT_EQ(doc().m_Frames.getCount(), 1);
    EXPECT_FALSE(doc().m_Caret->isInText()) << "the end of a stroke is no tap";
}

TEST_F(TextEditing, WhatIsDoneDuringASaveIsNotLost) {
    const auto type = [this](const char* text) {
        return send(EventCode::insertText, InsertTextEvent{.text = text, .committed = 1, .length = 1});
    };
    std::vector<int32_t> saves;
    // Returns while the save is still running, so whatever a test sends next falls into it. The
    // list of answers starts empty each time.
    const auto begin = [&](const char* name, bool isTemporary) {
        saves.clear();
        listener = [&](const ResultRecord& result) {
            if (result.code == ResultCode::saved) saves.push_back(result.value);
        };
        send(EventCode::save, SaveEvent{.path = folder / name, .isTemporary = isTemporary});
        EXPECT_TRUE(Status().save.isRunning());
    };
    // Drops line ends and other bytes outside the range from space to z before cutting at the
    // first space, so that marks at the start of a file do not disturb the comparison.
    const auto firstWord = [this](const char* name) {
        std::string text = ReadTestFile(folder / name);
        std::erase_if(text, [](char c) { return c < ' ' || c > 'z'; });
        return text.substr(0, text.find(' '));
    };
    const std::string old = "one cat\ntwo Cats\nconcat";
    begin("copy.txt", true);
    EXPECT_EQ(type("a"), kRequestTaken);
    EXPECT_EQ(type("b"), kRequestTaken);
    // The letters were accepted, but the text may not change under a running save. They appear
    // after it, and the copy does not have them.
    EXPECT_EQ(ShownText(doc()), old);
    tickUntilIdle();
    EXPECT_EQ(ShownText(doc()), "ab|" + old);
    EXPECT_EQ(firstWord("copy.txt"), "one");
    EXPECT_EQ(saves, std::vector{1});

    // The app may close the document as soon as it hears that it is saved.
    constexpr int32_t kEnded = 48;
    begin("copy.txt", true);
    type("c");
    EXPECT_EQ(send(EventCode::save, SaveEvent{.path = folder / "a.txt"}), kRequestTaken);
    tickUntilIdle();
    // A copy in progress is given up for a real save and answers 48. The waiting "c" is done in
    // between, so a.txt already contains it.
    EXPECT_EQ(saves, (std::vector{kEnded, 1}));
    EXPECT_EQ(firstWord("a.txt"), "abcone");
    EXPECT_FALSE(doc().m_bModified);

    begin("a.txt", false);
    EXPECT_EQ(type("d"), kRequestTaken);
    EXPECT_EQ(send(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 480}), kRequestTaken);
    EXPECT_EQ(send(EventCode::save, SaveEvent{.path = folder / "b.txt"}), kRequestTaken);
    EXPECT_EQ(type("e"), kRequestTaken);
    EXPECT_EQ(send(EventCode::print, PrintEvent{.outputFolder = folder.path()}), kRequestTaken);
    tickUntilIdle();
    // A real save is not given up for a later one, unlike the copy above: both answer 1.
    EXPECT_EQ(saves, (std::vector{1, 1}));
    EXPECT_TRUE(FileExists(folder / "printimg_0001.jpg"));
    EXPECT_EQ(firstWord("a.txt"), "abcone");
    // The requests are done in the order in which they came. "d" was typed before the second save
    // and is in b.txt; "e" came after it and is in neither file, which is why the document ends up
    // modified.
    EXPECT_EQ(firstWord("b.txt"), "abcdone");
    EXPECT_EQ(ShownText(doc()).substr(0, 5), "abcde");
    EXPECT_EQ(GetScreenWidth(), 800);
    EXPECT_TRUE(doc().m_bModified);
    listener = nullptr;
}

TEST_F(TextEditing, WhatTheAppSetsDirectlyDuringASaveIsInTheNextOne) {
    const std::string note = folder / "a.tvk";
    send(EventCode::save, SaveEvent{.path = note});
    ASSERT_TRUE(Status().save.isRunning());
    // These calls change the document directly and send no request. The running save may have
    // passed the place where they belong, so the document has to count as modified when it ends.
    VxSetPageTagString("tag", 1);
    VxSetCoverImagenIndex(1, "cover.png");
    tickUntilIdle();
    EXPECT_TRUE(doc().m_bModified);
    EXPECT_EQ(Globals().document.coverImagePath, "cover.png");

    answerTo(EventCode::save, SaveEvent{.path = folder / "a.docx"}, {});
    EXPECT_EQ(Globals().document.coverImagePath, "cover.png") << "only notes have a cover";
    answerTo(EventCode::save, SaveEvent{.path = note}, {});
    // The note has taken the cover into its file, and the path is cleared, so that a later save
    // does not apply it again.
    EXPECT_EQ(Globals().document.coverImagePath, "");
    EXPECT_FALSE(doc().m_bModified);
    open(note.c_str());
    tickUntilIdle();
    EXPECT_EQ(VxGetPageTagString(0, 1), "tag");
}

TEST_F(TextEditing, ClosingAndOpeningAnotherWaitForTheSavesBeforeThem) {
    const std::string path = folder / "b.txt", other = folder / "other.txt";
    WriteTestFile(other, "other");
    const auto typeAndSave = [&](const char* text) {
        send(EventCode::insertText, InsertTextEvent{.text = text, .committed = 1, .length = 1});
        send(EventCode::save, SaveEvent{.path = path});
    };
    for (const bool opens : {false, true}) {
        // Leaving is tried right after the requests and also from within the answer to the first
        // save, when the second is still waiting.
        for (const bool isWithinAnswer : {false, true}) {
            SCOPED_TRACE(std::to_string(opens) + std::to_string(isWithinAnswer));
            const auto leave = [&] { opens ? open(other.c_str()) : send(EventCode::close); };
            typeAndSave("x");
            typeAndSave("y");
            bool isFirst = true;
            listener = [&](const ResultRecord& result) {
                // The exchange is reached only for an answer to a save, so the flag is used up by
                // the first of them and the second does not leave again.
                if (isWithinAnswer && result.code == ResultCode::saved && std::exchange(isFirst, false))
                    leave();
            };
            if (!isWithinAnswer) leave();
            tickUntilIdle();
            listener = nullptr;
            ASSERT_EQ(GetEngineContext() != nullptr, opens);
            EXPECT_EQ(opens ? ShownText(doc()) : "", opens ? "other" : "");
            // "y" was typed after the first save was requested, so it can come only from the
            // second.
            EXPECT_THAT(ReadTestFile(path), ::testing::HasSubstr("y"));
            // Puts back a text without x and y, which the next round could otherwise mistake for
            // its own.
            WriteTestFile(path, "one");
            open(path.c_str());
            tickUntilIdle();
        }
    }
}

// Also of a copy that has to wait for what the user is doing.
TEST_F(TextEditing, ClosingWaitsForTheCopyThatWasAskedFor) {
    const std::string copy = folder / "copy.txt";
    const SearchEvent all{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"};
    const std::pair<EventCode, AnyRecord> works[] = {
        {EventCode::insertText, InsertTextEvent{.text = "new ", .committed = 1, .length = 4}},
        {EventCode::search, all},
        {EventCode::search, SearchEvent{.text = "dog"}},
        {EventCode::print, PrintEvent{.outputFolder = folder.path()}}};
    for (const EventCode end : {EventCode::close, EventCode::finalise}) {
        for (const auto& [work, record] : works) {
            SCOPED_TRACE(std::to_string(Number(end)) + " after " + std::to_string(Number(work)));
            // A copy from the round before would satisfy the check below.
            std::filesystem::remove(copy);
            send(work, record);
            send(EventCode::save, SaveEvent{.path = copy, .isTemporary = true});
            // No tick is made between the copy and the closing. When this returns, the work in
            // progress has come to an end, the copy is written and the document is gone.
            send(end, end == EventCode::close ? AnyRecord() : FinaliseEvent{.closeFirst = true});
            EXPECT_FALSE(GetEngineContext());
            ASSERT_TRUE(FileExists(copy));
            EXPECT_THAT(ReadTestFile(copy),
                        ::testing::HasSubstr(work == EventCode::insertText ? "new" : "con"));
            // Finalising has ended the engine, which must be started again before it can open a
            // file.
            if (end == EventCode::finalise) start();
            open((folder / "a.txt").c_str());
            tickUntilIdle();
        }
    }
}

TEST_F(TextEditing, WhatTheAppTypesWithinAnAnswerIsInTheSaveAfterIt) {
    bool isFirst = true;
    listener = [&](const ResultRecord& result) {
        // Acts on the first such answer only. The three requests are sent while the engine is
        // still answering, and the save has to come after the typing and the change of view.
        if (result.code != ResultCode::selectAllDone || !std::exchange(isFirst, false)) return;
        send(EventCode::insertText, InsertTextEvent{.text = "new", .committed = 1, .length = 3});
        send(EventCode::viewMode, ViewModeEvent{});
        send(EventCode::save, SaveEvent{.path = folder / "b.txt"});
    };
    send(EventCode::selectAll);
    tickUntilIdle();
    listener = nullptr;
    EXPECT_THAT(ReadTestFile(folder / "b.txt"), ::testing::HasSubstr("new"));
}

TEST_F(TextEditing, ASaveWithoutMemoryFailsAlone) {
    send(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1, .length = 1});
    int32_t failures = 0;
    for (const char* name : {"b.txt", "b.docx", "b.doc", "b.tvk", "b.mht", "b.pdf"}) {
        // Nine limits from 4 KiB to 1 MiB, each twice the one before, make the memory run out at
        // different points of the save.
        for (size_t room = 1 << 12; room <= 1 << 20; room *= 2) {
            // A successful save ends the modification, so it is set again for each attempt.
            doc().m_bModified = true;
            std::optional<int32_t> answer;
            {
                // The ceiling is raised again at the end of this block, before the checks below
                // need memory of their own.
                const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.used() + room);
                answer = answerTo(EventCode::save, SaveEvent{.path = folder / name}, ResultCode::saved);
            }
            ASSERT_TRUE(GetEngineContext()) << name << " with " << room;
            // A save either succeeds or says that memory ran out. Any other answer, or none, is an
            // error.
            EXPECT_TRUE(answer == 1 || answer == kErrorOutOfMemory) << name << ": " << answer.value_or(0);
            failures += answer == kErrorOutOfMemory;
        }
        EXPECT_EQ(ShownText(doc()), "x|one cat\ntwo Cats\nconcat");
    }
    // Of 54 attempts more than ten must have failed. Otherwise the limits were too generous to
    // test anything.
    EXPECT_GT(failures, 10);
}

TEST_F(TextEditing, APdfFromAFineScreenHasTheDotsOfAPrint) {
    GetEngineContext()->dpi = 560;
    send(EventCode::save, SaveEvent{.path = folder / "b.pdf"});
    tickUntilIdle();
    // Page sizes are in 1440ths of an inch, and the image is to have 300 dots per inch whatever
    // the screen has. A page 12240 wide gives 2550 dots.
    const int32_t width = doc().m_Pages.getPage(1)->m_Size.width * 300 / 1440;
    EXPECT_THAT(ReadTestFile(folder / "b.pdf"),
                ::testing::HasSubstr("/Width " + std::to_string(width) + " "));
}

TEST_F(TextEditing, ATextStaysOpenWithoutTheMemoryToPaintIt) {
    send(EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1, .length = 1});
    tickUntilIdle();
    for (const EventCode event : {EventCode::invalidateView, EventCode::redraw, EventCode::scrollDown}) {
        // Goes down from 1 MiB to 1 KiB, and the limit stays in force during the ticks, when the
        // painting is done. The picture may fail, but the document must remain open.
        for (size_t room = 1 << 20; room >= 1 << 10; room /= 2) {
            const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.used() + room);
            send(event);
            tickUntilIdle();
            ASSERT_TRUE(GetEngineContext()) << Number(event) << " with " << room;
        }
    }
}

TEST_F(TextEditing, FindSelectsEachHitAndReplacingAllIsOneStep) {
    EXPECT_EQ(textAfter(EventCode::search, SearchEvent{.text = "cat"}), "one [cat]\ntwo Cats\nconcat");
    // The search goes on behind the hit before. "Cats" differs in case, so the next hit is in the
    // third line.
    EXPECT_EQ(textAfter(EventCode::search, SearchEvent{.text = "cat", .matchCase = true}),
              "one cat\ntwo Cats\ncon[cat]");
    const FindTextEvent backward{.direction = 1, .text = "cat"}, forward{.text = "cat"};
    EXPECT_EQ(textAfter(EventCode::findText, backward), "one cat\ntwo [Cat]s\nconcat");
    EXPECT_EQ(textAfter(EventCode::findText, forward), "one cat\ntwo Cats\ncon[cat]");
    // Where the caret ends up after replacing is not under test, so its marks are removed.
    auto withoutCaret = [](std::string text) {
        std::erase_if(text, [](char c) { return c == '|' || c == '[' || c == ']'; });
        return text;
    };
    const SearchEvent all{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "bobcat"};
    // The replacement contains the word itself. Each hit is replaced once, and the new text is not
    // searched again.
    EXPECT_EQ(withoutCaret(textAfter(EventCode::search, all)), "one bobcat\ntwo bobcats\nconbobcat");
    EXPECT_EQ(withoutCaret(textAfter(EventCode::undo)), "one cat\ntwo Cats\nconcat");
}

// Whatever comes while a long text is changed: all of it is done, the app hears it, and it is one step.
TEST_F(TextEditing, ReplacingAllIsDoneAsAWhole) {
    // Long enough that the replacement is spread over several ticks and another request can come
    // in between.
    constexpr int32_t kLines = 4000;
    std::string text;
    for (int32_t line = 0; line < kLines; ++line) text += "a cat\n";
    WriteTestFile(folder / "long.txt", text);
    const SearchEvent all{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"};
    const std::pair<EventCode, AnyRecord> others[] = {
        {EventCode::save, SaveEvent{.path = folder / "b.txt"}},
        {EventCode::save, SaveEvent{.path = folder / "b.txt", .isTemporary = true}},
        {EventCode::print, PrintEvent{.firstPage = 1, .lastPage = 1, .outputFolder = folder.path()}},
        {EventCode::changeScreen, ScreenEvent{.width = 800, .height = 480, .landscape = 1}},
        {EventCode::insertText, InsertTextEvent{.text = "x", .committed = 1, .length = 1}},
        {EventCode::stopSearch, {}},
        {EventCode::cancel, {}}};
    const auto countOf = [this](const char* word) {
        const std::string shown = ShownText(doc());
        int32_t count = 0;
        for (size_t at = 0; (at = shown.find(word, at)) != shown.npos; ++at) ++count;
        return count;
    };
    for (const auto& [other, record] : others) {
        // The other request comes once before any tick and once after three of them.
        for (const int ticks : {0, 3}) {
            SCOPED_TRACE(std::to_string(Number(other)) + " after " + std::to_string(ticks));
            open((folder / "long.txt").c_str());
            tickUntilIdle();
            std::vector<int32_t> replaced;
            listener = [&](const ResultRecord& result) {
                if (result.code != ResultCode::search) return;
                const auto& answer = result.data.as<SearchResult>();
                if (answer.mode == Number(SearchOutcome::replacedAll)) replaced.push_back(answer.replaced);
            };
            send(EventCode::search, all);
            for (int i = 0; i < ticks; ++i) tick();
            send(other, record);
            tickUntilIdle();
            listener = nullptr;
            const int32_t done = countOf("dog");
            // Only cancelling may stop part of the way. Even then the app has to be told the
            // number that was really replaced.
            EXPECT_TRUE(done == kLines || other == EventCode::cancel) << done;
            ASSERT_FALSE(replaced.empty());
            EXPECT_EQ(replaced.front(), done);
            if (other == EventCode::save) {
                // The save has waited for the replacement, so the file has no word of the old
                // kind.
                EXPECT_EQ(ReadTestFile(folder / "b.txt").find("cat"), std::string::npos);
            }
            // The typed letter is a step of its own and has to go first. The next undo must then
            // bring back all 4000 words at once.
            if (other == EventCode::insertText) answerTo(EventCode::undo, {}, {});
            answerTo(EventCode::undo, {}, {});
            EXPECT_EQ(countOf("cat"), kLines);
        }
    }
}

TEST_F(TextEditing, TheAppHearsThatNothingIsReplacedDuringAPrint) {
    std::string text;
    // Enough lines for a second page, as the second image checked at the end shows.
    for (int32_t line = 0; line < 300; ++line) text += "a cat\n";
    WriteTestFile(folder / "pages.txt", text);
    open((folder / "pages.txt").c_str());
    tickUntilIdle();
    const std::string before = ShownText(doc());
    std::vector<int32_t> replaced;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::search) replaced.push_back(result.data.as<SearchResult>().replaced);
    };
    send(EventCode::print, PrintEvent{.outputFolder = folder.path()});
    send(EventCode::search,
         SearchEvent{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"});
    tickUntilIdle();
    listener = nullptr;
    // Exactly one answer comes, with 0 replaced. Without it the app would wait for a result that
    // never arrives.
    EXPECT_EQ(replaced, std::vector{0});
    EXPECT_EQ(ShownText(doc()), before);
    EXPECT_TRUE(FileExists(folder / "printimg_0002.jpg"));
}

TEST_F(TextEditing, TheEndOfASearchLeavesWhatTheUserHasDoneSince) {
    doc().m_Caret->moveTo(getFirstLine(doc()), 1);
    const SearchEvent all{.text = "cat", .replace = SearchEvent::Replace::all, .replacement = "dog"};
    textAfter(EventCode::search, all);
    // The caret is back where it was before the search, behind the first letter.
    EXPECT_EQ(textAfter(EventCode::stopSearch), "o|ne dog\ntwo dogs\ncondog");
    textAfter(EventCode::search,
              SearchEvent{.text = "dog", .replace = SearchEvent::Replace::all, .replacement = "cat"});
    textAfter(EventCode::insertText, InsertTextEvent{.text = "!", .committed = 1, .length = 1});
    // The user has typed since, so the caret stays behind the new character instead of going back.
    EXPECT_EQ(textAfter(EventCode::stopSearch), "one cat\ntwo cats\nconcat!|");

    // Selecting counts as well: ending the search must leave this selection as it is.
    doc().m_Caret->select(doc().m_Caret->getRange().start, {getFirstLine(doc()), 4});
    EXPECT_EQ(textAfter(EventCode::stopSearch), "one [cat\ntwo cats\nconcat!]");
}

TEST_F(TextEditing, HiddenTextIsNeitherFoundNorReplaced) {
    CRange word({getFirstLine(doc()), 4}, {getFirstLine(doc()), 7});
    CCharAttr look = doc().getCharAttr(*word.start.line->getChar(4));
    look.hidden = true;
    // Characters refer to shared attributes by index. The three letters are pointed to another
    // entry, while the shared one keeps serving the rest of the text.
    for (int32_t i = 4; i < 7; ++i)
        word.start.line->getChar(i)->attrIndex = doc().m_CharAttrPool.findOrAdd(look);
    EXPECT_EQ(textAfter(EventCode::search, SearchEvent{.text = "cat"}), "one cat\ntwo [Cat]s\nconcat");
}

TEST_F(TextEditing, EachReplacedHitIsToldAsOneUntilThereIsNoMore) {
    std::vector<int32_t> told;
    listener = [&](const ResultRecord& result) {
        if (result.code != ResultCode::search) return;
        const int32_t mode = result.data.as<SearchResult>().mode;
        // The notice that a search has begun says nothing about hits and is left out.
        if (mode != Number(SearchOutcome::begun)) told.push_back(mode);
    };
    for (int i = 0; i < 4; ++i) {
        send(EventCode::search,
             SearchEvent{.text = "cat", .replace = SearchEvent::Replace::one, .replacement = "dog"});
        tickUntilIdle();
    }
    listener = nullptr;
    // The text has three hits. The first request only selects one, the second and third replace it
    // and go on to the next, and the fourth replaces the last and finds no other.
    EXPECT_EQ(told, (std::vector{Number(SearchOutcome::found), Number(SearchOutcome::replacedOne),
                                 Number(SearchOutcome::replacedOne), Number(SearchOutcome::noMore)}));
}

TEST_F(TextEditing, TheAppIsToldLinksThatItCanOpenAndNoneWithinTheDocument) {
    CLine* line = getFirstLine(doc());
    for (const char* address : {"http://example.org", "#here"}) {
        editTextAt(doc(), {line, 0});
        // Taken before the link is inserted, so that the second address goes to the line below.
        line = line->getNextLine();
        send(EventCode::setHyperlink, SetHyperlinkEvent{.text = "link", .address = address});
        tickUntilIdle();
        const std::optional<VxHyperlinkInfo> link = VxGetHyperLinkInfo_Editor();
        ASSERT_TRUE(link);
        // An address that starts with # points into the document itself, and the app cannot open
        // that.
        EXPECT_EQ(link->isLink, *address != '#');
    }
}

TEST_F(TextEditing, TheLastHitCanStillBeReplacedWhenThereIsNoMore) {
    // There are three hits, so the fourth search finds nothing more and leaves the last one
    // selected.
    for (int hits = 0; hits < 4; ++hits) send(EventCode::search, SearchEvent{.text = "cat"});
    const SearchEvent one{.text = "cat", .replace = SearchEvent::Replace::one, .replacement = "dog"};
    // The selected hit is replaced although no other follows. The request after it starts again
    // from the top and only selects.
    EXPECT_EQ(textAfter(EventCode::search, one), "one cat\ntwo Cats\ncondog|");
    EXPECT_EQ(textAfter(EventCode::search, one), "one [cat]\ntwo Cats\ncondog");
}

TEST_F(TextEditing, APictureComesFromPixelsAndWhatIsNoneIsRefused) {
    const ImageEvent pixels{.data = std::vector<uint8_t>(192 * 96 * 4, 0x80),
                            .format = ImageDataFormat::rgba8888,
                            .pixelWidth = 192,
                            .pixelHeight = 96};
    ImageEvent cutShort = pixels;
    // The size promises 73728 bytes, and one is taken away.
    cutShort.data.pop_back();
    for (const ImageEvent& bad :
         {cutShort, ImageEvent{.path = folder / "a.txt"}, ImageEvent{.data = {1, 2, 3}}}) {
        EXPECT_EQ(answerTo(EventCode::insertImage, bad, ResultCode::insertImageDone), -1);
    }
    // No object has this id, so there is nothing to put the signature in.
    EXPECT_EQ(
        answerTo(EventCode::insertSignature, ImageEvent{.objectId = 77}, ResultCode::insertSignatureDone),
        -1);
    // A table without rows and columns is answered with 2, not with the -1 of the pictures.
    EXPECT_EQ(answerTo(EventCode::insertTable, InsertTableEvent{}, ResultCode::insertTableDone), 2);
    EXPECT_FALSE(doc().m_bModified);

    send(EventCode::insertImage, pixels);
    CPictureFrame* picture = AsPictureFrame(doc().m_ObjectSelection.getFirstFrame());
    ASSERT_TRUE(picture);
    // Each pixel becomes 15 units: 192 gives 2880 and 96 gives 1440, which is one inch.
    EXPECT_EQ(VxPoint(picture->getWidth(), picture->getHeight()), VxPoint(2880, 1440));
    const size_t fileSize = picture->getEncodedData().size();
    std::string name;
    listener = [&](const ResultRecord& answer) {
        // The answer to the copy contains a text that stands for the picture on the system
        // clipboard. It is handed back below to see that it is not pasted as words.
        if (answer.code == ResultCode::copied) name = answer.data.as<ClipboardResult>().text;
    };
    send(EventCode::copy, ClipboardEvent{});
    listener = nullptr;
    // The picture was the only change, so one undo leaves the document without frames.
    send(EventCode::undo);
    EXPECT_TRUE(doc().m_Frames.isEmpty());

    // The copy outlives its document. What the system clipboard holds in its place is no text to paste.
    for (const ClipboardEvent& paste : {ClipboardEvent{.format = 3}, ClipboardEvent{.text = name}}) {
        open((folder / "a.txt").c_str());
        tickUntilIdle();
        send(EventCode::paste, paste);
        picture = AsPictureFrame(doc().m_ObjectSelection.getFirstFrame());
        ImageInfo info;
        ASSERT_TRUE(picture && picture->getImageInfo(info));
        // The pasted picture has as many encoded bytes as the original, though the document it
        // came from has been closed.
        EXPECT_EQ(picture->getEncodedData().size(), fileSize);
    }
}

}  // namespace
}  // namespace kx
