// Requests for the view of the open document: pages, zoom, scrolling, search, printing, and the links and
// annotations of PDF. Unknown selectors are ignored.

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_note.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/jni/events/channel_requests.h"

namespace kx {
namespace {

// ---- Screen, zoom, scrolling, pages

void IChangeScreen(int32_t landscape, int32_t width, int32_t height, int32_t angle, int32_t viewMode) {
    Post(EventCode::changeScreen, ScreenEvent{.width = width,
                                              .height = height,
                                              .angle = angle,
                                              .viewMode = static_cast<uint16_t>(viewMode),
                                              .landscape = landscape});
}

void IChangeDisplay(int32_t layoutMode) {
    Post(EventCode::changeDisplay, NumberEvent{.value = layoutMode == 1});
}

void ISetZoom(int32_t type, int32_t zoom, Coordinate left, Coordinate top, Coordinate right,
              Coordinate bottom, int32_t phase, int32_t animate, int32_t hasFocus, Coordinate focusX,
              Coordinate focusY) {
    ZoomEvent event{.rectangle = {left, top, right, bottom}};
    if (type != 0) return Post(EventCode::zoomToRectangle, event);
    event.zoom = static_cast<uint16_t>(zoom);
    event.animate = animate != 0;
    event.phase = static_cast<GesturePhase>(phase);
    event.hasFocus = hasFocus != 0;
    event.focus = {focusX, focusY};
    Post(EventCode::setZoom, event);
}

void IZoomInOut(int32_t in, int32_t phase) {
    Post(in == 0 ? EventCode::zoomOut : EventCode::zoomIn,
         ZoomEvent{.phase = static_cast<GesturePhase>(phase)});
}

void IFlick(Coordinate velocityX, Coordinate velocityY) {
    Post(EventCode::flick, FlickEvent{.velocityX = velocityX, .velocityY = velocityY});
}

void IScroll(int32_t direction, Coordinate step, Coordinate dx, Coordinate dy, int32_t phase) {
    using enum EventCode;
    const EventCode code = Select(direction, {scrollUp, scrollDown, scrollLeft, scrollRight, scrollToStart,
                                              scrollToEnd, scrollBy})
                               .value_or(scrollToPoint);
    if (code == scrollToPoint) return Post(code, ScrollEvent{.dx = -dx, .dy = -dy});
    const auto gesture = static_cast<GesturePhase>(phase);
    if (code == scrollBy) return Post(code, ScrollEvent{.dx = dx, .dy = dy, .phase = gesture});
    Post(code, ScrollEvent{.step = step, .phase = gesture});
}

void IRotatePage(int32_t direction, int32_t angle) {
    const EventCode code =
        Select(direction, {EventCode::rotateTo, EventCode::rotateRight}).value_or(EventCode::rotateLeft);
    Post(code, code == EventCode::rotateTo ? AnyRecord(NumberEvent{.value = angle}) : AnyRecord());
}

void ISetMemoView(int32_t kind, int32_t index, int32_t option) {
    Post(EventCode::memo, MemoEvent{.kind = static_cast<uint16_t>(kind),
                                    .index = static_cast<uint16_t>(index),
                                    .option = static_cast<uint16_t>(option)});
}

void IPopupOffset(int32_t value1, int32_t value2, int32_t value3, int32_t value4, int32_t value5) {
    Post(EventCode::popupOffset, PopupOffsetEvent{.values = {value1, value2, value4, value3, value5}});
}

// ---- Page map, thumbnails, view modes

void ISetPageMap(int32_t action, int32_t external, Coordinate y, Coordinate x, int32_t width,
                 int32_t height) {
    struct Action {
        EventCode code;
        bool isExternal;
        int32_t mode;
        bool show;
    };
    const Action actions[] = {
        {EventCode::showPageMap, external != 0, 1, true}, {EventCode::showPageMap, external != 0, 0, true},
        {EventCode::setPageMap, true, 2, false},          {EventCode::setPageMap, false, 0, true},
        {EventCode::setPageMap, false, 2, false},         {EventCode::showPageMap, false, 0, false},
    };
    if (action < 0 || action >= static_cast<int32_t>(std::size(actions))) return;
    const Action& a = actions[action];
    Post(a.code, PageMapEvent{.position = {x, y},
                              .isExternal = a.isExternal,
                              .mode = a.mode,
                              .show = a.show,
                              .width = width,
                              .height = height});
}

void IThumbnail(int32_t kind, int32_t count, int32_t width, int32_t height, int32_t page) {
    Post(EventCode::thumbnails, ThumbnailEvent{.kind = static_cast<ThumbnailKind>(kind),
                                               .count = count,
                                               .width = width,
                                               .height = height,
                                               .page = page});
}

void IChangeViewMode(int32_t mode, int32_t value1, int32_t value2, int32_t flag) {
    const EventCode code = mode == 1   ? EventCode::viewMode
                           : mode == 2 ? EventCode::refreshMode
                                       : EventCode::editMode;
    Post(code, ViewModeEvent{.values = {value1, value2}, .flag = flag != 0});
}

void ISetScreenMode(int32_t singlePage) {
    Post(Select(singlePage, {EventCode::continuousLayout, EventCode::singlePageLayout}));
}

void ISetModeStatus(int32_t viewOnly) { Post(Select(viewOnly, {EventCode::editMode, EventCode::viewMode})); }

// ---- Bookmarks, links, search, reading aloud

void IBookMarkOnOff(int32_t on) { Post(EventCode::bookmarkOnOff, BookmarkEvent{.value = on != 0}); }
void IRemoveBookMark(const std::string& path) {
    Post(EventCode::removeBookmark, BookmarkEvent{.path = path});
}
void IRemoveAllBookMark() { Post(EventCode::removeBookmark, BookmarkEvent{.all = true}); }

void IHyperLink(int32_t option, Coordinate x, Coordinate y) {
    Post(EventCode::hyperlink, HyperlinkEvent{HyperlinkEvent::kFollow, option, {x, y}});
}

void IFindWordStart(Coordinate x, Coordinate y) {
    Post(EventCode::findWord, FindWordEvent{.mode = SelectMode::atPoint, .point = {x, y}});
}
void IFindWordNext(int32_t step) {
    Post(EventCode::findWord, FindWordEvent{.mode = SelectMode::words, .step = SelectStep{step}});
}

void IGetTextToSpeachString(bool on) { Post(EventCode::readAloud, NumberEvent{.value = on ? 0xFFFF : 0}); }

// ---- Printing and page setup

void ISetPrint(int32_t paperSize, int32_t firstPage, int32_t lastPage, const std::string& outputFolder,
               int32_t options) {
    Post(EventCode::print, PrintEvent{.paperSize = paperSize,
                                      .firstPage = firstPage,
                                      .lastPage = lastPage,
                                      .outputFolder = outputFolder,
                                      .options = static_cast<uint32_t>(options)});
}

void ISetPrintEx(int32_t paperSize, int32_t firstPage, int32_t lastPage, const std::string& /*unused*/,
                 int32_t options, int32_t margin, const std::string& /*unused*/,
                 const std::string& outputFolder, int32_t width, int32_t height, int32_t mode) {
    constexpr uint32_t kHasMargin = 16;
    const uint32_t marginOptions = margin > 0 ? kHasMargin | static_cast<uint32_t>(margin) << 16 : 0;
    Post(EventCode::print, PrintEvent{.paperSize = paperSize,
                                      .firstPage = firstPage,
                                      .lastPage = lastPage,
                                      .outputFolder = outputFolder,
                                      .options = static_cast<uint32_t>(options) | marginOptions,
                                      .width = width,
                                      .height = height,
                                      .mode = mode});
}

void ISetPaperInfo(int32_t mask, int32_t paper, int32_t marginSet, int32_t orientation, int32_t columns,
                   Coordinate left, Coordinate top, Coordinate right, Coordinate bottom) {
    Post(EventCode::pageSetup, PageSetupEvent{.mask = static_cast<uint32_t>(mask),
                                              .paper = static_cast<uint16_t>(paper),
                                              .marginSet = static_cast<uint16_t>(marginSet),
                                              .left = left,
                                              .top = top,
                                              .right = right,
                                              .bottom = bottom,
                                              .orientation = static_cast<uint16_t>(orientation),
                                              .columns = static_cast<uint16_t>(columns)});
}

void ISetColumn(int32_t columns, int32_t option) {
    Post(EventCode::pageColumns, ColumnsEvent{.columns = columns, .option = option});
}

// ---- PDF

void IGotoAnnotation(int32_t command, int32_t kind, int32_t page, int32_t index, float left, float top,
                     float right, float bottom) {
    Post(EventCode::goToAnnotation, AnnotationEvent{command, kind, page, index, left, top, right, bottom});
}
void IAnnotationShow(bool show) { Post(EventCode::showAnnotations, NumberEvent{.value = show}); }
void IGotoPDFBookmark(int64_t item) {
    Post(EventCode::goToOutlineItem, NumberEvent{.value = static_cast<int32_t>(item)});
}

}  // namespace

void AddViewNatives(NativeTable& natives) {
    natives.add<IChangeScreen>("IChangeScreen");
    natives.add<IChangeDisplay>("IChangeDisplay");
    natives.add<ISetZoom>("ISetZoom");
    natives.add<IZoomInOut>("IZoomInOut");
    natives.add<IFlick>("IFlick");
    natives.add<IScroll>("IScroll");
    natives.add<MovePage<BEventProcess>>("IMovePage");
    natives.add<IRotatePage>("IRotatePage");
    natives.add<PostPlain<EventCode::redrawEditPage>>("IEditPageRedrawBitmap");
    natives.add<ISetMemoView>("ISetMemoView");
    natives.add<PostPlain<EventCode::toggleMargins>>("INoMarginView");
    natives.add<IPopupOffset>("IPopupOffset");
    natives.add<ISetPageMap>("ISetPageMap");
    natives.add<IThumbnail>("IThumbnail");
    natives.add<GetPageThumbnail<BEventProcess, ThumbnailKind::none>>("IGetPageThumbnail");
    natives.add<GetPageThumbnail<BEventProcess, ThumbnailKind::fromPage>>("IGetPageThumbnailIdle");
    natives.add<ISetScreenMode>("ISetScreenMode");
    natives.add<IChangeViewMode>("IChangeViewMode");
    natives.add<ISetModeStatus>("ISetModeStatus");
    natives.add<PostPlain<EventCode::webLayout>>("ISetWebMode");
    natives.add<PostPlain<EventCode::printLayout>>("ISetPrintMode");
    natives.add<IBookMarkOnOff>("IBookMarkOnOff");
    natives.add<PostPlain<EventCode::saveBookmark>>("ISaveBookMark");
    natives.add<PostPlain<EventCode::applyBookmark>>("IApplyBookMark");
    natives.add<IRemoveBookMark>("IRemoveBookMark");
    natives.add<IRemoveAllBookMark>("IRemoveAllBookMark");
    natives.add<IHyperLink>("IHyperLink");
    natives.add<PostPlain<EventCode::hyperlink>>("IHyperLinkEnd");
    natives.add<StartSearch<BEventProcess>>("ISearchStart");
    natives.add<PostPlain<EventCode::stopSearch>>("ISearchStop");
    natives.add<IFindWordStart>("IFindWordStart");
    natives.add<IFindWordStart>("IFindWordNextByPos");
    natives.add<IFindWordNext>("IFindWordNext");
    natives.add<PostPlain<EventCode::findWord>>("IFindWordStop");
    natives.add<IGetTextToSpeachString>("IGetTextToSpeachString");
    natives.add<ISetPrint>("ISetPrint");
    natives.add<ISetPrintEx>("ISetPrintEx");
    natives.add<ISetPaperInfo>("ISetPaperInfo");
    natives.add<ISetColumn>("ISetColumn");
    natives.add<IGotoAnnotation>("IGotoAnnotation");
    natives.add<IAnnotationShow>("IAnnotationShow");
    natives.add<IGotoPDFBookmark>("IGotoPDFBookmark");
}

}  // namespace kx
