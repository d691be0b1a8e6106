/*
 * Checks the app's requests for pages, zoom, scrolling, bookmarks and the screen, and queues
 * messages with which the engine loop changes the view later. A request that makes no sense in the
 * present state is refused without a message. Directions and points are converted to the unrotated
 * view here, before they are posted. Some state is written at once, such as the centre of the
 * zoom, the direction of travel and the size of a scroll step, so later requests already see it.
 * Scrolling beyond the edge of a page can turn into a page move.
 */
#include "engine/api/view/navigation.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/api/loop/actions_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

int32_t Post(MessageCode code, EventCode event, Dispatcher dispatcher, AnyRecord record = {}) {
    return EngineMessagePost({code, Number(event), dispatcher, std::move(record)}) ? kRequestTaken
                                                                                   : kRequestWhileSaving;
}

// Queues a normal step followed by the last one, or only the last one.
int32_t PostSteps(MessageCode code, EventCode event, Dispatcher dispatcher, const AnyRecord& step,
                  const AnyRecord& last) {
    const int32_t answer = Post(code, event, dispatcher, step);
    // The last step is queued only if the first was taken, so that no end arrives without its
    // step.
    return answer == kRequestTaken ? Post(code, event, dispatcher, last) : answer;
}

}  // namespace

// ---- Pages

namespace {

// Returns 0 if there is no such page.
int32_t TargetPage(const GuiEventRecord& event, int32_t current, int32_t pageCount) {
    switch (event.code) {
        case EventCode::firstPage:
            return current == 1 ? 0 : 1;
        case EventCode::previousPage:
        case EventCode::endOfPreviousPage:
            // On page 1 this gives 0, so it needs no test of its own.
            return current - 1;
        case EventCode::nextPage:
        case EventCode::startOfNextPage:
            return current == pageCount ? 0 : current + 1;
        case EventCode::lastPage:
            return current == pageCount ? 0 : pageCount;
        default:
            // The number comes from the app unchecked; PageMoveRequest refuses what lies outside
            // the document.
            return event.record.as<NumberEvent>().value;
    }
}

GoToPageMessage::Place PlaceOnPage(EventCode event) {
    if (event == EventCode::endOfPreviousPage) return GoToPageMessage::Place::end;
    if (event == EventCode::startOfNextPage) return GoToPageMessage::Place::start;
    return GoToPageMessage::Place::keep;
}

}  // namespace

int32_t PageMoveRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (Status().suspended) return kRequestSuspended;
    if (!HasOpenDocument()) return kRequestRefused;
    EngineContext& context = *GetEngineContext();
    const ThumbnailStatus& thumbnails = Status().thumbnails;
    const bool movesThumbnails = thumbnails.kind == ThumbnailKind::aroundCurrentPage;
    // Thumbnails count from their own first page, so if they start at 5, the next page is 6,
    // whatever page the document shows.
    const int32_t current = movesThumbnails ? thumbnails.startPage : context.currentPage;
    const int32_t pageCount = Globals().document.pageCount;
    // TargetPage gives 0 for the first page when it is already the current one. If the view is
    // scrolled down there, the request still has a use: it goes back to the top.
    const bool returnsToTop = event.code == EventCode::firstPage && current == 1 && context.scroll.y > 0;
    const int32_t target = returnsToTop ? 1 : TargetPage(event, current, pageCount);
    if (target < 1 || target > pageCount) return kRequestRefused;
    // Among others, the top of the current page may be out of view.
    const bool isAmongOthers = context.isEdited() ? context.continuousText : context.isContinuous();
    const bool isShown =
        target == context.currentPage && !isAmongOthers && context.kind != DocumentKind::slides;
    // Refuses a move that would change nothing. Thumbnails are exempt, because their start can
    // differ from the page that the document shows.
    if (isShown && !returnsToTop && !movesThumbnails) return kRequestRefused;

    // Noted at the request, before the move is executed. It is -1 only for going back, so a move
    // to the same page counts as forward.
    context.travel.y = target < current ? -1 : 1;
    if (movesThumbnails)
        return Post(MessageCode::pageStep, EventCode::goToPage, dispatcher, PageMessage{target});
    return Post(MessageCode::goToPage, event.code, dispatcher,
                GoToPageMessage{.page = target,
                                .place = returnsToTop ? GoToPageMessage::Place::start : PlaceOnPage(event.code)});
}

// ---- Zoom

