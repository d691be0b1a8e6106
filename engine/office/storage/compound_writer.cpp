/*
 * Plans a compound file completely in numbers, then writes it from front to back without ever
 * seeking in the output. Entries gather in m_entries, with the root at index 0, and their streams
 * are not read before write(). That function links the entries into trees, gives every stream a
 * run of consecutive sectors, works out the size of the tables and then writes header, directory,
 * mini FAT, small streams, large streams, FAT and DIFAT. Sector numbers come only from the order
 * of the add() calls, so the data must be written in that same order.
 */
#include "engine/office/storage/compound_writer.h"

#include <algorithm>
#include <bit>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/ref_string.h"

namespace kx {

using namespace compound;

namespace {

constexpr size_t kNumbersInSector = kSectorSize / sizeof(uint32_t);

constexpr size_t DivideUp(size_t a, size_t b) { return (a + b - 1) / b; }
// How many bytes fill up the last sector.
constexpr size_t PaddingFor(size_t size, size_t sectorSize) {
    // For 100 bytes in sectors of 64 this is 28. It is 0 for a size that fits exactly, and for
    // size 0.
    return DivideUp(size, sectorSize) * sectorSize - size;
}

[[noreturn]] void Refuse(const char* reason) { throw EngineError(kErrorCannotWriteFile, reason); }

// Upper case as the order of names in the directory defines it.
char16_t ToUpper(char16_t unit) {
    // 0xF7 is the division sign and 0x3C2 the final sigma; both lie among the small letters but
    // have no capital 0x20 below.
    const bool isLatin = (unit >= u'a' && unit <= u'z') || (unit >= 0xE0 && unit <= 0xFE && unit != 0xF7);
    const bool isGreek = unit >= 0x3B1 && unit <= 0x3C9 && unit != 0x3C2;
    const bool isCyrillic = unit >= 0x430 && unit <= 0x44F;
    if (isLatin || isGreek || isCyrillic) return unit - 0x20;
    // These capitals are 0x50 below: 0x451 becomes 0x401.
    return unit >= 0x450 && unit <= 0x45F ? unit - 0x50 : unit;
}

// Shorter names come first.
bool IsBefore(std::u16string_view a, std::u16string_view b) {
    // So "zz" comes before "abc". Readers that search the tree by name depend on this order.
    if (a.size() != b.size()) return a.size() < b.size();
    return std::ranges::lexicographical_compare(a, b, {}, ToUpper, ToUpper);
}

// The chains of sectors that follow each other without a gap, and the table that chains them.
class SectorChains {
public:
    explicit SectorChains(size_t sectorSize) : m_sectorSize(sectorSize) {}

    // Where the chain for so many bytes begins.
    uint32_t add(size_t size) {
        const size_t length = DivideUp(size, m_sectorSize);
        // Empty chains are not recorded, because writeTable() counts down from each length and
        // needs at least 1.
        if (length == 0) return kEndOfChain;
        m_lengths.push_back(length);
        m_count += length;
        // The count has already grown, so this is its value from before: the first sector of the
        // new chain.
        return static_cast<uint32_t>(m_count - length);
    }
    size_t count() const { return m_count; }

    void writeTable(CStream& output) const {
        uint32_t sector = 0;
        // Each sector's entry is the number of the next one. A chain of three that begins at
        // sector 5 gives 6, 7 and the end mark.
        for (size_t length : m_lengths) {
            while (--length > 0) output << ++sector;
            output << kEndOfChain;
            ++sector;
        }
    }

private:
    size_t m_sectorSize;
    std::vector<size_t> m_lengths;
    size_t m_count = 0;
};

void Fill(CStream& output, uint32_t number, size_t count) {
    while (count-- > 0) output << number;
}

void WriteZeros(CStream& output, size_t count) {
    // No caller may ask for more than one sector of zeros, as the array is no longer than that.
    const uint8_t zeros[kSectorSize] = {};
    output.write(zeros, count);
}

// Fills the last sector with zeros.
void WriteSectors(CStream& output, CStream& data, size_t size, size_t sectorSize) {
    constexpr size_t kPiece = 1 << 18;
    ProgressTick();
    // The stream is stored whole, wherever its last reader left it.
    data.seek(0);
    for (size_t left = size; left > 0;) {
        // Large streams go in pieces of 256 KB, with a chance for other tasks after each.
        const size_t part = std::min(left, kPiece);
        output.copyFrom(data, part);
        left -= part;
        YieldToNextTask();
    }
    WriteZeros(output, PaddingFor(size, sectorSize));
}

// The FAT follows the data, and the list of those FAT sectors that do not fit in the header (the DIFAT)
// follows the FAT. The FAT has entries for its own sectors and for this list, too.
struct TablePlace {
    // Data sectors are numbered from 0, so their count is also the number of the first FAT sector.
    size_t first;
    size_t sectors = 0;
    size_t listSectors = 0;

