/*
 * Reads a presentation into a document slide by slide and gives up slides again that are far from
 * the current one. The constructor makes a page without content for each slide; readSlide fills
 * one, and dropFarSlides turns untouched ones back into unread pages. findMaster keeps the layouts
 * and masters it converts in m_masters and stores the key of each as the id of its page, by which
 * other methods find it again. readSlide also notes hashes and texts as they were in the file,
 * with which pictureOfText and followEdits compare the present ones.
 */
#include "engine/ppt/edit/slide_filter.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/common/text/text_match.h"
#include "engine/ppt/display/text_fit.h"
#include "engine/ppt/edit/slide_to_page.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx::ppt {

namespace {

// Returns false for errors in a single part, which do not affect the rest of the presentation.
template <typename Read>
bool TryToRead(Read read) {
    try {
        read();
        return true;
    } catch (const EngineError& error) {
        // Running out of memory says nothing about the part, so it must not pass for damage, or
        // readSlide would put the slide in m_cutSlides. Thrown on, it leaves the slide to be tried
        // again.
        if (error.code() == kErrorOutOfMemory) throw;
        NoteCaughtError("slide");
        return false;
    }
}

// Tells which pages dropFarSlides must leave alone: emptying them would lose edits, or take away
// frames that are on screen, selected or referred to by a tracked place.
bool IsInUse(CWpDocument& document, const CPage& page) {
    const auto isOnPage = [&](const CFrame* frame) { return frame && frame->m_pPage == &page; };
    return page.m_bChanged || document.m_CmdEngine->isPageVisible(page.m_nPageNumber) ||
           isOnPage(document.observer().currentCellFrame()) ||
           std::ranges::any_of(document.m_ObjectSelection, isOnPage) ||
           std::ranges::any_of(TrackedPlace::all(), [&](const CLocation* place) {
               return place->line && isOnPage(place->line->getFrame());
           });
}

bool IsTitle(PlaceholderType type) {
    return type == PlaceholderType::title || type == PlaceholderType::centredTitle ||
           type == PlaceholderType::verticalTitle;
}

size_t HashText(const CWpDocument& document, const CFrame& frame) {
    size_t hash = 0;
    for (const Paragraph& paragraph : CollectParagraphs(frame.getFirstLine()))
        hash = CombinedHash(hash, HashContent(document, paragraph));
    return hash;
}

std::u32string TextOfObject(const CWpDocument& document, int32_t objectId) {
    const auto frame = std::ranges::find(document.m_Frames, objectId, &CFrame::m_nOrderId);
    if (frame == document.m_Frames.end() || !(*frame).getFirstLine()) return {};
    // The added break ends the last paragraph like the others, since FollowParagraphs finds a
    // paragraph by the break at its end. It also makes the result for an empty text differ from
    // that for a missing box.
    const std::u16string text = getFlowAt({(*frame).getFirstLine(), 0}).getText() + u'\n';
    return {text.begin(), text.end()};
}

// Where these paragraphs of a text are in another one that was made of it.
std::vector<int32_t> FollowParagraphs(const std::vector<int32_t>& paragraphs, const std::u32string& before,
                                      const std::u32string& now) {
    const std::vector<MatchedItem> origins = MatchText(before, now);
    std::vector<int32_t> followed;
    int32_t number = 0;
    for (size_t first = 0, end; (end = now.find(U'\n', first)) != now.npos; first = end + 1, ++number) {
        const std::span<const MatchedItem> own(&origins[first], end + 1 - first);
        // The number of breaks before the origin is the old number of the paragraph, from 0. If
        // the paragraphs a, b become x, a, b and number 1 was animated, b has its origin at
        // position 2, behind one break; its old number 1 is in the list, so its new number 2 is
        // returned.
        const auto origin = static_cast<int32_t>(
            std::ranges::count(std::u32string_view(before).substr(0, ParagraphOrigin(own)), U'\n'));
        // A paragraph of which nothing was kept is newly typed and stays out, whatever origin it
        // is given.
        if (std::ranges::any_of(own, &MatchedItem::isKept) && std::ranges::count(paragraphs, origin))
            followed.push_back(number);
    }
    return followed;
}

std::unique_ptr<CFrame> SampleFrame(CWpDocument& document, TextParagraph paragraph) {
    for (TextRun& run : paragraph.runs) run.link.clear();
    auto frame = std::make_unique<CFrame>(FrameType::textBox);
    frame->createContent();
    TextConverter(document).ConvertShapeText({.paragraphs = {std::move(paragraph)}}, kNoColor, *frame);
    return frame;
}

std::set<uint32_t> DeletedShapes(const CWpDocument& document, const CPage& slide) {
    // Starts with the shapes that the slide had in the file and strikes out those still there,
    // also the ones held by another frame. With 2, 3 and 4 in the file and a frame 2 that holds 3,
    // the result is 4.
    std::set<uint32_t> shapes(slide.m_Slide.sourceShapes.begin(), slide.m_Slide.sourceShapes.end());
    for (const CFrame& frame : document.m_Frames) {
        if (frame.m_pPage != &slide) continue;
        shapes.erase(frame.m_nShapeId);
        for (const CFrame* held : frame.getHeldFrames(document)) shapes.erase(held->m_nShapeId);
    }
    return shapes;
}

}  // namespace

