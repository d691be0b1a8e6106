// Creates new slides. These functions do not record undo steps; insertPageRecorded (xwp/page/page_commands.h)
// does.
#pragma once

#include <cstdint>

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// The app's numbers. Any other number means only a title.
enum class NewLayout : int32_t {
    blank = 1,
    titleSlide = 2,
    titleOnly = 3,
    titleBody = 4,
    twoBodies = 5,
    bodyOnly = 6,
    bodyAndPicture = 7,
    titlePicture = 8,
};

// For a new presentation: creates its master, and the placeholders of its first slide.
void buildSlideMasters(CWpDocument& document, NewLayout layout);

// Inserts a slide after `before`, which must be loaded, with the same master. The placeholders are those of
// the presentation's own layout of this kind, if it has one.
CPage& InsertSlideAfter(CWpDocument& document, const CPage& before, NewLayout layout);

}  // namespace kx::ppt
