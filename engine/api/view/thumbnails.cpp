/*
 * Takes the app's requests for pictures of pages, keeps the current one in Status().thumbnails and
 * makes the pictures in later steps of the engine loop. ThumbnailRequest fills that status, then
 * posts a message or leaves the work to the timer; PageThumbnailAction runs MakeThumbnailBatch
 * when a page is named or a batch is due, and otherwise uses the step for caching, layout or
 * loading. The active flag joins the two sides: a request sets it, a starting batch clears it, and
 * a cancelled batch sets it again. PDF pages can also go through MakePdfPageThumbnail, which
 * scales a drawn page and answers through SendThumbnailResult.
 */
#include "engine/api/view/thumbnails.h"

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/near_pictures.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_images.h"

namespace kx {

namespace {

// ---- Output formats

struct FileForm {
    const char* extension;
    ImageFormat format;
    PictureKind kind;
};

// Null stands for raw pixels, and callers then send the bitmap without encoding it. The forms are
// static, so the returned pointer stays valid.
const FileForm* FormOf(ThumbnailFormat format) {
    static constexpr FileForm kPng{".png", kFormatPng, PictureKind::file};
    static constexpr FileForm kJpeg{".jpg", kFormatJpeg, PictureKind::jpegFile};
    static constexpr FileForm kBmp{".bmp", kFormatBmp, PictureKind::file};
    switch (format) {
        case ThumbnailFormat::png:
            return &kPng;
        case ThumbnailFormat::jpeg:
            return &kJpeg;
        case ThumbnailFormat::bmp:
            return &kBmp;
        case ThumbnailFormat::pixels:
            break;
    }
    return nullptr;
}

// Pads the page number to three digits: page 7 as PNG becomes thumb_img007.png, while page 1234
// keeps its four digits.
std::string ThumbnailPath(const std::string& folder, int32_t page, const FileForm& form) {
    std::string number = std::to_string(page);
    // The test is needed because size() is unsigned: for a longer number 3 - size() would wrap to
    // a huge count.
    if (number.size() < 3) number.insert(0, 3 - number.size(), '0');
    return folder + "/thumb_img" + number + form.extension;
}

// Returns an empty result if the file cannot be written.
PictureResult SavePicture(const EngineBitmap& picture, int32_t page, const std::string& folder,
                          const FileForm& form) {
    PictureResult result;
    const std::string path = ThumbnailPath(folder, page, form);
    if (picture.saveToFile(path, form.format)) {
        result = {.width = picture.width(), .height = picture.height(), .file = path, .kind = form.kind};
    }
    return result;
}

}  // namespace

// The format and the folder choose the way: no file form gives pixels, a form with a folder gives
// a saved file, and a form without one gives the encoded bytes in memory.
void SendThumbnailResult(const EngineBitmap& picture, const PagePicture& form, const EngineMessage& request) {
    PictureResult result;
    // Declared outside the branches because the result holds only a span of these bytes: the block
    // must live until SendResult has been called.
    HeapBlock encoded;
    if (const FileForm* file = FormOf(form.format); !file) {
        result = ShowBitmap(&picture);
    } else if (!form.folder.empty()) {
        result = SavePicture(picture, form.page, form.folder, *file);
        // Replaces the kind set by SavePicture, so a JPEG is reported as file here and not as
        // jpegFile. A failed save gets this kind too, but has no path.
        result.kind = PictureKind::file;
    } else {
        encoded = picture.encodeToBuffer(file->format);
        result = {.width = picture.width(), .height = picture.height(), .encoded = encoded.span()};
    }
    result.number = form.page;
    result.option = form.option;
    SendResult(request, ResultCode::notePageThumbnail, form.option, std::move(result));
}

// Keeps the proportions of the page by taking the requested size along its longer side and
// computing the other. For a request of 200 x 200, a page of 800 x 600 gives 200 x 150 and one of
// 600 x 800 gives 150 x 200; a square page counts as landscape. If the page cannot be drawn or
// scaled, no answer is sent.
void MakePdfPageThumbnail(const EngineMessage& request) {
    const auto& wanted = request.record.as<PageThumbnailEvent>();
    const EngineBitmap* page = DrawPdfPage(wanted.page);
    if (!page || !page->hasPixels()) return;
    const PixelSize size = page->getSize();
    const bool isLandscape = size.width >= size.height;
    const int32_t width = isLandscape ? wanted.width : MulDivRound(size.width, wanted.height, size.height);
    const int32_t height = isLandscape ? MulDivRound(size.height, wanted.width, size.width) : wanted.height;
    EngineBitmap thumbnail;
    if (!page->scaledCopyTo(width, height, thumbnail)) return;
    // No format is named, so the default of PagePicture applies and the answer carries pixels.
    SendThumbnailResult(thumbnail, {.page = wanted.page, .option = wanted.option}, request);
}

// ---- Requests

namespace {

constexpr int32_t kMostThumbnails = 100;

// A message that the queue does not take gives kRequestWhileSaving, the same value that
// ThumbnailRequest returns when it leaves the pages to the timer.
int32_t Post(MessageCode code, Dispatcher dispatcher, AnyRecord record = {}) {
    const bool posted =
        EngineMessagePost({code, Number(EventCode::thumbnails), dispatcher, std::move(record)});
    return posted ? kRequestTaken : kRequestWhileSaving;
}

// Ends the thumbnail mode and may move to the page that was chosen in it. With page 5 current, a
// request for page 8 goes there, while page 0 or 5 only refreshes the view.
int32_t EndThumbnails(const ThumbnailEvent& request, Dispatcher dispatcher) {
    ThumbnailStatus& thumbnails = Status().thumbnails;
    // Worked out first, since it depends on the kind that is cleared just below.
    const bool choosesPage = thumbnails.kind == ThumbnailKind::aroundCurrentPage && request.page != 0 &&
                             request.page != GetEngineContext()->currentPage;
    thumbnails.kind = ThumbnailKind::none;
    thumbnails.startPage = 0;
    if (choosesPage) return PageMoveRequest({EventCode::goToPage, NumberEvent{request.page}}, dispatcher);
    return Post(MessageCode::refresh, dispatcher);
}

}  // namespace

int32_t ThumbnailRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    const ViewerProperties& properties = Globals().properties;
    if (!HasOpenDocument() || !properties.makeThumbnails) return kRequestRefused;
    const auto& request = event.record.as<ThumbnailEvent>();
    if (request.kind == ThumbnailKind::none) return EndThumbnails(request, dispatcher);

