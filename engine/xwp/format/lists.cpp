/*
 * Puts the selected paragraphs into lists, takes them out and moves them between levels. The
 * commands go through ForEachTarget, which opens one undo step and hands over the paragraphs of
 * each target range. Relist then takes the labels off, changes the paragraphs, lays them out and
 * has them renumbered. A ListProgress shared by the ranges gathers the lists that were touched,
 * for one last renumbering at the end. A list id is a one-based index into m_Numbering, 0 meaning
 * no list. The first item of a list carries the restart flag, so it must be handed on when that
 * item changes.
 */
#include "engine/xwp/format/lists.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/format/slide_levels.h"
#include "engine/xwp/format/slide_lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

constexpr int32_t kPresets = 5;
// Bullet presets begin at 1 and number presets at 11, while callers count from 1 for both: their
// number preset 3 is 11 + 3 - 1 = 13 here.
constexpr int32_t kFirstNumberPreset = 11;
// Levels run from 0 to 8. ChangeLevel refuses a step beyond either end, and NumberParagraphs cuts
// a greater level down.
constexpr int kDeepestLevel = 8;

using Paragraphs = std::vector<CLine*>;

// ---- The other items of a list, with any text between

const CLine* ItemBefore(const CLine& first, int32_t listId) {
    // This goes line by line, so the result may be the last line of an item and not its first. The
    // callers just test it for null.
    const CLine* line = first.getPrevLine();
    while (line && line->m_nBulletId != listId) line = line->getPrevLine();
    return line;
}

CLine* ItemAfter(CLine& first, int32_t listId) {
    CLine* next = getParagraphAfter(first);
    while (next && next->m_nBulletId != listId) next = getParagraphAfter(*next);
    return next;
}

// Also looks in the cells before.
bool HasItemBefore(const CLine& first, int32_t listId) {
    const CLine* line = getParagraphBefore(first);
    while (line && line->m_nBulletId != listId) line = getParagraphBefore(*line);
    return line;
}

// A deeper item can restart too, when it begins anew below its parent, but that does not begin
// another list.
bool StartsList(const CLine& item) { return item.m_bRestartsNumbering && item.m_nLevel == 0; }

// The count after appending is the id of the new entry: behind three definitions it is 4. Equal
// definitions may be in the table more than once, since lists that count apart need different ids.
int32_t AddList(CWpDocument& document, const CNumberingDef& definition) {
    document.m_Numbering->append(definition);
    return document.m_Numbering->getCount();
}

// Removes the labels of the paragraphs, calls `change` for each, and creates new labels. The paragraph after
// them may be changed, too.
template <typename Change>
void Relist(CWpDocument& document, UndoType type, const Paragraphs& paragraphs, ListProgress& progress,
            Change change) {
    // This has to come first. A paragraph that starts a second run of items under a shared id gets
    // a new id for that run, so the change does not reach the items before it.
    for (CLine* paragraph : paragraphs) separateList(document, *paragraph);
    CLine* following = getParagraphAfter(*paragraphs.back());
    // The paragraph behind is recorded as well, because the change may give it the restart flag or
    // take it away, and undo has to bring that back.
    recordParagraphs(document, type, *paragraphs.front(), following ? *following : *paragraphs.back());
    CRange changed;
    for (CLine* paragraph : paragraphs) {
        // The id is noted before and after the change, as both the list that is left and the one
        // that is entered need new numbers.
        if (paragraph->m_nBulletId != 0) progress.lists.insert(paragraph->m_nBulletId);
        CLine& first = replaceLabel(document, *paragraph, {});
        change(first);
        if (first.m_nBulletId != 0) progress.lists.insert(first.m_nBulletId);
        changed.end = {first.getParaLastLine(), 0};
        if (!changed.start.line) changed.start = {&first, 0};
    }
    // Layout can break the lines anew, so both ends are held as tracked places until the
    // renumbering.
    const TrackedPlace start(changed.start);
    const TrackedPlace end(changed.end);
    layOutEdit(document, changed);
    renumberText(document, {start, end}, progress);
    // Set by the first range alone, so that the final renumbering begins at the first paragraph
    // that was changed.
    if (!progress.start.line) progress.start.assign(start);
}

int32_t IndentOfLevel(const CNumberingDef* definition, int level) {
    return (definition ? *definition : CNumberingDef()).getIndentOfLevel(level);
}

