/*
 * Turns pictures into media parts of the package and returns their names, with three maps that
 * keep one picture from being added again. A frame goes to takeOver first, which copies the
 * original bytes out of the package that it came from. Failing that, its source or pooled image is
 * looked up by address, and at the first meeting it is converted, encoded or drawn. Whatever
 * becomes an ExportedPicture is then looked up by its id, so equal ids share a part.
 */
#include "engine/note/writer/note_pictures.h"

#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/note/writer/note_package.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx::note {

// After which the part is called.
static std::string PathOf(const CPictureFrame& frame) {
    const PictureSource* source = frame.getPictureSource();
    // The frame's own path wins over the name of its source.
    std::string path =
        Utf16ToUtf8(frame.m_strPicturePath.isEmpty() && source ? source->getName() : frame.m_strPicturePath);
    return path.empty() ? "image" : path;
}

std::string NotePictures::store(const ExportedPicture& picture, const std::string& path) {
    // The name is filled in through this reference. An empty one counts as not stored yet, so the
    // next call with this id tries again.
    std::string& part = m_byContent[picture.id];
    CMemStream bytes(picture.bytes.span());
    if (part.empty()) part = m_package.addMedia(path, bytes, picture.format);
    return part;
}

std::string NotePictures::store(const SharedBytes& encoded, const std::string& path) {
    if (const auto picture = ConvertPictureForExport(encoded, PictureStore::package))
        return store(*picture, path);
    CMemStream bytes(encoded.span());
    return m_package.addMedia(path, bytes);
}

std::string NotePictures::store(CPictureData& picture, const std::string& path) {
    if (const SharedBytes encoded = picture.getEncodedData()) return store(encoded, path);
    const std::optional<ExportedPicture> pixels = PixelsToPngPicture(picture.bitmap);
    return pixels ? store(*pixels, path) : std::string();
}

std::string NotePictures::storeSource(CPictureFrame& frame, const std::string& path) {
    // The frame must have a source, which the calling overload has checked.
    if (const SharedBytes encoded = frame.getPictureSource()->getData()) return store(encoded, path);
    const std::optional<ExportedPicture> pixels = DrawPictureObject(frame);
    return pixels ? store(*pixels, path) : std::string();
}

std::string NotePictures::store(CPictureFrame& frame, const ExportedPicture* exported) {
    if (std::string part = takeOver(frame); !part.empty()) return part;
    const PictureSource* source = frame.getPictureSource();
    if (!source && !frame.getImage()) return {};
    // Frames that share a source or a pooled image share this entry. An empty result is kept too,
    // so a picture that could not be stored is not tried again for the next frame.
    const auto [entry, isNew] =
        m_byHolder.try_emplace(source ? static_cast<const void*>(source) : frame.getImage().get());
    if (!isNew) return entry->second;
    const std::string path = PathOf(frame);
    return entry->second = exported ? store(*exported, path)
                           : source ? storeSource(frame, path)
                                    : store(*frame.getImage()->m_pPicture, path);
}

// None for a picture that is damaged at its start.
static std::optional<ImageFormat> FormatOf(CStream& picture) {
    try {
        return DetectImageFormat(picture);
    } catch (const DamagedData&) {
        // Detection may have read some bytes already, and the copy must begin at the first one.
        picture.seek(0);
        return {};
    }
}

std::string NotePictures::takeOver(const CPictureFrame& frame) {
    const PictureSource* source = frame.getPictureSource();
    const OpcPackage* package = source ? source->getPackage() : nullptr;
    const std::string original = package ? Utf16ToUtf8(source->getName()) : "";
    if (!package || !package->hasItem(original)) return {};
    // The first frame to ask decides the name of the part; later frames get the same answer, even
    // if it is empty.
    const auto [entry, isNew] = m_copies.try_emplace({package, PartKey(original)});
    std::string& part = entry->second;
    if (!isNew) return part;
    try {
        const std::unique_ptr<CStream> bytes = package->openItem(original);
        const std::optional<ImageFormat> format = FormatOf(*bytes);
        if (!format) m_package.noteDamage("the head of a picture");
        // A damaged head does not prevent the copy, which is then made with an unknown format. A
        // known format must be readable in packages and must fold to itself.
        const bool isCarried =
            !format || (FactsOf(*format).readers & kReadInPackages && FoldImageType(*format) == *format);
        if (isCarried)
            part = m_package.addMedia(PathOf(frame), *bytes, format.value_or(kFormatUnknown));
        else
            bytes->seek(bytes->getSize());  // what damage has made unreadable has no known format, either
    } catch (const DamagedData&) {
        // The name is still empty here, so store() goes on to the frame's source or image.
        m_package.noteDamage("a picture");
    }
    return part;
}

}  // namespace kx::note
