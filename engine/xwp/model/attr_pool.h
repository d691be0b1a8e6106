// Attributes are kept once: characters and lines hold the index of a record in their document's pool.
//
// A record in a pool never changes. To change the look of something, change a copy of its record, ask the
// pool for the index of that (findOrAdd) and store the index.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <initializer_list>
#include <unordered_map>

namespace kx {

inline size_t MixHash(std::initializer_list<uint64_t> parts) {
    uint64_t hash = 0;
    for (uint64_t part : parts) {
        hash = (hash ^ part) * 0x9E3779B97F4A7C15;
        hash ^= hash >> 32;
    }
    return static_cast<size_t>(hash);
}

// Attr has ==, and HashAttr(attr) that agrees with it.
template <typename Attr>
class AttrPool {
public:
    // Index 0 is always there and has the defaults.
    explicit AttrPool(const Attr& usual = Attr()) : m_Default(usual) { append(usual); }
    // A cell of text (text_char.h) has no room for larger indexes.
    static constexpr int32_t kMaxCount = 1 << 20;

    int32_t getCount() const { return static_cast<int32_t>(m_Records.size()); }
    // Any index outside the pool reads as the default record.
    const Attr& get(int32_t index) const {
        return index >= 0 && index < getCount() ? m_Records[index] : m_Default;
    }

    // The record equal to this one, which is added when there is none: nobody sees that of the others. A full
    // pool answers with the first record.
    int32_t findOrAdd(const Attr& attr) const {
        if (m_nLastHit < getCount() && m_Records[m_nLastHit] == attr) return m_nLastHit;
        int32_t found = -1;
        auto [from, to] = m_ByHash.equal_range(HashAttr(attr));
        for (auto at = from; at != to; ++at) {
            if ((found < 0 || at->second < found) && m_Records[at->second] == attr) found = at->second;
        }
        if (found < 0 && getCount() < kMaxCount) found = append(attr);
        return m_nLastHit = std::max(found, 0);
    }

    // What new text starts from. Setting up a document may change it.
    Attr m_Default;

private:
    int32_t append(const Attr& attr) const {
        m_ByHash.emplace(HashAttr(attr), getCount());
        m_Records.push_back(attr);
        return getCount() - 1;
    }

    mutable std::deque<Attr> m_Records;  // records stay where they are while it grows
    mutable std::unordered_multimap<size_t, int32_t> m_ByHash;
    mutable int32_t m_nLastHit = 0;
};

}  // namespace kx