// How much deeper a level is than another. Some files give one indent to all bullets, which tells them apart
// for nobody.
int32_t IndentBetween(const CNumberingDef* definition, int from, int to) {
    // Negative on the way up. If a bullet level has the same indent as the old one, say 360 and
    // 360, the difference between these levels in a default definition is used.
    const int32_t shift = WrapSub(IndentOfLevel(definition, to), IndentOfLevel(definition, from));
    const CNumberingLevel* level = definition ? definition->getLevel(to) : nullptr;
    return shift == 0 && level && level->format == NumberFormat::bullet
               ? IndentOfLevel(nullptr, to) - IndentOfLevel(nullptr, from)
               : shift;
}

// A list that begins with a paragraph that has left it begins with the next item now.
void PassListStart(const ParagraphHead& leaving, CLine& first) {
    // The old state comes from `leaving`, so this works before the paragraph is changed, as in
    // clearParagraphNumbering, and after it, as in NumberParagraphs.
    CLine* following = getParagraphAfter(first);
    if (leaving.bulletId == 0 || !following) return;
    ParagraphHead next(*following);
    InheritListStart(leaving, next);
    next.applyTo(*following);
}

// New items just before a list become its first ones.
void TakeListStart(CLine& first, CLine& last) {
    // If A and B are put before a list that starts at 5, A takes the flag and the 5, and the old
    // first item is counted on as 7.
    CLine* following = getParagraphAfter(last);
    if (!following || following->m_nBulletId != first.m_nBulletId || !StartsList(*following)) return;
    ParagraphHead own(first), next(*following);
    own.restartsNumbering = true;
    own.outlineOrder = next.outlineOrder;
    own.applyTo(first);
    next.restartsNumbering = false;
    next.applyTo(*following);
}

void clearParagraphNumbering(CWpDocument& document, CLine& first) {
    ParagraphHead head(first);
    if (head.bulletId == 0) return;
    PassListStart(head, first);
    CParaAttr attr = document.m_ParaAttrPool.get(head.paraAttr);
    int32_t& indent = StartIndentOf(attr);
    // The level's indent is read while the paragraph still has its list id, so this must precede
    // applyTo. Just the share of the level is taken off: of 1000 with 720 for the level, 280
    // remain, and the result does not go below 0.
    indent = std::max(WrapSub(indent, IndentOfLevel(getLineNumbering(document, first), head.level)), 0);
    // Without a label, a hanging first line would stick out to the left of the others.
    attr.firstIndent = std::max(attr.firstIndent, 0);
    // The pool's entries are shared, so a changed copy is looked up or added there, and other
    // paragraphs keep their look.
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    head.bulletId = head.outlineOrder = head.level = 0;
    head.restartsNumbering = false;
    head.applyTo(first);
}

// The number goes on from the last item of the list, if there is one.
void CountIn(CLine& first, int32_t listId, bool restart) {
    ParagraphHead head(first);
    head.bulletId = listId;
    // Without an earlier item the paragraph has nothing to count on from, so it gets the flag even
    // if no restart was asked for.
    head.restartsNumbering = restart || !HasItemBefore(first, listId);
    // The 1 holds for an item that restarts. For the others the renumbering replaces it.
    head.outlineOrder = 1;
    head.applyTo(first);
}

// A new page of a note is a sheet of its own, not one that the text has run on to.
bool BeginsSheet(const CLine& first) {
    const CLine* before = first.getPrevLine();
    return before && before->getDocument()->m_nTypeCode == DocumentType::note &&
           IsPageBreakChar(*before->getLastChar());
}

// Nothing counts as above the top of a new sheet, so the searches that use this do not continue a
// list from the sheet before.
CLine* LineAbove(const CLine& first) { return BeginsSheet(first) ? nullptr : first.getPrevLine(); }

// The last item of this level that the paragraph is below or beside. Null outside of lists.
CLine* LastItemOfLevel(const CLine& first, int level) {
    // Deeper items are stepped over; a shallower one or a paragraph without a list ends the search
    // with null. Below items of levels 0, 1 and 1, level 0 gives the first of them. List ids are
    // not compared, so the item may be of another list.
    CLine* line = LineAbove(first);
    while (line && line->m_nBulletId != 0 && line->m_nLevel > level)
        line = LineAbove(*line->getParaFirstLine());
    return line && line->m_nBulletId != 0 && line->m_nLevel == level ? line->getParaFirstLine() : nullptr;
}

