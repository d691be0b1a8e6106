/*
 * Holds the constant table that ties an event of the app to the record type it expects, the state
 * it needs, its message, the worker that executes it in a text document, and the code of its
 * answer. Workers have different parameter lists, so small templates wrap them into functions of
 * one pointer type that a row can store. PackEvent finds a row by event to check and queue the
 * request; the search by message leads from a queued message back to a row. The table is built at
 * compile time and does not change, so lookups share no mutable state.
 */
#include "engine/api/loop/request_table.h"

#include <algorithm>
#include <type_traits>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/protocol/results.h"
#include "engine/viewer/paint_xwp/edit_workers.h"

namespace kx {

namespace {

// ---- Workers take what they need of the message

using Worker = int32_t (*)(EngineContext&, const EngineMessage&);

// Adapts a worker to the type Worker. This general form is declared but not defined, so a worker
// whose parameters match none of the specializations below stops the compilation at the row that
// uses it. Accepted are functions that return int32_t and take the context alone, or the context
// and a const reference to a record or to the whole message. The name must stand for a single
// function: with overloads the compiler cannot deduce the template argument.
template <auto worker>
struct Call;
// For workers that need nothing but the context. The worker is a template argument and not a
// stored pointer, so run calls it directly, and each worker gets a run function of its own.
template <int32_t (*worker)(EngineContext&)>
struct Call<worker> {
    // The message is left unnamed because its content is dropped: a record that the app sent along
    // has no influence on such a worker.
    static int32_t run(EngineContext& context, const EngineMessage&) { return worker(context); }
};
// The compiler deduces Record from the worker's own signature, not from the row. The row's fits
// must therefore name the same type by hand: a worker that takes a FontEvent belongs in a row with
// Is<FontEvent>. Nothing at compile time compares the two, so change them together when a worker
// gets another record. EngineMessage matches here as well, as a special case of Record.
template <typename Record, int32_t (*worker)(EngineContext&, const Record&)>
struct Call<worker> {
    // The worker gets a reference that is meant for the duration of the call. A worker that needs
    // the data after its return must copy it, since the message may be gone by then.
    static int32_t run(EngineContext& context, const EngineMessage& message) {
        // The choice must be made at compile time. With an ordinary if, both calls would have to
        // compile for every Record: a worker that takes a FontEvent would also be called with an
        // EngineMessage, which is a different type. A worker that takes the whole message can read
        // the event number, the code and the dispatcher besides the record.
        if constexpr (std::is_same_v<Record, EngineMessage>)
            return worker(context, message);
        else
            return worker(context, message.record.as<Record>());
    }
};
// The value that a row stores: a pointer to the adapted function. Rows that name the same worker
// share the same pointer, as copy, cut and paste do with XwpClipboardCommand. Run adds nothing
// that tells such rows apart, so a shared worker has to find the difference in the message or its
// record. If it cannot, use RunAs with a command.
template <auto worker>
constexpr Worker Run = Call<worker>::run;

// A worker that does several requests takes which one as its first argument.
template <auto worker, auto command>
struct CallAs;
// The command is fixed in the row and becomes part of the type. Command is deduced from the worker
// and from the argument, and the two must agree exactly: for a worker that takes a bool the row
// has to say true, as an integer 1 would match no specialization and fail to compile.
template <typename Command, int32_t (*worker)(EngineContext&, Command), Command command>
struct CallAs<worker, command> {
    // No record is passed. What the worker learns about the request is the command, for example
    // UndoStep::undo in the row of undo and UndoStep::redo in the row of redo.
    static int32_t run(EngineContext& context, const EngineMessage&) { return worker(context, command); }
};
// For workers that take the record after the command. The order of the parameters is part of the
// match: context, command, record. Here too the record type comes from the worker, and the row's
// fits has to agree with it.
template <typename Command, typename Record, int32_t (*worker)(EngineContext&, Command, const Record&),
          Command command>
struct CallAs<worker, command> {
    static int32_t run(EngineContext& context, const EngineMessage& message) {
        // Unlike Call, this has no branch for EngineMessage: the argument is taken from the record
        // in every case. A worker that wants a command and the whole message would need a further
        // specialization or a function of its own, like Key and Slide below.
        return worker(context, command, message.record.as<Record>());
    }
};
// A pair of worker and command gives a function of its own, so rows with the same worker still
// store different pointers. The table requests show it: insertCells and deleteCells both name
// XwpTableCommand and accept a TableEvent, but one passes TableCommand::insert and the other
// TableCommand::remove. To add such a request, extend the command type and the worker, and add a
// row.
template <auto worker, auto command>
constexpr Worker RunAs = CallAs<worker, command>::run;

// RunAs does not fit here, because XwpKeyMode takes the bare number and not the record that holds
// it. The mode is a template argument, so that KeyMode<CaretKeyMode::extend> can stand in a row
// like any other worker. The rows that use it check for a NumberEvent, which the cast below needs.
// Note that endCaretMark maps to the mode plain.
template <CaretKeyMode mode>
int32_t KeyMode(EngineContext& context, const EngineMessage& message) {
    return XwpKeyMode(context, mode, message.record.as<NumberEvent>().value);
}
// Serves typing, deleting and the caret keys; their rows check for a KeyEvent and ask to draw all
// afterwards. One function is enough, because the worker is told which key it was.
int32_t Key(EngineContext& context, const EngineMessage& message) {
    // The key is derived from the message code, not from the event number. This holds as long as
    // the code has the same number as the event, so a row that names a different message must not
    // use Key.
    return XwpKeyCommand(context, static_cast<EventCode>(message.code), message.record.as<KeyEvent>());
}
// Serves the requests that insert, delete, move or duplicate a slide; their rows check for a
// SlideEvent.
int32_t Slide(EngineContext& context, const EngineMessage& message) {
    // The command comes from the event number, which PackEvent fills from the request itself. In
    // contrast to Key this does not depend on the message code, which matters for duplicateSlide:
    // its row names a message explicitly.
    return ApplySlideCommand(context, static_cast<EventCode>(message.event), message.record.as<SlideEvent>());
}
// The app sends one number, while XwpFrameSize takes a record with both dimensions, so Run cannot
// be used for this row. A value of 1200 becomes a width of 1200 and a height of -1, which fills
// the place of the dimension that the request does not give. The request resizeObject passes a
// complete record instead.
int32_t ObjectWidth(EngineContext& context, const EngineMessage& message) {
    return XwpFrameSize(context, {.width = message.record.as<NumberEvent>().value, .height = -1});
}
// The counterpart for the height: a value of 800 becomes a width of -1 and a height of 800. The
// initializers have to stay in this order, since C++ requires the order in which the members are
// declared.
int32_t ObjectHeight(EngineContext& context, const EngineMessage& message) {
    return XwpFrameSize(context, {.width = -1, .height = message.record.as<NumberEvent>().value});
}

using enum EventCode;

// clang-format off
constexpr Request kRequests[] = {
    // View
    {.event = scrollToPoint, .fits = Is<ScrollEvent>, .needs = Needs::plainView,
     .message = MessageCode::scrollToPoint},
    {.event = rotateTo, .fits = Is<NumberEvent>, .needs = Needs::plainView, .message = MessageCode::rotate},
    {.event = rotateRight, .needs = Needs::plainView, .message = MessageCode::rotate},
    {.event = rotateLeft, .needs = Needs::plainView, .message = MessageCode::rotate},
    {.event = pivotScreen, .fits = Is<ScreenEvent>, .message = MessageCode::changeScreen},
    {.event = captionTicker, .fits = Is<CaptionTickerEvent>, .needs = Needs::plainView,
     .message = MessageCode::captionTicker},
    {.event = showPageMap, .fits = Is<PageMapEvent>, .needs = Needs::plainView,
     .message = MessageCode::pageMap},
    {.event = setPageMap, .fits = Is<PageMapEvent>, .needs = Needs::plainView,
     .message = MessageCode::pageMap},
    {.event = search, .needs = Needs::plainView, .message = MessageCode::search},
    {.event = findWord, .fits = Is<FindWordEvent>, .needs = Needs::plainView,
     .message = MessageCode::findWord},
    {.event = hyperlink, .fits = Is<HyperlinkEvent>, .needs = Needs::plainView,
     .message = MessageCode::hyperlink},
    {.event = changeDisplay, .fits = Is<NumberEvent>, .needs = Needs::document,
     .message = MessageCode::changeDisplay},
    {.event = speechText, .fits = Is<SpeechEvent>, .needs = Needs::document,
     .message = MessageCode::speechText},
    {.event = linkItems, .needs = Needs::document, .message = MessageCode::linkItems},
    {.event = applyBookclip, .fits = Is<BookclipEvent>, .message = MessageCode::bookclip},
    {.event = flick, .fits = Is<FlickEvent>, .needs = Needs::document, .message = MessageCode::flick,
     .answer = ResultCode::scrolled, .sheet = InSheet::answered},
    {.event = lineMark, .fits = Is<LineMarkEvent>, .needs = Needs::document,
     .message = MessageCode::lineMark},

    // Text and drawing objects
    {.event = editMode, .fits = Is<ViewModeEvent>, .needs = Needs::document, .sheet = InSheet::answered},
    {.event = viewMode, .fits = Is<ViewModeEvent>, .needs = Needs::document, .sheet = InSheet::answered},
    {.event = webLayout, .fits = Is<ViewModeEvent>, .needs = Needs::document, .sheet = InSheet::silent},
    {.event = printLayout, .fits = Is<ViewModeEvent>, .needs = Needs::document},
    {.event = refreshMode, .fits = Is<ViewModeEvent>, .needs = Needs::document, .sheet = InSheet::silent},
    {.event = newDocument, .fits = Is<NewDocumentEvent>, .answer = ResultCode::documentCreated,
     .sheet = InSheet::answeredByJob},
    {.event = save, .fits = Is<SaveEvent>, .answer = ResultCode::saved, .sheet = InSheet::answeredByJob},
    {.event = undo, .text = {RunAs<XwpUndoRedo, UndoStep::undo>}, .answer = ResultCode::undone,
     .sheet = InSheet::answered},
    {.event = redo, .text = {RunAs<XwpUndoRedo, UndoStep::redo>}, .answer = ResultCode::redone,
     .sheet = InSheet::answered},
    {.event = alignLeft, .text = {RunAs<XwpAlignment, TextAlignment::left>}, .answer = ResultCode::aligned,
     .sheet = InSheet::answered},
    {.event = alignRight, .text = {RunAs<XwpAlignment, TextAlignment::right>}, .answer = ResultCode::aligned,
     .sheet = InSheet::answered},
    {.event = alignCentre, .text = {RunAs<XwpAlignment, TextAlignment::centre>},
     .answer = ResultCode::aligned, .sheet = InSheet::answered},
    {.event = alignJustified, .text = {RunAs<XwpAlignment, TextAlignment::justified>},
     .answer = ResultCode::aligned, .sheet = InSheet::answered},
    {.event = alignTop, .text = {RunAs<XwpAlignment, TextAlignment::top>}, .answer = ResultCode::aligned,
     .sheet = InSheet::answered},
    {.event = alignMiddle, .text = {RunAs<XwpAlignment, TextAlignment::middle>},
     .answer = ResultCode::aligned, .sheet = InSheet::answered},
    {.event = alignBottom, .text = {RunAs<XwpAlignment, TextAlignment::bottom>},
     .answer = ResultCode::aligned, .sheet = InSheet::answered},
    {.event = sheetKey, .fits = Is<KeyEvent>, .answer = ResultCode::sheetKeyDone, .sheet = InSheet::answered},
    {.event = insertCharacter, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::insertCharacterDone, .sheet = InSheet::answered},
    {.event = overwriteCharacter, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::overwriteCharacterDone},
    {.event = deleteCharacter, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::deleteCharacterDone, .sheet = InSheet::answered},
    {.event = caretUp, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll}, .answer = ResultCode::caretUpDone,
     .sheet = InSheet::answered},
    {.event = caretDown, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretDownDone, .sheet = InSheet::answered},
    {.event = caretLeft, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretLeftDone, .sheet = InSheet::answered},
    {.event = caretRight, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretRightDone, .sheet = InSheet::answered},
    {.event = caretHome, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretHomeDone, .sheet = InSheet::answered},
    {.event = caretEnd, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretEndDone, .sheet = InSheet::answered},
    {.event = caretPageUp, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretPageUpDone, .sheet = InSheet::answered},
    {.event = caretPageDown, .fits = Is<KeyEvent>, .text = {Key, Then::drawAll},
     .answer = ResultCode::caretPageDownDone, .sheet = InSheet::answered},
    {.event = touch, .fits = Is<TouchEvent>, .answer = ResultCode::touchDone, .sheet = InSheet::answered},
    {.event = copy, .fits = Is<ClipboardEvent>, .text = {Run<XwpClipboardCommand>, Then::draw, Reported::never},
     .answer = ResultCode::copied, .sheet = InSheet::answered},
    {.event = cut, .fits = Is<ClipboardEvent>, .text = {Run<XwpClipboardCommand>, Then::draw, Reported::never},
     .answer = ResultCode::cut, .sheet = InSheet::answered},
    {.event = paste, .fits = Is<ClipboardEvent>, .text = {Run<XwpClipboardCommand>, Then::draw, Reported::never},
     .answer = ResultCode::pasted, .sheet = InSheet::answered},
    {.event = selectAll, .text = {Run<XwpSelectAll>}, .answer = ResultCode::selectAllDone,
     .sheet = InSheet::answered},
    {.event = fontAttributes, .fits = Is<FontEvent>, .text = {Run<XwpCharFormat>, Then::drawAll},
     .answer = ResultCode::fontAttributesDone, .sheet = InSheet::answered},
    {.event = fontPreview, .fits = Is<FontEvent>},
    {.event = continuousLayout, .text = {RunAs<XwpContinuousLayout, true>},
     .answer = ResultCode::continuousLayoutDone},
    {.event = singlePageLayout, .text = {RunAs<XwpContinuousLayout, false>},
     .answer = ResultCode::singlePageLayoutDone},
    {.event = objectAttributes, .fits = Is<ObjectAttributesEvent>, .text = {Run<XwpObjectStyle>},
     .answer = ResultCode::objectAttributesDone, .sheet = InSheet::answered},
    {.event = insertLine, .fits = Is<InsertLineEvent>, .text = {Run<XwpInsertLine>},
     .answer = ResultCode::insertLineDone},
    {.event = insertShape, .fits = Is<InsertShapeEvent>, .text = {Run<XwpInsertShapeAt>},
     .answer = ResultCode::insertShapeDone},
    {.event = objectOrder, .fits = Is<NumberEvent>, .text = {Run<XwpObjectOrder>},
     .answer = ResultCode::objectOrderDone},
    {.event = objectPattern, .fits = Is<ObjectPatternEvent>, .text = {Run<XwpObjectPattern>},
     .answer = ResultCode::objectPatternDone},
    {.event = borders, .fits = Is<BordersEvent>, .text = {Run<XwpTableBorderProperties>},
     .answer = ResultCode::bordersDone, .sheet = InSheet::answered},
    {.event = colors, .fits = Is<ColorsEvent>, .text = {Run<XwpTableColour>},
     .answer = ResultCode::colorsDone},
    {.event = editObjectText, .text = {Run<XwpEditFrameText>}, .answer = ResultCode::editObjectTextDone},
    {.event = deleteObject, .text = {Run<XwpDeleteCommand>}, .answer = ResultCode::deleteObjectDone,
     .sheet = InSheet::answered},
    {.event = resizeObject, .fits = Is<ObjectSizeEvent>, .text = {Run<XwpFrameSize>},
     .answer = ResultCode::resizeObjectDone, .sheet = InSheet::answered},
    {.event = invalidateView, .text = {Run<XwpInvalidateView>}, .answer = ResultCode::invalidateViewDone},
    {.event = imageEffects, .fits = Is<ImageEffectsEvent>, .text = {Run<XwpSelectionProperties>},
     .answer = ResultCode::imageEffectsDone},
    {.event = insertShapeAt, .fits = Is<InsertShapeEvent>, .text = {Run<XwpInsertShape>},
     .answer = ResultCode::insertShapeDone},
    {.event = fontAttributesWithUndo, .fits = Is<FontEvent>, .text = {Run<XwpCharFormat>, Then::drawAll},
     .answer = ResultCode::fontAttributesDone, .sheet = InSheet::answered},
    {.event = discardFormatChange, .text = {Run<XwpDiscardFormatChange>}, .sheet = InSheet::silent},
    {.event = objectAttributesWithUndo, .fits = Is<ObjectAttributesEvent>,
     .message = MessageOf(objectAttributes)},
    {.event = bordersWithUndo, .fits = Is<BordersEvent>, .message = MessageOf(borders)},
    {.event = reservedObjectRequest},
    {.event = applyStyle, .fits = Is<NumberEvent>, .text = {Run<XwpApplyStyleByIndex>}},
    {.event = chartStyle, .fits = Is<NumberEvent>, .text = {Run<XwpSetNoteObjectStyle>}},
    {.event = groupObjects, .fits = Is<NumberEvent>, .text = {Run<XwpGroupObjects>}},
    {.event = alignObjects, .fits = Is<NumberEvent>, .text = {Run<XwpAlignObjects>}},
    {.event = selectSeveral, .fits = Is<NumberEvent>, .text = {Run<XwpTapCaretFlag>}},
    {.event = croppingMode, .fits = Is<CroppingModeEvent>, .text = {Run<XwpRotateHandleFlags>}},
    {.event = cellBorders, .fits = Is<CellBordersEvent>, .text = {Run<XwpTableBorders>},
     .sheet = InSheet::silent},
    {.event = rotateObject, .fits = Is<NumberEvent>, .text = {Run<XwpRotateFrame>}},
    {.event = objectWidth, .fits = Is<NumberEvent>, .text = {ObjectWidth}},
    {.event = objectHeight, .fits = Is<NumberEvent>, .text = {ObjectHeight}},
    {.event = pasteSpecial, .fits = Is<ClipboardEvent>, .text = {Run<XwpClipboardCommand>, Then::draw,
     Reported::never}, .answer = ResultCode::pasted, .sheet = InSheet::answered},
    {.event = undoAll, .text = {RunAs<XwpUndoRedo, UndoStep::undoAll>}, .answer = ResultCode::undone},
    {.event = redoAll, .text = {RunAs<XwpUndoRedo, UndoStep::redoAll>}, .answer = ResultCode::redone},
    {.event = insertImage, .fits = Is<ImageEvent>, .text = {Run<XwpInsertPicture>, Then::draw,
     Reported::evenOfFailures}, .answer = ResultCode::insertImageDone, .sheet = InSheet::silent},
    {.event = insertTable, .fits = Is<InsertTableEvent>, .answer = ResultCode::insertTableDone},
    {.event = showCaret, .fits = Is<ShowCaretEvent>, .text = {Run<XwpPageCaret>, Then::drawAll},
     .answer = ResultCode::showCaretDone},
    {.event = leaveCellSelection, .fits = Is<NumberEvent>, .text = {KeyMode<CaretKeyMode::leaveCells>},
     .answer = ResultCode::leaveCellSelectionDone},
    {.event = cellOperation, .fits = Is<NumberEvent>, .text = {KeyMode<CaretKeyMode::cellOperation>},
     .answer = ResultCode::cellOperationDone},
    {.event = extendSelection, .fits = Is<NumberEvent>, .text = {KeyMode<CaretKeyMode::extend>},
     .answer = ResultCode::extendSelectionDone},
    {.event = endCaretMark, .fits = Is<NumberEvent>, .text = {KeyMode<CaretKeyMode::plain>},
     .answer = ResultCode::endCaretMarkDone},
    {.event = tableNavigation, .fits = Is<NumberEvent>, .text = {KeyMode<CaretKeyMode::table>}},
    {.event = bullets, .fits = Is<ListEvent>, .text = {Run<XwpBullets>}},
    {.event = numbering, .fits = Is<ListEvent>, .text = {Run<XwpNumbering>}},
    {.event = redrawEditPage, .text = {Run<ResetWpVisibleArea>}},
    {.event = redrawWithOption, .text = {RunAs<ResetVisibleAreaWithOption, true>}},
    {.event = redrawWithoutOption, .text = {RunAs<ResetVisibleAreaWithOption, false>}},
    {.event = insertCells, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand, TableCommand::insert>}},
    {.event = deleteCells, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand, TableCommand::remove>}},
    {.event = mergeCells, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand, TableCommand::merge>}},
    {.event = splitCells, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand, TableCommand::split>}},
    {.event = indentMore, .text = {RunAs<XwpListLevel, true>}},
    {.event = indentLess, .text = {RunAs<XwpListLevel, false>}},
    {.event = bookmark, .fits = Is<BookmarkNameEvent>, .text = {Run<XwpBookmarkCommand>}},
    {.event = setHyperlink, .fits = Is<SetHyperlinkEvent>, .text = {Run<XwpHyperlinkCommand>}},
    {.event = popupOffset, .fits = Is<PopupOffsetEvent>, .text = {Run<XwpPopupOffset>}},
    {.event = paragraphAttributes, .fits = Is<ParagraphEvent>, .text = {Run<XwpParagraphFormat>}},
    {.event = findText, .fits = Is<FindTextEvent>},
    {.event = dragSelectionHandle, .text = {Run<XwpDragSelectionHandle>, Then::drawAll}},
    {.event = insertText, .fits = Is<InsertTextEvent>, .text = {Run<XwpInsertText>, Then::drawAll}},
    {.event = lineSpacing, .fits = Is<NumberEvent>, .text = {Run<XwpLineSpacingRule>}},
    {.event = pageColumns, .fits = Is<ColumnsEvent>, .text = {Run<XwpSetPageColumns>}},
    {.event = textChart, .fits = Is<TextChartEvent>, .text = {Run<XwpChartCommand>}},
    {.event = paragraphAttributesAlias, .fits = Is<ParagraphEvent>,
     .message = MessageOf(paragraphAttributes)},
    {.event = pageThumbnail, .fits = Is<PageThumbnailEvent>},
    {.event = equalRows, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand, TableCommand::equalRows>}},
    {.event = equalColumns, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand,
     TableCommand::equalColumns>}},
    {.event = equalRowsAndColumns, .fits = Is<TableEvent>, .text = {RunAs<XwpTableCommand,
     TableCommand::equalBoth>}},
    {.event = textWrap, .fits = Is<NumberEvent>, .text = {Run<XwpFrameWrap>}},
    {.event = pageSetup, .fits = Is<PageSetupEvent>, .text = {Run<XwpPageSetup>}},
    {.event = copyFormat, .text = {RunAs<XwpFormatCopy, true>}},
    {.event = pasteFormat, .text = {RunAs<XwpFormatCopy, false>}},
    {.event = toggleMargins, .text = {Run<XwpToggleFitWidth>}},

    // Notes
    {.event = memo, .fits = Is<MemoEvent>},
    {.event = tableStyle, .fits = Is<NumberEvent>, .text = {Run<XwpTableStyle>}},
    {.event = readAloud, .fits = Is<NumberEvent>, .text = {Run<XwpReadAloud>, Then::nothing, Reported::never}},
    {.event = releaseObject, .text = {Run<XwpEndEdit>}},
    {.event = moveNotePages, .fits = Is<NotePagesEvent>, .text = {RunAs<XwpPageCommand, PageCommand::move>}},
    {.event = deleteNotePages, .fits = Is<NotePagesEvent>, .text = {RunAs<XwpPageCommand,
     PageCommand::remove>}},
    {.event = insertNotePage, .fits = Is<NotePagesEvent>, .text = {RunAs<XwpPageCommand,
     PageCommand::insertFilled>}},
    {.event = showDrawingImage, .fits = Is<NumberEvent>, .text = {Run<XwpSetCurrentPageWord>}},
    {.event = insertSignature, .fits = Is<ImageEvent>, .text = {Run<XwpInsertSignature>, Then::draw,
     Reported::evenOfFailures}, .answer = ResultCode::insertSignatureDone},
    {.event = deleteSignature, .fits = Is<NumberEvent>, .text = {Run<XwpDeleteSignature>, Then::draw,
     Reported::evenOfFailures}, .answer = ResultCode::deleteSignatureDone},
    {.event = insertPlainNotePage, .fits = Is<NotePagesEvent>, .text = {RunAs<XwpPageCommand,
     PageCommand::insertPlain>}},
    {.event = duplicateNotePage, .fits = Is<NotePagesEvent>, .text = {RunAs<XwpPageCommand,
     PageCommand::duplicate>}},
    {.event = showGrid, .fits = Is<ShowGridEvent>, .text = {Run<XwpSetWrapOption>}},

    // Spreadsheets
    {.event = sheetColor, .fits = Is<SheetColorEvent>, .sheet = InSheet::answered},
    {.event = sheetAlignment, .fits = Is<SheetAlignmentEvent>, .sheet = InSheet::answered},
    {.event = sheetFormat, .fits = Is<SheetFormatEvent>, .sheet = InSheet::answered},
    {.event = sheetFunction, .fits = Is<NumberEvent>, .sheet = InSheet::answered},
    {.event = recalculate, .sheet = InSheet::answered},
    {.event = editSheets, .fits = Is<EditSheetsEvent>, .sheet = InSheet::answered},
    {.event = freezePanes, .sheet = InSheet::answered},
    {.event = pageBreak, .sheet = InSheet::answered},
    {.event = protectSheet, .sheet = InSheet::answered},
    {.event = shiftCells, .fits = Is<SheetInsertEvent>, .sheet = InSheet::answered},
    {.event = insertRows, .fits = Is<SheetInsertEvent>, .sheet = InSheet::answered},
    {.event = insertColumns, .fits = Is<SheetInsertEvent>, .sheet = InSheet::answered},
    {.event = showRows, .fits = Is<SheetLinesEvent>, .sheet = InSheet::answered},
    {.event = showColumns, .fits = Is<SheetLinesEvent>, .sheet = InSheet::answered},
    {.event = rowHeight, .fits = Is<SheetLinesEvent>, .sheet = InSheet::answered},
    {.event = columnWidth, .fits = Is<SheetLinesEvent>, .sheet = InSheet::answered},
    {.event = clearFormats, .sheet = InSheet::answered},
    {.event = clearContents, .sheet = InSheet::answered},
    {.event = clearAll, .sheet = InSheet::answered},
    {.event = sort, .fits = Is<SortEvent>, .sheet = InSheet::answered},
    {.event = focusSheet, .sheet = InSheet::answered},
    {.event = inputField, .fits = Is<NumberEvent>, .needs = Needs::plainView, .sheet = InSheet::answered},
    {.event = insertChart, .fits = Is<InsertChartEvent>, .sheet = InSheet::answered},
    {.event = mergeSheetCells, .sheet = InSheet::answered},
    {.event = wrapText, .sheet = InSheet::silent},
    {.event = formulaRanges, .fits = Is<NumberEvent>, .needs = Needs::plainView, .sheet = InSheet::silent},
    {.event = toggleFilter, .message = MessageCode::toggleFilter, .answer = ResultCode::toggleFilterDone,
     .sheet = InSheet::answered},
    {.event = filterCommand, .fits = Is<FilterCommandEvent>, .message = MessageCode::filterCommand,
     .sheet = InSheet::silent},
    {.event = chartTitle, .fits = Is<ChartTitleEvent>, .message = MessageCode::chartTitle,
     .sheet = InSheet::answered},
    {.event = chartAxes, .fits = Is<ChartAxesEvent>, .message = MessageCode::chartAxes,
     .sheet = InSheet::answered},
    {.event = chartDataLabels, .fits = Is<ChartDataLabelEvent>, .message = MessageCode::chartDataLabels,
     .sheet = InSheet::answered},
    {.event = chartFont, .fits = Is<ChartFontEvent>, .message = MessageCode::chartFont,
     .sheet = InSheet::answered},
    {.event = setComment, .fits = Is<CommentEvent>, .needs = Needs::plainView,
     .answer = ResultCode::setCommentDone, .sheet = InSheet::answered},
    {.event = deleteComment, .needs = Needs::plainView, .answer = ResultCode::deleteCommentDone,
     .sheet = InSheet::answered},

    // Slides
    {.event = insertSlide, .fits = Is<SlideEvent>, .text = {Slide}},
    {.event = deleteSlide, .fits = Is<SlideEvent>, .text = {Slide}},
    {.event = insertTextBox, .fits = Is<InsertTextBoxEvent>, .text = {Run<InsertObjectAtPoint>}},
    {.event = moveSlideDown, .fits = Is<SlideEvent>, .text = {Slide}},
    {.event = moveSlideUp, .fits = Is<SlideEvent>, .text = {Slide}},
    {.event = moveSlideTo, .fits = Is<SlideEvent>, .text = {Slide}},
    {.event = duplicateSlide, .fits = Is<SlideEvent>, .message = MessageCode::duplicateSlide,
     .text = {Slide}},
    {.event = setSlideNote, .fits = Is<SlideNoteEvent>, .message = MessageCode::setSlideNote,
     .text = {Run<SetSlideNoteFrameText>, Then::nothing}},
    {.event = slideThumbnails, .fits = Is<SlideThumbnailEvent>, .text = {Run<MakeSlideThumbnails>,
     Then::nothing, Reported::never}},
    {.event = slideThumbnailInto, .fits = Is<SlideThumbnailEvent>, .text = {Run<MakeSlideThumbnails>,
     Then::nothing, Reported::never}},
    {.event = slideShow, .fits = Is<SlideThumbnailEvent>},
    {.event = insertSlideWithThumbnail, .fits = Is<SlideThumbnailEvent>, .text = {Run<MakeSlideThumbnails>,
     Then::draw, Reported::never}},
    {.event = cachedSlideThumbnail, .fits = Is<SlideThumbnailEvent>, .text = {Run<MakeSlideThumbnails>,
     Then::nothing, Reported::never}},
    {.event = slideThumbnail, .fits = Is<SlideThumbnailEvent>, .text = {Run<MakeSlideThumbnails>,
     Then::nothing, Reported::never}},

    // Pen and objects of notes
    {.event = penMode, .needs = Needs::document, .text = {Run<SetPenDrawMode>, Then::job, Reported::never}},
    {.event = deleteMarkedObjects, .needs = Needs::document, .text = {Run<XwpDeleteMarkedObjects>, Then::job,
     Reported::never}},
    {.event = toggleNoteOption, .needs = Needs::document, .text = {Run<XwpToggleNoteOption>, Then::job,
     Reported::never}},
    {.event = penColor, .needs = Needs::document, .text = {Run<SetPenColor>, Then::nothing, Reported::never}},
    {.event = penOption, .needs = Needs::document, .text = {Run<SetPenOption>, Then::nothing, Reported::never}},
    {.event = penSize, .needs = Needs::document, .text = {Run<SetPenSize>, Then::nothing, Reported::never}},
    {.event = isHighlightArea, .needs = Needs::document, .text = {Run<VxIsHighlightArea>, Then::nothing,
     Reported::always}, .answer = ResultCode::isHighlightAreaDone},
    {.event = applyLinkRun, .needs = Needs::document, .text = {Run<XwpApplyLinkRun>, Then::job, Reported::never}},
    {.event = removeLinkRun, .needs = Needs::document, .text = {Run<XwpRemoveLinkRun>, Then::job,
     Reported::never}},
    {.event = penPoints, .fits = Is<PenPointsEvent>, .needs = Needs::document, .text = {Run<ForwardPenPoints>,
     Then::draw, Reported::never}},
    {.event = selectLinkRun, .needs = Needs::document, .text = {Run<XwpSelectLinkRun>, Then::job,
     Reported::never}},
    {.event = renewNotePage, .needs = Needs::document, .text = {Run<XwpRenewPage>, Then::job, Reported::never}},
    {.event = searchObjects, .fits = Is<SearchObjectsEvent>, .needs = Needs::document},
    {.event = setObjectText, .fits = Is<ObjectTextEvent>, .needs = Needs::document,
     .text = {Run<XwpSetFrameText>, Then::job, Reported::never}},
    {.event = replaceObjectText, .fits = Is<ObjectTextEvent>, .needs = Needs::document,
     .text = {Run<XwpSetSelectedFrameText>, Then::draw, Reported::always},
     .answer = ResultCode::replaceObjectTextDone},
    {.event = viewPosition, .fits = Is<ViewPositionEvent>, .needs = Needs::document,
     .message = MessageCode::viewPosition, .text = {Run<XwpSetViewPosition>, Then::draw, Reported::always},
     .answer = ResultCode::viewPositionDone},
    {.event = fillNoteFields, .fits = Is<FillNoteFieldsEvent>, .needs = Needs::document,
     .message = MessageCode::fillNoteFields, .text = {Run<XwpFillNoteFields>, Then::draw, Reported::always},
     .answer = ResultCode::fillNoteFieldsDone},
    {.event = insertRecognizedText, .fits = Is<NoteTextEvent>, .needs = Needs::document,
     .message = MessageCode::insertRecognizedText, .text = {Run<XwpInsertTextAtCaret>, Then::draw,
     Reported::always}, .answer = ResultCode::insertRecognizedTextDone},
    {.event = externalUndo, .needs = Needs::document, .message = MessageCode::externalUndo,
     .text = {Run<VxAddExternalUndoObject>, Then::job, Reported::never}},
    {.event = placeCaret, .fits = Is<NotePointEvent>, .needs = Needs::document,
     .message = MessageCode::placeCaret, .text = {Run<XwpPlaceCaretAtPoint>, Then::draw, Reported::always},
     .answer = ResultCode::placeCaretDone},

    // PDF
    {.event = pdfTouch, .fits = Is<PdfPointEvent>, .message = MessageCode::pdfTouch},
    {.event = pdfPress, .fits = Is<PdfPointEvent>, .message = MessageCode::pdfPress},
    {.event = pdfZoomAtPoint, .fits = Is<PdfPointEvent>, .needs = Needs::document,
     .message = MessageCode::pdfZoomAtPoint},
    {.event = goToAnnotation, .fits = Is<AnnotationEvent>, .needs = Needs::document,
     .message = MessageCode::goToAnnotation},
    {.event = goToOutlineItem, .fits = Is<NumberEvent>, .message = MessageCode::goToOutlineItem},
    {.event = showAnnotations, .fits = Is<NumberEvent>, .needs = Needs::document,
     .message = MessageCode::showAnnotations},
};
// clang-format on
static_assert(std::ranges::is_sorted(kRequests, {}, &Request::event));

