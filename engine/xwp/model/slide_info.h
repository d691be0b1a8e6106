// The data of a slide besides its frames: where it comes from, its layout, transition and build.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kx {

// [MS-PPT] 2.13.21 PlaceholderEnum
// clang-format off
enum class PlaceholderType : uint8_t {
    none, masterTitle, masterBody, masterCentredTitle, masterSubtitle, masterNotesImage, masterNotesBody,
    date, slideNumber, footer, header, notesImage, notesBody, title, body, centredTitle, subtitle,
    verticalTitle, verticalBody, object, chart, table, clipArt, diagram, media, verticalObject, picture,
};
// clang-format on
enum class PlaceholderSize : uint8_t { unspecified, full, half, quarter };

// [MS-PPT] 2.13.25 SlideLayoutType, and from 31 on those that only PresentationML has.
enum class SlideLayoutType : uint8_t {
    titleSlide = 0,
    titleBody = 1,
    masterTitle = 2,
    verticalText = 6,
    titleOnly = 7,
    twoColumns = 8,
    twoRows = 9,
    columnTwoRows = 10,
    twoRowsColumn = 11,
    twoColumnsRow = 13,
    fourObjects = 14,
    bigObject = 15,
    blank = 16,
    verticalTitleBody = 17,
    verticalTwoRows = 18,
    objectWithCaption = 31,
    pictureWithCaption = 32,
    sectionHeader = 33,
    comparison = 34,
    custom = 50,
};

// How a slide show comes to a slide. The kinds have the numbers of [MS-PPT] 2.6.6.
struct SlideTransition {
    // clang-format off
    enum class Kind : int8_t {
        none = -1, cut, random, blinds, checker, cover, dissolve, fade, pull, randomBar, strips, wipe, zoom,
        split = 13, diamond = 17, plus, wedge, push, comb, newsflash, wheel = 26, circle,
    };
    enum class Direction : uint8_t {
        none, in, out, down, left, right, up, leftDown, leftUp, rightDown, rightUp, horizontal, vertical,
    };
    // clang-format on
    enum class Speed : uint8_t { slow, medium, fast };

    Kind kind = Kind::none;
    Speed speed = Speed::fast;
    Direction direction = Direction::none;
    Direction orientation = Direction::none;  // of a split
    bool throughBlack = false;
    bool advancesOnClick = true;
    int32_t advanceTime = 0;  // milliseconds; 0 for never
    int32_t spokes = 0;

    friend bool operator==(const SlideTransition&, const SlideTransition&) = default;
};

// One step of a slide's build: an object comes or goes.
struct BuildStep {
    enum class Effect : uint8_t { none = 0, appear = 2, vanish = 3 };
    int32_t objectId = 0;  // on a page CFrame::m_nOrderId, in the slide model the id of a shape
    Effect effect = Effect::none;
    std::vector<int32_t> paragraphs = {};  // from 0: only these of its text; empty for the whole object
};

struct SlideInfo {
    // ---- Its origin. A copy of a slide has that of the slide.
    int32_t sourceSlide = 0;  // from 1, in the order of the file that was opened; 0 for a new one
    bool isUnread = false;    // the page is empty until LoadSlideIntoPage
    int32_t id = -1;          // of the slide in that file; of a master or layout, the loader's key for it
    int32_t notesId = -1;
    std::string layoutName;  // PPTX: the part of its layout, or of the layout or master that it is
    // The shapes that were read as frames (CFrame::m_nShapeId). One that no frame has any more was deleted.
    std::vector<uint32_t> sourceShapes;

    SlideLayoutType layout = SlideLayoutType::blank;
    bool followsMasterScheme = true;
    bool followsMasterBackground = true;
    bool isHidden = false;  // a slide show leaves it out
};

}  // namespace kx
