// A slide, layout or master becomes a page of the word processor: its background and notes are frames of the
// page's own, its shapes floating frames of the document.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/ppt/model/slide.h"

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// At the end of the list, empty, and of the document's slide size.
CPage& AppendSlidePage(CWpDocument& document, bool isMaster);
void SetSlideSize(const CWpDocument& document, CPage& page);

// The page is empty and is in its list, and the slide's groups are resolved. `inherited` is the
// background of what lies under it. Answers the ids of the fields that it has added to the document.
std::vector<int32_t> ConvertSlideToPage(CWpDocument& document, const SlideRecord& slide,
                                        const ShapeFillFormat& inherited, CPage& page);

// Takes away the frames again.
void EmptySlidePage(CWpDocument& document, CPage& page);

}  // namespace kx::ppt
