// Something new comes to the middle of what is seen of its page, on a slide below the title. If another
// object is there, it is shifted, so that both are seen.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

VxRect placeNewObject(CWpDocument& document, const CPage& page, VxPoint size);
// For a picture of no certain size, which also becomes smaller if the room on a slide is.
VxRect placeNewPicture(CWpDocument& document, const CPage& page, VxPoint size);
// For a text box or a small shape: the nearest free place beside that, if there is one.
VxRect placeInGap(CWpDocument& document, const CPage& page, VxPoint size);
// For a copy: where it was, or shifted from what has exactly this place.
VxRect placeCopy(CWpDocument& document, const CPage& page, const VxRect& place);

// The z-order of a new frame in its place, as TextFragment::HeldFrame::belowId has it: above all others, but
// a picture comes behind small objects that it would hide wholly.
std::optional<int32_t> belowIdFor(CWpDocument& document, const CPage& page, const CFrame& frame);

// A rectangle of this size in the middle of the visible part of the page.
VxRect centreInView(const CWpDocument& document, const CPage& page, VxPoint size);
// Moves a rectangle into the page as far as possible.
VxRect keepOnPage(VxRect rect, const CPage& page);
// In the middle of the box, and as large as that allows, but no more than this scale.
VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale);

}  // namespace kx
