/*
 * Works out the numbers and labels of list items and writes those that are wrong. PlanLabels walks
 * through the paragraphs in reading order, tables in the text included, and counts each list with
 * a ListItems object, which first looks back for the items its count follows from. The result is a
 * list of Relabelling entries; the lines stay as they are until Relabel and ApplyPlan replace
 * labels, store numbers and lay out the text. A caller that goes through a document text by text
 * hands a ListProgress to renumberText, so that counting resumes where it stopped, and calls
 * finishRenumbering for the items behind.
 */
#include "engine/xwp/format/list_labels.h"

#include <algorithm>
#include <array>
#include <list>
#include <map>
#include <optional>
#include <span>
#include <utility>

#include "engine/api/protocol/document_kinds.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

// ---- Where labels are

std::vector<CLine*> getParagraphs(const CRange& range) {
    // The result holds the first line of each paragraph, including those in which the range begins
    // and ends. If the end is not reached from the start, as when they are in different texts, it
    // is empty rather than partial.
    std::vector<CLine*> paragraphs;
    if (!range.start.line || !range.end.line) return paragraphs;
    const CLine* last = range.end.line->getParaFirstLine();
    for (CLine* line = range.start.line->getParaFirstLine(); line; line = getParagraphAfter(*line)) {
        paragraphs.push_back(line);
        if (line == last) return paragraphs;
    }
    return {};
}

// Whether a frame has a place in the reading order. The last test keeps a frame that is anchored
// inside itself from sending the backward search in a circle.
static bool IsInText(const CFrame& frame) {
    return frame.isInline() && frame.m_pAnchorLine && !isAnchoredWithin(frame, frame);
}

static CLine* LastParagraphFrom(CTableCell* cell);

// Of the paragraph that a place is in and the tables in front of the place, the last paragraph.
static CLine* LastParagraphBefore(const CLocation& place) {
    const CWpDocument* document = place.line->getFrame()->getOwnerDocument();
    // Goes back from the place to the start of its paragraph. In the line of the place just the
    // cells in front of it count, in the lines before it all of them.
    for (CLine* line = place.line; line; line = line->m_bParaStart ? nullptr : line->getPrevLine()) {
        if (!mayHoldAnchors(*line)) continue;
        for (int32_t index = line == place.line ? place.index : line->getCharCount(); index > 0; --index) {
            const CFrame* frame = line->getChar(index - 1)->getAnchoredFrame(document);
            CTable* table = frame && IsInText(*frame) ? frame->getTable() : nullptr;
            if (CLine* inside = table ? LastParagraphFrom(getCellAtEdge(*table, Side::before)) : nullptr)
                return inside;
        }
    }
    // No table with text stands in front, so the paragraph itself is the last one read: it counts
    // as coming before the tables anchored in it.
    return place.line->getParaFirstLine();
}

// Goes back over cells without lines. The last paragraph of a cell may itself hold a table, hence
// the call back into LastParagraphBefore, which goes one level deeper each time.
static CLine* LastParagraphFrom(CTableCell* cell) {
    for (; cell; cell = getCellBeside(*cell, Side::before))
        if (CLine* last = getCellLastLine(*cell)) return LastParagraphBefore({last, last->getCharCount()});
    return nullptr;
}

// For a paragraph P with a table of cells A and B, followed by Q, the steps back from Q are B, A,
// P. Null at the start of the endnotes, of a text that is in no table, and of a table that stands
// beside the text.
CLine* getParagraphBefore(const CLine& first) {
    if (beginsEndnotes(first)) return nullptr;
    if (CLine* last = first.getPrevLine()) return LastParagraphBefore({last, last->getCharCount()});
    CTableCell* cell = first.getFrame()->m_pCell;
    if (!cell) return nullptr;
    if (CLine* before = LastParagraphFrom(getCellBeside(*cell, Side::before))) return before;
    // A table can consist of several parts; the anchor that counts for the reading order is that
    // of the first.
    const CFrame& table = GetFirstTablePart(*cell->getTable()).getFrame();
    if (!IsInText(table)) return nullptr;
    return LastParagraphBefore({table.m_pAnchorLine, table.m_nAnchorIndex});
}

// The opposite of getParagraphBefore.
static CLine* NextCounted(CWpDocument& document, CLine& first) {
    CLine* line = getNextLineInReadingOrder(document, first);
    while (line && !line->m_bParaStart) line = getNextLineInReadingOrder(document, *line);
    return line && !beginsEndnotes(*line) ? line : nullptr;
}

