// Bullets that are drawn as shapes, because their codes belong to a symbol font that the text does not use.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CWpDocument;
struct CCharAttr;
struct FrameDrawing;

// Of a character in the label of a line.
bool IsDrawnAsShape(const CWpDocument& document, const CLine& line, const CCharAttr& attr, int32_t code);
// The width and height of such a bullet in text of this size.
int32_t GetBulletShapeSize(int32_t code, int32_t fontSize);
void DrawBulletShape(const FrameDrawing& drawing, const VxRect& pixels, int32_t code, uint32_t color);

}  // namespace kx
