// The angle at which the user sees a frame.
//
// A drawing is rotated before it is mirrored (CDrawAttr), so the angle of a mirrored one is reversed on the
// page. Whatever compares a frame with a finger, or tells the app its angle, takes the one from here.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CWpDocument;

// Degrees, clockwise, 0 to 359.
int32_t getSeenAngle(const CFrame& frame);
void setSeenAngle(CFrame& frame, int32_t degrees);
// The angle for which the text around a frame makes room. A text box is upright while it is edited, but that
// text stays where it is.
int32_t getAngleInText(const CFrame& frame);

// Text is rotated with its shape, but never mirrored. In binary documents it is not rotated. While it is
// edited, it has no rotation of its own.
int32_t getTextAngle(const CWpDocument& document, const CFrame& frame);

}  // namespace kx
