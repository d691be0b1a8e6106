// Paragraph formats and styles, and the text alignment and direction of frames. The commands apply to the
// paragraphs of the selected cells or frames, else to those of the selection or the caret. Each is one undo
// step, and returns false if there is nothing to change.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/para_attr.h"

namespace kx {

class CRange;
class CWpDocument;
enum class TextAnchor : uint8_t;

// The first lines of the paragraphs in the range, without one that formats pass over (format_targets.h).
std::vector<CLine*> getSelectedParagraphs(const CRange& range);
// In a selection such a paragraph is mostly passed over: files store only the table.
bool holdsOnlyTable(const CWpDocument& document, CLine& first);

// Slides have an indent only where lines begin, and for users that is always the left one. Turns the
// attribute of a paragraph into the one that users see and change, and back.
CParaAttr swapSlideIndents(const CWpDocument& document, CParaAttr attr);

// The change's fields are as users see them.
bool applyParagraphChange(CWpDocument& document, const CParaFormat& change);
bool setAlignment(CWpDocument& document, ParaAlign alignment);
// The spacing value is converted so that the spacing remains the same if possible.
bool setLineSpacingRule(CWpDocument& document, LineRule rule);

// The attributes of the first paragraph, with a mask of the common ones.
CParaFormat gatherParagraphFormat(CWpDocument& document);

// By its place in the document's list of styles, from 0.
bool applyStyleByIndex(CWpDocument& document, int32_t index);
bool applyStyleById(CWpDocument& document, int32_t styleId);

// ---- For the selected cells or frames, else for the caret's frame
bool setFrameVerticalAlignment(CWpDocument& document, TextAnchor anchor);
// `flow` is a TextDirection (frame/text_direction.h).
bool setFrameTextDirection(CWpDocument& document, uint8_t flow);

}  // namespace kx
