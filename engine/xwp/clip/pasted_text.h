// Text of a clip comes to the caret, as planned (paste_plan.h).
#pragma once

namespace kx {

class CClipContent;
class CWpDocument;

// On slides, the objects in it come below the text. False where no text can be.
bool pasteText(CWpDocument& document, const CClipContent& clip);

}  // namespace kx
