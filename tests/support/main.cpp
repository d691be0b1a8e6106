// The main function of all test programs. A defect that an entry point keeps from the app fails the test.

#include <gmock/gmock.h>

#include "engine/common/errors.h"

namespace {

class FailOnDefect : public kx::ErrorWatcher {
    void onDefect(const std::string& what) override { ADD_FAILURE() << "The engine has a defect: " << what; }
};

}  // namespace

// Fontconfig, through which poppler finds fonts, keeps its lists by offsets that the leak check cannot
// follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\n"; }

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    static FailOnDefect watcher;
    kx::SetErrorWatcher(&watcher);
    return RUN_ALL_TESTS();
}