    ThumbnailStatus& thumbnails = Status().thumbnails;
    thumbnails.kind = request.kind;
    // A negative count becomes 0, and a large one is cut to the smaller of the two limits: with
    // thumbnailPages at 20, a request for 50 pages gives 20.
    thumbnails.count = std::clamp(request.count, 0, std::min(properties.thumbnailPages, kMostThumbnails));
    // Leaves before active is set: MakeThumbnailBatch sends this preview without looking at that
    // flag.
    if (request.kind == ThumbnailKind::twoPages) return Post(MessageCode::thumbnails, dispatcher);

    thumbnails.active = true;
    thumbnails.width = request.width;
    thumbnails.height = request.height;
    switch (request.kind) {
        case ThumbnailKind::aroundCurrentPage:
            thumbnails.startPage = GetEngineContext()->currentPage;
            return Post(MessageCode::pageStep, dispatcher, PageMessage{request.page});
        case ThumbnailKind::intoFiles:
            thumbnails.startPage = thumbnails.secondPage = request.page;
            thumbnails.format = request.format;
            thumbnails.folder = request.folder;
            return Post(MessageCode::pageStep, dispatcher, PageMessage{request.page});
        case ThumbnailKind::fromPage:
            // Page 0 leaves secondPage and format as an earlier request set them, and
            // FirstThumbnailPage then starts this kind from that stored page.
            if (request.page != 0) {
                thumbnails.secondPage = request.page;
                thumbnails.format = request.format;
            }
            break;
        default:
            break;
    }
    // These are made at the ticks of the app's timer.
    NotifyThreadSuspend(AppTimer::running, dispatcher);
    return kRequestWhileSaving;
}

// ---- Creating thumbnails

bool IsThumbnailDue() {
    const ThumbnailStatus& thumbnails = Status().thumbnails;
    return thumbnails.active && thumbnails.kind != ThumbnailKind::none && !IsTwoPagePreview();
}

bool IsThumbnailBatchDue() { return IsThumbnailDue() && Status().thumbnails.count > 0; }