SlideFilter::SlideFilter(CWpDocument& document, std::unique_ptr<PresentationLoader> loader)
    : m_loader(std::move(loader)) {
    constexpr int32_t kSmallestSide = 144, kLargestSide = 56 * 1440;
    const VxPoint size = m_loader->slideSize();
    document.m_szSlide = {std::clamp(size.x, kSmallestSide, kLargestSide),
                          std::clamp(size.y, kSmallestSide, kLargestSide)};
    document.m_bReadOnly = m_loader->isModifyProtected();
    firstSlideNumber = m_loader->firstSlideNumber();
    document.m_Pages.removeAllPages();
    document.m_MasterPages.removeAllPages();
    for (int32_t slide = 1; slide <= m_loader->slideCount(); ++slide)
        AppendSlidePage(document, document.m_Pages).m_Slide = {.sourceSlide = slide, .isUnread = true};
    // Gives a file without slides one blank page, which FillOnlySlide can turn into a title slide.
    if (m_loader->slideCount() == 0) AppendSlidePage(document, document.m_Pages);
    document.m_CmdEngine->updatePages();
}

SlideRecord SlideFilter::loadSlide(int32_t sourceSlide) const {
    const NoYield noYield;
    const CeilingKept ceiling;
    SlideRecord slide = m_loader->loadSlide(sourceSlide);
    // The conversion to frames needs resolved groups, so this must be done before a record is
    // handed on.
    ResolveGroups(slide.shapes);
    FitTexts(slide.shapes, m_loader->slideSize().y);
    return slide;
}

const SlideFilter::Master* SlideFilter::findMaster(CWpDocument& document, int32_t key) {
    constexpr int32_t kDeepest = 2;  // a layout, and its master
    // May find a null pointer: a master that could not be read is noted as such and not tried
    // again.
    if (const auto known = m_masters.find(key); known != m_masters.end()) return known->second.get();
    // Also ends circles. If 1 and 2 name each other as their master, loading 1 loads 2, which asks
    // for 1 at depth 2 and gets null. Nothing is noted for a key refused here, so it can still be
    // loaded later.
    if (key < 0 || m_masterDepth == kDeepest) return nullptr;
    const NoYield noYield;
    const ScopedValue depth(m_masterDepth, m_masterDepth + 1);

    auto master = std::make_unique<Master>();
    if (!TryToRead([&] { master->record = m_loader->loadMaster(key); }))
        return (m_masters[key] = nullptr).get();
    ResolveGroups(master->record.shapes);
    FitTexts(master->record.shapes, m_loader->slideSize().y);
    // A master with none above it names itself. The one above must be complete first, as its
    // background and page number are used below.
    if (master->record.masterKey != key) master->under = findMaster(document, master->record.masterKey);
    master->background =
        master->record.background.value_or(master->under ? master->under->background : PlainBackground());

    CPage& page = AppendSlidePage(document, document.m_MasterPages);
    ConvertSlideToPage(document, master->record, master->background, page);
    page.m_Slide.id = key;
    page.m_nMasterPage = master->under ? master->under->page : 0;
    master->page = page.m_nPageNumber;
    return m_masters.try_emplace(key, std::move(master)).first->second.get();
}

bool SlideFilter::isAsInFile(const CPage& page) const {
    // An unread page stands for what is in the file. Slides created in the document do not get
    // into m_untouched, so they do not count as being in the file.
    return page.m_Slide.isUnread || (!page.m_bChanged && m_untouched.contains(const_cast<CPage*>(&page)));
}

bool SlideFilter::isCut(const CPage& page) const { return m_cutSlides.contains(page.m_Slide.sourceSlide); }

