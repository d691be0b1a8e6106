// Files of every kind, opened one after the other in one process as the app does it. KX_FILES names a folder
// to take in place of the test data; what is slow is then printed.

#include <malloc.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <iostream>

#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/model/document.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Runs real files through the engine one after another, and checks how each went and what stays
// behind. EveryFile lists a folder tree in sorted order, so that runs over the same files open
// them in the same sequence. Both tests begin with startWith, which restarts the engine under a
// given heap size, and then hand the paths to show. That sends its requests through work, which
// ticks until the engine is idle, while the listener writes the result into outcome.
std::vector<std::string> EveryFile() {
    const char* folder = std::getenv("KX_FILES");
    std::vector<std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder ? folder : KX_TEST_DATA))
        if (entry.is_regular_file() && entry.path().extension() != ".rgba") files.push_back(entry.path());
    std::ranges::sort(files);
    return files;
}

// Font paths that the engine gets from here and not from an app: a fallback font first, then three
// faces of one family.
class PhoneFonts : public AppQueries {
    std::vector<std::string> BNativeGetSystemFontPathArray() override {
        std::vector<std::string> files{"/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf"};
        for (const char* family : {"Sans", "Serif", "Mono"})
            files.push_back("/usr/share/fonts/truetype/liberation2/Liberation" + std::string(family) +
                            "-Regular.ttf");
        return files;
    }
};

class EveryFileTest : public EngineTest {
protected:
    EveryFileTest() {
        SetDocumentDriver(nullptr);
        SetAppQueries(&fonts);
        // A later result overwrites an earlier one, so a file that loads and then ends the engine
        // counts as "terminated". A failure is kept as its number in text: error -1 becomes "-1",
        // which is kNoMemory.
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::terminated) outcome = kTerminated;
            if (result.code == ResultCode::loadComplete) outcome = kOpened;
            if (result.code == ResultCode::loadFailed)
                outcome = std::to_string(result.data.as<LoadResult>().error);
        };
    }
    // The fonts are a member and are destroyed after this body, so the pointer to them is
    // withdrawn while they still exist.
    ~EveryFileTest() override { SetAppQueries(nullptr); }

    void startWith(int32_t heapMib) {
        // A test may call this twice; the running engine is ended before the heap size changes,
        // and start() then begins under the new one.
        send(EventCode::finalise, FinaliseEvent{true});
        impNativeSetHeapSize(heapMib);
        ASSERT_EQ(start(), kRequestTaken);
    }

    void work(const std::string& what, EventCode code, AnyRecord record = {}) {
        using Clock = std::chrono::steady_clock;
        constexpr std::chrono::seconds kSlow(5), kTooLong(120);
        const auto begin = Clock::now();
        send(code, std::move(record));
        while (timerIsOn && Clock::now() - begin < kTooLong) tick();
        EXPECT_FALSE(timerIsOn) << what << " never ends";
        const auto taken = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - begin);
        // The units are converted for the comparison: 5000 ms is not yet slow, 5001 ms is.
        if (taken > kSlow) std::cout << "slow: " << taken.count() << " ms to " << what << std::endl;
    }

    // Opens it, goes to its end, saves a copy, and closes it. How it went, as the app hears it.
    std::string show(const std::string& path) {
        // Stays if opening ends without any of the three results that the listener knows.
        outcome = "nothing";
        work("open " + path, EventCode::open, OpenEvent{.path = path});
        if (outcome == kOpened) {
            work("turn to the end of " + path, EventCode::lastPage);
            // There is a text document only for some kinds of file; for the others the pointer is
            // null and no flag is set.
            if (CWpDocument* text = GetTextDocument(*GetEngineContext())) text->m_bModified = true;
            // The copy keeps the ending: "b.docx" is saved as "copy.docx", and the next file with
            // that ending uses the same name.
            const std::string copy = folder / "copy" + std::filesystem::path(path).extension().string();
            work("save " + path, EventCode::save, SaveEvent{.path = copy, .isTemporary = true});
        }
        work("close " + path, EventCode::close);
        answers();  // they would add up
        return outcome;
    }

    static constexpr char kOpened[] = "opened", kTerminated[] = "terminated", kNoMemory[] = "-1";

    PhoneFonts fonts;
    TestFolder folder;
    std::string outcome;
};

TEST_F(EveryFileTest, EndsAsWithoutALimitOrForWantOfMemory) {
    const std::vector<std::string> files = EveryFile();
    std::vector<std::string> expected;
    startWith(2000);
    for (const std::string& file : files) expected.push_back(show(file));
    startWith(64);
    for (size_t i = 0; i < files.size(); ++i) {
        const std::string found = show(files[i]);
        if (found == expected[i]) continue;
        EXPECT_TRUE(found == kNoMemory || found == kTerminated)
            << files[i] << ": " << found << " in place of " << expected[i];
        // Whatever the small heap did to the last file, a small text must still open afterwards in
        // the same process.
        EXPECT_EQ(show(KX_TEST_DATA "/xwp/report.txt"), kOpened) << "after " << files[i];
    }
}

TEST_F(EveryFileTest, LeavesNothingBehind) {
    const auto countHandles = [] {
        // Listing the folder takes a handle itself, but does so in both counts, so the comparison
        // is not affected.
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    // Large blocks that malloc maps separately are counted in hblkhd and not in uordblks, so both
    // are added.
    const auto usedMemory = [] { return static_cast<int64_t>(mallinfo2().uordblks + mallinfo2().hblkhd); };
    startWith(200);
    const std::vector<std::string> files = EveryFile();
    const auto showAll = [&] {
        const int64_t before = usedMemory();
        for (const std::string& file : files) show(file);
        return usedMemory() - before;
    };
    // The first round fills the caches and is not measured; the handles are counted after it for
    // the same reason.
    showAll();
    const auto handles = countHandles();
    // Caches of fonts and glyphs differ a little from round to round; what is lost adds up.
    constexpr int64_t kNoise = 10 << 10;
    // A loss in each round shows in both numbers, growth that happens once in one of them: 30 KiB
    // and 2 KiB give 2 KiB, which is below the 10 KiB allowed.
    EXPECT_LT(std::min(showAll(), showAll()), kNoise);
    EXPECT_EQ(countHandles(), handles);
}

}  // namespace
}  // namespace kx