// Whether two lists have the same numbers, wherever their labels are and whatever their font.
bool CountAlike(const CNumberingDef& a, const CNumberingDef& b) {
    // Level 0 alone is compared. Formats from `none` on, which IsOfBullets takes for bullets, are
    // never alike here and need an equal definition in FindListFor.
    const CNumberingLevel *own = a.getLevel(0), *other = b.getLevel(0);
    return own && other && own->format < NumberFormat::none &&
           AsOwnFormat(own->format) == AsOwnFormat(other->format) && own->prefix == other->prefix &&
           own->suffix == other->suffix;
}

// Only behind a heading does the text go on in another style.
bool IsHeading(const CWpDocument& document, const CLine& line) {
    return document.m_StyleList->findNext(line.m_nStyleId) != nullptr;
}

// The list just before or behind the paragraphs, or the one that goes on behind them, if it is of this kind.
// Otherwise a new one.
int32_t FindListFor(CWpDocument& document, const Paragraphs& paragraphs, const CNumberingDef& definition,
                    bool restart) {
    if (!document.m_Numbering) document.m_Numbering = MakePart<CNumberingTable>();
    CLine &first = *paragraphs.front(), &last = *paragraphs.back();
    const auto isSuch = [&](const CLine* item) {
        const CNumberingDef* own = item ? getLineNumbering(document, *item) : nullptr;
        return own && (*own == definition || CountAlike(*own, definition)) &&
               IsHeading(document, *item) == IsHeading(document, first);
    };
    if (!restart) {
        // The order decides when several lists would fit: the one directly above, the one directly
        // behind, the item above deeper ones, and last a list that has items on both sides.
        const CLine *before = LineAbove(first), *behind = getParagraphAfter(last);
        if (isSuch(before)) return before->m_nBulletId;
        if (isSuch(behind) && !BeginsSheet(*behind)) return behind->m_nBulletId;
        // What is deeper, such as bullets, belongs to the item above it.
        if (const CLine* above = LastItemOfLevel(first, first.m_nLevel); isSuch(above))
            return above->m_nBulletId;
        while (before && !isSuch(before)) before = before->getPrevLine();
        // With item 1, text, the selected paragraph, text and item 2, the paragraph joins that
        // list and becomes 2, and the old 2 becomes 3. If the next item starts the list anew,
        // there is nothing to join.
        const CLine* next = before ? ItemAfter(last, before->m_nBulletId) : nullptr;
        if (next && !StartsList(*next)) return next->m_nBulletId;
    }
    // findOrAdd gives a zero-based index. If the id has items before or behind already, the
    // paragraphs would be counted together with them, so the definition is added once more under a
    // new id.
    const int32_t usual = document.m_Numbering->findOrAdd(definition) + 1;
    const bool isTaken = HasItemBefore(first, usual) || ItemAfter(last, usual);
    return isTaken ? AddList(document, definition) : usual;
}

struct ListPlace {
    int32_t listId = 0;
    std::optional<int> level;  // the paragraphs keep theirs without it
    bool restart = false;
};

void NumberParagraphs(CWpDocument& document, const Paragraphs& paragraphs, ListProgress& progress,
                      const ListPlace& place) {
    // The id must have an entry, since there is no test here. joinList checks it beforehand, and
    // FindListFor returns one from the table.
    const CNumberingDef& definition = *document.m_Numbering->getAt(place.listId - 1);
    bool restart = place.restart;
    CLine* start = nullptr;  // of the first one
    Relist(document, UndoType::numbering, paragraphs, progress, [&](CLine& first) {
        const ParagraphHead before(first);
        if (!start) start = &first;
        const int own = std::min<int>(first.m_nLevel, kDeepestLevel);
        setParagraphNumbering(document, first, definition, place.level.value_or(own));
        // The exchange gives a wanted restart to the first paragraph alone; otherwise three new
        // items would all show 1.
        CountIn(first, place.listId, std::exchange(restart, false));
        // A paragraph that was in this list already has left no other one, so there is no start to
        // pass on.
        if (before.bulletId == place.listId) return;
        PassListStart(before, first);
        // Tried after each paragraph that is new to the list, but it takes effect when the next
        // one is the old first item. Until then the paragraph behind is not a start of this list.
        if (!place.restart && !ItemBefore(*start, place.listId)) TakeListStart(*start, first);
    });
}

