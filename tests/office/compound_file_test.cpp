/*
 * Checks the reader and writer of compound files, which hold streams and storages in chains of
 * sectors below a directory. Most tests fill a CompoundFileWriter, turn it into bytes with Written
 * and open those with CompoundFile. Some change numbers in these bytes first to make loops or
 * damage, and one builds its file by hand. DirectoryOffset, NumberAt and SetNumber rely on the
 * plain layout of our own files: a header of 512 bytes, then sectors of 512, so that sector n
 * starts at (n + 1) * 512. The last test changes one stream of a workbook through WorkbookStorage.
 */
#include "engine/office/storage/compound_file.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>

#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/workbook_storage.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

using namespace compound;

// Bytes that look random but depend on the size alone, so a test can make them again instead of
// keeping them, and streams of different sizes don't pass for each other. The top byte of the seed
// is used because the low bits of such a generator repeat after a few steps.
std::string Content(size_t size) {
    std::string bytes(size, 0);
    uint32_t seed = static_cast<uint32_t>(size);
    for (char& byte : bytes) byte = static_cast<char>((seed = seed * 1664525 + 1013904223) >> 24);
    return bytes;
}

std::shared_ptr<CMemStream> AsStream(std::string_view content) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(content.data(), content.size());
    return stream;
}

// A stream that was not found becomes a text of its own, so the comparison fails with a readable
// message instead of a null pointer being followed.
std::string Read(const std::shared_ptr<CStream>& stream) {
    return stream ? TextOf(stream->readRest()) : "no stream";
}

std::string Written(CompoundFileWriter& writer) {
    CMemStream file;
    writer.write(file);
    return {file.getBuffer().begin(), file.getBuffer().end()};
}

uint32_t NumberAt(std::string_view bytes, size_t offset) {
    return ByteReader(BytesOf(bytes)).partAt(offset, sizeof(uint32_t)).u32();
}
// The lowest byte goes first, as the format has it. A wrong offset throws from at() and does not
// write beyond the file.
void SetNumber(std::string& bytes, size_t offset, uint32_t number) {
    for (size_t i = 0; i < sizeof number; ++i) bytes.at(offset + i) = static_cast<char>(number >> 8 * i);
}
// In a file of our own its sectors follow each other.
size_t DirectoryOffset(std::string_view file) { return (NumberAt(file, 48) + 1) * 512; }

// ---- Writing and reading

constexpr const char* kListWithOlefile = R"(
sys.path.append('/usr/lib/python3/dist-packages')
try: import olefile
except ImportError: print('no olefile'); sys.exit()
import zlib
file = olefile.OleFileIO(sys.argv[1], raise_defects=olefile.DEFECT_POTENTIAL)
for name in sorted(file.listdir(), key=lambda path: int(path[0])):
    print(name[0], zlib.crc32(file.openstream(name).read()))
)";

TEST(CompoundFile, StreamsOfEverySizeComeBack) {
    // From 7 MB on the header has no room for the numbers of all sectors of the table, from 15 MB on neither
    // has a sector more.
    constexpr size_t kMegabyte = 1 << 20;
    // The small sizes lie around 64, the size of a small sector, and 4096, from which a stream
    // gets sectors of its own. For the large ones: a sector of the table has 128 numbers and
    // covers 64 KB, and the header has room for 109 such sectors, about 6.8 MB. One further sector
    // lists 127 more, which reaches 236 * 64 KB, or 14.75 MB, so 16 and 20 MB need a second.
    const std::vector<size_t> files[] = {{},
                                         {0},
                                         {0, 1, 63, 64, 65, 4095, 4096, 4097, 100000},
                                         {7 * kMegabyte},
                                         {1, 8 * kMegabyte},
                                         {16 * kMegabyte},
                                         {20 * kMegabyte}};
    for (const std::vector<size_t>& sizes : files) {
        TestFolder folder;
        CompoundFileWriter writer;
        std::string expected;
        for (size_t size : sizes) {
            const std::string name = std::to_string(size), content = Content(size);
            writer.addStream(Utf8ToUtf16(name), AsStream(content));
            // The script sorts the streams by the number in their name. The sizes in each list go
            // up, so these lines are already in that order.
            expected += name + " " + std::to_string(crc32_z(0, BytesOf(content).data(), size)) + "\n";
        }
        writer.commit(folder / "a");

        const CompoundFile file(folder / "a");
        // The contents are compared outside of EXPECT_EQ, which would print megabytes on a
        // failure.
        for (size_t size : sizes)
            EXPECT_TRUE(Read(file.openStream(Utf8ToUtf16(std::to_string(size)))) == Content(size)) << size;
        EXPECT_EQ(file.openStream(u"2"), nullptr);
        // The check by another program is left out where its library is not installed; the script
        // then prints one fixed line.
        const std::string theirs = RunPython(kListWithOlefile, folder / "a");
        if (theirs != "no olefile\n") {
            EXPECT_EQ(theirs, expected);
        }
    }
}

