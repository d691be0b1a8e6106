/*
 * Gets pages ready before the user turns to them and makes small pictures of them. An idle step
 * picks the nearest page that still lacks its content or thumbnail and has it loaded. Thumbnails
 * are drawn from a copy of the view, reduced, and put in the page store together with the fit zoom
 * they were made for; a different fit zoom later marks them as out of date. The functions for the
 * app take pictures from that store, or straight from the text document while it is edited, and
 * scale them into a framed thumbnail or a preview of two pages.
 */
#include "engine/viewer/open/background_load.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/draw/page_paint.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/slides/near_slides.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

// Thumbnails show the original page, without reflow, scrolling or rotation.
PageView PlainView(const EngineContext& context) {
    // Copies the view part of the context, so callers can change page, zoom and flags without
    // touching what is on the screen.
    PageView view = context;
    view.rotation = 0;
    view.viewFlags &= ~(PageView::kSingleBitmap | PageView::kTextFit);
    view.showsMarks = false;
    return view;
}

// A page that cannot be read, or that is read anew each time, is passed over even without content.
// Otherwise the search would come back to it and the background work would not end.
bool NeedsWork(const EngineContext& context, int32_t page, bool withPicture) {
    const PageInfo* info = context.pages.find(page);
    if (!info || info->isUnreadable || info->isReadEachTime) return false;
    return !info->content || (withPicture && IsThumbnailMissing(context, page));
}

// Searches the range of pages that have thumbnails, from the current page forward and then backward. Returns
// 0 if no page needs work.
int32_t FindPageToLoad(const EngineContext& context) {
    const int32_t pageCount = context.pages.count();
    const int32_t kept = std::min(pageCount, Globals().properties.thumbnailPages);
    // With no pages, or with thumbnailPages at 0, background reading stops as well, not just the
    // thumbnails.
    if (kept < 1) return 0;
    // Centres the range on the current page and shifts it at the ends of the document. With 100
    // pages and 10 kept, page 50 gives 45 to 54, and page 98 gives 91 to 100. Since kept is at
    // most pageCount, the upper limit is at least 1.
    const int32_t first = std::clamp(context.currentPage - kept / 2, 1, pageCount - kept + 1);
    const int32_t current = std::clamp(context.currentPage, first, first + kept);
    const bool withPicture = ThumbnailsInUse(PlainView(context));
    for (int32_t page = current; page < first + kept; ++page)
        if (NeedsWork(context, page, withPicture)) return page;
    // Pages behind the current one have their turn when nothing is left to do ahead of it; the
    // nearest comes first.
    for (int32_t page = current - 1; page >= first; --page)
        if (NeedsWork(context, page, withPicture)) return page;
    return 0;
}

}  // namespace

BackgroundStep BackgroundLoadStep(EngineContext& context) {
    if (context.kind == DocumentKind::slides) return PrepareNextSlide(context);
    // A document with one page has no other page to get ready.
    if (context.kind == DocumentKind::text || !context.hasDocument() || context.pages.count() == 1)
        return BackgroundStep::nothing;
    const int32_t page = FindPageToLoad(context);
    if (page == 0) return BackgroundStep::done;
    // A failed load ends this step with `nothing` instead of trying the next page.
    if (!LoadPageOnDemand(context, page)) return BackgroundStep::nothing;
    // Searches again after the load, so that the caller learns now whether another step is
    // worthwhile.
    return FindPageToLoad(context) == 0 ? BackgroundStep::done : BackgroundStep::more;
}

// ---- Thumbnails

