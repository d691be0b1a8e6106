// The rectangles around which the text of a page must flow, one for each frame in its way.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
enum class WrapMode : uint8_t;

struct CWrapRect {
    int32_t frameId = 0;
    VxRect rect{0, 0, 0, 0};  // the frame with its distances to the text
    WrapMode wrapMode{};
    bool paraRelative = false;  // CFrame::m_bParaRelative
    bool isInline = false;      // the frame is in a line
};

class CWrapRectTable {
public:
    int32_t findById(int32_t frameId) const;  // -1 for none
    void append(const CWrapRect& entry) { m_Rects.push_back(entry); }
    // Takes the frame in, or its new place.
    void update(const CFrame* frame);

    bool isEmpty() const { return m_Rects.empty(); }
    int32_t getCount() const { return static_cast<int32_t>(m_Rects.size()); }
    auto begin() const { return m_Rects.begin(); }
    auto end() const { return m_Rects.end(); }
    const CWrapRect& operator[](int32_t index) const { return m_Rects[index]; }

private:
    std::vector<CWrapRect> m_Rects;
};

}  // namespace kx
