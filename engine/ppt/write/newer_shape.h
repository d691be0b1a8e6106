// What the records of a text have no place for is kept as newer programs keep it: the whole shape once more,
// as DrawingML in a package of its own ([MS-ODRAW] metroBlob). ApplyNewerFormats reads it.
#pragma once

#include <string>

#include "engine/ppt/write/record_builder.h"

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// Whether a part of the frame's text is struck through, spaced or highlighted, its letters lie below each
// other, or the colours of its gradient let different amounts through.
bool HasNewerFormats(const CWpDocument& document, const CFrame& frame);
// The shape as markup, to be compared, and in its package, which differs from one second to the next.
Bytes DescribeNewerShape(CWpDocument& document, CFrame& frame);
Bytes PackNewerShape(CWpDocument& document, CFrame& frame);

}  // namespace kx::ppt
