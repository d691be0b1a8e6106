/*
 * Collects the frames that the writers save, in drawing order and laid out, and rebuilds those of
 * a slide from its file for comparison. SlideAsRead runs the slide through the same kind of
 * conversion as an opened page, owns the resulting frames, and cleans up in the document what this
 * left there. The vectors hold plain pointers, valid only while the page or the SlideAsRead that
 * owns the frames exists.
 */
#include "engine/ppt/save/slide_frames.h"

#include "engine/office/storage/file_copy.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"

namespace kx::ppt {

namespace {

// Lays tables out, since the heights of rows depend on their text.
void Measure(CWpDocument& document, CFrame& frame) {
    // A frame that already has lines is not laid out again.
    if (!frame.getLineList()) layoutFrameContent(document, frame);
}

}  // namespace

std::vector<CFrame*> FramesOfPage(CWpDocument& document, const CPage& page) {
    std::vector<CFrame*> frames;
    if (page.m_pBackground) frames.push_back(page.m_pBackground.get());
    for (CFrame& frame : page.getDocFrameList(document)) {
        // The list can hold frames of other pages, which are left out here.
        if (frame.m_pPage == &page) frames.push_back(&frame);
    }
    if (page.m_pOverlay) frames.push_back(page.m_pOverlay.get());
    for (CFrame* frame : frames) Measure(document, *frame);
    return frames;
}

std::vector<CFrame*> ShownFramesOfMaster(CWpDocument& document, const CPage* page, const CPage* under) {
    std::vector<CFrame*> frames;
    // The lower layer comes first, so that it ends up behind. It is used only if `page` exists and
    // shows the frames of its master.
    for (const CPage* layer : {page && page->m_bShowsMasterFrames ? under : nullptr, page}) {
        for (CFrame* frame : layer ? FramesOfPage(document, *layer) : std::vector<CFrame*>()) {
            // Only frames that are not placeholders have a negative type here; placeholders are
            // not shown through a master.
            if (frame->m_nPlaceholderType < 0) frames.push_back(frame);
        }
    }
    return frames;
}

std::vector<CFrame*> MembersOf(const CFrame& frame) {
    std::vector<CFrame*> members;
    if (CFrameList* list = frame.getChildren()) {
        for (CFrame& member : *list) members.push_back(&member);
    }
    return members;
}

CFrame* FindBackground(const CPage* page) {
    if (!page) return nullptr;
    for (CFrame& frame : *page->m_pPageFrames) {
        if (frame.m_bBehindText) return &frame;
    }
    return nullptr;
}

VxPoint SlideSizeOf(const CWpDocument& document) {
    const CPage* first = document.m_Pages.getPage(1);
    // Without any page, the size stored in the document is used.
    return first ? VxPoint(first->m_Size.width, first->m_Size.height) : document.m_szSlide;
}

bool IsNewFrame(const CFrame& frame) { return (frame.m_nEditFlags & kNewFrame) != 0; }

SlideAsRead::SlideAsRead(CWpDocument& document, CPage& page) : m_document(document) {
    // The filter is used without a check, so the document must have one.
    SlideFilter& filter = *GetSlideFilter(document);
    const SlideRecord slide = filter.loadSlide(page.m_Slide.sourceSlide);
    const SlideFilter::Master* master = filter.findMaster(document, slide.masterKey);
    // The slide's own background comes first, then its master's, then a plain one. The converter
    // needs a fill in any case, but `background` is set only if the slide has its own.
    const ShapeFillFormat fill = slide.background.value_or(master ? master->background : PlainBackground());
    FrameConverter converter(document, page, fill);
    for (const SlideShape& shape : slide.shapes) converter.ConvertShapeToFrame(shape, m_frames);
    if (slide.background) background = converter.convertBackground();
    if (slide.notes) notes = converter.ConvertNotesPlaceholders(*slide.notes);
    // Moved out after the notes are converted too, so that their texts are included.
    texts = std::move(converter.textsAsRead);
    transition = slide.transition;
    isHidden = slide.isHidden;
    m_fieldIds = std::move(converter.text.fieldIds);
    for (const auto& frame : m_frames) Measure(document, *frame);
}

// The fields of the converted text are in the document's list, not in the frames owned here. The
// document must therefore outlive this object.
SlideAsRead::~SlideAsRead() {
    for (const int32_t field : m_fieldIds) m_document.m_FieldList->removeById(field);
}

std::vector<CFrame*> SlideAsRead::frames() const {
    std::vector<CFrame*> frames;
    for (const auto& frame : m_frames) frames.push_back(frame.get());
    return frames;
}

// After a save in another format, the document's path is that of a file with less content.
bool CopyDocumentFile(const CWpDocument& document, const std::string& target) {
    // Any sign that the file may differ from the document prevents the copy. False means that
    // nothing was copied.
    if (document.m_bModified || !document.m_WorkingPath.isEmpty() || !document.m_pDocFilter) return false;
    const FileVersion& own = document.m_pDocFilter->file;
    if (PartKey(getExtension(own.path())) != PartKey(getExtension(target)) || !own.isOnDisk()) return false;
    CopyFileForSave(own.path(), target);
    return true;
}

}  // namespace kx::ppt
