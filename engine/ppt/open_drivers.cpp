/*
 * Chooses the reader for a presentation by what the file holds. The path is first tried as a
 * compound file. One without an encrypted package goes to PptReader, and in the other cases path
 * and password go on to the pptx route. DamagedData thrown while a loader is constructed leaves as
 * an EngineError with kErrorDamagedPresentation.
 */
#include "engine/ppt/open_drivers.h"

#include "engine/common/errors.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/storage/compound_file.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/pptx_reader/loader.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/viewer/memo/document_reader.h"

namespace kx::ppt {

namespace {

// An encrypted package is also a compound file.
std::unique_ptr<CompoundFile> OpenDocumentCompoundFile(const std::string& path) {
    try {
        auto file = std::make_unique<CompoundFile>(path);
        // Null for an encrypted package, so that the caller takes the pptx route, which is handed
        // the password.
        return file->openStream(u"EncryptedPackage") ? nullptr : std::move(file);
    } catch (const EngineError& error) {
        if (error.code() != kErrorCannotOpen && error.code() != kErrorUnknownFileKind) throw;
        return nullptr;
    }
}

// The try block covers the construction of the loader. Its argument is evaluated before, so errors
// from opening a pptx package pass unchanged.
template <typename Loader, typename Container>
std::unique_ptr<PresentationLoader> ReadDocument(Container&& container) try {
    return std::make_unique<Loader>(std::forward<Container>(container));
} catch (const DamagedData& damage) {
    throw EngineError(kErrorDamagedPresentation, damage.what());
}

OpenedPresentation PptDocumentOpen(const CompoundFile& file, const std::string& password) {
    if (!HoldsPresentation(file)) throw DamagedData("no presentation");
    // PptReader is not given the password, so it has to be in the context before the reader is
    // constructed.
    if (!password.empty()) GetDecryptionContext().setPassword(password);
    return {DocumentType::ppt, ReadDocument<PptReader>(file)};
}

OpenedPresentation PptxDocumentOpen(const DocumentFile& file) {
    return {DocumentType::pptx, ReadDocument<pptx::PptxLoader>(pptx::PptxPackageOpen(file))};
}

}  // namespace

OpenedPresentation OpenPresentation(const std::string& path, const std::string& password) {
    const std::unique_ptr<CompoundFile> file = OpenDocumentCompoundFile(path);
    return file ? PptDocumentOpen(*file, password) : PptxDocumentOpen({path, password, FileFormat::pptx});
}

}  // namespace kx::ppt
