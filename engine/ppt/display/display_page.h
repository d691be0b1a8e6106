// Converts a slide to a page of objects for the viewer: its background, the shapes of its masters, and its
// own shapes, with their text laid out.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "engine/ppt/model/slide.h"

namespace kx {
class MemoObject;
class MemoPage;
}  // namespace kx

namespace kx::ppt {

struct SlideView {
    VxPoint size;
    int32_t number = 1;  // the number for its fields
    // Of the slides to which links lead (ShowLink), by their numbers in the file.
    std::map<int32_t, int32_t> numbersNow;
    // The layout and master of the slide, the nearest first.
    std::vector<const SlideRecord*> masters;
};

// All groups must have been resolved. Fonts and link targets are added to the document.
std::unique_ptr<MemoPage> BuildSlideDisplayList(const SlideRecord& slide, const SlideView& view,
                                                MemoObject& document);

}  // namespace kx::ppt
