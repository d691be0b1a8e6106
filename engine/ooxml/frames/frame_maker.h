// Creates frames for the drawings in DOCX files and notes. They are not on a page or in the text yet
// (office/word/placement.h). Boxes are twips.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/picture_tiles.h"

namespace kx {

class CFrame;
class CLineList;
class CPictureFrame;
class CPresetShape;
class CWpDocument;
class OpcPackage;
class PictureSource;
struct ImageAttributes;

// The picture of a relationship of a part.
struct PictureReference {
    const std::string& part;
    const std::string& relationId;
};

struct FrameMaker {
    CWpDocument& document;
    OpcPackage& package;

    // Null for a picture that is missing in the package.
    PictureSource* findPicture(PictureReference picture) const;
    // A missing picture is shown as such, and knows its address if it is in the network.
    std::unique_ptr<CPictureFrame> createPictureFrame(const VxRect& box, PictureReference picture,
                                                      const ImageAttributes& look) const;
    // A text box with the outline of the shape. Without a text it gets an empty paragraph.
    std::unique_ptr<CFrame> createShapeFrame(const VxRect& box, std::unique_ptr<CPresetShape> shape,
                                             std::unique_ptr<CLineList> text) const;
    std::unique_ptr<CFrame> createShapeFrame(const VxRect& box, std::unique_ptr<CPresetShape> shape) const;
    // The same frame with a picture as its fill.
    std::unique_ptr<CFrame> withPictureFill(std::unique_ptr<CFrame> frame, PictureReference picture,
                                            const std::optional<PictureTiles>& tiles) const;
    // For unsupported content: an empty box of the same size.
    std::unique_ptr<CFrame> createPlaceholderFrame(const VxRect& box) const;
};

// `direction` is a value of CFrame::m_nTextDirection; 0 for lines from left to right.
void SetTextDirection(CFrame& frame, uint8_t direction);
// Ignores a null member.
void AddToGroup(CFrame& group, std::unique_ptr<CFrame> member);

}  // namespace kx
