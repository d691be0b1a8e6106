// From an OfficeArt shape to a frame of the word processor. The host format makes the frame, gives it its
// text and its place; everything that the shape's own properties say is done here.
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

// The margins of a text document's shapes, where they name none.
constexpr FrameInsets kShapeTextInsets{144, 72, 144, 72};
constexpr FrameInsets kShapeWrapDistances{180, 0, 180, 0};

// An empty frame of the kind that the shape needs, on no page: a group, a picture, or a text box, which is a
// CPictureFrame too when a picture fills it.
std::unique_ptr<CFrame> CreateFrameForShape(CWpDocument& document, const COfficeArtShape& shape,
                                            const VxRect& box);

// The frame's box is as the file has it; for a shape on its side see xwp/frame/rotation.h. A hyperlink joins
// the fields of the document.
void ApplyShapeProperties(CWpDocument& document, CFrame& frame, const COfficeArtShape& shape,
                          const BlipFinder& findBlip);

}  // namespace kx::art
