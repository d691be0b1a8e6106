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
// No value unless there is a caret without selection.
std::optional<VxCharPosition> GetCaretDocPosition(CWpDocument& document);
// Where the caret is in its text: 1 at the start, 2 at the end, else 0. Always 0 in table cells.
int32_t GetCaretTextEdge(CWpDocument& document);
// The place of the word at the caret on the screen. No value between words, and with a selection.
std::optional<VxRect> GetCaretWordArea(CWpDocument& document);
bool IsCaretShown(CWpDocument& document);
// Clears the selection of objects and shows the caret at its previous position. Returns false if there was
// none.
bool ShowPrevCaret(CWpDocument& document);
bool IsStartOfSentence(CWpDocument& document);

// ---- Text

// Up to `count` characters, which may be any number; no value if there is no caret.
std::optional<std::string> GetCaretAfterString(CWpDocument& document, int32_t count);
std::optional<std::string> GetCaretBeforeString(CWpDocument& document, int32_t count);
// The selected text, including that of cells.
std::string GetMarkString(CWpDocument& document);
// Empty unless text is selected.
std::string GetSelectionText(CWpDocument& document);
// The rectangles of the selection in screen coordinates, line by line.
std::vector<VxRect> GetTextMarkRectInfo(CWpDocument& document);

// ---- Attributes

VxFontInfo GetFontAttInfo(CWpDocument& document);
VxParagraphInfo GetParaAttInfo(CWpDocument& document);
VxBulletInfo GetBulletType(CWpDocument& document);
// The index of the paragraph's style in the app's list of seven, or -1.
int32_t GetCurrentFontStyle(CWpDocument& document);
bool IsItalicAtCaret(CWpDocument& document);
// Of the selection, or of text typed at the caret.
VxHighlight CheckHighlightArea(CWpDocument& document);

// All named styles of the document. No value for an unknown id.
int32_t GetFontStyleCount(CWpDocument& document);
std::optional<VxStyleInfo> GetFontStyleAttr(CWpDocument& document, int32_t id);

// ---- Links: fields, linked objects, and words that look like an address or a telephone number

// The link at the caret or on the selected object. No value where there cannot be a link.
std::optional<VxHyperlinkInfo> GetHyperlinkInfo(CWpDocument& document);
// Does not move the caret. Stores the link in EngineContext::link.
VxHyperlinkInfo GetHyperlinkInfoAtPoint(CWpDocument& document, EngineContext& context, VxPoint point);

}  // namespace kx
