// The view of a word-processor document, and the commands that edit it.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrameRefList;
class CLine;
class CLocation;
class CPage;
class CPageList;

class CCmdEngine {
public:
    void updatePagePositions(const CPageList& pages, int32_t fromPage);
    void updateDocumentExtent();
    void ensureVisible(CLine* line, int32_t index);
    int32_t getCurPageNum() const;  // the page that the user is on
    // The place of a footnote among those of its page, from 1.
    int32_t footnoteNumberOnPage(int32_t number) const;
    // Leaves whatever is edited besides text, such as a selection of cells.
    void resetEditState();
    // Forgets the place in the text that it remembers.
    void resetStoredLocation();
    // Frames whose cached images are stale once the document changes.
    CFrameRefList& getReleaseList();

    // Composes the frames of a page that have lines without a place.
    void layoutPage(CPage& page);
    // The place in the text of a page under a point, in twips. False where there is no text.
    bool locateTextOnPage(CPage& page, VxPoint point, CLocation& location);
    // Some kinds of note objects (1 to 99) keep their size or angle.
    bool isResizeLocked(int32_t noteObjType) const;
    bool isRotationLocked(int32_t noteObjType) const;
    bool offersRotationHandle() const;
};

}  // namespace kx
