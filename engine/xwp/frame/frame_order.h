// The text frames and lines of a document in the order in which they are read: the columns of all pages, then
// what floats, page by page. A text box or table that is anchored in a text is read at its anchor, so it has
// no place in this order; only the cells of a table follow each other.
#pragma once

#include <cstdint>
#include <tuple>
#include <vector>

#include "engine/xwp/model/location.h"

namespace kx {

class CFrame;
class CLine;
class CPage;
class CTable;
class CTableCell;
class CWpDocument;

// The first frame with text, on a page or after it, or null.
CFrame* getFirstTextFrame(CWpDocument& document, int32_t page = 1);
// Frames without lines are skipped. Null at the ends.
CFrame* getNextTextFrame(CFrame& frame);
CFrame* getPrevTextFrame(CFrame& frame);

// Where what floats on a page is read: row by row, in whatever order a file has it.
std::tuple<int32_t, int32_t, int32_t> getReadingPlace(const CFrame& frame);
// All that floats on a page, or on any: on slides as it is read, else in the order of the document.
std::vector<CFrame*> getFloatsAsRead(CWpDocument& document, const CPage* page = nullptr);

// ---- The cells of a table, over all its parts, without gaps. A cell that a page break cuts is read where it
// begins.

// The first one when going on through the text (Side::after), else the last one.
CTableCell* getCellAtEdge(CTable& table, Side side);
CTableCell* getCellBeside(CTableCell& from, Side side);
// The frame with the first or, going back, the last line of its text.
CFrame* getTextFrameOf(const CTableCell& cell, Side side);

// ---- Everything

// Every frame with text on the pages that the user sees: also headers, notes, and frames anchored in the
// text.
std::vector<CFrame*> getAllTextFrames(CWpDocument& document);

// The next line of the text, or the first line of a table between them.
CLine* getNextLineInReadingOrder(CWpDocument& document, CLine& line);

}  // namespace kx
