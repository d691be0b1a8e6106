#include "engine/viewer/open/picture_reader.h"

#include "engine/common/errors.h"
#include "engine/common/file.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"

namespace kx {

namespace {

constexpr int32_t kTwipsPerPixel = 15;
constexpr int32_t kLargestSide = 1 << 20;  // pixels

// The picture is decoded when it is drawn, at the size that is needed then.
class PictureReader : public DocumentReader {
public:
    PictureReader(SharedBytes data, const ImageInfo& info) : m_data(std::move(data)), m_info(info) {}

    int32_t pageCount() override { return 1; }
    std::unique_ptr<MemoPage> readPage(int32_t, MemoObject&) override {
        constexpr int16_t kPictureFrame = 75;

        auto page = std::make_unique<MemoPage>();
        page->m_Header.m_nExtentX = m_info.width * kTwipsPerPixel;
        page->m_Header.m_nExtentY = m_info.height * kTwipsPerPixel;
        page->addPicture().setSourceRecord(
            {.data = m_data, .transparentColor = m_info.transparentColor, .standsUpright = true});
        auto& frame = page->addItem<MemoShape>();
        frame.m_Rect = {0, 0, page->m_Header.m_nExtentX, page->m_Header.m_nExtentY};
        frame.m_nShapeType = kPictureFrame;
        frame.addAttribute(MemoShapePicture{.picture = 0, .isFill = false});
        return page;
    }

private:
    SharedBytes m_data;
    ImageInfo m_info;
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
