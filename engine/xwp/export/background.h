// What lies behind the text on the pages of a section.
#pragma once

#include <vector>

namespace kx {

class CFrame;
class CWpDocument;
struct CSectionBreak;

std::vector<CFrame*> MasterFramesOf(CWpDocument& document, const CSectionBreak& section);
// The one that covers its pages with a picture or the like. Null for none.
CFrame* FindBackgroundFrame(CWpDocument& document, const CSectionBreak& section);

}  // namespace kx
