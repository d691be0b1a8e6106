// Invalidates areas of the view after edits.
#pragma once

#include "engine/common/geometry.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;
struct FrameInsets;

// The dirty rectangle of a changed frame: its new and old rectangle with a margin.
void FrameInvalidRect(VxRect& rect, const VxRect* other, const FrameInsets& around);

// The text box that a line is in, before and after its text changes, because that may extend beyond it.
// Nothing for other text.
void invalidateBoxOf(CWpDocument& document, const CLine& line);

// The lines from one to another, which may be null.
void invalidateLines(CWpDocument& document, CLine& from, CLine* to);

}  // namespace kx
