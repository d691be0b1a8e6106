/*
 * Renders the pages of the open PDF one after another into JPEG files in the temporary directory,
 * then has the note package written from the list of them. SavePage draws and saves one page, with
 * a small picture for the first few; MakePdfPagePreviews collects the results and reports them to
 * the app through the dispatcher. The package comes last because its list names files that must
 * exist by then.
 */
#include "engine/viewer/open/pdf_to_note.h"

#include <cstdio>
#include <optional>
#include <vector>

#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/image_detect.h"
#include "engine/note/page_image_package.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/view/context.h"

namespace kx {

namespace {

// The kinds of notifications.
enum Kind : int32_t { kPage = 0, kThumbnail = 1, kEnd = 2 };

// The first pages also get a thumbnail.
constexpr int32_t kThumbnails = 4;

// The format must take one int32_t. No separator is put between the directory and the name.
std::string NameOf(const char* format, int32_t page) {
    char name[64];
    std::snprintf(name, sizeof name, format, page);
    return GetTempDirectory() + name;
}

bool SaveJpeg(EngineBitmap& picture, const std::string& path) {
    constexpr double kInchesPerMetre = 39.37;
    // Converts to pixels per metre: a screen of 96 dpi gives 96 * 39.37, about 3780. The
    // resolution at which the page was drawn is kept in NotePageImage::dpi instead.
    const int32_t resolution = ToInt(GetScreenDpi() * kInchesPerMetre);
    picture.setResolution(resolution, resolution);
    return picture.saveToFile(path, kFormatJpeg);
}

// Returns the path of the file, or an empty string on failure.
std::string SaveThumbnail(const EngineBitmap& picture, int32_t page) {
    constexpr PixelSize kSize{200, 300};
    EngineBitmap thumbnail;
    if (!thumbnail.create(kSize.width, kSize.height)) return {};
    // Fills all of the 200 x 300 pixels, so the proportions of the page are not kept.
    thumbnail.stretchFrom(0, 0, kSize.width, kSize.height, picture, 0, 0, picture.width(), picture.height());
    const std::string path = NameOf("tvk_thumbnailimage_%03d.jpg", page);
    return SaveJpeg(thumbnail, path) ? path : std::string();
}

std::optional<NotePageImage> SavePage(int32_t page) {
    constexpr int32_t kDpi = 300, kLeastDpi = 72;
    // Ends as the resolution that worked: 300, then 150, then 75. The next half, 37, is below the
    // limit, and the page fails.
    int32_t dpi = kDpi;
    EngineBitmap* picture = DrawPdfPage(page, dpi);
    // A large page may not fit into the memory with all its details.
    while (!picture && dpi / 2 >= kLeastDpi) picture = DrawPdfPage(page, dpi /= 2);
    if (!picture) return {};
    NotePageImage image{.picture = NameOf("pre_%03d.jpg", page),
                        .width = picture->width(),
                        .height = picture->height(),
                        .dpi = dpi};
    if (!SaveJpeg(*picture, image.picture)) return {};
    if (page <= kThumbnails) image.thumbnail = SaveThumbnail(*picture, page);
    return image;
}

}  // namespace

bool MakePdfPagePreviews(Dispatcher dispatcher) {
    const int32_t pageCount = Globals().document.pageCount;
    std::vector<NotePageImage> pages;
    for (int32_t page = 1; page <= pageCount; ++page) {
        if (std::optional<NotePageImage> image = SavePage(page)) {
            if (page <= kThumbnails && image->thumbnail.empty())
                SendPreviewResult(kThumbnail, {-1, page, 0}, dispatcher);
            pages.push_back(std::move(*image));
            SendPreviewResult(kPage, {0, page, pageCount}, dispatcher);
        } else {
            SendPreviewResult(kPage, {-1, page, 0}, dispatcher);
        }
        YieldToNextTask();
    }
    if (pages.empty()) {
        // Also reached for a document without pages, for which the loop has sent nothing.
        SendPreviewResult(kPage, {-1, 1, 0}, dispatcher);
        return false;
    }
    const bool isWritten = TvkPageImagePackageSave(Globals().document.secondPath, pages, dispatcher);
    // Here 1 means success, while the page messages use 0 for it. A package that could not be
    // written shows in this message, not in the return value.
    SendPreviewResult(kEnd, {isWritten, 0, 0}, dispatcher);
    return true;
}

}  // namespace kx
