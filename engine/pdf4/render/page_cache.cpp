/*
 * Keeps the entries by page number and chooses which to evict by their distance from the current
 * page. Sizes are added up anew for each query, so callers may fill an entry through its reference
 * without reporting the change.
 */
#include "engine/pdf4/render/page_cache.h"

namespace kx::pdf {

size_t PdfPageEntry::memorySize() const {
    return (recorded ? recorded->bytes : 0) + (text ? text->memorySize() : 0) +
           (thumbnail ? GetDibImageSize(*thumbnail) : 0);
}

const PdfPageEntry& PdfPageTable::find(int32_t page) const {
    // Shared by all misses, so that a reference can be returned without adding an entry.
    static const PdfPageEntry kNothing;
    const auto found = m_entries.find(page);
    return found == m_entries.end() ? kNothing : found->second;
}

size_t PdfPageTable::bytesUsed() const {
    size_t bytes = m_fixedBytes;
    for (const auto& [page, entry] : m_entries) bytes += entry.memorySize();
    return bytes;
}

int32_t PdfPageTable::distanceOf(int32_t page) const {
    // With current page 10, page 9 has distance 1, page 8 has 6, and so has page 16.
    constexpr int32_t kWeightBehind = 3;
    if (m_visible.contains(page)) return 0;
    if (page >= m_currentPage) return page - m_currentPage;
    return page == m_currentPage - 1 ? 1 : kWeightBehind * (m_currentPage - page);
}

void PdfPageTable::evictOutsideWindow(int32_t count) {
    const int32_t first = std::max(m_currentPage - 1, 1);
    // With current page 10 and a count of 6, these are pages 9 to 14; with page 1, pages 1 to 6.
    const PageSpan window{first, first + count - 1};
    std::erase_if(m_entries, [&](const auto& entry) {
        return !window.contains(entry.first) && distanceOf(entry.first) != 0;
    });
}

bool PdfPageTable::evictFarPages(size_t limit) {
    while (bytesUsed() > limit) {
        const auto farthest = std::ranges::max_element(
            m_entries, {}, [this](const auto& entry) { return distanceOf(entry.first); });
        // Distance 0 means that just visible pages or the current one are left.
        if (farthest == m_entries.end() || distanceOf(farthest->first) == 0) return false;
        m_entries.erase(farthest);
    }
    return true;
}

}  // namespace kx::pdf
