/*
 * Changes and reads the looks of characters, which are entries of a pool that characters refer to
 * by index. Once a command has its target text, Restyle finds the new entry for each character,
 * records the change for undo and swaps the indices. Its callers add what goes with the text:
 * labels, paragraph marks, spacing and layout. At a caret the typing attribute takes the change as
 * well. Gathering works the other way and narrows a mask to the fields that the counted characters
 * share; the format painter combines both directions.
 */
#include "engine/xwp/format/char_format.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

// Taken out of every change to a list label, even when the label follows the font of its text.
constexpr uint32_t kNotForLabels = kMaskUnderline | kMaskShadow | kMaskShadowOption | kMaskShadowVariant |
                                   kMaskScript | kMaskBackColor | kMaskShaded;

// Numbers in the font of their text follow it. Signs have one of their own.
bool HasFontOfText(const CWpDocument& document, const CLine& line, int32_t label) {
    const CNumberingDef* list = getLineNumbering(document, line);
    const CNumberingLevel* level = list ? list->getLevel(line.m_nLevel) : nullptr;
    // A label may have several characters, so the first one behind them stands for the text. If
    // the line ends with the label, the fonts count as different.
    int32_t text = label;
    while (text < line.getCharCount() && IsListLabelChar(*line.getChar(text))) ++text;
    return level && level->format != NumberFormat::bullet && text < line.getCharCount() &&
           document.getCharAttr(*line.getChar(text)).fontIdLatin ==
               document.getCharAttr(*line.getChar(label)).fontIdLatin;
}

// Returns the part of `fields` that may reach this character. Bullets and signs keep their font,
// since their code could show another shape in a different one.
uint32_t FieldsFor(const CWpDocument& document, const CLine& line, int32_t index, uint32_t fields) {
    const CTextChar& cell = *line.getChar(index);
    const bool isLabel = IsListLabelChar(cell);
    if (isLabel ? !HasFontOfText(document, line, index) : IsSignOfItsFont(document, cell))
        fields &= ~(kMaskFonts | kMaskFontLatin);
    return isLabel ? fields & ~kNotForLabels : fields;
}

// Whether one sees that a line gets another height: by the caret in an empty one, and by text that moves,
// below it or above it in a frame whose text doesn't stand at the top.
bool ShowsItsHeight(const CLine& line) {
    return IsLineBreakChar(*line.getFirstChar()) || line.getNextLine() ||
           (line.getPrevLine() && line.getFrame()->m_nTextAnchor != TextAnchor::top);
}

// False, and nothing is recorded, when the whole range already has this format.
bool Restyle(CWpDocument& document, const CRange& range, const CCharFormat& change, SizeStep step,
             bool select) {
    // The new pool index by the old one and the fields. A run of 500 letters with one look needs a
    // single search of the pool. The fields belong to the key because a label and its text may
    // share a look but take different parts of a change.
    std::map<std::pair<int32_t, uint32_t>, int32_t> looks;
    const auto lookOf = [&](const CTextChar& cell, uint32_t fields) {
        const auto [known, isNew] = looks.try_emplace({cell.attrIndex, fields});
        if (isNew) {
            CCharAttr attr = document.getCharAttr(cell);
            attr.applyMasked(change.attr, fields, step);
            known->second = document.m_CharAttrPool.findOrAdd(attr);
        }
        return known->second;
    };
    // Collected first and written later, for two reasons: FieldsFor compares the font of a label
    // with that of its text, and both must still be the old ones; and without any difference
    // nothing may be recorded.
    std::vector<std::pair<CTextChar*, int32_t>> changed;
    if (range.getState() != CRange::State::filled) return false;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            CTextChar& cell = *line->getChar(i);
            const int32_t look = lookOf(cell, FieldsFor(document, *line, i, change.mask));
            if (look != cell.attrIndex) changed.emplace_back(&cell, look);
        }
    }
    if (changed.empty()) return false;
    const auto sizeOf = [&](int32_t look) { return document.m_CharAttrPool.get(look).size; };
    const bool isResized = std::ranges::any_of(
        changed, [&](const auto& each) { return sizeOf(each.first->attrIndex) != sizeOf(each.second); });
    // Must come before the loop that overwrites the indices, while the characters still have their
    // old looks.
    recordCharFormats(document, range, select, isResized && ShowsItsHeight(*range.end.line));
    for (const auto& [cell, look] : changed) cell->attrIndex = look;
    return true;
}

// The paragraph mark after a place; empty if there is none.
CRange MarkBehind(const CLocation& place) {
    const CTextChar* cell = place.getCharAround(Side::after);
    return cell && IsLineBreakChar(*cell) ? rangeOfLength(place, 1) : CRange(place);
}

