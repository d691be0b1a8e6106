/*
 * Packs contents with ZipWriter, reads them back with ZipReader and with Python's zipfile, and
 * then gives the reader archives that are unusual, damaged or hold awkward names. Most tests go
 * through WriteArchive, which turns a map of names and contents into a string of bytes, and Open,
 * which reads such a string; in between, a test can alter single bytes. Items are read either
 * whole or as streams, and damage has to show as an exception at opening or at reading.
 */
#include <gtest/gtest.h>

#include <map>
#include <random>

#include "engine/common/errors.h"
#include "engine/common/stream/file.h"
#include "engine/common/zip/zip_reader.h"
#include "engine/common/zip/zip_writer.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// One item for each case that matters to packing: nothing at all, text that shrinks well, noise
// that does not shrink, and a name whose ending makes the writer store the content unpacked. The
// generator has a fixed seed, so the noise is the same in each run. The map sorts by name, which
// fixes the order of items in the archives.
std::map<std::string, std::string> SampleItems() {
    std::mt19937 random(1);
    std::string noise(200000, '\0');
    for (char& c : noise) c = static_cast<char>(random());
    return {{"empty", ""},
            {"word/document.xml", std::string(100000, 'a')},
            {"media/noise.bmp", noise},
            {"media/그림.JPG", "stored as it is"}};
}

std::string WriteArchive(const std::map<std::string, std::string>& items, const std::string& password = {}) {
    CMemStream archive;
    ZipWriter writer(archive, password);
    for (const auto& [name, content] : items) {
        CMemStream source(BytesOf(content));
        writer.add(name, source, 1000000000);
    }
    // The bytes may be taken only after finish(), which completes the archive with its directory.
    writer.finish();
    return {archive.getBuffer().begin(), archive.getBuffer().end()};
}

ZipReader Open(const std::string& archive, const std::string& password = {}) {
    return ZipReader(std::make_shared<CMemStream>(BytesOf(archive)), password);
}

TEST(ZipWriter, IsReadByPythonAndByUs) {
    auto items = SampleItems();
    for (std::string password : {"", "secret"}) {
        TestFolder folder;
        std::string archive = WriteArchive(items, password);
        WriteTestFile(folder / "a.zip", archive);
        for (const auto& [name, content] : items) {
            // The names contain folders, which must exist before Python's copy for comparison can
            // be written there.
            std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
            WriteTestFile(folder / name, content);
        }
        // The columns are name, method, flags and whether the content is the same. Method 8 is
        // deflate and 0 is stored. The flags are sums: 1 for encrypted, 8 for sizes that follow
        // the data, 2048 for a name in UTF-8. The stored picture with a password thus has 2048 + 8
        // + 1 = 2057.
        EXPECT_EQ(RunPython(R"(
import zipfile
folder = sys.argv[1]
archive = zipfile.ZipFile(folder + '/a.zip')
archive.setpassword(b'secret')
for item in archive.infolist():
    same = archive.read(item) == open(folder + '/' + item.filename, 'rb').read()
    print(item.filename, item.compress_type, item.flag_bits, same)
)",
                            folder.path()),
                  password.empty() ? "empty 8 2 True\n"
                                     "media/noise.bmp 8 2 True\n"
                                     "media/그림.JPG 0 2048 True\n"
                                     "word/document.xml 8 2 True\n"
                                   : "empty 8 9 True\n"
                                     "media/noise.bmp 8 9 True\n"
                                     "media/그림.JPG 0 2057 True\n"
                                     "word/document.xml 8 9 True\n");

        ZipReader reader = Open(archive, password);
        ASSERT_EQ(reader.items().size(), items.size());
        for (const ZipItem& item : reader.items()) {
            EXPECT_EQ(TextOf(reader.unzipItemToMemory(item)), items[item.name]) << item.name;
            auto stream = reader.open(item);
            // The second seek goes backwards, which unpacking alone cannot do. For the 15 bytes of
            // the stored picture it goes to 7 and back to 5; for the empty item both are 0.
            stream->seek(item.size / 2);
            stream->seek(item.size / 3);
            EXPECT_EQ(TextOf(stream->readRest()), items[item.name].substr(item.size / 3)) << item.name;
        }
    }
}

