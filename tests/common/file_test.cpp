/*
 * Exercises a file class and its replace-on-commit saver against real folders, reading back
 * through independent helpers what ends up on the disk. A save writes through the replacement's
 * file() and takes effect at commit(); whatever ends it earlier has to leave the old file as it
 * was. Saves that must die or run as another user happen in forked children, whose exit status
 * carries the error back to the parent. The temp path, the bookmark path, the open document's
 * image and resource limits belong to the whole process, so a test that changes one generally puts
 * it back at its end.
 */
#include "engine/common/stream/file.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file_versions.h"
#include "engine/common/stream/scratch_file.h"

#include "tests/support/independent.h"

namespace kx {
namespace {

// Cuts the text to the number of bytes that read() returned, so asking for 99 yields whatever is
// left, and an empty string at the end.
std::string Read(CFile& file, size_t count) {
    std::string text(count, '\0');
    text.resize(file.read(text.data(), count));
    return text;
}

TEST(CFile, ReadsWritesAndSeeksInTurn) {
    TestFolder folder;
    CFile file(folder / "a", FileMode::create);
    file.write("0123456789", 10);
    file.seek(2);
    EXPECT_EQ(Read(file, 3), "234");
    // The read ended at position 5, so these bytes replace "56" and the next read starts at 7.
    // Switching direction without a seek must not lose the place.
    file.write("xy", 2);
    EXPECT_EQ(Read(file, 99), "789");
    EXPECT_EQ(file.getSize(), 10u);
    // The file has 10 bytes, so 11 lies beyond its end.
    EXPECT_THROW(file.seek(11), DamagedData);
    file.close();
    EXPECT_EQ(ReadTestFile(folder / "a"), "01234xy789");

    // The closed object is used again here. A failed open() returns false, whereas the constructor
    // below throws.
    EXPECT_FALSE(file.open(folder / "missing", FileMode::read));
    EXPECT_FALSE(file.open(folder.path(), FileMode::read));
    mkfifo((folder / "pipe").c_str(), 0600);
    EXPECT_FALSE(file.open(folder / "pipe", FileMode::read)) << "or it would wait here for a writer";
    EXPECT_THROW(CFile(folder / "no/such/folder", FileMode::create), EngineError);
}

TEST(CFile, LeavesNothingReadableInATemporaryFile) {
    TestFolder folder;
    impNativeSetTempPath(folder.path());
    CFile file = CFile::temporary();
    std::string text = "The secret text." + std::string(10000, '-');
    file.write(text.data(), text.size());
    // Positions 4 to 9 hold "secret", so the six new bytes end just before " text.", which the
    // next read must return.
    file.seek(4);
    file.write("other ", 6);
    EXPECT_EQ(Read(file, 6), " text.");
    text.replace(4, 6, "other ");
    file.seek(0);
    EXPECT_EQ(Read(file, text.size()), text);
    // Bytes still in a buffer would be missing from the size that is compared below.
    file.sync();

    // The file has no name, but the process still lists it.
    size_t filesSeen = 0;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code closed;
        // The link of a deleted file still begins with its old path but has a suffix, hence the
        // comparison of the start alone.
        if (!std::filesystem::read_symlink(entry, closed).string().starts_with(folder.path()) ||
            !std::filesystem::is_regular_file(entry, closed))
            continue;
        const std::string stored = ReadTestFile(entry.path());
        // The stored form is as long as the text, 10016 bytes, which identifies the file. Without
        // this count the loop could pass by finding nothing.
        filesSeen += stored.size() == text.size();
        EXPECT_EQ(stored.find("text."), std::string::npos);
        EXPECT_EQ(stored.find("----"), std::string::npos);
    }
    EXPECT_EQ(filesSeen, 1u);
    DeleteTempDirectory();
}

TEST(CFile, IsTemporaryWithoutTheAppsFolderToo) {
    const TestFolder folder;
    // Copied at once, because setenv below may invalidate what getenv returned.
    const std::string own = getenv("TMPDIR") ? getenv("TMPDIR") : "";
    impNativeSetTempPath(folder / "card/taken/out");
    DeleteTempDirectory();
    // With both the temp path and TMPDIR pointing at missing folders, creation fails until the
    // bookmark path offers a usable one.
    setenv("TMPDIR", (folder / "missing").c_str(), 1);
    EXPECT_THROW(CFile::temporary(), EngineError);
    // In the app's own storage, with its bookmarks.
    const std::string bookmarks = BGetBookmarkPath();
    impNativeSetBookMarkPath(folder.path());
    CFile file = CFile::temporary();
    file.write("0123456789", 10);
    file.seek(3);
    EXPECT_EQ(Read(file, 4), "3456");
    DeleteTempDirectory();
    // The setter takes a folder while the getter's path has one component more, so the part from
    // the last slash on is cut off.
    impNativeSetBookMarkPath(bookmarks.substr(0, bookmarks.rfind('/')));
    own.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", own.c_str(), 1);
    impNativeSetTempPath(testing::TempDir());
}

TEST(CFile, ATemporaryOneGoesOnElsewhereWhenItsFolderIsFull) {
    const TestFolder folder;
    const std::string text(10000, 'a');
    const auto isWritten = [&] {
        // Every write to /dev/full fails for lack of space, which stands for a full disk without
        // filling one.
        const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(
            OpenScratchFile(::open("/dev/full", O_RDWR | O_CLOEXEC)), std::fclose);
        std::string read(text.size(), ' ');
        // The stream buffers, so a failed write may show only when fseek flushes it. That is why
        // each result counts.
        return std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
               std::fseek(file.get(), 0, SEEK_SET) == 0 &&
               std::fread(read.data(), 1, read.size(), file.get()) == read.size() && read == text;
    };
    EXPECT_FALSE(isWritten());
    const SpareFolder spare(folder.path() + "/");
    EXPECT_TRUE(isWritten());
    // The spare file must leave no name behind in the folder that took it.
    EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
}

TEST(CFile, ReportsAFullDisk) {
    TestFolder folder;
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Keeps the hard limit, since lowering that too could prevent raising the soft limit again.
    rlimit small{100, before.rlim_max};
    // By default this signal ends the process when a write passes the limit; ignored, it lets the
    // write fail with an error.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    CFile file(folder / "a", FileMode::create);
    std::string bytes(200, 'x');
    // Buffering decides whether write() or close() meets the error, so either may throw.
    EXPECT_THROW((file.write(bytes.data(), bytes.size()), file.close()), EngineError);
    setrlimit(RLIMIT_FSIZE, &before);
}

TEST(CFile, SharesOneImageOfTheOpenDocument) {
    TestFolder folder;
    std::string path = folder / "document";
    WriteTestFile(path, "first version");
    SetDocumentFile(path, 100);
    CFile one(path, FileMode::read);
    // Both readers must see the 13 bytes from before this change, although the second one opens
    // the file after it. Each keeps its own position.
    WriteTestFile(path, "changed behind our back");
    CFile two(path, FileMode::read);
    EXPECT_EQ(Read(one, 5), "first");
    EXPECT_EQ(Read(two, 99), "first version");
    EXPECT_EQ(Read(one, 99), " version");

    FileReplacement save(path);
    save.file().write("second", 6);
    save.commit();
    // This reader is at the end of the old version; the commit must not make new bytes appear
    // there.
    EXPECT_EQ(Read(two, 99), "");
    two.seek(0);
    EXPECT_EQ(Read(two, 99), "first version") << "an open reader keeps what it reads";
    EXPECT_EQ(Read(*std::make_unique<CFile>(path, FileMode::read), 99), "second");

    // The six bytes of the document now exceed the size given here, and reading must work all the
    // same.
    SetDocumentFile(path, 3);
    CFile large(path, FileMode::read);
    EXPECT_EQ(Read(large, 99), "second");
    FreeFileImage();
}

// Ends the process, or fails, after each step of a save.
TEST(FileReplacement, LeavesTheOldFileWholeUntilTheNewOneIs) {
    TestFolder folder;
    std::string path = folder / "notes.docx";
    WriteTestFile(path, "old");
    for (int step = 0; step < 4; ++step) {
        pid_t child = fork();
        if (child == 0) {
            FileReplacement save(path);
            // _exit runs no destructors, so the replacement gets no chance to tidy up, just as in
            // a crash.
            if (step == 0) _exit(0);
            save.file().write("new and longer", 14);
            if (step == 1) _exit(0);
            save.file().sync();
            if (step == 2) kill(getpid(), SIGKILL);
            save.commit();
            _exit(0);
        }
        waitpid(child, nullptr, 0);
        EXPECT_EQ(ReadTestFile(path), step < 3 ? "old" : "new and longer");
    }

    // Here the exception does unwind the stack, so the destructor has to discard the half-written
    // version.
    try {
        FileReplacement save(path);
        save.file().write("half", 4);
        throw EngineError(kErrorOutOfMemory);
    } catch (const EngineError&) {
    }
    EXPECT_EQ(ReadTestFile(path), "new and longer");
    // One entry means that neither this save nor the three children that ended early left a file
    // behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1)
        << "something stays behind";
}

// Saves as a user who owns nothing, and to whom root's permissions do not apply. Returns the error, or 0.
pid_t StartAsNobody(const std::function<void()>& work) {
    // A later test finds this number again in the folder name kxsaves.65534.
    constexpr uid_t kNobody = 65534;
    const pid_t child = fork();
    if (child != 0) return child;
    if (geteuid() == 0 && setuid(kNobody) != 0) _exit(1);
    try {
        work();
        _exit(0);
    } catch (const EngineError& error) {
        // An exit status keeps 8 bits and is not negative, so the code is negated here and again
        // in WaitFor. It comes back unchanged from -1 down to -255.
        _exit(-error.code());
    }
}

// Gives 0 or the negative error code of a child that exited, and 1 for one that was killed. If the
// child was already waited for, status stays -1, which also counts as not exited.
int WaitFor(pid_t child) {
    int status = -1;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? -WEXITSTATUS(status) : 1;
}

void Save(const std::string& path, const std::string& content) {
    FileReplacement save(path);
    save.file().write(content.data(), content.size());
    save.commit();
}

int SaveAsNobody(const std::string& path, const std::string& content) {
    return WaitFor(StartAsNobody([&] { Save(path, content); }));
}

TEST(FileReplacement, LeavesAWriteProtectedFile) {
    TestFolder folder;
    const std::string path = folder / "notes.docx";
    WriteTestFile(path, "old");
    chmod(path.c_str(), 0444);
    // Anybody may create and rename files here, so the file's own mode is what has to stop the
    // save.
    chmod(folder.path().c_str(), 0777);
    EXPECT_EQ(SaveAsNobody(path, "new"), kErrorCannotCreateFile);
    EXPECT_EQ(ReadTestFile(path), "old");
}

// The user may write to the file but not put another in its place, so the new content has to go
// into the existing file. Saving a shorter text first shows that the old tail is cut off, and a
// longer one that the file grows.
TEST(FileReplacement, WritesIntoAFileThatMayNotBeReplaced) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can save as somebody else";
    TestFolder temporary;
    chmod(temporary.path().c_str(), 0777);
    impNativeSetTempPath(temporary.path());
    DeleteTempDirectory();
    const mode_t folders[] = {0755, 0711, 01777};  // without new files, without a list, and shared by all
    for (const mode_t mode : folders) {
        TestFolder folder;
        const std::string path = folder / "notes.docx";
        WriteTestFile(path, "old and longer");
        chmod(path.c_str(), 0666);
        chmod(folder.path().c_str(), mode);
        EXPECT_EQ(SaveAsNobody(path, "new"), 0) << std::oct << mode;
        EXPECT_EQ(ReadTestFile(path), "new");
        EXPECT_EQ(SaveAsNobody(path, "new and longer still"), 0);
        EXPECT_EQ(ReadTestFile(path), "new and longer still");
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1);

