// The list in which lines and frames are kept: doubly linked, owning its elements, each of which knows its
// list and its neighbours. The whole model points at lines and frames; whoever holds one can go on to the
// next, put something beside it or take it out, in constant time and without knowing where it is.
//
//   class CLineList : public OwningList<CLine, CLineList>
//   class CLine : public ListElement<CLine, CLineList>
//
// A list may have functions onLinked and onUnlinked, to know of every element that comes or goes. So it
// empties itself (removeAll) in its own destructor, while it still is one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <memory>

namespace kx {

template <typename Element, typename List>
class OwningList;

template <typename Element, typename List>
class ListElement {
public:
    ListElement() = default;
    // A copy is in no list, and an assignment changes no place.
    ListElement(const ListElement&) {}
    ListElement& operator=(const ListElement&) { return *this; }

    List* getOwnerList() const { return m_pOwnerList; }  // null while it is in none
    Element* getNextInList() const { return m_pNext; }
    Element* getPrevInList() const { return m_pPrev; }

private:
    friend class OwningList<Element, List>;

    List* m_pOwnerList = nullptr;
    Element* m_pNext = nullptr;
    Element* m_pPrev = nullptr;
};

template <typename Element, typename List>
class OwningList {
public:
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Element;
        using difference_type = std::ptrdiff_t;
        using pointer = Element*;
        using reference = Element&;

        explicit Iterator(Element* element = nullptr) : m_element(element) {}
        Element& operator*() const { return *m_element; }
        Element* operator->() const { return m_element; }
        Iterator& operator++() { return m_element = m_element->getNextInList(), *this; }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        Element* m_element;
    };

    OwningList() = default;
    OwningList(const OwningList&) = delete;
    OwningList& operator=(const OwningList&) = delete;

    Element* getFirst() const { return m_pFirst; }
    Element* getLast() const { return m_pLast; }
    int32_t getCount() const { return m_nCount; }
    bool isEmpty() const { return !m_pFirst; }
    // Do not take out the element at which a loop is.
    Iterator begin() const { return Iterator(m_pFirst); }
    Iterator end() const { return Iterator(); }

    // Return the element, which the list now owns. Without a position insertBefore puts it at the front and
    // insertAfter at the end.
    Element* prepend(std::unique_ptr<Element> element) { return link(std::move(element), m_pFirst); }
    Element* append(std::unique_ptr<Element> element) { return link(std::move(element), nullptr); }
    Element* insertBefore(Element* position, std::unique_ptr<Element> element) {
        return link(std::move(element), position ? position : m_pFirst);
    }
    Element* insertAfter(Element* position, std::unique_ptr<Element> element) {
        return link(std::move(element), position ? position->getNextInList() : nullptr);
    }

    // Move all elements of another list into this one, in their order.
    void prependAll(List& other) { linkAll(other, m_pFirst); }
    void appendAll(List& other) { linkAll(other, nullptr); }
    void insertAllBefore(Element* position, List& other) { linkAll(other, position ? position : m_pFirst); }
    void insertAllAfter(Element* position, List& other) {
        linkAll(other, position ? position->getNextInList() : nullptr);
    }

    // Removes the element from the list and returns it.
    std::unique_ptr<Element> unlink(Element& element) {
        Links& links = element;
        (links.m_pPrev ? linksOf(links.m_pPrev).m_pNext : m_pFirst) = links.m_pNext;
        (links.m_pNext ? linksOf(links.m_pNext).m_pPrev : m_pLast) = links.m_pPrev;
        links.m_pOwnerList = nullptr;
        links.m_pNext = links.m_pPrev = nullptr;
        --m_nCount;
        static_cast<List*>(this)->onUnlinked(element);
        return std::unique_ptr<Element>(&element);
    }
    void remove(Element& element) { unlink(element); }
    void removeAll() {
        while (m_pFirst) remove(*m_pFirst);
    }

protected:
    ~OwningList() = default;
    void onLinked(Element&) {}
    void onUnlinked(Element&) {}

private:
    using Links = ListElement<Element, List>;
    static Links& linksOf(Element* element) { return *element; }

    Element* link(std::unique_ptr<Element> owned, Element* next) {
        if (!owned) return nullptr;
        Element* element = owned.release();
        Links& links = *element;
        links.m_pOwnerList = static_cast<List*>(this);
        links.m_pNext = next;
        links.m_pPrev = next ? linksOf(next).m_pPrev : m_pLast;
        (links.m_pPrev ? linksOf(links.m_pPrev).m_pNext : m_pFirst) = element;
        (next ? linksOf(next).m_pPrev : m_pLast) = element;
        ++m_nCount;
        static_cast<List*>(this)->onLinked(*element);
        return element;
    }
    void linkAll(List& other, Element* next) {
        if (&other == this) return;
        while (Element* element = other.getFirst()) link(other.unlink(*element), next);
    }

    Element* m_pFirst = nullptr;
    Element* m_pLast = nullptr;
    int32_t m_nCount = 0;
};

}  // namespace kx
