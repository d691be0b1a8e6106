// The hints that empty placeholders of slides and empty fields of note templates show until somebody types
// into them. They are no part of the document. The app has them in its own language; else they are English.
#pragma once

#include <string>

namespace kx {

class CFrame;
class CWpDocument;
struct FrameDrawing;

// Neither holds for the frame with the caret.
bool isEmptyPlaceholder(const CWpDocument& document, const CFrame& frame);
bool isEmptyTemplateField(const CWpDocument& document, const CFrame& frame);

// False when the frame shows none.
bool drawPrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame);

// What the app wants typed into an empty field in place of a hint, such as today's date. Mostly nothing.
std::u16string getTemplateFieldText(const CWpDocument& document, const CFrame& frame);

}  // namespace kx
