// Converts an OfficeArt shape to a frame of the word processor. The reader of the host format adds the text
// and the position; the shape's own properties are applied here.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/office/art/art_reader.h"
#include "engine/xwp/frame/frame.h"

namespace kx {
class PictureSource;
}

namespace kx::art {

// Finds a picture by a shape's pib or fillBlip; null for none. It must live as long as the document.
using BlipFinder = std::function<PictureSource*(uint32_t index)>;

// The default margins of shapes in text documents.
constexpr FrameInsets kShapeTextInsets{144, 72, 144, 72};
constexpr FrameInsets kShapeWrapDistances{180, 0, 180, 0};

// Creates an empty frame of the appropriate kind, not on a page yet: a group, a picture, or a text box, which
// is also a CPictureFrame if it is filled with a picture.
std::unique_ptr<CFrame> CreateFrameForShape(CWpDocument& document, const COfficeArtShape& shape,
                                            const VxRect& box);

// The frame must have the box from the file; for shapes turned by about 90 degrees see xwp/frame/rotation.h.
// A hyperlink is added to the fields of the document.
void ApplyShapeProperties(CWpDocument& document, CFrame& frame, const COfficeArtShape& shape,
                          const BlipFinder& findBlip);

}  // namespace kx::art
