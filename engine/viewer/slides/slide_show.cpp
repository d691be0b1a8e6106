/*
 * Plays the slides of a presentation one at a time with their build steps and transition effects.
 * ShowSlide switches a show on or off, while SlideShowStep and GoToSlideInShow move within it;
 * each of these finds a slide and hands it to SlideShowFrame, which paints it and starts the
 * effect. The position is kept in the engine's current page and build step, and the running effect
 * in view.memory.transition. startSlideShow saves the zoom and layout mode that endSlideShow puts
 * back, so the two belong together.
 */
#include "engine/viewer/slides/slide_show.h"

#include <algorithm>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/screen.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/transition/transition.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/job_control.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

constexpr uint32_t kNoEffect = 0;
// Build steps count from 0, so -1 is the slide before its first step.
constexpr int32_t kBeforeBuild = -1;

// The app's controls cover a strip of the screen's longer side.
int32_t ShowZoom(const TextView& view, const CPageSize& size) {
    constexpr int32_t kControlsBelow = 148, kControlsBeside = 156;
    VxPoint room = view.engine.m_szView;
    room -= room.x < room.y ? VxPoint(0, kControlsBelow) : VxPoint(kControlsBeside, 0);
    const VxPoint slide =
        CDrawParams{view.context.dpi, view.context.dpi, 100}.toView({size.width, size.height});
    // The tighter side decides. A view of 1080 by 1920 leaves 1080 by 1772; a slide of 1000 by 750
    // pixels at 100 percent could grow to 108 by width and about 236 by height, so the zoom is
    // 108. The lower bound of 1 keeps the zoom positive when no room is left.
    return std::max(std::min(DivOrZero(100 * room.x, slide.x), DivOrZero(100 * room.y, slide.y)), 1);
}

std::unique_ptr<EngineBitmap> CopyOf(const EngineBitmap& screen, const VxRect& part) {
    auto copy = std::make_unique<EngineBitmap>();
    if (!copy->create(part.right - part.left, part.bottom - part.top)) return nullptr;
    copy->copyFrom(0, 0, screen, part.left, part.top, copy->width(), copy->height());
    return copy;
}

// Paints the slide up to this build step, and starts the effect from the current screen to it.
void SlideShowFrame(TextView& view, CPage& slide, int32_t buildStep, uint32_t effect,
                    Dispatcher dispatcher) {
    CCmdEngine& engine = view.engine;
    // Edits are followed before the pages are updated and painted, so that the frame is made from
    // the edited slide.
    if (const ppt::SlideFilter* file = ppt::GetSlideFilter(view.document))
        file->followEdits(view.document, slide);
    engine.setCurPageNum(slide.m_nPageNumber);
    engine.m_nBuildStep = buildStep;
    engine.updatePages();
    view.scrollTo({});
    view.context.slideShowState = buildStep;

    EngineBitmap& screen = view.context.buffers.page;
    VxRect place = engine.getPageScreenRect(slide);
    place.intersectInPlace(engine.getViewRect());
    const bool showsSlide = view.memory.transition && view.memory.painted;
    // The old picture must be copied before RepaintXwpView paints over the same buffer. The first
    // frame after endSlideShow has neither a transition nor a painted screen, so it starts without
    // an old picture.
    std::unique_ptr<EngineBitmap> before = showsSlide ? CopyOf(screen, place) : nullptr;
    view.memory.painted.reset();
    RepaintXwpView(view.context);

    view.memory.transition = std::make_unique<PageTransition>();
    view.memory.transition->start(screen.pixels(), place.topLeft(), CopyOf(screen, place), effect, dispatcher,
                                  before.get());
    if (view.memory.transition->isRunning()) Globals().gesture = {.kind = EventCode::slideShow};
}

// The next slide that is not hidden, or null.
CPage* FindShownSlide(CWpDocument& document, int32_t from, int32_t step) {
    // Hidden slides are loaded too, because the flag is read from the loaded slide. From slide 3
    // with step 1, when 4 and 5 are hidden, the result is 6. The loop ends at the null that comes
    // when no slide is left, so step must not be 0.
    CPage* slide = LoadSlideIntoPage(document, from + step);
    while (slide && slide->m_Slide.isHidden) slide = LoadSlideIntoPage(document, slide->m_nPageNumber + step);
    return slide;
}

