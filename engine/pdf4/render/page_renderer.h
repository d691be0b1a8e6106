// Makes what the view needs of a page (its display list, its text and links, a thumbnail) and keeps it in the
// page cache: at once for what is needed now, and through a queue for what may be needed soon.
//
// Everything that makes something may yield, and may be called again by another task meanwhile. Of a page
// for which memory is short there is as much as fits.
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
    // Told when more of a page that takes long to record is in the drawer's preview.
    std::function<void(int32_t page)> onPreview;

    // Drops all that was made with the other setting.
    void setShowsAnnotations(bool shows);
    bool showsAnnotations() const { return m_showsAnnotations; }

    void evictPage(int32_t page) { m_cache.evictPage(page); }
    // What stands in for a page until it is drawn: its thumbnail or preview. May be null.
    PixelBlockPtr getThumbnailForDrawing(int32_t page) const;

    // ---- At once
    std::shared_ptr<const RecordedPage> recordPage(int32_t page);
    // Leaves the links in the cache, too.
    std::shared_ptr<PdfTextPage> buildTextPage(int32_t page);
    // For going through many pages: no image is decoded, and the cache stays as it is.
    std::u32string getPageText(int32_t page);
    // RGB 565, the page stretched to this size. Throws EngineError when memory is short.
    PixelBlockPtr renderPage(int32_t page, PixelSize size);

    // Whether memory was too short for all of a page that was recorded since the last call.
    bool takeShortage() { return std::exchange(m_hasShortenedPage, false); }

    // ---- Later, one at a time. What is there or queued already is not asked for again.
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
