// Objects that lie on each other, such as a photo and the arrow on it, or the strokes of a word.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CTextCharArray;
class CWpDocument;

// How near the strokes of one sketch are, in twips.
constexpr int32_t kWithinSketch = 300;
// Whether they touch, or are no further than this from each other.
bool areNear(const CFrame& one, const CFrame& other, int32_t distance);
// The objects in sets of those that are near each other, directly or by way of others.
std::vector<std::vector<CFrame*>> splitByNearness(const std::vector<CFrame*>& objects, int32_t distance);
// Around all that is seen of them.
VxRect getBoxAround(const std::vector<CFrame*>& objects);

// Makes one group of each set of objects that touch, which a text would part, unless it would be wider than
// this, in twips. They are in the document, and their anchors in no text yet; one anchor is left for each
// group. Not recorded.
void groupTouchingObjects(CWpDocument& document, CTextCharArray& anchors, int32_t widest);

}  // namespace kx
