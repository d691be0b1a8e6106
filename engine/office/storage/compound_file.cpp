/*
 * Reads the streams in a compound file, in which each stream is a chain of sectors that may lie
 * anywhere. The constructor checks the header, then loads the sector table, the directory, the
 * mini stream and its table, each step needing the ones before. Chains are turned into runs,
 * pieces that are contiguous in the file, and a CompoundFileStream reads through these as if they
 * were one. A damaged chain is cut short instead of being refused, while a bad header or a missing
 * root throws DamagedData.
 */
#include "engine/office/storage/compound_file.h"

#include <algorithm>

#include "engine/common/stream/file.h"
#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"

namespace kx {

using namespace compound;

bool IsCompoundSignature(std::span<const uint8_t> start) {
    // A shorter start is compared as far as it goes, so an empty one matches too. Callers that
    // need certainty must pass the full length, as the constructor does.
    start = start.first(std::min(start.size(), kSignature.size()));
    return std::equal(start.begin(), start.end(), kSignature.begin()) ||
           std::equal(start.begin(), start.end(), kOldSignature.begin());
}

bool IsSameEntryName(std::u16string_view a, std::u16string_view b) {
    return std::ranges::equal(a, b, {}, ToUpperCode, ToUpperCode);
}

// ---- Streams

class CompoundFile::CompoundFileStream : public CStream {
public:
    // The runs must be in order, with the first starting at 0 and each starting where the one
    // before ends, since positions are looked up by binary search.
    CompoundFileStream(std::shared_ptr<CStream> file, Runs runs)
        : m_file(std::move(file)), m_runs(std::move(runs)) {}

    size_t read(void* buffer, size_t count) override {
        auto* target = static_cast<uint8_t*>(buffer);
        size_t done = 0;
        while (done < count && m_position < getSize()) {
            const Run& run = currentRun();
            const size_t within = m_position - run.start;
            // The file is shared by all streams opened from it, so its position may have moved
            // since the last read.
            m_file->seek(run.offset + within);
            const size_t got = m_file->read(target + done, std::min(count - done, run.size - within));
            // The file gave nothing although the run goes on; the caller gets the count so far.
            if (got == 0) break;
            done += got;
            m_position += got;
        }
        return done;
    }
    void seek(size_t position) override {
        // The very end is allowed, and a read there returns 0.
        if (position > getSize()) throw DamagedData("offset beyond the stream");
        m_position = position;
    }
    size_t tell() const override { return m_position; }
    // What the chain really yielded, which in a damaged file can be less than the size in the
    // directory entry.
    size_t getSize() override { return m_runs.empty() ? 0 : m_runs.back().end(); }

private:
    const Run& currentRun() {
        // Needs m_position < getSize(), which read checks; otherwise there may be no run to
        // return. Reading in sequence mostly stays in the same run and skips the search.
        const Run& last = m_runs[m_run];
        if (m_position < last.start || m_position >= last.end()) {
            auto next =
                std::upper_bound(m_runs.begin(), m_runs.end(), m_position,
                                 [](size_t position, const Run& run) { return position < run.end(); });
            m_run = static_cast<size_t>(next - m_runs.begin());
        }
        return m_runs[m_run];
    }

