// Places the footnotes below the columns with their references while the pages are laid out in order. Between
// two pages it owns the lines that have no note area yet; `finish` returns them to the document.
#pragma once

#include <cstdint>
#include <unordered_set>

#include "engine/xwp/model/line.h"

namespace kx {

class CPageList;
class LayoutPass;

// The highest footnote number that is referred to in a line, including tables and boxes in it; 0 for none.
int32_t getLastFootnoteRef(const CWpDocument& document, const CLine& line);
int32_t getLastFootnoteRef(const CWpDocument& document, const CFrame& frame);

// After the change between the own pages and the endless one: the footnotes go along, unplaced.
void takeFootnotesAlong(CWpDocument& document, const CPageList& from);
// On the endless page all of them are below its text, once that is laid out to its end.
void placeFootnotesBelow(LayoutPass& pass, CFrame& column);

class FootnoteFlow {
public:
    explicit FootnoteFlow(LayoutPass& pass);

    // Takes the notes that an earlier layout placed on the next page, or on a page that will be removed.
    void beginPage(CPage& page);
    // Removes the notes that this layout has placed on the page.
    void clearFootnotes(CPage& page);
    // Removes the areas that stayed empty.
    void endPage(CPage& page);

    // The height that the notes up to a number need in this column, without those in earlier columns: for all
    // of them, and with only the first line of the last one.
    struct Room {
        int32_t whole = 0;
        int32_t least = 0;
    };
    Room getRoomFor(CFrame& column, int32_t number);
    // Places as many of these notes as fit between the column's text and its bottom, both measured from its
    // top. False when some that were measured for this column did not fit.
    bool layoutFootnotes(CFrame& column, int32_t number, int32_t textBottom, int32_t bottom);

    // Whether any line of the notes up to a number is not placed yet.
    bool isOwed(int32_t number);
    // Whether the notes on the following pages are unchanged.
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