namespace {

std::optional<ChangeViewMessage> ViewChangeOf(EventCode event, const ZoomEvent& zoom) {
    using Kind = ChangeViewMessage::Kind;
    switch (event) {
        case EventCode::zoomToRectangle:
            return {{.rectangle = zoom.rectangle}};
        case EventCode::fitWidth:
            return {{.fit = FitMode::width, .kind = Kind::fit}};
        case EventCode::fitHeight:
            return {{.fit = FitMode::height, .kind = Kind::fit}};
        case EventCode::actualSize:
            return {{.zoom = 100, .kind = Kind::zoom}};
        case EventCode::fitPage:
            return {{.fit = FitMode::page, .kind = Kind::fit}};
        case EventCode::togglePageBitmap:
        case EventCode::toggleTextFit:
            // An empty message, not an empty optional: the event code alone tells the loop what to
            // toggle. The empty optional below makes ZoomRequest go on with a zoom step instead.
            return ChangeViewMessage{};
        default:
            return {};
    }
}

}  // namespace

int32_t ZoomRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (!HasOpenDocument() || IsTwoPagePreview()) return kRequestRefused;
    EngineContext& context = *GetEngineContext();
    if (context.hasFlag(PageView::kCaptionTicker)) return kRequestRefused;
    const auto& zoom = event.record.as<ZoomEvent>();
    context.zoomBeforeTurn = 0;
    if (const auto change = ViewChangeOf(event.code, zoom))
        return Post(MessageCode::changeView, event.code, dispatcher, *change);

    const ZoomStepMessage last{.isLast = true};
    if (zoom.phase == GesturePhase::end) {
        // When a key is released, discards its remaining steps. Steps of a finger gesture are all executed.
        if (event.code != EventCode::setZoom) EngineMessageRemoveDuplicates(MessageCode::zoomStep);
        return Post(MessageCode::zoomStep, event.code, dispatcher, last);
    }
    // Without a focus the centre is set to (-1, -1), so that the one of an earlier request is not
    // used again.
    context.zoomCentre = zoom.hasFocus ? ScreenToView(context, zoom.focus) : VxPoint(-1, -1);
    // Keys post 0, for which NextZoom takes the usual step in the direction of the event.
    const uint16_t wanted = event.code == EventCode::setZoom ? zoom.zoom : uint16_t{0};
    // An animation needs a zoom to run to, because a target of 0 means that there is none.
    ZoomStepMessage step{.zoom = wanted, .animate = wanted != 0 && zoom.animate};
    if (zoom.phase == GesturePhase::step && !zoom.hasFocus) step.fingers = zoom.rectangle;
    // No last step is queued here: the fingers or the key send their end later, and an animation
    // is ended by GestureTick. Any other request is complete in itself, so its last step follows
    // at once.
    if (zoom.phase == GesturePhase::step || step.animate)
        return Post(MessageCode::zoomStep, event.code, dispatcher, step);
    return PostSteps(MessageCode::zoomStep, event.code, dispatcher, step, last);
}

// ---- Scrolling

VxPoint ScrollDirection(EventCode event) {
    // The y axis points down. Events that are not for one direction give {0, 0}, which
    // ScrollRequest posts as a single scroll message.
    switch (event) {
        case EventCode::scrollUp:
            return {0, -1};
        case EventCode::scrollDown:
            return {0, 1};
        case EventCode::scrollLeft:
            return {-1, 0};
        case EventCode::scrollRight:
            return {1, 0};
        default:
            return {};
    }
}