    std::shared_ptr<CStream> m_file;
    Runs m_runs;
    size_t m_run = 0;  // the one that was read last
    size_t m_position = 0;
};

// ---- Sectors

CompoundFile::Run CompoundFile::placeOfSector(size_t sector) const {
    // The empty run tells callers to stop, as no sector of this number is in the file.
    if (sector >= m_sectorCount) return {};
    // The header takes the room of one sector, so with 512 bytes each, sector 0 is at 512 and
    // sector 3 at 2048. The last one may be cut off by the end of the file.
    const size_t offset = (sector + 1) * m_sectorSize;
    return {0, offset, std::min(m_sectorSize, m_file->getSize() - offset)};
}

CompoundFile::Run CompoundFile::placeOfMiniSector(size_t sector) const {
    // Mini sectors are counted within the mini stream, whose own pieces are scattered. With 64
    // bytes each, number 9 is at 576; if the runs are 0 to 512 and 512 to 1024, it lies 64 bytes
    // into the second one.
    const size_t position = sector * kMiniSectorSize;
    auto run = std::upper_bound(m_miniStream.begin(), m_miniStream.end(), position,
                                [](size_t position, const Run& run) { return position < run.end(); });
    if (run == m_miniStream.end()) return {};
    return {0, run->offset + (position - run->start), std::min(kMiniSectorSize, run->end() - position)};
}

// Ends with the chain, or with the first sector that is lost or comes for the second time.
template <typename PlaceOf>
CompoundFile::Runs CompoundFile::FollowChain(const SectorTable& table, uint32_t sector, uint64_t size,
                                             PlaceOf placeOf) {
    Runs runs;
    // Without these marks, a chain that leads back into itself would go on for as long as `size`
    // allows.
    std::vector<bool> seen(table.size());
    while (size > 0 && sector < table.size() && !seen[sector]) {
        seen[sector] = true;
        Run run = placeOf(sector);
        // The last sector counts only up to the stream's size: 1100 bytes in sectors of 512 are
        // taken as 512, 512 and 76.
        run.size = std::min<uint64_t>(run.size, size);
        if (run.size == 0) break;
        size -= run.size;
        // Neighbours in the file become one run. Sectors 5, 6 and 9 of 512 bytes give a run of
        // 1024 bytes at 3072 and one of 512 at 5120, which starts at 1024 in the stream.
        if (!runs.empty() && runs.back().offset + runs.back().size == run.offset) {
            runs.back().size += run.size;
        } else {
            run.start = runs.empty() ? 0 : runs.back().end();
            runs.push_back(run);
        }
        // The mark for the end of a chain is larger than any index of the table, so the loop's
        // condition catches it.
        sector = table[sector];
    }
    return runs;
}

CompoundFile::Runs CompoundFile::followChain(uint32_t sector, uint64_t size) const {
    return FollowChain(m_fat, sector, size, [this](size_t number) { return placeOfSector(number); });
}

CompoundFile::SectorTable CompoundFile::readTable(Runs runs, size_t count) const {
    CompoundFileStream stream(m_file, std::move(runs));
    const HeapBlock bytes = stream.readBlock(count * sizeof(uint32_t));
    ByteReader reader(bytes.span());
    // Sized by the bytes at hand, not by `count`; findFat relies on this to notice a list that is
    // cut off.
    SectorTable table(reader.size() / sizeof(uint32_t));
    for (uint32_t& next : table) next = reader.u32();
    return table;
}

// Takes as much of the table as the file has sectors, whatever the header counts. The reader is at the
// number of the first sector that lists more of the table's sectors than the header does.
CompoundFile::Runs CompoundFile::findFat(ByteReader header) const {
    const size_t perSector = m_sectorSize / sizeof(uint32_t);
    // Rounded up: with 128 numbers in a sector, a file of 300 sectors needs 3 sectors of table.
    const size_t needed = (m_sectorCount + perSector - 1) / perSector;
    uint32_t listSector = header.u32();
    header.skip(sizeof(uint32_t));  // how many of them there are

    SectorTable sectors;
    while (sectors.size() < std::min(needed, kFatSectorsInHeader)) {
        const uint32_t sector = header.u32();
        if (sector == kFree) break;
        sectors.push_back(sector);
    }
    // Each list adds perSector - 1 numbers, so even lists that point at each other in a ring end
    // once `needed` is reached.
    while (sectors.size() < needed && listSector < m_sectorCount) {
        const SectorTable list = readTable({placeOfSector(listSector)}, perSector);
        if (list.size() < perSector) break;
        // The last number in a list is no part of the table but leads to the next list.
        sectors.insert(sectors.end(), list.begin(), list.end() - 1);
        listSector = list.back();
        YieldToNextTask();
    }

    Runs runs;
    for (uint32_t sector : sectors) {
        Run run = placeOfSector(sector);
        // Stops instead of skipping, because an entry's place in the table is its sector number
        // and a gap would shift all that follow.
        if (run.size == 0) break;
        run.start = runs.empty() ? 0 : runs.back().end();
        runs.push_back(run);
    }
    return runs;
}

// ---- The directory

namespace {

struct StoredEntry : CompoundDirEntry {
    // Indexes of other entries: `left` and `right` lead to more entries of the same storage,
    // `child` to the contents of this one.
    uint32_t left, right, child;

