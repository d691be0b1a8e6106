// Something new comes to the middle of what is seen of its page, on a slide below the title, and above all
// others. If another object begins or has its middle there, it comes below that, as far as the page is seen.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CWpDocument;

VxRect placeNewObject(CWpDocument& document, const CPage& page, VxPoint size);
// For a picture of no certain size, which also becomes smaller if the room on a slide is.
VxRect placeNewPicture(CWpDocument& document, const CPage& page, VxPoint size);
// For a copy: where it was, or shifted from what has exactly this place.
VxRect placeCopy(CWpDocument& document, const CPage& page, const VxRect& wanted);

// A rectangle of this size in the middle of the visible part of the page.
VxRect centreInView(const CWpDocument& document, const CPage& page, VxPoint size);
// Moves a rectangle into the page as far as possible.
VxRect keepOnPage(VxRect rect, const CPage& page);
// In the middle of the box, and as large as that allows, but no more than this scale.
VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale);

}  // namespace kx
