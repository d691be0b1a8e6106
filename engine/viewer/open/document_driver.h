// How the engine loop opens documents, reads on in them and gets their picture. There is one driver; it leads
// to the readers of all formats and to the viewer. A test can put another one in its place, which replaces as
// much as it likes, up to a whole document that exists only in the test. One that needs nothing but pages of
// its own replaces a reader instead (engine/viewer/memo/document_reader.h).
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

    // Opens the file into a new Globals().context. False, or an EngineError, when it cannot be opened; the
    // reason then is in Status().error.
    virtual bool open(const OpenEvent& request, Dispatcher dispatcher);
    virtual bool openWithPassword(const OpenWithPasswordEvent& request, Dispatcher dispatcher);
    // The same for a new document, or one that starts from a file.
    virtual bool create(const NewDocumentEvent& request, Dispatcher dispatcher);

    // The pages that there are, or kStillLoading while more may come.
    virtual int32_t pageCount();
    // Those that have been read so far.
    virtual int32_t loadedPages();
    // Reads on, for this page. Returns how many pages there are then, 0 when nothing more could be read.
    virtual int32_t loadNextPage(int32_t page);
    // The whole file has been read.
    virtual bool isFullyLoaded();

    // ---- Drawing

    // Makes the current page ready to be drawn. False when it cannot be read.
    virtual bool preparePage(const EngineMessage& request);
    // Brings the view up to date after a job has changed it.
    virtual void renderView(const EngineMessage& request);
    // Then, with the view on the screen, whatever will be needed next.
    virtual void renderAhead(const EngineMessage& request);
    // Those that the app has asked for, which are shown in place of the view.
    virtual void makeThumbnails(Dispatcher dispatcher);
    // The view as it is now. The pixels last until it is drawn again.
    virtual PictureResult currentPicture();
};

DocumentDriver& Driver();
// Null brings back the engine's own.
void SetDocumentDriver(std::unique_ptr<DocumentDriver> driver);

}  // namespace kx
