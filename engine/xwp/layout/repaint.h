// Telling the view of an edited document what must be painted again.
#pragma once

#include "engine/common/geometry.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct FrameInsets;

// What a changed frame needs painted: its rectangle, the one before, and what is around it.
void FrameInvalidRect(VxRect& rect, const VxRect* other, const FrameInsets& around);

// The lines from one to another, which may be null.
void invalidateLines(CWpDocument& document, CLine& from, CLine* to);

}  // namespace kx
