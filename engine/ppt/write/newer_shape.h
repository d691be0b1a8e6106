// Formats that the records do not support are stored as newer programs do: the shape is additionally written
// as DrawingML in a separate package ([MS-ODRAW] metroBlob). Read by ApplyNewerFormats.
#pragma once

#include <string>

#include "engine/ppt/write/record_builder.h"

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// Whether the frame has text with strike-through, letter spacing, highlights or stacked letters, or a
// gradient whose colours have different opacities.
bool HasNewerFormats(const CWpDocument& document, const CFrame& frame);
// The shape as markup, for comparison, and in its package, which cannot be compared since it contains the
// time.
Bytes DescribeNewerShape(CWpDocument& document, CFrame& frame);
Bytes PackNewerShape(CWpDocument& document, CFrame& frame);

}  // namespace kx::ppt
