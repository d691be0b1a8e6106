// The text of a page in reading order, for search and selection.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/image/font/sign_fonts.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_search.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

// A unit of continuous text: all paragraphs of a block, or of the blocks that are the lines of one paragraph;
// a placed line, or a cell. Character indexes count over all parts.
struct MemoPassage {
    struct Part {
        MemoText* text = nullptr;
        MemoPlace place;  // of its first character
        SignTable signs;  // of its font, if that draws signs for letters

        // As it is seen.
        std::u16string shownText() const { return CharactersOfSigns(signs, text->m_Text); }
    };
    std::vector<Part> parts;

    std::u16string text() const;  // as it is seen
    // The passage must not be empty.
    MemoPlace place() const { return parts.front().place; }
    MemoPlace placeOf(size_t index) const;
    void setMarks(size_t first, size_t length, MemoMark mark) const;
    void clearMarks() const;
};

// The text of a block as it is seen: symbol fonts draw signs for letters.
std::u16string ShownText(const MemoObject& document, const MemoTextBlock& block);

// Visits the table of a sheet's page, or else the text items.
void VisitPassages(const MemoObject& document, MemoPage& page, bool sheetAsText,
                   const std::function<void(const MemoPassage&)>& visit);

// The squared distance of a point from a rectangle; 0 inside.
int64_t SquaredDistance(const VxRect& rect, VxPoint point);

// Selects the next text range in a direction, from all ranges offered to it in reading order.
class MemoChoice {
public:
    MemoChoice(MemoPlace current, MemoStep step) : m_current(current), m_step(step) {}

    void offer(const MemoPassage& passage, size_t first, size_t length);
    explicit operator bool() const { return m_best.has_value(); }
    // Marks the chosen range as the current match, and stores it in the state. Returns its text.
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
