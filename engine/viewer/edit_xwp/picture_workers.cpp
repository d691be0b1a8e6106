// Worker functions for pictures: inserting, replacing, signatures, and pictures of whole pages.

#include <algorithm>
#include <cstring>

#include "engine/common/text/utf8.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/edit_xwp/editor_status.h"
#include "engine/viewer/open/request_picture.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/object/placeholders.h"

namespace kx {

namespace {

// ---- The picture of a request

bool HasPicture(const ImageEvent& image) { return !image.path.empty() || !image.data.empty(); }

// Null when it cannot be read.
std::unique_ptr<CPictureData> PictureOf(const ImageEvent& image) {
    // A path wins over data in the same request; the data is not tried if the file at the path
    // cannot be loaded.
    if (!image.path.empty()) return LoadPictureFile(image.path);
    const SharedBytes file = PictureFileOf(image);
    return file ? std::make_unique<CPictureData>(file) : nullptr;
}

// ---- The target frame

void NameSource(CFrame& frame, const ImageEvent& image) {
    // Clip art keeps only its file name: in "art/sun.png" the last separator is at 3, so the name
    // starts at 4 and "sun.png" stays. Without a separator, npos + 1 wraps to 0 and the whole path
    // is kept, as for other types.
    const size_t name = image.objectType == kClipArtObject ? image.path.find_last_of("/\\") + 1 : 0;
    if (CPictureFrame* picture = AsPictureFrame(&frame))
        picture->m_strPicturePath = std::u16string_view(Utf8ToUtf16(image.path.substr(name)));
    if (image.objectType == kVideoObject && !image.videoPath.empty())
        frame.attachVideo(std::u16string_view(Utf8ToUtf16(image.videoPath)));
}

bool InsertNew(TextView& view, const ImageEvent& image) {
    constexpr int32_t kLongestSide = 100'000;  // pixels
    // The limits apply to the pixels, before the conversion, so a negative side counts as 0 and a
    // huge one cannot overflow the twips.
    PicturePlace place{
        .size = {PixelsToTwips(std::clamp(image.width, 0, kLongestSide), view.engine.m_nResX, 100),
                 PixelsToTwips(std::clamp(image.height, 0, kLongestSide), view.engine.m_nResY, 100)}};
    if (image.atPoint) place.centre = image.point;
    CFrame* frame = insertPicture(view.document, PictureOf(image), place);
    if (!frame) return false;
    // Type and source are not part of the place, so they are set on the finished frame, before it
    // is shown.
    frame->m_nNoteObjType = image.objectType;
    NameSource(*frame, image);
    showFrame(view.document, *frame);
    return true;
}

// The frame with this id, or the only selected frame if there is no id.
CFrame* TargetOf(CWpDocument& document, int32_t id) {
    if (id > 0) return findLastingFrame(document, id);
    // An id of 0 or less counts as none. With several frames selected the target would be
    // ambiguous, so that gives null just as an empty selection does.
    return document.m_ObjectSelection.getCount() == 1 ? document.m_ObjectSelection.getFirstFrame() : nullptr;
}

// Without a frame the picture is not even loaded, and without a readable picture the old one
// stays. The source is named on the frame that replacePicture returns, not on the one passed in,
// and true means that there was such a frame.
bool XwpReplaceFramePicture(CWpDocument& document, CFrame* frame, const ImageEvent& image) {
    std::unique_ptr<CPictureData> picture = frame ? PictureOf(image) : nullptr;
    frame = picture ? replacePicture(document, *frame, std::move(picture)) : nullptr;
    if (frame) NameSource(*frame, image);
    return frame;
}

bool SetOnPage(TextView& view, const ImageEvent& image) {
    CWpDocument& document = view.document;
    // The master page wins over a page number, and a number of 0 or less means the current page.
    CPage* page = image.masterPage ? document.m_MasterPages.getPage(1)
                  : image.page > 0 ? document.m_Pages.getPage(image.page)
                                   : view.engine.getCurrentPage();
    std::unique_ptr<CPictureData> picture = PictureOf(image);
    // A null picture is passed on only if the request named none. One that was named but cannot be
    // read stops here, so that a failed read is not taken for a request without a picture.
    if (!page || (!picture && HasPicture(image))) return false;
    view.engine.purgeFarPageCaches();
    const PageLayer layer =
        image.target == ImageEvent::Target::pageBackground ? PageLayer::background : PageLayer::overlay;
    return setPagePicture(document, *page, layer, std::move(picture), image.objectType,
                          image.backgroundIndex);
}

}  // namespace

int32_t XwpInsertPicture(EngineContext& context, const ImageEvent& image) {
    using enum ImageEvent::Target;
    TextView view(context);
    view.engine.purgeFarPageCaches(CCmdEngine::Purge::always);  // a photo may need much memory
    bool isDone = false;
    if (image.target == pageBackground || image.target == pageForeground) {
        // Page layers come first, since they need no frame. With the replace flag, a tapped
        // placeholder still leads to InsertNew; only the target byId goes to the replacement
        // regardless of placeholders.
        isDone = SetOnPage(view, image);
    } else if (image.target == byId || (image.replace && !findTappedPlaceholder(view.document))) {
        // Another kind of frame becomes null here, which makes the replacement fail instead of
        // changing that frame.
        isDone = XwpReplaceFramePicture(view.document,
                                        AsPictureFrame(TargetOf(view.document, image.objectId)), image);
    } else {
        isDone = InsertNew(view, image);
    }
    UpdateEditorStatus(view.document);
    return isDone;
}

int32_t XwpInsertSignature(EngineContext& context, const ImageEvent& image) {
    TextView view(context);
    // With neither an id nor the replace flag this is an ordinary insertion. Otherwise the frame
    // goes on without the test for a picture frame that XwpInsertPicture makes, and a tapped
    // placeholder plays no part.
    if (image.objectId <= 0 && !image.replace) return XwpInsertPicture(context, image);
    return XwpReplaceFramePicture(view.document, TargetOf(view.document, image.objectId), image);
}

int32_t XwpDeleteSignature(EngineContext& context, const NumberEvent& id) {
    TextView view(context);
    CFrame* frame = TargetOf(view.document, id.value);
    // The null picture stands for no picture at all. With an id of 0 or less this acts on the
    // single selected frame, and the result is 0 if there is none.
    return frame && replacePicture(view.document, *frame, nullptr);
}

}  // namespace kx
