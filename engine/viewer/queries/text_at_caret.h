// The caret, the selected text and its attributes, for the app's font bar, paragraph dialog and input method.
// Texts are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/editor_info.h"

namespace kx {

class CWpDocument;
struct EngineContext;

// ---- The caret

VxCaretInfo GetCaretInfo(CWpDocument& document, const EngineContext& context);
// Nothing unless there is a plain caret.
std::optional<VxCharPosition> GetCaretDocPosition(CWpDocument& document);
bool IsCaretShown(CWpDocument& document);
// Ends the selection of objects and shows the caret where it was before. False when it was nowhere.
bool ShowPrevCaret(CWpDocument& document);
bool IsStartOfSentence(CWpDocument& document);

// ---- Text

// Up to `count` characters, which may be any number; nothing without a caret.
std::optional<std::string> GetCaretAfterString(CWpDocument& document, int32_t count);
std::optional<std::string> GetCaretBeforeString(CWpDocument& document, int32_t count);
// The marked text, of cells too.
std::string GetMarkString(CWpDocument& document);
// Empty unless text is selected.
std::string GetSelectionText(CWpDocument& document);
// What the selection covers of the screen, line by line.
std::vector<VxRect> GetTextMarkRectInfo(CWpDocument& document);

// ---- Attributes

VxFontInfo GetFontAttInfo(CWpDocument& document);
VxParagraphInfo GetParaAttInfo(CWpDocument& document);
VxBulletInfo GetBulletType(CWpDocument& document);
// The paragraph's style among the seven that the app offers, else -1.
int32_t GetCurrentFontStyle(CWpDocument& document);
bool IsItalicAtCaret(CWpDocument& document);

// ---- Links: fields, linked objects, and words that look like an address or a telephone number

// At the caret or on the selected object. Nothing where a link can neither be nor be made.
std::optional<VxHyperlinkInfo> GetHyperlinkInfo(CWpDocument& document);
// Leaves the caret where it is, and notes the link in EngineContext::link.
VxHyperlinkInfo GetHyperlinkInfoAtPoint(CWpDocument& document, EngineContext& context, VxPoint point);

}  // namespace kx
