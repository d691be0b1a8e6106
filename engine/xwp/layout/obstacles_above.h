// Floating objects in the way of text before their own line. They are only found once that line is placed, so
// the text is laid out again with what is known of them.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/page.h"

namespace kx {

class LayoutPass;

class ObstaclesAbove {
public:
    // How often text is laid out at most.
    static constexpr int kMostTries = 12;

    explicit ObstaclesAbove(const LayoutPass& pass);

    const std::vector<CWrapRect>& get() const { return m_known; }
    // An object that the latest layout found in the way. True when the text must be laid out again.
    bool add(const CWrapRect& found, int tries);
    // For one that goes to the next page.
    void remove(int32_t frameId);

private:
    std::vector<CWrapRect> m_known;
    std::vector<int32_t> m_restless;  // they would move on each time when text made room for them
    int m_mostTries;
};

}  // namespace kx
