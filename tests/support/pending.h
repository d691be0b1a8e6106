// For tests of the engine loop that run into an operation which is not built yet, and take that as its
// failure.
#pragma once

#include <gtest/gtest.h>

#include "engine/common/errors.h"

namespace kx {

// While it lives, "not built" does not fail the test. Other defects still do.
class ToleratePending : ErrorWatcher {
public:
    ToleratePending() : m_before(SetErrorWatcher(this)) {}
    ~ToleratePending() override { SetErrorWatcher(m_before); }

private:
    void onDefect(const std::string& what) override {
        if (!what.starts_with("not built: ")) m_before->onDefect(what);
    }

    ErrorWatcher* m_before;
};

}  // namespace kx
