// How characters look: changing that for what is selected, telling it to the app, and the format painter.
// Each change is one step of the history, and laid out.
#pragma once

#include <cstdint>

#include "engine/xwp/model/char_attr.h"

namespace kx {

class CRange;
class CWpDocument;

// For the selected cells or frames, else the selection. At a caret it is for what is typed next, and for the
// paragraph mark behind it. Without any of these the document's default changes. False for an empty mask.
bool applyCharFormat(CWpDocument& document, const CCharFormat& change, SizeStep step = SizeStep::none);
// List labels keep their fonts, underline, shadow and highlight. With `select`, undo selects the range.
// False, and nothing is recorded, when the text looks so already.
bool applyCharFormatToRange(CWpDocument& document, const CRange& range, const CCharFormat& change,
                            SizeStep step = SizeStep::none, bool select = false);

// kNoColor gives the default colour, or takes the highlight away.
CCharFormat MakeTextColourChange(uint32_t color);
CCharFormat MakeHighlightChange(uint32_t color);
bool setTextColour(CWpDocument& document, uint32_t color, bool highlight);
// In twips; 0 is ten points.
bool setFontSize(CWpDocument& document, uint16_t size, uint32_t which = kMaskSizes | kMaskSizeLatin);

// The look at the caret, or that of the first selected character with the mask of what all have in common.
CCharFormat gatherCharFormat(CWpDocument& document);

// ---- Highlighted runs, which notes use as links. Each ends the selection; false without such a run.
bool removeLinkFromRun(CWpDocument& document);
bool applyLinkToRun(CWpDocument& document, uint32_t color);

// ---- The format painter
bool captureFormCopy(CWpDocument& document);
// To the selection; at a caret to its word, and to the paragraph too.
bool pasteFormat(CWpDocument& document);

}  // namespace kx
