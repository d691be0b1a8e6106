// Runs a Java program of this folder in a machine of its own, which loads the library as the app does.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "tests/support/independent.h"

namespace kx {

// What it printed. It works in `folder`, and is given the library's folder before the arguments. The test
// fails when the program does.
inline std::string RunJavaProgram(const TestFolder& folder, const std::string& program,
                                  const std::string& arguments = {}) {
    const std::string command = "cd '" + folder.path() +
                                "' && LC_ALL=C.UTF-8 java -Xcheck:jni -Djava.io.tmpdir=. -cp " KX_HOST_CLASSES
                                " " +
                                program + " " KX_LIBRARY_FOLDER " " + arguments + " >heard 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << program;
    return ReadTestFile(folder / "heard");
}

}  // namespace kx
