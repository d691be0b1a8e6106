/*
 * Finds the properties of a byte of the text through pages of 512 bytes, and packs such pages for
 * writing. A page has the edges of its runs and then their entries at the front, the properties
 * towards the back, and the number of runs in its last byte. Reading merges the runs of all pages
 * into one ascending list for a binary search. Writing fills a page from both ends and starts the
 * next when the two would meet.
 */
#include "engine/office/doc/records/property_pages.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

namespace kx::doc {

namespace {

constexpr size_t kCountAt = kFkpSize - 1;
constexpr uint32_t kPageNumberBits = 0x3FFFFF;

// The entry of a run begins with the offset of its properties, in units of two bytes.
size_t EntrySize(PropertyKind kind) { return kind == PropertyKind::character ? 1 : 13; }

Grpprl PropertiesAt(PropertyKind kind, const FkpPage& page, size_t offset) {
    if (offset == 0) return {};
    // For paragraphs a nonzero size n means 2n - 1 bytes, and a zero is followed by a second size
    // that means 2n: 3 gives 5 bytes, 0 and 3 give 6. WithSize is the inverse.
    size_t size = page[offset++];
    if (kind == PropertyKind::paragraph) size = size != 0 ? 2 * size - 1 : 2 * size_t{page[offset++]};
    return offset + size <= kFkpSize ? Grpprl(page).subspan(offset, size) : Grpprl();
}

ByteWriter WithSize(PropertyKind kind, Grpprl properties) {
    ByteWriter stored;
    if (kind == PropertyKind::character)
        stored.u8(properties.size());
    else if (properties.size() % 2 != 0)
        stored.u8((properties.size() + 1) / 2);
    else
        stored.u8(0).u8(properties.size() / 2);
    stored.bytes(properties);
    return stored;
}

}  // namespace

PropertyPages::PropertyPages(PropertyKind kind, ByteReader binTable, CStream& wordDocument) {
    const Plex bins(binTable, sizeof(uint32_t));
    std::unordered_set<size_t> seen;
    for (size_t index = 0; index < bins.count(); ++index) {
        const size_t offset = (bins.entry(index).u32() & kPageNumberBits) * kFkpSize;
        // Pages that are not completely in the stream are skipped, and so is one that was listed
        // before, which saves loading it again.
        if (offset + kFkpSize > wordDocument.getSize() || !seen.insert(offset).second) continue;
        // The runs keep spans into the page. Adding to the end of a deque does not move its
        // elements, as growing a vector would.
        FkpPage& page = m_pages.emplace_back();
        wordDocument.seek(offset);
        wordDocument.readExactly(page.data(), page.size());
        addRuns(kind, page);
    }
}

void PropertyPages::addRuns(PropertyKind kind, const FkpPage& page) {
    const size_t count = page[kCountAt], entriesAt = (count + 1) * sizeof(uint32_t);
    // The edges and entries must end before the count byte, which limits a page to 101 character
    // runs or 29 paragraph runs. A larger count drops the whole page.
    if (entriesAt + count * EntrySize(kind) > kCountAt) return;
    const auto add = [&](PropertyRun run) {
        // Keeps the ends strictly ascending, which the search in find needs, even if pages overlap
        // or are out of order.
        if (m_runs.empty() || run.fcEnd > m_runs.back().fcEnd) m_runs.push_back(run);
    };
    ByteReader edges(page);
    // The first edge ends a run without properties that covers any gap since the page before. If
    // the pages adjoin, it equals the last end and is dropped.
    add({edges.u32()});
    for (size_t run = 0; run < count; ++run)
        add({edges.u32(), PropertiesAt(kind, page, 2 * size_t{page[entriesAt + run * EntrySize(kind)]})});
}

PropertyRun PropertyPages::find(uint64_t fc) const {
    const auto found =
        std::ranges::partition_point(m_runs, [&](const PropertyRun& run) { return run.fcEnd <= fc; });
    return found == m_runs.end() ? PropertyRun{UINT32_MAX} : *found;
}

// ---- Writing

size_t FkpWriter::headSize(size_t runs) const {
    return (runs + 1) * sizeof(uint32_t) + runs * EntrySize(m_kind);
}

size_t FkpWriter::find(Grpprl stored) const {
    // Equal properties are stored once in a page and shared by its runs. The comparison includes
    // the size bytes, and an offset of 0 means a run without properties.
    for (size_t words : m_offsets) {
        const Grpprl rest = Grpprl(m_page).subspan(2 * words);
        if (words != 0 && stored.size() <= rest.size() &&
            std::ranges::equal(stored, rest.first(stored.size())))
            return 2 * words;
    }
    return 0;
}

size_t FkpWriter::place(Grpprl stored) {
    // The head is not written yet, so its future size, with the new run included, has to be kept
    // free. Even shared properties need room for their entry.
    const size_t head = headSize(m_offsets.size() + 1);
    if (const size_t offset = find(stored); offset != 0 && head <= m_free) return offset;
    // The extra byte allows for rounding down to an even offset: 10 bytes below 511 go to 500, not
    // 501. Paragraph properties of 480 bytes are stored as 482 and need 21 + 482 + 1 = 504, which
    // fits into an empty page.
    if (head + stored.size() + 1 > m_free) return 0;
    m_free = (m_free - stored.size()) & ~size_t{1};
    std::ranges::copy(stored, m_page.begin() + static_cast<ptrdiff_t>(m_free));
    return m_free;
}

void FkpWriter::addRun(uint32_t fcEnd, Grpprl properties) {
    const ByteWriter stored = WithSize(m_kind, properties);
    size_t offset = place(stored.data());
    if (offset == 0) {
        // The run did not fit, so it is tried once more on an empty page. Its start is the last
        // edge, which finishPage carries over.
        finishPage();
        offset = place(stored.data());
        if (offset == 0) throw std::logic_error("properties are too long for a page");
    }
    m_offsets.push_back(static_cast<uint8_t>(offset / 2));
    m_edges.push_back(fcEnd);
}

void FkpWriter::finishPage() {
    if (m_offsets.empty()) return;
    ByteWriter head;
    for (uint32_t edge : m_edges) head.u32(edge);
    // Only the offset in an entry is used; the other 12 bytes of a paragraph's entry are zero.
    for (uint8_t words : m_offsets) head.u8(words).zeros(EntrySize(m_kind) - 1);
    std::ranges::copy(head.data(), m_page.begin());
    m_page[kCountAt] = static_cast<uint8_t>(m_offsets.size());
    m_pages.push_back(std::exchange(m_page, {}));
    // The last edge is also where the next page begins. After the final page it remains as the end
    // of the bin table.
    m_edges = {m_edges.back()};
    m_offsets.clear();
    m_free = kCountAt;
}

void FkpWriter::write(CStream& wordDocument, ByteWriter& binTable) {
    finishPage();
    PlexBuilder bins;
    for (const FkpPage& page : m_pages) {
        // The page number comes from the current position, so it must be taken before the page is
        // written. The first edge of the page is its position in the bin table.
        bins.add(ByteReader(page).u32()).u32(wordDocument.tell() / kFkpSize);
        wordDocument.write(page.data(), page.size());
    }
    bins.write(binTable, m_edges.back());
}

}  // namespace kx::doc
