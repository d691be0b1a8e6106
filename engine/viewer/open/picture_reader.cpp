#include "engine/viewer/open/picture_reader.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/stream/file.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"

namespace kx {

namespace {

constexpr int32_t kTwipsPerPixel = 15;
constexpr int32_t kLargestSide = 1 << 20;  // pixels

std::unique_ptr<MemoPage> MakePage(const SharedBytes& data, const ImageInfo& info) {
    constexpr int16_t kPictureFrame = 75;

    auto page = std::make_unique<MemoPage>();
    page->m_Header.m_nExtentX = info.width * kTwipsPerPixel;
    page->m_Header.m_nExtentY = info.height * kTwipsPerPixel;
    page->addPicture().setSourceRecord(
        {.data = data, .transparentColor = info.transparentColor, .standsUpright = true});
    auto& frame = page->addItem<MemoShape>();
    frame.m_Rect = {0, 0, page->m_Header.m_nExtentX, page->m_Header.m_nExtentY};
    frame.m_nShapeType = kPictureFrame;
    frame.addAttribute(MemoShapePicture{.picture = 0, .isFill = false});
    return page;
}

// Decodes the picture when it is opened, because the data may be damaged even if the header is valid, and a
// failure while drawing would leave a white page. The pixels are as wide as the screen, and are used for the
// first view.
void DecodeOrThrow(EngineBitmap& picture, const ImageInfo& info) {
    const int32_t width = std::clamp(GetScreenWidth(), 1, info.width);
    const PixelSize size{width, std::max(MulDivRound(info.height, width, info.width), 1)};
    EngineBitmap shown;
    if (preparePictureBitmap(picture, size, {}, shown)) return;
    if (picture.status() == kBitmapNoMemory)
        throw EngineError(kErrorOutOfMemory, "no room to decode the picture");
    throw DamagedData("a picture that cannot be decoded");
}

// Later views decode the picture again, at the size that they need.
class PictureReader : public DocumentReader {
public:
    PictureReader(SharedBytes data, const ImageInfo& info)
        : m_data(std::move(data)), m_info(info), m_decodedPage(MakePage(m_data, info)) {
        DecodeOrThrow(*m_decodedPage->getPicture(0), info);
    }

    int32_t pageCount() override { return 1; }
    std::unique_ptr<MemoPage> readPage(int32_t, MemoObject&) override {
        return m_decodedPage ? std::move(m_decodedPage) : MakePage(m_data, m_info);
    }

private:
    SharedBytes m_data;
    ImageInfo m_info;
    std::unique_ptr<MemoPage> m_decodedPage;  // until it is first requested
};

}  // namespace

std::unique_ptr<DocumentReader> OpenPictureReader(const DocumentFile& file, MemoObject&) {
    const SharedBytes data(CFile(file.path, FileMode::read).readRest());
    ImageInfo info;
    if (!GetImageInfo(data.span(), info)) throw DamagedData("a picture that cannot be decoded");
    if (std::min(info.width, info.height) < 1 || std::max(info.width, info.height) > kLargestSide)
        throw DamagedData("a picture without a sensible size");
    info.turnUpright();
    return std::make_unique<PictureReader>(data, info);
}

std::optional<ImageInfo> GetImageDocumentInfo(const PageView& view) {
    ImageInfo info;
    const EngineBitmap* picture =
        view.engineKind == EngineKind::picture && view.page ? view.page->getPicture(0) : nullptr;
    return picture && picture->getSourceInfo(info) ? std::optional(info) : std::nullopt;
}

}  // namespace kx