namespace {

// Does not yield, so that the page cannot change meanwhile.
std::unique_ptr<EngineBitmap> DrawPageThumbnail(EngineContext& context, int32_t page) {
    const NoYield noYield;
    return MakePageThumbnail(context, page);
}

// Sends an answer even when no picture could be drawn; it then holds just the page number.
void SendPageThumbnail(EngineContext& context, int32_t page, Dispatcher dispatcher) {
    LoadPageOnDemand(context, page);
    const ThumbnailStatus& thumbnails = Status().thumbnails;
    const auto kind = static_cast<int32_t>(thumbnails.kind);
    const auto picture = DrawPageThumbnail(context, page);
    PictureResult result;
    if (picture) {
        const FileForm* form = FormOf(thumbnails.format);
        // Without a folder the file goes to the temporary directory. In SendThumbnailResult an
        // empty folder means something else: encoded bytes and no file.
        const std::string& folder = thumbnails.folder.empty() ? GetTempDirectory() : thumbnails.folder;
        result = form ? SavePicture(*picture, page, folder, *form) : ShowBitmap(picture.get());
    }
    result.number = page;
    SendResult({MessageCode::thumbnails, 0, dispatcher, {}}, ResultCode::thumbnail, kind, std::move(result));
}

void SendTwoPagePreview(EngineContext& context, Dispatcher dispatcher) {
    PictureResult preview = ShowBitmap(MakeTwoPagePreview(context));
    // Unlike a single page, a preview that could not be drawn gets no answer.
    if (!preview.pixels) return;
    preview.number = 1;
    preview.option = context.rotation;
    SendResult({MessageCode::thumbnails, Number(EventCode::thumbnails), dispatcher, {}}, ResultCode::drawn,
               static_cast<int32_t>(ThumbnailKind::twoPages), std::move(preview));
}

// A named page comes first, then the stored start of a fromPage request. Otherwise the batch is
// centred on the current page: at page 10 with a count of 5 it starts at 10 - 2 = 8, and at page 2
// the result 0 is raised to 1.
int32_t FirstThumbnailPage(const EngineContext& context, int32_t page) {
    const ThumbnailStatus& thumbnails = Status().thumbnails;
    if (page != 0) return page;
    if (thumbnails.kind == ThumbnailKind::fromPage) return thumbnails.secondPage;
    return std::max(context.currentPage - thumbnails.count / 2, 1);
}

}  // namespace

// Page 0 asks for the whole batch of the current request, any other number for just that page.
void MakeThumbnailBatch(int32_t page, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return;
    EngineContext& context = *GetEngineContext();
    ThumbnailStatus& thumbnails = Status().thumbnails;
    if (thumbnails.kind == ThumbnailKind::none) return;
    if (thumbnails.kind == ThumbnailKind::twoPages) {
        if (context.pages.count() > 1) SendTwoPagePreview(context, dispatcher);
        return;
    }
    thumbnails.active = false;  // the app may ask for others meanwhile
    const int32_t first = FirstThumbnailPage(context, page);
    if (page != 0) thumbnails.startPage = page;
    // The batch stops at the end of the document: from page 8 of 10 with a count of 5, min(5, 10 -
    // 7) leaves 3 pages. A start beyond the last page gives 0 or less, and the loop does not run.
    const int32_t count =
        page != 0 ? 1 : std::min(thumbnails.count, WrapSub(Globals().document.pageCount, first - 1));
    try {
        for (int32_t i = 0; i < count; ++i) SendPageThumbnail(context, first + i, dispatcher);
    } catch (const EngineError& error) {
        // The view was needed first, as for a zoom: a tick begins anew.
        if (error.code() == kJobCancelled && page == 0) thumbnails.active = true;
        // Passed on in either case: PageThumbnailAction lets a cancelled job through to its own
        // caller and only notes other errors.
        throw;
    }
    // Puts the whole status back to its defaults, as other kinds of request do not set the folder
    // and would inherit it. A cancelled batch does not get here and keeps its request.
    if (thumbnails.kind == ThumbnailKind::intoFiles) thumbnails = {};
}

// Does one step of background work, with thumbnails before everything else. The result more is
// returned after thumbnails or a changed layout, and a PDF document only has its page cache
// refilled.
BackgroundStep PageThumbnailAction(int32_t page, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return BackgroundStep::nothing;
    EngineContext& context = *GetEngineContext();
    try {
        if (page != 0 || IsThumbnailBatchDue()) {
            MakeThumbnailBatch(page, dispatcher);
            return BackgroundStep::more;
        }
        if (IsPdfDocument()) {
            RefillPdfPageCache();
            return BackgroundStep::nothing;
        }
        if (context.kind == DocumentKind::text || context.kind == DocumentKind::slides) {
            const bool hasChanged = RunPendingLayoutStep(context, dispatcher);
            if (hasChanged) return BackgroundStep::more;
        }
        // Without a screen the work ends here; thumbnails and pending layout above do not depend
        // on one.
        if (!Globals().hasScreen) return BackgroundStep::nothing;
        if (context.kind == DocumentKind::text) return PrepareNextPicture(context);
        return BackgroundLoadStep(context);
    } catch (const std::exception& error) {
        // A cancelled job must reach the caller, while any other error ends only this step.
        if (ErrorCodeOf(error) == kJobCancelled) throw;
        NoteCaughtError("thumbnail");
        return BackgroundStep::nothing;
    }
}

}  // namespace kx