TEST(CompoundFile, StreamsAreReadInTurnFromAnyPlace) {
    const std::string small = Content(3000), large = Content(9000);
    CompoundFileWriter writer;
    writer.addStream(u"small", AsStream(small));
    writer.addStream(u"large", AsStream(large));
    const CompoundFile file(AsStream(Written(writer)));
    const auto a = file.openStream(u"small"), b = file.openStream(u"large");
    // The order goes back and forth, and 63 and 511 are the last bytes of a small and a full
    // sector. From 2990 the small stream has only 10 bytes left, and substr stops there as well.
    for (size_t position : {0, 2990, 500, 511, 63, 1}) {
        // Both streams stay open and are read by turns, so a position shared between them would
        // show up here.
        for (const auto& [stream, content] : {std::pair(&*a, &small), {&*b, &large}}) {
            stream->seek(position);
            char bytes[700];
            const size_t count = stream->read(bytes, sizeof bytes);
            EXPECT_EQ(std::string(bytes, count), content->substr(position, sizeof bytes)) << position;
        }
    }
    EXPECT_THROW(a->seek(3001), DamagedData);
}

// The names below an entry, in their order. Fails unless the tree has as many black entries on every way down
// and no two red ones in a row.
int CountBlack(std::string_view file, uint32_t index, bool isBelowRed, std::vector<std::string>& names) {
    // No entry counts as no black ones, so a red leaf returns 0 and a black leaf 1.
    if (index == kNoEntry) return 0;
    const size_t entry = DirectoryOffset(file) + index * kEntrySize;
    const bool isRed = file[entry + 67] == 0;
    EXPECT_FALSE(isRed && isBelowRed);
    const int left = CountBlack(file, NumberAt(file, entry + 68), isRed, names);
    std::string name;
    // Names have two bytes for each character, and only the lower one is taken, which is enough
    // for the plain letters and digits used here.
    for (size_t i = entry; file[i] != 0; i += 2) name += file[i];
    names.push_back(name);
    const int right = CountBlack(file, NumberAt(file, entry + 72), isRed, names);
    EXPECT_EQ(left, right);
    return left + !isRed;
}

TEST(CompoundFile, OthersFindEveryStreamInTheTree) {
    CompoundFileWriter writer;
    std::vector<std::string> added;
    for (int i = 0; i < 40; ++i) {
        // Gives B0, aa1, BBB2, a3, BB4 and so on, so that lengths and capital letters alternate
        // and new names land in different places of the tree.
        added.push_back(std::string(i % 3 + 1, i % 2 ? 'a' : 'B') + std::to_string(i));
        writer.addStream(Utf8ToUtf16(added.back()), AsStream(added.back()));
        // The tree is checked after each stream added, since an error in the balance may show up
        // at one number of entries and be gone at the next.
        const std::string file = Written(writer);
        std::vector<std::string> names;
        CountBlack(file, NumberAt(file, DirectoryOffset(file) + 76), false, names);
        // Short ones first; capital letters count as small ones.
        std::ranges::sort(added, {}, [](std::string name) {
            for (char& letter : name) letter = static_cast<char>(std::toupper(letter));
            return std::pair(name.size(), name);
        });
        // Other programs look for a name by going left or right at each entry. They find all of
        // them only if the walk from left to right gives exactly this order.
        EXPECT_EQ(names, added);
    }
}

TEST(CompoundFile, RefusesWhatTheFormatCannotHold) {
    CompoundFileWriter twice, longName;
    twice.addStream(u"Data", AsStream("a"));
    twice.addStream(u"DATA", AsStream("b"));
    // The names differ only in case and count as the same. Adding the second one is still
    // accepted; the refusal comes when the file is written.
    EXPECT_THROW(Written(twice), EngineError);
    // The field for the name has 64 bytes, which is 31 characters of two bytes and the closing
    // zero. A name of 32 is refused at once, when it is added.
    longName.addStream(std::u16string(31, u'n'), AsStream("a"));
    EXPECT_EQ(Read(CompoundFile(AsStream(Written(longName))).openStream(std::u16string(31, u'n'))), "a");
    EXPECT_THROW(longName.addStream(std::u16string(32, u'n'), AsStream("a")), EngineError);
}

