// A workbook in the viewer, driven as the app does it.
#include <array>
#include <filesystem>
#include <random>
#include <thread>
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/state/status.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/frame/frame.h"
#include "engine/sheet/frame/sheet_queries.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/viewer/output/sheet_pieces.h"
#include "engine/viewer/queries/selected_object.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/workbook/sheet_actions.h"
#include "engine/viewer/workbook/sheet_view.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/insert_objects.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"
#include "tests/workbook/package_text.h"
#include "tests/xwp/edited_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

using namespace sheet;

// Drives an opened workbook through the engine's requests and checks what comes back. The
// constructor writes a small file, opens it and lets the engine work until it is idle, so a test
// body begins with a drawn screen. Requests go in through send or ask, and the listener keeps the
// last picture in shown and the last save status in saveStatus. Tests compare these with the sheet
// model, which they also change directly to prepare a case. Those that need work still under way
// use send and tick, as ask leaves nothing pending.
class OpenWorkbookTest : public EngineTest {
protected:
    // The listener is set before the start and the file is written before the opening, as the
    // first picture arrives while the opening is ticked. A test that wants another document closes
    // this one or opens over it.
    OpenWorkbookTest() {
        SetDocumentDriver(nullptr);
        listener = [this](const ResultRecord& result) {
            // The status stays until the next save answers, so a test has to read it right after
            // its own request.
            if (result.code == ResultCode::saved) saveStatus = result.data.as<SheetActionResult>().status;
            if (result.code != ResultCode::drawn) return;
            const auto& picture = result.data.as<PictureResult>();
            // A drawn result without pixels leaves the earlier screen in place. The pixels are
            // copied, one 16-bit value each, so that pictures from different moments can be
            // compared.
            if (picture.pixels) shown.assign(picture.pixels, picture.pixels + picture.width * picture.height);
        };
        start();
        writeFile();
        open(path.c_str());
        tickUntilIdle();
    }

    // Three sheets, of which the second is hidden.
    void writeFile() {
        // The content is xlsx although the file name ends in .xls. The format therefore has to
        // come from the content, which the test of saving checks at its end.
        xlsWorkbook workbook(xlsWorkbook::Origin::xlsx);
        workbook.setupDefaults();
        workbook.setSheetCount(3);
        workbook.getSheet(0)->setCellText(1, 1, "Apples and pears");
        // Rows and columns count from 0, so this is B3. It takes its value from the hidden sheet:
        // 21 * 2 = 42.
        workbook.getSheet(0)->setFormulaText(2, 1, u"Sheet2!A1*2");
        workbook.getSheet(1)->setCellValue(0, 0, 21);
        workbook.getSheet(1)->visibility = SheetVisibility::hidden;
        // So far from the first cell that a search has to scroll to it, and that the sheet needs
        // more than one page on paper.
        workbook.getSheet(2)->setCellText(900, 30, "More apples");
        WorkbookSave(workbook, path, WorkbookFormat::xlsx);
    }

    // Sends a request and finishes whatever follows from it, including searches, glides and
    // painting. Use send alone where the next request has to meet unfinished work.
    void ask(EventCode code, AnyRecord record = {}) {
        send(code, std::move(record));
        tickUntilIdle();
    }
    // Valid only while a workbook is open. After a close GetSheetFrame returns null, so tests look
    // at that pointer instead.
    xlsFrame& frame() { return *GetSheetFrame(); }
    // The point depends on the scroll position and the zoom of this moment. Ask for it again after
    // anything that moves the view, or a touch lands on another cell.
    VxPoint middleOf(int32_t row, int32_t col) {
        const SheetRect box = frame().view().getLayout().cellRect({row, col});
        return {box.centerX(), box.centerY()};
    }
    // The engine becomes idle after each of the three touches, so no two of them are handled
    // together. With the same point twice it is a tap.
    void drag(VxPoint from, VxPoint to) {
        ask(EventCode::touch, TouchEvent{TouchEvent::Kind::down, from});
        ask(EventCode::touch, TouchEvent{TouchEvent::Kind::move, to});
        ask(EventCode::touch, TouchEvent{TouchEvent::Kind::up, to});
    }
    void tap(int32_t row, int32_t col) { drag(middleOf(row, col), middleOf(row, col)); }

    TestFolder folder;
    const std::string path = folder / "misnamed.xls";
    std::vector<uint16_t> shown;
    int32_t saveStatus = 0;
};

// Pages are the visible sheets, so Sheet3 is page 1 although it is sheet 2 of the workbook.
TEST_F(OpenWorkbookTest, ShowsItsSheetsAsPagesAndEachKeepsItsPlace) {
    ASSERT_EQ(shown.size(), 480u * 800);
    EXPECT_EQ(QuerySheetNames(), (std::vector<std::string>{"Sheet1", "Sheet3"}));
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 2, 1), RefString("42"));
    // A touch gives the word under the point and not the whole text, here the first word of
    // "Apples and pears".
    EXPECT_EQ(getTouchText(middleOf(1, 1)), "Apples");

    const auto atStart = shown;
    ask(EventCode::scrollBy, ScrollEvent{.dy = 200});
    const auto scrolled = shown;
    EXPECT_TRUE(scrolled != atStart);
    // Going to the other sheet and back must give the scrolled picture again, pixel for pixel,
    // since the scroll position belongs to the sheet.
    ask(EventCode::nextPage);
    EXPECT_EQ(QueryCurrentSheet(), 1);
    ask(EventCode::firstPage);
    EXPECT_TRUE(shown == scrolled);
}

TEST_F(OpenWorkbookTest, ZoomsGlidesAndTurnsWithTheDevice) {
    const auto atStart = shown;
    // A zoom of 10 is below the smallest that is allowed and ends at 50.
    ask(EventCode::setZoom, ZoomEvent{.zoom = 10});
    EXPECT_EQ(frame().view().zoom(), 50);
    ask(EventCode::setZoom, ZoomEvent{.zoom = 100});
    ask(EventCode::firstPage);
    // This moves the view without a request. The scroll by -1 then goes through the engine, has
    // nowhere to go at the top, and must leave the picture of the beginning.
    frame().view().setScrollPosition({});
    ask(EventCode::scrollBy, ScrollEvent{.dy = -1});
    EXPECT_TRUE(shown == atStart);

    // Sent without waiting, as ask would tick until the glide is over. The pauses give it time to
    // move, and three ticks leave it under way.
    send(EventCode::flick, FlickEvent{0, 3000});
    for (int i = 0; i < 3; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        tick();
    }
    // The view can go back up, so the glide has left the top.
    EXPECT_TRUE(frame().view().canScroll({0, -1}));
    EXPECT_TRUE(shown != atStart);
    drag({100, 100}, {100, 100});  // stops it

    // One tick starts the glide and one handles the turned screen. The check for a running gesture
    // has to come before tickUntilIdle, after which no glide would be left in any case.
    send(EventCode::flick, FlickEvent{0, 3000});
    tick();
    send(EventCode::changeScreen, ScreenEvent{.width = 800, .height = 400, .landscape = 1});
    tick();
    EXPECT_FALSE(Globals().gesture.isRunning()) << "it glides away from what was seen";
    tickUntilIdle();
    EXPECT_EQ(shown.size(), 800u * 400);
    EXPECT_EQ(frame().view().zoom(), 100);
}

// Scrolling and zooming may reuse parts of the earlier picture, while a change of the screen draws
// it anew. Both ways must lead to the same pixels, whatever gestures came before.
TEST_F(OpenWorkbookTest, AfterAnyGesturesTheScreenIsLikeAFreshOne) {
    xlsSheet& sheet = frame().getActiveSheet();
    // The texts are spread over columns 0 to 22 and run into their neighbours. With the merged
    // cells and the frozen panes they cross the edges of the newly seen strips, where a partial
    // repaint would show a difference.
    for (int32_t row = 3; row < 300; ++row)
        sheet.setCellText(row, row % 23, "A text that runs over its cell");
    sheet.merged.add({10, 3, 40, 5});
    tap(2, 1);
    ask(EventCode::freezePanes);
    // The fixed seed repeats the same steps in the next run, so a failure can be followed.
    std::mt19937 random(7);
    const auto between = [&](int32_t low, int32_t high) {
        return std::uniform_int_distribution(low, high)(random);
    };
    for (int run = 0; run < 5; ++run) {
        for (int step = 0; step < 12; ++step) {
            // Of six kinds one zooms, one changes the sheet and four scroll. The scroll distances
            // lean to the positive side, on average 50 across and 100 down, so the view wanders
            // away from the first cell.
            if (const int32_t kind = between(0, 5); kind == 0)
                ask(EventCode::setZoom, ZoomEvent{.zoom = static_cast<uint16_t>(between(50, 200))});
            else if (kind == 1)
                ask(between(0, 2) ? EventCode::firstPage : EventCode::nextPage);
            else
                ask(EventCode::scrollBy, ScrollEvent{.dx = between(-200, 300), .dy = between(-300, 500)});
        }
        // Emptying shown here means that the comparison below can succeed only if the change of
        // the screen really brings a new picture.
        const auto afterGestures = std::exchange(shown, {});
        // Both places are taken before the screen changes. The pixels alone would not show a
        // layout that has shifted outside the visible part.
        const VxPoint corner = middleOf(0, 0), far = middleOf(300, 30);
        ask(EventCode::changeScreen, ScreenEvent{.width = 480, .height = 800});
        EXPECT_TRUE(shown == afterGestures) << run;
        EXPECT_EQ(middleOf(300, 30), far);
        EXPECT_EQ(middleOf(0, 0), corner);
    }
}

