// Worker functions for slides: adding, deleting and moving them, their notes and their thumbnails.
#include <algorithm>

#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_notes.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/queries/slide_queries.h"
#include "engine/viewer/slides/slide_show.h"
#include "engine/viewer/view/view_images.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_make.h"

namespace kx {

namespace {

// ---- Commands. Each returns the number of the new current slide, or 0 if it did nothing.

int32_t InsertSlide(CWpDocument& document, int32_t after, ppt::NewLayout layout) {
    const CPage* before = LoadSlideIntoPage(document, after);
    const auto make = [&](int32_t) -> CPage& { return ppt::InsertSlideAfter(document, *before, layout); };
    // Testing before first keeps make from running with a null slide. A slide inserted after 3
    // becomes number 4.
    return before && insertPageRecorded(document, after + 1, make) ? after + 1 : 0;
}

int32_t DuplicateSlide(CWpDocument& document, int32_t slide) {
    const auto make = [&](int32_t) -> CPage& { return *duplicatePage(document, slide); };
    // The slide is loaded before it is duplicated, so that the copy is not made from one that is
    // still unread.
    return LoadSlideIntoPage(document, slide) && insertPageRecorded(document, slide + 1, make) ? slide + 1
                                                                                               : 0;
}

int32_t DeleteSlide(CWpDocument& document, int32_t slide) {
    // The count is read after the deletion. Of five slides, deleting 2 makes the one that moved up
    // to 2 current, and deleting 5 makes 4 current.
    return deletePagesRecorded(document, slide, slide) ? std::min(slide, document.m_Pages.getCount()) : 0;
}

int32_t MoveSlide(CWpDocument& document, int32_t slide, int32_t to) {
    // The target is passed on unchecked, so movePages has to refuse one outside the document, such
    // as the place after the last slide.
    return movePages(document, slide, slide, to) ? to : 0;
}

int32_t RunCommand(CWpDocument& document, EventCode command, const SlideEvent& request, int32_t current) {
    // A request with slide 0 means the current slide.
    const int32_t slide = request.slide != 0 ? request.slide : current;
    switch (command) {
        case EventCode::insertSlide:
            return InsertSlide(document, slide, ppt::NewLayout{request.layout});
        case EventCode::duplicateSlide:
            return DuplicateSlide(document, slide);
        case EventCode::deleteSlide:
            return DeleteSlide(document, slide);
        case EventCode::moveSlideDown:
            // The number comes from the request and may be as large as its type allows, so the
            // neighbour is computed with wrapping arithmetic.
            return MoveSlide(document, slide, WrapAdd(slide, 1));
        case EventCode::moveSlideUp:
            return MoveSlide(document, slide, WrapSub(slide, 1));
        case EventCode::moveSlideTo:
            // Here the requested slide is the destination and the current slide is the one that
            // moves, unlike in the other commands.
            return MoveSlide(document, current, slide);
        default:
            return 0;
    }
}

// ---- Thumbnails

constexpr VxPoint kUprightBox{300, 400}, kWideBox{400, 300};

// Both sides must be positive for the requested box to count; 200 by 0 gives the usual box.
VxPoint BoxOf(const EngineMessage& request, VxPoint usual) {
    const auto& wanted = request.record.as<SlideThumbnailEvent>();
    return wanted.width > 0 && wanted.height > 0 ? VxPoint(wanted.width, wanted.height) : usual;
}

void SendSlide(const EngineMessage& request, EventCode code, const SlideResult& slide) {
    SendResult(request, ResultCodeOf(Number(code)), 0, slide);
}

// Sends the size that the thumbnail would have, without pixels or title. A slide of 960 by 720 in
// a box of 300 by 400 is scaled by 0.3125, the smaller ratio, to 300 by 225. Adding 0.5 rounds to
// the nearest pixel.
void AnnounceSlide(const CWpDocument& document, int32_t slide, VxPoint box, const EngineMessage& request) {
    const CPageSize& size = document.m_Pages.getPage(slide)->m_Size;
    const double scale = std::min(1.0 * box.x / size.width, 1.0 * box.y / size.height);
    SendSlide(request, EventCode::slideThumbnails,
              {.width = ToInt(size.width * scale + 0.5),
               .height = ToInt(size.height * scale + 0.5),
               .slide = slide});
}

bool SendThumbnail(CWpDocument& document, int32_t slide, VxPoint box, const EngineMessage& request,
                   EventCode code = EventCode::slideThumbnails) {
    const std::unique_ptr<EngineBitmap> image = XwpRenderPageImage(document, slide, box);
    // Nothing has been sent at this point, so a caller that gets false can still answer in another
    // way.
    if (!image) return false;
    PictureResult picture = ShowBitmap(image.get());
    picture.number = slide;
    // This request is answered with the plain picture and its slide number; the others get a slide
    // result that also carries the title, empty if the slide has none.
    if (code == EventCode::slideThumbnailInto) {
        SendResult(request, ResultCodeOf(Number(code)), 0, picture);
    } else {
        SendSlide(request, code,
                  {picture.pixels, picture.width, picture.height, slide,
                   document.m_Pages.getPage(slide)->getSlideTitle().value_or(u"")});
    }
    return true;
}

// Only the slides around the current one get pictures.
void MakeAllSlideThumbnails(CWpDocument& document, int32_t current, VxPoint box,
                            const EngineMessage& request) {
    const SlideWindow near(current, document.m_Pages.getCount(), SlideWindow::kDrawnSlides);
    for (int32_t slide = 1; slide <= document.m_Pages.getCount(); ++slide) {
        // Every slide gets an answer: one that is too far away, or whose picture could not be
        // made, is announced by its size alone.
        if (!near.contains(slide) || !SendThumbnail(document, slide, box, request))
            AnnounceSlide(document, slide, box, request);
    }
    // A last result without a slide follows the answers for the single slides and carries the
    // current slide's number.
    SendResult(request, ResultCodeOf(Number(EventCode::slideThumbnails)), current);
}

bool MakeRenderedSlideThumbnail(CWpDocument& document, int32_t slide, const EngineMessage& request) {
    return SendThumbnail(document, slide, BoxOf(request, kWideBox), request);
}

bool DrawSlideThumbnail(CWpDocument& document, int32_t slide, const EngineMessage& request) {
    return SendThumbnail(document, slide, BoxOf(request, kUprightBox), request,
                         EventCode::slideThumbnailInto);
}

bool InsertSlideWithThumbnail(EngineContext& context, int32_t after, const EngineMessage& request) {
    const SlideEvent blank{after, static_cast<int32_t>(ppt::NewLayout::blank)};
    if (!ApplySlideCommand(context, EventCode::insertSlide, blank)) return false;
    // The slide is already inserted, so the call reports success even if its thumbnail cannot be
    // made.
    SendThumbnail(TextView(context).document, after + 1, BoxOf(request, kUprightBox), request,
                  EventCode::insertSlideWithThumbnail);
    return true;
}

}  // namespace

// Returns 1 when the command changed the document and 0 when it was refused or did nothing. A
// running show is ended first, which brings back the normal layout and zoom before pages are
// added, moved or removed.
int32_t ApplySlideCommand(EngineContext& context, EventCode command, const SlideEvent& slide) {
    if (context.kind != DocumentKind::slides) return 0;
    TextView view(context);
    if (!IsEditable(view.document)) return 0;
    endSlideShow(view);
    const int32_t current = RunCommand(view.document, command, slide, view.engine.getCurPageNum());
    if (current == 0) return 0;
    // The new current number counts the pages as they are after the command, so the changed pages
    // are published before the view goes there.
    view.publishPages();
    view.engine.gotoPage(current);
    return 1;
}

int32_t MakeSlideThumbnails(EngineContext& context, const EngineMessage& request) {
    if (context.kind != DocumentKind::slides) return 0;
    CWpDocument& document = TextView(context).document;
    const auto& wanted = request.record.as<SlideThumbnailEvent>();
    // As in the slide commands, 0 stands for the current slide. The request for all thumbnails
    // ignores this number and always works around the current page.
    const int32_t slide = wanted.slide != 0 ? wanted.slide : context.currentPage;
    switch (static_cast<EventCode>(request.event)) {
        case EventCode::slideThumbnails:
            MakeAllSlideThumbnails(document, context.currentPage, BoxOf(request, kUprightBox), request);
            return 1;
        case EventCode::insertSlideWithThumbnail:
            return InsertSlideWithThumbnail(context, slide, request);
        case EventCode::slideThumbnailInto:
            return DrawSlideThumbnail(document, slide, request);
        default:
            return MakeRenderedSlideThumbnail(document, slide, request);
    }
}

int32_t SetSlideNoteFrameText(EngineContext& context, const SlideNoteEvent& note) {
    if (context.kind != DocumentKind::slides) return 0;
    CWpDocument& document = TextView(context).document;
    // A document that cannot be edited and a slide that cannot be loaded both end as null, and
    // neither changes anything. Loading comes first because the slide may still be unread.
    CPage* slide = IsEditable(document) ? LoadSlideIntoPage(document, note.slide) : nullptr;
    if (!slide) return 0;
    ppt::SetSlideNoteText(document, *slide, note.text);
    return 1;
}

// Reading needs no editable document. The result is empty for a slide that does not exist and for
// documents other than presentations, so it does not tell these cases from a slide without notes.
std::u16string GetSlideNoteString(CWpDocument& document, int32_t slide) {
    const CPage* page = document.m_bSlides ? LoadSlideIntoPage(document, slide) : nullptr;
    return page ? ppt::GetSlideNoteText(*page) : u"";
}

}  // namespace kx