// `work` may drop paragraphs from its range or add some. It returns false when it has changed
// nothing there.
template <typename Work>
bool ForEachTarget(CWpDocument& document, UndoType type, Work work) {
    if (!IsEditable(document)) return false;
    const UndoGroup step(document);
    ListProgress progress;
    bool isChanged = false;
    formatTargetRanges(document, type, [&](const CRange& range) {
        Paragraphs paragraphs = getSelectedParagraphs(range);
        if (!paragraphs.empty() && work(paragraphs, progress)) isChanged = true;
    });
    finishRenumbering(document, progress);
    return isChanged;
}

// A level of the format `none` counts as bullets too. A paragraph without a list does not.
bool IsOfBullets(const CWpDocument& document, const CLine& item) {
    const CNumberingDef* definition = getLineNumbering(document, item);
    const CNumberingLevel* level = definition ? definition->getLevel(item.m_nLevel) : nullptr;
    return level && level->format >= NumberFormat::none;
}

// On its new level, an item stands as deep as that says.
void MoveToLevel(CWpDocument& document, const CNumberingDef* definition, int level, ParagraphHead& head) {
    CParaAttr attr = document.m_ParaAttrPool.get(head.paraAttr);
    int32_t& indent = StartIndentOf(attr);
    // head.level is still the old level here, so the caller sets the new one afterwards. Shifting
    // by the difference keeps what was added by hand: 500, with 360 and 720 for the two levels,
    // becomes 860.
    indent = std::max(WrapAdd(indent, IndentBetween(definition, head.level, level)), 0);
    const CNumberingLevel *from = definition ? definition->getLevel(head.level) : nullptr,
                          *to = definition ? definition->getLevel(level) : nullptr;
    // A first-line indent that differs from that of the old level was not taken from the list, so
    // it stays. A level with nothing but default values does not change it either.
    if (to && *to != CNumberingLevel() && attr.firstIndent == from->firstLineIndent)
        attr.firstIndent = to->firstLineIndent;
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
}

// Some files have a list of its own for each level: an item goes on with the one that it comes to.
void JoinListOf(CWpDocument& document, const CLine& other, ParagraphHead& head) {
    CParaAttr attr = document.m_ParaAttrPool.get(head.paraAttr);
    const CParaAttr& model = document.m_ParaAttrPool.get(other.m_nParaAttr);
    attr.leftIndent = model.leftIndent;
    attr.rightIndent = model.rightIndent;
    attr.firstIndent = model.firstIndent;
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(attr);
    head.bulletId = other.m_nBulletId;
    head.restartsNumbering = false;
}

// The rest of the list that an item has left is below it now, or begins as that did.
void BeginListBehind(const ParagraphHead& leaving, CLine& first) {
    CLine* following = getParagraphAfter(first);
    // The paragraph must have its new level by now. If `a` and `b` are on level 1 and `a` moves up
    // into another list, `b` is deeper than `a` and starts at 1 below it.
    if (!following || following->m_nBulletId != leaving.bulletId || following->m_nLevel <= first.m_nLevel)
        return PassListStart(leaving, first);
    ParagraphHead next(*following);
    next.restartsNumbering = true;
    next.outlineOrder = 1;
    next.applyTo(*following);
}

bool ChangeLevel(CWpDocument& document, int by) {
    auto canMove = [&](const CLine* item) {
        return item->m_nBulletId != 0 && item->m_nLevel + by >= 0 && item->m_nLevel + by <= kDeepestLevel;
    };
    return ForEachTarget(document, UndoType::listLevel, [&](const Paragraphs& paragraphs, auto& progress) {
        // Asked before Relist, which would record and lay out the paragraphs even if none could
        // move.
        if (std::ranges::none_of(paragraphs, canMove)) return false;
        Relist(document, UndoType::listLevel, paragraphs, progress, [&](CLine& first) {
            // Relist has removed this label too; the renumbering puts it back.
            if (!canMove(&first)) return;
            const ParagraphHead before(first);
            ParagraphHead head(first);
            const int level = head.level + by;
            const CLine* beside = document.m_bSlides ? nullptr : LastItemOfLevel(first, level);
            // Another list is joined if both are bullets or both are not. Otherwise takeLevelLook
            // is asked first, and the indents are shifted when it returns false.
            if (beside && beside->m_nBulletId != head.bulletId &&
                IsOfBullets(document, *beside) == IsOfBullets(document, first))
                JoinListOf(document, *beside, head);
            else if (!takeLevelLook(document, first, level, head))
                MoveToLevel(document, getLineNumbering(document, first), level, head);
            head.level = static_cast<uint8_t>(level);
            head.applyTo(first);
            // CountIn reads the paragraph anew, so the head must be applied before. A restart is
            // kept if the item's own text has no earlier one of the list, as at the top of a cell,
            // even when cells before have some.
            CountIn(first, head.bulletId, first.m_bRestartsNumbering && !ItemBefore(first, head.bulletId));
            if (before.bulletId != head.bulletId) BeginListBehind(before, first);
        });
        return true;
    });
}

