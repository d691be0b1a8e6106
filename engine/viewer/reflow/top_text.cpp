/*
 * Translates between heights on the page and places in its text, so that a line can be found again
 * after the layout changes. HeightAboveScreen tells how much of the page is scrolled away,
 * FindTopLine finds the text at that height, and TopOfText gives the height of a text in the
 * present layout. Both searches go through VisitLines, which uses the reflow lines or the
 * character rectangles, depending on the page's state.
 */
#include "engine/viewer/reflow/top_text.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

struct PlacedLine {
    MemoStretch text;
    int32_t top = 0;
    int32_t bottom = 0;
};

// Calls `visit(line)` for the text of a block, until it returns true. Where the page is as in its file, each
// character counts as a line.
template <typename Visit>
bool VisitLines(const MemoTextBlock& block, int32_t item, bool isReflowed, Visit visit) {
    if (isReflowed) {
        // The block's upper edge is stored as the bottom, because each step makes the last bottom
        // the new top. A block from 1000 with lines of 320 and 400 gives 1000 to 1320, then 1320
        // to 1720.
        PlacedLine line{.text = {.end = {item}}, .bottom = block.getY(true) - block.getHeight(true)};
        for (const MemoReflowLine& next : block.m_ReflowLines) {
            line.text = {line.text.end, {item, next.paragraph, next.character}};
            line.top = std::exchange(line.bottom, line.bottom + next.height);
            if (visit(line)) return true;
        }
        return false;
    }
    for (int32_t part = 0; part < std::ssize(block.m_Paragraphs); ++part) {
        const std::vector<VxRect>& places = block.m_Paragraphs[part].m_CharRects;
        for (int32_t i = 0; i < std::ssize(places); ++i) {
            const MemoStretch character{{item, part, i}, {item, part, i + 1}};
            if (visit({character, places[i].top, places[i].bottom})) return true;
        }
        // A paragraph without character rectangles counts as one line with the height of the whole
        // block.
        const MemoStretch whole{{item, part}, {item, part + 1}};
        if (places.empty() && visit({whole, block.getY() - block.getHeight(), block.getY()})) return true;
    }
    return false;
}

}  // namespace

int32_t HeightAboveScreen(const EngineContext& context) {
    if (!context.page) return 0;
    int32_t above = context.scroll.y, height = PageHeightAtZoom(context, context.zoom);
    if (context.isContinuous()) {
        const VxRect shown = context.layout->findLayoutPageRect(context.currentPage);
        above = -shown.top;
        height = shown.height();
    }
    // Converts pixels to the units of the page: 200 pixels above the screen, on a page 800 pixels
    // high with an extent of 12000, give 3000. A height of zero is raised to 1 to avoid a division
    // by zero.
    return above > 0 ? MulDivRound(above, context.page->m_Header.m_nExtentY, std::max(height, 1)) : 0;
}

MemoStretch FindTopLine(const MemoPage& page, int32_t height) {
    MemoStretch found;
    for (int32_t item = 0; item < std::ssize(page.m_Items) && !found.first; ++item) {
        const auto* block = page.m_Items[item]->as<MemoTextBlock>();
        if (!block) continue;
        VisitLines(*block, item, page.m_bReflowLaidOut, [&](const PlacedLine& line) {
            // A line counts as the top one if its middle is below the height. A line from 1000 to
            // 1320 is still taken at 1100, but at 1160 the next one is.
            if (line.top + (line.bottom - line.top) / 2 > height) found = line.text;
            return static_cast<bool>(found.first);
        });
    }
    return found;
}

MemoPlace FindTopText(const MemoPage& page, int32_t height) { return FindTopLine(page, height).first; }

std::optional<int32_t> TopOfText(const MemoPage& page, const MemoPlace& text) {
    std::optional<int32_t> top;
    if (!text || text.item >= std::ssize(page.m_Items)) return top;
    const auto* block = page.m_Items[text.item]->as<MemoTextBlock>();
    if (!block) return top;
    VisitLines(*block, text.item, page.m_bReflowLaidOut, [&](const PlacedLine& line) {
        // Keeps the top of the last line that starts at or before the text. With lines from
        // characters 0, 40 and 80, character 50 gives the top of the second.
        if (line.text.first > text) return true;
        top = line.top;
        return false;
    });
    return top;
}

}  // namespace kx
