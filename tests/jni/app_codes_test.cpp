// The numbers that the app has names for (KX.java) are the engine's.

#include <algorithm>

#include "engine/api/loop/end_notifiers.h"
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/editor_info.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/progress_report.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/jni/events/channel_requests.h"
#include "engine/note/note_images.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/model/presentation_loader.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/sheet/chart/edit/chart_options.h"
#include "engine/sheet/edit/auto_sum.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/key_input.h"
#include "engine/sheet/number_format/format_section.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/xwp/cells/cell_format.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/pen.h"
#include "engine/xwp/page/page_format.h"
#include "tests/jni/probe.h"

namespace kx {
namespace {

// Finds the engine's numbers by asking the engine, where a number is not simply a constant. A
// request is found by trying the choices of a native and listening for what it sends, and a place
// in the selection array by sending a report with one value set. Both ways go through the code
// that the app uses, so a change in the order of choices or elements is noticed here even if no
// constant changes.
class AppCodesTest : public ProbeTest {
protected:
    // choiceOf leaves its handler in place when it returns. Without this line, requests of tests
    // that run later in the same process would still end in that handler and not reach the engine.
    ~AppCodesTest() override { SetRequestHandler(nullptr); }

    // The number by which the app chooses this request among those of a native.
    int32_t choiceOf(const char* native, EventCode request) {
        // Static, so that the handler below can write to it without a capture. A lambda with a
        // capture could not be turned into a plain function pointer. The price is that all calls
        // of choiceOf share this one variable, which is why it is emptied before each probe, and
        // that two of them must not run at the same time.
        static std::optional<EventCode> requested;
        // The handler takes the place of the engine's own handling: it notes which request came
        // and answers that it was taken. So no document has to be open, and trying a choice such
        // as deleting a slide or undoing everything changes nothing.
        SetRequestHandler([](const GuiEventRecord& event, Dispatcher) -> int32_t {
            // Should a native send several requests for one choice, the last of them is the one
            // that counts.
            requested = event.code;
            return kRequestTaken;
        });
        // The choices tried are 0 to 9. A native that gets an eleventh choice needs a larger
        // number here, or that choice is reported as not found.
        constexpr int32_t kMostChoices = 10;
        // The search goes upwards and ends at the first hit, so if two choices send the same
        // request, the lower number is the answer.
        for (int32_t choice = 0; choice < kMostChoices; ++choice) {
            // Some numbers may send nothing at all. Without the reset, the request of an earlier
            // probe would still be there: after a search that ended with `undo`, a second search
            // for `undo` would take choice 0 for a hit, though it had sent nothing.
            requested.reset();
            // Only the number is given; the other arguments keep their defaults, since the
            // request's kind is all that is looked at.
            probe(native, {.number = choice});
            // An empty optional is equal to no request, so a choice that sent nothing is passed
            // over without a check of its own.
            if (requested == request) return choice;
        }
        // This notes the failure and goes on, so one lost choice doesn't hide what is wrong with
        // the other numbers. It can also be used in a function that returns a value, which FAIL
        // cannot.
        ADD_FAILURE() << native << " has no choice for " << Number(request);
        // The loop tries nothing below 0, so this can't be mistaken for a choice that was found.
        return -1;
    }