// Printing lays the sheet out for paper, and the view on the screen must not move with it.
TEST_F(OpenWorkbookTest, IsPrintedWithoutLosingItsPlace) {
    ask(EventCode::scrollBy, ScrollEvent{.dy = 200});
    const CellPosition first = frame().getActiveSheet().window.firstVisible;
    std::filesystem::create_directory(folder / "out");
    // The folder exists before the request, and the range from 1 to 1 must put exactly one file
    // there.
    ask(EventCode::print,
        PrintEvent{.paperSize = 1, .firstPage = 1, .lastPage = 1, .outputFolder = folder / "out"});
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "out"), {}), 1);
    EXPECT_EQ(frame().getActiveSheet().window.firstVisible, first);
}

TEST_F(OpenWorkbookTest, AMarginCostsNoSheetOfPaperAndDoesNotCountForTheNextExport) {
    // Each printing gets a folder of its own, so the number of files is the number of sheets of
    // paper of this printing alone.
    const auto printed = [&](uint32_t options) {
        const TestFolder out;
        ask(EventCode::print, PrintEvent{.paperSize = 1, .outputFolder = out.path(), .options = options});
        return std::distance(std::filesystem::directory_iterator(out.path()), {});
    };
    // The size of the file stands for the layout. It is taken before the printings and after them,
    // so an option that stayed set would show as another size.
    const auto exported = [&] {
        ask(EventCode::save, SaveEvent{.path = folder / "a.pdf"});
        return std::filesystem::file_size(folder / "a.pdf");
    };
    const auto size = exported();
    const auto sheets = printed(0);
    // This makes the count of 2 below meaningful: with kKeepsSheetScale there is one sheet of
    // paper for each of the two visible sheets, and without it there are more.
    EXPECT_GT(sheets, 2);
    // The shift binds more tightly than the or, so 120 is moved to the place of the margin before
    // the flag is added.
    EXPECT_EQ(printed(PrintOptions::kHasMargin | 120 << PrintOptions::kMarginShift), sheets);
    EXPECT_EQ(printed(PrintOptions::kKeepsSheetScale), 2);
    EXPECT_EQ(exported(), size);
}

TEST_F(OpenWorkbookTest, IsExportedAsAPdfFileAndStaysWhatItIs) {
    const std::string target = folder / "a.pdf";
    // Exporting as PDF leaves the workbook under its own path, while a save as another workbook
    // file takes the new path over.
    ask(EventCode::save, SaveEvent{.path = target, .pages = {1}});
    EXPECT_EQ(saveStatus, kDone);
    EXPECT_EQ(frame().path(), path);
    // A sheet without content makes a page when there is no other.
    frame().getWorkbook().getSheet(2)->setCellText(900, 30, "");
    ask(EventCode::save, SaveEvent{.path = folder / "empty.pdf", .pages = {2}});
    EXPECT_EQ(saveStatus, kDone);
    // One unreadable page among those asked for makes the whole export fail. No file is left that
    // looks complete but lacks a page.
    GetEngineContext()->pages.find(1)->isUnreadable = true;
    ask(EventCode::save, SaveEvent{.path = folder / "b.pdf", .pages = {1, 2}});
    EXPECT_NE(saveStatus, kDone);
    EXPECT_FALSE(std::filesystem::exists(folder / "b.pdf"));
    // The first PDF is opened in the same viewer. It has one page, as one was asked for.
    open(target.c_str());
    tickUntilIdle();
    EXPECT_EQ(GetFileFormat(), FileFormat::pdf);
    EXPECT_EQ(Globals().document.pageCount, 1);
    // A blank page would also open without an error. More than 50 dark pixels show that the text
    // of the sheet has reached the page.
    EXPECT_GT(std::ranges::count_if(shown, [](uint16_t pixel) { return pixel < 0x4000; }), 50);
}

TEST_F(OpenWorkbookTest, HasThePaperOfItsPageSetupAndA4ForThatOfAPrinter) {
    constexpr uint16_t kTabloid = 3, kOfPrinter = 256;
    xlsPageSetup& setup = frame().getActiveSheet().pageSetup;
    // The setup is a reference into the active sheet, so each call changes the sheet itself before
    // it asks for the paper.
    const auto paper = [&](uint16_t code, bool isLandscape) {
        setup.paperSize = code;
        setup.landscape = isLandscape;
        return *GetSheetPaper(*GetEngineContext());
    };
    // Sizes are in twips, 1440 to the inch: 11 by 17 inches are 15840 by 24480. A4, 210 by 297 mm,
    // comes to 11906 by 16838.
    EXPECT_EQ(paper(kTabloid, false), (PageSize{15840, 24480}));
    EXPECT_EQ(paper(xlsPageSetup::kA4Paper, false), (PageSize{11906, 16838}));
    // A code that only a printer driver could explain falls back to A4. The orientation still
    // counts, so width and height change places.
    EXPECT_EQ(paper(kOfPrinter, true), (PageSize{16838, 11906}));
}

TEST_F(OpenWorkbookTest, PagesFollowEachOtherAcrossIfThePageSetupSaysSo) {
    EngineContext& context = *GetEngineContext();
    // Lays the sheet out anew for the order asked for and returns the first cell of the second
    // piece. The grid is put into a local view, so the calls do not depend on each other.
    const auto secondPage = [&](bool isAcross) {
        frame().getActiveSheet().pageSetup.leftToRight = isAcross;
        PageView view = context;
        view.grid = LayOutSheetForPaper(view).front();
        return CutSheetIntoPieces(view, {200, 200}).at(1).first;
    };
    // This cell makes the content larger than one piece both across and down. If it were larger in
    // one direction only, the second piece would be the same in either order.
    frame().getActiveSheet().setCellText(200, 40, "Plums");
    EXPECT_EQ(secondPage(false).column, 0);
    EXPECT_GT(secondPage(false).row, 0);
    EXPECT_GT(secondPage(true).column, 0);
    EXPECT_EQ(secondPage(true).row, 0);
}

// The place comes back in two ways: by a request while the workbook is open, and by itself when it
// is opened again.
TEST_F(OpenWorkbookTest, GoesBackToWhereItWas) {
    // The folder of the bookmarks is set before one is saved, so it lies with the files of this
    // test.
    impNativeSetBookMarkPath(folder.path());
    Globals().properties.useBookmark = true;
    ask(EventCode::setZoom, ZoomEvent{.zoom = 80});
    ask(EventCode::scrollBy, ScrollEvent{.dx = 100, .dy = 200});
    const CellPosition first = frame().getActiveSheet().window.firstVisible;
    EXPECT_GT(first.row, 0);
    const auto expectToBeThere = [&] {
        EXPECT_EQ(frame().view().zoom(), 80);
        EXPECT_EQ(frame().getActiveSheet().window.firstVisible, first);
    };
    ask(EventCode::saveBookmark, BookmarkEvent{.value = 1});
    // The view is moved away first, otherwise applying the bookmark could do nothing and still
    // pass.
    ask(EventCode::setZoom, ZoomEvent{.zoom = 120});
    ask(EventCode::scrollBy, ScrollEvent{.dx = -100, .dy = -200});
    ask(EventCode::applyBookmark, BookmarkEvent());
    expectToBeThere();
    // No bookmark is applied by a request this time. Opening the same path has to restore both the
    // zoom and the first visible cell.
    ask(EventCode::close);
    open(path.c_str());
    tickUntilIdle();
    expectToBeThere();
}

