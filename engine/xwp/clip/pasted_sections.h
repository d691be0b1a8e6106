// The sections of pasted text: those that came along as a whole keep their pages, and the text around them
// keeps its own.
#pragma once

#include "engine/xwp/clip/clip_content.h"

namespace kx {

class CWpDocument;
struct PastePlan;

// To be called before the text is inserted, with the heads that its paragraphs will have. Changes of the
// paragraphs beside it are recorded for undo.
void settleSections(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted);

}  // namespace kx
