// The frames that the drawings of a package become, in DOCX files and in notes. They are on no page, and have
// no place in the text yet (office/word/placement.h). Boxes are twips.
#pragma once

#include <memory>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLineList;
class CPictureFrame;
class CPresetShape;
class CWpDocument;
class OpcPackage;
class PictureSource;
struct ImageAttributes;

// The picture that a relationship of a part leads to.
struct PictureReference {
    const std::string& part;
    const std::string& relationId;
};

struct FrameMaker {
    CWpDocument& document;
    OpcPackage& package;

    // Null for a picture that the package lacks.
    PictureSource* findPicture(PictureReference picture) const;
    // Such a picture shows as missing.
    std::unique_ptr<CPictureFrame> createPictureFrame(const VxRect& box, PictureReference picture,
                                                      const ImageAttributes& look) const;
    // A text box in the form of the shape. Without a text it gets an empty paragraph.
    std::unique_ptr<CFrame> createShapeFrame(const VxRect& box, std::unique_ptr<CPresetShape> shape,
                                             std::unique_ptr<CLineList> text) const;
    std::unique_ptr<CFrame> createShapeFrame(const VxRect& box, std::unique_ptr<CPresetShape> shape) const;
    // The same frame with a picture as its fill.
    std::unique_ptr<CFrame> withPictureFill(std::unique_ptr<CFrame> frame, PictureReference picture,
                                            bool isTiled) const;
    // Keeps the room of what cannot be shown.
    std::unique_ptr<CFrame> createPlaceholderFrame(const VxRect& box) const;
};

// From top to bottom, in lines from right to left.
void MakeTextVertical(CFrame& frame);
// Ignores a null member.
void AddToGroup(CFrame& group, std::unique_ptr<CFrame> member);

}  // namespace kx
