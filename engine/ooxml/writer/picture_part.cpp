/*
 * Stores pictures in a package and finds them again by their bytes. AddPicturePart detects the
 * format, decides whether to keep or convert the picture, and writes the part; RelatePicture then
 * links it to a source part. The name depends only on the stem and the resulting extension, so
 * callers must use a different stem for each different picture.
 */
#include "engine/ooxml/writer/picture_part.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_save.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "engine/image/metafile/pict.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx {
namespace {

// PICT is not among the detected formats, so its extension and media type are given here.
constexpr PictureFormat kPict{kFormatUnknown, ".pict", {}, "image/pict"};

}  // namespace

std::string AddPicturePart(OpcWriter& package, const std::string& stem, std::span<const uint8_t> picture) {
    const ImageFormat format = DetectImageFormat(picture, picture.size());
    HeapBlock pict = format == kFormatUnknown ? PictFileOf(picture) : HeapBlock();
    const PictureFormat own =
        format == kFormatUnknown ? WebFormatOf(picture) : FactsOf(FoldImageType(format));
    const bool isKept = own.readers & kReadInPackages;
    // PICT comes first, then the picture's own format if packages may contain it, and otherwise
    // PNG. The name follows from this choice alone, so a part that exists already costs no
    // conversion.
    const PictureFormat type = pict ? kPict : isKept ? own : FactsOf(kFormatPng);
    const std::string part = stem + std::string(type.partExtension());
    if (!package.hasPart(part)) {
        HeapBlock bytes = pict     ? std::move(pict)
                          : isKept ? UnpackPicture(picture, format)
                                   : ConvertToPng(picture);
        // Checked before the part is opened, so a picture that cannot be converted leaves no empty
        // part behind.
        if (bytes.span().empty()) return {};
        if (type.format == kFormatWmf) bytes = WithPlaceableHeader(std::move(bytes));
        package.openPart(part, std::string(type.mediaType)).write(bytes.span().data(), bytes.span().size());
    }
    return part;
}

std::string RelatePicture(OpcWriter& package, const std::string& source, const std::string& stem,
                          std::span<const uint8_t> picture) {
    const std::string part = AddPicturePart(package, stem, picture);
    return part.empty() ? part : package.relate(source, OfficeRelationshipType("image"), part);
}

// The size is compared first, so only items of equal size are unpacked. Damaged data ends the
// whole search, with the same empty result as no match.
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
