// Other programs that judge what the engine writes, and make what it reads.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>
#include <string>

#include "engine/common/memory/heap.h"

namespace kx {

inline std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string TextOf(const HeapBlock& block) { return {block.data(), block.data() + block.size()}; }

// A folder of its own for one test; it goes with the object.
class TestFolder {
public:
    explicit TestFolder(const std::string& name = "kx") {
        std::string path = testing::TempDir() + name + "-XXXXXX";
        m_path = mkdtemp(path.data());
    }
    ~TestFolder() { std::filesystem::remove_all(m_path); }
    std::string operator/(const std::string& name) const { return m_path + "/" + name; }
    const std::string& path() const { return m_path; }

private:
    std::string m_path;
};

// For who works in another folder than the tests.
inline std::string TestDataPath(const std::string& name) {
    return std::filesystem::absolute(KX_TEST_DATA "/" + name);
}

inline std::string ReadTestFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline void WriteTestFile(const std::string& path, std::string_view content) {
    std::ofstream(path, std::ios::binary) << content;
}

// Runs a Python script with one argument in `sys.argv[1]` and gives what it prints. A script that fails fails
// the test.
inline std::string RunPython(const std::string& script, const std::string& argument) {
    TestFolder folder;
    WriteTestFile(folder / "script.py", "import sys\n" + script);
    std::string command = "python3 '" + (folder / "script.py") + "' '" + argument + "' 2>&1";
    std::FILE* pipe = popen(command.c_str(), "r");
    std::string output;
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    EXPECT_EQ(pclose(pipe), 0) << output;
    return output;
}

}  // namespace kx
