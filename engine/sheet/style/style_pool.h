// A pool of format records that cells share by index. Records are immutable: change a copy and get its index
// with findOrAdd. A reference to a record is valid until the pool is cleared or assigned.
#pragma once

#include <cstdint>
#include <deque>
#include <unordered_map>
#include <utility>

namespace kx::sheet {

// T has == and hash().
template <typename T>
class StylePool {
public:
    // Indexes have 16 bits. A full pool adds nothing, and returns 0.
    static constexpr int32_t kCapacity = 65535;

    int32_t size() const { return static_cast<int32_t>(m_records.size()); }
    bool has(int32_t index) const { return index >= 0 && index < size(); }
    // Invalid indexes from files give the first record, or a blank one.
    const T& operator[](int32_t index) const {
        static const T blank;
        return has(index) ? m_records[index] : m_records.empty() ? blank : m_records[0];
    }
    auto begin() const { return m_records.begin(); }
    auto end() const { return m_records.end(); }

    // The first equal record, or -1.
    int32_t findEqual(const T& record) const {
        int32_t found = -1;
        for (auto [at, end] = m_byHash.equal_range(record.hash()); at != end; ++at) {
            if ((found < 0 || at->second < found) && m_records[at->second] == record) found = at->second;
        }
        return found;
    }
    int32_t findOrAdd(const T& record) {
        int32_t found = findEqual(record);
        return found >= 0 ? found : append(record);
    }
    // For readers of files with numbered records.
    int32_t append(const T& record) {
        if (size() == kCapacity) return 0;
        if (findEqual(record) < 0) m_byHash.emplace(record.hash(), size());
        m_records.push_back(record);
        return size() - 1;
    }
    // Changes records for all cells that use them.
    template <typename Change>
    void changeAll(Change change) {
        std::deque<T> records = std::move(m_records);
        clear();
        for (T& record : records) {
            change(record, size());
            append(record);
        }
    }
    void clear() {
        m_records.clear();
        m_byHash.clear();
    }

private:
    std::deque<T> m_records;
    std::unordered_multimap<size_t, int32_t> m_byHash;
};

template <typename... Numbers>
constexpr size_t HashOf(Numbers... numbers) {
    size_t hash = 0;
    ((hash = hash * 1000003 + static_cast<size_t>(numbers)), ...);
    return hash;
}

}  // namespace kx::sheet
