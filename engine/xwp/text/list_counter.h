// Counts the items of a list in their order. Readers number the items of their files with it, the editor
// those that follow a change, and writers what the reader of their file will count.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <tuple>

namespace kx {

struct CNumberingDef;

// The numbers of a list's levels at one of its items.
using ListNumbers = std::array<int32_t, 16>;  // as many levels as CLine::m_nLevel can name

class ListCounter {
public:
    // Returns the number of the next item. One that does not follow from those before has its own.
    int32_t count(const CNumberingDef& definition, size_t level, std::optional<int32_t> own = {});
    // Of the last item, as its label shows them. A level without an item is about to begin.
    ListNumbers numbers(const CNumberingDef& definition) const;
    bool hasBegun(size_t level) const { return m_numbers[level].has_value(); }

    friend bool operator==(const ListCounter&, const ListCounter&) = default;

private:
    std::array<std::optional<int32_t>, std::tuple_size_v<ListNumbers>> m_numbers;
};

}  // namespace kx
