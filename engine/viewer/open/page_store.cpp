/*
 * Keeps page contents and thumbnails in the entries of context.pages. StorePageContent serialises
 * the items and keeps the pictures and the looks of the shapes beside them; RestorePage builds a
 * new page and puts these back in the same order. A rendered page passes through
 * ReduceRenderedPage and StorePageThumbnail, and NewBitmapFromStore makes a bitmap of it again.
 * TrimPageStore limits the entries to a window around the current page.
 */
#include "engine/viewer/open/page_store.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/viewer/memo/memo_file.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

constexpr int kMostFailures = 2;

std::vector<StoredPage::Picture> StorePictures(const MemoPage& page) {
    std::vector<StoredPage::Picture> pictures;
    for (const auto& picture : page.m_Pictures) {
        StoredPage::Picture stored{picture->source(), nullptr};
        // Pixels are kept only for pictures that have no source to load them from again.
        if (!stored.source) stored.pixels = picture->takeSnapshot();
        pictures.push_back(std::move(stored));
    }
    return pictures;
}

void RestorePictures(const std::vector<StoredPage::Picture>& pictures, MemoPage& page) {
    for (const StoredPage::Picture& stored : pictures) {
        // Added even if neither a source nor pixels were kept, so that the pictures after it keep
        // their positions.
        EngineBitmap& picture = page.addPicture();
        if (stored.source)
            picture.setSourceRecord(stored.source);
        else if (stored.pixels)
            picture.restoreSnapshot(*stored.pixels);
    }
}

// A page with overlay items is not stored, because the reader can create it again from the document's model.
bool HasOverlay(const MemoPage& page) {
    return std::ranges::any_of(page.m_Items, [](const auto& item) { return item->m_bIsOverlay; });
}

using Looks = std::vector<std::shared_ptr<const ShapeItem>>;

// Keeps shared pointers to the looks, not copies of them.
Looks StoreLooks(const MemoPage& page) {
    Looks looks;
    for (const auto& item : page.m_Items) {
        if (const auto* shape = item->as<MemoShape>()) looks.push_back(shape->m_pLook);
    }
    return looks;
}

// Matches by order among the shapes alone: with the items text, shape, shape, the two looks go to
// the second and third item. The page must therefore have its shapes in the order in which
// StoreLooks met them.
void RestoreLooks(const Looks& looks, MemoPage& page) {
    auto next = looks.begin();
    for (const auto& item : page.m_Items) {
        auto* shape = item->as<MemoShape>();
        if (shape && next != looks.end()) shape->m_pLook = *next++;
    }
}

}  // namespace

// ---- Contents

bool StorePageContent(EngineContext& context, const MemoPage& page, int32_t number) {
    PageInfo* info = context.pages.find(number);
    if (!info) return false;
    try {
        // An overlay page gets an empty StoredPage: its entry counts as cached, but RestorePage
        // finds no items in it and returns null, so the reader is asked again.
        info->content = HasOverlay(page)
                            ? StoredPage()
                            : StoredPage{StoreMemoPage(page), StorePictures(page), StoreLooks(page)};
    } catch (const EngineError& error) {
        // The serialised form has limits, for example on the number of runs in a line.
        if (error.code() != kErrorOutOfMemory && error.code() != kErrorCannotWriteFile) throw;
        // Also drops content stored earlier for this page. The flag set below then records that it
        // has to be read each time.
        info->content.reset();
    }
    info->isReadEachTime = !info->content;
    return !info->isReadEachTime;
}

std::unique_ptr<MemoPage> RestorePage(const EngineContext& context, int32_t page) {
    const PageInfo* info = context.pages.find(page);
    if (!info || !info->content || !info->content->items) return nullptr;
    auto restored = context.document->readPage(info->content->items.span());
    RestorePictures(info->content->pictures, *restored);
    RestoreLooks(info->content->looks, *restored);
    return restored;
}

void TrimPageStore(EngineContext& context) {
    const int32_t pageCount = context.pages.count();
    const int32_t kept = std::min(Globals().properties.thumbnailPages, pageCount);
    // A setting below 1 turns trimming off. An empty table ends here too, so the bounds of the
    // clamp below are in order.
    if (kept < 1 || Globals().containerOperation) return;
    if (Status().search.state == SearchState::searching) return;
    // Centres the window on the current page and shifts it at the ends. With 10 pages and 4 kept,
    // page 1 keeps 1 to 4, page 5 keeps 3 to 6, and page 10 keeps 7 to 10.
    const int32_t first = std::clamp(context.currentPage - kept / 2, 1, pageCount - kept + 1);
    for (int32_t page = 1; page <= pageCount; ++page) {
        if (page < first || page >= first + kept) ReleasePageStoreEntry(context, page);
    }
}

