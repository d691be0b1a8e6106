// The editing requests to word-processor documents, notes and slides. Each worker executes one request on the
// open document, and returns a value above 0 if it has changed something. The caller redraws the view and
// notifies the app (api/loop/edit_dispatch.cpp).
#pragma once

#include <cstdint>
#include <optional>

#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"
#include "engine/xwp/edit/caret.h"

namespace kx {

enum class Repaint : uint8_t;
struct MemoResult;
struct EngineContext;

// Repaints the view after an edit. The pictures of slides are dropped unless the edit has done that.
enum class SlideImages : uint8_t { dropped, kept };
void RepaintXwpView(EngineContext& context, SlideImages images = SlideImages::dropped);

// ---- Text and keys
int32_t XwpInsertText(EngineContext& context, const InsertTextEvent& text);
int32_t XwpKeyCommand(EngineContext& context, EventCode key, const KeyEvent& event);
// Returns what must be painted again: nothing, or the whole view unless only the caret has moved.
Repaint XwpTouchEvent(EngineContext& context, const TouchEvent& touch);
enum class UndoStep : uint8_t { undo, redo, undoAll, redoAll };
int32_t XwpUndoRedo(EngineContext& context, UndoStep step);
int32_t XwpDiscardFormatChange(EngineContext& context);
int32_t XwpEndEdit(EngineContext& context);
int32_t XwpPlaceCaretAtPoint(EngineContext& context, const NotePointEvent& place);
int32_t XwpInsertTextAtCaret(EngineContext& context, const NoteTextEvent& text);
int32_t XwpDragSelectionHandle(EngineContext& context, const TouchEvent& handle);
int32_t XwpPageCaret(EngineContext& context, const ShowCaretEvent& caret);
int32_t XwpSelectAll(EngineContext& context);

// ---- Find, links, bookmarks and styles
SearchOutcome XwpFindText(EngineContext& context, const FindTextEvent& search);
int32_t XwpHyperlinkCommand(EngineContext& context, const SetHyperlinkEvent& link);
int32_t XwpBookmarkCommand(EngineContext& context, const BookmarkNameEvent& bookmark);
std::optional<MemoResult> XwpFieldNavigation(EngineContext& context, const MemoEvent& step);
int32_t XwpSelectLinkRun(EngineContext& context);
int32_t XwpRemoveLinkRun(EngineContext& context);
int32_t XwpApplyLinkRun(EngineContext& context, const NumberEvent& link);
int32_t XwpApplyStyleByIndex(EngineContext& context, const NumberEvent& style);
int32_t XwpSetNoteObjectStyle(EngineContext& context, const NumberEvent& style);
// Format painter: copies the format of the selected text, or applies the copied format to it.
int32_t XwpFormatCopy(EngineContext& context, bool capture);

// ---- Formats
int32_t XwpCharFormat(EngineContext& context, const FontEvent& format);
int32_t XwpParagraphFormat(EngineContext& context, const ParagraphEvent& format);
int32_t XwpLineSpacingRule(EngineContext& context, const NumberEvent& exact);
enum class TextAlignment : uint8_t { left, right, centre, justified, top, middle, bottom };
int32_t XwpAlignment(EngineContext& context, TextAlignment alignment);
int32_t XwpBullets(EngineContext& context, const ListEvent& list);
int32_t XwpNumbering(EngineContext& context, const ListEvent& list);
int32_t XwpListLevel(EngineContext& context, bool increase);
int32_t XwpPageSetup(EngineContext& context, const PageSetupEvent& setup);
int32_t XwpSetPageColumns(EngineContext& context, const ColumnsEvent& columns);
int32_t XwpToggleFitWidth(EngineContext& context);

// ---- Tables
// Returns 0 if it was inserted.
int32_t XwpInsertTable(EngineContext& context, const InsertTableEvent& table);
int32_t XwpKeyMode(EngineContext& context, CaretKeyMode mode, int32_t argument);
enum class TableCommand : uint8_t { insert, remove, merge, split, equalRows, equalColumns, equalBoth };
int32_t XwpTableCommand(EngineContext& context, TableCommand command, const TableEvent& table);
int32_t XwpTableBorders(EngineContext& context, const CellBordersEvent& borders);
int32_t XwpTableBorderProperties(EngineContext& context, const BordersEvent& borders);
int32_t XwpTableColour(EngineContext& context, const ColorsEvent& colors);
int32_t XwpTableStyle(EngineContext& context, const NumberEvent& style);

// ---- Drawing objects, pictures and charts
int32_t XwpObjectStyle(EngineContext& context, const ObjectAttributesEvent& attributes);
int32_t XwpObjectPattern(EngineContext& context, const ObjectPatternEvent& pattern);
int32_t XwpSelectionProperties(EngineContext& context, const ImageEffectsEvent& effects);
int32_t XwpInsertLine(EngineContext& context, const InsertLineEvent& line);
int32_t XwpInsertShape(EngineContext& context, const InsertShapeEvent& shape);
int32_t XwpInsertShapeAt(EngineContext& context, const InsertShapeEvent& shape);
int32_t XwpObjectOrder(EngineContext& context, const NumberEvent& operation);
int32_t XwpEditFrameText(EngineContext& context);
int32_t XwpDeleteCommand(EngineContext& context);
int32_t XwpFrameSize(EngineContext& context, const ObjectSizeEvent& size);  // -1 keeps a side
int32_t XwpFrameWrap(EngineContext& context, const NumberEvent& mode);
int32_t XwpRotateFrame(EngineContext& context, const NumberEvent& angle);
int32_t XwpGroupObjects(EngineContext& context, const NumberEvent& mode);
int32_t XwpAlignObjects(EngineContext& context, const NumberEvent& mode);
int32_t XwpTapCaretFlag(EngineContext& context, const NumberEvent& several);
int32_t XwpRotateHandleFlags(EngineContext& context, const CroppingModeEvent& flags);
int32_t XwpInsertPicture(EngineContext& context, const ImageEvent& picture);
int32_t XwpInsertSignature(EngineContext& context, const ImageEvent& picture);
int32_t XwpDeleteSignature(EngineContext& context, const NumberEvent& id);
int32_t XwpChartCommand(EngineContext& context, const TextChartEvent& chart);
// Copies, cuts or pastes, and reports the new content of the clipboard.
int32_t XwpClipboardCommand(EngineContext& context, const EngineMessage& request);

// ---- Pages and notes
int32_t XwpGotoPage(EngineContext& context, int32_t page);  // returns the page shown, or 0
enum class PageCommand : uint8_t { move, remove, insertFilled, insertPlain, duplicate };
int32_t XwpPageCommand(EngineContext& context, PageCommand command, const NotePagesEvent& pages);
int32_t XwpRenewPage(EngineContext& context);
int32_t SetCurrentPageWord(EngineContext& context, const NumberEvent& value);
int32_t XwpSetFrameText(EngineContext& context, const ObjectTextEvent& text);
int32_t XwpSetSelectedFrameText(EngineContext& context, const ObjectTextEvent& text);
// In the part of a note that was read: the fields of its template that the app fills by itself, as with a
// date.
void XwpFillTemplateFields(EngineContext& context);
int32_t XwpFillNoteFields(EngineContext& context, const FillNoteFieldsEvent& fields);
int32_t XwpSetViewPosition(EngineContext& context, const ViewPositionEvent& position);
int32_t XwpDeleteMarkedObjects(EngineContext& context);
int32_t XwpToggleNoteOption(EngineContext& context);
int32_t SetWrapOption(EngineContext& context, const ShowGridEvent& grid);
int32_t VxAddExternalUndoObject(EngineContext& context);
// Finds pages or objects, and stores them in Globals().foundObjects. Returns the mode.
int32_t XwpFindNoteObjects(EngineContext& context, const SearchObjectsEvent& search);
int32_t XwpReadAloud(EngineContext& context, const EngineMessage& request);

// ---- Pen
int32_t SetPenDrawMode(EngineContext& context, const NumberEvent& mode);
int32_t SetPenColor(EngineContext& context, const NumberEvent& color);
int32_t SetPenOption(EngineContext& context, const NumberEvent& option);
int32_t SetPenSize(EngineContext& context, const NumberEvent& size);
int32_t ForwardPenPoints(EngineContext& context, const PenPointsEvent& points);
int32_t VxIsHighlightArea(EngineContext& context, const NotePointEvent& place);

// ---- View
int32_t XwpContinuousLayout(EngineContext& context, bool continuous);
int32_t XwpInvalidateView(EngineContext& context);
int32_t ResetWpVisibleArea(EngineContext& context);
int32_t ResetVisibleAreaWithOption(EngineContext& context, bool option);
int32_t XwpPopupOffset(EngineContext& context, const PopupOffsetEvent& offset);

// ---- Slides
int32_t ApplySlideCommand(EngineContext& context, EventCode command, const SlideEvent& slide);
int32_t InsertObjectAtPoint(EngineContext& context, const InsertTextBoxEvent& box);
int32_t SetSlideNoteFrameText(EngineContext& context, const SlideNoteEvent& note);
// Sends the thumbnails to the app.
int32_t MakeSlideThumbnails(EngineContext& context, const EngineMessage& request);
// Starts the slide show, or ends the running one.
int32_t ShowSlide(EngineContext& context, const EngineMessage& request);
// While a slide show runs: to the start of a slide, with its effect. Only a request that names its number
// goes to a hidden one. Returns the slide shown, or 0.
int32_t GoToSlideInShow(EngineContext& context, const EngineMessage& request);
bool IsSlideShowRunning();

}  // namespace kx