// ---- Files of other programs

TEST(CompoundFile, FindsStreamsHoweverTheirNamesAreWritten) {
    CompoundFileWriter writer;
    writer.addStream(u"worddocument", AsStream("text"));
    EXPECT_EQ(Read(CompoundFile(AsStream(Written(writer))).openStream(u"WordDocument")), "text");
}

TEST(CompoundFile, PresentationsOfTwoKindsOpenAsTheNewerOne) {
    CompoundFileWriter writer;
    writer.addStream(u"PowerPoint Document", AsStream("older"));
    CompoundDirEntry storage;
    storage.name = u"PP97_DUALSTORAGE";
    storage.kind = CompoundDirEntry::Kind::storage;
    CompoundDirEntry newer;
    newer.name = u"PowerPoint Document";
    // An entry refers to its storage by number, so the storage has to be added first. The stream
    // of the same name outside of it must lose against this one.
    newer.storage = writer.addEntry(storage);
    writer.addEntry(newer, AsStream("newer"));
    EXPECT_EQ(Read(CompoundFile(AsStream(Written(writer))).openStream(u"PowerPoint Document")), "newer");
}

TEST(CompoundFile, ReadsLargeSectors) {
    constexpr size_t kSectorSize = 4096;
    // A table, a directory, and a stream in the sectors 3 and 2.
    const std::string content = Content(5000);
    std::string file(5 * kSectorSize, 0);
    std::ranges::copy(kSignature, file.begin());
    // Both sizes are given as powers of two: 1 << 12 is 4096 for sectors and 1 << 6 is 64 for
    // small ones.
    file[30] = 12, file[32] = 6;
    SetNumber(file, 48, 1);
    for (size_t offset : {60, 68}) SetNumber(file, offset, kEndOfChain);
    // The list of the table's sectors begins at 76. Its first place keeps the zero from above and
    // so names sector 0; the others are marked as free.
    for (size_t offset = 80; offset < kHeaderSize; offset += 4) SetNumber(file, offset, kFree);
    // One link for each sector: 0 is the table itself, 1 the directory, which ends there, and 3
    // leads to 2, where the stream ends.
    const uint32_t table[] = {kFatSector, kEndOfChain, kEndOfChain, 2};
    for (size_t i = 0; i < 4; ++i) SetNumber(file, kSectorSize + 4 * i, table[i]);

    const size_t root = 2 * kSectorSize, stream = root + kEntrySize;
    // The name's length is in bytes and includes the closing zero, so one letter gives 4. The kind
    // is 5 for the root and 2 for a stream.
    file[root] = 'R', file[root + 64] = 4, file[root + 66] = 5;
    file[stream] = 'S', file[stream + 64] = 4, file[stream + 66] = 2;
    for (size_t offset = 68; offset < 80; offset += 4) {
        SetNumber(file, root + offset, kNoEntry);
        SetNumber(file, stream + offset, kNoEntry);
    }
    SetNumber(file, root + 76, 1);
    SetNumber(file, root + 116, kEndOfChain);
    SetNumber(file, stream + 116, 3);
    SetNumber(file, stream + 120, static_cast<uint32_t>(content.size()));
    // The header fills a whole sector here too, so sector 3 starts at 4 * 4096. It gets the first
    // 4096 bytes of the stream, and sector 2 the remaining 904. Reading in the order of the file
    // instead of the chain would swap them.
    file.replace(4 * kSectorSize, kSectorSize, content, 0, kSectorSize);
    file.replace(3 * kSectorSize, content.size() - kSectorSize, content, kSectorSize);
    EXPECT_TRUE(Read(CompoundFile(AsStream(file)).openStream(u"S")) == content);
}