namespace {

// Stores the size of a step, which is also used for later requests.
ScrollMessage::Unit TakeStep(int32_t step) {
    constexpr int32_t kUsualStep = 40;
    constexpr int32_t kToEnd = -1, kScreen = -2;

    // The two special values return before the stored step is touched, so the size for later lines
    // stays as it was.
    if (step == kToEnd) return ScrollMessage::Unit::toEnd;
    if (step == kScreen) return ScrollMessage::Unit::screen;
    // 0 chooses 40. Other values are limited to at least 1, so -5 becomes 1.
    Globals().lineScrollStep = step == 0 ? kUsualStep : std::clamp(step, 1, ScrollMessage::kToEdge);
    return ScrollMessage::Unit::line;
}

// The app's options for scrolling at the edges of a page: bits of ViewerProperties::scrollType.
enum EdgeRule : uint32_t {
    kWrapsSideways = 1,    // to the opposite side
    kWrapsToNextLine = 2,  // the same, and to the next line
    kTurnsPages = 4,
};

// For a movement beyond the left or right edge that continues at the opposite one.
std::optional<ScrollMessage> WrapSideways(const EngineContext& context, VxPoint way, uint32_t rules) {
    constexpr int32_t kToEdge = ScrollMessage::kToEdge;
    const uint32_t bits = GetViewScrollBits(context);
    const bool isLeft = way.x < 0;
    // There is still room on this side, so the movement is an ordinary one.
    if (bits & (isLeft ? kCanScrollLeft : kCanScrollRight)) return {};
    // This rule is tried before the next one, so it wins if the app sets both. A view with fewer
    // than two steps sideways is not wrapped by it.
    if (rules & kWrapsSideways && GetScrollStepCount(context, ScrollAxis::horizontal) >= 2)
        return {{.kind = ScrollMessage::Kind::byKey,
                 .key = isLeft ? ScrollMessage::kRight : ScrollMessage::kLeft,
                 .unit = ScrollMessage::Unit::toEnd}};
    // Needs room for another line above or below. Moving right with a line step of 40 gives dx =
    // -kToEdge and dy = 40: back to the left edge and one line down.
    if (rules & kWrapsToNextLine && bits & (isLeft ? kCanScrollUp : kCanScrollDown)) {
        const int32_t line = Globals().lineScrollStep;
        return {{.kind = ScrollMessage::Kind::byAmount,
                 .dx = isLeft ? kToEdge : -kToEdge,
                 .dy = isLeft ? -line : line}};
    }
    return {};
}

// The event for the next page when the view is at the edge of the current one; EventCode{} for none.
EventCode PageBeyond(const EngineContext& context, VxPoint way, uint32_t rules) {
    // With continuous pages the next one is reached by scrolling, so there is nothing to turn.
    if (context.isContinuous() || !(rules & kTurnsPages)) return {};
    const uint32_t bits = GetViewScrollBits(context);
    // Going back shows the end of the previous page and going forward the start of the next, so
    // reading continues where it left off.
    if (way.y < 0 && bits & kHasPreviousPage) return EventCode::endOfPreviousPage;
    if (way.y > 0 && bits & kHasNextPage) return EventCode::startOfNextPage;
    return {};
}

// In the preview of two pages, touching a page goes there; for the current page the view is only redrawn.
int32_t TouchPreview(const EngineContext& context, VxPoint point, Dispatcher dispatcher) {
    // The left page of the pair. On the last of 10 pages it is 9, so that 9 and 10 are tested.
    // With a single page it stays 1, and page 2 is skipped below because it is not found.
    const int32_t first = std::clamp(context.currentPage, 1, std::max(context.pages.count() - 1, 1));
    for (const int32_t page : {first, first + 1}) {
        const PageInfo* info = context.pages.find(page);
        if (!info || !info->previewRect.containsPoint(point)) continue;
        if (page == context.currentPage) return Post(MessageCode::refresh, EventCode::scrollBy, dispatcher);
        // The pages of the pair are neighbours, so a move by one relative to the current page
        // reaches the one touched.
        return PageMoveRequest(
            {page < context.currentPage ? EventCode::endOfPreviousPage : EventCode::nextPage, {}},
            dispatcher);
    }
    return kRequestRefused;
}

ScrollMessage ScrollMessageOf(EventCode event, const ScrollEvent& scroll, VxPoint way) {
    constexpr int32_t kToEdge = ScrollMessage::kToEdge;
    switch (event) {
        case EventCode::scrollToStart:
            return {.kind = ScrollMessage::Kind::byAmount, .dx = -kToEdge, .dy = -kToEdge};
        case EventCode::scrollToEnd:
            return {.kind = ScrollMessage::Kind::byAmount, .dx = kToEdge, .dy = kToEdge};
        case EventCode::scrollBy:
            return {.kind = ScrollMessage::Kind::byAmount, .dx = way.x, .dy = way.y};
        default:
            // Only key events come here, so a drag does not change the stored step.
            return {.kind = ScrollMessage::Kind::byKey,
                    .key = ScrollMessage::keyTowards(way),
                    .unit = TakeStep(scroll.step)};
    }
}

}  // namespace

