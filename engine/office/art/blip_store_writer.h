// The pictures of the shapes of a file that is written: each is stored once, however many shapes show it.
#pragma once

#include <map>

#include "engine/office/art/blip_store.h"

namespace kx::art {

class BlipStoreWriter {
public:
    // The blips go to the end of this stream at once.
    explicit BlipStoreWriter(CStream& delayStream) : m_delayStream(delayStream) {}

    // Both answer the index that a shape names it by, from 1; 0 for bytes that are no picture.
    uint32_t add(std::span<const uint8_t> picture);
    // From CFillAttr::pattern.
    uint32_t addPattern(int32_t pattern);
    // As another file has it, with the blip in the entry. 0 for one that has none.
    uint32_t copy(const CBlipEntry& entry);

    const std::vector<CBlipEntry>& entries() const { return m_entries; }
    // The OfficeArtBStoreContainer; nothing without pictures.
    void writeStore(CStream& out) const;

private:
    template <typename Write>
    uint32_t findOrWrite(std::span<const uint8_t> picture, Write write);

    CStream& m_delayStream;
    std::vector<CBlipEntry> m_entries;
    std::map<BlipId, uint32_t> m_indexes;
};

}  // namespace kx::art