// Within a paragraph the range is empty, and just the typing attribute changes. At the end of a
// paragraph its mark changes, too. In an empty paragraph the range starts at the label, so that a
// number "1." follows as well. False if neither the text nor the typing attribute has become
// different.
bool ApplyAtCaret(CWpDocument& document, const CCharFormat& change, SizeStep step) {
    CCaret& caret = *document.m_Caret;
    const CLocation place = caret.getLocation();
    const CRange mark = MarkBehind(place);
    const bool hasMark = mark.getState() == CRange::State::filled;
    const CLocation start =
        hasMark && isAtTextStart(place) ? CLocation(place.line->getParaFirstLine(), 0) : place;
    const FontSpacing spacing(document, CRange(place));
    const bool isMarkChanged = Restyle(document, {start, mark.end}, change, step, false);
    if (isMarkChanged) {
        spacing.follow(CRange(place));
        layOutEdit(document, {start, mark.end});
    }
    CCharAttr typing = caret.m_TypingAttr;
    typing.applyMasked(change.attr, change.mask, step);
    if (typing == caret.m_TypingAttr) return isMarkChanged;
    recordTypingAttr(document);
    caret.m_TypingAttr = typing;
    return true;
}

// False when nothing is left in common.
bool IntersectFormats(const CWpDocument& document, const CRange& range, std::optional<CCharFormat>& common) {
    // Matches no look, so the first character is examined. Neighbours with the same index are then
    // passed over.
    int32_t previous = -1;
    const CTextChar* sign = nullptr;  // whose font that of the text never is
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const CTextChar& cell = *line->getChar(i);
            // The mark of a paragraph only counts in an empty one.
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell) || (i > 0 && IsLineBreakChar(cell)))
                continue;
            if (IsSignOfItsFont(document, cell)) {
                sign = &cell;
                continue;
            }
            if (std::exchange(previous, cell.attrIndex) == cell.attrIndex) continue;
            const CCharAttr& look = document.getCharAttr(cell);
            if (!common) common = CCharFormat{look, kMaskAllCharFields};
            // Differing states are reported as none, not as that of the first character, and don't
            // narrow the mask here.
            if (common->attr.tracked != look.tracked) common->attr.tracked = TrackedChange::none;
            if (!common->attr.intersectMask(look, common->mask)) return false;
        }
    }
    // Signs have no say beside other text, but a range with nothing else to count still reports
    // the look of its last sign.
    if (sign && !common) common = CCharFormat{document.getCharAttr(*sign), kMaskAllCharFields};
    return true;
}

}  // namespace

// Runs Restyle on the label, the range and the mark behind it. The label must go first, because it
// takes a new font only while its own equals that of the text. In "1. Alpha", a selection of
// "Alpha" changes the number and the mark, too; one of "lpha" changes those four letters alone.
bool applyCharFormatToRange(CWpDocument& document, const CRange& range, const CCharFormat& change,
                            SizeStep step, bool select) {
    if (!range.isValid()) return false;
    const UndoGroup group(document);
    // When a whole paragraph is changed, its label and its mark are changed, too.
    const CRange mark = MarkBehind(range.end);
    CRange label(range.start);
    // `hasMark` tells that the range reaches a later paragraph, and so contains the mark of its
    // first one.
    const bool hasTextStart = isAtTextStart(range.start),
               hasMark = range.start.line->getParaLastLine() != range.end.line->getParaLastLine();
    if (hasTextStart && (hasMark || mark.getState() == CRange::State::filled))
        label.start = {range.start.line->getParaFirstLine(), 0};
    // Built before the change and followed up after it, but ahead of the layout, so that a single
    // layout covers everything.
    const FontSpacing spacing(document, range);
    bool isChanged = Restyle(document, label, change, step, false);
    isChanged |= Restyle(document, range, change, step, select);
    // The last paragraph is covered to its end only if its mark comes right after the range.
    // Otherwise `mark` is empty, and Restyle leaves it alone.
    if ((hasTextStart || hasMark) && !leavesOutLastParagraph(range))
        isChanged |= Restyle(document, mark, change, step, false);
    if (!isChanged) return false;
    spacing.follow(range);
    layOutEdit(document, {label.start, mark.end});
    return true;
}

// True means that the request was carried out, even if no character looks different now;
// noteIdleFormat is called for that case.
bool applyCharFormat(CWpDocument& document, const CCharFormat& change, SizeStep step) {
    if (!(change.mask & kMaskAllCharFields) || !IsEditable(document)) return false;
    const UndoGroup group(document);
    CCaret& caret = *document.m_Caret;
    const bool isForFrames = areFramesSelected(document);
    if (isForFrames || caret.hasSelection()) {
        bool isChanged = false, isSelection = !isForFrames;  // that comes before the tables in it
        const auto apply = [&](const CRange& range) {
            // True for the first call at most, and never when frames are selected: undo selects
            // the user's own selection, not the cells of tables visited after it.
            const bool select = std::exchange(isSelection, false);
            isChanged |= applyCharFormatToRange(document, range, change, step, select);
        };
        // The last argument keeps slide texts from being fitted again when the change sets sizes,
        // as fitting could override them.
        formatTargetRanges(document, UndoType::charFormat, apply, (change.mask & kMaskSizes) != 0);
        caret.m_TypingAttr.applyMasked(change.attr, change.mask, step);
        if (!isChanged) noteIdleFormat(document);
    } else if (caret.isInText()) {
        if (!ApplyAtCaret(document, change, step)) noteIdleFormat(document);
    } else {
        document.m_CharAttrPool.m_Default.applyMasked(change.attr, change.mask, step);
    }
    SetDocModified(document);
    return true;
}

