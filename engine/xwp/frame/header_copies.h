// The frames within a section's header or footer, of which each page has a copy of its own.
//
// The layout creates and destroys the copies. Each has an id of its own, which only the model knows: the
// text, and what is selected or dragged just now. All copies of a frame share its lasting id (m_nOrderId).
// Whatever outlives a layout or leaves the engine names frames by that: the undo history, the app, the marks
// of a file.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/xwp/model/doc_position.h"

namespace kx {

class CFrame;
class CWpDocument;

// Whether a frame is a header or footer, or within one.
bool isInHeader(const CFrame& frame);
// That of any frame, in a header or not.
int32_t getLastingId(const CFrame& frame);
// The frame with this lasting id. Of several copies, the one on the given page is meant, else that on the
// page that is edited or seen, else the first. A section's own frame is found only if no page has a copy.
CFrame* findLastingFrame(const CWpDocument& document, int32_t id, int32_t page = 0);
// A frame that is on a page, or for one in a section's own header its first copy on one. Null without any.
const CFrame* findOnPage(const CWpDocument& document, const CFrame& frame);
// To be called after the note app's values of a frame have changed: the other copies, and the section's own
// frame, get them too. Does nothing elsewhere.
void shareNoteValues(CWpDocument& document, const CFrame& frame);

// The ids of a frame and of all that it holds. What is kept of one copy gets those of another before it takes
// that one's place.
class CopyIds {
public:
    CopyIds(const CWpDocument& document, const CFrame& copy);
    // `clone` has the ids of this copy.
    void replaceIn(CFrame& clone, const CopyIds& other) const;

private:
    std::unordered_map<int32_t, int32_t> m_own;  // by their lasting ids
};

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
