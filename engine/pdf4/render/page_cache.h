// What has been made of the pages near the view, within a budget of memory.
//
// Whoever works with a part of an entry across a yield point holds its pointer: the entry may go meanwhile.
#pragma once

#include <map>

#include "engine/pdf4/text/links.h"

namespace kx::pdf {

// From the first to the last, both included.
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

    // An empty entry for a page of which nothing is kept.
    const PdfPageEntry& find(int32_t page) const;
    PdfPageEntry& getEntry(int32_t page) { return m_entries[page]; }
    size_t bytesUsed() const;
    size_t budget() const { return m_budget; }

    // The pages in view are never evicted, whatever they take.
    void setView(int32_t currentPage, PageSpan visible) { m_currentPage = currentPage, m_visible = visible; }
    // Keeps the page before the current one and those that follow, `count` in all.
    void evictOutsideWindow(int32_t count);
    // Until no more than `limit` bytes are used; readers go forward, so pages behind go first. False when
    // that is not enough.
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
