#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>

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
                                " host.OpenFile " KX_LIBRARY " '" +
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
    const std::string folder = testing::TempDir() + "open 파일";
    fs::remove_all(folder);
    fs::create_directories(folder + "/a folder.docx");
    std::ofstream(folder + "/글.unknown") << "text";

    const std::pair<const char*, const char*> cases[] = {
        {"none.docx", "There is no file none.docx."},
        {"a folder.docx", "a folder.docx is a folder, not a file."},
        {"글.unknown", " 글.unknown"},  // the engine's own answer
    };
    for (auto [file, reason] : cases) {
        const ProgramRun run = OpenFile(folder, file);
        EXPECT_THAT(run.output, HasSubstr(reason));
        EXPECT_THAT(run.output, Not(HasSubstr("WARNING")));
        EXPECT_EQ(run.exitCode, 1) << file;
    }
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);
    fs::remove_all(folder);
}

}  // namespace
}  // namespace kx
