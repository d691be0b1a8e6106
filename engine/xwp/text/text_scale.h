// A text that is too long for its place on a slide is shown smaller. One scale ties the sizes that its
// letters are shown with to their own ones (CCharAttr::ownSize), which files have, and with which text is
// copied.
//
// Scales are thousandths of a percent, as in DrawingML.
#pragma once

#include <cstdint>
#include <span>

#include "engine/xwp/model/char_attr.h"

namespace kx {

class CFrame;
class CWpDocument;

constexpr int32_t kWholeText = 100000;
// Those that are tried, one after the other, until a text fits.
constexpr int32_t kTextScales[] = {kWholeText, 92500, 85000, 77500, 70000, 62500,
                                   55000,      47500, 40000, 32500, 25000};
// How much higher than its shape a smaller text may be: fonts that replace missing ones are, often.
constexpr double kTextFitTolerance = 1.05;

// In twips. Smaller letters have whole points.
int32_t ScaledTextSize(int32_t own, int32_t scale);

// The letters of a file as they are shown with a scale, and the way back. A size that somebody has chosen in
// a smaller text has no own one yet: it becomes the one that is shown like that.
CCharAttr ShownInScale(CCharAttr own, int32_t scale);
CCharAttr WithOwnSize(CCharAttr shown, int32_t scale = kWholeText);

// The one that explains what these letters, or those of a frame, are shown with.
int32_t FindTextScale(std::span<const CCharAttr* const> letters);
int32_t getTextScale(const CWpDocument& document, const CFrame& frame);
// The same for a file, in which only a text that is fitted to its box has one. Others have the sizes that are
// seen.
int32_t getTextScaleToSave(const CWpDocument& document, const CFrame& frame);

}  // namespace kx
