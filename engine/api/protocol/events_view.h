// Requests about the view: pages, zoom, scrolling, search, thumbnails.
#pragma once

#include <cstdint>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct TimerEvent {
    static constexpr int32_t kTick = 0;
    static constexpr int32_t kAnimationStep = 1;
    int32_t kind = kTick;
};

// The position of a request within a gesture.
enum class GesturePhase : int32_t { single = 0, step = 1, end = 2 };

struct ZoomEvent {
    uint16_t zoom = 0;  // percent
    VxRect rectangle{0, 0, 0, 0};
    bool animate = false;
    GesturePhase phase = GesturePhase::single;
    bool hasFocus = false;  // keep this point of the screen in place
    VxPoint focus;
};

struct ScrollEvent {
    int32_t step = 0;  // pixels; 0 the usual step, -1 to the end, -2 a screen
    int32_t dx = 0;
    int32_t dy = 0;
    GesturePhase phase = GesturePhase::single;
};

// changeScreen and pivotScreen.
struct ScreenEvent {
    int32_t width = 0;
    int32_t height = 0;
    int32_t angle = 0;  // other than 0: update the layout even if the size is the same
    uint16_t viewMode = 0;
    int32_t landscape = 0;
};

struct BookmarkEvent {
    int32_t value = 0;  // bookmarkOnOff: the switch; saveBookmark: 1 saves at once
    bool all = false;   // removeBookmark: of every document
    std::string path;
};

struct CaptionTickerEvent {
    enum class Command : uint16_t {
        enter,
        toggle,
        leave,
        larger,
        smaller,
        faster,
        slower,
        previous,
        next,
        startAt
    };
    Command command = Command::enter;
    VxPoint point;        // startAt
    bool toggle = false;  // enter, startAt: start or pause it afterwards
};

struct PageMapEvent {
    VxPoint position;
    bool isExternal = false;  // the app draws the map itself
    int32_t mode = 0;
    bool show = false;
    int32_t width = 0;
    int32_t height = 0;
};

struct SearchEvent {
    enum class Replace : uint16_t { none, one, all };
    static constexpr uint32_t kKeepZoom = 16;

    std::string text;
    bool matchCase = false;
    bool wholeWord = false;
    bool backward = false;
    uint32_t flags = 0;
    Replace replace = Replace::none;
    std::string replacement;
};

// `search` in a spreadsheet.
struct SheetFindEvent {
    static constexpr uint32_t kMatchCase = 2;
    static constexpr uint32_t kWholeWord = 4;
    static constexpr uint32_t kBackward = 8;
    static constexpr uint32_t kReplaceAll = 16;
    static constexpr uint32_t kReplace = 32;

    std::string text;
    std::string replacement;
    uint32_t options = 0;
};

enum class SelectMode : uint16_t { off = 0, words = 1, atPoint = 3 };
enum class SelectStep : int32_t { previous = 0, next = 1, first = 3 };

struct FindWordEvent {
    SelectMode mode = SelectMode::off;
    SelectStep step = SelectStep::previous;  // from word to word
    VxPoint point;
};

struct HyperlinkEvent {
    static constexpr int32_t kFollow = 2;
    int32_t command = 0;
    int32_t option = 0;
    VxPoint point;
};

enum class ThumbnailKind : uint16_t {
    none = 0,
    inBackground = 1,
    twoPages = 2,  // a preview of two pages side by side
    aroundCurrentPage = 3,
    fromPage = 4,
    intoFiles = 5,
};
enum class ThumbnailFormat : uint16_t { pixels = 0, png = 1, jpeg = 2, bmp = 3 };

struct ThumbnailEvent {
    ThumbnailKind kind = ThumbnailKind::none;  // none ends the running request
    int32_t count = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t page = 0;
    ThumbnailFormat format = ThumbnailFormat::pixels;
    std::string folder;
};

struct PageThumbnailEvent {
    int32_t page = 0;
    int32_t width = 0;
    int32_t height = 0;
    std::string text;
    int32_t option = 0;
    ThumbnailKind kind = ThumbnailKind::none;  // none makes it at once, fromPage when the engine is idle
};

struct SpeechEvent {
    uint16_t flags = 0;
    int32_t maximumLength = 0;
    int32_t mode = 0;
    VxPoint from;
    VxPoint to;
};

struct BookclipEvent {
    std::string name;
    std::string path;
};

struct FlickEvent {
    int32_t velocityX = 0;
    int32_t velocityY = 0;
};

struct LineMarkEvent {
    int32_t flags = 0;  // bits 4 to 7 equal to 1: page twips instead of screen pixels
    int32_t x1 = 0;
    int32_t y = 0;
    int32_t x2 = 0;
    int32_t attributes[3] = {};
};

// editMode, viewMode, webLayout, printLayout, refreshMode.
struct ViewModeEvent {
    int32_t values[2] = {};
    bool flag = false;
};

// ---- PDF

// pdfTouch, pdfPress and pdfZoomAtPoint.
struct PdfPointEvent {
    VxPoint point;
    int32_t mode = 0;
};

struct AnnotationEvent {
    int32_t command = 0;  // 1 previous, 3 select none, others next
    int32_t kind = 0;
    int32_t page = 0;
    int32_t index = 0;
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;
};

}  // namespace kx
