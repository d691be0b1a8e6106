#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/api/protocol/results.h"
#include "engine/jni/events/post.h"
#include "tests/jni/app_test.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;

// What "./run open" runs. The test's folder stands in for the temporary one.
struct ProgramRun {
    std::string output;
    int exitCode = 0;
};
ProgramRun OpenFile(const std::string& folder, const std::string& file) {
    const std::string command = "cd '" + folder +
                                "' && java -Xcheck:jni -Djava.io.tmpdir=. -cp " KX_HOST_CLASSES
                                " host.Main " KX_LIBRARY_FOLDER " open '" +
                                file + "' pages 2>&1";
    ProgramRun run;
    FILE* program = popen(command.c_str(), "r");
    char text[1024];
    while (std::fgets(text, sizeof text, program)) run.output += text;
    run.exitCode = WEXITSTATUS(pclose(program));
    return run;
}

TEST(OpenFileTest, SaysWhyAFileCannotBeOpened) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder("open 파일");
    fs::create_directory(folder / "a folder.docx");
    std::ofstream(folder / "글.unknown") << "text";

    const std::pair<const char*, const char*> cases[] = {
        {"none.docx", "There is no file none.docx."},
        {"a folder.docx", "a folder.docx is a folder, not a file."},
        {"글.unknown", " 글.unknown"},  // the engine's own answer
    };
    for (auto [file, reason] : cases) {
        const ProgramRun run = OpenFile(folder.path(), file);
        EXPECT_THAT(run.output, HasSubstr(reason));
        EXPECT_THAT(run.output, Not(HasSubstr("WARNING")));
        EXPECT_EQ(run.exitCode, 1) << file;
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder.path()), {}), 2);
}

// An engine that shows a document of three pages, each in one color.
class PageServer {
public:
    static int32_t take(const GuiEventRecord& event, Dispatcher tell) {
        switch (event.code) {
            case EventCode::initialise:
                tell(Result(ResultCode::initialised, InitResult{.status = 1}));
                break;
            case EventCode::open:
                page = 1;
                tell(Result(ResultCode::startTimer));
                break;
            case EventCode::nextPage:
                if (page < 3) ++page, tell(Result(ResultCode::startTimer));
                break;
            case EventCode::timer:
                showPage(tell);
                break;
            default:
                break;
        }
        return kRequestTaken;
    }

private:
    static ResultRecord Result(ResultCode code, AnyRecord data = {}) {
        return {.code = code, .data = std::move(data)};
    }
    static void showPage(Dispatcher tell) {
        const std::vector<uint16_t> pixels(20 * 30, static_cast<uint16_t>(31 << (page - 1) * 5));
        tell(Result(ResultCode::loadComplete));
        tell(Result(ResultCode::pageMoved, PageMoveResult{.status = 1, .page = page, .pageCount = 3}));
        tell(Result(ResultCode::drawn, PictureResult{.pixels = pixels.data(), .width = 20, .height = 30}));
        tell(Result(ResultCode::totalLoadComplete));
        tell(Result(ResultCode::stopTimer));
    }
    inline static int32_t page = 0;
};

// An engine that asks for its timer and never gets anywhere.
int32_t TakeInVain(const GuiEventRecord& event, Dispatcher tell) {
    return event.code == EventCode::timer ? kRequestRefused : PageServer::take(event, tell);
}

class WritePagesTest : public AppTest {
protected:
    WritePagesTest() { std::ofstream(m_folder / "note.tvk") << "three pages"; }

    int writePages(int32_t (*engine)(const GuiEventRecord&, Dispatcher)) {
        SetRequestHandler(engine);
        jclass type = m_env->FindClass("host/Main");
        const jvalue arguments = JniArgument(JavaValue<std::vector<std::string>>::toJava(
            m_env, {fs::path(KX_LIBRARY).parent_path(), "open", m_folder / "note.tvk", m_folder / "out"}));
        const jint exitCode = m_env->CallStaticIntMethodA(
            type, m_env->GetStaticMethodID(type, "run", "([Ljava/lang/String;)I"), &arguments);
        m_env->ExceptionCheck();
        SetRequestHandler(nullptr);
        return exitCode;
    }

    const TestFolder m_folder{"pages 쪽"};
};

TEST_F(WritePagesTest, WritesEveryPage) {
    EXPECT_EQ(writePages(PageServer::take), 0);
    for (const char* page : {"page-0001.png", "page-0002.png", "page-0003.png"}) {
        EXPECT_TRUE(fs::exists(m_folder / "out/" + page)) << page;
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(m_folder / "out"), {}), 3);
}

TEST_F(WritePagesTest, GivesUpOnAnEngineThatGetsNowhere) {
    EXPECT_EQ(writePages(TakeInVain), 1);
    EXPECT_FALSE(fs::exists(m_folder / "out"));
}

}  // namespace
}  // namespace kx
