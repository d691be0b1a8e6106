// A slide as a page of objects, for the viewer: its background, what its masters show, and its own shapes,
// with their text laid out.
#pragma once

#include <cstdint>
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
    int32_t number = 1;  // that its fields show
    // What lies under the slide, the nearest first.
    std::vector<const SlideRecord*> masters;
};

// All groups are resolved. Fonts and link targets go into the document.
std::unique_ptr<MemoPage> BuildSlideDisplayList(const SlideRecord& slide, const SlideView& view,
                                                MemoObject& document);

}  // namespace kx::ppt