TEST_F(OpenWorkbookTest, ANewOneHasThreeSheetsAndCanBeSaved) {
    ask(EventCode::close);
    // Without this the size check below would be met by the picture of the workbook that was
    // closed.
    shown.clear();
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "new.xlsx", .screenWidth = 480, .screenHeight = 800});
    EXPECT_EQ(getSheetCount(), 3);
    EXPECT_EQ(QueryCurrentSheet(), 0);
    EXPECT_EQ(shown.size(), 480u * 800);
    ask(EventCode::save, SaveEvent{.path = folder / "new.xlsx"});
    EXPECT_EQ(saveStatus, kDone);
}

TEST_F(OpenWorkbookTest, FingersAndKeysSelect) {
    tap(1, 1);
    // The key moves on from the tapped cell, from row 1 to row 2 in the same column.
    ask(EventCode::caretDown, KeyEvent{});
    EXPECT_EQ(frame().selection().activeCell(), (CellPosition{2, 1}));

    // A copy, since dragging the handle changes the selection and brings a new report while the
    // points are still in use.
    const SelectionReport report = Globals().notifications.selection;
    ASSERT_EQ(report.handleCount, 2);
    // The cell B3 stays as the opposite corner. The range therefore covers rows 2 to 6 and columns
    // 1 to 3.
    drag({report.handles[0].x, report.handles[0].y}, middleOf(6, 3));
    EXPECT_EQ(frame().selection().activeRange(), xlsCellRange(2, 1, 6, 3));
    EXPECT_EQ(getCellType(), 256);
    // Selecting is not a change to be saved.
    EXPECT_FALSE(QueryIsModified());

    frame().getActiveSheet().comments.addOrReplace({2, 1}, "Tart");
    EXPECT_TRUE(QueryCommentPlace());
    // The comment belongs to B3, which is now the covered half of the merged cells A3:B3. It must
    // be found from A3 as well, the cell that gets selected.
    frame().getActiveSheet().merged.add({2, 0, 2, 1});
    frame().selection().selectCell({2, 0});
    EXPECT_EQ(QueryCommentText(CommentStep::current), "Tart");
    // With row 40 at the top the commented cell is out of sight and has no place on the screen.
    frame().view().setScrollPosition({40, 0});
    EXPECT_FALSE(QueryCommentPlace());
}

// The text is found in part of a cell and in any case: "apple" in "Apples and pears" and in "More
// apples". The third search does not begin again with the first hit but answers with another
// result.
TEST_F(OpenWorkbookTest, ASearchGoesThroughAllSheetsOnce) {
    const auto find = [&] {
        ask(EventCode::search, SheetFindEvent{.text = "apple"});
        return Number(Status().search.result);
    };
    EXPECT_EQ(find(), 1);
    EXPECT_EQ(frame().selection().activeCell(), (CellPosition{1, 1}));
    EXPECT_EQ(find(), 1);
    EXPECT_EQ(QueryCurrentSheet(), 1);
    // The hit is in row 900, so a touch at its middle finds the text only if the search has
    // scrolled there.
    EXPECT_EQ(getTouchText(middleOf(900, 30)), "More");
    EXPECT_EQ(find(), 16);
}

// "Robert" itself contains "Rob". A search that came back to a replaced cell would make
// "Robertert" of it.
TEST_F(OpenWorkbookTest, ReplacingOneByOneTakesEachCellOnce) {
    xlsSheet& sheet = frame().getActiveSheet();
    sheet.setCellText(0, 0, "Rob");
    sheet.setCellText(1, 0, "Rob");
    const auto afterReplacing = [&] {
        ask(EventCode::search, SheetFindEvent{"Rob", "Robert", SheetFindEvent::kReplace});
        return getDisplayText(sheet, 0, 0) + " " + getDisplayText(sheet, 1, 0);
    };
    EXPECT_EQ(afterReplacing(), RefString("Robert Rob"));
    EXPECT_EQ(afterReplacing(), RefString("Robert Robert"));
    EXPECT_EQ(afterReplacing(), RefString("Robert Robert"));
    // Undo gives the second cell its "Rob" back, and the next replacement must find it again
    // although the search had already passed it.
    ask(EventCode::undo);
    EXPECT_EQ(afterReplacing(), RefString("Robert Robert"));
}

TEST_F(OpenWorkbookTest, IsSavedWhenItHasChangedAndInTheFormatThatItHas) {
    // Without a path the save is for the current file, and an unchanged workbook is not written.
    ask(EventCode::save, SaveEvent{});
    EXPECT_EQ(saveStatus, kNothingToSave);
    // Frozen panes count as a change, which makes the next save write the file and clears the
    // mark.
    ask(EventCode::freezePanes);
    EXPECT_TRUE(QueryIsModified());
    ask(EventCode::save, SaveEvent{});
    EXPECT_EQ(saveStatus, kDone);
    EXPECT_FALSE(QueryIsModified());

    // An ending that is given stays, and a name without one gets that of the workbook's format.
    // Each save also becomes the current path.
    for (const auto& [name, saved] : {std::pair("template.xltx", "template.xltx"), {"plain", "plain.xlsx"}}) {
        ask(EventCode::save, SaveEvent{.path = folder / name});
        EXPECT_EQ(frame().path(), folder / saved);
    }

    ask(EventCode::close);
    EXPECT_EQ(GetSheetFrame(), nullptr);
    // This is the file of the first save above, not of those under other names. It has the frozen
    // panes and is still xlsx inside, whatever its name says.
    open(path.c_str());
    tickUntilIdle();
    EXPECT_EQ(frame().getWorkbook().origin(), xlsWorkbook::Origin::xlsx);
    EXPECT_TRUE(QuerySheetInfo(0).hasFrozenPanes);
}

// The field in which the user types is the app's.
struct AppWithField : AppQueries {
    // Registered for as long as it lives, so the engine is not left with a pointer to an object
    // that is gone. The engine then reads the typed text from field and writes its own texts
    // there.
    AppWithField() { SetAppQueries(this); }
    ~AppWithField() override { SetAppQueries(nullptr); }
    std::string BNativeOnGetFormulaFieldText() override { return field; }
    void BNativeOnSetFormulaFieldText(const std::string& text) override { field = text; }
    std::string field;
};
// What inputField carries: the first ends the entry and leaves the cell as it was, the second
// stores the entry and goes one row down.
constexpr int32_t kCancelEntry = 1, kAcceptDown = 2;

TEST_F(OpenWorkbookTest, WhatIsTypedDuringASearchIsInTheCellThatTheUserSees) {
    AppWithField app;
    tap(0, 0);
    // Sent without a tick, so the search is still under way while the user types. Its hit would
    // otherwise take the active cell to B2, and the entries would land there.
    send(EventCode::search, SheetFindEvent{.text = "apple"});
    for (const char* text : {"11", "12"}) {
        // The order of typing: the sheet gets the focus, the field gets its text, formulaRanges
        // lets the engine read it, and inputField ends the entry. "11" goes to A1 and "12" to A2,
        // as accepting moves down.
        send(EventCode::focusSheet);
        app.field = text;
        send(EventCode::formulaRanges);
        send(EventCode::inputField, NumberEvent{kAcceptDown});
    }
    tickUntilIdle();
    xlsSheet& sheet = frame().getActiveSheet();
    EXPECT_EQ(getDisplayText(sheet, 0, 0) + " " + getDisplayText(sheet, 1, 0), RefString("11 12"));
    EXPECT_EQ(getDisplayText(sheet, 1, 1), RefString("Apples and pears"));
}

TEST_F(OpenWorkbookTest, ACopyDisturbsNobodyAndHasTheEntryThatIsOpen) {
    AppWithField app;
    const auto textOf = [](xlsSheet& sheet, int32_t row) { return getDisplayText(sheet, row, 0); };
    const std::string copy = folder / "copy.xlsx";
    tap(0, 0);
    // The row goes along with the active cell, which each accepted entry moves down by one.
    for (int32_t row = 0; const char* text : {"11", "12", "=1+"}) {
        SCOPED_TRACE(text);
        send(EventCode::focusSheet);
        app.field = text;
        send(EventCode::formulaRanges);
        // Only begun and not ticked, so the entry is accepted while the copy is still being
        // written. The request must be taken and not turned away because of the save.
        send(EventCode::save, SaveEvent{.path = copy, .isTemporary = true});
        ASSERT_TRUE(Status().save.isRunning());
        EXPECT_EQ(send(EventCode::inputField, NumberEvent{kAcceptDown}), kRequestTaken);
        // Read without another tick, so the copy has to be complete once the request to accept has
        // returned.
        const auto saved = WorkbookOpen(copy);
        saved->loadAllSheets();
        EXPECT_EQ(textOf(*saved->getSheet(0), row), RefString(text));
        // "=1+" is no complete formula. The sheet refuses it and the entry stays open, while the
        // copy has it as plain text so that nothing typed is lost.
        const bool isRefused = *text == '=';
        EXPECT_EQ(textOf(frame().getActiveSheet(), row), RefString(isRefused ? "" : text));
        EXPECT_EQ(frame().controller.isEditing(), isRefused);
        ++row;
    }
}

