// Where the characters of a line are: the x of each, in twips, and that of the end of the last one.
//
// A document has millions of them, and hardly a line is so wide that one needs more than 16 bits.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>
#include <vector>

namespace kx {

// A sequence that is changed only as a whole, by assignment. One width holds for all its values,
// so any index is found without a search, and readers get a full int32_t in both cases.
class LinePositions {
public:
    // Gives values, not references, as no int32_t is stored that one could refer to. It keeps a
    // pointer to the positions, so these must outlive it.
    class Iterator {
    public:
        using iterator_category = std::input_iterator_tag;
        using iterator_concept = std::forward_iterator_tag;
        using value_type = int32_t;
        using difference_type = std::ptrdiff_t;
        using pointer = void;
        using reference = int32_t;

        Iterator() = default;
        Iterator(const LinePositions& positions, size_t index) : m_positions(&positions), m_index(index) {}
        int32_t operator*() const { return (*m_positions)[m_index]; }
        Iterator& operator++() { return ++m_index, *this; }
        Iterator operator++(int) { return {*m_positions, m_index++}; }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        const LinePositions* m_positions = nullptr;
        size_t m_index = 0;
    };

    LinePositions() = default;
    LinePositions(const std::vector<int32_t>& positions);  // NOLINT(google-explicit-constructor)
    LinePositions(const LinePositions& other) { *this = other; }
    LinePositions(LinePositions&&) noexcept = default;
    LinePositions& operator=(const LinePositions& other);
    LinePositions& operator=(LinePositions&&) noexcept = default;
    ~LinePositions() = default;

    size_t size() const { return m_count; }
    bool empty() const { return m_count == 0; }
    int32_t operator[](size_t index) const {
        return m_isWide ? static_cast<int32_t>(static_cast<uint16_t>(m_halves[2 * index]) |
                                               static_cast<uint32_t>(m_halves[2 * index + 1]) << 16)
                        : m_halves[index];
    }
    // Neither this nor back() may be called while empty: there is no array then, and size() - 1
    // would wrap around.
    int32_t front() const { return (*this)[0]; }
    int32_t back() const { return (*this)[size() - 1]; }
    Iterator begin() const { return {*this, 0}; }
    Iterator end() const { return {*this, size()}; }
    operator std::vector<int32_t>() const { return {begin(), end()}; }  // NOLINT(google-explicit-constructor)

    // Builds a vector from each side, so a comparison costs two allocations unless the lines are
    // empty.
    friend bool operator==(const LinePositions& a, const LinePositions& b) {
        return std::vector<int32_t>(a) == std::vector<int32_t>(b);
    }

private:
    // The length of m_halves: 5 positions take 5 halves when narrow and 10 when wide.
    size_t halves() const { return m_isWide ? 2 * size() : size(); }

    // Null while there are no positions.
    std::unique_ptr<int16_t[]> m_halves;
    uint32_t m_count : 31 = 0;
    bool m_isWide : 1 = false;
};

}  // namespace kx