        // A large document that is open still reads its old content.
        SetDocumentFile(path, 5);
        // The document has 20 bytes, more than the 5 given above. Writing into the file would
        // change what its reader sees, so the save must fail.
        EXPECT_LT(SaveAsNobody(path, "newest"), 0);
        EXPECT_EQ(ReadTestFile(path), "new and longer still");
        FreeFileImage();
    }
    impNativeSetTempPath(testing::TempDir());
}

// The process is killed while it copies the new version over the old one.
TEST(FileReplacement, IsCompletedAtTheNextStartWhereAFileMayNotBeReplaced) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can save as somebody else";
    // Large enough for the copying to take a while, so that the kill can land in the middle.
    constexpr size_t kSize = 8 << 20;
    const std::string fresh(kSize, 'n');
    for (const bool isChangedMeanwhile : {false, true}) {
        TestFolder storage, folder;
        chmod(storage.path().c_str(), 0777);
        chmod(folder.path().c_str(), 0755);
        impNativeSetTempPath(storage.path());
        const std::string path = folder / "notes.docx", kept = storage / "kxsaves.65534";
        // Gives -1 where the file is missing or too short, which equals neither letter.
        const auto byteAt = [&](size_t place) {
            std::ifstream file(path);
            return file.seekg(static_cast<std::streamoff>(place)).get();
        };
        // Timing decides where the kill lands, so this repeats until the first byte is new and the
        // last still old, at most 20 times.
        for (int tries = 0; tries < 20 && (byteAt(0) != 'n' || byteAt(kSize - 1) != 'o'); ++tries) {
            std::filesystem::remove_all(kept);
            WriteTestFile(path, std::string(kSize, 'o'));
            chmod(path.c_str(), 0666);
            // The loop below watches the first byte and stops when it changes or the child has
            // ended by itself.
            const pid_t child = StartAsNobody([&] { Save(path, fresh); });
            while (byteAt(0) == 'o' && waitpid(child, nullptr, WNOHANG) == 0) continue;
            kill(child, SIGKILL);
            WaitFor(child);
        }
        ASSERT_EQ(byteAt(kSize - 1), 'o') << "the process was killed too late";
        if (isChangedMeanwhile) WriteTestFile(path, "of another program");
        // Runs as the user whose interrupted save is stored. A file that was changed since then
        // must keep its new content.
        EXPECT_EQ(WaitFor(StartAsNobody(CompleteInterruptedSaves)), 0);
        EXPECT_TRUE(ReadTestFile(path) == (isChangedMeanwhile ? "of another program" : fresh));
        // The flag serves as the expected count: the stored version goes once the save is
        // completed, but stays when it could not be applied.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(kept), {}), isChangedMeanwhile)
            << "a version that nobody needs, or none";
    }
    impNativeSetTempPath(testing::TempDir());
}

