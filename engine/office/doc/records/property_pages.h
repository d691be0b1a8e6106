// The formatted disk pages of the stream "WordDocument" ([MS-DOC] 2.9.33 ChpxFkp, 2.9.174 PapxFkp): the
// modifiers for ranges of bytes of the text. A bin table in the table stream lists the pages.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/office/doc/records/modifiers.h"
#include "engine/office/doc/records/plex.h"

namespace kx::doc {

// The properties of a paragraph begin with the 16-bit index of its style.
enum class PropertyKind : uint8_t { character, paragraph };

constexpr size_t kFkpSize = 512;
using FkpPage = std::array<uint8_t, kFkpSize>;

struct PropertyRun {
    uint32_t fcEnd = 0;
    Grpprl properties;
};

class PropertyPages {
public:
    PropertyPages() = default;
    // Text of a missing or damaged page, and runs whose properties exceed their page, have no properties.
    PropertyPages(PropertyKind kind, ByteReader binTable, CStream& wordDocument);

    // The run with this byte; without properties if there is none.
    PropertyRun find(uint64_t fc) const;

private:
    void addRuns(PropertyKind kind, const FkpPage& page);

    std::deque<FkpPage> m_pages;
    std::vector<PropertyRun> m_runs;  // each begins where the one before ends
};

// Packs runs into pages, in the order of the text.
class FkpWriter {
public:
    // Longer properties do not fit into a page.
    static constexpr size_t kLongestParagraph = 480;

    FkpWriter(PropertyKind kind, uint32_t fcStart) : m_kind(kind), m_edges{fcStart} {}

    void addRun(uint32_t fcEnd, Grpprl properties);
    // Appends the pages to the stream, whose size must be a multiple of the page size.
    void write(CStream& wordDocument, ByteWriter& binTable);

private:
    // Both return the position of the properties in the page; 0 if they are not there, or there is no room.
    size_t find(Grpprl stored) const;
    size_t place(Grpprl stored);
    size_t headSize(size_t runs) const;
    void finishPage();

    PropertyKind m_kind;
    std::vector<FkpPage> m_pages;
    // The current page, which is filled from both ends.
    FkpPage m_page{};
    std::vector<uint32_t> m_edges;
    std::vector<uint8_t> m_offsets;
    size_t m_free = kFkpSize - 1;
};

}  // namespace kx::doc