// Stays in the same text and does not enter tables, unlike NextCounted.
CLine* getParagraphAfter(CLine& first) { return first.getParaLastLine()->getNextLine(); }

// The ids of lists count from 1 and the definitions from 0, so id 3 reads entry 2. An id of 0
// means that the paragraph is in no list.
const CNumberingDef* getLineNumbering(const CWpDocument& document, const CLine& line) {
    return document.m_Numbering ? document.m_Numbering->getAt(line.m_nBulletId - 1) : nullptr;
}

// The label is the run of label characters that begins at the first plain text character; other
// cells may stand before it. Without a label the range is empty and at index 0, so callers test
// for State::filled.
CRange getLabelRange(CLine& firstLine) {
    const auto text = std::ranges::find_if(firstLine.m_Chars, IsPlainTextCharacter);
    if (text == firstLine.m_Chars.end() || !IsListLabelChar(*text)) return CRange(CLocation(&firstLine, 0));
    CRange label(CLocation(&firstLine, static_cast<int32_t>(text - firstLine.m_Chars.begin())));
    // Looks at the cell behind the end across line breaks too, since a long label can go on in the
    // next line.
    for (const CTextChar* cell; (cell = label.end.getCharAround(Side::after)) && IsListLabelChar(*cell);) {
        if (label.end.moveForward() == Moved::no) break;
    }
    return label;
}

// Whether a place of a paragraph comes before another one near its start.
static bool ComesBefore(const CLocation& place, const CLocation& limit) {
    if (place.line == limit.line) return place.index < limit.index;
    // Goes back from the limit to the start of its paragraph. A place that is not met on the way
    // is behind the limit or in another paragraph.
    for (const CLine* line = limit.line; line && !line->m_bParaStart;) {
        line = line->getPrevLine();
        if (line == place.line) return true;
    }
    return false;
}

// Moves a place that is in or before the label to its end. Returns false and leaves the place
// alone when it is already there or further on, or when there is no label.
bool skipBulletForward(CLocation& place) {
    if (!place.isValid()) return false;
    const CLocation end = getLabelRange(*place.line->getParaFirstLine()).end;
    if (!ComesBefore(place, end)) return false;
    place = end;
    return true;
}

bool isAtTextStart(const CLocation& place) {
    if (!place.isValid()) return false;
    const CLocation end = getLabelRange(*place.line->getParaFirstLine()).end;
    return place.isSamePosition(end) || ComesBefore(place, end);
}

// `index` matters just for a paragraph without a label; an old label is replaced where it stood.
// Editing can put other lines in place of the given one, so go on with the returned line and not
// with `firstLine`.
CLine& replaceLabel(CWpDocument& document, CLine& firstLine, const CTextCharArray& label, int32_t index) {
    const CRange old = getLabelRange(firstLine);
    if (copyCells(old).cells == label) return firstLine;
    CLocation place(&firstLine, std::min(index, firstLine.getCharCount()));
    if (old.getState() == CRange::State::filled) {
        TextFragment gone;
        place = cutFragment(document, old, gone);
    }
    return *insertFragment(document, place, TextFragment(label)).start.line->getParaFirstLine();
}

// For a paragraph that goes away in front of another one. If it restarts the list at 5 and the
// next item has 6, the next item now restarts at 5. An item of another list or level, or one with
// a restart of its own, is left as it is.
void InheritListStart(const ParagraphHead& leaving, ParagraphHead& next) {
    const bool isSameList = leaving.bulletId == next.bulletId && leaving.level == next.level;
    const bool hasNumber = leaving.restartsNumbering || leaving.outlineOrder > 0;
    if (!isSameList || !hasNumber || next.restartsNumbering) return;
    next.restartsNumbering = leaving.restartsNumbering;
    next.outlineOrder = leaving.outlineOrder;
}

std::set<int32_t> getListsIn(const CWpDocument& document, const TextFragment& text) {
    std::set<int32_t> lists;
    for (const ParagraphHead& head : text.heads) lists.insert(head.bulletId);
    // Text inside frames, such as tables, has no heads in the fragment, so its lines are read one
    // by one.
    for (const auto& [frame, below] : text.frames)
        for (const CFrame* held : frame->getHeldFrames(document))
            for (const CLine* line = held->getFirstLine(); line; line = line->getNextInList())
                lists.insert(line->m_nBulletId);
    lists.erase(0);
    return lists;
}

// ---- Numbers