// The number is the wanted slide itself, also for firstPage and lastPage. The search starts one
// before it in the direction of travel, so that it is the first candidate: if slide 7 is hidden,
// nextPage with 7 gives 8 and previousPage with 7 gives 6. Other commands show the slide even when
// it is hidden.
CPage* FindWantedSlide(CWpDocument& document, EventCode command, int32_t number) {
    switch (command) {
        case EventCode::firstPage:
        case EventCode::nextPage:
        case EventCode::startOfNextPage:
            return FindShownSlide(document, number - 1, 1);
        case EventCode::lastPage:
        case EventCode::previousPage:
        case EventCode::endOfPreviousPage:
            return FindShownSlide(document, number + 1, -1);
        default:
            return LoadSlideIntoPage(document, number);
    }
}

void startSlideShow(TextView& view, int32_t number, Dispatcher dispatcher) {
    CCmdEngine& engine = view.engine;
    finishEdit(view.document);
    CPage& slide = *LoadSlideIntoPage(view.document, number);
    // Must be saved before the mode and zoom change below, or endSlideShow would restore the
    // settings of the show.
    view.memory.beforeShow = {engine.getZoom(), engine.m_nLayoutMode == LayoutMode::continuous};
    engine.m_bSlideShow = true;
    engine.m_nLayoutMode = LayoutMode::singlePage;
    engine.setZoom(ShowZoom(view, slide.m_Size), true);
    SlideShowFrame(view, slide, kBeforeBuild, TransitionEffectOf(slide.m_Transition), dispatcher);
}

}  // namespace

uint32_t TransitionEffectOf(const std::optional<SlideTransition>& transition) {
    using enum SlideTransition::Direction;
    if (!transition) return kNoEffect;
    const SlideTransition::Direction direction = transition->direction;
    // Effect codes are consecutive in the order of the directions; the second one, from the left, is the
    // default.
    const auto byDirection = [&](uint32_t firstEffect, SlideTransition::Direction first,
                                 SlideTransition::Direction last) {
        // A wipe in the first direction of its range gives 6, and one with a direction outside the
        // range gives 7.
        const bool isKnown = first <= direction && direction <= last;
        return firstEffect + (isKnown ? static_cast<uint32_t>(direction) - static_cast<uint32_t>(first) : 1);
    };
    const uint32_t ifVertical = direction == vertical, ifOutward = direction != in;
    // clang-format off
    switch (transition->kind) {
        using enum SlideTransition::Kind;
        case cut: return transition->throughBlack ? 4 : 3;
        case fade: return transition->throughBlack ? 2 : 1;
        case random: return PageTransition::kEffectCount;
        case dissolve: return 5;
        case wipe: return byDirection(6, down, up);
        case wedge: return 10;
        case pull: return byDirection(11, down, rightUp);
        case zoom: return 19 + ifOutward;
        // Two spokes give 22 and eight give 25; four, like every count without a code of its own,
        // gives 24.
        case wheel: return transition->spokes == 8 ? 25 : 1 <= transition->spokes && transition->spokes <= 3 ? 20 + transition->spokes : 24;
        case split: return (transition->orientation == vertical ? 28 : 26) + ifOutward;
        case strips: return byDirection(30, leftDown, rightUp);
        case circle: return 34;
        case diamond: return 35;
        case plus: return 36;
        case newsflash: return 37;
        case push: return byDirection(38, down, up);
        case cover: return byDirection(42, down, rightUp);
        case blinds: return 50 + ifVertical;
        case checker: return 52 + ifVertical;
        case comb: return 54 + ifVertical;
        case randomBar: return 56 + ifVertical;
        default: return kNoEffect;
    }
    // clang-format on
}