int32_t ScrollRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    constexpr int32_t kToEdge = ScrollMessage::kToEdge;

    if (!HasOpenDocument()) return kRequestRefused;
    EngineContext& context = *GetEngineContext();
    const bool isMoving = Globals().gesture.isRunning();
    const auto& scroll = event.record.as<ScrollEvent>();
    const bool isDrag = event.code == EventCode::scrollBy;
    // In the preview dx and dy are not a distance but the point that was touched.
    if (IsTwoPagePreview())
        return isDrag ? TouchPreview(context, {scroll.dx, scroll.dy}, dispatcher) : kRequestRefused;
    if (scroll.phase == GesturePhase::end) {
        if (!isMoving) return kRequestRefused;
        // When a key is released, its waiting steps are removed so that the view stops at once.
        // The steps of a drag stay, because they are the way the finger has gone.
        if (!isDrag) EngineMessageRemoveDuplicates(MessageCode::gestureStep);
        return Post(MessageCode::gestureStep, event.code, dispatcher, ScrollMessage{.isLast = true});
    }

    const VxPoint drag(std::clamp(scroll.dx, -kToEdge, kToEdge), std::clamp(scroll.dy, -kToEdge, kToEdge));
    const VxPoint way = MovementToView(context, isDrag ? drag : ScrollDirection(event.code));
    // Has to come before WrapSideways, which reads the line step that this call may store.
    ScrollMessage message = ScrollMessageOf(event.code, scroll, way);
    // The rules for edges apply only when a movement begins. A held key or a drag that goes on
    // therefore stops at the edge instead of running through page after page.
    if (!isMoving) {
        const uint32_t rules =
            FilterPageFlags(context, GetViewScrollBits(context), Globals().properties.scrollType);
        // An exact diagonal such as {5, 5} is not sideways, so it can turn the page.
        const bool isSideways = std::abs(way.x) > std::abs(way.y);
        if (const EventCode turn = PageBeyond(context, way, rules); !isSideways && turn != EventCode{})
            return PageMoveRequest({turn, {}}, dispatcher);
        // Keys wrap in every kind of document, drags only in one of kind pages. If no rule
        // applies, the message made above is kept.
        if (isSideways && (!isDrag || context.kind == DocumentKind::pages))
            message = WrapSideways(context, way, rules).value_or(message);
    }
    // Sheets are painted anew each time: roughly while a finger drags them, if the app takes such pictures.
    const bool isDragged = scroll.phase == GesturePhase::step && context.kind == DocumentKind::sheet &&
                           Globals().properties.drawUnfinishedView && CanStartEngineJob();
    // One message is enough for a view that needs no separate final drawing. Scrolling to the
    // start or end also comes here, because its direction is {0, 0} although its message has a
    // distance.
    if ((context.kind != DocumentKind::pages && !isDragged) || way == VxPoint{})
        return Post(MessageCode::scroll, event.code, dispatcher, message);
    return PostSteps(MessageCode::gestureStep, event.code, dispatcher, message,
                     ScrollMessage{.isLast = true});
}

int32_t ArrowPageAction(EventCode key, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return kRequestRefused;
    const EngineContext& context = *GetEngineContext();
    // Relies on the caret and scroll events having their directions in the same order without
    // gaps: the distance of a key from caretUp is that of the scroll event from scrollUp. The key
    // therefore has to be one of the arrows.
    const auto scroll =
        static_cast<EventCode>(Number(EventCode::scrollUp) + Number(key) - Number(EventCode::caretUp));
    const VxPoint way = MovementToView(context, ScrollDirection(scroll));
    // The page is turned only when the view has no room left in this direction.
    if (CanScroll(context, way)) return ScrollRequest({scroll, ScrollEvent{}}, dispatcher);
    const uint32_t bits = GetViewScrollBits(context);
    // Judged after the conversion to the view, where right and down both lead to the next page.
    const bool isForward = way.x > 0 || way.y > 0;
    if (!(bits & (isForward ? kHasNextPage : kHasPreviousPage))) return kRequestRefused;
    return PageMoveRequest({isForward ? EventCode::startOfNextPage : EventCode::endOfPreviousPage, {}},
                           dispatcher);
}

// ---- Bookmarks

int32_t BookmarkRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    const auto& bookmark = event.record.as<BookmarkEvent>();
    if (!HasOpenDocument()) {
        // Without a document there is no place to save or restore, but the setting is kept in the
        // properties. The answer is the same for each bookmark event.
        if (event.code == EventCode::bookmarkOnOff) Globals().properties.useBookmark = bookmark.value != 0;
        return kRequestNotApplicable;
    }
    if (IsTwoPagePreview()) return kRequestRefused;
    // Executed at once instead of being queued. The message made below serves only to address the
    // result.
    if (event.code == EventCode::saveBookmark && bookmark.value == 1) {
        const bool saved = BookmarkOnOffAction();
        SendUnlessMuted({MessageCode::bookmark, Number(event.code), dispatcher, {}}, ResultCode::bookmark, 0,
                        ValueResult{saved});
        return kRequestWhileSaving;  // nothing is left to do
    }
    return Post(MessageCode::bookmark, event.code, dispatcher, bookmark);
}

// ---- The screen

bool IsSameScreenSize(int32_t width, int32_t height) {
    const EngineContext* context = GetEngineContext();
    // With captions the answer is false even for equal numbers, so the request is treated as a
    // real change. Without a context only the sizes are compared.
    const bool hasCaptions = context && context->hasFlag(PageView::kCaptionTicker);
    return !hasCaptions && width == GetScreenWidth() && height == GetScreenHeight();
}

int32_t ScreenChangeRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    const auto& screen = event.record.as<ScreenEvent>();
    if (!HasOpenDocument() || IsTwoPagePreview() || !IsScreenSize(screen.width, screen.height))
        return kRequestRefused;
    // Without a turn or a new size it is enough to draw again. A turn has to go through
    // changeScreen even if width and height stay equal, as on a square screen.
    if (screen.angle == 0 && IsSameScreenSize(screen.width, screen.height))
        return Post(MessageCode::refresh, event.code, dispatcher);
    return Post(MessageCode::changeScreen, event.code, dispatcher, screen);
}

}  // namespace kx
