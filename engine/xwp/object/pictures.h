// Putting pictures on pages, and exchanging them. False, and nothing changed, for what is no picture and in a
// document that may not be edited.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CPictureData;
class CWpDocument;
class PictureSource;

struct PicturePlace {
    VxPoint size;                   // twips; 0, 0 for its own, as far as the page has room
    std::optional<VxPoint> centre;  // in the view; else in the middle of what is seen of the current page
};
// Leaves it selected. Null when it fails.
CFrame* insertPicture(CWpDocument& document, std::unique_ptr<CPictureData> picture,
                      const PicturePlace& place);

// The frame keeps its size. One that had no picture gets it as its background; with null it loses that.
// Answers the frame that is in its place afterwards, or null.
CFrame* replacePicture(CWpDocument& document, CFrame& frame, std::unique_ptr<CPictureData> picture);

// Both for a picture that its source draws: a chart. The place has a size.
CFrame* insertPictureSource(CWpDocument& document, std::shared_ptr<PictureSource> source,
                            const PicturePlace& place);
CFrame* replacePictureSource(CWpDocument& document, CFrame& frame, std::shared_ptr<PictureSource> source);

enum class PageLayer : uint8_t { background, overlay };
// As large as the page has room for; null removes it. Only the background, with the app's number for it, is
// recorded for undo.
bool setPagePicture(CWpDocument& document, CPage& page, PageLayer layer,
                    std::unique_ptr<CPictureData> picture, int32_t objectType, int32_t backgroundIndex);

}  // namespace kx