// What people have begun to write is nobody else's to end.
TEST_F(OpenWorkbookTest, ASaveHasTheEntryThatIsOpenAndLeavesItOpen) {
    AppWithField app;
    // Saves to the workbook's own path and reads A1 back from the file, not from the workbook in
    // memory.
    const auto savedText = [this] {
        ask(EventCode::save, SaveEvent{.path = path});
        const auto saved = WorkbookOpen(path);
        saved->loadAllSheets();
        return getDisplayText(*saved->getSheet(0), 0, 0);
    };
    tap(0, 0);
    // What is typed may be unfinished but still clear: "12." is 12, and "=SUM(1,2" lacks only its
    // bracket and gives 3.
    for (const auto& [typed, stored] : {std::pair("12.", "12"), {"=SUM(1,2", "3"}, {"plum", "plum"}}) {
        SCOPED_TRACE(typed);
        send(EventCode::focusSheet);
        app.field = typed;
        send(EventCode::formulaRanges);
        EXPECT_TRUE(QueryIsModified());
        EXPECT_EQ(savedText(), RefString(stored));
        EXPECT_EQ(app.field, typed);
        EXPECT_TRUE(frame().controller.isEditing());
        // The file now has the entry as it stands, so nothing is left to save even though the
        // entry is still open.
        EXPECT_FALSE(QueryIsModified());
        // Cancelling empties the cell again, but the file holds the entry from the last save. The
        // workbook therefore counts as changed until it is saved once more.
        send(EventCode::inputField, NumberEvent{kCancelEntry});
        EXPECT_TRUE(QueryIsModified()) << "the file still has the entry";
        EXPECT_EQ(savedText(), RefString());
        EXPECT_FALSE(QueryIsModified());
    }
}

TEST_F(OpenWorkbookTest, AnEntryThatIsNotFinishedReplacesNothingInTheFile) {
    AppWithField app;
    xlsSheet& sheet = frame().getActiveSheet();
    // A1 is 3 and C1 is A1 * 2 = 6. Both have to be found in the file unchanged.
    ASSERT_TRUE(sheet.setFormula(0, 0, u"1+2", {}));
    ASSERT_TRUE(sheet.setFormula(0, 2, u"A1*2", {}));
    tap(0, 0);
    // The first entry is incomplete, and the second would make a circle, as C1 refers to A1.
    // Neither can be stored in place of the formula that A1 has.
    for (const char* typed : {"=1+", "=C1"}) {
        send(EventCode::focusSheet);
        app.field = typed;
        send(EventCode::formulaRanges);
        ask(EventCode::save, SaveEvent{.path = path});
        EXPECT_EQ(saveStatus, kDone);
        // The save succeeds but cannot include the entry, so the workbook still counts as changed.
        // Cancelling leaves just what the file has, and the mark goes.
        EXPECT_TRUE(QueryIsModified()) << typed;
        const auto saved = WorkbookOpen(path);
        saved->loadAllSheets();
        EXPECT_EQ(getEditText(*saved->getSheet(0), 0, 0), RefString("=1+2")) << typed;
        EXPECT_EQ(getDisplayText(*saved->getSheet(0), 0, 2), RefString("6")) << typed;
        send(EventCode::inputField, NumberEvent{kCancelEntry});
        EXPECT_FALSE(QueryIsModified()) << typed;
    }
}

TEST_F(OpenWorkbookTest, ARecoveredCopyIsToBeSaved) {
    for (const bool isRecovered : {true, false}) {
        for (const char* name : {"copy.xls", "copy.xlsx"}) {
            const std::string copy = folder / name;
            ask(EventCode::save, SaveEvent{.path = copy});
            // modifyOnOpen marks the workbook as changed from the start. Without it, an unsaved
            // recovery could be closed as if there were nothing to save.
            send(EventCode::open, OpenEvent{.path = copy, .modifyOnOpen = isRecovered});
            tickUntilIdle();
            EXPECT_EQ(QueryIsModified(), isRecovered) << name;
            ask(EventCode::save, SaveEvent{.path = copy});
            EXPECT_FALSE(QueryIsModified()) << name;
        }
    }
}

TEST_F(OpenWorkbookTest, AFileThatCouldNotTakeEverythingDoesNotCountAsSaved) {
    // Column 300 is beyond the 256 columns of the xls format, so that file cannot hold this cell.
    frame().getActiveSheet().setCellValue(0, 300, 1);
    // The direct edit above does not pass through a command. Freezing the panes does, and it is
    // what marks the workbook as changed.
    ask(EventCode::freezePanes);
    ask(EventCode::save, SaveEvent{.path = folder / "narrow.xls"});
    // A file that lacks something is not the workbook's new home: the change mark and the path
    // stay as they were.
    EXPECT_EQ(saveStatus, kSavedInPart);
    EXPECT_TRUE(QueryIsModified());
    EXPECT_EQ(frame().path(), path);
}

TEST_F(OpenWorkbookTest, AFontGoesToTheTextOfTheSelectedShape) {
    xlsSheet& sheet = frame().getActiveSheet();
    xlsShapeBase& shape = *xlsDrawingList::of(sheet).append(ShapeFactory(kRectangleShape, sheet));
    shape.text.text = "Note";
    frame().selection().selectShape(shape);
    const std::string before = DumpOf(frame().getWorkbook());
    // The size is in points and the font's height in twentieths of a point, so 30 becomes 600.
    ask(EventCode::fontAttributes, FontEvent{.size = 30, .mask = 4});
    EXPECT_EQ(frame().getWorkbook().fonts[shape.text.textRuns.at(0).font].height, 600);
    ask(EventCode::undo);
    EXPECT_EQ(DumpOf(frame().getWorkbook()), before);
}

TEST_F(OpenWorkbookTest, FormatsAreSetReportedAndUndone) {
    frame().selection().select({1, 1}, {2, 2}, {1, 1});
    const std::string before = DumpOf(frame().getWorkbook());
    ask(EventCode::fontAttributes, FontEvent{.size = 30, .mask = 4 | 0x20, .flags = 0x400});
    ask(EventCode::sheetColor, SheetColorEvent{.target = 1, .color = 0x0080FF});
    // The four commands work on the same range and each is a step of its own. The report below has
    // to show the effect of all of them together.
    ask(EventCode::borders, BordersEvent{.styles = 0x222210});
    ask(EventCode::sheetFormat, SheetFormatEvent{.category = 5, .decimalPlaces = 1});
    const VxCellFormatInfo info = getFormatInfo();
    EXPECT_TRUE(info.bold && info.fontSize == 30);
    EXPECT_EQ(info.fillColor, 0x0080FFu);
    EXPECT_EQ(info.borderStyles, 0x222210u);
    // The percent format shows the value times 100 with one decimal place: 42 becomes 4200.0%.
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 2, 1), RefString("4200.0%"));
    EXPECT_GT(frame().getActiveSheet().getRowHeight(1), 600);

    // The first of these cells is in the formatted range and the second is not. Their number
    // formats differ, which is reported as category -1.
    frame().selection().select({1, 2}, {1, 3}, {1, 2});
    EXPECT_EQ(getFormatInfo().number.category, -1);
    EXPECT_EQ(getFormatInfo().borderStyles, 0x1E0020u);
    for (const int32_t style : {1, 2, 3}) {
        ask(EventCode::cellBorders, CellBordersEvent{.mask = 0x402, .style = style, .width = 10});
        // The shift is done before the and, so this takes the four bits from bit 16 upwards. They
        // must follow the style in each round.
        EXPECT_EQ(getFormatInfo().borderStyles >> 16 & 0xF, static_cast<uint32_t>(style));
    }
    frame().selection().select({1, 1}, {2, 2}, {1, 1});
    // Merging keeps the value of the top left cell, so the 42 in B3 goes.
    ask(EventCode::mergeSheetCells);
    EXPECT_FALSE(frame().getActiveSheet().hasValue(2, 1));

    // Everything is undone to the first dump and redone to this one. A step that forgot part of
    // its work would show in one of the two comparisons.
    const std::string after = DumpOf(frame().getWorkbook());
    while (QueryEditStatus() & EditStatus::kCanUndo) ask(EventCode::undo);
    EXPECT_EQ(DumpOf(frame().getWorkbook()), before);
    while (QueryEditStatus() & EditStatus::kCanRedo) ask(EventCode::redo);
    EXPECT_EQ(DumpOf(frame().getWorkbook()), after);

    ask(EventCode::protectSheet);
    // On a protected sheet the command must leave the cells alone.
    ask(EventCode::clearAll);
    EXPECT_TRUE(frame().getActiveSheet().hasValue(1, 1));
}

