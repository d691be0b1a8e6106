#include "engine/xwp/page/master_frames.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"

namespace kx {

namespace {

bool IsBorder(const CFrame& frame) { return frame.m_nType == FrameType::line; }

// Files measure borders up to this far from the page's edge; all others from the text.
bool AreAroundText(const std::vector<CFrame*>& frames, const CPageSize& page) {
    constexpr int32_t kFarthest = 31 * 20;
    return std::ranges::any_of(frames, [&](const CFrame* frame) {
        const VxRect& line = frame->m_rcFrame;
        const int32_t distance = line.left == line.right ? std::min(line.left, page.width - line.left)
                                                         : std::min(line.top, page.height - line.top);
        return IsBorder(*frame) && distance > kFarthest + frame->getDrawObject()->m_Stroke.width / 2;
    });
}

// One direction of a page: its length, and the margins at both ends.
struct Extent {
    int32_t length, before, behind;

    friend bool operator==(const Extent&, const Extent&) = default;
};

// What is in the first half of a page keeps its distance from there, all else from the other end.
int32_t PlaceIn(int32_t place, const Extent& from, const Extent& to, bool isAroundText) {
    if (place <= from.length / 2) return place + (isAroundText ? to.before - from.before : 0);
    return place + to.length - from.length - (isAroundText ? to.behind - from.behind : 0);
}

Extent Across(const CSectionBreak& section) {
    return {section.pageSize.width, section.marginLeft, section.marginRight};
}
Extent Down(const CSectionBreak& section) {
    return {section.pageSize.height, section.marginTop, section.marginBottom};
}

// Returns its number.
int32_t FitMasterPage(CWpDocument& document, int32_t number, const CSectionBreak& section,
                      const CSectionBreak& resized) {
    const std::vector<CFrame*> frames = MasterFramesOf(document, number);
    if (frames.empty()) return number;
    const bool areAroundText = AreAroundText(frames, section.pageSize);
    CPage& master = *document.m_MasterPages.append(std::make_unique<CPage>(&document.m_MasterPages));
    master.m_Size = resized.pageSize;
    for (const CFrame* frame : frames) {
        std::unique_ptr<CFrame> copy = copyFrame(document, *frame);
        const bool isAroundText = areAroundText && IsBorder(*frame);
        // One outside of the header or footer keeps its distance from the edge of the page, as these do.
        const auto followsMargin = [&](int32_t y) {
            return isAroundText && y > section.headerDistance &&
                   section.pageSize.height - y > section.footerDistance;
        };
        const auto across = [&](int32_t x) {
            return PlaceIn(x, Across(section), Across(resized), isAroundText);
        };
        const auto down = [&](int32_t y) {
            return PlaceIn(y, Down(section), Down(resized), followsMargin(y));
        };
        const VxRect& old = frame->m_rcFrame;
        const VxRect rect(across(old.left), down(old.top), across(old.right), down(old.bottom));
        copy->setRect(rect);
        if (IsBorder(*copy))
            static_cast<CLineObject&>(*copy->getDrawObject()).m_ptEnd = {rect.width(), rect.height()};
        copy->setPage(document, &master, kAllParts);
        document.m_MasterFrames.append(std::move(copy));
    }
    return document.m_MasterPages.getCount();
}

}  // namespace

void fitMasterPages(CWpDocument& document, const CSectionBreak& section, CSectionBreak& resized) {
    if (Across(section) == Across(resized) && Down(section) == Down(resized)) return;
    for (int32_t CSectionBreak::*master : {&CSectionBreak::masterPage, &CSectionBreak::firstMasterPage})
        resized.*master = FitMasterPage(document, section.*master, section, resized);
}

}  // namespace kx