bool RenderPageSnapshot(const PageView& view, int32_t zoom, EngineBitmap& picture) {
    constexpr double kSnapshotScale = 0.4;
    constexpr double kNextTry = 0.9;

    // Works on an upright copy that is not scrolled, so the picture shows the page from its top
    // left corner.
    PageView small = view;
    small.rotation = 0;
    small.scroll = {};
    // Each failed allocation makes the picture a tenth smaller: a zoom of 100 is tried at 40, then
    // at 36, and so on. The loop ends when a bitmap can be created, or with false when hardly a
    // pixel is left.
    for (double scale = kSnapshotScale;; scale *= kNextTry) {
        small.zoom = ToInt(zoom * scale);
        VxPoint size{PageWidthAtZoom(small, small.zoom), PageHeightAtZoom(small, small.zoom)};
        if (small.zoom < 1 || size.x <= 1 || size.y < 1) return false;
        if (IsSingleCanvasView(small))
            size = {ToInt(GetScreenWidth() * scale), ToInt(GetScreenWidth() * scale)};
        if (picture.create(size.x, size.y)) break;
    }
    // If painting throws, the half-drawn picture is emptied before the error goes on, so that no
    // caller can take it for a finished one.
    try {
        picture.fill(Globals().textBackgroundColor);
        PaintPageContent(small, picture);
    } catch (...) {
        picture.clear();
        throw;
    }
    return true;
}

namespace {

// A failure must not prevent the thumbnails of the other pages.
bool DrawSmallPicture(const PageView& view, int32_t fitZoom, EngineBitmap& picture) {
    try {
        // The order matters: the reduction works on the pixels that the snapshot has just drawn,
        // and is skipped if there are none.
        return RenderPageSnapshot(view, fitZoom, picture) && ReduceRenderedPage(view, picture);
    } catch (const EngineError& error) {
        // Cancelling must stop the whole job, so it is passed on. Other engine errors count as a
        // failure of this page alone.
        if (error.code() == kJobCancelled) throw;
        return false;
    }
}

}  // namespace

// Takes the page as a parameter because it need not be the one in the context; page and number are
// set in the copied view and must belong together.
void RenderPageToStore(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number) {
    PageView view = PlainView(context);
    view.page = std::move(page);
    view.currentPage = number;
    if (!ThumbnailsInUse(view)) return;
    const int32_t fitZoom = ComputeFitZoom(view, FitMode::page);
    const PageInfo* info = context.pages.find(number);
    // An outdated thumbnail is released before the check below, which would otherwise find one
    // present and leave it in place.
    if (info && info->thumbnail && info->thumbnail->fitZoom != fitZoom) ReleasePageThumbnail(context, number);
    if (!IsThumbnailMissing(context, number)) return;

    EngineBitmap picture;
    // The reduction can fail after the snapshot has succeeded; clearing keeps the unreduced
    // picture out of the store.
    if (!DrawSmallPicture(view, fitZoom, picture)) picture.clear();  // an empty picture counts as a failure
    StorePageThumbnail(context, number, picture, fitZoom);
}

void refreshThumbnails(EngineContext& context) {
    PageView view = PlainView(context);
    // Without a page in the view, the fit zoom is worked out from the size in the page table,
    // which is set as expectedSize for each page below.
    view.page.reset();
    for (int32_t page = 1; page <= context.pages.count(); ++page) {
        const PageInfo& info = *context.pages.find(page);
        if (!info.thumbnail) continue;
        view.currentPage = page;
        view.expectedSize = info.size;
        // Releases without drawing a replacement. For pages in the range of FindPageToLoad, the
        // missing thumbnail then counts as work for the idle steps.
        if (info.thumbnail->fitZoom != ComputeFitZoom(view, FitMode::page))
            ReleasePageThumbnail(context, page);
    }
}

void BackgroundThumbnailStep(EngineContext& context) {
    if (context.isContinuous() || !context.page || !ThumbnailsInUse(context)) return;
    RenderPageToStore(context, context.page, context.currentPage);
    // Fills the fitted copy from the stored thumbnail if it has no pixels yet; an existing copy is
    // kept. DrawPageInto prefers this copy for the current page.
    if (!context.buffers.fittedCopy.hasPixels()) {
        if (auto picture = NewBitmapFromStore(context, context.currentPage))
            context.buffers.fittedCopy = std::move(*picture);
    }
}

// ---- For the app

