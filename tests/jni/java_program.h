// Runs a Java program of this folder in a machine of its own, which loads the library as the app does.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "engine/common/stream/file.h"
#include "tests/support/independent.h"

namespace kx {

// A package that a test has built, for the program to open.
inline void WriteTestFile(const std::string& path, CStream& content) {
    content.seek(0);
    CFile file(path, FileMode::create);
    file.copyFrom(content, content.getSize());
    file.close();
}

// What it printed. It works in `folder`. The test fails when the program does.
inline std::string RunJava(const TestFolder& folder, const std::string& program) {
    const std::string command = "cd '" + folder.path() +
                                "' && LC_ALL=C.UTF-8 java -Xcheck:jni -Djava.io.tmpdir=. -cp " KX_HOST_CLASSES
                                " " +
                                program + " >heard 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << program;
    return ReadTestFile(folder / "heard");
}

// The program is given the library's folder before the arguments. KX_WITHOUT names a native or answer that is
// to be missing: see tools/natives.py.
inline std::string RunJavaProgram(const TestFolder& folder, const std::string& program,
                                  const std::string& arguments = {}) {
    const char* missing = std::getenv("KX_WITHOUT");
    const std::string without = missing ? "host.Without " + std::string(missing) + " " : "";
    return RunJava(folder, without + program + " " KX_LIBRARY_FOLDER " " + arguments);
}

}  // namespace kx