// One search for both keys: the caller passes the member to compare, and its type has to match
// that of the code. The search is linear, because the table is sorted by event and that order says
// nothing about the messages. The assertion above demands ascending events but accepts equal
// neighbours, so it does not catch two rows for the same event; the second would not be found. A
// new row has to go to the place that its event value gives it.
template <typename Code>
const Request* Find(Code code, Code Request::*field) {
    // The member pointer serves as the projection, so the code is compared with that member of
    // each row until the first match. For events this is the row itself; for messages the position
    // in the table decides which of several rows is found.
    const Request* row = std::ranges::find(kRequests, code, field);
    // The result points into the constant table, so it stays valid for the whole run and nobody
    // has to release it. An unknown code gives null, which callers must test before they use the
    // row.
    return row == std::end(kRequests) ? nullptr : row;
}

}  // namespace

// PackEvent starts here, and answers an event without a row as not applicable. To make a request
// known, it is thus not enough to add an event code; it needs a row as well.
const Request* FindRequest(EventCode event) { return Find(event, &Request::event); }
// Several events may share a message, and then the first row is returned. MessageCode::rotate
// stands in the rows of rotateTo, rotateRight and rotateLeft, and gives that of rotateTo; which
// one the app sent is told by the event number in the message. The same goes for a code that
// PackEvent exchanged: readAloud in a document of pages travels as speechText and leads to the row
// of speechText. So do not take the event, record type or needs of the found row for those of the
// original request.
const Request* FindRequest(MessageCode message) { return Find(message, &Request::message); }

}  // namespace kx
