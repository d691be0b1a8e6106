// The main function of all test programs. A defect that an entry point keeps from the app fails the test.

#include <gmock/gmock.h>

#include "engine/common/errors.h"

namespace {

class FailOnDefect : public kx::ErrorWatcher {
    void onDefect(const std::string& what) override { ADD_FAILURE() << "The engine has a defect: " << what; }
};

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    static FailOnDefect watcher;
    kx::SetErrorWatcher(&watcher);
    return RUN_ALL_TESTS();
}