namespace {

// The largest size within the box that keeps the aspect ratio.
PixelSize FitInto(PixelSize picture, PixelSize box) {
    // Tries the full width of the box first and falls back to its full height. A 200 x 300 picture
    // in a 100 x 100 box would be 150 high, so it becomes 67 x 100. The lower limits of 1 prevent
    // a division by zero and an empty result.
    const int32_t height = MulDivRound(picture.height, box.width, std::max(picture.width, 1));
    if (height <= box.height) return {box.width, std::max(height, 1)};
    return {std::max(MulDivRound(picture.width, box.height, std::max(picture.height, 1)), 1), box.height};
}

std::unique_ptr<EngineBitmap> FramePicture(const EngineBitmap& picture, PixelSize size) {
    constexpr uint32_t kBackground = 0x7A7A7A;

    // Scales the page margin from the screen down to the thumbnail: a margin of 20 on a screen 480
    // wide gives 5 for a thumbnail 120 wide. At least one pixel of border remains.
    const int32_t border =
        std::max(MulDivRound(size.width, Globals().properties.pageMargin, GetScreenWidth()), 1);
    const PixelSize inner{size.width - 2 * border, size.height - 2 * border};
    auto framed = std::make_unique<EngineBitmap>();
    // Null if the border leaves no room for a picture or the bitmap cannot be created.
    if (inner.width < 1 || inner.height < 1 || !framed->create(size.width, size.height)) return nullptr;
    const PixelSize fitted = FitInto(picture.getSize(), inner);
    framed->fill(kBackground);
    framed->stretchFrom((size.width - fitted.width) / 2, (size.height - fitted.height) / 2, fitted.width,
                        fitted.height, picture, 0, 0, picture.width(), picture.height());
    return framed;
}

}  // namespace

std::unique_ptr<EngineBitmap> MakePageThumbnail(EngineContext& context, int32_t page) {
    const PixelSize size{Status().thumbnails.width, Status().thumbnails.height};
    // The current page is at hand, so a missing or outdated thumbnail of it is made now. For other
    // pages the store must have one already.
    if (page == context.currentPage && context.page) RenderPageToStore(context, context.page, page);
    CWpDocument* text = context.isEdited() ? GetTextDocument(context) : nullptr;
    auto picture =
        text ? XwpRenderPageImage(*text, page, {size.width, size.height}) : NewBitmapFromStore(context, page);
    // Returned unchanged if the app has set no size or the picture has that size already.
    if (!picture || size.width < 1 || size.height < 1 || picture->getSize() == size) return picture;
    // Pages keep their aspect ratio inside a frame, whereas a view drawn on a single bitmap is
    // stretched to the exact size.
    if (!IsSingleCanvasView(context) && !context.hasFlag(PageView::kSingleBitmap))
        return FramePicture(*picture, size);
    return picture->resize(size.width, size.height) ? std::move(picture) : nullptr;
}

