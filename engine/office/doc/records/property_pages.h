// The formatted disk pages of the stream "WordDocument" ([MS-DOC] 2.9.33 ChpxFkp, 2.9.174 PapxFkp): which
// modifiers hold for which bytes of the text. A bin table in the table stream lists the pages.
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
    // A page that is missing or damaged, and a run that leaves its page, have no properties.
    PropertyPages(PropertyKind kind, ByteReader binTable, CStream& wordDocument);

    // The run that has this byte. Between the runs it has no properties.
    PropertyRun find(uint64_t fc) const;

private:
    void addRuns(PropertyKind kind, const FkpPage& page);

    std::deque<FkpPage> m_pages;
    std::vector<PropertyRun> m_runs;  // each begins where the one before ends
};

// Packs runs into pages, in the order of the text.
class FkpWriter {
public:
    // Longer properties fit no page.
    static constexpr size_t kLongestParagraph = 480;

    FkpWriter(PropertyKind kind, uint32_t fcStart) : m_kind(kind), m_edges{fcStart} {}

    void addRun(uint32_t fcEnd, Grpprl properties);
    // The pages go behind what the stream has, which ends with a whole page.
    void write(CStream& wordDocument, ByteWriter& binTable);

private:
    // Where the page has them; 0 when they are not there, and when there is no room.
    size_t find(Grpprl stored) const;
    size_t place(Grpprl stored);
    size_t headSize(size_t runs) const;
    void finishPage();

    PropertyKind m_kind;
    std::vector<FkpPage> m_pages;
    // The page in the making, which fills from both ends.
    FkpPage m_page{};
    std::vector<uint32_t> m_edges;
    std::vector<uint8_t> m_offsets;
    size_t m_free = kFkpSize - 1;
};

}  // namespace kx::doc
