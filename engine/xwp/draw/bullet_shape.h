// Bullets that are pictures, and those that are drawn as shapes, because their codes belong to a symbol font
// that the text does not use.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CLine;
class CPictureData;
class CWpDocument;
struct CCharAttr;
struct FrameDrawing;

// Null unless the bullet of the line is a picture.
CPictureData* FindBulletPicture(const CWpDocument& document, const CLine& line);
// The width and height of such a bullet in text of this size. It stands on the baseline.
VxPoint GetBulletPictureSize(CPictureData& picture, int32_t fontSize);
// `degrees` is the rotation about the centre of the pixels, as below.
void DrawBulletPicture(const FrameDrawing& drawing, const VxRect& pixels, int32_t degrees,
                       CPictureData& picture);

// Of a character in the label of a line.
bool IsDrawnAsShape(const CWpDocument& document, const CLine& line, const CCharAttr& attr, int32_t code);
// The width and height of such a bullet in text of this size.
int32_t GetBulletShapeSize(int32_t code, int32_t fontSize);
void DrawBulletShape(const FrameDrawing& drawing, const VxRect& pixels, int32_t degrees, int32_t code,
                     uint32_t color);

}  // namespace kx
