// The text of a page in reading order, for search and selection.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_search.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

// Text that belongs together: all paragraphs of a block, or of the blocks that are the lines of one
// paragraph; a placed line, or a cell. Indexes count over all parts.
struct MemoPassage {
    struct Part {
        MemoText* text = nullptr;
        MemoPlace place;  // of its first character
    };
    std::vector<Part> parts;

    std::u16string text() const;
    // There must be parts.
    MemoPlace place() const { return parts.front().place; }
    MemoPlace placeOf(size_t index) const;
    void setMarks(size_t first, size_t length, MemoMark mark) const;
    void clearMarks() const;
};

// In the table of a sheet's page, or else in the text items.
void VisitPassages(const MemoObject& document, MemoPage& page, bool sheetAsText,
                   const std::function<void(const MemoPassage&)>& visit);

// How far a point lies outside a rectangle, squared.
int64_t SquaredDistance(const VxRect& rect, VxPoint point);

// Takes the stretch of text that comes next in a direction among all that it is offered in reading order.
class MemoChoice {
public:
    MemoChoice(MemoPlace current, MemoStep step) : m_current(current), m_step(step) {}

    void offer(const MemoPassage& passage, size_t first, size_t length);
    explicit operator bool() const { return m_best.has_value(); }
    // Marks the stretch as the current one and notes it in the state. Returns its text.
    std::u16string select(MemoSearchState& state) const;

private:
    struct Stretch {
        MemoPassage passage;
        size_t first;
        size_t length;
    };

    MemoPlace m_current;
    MemoStep m_step;
    std::optional<Stretch> m_best;
};

}  // namespace kx
