// The places of frames that are anchored in a line, and the room that they need.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// As m_nPosX of a frame at a side of its column (InlineAlign): it stands below those at this side, not
// beside.
constexpr int32_t kBelowOthersAside = -32000;
// As the sub-kind of the mark that ends a line, beside those of TextSubKind: the text behind it begins below
// the frames at the sides.
constexpr uint8_t kEndsSides = 4;
bool endsSides(const CLine& line);
// How deep these frames reach that are anchored above a line; 0 without one. In the axes of the page.
int32_t getBottomOfSides(const CLine& line);

// The place of a floating frame that is anchored in this line: its offsets from their origin
// (frame/anchor.h), kept inside the page or cell.
VxRect computeAnchoredFrameRect(const CFrame& frame, CLine& line);

// How far the objects of the last kLinesWithObjects lines reach below this one, and how far those of this
// line above it; 0 for not at all.
constexpr int32_t kLinesWithObjects = 22;
int32_t getObjectsBottom(const CWpDocument& document, const CLine& line);
int32_t getObjectRise(const CWpDocument& document, const CLine& line);
// The same for the first line of the web layout, which has no margin of paper for them; 0 for other lines.
int32_t getRiseOverTop(const CWpDocument& document, const CLine& line);

}  // namespace kx
