// The order of the pages on the view: one at a time, or all in one strip.
#pragma once

#include <cstdint>

namespace kx {

struct EngineMessage;

class PageLayoutView {
public:
    virtual ~PageLayoutView() = default;

    bool isContinuous() const { return m_mode == 1; }
    // 0 single pages, 1 a strip. Returns whether the mode changed.
    bool setMode(int32_t mode);

private:
    int32_t m_mode = 0;
};

}  // namespace kx