TEST_F(OpenWorkbookTest, WhatWasCopiedCanBePastedIntoTheNextWorkbook) {
    // The file is not saved in this test, so each workbook opened here is the one first written.
    // What a paste brings can come only from the kept copy.
    const auto openNext = [&] {
        send(EventCode::close);
        open(path.c_str());
        tickUntilIdle();
    };
    // The text is what the app's clipboard holds. If it is that of the last copy, the cells or
    // shapes themselves are pasted, otherwise the text is.
    const auto pasteAt = [&](CellPosition cell, const std::string& text) {
        frame().selection().selectCell(cell);
        ASSERT_TRUE(QueryEditStatus() & EditStatus::kCanPasteCells);
        ask(EventCode::paste, ClipboardEvent{.text = text});
    };
    xlsSheet& sheet = frame().getActiveSheet();
    // B4 is 42 + 1 = 43, the last line of the text below.
    sheet.setFormulaText(3, 1, u"B3+1");
    frame().selection().select({1, 1}, {3, 1}, {1, 1});
    ask(EventCode::fontAttributes, FontEvent{.size = 30, .mask = 4});
    ask(EventCode::copy, ClipboardEvent{});
    const std::string text = "Apples and pears\n42\n43";
    // Opening twice checks that the copy outlives more than the workbook that comes directly after
    // its own.
    openNext();
    openNext();
    pasteAt({10, 3}, text);
    xlsSheet& next = frame().getActiveSheet();
    // From B4 to D13 it is 9 rows down and 2 columns across, so B3 in the formula becomes D12.
    EXPECT_EQ(getFormulaText(next, 12, 3), RefString("D12+1"));
    EXPECT_EQ(getFormulaText(next, 11, 3), RefString())
        << "a reference to another sheet of the other workbook";
    EXPECT_EQ(getDisplayText(next, 11, 3), RefString("42"));
    EXPECT_EQ(next.workbook().getFontOfXF(next.getCellOrEmptyXF(10, 3)).height, 600);
    ask(EventCode::undo);
    EXPECT_FALSE(next.hasValue(12, 3));

    xlsShapeBase& shape = *xlsDrawingList::of(next).append(ShapeFactory(kRectangleShape, next));
    shape.name = "Box";
    frame().selection().selectShape(shape);
    ask(EventCode::copy, ClipboardEvent{});
    openNext();
    pasteAt({1, 1}, "Box");
    EXPECT_EQ(xlsDrawingList::objectsOf(frame().getActiveSheet()).size(), 1u);
    // The copied shape is still kept, but the text is no longer its name. The user has copied
    // something else since, and the text goes into the cell.
    openNext();
    pasteAt({1, 1}, "from elsewhere");
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 1, 1), RefString("from elsewhere"));

    // The formula is stored in the top left cell for both cells of the array. After pasting, the
    // lower cell alone must again be reported as part of an array, and not as a cell of its own.
    const xlsCellRange array(20, 1, 21, 1);
    frame().getActiveSheet().createCellAt(20, 1).setStoredFormula({"FOO(1)", array});
    frame().selection().select(array.topLeft(), array.bottomRight(), array.topLeft());
    ask(EventCode::copy, ClipboardEvent{});
    openNext();
    pasteAt(array.topLeft(), "");
    EXPECT_EQ(checkRange(frame().getActiveSheet(), xlsCellRange(21, 1)), RangeVerdict::partOfArray);
}

TEST_F(OpenWorkbookTest, CopiedObjectsLieInALetterAsTheyDidInTheSheet) {
    impNativeSetTempPath(folder.path());
    xlsSheet& sheet = frame().getActiveSheet();
    std::vector<int32_t> tops;
    // Both shapes span the same columns and are three rows high, beginning at rows 2 and 8. Their
    // tops are noted in twips while the sheet is still open.
    for (const int32_t row : {2, 8}) {
        xlsShapeBase& shape = *xlsDrawingList::of(sheet).append(ShapeFactory(kRectangleShape, sheet));
        ASSERT_TRUE(shape.setAnchorPosition({1, 1.0 * row, 2, row + 3.0}));
        frame().selection().addShape(shape);
        tops.push_back(shape.frameInTwips().y);
    }
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "letter.docx", .screenWidth = 480, .screenHeight = 800});
    ask(EventCode::paste, ClipboardEvent{});

    std::vector<VxPoint> places;
    for (const CFrame& pasted : GetTextDocument(*GetEngineContext())->m_Frames)
        places.push_back(pasted.m_rcFrame.topLeft());
    ASSERT_EQ(places.size(), 2u);
    // The letter chooses where the group of objects begins. What must hold is how they lie to each
    // other: the same left edge and the same distance down.
    EXPECT_EQ(places[0].x, places[1].x);
    EXPECT_EQ(places[1].y - places[0].y, tops[1] - tops[0]);
}

// On its way to a slide and back to a sheet it keeps its file, too.
TEST_F(OpenWorkbookTest, APictureLooksTheSameInAnyDocument) {
    impNativeSetTempPath(folder.path());
    const std::string file = ReadTestFile(KX_TEST_DATA "/image/color.jpg");
    // The bytes are borrowed from the string, which has to live as long as they are used, here to
    // the comparison at the end.
    const auto bytes = SharedBytes::borrowed(BytesOf(file));
    // Looks the picture up in the workbook that is open now. A reference kept from before would
    // point into the closed one.
    const auto pictureOnSheet = [&]() -> xlsShapeImage& {
        return dynamic_cast<xlsShapeImage&>(*xlsDrawingList::objectsOf(frame().getActiveSheet()).back());
    };
    xlsSheet& sheet = frame().getActiveSheet();
    xlsDrawingList::of(sheet).append(xlsShapeImage::fromBytes(sheet, bytes, {2, 1}));
    // Attributes that a plain copy of the image file would lose. The turn and the flip are set
    // apart from them and have to survive both ways, too.
    ImageAttributes look{.crop = {.left = 0.25}, .transparency = 40, .brightness = 20};
    pictureOnSheet().look = look;
    pictureOnSheet().rotation = 30;
    pictureOnSheet().flipHorizontal = true;
    frame().selection().selectShape(pictureOnSheet());
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "deck.pptx", .screenWidth = 480, .screenHeight = 800});
    ask(EventCode::paste, ClipboardEvent{});
    CWpDocument& deck = *GetTextDocument(*GetEngineContext());
    ASSERT_TRUE(deck.m_ObjectSelection.getFirstFrame());
    EXPECT_EQ(getSeenAngle(*deck.m_ObjectSelection.getFirstFrame()), 30);
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    // The file on disk has no picture, so the one found below has come back from the slide.
    open(path.c_str());
    tickUntilIdle();
    ask(EventCode::paste, ClipboardEvent{});
    const xlsShapeImage& back = pictureOnSheet();
    EXPECT_EQ(back.look, look);
    EXPECT_EQ(back.rotation, 30);
    EXPECT_TRUE(back.flipHorizontal);
    // The same bytes show that the JPEG was carried along and not encoded anew, which would lose
    // quality on each way.
    EXPECT_TRUE(std::ranges::equal(frame().getWorkbook().getBlip(back.pictureIndex)->loadData().span(),
                                   bytes.span()));
}

