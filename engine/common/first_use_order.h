// Numbers items 0, 1, 2... in the order of their first use. Writers use it to collect the tables of a file
// while they write the references to them.
#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

namespace kx {

template <typename T, typename Hash = std::hash<T>>
class FirstUseOrder {
public:
    int32_t numberOf(const T& item) {
        const auto [entry, isNew] = m_numbers.try_emplace(item, size());
        if (isNew) m_items.push_back(item);
        return entry->second;
    }

    int32_t size() const { return static_cast<int32_t>(m_items.size()); }
    // The items, indexed by their number.
    const std::vector<T>& items() const { return m_items; }

private:
    std::vector<T> m_items;
    std::unordered_map<T, int32_t, Hash> m_numbers;
};

}  // namespace kx
