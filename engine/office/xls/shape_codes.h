// Maps the codes in the records of drawing objects to those of the sheet's model. Reader and writer share
// these tables, so that one is the inverse of the other.
#pragma once

#include "engine/office/art/property_ids.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xls {

// Indexed by GradientType from `down` on: fillAngle, and the fillFocus of each variant.
struct LinearShade {
    int32_t angle;
    int32_t focuses[4];
};
constexpr LinearShade kLinearShades[] = {
    {0, {100, 0, 50, -50}}, {-90, {100, 0, -50, 50}}, {-135, {100, 0, -50, 50}}, {-45, {0, 100, -50, 50}}};

// [MS-XLS] 2.5.193 OfficeArtClientAnchorSheet: its flags, by Placement.
constexpr uint16_t kAnchorFlags[] = {0, 2, 3};

// [MS-XLS] 2.5.143 FtCmo
enum ObjectFlags : uint16_t { kObjectLocked = 0x0001, kObjectPrinted = 0x0010, kMadeByApplication = 0x0100 };

// [MS-XLS] 2.4.329 TxO: both alignments count from 1, in the order of the model's. Its `rot` is an index into
// this table of rotations; the second entry is for stacked letters.
constexpr int kHorizontalAlignmentBit = 1;
constexpr int kVerticalAlignmentBit = 4;
constexpr int32_t kTextRotations[] = {0, 0, 270, 90};

// wzTooltip: what is shown beside the link of a shape.
constexpr art::Property kLinkTip{0x38D};

// What the boxes of comments are filled with unless users choose another colour: that of tooltips.
constexpr uint32_t kTooltipColor = 0x08000050;

// The insets with fAutoTextMargin.
constexpr sheet::ShapeText::Insets kAutomaticInsets{30, 30, 30, 30};

}  // namespace kx::xls