    explicit TablePlace(size_t dataSectors) : first(dataSectors) {
        // The tables grow by the entries for their own sectors, so this repeats until nothing
        // changes. For 128 data sectors the first pass gives one FAT sector, the second two, since
        // there are now 129 entries, and the third confirms two.
        for (size_t before = SIZE_MAX; before != sectors + listSectors;) {
            before = sectors + listSectors;
            sectors = DivideUp(dataSectors + before, kNumbersInSector);
            const size_t unlisted = sectors - std::min(sectors, kFatSectorsInHeader);
            // One place in each list sector is kept for the link to the next. 110 to 236 FAT
            // sectors need one list sector, 237 need two.
            listSectors = DivideUp(unlisted, kNumbersInSector - 1);
        }
    }

    uint32_t firstListSector() const {
        return listSectors == 0 ? kEndOfChain : static_cast<uint32_t>(first + sectors);
    }
    void writeNumbers(CStream& output, size_t from, size_t count) const {
        // The range may go beyond the last FAT sector; the places left over are marked as free.
        for (size_t i = from; i < from + count; ++i)
            output << (i < sectors ? static_cast<uint32_t>(first + i) : kFree);
    }
    void writeList(CStream& output) const {
        constexpr size_t kInOne = kNumbersInSector - 1;
        for (size_t i = 0; i < listSectors; ++i) {
            // The header has the first 109 numbers, so list sector 0 starts with number 109, list
            // sector 1 with 236.
            writeNumbers(output, kFatSectorsInHeader + i * kInOne, kInOne);
            output << (i + 1 < listSectors ? static_cast<uint32_t>(firstListSector() + i + 1) : kEndOfChain);
        }
    }
};

struct HeaderFields {
    uint32_t directory;  // the first sector of each
    uint32_t miniTable;
    size_t miniTableSectors;
};

// The fields before the list take 76 bytes and the 109 numbers 436, together exactly kHeaderSize.
// The directory's sector comes to lie at kDirectoryOffset and that of the mini FAT at
// kMiniFatOffset, so a field put in or taken out shifts all that follow.
void WriteHeader(CStream& output, const HeaderFields& fields, const TablePlace& table) {
    constexpr uint16_t kMinorVersion = 0x3E, kMajorVersion = 3, kByteOrder = 0xFFFE;
    output.write(kSignature.data(), kSignature.size());
    WriteZeros(output, 16);
    output << kMinorVersion << kMajorVersion << kByteOrder << kSectorShift << kMiniSectorShift;
    WriteZeros(output, 10);
    output << static_cast<uint32_t>(table.sectors) << fields.directory << uint32_t{0} << kMiniStreamCutoff
           << fields.miniTable << static_cast<uint32_t>(fields.miniTableSectors) << table.firstListSector()
           << static_cast<uint32_t>(table.listSectors);
    table.writeNumbers(output, 0, kFatSectorsInHeader);
}

}  // namespace

CompoundFileWriter::CompoundFileWriter() {
    // The root must exist from the start: index 0 is reserved for it, and new entries lie in it by
    // default.
    Entry& root = m_entries.emplace_back();
    root.name = u"Root Entry";
    root.kind = CompoundDirEntry::Kind::root;
}

void CompoundFileWriter::setRootClassId(std::span<const uint8_t, 16> classId) {
    std::ranges::copy(classId, m_entries[CompoundDirEntry::kRoot].classId.begin());
}

void CompoundFileWriter::addStream(std::u16string_view name, std::shared_ptr<CStream> data) {
    CompoundDirEntry entry;
    entry.name = name;
    addEntry(entry, std::move(data));
}

size_t CompoundFileWriter::addEntry(const CompoundDirEntry& entry, std::shared_ptr<CStream> data) {
    if (entry.name.size() >= kNameUnits) Refuse("a name too long for a compound file");
    const bool isRoot = entry.kind == CompoundDirEntry::Kind::root;
    const size_t index = isRoot ? CompoundDirEntry::kRoot : m_entries.size();
    if (!isRoot) m_entries.emplace_back();
    // Copies only the part that both types share. The sector and size that come along belong to
    // the other file; write() replaces them.
    static_cast<CompoundDirEntry&>(m_entries[index]) = entry;
    m_entries[index].data = std::move(data);
    return index;
}

// ---- The directory

// The entries of each storage are a balanced tree in the order of their names.
void CompoundFileWriter::linkEntries() {
    std::vector<std::vector<uint32_t>> contents(m_entries.size());
    // Starts at 1, since the root lies in no storage.
    for (uint32_t i = 1; i < m_entries.size(); ++i) contents[m_entries[i].storage].push_back(i);
    auto isBefore = [this](uint32_t a, uint32_t b) { return IsBefore(m_entries[a].name, m_entries[b].name); };
    for (size_t storage = 0; storage < contents.size(); ++storage) {
        std::vector<uint32_t>& entries = contents[storage];
        std::ranges::sort(entries, isBefore);
        // In sorted order a neighbour that is not strictly before the next has the same name.
        // Names that differ only in case count as equal, too.
        if (std::ranges::adjacent_find(entries, std::not_fn(isBefore)) != entries.end())
            Refuse("two entries of one name");
        // The number of levels that are completely filled: 3 entries fill two, and a fourth lies
        // alone on the third level and becomes red.
        const int fullLevels = std::bit_width(entries.size() + 1) - 1;
        m_entries[storage].child = linkSiblings(entries, fullLevels);
    }
}

// The format wants a red-black tree: the entries of the last, incomplete level are red, all others black.
uint32_t CompoundFileWriter::linkSiblings(std::span<const uint32_t> sorted, int fullLevels) {
    if (sorted.empty()) return kNoEntry;
    // The halves differ by one entry at most, so only the last level can have gaps. That keeps the
    // number of black entries equal on all paths.
    const size_t middle = sorted.size() / 2;
    Entry& entry = m_entries[sorted[middle]];
    entry.isRed = fullLevels == 0;
    entry.left = linkSiblings(sorted.first(middle), fullLevels - 1);
    entry.right = linkSiblings(sorted.subspan(middle + 1), fullLevels - 1);
    return sorted[middle];
}

void CompoundFileWriter::writeDirectory(CStream& output) const {
    for (const Entry& entry : m_entries) {
        output.writeUnits(std::u16string_view(entry.name), kNameUnits);
        // The length is in bytes and includes the zero at the end: 22 for "Root Entry". The colour
        // is 0 for red and 1 for black.
        output << static_cast<uint16_t>((entry.name.size() + 1) * 2) << static_cast<uint8_t>(entry.kind)
               << static_cast<uint8_t>(!entry.isRed) << entry.left << entry.right << entry.child;
        output.write(entry.classId.data(), entry.classId.size());
        output << entry.stateBits << entry.created << entry.modified << entry.firstSector << entry.size;
    }
    constexpr size_t kEntriesInSector = kSectorSize / kEntrySize;
    // Fills the last directory sector with unused entries of 68 + 12 + 48 = 128 bytes. Five
    // entries get three of them. Their links must be kNoEntry, because 0 would point to the root.
    for (size_t i = m_entries.size(); i % kEntriesInSector != 0; ++i) {
        constexpr size_t kBeforeLinks = 68, kBehindLinks = 48;
        const uint8_t zeros[kBeforeLinks] = {};
        output.write(zeros, kBeforeLinks);
        output << kNoEntry << kNoEntry << kNoEntry;
        output.write(zeros, kBehindLinks);
    }
}

// ---- The file

void CompoundFileWriter::write(CStream& output) {
    // Comes first so that equal names are refused before any output, as are streams too large in
    // the loop below.
    linkEntries();
    std::vector<Entry*> small, large;
    for (Entry& entry : m_entries) {
        entry.size = entry.data ? entry.data->getSize() : 0;
        entry.firstSector = 0;
        if (!entry.data) continue;
        if (entry.size > INT32_MAX) Refuse("a stream too large for a compound file");
        (entry.size < kMiniStreamCutoff ? small : large).push_back(&entry);
    }

    // The small streams lie in one large stream, in sectors of their own size.
    Entry& root = m_entries[CompoundDirEntry::kRoot];
    // From here on the order of the add() calls fixes where everything lies. The directory is
    // added first and so begins at sector 0.
    SectorChains chains(kSectorSize), miniChains(kMiniSectorSize);
    for (Entry* entry : small) entry->firstSector = miniChains.add(entry->size);
    const uint32_t directory = chains.add(m_entries.size() * kEntrySize);
    const size_t miniTableSize = miniChains.count() * sizeof(uint32_t);
    const uint32_t miniTable = chains.add(miniTableSize);
    // A single small stream of 100 bytes takes two mini sectors: 8 bytes in the mini FAT and a
    // root size of 128.
    root.size = miniChains.count() * kMiniSectorSize;
    root.firstSector = chains.add(root.size);
    for (Entry* entry : large) entry->firstSector = chains.add(entry->size);
    const TablePlace table(chains.count());

    WriteHeader(output, {directory, miniTable, DivideUp(miniTableSize, kSectorSize)}, table);
    writeDirectory(output);
    miniChains.writeTable(output);
    // The rest of the sector must be marked free, since zeros would read as links to mini sector
    // 0.
    Fill(output, kFree, PaddingFor(miniTableSize, kSectorSize) / sizeof(uint32_t));
    for (Entry* entry : small) WriteSectors(output, *entry->data, entry->size, kMiniSectorSize);
    // The small streams are already filled up to 64 bytes each; this completes the last full
    // sector that they share.
    WriteZeros(output, PaddingFor(root.size, kSectorSize));
    for (Entry* entry : large) WriteSectors(output, *entry->data, entry->size, kSectorSize);

    // The FAT in the order of the sectors: the chains, then marks for the FAT's own sectors and
    // for the list, then free entries to the end of its last sector.
    chains.writeTable(output);
    Fill(output, kFatSector, table.sectors);
    Fill(output, kDifatSector, table.listSectors);
    Fill(output, kFree,
         table.sectors * kNumbersInSector - chains.count() - table.sectors - table.listSectors);
    table.writeList(output);
}

void CompoundFileWriter::commit(const Utf8Text& target) {
    FileReplacement file(target);
    write(file.file());
    // Reached only when write() has returned, so an exception there leaves the replacement
    // uncommitted.
    file.commit();
}

}  // namespace kx
