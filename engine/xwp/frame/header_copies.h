// The frames within a section's header or footer, of which each page has a copy of its own.
//
// The copies have ids of their own too, and come and go with the layout. What lasts is m_nOrderId, which all
// copies of a frame share. The copy that is edited takes it for its id, so that the history, which names
// frames by their ids, finds them in any copy.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/xwp/model/doc_position.h"

namespace kx {

class CFrame;
class CWpDocument;

// Before something is edited there: gives the frames of the copy that the frame is in their lasting ids, and
// the copy that had them its own. Does nothing elsewhere.
void takeLastingIds(CWpDocument& document, const CFrame& frame);
// The frame that the history and the app know by this id. When no page's copy has it, one takes its ids.
CFrame* findLastingFrame(CWpDocument& document, int32_t id);

// The tracked places in the copies of some pages, which are about to be replaced or deleted. The user may be
// typing there.
class HeaderPlaces {
public:
    HeaderPlaces(CWpDocument& document, int32_t firstPage, int32_t lastPage);
    // Afterwards: puts each where it was, in another copy. Without one it stays where it is.
    void restore();

private:
    CWpDocument& m_document;
    std::vector<std::pair<CLocation*, CDocPosition>> m_places;
};

}  // namespace kx