    // Where the app finds a value of the selection: its element of the array is the only one that is set.
    template <typename Set>
    int32_t elementOf(Set set) {
        // A fresh report for each value: one left from an earlier call would bring a second
        // element that is set, and the first of the two would be found.
        SelectionReport report;
        set(report);
        // Called for its effect, not its result: what was heard before is taken away, so that the
        // text read after the event is that of this report alone.
        heard();
        // The report goes out as an event of its own kind, as if something had been selected. The
        // place found is therefore the one the app sees, and not the order of the members in
        // SelectionReport, which may differ.
        BEventProcess({.code = ResultCode::selection, .data = report});
        const std::string array = heard();
        // The commas before the first 1 are as many as the elements before it: in "0,0,1,0" the 1
        // stands at position 4, two commas come before it, and the element is 2. For this, `set`
        // has to give its member the value 1 or true, and the others must be written without a 1.
        return static_cast<int32_t>(std::count(array.begin(), array.begin() + array.find('1'), ','));
    }
};

// Enumerations with a scope don't turn into integers by themselves. The template takes them all,
// and also the difference of two iterators, which is wider than 32 bits on many platforms.
int32_t Code(auto value) { return static_cast<int32_t>(value); }

// The app has one number for where the legend is, while the engine keeps a legend object. So a
// legend is built for each side and the engine's own translation is asked, which keeps a second
// table of these numbers out of the test.
int32_t LegendCode(chart::LegendPosition side) {
    chart::xlsChartLegend legend;
    // Set before the code is asked for, because whether there is a legend and where it lies are
    // two separate settings, and these constants are about one that can be seen.
    legend.setShown(true);
    legend.setPosition(side);
    return chart::LegendCodeOf(legend);
}

// The app's number for a function is its place in the engine's list, counted from 0, so a function
// in third place has the number 2. Putting a new one anywhere but at the end changes the numbers
// of those after it, and this test then fails.
int32_t FunctionCode(std::u16string_view name) {
    // For a name that isn't in the list, `find` gives the end, and the result is the length of the
    // list: one more than the last place, and so no function's number.
    return Code(std::ranges::find(sheet::kAutoSumFunctions, name) - std::begin(sheet::kAutoSumFunctions));
}

// Asks for a paper as a user would name it, by width and then height in millimetres. Letter paper
// is 8.5 by 11 inches, or 215.9 by 279.4 millimetres, so 216 by 279 is rounded and has to be
// recognised all the same. The 100 by 100 of the table is meant to fit no preset and so gives the
// number for other sizes.
int32_t PaperCode(int32_t millimetresWide, int32_t millimetresHigh) {
    // The presets are looked up in twips, 1440 to the inch, so 210 millimetres are about 11906.
    // Both sides go through the same conversion.
    return FindPaperPreset({MillimetresToTwips(millimetresWide), MillimetresToTwips(millimetresHigh)});
}

// The engine translates from the app's code to a preset, and the test needs the way back. It tries
// the codes from 0 upwards until one gives the wanted preset, so where several codes stand for one
// shape, the lowest is returned.
int32_t ShapeCode(int32_t preset) {
    // The highest code that is tried. The loop checks this bound before it asks for the preset, so
    // PresetOfShapeCode is not called with a larger number.
    constexpr int32_t kLastCode = 999;
    int32_t code = 0;
    while (code <= kLastCode && PresetOfShapeCode(code) != preset) ++code;
    // If no code gives the preset, this is 1000, one past the last that was tried. The comparison
    // with the app's constant then fails under the shape's name.
    return code;
}

// The app and the engine are built from different sources, and nothing but this test ties their
// numbers together: if one side renumbers, the other would still build and then ask for the wrong
// thing. The table is filled from the engine's constants, enumerations and answers, and then each
// row is looked for among the constants of the app. A number written out in the table would defeat
// that, because it would stay the same when the engine changes.
TEST_F(AppCodesTest, TheAppAndTheEngineHaveTheSameNumbers) {
    using enum EventCode;
    using chart::ChartType;
    using chart::LabelPosition;
    using chart::LegendPosition;
    using sheet::FormatCategory;
    // These short names each bind one native, so that the rows below read as pairs of a constant
    // and a request. Each use starts a new search from choice 0.
    const auto move = [&](EventCode code) { return choiceOf("IMovePage", code); };
    const auto view = [&](EventCode code) { return choiceOf("ISetViewMode", code); };
    const auto scroll = [&](EventCode code) { return choiceOf("IScroll", code); };
    // Typing, overwriting and deleting a character are choices of one native, so their numbers
    // have to be looked for together, apart from those of the caret.
    const auto type = [&](EventCode code) { return choiceOf("ICharInsert", code); };
    const auto caret = [&](EventCode code) { return choiceOf("ICaretMove", code); };
    // Moving the caret and marking with it are two natives with their own counts, so the same
    // number may mean one thing in Caret and another in Mark.
    const auto mark = [&](EventCode code) { return choiceOf("ICaretMark", code); };
    const auto undoing = [&](EventCode code) { return choiceOf("IRedoUndo", code); };
    // Cut, copy and paste are choices of this native. The kinds of content on the clipboard, in
    // the same group of the table, are constants and are not searched for.
    const auto edit = [&](EventCode code) { return choiceOf("IEditDocument", code); };
    // Alignment has two sets of numbers. For paragraphs the app passes a choice, which is found
    // here; for cells, the CellAlign rows take the number of the request itself. The same request
    // may thus appear in both groups with different values.
    const auto align = [&](EventCode code) { return choiceOf("IParagraphAlign", code); };
    const auto equal = [&](EventCode code) { return choiceOf("ICellEqualWidthHeight", code); };
    // Inserting, deleting and moving slides share one native. The layouts of new slides, also
    // under Slide in the table, are a separate enumeration and may repeat these numbers.
    const auto slide = [&](EventCode code) { return choiceOf("ISlideAddMove", code); };
    const auto clear = [&](EventCode code) { return choiceOf("ISheetClear", code); };
    // The engine has its own order of chart types and translates it for the app, so a cast would
    // give the wrong number here.
    const auto chartType = [](ChartType of) { return chart::AppCodeOf(of); };
    // The engine counts the lines of a cell, while the app passes a set of them, one bit each: the
    // line with number 3 is 8 for the app. Several can then be joined with a bitwise or, which
    // would not work with the plain numbers.
    const auto line = [](CellLine of) { return 1 << of; };
    // Each use sends a whole selection report, so the Points rows depend on how the report is
    // turned into an array. They give places in that array, not values.
    const auto point = [&](auto set) { return elementOf(set); };
    using Report = SelectionReport;

    // Each row has a constant by its full name in the app, group and name with a dot between, and
    // the engine's value for it. Some values are worked out while the table is filled, so natives
    // are called and events sent before the first comparison. A number may appear under several
    // names: sheet::kDone is both Saved.DONE and SheetResult.DONE, so changing it concerns both. A
    // new constant of the app is compared once it has a row here; the order of rows has no effect.
    const std::pair<const char*, int32_t> engine[] = {
        {"Failure.OUT_OF_MEMORY", kErrorOutOfMemory},
        {"Failure.DAMAGED_PRESENTATION", ppt::kErrorDamagedPresentation},
        {"Failure.UNKNOWN_KIND", kErrorUnknownFileKind},
        {"Failure.CANNOT_OPEN", kErrorCannotOpen},
        {"Failure.PASSWORD_NEEDED", kErrorPasswordNeeded},
        {"Failure.CANNOT_CREATE_FILE", kErrorCannotCreateFile},
        {"Failure.CANNOT_WRITE_FILE", kErrorCannotWriteFile},
        {"Failure.WRONG_PASSWORD", kErrorWrongPassword},
        {"Failure.NO_SUCH_PAGE", kErrorNoSuchPage},
        {"Failure.PAGE_NOT_ADDED", kErrorPageNotAdded},
        {"Failure.READ_IN_PART", kErrorReadInPart},
        {"Failure.ENGINE_RUNS", kRequestNotInitialised},
        {"PageMoved.DONE", kStatusWorking},
        {"PageMoved.OPENED_IN_PART", kStatusPictureFailed},
        {"PageMoved.READ_IN_PART", kStatusLoaderShortOfMemory},
        {"Saved.DONE", sheet::kDone},
        {"Saved.IN_PART", sheet::kSavedInPart},
        {"Saved.ENDED", kSaveEnded},
        {"Search.NOTHING", Number(SearchOutcome::nothing)},
        {"Search.FOUND", Number(SearchOutcome::found)},
        {"Search.NOT_FOUND", Number(SearchOutcome::notFound)},
        {"Search.BEGUN", Number(SearchOutcome::begun)},
        {"Search.NO_MORE", Number(SearchOutcome::noMore)},
        {"Search.ENDED", Number(SearchOutcome::ended)},
        {"Search.ON_PAGE", Number(SearchOutcome::onPage)},
        {"Search.REPLACED_ALL", Number(SearchOutcome::replacedAll)},
        {"Search.REPLACED_ONE", Number(SearchOutcome::replacedOne)},
        {"Search.BACKWARD", Code(SearchDirection::backward)},
        {"Search.REPLACE_ONE", Code(SearchEvent::Replace::one)},
        {"Search.REPLACE_ALL", Code(SearchEvent::Replace::all)},
        {"SheetSearch.MATCH_CASE", SheetFindEvent::kMatchCase},
        {"SheetSearch.WHOLE_CELL", SheetFindEvent::kWholeWord},
        {"SheetSearch.BACKWARD", SheetFindEvent::kBackward},
        {"SheetSearch.REPLACE_ALL", SheetFindEvent::kReplaceAll},
        {"SheetSearch.REPLACE_ONE", SheetFindEvent::kReplace},
        {"Progress.LOADING", Code(ProgressKind::load)},
        {"Progress.SAVING", Code(ProgressKind::save)},
        {"Progress.PRINTING", Code(ProgressKind::print)},
        {"Progress.SEARCHING", Code(ProgressKind::search)},
        {"Notice.LAYOUT_CHANGED", kNoticeOfLayout},
        {"Notice.REFUSED", kNoticeOfRefusal},
        {"Notice.RECALCULATED", kNoticeOfRecalculation},
        {"Notice.LEFT_EDGE", kNoticeOfLeftEdge},
        {"Notice.RIGHT_EDGE", kNoticeOfRightEdge},
        {"Notice.TOP_EDGE", kNoticeOfTopEdge},
        {"Notice.BOTTOM_EDGE", kNoticeOfBottomEdge},
        {"SheetResult.NOTHING_DONE", sheet::kNothingDone},
        {"SheetResult.DONE", sheet::kDone},
        {"SheetResult.REFUSED", kSheetRefused},
        {"SheetResult.NO_SUCH_SHEET", kNoSuchSheet},
        {"SheetResult.LAST_SHEET", kLastSheetStays},
        {"SheetResult.PROTECTED", sheet::kSheetIsProtected},
        {"SheetResult.MERGED_CELLS", kHasMergedCells},
        {"SheetResult.ENTRY_STAYS_OPEN", sheet::kEntryStaysOpen},
        {"SheetResult.STILL_READING", kSheetsStillRead},

        {"Kind.PAGES", Code(DocumentKind::pages)},
        {"Kind.TEXT", Code(DocumentKind::text)},
        {"Kind.SHEET", Code(DocumentKind::sheet)},
        {"Kind.SLIDES", Code(DocumentKind::slides)},
        {"FileKind.UNKNOWN", Code(FileFormat::none)},
        {"FileKind.PPT", Code(FileFormat::ppt)},
        {"FileKind.DOC", Code(FileFormat::doc)},
        {"FileKind.XLS", Code(FileFormat::xls)},
        {"FileKind.PDF", Code(FileFormat::pdf)},
        {"FileKind.HTM", Code(FileFormat::htm)},
        {"FileKind.HTML", Code(FileFormat::html)},
        {"FileKind.MHT", Code(FileFormat::mht)},
        {"FileKind.MHTML", Code(FileFormat::mhtml)},
        {"FileKind.SMS", Code(FileFormat::sms)},
        {"FileKind.TXT", Code(FileFormat::plainText)},
        {"FileKind.DOCX", Code(FileFormat::docx)},
        {"FileKind.PPTX", Code(FileFormat::pptx)},
        {"FileKind.XLSX", Code(FileFormat::xlsx)},
        {"FileKind.FIRST_PICTURE", Code(FileFormat::firstPicture)},
        {"FileKind.LAST_PICTURE", Code(FileFormat::lastPicture)},
        {"FileKind.NOTE", Code(FileFormat::note)},
        {"Page.FIRST", move(firstPage)},
        {"Page.PREVIOUS", move(previousPage)},
        {"Page.END_OF_PREVIOUS", move(endOfPreviousPage)},
        {"Page.NEXT", move(nextPage)},
        {"Page.START_OF_NEXT", move(startOfNextPage)},
        {"Page.LAST", move(lastPage)},
        {"Page.NUMBER", move(goToPage)},
        {"View.FIT_WIDTH", view(fitWidth)},
        {"View.FIT_HEIGHT", view(fitHeight)},
        {"View.ACTUAL_SIZE", view(actualSize)},
        {"View.FIT_PAGE", view(fitPage)},
        {"View.PAGE_PICTURE", view(togglePageBitmap)},
        {"Scroll.UP", scroll(scrollUp)},
        {"Scroll.DOWN", scroll(scrollDown)},
        {"Scroll.LEFT", scroll(scrollLeft)},
        {"Scroll.RIGHT", scroll(scrollRight)},
        {"Scroll.TO_START", scroll(scrollToStart)},
        {"Scroll.TO_END", scroll(scrollToEnd)},
        {"Scroll.BY", scroll(scrollBy)},
        {"Gesture.SINGLE", Code(GesturePhase::single)},
        {"Gesture.STEP", Code(GesturePhase::step)},
        {"Gesture.END", Code(GesturePhase::end)},
        {"Thumbnails.END", Code(ThumbnailKind::none)},
        {"Thumbnails.IN_BACKGROUND", Code(ThumbnailKind::inBackground)},
        {"Thumbnails.TWO_PAGES", Code(ThumbnailKind::twoPages)},
        {"Thumbnails.AROUND_CURRENT_PAGE", Code(ThumbnailKind::aroundCurrentPage)},
        {"Thumbnails.FROM_PAGE", Code(ThumbnailKind::fromPage)},
        {"Print.JPEG_FILES", PrintOptions::kJpegFiles},
        {"Print.BITMAPS", PrintOptions::kPixels},
        {"Print.PNG_FILES", PrintOptions::kPngFiles},
        {"Print.TURN_WIDE_PAGES", PrintOptions::kTurnsWidePages},
        {"Paper.SETS_PAPER", PageSetupEvent::kPaper},
        {"Paper.SETS_MARGINS", PageSetupEvent::kMargins},
        {"Paper.SETS_ORIENTATION", PageSetupEvent::kOrientation},
        {"Paper.SETS_COLUMNS", PageSetupEvent::kColumns},
        {"Paper.A3", PaperCode(297, 420)},
        {"Paper.A4", PaperCode(210, 297)},
        {"Paper.A5", PaperCode(148, 210)},
        {"Paper.LETTER", PaperCode(216, 279)},
        {"Paper.OTHER", PaperCode(100, 100)},

        {"Touch.DOWN", Code(TouchEvent::Kind::down)},
        {"Touch.MOVE", Code(TouchEvent::Kind::move)},
        {"Touch.UP", Code(TouchEvent::Kind::up)},
        {"Touch.DOUBLE_TAP", Code(TouchEvent::Kind::select)},
        {"Touch.LONG_PRESS", Code(TouchEvent::Kind::endSelection)},
        {"Touch.CANCEL", Code(TouchEvent::Kind::cancel)},
        {"Key.TAB", sheet::kTabKey},
        {"Key.SHIFT", sheet::kShiftKey},
        {"Key.CONTROL", sheet::kControlKey},
        {"Type.INSERT", type(insertCharacter)},
        {"Type.OVERWRITE", type(overwriteCharacter)},
        {"Type.DELETE", type(deleteCharacter)},
        {"Caret.UP", caret(caretUp)},
        {"Caret.DOWN", caret(caretDown)},
        {"Caret.LEFT", caret(caretLeft)},
        {"Caret.RIGHT", caret(caretRight)},
        {"Caret.HOME", caret(caretHome)},
        {"Caret.END", caret(caretEnd)},
        {"Caret.PAGE_UP", caret(caretPageUp)},
        {"Caret.PAGE_DOWN", caret(caretPageDown)},
        {"Mark.EXTEND_TEXT", mark(extendSelection)},
        {"Mark.MOVE_IN_TABLE", mark(tableNavigation)},
        {"Mark.LEAVE_CELLS", mark(leaveCellSelection)},
        {"Mark.SELECT_CELLS", mark(cellOperation)},
        {"Mark.END", mark(endCaretMark)},
        {"Mark.TABLE", Code(CellOperation::table)},
        {"Mark.ROWS", Code(CellOperation::rows)},
        {"Mark.COLUMNS", Code(CellOperation::columns)},
        {"Mark.CELL", Code(CellOperation::cell)},
        {"Mark.BLOCK", Code(CellOperation::block)},
        {"Undo.REDO", undoing(redo)},
        {"Undo.UNDO", undoing(undo)},
        {"Undo.REDO_ALL", undoing(redoAll)},
        {"Undo.UNDO_ALL", undoing(undoAll)},
        {"Clipboard.CUT", edit(cut)},
        {"Clipboard.COPY", edit(copy)},
        {"Clipboard.PASTE", edit(paste)},
        {"Clipboard.PASTE_CONTENTS", edit(pasteSpecial)},
        {"Clipboard.PLAIN_TEXT", kPlainText},
        {"Clipboard.HTML", kHtml},
        {"Clipboard.OWN", kOwnText},
        {"Clipboard.PICTURE_FILE", kPictureFile},
        {"Clipboard.TEXT", kTextClip},
        {"Clipboard.PICTURE", kPictureClip},
        {"Status.CAN_REDO", EditStatus::kCanRedo},
        {"Status.CAN_UNDO", EditStatus::kCanUndo},
        {"Status.IDLE", EditStatus::kIdle},
        {"Status.MODIFIED", EditStatus::kModified},
        {"Status.IN_TABLE", EditStatus::kInTable},
        {"Status.CAN_PASTE_CELLS", EditStatus::kCanPasteCells},
        {"Status.CELLS_SELECTED", EditStatus::kCellsSelected},
        {"Status.EDITS_TEXT", EditStatus::kEditingText},
        {"Status.HAS_COPIED_FORMAT", EditStatus::kSecondView},
        {"Status.SEVERAL_OBJECTS", EditStatus::kSeveralObjects},
        {"Status.AT_MEMO", EditStatus::kAtField},

        {"Font.SUPERSCRIPT", FontEvent::kSuperscript},
        {"Font.SUBSCRIPT", FontEvent::kSubscript},
        {"Font.IMPRINT", FontEvent::kImprint},
        {"Font.EMBOSS", FontEvent::kEmboss},
        {"Font.OUTLINE", FontEvent::kOutline},
        {"Font.STRIKE_THROUGH", FontEvent::kStrikeThrough},
        {"Font.UNDERLINE", FontEvent::kUnderline},
        {"Font.ITALIC", FontEvent::kItalic},
        {"Font.BOLD", FontEvent::kBold},
        {"Font.SETS_FONT", FontEvent::kSetsFont},
        {"Font.SETS_SIZE", FontEvent::kSetsSize},
        {"Font.SETS_BOLD", FontEvent::kSetsBold},
        {"Font.SETS_ITALIC", FontEvent::kSetsItalic},
        {"Font.SETS_UNDERLINE", FontEvent::kSetsUnderline},
        {"Font.SETS_STRIKE_THROUGH", FontEvent::kSetsStrikeThrough},
        {"Font.SETS_OUTLINE", FontEvent::kSetsOutline},
        {"Font.SETS_SUBSCRIPT", FontEvent::kSetsSubscript},
        {"Font.SETS_SUPERSCRIPT", FontEvent::kSetsSuperscript},
        {"Font.SETS_TEXT_COLOR", FontEvent::kSetsTextColor},
        {"Font.SETS_HIGHLIGHT", FontEvent::kSetsHighlight},
        {"Font.SETS_EMBOSS", FontEvent::kSetsEmboss},
        {"Font.SETS_IMPRINT", FontEvent::kSetsImprint},
        {"Align.LEFT", align(alignLeft)},
        {"Align.RIGHT", align(alignRight)},
        {"Align.CENTRE", align(alignCentre)},
        {"Align.JUSTIFIED", align(alignJustified)},
        {"Align.TOP", align(alignTop)},
        {"Align.MIDDLE", align(alignMiddle)},
        {"Align.BOTTOM", align(alignBottom)},
        {"Paragraph.SETS_ALIGNMENT", kMaskAlign},
        {"Paragraph.SETS_LINE_SPACING", kMaskLineSpacing},
        {"Paragraph.SETS_SPACE_BEFORE", kMaskSpaceBefore},
        {"Paragraph.SETS_FIRST_LINE", kMaskFirstIndent},
        {"Paragraph.SETS_LEFT_MARGIN", kMaskLeftIndent},
        {"Paragraph.SETS_RIGHT_MARGIN", kMaskRightIndent},
        {"Paragraph.SETS_VERTICAL_ALIGNMENT", kMaskVertAlign},
        {"Paragraph.SETS_SPACE_AFTER", kMaskSpaceAfter},
        {"Paragraph.SETS_DIRECTION", kMaskRightToLeft},
        {"Paragraph.SETS_TEXT_FLOW", kMaskTextFlow},
        {"Paragraph.POINTS_MORE", Code(LineRule::add)},
        {"Paragraph.PERCENT", Code(LineRule::percent)},
        {"Paragraph.EXACT", Code(LineRule::exact)},
        {"Paragraph.AT_LEAST", Code(LineRule::atLeast)},
        {"Paragraph.NO_LIST", kNoList},
        {"Place.ADD_BOOKMARK", kAddBookmark},
        {"Place.GO_TO_BOOKMARK", kGoToBookmark},
        {"Place.DELETE_BOOKMARK", kDeleteBookmark},
        {"Place.SHOW_MEMOS", kShowMemos},
        {"Place.CURRENT_MEMO", kCurrentMemo},
        {"Place.NEXT_MEMO", kNextMemo},

        {"Table.LEFT", Code(InsertSide::left)},
        {"Table.RIGHT", Code(InsertSide::right)},
        {"Table.ABOVE", Code(InsertSide::above)},
        {"Table.BELOW", Code(InsertSide::below)},
        {"Table.ROWS", Code(Band::rows)},
        {"Table.COLUMNS", Code(Band::columns)},
        {"Table.EQUAL_ROWS", equal(equalRows)},
        {"Table.EQUAL_COLUMNS", equal(equalColumns)},
        {"Table.EQUAL_BOTH", equal(equalRowsAndColumns)},
        {"TableStatus.CARET_IN_CELL", kCaretInCell},
        {"TableStatus.DELETE_COLUMNS", kDeleteColumns},
        {"TableStatus.DELETE_ROWS", kDeleteRows},
        {"TableStatus.MERGE", kMergeCells},
        {"TableStatus.CELLS_SELECTED", kCellsSelected},
        {"TableStatus.INSERT", kInsertLines},
        {"TableStatus.EQUAL_COLUMNS", kEqualColumns},
        {"TableStatus.EQUAL_ROWS", kEqualRows},
        {"Border.LEFT", line(kLeftLine)},
        {"Border.TOP", line(kTopLine)},
        {"Border.RIGHT", line(kRightLine)},
        {"Border.BOTTOM", line(kBottomLine)},
        {"Border.INNER_VERTICAL", line(kInnerVertical)},
        {"Border.INNER_HORIZONTAL", line(kInnerHorizontal)},
        {"Border.DOWN_DIAGONAL", line(kDownDiagonal)},
        {"Border.UP_DIAGONAL", line(kUpDiagonal)},
        {"Border.SETS_FILL", kSetsCellFill},
        {"Border.SETS_COLOR", kSetsLineColor},
        {"Border.SETS_STYLE", kSetsLineStyle},
        {"Border.NAMES_LINES", kNamesLines},
        {"Line.NONE", kLineNone},
        {"Line.THIN", kLineThin},
        {"Line.WIDE", kLineWide},
        {"Line.DASHED", kLineDashed},
        {"Line.DOTTED", kLineDotted},
        {"Line.DASH_DOT", kLineDashDot},
        {"Line.DASH_DOT_DOT", kLineDashDotDot},
        {"Line.MIXED", kLineMixed},
        {"Line.SOLID", kLineSolid},
        {"Line.ARROW_AT_START", kArrowAtStart},
        {"Line.ARROW_AT_END", kArrowAtEnd},
        {"Line.ARROWS_AT_BOTH", kArrowsAtBoth},
        {"Line.TRIANGLE", kArrowTriangle},
        {"Line.STEALTH", kArrowStealth},
        {"Line.DIAMOND", kArrowDiamond},
        {"Line.OVAL", kArrowOval},

        {"ObjectType.NONE", Code(VxObjectType::none)},
        {"ObjectType.CELLS", Code(VxObjectType::cells)},
        {"ObjectType.TABLE", Code(VxObjectType::table)},
        {"ObjectType.PICTURE", Code(VxObjectType::picture)},
        {"ObjectType.SHAPE", Code(VxObjectType::shape)},
        {"ObjectType.TEXT_BOX", Code(VxObjectType::textBox)},
        {"ObjectType.CHART", Code(VxObjectType::chart)},
        {"ObjectType.LINE", Code(VxObjectType::line)},
        {"ObjectType.GROUP", Code(VxObjectType::group)},
        {"ObjectType.EMPTY_PICTURE", Code(VxObjectType::markedPicture)},
        {"Shape.LINE", kFirstLineCode},
        {"Shape.ARROW", kFirstLineCode + 1},
        {"Shape.DOUBLE_ARROW", kFirstLineCode + 2},
        {"Shape.RECTANGLE", ShapeCode(msosptRectangle)},
        {"Shape.DIAMOND", ShapeCode(msosptDiamond)},
        {"Shape.ROUNDED_RECTANGLE", ShapeCode(msosptRoundRectangle)},
        {"Shape.ELLIPSE", ShapeCode(msosptEllipse)},
        {"Shape.TRIANGLE", ShapeCode(msosptIsocelesTriangle)},
        {"Shape.HEART", ShapeCode(msosptHeart)},
        {"Shape.RIGHT_ARROW", ShapeCode(msosptArrow)},
        {"Shape.LEFT_ARROW", ShapeCode(msosptLeftArrow)},
        {"Shape.UP_ARROW", ShapeCode(msosptUpArrow)},
        {"Shape.DOWN_ARROW", ShapeCode(msosptDownArrow)},
        {"Shape.STAR", ShapeCode(msosptStar)},
        {"Shape.SPEECH_BUBBLE", ShapeCode(msosptWedgeRectCallout)},
        {"Look.SETS_FILL", ObjectAttributesEvent::kFillColor},
        {"Look.NO_FILL", ObjectAttributesEvent::kNoFill},
        {"Look.SETS_LINE_COLOR", ObjectAttributesEvent::kLineColor},
        {"Look.SETS_LINE_WIDTH", ObjectAttributesEvent::kLineWidth},
        {"Look.SETS_DASH", ObjectAttributesEvent::kDash},
        {"Look.SETS_SIZE", ObjectAttributesEvent::kSize},
        {"Look.SETS_START_ARROW", ObjectAttributesEvent::kStartArrow},
        {"Look.SETS_END_ARROW", ObjectAttributesEvent::kEndArrow},
        {"Look.SETS_TRANSPARENCY", ObjectAttributesEvent::kTransparency},
        {"Look.FILL", kColorOfFill},
        {"Look.LINES", kColorOfLines},
        {"Effect.SETS_TRANSPARENCY", kSetsTransparency},
        {"Effect.SETS_BRIGHTNESS", kSetsBrightness},
        {"Effect.SETS_CONTRAST", kSetsContrast},
        {"Effect.SETS_MIRROR", kSetsMirror},
        {"Effect.SETS_FLIP", kSetsFlip},
        {"Wrap.BEFORE_TEXT", Code(TextWrap::beforeText)},
        {"Wrap.IN_LINE", Code(TextWrap::inLine)},
        {"Wrap.TOP_AND_BOTTOM", Code(TextWrap::topAndBottom)},
        {"Wrap.SQUARE", Code(TextWrap::square)},
        {"Wrap.BEHIND_TEXT", Code(TextWrap::behindText)},
        {"Arrange.FORWARD", kForward},
        {"Arrange.BACKWARD", kBackward},
        {"Arrange.TO_FRONT", kToFront},
        {"Arrange.TO_BACK", kToBack},
        {"Arrange.GROUP", kGroup},
        {"Arrange.UNGROUP", kUngroup},
        {"Arrange.LEFT", Code(ObjectAlignment::left)},
        {"Arrange.CENTRE", Code(ObjectAlignment::centre)},
        {"Arrange.RIGHT", Code(ObjectAlignment::right)},
        {"Arrange.TOP", Code(ObjectAlignment::top)},
        {"Arrange.MIDDLE", Code(ObjectAlignment::middle)},
        {"Arrange.BOTTOM", Code(ObjectAlignment::bottom)},
        {"Arrange.SPREAD_ACROSS", Code(ObjectAlignment::spreadAcross)},
        {"Arrange.SPREAD_DOWN", Code(ObjectAlignment::spreadDown)},
        {"Picture.NEW_OBJECT", Code(ImageEvent::Target::frame)},
        {"Picture.PAGE_BACKGROUND", Code(ImageEvent::Target::pageBackground)},
        {"Picture.PAGE_FOREGROUND", Code(ImageEvent::Target::pageForeground)},
        {"Picture.SELECTED_OBJECT", Code(ImageEvent::Target::byId)},
        {"Pen.OFF", Code(PenMode::off)},
        {"Pen.DRAW", Code(PenMode::draw)},
        {"Pen.SELECT_STROKES", Code(PenMode::selectStrokes)},
        {"Pen.SELECT_TEXT", Code(PenMode::selectText)},
        {"Points.HAS_OBJECT", point([](Report& r) { r.objectMode = true; })},
        {"Points.LEFT", point([](Report& r) { r.rectangle.left = 1; })},
        {"Points.TOP", point([](Report& r) { r.rectangle.top = 1; })},
        {"Points.RIGHT", point([](Report& r) { r.rectangle.right = 1; })},
        {"Points.BOTTOM", point([](Report& r) { r.rectangle.bottom = 1; })},
        {"Points.ROTATION", point([](Report& r) { r.rotation = 1; })},
        {"Points.WIDTH", point([](Report& r) { r.width = 1; })},
        {"Points.HEIGHT", point([](Report& r) { r.height = 1; })},
        {"Points.TYPE", point([](Report& r) { r.kind = 1; })},
        {"Points.DRAG", point([](Report& r) { r.secondaryKind = 1; })},
        {"Points.DRAG_LEFT", point([](Report& r) { r.secondaryRectangle.left = 1; })},
        {"Points.DRAG_TOP", point([](Report& r) { r.secondaryRectangle.top = 1; })},
        {"Points.DRAG_RIGHT", point([](Report& r) { r.secondaryRectangle.right = 1; })},
        {"Points.DRAG_BOTTOM", point([](Report& r) { r.secondaryRectangle.bottom = 1; })},
        {"Points.DRAG_ROTATION", point([](Report& r) { r.dragAngle = 1; })},
        {"Points.OBJECT_ID", point([](Report& r) { r.objectId = 1; })},
        {"Points.CAN_TURN", point([](Report& r) { r.canRotate = true; })},
        {"Points.CAN_RESIZE", point([](Report& r) { r.canResize = true; })},
        {"Points.HANDLE_COUNT", point([](Report& r) { r.handleCount = 1; })},
        {"Points.FIRST_HANDLE", point([](Report& r) { r.handles[0].x = 1; })},

        {"NoteObject.VIDEO", kVideoObject},
        {"NoteObject.CLIP_ART", kClipArtObject},
        {"NoteObject.SIGNATURE", kSignatureObject},
        {"NoteObject.FIXED_ORDER", kFixedOrderObject},
        {"NoteObject.CORNER_HANDLES", kCornerHandlesObject},
        {"NoteObject.START_TIME", kStartTimeObject},
        {"NoteObject.END_TIME", kEndTimeObject},
        {"ObjectSearch.TAG", Code(SearchObjectsEvent::Mode::tags)},
        {"ObjectSearch.FAVORITE", Code(SearchObjectsEvent::Mode::marked)},
        {"ObjectSearch.TYPE", Code(SearchObjectsEvent::Mode::type)},
        {"ObjectSearch.NAME", Code(SearchObjectsEvent::Mode::name)},
        {"ObjectSearch.CLIP_ART", Code(SearchObjectsEvent::Mode::clipArt)},
        {"NoteImage.COVER", NoteImageRequest::kCover},
        {"NoteImage.CAPTURE", NoteImageRequest::kCapture},
        {"NoteImage.THUMBNAIL", NoteImageRequest::kThumbnail},

        {"Slide.DUPLICATE", slide(duplicateSlide)},
        {"Slide.INSERT", slide(insertSlide)},
        {"Slide.DELETE", slide(deleteSlide)},
        {"Slide.DOWN", slide(moveSlideDown)},
        {"Slide.UP", slide(moveSlideUp)},
        {"Slide.MOVE_TO", slide(moveSlideTo)},
        {"Slide.BLANK", Code(ppt::NewLayout::blank)},
        {"Slide.TITLE_SLIDE", Code(ppt::NewLayout::titleSlide)},
        {"Slide.TITLE", Code(ppt::NewLayout::titleOnly)},
        {"Slide.TITLE_AND_TEXT", Code(ppt::NewLayout::titleBody)},
        {"Slide.TWO_TEXTS", Code(ppt::NewLayout::twoBodies)},
        {"Slide.TEXT", Code(ppt::NewLayout::bodyOnly)},
        {"Slide.TEXT_AND_PICTURE", Code(ppt::NewLayout::bodyAndPicture)},
        {"Slide.TITLE_AND_PICTURE", Code(ppt::NewLayout::titlePicture)},

        {"Sheet.INSERT", Code(EditSheetsEvent::Action::insert)},
        {"Sheet.DELETE", Code(EditSheetsEvent::Action::remove)},
        {"Sheet.RENAME", Code(EditSheetsEvent::Action::rename)},
        {"Sheet.MOVE", Code(EditSheetsEvent::Action::move)},
        {"Cells.SIDEWAYS", Code(sheet::CellShift::sideways)},
        {"Cells.DOWNWARDS", Code(sheet::CellShift::downwards)},
        {"Cells.WHOLE_ROWS", Code(sheet::CellShift::wholeRows)},
        {"Cells.WHOLE_COLUMNS", Code(sheet::CellShift::wholeColumns)},
        {"Cells.CLEAR_FORMATS", clear(clearFormats)},
        {"Cells.CLEAR_CONTENTS", clear(clearContents)},
        {"Cells.CLEAR_ALL", clear(clearAll)},
        {"Cells.ONE_VALUE", kOneValue},
        {"Cells.SEVERAL_VALUES", kSeveralValues},
        {"Entry.ENTER", Code(sheet::FieldAction::enter)},
        {"Entry.CANCEL", Code(sheet::FieldAction::cancel)},
        {"Entry.DOWN", Code(sheet::FieldAction::enterDown)},
        {"Entry.UP", Code(sheet::FieldAction::enterUp)},
        {"Entry.RIGHT", Code(sheet::FieldAction::enterRight)},
        {"Entry.LEFT", Code(sheet::FieldAction::enterLeft)},
        {"Function.SUM", FunctionCode(u"SUM")},
        {"Function.MAX", FunctionCode(u"MAX")},
        {"Function.MIN", FunctionCode(u"MIN")},
        {"Function.AVERAGE", FunctionCode(u"AVERAGE")},
        {"Function.COUNT", FunctionCode(u"COUNT")},
        {"Number.GENERAL", Code(FormatCategory::general)},
        {"Number.NUMBER", Code(FormatCategory::number)},
        {"Number.CURRENCY", Code(FormatCategory::currency)},
        {"Number.DATE", Code(FormatCategory::date)},
        {"Number.TIME", Code(FormatCategory::time)},
        {"Number.PERCENT", Code(FormatCategory::percent)},
        {"Number.FRACTION", Code(FormatCategory::fraction)},
        {"Number.SCIENTIFIC", Code(FormatCategory::scientific)},
        {"Number.TEXT", Code(FormatCategory::text)},
        {"Number.NO_CURRENCY", kNoCurrency},
        {"Number.WON", kWon},
        {"Number.DOLLAR", kDollar},
        {"Number.POUND", kPound},
        {"Number.EURO", kEuro},
        {"Number.YEN", kYen},
        {"Number.YUAN", kYuan},
        {"Number.RED_IN_PARENTHESES", kRedInParentheses},
        {"Number.IN_PARENTHESES", kInParentheses},
        {"Number.RED", kRed},
        {"Number.MINUS", kMinus},
        {"Number.RED_MINUS", kRedMinus},
        {"CellAlign.LEFT", Number(alignLeft)},
        {"CellAlign.CENTRE", Number(alignCentre)},
        {"CellAlign.RIGHT", Number(alignRight)},
        {"CellAlign.JUSTIFIED", Number(alignJustified)},
        {"CellAlign.TOP", Number(alignTop)},
        {"CellAlign.MIDDLE", Number(alignMiddle)},
        {"CellAlign.BOTTOM", Number(alignBottom)},
        {"Chart.COLUMN", chartType(ChartType::column)},
        {"Chart.BAR", chartType(ChartType::bar)},
        {"Chart.PIE", chartType(ChartType::pie)},
        {"Chart.LINE", chartType(ChartType::line)},
        {"Chart.SCATTER", chartType(ChartType::scatter)},
        {"Chart.AREA", chartType(ChartType::area)},
        {"Chart.DOUGHNUT", chartType(ChartType::doughnut)},
        {"Chart.RADAR", chartType(ChartType::radar)},
        {"Chart.SURFACE", chartType(ChartType::surface)},
        {"Chart.BUBBLE", chartType(ChartType::bubble)},
        {"Chart.STOCK", chartType(ChartType::stock)},
        {"Chart.SERIES_IN_ROWS", kSeriesInRows},
        {"Chart.SERIES_IN_COLUMNS", kSeriesInColumns},
        {"Chart.LEGEND_LEFT", LegendCode(LegendPosition::left)},
        {"Chart.LEGEND_TOP", LegendCode(LegendPosition::top)},
        {"Chart.LEGEND_RIGHT", LegendCode(LegendPosition::right)},
        {"Chart.LEGEND_BOTTOM", LegendCode(LegendPosition::bottom)},
        {"Chart.LEGEND_IN_CORNER", LegendCode(LegendPosition::corner)},
        {"Chart.AXIS_LINE", kAxisLine},
        {"Chart.AXIS_LABELS", kAxisLabels},
        {"Chart.AXIS_TITLE", kAxisTitle},
        {"Chart.CHANGES_TYPE", DocumentChart::kKind},
        {"Chart.CHANGES_TITLE", DocumentChart::kTitle},
        {"Chart.CHANGES_X_TITLE", DocumentChart::kCategoryTitle},
        {"Chart.CHANGES_Y_TITLE", DocumentChart::kValueTitle},
        {"Chart.CHANGES_LEGEND", DocumentChart::kLegend},
        {"Chart.CHANGES_DATA", DocumentChart::kData},
        {"ChartLabels.OUTSIDE_END", Code(LabelPosition::outsideEnd)},
        {"ChartLabels.INSIDE_END", Code(LabelPosition::insideEnd)},
        {"ChartLabels.CENTRE", Code(LabelPosition::centre)},
        {"ChartLabels.INSIDE_BASE", Code(LabelPosition::insideBase)},
        {"ChartLabels.ABOVE", Code(LabelPosition::above)},
        {"ChartLabels.BELOW", Code(LabelPosition::below)},
        {"ChartLabels.LEFT", Code(LabelPosition::left)},
        {"ChartLabels.RIGHT", Code(LabelPosition::right)},
        {"ChartLabels.BEST_FIT", Code(LabelPosition::bestFit)},
        {"ChartLabels.USUAL", chart::kLabelsShown},
        {"ChartLabels.OF_STACKS", chart::kInStacks},
        {"ChartLabels.OF_COLUMNS", chart::kOnColumns},
        {"ChartLabels.OF_PIES", chart::kOnPies},
        {"ChartLabels.OF_POINTS", chart::kAroundPoints},
        {"ChartLabels.OF_OTHERS", chart::kOnOrOff},
    };
    // Fetched once, after the table is filled and before the loop. Each string holds a name, an
    // equals sign and a number, the form in which the rows are put together below.
    const std::vector<std::string> app = constants();
    for (const auto& [name, code] : engine) {
        // Name and number are joined into one text, so a single search checks both: a row of
        // "Border.LEFT" with the value 1 becomes "Border.LEFT=1".
        const std::string constant = std::string(name) + "=" + std::to_string(code);
        // Exactly one, since none means that the app lacks the name or gives it another number,
        // and two would mean that the list names it twice. The message shows the line that the
        // engine expects, and the loop goes on, so one run lists every number that differs.
        EXPECT_EQ(std::ranges::count(app, constant), 1) << constant;
    }
}

}  // namespace
}  // namespace kx