bool SlideShowStep(TextView& view, bool forward, Dispatcher dispatcher) {
    // A step during a running effect ends the effect and is still carried out.
    if (view.memory.transition) view.memory.transition->finishNow();
    const int32_t number = view.engine.getCurPageNum();
    int32_t step = view.engine.m_nBuildStep.value_or(kBeforeBuild);
    // advanceBuildStep changes step itself; only when the slide has no further step in this
    // direction does the show go on to another slide.
    if (CPage& slide = *LoadSlideIntoPage(view.document, number);
        slide.advanceBuildStep(step, forward)) {
        SlideShowFrame(view, slide, step, kNoEffect, dispatcher);
        return true;
    }
    CPage* next = FindShownSlide(view.document, number, forward ? 1 : -1);
    if (!next) return false;
    // Going back opens the slide with all its steps done: three steps give 2, and none gives -1,
    // the same as kBeforeBuild.
    SlideShowFrame(view, *next, forward ? kBeforeBuild : next->getBuildStepCount() - 1,
                   TransitionEffectOf(next->m_Transition), dispatcher);
    return true;
}

void endSlideShow(TextView& view) {
    CCmdEngine& engine = view.engine;
    // Clearing the flag here makes a second call do nothing, so callers need not ask whether a
    // show is running.
    if (!std::exchange(engine.m_bSlideShow, false)) return;
    // Kept so that the view returns to the slide where the show ended, after the pages were
    // updated for the old layout mode and zoom.
    const int32_t slide = engine.getCurPageNum();
    view.memory.transition.reset();
    view.memory.painted.reset();
    // SlideShowFrame stores -1 as well before the first build step, so only m_bSlideShow tells
    // whether a show is running.
    view.context.slideShowState = -1;
    engine.m_nBuildStep.reset();
    engine.m_nLayoutMode =
        view.memory.beforeShow.isContinuous ? LayoutMode::continuous : LayoutMode::singlePage;
    engine.setZoom(view.memory.beforeShow.zoom, true);
    engine.updatePages();
    engine.gotoPage(slide);
    invalidateView(view.document);
}

int32_t GoToSlideInShow(EngineContext& context, const EngineMessage& request) {
    TextView view(context);
    if (view.memory.transition) view.memory.transition->finishNow();
    CPage* slide = FindWantedSlide(view.document, static_cast<EventCode>(request.event),
                                         request.record.as<GoToPageMessage>().page);
    if (!slide) return 0;
    SlideShowFrame(view, *slide, kBeforeBuild, TransitionEffectOf(slide->m_Transition), request.dispatcher);
    return slide->m_nPageNumber;
}

int32_t ShowSlide(EngineContext& context, const EngineMessage& request) {
    CWpDocument* document = GetTextDocument(context);
    if (!document || !document->m_bSlides) return 0;
    // The viewer has no shows: the editor's view plays them, and nothing can be written meanwhile.
    const bool isOnlyRead = document->m_bViewOnly;
    if (isOnlyRead) {
        if (!CanStartEngineJob()) return 0;
        AbortRenderJobs();
        const int32_t zoom = context.zoom;
        if (SwitchEditMode(context, EventCode::editMode)) TextView(context).engine.setZoom(zoom, true);
        // Set again after the switch to edit mode. The call that ends the show then still finds
        // isOnlyRead true and returns to view mode.
        document->m_bViewOnly = true;
    }
    const auto& wanted = request.record.as<SlideThumbnailEvent>();
    if (IsScreenSize(wanted.width, wanted.height)) SetScreenSize(wanted.width, wanted.height);
    TextView view(context);
    if (!view.engine.m_bSlideShow) {
        // startSlideShow uses the loaded slide without a check, so the number is brought into
        // range first: in a presentation of 10 slides, 0 starts at 1 and 12 starts at 10.
        startSlideShow(view, std::clamp(wanted.slide, 1, view.getPageCount()), request.dispatcher);
        return 1;
    }
    endSlideShow(view);
    if (isOnlyRead) SwitchEditMode(context, EventCode::viewMode);
    return 1;
}

bool IsSlideShowRunning() {
    const CWpDocument* document = GetOpenTextDocument();
    return document && document->m_CmdEngine->m_bSlideShow;
}

}  // namespace kx
