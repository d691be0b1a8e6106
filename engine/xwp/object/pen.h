// Pen strokes on the pages. A stroke becomes a polygon frame when the pen is lifted. Points are pixels of the
// view.
#pragma once

#include <cstdint>
#include <unordered_set>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

// The effect of touches. The numbers are the app's.
enum class PenMode : uint8_t { off = 0, draw = 1, selectStrokes = 2, selectText = 3 };

struct PenState {
    PenMode mode = PenMode::off;
    uint32_t color = 0;
    int32_t width = 30;  // twips
    int32_t option = 0;  // the app's own

    int32_t page = 0;             // of the running stroke, 0 for none
    std::vector<VxPoint> points;  // on that page
    // The ids of the frames that were drawn since the document was opened, and of those drawn in a slide
    // show.
    std::unordered_set<int32_t> strokes;
    std::unordered_set<int32_t> slideShowStrokes;
};

void setPenMode(CWpDocument& document, PenMode mode);
// The first point starts a stroke on the page at that point; further points are limited to this page.
void drawPenStrokeStep(CWpDocument& document, VxPoint point);
// One undo step, except in a slide show. False without a running stroke.
bool finishPenStroke(CWpDocument& document);
void cancelPenStroke(CWpDocument& document);

// While one of these exists, a stroke that is still being drawn stands on its page, as a save needs it. The
// document must not be edited meanwhile.
class UnfinishedStrokeOnPage {
public:
    explicit UnfinishedStrokeOnPage(CWpDocument& document);
    ~UnfinishedStrokeOnPage();
    UnfinishedStrokeOnPage(const UnfinishedStrokeOnPage&) = delete;
    UnfinishedStrokeOnPage& operator=(const UnfinishedStrokeOnPage&) = delete;

private:
    CWpDocument& m_document;
    int32_t m_page = 0;
    std::vector<VxPoint> m_points;
    int32_t m_stroke = 0;  // the id of its frame; 0 for none
};

// Selects the topmost stroke at the point, or nothing.
bool selectPenStrokeAt(CWpDocument& document, VxPoint point);
// All, in one step of the history.
bool deletePenStrokes(CWpDocument& document);

// Whether there are drawn lines, and whether some of them are new since the document was opened.
bool IsPenData(CWpDocument& document);
bool IsNewPenData(CWpDocument& document);
// What was drawn during a slide show.
bool IsPenDataForSlideShow(CWpDocument& document);
void DeleteSlideShowPenData(CWpDocument& document);

}  // namespace kx
