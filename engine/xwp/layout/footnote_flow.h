// Brings footnotes below the columns of their references while the pages are laid out, one after the other.
// Between two pages it holds the lines that have no area yet; `finish` gives them back to the document.
#pragma once

#include <cstdint>
#include <unordered_set>

#include "engine/xwp/model/line.h"

namespace kx {

class LayoutPass;

// The highest number that a line refers to, by way of the tables and boxes in it too; 0 for none.
int32_t getLastFootnoteRef(const CWpDocument& document, const CLine& line);
int32_t getLastFootnoteRef(const CWpDocument& document, const CFrame& frame);

class FootnoteFlow {
public:
    explicit FootnoteFlow(LayoutPass& pass);

    // Takes the notes that an earlier layout left on the next page, or on one that is about to go.
    void beginPage(CPage& page);
    // Takes those back that this layout has put there.
    void clearFootnotes(CPage& page);
    // Removes the areas that stayed empty.
    void endPage(CPage& page);

    // What the notes up to a number, as far as no earlier column has them, take from this one: all of them,
    // and with only the first line of the last.
    struct Room {
        int32_t whole = 0;
        int32_t least = 0;
    };
    Room getRoomFor(CFrame& column, int32_t number);
    // Puts as much of those as fits between the column's text and its bottom, both measured from its top.
    // False when it had to pass on any that were measured for this column.
    bool layoutFootnotes(CFrame& column, int32_t number, int32_t textBottom, int32_t bottom);

    // Whether any line of the notes up to a number has yet to find a place.
    bool isOwed(int32_t number);
    // Whether the pages that follow still have the notes that they had.
    bool isSettled() const { return m_waiting.isEmpty() && m_robbed.empty(); }
    void finish();

private:
    CLine* peek();
    CFrame* findLaterArea();
    CFrame& getArea(CFrame& column);
    int32_t getSeparatorRoom() const;

    LayoutPass& m_pass;
    CWpDocument& m_document;
    CLineList m_waiting;
    const CPage* m_page = nullptr;
    bool m_isExhausted = false;                 // no later page has notes
    std::unordered_set<const CPage*> m_robbed;  // later pages whose notes were taken
};

}  // namespace kx
