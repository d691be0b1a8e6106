/*
 * Shares one entry among equal pictures. One map leads from the hash of the encoded bytes to ids,
 * the other from ids to weak references, so an entry lives as long as someone outside the pool
 * holds its PooledImage. Adding a picture searches by content before it makes a new entry.
 */
#include "engine/xwp/drawing/image_pool.h"

#include <functional>
#include <string_view>

#include "engine/common/stream/text_bytes.h"

namespace kx {

static size_t HashOf(const SharedBytes& bytes) { return std::hash<std::string_view>()(AsText(bytes.span())); }

PooledImage CImagePool::addImage(std::unique_ptr<CPictureData> picture) {
    if (!picture) return nullptr;
    const size_t hash = HashOf(picture->getEncodedData());
    if (PooledImage known = findEqual(*picture, hash)) return known;
    auto entry = std::make_shared<CImagePoolEntry>(CImagePoolEntry{++m_nLastId, std::move(picture)});
    m_ById.emplace(entry->m_nId, entry);
    m_ByContent.emplace(hash, entry->m_nId);
    return entry;
}

PooledImage CImagePool::addImage(StoredBytes encoded) {
    return encoded ? addImage(std::make_unique<CPictureData>(std::move(encoded))) : nullptr;
}

PooledImage CImagePool::adopt(const PooledImage& other) {
    // The bytes go through addImage, so the result has an id of this pool, not that of the other.
    return other ? addImage(other->m_pPicture->getEncodedData()) : nullptr;
}

PooledImage CImagePool::findEqual(CPictureData& picture, size_t hash) {
    auto [at, end] = m_ByContent.equal_range(hash);
    while (at != end) {
        const PooledImage entry = findById(at->second);
        // Different images can have the same hash, so the pictures themselves are compared.
        if (entry && entry->m_pPicture->isSameImage(picture)) return entry;
        // Entries that nobody holds any more are cleared from both maps on the way. The id is read
        // through the iterator, so this must come before erasing there.
        if (!entry) m_ById.erase(at->second);
        at = entry ? std::next(at) : m_ByContent.erase(at);
    }
    return nullptr;
}

PooledImage CImagePool::findById(int32_t id) const {
    const auto found = m_ById.find(id);
    return found == m_ById.end() ? nullptr : found->second.lock();
}

std::vector<PooledImage> CImagePool::getImages() const {
    std::vector<PooledImage> images;
    for (const auto& [id, entry] : m_ById) {
        if (PooledImage image = entry.lock()) images.push_back(std::move(image));
    }
    return images;
}

}  // namespace kx
