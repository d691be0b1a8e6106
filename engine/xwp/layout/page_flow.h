// Lays out the document's text page by page.
//
// A page is always laid out from its top, and depends only on the line that it begins with and on its flow
// state (CPage::m_Flow). It takes lines from the following pages while there is room, and passes on the rest.
// So the layout can start at any page that was laid out, and stop at a page whose start has not changed.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/xwp/layout/footnote_flow.h"
#include "engine/xwp/layout/obstacles_above.h"
#include "engine/xwp/model/page.h"

namespace kx {

class CLocation;
class FrameFiller;

struct FlowGoal {
    // The layout does not stop before this place and this page, even if nothing changes.
    const CLocation* place = nullptr;
    int32_t page = 0;
    int32_t lastPage = 0;           // it ends here; 0 for no limit
    bool placeBeforeLimit = false;  // ... but not before the place
};

// The obstacles on pages that have no anchor.
std::vector<CFrame*> findLooseObstacles(const CWpDocument& document);

class PageFlow {
public:
    PageFlow(LayoutPass& pass, const FlowGoal& goal);
    // Lays out the pages that may be affected by a change on this one. Returns the first line after the
    // limit; null when all is done.
    CLine* run(CPage& changed);

private:
    enum class Stop : uint8_t { textEnd, columnEnd, pageEnd, newColumns };
    struct Outcome {
        Stop stop = Stop::textEnd;
        CLine* rest = nullptr;  // the first line that has no place yet
    };
    enum class Notes : uint8_t { placed, ignored };

    // ---- From page to page (page_flow.cpp)
    CPage& findStartPage(CPage& changed);
    bool dependsOn(const CPage& changed, const CPage& page) const;
    FlowState getStateAfter(const CPage* page, CLine* first) const;
    CPage& turnPage(CPage& page, CLine* rest);
    bool canTakeRest(const CPage& next, CLine& rest) const;
    void removeBlankPages(CPage& page, const CPage* end);
    void formatPagesBetween(const CPage& before, const CPage* end);
    bool beginsAsBefore(CPage& page, const CLine* rest);
    bool hasPassedGoal(const CPage& page) const;

    // ---- One page (page_fill.cpp)
    CLine* layOutPage(CPage& page);
    bool reviseObstacles(CPage& page, const CLine* rest, int tries);
    void preparePage(CPage& page);
    void alignText(CPage& page, const CLine* rest);
    Outcome fillRow(CFrame& first, CLine* line, Notes notes);
    CFrame& beginRow(CFrame& first, const CLine& start);
    void balanceColumns(CFrame& first, const CLine& end);
    Outcome fillColumn(CFrame& column, CLine* line, Notes notes);
    Outcome placeLines(FrameFiller& filler, CFrame& column, CLine* line, Notes notes);
    Outcome endColumn(CLine& overflow, const CFrame& column) const;
    bool isBelow(const CLine& line, const CFrame& column, int32_t limit) const;
    CLine* findText(CLine* from, const CPage& page);
    std::optional<Stop> getStopBefore(CLine& line, const CFrame& column);
    bool fits(const CLine& line, int32_t limit) const;
    int32_t getNeededBottom(const CLine& line) const;
    void borrow(CLine& line, CFrame& column);

    LayoutPass& m_pass;
    CWpDocument& m_document;
    FlowGoal m_goal;
    FootnoteFlow m_notes;
    std::vector<int32_t> m_looseObstacles;  // by their ids: the frames of a header go with it
    FlowState m_state;                      // after the lines placed so far

    CFrame* m_row = nullptr;  // the first column of the page's last row
    bool m_isPageEmpty = true;
    std::vector<CWrapRect> m_obstacles;
    std::vector<CWrapRect> m_lateObstacles;
    // The results of earlier attempts to fill the page: obstacles that apply from its top on, and the ids of
    // frames that move to the next page.
    ObstaclesAbove m_above;
    std::vector<int32_t> m_deferred;
    std::vector<int32_t> m_floating;  // the ids of the frames that the page has placed as obstacles
    // The same above the columns that are being filled, which may be tried at several depths.
    struct Obstacles {
        std::vector<CWrapRect> obstacles;
        std::vector<CWrapRect> late;
        std::vector<int32_t> floating;
    };
    Obstacles m_aboveRow;

    // The lines that were taken from a later page, so that they can be restored if there is no room for them.
    struct Borrowed {
        CLine* line;
        int32_t baseline;
    };
    std::vector<Borrowed> m_borrowed;
    const CFrame* m_lender = nullptr;  // of the last of them
    bool m_hadNextText = false;        // the following page had text before this one was laid out
    bool m_disturbedNext = false;      // the later pages were changed in a way that cannot be restored
    const CPage* m_reached = nullptr;  // a page behind the next that text was taken from
};

}  // namespace kx
