// Numbers items 0, 1, 2... in the order of their first use. Writers use it to collect the tables of a file
// while they write the references to them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

namespace kx {

template <typename T, typename Hash = std::hash<T>>
class FirstUseOrder {
public:
    int32_t numberOf(const T& item) {
        if (m_items.size() * 2 >= m_slots.size()) addSlots();
        const uint32_t hash = spreadHashOf(item);
        for (size_t place = hash;; ++place) {
            Slot& slot = slotAt(place);
            if (slot.number == kNone) {
                slot = {hash, size()};
                m_items.push_back(item);
                return slot.number;
            }
            if (slot.hash == hash && m_items[static_cast<size_t>(slot.number)] == item) return slot.number;
        }
    }

    int32_t size() const { return static_cast<int32_t>(m_items.size()); }
    // The items, indexed by their number.
    const std::vector<T>& items() const { return m_items; }

private:
    static constexpr int32_t kNone = -1;
    struct Slot {
        uint32_t hash = 0;
        int32_t number = kNone;
    };

    // Standard hashes of numbers and pointers are the values themselves, which lie close together.
    static uint32_t spreadHashOf(const T& item) {
        constexpr uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
        return static_cast<uint32_t>(uint64_t{Hash()(item)} * kGoldenRatio >> 32);
    }
    // Their number is a power of two.
    Slot& slotAt(size_t place) { return m_slots[place & (m_slots.size() - 1)]; }

    void addSlots() {
        constexpr size_t kFewest = 16;
        const std::vector<Slot> before = std::exchange(m_slots, {});
        m_slots.resize(std::max(before.size() * 2, kFewest));
        for (const Slot& slot : before) {
            if (slot.number == kNone) continue;
            size_t place = slot.hash;
            while (slotAt(place).number != kNone) ++place;
            slotAt(place) = slot;
        }
    }

    std::vector<T> m_items;
    std::vector<Slot> m_slots;  // an item is in the first free one from the place that its hash names
};

}  // namespace kx
