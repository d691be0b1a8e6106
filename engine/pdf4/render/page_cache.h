// Caches the display lists, texts and thumbnails of the pages near the view, within a memory budget.
//
// A caller that uses a part of an entry across a yield must keep a copy of its shared pointer, because the
// entry may be evicted meanwhile.
#pragma once

#include <map>

#include "engine/pdf4/text/links.h"

namespace kx::pdf {

// A range of pages, including both ends.
struct PageSpan {
    int32_t first = 1;
    int32_t last = 1;

    bool contains(int32_t page) const { return first <= page && page <= last; }
};

struct PdfPageEntry {
    std::shared_ptr<const RecordedPage> recorded;
    std::shared_ptr<PdfTextPage> text;
    std::vector<PdfLinkEntry> links;  // made with the text
    PixelBlockPtr thumbnail;          // the whole page in RGB 565

    size_t memorySize() const;
};

class PdfPageTable {
public:
    // `fixedBytes` count against the budget from the start.
    PdfPageTable(size_t budget, size_t fixedBytes) : m_budget(budget), m_fixedBytes(fixedBytes) {}

    // Returns an empty entry for a page that is not cached.
    const PdfPageEntry& find(int32_t page) const;
    PdfPageEntry& getEntry(int32_t page) { return m_entries[page]; }
    size_t bytesUsed() const;
    size_t budget() const { return m_budget; }

    // The visible pages are never evicted, whatever their size.
    void setView(int32_t currentPage, PageSpan visible) { m_currentPage = currentPage, m_visible = visible; }
    // Keeps `count` pages, from the one before the current page on.
    void evictOutsideWindow(int32_t count);
    // Evicts pages until no more than `limit` bytes are used, first those before the current page because
    // users mostly read forward. Returns false if that is not enough.
    bool evictFarPages(size_t limit);
    void evictPage(int32_t page) { m_entries.erase(page); }
    void releaseAll() { m_entries.clear(); }

private:
    int32_t distanceOf(int32_t page) const;

    size_t m_budget;
    size_t m_fixedBytes;
    std::map<int32_t, PdfPageEntry> m_entries;
    int32_t m_currentPage = 1;
    PageSpan m_visible;
};

}  // namespace kx::pdf