TEST(ZipWriter, TakesOverWhatAnotherArchiveHasPacked) {
    auto items = SampleItems();
    for (std::string password : {"", "secret"}) {
        std::string source = WriteArchive(items, password);
        const ZipReader reader = Open(source, password);
        CMemStream copied;
        ZipWriter writer(copied);
        // Here add gets a stream that comes from another reader. The new archive has no password,
        // so the items of an encrypted source must be readable from it without one.
        for (const ZipItem& item : reader.items()) writer.add(item.name, *reader.open(item));
        writer.finish();
        const ZipReader copies(std::make_shared<CMemStream>(copied.getBuffer()));
        ASSERT_EQ(copies.items().size(), items.size());
        for (const ZipItem& item : copies.items())
            EXPECT_EQ(TextOf(copies.unzipItemToMemory(item)), items[item.name]) << item.name;
    }

    // A damaged photo costs neither the copy nor the rest of the photo.
    std::string damaged = WriteArchive({{"a.jpg", std::string(1000, 'x')}});
    // The picture is stored unpacked, so its letters can be found in the archive and changed in
    // place.
    damaged[damaged.find("xxx") + 500] = 'y';
    const ZipReader reader = Open(damaged);
    CMemStream copied;
    ZipWriter writer(copied);
    writer.add("b.jpg", *reader.open(reader.items()[0]));
    writer.finish();
    const ZipReader copies(std::make_shared<CMemStream>(copied.getBuffer()));
    // Asks for 999 of the 1000 bytes and so stops short of the end, where a damaged item makes
    // reading throw. The changed byte is at 500, which leaves 500 + 1 + 498.
    EXPECT_EQ(TextOf(copies.open(copies.items()[0])->readBlock(999)),
              std::string(500, 'x') + 'y' + std::string(498, 'x'));
}

TEST(ZipReader, ReadsWhatOthersWrite) {
    TestFolder folder;
    // Each archive has its own difficulty. In a.zip ten bytes stand in front, so all offsets are
    // ten too small, and the comment begins like an end record. In unsaid.zip the flag for sizes
    // after the data is cleared in the directory entry of the first item only. The limit of 1 for
    // many.zip makes its two items too many for the ordinary end record.
    RunPython(R"(
import io, zipfile
class Pipe(io.RawIOBase):  # cannot seek: the sizes follow the data
    def __init__(self): self.data = b''
    def writable(self): return True
    def write(self, data): self.data += bytes(data); return len(data)
pipe = Pipe()
with zipfile.ZipFile(pipe, 'w', zipfile.ZIP_DEFLATED) as archive:
    archive.comment = b'PK\5\6, and a comment of a hundred bytes'.ljust(100)
    archive.writestr('a.txt', 'hello ' * 1000)
    archive.writestr('folder/', '')
    archive.writestr('folder/b', 'stored', zipfile.ZIP_STORED)
open(sys.argv[1] + '/a.zip', 'wb').write(b'0123456789' + pipe.data)
open(sys.argv[1] + '/far.zip', 'wb').write(pipe.data + b'x' * 65536)
data, entry = bytearray(pipe.data), pipe.data.find(b'PK\1\2')
data[entry + 8] = 0  # the directory does not say so
open(sys.argv[1] + '/unsaid.zip', 'wb').write(data)
for name, most in ('/large.zip', 65535), ('/many.zip', 1):
    zipfile.ZIP_FILECOUNT_LIMIT = most
    with zipfile.ZipFile(sys.argv[1] + name, 'w', zipfile.ZIP_DEFLATED) as archive:
        archive.writestr('empty', '')
        with archive.open('a.txt', 'w', force_zip64=True) as item: item.write(b'hello ' * 3)
)",
              folder.path());
    ZipReader reader(folder / "a.zip");
    ASSERT_EQ(reader.items().size(), 3u);
    // The text repeats every 6 letters and 5990 is 998 * 6 + 2, so the last ten letters begin at
    // the first l of a "hello".
    EXPECT_EQ(TextOf(reader.unzipItemToMemory(reader.items()[0])).substr(5990), "llo hello ");
    EXPECT_TRUE(reader.items()[1].isDirectory);
    EXPECT_EQ(TextOf(reader.unzipItemToMemory(reader.items()[2])), "stored");
    // A comment can have at most 65535 bytes. With 65536 more behind it, the end record lies
    // farther back than any comment allows.
    EXPECT_THROW(ZipReader(folder / "far.zip"), DamagedData);
    ZipReader unsaid(folder / "unsaid.zip");
    EXPECT_EQ(unsaid.unzipItemToMemory(unsaid.items()[0]).size(), 6000u);

    // With the numbers of large archives, in an item's header and at the end.
    for (std::string name : {"/large.zip", "/many.zip"}) {
        ZipReader large(folder.path() + name);
        EXPECT_EQ(TextOf(large.unzipItemToMemory(large.items().back())), "hello hello hello ") << name;
    }

    // In the locale's code page.
    EXPECT_EQ(Open(WriteArchive({{"\xB1\xD7\xB8\xB2.png", ""}})).items()[0].name, "그림.png");

    ZipReader locked(KX_TEST_DATA "/common/locked.zip", "pass word");
    EXPECT_EQ(TextOf(locked.unzipItemToMemory(locked.items()[0])), "locked text, locked text, locked text\n");
    EXPECT_EQ(TextOf(locked.unzipItemToMemory(locked.items()[1])), "x");
    // The wrong password may be noticed at opening or at unpacking, so both are inside the try.
    // The code of the error is checked too, since it tells a missing password from damage.
    try {
        ZipReader guessed(KX_TEST_DATA "/common/locked.zip", "wrong");
        guessed.unzipItemToMemory(guessed.items()[0]);
        FAIL();
    } catch (const EngineError& error) {
        EXPECT_EQ(error.code(), kErrorPasswordNeeded);
    }
}

