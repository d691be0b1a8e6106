// Dynamic arrays with copy on write.
//
// Copies share their elements until one of them is written to: every function that may write (a non-const
// `at`, `data`, `begin`, `append`...) first makes a private copy of the elements. Therefore pointers and
// references to elements are invalid after the array is copied or resized. An index outside the array throws.
// The elements are on the engine heap.
//
// Sizes and positions are always counts of elements, whatever the element's size in bytes.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <type_traits>
#include <utility>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap_allocator.h"
#include "engine/common/text/ref_string.h"

namespace kx {

[[noreturn]] void ThrowBadIndex(int index, int count);

template <typename T>
class CBufferArray {
public:
    CBufferArray() = default;
    // `size` zero elements.
    explicit CBufferArray(int size) { setSize(size); }
    explicit CBufferArray(std::span<const T> elements) { setElements(elements); }
    CBufferArray(const CBufferArray& other) noexcept : m_block(other.m_block) {
        if (m_block) ++m_block->references;
    }
    CBufferArray(CBufferArray&& other) noexcept : m_block(std::exchange(other.m_block, nullptr)) {}
    CBufferArray& operator=(CBufferArray other) noexcept {
        std::swap(m_block, other.m_block);
        return *this;
    }
    ~CBufferArray() {
        if (m_block && --m_block->references == 0) delete m_block;
    }

    int count() const { return m_block ? static_cast<int>(m_block->elements.size()) : 0; }
    bool isEmpty() const { return count() == 0; }

    const T& at(int index) const { return data()[checked(index)]; }
    T& at(int index) { return data()[checked(index)]; }
    const T& operator[](int index) const { return at(index); }
    T& operator[](int index) { return at(index); }

    const T* data() const { return m_block ? m_block->elements.data() : nullptr; }
    T* data() { return m_block ? detach().data() : nullptr; }
    const T* begin() const { return data(); }
    const T* end() const { return data() + count(); }
    T* begin() { return data(); }
    T* end() { return data() + count(); }
    std::span<const T> span() const { return {data(), static_cast<size_t>(count())}; }

    void clear() { *this = CBufferArray(); }
    // New elements are zero; a negative size counts as 0.
    void setSize(int size) {
        if (size <= 0) return clear();
        HeapVector<T>& elements = detach();
        size_t wanted = static_cast<size_t>(size);
        if (wanted > elements.capacity()) elements.reserve(wanted + kSpareBytes / sizeof(T));
        elements.resize(wanted);
    }
    void setElements(std::span<const T> elements) {
        *this = CBufferArray(new SharedBlock{1, {elements.begin(), elements.end()}});
    }

    T& append(T element) { return detach().emplace_back(std::move(element)); }
    void insertAt(int index, T element) {
        if (index != count()) checked(index);
        HeapVector<T>& elements = detach();
        elements.insert(elements.begin() + index, std::move(element));
    }
    // Clips at the end.
    void removeAt(int index, int n = 1) {
        int last = checked(index) + std::clamp(n, 0, count() - index);
        HeapVector<T>& elements = detach();
        elements.erase(elements.begin() + index, elements.begin() + last);
    }

    // The first element at or after `from` that equals the value, or -1.
    int find(const T& value, int from = 0) const {
        for (int i = std::max(from, 0); i < count(); ++i) {
            if (data()[i] == value) return i;
        }
        return -1;
    }
    // Sets every element; a count also sets the size.
    void fill(T value, int size = -1) {
        if (size >= 0) setSize(size);
        std::fill(begin(), end(), value);
    }
    friend bool operator==(const CBufferArray& a, const CBufferArray& b) {
        return a.m_block == b.m_block || std::equal(a.begin(), a.end(), b.begin(), b.end());
    }

private:
    static_assert(!std::is_same_v<T, bool>, "use uint8_t");
    static constexpr size_t kSpareBytes = 100;

    struct SharedBlock {
        int references = 1;
        HeapVector<T> elements;
    };

    explicit CBufferArray(SharedBlock* block) : m_block(block) {}

    HeapVector<T>& detach() {
        if (!m_block) m_block = new SharedBlock;
        if (m_block->references > 1) *this = CBufferArray(new SharedBlock{1, m_block->elements});
        return m_block->elements;
    }
    int checked(int index) const {
        if (index < 0 || index >= count()) ThrowBadIndex(index, count());
        return index;
    }

    SharedBlock* m_block = nullptr;
};

using CByteArray = CBufferArray<uint8_t>;
using CSharedBuffer = CByteArray;
using CWordArray = CBufferArray<uint16_t>;
using CIntArray = CBufferArray<int32_t>;
using CDwordArray = CBufferArray<uint32_t>;
using CFloatArray = CBufferArray<float>;
using StringArray = CBufferArray<RefString>;
using CStringPtrArray = StringArray;
using CPointArray = CBufferArray<VxPoint>;
using CShapePointArray = CPointArray;
// An array of non-owning pointers.
template <typename T>
using CObjPtrArray = CBufferArray<T*>;

}  // namespace kx
