/*
 * Turns a page number into a loaded page. LoadDocumentPage reads on until the page is known, drops
 * the page shown before, takes the new one from the page store or the reader, and then updates the
 * view through ShowPage and SettlePage. FetchPage stops before the showing, and LoadPageOnDemand
 * fills the store instead. Reads take a ReaderTurn, which guards the reader with
 * context.isReading. As a read may yield, pointers into the page table must be looked up again
 * after it.
 */
#include "engine/viewer/open/page_load.h"

#include <algorithm>
#include <limits>

#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/grid_place.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

// ---- From the file

TaskEvent turnEnded;

// A lock on the reader: it reads one page at a time, but may yield to other tasks while reading.
class ReaderTurn {
public:
    // Takes the turn once no other task is reading. The flag is tested again after each wake-up,
    // because another waiting task may have taken the turn first. On the main task it throws
    // instead of waiting while the tasks are not ready.
    explicit ReaderTurn(EngineContext& context) : m_context(context) {
        while (context.isReading) {
            if (IsOnMainTask() && !AreTasksReady()) throw EngineError(kErrorCannotOpen, "the reader is busy");
            turnEnded.wait();
        }
        context.isReading = true;
    }
    // Also runs when a read throws, so a failed page does not leave the reader locked. The flag is
    // cleared before the signal, so that a woken task finds it clear.
    ~ReaderTurn() {
        m_context.isReading = false;
        turnEnded.signal();
    }
    ReaderTurn(const ReaderTurn&) = delete;
    ReaderTurn& operator=(const ReaderTurn&) = delete;

    DocumentReader* operator->() const { return m_context.reader.get(); }

private:
    EngineContext& m_context;
};

// Uses the first size that is known: the page's own, then the expected size, which NotePageSize
// takes from each page shown, and at last A4 in twips.
std::unique_ptr<MemoPage> MakeEmptyPage(const EngineContext& context, int32_t number) {
    constexpr PageSize kA4{11906, 16838};
    const PageInfo* info = context.pages.find(number);
    const PageSize size = info && info->size.isKnown()     ? info->size
                          : context.expectedSize.isKnown() ? context.expectedSize
                                                           : kA4;
    auto page = std::make_unique<MemoPage>();
    page->m_Header.m_nExtentX = size.width;
    page->m_Header.m_nExtentY = size.height;
    return page;
}

// Errors that are not caused by the page must be passed on to the caller.
bool PassesOn(int32_t error) { return error == kJobCancelled || error == kErrorOutOfMemory; }

// On success, error keeps its old value, so it does not tell whether this page was read;
// isUnreadable in the page table does.
std::unique_ptr<MemoPage> ReadPage(EngineContext& context, int32_t number, int32_t& error) {
    std::unique_ptr<MemoPage> page;
    try {
        // The temporary ReaderTurn lives until the end of this statement, so the turn covers just
        // this read.
        page = ReaderTurn(context)->readPage(number, *context.document);
        if (!page) throw DamagedData("the reader gives no page");
    } catch (const std::logic_error&) {
        throw;
    } catch (const std::exception& failure) {
        if (PassesOn(ErrorCodeOf(failure))) throw;
        NoteCaughtError("page");
        error = ErrorCodeOf(failure);
    }
    // Looked up only now, because the table may have grown and moved its entries during the read.
    // A later successful read clears the mark again.
    if (PageInfo* info = context.pages.find(number)) info->isUnreadable = !page;
    return page ? std::move(page) : MakeEmptyPage(context, number);
}

// If memory is short, discards all cached pages to load the one that the user wants to see.
std::unique_ptr<MemoPage> ReadPageAnyway(EngineContext& context, int32_t number) {
    try {
        return ReadPage(context, number, Status().error);
    } catch (const std::exception& error) {
        if (ErrorCodeOf(error) != kErrorOutOfMemory) throw;
    }
    // This stands outside the handler, so the caught exception is already gone. The second read is
    // not guarded: if memory is still short, the caller gets the exception.
    ReleaseStoredPages(context);
    return ReadPage(context, number, Status().error);
}

