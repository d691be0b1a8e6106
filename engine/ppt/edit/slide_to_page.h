// Converts a slide, layout or master to a page of the word processor: its background and notes become frames
// of the page, its shapes floating frames of the document.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/ppt/edit/frames.h"
#include "engine/ppt/model/slide.h"

namespace kx {
class CPage;
class CPageList;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// Appends an empty page with the document's slide size to one of its lists.
CPage& AppendSlidePage(CWpDocument& document, CPageList& pages);
void SetSlideSize(const CWpDocument& document, CPage& page);

// What the document holds of a slide beside its frames.
struct SlideBelongings {
    std::vector<int32_t> fieldIds;
    TextPictures textPictures;
};

// The page must be empty and in its list, and the slide's groups resolved. `inherited` is the background of
// its layout or master.
SlideBelongings ConvertSlideToPage(CWpDocument& document, const SlideRecord& slide,
                                   const ShapeFillFormat& inherited, CPage& page);

// Removes the frames of the slide again.
void EmptySlidePage(CWpDocument& document, CPage& page);

}  // namespace kx::ppt
