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

// Whether the frame has text with strike-through, letter spacing, highlights or stacked letters, a link in
// another colour than the theme's or a text that is shown smaller, or a gradient whose colours have different
// opacities.
bool HasNewerFormats(CWpDocument& document, const CFrame& frame);
// Whether its gradient spreads in rings, or has colours with different opacities.
bool HasNewerFill(const CFrame& frame);

enum class NewerKind : uint8_t { shape, background };
// The shape as markup, for comparison, and in its package, which cannot be compared since it contains the
// time.
Bytes DescribeNewerShape(CWpDocument& document, CFrame& frame, NewerKind kind);
Bytes PackNewerShape(CWpDocument& document, CFrame& frame, NewerKind kind);

}  // namespace kx::ppt
