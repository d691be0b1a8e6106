/*
 * Picks the empty placeholder that new content should replace, and deletes one on request. Each
 * search puts frames to the same test of whether they still wait for content: a tapped frame comes
 * first, then the largest on the current page. Outside slides and while the master is edited that
 * test fails for every frame, so the searches return null.
 */
#include "engine/xwp/object/placeholders.h"

#include <algorithm>
#include <iterator>

#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

int64_t AreaOf(const CFrame& frame) { return int64_t{frame.getWidth()} * frame.getHeight(); }

bool WaitsForContent(const CWpDocument& document, CFrame& frame) {
    using Type = PlaceholderType;
    constexpr Type kForContent[] = {Type::body,    Type::object,  Type::chart, Type::table,
                                    Type::clipArt, Type::diagram, Type::media, Type::picture};
    // A body text counts from a fifth of the slide's area on: on a slide of 14400 by 10800, one of
    // 7200 by 4320 just passes.
    constexpr int64_t kLeastPart = 5;  // of the slide, for a text that may be the content
    if (!document.m_bSlides || document.m_bMasterEditing || frame.m_nPlaceholderType < 0 || !frame.m_pPage)
        return false;
    const auto type = static_cast<Type>(frame.m_nPlaceholderType);
    const CPageSize& slide = frame.m_pPage->m_Size;
    if (type == Type::body && AreaOf(frame) * kLeastPart < int64_t{slide.width} * slide.height) return false;
    const CPictureFrame* picture = AsPictureFrame(&frame);
    // A picture frame is empty while its picture is missing; another frame must be a text box
    // without text.
    const bool isEmpty = picture ? picture->m_bPictureMissing
                                 : frame.m_nType == FrameType::textBox && frame.isPlainTextEmpty();
    return isEmpty && std::ranges::count(kForContent, type) > 0;
}

// Of those that wait for content.
CFrame* LargestOnSlide(CWpDocument& document, bool (*isWanted)(const CFrame&)) {
    const CPage* page = document.m_CmdEngine ? document.m_CmdEngine->getCurrentPage() : nullptr;
    if (!page) return nullptr;
    CFrame* largest = nullptr;
    for (CFrame& frame : page->getDocFrameList(document)) {
        // Of two equally large frames the earlier in the list stays, as a later one must be larger
        // to replace it.
        if (frame.m_pPage == page && WaitsForContent(document, frame) && isWanted(frame) &&
            (!largest || AreaOf(frame) > AreaOf(*largest)))
            largest = &frame;
    }
    return largest;
}

}  // namespace

CFrame* findTappedPlaceholder(CWpDocument& document) {
    const CFrameSelection& selected = document.m_ObjectSelection;
    // Unless exactly one object is selected, the frame with the caret decides.
    CFrame* frame = selected.getCount() == 1 ? selected.getFirstFrame() : document.m_Caret->getFrame();
    return frame && WaitsForContent(document, *frame) ? frame : nullptr;
}

CFrame* findWaitingPlaceholder(CWpDocument& document) {
    if (CFrame* tapped = findTappedPlaceholder(document)) return tapped;
    return LargestOnSlide(document, [](const CFrame&) { return true; });
}

CFrame* findPicturePlaceholder(CWpDocument& document) {
    if (CFrame* tapped = findTappedPlaceholder(document)) return tapped;
    // The largest of these two types wins even if a body text on the slide is larger.
    CFrame* own = LargestOnSlide(document, [](const CFrame& frame) {
        const auto type = static_cast<PlaceholderType>(frame.m_nPlaceholderType);
        return type == PlaceholderType::picture || type == PlaceholderType::clipArt;
    });
    return own ? own : findWaitingPlaceholder(document);
}

void deletePlaceholder(CWpDocument& document, CFrame& placeholder) {
    document.m_ObjectSelection
        .clear();  // to which it would be added while several objects are being selected
    // Deletion works on the selection, so the placeholder must first be all that is selected.
    selectFrame(document, placeholder);
    deleteSelectedFrames(document);
}

}  // namespace kx
