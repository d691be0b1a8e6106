#include "engine/xwp/host/step_load.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

constexpr int32_t kPagesPerStep = 6;
constexpr int32_t kSheetHeight = CPageSize().height;

// Marks the text that the reader appends, after the pages that are laid out.
void MarkTailPending(CWpDocument& document, int32_t lastPage) {
    if (document.m_bContinuousView) {
        document.m_bTailComposed = false;
        return;
    }
    if (std::exchange(document.m_bRelayoutRequested, false)) lastPage = 1;
    document.m_nRelayoutPage =
        document.m_nRelayoutPage == 0 ? lastPage : std::min(document.m_nRelayoutPage, lastPage);
    document.m_bLayoutComplete = false;
}

// What was copied before gives way to the document.
bool MakeRoomForText() {
    if (!hasRoomForText()) Globals().clip.reset();
    return hasRoomForText();
}

// The lines of the endless page take as much memory as its text, which comes first.
bool IsHalfFull() { return !g_HeapAccount.hasRoomFor(g_HeapAccount.ceiling / 2); }

// The first call that reads a document opens it: until that returns, nobody else can reach the document.
bool IsOpening(const CWpDocument& document) { return document.m_nLaidOutPages == 0; }

void ReadOn(CWpDocument& document, int32_t pageLimit, bool isOpening) {
    const int32_t lastPage = std::max(document.m_Pages.getCount(), 1);
    const ScopedValue quiet(GetWpSettings().invalidationSuppressed, true);
    const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
    // An open document must not be edited while the reader is in the middle of a paragraph.
    std::optional<NoYield> noYield;
    if (!isOpening) noYield.emplace();
    // A file may have any size, also if an edit needs the whole text.
    const CeilingKept ceiling;
    try {
        if (document.m_nLaidOutPages > 0 && !MakeRoomForText()) throw EngineError(kErrorOutOfMemory);
        document.m_bFullyRead = !document.m_pDocFilter || document.m_pDocFilter->load(document, pageLimit);
    } catch (const std::exception& error) {
        document.m_bFullyRead = true;
        document.m_nLoadStatus = ErrorCodeOf(error);
        MarkTailPending(document, lastPage);
        throw;
    }
    MarkTailPending(document, lastPage);
}

// The pages of a note are created by its reader, and text must flow into these: an additional page from the
// layout would separate the following pages, with their drawings, from their text.
bool LacksStoredPage(const CWpDocument& document, int32_t laidOutPage) {
    return document.m_nTypeCode == DocumentType::note && !document.m_bFullyRead &&
           document.m_Pages.getCount() <= laidOutPage;
}

bool HasPendingLayout(const CWpDocument& document) {
    return document.m_bContinuousView ? !document.m_bTailComposed : document.m_nRelayoutPage != 0;
}

// The pages from `first` on were laid out, and at most some before them anew.
void NoteProgress(CWpDocument& document, int32_t first = 1) {
    document.m_bLayoutComplete = document.m_nRelayoutPage == 0;
    document.m_nLaidOutPages = getLaidOutPageCount(document);
    CCmdEngine& view = *document.m_CmdEngine;
    view.updatePagePositions(document.getActivePages(), first - kPagesPerStep);
    view.updateDocumentExtent();
    view.syncPageTable();
}

}  // namespace

bool hasRoomForText() {
    constexpr size_t kReservedPart = 8;
    return g_HeapAccount.hasRoomFor(g_HeapAccount.ceiling / kReservedPart);
}

bool isLayoutFinished(const CWpDocument& document) {
    return document.m_bFullyRead && !HasPendingLayout(document);
}

int32_t getLaidOutPageCount(CWpDocument& document) {
    const int32_t count = document.getActivePages().getCount();
    const bool isPending = !document.m_bContinuousView && document.m_nRelayoutPage != 0;
    return std::max(isPending ? std::min(document.m_nRelayoutPage - 1, count) : count, 1);
}

void loadMorePages(CWpDocument& document, int32_t page) {
    if (document.m_bSlides) LoadSlideIntoPage(document, page);
    if (document.m_bContinuousView) return loadLongPageTo(document, kSheetHeight);
    const bool isOpening = IsOpening(document);
    const auto isDone = [&] {
        if (document.m_nRelayoutPage != 0) return document.m_nRelayoutPage > page;
        return document.m_bFullyRead || (document.m_nLaidOutPages > 0 && document.m_Pages.getCount() > page);
    };
    while (!isDone()) {
        // In steps, because the memory may not suffice for all of it.
        if (document.m_nRelayoutPage == 0 || LacksStoredPage(document, page))
            ReadOn(document, std::min(page, document.m_nLaidOutPages + kPagesPerStep) + 1, isOpening);
        const int32_t first = document.m_nRelayoutPage;
        layoutPendingUpTo(document, page);
        NoteProgress(document, first);
        if (document.m_nRelayoutPage != 0) break;  // the layout has reached the page
    }
}

void loadLongPageTo(CWpDocument& document, int32_t bottom) {
    const bool isOpening = IsOpening(document);
    while (!isLayoutFinished(document) && getComposedBottom(document) < bottom) {
        if (document.m_bTailComposed) ReadOn(document, bottom / kSheetHeight + 1, isOpening);
        composeLongPage(document, bottom);
        NoteProgress(document);
        if (!document.m_bTailComposed) break;  // the layout has reached the height
    }
}

bool stepLayout(CWpDocument& document) {
    if (isLayoutFinished(document)) return false;
    if (document.m_bContinuousView && !document.m_bFullyRead && IsHalfFull()) {
        ReadOn(document, DocumentFilter::kAllPages, IsOpening(document));
    } else if (document.m_bContinuousView) {
        // Each step takes time for all text above, so the steps grow with the page.
        constexpr int32_t kGrowth = 16;
        const int32_t composed = getComposedBottom(document);
        const int64_t bottom =
            int64_t{composed} + std::max(2 * kPagesPerStep * kSheetHeight, composed / kGrowth);
        loadLongPageTo(document, ToInt(static_cast<double>(bottom)));
    } else {
        loadMorePages(document, getLaidOutPageCount(document) + kPagesPerStep);
    }
    return true;
}

void finishLoading(CWpDocument& document) {
    LoadAllSlides(document);
    while (stepLayout(document)) YieldToNextTask();
}

void finishReading(CWpDocument& document) {
    if (!document.m_bContinuousView) return finishLoading(document);
    for (; !document.m_bFullyRead; YieldToNextTask())
        ReadOn(document, DocumentFilter::kAllPages, IsOpening(document));
}

}  // namespace kx