void SlideFilter::readSlide(CWpDocument& document, CPage& page) {
    const NoYield noYield;
    dropFarSlides(document);
    SlideRecord slide;
    // After an error the page is filled from the empty record, and m_cutSlides remembers that the
    // file has more than is shown.
    const bool isRead = TryToRead([&] { slide = loadSlide(page.m_Slide.sourceSlide); });
    if (!isRead || slide.isCut) m_cutSlides.insert(page.m_Slide.sourceSlide);
    const Master* master = findMaster(document, slide.masterKey);
    EmptySlidePage(document, page);  // after an earlier attempt that ran out of memory
    SlideBelongings added =
        ConvertSlideToPage(document, slide, master ? master->background : PlainBackground(), page);
    // The ids are kept for dropFarSlides, which has to remove these fields together with the
    // frames.
    m_untouched[&page] = std::move(added.fieldIds);
    for (auto& [id, picture] : added.textPictures) {
        if (const CFrame* box = document.findFrameById(id))
            m_knownTexts.push_back({&page, HashText(document, *box), std::move(picture)});
    }
    page.m_nMasterPage = master ? master->page : 0;
    // Stays true until the conversion is done, so that a read which throws can be repeated.
    page.m_Slide.isUnread = false;
    noteAnimatedTexts(document, page);
}

void SlideFilter::noteAnimatedTexts(const CWpDocument& document, const CPage& page) {
    for (size_t i = 0; i < page.m_BuildSteps.size(); ++i)
        if (const BuildStep& step = page.m_BuildSteps[i]; !step.paragraphs.empty())
            m_animatedTexts[{step.objectId, i}] = {step, TextOfObject(document, step.objectId)};
}

void SlideFilter::followEdits(const CWpDocument& document, CPage& page) const {
    for (size_t i = 0; i < page.m_BuildSteps.size(); ++i) {
        BuildStep& step = page.m_BuildSteps[i];
        const auto known = m_animatedTexts.find({step.objectId, i});
        const std::u32string now =
            known != m_animatedTexts.end() ? TextOfObject(document, step.objectId) : U"";
        if (now.empty() || known->second.text.empty()) continue;
        const std::vector<int32_t> followed =
            FollowParagraphs(known->second.step.paragraphs, known->second.text, now);
        // Starts from the step as it was noted, not as last adapted, so repeated calls do not add
        // up and paragraphs come back when an edit is undone. If none is left, the step just loses
        // its effect.
        step = known->second.step;
        if (followed.empty())
            step.effect = BuildStep::Effect::none;
        else
            step.paragraphs = followed;
    }
}

const SlideFilter::Master* SlideFilter::masterOf(CWpDocument& document, const CPage& slide) {
    const CPage* page = slide.getMasterPage(&document);
    return page ? findMaster(document, page->m_Slide.id) : nullptr;
}

const SchemeColors* SlideFilter::colorsOn(CWpDocument& document, const CPage& slide) {
    return ColorsOfMaster(document, slide.getMasterPage(&document));
}

std::optional<uint32_t> SlideFilter::linkColorOn(CWpDocument& document, const CPage& slide) {
    const SchemeColors* colors = colorsOn(document, slide);
    // Some themes have none.
    return colors && (*colors)[kLinkColor] != 0 ? std::optional((*colors)[kLinkColor]) : std::nullopt;
}

std::optional<uint32_t> SlideFilter::textColorOn(CWpDocument& document, const CPage& slide) {
    const SchemeColors* colors = colorsOn(document, slide);
    return colors ? std::optional((*colors)[kPlainColor]) : std::nullopt;
}

std::u16string SlideFilter::textFontOn(CWpDocument& document, const CPage& slide) {
    const Master* master = masterOf(document, slide);
    return master ? master->record.textFace : std::u16string();
}

std::unique_ptr<CFrame> SlideFilter::sampleOfLevel(CWpDocument& document, const CFrame& box, int32_t level) {
    const Master* master = box.m_pPage ? masterOf(document, *box.m_pPage) : nullptr;
    const auto type = static_cast<PlaceholderType>(box.m_nPlaceholderType);
    if (!master) return nullptr;
    const int32_t key = document.m_MasterPages.getPage(master->page)->m_Slide.id;
    std::optional<TextParagraph> sample;
    TryToRead([&] {
        const NoYield noYield;
        sample = m_loader->sampleOfLevel(
            key, {.type = type, .index = box.m_nPlaceholderIndex, .kind = box.m_nPlaceholderKind}, level);
    });
    // Reached without a sample if the loader has none or fails. The layout comes before its master
    // here, in contrast to FindModel in new_slides.cpp.
    for (; master && !sample && type >= PlaceholderType::title; master = master->under) {
        for (const SlideShape& shape : master->record.shapes) {
            if (!shape.placeholder || shape.placeholder->type < PlaceholderType::title || !shape.text ||
                IsTitle(shape.placeholder->type) != IsTitle(type))
                continue;
            const auto& shown = shape.text->paragraphs;
            const auto found = std::ranges::find(shown, level, &TextParagraph::level);
            if (found != shown.end() && !found->runs.empty()) sample = *found;
        }
    }
    return sample ? SampleFrame(document, std::move(*sample)) : nullptr;
}