// For kNoColor the field stays in the mask while the attribute keeps its initial colour, which
// therefore replaces the old one.
CCharFormat MakeTextColourChange(uint32_t color) {
    CCharFormat change{{}, kMaskTextColor};
    if (color != kNoColor) change.attr.textColor = color;
    return change;
}

// Both fields are written even when the highlight is removed. Texts that were yellow and green
// then agree in them, as both become unshaded with white behind.
CCharFormat MakeHighlightChange(uint32_t color) {
    CCharFormat change{{}, kMaskBackColor | kMaskShaded};
    change.attr.shaded = color != kNoColor;
    change.attr.backColor = color != kNoColor ? color : kWhite;
    return change;
}

bool setTextColour(CWpDocument& document, uint32_t color, bool highlight) {
    return applyCharFormat(document, highlight ? MakeHighlightChange(color) : MakeTextColourChange(color));
}

// With 0 both sizes keep their initial value. A size of 240 makes 12 points, in those fields that
// `which` admits.
bool setFontSize(CWpDocument& document, uint16_t size, uint32_t which) {
    CCharFormat change{{}, which};
    if (size != 0) change.attr.size = change.attr.size2 = size;
    return applyCharFormat(document, change);
}

CCharFormat gatherCharFormat(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    std::optional<CCharFormat> common;
    forEachTargetRange(document, [&](const CRange& range) {
        // `common` is set whenever IntersectFormats returns false. Clearing the mask keeps the
        // attributes of the first character, but tells that no field is shared.
        if (!IntersectFormats(document, range, common)) common->mask = 0;
    });
    if (common) return *common;
    // Reached when no character was counted, as at a caret without a selection.
    return {caret.isInText() ? caret.m_TypingAttr : document.m_CharAttrPool.m_Default, kMaskAllCharFields};
}

// ---- Highlighted runs

static bool RecolorRun(CWpDocument& document, uint32_t color) {
    CCaret& caret = *document.m_Caret;
    if (!caret.hasSelection() && !selectLinkRun(caret, true)) return false;
    // A link is nothing but a highlight here, so kNoColor takes it away. The selection ends
    // whether or not the colour could be set.
    const bool isDone = setTextColour(document, color, true);
    leaveCaretMode(document);
    return isDone;
}

bool removeLinkFromRun(CWpDocument& document) { return RecolorRun(document, kNoColor); }
bool applyLinkToRun(CWpDocument& document, uint32_t color) { return RecolorRun(document, color); }

// ---- The format painter

bool captureFormCopy(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    std::optional<FormatCopy>& copy = document.m_Editor->m_FormCopy;
    // An earlier copy is dropped even if nothing can be copied now.
    copy.reset();
    if (!caret.isInText()) return false;
    // The mask is not kept: a selection with mixed looks hands on that of its first counted
    // character, in all fields.
    copy.emplace().charAttr = document.m_CharAttrPool.findOrAdd(gatherCharFormat(document).attr);
    // With a selection `paraAttr` stays empty, and pasteFormat then doesn't touch lists or
    // paragraphs.
    if (!caret.hasSelection()) {
        copy->paraAttr = caret.getLine()->m_nParaAttr;
        copy->bulletId = caret.getLine()->m_nBulletId;
        copy->listLevel = caret.getLine()->m_nLevel;
    }
    return true;
}

bool pasteFormat(CWpDocument& document) {
    CCaret& caret = *document.m_Caret;
    const std::optional<FormatCopy> copy = document.m_Editor->m_FormCopy;
    if (!copy || !caret.isInText() || !IsEditable(document)) return false;
    const UndoGroup step(document);
    const CCharFormat look{document.m_CharAttrPool.get(copy->charAttr), kMaskAllCharFields};
    // Here paragraph attributes are ignored, even if the copy has them.
    if (caret.hasSelection()) return applyCharFormat(document, look);

    const CRange word = getWordAt(caret.getLocation());
    if (word.getState() == CRange::State::filled) {
        applyCharFormatToRange(document, word, look);
    } else {
        ApplyAtCaret(document, look, {});
    }
    if (copy->paraAttr) {
        // If the paragraph can't join the copied list, a label it already had is removed. The
        // paragraph attributes are applied after that, so that the copied ones stand in the end.
        if (!joinList(document, copy->bulletId, copy->listLevel) && caret.getLine()->m_nBulletId != 0)
            removeNumbering(document);
        const CParaAttr& paragraph = document.m_ParaAttrPool.get(*copy->paraAttr);
        applyParagraphChange(document, {swapSlideIndents(document, paragraph), kMaskAllParaFields});
    }
    caret.updateTypingAttr();
    return true;
}

}  // namespace kx
