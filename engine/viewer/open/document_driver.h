// The interface through which the engine loop opens, loads and draws documents. The default driver uses the
// readers of all formats and the viewer. A test can install its own driver and override any part, up to a
// complete fake document. A test that only needs pages of its own can replace a reader instead
// (engine/viewer/memo/document_reader.h).
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/protocol/events_document.h"
#include "engine/api/state/message_queue.h"

namespace kx {

struct PictureResult;

class DocumentDriver {
public:
    static constexpr int32_t kStillLoading = 0x7FFFFFFF;

    virtual ~DocumentDriver() = default;

    // ---- Reading. Each runs in a task of its own and may yield.

    // Opens the file into a new Globals().context. Returns false or throws EngineError if that fails; the
    // error code is then in Status().error.
    virtual bool open(const OpenEvent& request, Dispatcher dispatcher);
    virtual bool openWithPassword(const OpenWithPasswordEvent& request, Dispatcher dispatcher);
    // The same for a new document, or one based on a template file.
    virtual bool create(const NewDocumentEvent& request, Dispatcher dispatcher);

    // The number of pages, or kStillLoading while it is not known.
    virtual int32_t pageCount();
    // The number of pages found so far.
    virtual int32_t loadedPages();
    // Continues reading, up to this page if possible. Returns the number of pages found so far, or 0 if
    // nothing more could be read.
    virtual int32_t loadNextPage(int32_t page);
    // Whether the whole file has been read.
    virtual bool isFullyLoaded();

    // ---- Drawing

    // Loads the current page for drawing. Returns false if it cannot be read.
    virtual bool preparePage(const EngineMessage& request);
    // Redraws the view after a job has changed it.
    virtual void renderView(const EngineMessage& request);
    // Called after the view is on the screen, to render what may be needed next.
    virtual void renderAhead(const EngineMessage& request);
    // Makes the thumbnails that the app has requested instead of the view.
    virtual void makeThumbnails(Dispatcher dispatcher);
    // The current bitmap of the view. The pixels are valid until it is drawn again.
    virtual PictureResult currentPicture();
};

DocumentDriver& Driver();
// Null restores the default driver.
void SetDocumentDriver(std::unique_ptr<DocumentDriver> driver);

}  // namespace kx
