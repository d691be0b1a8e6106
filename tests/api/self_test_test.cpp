/*
 * Runs the library's diagnosis on five files, from an empty name to one of 2000 bytes, and looks
 * for the line that each must produce.
 */
#include "engine/api/exports/self_test.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "tests/support/independent.h"

namespace kx {
namespace {

// Global, because the callback captures nothing and could not reach a local vector.
std::vector<std::string> lines;

bool Says(std::string_view text) {
    return std::ranges::any_of(lines, [&](const auto& line) { return line.find(text) != std::string::npos; });
}

TEST(SelfTest, TellsWhatFailsAndHowLongTheRestTakes) {
    TestFolder folder;
    WriteTestFile(folder / "good", std::string(2000, 'x'));
    WriteTestFile(folder / "empty", "");
    WriteTestFile(folder / "short", "1234");
    const std::pair<std::string, const char*> cases[] = {
        {"", "Fail : File Open Test"},
        {folder / "missing", "Function error : BFopen["},
        {folder / "empty", "Function error : BFseek, BFtell"},
        {folder / "short", "Function error : BFread"},
        {folder / "good", "6. File read (1024byte * 100000) : "},
    };
    for (const auto& [file, expected] : cases) {
        lines.clear();
        VxLibraryDiagnosis(file, [](const std::string& line) { lines.push_back(line); });
        EXPECT_TRUE(Says(expected)) << file;
        // The timing of reads appears for the good file alone.
        EXPECT_EQ(Says("File read"), file == folder / "good");
        EXPECT_EQ(lines.back(), "Diagnosis End");
    }
    // The good file came last, so these are still its lines.
    EXPECT_FALSE(Says("error"));
}

}  // namespace
}  // namespace kx
