// How the items of pasted text count. Those that touch the list at the caret join it; every other list keeps
// its numbers, its levels and its start.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/clip/clip_content.h"

namespace kx {

class CWpDocument;
struct PastePlan;

// To be called before the text is inserted. Lists that do not join get definitions of their own where others
// count with theirs.
void settleLists(CWpDocument& document, const PastePlan& plan, CClipContent::Imported& pasted);

struct PastedParagraph {
    ParagraphHead* head;
    int32_t start;  // of its cells
};
std::vector<PastedParagraph> getParagraphs(CClipContent::Imported& pasted);

// Removes the label of the paragraph whose cells begin at the index.
void DropLabel(CTextCharArray& cells, int32_t index);

}  // namespace kx