void NotePageCount(EngineContext& context) {
    const int32_t pageCount = context.reader ? context.reader->pageCount() : context.pages.count();
    context.pages.grow(pageCount);
    Globals().document.pageCount = pageCount;
}

// ---- Into the view

void NotePageSize(EngineContext& context, const MemoPage& page, int32_t number) {
    // With kSingleBitmap the table entry keeps its size, but the expected size still follows the
    // page shown.
    context.expectedSize = {page.m_Header.m_nExtentX, page.m_Header.m_nExtentY};
    PageInfo* info = context.pages.find(number);
    if (info && !context.hasFlag(PageView::kSingleBitmap)) info->size = context.expectedSize;
    if (context.isContinuous()) context.layout->updateLargestPage(context.expectedSize);
    if (IsSingleCanvasView(context)) context.grid = GridOfPage(page);
}

void ShowPage(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number) {
    // The tiles still show the previous page.
    if (number != context.currentPage && context.tiles) context.tiles->markNotReady();
    // The old currentPage had to be compared before it is overwritten here. The parameter is empty
    // after the move, so the lines below use context.page.
    context.page = std::move(page);
    context.currentPage = number;
    Globals().document.type = context.document->m_Header.m_nDocKind;
    NotePageSize(context, *context.page, number);
    if (context.isContinuous()) context.layout->setEntryPageObject(number, context.page);
}

// Not while the document is still loading, because its pages may change, nor in the reflow view, where they
// change with each zoom.
bool MayKeepPages(const EngineContext& context) {
    // A sheet canvas prevents keeping only without kSingleBitmap. The last test below uses
    // context.reader unchecked, so callers must make sure that there is one.
    const bool isSheet = IsSheetCanvas() && !context.hasFlag(PageView::kSingleBitmap);
    return !Globals().containerOperation && !isSheet && !IsTextToScreen() && context.reader->isComplete();
}

// Leaves out the empty substitute of an unreadable page; if stored, it would be restored later as
// if it were the real content.
void KeepPage(EngineContext& context) {
    const PageInfo* info = context.pages.find(context.currentPage);
    if (!info || info->isUnreadable || Status().search.state == SearchState::searching) return;
    if (MayKeepPages(context)) StorePageContent(context, *context.page, context.currentPage);
}

// Updates the view after a change of the current page.
void SettlePage(EngineContext& context) {
    if (context.hasFlag(PageView::kSingleBitmap) && !context.hasFlag(PageView::kCaptionTicker))
        ReflowCurrentPage(context);
    if (!Status().open.isReflowSource()) TrimPageStore(context);
    // The pages around it are loaded next, when the engine is idle.
    if (context.pages.count() > 1) context.isPageStepDue = true;
}

}  // namespace

// The turn is given back after each step, so other tasks can read in between. In a complete
// document of 5 pages, a request for page 9 returns 5; with no pages the result is 0, which
// LoadDocumentPage reports as failure.
int32_t ReadUpTo(EngineContext& context, int32_t number) {
    DocumentReader& reader = *context.reader;
    while (reader.pageCount() < number && !reader.isComplete()) {
        if (!ReaderTurn(context)->readOn(number)) break;
    }
    NotePageCount(context);
    return std::min(number, reader.pageCount());
}

bool LoadDocumentPage(EngineContext& context, int32_t page) {
    if (!context.reader || page < 1) return false;
    const int32_t number = ReadUpTo(context, page);
    if (number < 1) return false;
    if (context.isContinuous()) context.layout->releasePageObject(number);
    // Dropped before the read, so that the context does not hold the old page and the new one at
    // once. If the read throws, context.page stays empty while currentPage still has the old
    // number.
    ReleaseCurrentPage(context);

    std::shared_ptr<MemoPage> content = RestorePage(context, number);
    const bool wasKept = content != nullptr;
    if (!content) content = ReadPageAnyway(context, number);
    ShowPage(context, std::move(content), number);
    // Must come before SettlePage, which may reflow the page: the store gets the content as it was
    // read. A page that came from the store is not stored again.
    if (!wasKept) KeepPage(context);
    SettlePage(context);
    return true;
}

