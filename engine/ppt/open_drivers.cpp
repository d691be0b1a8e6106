#include "engine/ppt/open_drivers.h"

#include "engine/common/errors.h"
#include "engine/office/storage/compound_file.h"
#include "engine/ooxml/pptx_reader/loader.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/viewer/memo/document_reader.h"

namespace kx::ppt {

namespace {

// A protected package is a compound file too.
std::unique_ptr<CompoundFile> OpenBinaryFile(const std::string& path) {
    try {
        auto file = std::make_unique<CompoundFile>(path);
        return file->openStream(u"EncryptedPackage") ? nullptr : std::move(file);
    } catch (const EngineError& error) {
        if (error.code() != kErrorCannotOpen && error.code() != kErrorUnknownFileKind) throw;
        return nullptr;
    }
}

}  // namespace

OpenedPresentation OpenPresentation(const std::string& path, const std::string& password) {
    if (const std::unique_ptr<CompoundFile> file = OpenBinaryFile(path))
        return {DocumentType::ppt, std::make_unique<PptReader>(*file)};
    return {DocumentType::pptx,
            std::make_unique<pptx::PptxLoader>(DocumentFile{path, password, FileFormat::pptx})};
}

}  // namespace kx::ppt
