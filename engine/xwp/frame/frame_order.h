// The text frames and lines of a document in the order in which they are read: the columns of all pages, then
// what floats, page by page. A text box or table that is anchored in a text is read at its anchor, so it has
// no place in this order; only the cells of a table follow each other.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// The first with lines, on a page or after it. Null without one.
CFrame* getFirstTextFrame(CWpDocument& document, int32_t page = 1);
// Null at the ends. With lines, empty frames are passed over.
CFrame* getNextTextFrame(CFrame& frame, bool withLines);
CFrame* getPrevTextFrame(CFrame& frame, bool withLines);
// Every frame with text on the pages that the user sees: also headers, notes, and frames anchored in the
// text.
std::vector<CFrame*> getAllTextFrames(CWpDocument& document);

// The next line of the text, or the first line of a table between them.
CLine* getNextLineInReadingOrder(CWpDocument& document, CLine& line);

}  // namespace kx
