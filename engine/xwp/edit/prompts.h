// The prompts of templates, such as "Click or tap to enter a date.", which the file marks
// (DocumentFilter::promptOf).
#pragma once

#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;
struct CCharAttr;

// The prompt that is replaced by text typed over this range or, if it is empty, at its place. Beside a prompt
// that only means one in the look of prompts: others also serve as headings. Empty if there is none, and when
// somebody has already written there.
CRange findPromptAt(const CRange& typedOver);
// A key that takes a letter of one in the look of prompts takes all of it.
CRange withWholePrompt(const CRange& deleted);

// Gives text the look that it has in place of a prompt.
void dropPromptLook(const CWpDocument& document, CCharAttr& look);

}  // namespace kx
