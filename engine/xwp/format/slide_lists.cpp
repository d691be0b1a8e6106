/*
 * Keeps the numbering of lists on slides going when items become blank or get text, and joins a
 * restarted list to the one before if it would go on from there. joinSlideLists first moves list
 * starts between waiting and filled items, then walks from the range to the end of the text and
 * joins lists. It must run while the labels are those from before the edit, as MoveListStart
 * compares them with the present text.
 */
#include "engine/xwp/format/slide_lists.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

bool isBlankItem(CLine& first) {
    // Just the paragraph's end may follow the label: with a label of 3 characters, a count of 4 is
    // blank and a count of 5 is not.
    const CLocation text = getLabelRange(first).end;
    return text.line->m_bParaEnd && text.index + 1 >= text.line->getCharCount();
}

bool numbersEmptyText(const CFrame& text, bool isAllText) {
    return isAllText && text.m_nPlaceholderType >= 0;
}

namespace {

// Null when it is not numbered.
const CNumberingLevel* NumbersOf(const CWpDocument& document, const CLine& item) {
    const CNumberingDef* list = getLineNumbering(document, item);
    const CNumberingLevel* level = list ? list->getLevel(item.m_nLevel) : nullptr;
    // Relies on the order of NumberFormat, in which the values before none are numbers.
    return level && level->format < NumberFormat::none ? level : nullptr;
}

}  // namespace

bool waitsForNumber(CLine& first) {
    const CFrame* frame = first.m_nBulletId != 0 ? first.getFrame() : nullptr;
    const CWpDocument* document = frame ? frame->getOwnerDocument() : nullptr;
    return document && document->m_bSlides && NumbersOf(*document, first) && isBlankItem(first) &&
           !numbersEmptyText(*frame, !first.getPrevLine() && !getParagraphAfter(first));
}

std::vector<CTextChar>::const_iterator findLabel(const std::vector<CTextChar>& paragraph,
                                                 const CNumberingLevel* level) {
    const auto label = std::ranges::find_if(paragraph, IsListLabelChar);
    const bool waits =
        label == paragraph.end() && paragraph.size() == 1 && level && level->format < NumberFormat::none;
    // A lone character without a label, on a numbered level, is an item that waits; the result is
    // then the place before which its label would stand.
    return !level ? paragraph.end() : waits ? paragraph.begin() : label;
}

namespace {

// Null if other text of its level or above comes first.
CLine* ItemBefore(const CWpDocument& document, const CLine& item) {
    for (CLine* line = item.getPrevLine(); line; line = line->getPrevLine()) {
        line = line->getParaFirstLine();
        // Passed over, so that an item finds the one before it across deeper items and blank ones.
        if (line->m_nLevel > item.m_nLevel || isBlankItem(*line)) continue;
        const bool goesOn = line->m_nLevel == item.m_nLevel && NumbersOf(document, *line);
        return goesOn ? line : nullptr;
    }
    return nullptr;
}

// Whether a file would number it on after that one.
bool GoesOnAfter(const CWpDocument& document, const CLine& before, const CLine& item) {
    // Both items must be numbered, else these pointers are null. The walk below goes back to the
    // start of the earlier list, whose m_nOutlineOrder is the one to compare.
    const CNumberingLevel &old = *NumbersOf(document, before), &own = *NumbersOf(document, item);
    if (old.format != own.format || old.prefix != own.prefix || old.suffix != own.suffix) return false;
    const CLine* start = &before;
    while (const CLine* earlier = start->m_bRestartsNumbering ? nullptr : ItemBefore(document, *start))
        start = earlier;
    return start->m_nOutlineOrder == item.m_nOutlineOrder;
}

// Joins the item and those after it to another list.
void Join(CLine& item, int32_t bulletId) {
    // Saved first, as the first round overwrites it. Items of other lists are skipped, and the
    // next restart ends the walk.
    const int32_t left = item.m_nBulletId;
    for (CLine* line = &item; line && (line == &item || !line->m_bRestartsNumbering);
         line = getParagraphAfter(*line)) {
        if (line->m_nBulletId != left) continue;
        ParagraphHead head(*line);
        head.bulletId = bulletId;
        head.restartsNumbering = false;
        head.applyTo(*line);
    }
}

bool HasLabel(CLine& item) { return getLabelRange(item).getState() == CRange::State::filled; }

// A list begins with its first item that has text.
void MoveListStart(CWpDocument& document, CLine& item) {
    // An item without a label was waiting before the edit. If it has lost its text, its start goes
    // to the next item with text; if it has got some, it takes the start back from there.
    const bool waits = waitsForNumber(item), hasWaited = !HasLabel(item);
    CLine* next = getParagraphAfter(item);
    while (next && waitsForNumber(*next)) next = getParagraphAfter(*next);
    if (!next || next->m_nBulletId != item.m_nBulletId || next->m_nLevel != item.m_nLevel) return;
    CLine &from = waits ? item : *next, &to = waits ? *next : item;
    if (!from.m_bRestartsNumbering || to.m_bRestartsNumbering || waits == hasWaited) return;
    recordParagraphs(document, UndoType::numbering, item, *next);
    ParagraphHead leaving(from), coming(to);
    InheritListStart(leaving, coming);
    leaving.restartsNumbering = false;
    leaving.applyTo(from);
    coming.applyTo(to);
}

CLine& LastParagraph(CLine& first) {
    CLine* last = &first;
    while (CLine* next = getParagraphAfter(*last)) last = next;
    return *last;
}

}  // namespace

void joinSlideLists(CWpDocument& document, const CRange& range) {
    for (CLine* item : getParagraphs(range))
        if (NumbersOf(document, *item)) MoveListStart(document, *item);
    CLine* item = range.start.line ? range.start.line->getParaFirstLine() : nullptr;
    // One record from the first joined item to the last paragraph covers later joins, too. Join
    // clears the restart mark, so items further down already see the longer list.
    for (bool isRecorded = false; item; item = getParagraphAfter(*item)) {
        if (!item->m_bRestartsNumbering || !NumbersOf(document, *item)) continue;
        const CLine* before = ItemBefore(document, *item);
        if (!before || !GoesOnAfter(document, *before, *item)) continue;
        if (!std::exchange(isRecorded, true))
            recordParagraphs(document, UndoType::numbering, *item, LastParagraph(*item));
        Join(*item, before->m_nBulletId);
    }
}

}  // namespace kx
