// Creates the display list, the text and links, and the thumbnail of a page, and stores them in the page
// cache: immediately if they are needed now, or through a queue to prefetch them.
//
// The functions that create something may yield, and may be called by another task meanwhile. If memory is
// short, a page has only the part that fits.
#pragma once

#include <deque>
#include <functional>
#include <utility>

#include "engine/pdf4/fonts/font_entry.h"
#include "engine/pdf4/render/page_cache.h"
#include "engine/pdf4/render/pdf_file.h"

namespace kx::pdf {

struct PdfPageRequest {
    enum class Kind : uint8_t { page = 1, text = 2, thumbnail = 3 };

    Kind kind = Kind::page;
    int32_t page = 1;
    PixelSize thumbnailSize;

    friend bool operator==(const PdfPageRequest&, const PdfPageRequest&) = default;
};

class PdfPageRenderer {
public:
    static constexpr size_t kMemoryBudget = 16'000'000;

    explicit PdfPageRenderer(const PdfFile& file, size_t memoryBudget = kMemoryBudget);

    const PdfFile& file() const { return m_file; }
    const PdfPageTable& cache() const { return m_cache; }
    PdfPageDrawer& getPageDrawer() { return m_drawer; }
    void setView(int32_t currentPage, PageSpan visible);
    // Called when the drawer's preview of a page that is slow to record has grown.
    std::function<void(int32_t page)> onPreview;

    // Clears the cache when the setting changes.
    void setShowsAnnotations(bool shows);
    bool showsAnnotations() const { return m_showsAnnotations; }

    void evictPage(int32_t page) { m_cache.evictPage(page); }
    // The placeholder for a page until it is drawn: its thumbnail or preview. May be null.
    PixelBlockPtr getThumbnailForDrawing(int32_t page) const;

    // ---- Immediately
    std::shared_ptr<const RecordedPage> recordPage(int32_t page);
    // Also stores the links in the cache.
    std::shared_ptr<PdfTextPage> buildTextPage(int32_t page);
    // For searching many pages: decodes no images, and does not change the cache.
    std::u32string getPageText(int32_t page);
    // Renders the page stretched to this size, in RGB 565. Throws EngineError when memory is short.
    PixelBlockPtr renderPage(int32_t page, PixelSize size);

    // Whether something of a page has been left out since the last call, for lack of memory.
    bool takeShortage() { return std::exchange(m_hasShortenedPage, false); }
    void noteShortage() { m_hasShortenedPage = true; }

    // ---- Later, one at a time. Requests that are already queued or fulfilled are ignored.
    void enqueueRequest(const PdfPageRequest& request);
    bool hasRequests() const { return !m_requests.empty(); }
    void processNextRequest();
    void cancelPageRender() { m_requests.clear(); }

private:
    RecordedPage interpret(int32_t page, const std::function<void(DisplayList&)>& onProgress, bool isForText);
    bool hasRoomToRecord();
    bool isMet(const PdfPageRequest& request) const;
    void trimCache();

    const PdfFile& m_file;
    PdfTypefaceCache m_fonts;
    PdfPageDrawer m_drawer;
    PdfPageTable m_cache;
    std::deque<PdfPageRequest> m_requests;
    bool m_showsAnnotations = true;
    bool m_hasShortenedPage = false;
};

}  // namespace kx::pdf
