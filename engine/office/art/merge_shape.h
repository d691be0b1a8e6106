// Brings what a user has changed of a shape into the properties that its file has. `before` and `now` are
// what the document made of the shape and what it has now, both as build_shape.h writes them.
#pragma once

#include <array>
#include <set>

#include "engine/office/art/property_table.h"

namespace kx {
class CFrame;
}

namespace kx::art {

// Without outlines, which are scaled with the size.
std::set<Property> ChangedProperties(const CShapePropTable& before, const CShapePropTable& now);
void MergeProperty(Property id, const CShapePropTable& before, const CShapePropTable& now,
                   CShapePropTable& inFile);

// These are not among the properties of a shape that is written with an outline.
using AdjustValues = std::array<std::optional<int32_t>, 10>;
AdjustValues AdjustValuesOf(const CFrame& frame);
void MergeAdjustValues(const AdjustValues& before, const AdjustValues& now, CShapePropTable& inFile);

}  // namespace kx::art
