/*
 * Saves a document in one of three ways. An unchanged DOC file is copied; otherwise the file that
 * the document came from is updated, and if UpdateSource gives null, the streams are written anew
 * from the model. Both of the latter fill a SavedStreams, whose state also has the encryption and
 * the objects to embed. WriteDocFile then puts the streams into a compound file, followed by what
 * is kept from the old file and by the object pool.
 */
#include "engine/office/doc/writer/save.h"

#include <algorithm>
#include <new>

#include "engine/common/stream/file.h"
#include "engine/office/doc/filter.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/update/file_update.h"
#include "engine/office/doc/writer/collect_stories.h"
#include "engine/office/doc/writer/streams.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/copy_storage.h"
#include "engine/office/storage/edited_summary.h"
#include "engine/office/storage/file_copy.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

constexpr uint8_t kWordDocumentClass[] = {0x06, 0x09, 0x02, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0x46};

const doc::DocFilter* FilterOf(const CWpDocument& document) {
    // Null without a filter as well as with the filter of another format, so a result also tells
    // that m_pDocFilter is set.
    return dynamic_cast<const doc::DocFilter*>(document.m_pDocFilter.get());
}

// The last save may have been in another format, and a package with a password is a compound file too.
bool IsUnchangedDocFile(const CWpDocument& document) try {
    // FilterOf has to stand before the uses of m_pDocFilter, which may be null.
    return !document.m_bModified && FilterOf(document) && document.m_WorkingPath.isEmpty() &&
           document.m_pDocFilter->file.isOnDisk() &&
           CompoundFile(document.m_pDocFilter->file.path()).openStream(u"WordDocument");
} catch (const EngineError&) {  // it is a plain package
    NoteCaughtError("search for an unchanged DOC file");
    return false;
}

// What else a DOC file has stays as it is, such as its properties and macros; but a signature holds no more.
void AddRest(const CWpDocument& document, CompoundFileWriter& writer) {
    // Most of these are written elsewhere in the save, so a copy would double them. The new file
    // has its table in 1Table, where an old 0Table would be a leftover.
    constexpr std::u16string_view kOthers[] = {u"WordDocument", u"0Table",      u"1Table",        u"Data",
                                               u"ObjectPool",   u"_signatures", u"_xmlsignatures"};
    if (const doc::DocFilter* filter = FilterOf(document)) {
        const CompoundFile& file = filter->file().storage;
        const std::vector<CompoundDirEntry>& entries = file.entries();
        for (size_t index = 1; index < entries.size(); ++index) {
            const CompoundDirEntry& entry = entries[index];
            const auto isSame = [&](std::u16string_view name) { return IsSameEntryName(name, entry.name); };
            // Entries deeper in the tree are skipped here because CopyStorage brings them along
            // with the storage that contains them.
            if (entry.storage != CompoundDirEntry::kRoot || std::ranges::any_of(kOthers, isSame)) continue;
            if (entry.kind == CompoundDirEntry::Kind::stream)
                writer.addEntry(entry, openForEdited(file, entry));
            else
                CopyStorage(file, index, writer, writer.addEntry(entry));
        }
        return;
    }
    AddSummaryStreams(document.m_pDocFilter ? document.m_pDocFilter->properties() : DocumentProperties(),
                      writer);
}

void AddObjects(const doc::DocWriterState& state, CompoundFileWriter& writer) {
    // Without objects the file gets no pool at all, rather than an empty one.
    if (state.objects.empty() && state.packageObjects.empty()) return;
    using Kind = CompoundDirEntry::Kind;
    const size_t pool = writer.addEntry({.name = std::u16string(doc::kObjectPool), .kind = Kind::storage});
    for (const uint32_t number : state.objects) {
        // These numbers name storages in the old DOC file, so a state that has them needs a
        // document with a DocFilter. Package objects come from memory and do not.
        const doc::DocFile& file = FilterOf(state.document)->file();
        const std::optional<size_t> found = file.findObject(number);
        if (!found) continue;
        CompoundDirEntry storage = file.storage.entries()[*found];
        // The entry still refers to its parent in the old file, which means nothing in the new
        // one.
        storage.storage = pool;
        CopyStorage(file.storage, *found, writer, writer.addEntry(storage));
    }
    for (const auto& [number, object] : state.packageObjects)
        WritePackageObject(object, writer,
                           {.name = doc::ObjectStorageName(number), .kind = Kind::storage, .storage = pool});
}

struct SavedStreams {
    explicit SavedStreams(CWpDocument& document, const doc::FileNumbers* numbers = nullptr)
        : state(document, numbers) {}

