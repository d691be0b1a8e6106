// What lies under a point of the screen, be the view turned or not.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

struct EngineContext;
class MemoPage;

struct PagePoint {
    MemoPage* page = nullptr;  // null when the page there is not read
    int32_t number = 0;
    VxPoint point;  // twips; beyond the page's sides for a point next to it
};
// Next to the pages this gives the current one.
PagePoint ScreenPointToPage(const EngineContext& context, VxPoint point);
// The same, measured on a page that is known.
VxPoint PointOnPage(const EngineContext& context, VxPoint point, int32_t page);

// ---- Links. The first touch selects a link, so that the user sees where it leads, and the second follows
// it.

struct LinkState {
    int32_t selected = -1;  // index in MemoObject::strings; -1 for none
};
struct TouchedLink {
    RefString text;  // what is on the page; empty for a picture
    RefString target;
};
// Nothing when there is no link, or when it was only selected.
std::optional<TouchedLink> GetLinkAtPoint(EngineContext& context, VxPoint point);

}  // namespace kx
