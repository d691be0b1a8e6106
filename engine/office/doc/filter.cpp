/*
 * Connects a binary Word document with the word processor's model. DocFileOpen passes on the
 * password and makes the filter; load then converts the text in steps, while the other methods
 * answer from the open DocFile, which copies of the filter share.
 */
#include "engine/office/doc/filter.h"

#include "engine/common/stream/file.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/copy_storage.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace doc {

DocFilter::DocFilter(std::shared_ptr<CStream> file) : m_file(std::make_shared<DocFile>(std::move(file))) {}

// Only the open file is shared: the numbers and the converter are the copy's own, so its load
// begins at the start.
DocFilter::DocFilter(const DocFilter& other) : m_file(other.m_file), m_marksPlaces(true) {}

// Defined here because the header only declares DocToXwpConverter, and deleting it needs the whole
// type.
DocFilter::~DocFilter() = default;

bool DocFilter::load(CWpDocument& document, int32_t pageLimit) {
    if (m_isDone) return true;
    // The converter lives from the first call to the last and keeps the place between them. Later
    // calls go on with the document of the first, whatever they are given.
    if (!m_converter)
        m_converter = std::make_unique<DocToXwpConverter>(document, *m_file, *this, m_numbers, m_marksPlaces);
    m_isDone = m_converter->convertStep(pageLimit);
    if (m_isDone) m_converter.reset();
    return m_isDone;
}

Contents DocFilter::contentsInFile(const CWpDocument&) {
    return m_file->objectNumbers().empty() ? 0 : kObjects;
}

bool DocFilter::losesDamagedParts(const CWpDocument&) const { return m_file->isReadInPart; }

std::shared_ptr<CStream> DocFilter::openObject(const word::FileMark& mark) const {
    const CompoundFile& source = m_file->storage;
    const std::optional<size_t> object = m_file->findObject(mark.object);
    if (!object) return nullptr;
    CompoundFileWriter writer;
    // The object's storage becomes the root of a file of its own, so its class id has to move to
    // the root as well.
    writer.setRootClassId(source.entries()[*object].classId);
    CopyStorage(source, *object, writer, CompoundDirEntry::kRoot);
    auto file = std::make_shared<CMemStream>();
    writer.write(*file);
    file->seek(0);
    return file;
}

word::ReviewSettings DocFilter::reviewSettings() const {
    return {!m_file->dop.fRMView, m_file->dop.fRevMarking, m_file->dop.fProtEnabled};
}

DocumentProperties DocFilter::properties() const { return ReadSummaryStreams(m_file->storage); }

}  // namespace doc

std::unique_ptr<DocumentFilter> DocFileOpen(CWpDocument& document, const std::string& path,
                                            const std::string& password) {
    // Has to come before the filter, whose constructor opens the file.
    if (!password.empty()) GetDecryptionContext().setPassword(password);
    auto filter = std::make_unique<doc::DocFilter>(std::make_shared<CFile>(path, FileMode::read));
    document.m_LockPassword = RefString(filter->file().password);
    document.m_bLocked = !document.m_LockPassword.isEmpty();
    return filter;
}

}  // namespace kx