    doc::DocWriterState state;
    CFile wordDocument = CFile::temporary();
    CMemStream table;
    std::shared_ptr<CStream> data;  // null for none
};

// Null for a document that must be written anew.
std::unique_ptr<SavedStreams> UpdateSource(CWpDocument& document) try {
    const doc::DocFilter* filter = FilterOf(document);
    if (!filter) return nullptr;
    // The file's own document is loaded beside the user's. If memory does not suffice, only the update fails.
    const SpareEngine spare;
    auto saved = std::make_unique<SavedStreams>(document, &filter->numbers());
    auto data = std::make_shared<CFile>(CFile::temporary());
    // On failure the partly filled state is thrown away with the streams, and WriteAnew starts
    // from a fresh one.
    if (!doc::UpdateFile(*filter, saved->state, saved->wordDocument, saved->table, *data)) return nullptr;
    if (data->getSize() != 0) saved->data = std::move(data);
    return saved;
} catch (const EngineError& error) {
    // A full disk will do for a later save. What only the file has would be lost.
    if (error.code() == kErrorCannotWriteFile || error.code() == kErrorCannotCreateFile) throw;
    NoteCaughtError("update of a DOC file");
    return nullptr;
} catch (const std::bad_alloc&) {
    NoteCaughtError("update of a DOC file");
    return nullptr;
}

std::unique_ptr<SavedStreams> WriteAnew(CWpDocument& document) {
    // The state gets no numbers of an old file here, which writeHeaderStories takes as the sign of
    // a new file.
    auto saved = std::make_unique<SavedStreams>(document);
    doc::DocWriterState& state = saved->state;
    state.dop.snapsToGridInTables = SnapsToGridInTables(document);
    state.dop.addsParagraphSpaces = document.m_bAddsSpaces;
    state.dop.fRMView = false;  // other formats are shown as if their tracked changes were accepted
    if (const doc::DocFilter* filter = FilterOf(document)) {
        const doc::Dop& own = filter->file().dop;
        // The settings of an existing DOC file win over the values set above, so this has to come
        // after them.
        for (bool doc::Dop::*setting : {&doc::Dop::fRMView, &doc::Dop::fRevMarking, &doc::Dop::fAutoHyphen,
                                        &doc::Dop::fProtEnabled, &doc::Dop::snapsToGridInTables})
            state.dop.*setting = own.*setting;
        state.dop.lKeyProtDoc = own.lKeyProtDoc;
        state.dop.copts80 = own.copts80;
    }
    // The flag holds for the whole document, and the first section decides it. There must be at
    // least one section.
    state.dop.fMirrorMargins = state.text.sections.front().format.mirrorsMargins;
    // What this collects in the state is what writeStreams lays out, so the order is fixed.
    collectStories(state);
    writeStreams(state, saved->wordDocument, saved->table);
    // The stream belongs to the state, which lives in the same SavedStreams and so lasts as long
    // as this pointer.
    if (state.data.getSize() != 0) saved->data = Borrowed(state.data);
    return saved;
}

}  // namespace

void doc::WriteDocFile(CWpDocument& document, CStream& out) {
    std::unique_ptr<SavedStreams> saved = UpdateSource(document);
    if (!saved) saved = WriteAnew(document);
    const std::optional<Rc4Codec>& protection = saved->state.protection;

    CompoundFileWriter writer;
    writer.setRootClassId(kWordDocumentClass);
    const auto add = [&](std::u16string_view name, CStream& data, size_t plainSize) {
        // The data is borrowed, so `saved` must live until the writer is done.
        auto stream = std::make_unique<StreamRange>(Borrowed(data), 0, data.getSize());
        if (!protection) return writer.addStream(name, std::move(stream));
        // RC4 is its own inverse, so decrypting plain data encrypts it. The first plainSize bytes
        // stay readable, since a reader needs the Fib and the encryption header before it can have
        // a key; Data has no such start.
        writer.addStream(name, protection->decryptStream(std::move(stream), plainSize));
    };
    add(u"1Table", saved->table, EncryptionHeader::kSize);
    add(u"WordDocument", saved->wordDocument, Fib::kPlainSize);
    if (saved->data) add(u"Data", *saved->data, 0);
    AddRest(document, writer);
    AddObjects(saved->state, writer);
    writer.write(out);
}

void DocFileSave(CWpDocument& document, const std::string& path) {
    if (IsUnchangedDocFile(document)) return CopyFileForSave(document.m_pDocFilter->file.path(), path);
    FileReplacement replacement(path);
    doc::WriteDocFile(document, replacement.file());
    // Not reached if WriteDocFile throws.
    replacement.commit();
}

}  // namespace kx