namespace {

// A restart on a deeper level begins a new count there but not a new list.
bool StartsList(const CLine& item) { return item.m_bRestartsNumbering && item.m_nLevel == 0; }

// Else it has the next one of its list.
bool HasOwnNumber(const CLine& item) { return item.m_bRestartsNumbering || item.m_nOutlineOrder > 0; }

// All of a paragraph may be deleted text, which is not there now (accepted_changes.h).
bool IsCounted(CLine& item) { return item.getCharCount() > 0 && !waitsForNumber(item); }

// The items of one list while they are processed in order.
class ListItems {
public:
    // Counts those before this one, from the last one on that all later numbers follow from, or from `known`.
    ListItems(const CNumberingDef& definition, const CLine& item, const CountedItem& known)
        : m_definition(definition), m_earliest(&item) {
        // Filled from the nearest item back to the earliest, and counted from its end, so that the
        // items are counted in reading order.
        std::vector<const CLine*> before;
        while (const CLine* earlier = findEarlier()) {
            // The counter already includes this item, so it is not put among those to count.
            if (earlier == known.item) {
                m_counter = known.counter;
                break;
            }
            before.push_back(earlier);
            // A numbered item of the first level settles all that follows: behind an item 50 the
            // next is 51, whatever came earlier. If a deeper level counts on across the first one,
            // its number depends on older items, and the search goes back to the start of the
            // list.
            if (earlier->m_nLevel == 0 && earlier->m_nOutlineOrder > 0 && !hasLastingNumbers()) break;
        }
        for (; !before.empty(); before.pop_back()) count(*before.back(), HasOwnNumber(*before.back()));
    }

    // With `keepsNumber` the count is set to the stored number of the item; otherwise the item
    // gets the next one of its level.
    int32_t count(const CLine& item, bool keepsNumber) {
        return m_counter.count(m_definition, item.m_nLevel,
                               keepsNumber ? std::optional(item.m_nOutlineOrder) : std::nullopt);
    }

    const ListCounter& counter() const { return m_counter; }

    // The label of the item counted last. It has the attributes of the old label, else of the last one on its
    // level, or on a slide those of its own text, as in files.
    CTextCharArray makeLabel(CWpDocument& document, CLine& item) {
        const CRange own = getLabelRange(item);
        // The label of the item itself becomes the model of its level and so takes precedence over
        // those found further back. Levels index this array directly and must lie within
        // ListNumbers.
        if (own.getState() == CRange::State::filled) m_models[item.m_nLevel] = copyCells(own).cells;
        CTextCharArray& model = modelOf(item.m_nLevel);
        const CNumberingLevel* level = m_definition.getLevel(item.m_nLevel);
        // For formats from NumberFormat::none on, a label that exists is reused unchanged instead
        // of being built from the numbers.
        if (!level || (!model.isEmpty() && level->format >= NumberFormat::none)) return model;

        const RefString text = m_definition.buildItemLabel(item.m_nLevel, m_counter.numbers(m_definition));
        if (text.isEmpty() && model.isEmpty()) return model;
        const bool isLikeText = document.m_bSlides && own.getState() != CRange::State::filled;
        const CTextChar look = CTextChar::make(
            0, model.isEmpty() || isLikeText ? lookOf(document, item) : model.getAt(0)->attrIndex,
            CharKind::text, kListLabel);
        CTextCharArray label(text.units(), text.length(), look);
        // What ends a label may be a part of its text, unless the list leaves that open.
        const bool keepsSeparator = !model.isEmpty() && !level->separator && !document.m_bSlides;
        if (!keepsSeparator) {
            if (const char16_t separator = separatorOf(document, *level)) label.add(look.withCode(separator));
        } else if (model.getLast()->isWordBreak(Separators::whitespace)) {
            label.add(*model.getLast());
        }
        // The new label is also stored as the model, so the next item on this level takes its look
        // and its separator from it.
        return model = label;
    }

private:
    // The item before the earliest one that was looked at. Its label is the model for its level, unless a
    // later item has that. Null when the list begins there. For an item without a number, other paragraphs
    // end the list.
    const CLine* findEarlier() {
        // Once null, m_earliest stays null, so later calls return at once and the loops that wait
        // for null end.
        if (!m_earliest || StartsList(*m_earliest)) return m_earliest = nullptr;
        for (const CLine* from = m_earliest; CLine* line = getParagraphBefore(*from); from = line) {
            if (!IsCounted(*line)) continue;
            if (line->m_nBulletId == m_earliest->m_nBulletId) {
                // The search goes backwards, so the first label seen for a level is the nearest
                // one and is not overwritten. A label that is empty is stored too, and counts as
                // found.
                std::optional<CTextCharArray>& model = m_models[line->m_nLevel];
                if (!model) model = copyCells(getLabelRange(*line)).cells;
                return m_earliest = line;
            }
            if (line->m_nBulletId == 0 && m_earliest->m_nOutlineOrder == 0) break;
        }
        return m_earliest = nullptr;
    }