TEST_F(OpenWorkbookTest, AGroupComesFromASlideAsItWasSeenThere) {
    impNativeSetTempPath(folder.path());
    send(EventCode::close);
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "deck.pptx", .screenWidth = 480, .screenHeight = 800});
    CWpDocument& deck = *GetTextDocument(*GetEngineContext());
    std::array<CFrame*, 2> boxes{};
    for (CFrame*& box : boxes) box = insertObject(deck, {ObjectKind::rectangle});
    VxRect beside = boxes[0]->m_rcFrame;
    // With the second box moved by four of its widths, the two span five widths with three of them
    // empty between. This is why the picture is later looked at in fifths.
    boxes[1]->moveTo(beside.offsetBy(4 * beside.width(), 0));
    deck.m_ObjectSelection.clear();
    for (CFrame* box : boxes) deck.m_ObjectSelection.append(box);
    ask(EventCode::groupObjects, NumberEvent{1});
    // The group is turned by a quarter, so the boxes that were side by side now stand one above
    // the other.
    ask(EventCode::rotateObject, NumberEvent{90});
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    open(path.c_str());
    tickUntilIdle();
    ask(EventCode::paste, ClipboardEvent{});
    const auto& objects = xlsDrawingList::objectsOf(frame().getActiveSheet());
    ASSERT_EQ(objects.size(), 1u);
    const auto& picture = dynamic_cast<const xlsShapeImage&>(*objects.back());
    // The turn is already in the pixels. If the picture kept an angle as well, it would be turned
    // twice.
    EXPECT_EQ(picture.rotation, 0);
    EngineBitmap seen;
    ASSERT_TRUE(
        seen.decodeMemory(frame().getWorkbook().getBlip(picture.pictureIndex)->loadData().span(), {}));
    // The gap between the boxes has to be transparent, so there must be a mask, and the checks
    // below read that and not the colours.
    ASSERT_TRUE(seen.mask());
    // Above and below each other now, no longer side by side.
    const auto showsAnythingIn = [&](int32_t column, int32_t row) {
        // Divides the picture into 5 by 5 fields and tells whether the mask has anything in one of
        // them. The boxes fill fields at the top and bottom, and the middle row is the gap.
        const int32_t width = seen.width() / 5, height = seen.height() / 5;
        for (int32_t y = row * height; y < (row + 1) * height; ++y)
            for (int32_t x = column * width; x < (column + 1) * width; ++x)
                if (seen.mask()->row(y)[x] > 0) return true;
        return false;
    };
    EXPECT_TRUE(showsAnythingIn(2, 0) && showsAnythingIn(2, 4));
    EXPECT_FALSE(showsAnythingIn(0, 2) || showsAnythingIn(2, 2) || showsAnythingIn(4, 2));
}

// The app may paste without a text. Then it is what was copied last, in whatever document.
TEST_F(OpenWorkbookTest, TheLastCopyIsPastedInADocumentOfAnotherKind) {
    impNativeSetTempPath(folder.path());
    const auto newLetter = [&] {
        send(EventCode::close);
        ask(EventCode::newDocument,
            NewDocumentEvent{.path = folder / "letter.docx", .screenWidth = 480, .screenHeight = 800});
    };
    const auto copyFromLetter = [&](const char* text) {
        newLetter();
        ask(EventCode::insertText, InsertTextEvent{.text = text, .committed = 1});
        ask(EventCode::selectAll);
        ask(EventCode::copy, ClipboardEvent{});
    };
    // An older copy from a letter. If the paste below took this one, the order of copying would
    // have been lost between the kinds of documents.
    copyFromLetter("old");
    send(EventCode::close);
    open(path.c_str());
    tickUntilIdle();
    frame().selection().select({1, 1}, {3, 1}, {1, 1});
    // The fourth row is in the selection but hidden, so the table in the letter has two rows and
    // not three.
    frame().getActiveSheet().setRowsHidden(3, 3, true);
    ask(EventCode::copy, ClipboardEvent{});
    newLetter();
    ask(EventCode::paste, ClipboardEvent{});
    CWpDocument& letter = *GetTextDocument(*GetEngineContext());
    EXPECT_EQ(ShownText(letter), "@\n|") << "a table of what was seen";
    EXPECT_EQ(TextOf(letter), "\n\nApples and pears\n42\n");

    // The other way round: now the letter has the newest copy, and the cells copied before must
    // not come up again.
    copyFromLetter("new");
    send(EventCode::close);
    open(path.c_str());
    tickUntilIdle();
    frame().selection().selectCell({10, 3});
    EXPECT_TRUE(QueryEditStatus() & EditStatus::kCanPasteCells);
    ask(EventCode::paste, ClipboardEvent{});
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 10, 3), RefString("new"));
}

// Its numbers come along, as the cells that its file names are in another workbook.
TEST_F(OpenWorkbookTest, AChartOfALetterIsAChartOnASheet) {
    impNativeSetTempPath(folder.path());
    send(EventCode::close);
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "letter.docx", .screenWidth = 480, .screenHeight = 800});
    // The values go series by series: Rent has 3 and 5, Food has 4 and 6. Point 0 of series 1 is
    // therefore 4.
    ask(EventCode::textChart, TextChartEvent{.type = 1,
                                             .seriesNames = {"Rent", "Food"},
                                             .itemNames = {"Jan", "Feb"},
                                             .values = {"3", "5", "4", "6"},
                                             .title = "Costs"});
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    open(path.c_str());
    tickUntilIdle();
    frame().selection().selectCell({10, 3});
    ask(EventCode::paste, ClipboardEvent{});

    const auto objects = xlsDrawingList::objectsOf(frame().getActiveSheet());
    ASSERT_EQ(objects.size(), 1u);
    const auto* pasted = chart::xlsChartObject::of(objects.front().get());
    ASSERT_TRUE(pasted);
    // The chart begins at the cell that was selected for the paste.
    EXPECT_EQ(cornersOf(frame().getActiveSheet(), pasted->anchor).topLeft(), CellPosition(10, 3));
    EXPECT_EQ(pasted->getSeriesNameText(1), RefString("Food"));
    EXPECT_EQ(pasted->fillPoint(1, 0).value, xlsOperand(4));
    EXPECT_EQ(pasted->getCategoryValue(1), xlsOperand(RefString("Feb")));
    for (const chart::xlsChartRef& series : pasted->refs)
        for (const chart::xlsSeriesFormula& cells : series.formulas) EXPECT_TRUE(cells.storedText.isEmpty());
}

TEST_F(OpenWorkbookTest, AChartOfASheetIsAChartInALetter) {
    impNativeSetTempPath(folder.path());
    xlsSheet& sheet = frame().getActiveSheet();
    sheet.setCellText(0, 5, RefString("Rent"));
    // Fills E2:F4 with the months and the values 3, 4 and 5, as row + 2 gives. F1 above them holds
    // the name of the series.
    for (int32_t row = 1; const char* month : {"Jan", "Feb", "Mar"}) {
        sheet.setCellText(row, 4, RefString(month));
        sheet.setCellValue(row, 5, row + 2);
        ++row;
    }
    ask(EventCode::insertChart,
        InsertChartEvent{.type = 1, .range = {0, 4, 3, 5}, .seriesIn = 1, .title = "Costs"});
    // The new chart is selected by the command that inserts it, and the copy relies on that.
    ASSERT_EQ(frame().selection().shapes().size(), 1u);
    ask(EventCode::copy, ClipboardEvent{});
    send(EventCode::close);
    ask(EventCode::newDocument,
        NewDocumentEvent{.path = folder / "letter.docx", .screenWidth = 480, .screenHeight = 800});
    ask(EventCode::paste, ClipboardEvent{});

    CWpDocument& letter = *GetTextDocument(*GetEngineContext());
    EXPECT_TRUE(letter.m_ObjectSelection.getFirstFrame()->isInline()) << "it would hide the text";
    const TextChartEvent chart = GetXwpChartData(letter);
    EXPECT_EQ(chart.title, "Costs");
    EXPECT_EQ(chart.seriesNames, std::vector<std::string>{"Rent"});
    EXPECT_EQ(chart.itemNames, (std::vector<std::string>{"Jan", "Feb", "Mar"}));
    EXPECT_EQ(chart.values, (std::vector<std::string>{"3", "4", "5"}));
    const VxGraphicAttributes look = GetXwpGraphicAttrInfo(letter);
    // The chart gets a solid white ground in the letter.
    EXPECT_EQ(look.fillStyle, static_cast<int32_t>(FillKind::solid));
    EXPECT_EQ(look.fillColor, 0xFFFFFFu);
}

