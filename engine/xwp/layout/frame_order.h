// The text frames and lines of a document in the order in which they are read. Null at the ends.
#pragma once

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

CFrame* getFirstTextFrame(CWpDocument& document);
CFrame* getNextTextFrame(CFrame& frame, bool withLines);
CFrame* getPrevTextFrame(CFrame& frame, bool withLines);
// The next line of the text, by way of the tables that stand in it.
CLine* getNextLineInReadingOrder(CWpDocument& document, CLine& line);

}  // namespace kx
