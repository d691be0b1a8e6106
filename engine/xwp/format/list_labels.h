// The numbers and bullets before list paragraphs. A label is text: cells of the sub-kind kListLabel at the
// start of the paragraph, the last of them a space or tab. The caret is never within or before one.
//
// An item's number is CLine::m_nOutlineOrder. It is computed from the previous item, unless the item restarts
// the numbering.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <vector>

#include "engine/xwp/model/text_char.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/list_counter.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;
struct CNumberingDef;
struct ParagraphHead;
struct TextFragment;

// The first line of each paragraph that the range touches.
std::vector<CLine*> getParagraphs(const CRange& range);

// The first line of the paragraph before this one, as lists are counted: they go through the tables in the
// text, cell by cell, but not on into endnotes. Null at the start.
CLine* getParagraphBefore(const CLine& first);
// The first line of the next paragraph of the same text. Null at the end.
CLine* getParagraphAfter(CLine& first);

// Null for a paragraph of no list.
const CNumberingDef* getLineNumbering(const CWpDocument& document, const CLine& line);
// The label, before which there are only marks. Without one, the empty range at the paragraph's start.
CRange getLabelRange(CLine& firstLine);
// Moves a place that is within or before a label after it. False when it is not moved.
bool skipBulletForward(CLocation& place);
// Whether there is no text and no anchor before the place in its paragraph.
bool isAtTextStart(const CLocation& place);

// Replaces the label, without undo and layout. In a paragraph without a label it is inserted at the index.
// Returns the paragraph's first line.
CLine& replaceLabel(CWpDocument& document, CLine& firstLine, const CTextCharArray& label, int32_t index = 0);

// When an item is removed, the next one takes its number, and starts the list if it did.
void InheritListStart(const ParagraphHead& leaving, ParagraphHead& next);
// The lists that have items in a text which was taken out, or in its tables.
std::set<int32_t> getListsIn(const CWpDocument& document, const TextFragment& text);

struct CountedItem {
    const CLine* item = nullptr;
    ListCounter counter;
};

// The numbers that the labels of a document show, for writers. Quickest in the order of the text.
class ItemNumbers {
public:
    explicit ItemNumbers(const CWpDocument& document) : m_document(document) {}
    // Of an item's first line.
    ListNumbers of(const CLine& item);

private:
    const CWpDocument& m_document;
    std::map<int32_t, CountedItem> m_last;  // of each list (CLine::m_nBulletId)
};

struct Relabelling {
    CLine* item;
    int32_t number;
    CTextCharArray label;
};
// The items among these paragraphs of one text, and behind them in their lists, that have another number or
// label than their lists give them. Nothing is changed.
std::vector<Relabelling> findWrongLabels(CWpDocument& document, const std::vector<CLine*>& paragraphs);

// Adds missing labels in the range, and renumbers these and the following items of their lists and of those
// that have lost items there. Recorded for undo and laid out.
void renumberLabels(CWpDocument& document, const CRange& range, const std::set<int32_t>& shortened = {});

// For a command that changes one text after the other, such as those of many cells: it renumbers each by
// itself, and in the end what follows in the text around.
struct ListProgress {
    TrackedPlace start;       // the first paragraph that was changed
    std::set<int32_t> lists;  // those that were changed
    // The item that was counted last, so that not all before are counted again.
    TrackedPlace item;
    ListCounter counter;
    CountedItem last() const;
};
void renumberText(CWpDocument& document, const CRange& range, ListProgress& progress);
void finishRenumbering(CWpDocument& document, const ListProgress& progress);

}  // namespace kx
