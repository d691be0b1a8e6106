/*
 * Copies the contents of a storage in one pass over the entries. As storages come before their
 * contents, an entry's parent has already been copied when its turn comes, or the entry lies
 * elsewhere and is skipped.
 */
#include "engine/office/storage/copy_storage.h"

#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"

namespace kx {

void CopyStorage(const CompoundFile& from, size_t storage, CompoundFileWriter& to, size_t into) {
    const std::vector<CompoundDirEntry>& entries = from.entries();
    constexpr size_t kNotCopied = CompoundDirEntry::kLost;
    std::vector<size_t> copies(entries.size(), kNotCopied);
    copies.at(storage) = into;
    for (size_t i = storage + 1; i < entries.size(); ++i) {
        CompoundDirEntry entry = entries[i];
        // The first test also keeps kLost from being used as an index.
        if (entry.storage >= i || copies[entry.storage] == kNotCopied) continue;
        entry.storage = copies[entry.storage];
        copies[i] = to.addEntry(
            entry, entry.kind == CompoundDirEntry::Kind::stream ? from.open(entries[i]) : nullptr);
    }
}

}  // namespace kx
