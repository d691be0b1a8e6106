/*
 * Builds a new page from a model in stages: an empty page with the model's settings and header and
 * footer frames, then floating frames, then a column with one empty paragraph, then copied text,
 * and last the section breaks. The order matters, because text needs the column and breaks need
 * the lines. Pages without columns, such as slides, stop before the text. Nothing here records
 * undo or lays out the document.
 */
#include "engine/xwp/page/page_make.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/page/master_frames.h"

namespace kx {

namespace {

constexpr int32_t kBlankTemplate = 16;
constexpr int32_t kNarrowMargin = 720;

std::unique_ptr<CFrame> cloneFrameForPage(CWpDocument& document, const CFrame& source, CPage& page) {
    std::unique_ptr<CFrame> copy = copyFrame(document, source);
    copy->m_nPageNum = page.m_nPageNumber;
    copy->setPage(document, &page, kAllParts);
    return copy;
}

// The number is limited to the range from 1 to one past the last page: with three pages, 9 becomes
// 4. Frames for notes are not cloned, as they belong to the notes of the model's own text.
CPage& InsertEmptyPage(CWpDocument& document, int32_t number, const CPage& model) {
    auto made = std::make_unique<CPage>();
    made->m_Size = model.m_Size;
    made->m_Setup = model.m_Setup;
    made->m_HeaderSettings = model.m_HeaderSettings;
    made->m_FooterSettings = model.m_FooterSettings;
    made->m_nMasterPage = model.m_nMasterPage;
    made->m_bChanged = true;
    CPageList& pages = document.getActivePages();
    CPage& page = *pages.insertPageAt(std::clamp(number, 1, pages.getCount() + 1), std::move(made));
    for (const CFrame& frame : *model.m_pPageFrames) {
        if (frame.m_nType != FrameType::noteArea)
            page.m_pPageFrames->append(cloneFrameForPage(document, frame, page));
    }
    return page;
}

void CopyFloatingFrames(CWpDocument& document, const CPage& source, CPage& page) {
    // Collected before copying, because both pages may use the same list, which would otherwise
    // grow while it is walked. Frames with an anchor line are left out here: they belong to the
    // text.
    std::vector<const CFrame*> floating;
    for (const CFrame& frame : source.getDocFrameList(document)) {
        if (frame.m_pPage == &source && !frame.m_pAnchorLine) floating.push_back(&frame);
    }
    for (const CFrame* frame : floating)
        page.getDocFrameList(document).append(cloneFrameForPage(document, *frame, page));
}

// Members of groups too.
std::vector<const CFrame*> FloatingFramesOf(CWpDocument& document, const CPage& page) {
    std::vector<const CFrame*> frames;
    for (const CFrame& frame : page.getDocFrameList(document)) {
        if (frame.m_pPage != &page || frame.m_pAnchorLine) continue;
        frames.push_back(&frame);
        std::ranges::copy(frame.getHeldFrames(document), std::back_inserter(frames));
    }
    return frames;
}

// Steps refer to objects by id, and the copies have new ones, so originals and copies are matched
// by their place in the two lists. If the originals are 12 and 15 and the copies 31 and 32, a step
// for 15 has index 1 and gets 32. This requires that the copies were appended in the order of the
// originals. A step whose object isn't among them gets the index past the end and is dropped.
void CopyBuildSteps(CWpDocument& document, const CPage& source, CPage& copy) {
    const auto originals = FloatingFramesOf(document, source), copies = FloatingFramesOf(document, copy);
    for (const BuildStep& step : source.m_BuildSteps) {
        const auto index =
            std::ranges::find(originals, step.objectId, &CFrame::m_nOrderId) - originals.begin();
        if (index == std::ssize(copies)) continue;
        copy.m_BuildSteps.push_back(step);
        copy.m_BuildSteps.back().objectId = copies[index]->m_nOrderId;
    }
}

// A new last page comes before the endnotes.
CFrame& StartText(CWpDocument& document, CPage& page) {
    // Uses the column that the page already has, or makes the columns first. The single paragraph
    // in it carries the page break, so that later text stays off this page.
    CFrame& column = page.m_pColumns->isEmpty() ? *makeColumnFrames(page) : *page.m_pColumns->getFirst();
    initFrameText(document, column, FirstMark::endsPage);
    putEndnotes(document, takeEndnotes(document));
    return column;
}

// Where the text is divided into sections, a page of another format begins its own. Null elsewhere.
CSectionBreak* BeginSection(const CPage& source, CPage& page) {
    // The page must have its first line already, so StartText() comes before this. If the model
    // has no section but the text before the page does, the break is modelled on that interrupted
    // section, since the page would otherwise be drawn into it.
    CLine& first = *page.getFirstLine();
    const CLine* interrupted = findSectionStart(first.getPrevLine());
    if (!source.m_pSection && !interrupted) return nullptr;
    const CSectionBreak& model = source.m_pSection ? *source.m_pSection : *interrupted->m_pSection;
    first.m_pSection = continueSection(model);
    // The first page of a section may have another header and other borders than those after it.
    const CLine* start = source.getFirstLine();
    // Only if the model itself starts a section are the settings for a first page taken over. A
    // page from the middle of a section doesn't get them.
    if (start && start->m_pSection) {
        first.m_pSection->firstMasterPage = model.firstMasterPage;
        if (model.furniture) first.m_pSection->furniture->titlePage = model.furniture->titlePage;
    }
    return first.m_pSection.get();
}

// Gives a copy, which has a line for each paragraph, the sections of the page's text.
void CopySections(const CPage& source, CPage& page) {
    CLine *from = source.getFirstLine(), *to = page.getFirstLine();
    const CLine* interrupted = findSectionStart(to->getPrevLine());
    // True if the text before the page is already in the source's section. The copy then simply
    // continues it and needs no break at its start.
    bool isAlike = interrupted && interrupted->m_pSection == source.m_pSection;
    // Goes through both pages by paragraph: in the source from the last line of one to the next,
    // in the copy line by line, as it isn't laid out yet. It begins with the second paragraph; the
    // first is left to BeginSection(). Text of the next page or of an endnote ends it.
    while (from && (from = from->getParaLastLine()->getNextLine()) && (to = to->getNextLine())) {
        if (from->getPage() != &source || from->m_nNoteId != 0) break;
        if (!from->m_pSection) continue;
        // A new object and not a shared one, because sections are told apart by comparing these
        // pointers.
        to->m_pSection = std::make_shared<CSectionBreak>(*from->m_pSection);
        isAlike = false;
    }
    if (!isAlike) BeginSection(source, page);
}

// Links and bookmarks of a copy need ids of their own, as those of pasted text do.
void CopyBodyText(CWpDocument& document, const CPage& source, CFrame& column) {
    CLine* first = source.getFirstLine();
    CLine* last = source.getLastLine();
    while (last && last != first && last->m_nNoteId != 0) last = last->getPrevLine();  // endnotes
    // Nothing to copy if the page has only endnotes. The new column then keeps its empty
    // paragraph.
    if (!last || last->m_nNoteId != 0) return;
    // Leaves out the last paragraph mark, since the column has one already: a last line of ten
    // characters that ends its paragraph is copied up to position 9. With the mark, an empty
    // paragraph would be added.
    const CRange text({first, 0}, {last, last->getCharCount() - (last->m_bParaEnd ? 1 : 0)});
    CClipContent::Imported copy = CClipContent(document, text).importInto(document);
    // The first paragraph goes into the existing line, so the attributes of its head must be
    // applied separately.
    copy.firstHead.applyTo(*column.getFirstLine());
    insertFragment(document, {column.getFirstLine(), 0}, std::move(copy.text));
}

}  // namespace

void ensureFirstPage(CWpDocument& document) {
    if (document.m_Pages.getCount() > 0) return;
    auto page = std::make_unique<CPage>();
    page->m_Size.width = document.m_szSlide.x;
    page->m_Size.height = document.m_szSlide.y;
    page->m_nTemplate = kBlankTemplate;
    document.m_Pages.append(std::move(page));
}

// A page in a section is left alone, since its format is that of the section. Otherwise the frames
// are rebuilt after size and setup, from which they follow.
void takeFormat(CPage& page, const CPage& other) {
    if (page.m_pSection || (page.m_Size == other.m_Size && page.m_Setup == other.m_Setup)) return;
    page.m_Size = other.m_Size;
    page.m_Setup = other.m_Setup;
    rebuildPageBodyFrames(page);
    placeHeaderAndFooter(page);
}

CPage& insertPageLike(CWpDocument& document, int32_t number, const CPage& model, const CPage* sized) {
    CPage& page = InsertEmptyPage(document, number, model);
    if (sized) page.m_Size = sized->m_Size;
    // Margins and columns are worked out from the size, so another size must be set before this.
    page.m_Setup.setMargins(page.m_Size, kNarrowMargin, kNarrowMargin, kNarrowMargin, kNarrowMargin);
    page.m_Setup.resize(page.m_Size);
    // The cloned header and footer still have the model's width. They are stretched to the new
    // body, and their vertical place stays.
    for (CFrame& furniture : *page.m_pPageFrames) {
        furniture.m_rcFrame.left = page.getBodyRect().left;
        furniture.m_rcFrame.right = page.getBodyRect().right;
    }
    page.m_nMasterPage = document.m_MasterPages.getCount() > 2 ? 2 : 1;
    page.m_bTemplateUse = false;
    if (model.m_pColumns->isEmpty()) return page;
    StartText(document, page);
    if (CSectionBreak* section = BeginSection(model, page)) {
        // The break is changed in place, while the two functions below need the old state too,
        // hence this copy. The break must repeat the size and margins set on the page above,
        // because the text's section determines the format of its pages.
        const CSectionBreak before = *section;
        section->pageSize = page.m_Size;
        section->marginLeft = section->marginTop = kNarrowMargin;
        section->marginRight = section->marginBottom = kNarrowMargin;
        fitMasterPages(document, before, *section);
        section->furniture = fitFurniture(document, before, *section);
        page.m_bShowsMasterFrames = model.m_bShowsMasterFrames;
    }
    return page;
}

CPage& continueWithPage(CWpDocument& document, int32_t number) {
    // The page before is dereferenced unchecked, so `number` must be at least 2 and at most one
    // more than the page count.
    CPage& page = insertPage(document, *document.getActivePages().getPage(number - 1));
    StartText(document, page);
    return page;
}

CPage& copyPage(CWpDocument& document, int32_t number, const CPage& source) {
    CPage& page = InsertEmptyPage(document, number, source);
    if (source.m_pBackground) page.m_pBackground = cloneFrameForPage(document, *source.m_pBackground, page);
    if (source.m_pOverlay) page.m_pOverlay = cloneFrameForPage(document, *source.m_pOverlay, page);
    page.m_nBackgroundIndex = source.m_nBackgroundIndex;
    page.m_bUsesMaster = source.m_bUsesMaster;
    page.m_bShowsMasterFrames = source.m_bShowsMasterFrames;
    page.m_VideoList = source.m_VideoList;
    CopyFloatingFrames(document, source, page);
    if (!source.m_pColumns->isEmpty()) {
        // The text goes in before the sections, as CopySections() needs the copied paragraphs to
        // attach the breaks to.
        CopyBodyText(document, source, StartText(document, page));
        CopySections(source, page);
    }
    return page;
}

CPage* duplicatePage(CWpDocument& document, int32_t number) {
    const CPage* source = document.getActivePages().getPage(number);
    if (!source) return nullptr;
    CPage& page = copyPage(document, number + 1, *source);
    // These belong to slides, and copyPage() doesn't take them over. The build steps come last,
    // because they need the copied frames and their ids.
    page.m_nTemplate = source->m_nTemplate;
    page.m_Slide = source->m_Slide;
    page.m_Transition = source->m_Transition;
    CopyBuildSteps(document, *source, page);
    return &page;
}

}  // namespace kx
