// Creates new slides. These functions do not record undo steps; insertPageRecorded (xwp/page/page_commands.h)
// does.
#pragma once

#include <cstdint>
#include <string>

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
// For a file without slides, whose document has a blank one: makes that a title slide of its first master.
void FillOnlySlide(CWpDocument& document);

// Inserts a slide after `before`, which must be loaded, with the same master. The placeholders are those of
// the presentation's own layout of this kind, if it has one.
CPage& InsertSlideAfter(CWpDocument& document, const CPage& before, NewLayout layout);

// The font of new text, and so that of the masters with which a new presentation is saved.
std::u16string FaceOfNewText(const CWpDocument& document);

}  // namespace kx::ppt