TEST_F(OpenWorkbookTest, ClosesThoughMemoryHasNoRoomForWhatWasCopied) {
    constexpr int32_t kLast = 20000;
    // Enough cells that keeping their copy beyond the close needs more than the 256 KB left below.
    for (int32_t row = 0; row <= kLast; ++row) frame().getActiveSheet().setCellValue(row, 4, row);
    frame().selection().select({0, 4}, {kLast, 4}, {0, 4});
    ask(EventCode::copy, ClipboardEvent{});
    {
        constexpr size_t kLittle = 256 << 10;
        // The ceiling is what is in use now plus a little, and it goes back to its old value at
        // the end of the block. Closing must succeed all the same and simply give up the copy.
        const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.blocks + g_HeapAccount.objects + kLittle);
        send(EventCode::close);
    }
    EXPECT_EQ(GetSheetFrame(), nullptr);
    EXPECT_EQ(KeptClipboard(), nullptr);
}

// Whatever a command has done when memory runs out is taken back, and nothing else is lost.
TEST_F(OpenWorkbookTest, ACommandWithoutMemoryFailsAlone) {
    constexpr int32_t kLast = 1500;
    xlsSheet& sheet = frame().getActiveSheet();
    for (int32_t row = 0; row <= kLast; ++row) {
        // The values repeat and are out of order, so sorting has rows to move. The formulas beside
        // them have to move along and come back.
        sheet.setCellValue(row, 4, row * 7 % 100);
        sheet.setFormulaText(row, 5, u"E1+1");
    }
    frame().getWorkbook().recalculate();
    frame().selection().select({0, 4}, {kLast, 5}, {0, 4});
    frame().sortRange = xlsCellRange(0, 4, kLast, 5);
    const std::string before = DumpOf(frame().getWorkbook());
    const std::pair<EventCode, AnyRecord> commands[] = {
        {EventCode::fontAttributes, FontEvent{.mask = 0x20, .flags = 0x400}},
        {EventCode::clearAll, {}},
        {EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = true}},
        {EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = false}},
        {EventCode::shiftCells, SheetInsertEvent{.kind = 0, .insert = true}},
        {EventCode::sort, SortEvent{.ascending = true, .keys = {1}}},
        {EventCode::paste, ClipboardEvent{}},
        {EventCode::cut, ClipboardEvent{}},
        {EventCode::mergeSheetCells, {}},
        {EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true}},
        {EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = false}},
        {EventCode::borders, BordersEvent{.styles = 0x11111111}},
        {EventCode::wrapText, {}},
        {EventCode::sheetFormat, SheetFormatEvent{.category = 2}},
        {EventCode::rowHeight, SheetLinesEvent{.fit = true}},
        {EventCode::showRows, SheetLinesEvent{.value = 0}},
        {EventCode::toggleFilter, {}},
        {EventCode::setComment, CommentEvent{"Cheap"}},
        {EventCode::insertChart, InsertChartEvent{.type = 1, .range = {0, 4, 20, 5}}},
    };
    int32_t failures = 0;
    // The room doubles from 1 KB to 2 MB. Commands run out of memory at different points of their
    // work this way, and the larger ones also succeed.
    for (size_t room = 1 << 10; room <= 1 << 21; room *= 2) {
        for (const auto& [code, record] : commands) {
            // Tells afterwards whether the command has left a step in the history. One that failed
            // must leave none, and an undo then would take back something older.
            const uint64_t step = frame().history.lastStepId();
            // The copy is made before memory is limited, so that it is the paste that is tested.
            // It is made anew each time because cut also fills the clipboard.
            if (code == EventCode::paste) {
                frame().selection().select({0, 4}, {kLast, 5}, {0, 4});
                ask(EventCode::copy, ClipboardEvent{});
                frame().selection().select({3, 5}, {3, 5}, {3, 5});
            }
            SheetActionResult result;
            {
                // Either there is no room at all, or caches have left none on the engine's heap.
                const size_t used = g_HeapAccount.blocks + g_HeapAccount.objects;
                const ScopedValue full(g_HeapAccount.ceiling, used + room);
                const ScopedValue fullHeap(g_HeapAccount.limit, g_HeapAccount.blocks + room / 4);
                // Called directly and not sent, so the status comes back here. The limits end with
                // the block, and undo and the dump have memory again.
                DispatchSheetAction(*GetEngineContext(),
                                    {.code = static_cast<MessageCode>(code), .record = record}, result);
            }
            ASSERT_TRUE(GetSheetFrame() && !Globals().fatalError);
            failures += result.status == kErrorOutOfMemory;
            if (frame().history.lastStepId() != step) undo(frame());
            frame().getWorkbook().recalculateIfAutomatic();
            // The next command has to start from the same selection, whatever this one has
            // selected.
            frame().selection().select({0, 4}, {kLast, 5}, {0, 4});
            ASSERT_TRUE(DumpOf(frame().getWorkbook()) == before) << Number(code) << " with " << room;
        }
    }
    // Without this the test would also pass if the limits never took effect.
    EXPECT_GT(failures, 20);
}

TEST_F(OpenWorkbookTest, ASaveWithoutMemoryLeavesTheFileAndTheWorkbook) {
    const auto save = [&](const std::string& target, size_t room) {
        // The limits hold for this save alone. Reading the file back afterwards needs more than
        // they would allow.
        const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.blocks + g_HeapAccount.objects + room);
        const ScopedValue fullHeap(g_HeapAccount.limit, g_HeapAccount.blocks + room / 4);
        SheetActionResult result;
        DispatchSheetAction(*GetEngineContext(),
                            {.code = MessageCode::save, .record = SaveEvent{.path = target}}, result);
        return result.status;
    };
    const auto contentOf = [](const std::string& file) {
        const auto copy = WorkbookOpen(file);
        copy->loadAllSheets();
        return DumpOf(*copy);
    };
    for (const char* name : {"full.xlsx", "full.xls"}) {
        const std::string target = folder / name;
        int32_t failures = 0;
        for (int32_t row = 0; row < 3000; ++row) frame().getActiveSheet().setCellValue(row, 4, row * 7 % 100);
        // The earlier file, which a save that fails has to leave readable and unchanged.
        ASSERT_TRUE(WorkbookSave(frame().getWorkbook(), target, WorkbookFormat::xls));
        const std::string old = contentOf(target), before = DumpOf(frame().getWorkbook());
        for (size_t room = 1 << 12; room <= 1 << 24; room *= 2) {
            // Gives the workbook a value that the earlier file does not have. As the cell is set
            // directly, noteChange has to mark the workbook as changed.
            frame().getActiveSheet().setCellValue(0, 4, static_cast<double>(room));
            frame().noteChange();
            const int32_t status = save(target, room);
            failures += status != kDone;
            ASSERT_TRUE(GetSheetFrame() && !Globals().fatalError);
            // The mark goes only with a save that is done. If a failed one cleared it, the user
            // would close the workbook and lose the change.
            ASSERT_EQ(frame().isModified(), status != kDone) << room;
            if (status != kDone)
                ASSERT_TRUE(contentOf(target) == old) << name << ' ' << room;
            else
                ASSERT_EQ(WorkbookOpen(target)->getSheet(0)->name(), RefString("Sheet1"));
            // The first success replaces the earlier file, so there is nothing left to compare
            // larger amounts with.
            if (status == kDone) break;
        }
        EXPECT_GT(failures, 1) << name;
        EXPECT_FALSE(frame().isModified()) << name;
        // Row 0 had the value 0, so with it back the workbook must be as before the attempts.
        // Saving has to leave no trace in it.
        frame().getActiveSheet().setCellValue(0, 4, 0);
        EXPECT_TRUE(DumpOf(frame().getWorkbook()) == before) << name;
    }
}