TEST(FileReplacement, LetsTwoSavesOfOneFileGoOnSideBySide) {
    TestFolder folder;
    const std::string path = folder / "notes.docx";
    FileReplacement first(path);
    first.file().write("first", 5);
    {
        // Its destruction must remove its own file and leave the one that the first save is still
        // writing.
        FileReplacement cancelled(path);
        cancelled.file().write("half", 4);
    }
    FileReplacement last(path);
    last.file().write("la", 2);
    first.commit();
    EXPECT_EQ(ReadTestFile(path), "first");
    // Written after the other commit, so the pending file must have survived it. The later commit
    // wins.
    last.file().write("st", 2);
    last.commit();
    EXPECT_EQ(ReadTestFile(path), "last");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1);
}

TEST(FileReplacement, CreatesAFileWhereItsFolderOnlyTakesThatName) {
    TestFolder folder;
    // Occupies the names for the new version with folders that are not empty, which neither a
    // rename nor a plain removal can clear away.
    for (const std::string number : {"", "2", "3", "4", "5", "6", "7", "8"})
        std::filesystem::create_directories(folder / ".photo.jpg.saving" + number + "/in the way");
    { const FileReplacement abandoned(folder / "photo.jpg"); }
    // A save that was given up must not leave an empty file under the final name.
    EXPECT_FALSE(std::filesystem::exists(folder / "photo.jpg"));
    FileReplacement save(folder / "photo.jpg");
    save.file().write("new", 3);
    save.commit();
    EXPECT_EQ(ReadTestFile(folder / "photo.jpg"), "new");
}

TEST(FileReplacement, KeepsPermissionsLinksAndWhatItCannotReplace) {
    TestFolder folder;
    WriteTestFile(folder / "real", "old");
    chmod((folder / "real").c_str(), 0640);
    std::filesystem::create_symlink("real", folder / "link");
    // Saving through the link has to replace its target and keep both the link and the target's
    // mode.
    FileReplacement save(folder / "link");
    save.file().write("new", 3);
    save.commit();
    EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
    EXPECT_EQ(ReadTestFile(folder / "real"), "new");
    struct stat info;
    stat((folder / "real").c_str(), &info);
    EXPECT_EQ(info.st_mode & 0777, 0640u);

    std::filesystem::create_directories(folder / "folder");
    EXPECT_THROW(FileReplacement(folder / "folder"), EngineError);
    EXPECT_THROW(FileReplacement(folder / "no/such/folder"), EngineError);

    // 255 bytes is the usual limit for a name on Linux, so no longer name can be derived from it.
    // Committing without a write creates an empty file.
    std::string longName(255, 'n');
    FileReplacement longest(folder / longName);
    longest.commit();
    EXPECT_TRUE(std::filesystem::exists(folder / longName));
}

}  // namespace
}  // namespace kx
