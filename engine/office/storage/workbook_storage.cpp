/*
 * Lays changes over a compound file that is itself only read. Created streams lie in temporary
 * files and removed names in a list, until commit or write has newFile put everything together:
 * first the entries that are kept, then the created streams. Without an old file, the summary
 * streams are made from the properties that were set.
 */
#include "engine/office/storage/workbook_storage.h"

#include <algorithm>

#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/edited_summary.h"

namespace kx {

namespace {

bool IsInRootAs(const CompoundDirEntry& entry, std::u16string_view name) {
    return entry.kind != CompoundDirEntry::Kind::root && entry.storage == CompoundDirEntry::kRoot &&
           IsSameEntryName(entry.name, name);
}

bool IsStreamOf(const CompoundDirEntry& entry, std::u16string_view name) {
    return entry.kind == CompoundDirEntry::Kind::stream && IsInRootAs(entry, name);
}

}  // namespace

const WorkbookStorage::Created* WorkbookStorage::findCreated(std::u16string_view name) const {
    auto found = std::ranges::find_if(
        m_created, [name](const Created& created) { return IsSameEntryName(created.name, name); });
    return found == m_created.end() ? nullptr : &*found;
}

std::shared_ptr<CStream> WorkbookStorage::openStream(std::u16string_view name) const {
    if (const Created* created = findCreated(name)) {
        // All who open a created stream share it and its position, so this also moves an earlier
        // reader back to the start.
        created->data->seek(0);
        return created->data;
    }
    if (!m_file) return nullptr;
    auto entry = std::ranges::find_if(
        m_file->entries(), [name](const CompoundDirEntry& entry) { return IsStreamOf(entry, name); });
    return entry == m_file->entries().end() ? nullptr : m_file->open(*entry);
}

std::shared_ptr<CStream> WorkbookStorage::createStream(std::u16string_view name) {
    // Whoever still holds an earlier stream of this name can go on using it, but it is no longer
    // saved.
    std::erase_if(m_created, [name](const Created& created) { return IsSameEntryName(created.name, name); });
    m_created.push_back({std::u16string(name), std::make_shared<CFile>(CFile::temporary())});
    return m_created.back().data;
}

// Entries refer to their storage by index, and dropping some shifts the others, so newIndexes maps
// each old index to its new one. This needs each storage to come before what lies in it, and the
// root to come first.
void WorkbookStorage::keepEntries(CompoundFileWriter& writer) const {
    std::vector<size_t> newIndexes;
    for (CompoundDirEntry entry : m_file->entries()) {
        const bool isReplaced =
            std::ranges::any_of(m_created,
                                [&](const Created& created) { return IsStreamOf(entry, created.name); }) ||
            std::ranges::any_of(m_removed, [&](const auto& name) { return IsInRootAs(entry, name); });
        // What lies in a dropped storage is dropped too, at any depth, because the storage's own
        // mark is already in newIndexes. The test for kLost comes first, as that is no index to
        // look up.
        const bool isLost = entry.storage == CompoundDirEntry::kLost ||
                            (!newIndexes.empty() && newIndexes[entry.storage] == CompoundDirEntry::kLost);
        if (isReplaced || isLost) {
            newIndexes.push_back(CompoundDirEntry::kLost);
            continue;
        }
        const bool isStream = entry.kind == CompoundDirEntry::Kind::stream;
        // Opened while the entry still has its old storage index, which openForEdited compares
        // with the root's.
        std::shared_ptr<CStream> content = isStream ? openForEdited(*m_file, entry) : nullptr;
        if (!newIndexes.empty()) entry.storage = newIndexes[entry.storage];
        newIndexes.push_back(writer.addEntry(entry, std::move(content)));
    }
}

CompoundFileWriter WorkbookStorage::newFile() const {
    CompoundFileWriter writer;
    if (m_file) keepEntries(writer);
    for (const Created& created : m_created) writer.addStream(created.name, created.data);
    // A workbook with a file has its own summary streams among the kept entries.
    if (!m_file) AddSummaryStreams(m_properties, writer);
    return writer;
}

void WorkbookStorage::commit(const Utf8Text& target) { newFile().commit(target); }
void WorkbookStorage::write(CStream& target) { newFile().write(target); }

}  // namespace kx
