/*
 * Fills a page from a slide, layout or master, and empties it again. Shapes are first converted to
 * frames, then the settings, the background and the notes go to the page, and the frames to the
 * document's list. While the frames are added, the ids of their shapes are noted, because the
 * build steps name shapes and must be changed to name frames.
 */
#include "engine/ppt/edit/slide_to_page.h"

#include <algorithm>
#include <unordered_map>

#include "engine/ppt/edit/frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx::ppt {

namespace {

using FrameOfShape = std::unordered_map<uint32_t, int32_t>;

// Frames held by this one, such as the members of a group, are noted too, so that a build step can
// also refer to them. If a shape id occurs twice, the first frame keeps it.
void NoteShapes(const CWpDocument& document, const CFrame& frame, CPage& page, FrameOfShape& frames) {
    std::vector<const CFrame*> all{&frame};
    for (const CFrame* held : frame.getHeldFrames(document)) all.push_back(held);
    for (const CFrame* each : all) {
        if (each->m_nShapeId == 0) continue;
        page.m_Slide.sourceShapes.push_back(each->m_nShapeId);
        frames.try_emplace(each->m_nShapeId, each->m_nOrderId);
    }
}

// CPageSize::paperCode
uint8_t PaperSizeCode(VxPoint size) {
    constexpr uint8_t kCustom = 11;
    constexpr VxPoint kPapers[] = {{12246, 15817}, {10318, 14570}, {14570, 20636}, {11906, 16838},
                                   {16838, 23811}, {12246, 20126}, {5953, 8391},   {8391, 11906}};
    const auto paper = std::ranges::find(kPapers, size);
    return paper != std::end(kPapers) ? static_cast<uint8_t>(paper - kPapers + 1) : kCustom;
}

void CopySettings(const SlideRecord& slide, CPage& page) {
    SlideInfo& info = page.m_Slide;
    info.id = slide.id;
    info.notesId = slide.notesId;
    info.layout = slide.layout;
    info.layoutName = slide.layoutName;
    info.followsMasterScheme = slide.followsMasterScheme;
    // A slide without a background of its own shows the inherited one.
    info.followsMasterBackground = !slide.background;
    info.isHidden = slide.isHidden;
    page.m_bShowsMasterFrames = slide.showsMasterShapes;
    page.m_Transition = slide.transition;
}

}  // namespace

void SetSlideSize(const CWpDocument& document, CPage& page) {
    page.m_Size.width = document.m_szSlide.x;
    page.m_Size.height = document.m_szSlide.y;
    page.m_Size.paperCode = PaperSizeCode(document.m_szSlide);
    // The margins are set after the size, which setMargins receives.
    page.m_Setup.setMargins(page.m_Size, 0, 0, 0, 0);
}

CPage& AppendSlidePage(CWpDocument& document, CPageList& pages) {
    CPage& page = *pages.append(std::make_unique<CPage>());
    SetSlideSize(document, page);
    page.m_nMasterPage = 0;
    return page;
}

SlideBelongings ConvertSlideToPage(CWpDocument& document, const SlideRecord& slide,
                                   const ShapeFillFormat& inherited, CPage& page) {
    const bool isMaster = page.m_pOwnerList == &document.m_MasterPages;
    // The converter gets the background that is really seen behind the shapes, even if it is
    // inherited.
    FrameConverter converter(document, page, slide.background ? *slide.background : inherited);
    std::vector<std::unique_ptr<CFrame>> frames;
    for (const SlideShape& shape : slide.shapes) converter.ConvertShapeToFrame(shape, frames);

    CopySettings(slide, page);
    // Only an own background becomes a frame. An inherited one is left to the page it comes from.
    if (slide.background) page.m_pPageFrames->append(converter.convertBackground());
    if (slide.notes && slide.notes->hasText())
        page.m_pPageFrames->append(converter.ConvertNotesPlaceholders(*slide.notes));
    FrameOfShape frameOfShape;
    for (auto& frame : frames) {
        // Placeholders of a layout or master only serve as patterns, so their frames exist but are
        // not shown.
        if (isMaster && frame->m_nPlaceholderType >= 0) frame->m_bVisible = false;
        // This must come before the append, which takes the frame away from the pointer.
        NoteShapes(document, *frame, page, frameOfShape);
        page.getDocFrameList(document).append(std::move(frame));
    }
    for (const BuildStep& step : slide.buildSteps) {
        const auto found = frameOfShape.find(static_cast<uint32_t>(step.objectId));
        // A step whose shape has no frame is dropped, since it would have nothing to animate.
        if (found == frameOfShape.end()) continue;
        page.m_BuildSteps.push_back(step);
        page.m_BuildSteps.back().objectId = found->second;
    }
    return {std::move(converter.text.fieldIds), std::move(converter.textPictures)};
}

void EmptySlidePage(CWpDocument& document, CPage& page) {
    CFrameList& frames = page.getDocFrameList(document);
    // The list holds the frames of other pages too, so the owner is checked. The next frame is
    // fetched first, because the current one may be gone after its removal.
    for (CFrame *frame = frames.getFirst(), *next = nullptr; frame; frame = next) {
        next = frame->getNextInList();
        if (frame->m_pPage == &page) frames.remove(*frame);
    }
    page.m_pPageFrames->removeAll();
    page.m_BuildSteps.clear();
    page.m_Slide.sourceShapes.clear();
    page.setDirty();
}

}  // namespace kx::ppt
