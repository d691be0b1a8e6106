/*
 * Sets up the view of a document when it is opened or created, and moves it from page to page.
 * Opening attaches a reader to an empty document, loads the first page or the one where the user
 * left, chooses a zoom from that page's size, and restores the recorded place last, so that it
 * overrides the defaults. New documents go through the same attachment but start in edit mode or
 * as a sheet. Later page changes use the reader and page table that were set up here.
 */
#include "engine/viewer/open/document_setup.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/common/text/utf8.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/sheet/frame/sheet_reader.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/open/text_reader.h"
#include "engine/viewer/open/view_record.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_buffers.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

// ---- Open

// Adds the font for text that the engine adds to pages without fonts.
void AddDefaultFontRecord(MemoObject& document) {
    document.internFont({.m_FaceName = u"바탕", .m_nSize = 200});
}

void SetDocument(EngineContext& context, std::shared_ptr<MemoObject> document,
                 std::unique_ptr<DocumentReader> reader) {
    context.reader = std::move(reader);
    context.document = std::move(document);
    AddDefaultFontRecord(*context.document);
    // These are the pages known so far; a reader that is not complete can find more later.
    context.pages.grow(context.reader->pageCount());
    Globals().document.pageCount = context.reader->pageCount();
    Globals().document.type = context.document->m_Header.m_nDocKind;
}

void ChooseViewFlags(EngineContext& context) {
    switch (GetFileFormat()) {
        case FileFormat::sms:
            context.zoom = 100;
            break;
        case FileFormat::epub:
            context.viewFlags = PageView::kSingleBitmap;
            break;
        default:
            if (Status().open.isReflowSource() || context.engineKind == EngineKind::reflow)
                context.viewFlags = PageView::kTextFit | PageView::kSingleBitmap;
            break;
    }
}

// Goes to the first page, or to the one where the user left the document.
void LoadFirstPage(EngineContext& context, const ViewRecord* left) {
    // The header counts pages from 0, the viewer from 1.
    const int32_t first = context.document->m_Header.m_nFirstPage + 1;
    // Reading must come before the clamp, which uses the pages found. A place on page 80 of a
    // document that now has 50 pages leads to page 50.
    if (left) ReadUpTo(context, left->page);
    context.currentPage = std::clamp(left ? left->page : first, 1, std::max(context.pages.count(), 1));
    const bool isSheet = context.engineKind == EngineKind::xls || context.engineKind == EngineKind::xlsx;
    if (left && left->isContinuous && !isSheet && !Status().open.isReflowSource())
        context.layout->reset(context.currentPage, 1);
    if (!LoadDocumentPage(context, context.currentPage))
        throw EngineError(kErrorCannotOpen, "a document without pages");
    const bool isOnlyPage = context.pages.count() == 1;
    // With more pages, an unreadable first one is accepted, since the others may still be shown.
    // If it is the only one, opening fails with the error from loading it.
    if (isOnlyPage && context.pages.find(1)->isUnreadable) throw EngineError(Status().error);
}

void ChooseZoom(EngineContext& context) {
    RecomputeZoomRange(context);
    if (context.hasFlag(PageView::kSingleBitmap) || IsSheetCanvas()) return;
    // A page that is higher than wide is enlarged to at least the width of the screen; a wide page
    // keeps its zoom.
    if (PageHeightAtZoom(context, context.zoom) > PageWidthAtZoom(context, context.zoom))
        context.zoom = std::max(context.zoom, ComputeFitZoom(context, FitMode::width));
}

}  // namespace

void GoToPlace(EngineContext& context, const ViewRecord& left) {
    // Must be set first, because the zoom range further down depends on the rotation.
    context.rotation = left.rotation;
    if (IsPdfModuleOpen()) return GoToPdfPlace({left.page, left.position, left.zoom, left.rotation});
    // For a sheet, the recorded position is not a distance: y holds the row and x the column.
    const GridPosition::Cell cell{left.position.y, left.position.x};
    if (context.kind == DocumentKind::sheet) return ShowSheetFrom(context, cell, left.zoom);
    // In web layout the position is stored in packed form and has to be unpacked before use.
    const VxPoint position = IsXwpWebLayout(context) ? ViewRecord::unpackLong(left.position) : left.position;
    const bool isWide = GetScreenWidth() > GetScreenHeight();  // then pages fill the width
    if (context.isEdited()) {
        XwpGoToPlace(context, {left.page, position}, left.zoom);
        if (isWide) XwpOnViewResize(context, true, GetXwpSeen(context));
        return;
    }
    if (IsSingleCanvasView(context)) context.grid.first = cell;
    const auto [minimum, maximum] = Globals().zoomRange =
        GetZoomRange(context);  // of the page as it is turned
    // The inner maximum keeps the limits in order if the range has its maximum below its minimum.
    context.zoom = std::clamp<int32_t>(left.zoom, minimum, std::max(minimum, maximum));
    context.scroll = position;
    if (isWide) {
        // The recorded position belongs to the recorded zoom, so it is converted if a wide screen
        // leads to another one.
        const int32_t own = context.zoom;
        context.zoom = ChooseZoomAfterReset(context, own, false, true);
        context.scroll = AtZoom(position, own, context.zoom);
    }
    if (context.isContinuous())
        context.layout->refresh(position);
    else
        ScrollView(context, 0, 0);
    // Comes last so that neither the zoom limits nor the scrolling above alter the recorded
    // values.
    if (IsSheetCanvas()) {  // ResetSheetView knows how far a workbook can be zoomed and scrolled
        context.zoom = left.zoom;
        context.grid.first = cell;
    }
}

