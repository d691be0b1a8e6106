// Finds the page and the link at a point of the screen, also in rotated views.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

struct EngineContext;
class MemoPage;

struct PagePoint {
    MemoPage* page = nullptr;  // null if the page is not loaded
    int32_t number = 0;
    VxPoint point;  // in twips; may be outside the page
};
// For a point outside all pages, returns the current one.
PagePoint ScreenPointToPage(const EngineContext& context, VxPoint point);
// The same for a given page.
VxPoint PointOnPage(const EngineContext& context, VxPoint point, int32_t page);
// The reverse. No value for a page that is not near the screen.
std::optional<VxPoint> PagePointToScreen(const EngineContext& context, VxPoint twips, int32_t page);

// ---- Links. The first touch selects a link, so that the user can see its target, and the second one follows
// it.

struct LinkState {
    int32_t selected = -1;  // index in MemoObject::strings; -1 for none
};
struct TouchedLink {
    RefString text;  // the text on the page; empty for a picture
    RefString target;
};
// Returns no value if there is no link, or if it was only selected.
std::optional<TouchedLink> GetLinkAtPoint(EngineContext& context, VxPoint point);

}  // namespace kx