bool IsBlank(CLine* first) { return isBlankItem(*first); }

// Between the items of a slide, blank lines are not counted, so they stay as they are. Behind the last item
// one that has a bullet waits for the next.
void PassOverBlankLines(Paragraphs& paragraphs) {
    // One paragraph must not be blank, or the search ends at rend(), which may not be
    // dereferenced. NumberTargets makes sure of that.
    const CLine* lastItem = *std::find_if_not(paragraphs.rbegin(), paragraphs.rend(), IsBlank);
    bool isBehind = false;
    std::erase_if(paragraphs, [&](CLine* first) {
        // The flag turns true at the last item and stays so, which relies on going in the order of
        // the text. Of A, a blank, B, a blank with a bullet and a plain blank, there remain A, B
        // and the blank with the bullet.
        isBehind = isBehind || first == lastItem;
        return IsBlank(first) && !(isBehind && first->m_nBulletId != 0);
    });
}

// The items of selected cells are counted on from cell to cell. `widen` may add paragraphs to those of a
// target.
template <typename Widen>
bool NumberTargets(CWpDocument& document, CNumberingDef definition, bool restart, Widen widen) {
    if (document.m_bSlides)  // where a label has only the number of its own level
        for (CNumberingLevel& level : definition.levels) {
            level.includePrevious = false;
            level.pattern.reset();
        }
    // Outlives the single range, so that the next cell can go on with the same list.
    ListPlace place;
    return ForEachTarget(document, UndoType::numbering, [&](Paragraphs& paragraphs, auto& progress) {
        // Among several paragraphs, one that holds just a table gets no number. When it is the
        // single one, it is kept.
        if (paragraphs.size() > 1)
            std::erase_if(paragraphs, [&](CLine* first) { return holdsOnlyTable(document, *first); });
        if (paragraphs.empty()) return false;
        // Asked before `widen` adds paragraphs: if the selection has nothing but blank lines,
        // these are to be numbered and not passed over.
        const bool hasItems = !std::ranges::all_of(paragraphs, IsBlank);
        widen(paragraphs);
        if (document.m_bSlides && hasItems) PassOverBlankLines(paragraphs);
        // A range outside of a cell has its own list looked up, while later cells use the one
        // found before.
        if (place.listId == 0 || !paragraphs.front()->getFrame()->m_pCell)
            place = {.listId = FindListFor(document, paragraphs, definition, restart), .restart = restart};
        NumberParagraphs(document, paragraphs, progress, place);
        // A wanted restart is used up by the first range. With two cells of two items, the second
        // shows 3 and 4.
        place.restart = false;
        return true;
    });
}

bool ApplyPreset(CWpDocument& document, int32_t presetNumber, bool restart) {
    return applyNumbering(document, buildPreset(presetNumber, GetWpDefaults().defaultFontName), restart);
}

}  // namespace

bool applyNumbering(CWpDocument& document, const CNumberingDef& definition, bool restart) {
    return NumberTargets(document, definition, restart, [](Paragraphs& paragraphs) {
        // The rest of the old list goes along: with the caret in item 2 of 4, items 3 and 4 change
        // too, but not 1. Text, another list or a new start ends this, and so nothing is added
        // behind a plain paragraph.
        const int32_t oldList = paragraphs.back()->m_nBulletId;
        for (CLine* next; oldList != 0 && (next = getParagraphAfter(*paragraphs.back()));) {
            if (next->m_nBulletId != oldList || (next->m_bRestartsNumbering && next->m_nLevel == 0)) break;
            paragraphs.push_back(next);
        }
    });
}

// The items behind the selection stay in their old list.
bool applyNumberingAlone(CWpDocument& document, const CNumberingDef& definition) {
    return NumberTargets(document, definition, false, [](Paragraphs&) {});
}

bool joinList(CWpDocument& document, int32_t listId, int level) {
    if (!document.m_Numbering || !document.m_Numbering->getAt(listId - 1)) return false;
    return ForEachTarget(document, UndoType::numbering, [&](const Paragraphs& paragraphs, auto& progress) {
        NumberParagraphs(document, paragraphs, progress, {.listId = listId, .level = level});
        return true;
    });
}

