// Character formats: changes for the selection, queries for the app, and the format painter. Each change is
// one undo step, and the text is laid out.
#pragma once

#include <cstdint>

#include "engine/xwp/model/char_attr.h"

namespace kx {

class CRange;
class CWpDocument;

// Applies to the selected cells or frames, else to the selection. At a caret it changes the typing attribute,
// and the paragraph mark after the caret. Without any of these the document's default is changed. False for
// an empty mask.
bool applyCharFormat(CWpDocument& document, const CCharFormat& change, SizeStep step = SizeStep::none);
// List labels keep their fonts, underline, shadow and highlight. With `select`, undo selects the range.
// False, and nothing is recorded, when the text already has this format.
bool applyCharFormatToRange(CWpDocument& document, const CRange& range, const CCharFormat& change,
                            SizeStep step = SizeStep::none, bool select = false);

// kNoColor sets the default colour, or removes the highlight.
CCharFormat MakeTextColourChange(uint32_t color);
CCharFormat MakeHighlightChange(uint32_t color);
bool setTextColour(CWpDocument& document, uint32_t color, bool highlight);
// In twips; 0 is ten points.
bool setFontSize(CWpDocument& document, uint16_t size, uint32_t which = kMaskSizes | kMaskSizeLatin);

// The attributes at the caret, or those of the first selected character with a mask of the common ones.
CCharFormat gatherCharFormat(CWpDocument& document);

// ---- Highlighted runs, which notes use as links. Each ends the selection; false without such a run.
bool removeLinkFromRun(CWpDocument& document);
bool applyLinkToRun(CWpDocument& document, uint32_t color);

// ---- The format painter
bool captureFormCopy(CWpDocument& document);
// Applies the copied format to the selection, or to the word and the paragraph at the caret.
bool pasteFormat(CWpDocument& document);

}  // namespace kx
