/*
 * Turns pages into display lists and derives text, links and thumbnails from them, looking in the
 * cache before doing any work. Both the text and the pictures start from recordPage(), and queued
 * requests run through the same functions as immediate ones. A recording yields to other tasks
 * while it runs, so the cache may have changed when it returns and is looked up again before a
 * result is stored. Memory is kept in bounds by evicting far pages before and after a result is
 * added.
 */
#include "engine/pdf4/render/page_renderer.h"

#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/font/font_manager.h"
#include "engine/pdf4/items/short_memory.h"
#include "engine/pdf4/record/page_recorder.h"

namespace kx::pdf {

namespace {

constexpr int32_t kKeptPages = 6;

// Thrown to stop a recording when another task has recorded the same page meanwhile.
struct Overtaken {};

}  // namespace

PdfPageRenderer::PdfPageRenderer(const PdfFile& file, size_t memoryBudget)
    : m_file(file), m_cache(memoryBudget, file.memorySize()) {
    // The first use of the font manager requests fonts from the app, which must not happen inside a call of
    // the core.
    FontManager::get();
}

void PdfPageRenderer::setView(int32_t currentPage, PageSpan visible) {
    m_cache.setView(currentPage, visible);
}

void PdfPageRenderer::setShowsAnnotations(bool shows) {
    if (std::exchange(m_showsAnnotations, shows) != shows) m_cache.releaseAll();
}

void PdfPageRenderer::trimCache() {
    // Pages outside the window go even if the budget would hold them. The budget may then take
    // more.
    m_cache.evictOutsideWindow(kKeptPages);
    m_cache.evictFarPages(m_cache.budget());
}

PixelBlockPtr PdfPageRenderer::getThumbnailForDrawing(int32_t page) const {
    const PixelBlockPtr& thumbnail = m_cache.find(page).thumbnail;
    return thumbnail ? thumbnail : m_drawer.previewOf(page);
}

// ---- Immediately

// Drawing the page needs some free memory, too.
bool PdfPageRenderer::hasRoomToRecord() {
    const auto hasRoom = [] {
        // More than an eighth of the limit must be free: with a limit of 80 MB, more than 10 MB.
        return g_HeapAccount.roomBelow(g_HeapAccount.limit) > g_HeapAccount.limit / 8;
    };
    // A limit of 0 evicts whatever is not in view. The result does not matter, because the room is
    // measured again.
    if (!hasRoom()) m_cache.evictFarPages(0);
    return hasRoom();
}

RecordedPage PdfPageRenderer::interpret(int32_t page, const std::function<void(DisplayList&)>& onProgress,
                                        bool isForText) {
    // Pictures that fill the memory must not cause the text after them to be lost.
    constexpr size_t kAlwaysRecorded = 1 << 20;  // bytes of items
    // Just the growth since this point counts as the items of this page, not what the heap held
    // before.
    const size_t objectsBefore = g_HeapAccount.objects;
    const auto goOn = [&](DisplayList& items) {
        // Runs first, because it may yield, and other tasks can change the free memory before it
        // is measured.
        onProgress(items);
        if (g_HeapAccount.objects > objectsBefore + kAlwaysRecorded && !hasRoomToRecord())
            throw PageCutShort();
    };
    RecordedPage recorded;
    const bool isRecorded = IfMemoryAllows("recording a PDF page", [&] {
        const bool lacksStreams = m_file.dropOversizedStreams(page);
        // Must come before the recording, during which the core reads the fonts.
        m_file.mendFonts(page);
        recorded = RecordPage({m_file.core(), m_fonts, page, m_showsAnnotations, isForText, goOn});
        // The page counts as whole only if the recorder says so, no stream was dropped and the
        // memory sufficed.
        recorded.isWhole &= !lacksStreams;
    });
    if (!isRecorded) m_cache.evictFarPages(0);
    recorded.isWhole &= isRecorded;
    // Set even after a failure, so that a page with nothing on it still has its proper size.
    recorded.size = m_file.pageSizeAtResolution(page, kBaseDpi);
    return recorded;
}

std::shared_ptr<const RecordedPage> PdfPageRenderer::recordPage(int32_t page) {
    constexpr uint32_t kPreviewPeriod = 300;  // milliseconds
    constexpr size_t kPreviewItems = 201;

    if (const auto& kept = m_cache.find(page).recorded) return kept;
    trimCache();
    m_drawer.prepare(page, m_file.pageSizeAtResolution(page, kBaseDpi));
    std::shared_ptr<const RecordedPage> recorded;
    uint32_t previewTick = BGetTickCount();
    size_t previewed = 0;
    const auto onProgress = [&](DisplayList& items) {
        YieldToNextTask();
        // Another task may have finished this page during the yield. Its list is kept in the outer
        // variable before the exception ends this recording.
        if ((recorded = m_cache.find(page).recorded)) throw Overtaken();
        // A preview needs 201 new items and 300 milliseconds since the last one. If the last had
        // 450 items, the next has at least 651.
        if (!onPreview || items.size() < previewed + kPreviewItems ||
            BGetElapsedTime(previewTick) < kPreviewPeriod)
            return;
        previewed = items.size();
        if (m_drawer.renderRange(page, items)) onPreview(page);
        // Taken after the drawing, so that a slow preview does not use up the waiting time for the
        // next.
        previewTick = BGetTickCount();
    };
    try {
        recorded = std::make_shared<const RecordedPage>(interpret(page, onProgress, false));
    } catch (const Overtaken&) {
        // The other task has already stored this list, so there is nothing to add to the cache.
        return recorded;
    }
    m_drawer.release();
    m_hasShortenedPage |= !recorded->isWhole;
    m_cache.getEntry(page).recorded = recorded;
    // May evict the page just added if it is far from the view. The local pointer keeps the list
    // alive for the caller.
    m_cache.evictFarPages(m_cache.budget());
    return recorded;
}

std::shared_ptr<PdfTextPage> PdfPageRenderer::buildTextPage(int32_t page) {
    if (const auto& kept = m_cache.find(page).text) return kept;
    const std::shared_ptr<const RecordedPage> recorded = recordPage(page);
    std::shared_ptr<PdfTextPage> text;
    if (!IfMemoryAllows("the text of a PDF page", [&] { text = std::make_shared<PdfTextPage>(recorded); }))
        text = std::make_shared<PdfTextPage>(std::make_shared<RecordedPage>());
    // recordPage() may have yielded, and another task may have made the text. The first one stays,
    // so that callers share it.
    if (const auto& made = m_cache.find(page).text) return made;
    PdfPageEntry& entry = m_cache.getEntry(page);
    // Stored again, because the entry may have been evicted since the page was recorded.
    entry.recorded = recorded;
    entry.links = buildLinks(m_file.getPageLinks(page), *text);
    // Set after the links, so that an entry with a text also has its links.
    entry.text = text;
    m_cache.evictFarPages(m_cache.budget());
    return text;
}

std::u32string PdfPageRenderer::getPageText(int32_t page) {
    // A cached display list saves interpreting the page again. Otherwise a temporary one is made
    // for the text and dropped afterwards.
    if (m_cache.find(page).recorded) return buildTextPage(page)->getText();
    const auto onProgress = [](DisplayList&) { YieldToNextTask(); };
    return PdfTextPage(std::make_shared<const RecordedPage>(interpret(page, onProgress, true))).getText();
}

PixelBlockPtr PdfPageRenderer::renderPage(int32_t page, PixelSize size) {
    // Held until the drawing is done, even if the cache drops the page.
    const std::shared_ptr<const RecordedPage> recorded = recordPage(page);
    PixelBlockPtr picture = m_drawer.renderAll(*recorded, size, true);
    if (!recorded->isWhole) WorkBudget::spendAll();
    return picture;
}

// ---- Later

bool PdfPageRenderer::isMet(const PdfPageRequest& request) const {
    const PdfPageEntry& entry = m_cache.find(request.page);
    switch (request.kind) {
        case PdfPageRequest::Kind::page:
            return entry.recorded != nullptr;
        case PdfPageRequest::Kind::text:
            return entry.text != nullptr;
        case PdfPageRequest::Kind::thumbnail:
            break;
    }
    // A thumbnail of another size does not fulfil the request, and is replaced by a new one.
    return entry.thumbnail && entry.thumbnail->size() == request.thumbnailSize;
}

void PdfPageRenderer::enqueueRequest(const PdfPageRequest& request) {
    const bool exists = request.page >= 1 && request.page <= m_file.getPageCount();
    if (exists && !isMet(request) && std::ranges::count(m_requests, request) == 0)
        m_requests.push_back(request);
}

void PdfPageRenderer::processNextRequest() {
    constexpr size_t kLeastRoom = 500'000;

    if (m_requests.empty()) return;
    // A copy, because removing the request from the queue would invalidate a reference.
    const PdfPageRequest request = m_requests.front();
    m_requests.pop_front();
    // The page may have been made for immediate use while the request was waiting.
    if (isMet(request)) return;
    // A prefetched page must not exceed the budget of the cache.
    const size_t room =
        kLeastRoom + sizeof(uint16_t) * request.thumbnailSize.width * request.thumbnailSize.height;
    // A thumbnail of 100 x 140 pixels needs 528,000 bytes of room, so a budget of 16,000,000
    // leaves 15,472,000 for the rest. The first test keeps the subtraction from wrapping around
    // below zero. If the pages in view take too much, the request is dropped.
    if (room > m_cache.budget() || !m_cache.evictFarPages(m_cache.budget() - room)) return;
    switch (request.kind) {
        case PdfPageRequest::Kind::page:
            recordPage(request.page);
            break;
        case PdfPageRequest::Kind::text:
            buildTextPage(request.page);
            break;
        case PdfPageRequest::Kind::thumbnail: {
            const PixelBlockPtr thumbnail = renderPage(request.page, request.thumbnailSize);
            // The entry is looked up after the rendering, which may have yielded and seen the old
            // entry evicted.
            m_cache.getEntry(request.page).thumbnail = thumbnail;
            m_cache.evictFarPages(m_cache.budget());
            break;
        }
    }
}

}  // namespace kx::pdf
