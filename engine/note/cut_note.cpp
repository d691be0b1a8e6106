/*
 * Rebuilds a usable package from what can still be read of a cut archive. The readable parts are
 * copied into a new package, the links of the main part are taken over where they survived, and
 * missing ones are added again by part name. The result is written to a temporary file and opened
 * from there.
 */
#include "engine/note/cut_note.h"

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/note/format/note_names.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx::note {

namespace {

constexpr NotePart kSideParts[] = {kFontPart,     kStylesPart, kSettingsPart,  kNumberingPart,
                                   kBookmarkPart, kFieldPart,  kFootnotesPart, kEndnotesPart};

void CopyUpToDamage(CStream& from, CStream& to) {
    uint8_t piece[4096];
    // What was written before the damage stays in the new part, so a part cut in the middle keeps
    // its beginning.
    try {
        while (const size_t count = from.read(piece, sizeof piece)) to.write(piece, count);
    } catch (const DamagedData&) {
        NoteCaughtError("cut note");
    }
}

}  // namespace

std::shared_ptr<OpcPackage> OpenCutNote(const std::string& path, const std::string& password) {
    const ZipReader file = ZipReader::ofCutArchive(std::make_shared<CFile>(path, FileMode::read), password);
    const bool isLocked = IsEncrypted(file.items());
    if (isLocked && password.empty()) throw EngineError(kErrorPasswordNeeded);
    OpcWriter package;
    OpcRelationshipList& links = package.linksOf(kMainPart.name);
    for (const ZipItem& item : file.items()) {
        const std::unique_ptr<CStream> contents = file.open(item);
        // The main part's links are parsed into the writer's own list instead of being copied, so
        // that more can be added below. The package's top-level links are skipped and made anew.
        // If a name occurs twice, the first part is kept.
        if (item.name == getRelationshipPartUri(kMainPart.name))
            SaxParseStream(*contents, {&links});
        else if (item.name != getRelationshipPartUri("") && !item.isDirectory && !package.hasPart(item.name))
            CopyUpToDamage(*contents, package.openPart(item.name, "application/octet-stream"));
    }
    if (!package.hasPart(kMainPart.name)) return nullptr;

    // The lists of links are the last parts of the file.
    package.relate("", OfficeRelationshipType(kMainPart.relationship), kMainPart.name);
    if (package.hasPart(kMasterPart.name)) package.relate("", kMasterRelationshipType, kMasterPart.name);
    if (!package.hasPart(kSettingsPart.name))
        XmlWriter(package.openPart(kSettingsPart.name, "application/xml"), kSettingsPart.root).write();
    for (const NotePart& part : kSideParts) {
        const std::string type = OfficeRelationshipType(part.relationship);
        // A link that survived is not added a second time.
        if (package.hasPart(part.name) && !links.findFirstByType(type))
            package.relate(kMainPart.name, type, part.name);
    }
    const auto archive = std::make_shared<CFile>(CFile::temporary());
    package.write(*archive);
    // Writing leaves the position at the end, and the package has to be read from the start.
    archive->seek(0);
    auto rest = std::make_shared<OpcPackage>(archive);
    if (isLocked) rest->setProtection(Utf8ToUtf16(password));
    return rest;
}

}  // namespace kx::note
