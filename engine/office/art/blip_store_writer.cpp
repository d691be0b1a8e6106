/*
 * Stores pictures in the delay stream and gives shapes the index to refer to them by. Pictures,
 * patterns and copied entries go through one lookup by the digest of their bytes, which either
 * raises the reference count of an existing entry or appends a blip. The container lists the
 * entries collected so far, so it is written after the last picture.
 */
#include "engine/office/art/blip_store_writer.h"

#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/picture_data.h"

namespace kx::art {

template <typename Write>
uint32_t BlipStoreWriter::findOrWrite(std::span<const uint8_t> picture, Write write) {
    if (picture.empty()) return 0;
    // A new key starts with index 0 and keeps it if nothing is written, so bytes that are not a
    // picture are tried once.
    const auto [known, isNew] = m_indexes.try_emplace(Md4Digest(picture));
    if (!isNew) {
        // With 3 entries in the file already, index 5 is m_entries[1].
        if (known->second != 0) ++m_entries[known->second - m_inFile - 1].cRef;
    } else if (const std::optional<CBlipEntry> entry = write(m_delayStream, picture)) {
        m_entries.push_back(*entry);
        known->second = static_cast<uint32_t>(m_inFile + m_entries.size());
    }
    return known->second;
}

uint32_t BlipStoreWriter::add(std::span<const uint8_t> picture) {
    return findOrWrite(picture, WriteBlipRecord);
}

uint32_t BlipStoreWriter::addPattern(int32_t pattern) {
    return findOrWrite(CFillAttr::makePatternPicture(pattern - 1)->getEncodedData().span(), WriteDibRecord);
}

uint32_t BlipStoreWriter::copy(const CBlipEntry& entry) {
    return findOrWrite(entry.embedded, [&](CStream& out, std::span<const uint8_t> blip) {
        CBlipEntry copied = entry;
        copied.embedded = {};
        copied.cRef = 1;
        copied.size = static_cast<uint32_t>(blip.size());
        // Taken before the write, which moves the position.
        copied.foDelay = static_cast<uint32_t>(out.tell());
        out.write(blip.data(), blip.size());
        return std::optional(copied);
    });
}

void BlipStoreWriter::writeStore(CStream& out) const {
    if (m_entries.empty()) return;
    WriteContainer(out, kBStoreContainer, static_cast<uint16_t>(m_entries.size()), [&] {
        for (const CBlipEntry& entry : m_entries) entry.write(out);
    });
}

}  // namespace kx::art
