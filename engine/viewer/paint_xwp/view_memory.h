// The state that the word processor's view keeps between requests.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class DragPreview;
class PageSlide;
class PageTransition;
class ViewListener;
struct ReadingAloud;

// The values that determine the pixels of the view for an unchanged document.
struct XwpViewState {
    VxPoint size;
    VxPoint scroll;
    int32_t zoom = 0;
    int32_t page = 0;  // the only one, or the slide with a frame around it; else 0
    int32_t pageCount = 0;
    const void* outlinedFrame = nullptr;  // the text box with the caret, or frame of a slide
    bool isRough = false;                 // painted while fingers zoom

    friend bool operator==(const XwpViewState&, const XwpViewState&) = default;
};

struct XwpViewMemory {
    XwpViewMemory();
    ~XwpViewMemory();

    std::unique_ptr<ViewListener> link;   // to the context, while the document is edited
    std::optional<XwpViewState> painted;  // the state for which the page bitmap was painted
    VxRect selection;                     // the part of it that is highlighted
    bool onlyCaretMoved = false;          // the last key changed nothing else in the view
    enum class Motion : uint8_t { none, scroll, fling };
    Motion motion = Motion::none;     // the movement during which the view is being painted
    int32_t zoomBeforeWebLayout = 0;  // 0 for none
    bool fittedTextBeforeWebLayout = false;
    int32_t widthOnScreen = 0;  // of the web layout's page in twips, while that is as wide as paper; else 0
    bool noteDisplayOption = false;              // an option of the note app that does not affect painting
    std::unique_ptr<PageSlide> pageSlide;        // while a turned page moves
    std::unique_ptr<PageTransition> transition;  // of a slide show
    struct {
        int32_t zoom = 0;
        bool isContinuous = true;
    } beforeShow;
    std::unique_ptr<ReadingAloud> reading;
    std::unique_ptr<DragPreview> dragPreview;
};

}  // namespace kx