void ShowFetchedPage(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number) {
    ShowPage(context, std::move(page), number);
    SettlePage(context);
}

// The current page is handed out as the same shared object, unless it was laid out for reflow;
// then a fresh copy comes from the store or the reader.
std::shared_ptr<MemoPage> FetchPage(EngineContext& context, int32_t page) {
    if (page == context.currentPage && context.page && !context.page->m_bReflowLaidOut) return context.page;
    if (!context.reader || page < 1 || ReadUpTo(context, page) < page) return nullptr;
    if (auto kept = RestorePage(context, page)) return kept;
    return ReadPageAnyway(context, page);
}

int32_t CountPages(EngineContext& context) {
    // No document reaches this number in practice, so reading goes on until the reader is complete
    // or cannot read on.
    return context.reader ? ReadUpTo(context, std::numeric_limits<int32_t>::max()) : context.pages.count();
}

bool LoadPageOnDemand(EngineContext& context, int32_t page) {
    PageInfo* info = context.pages.find(page);
    if (!info || !context.reader || EngineHeapIsLow()) return false;
    std::shared_ptr<MemoPage> content;
    if (info->content) {
        // A page that is already stored needs work only if its thumbnail is missing.
        if (!IsThumbnailMissing(context, page)) return true;
        content = FetchPage(context, page);
    } else {
        // Tested before the read, whose result would be lost if it could not be kept.
        if (!MayKeepPages(context)) return false;
        int32_t unreported = 0;  // a page that is loaded in advance is not reported
        content = ReadPage(context, page, unreported);
        // It may have yielded, and more pages may be known now.
        info = context.pages.find(page);
        info->size = {content->m_Header.m_nExtentX, content->m_Header.m_nExtentY};
        context.layout->updateLargestPage(info->size);
        // An unreadable page counts as done: neither its empty substitute nor a thumbnail is
        // stored.
        if (info->isUnreadable) return true;
        if (!StorePageContent(context, *content, page)) return false;
    }
    RenderPageToStore(context, std::move(content), page);
    return true;
}

// ---- Progressive loading

int32_t LoadNextPage(int32_t page) {
    EngineContext* context = GetEngineContext();
    const auto hasRoom = [&] {
        // Asks the reader to free memory only when it is short, and then measures again.
        return !EngineHeapIsShort() || (context->reader->makeRoom() && !EngineHeapIsShort());
    };
    // The order matters: hasRoom uses the reader, so it must come after the null check.
    if (!HasOpenDocument() || !context->reader || !hasRoom()) {
        Status().error = Status().job.result = kStatusLoaderShortOfMemory;
        return 0;
    }
    // A complete reader skips this step, and the final page count is returned again. A result of 0
    // means that loading stopped, with the cause in the status.
    if (!context->reader->isComplete() && !ReaderTurn(*context)->readOn(page)) {
        Status().error = Status().job.result = kStatusIdle;
        return 0;
    }
    NotePageCount(*context);
    return Globals().document.pageCount;
}

void EndPageLoading() {
    Status().error = kStatusIdle;
    Status().save.result = 0;
}

int32_t GetLoadedPageCount() {
    const EngineContext* context = GetEngineContext();
    return context && context->reader ? context->reader->pageCount() : Globals().document.pageCount;
}

bool IsDocumentFullyLoaded() {
    const EngineContext* context = GetEngineContext();
    // Without a document or a reader there is nothing left to wait for, so this counts as loaded.
    return !context || !context->reader || context->reader->isComplete();
}

int32_t GetDocumentPageCount(const EngineContext& context) {
    if (context.reader && !context.reader->isComplete()) return DocumentDriver::kStillLoading;
    return context.reader ? context.reader->pageCount() : context.pages.count();
}

}  // namespace kx
