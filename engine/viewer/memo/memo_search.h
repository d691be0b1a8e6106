// The parameters and state of MemoObject's functions that find and select text on a page.
#pragma once

#include <compare>
#include <cstdint>
#include <set>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

struct MemoQuery {
    RefString pattern;
    bool matchCase = false;
    bool wholeWords = false;  // matches are between word separators
    bool forward = true;
    bool sheetAsText = false;  // search the text blocks of a sheet's page, not its table
};

// A character on a page: in a paragraph or line of an item, or in a cell of a row of the page's table.
struct MemoPlace {
    int32_t item = -1;      // in display order, or the row
    int32_t paragraph = 0;  // or line, or cell
    int32_t character = 0;

    explicit operator bool() const { return item >= 0; }
    friend auto operator<=>(const MemoPlace&, const MemoPlace&) = default;
};

struct MemoStretch {
    MemoPlace first;
    MemoPlace end;  // behind its last character

    bool contains(const MemoPlace& place) const { return first <= place && place < end; }
};

enum class MemoStep { first, next, previous };

// The current match or selection. Search and selection share the marks on the page, so each ends the other.
struct MemoSearchState {
    MemoPlace match;          // the first character that is marked kMemoCurrent
    int32_t matchLength = 0;  // may go on in the next paragraphs of the same item

    // The number of matches on the pages searched so far.
    int32_t hitCount = 0;
    std::set<int32_t> countedPages;

    // The rectangles of the first and the last character of the match in twips, set by the painter.
    VxRect firstHit;
    VxRect lastHit;

    void reset() { *this = {}; }
};

}  // namespace kx
