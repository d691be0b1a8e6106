// Where something new goes on a slide, so that what is there already can still be seen.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CPage;
class CWpDocument;

// The same rectangle below a title at the top of its slide, and smaller if it is too high for that. Changes
// nothing on other pages.
VxRect leaveTitleSeen(CWpDocument& document, const CPage& page, const VxRect& wanted);
// For what may have any size: the same rectangle if it hides nothing, else one in the room that the other
// objects and texts leave, as large as that allows. On a full slide it lies over one of the corners.
VxRect placeInRoom(CWpDocument& document, const CPage& slide, const VxRect& wanted);

// In the middle of the box, and as large as that allows, but no more than this scale.
VxRect fitIntoBox(const VxRect& box, VxPoint size, double largestScale);

}  // namespace kx
