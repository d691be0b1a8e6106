// The numbers and bullets before list paragraphs. A label is text: cells of the sub-kind kListLabel at the
// start of the paragraph, the last of them a space or tab. The caret is never within or before one.
//
// An item's number is CLine::m_nOutlineOrder. It follows from the item before it, unless the item restarts
// the numbering.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;
struct CNumberingDef;
struct ParagraphHead;

// The first line of each paragraph that the range touches.
std::vector<CLine*> getParagraphs(const CRange& range);

// Null for a paragraph of no list.
const CNumberingDef* getLineNumbering(const CWpDocument& document, const CLine& line);
// Only marks are before it. Without a label, the empty range at the paragraph's start.
CRange getLabelRange(CLine& firstLine);
// Moves a place that is within or before a label behind it. False when it stays.
bool skipBulletForward(CLocation& place);
// No text of its paragraph comes before it, and nothing that hangs there.
bool isAtTextStart(const CLocation& place);

// Unrecorded, and not laid out. A paragraph without a label gets it at the index. Answers the paragraph's
// first line.
CLine& replaceLabel(CWpDocument& document, CLine& firstLine, const CTextCharArray& label, int32_t index = 0);

// When an item leaves its list, the one that follows it takes over its start.
void InheritListStart(const ParagraphHead& leaving, ParagraphHead& next);

// Gives the list paragraphs of the range that have no label one, and those and the following items of their
// lists the right numbers. Recorded and laid out.
void renumberLabels(CWpDocument& document, const CRange& range);

}  // namespace kx
