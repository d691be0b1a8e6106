// The prompts in empty placeholders of slides and empty fields of note templates. They are no part of the
// document. The app provides them in its language; else they are English.
#pragma once

#include <string>

namespace kx {

class CFrame;
class CWpDocument;
struct FrameDrawing;

// Both are false for the frame with the caret.
bool isEmptyPlaceholder(const CWpDocument& document, const CFrame& frame);
bool isEmptyTemplateField(const CWpDocument& document, const CFrame& frame);

// False when the frame shows none.
bool drawPrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame);

// The text that the app fills into an empty field instead of a prompt, such as today's date. Mostly empty.
std::u16string getTemplateFieldText(const CWpDocument& document, const CFrame& frame);

}  // namespace kx