// Removes the paragraphs that `leaves` accepts from their lists.
template <typename Leaves>
static bool RemoveItems(CWpDocument& document, Leaves leaves) {
    return ForEachTarget(document, UndoType::numbering, [&](Paragraphs& paragraphs, auto& progress) {
        // Relist needs at least one paragraph, so the range is filtered and tested first.
        std::erase_if(paragraphs, [&](const CLine* first) { return !leaves(*first); });
        if (paragraphs.empty()) return false;
        Relist(document, UndoType::numbering, paragraphs, progress,
               [&](CLine& first) { clearParagraphNumbering(document, first); });
        return true;
    });
}

bool removeNumbering(CWpDocument& document) {
    return RemoveItems(document, [](const CLine&) { return true; });
}

bool setBullets(CWpDocument& document, int32_t preset) {
    if (preset == kNoList)
        return RemoveItems(document, [&](const CLine& first) { return IsOfBullets(document, first); });
    // A reference, so the choice is remembered, as a zero-based position: 3 is kept as 2. A preset
    // of 0 repeats the last choice, and one outside of 1 to 5 falls back to the first.
    int32_t& position = GetWpDefaults().lastNumberingPreset;
    if (preset != 0) position = preset >= 1 && preset <= kPresets ? preset - 1 : 0;
    return ApplyPreset(document, position + 1, false);
}

bool setNumbering(CWpDocument& document, int32_t preset, bool restart) {
    if (preset == kNoList)
        return RemoveItems(document, [&](const CLine& first) { return !IsOfBullets(document, first); });
    // Unlike for bullets, no choice is remembered: 2 gives preset 12, while 0 or a number above 5
    // gives 11.
    return ApplyPreset(document, kFirstNumberPreset + (preset >= 1 && preset <= kPresets ? preset - 1 : 0),
                       restart);
}

// Of items 1, 2, 3, 1, 2 under one id, the last two move to a new list with the same definition.
// Their numbers stay as they are.
void separateList(CWpDocument& document, CLine& start) {
    const int32_t shared = start.m_nBulletId;
    const CNumberingDef* definition = getLineNumbering(document, start);
    if (!definition || !StartsList(start) || !ItemBefore(start, shared)) return;
    std::vector<CLine*> items{&start};
    // The items are gathered before an id changes, since ItemAfter searches for the shared one.
    for (CLine* next = &start; (next = ItemAfter(*next, shared)) && !StartsList(*next);)
        items.push_back(next);
    recordParagraphs(document, UndoType::numbering, start, *items.back());
    const int32_t own = AddList(document, *definition);
    for (CLine* item : items) {
        const CLine* last = item->getParaLastLine();
        // Each line of a paragraph holds the id. If just the first were changed, ItemBefore, which
        // goes by lines, would still find the old list.
        for (CLine* line = item; line; line = line == last ? nullptr : line->getNextLine())
            line->m_nBulletId = own;
    }
}

int32_t getUnusedList(CWpDocument& document, CLine& paragraph, int32_t listId) {
    // The search back goes through table cells as well, the one forward stays in this text. A used
    // id must have an entry in the table, which is copied under a new id.
    const bool isUsed =
        paragraph.m_nBulletId == listId || HasItemBefore(paragraph, listId) || ItemAfter(paragraph, listId);
    return isUsed ? AddList(document, *document.m_Numbering->getAt(listId - 1)) : listId;
}

bool increaseListLevel(CWpDocument& document) { return ChangeLevel(document, 1); }
bool decreaseListLevel(CWpDocument& document) { return ChangeLevel(document, -1); }

std::optional<ListInfo> getParagraphBulletInfo(const CWpDocument& document) {
    // The first selected paragraph that has a list level decides, so plain text at the start of
    // the selection does not hide a list.
    for (const CLine* first : getSelectedParagraphs(document.m_Caret->getRange())) {
        const CNumberingDef* definition = getLineNumbering(document, *first);
        const CNumberingLevel* level = definition ? definition->getLevel(first->m_nLevel) : nullptr;
        if (!level) continue;
        // Number presets are returned as setNumbering takes them, so 13 becomes 3. Smaller values
        // are passed on unchanged.
        const int32_t preset = findPreset(*definition, first->m_nLevel);
        return ListInfo{definition, first->m_nLevel, IsOfBullets(document, *first),
                        preset >= kFirstNumberPreset ? preset - kFirstNumberPreset + 1 : preset};
    }
    return {};
}

}  // namespace kx
