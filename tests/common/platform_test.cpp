#include "engine/common/platform.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/common/clipboard_folders.h"
#include "engine/common/platform_java.h"
#include "tests/function_task.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

namespace fs = std::filesystem;
using testing::EndsWith;
using testing::StartsWith;

class PlatformTest : public testing::Test {
protected:
    PlatformTest() {
        impNativeSetTempPath(m_folder.path());
        impNativeSetClipboardDirectory(m_folder / "clipboard");
    }
    ~PlatformTest() override { DeleteTempDirectory(); }
    const TestFolder m_folder{"platform 메모 🗒"};
};

TEST_F(PlatformTest, TemporaryFilesHaveAFolderOfTheirOwn) {
    std::ofstream(m_folder / "notes.txt") << "the app's";
    fs::create_directory(m_folder / "kxengine.abcdef");  // as a process leaves it that was killed

    const std::string own = GetTempDirectory();
    EXPECT_THAT(own, StartsWith(m_folder / "kxengine."));
    EXPECT_EQ(GetTempDirectory(), own);
    EXPECT_FALSE(fs::exists(m_folder / "kxengine.abcdef"));

    // Another process that starts now leaves it alone.
    EXPECT_NE(std::system(("flock -n '" + own + "' true").c_str()), 0);

    fs::create_directory(own + "pages");
    fs::create_directory_symlink(m_folder.path(), own + "pages/link");
    EXPECT_TRUE(DeleteDirectory(own + "pages"));
    EXPECT_FALSE(fs::exists(own + "pages"));
    EXPECT_FALSE(DeleteDirectory(m_folder.path()));
    EXPECT_FALSE(DeleteDirectory(own + "../"));

    DeleteTempDirectory();
    EXPECT_FALSE(fs::exists(own));
    EXPECT_TRUE(FileExists(m_folder / "notes.txt"));
}

TEST_F(PlatformTest, ClipboardFoldersRotate) {
    for (int call = 0; call < 31; ++call) {
        const std::string folder = NextClipboardDirectory();
        EXPECT_THAT(folder, EndsWith(testing::PrintToString(call % 30)));
        EXPECT_TRUE(fs::is_empty(folder));
        std::ofstream(folder + "/copied") << call;
    }
    const std::string parent = m_folder / "clipboard/qdclip1/";
    std::ofstream(parent + "_qdclip1_num") << "12";
    EXPECT_EQ(NextClipboardDirectory(), parent + "00");
    EXPECT_EQ(NextClipboardDirectory(), parent + "01");

    std::ofstream(m_folder / "diary") << "mine";
    fs::remove(parent + "_qdclip1_num");
    fs::create_symlink(m_folder / "diary", parent + "_qdclip1_num");
    NextClipboardDirectory();
    EXPECT_EQ(fs::file_size(m_folder / "diary"), 4u) << "the counter is written beside what a link leads to";

    const std::string copied = NextClipboardDirectory() + "/copied";
    fs::create_symlink(m_folder / "diary", copied);
    WriteClipboardFile(copied, "words", 5);
    EXPECT_EQ(fs::file_size(m_folder / "diary"), 4u);
    for (const std::string& file : {copied, parent + "_qdclip1_num"})
        EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    impNativeSetClipboardDirectory(m_folder / "missing/clipboard");
    EXPECT_EQ(NextClipboardDirectory(), m_folder / "qdclip1/00");
    impNativeSetClipboardDirectory("/proc");  // is there, and takes no folders
    EXPECT_EQ(NextClipboardDirectory(), m_folder / "qdclip1/01");
    impNativeSetClipboardDirectory("");
    EXPECT_EQ(BGetClipboardDirectory(), "/proc") << "an empty setting changes nothing";
}

TEST_F(PlatformTest, LocalesChooseTheCodePage) {
    EXPECT_EQ(LocaleCodePage(), 949);
    for (auto [locale, codePage] :
         {std::pair{2, 1251}, {1, 949}, {44, 932}, {50, 1255}, {51, 949}, {0, 949}}) {
        impNativeSetLocale(locale);
        EXPECT_EQ(LocaleCodePage(), codePage) << locale;
    }
    impNativeSetLocale(1);
}

TEST_F(PlatformTest, FilesTellWhatTheyAre) {
    std::ofstream(m_folder / "file") << "12345";
    fs::permissions(m_folder / "file", fs::perms::owner_read);
    const auto file = GetFileInfo(m_folder / "file");
    ASSERT_TRUE(file);
    EXPECT_TRUE(file->size == 5 && file->isReadOnly && !file->isDirectory);
    EXPECT_TRUE(GetFileInfo(m_folder.path())->isDirectory);
    EXPECT_FALSE(GetFileInfo(m_folder / "none"));
    EXPECT_FALSE(FileExists(m_folder.path()));
    EXPECT_EQ(GetFileNameFromPath("a/b\\c.txt"), "c.txt");
}

TEST(Platform, MemoryFollowsTheScreenUntilTheAppAsksForIt) {
    const auto mibFor = [](int32_t width, int32_t height) {
        FitHeapSizeToScreen(width, height);
        return BGetAvailableMemSize() >> 20;
    };
    EXPECT_EQ(mibFor(800, 1200), 60);
    EXPECT_EQ(mibFor(1440, 3200), 276);
    impNativeSetHeapSize(100);
    EXPECT_EQ(mibFor(1440, 3200), 100);
}

TEST(AppQueriesTest, AreAskedOnTheMainTask) {
    struct App : AppQueries {
        std::vector<std::string> BNativeGetSystemFontPathArray() override {
            return std::vector<std::string>(40, "font.ttf");
        }
        std::vector<std::string> BNativeGetCustomFontDataPathArray() override { return {"none", "own"}; }
        std::vector<uint8_t> BNativeGetCustomFontDataArray(const std::string& path) override {
            return std::vector<uint8_t>(path == "own" && IsOnMainTask() ? 9 : 0);
        }
        std::optional<ResourceText> BNativeOnGetResStringID(int32_t id) override {
            if (id != 7 || !IsOnMainTask()) return {};
            return ResourceText{u"제목", true};
        }
    } app;
    SetAppQueries(&app);

    std::optional<ResourceText> title;
    RunAsTask([&] {
        title = LoadResString(7);
        impNativeInitSystemFontMemory();
    });
    ASSERT_TRUE(title);
    EXPECT_EQ(title->text, u"제목");
    const auto fonts = GetSystemFontInfo();
    ASSERT_EQ(fonts.size(), 31u);
    EXPECT_EQ(fonts.back().data.size(), 9u);

    impNativeClearSystemFontMemory();
    SetAppQueries(nullptr);
    EXPECT_FALSE(LoadResString(7));
}

}  // namespace
}  // namespace kx
