// A slide, layout or master as returned by a reader. ppt/display draws it, and ppt/edit converts it to a page
// of the editor.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/ppt/model/shape.h"
#include "engine/xwp/model/slide_info.h"

namespace kx::ppt {

constexpr int32_t kNoMaster = -1;

// The colours of the background, text, shadows, titles, fills, accents, links and visited links.
using SchemeColors = std::array<uint32_t, 8>;
constexpr size_t kPlainColor = 1, kLinkColor = 6;  // their indexes

struct SlideRecord {
    int32_t id = -1;  // of a slide, in its file
    // The key for PresentationLoader::loadMaster: of a slide's layout or master, or of a layout's master.
    int32_t masterKey = kNoMaster;
    bool showsMasterShapes = true;
    bool followsMasterScheme = true;
    std::optional<ShapeFillFormat> background;  // nothing: that of its layout or master
    std::vector<SlideShape> shapes;             // from back to front

    SlideLayoutType layout = SlideLayoutType::blank;
    std::optional<SchemeColors> colors;  // of a layout or master
    std::u16string textFace;             // the font of new text on a layout or master
    std::string layoutName;  // PPTX: the part of its layout, or of the layout or master that it is

    // ---- Of a slide
    bool isHidden = false;
    bool isCut = false;  // what its file has behind some damage is missing
    std::optional<SlideTransition> transition;  // of a layout: that of its new slides
    std::vector<BuildStep> buildSteps;
    int32_t notesId = -1;
    std::optional<SlideShape> notes;  // the body placeholder of its notes page
};

// Its date, footer and number, as shapes for another slide. `shownFootersOf` leaves out those without text.
std::vector<SlideShape> footersOf(SlideRecord slide);
std::vector<SlideShape> shownFootersOf(SlideRecord slide);

}  // namespace kx::ppt