// It follows its box and the copies of this, as long as they have this text and size.
CFrame* SlideFilter::pictureOfText(const CFrame& box) {
    // Computed when the first picture of the same size turns up, and then kept for the rest of the
    // loop, so a box without such a picture costs no pass through its text.
    std::optional<size_t> text;
    for (const KnownText& known : m_knownTexts) {
        CFrame& picture = *known.picture;
        if (picture.getWidth() != box.getWidth() || picture.getHeight() != box.getHeight()) continue;
        const CWpDocument& document = *box.getOwnerDocument();
        if (!text) text = HashText(document, box);
        if (*text != known.text) continue;
        // One picture serves all boxes with this text and size. It moves to the box that was asked
        // for last, so the result has to be used before the next call.
        picture.setPage(document, box.m_pPage, kAllParts);
        picture.setRect(box.m_rcFrame);
        picture.setRotation(box.getRotation());
        return &picture;
    }
    return nullptr;
}

Contents SlideFilter::contentsInFile(const CWpDocument& document) {
    Contents found = 0;
    for (const auto& page : document.m_Pages) {
        const SlideInfo& slide = page->m_Slide;
        // The document itself has the charts of slides that were read, as far as they are still there.
        const int32_t asked = slide.isUnread ? ~0 : ~kChartNumbers;
        // Slides created in the document have no source. Each of the others is tried on its own,
        // so that a damaged one adds nothing but does not keep the rest from being asked.
        if (slide.sourceSlide > 0)
            TryToRead([&] {
                found |= m_loader->contentsOfSlide(slide.sourceSlide, DeletedShapes(document, *page)) & asked;
            });
    }
    return found;
}

bool SlideFilter::losesDamagedParts(const CWpDocument& document) const {
    // An unchanged cut slide loses nothing, as it still counts as being in the file.
    const auto losesRest = [&](const auto& page) { return page->m_bChanged && isCut(*page); };
    return std::ranges::any_of(document.m_Pages, losesRest) || !m_loader->isWhole();
}

void SlideFilter::dropFarSlides(CWpDocument& document) {
    const int32_t current = document.m_CmdEngine->getCurPageNum(), count = document.m_Pages.getCount();
    const SlideWindow read(current, count, SlideWindow::kReadSlides);
    // Goes through the slides that readSlide has filled. The predicate empties the page itself and
    // must then return true, since the entry with the field ids has to go along with the content.
    std::erase_if(m_untouched, [&](const auto& entry) {
        CPage& page = *entry.first;
        if (m_keepsAll || read.contains(page.m_nPageNumber) || IsInUse(document, page)) return false;
        EmptySlidePage(document, page);
        std::erase_if(m_knownTexts, [&](const KnownText& known) { return known.page == &page; });
        for (const int32_t field : entry.second) document.m_FieldList->removeById(field);
        page.m_Slide.isUnread = true;
        return true;
    });

    // This window is for images alone: outside it the frames stay and give up just what they have
    // cached for drawing.
    const SlideWindow drawn(current, count, SlideWindow::kDrawnSlides);
    for (CFrame& frame : document.m_Frames) {
        if (frame.m_pPage && !drawn.contains(frame.m_pPage->m_nPageNumber)) frame.releaseCachedImages();
    }
    for (const auto& page : document.m_Pages) {
        if (!drawn.contains(page->m_nPageNumber)) page->m_pPageFrames->releasePictureImages();
    }
}

SlideFilter* GetSlideFilter(const CWpDocument& document) {
    return dynamic_cast<SlideFilter*>(GetSlideSource(document));
}

const SchemeColors* ColorsOfMaster(CWpDocument& document, const CPage* master) {
    SlideFilter* filter = master ? GetSlideFilter(document) : nullptr;
    // May convert the master first and so append a page to the document, which therefore cannot be
    // const.
    const SlideFilter::Master* known = filter ? filter->findMaster(document, master->m_Slide.id) : nullptr;
    return known && known->record.colors ? &*known->record.colors : nullptr;
}

}  // namespace kx::ppt