void ReleaseStoredPages(EngineContext& context) {
    for (int32_t page = 1; page <= context.pages.count(); ++page) ReleasePageStoreEntry(context, page);
}

void ReleasePageStoreEntry(EngineContext& context, int32_t page) {
    ReleasePageThumbnail(context, page);
    if (PageInfo* info = context.pages.find(page)) info->content.reset();
}

void ReleasePageThumbnail(EngineContext& context, int32_t page) {
    PageInfo* info = context.pages.find(page);
    if (!info) return;
    info->thumbnail.reset();
    // Clearing the count allows new attempts, even for a page that had reached kMostFailures.
    info->thumbnailFailures = 0;
}

void ReleaseCurrentPage(EngineContext& context) { context.page.reset(); }

// ---- Thumbnails

bool IsThumbnailMissing(const EngineContext& context, int32_t page) {
    const PageInfo* info = context.pages.find(page);
    return Globals().properties.makeThumbnails && info && !info->thumbnail &&
           info->thumbnailFailures < kMostFailures;
}

std::unique_ptr<EngineBitmap> NewBitmapFromStore(const EngineContext& context, int32_t page) {
    const PageInfo* info = context.pages.find(page);
    if (!info || !info->thumbnail) return nullptr;
    auto picture = std::make_unique<EngineBitmap>();
    return picture->restoreSnapshot(*info->thumbnail->picture) ? std::move(picture) : nullptr;
}

bool StorePageThumbnail(EngineContext& context, int32_t page, const EngineBitmap& picture, int32_t fitZoom) {
    PageInfo* info = context.pages.find(page);
    if (!info) return false;
    auto snapshot = Globals().properties.makeThumbnails ? picture.takeSnapshot(true) : nullptr;
    // With makeThumbnails off there is no snapshot either, and this counts as a failure too.
    if (!snapshot) {
        ++info->thumbnailFailures;
        return false;
    }
    info->thumbnail = StoredThumbnail{std::move(snapshot), fitZoom};
    return true;
}

bool ReduceRenderedPage(const PageView& view, EngineBitmap& picture) {
    constexpr int32_t kLeastSide = 10;
    constexpr int32_t kLongestSide = 3000;
    constexpr int32_t kLeastBlur = 60, kBlurOfWholePage = 70;

    const int32_t fit = ComputeFitZoom(view, FitMode::page);
    const int32_t pageWidth = PageWidthAtZoom(view, fit);
    // The rendered size, at least 10 on each side, but not above the page at fit zoom: 2400 x 3200
    // with a fit size of 600 x 800 becomes 600 x 800.
    int32_t width = std::min(std::max(picture.width(), kLeastSide), pageWidth);
    int32_t height = std::min(std::max(picture.height(), kLeastSide), PageHeightAtZoom(view, fit));
    // Scales both sides by the same factor: 6000 x 4000 becomes 3000 x 2000.
    if (const int32_t longer = std::max(width, height); longer > kLongestSide) {
        width = MulDivRound(width, kLongestSide, longer);
        height = MulDivRound(height, kLongestSide, longer);
    }
    // Each attempt that fails, in cloning or in blurring, leads to one at half the size, until a
    // side reaches 0.
    for (; width > 0 && height > 0; width /= 2, height /= 2) {
        const bool isAsLarge = picture.getSize() == PixelSize{width, height};
        const auto smaller = isAsLarge ? nullptr : picture.clone(width, height);
        if (!isAsLarge && !smaller) continue;
        // At the right size the picture is blurred in place; otherwise it takes over the pixels of
        // the smaller copy at the end.
        EngineBitmap& reduced = isAsLarge ? picture : *smaller;
        // The blur shrinks with the width, down to 60: at a fit width of 600, a width of 600 gives
        // 70, while 300 gives 35, which is raised to 60.
        if (Globals().properties.blurredPageMap &&
            !reduced.blur(std::max(DivOrZero(width * kBlurOfWholePage, pageWidth), kLeastBlur)))
            continue;
        return isAsLarge || picture.takePixels(reduced);
    }
    return false;
}

}  // namespace kx
