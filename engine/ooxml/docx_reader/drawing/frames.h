// The frames that drawings of either kind become. They are on no page, and have no place in the
// text yet (office/word/placement.h). Boxes are twips.
#pragma once

#include <memory>
#include <string>

#include "engine/common/geometry.h"

namespace kx {
class CFrame;
class CLineList;
class CPictureFrame;
class CPresetShape;
struct ImageAttributes;
}  // namespace kx

namespace kx::docx {

class DocxModel;

// The picture that a relationship of a part leads to.
struct PictureReference {
    const std::string& part;
    const std::string& relationId;
};

// A picture that the package lacks shows as missing.
std::unique_ptr<CPictureFrame> CreatePictureFrame(DocxModel& model, const VxRect& box,
                                                  PictureReference picture, const ImageAttributes& look);

// A text box in the form of the shape. Without a text it gets an empty paragraph.
std::unique_ptr<CFrame> CreateShapeFrame(DocxModel& model, const VxRect& box,
                                         std::unique_ptr<CPresetShape> shape,
                                         std::unique_ptr<CLineList> text = nullptr);
// The same frame with a picture as its fill.
std::unique_ptr<CFrame> WithPictureFill(DocxModel& model, std::unique_ptr<CFrame> frame,
                                        PictureReference picture, bool isTiled);

// From top to bottom, in lines from right to left.
void MakeTextVertical(CFrame& frame);

// Keeps the room of what cannot be shown.
std::unique_ptr<CFrame> CreatePlaceholderFrame(DocxModel& model, const VxRect& box);

// Ignores a null member.
void AddToGroup(CFrame& group, std::unique_ptr<CFrame> member);

}  // namespace kx::docx
