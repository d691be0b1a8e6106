// The interface between the engine loop and the view of the open document. The context owns one view of each
// kind, and EngineContext::view returns the current one. The implementations are stateless, in the folders of
// engine/api/view.
//
// A function with a request parameter executes the request completely: it draws, or starts the job that
// draws, and sends the results to the app.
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
    // Fits the page to the screen, zooms to a part of it, or toggles the reflow view.
    virtual void changeView(const EngineMessage& request) = 0;
    virtual void scroll(const EngineMessage& request) = 0;
    // One step of a gesture, or its last.
    virtual void scrollStep(const EngineMessage& request) = 0;
    virtual void zoomStep(const EngineMessage& request) = 0;
    virtual void flick(const EngineMessage& request) = 0;
    // Called at each tick of the app's timer. Returns a RequestAnswer.
    virtual int32_t continueFlick(Dispatcher dispatcher) = 0;
    virtual void rotate(const EngineMessage& request) = 0;
    // `turned`: between portrait and landscape.
    virtual void changeScreen(const EngineMessage& request, bool turned) = 0;
    virtual void redraw(const EngineMessage& request) = 0;
    // Shows the view again; redraws it only if the content of the pages has changed.
    virtual void refresh(const EngineMessage& request, bool pagesChanged) = 0;
    // Called when more of the document has been loaded; with `isComplete`, all of it.
    virtual void afterReload(const EngineMessage& request, bool isComplete) = 0;
    virtual void showThumbnail(const EngineMessage& request) = 0;

    // ---- Changes without drawing and without results for the app. If they return false, the view is
    // unchanged.
    virtual bool setZoom(int32_t zoom) = 0;
    // Returns how far the view has moved.
    virtual VxPoint scrollBy(VxPoint delta) = 0;
    virtual bool canScroll(VxPoint way) const = 0;
    // Called after the screen was resized, and rotated by this angle.
    virtual bool resize(int32_t width, int32_t height, int32_t angle) = 0;
    // The same while the app waits for the picture.
    virtual bool pivotScreen(int32_t width, int32_t height, bool turned) = 0;

    // ---- Search
    // Goes to the next match.
    virtual SearchOutcome search(const EngineMessage& request) = 0;
    // Called when the user leaves the page of the match.
    virtual void leaveSearch() = 0;
    // Called when the user ends the search.
    virtual void removeSearchMarks() = 0;

    // ---- Drawing, in the order in which a job does it. See DocumentDriver.
    virtual bool preparePage(const EngineMessage& request) = 0;
    virtual void render(const EngineMessage& request) = 0;
    virtual void renderAhead(const EngineMessage& request) = 0;
    // Both return null if there is nothing to show. The bitmap is valid until the next call.
    virtual const EngineBitmap* picture() = 0;
    // A preview during a pinch, scaled from the existing pixels.
    virtual const EngineBitmap* zoomPreview() = 0;
};

std::unique_ptr<DocumentView> MakeDocumentView(ViewKind kind, EngineContext& context);

}  // namespace kx
