/*
 * Picks the date, footer and number out of a copy of the slide, so the caller's record stays whole
 * unless it is moved in.
 */
#include "engine/ppt/model/slide.h"

#include <algorithm>

namespace kx::ppt {

std::vector<SlideShape> footersOf(SlideRecord slide) {
    using enum PlaceholderType;
    std::erase_if(slide.shapes, [](const SlideShape& shape) {
        const PlaceholderType type = shape.placeholder ? shape.placeholder->type : none;
        return !(type == date || type == footer || type == slideNumber);
    });
    // An id counts only within its own slide and could clash on the one that receives the shape.
    for (SlideShape& shape : slide.shapes) shape.id = 0;
    return std::move(slide.shapes);
}

std::vector<SlideShape> shownFootersOf(SlideRecord slide) {
    std::vector<SlideShape> footers = footersOf(std::move(slide));
    std::erase_if(footers, [](const SlideShape& footer) { return !footer.hasText(); });
    return footers;
}

}  // namespace kx::ppt
