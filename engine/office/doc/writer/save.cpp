#include "engine/office/doc/writer/save.h"

#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/office/doc/filter.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/office/doc/writer/streams.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/file_copy.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

constexpr uint8_t kWordDocumentClass[] = {0x06, 0x09, 0x02, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0x46};

const doc::DocFilter* FilterOf(const CWpDocument& document) {
    return dynamic_cast<const doc::DocFilter*>(document.m_pDocFilter.get());
}

// Its last save may have been in another format.
bool IsUnchangedDocFile(const CWpDocument& document) {
    CFile file;
    uint8_t start[8];
    return !document.m_bModified && FilterOf(document) && document.m_WorkingPath.isEmpty() &&
           file.open(Utf16ToUtf8(document.m_Name.view()), FileMode::read) &&
           file.read(start, sizeof start) == sizeof start && IsCompoundSignature(start);
}

void copySummaryInformation(const CWpDocument& document, CompoundFileWriter& writer) {
    const doc::DocFilter* filter = FilterOf(document);
    for (std::u16string_view name : {u"\5SummaryInformation", u"\5DocumentSummaryInformation"})
        if (std::unique_ptr<CStream> stream = filter ? filter->file().storage.openStream(name) : nullptr)
            writer.addStream(name, std::move(stream));
}

// The storages of embedded objects, with all that is in them. Each is named by its number.
void CopyObjects(const CWpDocument& document, const std::set<uint32_t>& objects, CompoundFileWriter& writer) {
    if (objects.empty() || !FilterOf(document)) return;
    const CompoundFile& source = FilterOf(document)->file().storage;
    std::set<std::u16string> names;
    for (const uint32_t object : objects) names.insert(u'_' + Utf8ToUtf16(std::to_string(object)));

    const std::vector<CompoundDirEntry>& entries = source.entries();
    constexpr size_t kNotCopied = CompoundDirEntry::kLost;
    std::vector<size_t> copies(entries.size(), kNotCopied);
    size_t pool = kNotCopied;
    for (size_t i = 1; i < entries.size(); ++i) {
        CompoundDirEntry entry = entries[i];
        if (entry.storage >= i) continue;
        const bool isPool = entry.storage == CompoundDirEntry::kRoot && entry.name == u"ObjectPool";
        if (isPool) pool = i;
        const bool isWanted = isPool || copies[entry.storage] != kNotCopied;
        if (!isWanted || (entry.storage == pool && !names.contains(entry.name))) continue;
        entry.storage = isPool ? CompoundDirEntry::kRoot : copies[entry.storage];
        copies[i] = writer.addEntry(
            entry, entry.kind == CompoundDirEntry::Kind::stream ? source.open(entries[i]) : nullptr);
    }
}

}  // namespace

void doc::WriteDocFile(CWpDocument& document, CStream& out) {
    DocWriterState state(document);
    collectStories(state);
    CMemStream table;
    CFile wordDocument = CFile::temporary();
    writeStreams(state, wordDocument, table);

    CompoundFileWriter writer;
    writer.setRootClassId(kWordDocumentClass);
    const auto add = [&](std::u16string_view name, CStream& data, size_t plainSize) {
        auto stream = std::make_unique<StreamRange>(Borrowed(data), 0, data.getSize());
        if (!state.protection) return writer.addStream(name, std::move(stream));
        writer.addStream(name, state.protection->decryptStream(std::move(stream), plainSize));
    };
    add(u"1Table", table, EncryptionHeader::kSize);
    add(u"WordDocument", wordDocument, Fib::kPlainSize);
    if (state.data.getSize() != 0) add(u"Data", state.data, 0);
    copySummaryInformation(document, writer);
    CopyObjects(document, state.objects, writer);
    writer.write(out);
}

void DocFileSave(CWpDocument& document, const std::string& path) {
    if (IsUnchangedDocFile(document)) return CopyFileForSave(Utf16ToUtf8(document.m_Name.view()), path);
    FileReplacement replacement(path);
    doc::WriteDocFile(document, replacement.file());
    replacement.commit();
}

}  // namespace kx
