/*
 * Drives the library through its whole life twice in one process and checks which events each call
 * brings. Events pile up until heard() takes them, so the test empties them before a call whose
 * own events it wants to see alone. Work goes on only while the test plays the app's timer.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "tests/jni/app_test.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

class LifeCycleTest : public AppTest {
protected:
    void open(const std::string& path) {
        const std::string folder = m_folder / "", none;
        call("IOpen", path, 800, 1200, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, folder, folder, 0, 0, 0, none, none,
             none);
    }
    // As the app does while it has been asked for its timer.
    std::string work() {
        std::string all = heard();
        // Adding one turns npos into 0, so an event that never came counts as earlier than one at
        // position 0. The loop runs while the last start is later than the last stop, for at most
        // 1000 ticks.
        for (int tick = 0; tick < 1000 && all.rfind("OnTimerStart") + 1 > all.rfind("OnTimerStop") + 1;
             ++tick) {
            call("ITimer");
            const std::string more = heard();
            if (!more.empty()) all += (all.empty() ? "" : "\n") + more;
        }
        return all;
    }

    // The name mixes scripts and an emoji, so the paths passed to IOpen test the conversion of
    // strings too.
    const TestFolder m_folder{"메모 مذكرة 🗒"};
};

TEST_F(LifeCycleTest, RunsAsOftenAsTheAppWants) {
    const std::string unknown = m_folder / "파일 🗒.unknown";
    std::ofstream(unknown) << "text";
    // The second run shows that the library can be initialized again after IFinalize.
    for (int run = 0; run < 2; ++run) {
        call("ISetHeapSize", 64);
        call("IInitialize", 800, 1200, 0, 0, 0, 0, 0, 0, 0, 96);
        EXPECT_THAT(heard(), HasSubstr("OnInitComplete(1)"));

        open(m_folder / "없는 파일.png");
        EXPECT_THAT(work(), HasSubstr("OnLoadFail(-4)"));
        open(unknown);
        EXPECT_THAT(work(), HasSubstr("OnLoadFail(-"));

        open(unknown);
        heard();
        call("IThreadSuspend", 1);
        EXPECT_EQ(heard(), "OnTimerStop()");
        // While suspended, a tick must do nothing.
        call("ITimer");
        EXPECT_EQ(heard(), "");
        call("IThreadSuspend", 0);
        EXPECT_EQ(heard(), "OnTimerStart()");
        call("ICancel");
        heard();

        call("IClose");
        EXPECT_EQ(heard(), "OnTimerStop()\nOnCloseDoc()");
        call("IFinalize");
        EXPECT_EQ(heard(), "OnCloseDoc()\nOnTimerStop()\nOnFinalizeComplete()");
        call("IReDraw");
        EXPECT_EQ(heard(), "");
    }
    // Only the file written at the start may remain, so nothing temporary was left behind.
    EXPECT_EQ(std::distance(fs::directory_iterator(m_folder.path()), {}), 1);
}

}  // namespace
}  // namespace kx
