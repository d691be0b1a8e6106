// What the word processor's view remembers from one request to the next.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class DragPreview;
class PageTransition;
class ViewListener;
struct ReadingAloud;

// What decides which pixels of the document the view shows.
struct XwpViewState {
    VxPoint size;
    VxPoint scroll;
    int32_t zoom = 0;
    int32_t page = 0;  // 0 where all pages lie in one plane
    int32_t pageCount = 0;
    const void* outlinedFrame = nullptr;  // the text box with the caret, or frame of a slide

    friend bool operator==(const XwpViewState&, const XwpViewState&) = default;
};

struct XwpViewMemory {
    XwpViewMemory();
    ~XwpViewMemory();

    std::unique_ptr<ViewListener> link;   // to the context, while the document is edited
    std::optional<XwpViewState> painted;  // what the page bitmap shows
    VxRect selection;                     // the part of it that is highlighted
    bool onlyCaretMoved = false;          // the last key left the view as it was
    VxPoint fling;                        // pixels at each step
    enum class Motion : uint8_t { none, scroll, fling };
    Motion motion = Motion::none;     // while the view is painted in one
    int32_t zoomBeforeWebLayout = 0;  // 0 for none
    bool fittedTextBeforeWebLayout = false;
    bool noteDisplayOption = false;              // the note app's own switch; nothing is painted by it
    std::unique_ptr<PageTransition> transition;  // of a slide show
    struct {
        int32_t zoom = 0;
        bool isContinuous = true;
    } beforeShow;
    std::unique_ptr<ReadingAloud> reading;
    std::unique_ptr<DragPreview> dragPreview;
};

}  // namespace kx
