// The frames within a section's header or footer, of which each page has a copy of its own.
//
// The copies have their own ids and are created and destroyed by the layout. All copies of a frame share its
// m_nOrderId, the lasting id. The copy that is edited takes this as its id, so that the undo history, which
// refers to frames by id, finds them in any copy.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/xwp/model/doc_position.h"

namespace kx {

class CFrame;
class CWpDocument;

// Whether a frame is a header or footer, or within one.
bool isInHeader(const CFrame& frame);
// Whatever copy it is.
int32_t getLastingId(const CFrame& frame);
// To be called before a frame in a header or footer is edited: the frames of this copy get their lasting ids,
// and the copy that had them gets the others in exchange. Does nothing elsewhere.
void takeLastingIds(CWpDocument& document, const CFrame& frame);
// The frame with this lasting id. When no page's copy has it, one copy takes the lasting ids.
CFrame* findLastingFrame(CWpDocument& document, int32_t id);
// A frame that is on a page, or for one in a section's own header its first copy on one. Null without any.
const CFrame* findOnPage(const CWpDocument& document, const CFrame& frame);
// To be called after the note app's values of a frame have changed: the other copies, and the section's own
// frame, get them too. Does nothing elsewhere.
void shareNoteValues(CWpDocument& document, const CFrame& frame);

// Saves the tracked places, such as the caret, in the copies of some pages while the layout replaces these.
class HeaderPlaces {
public:
    HeaderPlaces(CWpDocument& document, int32_t firstPage, int32_t lastPage);
    // Moves each place to the same character in a new copy. Without a copy it is left unchanged.
    void restore();

private:
    CWpDocument& m_document;
    std::vector<std::pair<CLocation*, CDocPosition>> m_places;
};

}  // namespace kx
