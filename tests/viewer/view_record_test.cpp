/*
 * Saves the positions at which documents were left and reads them back, through the engine's
 * functions and byte by byte. leave() creates a document, sets the view in the context and saves
 * its record; loadPosition() then looks up one document, and ReadViewRecords() gives the whole
 * list, with the document left last at its end.
 */
#include "engine/viewer/open/view_record.h"

#include <gtest/gtest.h>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/platform.h"
#include "tests/support/independent.h"
#include "tests/viewer/numbered_pages.h"

namespace kx {
namespace {

class ViewRecordTest : public ::testing::Test {
protected:
    ViewRecordTest() {
        impNativeSetBookMarkPath(m_folder.path());
        m_context = &m_document.open();
    }
    ~ViewRecordTest() override { Globals().startAnew(); }

    std::string leave(const std::string& name, int32_t page, int32_t zoom = 150) {
        const std::string path = m_folder / name;
        // The content is the name itself, so "a.tvk" has the 5 bytes that its record tells. A file
        // of another size no longer matches its record.
        WriteTestFile(path, name);
        Globals().document.path = path;
        m_context->currentPage = page;
        m_context->zoom = zoom;
        m_context->scroll = {30, 40};
        m_context->rotation = 270;
        EXPECT_TRUE(SaveViewRecord(*m_context));
        return path;
    }

    TestFolder m_folder;
    NumberedPages m_document;
    EngineContext* m_context;
};

TEST_F(ViewRecordTest, TheLastHundredDocumentsAreRemembered) {
    for (int i = 1; i <= 101; ++i) leave("d" + std::to_string(i) + ".tvk", i);
    // A header of 19 bytes, then 1316 for each record: the 101st has pushed out the first.
    EXPECT_EQ(GetFileInfo(BGetBookmarkPath())->size, 19 + 100 * 1316);
    EXPECT_FALSE(loadPosition(m_folder / "d1.tvk"));
    const auto second = loadPosition(m_folder / "d2.tvk");
    ASSERT_TRUE(second);
    EXPECT_EQ(second->page, 2);
    EXPECT_EQ(second->zoom, 150);
    EXPECT_EQ(second->position, VxPoint(30, 40));
    EXPECT_EQ(second->rotation, 270);
    EXPECT_EQ(second->label, "d2.tvk");
    EXPECT_EQ(ReadViewRecords().back().page, 101);
}

TEST_F(ViewRecordTest, ADocumentHasOneRecordWhichKeepsItsLabel) {
    leave("a.tvk", 1);
    SaveViewRecord(*m_context, "My place");
    leave("b.tvk", 2);
    const std::string path = leave("a.tvk", 3);
    const auto records = ReadViewRecords();
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[1].path, path);
    EXPECT_EQ(records[1].page, 3);
    EXPECT_EQ(records[1].label, "My place");
    // Leaving a.tvk again moved its record to the end. Saving with a label changes the record
    // where it stands.
    Globals().document.path = records[0].path;
    SaveViewRecord(*m_context, "Keeps its index");
    EXPECT_EQ(ReadViewRecords().front().label, "Keeps its index");
    // A document that was changed since begins anew.
    WriteTestFile(path, "longer than it was");
    EXPECT_FALSE(loadPosition(path));
}

// The app's other programs read this file too.
TEST_F(ViewRecordTest, RecordsHaveTheirFixedPlaces) {
    leave("a.tvk", 7, 300);
    // A record is a path of 1024 bytes, 16 bytes of big-endian numbers, 5 single bytes and a label
    // of 256 between tags of 7 and 8: 1316 together.
    EXPECT_EQ(RunPython(R"(
import struct
data = open(sys.argv[1], "rb").read()
record = data[19:]
size, _, zoom, x, y, page = struct.unpack(">IIHHHH", record[1024:1040])
print(data[:19], len(record), record[:1024].rstrip(b"\0")[-6:], size, zoom, x, y, page, *record[1040:1045],
      record[1045:1052], record[1052:1308].rstrip(b"\0"), record[1308:])
)",
                        BGetBookmarkPath()),
              "b'Vexalune_info_file\\x00' 1316 b'/a.tvk' 5 300 30 40 7 3 0 0 255 0 b'<LABEL>' b'a.tvk' "
              "b'</LABEL>'\n");
}

TEST_F(ViewRecordTest, DamageCostsWhatComesAfterIt) {
    leave("a.tvk", 1);
    leave("b.tvk", 2);
    std::string file = ReadTestFile(BGetBookmarkPath());
    // One byte short, the second record is no longer whole, and only the first is read.
    WriteTestFile(BGetBookmarkPath(), file.substr(0, file.size() - 1));
    EXPECT_EQ(ReadViewRecords().size(), 1u);
    WriteTestFile(BGetBookmarkPath(), "something else altogether");
    EXPECT_TRUE(ReadViewRecords().empty());
    leave("c.tvk", 3);
    EXPECT_EQ(ReadViewRecords().size(), 1u);
    // One more save must not replace the copy of the foreign file with the good file that followed
    // it.
    leave("d.tvk", 4);
    EXPECT_EQ(ReadTestFile(BGetBookmarkPath() + ".damaged"), "something else altogether");
}

}  // namespace
}  // namespace kx
