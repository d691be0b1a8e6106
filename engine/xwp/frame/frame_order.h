// The text frames and lines of a document in the order in which they are read: the columns of all pages, then
// what floats, page by page. A text box or table that hangs in a text is read there, and so is in no
// order but that of its own cells.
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
// Every frame with text on the pages that the user sees: also headers, notes, and what hangs in the text.
std::vector<CFrame*> getAllTextFrames(CWpDocument& document);

// The next line of the text, by way of the tables that are in it.
CLine* getNextLineInReadingOrder(CWpDocument& document, CLine& line);

}  // namespace kx
