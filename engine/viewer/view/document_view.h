// The one way in which the engine loop asks the view of the open document, whatever its kind. The context
// owns one view of each kind and answers the one that shows the document now (EngineContext::view). They keep
// no state of their own, and are implemented in the folders of engine/api/view.
//
// An operation that takes a request carries it out to the end: it draws, or starts the job that does, and
// sends the answers.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/protocol/dispatcher.h"
#include "engine/api/protocol/results.h"
#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
struct EngineContext;
struct EngineMessage;

enum class ViewKind : uint8_t { singlePage, strip, editor, sheet, pdf };

class DocumentView {
public:
    virtual ~DocumentView();

    // ---- Requests
    virtual void goToPage(const EngineMessage& request) = 0;
    // Fits the page, zooms to a part of it, or lays its text out for the screen.
    virtual void changeView(const EngineMessage& request) = 0;
    virtual void scroll(const EngineMessage& request) = 0;
    // One step of a gesture, or its last.
    virtual void scrollStep(const EngineMessage& request) = 0;
    virtual void zoomStep(const EngineMessage& request) = 0;
    virtual void flick(const EngineMessage& request) = 0;
    // At each tick of the app's timer. Answers a RequestAnswer.
    virtual int32_t continueFlick(Dispatcher dispatcher) = 0;
    virtual void rotate(const EngineMessage& request) = 0;
    // `turned`: between portrait and landscape.
    virtual void changeScreen(const EngineMessage& request, bool turned) = 0;
    virtual void redraw(const EngineMessage& request) = 0;
    // Shows the view again; it is drawn anew only when what the pages show has changed.
    virtual void refresh(const EngineMessage& request, bool pagesChanged) = 0;
    // More of the document has been read; with `isComplete`, all there is.
    virtual void afterReload(const EngineMessage& request, bool isComplete) = 0;
    virtual void showThumbnail(const EngineMessage& request) = 0;

    // ---- Changes that neither draw nor answer. False leaves the view as it was.
    virtual bool setZoom(int32_t zoom) = 0;
    // How far the view has moved.
    virtual VxPoint scrollBy(VxPoint delta) = 0;
    virtual bool canScroll(VxPoint way) const = 0;
    // The screen has this size now, and was turned by the angle.
    virtual bool resize(int32_t width, int32_t height, int32_t angle) = 0;
    // The same while the app waits for the picture.
    virtual bool pivotScreen(int32_t width, int32_t height, bool turned) = 0;

    // ---- Search
    // Goes to the next match.
    virtual SearchOutcome search(const EngineMessage& request) = 0;
    // The user has left the page of the match.
    virtual void leaveSearch() = 0;
    // The user has ended the search.
    virtual void removeSearchMarks() = 0;

    // ---- Drawing, in the order in which a job does it. See DocumentDriver.
    virtual bool preparePage(const EngineMessage& request) = 0;
    virtual void render(const EngineMessage& request) = 0;
    virtual void renderAhead(const EngineMessage& request) = 0;
    // Both are null when there is nothing to show, and last until the next one.
    virtual const EngineBitmap* picture() = 0;
    // At the zoom that the fingers have reached, scaled from what is there.
    virtual const EngineBitmap* zoomPreview(VxPoint point) = 0;
};

std::unique_ptr<DocumentView> MakeDocumentView(ViewKind kind, EngineContext& context);

}  // namespace kx
