// Writes the pictures of shapes. Each picture is stored once, even if several shapes show it.
#pragma once

#include <map>

#include "engine/office/art/blip_store.h"

namespace kx::art {

class BlipStoreWriter {
public:
    // Blips are appended to this stream immediately. Their entries follow those that a file has already.
    explicit BlipStoreWriter(CStream& delayStream, size_t inFile = 0)
        : m_delayStream(delayStream), m_inFile(inFile) {}

    // Both return the index for references from shapes, from 1; 0 for bytes that are not a picture.
    uint32_t add(std::span<const uint8_t> picture);
    // From CFillAttr::pattern.
    uint32_t addPattern(int32_t pattern);
    // Copies an entry of another file that contains its blip. 0 for an entry without one.
    uint32_t copy(const CBlipEntry& entry);

    const std::vector<CBlipEntry>& entries() const { return m_entries; }
    // The OfficeArtBStoreContainer; writes nothing without pictures.
    void writeStore(CStream& out) const;

private:
    template <typename Write>
    uint32_t findOrWrite(std::span<const uint8_t> picture, Write write);

    CStream& m_delayStream;
    const size_t m_inFile;
    std::vector<CBlipEntry> m_entries;
    std::map<BlipId, uint32_t> m_indexes;
};

}  // namespace kx::art