namespace {

// The size at which two pages like the current one fit on the screen, one above the other.
PixelSize PreviewSlot(EngineContext& context, PixelSize screen) {
    constexpr int32_t kSideMargin = 40;
    constexpr int32_t kGap = 10;
    // A screen of 480 x 800 leaves 440 x 390 for each page; a page of 600 x 900 then gets a slot
    // of 260 x 390.
    const PixelSize room{std::max(screen.width - kSideMargin, 1), std::max(screen.height / 2 - kGap, 1)};
    // The view of an edited document has the size of all its pages.
    if (CWpDocument* text = context.isEdited() ? GetTextDocument(context) : nullptr) {
        // Renders the page just to learn the size it gets in this room; DrawPageInto renders it
        // again for its pixels.
        const auto page = XwpRenderPageImage(*text, context.currentPage, {room.width, room.height});
        return page ? page->getSize() : room;
    }
    return FitInto({PageWidthAtZoom(context, 100), PageHeightAtZoom(context, 100)}, room);
}

void DrawPageNumber(int32_t page, int32_t x, int32_t y, EngineBitmap& screen) {
    constexpr int32_t kFontSize = 14;

    RasterPainter painter;
    painter.attachBitmap(&screen);
    CTextMeasure font;
    font.setFont(kFontSize);
    font.drawString(painter, x, y, Utf8ToUtf16(std::to_string(page)));
}

void DrawPageInto(EngineContext& context, int32_t page, const VxRect& place, EngineBitmap& screen) {
    const int32_t width = place.right - place.left, height = place.bottom - place.top;
    // `made` owns a picture created here and must live until the copy below. `picture` merely
    // points to it, to the fitted copy or to the bitmap of the PDF module.
    std::unique_ptr<EngineBitmap> made;
    const EngineBitmap* picture = nullptr;
    if (IsPdfModuleOpen()) {
        picture = DrawPdfPageToSize(page, width, height);
    } else if (CWpDocument* text = context.isEdited() ? GetTextDocument(context) : nullptr) {
        picture = (made = XwpRenderPageImage(*text, page, {width, height})).get();
    } else {
        const EngineBitmap& fitted = context.buffers.fittedCopy;
        made = NewBitmapFromStore(context, page);
        picture = page == context.currentPage && fitted.hasPixels() ? &fitted : made.get();
    }
    // Without a picture, the slot keeps the white that DrawPreviewPage has filled it with.
    if (!picture || !picture->hasPixels()) return;
    screen.stretchFrom(place.left, place.top, width, height, *picture, 0, 0, picture->width(),
                       picture->height());
}

void DrawPreviewPage(EngineContext& context, int32_t page, const VxRect& slot, EngineBitmap& screen) {
    constexpr int32_t kNumberOffset = 5;

    PageInfo* info = context.pages.find(page);
    // A document with one page has no entry for the lower slot, which then stays background.
    if (!info) return;
    info->previewRect = slot;
    const int32_t width = slot.right - slot.left, height = slot.bottom - slot.top;
    PixelBlock& pixels = *screen.pixels();
    // A black rectangle with a white one inside it, one pixel smaller on each side, leaves a thin
    // frame around the page.
    DibFillRect(pixels, slot.left, slot.top, width, height, 0,
                255);  // the page covers everything except the frame
    DibFillRect(pixels, slot.left + 1, slot.top + 1, width - 2, height - 2, 0xFFFFFF, 255);
    DrawPageInto(context, page, {slot.left + 1, slot.top + 1, slot.right - 1, slot.bottom - 1}, screen);
    DrawPageNumber(page, slot.right + kNumberOffset, slot.top + kNumberOffset, screen);
}

}  // namespace

EngineBitmap* MakeTwoPagePreview(EngineContext& context) {
    constexpr uint32_t kBackground = 0xDCDCDC;

    // Steps back at the end so that both slots are filled: page 10 of 10 shows 9 and 10. The inner
    // limit keeps the range valid for a single page.
    const int32_t upperPage = std::clamp(context.currentPage, 1, std::max(context.pages.count() - 1, 1));
    // Both pages are loaded before the NoYield guard exists; the guard then covers the drawing
    // until the return.
    if (!context.isEdited() && !IsPdfModuleOpen())
        for (const int32_t page : {upperPage, upperPage + 1}) LoadPageOnDemand(context, page);
    const NoYield noYield;
    // The bitmap belongs to the context, so the caller must not delete it. The preview overwrites
    // what it showed.
    EngineBitmap* target = IsPageTheView(context) ? &context.buffers.page : EnsureScreenBitmap(context);
    if (!target || !target->hasPixels()) return nullptr;
    target->fill(kBackground);
    const PixelSize screen{GetScreenWidth(), GetScreenHeight()};
    const PixelSize slot = PreviewSlot(context, screen);
    const int32_t left = (screen.width - slot.width) / 2;
    // Shares the spare height among the space above, between and below. With a screen 800 high and
    // slots of 390 the gap is 6, and the slots begin at 6 and 402.
    const int32_t gap = (screen.height - 2 * slot.height) / 3;
    for (int32_t i = 0; i < 2; ++i) {
        const int32_t top = gap + i * (gap + slot.height);
        DrawPreviewPage(context, upperPage + i, {left, top, left + slot.width, top + slot.height}, *target);
    }
    return target;
}

}  // namespace kx
