// Slides that the user adds. Nothing is recorded here: insertPageRecorded (xwp/page/page_commands.h) does
// that.
#pragma once

#include <cstdint>

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// As the app numbers them. Any other number is a title alone.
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

// Of a new presentation: its master, and the placeholders of its first slide.
void buildSlideMasters(CWpDocument& document, NewLayout layout);

// Behind a slide that is read, and on its master. The placeholders are those of the presentation's own layout
// of this kind where it has one.
CPage& InsertSlideAfter(CWpDocument& document, const CPage& before, NewLayout layout);

}  // namespace kx::ppt