    // Goes back through the list just as far as needed to find a label for this level, and settles
    // for an empty one at the start of the list.
    CTextCharArray& modelOf(size_t level) {
        std::optional<CTextCharArray>& model = m_models[level];
        while (!model && findEarlier()) {
        }
        return model ? *model : model.emplace();
    }

    char16_t separatorOf(const CWpDocument& document, const CNumberingLevel& level) {
        if (level.separator) return *level.separator;
        const auto hasTab = [](const std::optional<CTextCharArray>& label) {
            return label && !label->isEmpty() && label->getLast()->code == u'\t';
        };
        // Reads the rest of the list back to its start, so that a tab behind the label of any
        // level can be found below.
        while (findEarlier()) {
        }
        // On slides and web pages the text of all items begins at one place.
        const bool isAtTab = document.m_bSlides || IsWebType(document.m_nTypeCode);
        return isAtTab || std::ranges::any_of(m_models, hasTab) ? u'\t' : u' ';
    }

    int32_t lookOf(CWpDocument& document, const CLine& item) const {
        // The steps below build on each other: the letters give the basis, the fonts of the
        // definition go over it, and the font of a sign over those. The level must exist, which
        // makeLabel has checked.
        const CTextChar* first = item.getFirstTextChar();
        CCharAttr attr = first ? document.getCharAttr(*first) : document.m_CharAttrPool.m_Default;
        // What is typed into an empty item is seen, even if the file hides its end.
        if (first && IsLineEndChar(*first)) attr.hidden = false;
        // Files of slides keep no font for numbers, and their signs are neither bold nor italic. Numbers that
        // the user chooses are like the text.
        const bool isSign = m_definition.getLevel(item.m_nLevel)->format == NumberFormat::bullet;
        const bool isLikeText = document.m_bSlides || m_definition.presetNumber != 0;
        if (!isSign) attr = lookOfLetters(document, item, attr);
        m_definition.applyLabelFonts(document, attr, isLikeText && !isSign);
        if (const RefString& font = m_definition.getLevel(item.m_nLevel)->bulletFont;
            isSign && !font.isEmpty())
            attr.fontIdFar = attr.fontIdLatin = document.m_FontTable->addFontByName(font);
        if (document.m_bSlides && isSign) attr.effects &= ~(kBold | kItalic);
        if (isSign) {  // the signs of a symbol font are letters, and their capitals other signs
            attr.allCaps = false;
            if (std::exchange(attr.smallCaps, false)) attr.size2 = attr.size;
        }
        // A label stands on the line at full size, is no tracked change itself even if the text
        // behind it is, and runs in the direction of its paragraph.
        attr.effects &= ~(kSuperscript | kSubscript);
        attr.tracked = TrackedChange::none;
        attr.rightToLeft = document.m_ParaAttrPool.get(item.m_nParaAttr).rightToLeft;
        return document.m_CharAttrPool.findOrAdd(attr);
    }

    // Whether a level of the list is counted on below each item of the first one.
    bool hasLastingNumbers() const {
        return std::ranges::count(m_definition.levels, 0, &CNumberingLevel::restartLevel) > 0;
    }