TEST(CompoundFile, LoopsEndAtOnce) {
    CompoundFileWriter writer;
    writer.addStream(u"a", AsStream(Content(5000)));
    writer.addStream(u"b", AsStream(Content(100)));
    writer.addStream(u"c", AsStream(Content(200)));
    const std::string whole = Written(writer);
    const size_t directory = DirectoryOffset(whole), table = (NumberAt(whole, 76) + 1) * 512;
    const auto offsetOfLink = [&](uint32_t sector) { return table + 4 * sector; };

    std::string file = whole;  // the second sector of the stream leads back to the first
    const uint32_t first = NumberAt(file, directory + kEntrySize + 116);
    SetNumber(file, offsetOfLink(first + 1), first);
    // The reader takes the first two sectors, 2 * 512 bytes, and stops when the chain comes back
    // to a sector it has seen, although the entry promises 5000.
    EXPECT_EQ(Read(CompoundFile(AsStream(file)).openStream(u"a")), Content(5000).substr(0, 1024));

    file = whole;  // the directory's only sector leads to itself
    SetNumber(file, offsetOfLink(NumberAt(file, 48)), NumberAt(file, 48));
    // The root and three streams. Following the loop would list the same four entries again and
    // again.
    EXPECT_EQ(CompoundFile(AsStream(file)).entries().size(), 4u);

    file = whole;  // each entry has the root's child, itself among them, beside it and in it
    const uint32_t child = NumberAt(file, directory + 76);
    // Every link now leads to a single entry, so a walk from the root reaches that one and no
    // other.
    for (size_t entry = 1; entry <= 3; ++entry)
        for (size_t link : {68, 72, 76}) SetNumber(file, directory + entry * kEntrySize + link, child);
    EXPECT_EQ(Read(CompoundFile(AsStream(file)).openStream(u"b")), Content(100));
    // The others are found all the same.
    EXPECT_EQ(Read(CompoundFile(AsStream(file)).openStream(u"c")), Content(200));
}

TEST(CompoundFile, DamageAtAnyByteCostsNoMoreThanTheFile) {
    CompoundFileWriter writer;
    writer.addStream(u"large", AsStream(Content(5000)));
    writer.addStream(u"small", AsStream(Content(100)));
    const std::string whole = Written(writer);
    for (size_t i = 0; i < whole.size(); ++i) {
        std::string file = whole;
        // Turns over all eight bits of one byte. The file may then be refused with DamagedData,
        // and another exception fails the test; if it opens, no stream may be larger than the file
        // it comes from.
        file[i] = static_cast<char>(~file[i]);
        try {
            const CompoundFile opened(AsStream(file));
            for (const CompoundDirEntry& entry : opened.entries())
                EXPECT_LE(opened.open(entry)->readRest().size(), file.size());
        } catch (const DamagedData&) {
        }
    }
    for (size_t size = 0; size < whole.size(); size += 100) {
        try {
            // Nothing is compared here: a cut file may open or be refused, but only with
            // DamagedData.
            CompoundFile(AsStream(whole.substr(0, size))).openStream(u"large");
        } catch (const DamagedData&) {
        }
    }
}

// ---- Workbooks

TEST(WorkbookStorage, ChangesOneStreamAndKeepsTheOthers) {
    TestFolder folder;
    const std::string path = folder / "a.xls";
    CompoundFileWriter writer;
    CompoundDirEntry macros;
    macros.name = u"_VBA_PROJECT_CUR";
    macros.kind = CompoundDirEntry::Kind::storage;
    macros.classId = {1, 2, 3};
    CompoundDirEntry module;
    module.name = u"Module1";
    module.storage = writer.addEntry(macros);
    writer.addEntry(module, AsStream(Content(6000)));
    writer.addStream(u"Workbook", AsStream("before"));
    writer.commit(path);

    WorkbookStorage storage(std::make_shared<CFile>(path, FileMode::read));
    EXPECT_EQ(Read(storage.openStream(u"WORKBOOK")), "before");
    // The name exists, but inside a storage, and this lookup does not go into storages.
    EXPECT_EQ(storage.openStream(u"Module1"), nullptr);
    // Replaces the stream of six bytes. Going back to the start then overwrites the first number
    // only, so the result is 5 and 7 in 8 bytes.
    const auto workbook = storage.createStream(u"workbook");
    *workbook << uint32_t{0} << uint32_t{7};
    workbook->seek(0);
    *workbook << uint32_t{5};
    // The target is the file the storage was opened from, so the streams that did not change have
    // to outlast the replacement of their own source.
    storage.commit(path);

    const CompoundFile changed(path);
    // The root, the storage, its module and one workbook. A fifth entry would mean that the new
    // stream was put beside the old one because its name is spelled differently.
    ASSERT_EQ(changed.entries().size(), 4u);
    EXPECT_EQ(Read(changed.openStream(u"workbook")), std::string("\5\0\0\0\7\0\0\0", 8));
    for (const CompoundDirEntry& entry : changed.entries()) {
        if (entry.kind == CompoundDirEntry::Kind::storage) {
            EXPECT_EQ(entry.classId, macros.classId);
        }
        if (entry.name != module.name) continue;
        // The numbers of the entries may change when the file is written again, so the module's
        // storage is checked by its name.
        EXPECT_EQ(changed.entries()[entry.storage].name, macros.name);
        EXPECT_TRUE(Read(changed.open(entry)) == Content(6000));
    }
}

}  // namespace
}  // namespace kx
