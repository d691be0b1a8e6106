// The frames behind the text on the pages of a section.
#pragma once

#include <vector>

namespace kx {

class CFrame;
class CWpDocument;
struct CSectionBreak;

std::vector<CFrame*> MasterFramesOf(CWpDocument& document, const CSectionBreak& section);
// The frame that covers these pages as background. Null for none.
CFrame* FindBackgroundFrame(CWpDocument& document, const CSectionBreak& section);

}  // namespace kx
