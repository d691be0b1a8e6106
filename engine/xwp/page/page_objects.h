// The objects on pages whose format the user changes, or one that gets another size: what is placed by the
// page, or as wide as its column, stays so. Those in headers are a matter of the section (header_objects.h).
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/xwp/page/object_place.h"

namespace kx {

class CFrame;
class CWpDocument;

// Undo of a change of the page leaves the caret where it was.
void recordForPageSetup(CWpDocument& document, CFrame& frame);

class PageObjects {
public:
    // To be made before the change.
    explicit PageObjects(CWpDocument& document);
    // For another width of one object.
    PageObjects(CWpDocument& document, const CFrame& resized);
    // After it: tables have the same share of their column or cell, and others do not reach into the next
    // one; what floated in the middle, or at the right or lower edge, is there again, and what was whole on
    // its page is not beyond the edge of it. This is recorded, but changes no selection.
    void adapt();

private:
    CWpDocument& m_document;
    struct Table {
        int32_t frame;
        int32_t nesting;  // those around others get their width first
        int32_t room;     // in its column or cell
        int32_t share;    // of that (DocumentFilter::shareOfColumn)
    };
    std::vector<Table> m_tables;
    std::vector<std::pair<int32_t, ObjectPlace>> m_places;  // by the ids of their frames
    std::vector<int32_t> m_seenWhole;
};

}  // namespace kx