    const CNumberingDef& m_definition;
    // How far back the list has been read; null once its start was reached. The constructor,
    // modelOf and separatorOf all continue from here, so an item is not looked at twice.
    const CLine* m_earliest;
    ListCounter m_counter;
    // No value means that no label was looked for or met on that level yet, an empty one that
    // there is none to copy.
    std::array<std::optional<CTextCharArray>, std::tuple_size_v<ListNumbers>>
        m_models;  // a label of each level
};

// What is in a table beside the text may go on with a list from there, which cannot be counted.
bool IsInFloatingTable(const CLine& item) {
    // Climbs from cell to cell through tables that stand in the text. It stops with a cell left if
    // one of the tables around the item stands beside the text, and with null if it gets out of
    // all of them.
    const CTableCell* cell = item.getFrame()->m_pCell;
    while (cell && IsInText(GetFirstTablePart(*cell->getTable()).getFrame()))
        cell = GetFirstTablePart(*cell->getTable()).getFrame().m_pAnchorLine->getFrame()->m_pCell;
    return cell;
}

// Lines outside of tables have no cell and count as one text. The pieces of a divided cell count
// as one as well, being reduced to the first.
bool AreInOneText(const CLine& a, const CLine& b) {
    const auto cellOf = [](const CLine& line) {
        CTableCell* cell = line.getFrame()->m_pCell;
        return cell && cell->isPiece() ? FindFirstPiece(*cell) : cell;
    };
    return cellOf(a) == cellOf(b);
}

// For these paragraphs of one text, and the items behind them that follow from theirs or from those of
// `lists`. With `progress` the plan ends with the text.
std::vector<Relabelling> PlanLabels(CWpDocument& document, const std::vector<CLine*>& changed,
                                    const std::set<int32_t>& changedLists, ListProgress* progress) {
    std::vector<Relabelling> plan;
    if (changed.empty()) return plan;
    // An entry without a value marks a list that is to be continued but has not been counted yet.
    // Counting starts at its first visited item, which spares the look back for lists that do not
    // occur again.
    std::map<int32_t, std::optional<ListItems>> lists;
    for (const int32_t id : changedLists) lists[id];
    auto visit = [&](CLine& item) {
        const CNumberingDef* definition = getLineNumbering(document, item);
        if (!definition) return;
        if (waitsForNumber(item)) {
            lists.try_emplace(item.m_nBulletId);
            // An item that waits for its number has no label and is not counted. It keeps a number
            // just if it restarts the list, as that says where to begin.
            const int32_t number = item.m_bRestartsNumbering ? item.m_nOutlineOrder : 0;
            if (number != item.m_nOutlineOrder || getLabelRange(item).getState() == CRange::State::filled)
                plan.push_back({&item, number, {}});
            return;
        }
        std::optional<ListItems>& list = lists[item.m_nBulletId];
        if (!list) list.emplace(*definition, item, progress ? progress->last() : CountedItem());
        // The count cannot see what precedes a table beside the text. If nothing was counted on
        // the first level, the stored number of the item is trusted as the start.
        const bool comesFromOutside = !list->counter().hasBegun(0) && IsInFloatingTable(item);
        const int32_t number = list->count(item, item.m_bRestartsNumbering || comesFromOutside);
        // Noted even if the item turns out to be right, so that the next text resumes behind it.
        if (progress) {
            static_cast<CLocation&>(progress->item) = {&item, 0};
            progress->counter = list->counter();
        }
        // Made before the comparison for each counted item, because this also updates the models
        // that later labels are built from.
        CTextCharArray label = list->makeLabel(document, item);
        if (number == item.m_nOutlineOrder && label == copyCells(getLabelRange(item)).cells) return;
        plan.push_back({&item, number, std::move(label)});
    };

    // The next paragraph to come of `changed`. They must be in reading order, as the walk compares
    // with this one alone.
    auto rest = changed.begin();
    const auto next = [&](CLine& line) {
        CLine* after = progress ? getParagraphAfter(line) : NextCounted(document, line);
        // While some are left, the end of a text does not stop the walk; it jumps to the next of
        // them. Afterwards it stops at the end or at the endnotes.
        if (rest != changed.end()) return after ? after : *rest;
        return after && !beginsEndnotes(*after) ? after : nullptr;
    };
    // Directly following items are always renumbered, because an item before them may have been removed.
    // After other text only the lists found so far are continued.
    bool isAdjacent = true;
    for (CLine* line = changed.front(); line; line = next(*line)) {
        if (rest != changed.end() && line == *rest) {
            ++rest;
            visit(*line);
            continue;
        }
        if (!IsCounted(*line)) continue;
        const bool isBehind = rest == changed.end();
        if (isBehind)
            isAdjacent = isAdjacent && line->m_nBulletId != 0 && AreInOneText(*line, *changed.back());
        // No list is left whose later items could depend on the change, so the rest of the
        // document need not be read.
        if (isBehind && !isAdjacent && lists.empty()) break;
        // An item that starts its list anew, or has no number, does not follow from the changed
        // ones. Its list is dropped below, and the items behind it keep their numbers: if 1, 2, 3
        // is followed by a new 1, the walk changes nothing from there on.
        const bool continues = !StartsList(*line) && line->m_nOutlineOrder != 0;
        if ((isBehind && isAdjacent) || (continues && lists.contains(line->m_nBulletId)))
            visit(*line);
        else
            lists.erase(line->m_nBulletId);
    }
    return plan;
}

// ---- Changing them

struct TrackedRange {
    TrackedRange(CLine* first, CLine* last) : start({first, 0}), end({last, 0}) {}