// A ".." takes away the folder before it, or nothing at the top: "a/../../../b/../c" loses a, then
// stays at the top, loses b and leaves c. Backslashes separate like slashes and a drive is
// dropped, but dots inside a longer name stay. The name may end up empty.
TEST(ZipReader, KeepsItemsInsideTheirFolder) {
    const std::pair<const char*, const char*> names[] = {
        {"../../etc/x", "etc/x"},
        {"../x", "x"},
        {"/abs/x", "abs/x"},
        {"C:\\temp\\..\\a.txt", "a.txt"},
        {"a/../../../b/../c", "c"},
        {"..\\..\\x\\y", "x/y"},
        {"//c:/..//../x/y", "x/y"},
        {"a..b/c..", "a..b/c.."},
        {"a/../..", ""},
        {"a/..", ""},
    };
    for (auto [stored, safe] : names) {
        std::string archive = WriteArchive({{std::string(stored), "x"}});
        EXPECT_EQ(Open(archive).items()[0].name, safe) << stored;
    }
}

TEST(ZipReader, UnpacksIntoFilesAndLeavesNoHalfOnes) {
    TestFolder folder;
    std::string archive = WriteArchive({{"a/b.txt", "some text"}});
    // The item comes from a second reader of the same bytes. Both temporary readers live until the
    // end of the statement, so the reference to the item holds during the call. The folders new
    // and new/folder do not exist yet and have to be made.
    Open(archive).unzipItemToFile(Open(archive).items()[0], folder / "new/folder/b.txt");
    EXPECT_EQ(ReadTestFile(folder / "new/folder/b.txt"), "some text");

    archive[archive.find("b.txt") + 30] ^= 4;  // in the packed data
    ZipReader damaged = Open(archive);
    EXPECT_THROW(damaged.unzipItemToFile(damaged.items()[0], folder / "c.txt"), DamagedData);
    EXPECT_FALSE(std::filesystem::exists(folder / "c.txt"));
}

// So that a text or picture with one wrong byte can still be shown.
TEST(ZipReader, DeliversDamagedItemsBeforeItReportsThem) {
    // The ending .gz keeps the content unpacked, so that "stored" can be found in the archive.
    std::string archive = WriteArchive({{"b.gz", "stored"}});
    archive[archive.find("stored")] = 'S';
    const ZipReader reader = Open(archive);
    const std::unique_ptr<CStream> data = reader.open(reader.items()[0]);
    char text[10];
    // Of the six letters five are delivered and the last is held back; the next read throws. A
    // caller that takes the whole item therefore cannot miss the damage.
    EXPECT_EQ(std::string(text, data->read(text, sizeof text)), "Store");
    EXPECT_THROW(data->read(text, sizeof text), DamagedData);
}

// Whatever byte of an archive is wrong: no crash, no huge allocation, and no wrong content that counts as
// good.
TEST(ZipReader, NeverDeliversDamagedItemsAsGood) {
    const std::string first = "some text, some text, some text", second = "stored";
    const std::string whole = WriteArchive({{"a", first}, {"b.gz", second}});
    size_t refused = 0;
    for (size_t i = 0; i < whole.size(); ++i) {
        // Flips the lowest bit, the highest and then all eight, since a field may react to one
        // change and not to another.
        for (int flip : {0x01, 0x80, 0xFF}) {
            std::string damaged = whole;
            damaged[i] = static_cast<char>(damaged[i] ^ flip);
            try {
                ZipReader reader = Open(damaged);
                for (const ZipItem& item : reader.items()) {
                    std::string content = TextOf(reader.unzipItemToMemory(item));
                    // The content may be that of either item, because a flipped byte in a name
                    // goes unnoticed here. An exception other than EngineError would fail the
                    // test.
                    EXPECT_TRUE(content == first || content == second) << "byte " << i << ": " << content;
                }
            } catch (const EngineError&) {
                ++refused;
            }
        }
        // The last two bytes are the length of a comment.
        if (i < whole.size() - 2) {
            EXPECT_THROW(Open(whole.substr(0, i)), DamagedData) << "cut at " << i;
        }
    }
    // There are three tries for each byte, so more than a third of them must be refused. Without
    // this, a reader that finds no items at all would pass the loop above.
    EXPECT_GT(refused, whole.size());
}

TEST(ZipReader, OneReadGivesAllThatItAsksFor) {
    const auto items = SampleItems();
    const std::string archive = WriteArchive(items);
    ZipReader reader = Open(archive);
    for (const ZipItem& item : reader.items()) {
        // Asks for ten bytes more than there are. The resize then cuts the string to what a single
        // read returned, so a read that stops early shows as a content that is too short.
        std::string content(item.size + 10, '\0');
        content.resize(reader.open(item)->read(content.data(), content.size()));
        EXPECT_TRUE(content == items.at(item.name)) << item.name;
    }
}

}  // namespace
}  // namespace kx