    explicit StoredEntry(ByteReader bytes) {
        char16_t units[kNameUnits];
        for (char16_t& unit : units) unit = bytes.u16();
        // The length is stored in bytes and includes the closing zero: "Data" has 10, thus 5
        // units, and the search for the zero leaves 4. The limit keeps a damaged length within the
        // array.
        const size_t length = std::min<size_t>(bytes.u16() / 2, kNameUnits);
        name.assign(units, std::find(units, units + length, u'\0'));
        kind = static_cast<Kind>(bytes.u8());
        bytes.skip(1);  // the colour, of use only to those who change the tree
        left = bytes.u32();
        right = bytes.u32();
        child = bytes.u32();
        std::ranges::copy(bytes.bytes(classId.size()), classId.begin());
        stateBits = bytes.u32();
        created = bytes.u64();
        modified = bytes.u64();
        firstSector = bytes.u32();
        size = bytes.u64();
    }
};

}  // namespace

void CompoundFile::readDirectory(uint32_t firstSector) {
    CompoundFileStream directory(m_file, followChain(firstSector));
    const HeapBlock bytes = directory.readRest();
    // An incomplete entry at the end is dropped.
    const size_t count = bytes.size() / kEntrySize;
    auto readEntry = [&](size_t index) {
        StoredEntry entry(ByteReader(bytes.span().subspan(index * kEntrySize, kEntrySize)));
        // Old programs leave anything in the upper half.
        if (m_sectorSize == kSectorSize) entry.size &= UINT32_MAX;
        return entry;
    };
    if (count == 0 || readEntry(0).kind != CompoundDirEntry::Kind::root) throw DamagedData("no root storage");

    struct Step {
        uint32_t index;
        size_t storage;
    };
    // A stack of its own replaces recursion, as a damaged tree can be as deep as there are
    // entries.
    std::vector<Step> steps{{0, CompoundDirEntry::kRoot}};
    std::vector<bool> seen(count);
    while (!steps.empty()) {
        const auto [index, storage] = steps.back();
        steps.pop_back();
        // Also covers the mark for no entry, which is beyond the count, and links that lead back
        // to an entry already visited.
        if (index >= count || seen[index]) continue;
        seen[index] = true;
        StoredEntry entry = readEntry(index);
        entry.storage = storage;
        const bool isRoot = index == 0, isStorage = entry.kind == CompoundDirEntry::Kind::storage;
        // The root has no siblings, so its links to them are ignored.
        if (!isRoot) {
            steps.push_back({entry.left, storage});
            steps.push_back({entry.right, storage});
        }
        // m_entries.size() is the index this entry gets when it is appended just below, so this
        // must come before that, and each entry pushed as a storage here must be kept there.
        if (isRoot || isStorage) steps.push_back({entry.child, m_entries.size()});
        if (isRoot || isStorage || entry.kind == CompoundDirEntry::Kind::stream)
            m_entries.push_back(std::move(entry));
    }
    // Streams that no link reaches are kept under kLost, where openStream looks as a last resort.
    for (size_t index = 0; index < count; ++index) {
        if (seen[index]) continue;
        StoredEntry entry = readEntry(index);
        entry.storage = CompoundDirEntry::kLost;
        if (entry.kind == CompoundDirEntry::Kind::stream) m_entries.push_back(std::move(entry));
    }
}

// ---- The file

CompoundFile::CompoundFile(const Utf8Text& path)
    : CompoundFile(std::make_shared<CFile>(path, FileMode::read)) {}

CompoundFile::CompoundFile(std::shared_ptr<CStream> file) : m_file(std::move(file)) {
    m_file->seek(0);
    const HeapBlock bytes = m_file->readBlock(kHeaderSize);
    ByteReader header(bytes.span());
    if (!IsCompoundSignature(header.bytes(kSignature.size()))) throw DamagedData("not a compound file");

    header.seek(kSectorShiftOffset);
    const uint16_t sectorShift = header.u16(), miniSectorShift = header.u16();
    if ((sectorShift != kSectorShift && sectorShift != kLargeSectorShift) ||
        miniSectorShift != kMiniSectorShift)
        throw DamagedData("sectors of an unknown size");
    m_sectorSize = size_t{1} << sectorShift;
    // The header's room is taken off and a partial last sector counts: 1300 bytes with sectors of
    // 512 make 3 pieces, so 2 sectors.
    m_sectorCount = (m_file->getSize() + m_sectorSize - 1) / m_sectorSize - 1;

    header.seek(kDirectoryOffset);
    const uint32_t firstDirectorySector = header.u32();
    header.seek(kMiniFatOffset);
    const uint32_t firstMiniFatSector = header.u32();
    header.skip(sizeof(uint32_t));  // how many of them there are
    // The reader has just passed the mini table's fields and is where findFat expects it. Both
    // readDirectory and followChain go by m_fat, so it has to be loaded first.
    m_fat = readTable(findFat(header), m_sectorCount);
    readDirectory(firstDirectorySector);

    const CompoundDirEntry& root = m_entries[CompoundDirEntry::kRoot];
    // The root entry's own data are the mini stream, which holds the contents of all small
    // streams.
    m_miniStream = followChain(root.firstSector, root.size);
    // One more than the full mini sectors, to cover a partial last one: 1000 bytes give 15 + 1.
    const size_t miniSectors = m_miniStream.empty() ? 0 : m_miniStream.back().end() / kMiniSectorSize + 1;
    m_miniFat = readTable(followChain(firstMiniFatSector), miniSectors);

    // Presentations that two generations of programs can read keep the newer form in a storage of its own.
    for (const CompoundDirEntry& entry : m_entries) {
        if (entry.name == u"PP97_DUALSTORAGE" && entry.kind == CompoundDirEntry::Kind::storage)
            m_documentStorage = static_cast<size_t>(&entry - m_entries.data());
    }
}

std::unique_ptr<CStream> CompoundFile::open(const CompoundDirEntry& stream) const {
    // The size alone decides which table the first sector refers to. Both ways give runs with
    // offsets in the file itself, so one stream class serves for both.
    const bool isSmall = stream.size < kMiniStreamCutoff;
    return std::make_unique<CompoundFileStream>(
        m_file, isSmall ? FollowChain(m_miniFat, stream.firstSector, stream.size,
                                      [this](size_t sector) { return placeOfMiniSector(sector); })
                        : followChain(stream.firstSector, stream.size));
}

std::unique_ptr<CStream> CompoundFile::openStream(std::u16string_view name) const {
    // If a damaged file has two entries with one name, the larger one is taken.
    const CompoundDirEntry* found = nullptr;
    // Lost streams are considered only if the document's storage has none of this name, even if a
    // lost one is larger.
    for (const size_t storage : {m_documentStorage, CompoundDirEntry::kLost}) {
        for (const CompoundDirEntry& entry : m_entries) {
            const bool fits = entry.storage == storage && entry.kind == CompoundDirEntry::Kind::stream &&
                              IsSameEntryName(entry.name, name);
            if (fits && (!found || entry.size > found->size)) found = &entry;
        }
        if (found) return open(*found);
    }
    return nullptr;
}

}  // namespace kx
