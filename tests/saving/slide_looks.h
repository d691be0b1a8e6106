// Everything of a slide and its objects but their texts, as words.
#pragma once

#include <string>

#include "tests/saving/transcript.h"

namespace kx {

class CFrame;
class CPage;

bool HasShownText(const CFrame& frame);
std::string LookOfSlide(const CPage& slide, Detail detail);
// Its kind, place, fill, line, picture and link, and how its text stands in it. Numbers that formats round
// have a tilde before them.
std::string LookOfShape(CFrame& frame, Detail detail);

}  // namespace kx
