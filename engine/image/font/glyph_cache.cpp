/*
 * Finds rendered glyphs by face, glyph and shape through a hash map into a list kept in order of
 * insertion, whose front is evicted first; a lookup does not change that order.
 */
#include "engine/image/font/glyph_cache.h"

#include <utility>

namespace kx {

size_t GlyphCache::Hash::operator()(const GlyphKey& key) const {
    const GlyphShape& shape = key.shape;
    size_t hash = std::hash<const void*>()(key.face);
    for (size_t part :
         {size_t{key.glyphIndex}, static_cast<size_t>(shape.pixelSize), static_cast<size_t>(shape.stretch),
          static_cast<size_t>(shape.angle), size_t{shape.embolden} | shape.slant << 1 | shape.hollow << 2})
        hash = hash * 0x9E3779B97F4A7C15 + part;
    // Multiplying carries differences only upwards, so the upper half is folded back into the
    // lower.
    return hash ^ hash >> 32;
}

const GlyphRecord* GlyphCache::find(const GlyphKey& key) const {
    auto found = m_index.find(key);
    return found == m_index.end() ? nullptr : &found->second->glyph;
}

const GlyphRecord& GlyphCache::insert(const GlyphKey& key, GlyphRecord glyph) {
    m_entries.push_back({key, std::move(glyph)});
    auto newest = std::prev(m_entries.end());
    m_index[key] = newest;
    m_bytes += newest->size();
    while (m_bytes > kBudget && m_entries.size() > 1) evictOldest();
    return newest->glyph;
}

bool GlyphCache::evictOldest() {
    if (m_entries.empty()) return false;
    const Entry& oldest = m_entries.front();
    m_bytes -= oldest.size();
    // The key is read from the entry itself, so the entry goes last.
    m_index.erase(oldest.key);
    m_entries.pop_front();
    return true;
}

}  // namespace kx