TEST_F(OpenWorkbookTest, ASheetIsInsertedWholeOrNotAtAllAndAlwaysDeleted) {
    constexpr int32_t kLast = 1500;
    xlsSheet& sheet = frame().getActiveSheet();
    for (int32_t row = 0; row <= kLast; ++row) {
        sheet.setCellValue(row, 4, row);
        // The references to other sheets are what an inserted or removed sheet could upset. The
        // last formula is read after each step and must stay the same.
        sheet.setFormulaText(row, 5, u"E1+Sheet2!A1+Sheet3!A1");
    }
    frame().getWorkbook().recalculate();
    const auto editSheets = [&](const EditSheetsEvent& request, size_t room) {
        const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.blocks + g_HeapAccount.objects + room);
        SheetActionResult result;
        DispatchSheetAction(*GetEngineContext(),
                            {.code = static_cast<MessageCode>(EventCode::editSheets), .record = request},
                            result);
        return result.status;
    };
    const auto formula = [&] { return getFormulaText(*frame().getWorkbook().getSheet(0), kLast, 5); };
    const RefString before = formula();
    int32_t failures = 0;
    for (size_t room = 1 << 10; room <= 1 << 20; room *= 2) {
        const int32_t status = editSheets({.name = "Copy", .position = 1, .copy = true}, room);
        ASSERT_TRUE(status == kDone || status == kErrorOutOfMemory) << status;
        // A copy that failed halfway must not remain as an additional sheet.
        ASSERT_EQ(frame().getWorkbook().sheetCount(), status == kDone ? 4 : 3) << room;
        EXPECT_EQ(formula(), before);
        failures += status == kErrorOutOfMemory;
        if (status != kDone) continue;
        // Removing gets just 1 KB, even after a copy that needed much more, and must still
        // succeed. It also brings the count back to three for the next round.
        ASSERT_EQ(editSheets({.action = EditSheetsEvent::Action::remove, .position = 1}, 1 << 10), kDone);
        EXPECT_EQ(formula(), before);
    }
    EXPECT_GT(failures, 3);
}

TEST_F(OpenWorkbookTest, StaysOpenWithoutTheMemoryToPaintIt) {
    frame().getActiveSheet().setCellText(0, 0, "not saved yet");
    frame().selection().select({0, 0}, {200, 5}, {0, 0});
    // The room shrinks by a fifth each time, from 1 MB to about 1 KB. These commands are ticked as
    // well, so painting has to do with what is left.
    for (size_t room = 1 << 20; room >= 1 << 10; room = room * 4 / 5) {
        const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.blocks + g_HeapAccount.objects + room);
        // Two sizes in turn, so that each command has something to change. Whether it succeeds is
        // left open here, but the workbook must stay.
        for (const uint16_t size : {10, 20})
            ask(EventCode::fontAttributes, FontEvent{.size = size, .mask = 4});
        ASSERT_TRUE(GetSheetFrame()) << room;
    }
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 0, 0), RefString("not saved yet"));
}

TEST_F(OpenWorkbookTest, LongHistoriesGiveWayToNewCommands) {
    for (int32_t row = 0; row <= 20000; ++row) frame().getActiveSheet().setCellValue(row, 4, row);
    frame().selection().select({0, 4}, {20000, 4}, {0, 4});
    const auto used = [] { return g_HeapAccount.blocks + g_HeapAccount.objects; };
    const size_t before = used();
    {
        // Ten steps over 20001 cells have to fit below these limits. Older ones must be given up
        // for that, as each new size has to arrive.
        const ScopedValue limit(g_HeapAccount.limit, before + (6 << 20));
        const ScopedValue ceiling(g_HeapAccount.ceiling, before + (10 << 20));
        for (uint16_t size = 10; size < 20; ++size) {
            ask(EventCode::fontAttributes, FontEvent{.size = size, .mask = 4});
            ASSERT_TRUE(GetSheetFrame());
            ASSERT_EQ(getFormatInfo().fontSize, size);
        }
    }
    // Drops the older steps until nothing more can go. One must remain, so that the user can still
    // take back the last command.
    while (frame().history.dropFurthest()) {
    }
    ASSERT_TRUE(frame().history.editToUndo());
    // The last step goes only if the next one needs its memory.
    const size_t room = (used() - before) / 2;
    const ScopedValue full(g_HeapAccount.ceiling, used() + room);
    SheetActionResult result;
    DispatchSheetAction(*GetEngineContext(),
                        {.code = static_cast<MessageCode>(EventCode::fontAttributes),
                         .record = FontEvent{.size = 30, .mask = 4}},
                        result);
    EXPECT_EQ(result.status, kDone);
}

TEST_F(OpenWorkbookTest, UndoBringsDeletedRowsBackWithTheReferencesToThem) {
    // Sheet3 names the cell B3 directly and also within a range. Deleting the row breaks the first
    // reference, so the whole sum shows #REF!.
    frame().getWorkbook().getSheet(2)->setFormulaText(0, 0, u"Sheet1!B3+SUM(Sheet1!B1:B4)");
    frame().getWorkbook().recalculate();
    tap(2, 1);
    const std::string before = DumpOf(frame().getWorkbook());
    ask(EventCode::insertRows, SheetInsertEvent{.kind = 2, .insert = false});
    // Tabs count the visible sheets, so tab 1 is Sheet3.
    EXPECT_EQ(getDisplayText(*frame().getSheetOfTab(1), 0, 0), RefString("#REF!"));
    // A column inserted before B moves the text of B2 to column 2. Two different changes of the
    // references are now to be undone in turn.
    ask(EventCode::insertColumns, SheetInsertEvent{.kind = 1, .insert = true});
    EXPECT_TRUE(frame().getActiveSheet().hasValue(1, 2));
    ask(EventCode::undo);
    ask(EventCode::undo);
    EXPECT_EQ(DumpOf(frame().getWorkbook()), before);
}

TEST_F(OpenWorkbookTest, TellsOnceThatASheetHasMoreThanItShows) {
    const std::string longer = folder / "longer.xlsx";
    const auto pageMoves = [&](const std::string& firstRows, const std::string& secondRows) {
        WriteTestFile(longer, TextOf(PackageOfText(R"(
--- book
<workbook><sheets><sheet name="One" r:id="one"/><sheet name="Two" r:id="two"/></sheets></workbook>
--- one
<worksheet><sheetData>)" + firstRows + R"(</sheetData></worksheet>
--- two
<worksheet><sheetData>)" + secondRows + "</sheetData></worksheet>")
                                         ->readRest()));
        // Taken and thrown away, so that the list below has only the answers to this opening.
        answers();
        open(longer.c_str());
        tickUntilIdle();
        Answers moves = answers();
        // Leaves the answers that contain ":7 ", the ones this test compares.
        std::erase_if(moves, [](const std::string& answer) { return answer.find(":7 ") == answer.npos; });
        return moves;
    };
    // Rows in the file count from 1. Row 65536 is still shown and row 65537 is the first that is
    // not.
    const std::string shown = "<row r='65536'><c><v>1</v></c></row>",
                      beyond = "<row r='65537'><c><v>1</v></c></row>";
    EXPECT_EQ(pageMoves(shown, shown), (Answers{"2:7 1 1/2", "46:7 1 1/2"}));
    EXPECT_EQ(pageMoves(shown, shown + beyond), (Answers{"2:7 1 1/2", "46:7 32 1/2"}));
    // Both sheets have more than they show, but only the first answer says so. In the case before,
    // it was the second sheet that had to tell.
    EXPECT_EQ(pageMoves(shown + beyond, beyond), (Answers{"2:7 16 1/2", "46:7 1 1/2"}));
    SheetActionResult saved;
    DispatchSheetAction(*GetEngineContext(), {.code = MessageCode::save, .record = SaveEvent{.path = longer}},
                        saved);
    // Saving over a file that was not read completely would lose the rest of it, so it is refused.
    EXPECT_EQ(saved.status, kErrorReadInPart);
}

TEST_F(OpenWorkbookTest, SheetsComeMoveAndGo) {
    using enum EditSheetsEvent::Action;
    ask(EventCode::editSheets,
        EditSheetsEvent{.action = insert, .name = "Copy", .position = 2, .copy = true});
    // Pages in the context count from 1, so the copy at position 2 is page 3.
    EXPECT_EQ(GetEngineContext()->currentPage, 3);
    ask(EventCode::editSheets, EditSheetsEvent{.action = move, .position = 2, .target = 1, .destination = 0});
    // "copy" differs from "Copy" only in case, which does not make it another name. The sheet
    // keeps the name Sheet3.
    ask(EventCode::editSheets, EditSheetsEvent{.action = rename, .name = "copy", .position = 2});
    EXPECT_EQ(QuerySheetNames(), (std::vector<std::string>{"Copy", "Sheet1", "Sheet3"}));
    EXPECT_EQ(getDisplayText(frame().getActiveSheet(), 2, 1), RefString("42"));
    // Three removals are asked for and two are done. Sheet2 is hidden, so Sheet3 is the last one
    // that can be shown and has to stay.
    for (int i = 0; i < 3; ++i) ask(EventCode::editSheets, EditSheetsEvent{.action = remove});
    EXPECT_EQ(QuerySheetNames(), std::vector<std::string>{"Sheet3"});
    EXPECT_EQ(Globals().document.pageCount, 1);
}

}  // namespace
}  // namespace kx
