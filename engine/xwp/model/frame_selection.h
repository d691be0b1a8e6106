// The objects that the user has selected (CWpDocument::m_ObjectSelection), in the order in which they were
// selected.
//
// An edit, an undo or a new layout may remove any of them, or replace it with a copy. So they are known by
// id, and looked up each time: a frame that is on no page of the document is not selected.
#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

namespace kx {

class CFrame;
class CFrameRefList;
class CWpDocument;

class CFrameSelection {
public:
    class Iterator {
    public:
        using iterator_concept = std::forward_iterator_tag;
        using iterator_category = std::input_iterator_tag;
        using value_type = CFrame*;
        using difference_type = std::ptrdiff_t;
        using pointer = void;
        using reference = CFrame*;

        Iterator() = default;
        CFrame* operator*() const { return m_selection->find(m_index); }
        Iterator& operator++() { return m_index = m_selection->nextFrom(m_index + 1), *this; }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        friend class CFrameSelection;
        Iterator(const CFrameSelection& selection, size_t index) : m_selection(&selection), m_index(index) {}

        const CFrameSelection* m_selection = nullptr;
        size_t m_index = 0;
    };

    explicit CFrameSelection(const CWpDocument& document) : m_document(document) {}
    CFrameSelection(const CFrameSelection&) = delete;
    CFrameSelection& operator=(const CFrameSelection&) = delete;

    // A null frame adds nothing.
    void append(const CFrame* frame) { insertAt(getCount(), frame); }
    void insertAt(int32_t index, const CFrame* frame);
    void remove(const CFrame* frame);
    void clear() { m_Ids.clear(); }

    int32_t getCount() const { return static_cast<int32_t>(std::distance(begin(), end())); }
    bool isEmpty() const { return begin() == end(); }
    int32_t indexOf(const CFrame* frame) const;  // -1 for none
    CFrame* getFirstFrame() const { return isEmpty() ? nullptr : *begin(); }
    // Do not change the selection within a loop over it.
    Iterator begin() const { return {*this, nextFrom(0)}; }
    Iterator end() const { return {*this, m_Ids.size()}; }
    // The frames as they are now.
    operator CFrameRefList() const;

private:
    CFrame* find(size_t index) const;  // null once it is gone
    size_t nextFrom(size_t index) const;

    const CWpDocument& m_document;
    std::vector<int32_t> m_Ids;
};

}  // namespace kx
