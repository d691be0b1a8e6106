#include "engine/common/zip/package_writer.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

class PackageWriterTest : public testing::Test {
protected:
    PackageWriterTest() { impNativeSetTempPath(m_folder.path()); }
    ~PackageWriterTest() override { DeleteTempDirectory(); }

    std::string partsOf(const std::string& package) {
        return RunPython(R"(
import zipfile
archive = zipfile.ZipFile(sys.argv[1])
for name in archive.namelist(): print(name, archive.read(name).decode())
)",
                         package);
    }

    TestFolder m_folder;
};

TEST_F(PackageWriterTest, PutsAllPartsIntoThePlaceOfTheOldFile) {
    WriteTestFile(m_folder / "a.docx", "old");
    PackageWriter package;
    CStream& text = package.openPart("word/document.xml");
    text.write("te", 2);
    package.openPart("empty");
    package.openPart("docProps/document.xml").write("other", 5);
    text.write("xt", 2);
    EXPECT_TRUE(package.hasPart("empty"));
    EXPECT_FALSE(package.hasPart("document.xml"));
    package.commit(m_folder / "a.docx");
    EXPECT_EQ(partsOf(m_folder / "a.docx"), "word/document.xml text\nempty \ndocProps/document.xml other\n");

    PackageWriter().commit(m_folder / "a.docx");
    EXPECT_EQ(partsOf(m_folder / "a.docx"), "");
}

TEST_F(PackageWriterTest, LeavesTheOldFileWhereverTheDiskIsFull) {
    std::string path = m_folder / "a.docx";
    auto save = [&] {
        PackageWriter package;
        package.openPart("word/document.xml").write("text", 4);
        package.commit(path);
    };
    save();
    size_t size = ReadTestFile(path).size();
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, SIG_IGN);
    for (size_t room = 4; room <= size; ++room) {
        WriteTestFile(path, "old");
        rlimit limit{room, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
        if (room < size) {
            EXPECT_THROW(save(), EngineError) << room;
        } else {
            save();
        }
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_EQ(ReadTestFile(path) == "old", room < size) << room;
    }
}

}  // namespace
}  // namespace kx
