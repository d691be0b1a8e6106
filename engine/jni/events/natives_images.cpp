// Inserting pictures, signatures and videos. The request has its own copy of the pixels, because it may be
// executed after the native has returned.

#include "engine/api/protocol/events_objects.h"
#include "engine/jni/events/post.h"
#include "engine/jni/java_bitmap.h"

namespace kx {
namespace {

using Path = std::optional<std::string>;

// A path takes precedence over a bitmap. No value if the bitmap cannot be read.
std::optional<ImageEvent> ImageOf(const Path& path, JavaBitmap bitmap, int32_t width, int32_t height) {
    if (path) return ImageEvent{.path = *path};
    std::optional<ImageEvent> image = CopyOutOfBitmap(bitmap);
    if (image) {
        image->width = width;
        image->height = height;
    }
    return image;
}

void IImageInsert(const Path& path, JavaBitmap bitmap, int32_t width, int32_t height, bool replace,
                  ImageEvent::Target target, uint16_t objectType, int32_t page, bool masterPage,
                  const std::string& videoPath, int32_t backgroundIndex, bool atPoint, Coordinate x,
                  Coordinate y) {
    std::optional<ImageEvent> image = ImageOf(path, bitmap, width, height);
    if (!image) return;
    image->replace = replace;
    image->target = target;
    image->objectType = objectType;
    image->page = page;
    image->masterPage = masterPage;
    image->videoPath = videoPath;
    image->backgroundIndex = backgroundIndex;
    image->atPoint = atPoint;
    image->point = {x, y};
    Post(EventCode::insertImage, std::move(*image));
}

void ISignatureImageInsert(const Path& path, JavaBitmap bitmap, int32_t width, int32_t height, bool replace,
                           ImageEvent::Target target, int32_t objectId) {
    constexpr uint16_t kSignatureImage = 5;
    std::optional<ImageEvent> image = ImageOf(path, bitmap, width, height);
    if (!image) return;
    image->replace = replace;
    image->target = target;
    image->objectType = kSignatureImage;
    image->objectId = objectId;
    Post(EventCode::insertSignature, std::move(*image));
}

// The bytes are those of a picture file, which contains the size.
void IRawImageInsert(std::optional<std::vector<uint8_t>> file, int32_t /*width*/, int32_t /*height*/,
                     ImageEvent::Target target, uint16_t objectType, int32_t page, bool masterPage,
                     const std::string& videoPath) {
    if (!file) return;
    Post(EventCode::insertImage, ImageEvent{.data = std::move(*file),
                                            .target = target,
                                            .objectType = objectType,
                                            .page = page,
                                            .masterPage = masterPage,
                                            .videoPath = videoPath});
}

}  // namespace

void AddImageNatives(NativeTable& natives) {
    natives.add<IImageInsert>("IImageInsert");
    natives.add<IRawImageInsert>("IRawImageInsert");
    natives.add<ISignatureImageInsert>("ISignatureImageInsert");
    natives.add<PostNumber<EventCode::deleteSignature>>("ISignatureImageDelete");
}

}  // namespace kx
