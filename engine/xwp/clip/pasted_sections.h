// The sections of pasted text: those that came along as a whole keep their pages, and the text around them
// keeps its own.
#pragma once

#include "engine/xwp/clip/clip_content.h"

namespace kx {

class CLine;
class CWpDocument;

// Where they come, besides the paragraph that begins with `first`.
struct SectionPlace {
    CLine& first;
    bool isAtTextStart = false;  // else the first pasted paragraph goes on with what is before it
    bool takesMark = false;      // nothing of the paragraph stays behind the text
};

// To be called before the text is inserted, with the heads that its paragraphs will have. Changes of the
// paragraphs beside it are recorded for undo.
void settleSections(CWpDocument& document, const SectionPlace& place, CClipContent::Imported& pasted);

}  // namespace kx
