// The text frames of a document in the order in which they are read. Null at the ends.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

CFrame* getFirstTextFrame(CWpDocument& document);
CFrame* getNextTextFrame(CFrame& frame, bool withLines);
CFrame* getPrevTextFrame(CFrame& frame, bool withLines);

}  // namespace kx
