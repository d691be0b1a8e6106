// How paragraphs are set, their styles, and how a frame holds its text. The commands work on the paragraphs
// of the selected cells or frames, else on those that the selection or the caret touches. Each is one step of
// the history, and false where there is nothing to work on.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/para_attr.h"

namespace kx {

class CRange;
class CWpDocument;
enum class TextAnchor : uint8_t;

// The first lines of the paragraphs that a command for this range means: a selection that ends where a
// paragraph begins leaves that one out.
std::vector<CLine*> getSelectedParagraphs(const CRange& range);

// The index of an attribute with the change's fields.
int32_t mergeParaAttr(CWpDocument& document, const CParaFormat& change, int32_t index);
bool applyParagraphChange(CWpDocument& document, const CParaFormat& change);
bool setAlignment(CWpDocument& document, ParaAlign alignment);
// The spacing keeps its effect as far as the new rule allows.
bool setLineSpacingRule(CWpDocument& document, LineRule rule);

// The attributes of the first paragraph, with the mask of what all have in common.
CParaFormat gatherParagraphFormat(CWpDocument& document);

// By its place in the document's list of styles, from 0.
bool applyStyleByIndex(CWpDocument& document, int32_t index);
bool applyStyleById(CWpDocument& document, int32_t styleId);

// ---- Of the selected cells or frames, else of the caret's frame
bool setFrameVerticalAlignment(CWpDocument& document, TextAnchor anchor);
// As CFrame::m_nTextDirection: from 2 on the text is vertical.
bool setFrameTextDirection(CWpDocument& document, uint8_t flow);

}  // namespace kx
