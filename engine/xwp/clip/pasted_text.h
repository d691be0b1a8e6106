// Text of a clip comes to the caret, as planned (paste_plan.h).
#pragma once

#include <optional>

#include "engine/xwp/edit/text_fragment.h"

namespace kx {

class CClipContent;
class CWpDocument;

// Returns the objects in it that slides have beside their texts (pasteObjectsBelow). Nothing where no text
// can be.
std::optional<TextFragment> pasteText(CWpDocument& document, const CClipContent& clip);

}  // namespace kx
