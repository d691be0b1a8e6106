// Keeps rendered glyphs, so that each is rendered once. Beyond its budget the cache evicts the oldest.
#pragma once

#include <cstdint>
#include <list>
#include <unordered_map>

#include "engine/image/font/freetype_layer.h"
#include "engine/image/font/glyph_record.h"

namespace kx {

struct GlyphKey {
    const FontFace* face = nullptr;
    uint32_t glyphIndex = 0;
    GlyphShape shape;

    friend bool operator==(const GlyphKey&, const GlyphKey&) = default;
};

class GlyphCache {
public:
    static constexpr size_t kBudget = 1 << 20;

    // Null when there is none. The pointer is valid until the next insert or eviction.
    const GlyphRecord* find(const GlyphKey& key) const;
    // A glyph larger than the budget is kept as the only one.
    const GlyphRecord& insert(const GlyphKey& key, GlyphRecord glyph);
    // False when the cache is empty.
    bool evictOldest();

    size_t bytesInUse() const { return m_bytes; }

private:
    struct Entry {
        GlyphKey key;
        GlyphRecord glyph;
        size_t size() const { return sizeof(Entry) + glyph.bytes(); }
    };
    struct Hash {
        size_t operator()(const GlyphKey& key) const;
    };

    std::list<Entry> m_entries;  // the oldest first
    std::unordered_map<GlyphKey, std::list<Entry>::iterator, Hash> m_index;
    size_t m_bytes = 0;
};

}  // namespace kx
