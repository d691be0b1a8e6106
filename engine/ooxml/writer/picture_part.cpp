#include "engine/ooxml/writer/picture_part.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_save.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "engine/image/metafile/pict.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx {
namespace {

struct MediaType {
    ImageFormat format;
    const char* extension;
    const char* contentType;
};
constexpr MediaType kMediaTypes[] = {
    {kFormatPng, ".png", "image/png"},   {kFormatJpeg, ".jpeg", "image/jpeg"},
    {kFormatGif, ".gif", "image/gif"},   {kFormatTiff, ".tiff", "image/tiff"},
    {kFormatWmf, ".wmf", "image/x-wmf"}, {kFormatEmf, ".emf", "image/x-emf"},
};
constexpr MediaType kPict{kFormatUnknown, ".pict", "image/pict"};

}  // namespace

std::string AddPicturePart(OpcWriter& package, const std::string& stem, std::span<const uint8_t> picture) {
    const ImageFormat format = DetectImageFormat(picture, picture.size());
    HeapBlock pict = format == kFormatUnknown ? PictFileOf(picture) : HeapBlock();
    const MediaType* kept = std::ranges::find(kMediaTypes, FoldImageType(format), &MediaType::format);
    const MediaType& type = pict ? kPict : kept != std::end(kMediaTypes) ? *kept : kMediaTypes[0];
    const std::string part = stem + type.extension;
    if (!package.hasPart(part)) {
        HeapBlock bytes = pict            ? std::move(pict)
                          : &type == kept ? UnpackPicture(picture, format)
                                          : ConvertToPng(picture);
        if (bytes.span().empty()) return {};
        if (type.format == kFormatWmf) bytes = WithPlaceableHeader(std::move(bytes));
        package.openPart(part, type.contentType).write(bytes.span().data(), bytes.span().size());
    }
    return part;
}

std::string RelatePicture(OpcWriter& package, const std::string& source, const std::string& stem,
                          std::span<const uint8_t> picture) {
    const std::string part = AddPicturePart(package, stem, picture);
    return part.empty() ? part : package.relate(source, OfficeRelationshipType("image"), part);
}

std::string FindPicturePart(const OpcPackage& package, std::span<const uint8_t> picture) try {
    for (const ZipItem& item : package.itemRecords())
        if (item.size == picture.size() &&
            std::ranges::equal(package.openItem(item.name)->readRest().span(), picture))
            return item.name;
    return {};
} catch (const DamagedData&) {
    NoteCaughtError("picture");
    return {};
}

}  // namespace kx
