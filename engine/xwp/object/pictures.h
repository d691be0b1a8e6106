// Inserts and replaces pictures. False, and nothing is changed, for invalid pictures and in a read-only
// document.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_attributes.h"

namespace kx {

class CFrame;
class CPage;
class CPictureData;
class CWpDocument;
class PictureSource;

// Of a picture that was copied elsewhere.
struct PictureLook {
    ImageAttributes attributes;
    int32_t angle = 0;  // as it is seen
    bool isMirrored = false;
    bool isUpsideDown = false;
    friend bool operator==(const PictureLook&, const PictureLook&) = default;
};

struct PicturePlace {
    VxPoint size;                   // twips; 0, 0 for the natural size, limited by the page or its column
    std::optional<VxPoint> centre;  // in the view; else in the middle of the current page's visible part

    // Of pictures that arrive together: the size of them all, and where this one lies in it. Twips.
    struct Group {
        VxPoint size;
        VxPoint at;
    };
    std::optional<Group> group;
    // It then takes no placeholder, which would crop it.
    std::optional<PictureLook> look;
};
// Selects the new frame. Null when it fails. Unless its place is given, it takes that of a placeholder that
// was tapped, and a large picture that of any on the slide (placeholders.h). A title above it is left to be
// seen.
CFrame* insertPicture(CWpDocument& document, std::unique_ptr<CPictureData> picture,
                      const PicturePlace& place);

// The picture keeps its proportions within the frame's box, and fills a placeholder, which crops it. A frame
// without a picture gets it as its background; null removes this. Returns the frame that replaces it, or
// null.
CFrame* replacePicture(CWpDocument& document, CFrame& frame, std::unique_ptr<CPictureData> picture);

// The same for a picture that its source draws: a chart. `place` must have a size.
CFrame* insertPictureSource(CWpDocument& document, std::shared_ptr<PictureSource> source,
                            const PicturePlace& place);
CFrame* replacePictureSource(CWpDocument& document, CFrame& frame, std::shared_ptr<PictureSource> source);

// Prepares selected shapes for another fill: those that are filled with a picture lose it. The caller must
// set the new fill and lay them out.
void removePictureFills(CWpDocument& document);

// The place of a picture with these proportions on a page: as large as that allows, in its middle.
VxRect fitPagePicture(VxPoint size, VxPoint page);
enum class PageLayer : uint8_t { background, overlay };
// The picture is scaled to the page; null removes it. Only the background, with the app's number for it, is
// recorded for undo.
bool setPagePicture(CWpDocument& document, CPage& page, PageLayer layer,
                    std::unique_ptr<CPictureData> picture, int32_t objectType, int32_t backgroundIndex);

}  // namespace kx
