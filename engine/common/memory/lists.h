// Two collections of pointers: slots with an index, any of which may be null, and a linked list that
// remembers a current position.
//
// CPointerArray and CLinkedList do not own their elements; COwnedPtrArray and COwnedList own them, and take
// and return std::unique_ptr.
#pragma once

#include <algorithm>
#include <list>
#include <memory>
#include <vector>

#include "engine/common/memory/shared_buffer.h"

namespace kx {

template <typename Pointer>
class PointerSlots {
public:
    using Element = std::remove_reference_t<decltype(*std::declval<Pointer>())>;

    int count() const { return static_cast<int>(m_slots.size()); }
    // The number of slots that are not null.
    int getCount() const {
        return static_cast<int>(std::count_if(m_slots.begin(), m_slots.end(),
                                              [](const Pointer& slot) { return slot != nullptr; }));
    }
    // Null for an empty slot or an invalid index.
    Element* getAt(int index) const { return isInside(index) ? std::to_address(m_slots[index]) : nullptr; }
    Element* operator[](int index) const { return getAt(index); }
    auto begin() const { return m_slots.begin(); }
    auto end() const { return m_slots.end(); }

    void setSize(int size) { m_slots.resize(std::max(size, 0)); }
    void removeAll() { m_slots.clear(); }
    void append(Pointer element) { m_slots.push_back(std::move(element)); }
    void setAt(int index, Pointer element) { slot(index) = std::move(element); }
    void insertAt(int index, Pointer element) {
        if (index != count()) slot(index);
        m_slots.insert(m_slots.begin() + index, std::move(element));
    }
    // Sets the slot to null.
    void removeAt(int index) { slot(index) = nullptr; }
    Pointer detachAt(int index) { return std::exchange(slot(index), nullptr); }
    // Removes the slot.
    Pointer takeOut(int index) {
        Pointer element = detachAt(index);
        m_slots.erase(m_slots.begin() + index);
        return element;
    }

    int find(const Element* element) const {
        for (int i = 0; i < count(); ++i) {
            if (getAt(i) == element) return i;
        }
        return -1;
    }
    // Binary search in sorted slots, with null ones last. `compare(element)` is negative if the wanted
    // element is before `element`, positive if it is after it. Returns the first match, or -1.
    template <typename Compare>
    int binarySearch(Compare compare) const {
        auto found = std::partition_point(m_slots.begin(), m_slots.end(), [&](const Pointer& slot) {
            return slot != nullptr && compare(*slot) > 0;
        });
        if (found == m_slots.end() || *found == nullptr || compare(**found) != 0) return -1;
        return static_cast<int>(found - m_slots.begin());
    }

private:
    bool isInside(int index) const { return index >= 0 && index < count(); }
    Pointer& slot(int index) {
        if (!isInside(index)) ThrowBadIndex(index, count());
        return m_slots[index];
    }

    std::vector<Pointer> m_slots;
};

template <typename T>
using CPointerArray = PointerSlots<T*>;
template <typename T>
using COwnedPtrArray = PointerSlots<std::unique_ptr<T>>;

// The current element is the one last added, found or visited. After moving past an end there is none, and
// `next` and `prev` return null.
template <typename Pointer>
class PointerList {
public:
    using Element = typename PointerSlots<Pointer>::Element;

    PointerList() = default;
    PointerList(PointerList&&) = delete;

    int getCount() const { return static_cast<int>(m_elements.size()); }
    bool isEmpty() const { return m_elements.empty(); }
    Element* current() const { return hasCurrent() ? std::to_address(*m_current) : nullptr; }
    int currentIndex() const { return m_index; }

    void append(Pointer element) { insert(m_elements.end(), getCount(), std::move(element)); }
    void prepend(Pointer element) { insert(m_elements.begin(), 0, std::move(element)); }
    // Returns false, and inserts nothing, if the index is greater than the count.
    bool insertAt(int index, Pointer element) {
        if (index < 0 || index > getCount()) return false;
        if (index == getCount()) return append(std::move(element)), true;
        at(index);
        insert(m_current, index, std::move(element));
        return true;
    }

    // Fast if the current element is a neighbour.
    Element* at(int index) {
        if (index < 0 || index >= getCount()) return nullptr;
        if (!hasCurrent() || index < std::abs(index - m_index)) first();
        if (getCount() - index < std::abs(index - m_index)) last();
        std::advance(m_current, index - m_index);
        m_index = index;
        return current();
    }
    Element* first() { return select(m_elements.begin(), 0); }
    Element* last() {
        return isEmpty() ? select(m_elements.end(), -1) : select(std::prev(m_elements.end()), getCount() - 1);
    }
    Element* next() { return hasCurrent() ? select(std::next(m_current), m_index + 1) : nullptr; }
    Element* prev() {
        if (m_index <= 0) return select(m_elements.end(), -1);
        return select(std::prev(m_current), m_index - 1);
    }
    // Searches from the head, or from the current element on; the element found becomes current. Returns -1
    // if there is none.
    int indexOf(const Element* element, bool fromHead = true) {
        for (Element* e = fromHead ? first() : current(); hasCurrent(); e = next()) {
            if (e == element) return m_index;
        }
        return -1;
    }

    // Removes and returns the current element; the next one becomes current, or else the previous one.
    Pointer dropCurrent() {
        if (!hasCurrent()) return nullptr;
        Pointer element = std::move(*m_current);
        m_current = m_elements.erase(m_current);
        if (m_current == m_elements.end()) last();
        return element;
    }
    // Returns false if the element is not in the list.
    bool removeItem(const Element* element) {
        auto found = std::find_if(m_elements.begin(), m_elements.end(),
                                  [&](const Pointer& e) { return std::to_address(e) == element; });
        if (found == m_elements.end()) return false;
        select(found, static_cast<int>(std::distance(m_elements.begin(), found)));
        dropCurrent();
        return true;
    }
    void removeAll() {
        m_elements.clear();
        select(m_elements.end(), -1);
    }

private:
    using Position = typename std::list<Pointer>::iterator;

    bool hasCurrent() const { return m_index >= 0; }
    Element* select(Position position, int index) {
        m_current = position;
        m_index = position == m_elements.end() ? -1 : index;
        return current();
    }
    void insert(Position before, int index, Pointer element) {
        select(m_elements.insert(before, std::move(element)), index);
    }

    std::list<Pointer> m_elements;
    Position m_current = m_elements.end();
    int m_index = -1;
};

template <typename T>
using CLinkedList = PointerList<T*>;
template <typename T>
using COwnedList = PointerList<std::unique_ptr<T>>;

}  // namespace kx
