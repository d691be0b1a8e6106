#include <gmock/gmock.h>

#include <sstream>

#include "tests/jni/java_program.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

using testing::HasSubstr;

TEST(ExampleTest, TheReadmeShowsAnAppThatWorks) {
    const std::string sources = KX_TEST_DATA "/../../";
    const std::string readme = ReadTestFile(sources + "README.md"),
                      app = ReadTestFile(sources + "host/example/Letter.java");
    const size_t start = readme.find("{\n", readme.find("```java")) + 2;
    std::istringstream shown(readme.substr(start, readme.find("\n}\n```", start) - start));
    for (std::string line; std::getline(shown, line);) EXPECT_THAT(app, HasSubstr(line + '\n'));
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    RunJavaProgram(folder, "example.Pages", ".");
    EXPECT_THAT(RunJavaProgram(folder, "example.Letter", "letter.docx ./"),
                HasSubstr("a picture of 800x1200"));
    EXPECT_THAT(RunJavaProgram(folder, "host.Main", "text letter.docx"),
                HasSubstr("Dear reader, Spring on plot 12"));
    EXPECT_GT(ReadTestFile(folder / "pages.png").size(), 100'000);
}

}  // namespace
}  // namespace kx
