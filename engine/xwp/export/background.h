// The frames behind the text on the pages of a section.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CWpDocument;
struct CSectionBreak;

// Empty if there is no master page of this number.
std::vector<CFrame*> MasterFramesOf(CWpDocument& document, int32_t masterPage);
// The frame that covers these pages as background. Null for none.
CFrame* FindBackgroundFrame(CWpDocument& document, const CSectionBreak& section);

}  // namespace kx
