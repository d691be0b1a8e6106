#include "engine/xwp/layout/obstacles_above.h"

#include <algorithm>

#include "engine/xwp/layout/layout_pass.h"

namespace kx {

// An object that moves with its paragraph moves down once there is room for it, and back when the text needs
// less. Half-way it may stay; otherwise the text keeps clear of all its places.
static VxRect FindRestingPlace(const VxRect& cleared, const VxRect& taken, int tries) {
    constexpr int kTryHalfWay = 3;
    VxRect next = taken;
    if (tries == kTryHalfWay) next.offset((cleared.left - taken.left) / 2, (cleared.top - taken.top) / 2);
    if (tries > kTryHalfWay) next.unite(cleared);
    return next;
}

// Deep in nested tables, the tries of all levels would multiply.
ObstaclesAbove::ObstaclesAbove(const LayoutPass& pass) : m_mostTries(pass.isDeep() ? 1 : kMostTries) {}

bool ObstaclesAbove::add(const CWrapRect& found, int tries) {
    if (tries >= m_mostTries || std::ranges::count(m_restless, found.frameId) > 0) return false;
    const auto known = std::ranges::find(m_known, found.frameId, &CWrapRect::frameId);
    if (known == m_known.end()) {
        m_known.push_back(found);
    } else if (known->rect.contains(found.rect)) {
        return false;
    } else if (tries + 1 == m_mostTries) {
        m_restless.push_back(found.frameId);
        m_known.erase(known);
    } else {
        known->rect = FindRestingPlace(known->rect, found.rect, tries);
    }
    return true;
}

void ObstaclesAbove::remove(int32_t frameId) {
    std::erase_if(m_known, [&](const CWrapRect& known) { return known.frameId == frameId; });
}

}  // namespace kx
