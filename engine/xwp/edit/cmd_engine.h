// The view of a word-processor document, and the commands that edit it.
#pragma once

#include <cstdint>

namespace kx {

class CFrameRefList;
class CLine;
class CPageList;

class CCmdEngine {
public:
    void updatePagePositions(const CPageList& pages, int32_t fromPage);
    void updateDocumentExtent();
    void ensureVisible(CLine* line, int32_t index);
    // Forgets the place in the text that it remembers.
    void resetStoredLocation();
    // Frames whose cached images are stale once the document changes.
    CFrameRefList& getReleaseList();
};

}  // namespace kx
