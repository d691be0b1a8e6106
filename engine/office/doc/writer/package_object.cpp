/*
 * Finds the embedded object that a picture previews, and writes it as a storage of a compound
 * file. The search goes from the frame to its picture source, then over a relationship of the
 * object's part to the package item, whose bytes are held in memory. The first bytes of the data
 * decide how it is written: a compound file is copied with its entries, and other data becomes one
 * stream.
 */
#include "engine/office/doc/writer/package_object.h"

#include <algorithm>
#include <array>

#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/copy_storage.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx::doc {

namespace {

// The class ids of programs whose documents are packages.
struct ObjectClass {
    std::string_view programId;
    std::array<uint8_t, 16> id;
};
constexpr ObjectClass kPackageClasses[] = {
    {"Excel.Sheet.12", {0x30, 0x08, 0x02, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0x46}},
    {"Word.Document.12",
     {0x9B, 0x4C, 0x75, 0xF4, 0xF5, 0x64, 0x40, 0x4B, 0x8A, 0xF4, 0x67, 0x97, 0x32, 0xAC, 0x06, 0x07}},
    {"PowerPoint.Show.12",
     {0xF4, 0x55, 0x4F, 0xCF, 0x87, 0x8F, 0x47, 0x4D, 0x80, 0xBB, 0x58, 0x08, 0x16, 0x4B, 0xB3, 0xF8}}};

}  // namespace

std::optional<PackageObject> FindPackageObject(CFrame& picture) {
    const auto* frame = AsPictureFrame(&picture);
    const auto* preview = frame ? dynamic_cast<const OpcImageSource*>(frame->getPictureSource()) : nullptr;
    const EmbeddedObject* object = preview ? preview->object() : nullptr;
    if (!object) return {};
    OpcPackage& package = *preview->getPackage();
    // An external relationship has no item in the package, so such an object counts as not found,
    // like one whose target is missing.
    const OpcRelationship* link = package.relationshipsOf(object->part).findById(object->id);
    if (!link || link->isExternal || !package.hasItem(link->target)) return {};
    return PackageObject{object->programId,
                         std::make_shared<CMemStream>(package.openItem(link->target)->readRest())};
}

// It is a compound file, or a package, which is stored as a stream in one.
void WritePackageObject(const PackageObject& object, CompoundFileWriter& writer, CompoundDirEntry storage) {
    uint8_t start[8]{};
    object.data->read(start, sizeof start);
    // The test has moved the position, and the signature belongs to what is stored.
    object.data->seek(0);
    if (IsCompoundSignature(start)) {
        const CompoundFile file(object.data);
        // The new storage stands for the root of the inner file, so it takes the class id of that
        // root.
        storage.classId = file.entries()[CompoundDirEntry::kRoot].classId;
        return CopyStorage(file, CompoundDirEntry::kRoot, writer, writer.addEntry(storage));
    }
    const ObjectClass* known = std::ranges::find(kPackageClasses, object.programId, &ObjectClass::programId);
    // A program id that is not in the table leaves the class id as the caller gave it.
    if (known != std::end(kPackageClasses)) storage.classId = known->id;
    const size_t place = writer.addEntry(storage);
    writer.addEntry({.name = u"Package", .storage = place}, object.data);
}

}  // namespace kx::doc