    TrackedPlace start, end;
};

void ApplyPlan(CWpDocument& document, std::span<const Relabelling> plan) {
    // Being a list, it does not move its elements as it grows, so the tracked places stay where
    // they were made.
    std::list<TrackedRange> changed;
    while (!plan.empty()) {
        // Cuts the plan into runs of items in one text: for two items in one cell and one in the
        // next, first two, then one. Each run gets its own undo record and its own layout.
        const auto other = std::ranges::find_if(
            plan, [&](const Relabelling& each) { return !AreInOneText(*each.item, *plan.front().item); });
        const auto ofText = plan.first(other - plan.begin());
        plan = plan.subspan(ofText.size());
        recordParagraphs(document, UndoType::numbering, *ofText.front().item, *ofText.back().item);
        CLine *first = nullptr, *last = nullptr;
        for (const auto& [item, number, label] : ofText) {
            // The number goes to the line that replaceLabel returns, because `item` may no longer
            // be the first line of the paragraph.
            CLine& labelled = replaceLabel(document, *item, label);
            ParagraphHead head(labelled);
            head.outlineOrder = number;
            last = &head.applyTo(labelled);
            if (!first) first = &labelled;
        }
        changed.emplace_back(first, last);
    }
    // Layout waits until all labels are in place, so that lines are not moved while the plan still
    // points to them.
    for (const TrackedRange& text : changed) layOutEdit(document, {text.start, text.end});
}

void Relabel(CWpDocument& document, const std::vector<Relabelling>& plan) {
    if (plan.empty()) return;
    const auto isInFirst = [&](const Relabelling& each) {
        return AreInOneText(*each.item, *plan.front().item);
    };
    // A change within one text needs a single record. Several texts, such as the cells of a table,
    // get one common undo step and are laid out together.
    if (std::ranges::all_of(plan, isInFirst)) return ApplyPlan(document, plan);
    const CUndoNestedList step(document, UndoType::numbering);
    layOutCellsTogether(document, [&] { ApplyPlan(document, plan); });
}

}  // namespace

// The tracked place may have ended up in a later line of its paragraph, while ListItems compares
// with first lines.
CountedItem ListProgress::last() const {
    return {item.line ? item.line->getParaFirstLine() : nullptr, counter};
}

ListNumbers ItemNumbers::of(const CLine& item) {
    const CNumberingDef* definition = getLineNumbering(m_document, item);
    if (!definition) return {};
    // Keeps the item counted last for each list. When items are asked for in reading order, the
    // look back ends at the one before; for an earlier item it is not met, and the search goes on
    // to its usual end. The stored line is compared by its address, so lines must not be replaced
    // between calls.
    CountedItem& last = m_last[item.m_nBulletId];
    ListItems list(*definition, item, last);
    list.count(item, HasOwnNumber(item));
    last = {&item, list.counter()};
    return last.counter.numbers(*definition);
}

// Reports what is wrong without changing a line. Each entry has the item, its right number and its
// right label.
std::vector<Relabelling> findWrongLabels(CWpDocument& document, const std::vector<CLine*>& paragraphs) {
    return PlanLabels(document, paragraphs, {}, nullptr);
}

// `shortened` names lists that lost items, whose later items are then corrected even if the range
// holds none of them. The lists of a slide are joined first, because that can change which items
// count together.
void renumberLabels(CWpDocument& document, const CRange& range, const std::set<int32_t>& shortened) {
    if (document.m_bSlides) joinSlideLists(document, range);
    Relabel(document, PlanLabels(document, getParagraphs(range), shortened, nullptr));
}

// Does not go beyond the text of the range. `progress` brings in the last item and the count from
// the text before and takes on those of this one, so the texts must be handled in reading order.
void renumberText(CWpDocument& document, const CRange& range, ListProgress& progress) {
    if (document.m_bSlides) joinSlideLists(document, range);
    Relabel(document, PlanLabels(document, getParagraphs(range), {}, &progress));
}

// Runs without a progress, so the walk goes on from the start place into the text behind, and the
// lists named in `progress` are continued there. Without a valid start there is nothing to do.
void finishRenumbering(CWpDocument& document, const ListProgress& progress) {
    if (!progress.start.isValid()) return;
    Relabel(document, PlanLabels(document, getParagraphs(CRange(progress.start)), progress.lists, nullptr));
}

}  // namespace kx