std::optional<ViewRecord> OpenPageObjectDocument(EngineContext& context, const DocumentFile& file) {
    // The document is created first because the reader is opened on it; SetDocument then hands
    // both to the context.
    auto document = std::make_shared<MemoObject>(Utf8ToRefString(file.path));
    auto reader = OpenDocumentReader(context.engineKind, file, *document);
    SetDocument(context, std::move(document), std::move(reader));
    ChooseViewFlags(context);

    auto left = Globals().properties.useBookmark ? loadPosition(file.path) : std::nullopt;
    // The page must be loaded before ChooseZoom, which compares its height and width.
    LoadFirstPage(context, left ? &*left : nullptr);
    ChooseZoom(context);
    if (left) GoToPlace(context, *left);
    if (context.isEdited()) ScrollToContentStart(context);
    // Taken at the end, so that the saved state is the view as the user first sees it. The result
    // tells the caller whether a recorded place was restored.
    context.saved = {context.viewFlags, context.zoom, context.scroll};
    return left;
}

// ---- New documents

void CreateInsertDocument(EngineContext& context, int32_t slideOption) {
    // Kept in a local variable because context.kind is overwritten below.
    const DocumentKind kind = context.kind;
    auto document = std::make_shared<MemoObject>();
    document->m_Header.m_nDocKind = GetDocumentType();
    auto reader = kind == DocumentKind::sheet ? NewWorkbook(*document)
                                              : WpCreateNewDocument(kind, slideOption, *document);
    SetDocument(context, std::move(document), std::move(reader));
    // A new document needs its first page and the view buffers; if either is missing, creation is
    // given up as lack of memory.
    if (!LoadDocumentPage(context, 1) || !AllocateViewBuffers(context, GetScreenWidth(), GetScreenHeight()))
        throw EngineError(kErrorOutOfMemory);

    if (kind == DocumentKind::sheet) {
        RecomputeZoomRange(context);
        return ResetSheetView(context);
    }
    // A new text or slide document is entered as pages, and SwitchEditMode then takes it from
    // there into editing.
    context.kind = DocumentKind::pages;
    SwitchEditMode(context, EventCode::editMode);
}

// ---- From page to page

namespace {

// The last page that is available soon: a long document continues loading in the background.
int32_t FindLastPage(EngineContext& context) {
    // Asks for one page more than is known, 21 if 20 have been found, and then takes whatever
    // count the reader has reached. The answer can therefore lie before the real end.
    if (!context.reader->isComplete()) LoadNextPage(context.reader->pageCount() + 1);
    return context.reader->pageCount();
}

void FitCaptionedPage(EngineContext& context) {
    const int32_t width = GetScreenWidthForAngle(context.rotation);
    const int32_t height = GetScreenHeightForAngle(context.rotation);
    // Takes the smaller of both ratios so that the whole page is visible. On a screen of 480 x
    // 800, a page of 600 x 900 gives 80 for the width and 88 for the height, so the zoom is 80.
    context.zoom = std::min(DivOrZero(100 * width, PageWidthAtZoom(context, 100)),
                            DivOrZero(100 * height, PageHeightAtZoom(context, 100)));
}

}  // namespace

bool ReloadViewPage(EngineContext& context) {
    const bool isLaidOutAnew = context.hasFlag(PageView::kSingleBitmap) || WasReflowed(context);
    // Pages on a single bitmap or with reflowed text depend on the view and are loaded again.
    // Other pages stay as they are.
    if (isLaidOutAnew && !LoadDocumentPage(context, context.currentPage)) return false;
    if (context.hasFlag(PageView::kCaptionTicker)) FitCaptionedPage(context);
    return true;
}

bool GoToPage(EngineContext& context, int32_t page, ScrollOnPage scroll) {
    // Edited documents and sheets have their own way to change pages; nothing below applies to
    // them, including the scroll option.
    if (context.isEdited()) return XwpGotoPage(context, page) != 0;
    if (context.kind == DocumentKind::sheet) return SelectWorksheet(context, page);
    if (!context.reader) return false;

    // Must be replaced by a real number before the reading and the range check.
    if (page == kLastPage) page = FindLastPage(context);
    ReadUpTo(context, page);  // the document may just have been opened
    if (page < 1 || page > Globals().document.pageCount) {
        // A page out of range is answered with false alone, without leaving an error in the
        // status.
        Status().error = kStatusIdle;
        return false;
    }
    // Up to here the position in the view is unchanged, so a page that fails to load does not
    // disturb it.
    if (!LoadDocumentPage(context, page)) return false;
    GoToPdfPage(page);
    context.grid.first = {};
    context.grid.offset = {};
    // With asBefore the old scroll position goes into ScrollView; with toTop it starts from zero
    // and then moves to where the content begins.
    if (scroll == ScrollOnPage::toTop) context.scroll = {};
    ScrollView(context, 0, 0);
    if (scroll == ScrollOnPage::toTop) ScrollToContentStart(context);
    if (context.hasFlag(PageView::kCaptionTicker)) {
        FitCaptionedPage(context);
        ResetCaptionTicker(context);
    }
    ResetSearchMarks(context);
    return true;
}

}  // namespace kx
