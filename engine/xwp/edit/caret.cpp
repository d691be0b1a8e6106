/*
 * Keeps the place of the caret and the anchor of a selection, and derives from them what holds at
 * the moment: getMode checks the tracked places first, and queries such as getRange and getLine go
 * through it. Placing the caret goes through moveToLocation, which finds a valid stop, ends the
 * composition of the input method, repaints the old and the new state and takes over the
 * attributes for typed text. A selection is such a move with the anchor added afterwards. A
 * rotated box is set upright for the caret, and its angle is kept here until the caret is hidden
 * or enters another frame.
 */
#include "engine/xwp/edit/caret.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/prompts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/layout/repaint.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/tracked_text.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// The attributes are read through the parameter, because m_TypingAttr is declared before
// m_document and is initialized while that reference is not yet bound.
CCaret::CCaret(CWpDocument& document)
    : m_TypingAttr(document.m_CharAttrPool.m_Default), m_document(document) {}

// ---- Where it is

CaretMode CCaret::getMode() const {
    if (!m_place.isValid()) return CaretMode::none;
    // A selection whose anchor went with its line counts as a caret, although m_mode still says
    // selection. Ask getMode for the state, not m_mode.
    return m_mode == CaretMode::selection && !m_anchor.isValid() ? CaretMode::caret : m_mode;
}

void CCaret::setMode(CaretMode mode) {
    if (mode == CaretMode::keep) return;
    // Hiding, ending the composition and repainting come before m_mode changes, since
    // getComposition and getRange give nothing once the mode is none.
    if (mode == CaretMode::none) {
        hide();
        endComposition();
    }
    if (mode != CaretMode::selection) {
        invalidateSelection();
        m_anchor.clear();
    }
    m_mode = mode;
    if (mode == CaretMode::caret) m_nKeyMode = CaretKeyMode::plain;
}

bool CCaret::hasSelection() const {
    return getMode() == CaretMode::selection && !m_anchor.isSamePosition(m_place);
}

CLocation CCaret::getSelectionAnchor() const {
    return getMode() == CaretMode::selection ? CLocation(m_anchor) : CLocation();
}

bool CCaret::isSelectionForward() const {
    return getMode() != CaretMode::selection || IsPositionBefore(m_anchor, m_place);
}

CRange CCaret::getRange() const {
    if (!isInText()) return {};
    if (getMode() == CaretMode::caret) return CRange(m_place);
    return isSelectionForward() ? CRange(m_anchor, m_place) : CRange(m_place, m_anchor);
}

CLine* CCaret::getLine() const { return getMode() == CaretMode::none ? nullptr : m_place.line; }
CFrame* CCaret::getFrame() const { return getLine() ? getLine()->getFrame() : nullptr; }
CPage* CCaret::getPage() const { return getLine() ? getLine()->getPage() : nullptr; }

const CParaAttr* CCaret::getParaAttr() const {
    return isInText() ? &m_document.m_ParaAttrPool.get(getRange().start.line->m_nParaAttr) : nullptr;
}

bool CCaret::isEditablePosition() const { return isInText() && !isBetweenTableParts(m_place); }

int32_t CCaret::getFieldIdAtCaret() const {
    const CTextChar* before = isInText() ? m_place.getCharAround(Side::before) : nullptr;
    // Behind the end mark of a field the caret is outside it, so only a start mark or field text
    // in front of the caret counts. The id is the code of the character just before the range that
    // selectEnclosingField finds.
    if (!before || !(GetFieldSubKind(*before) & (kFieldStart | kFieldText))) return 0;
    CRange field(m_place);
    return field.selectEnclosingField(false) ? field.start.getCharAround(Side::before)->code : 0;
}

// ---- Placing it

void CCaret::reset() {
    // The place is cleared last, because setMode still needs it to repaint the selection and to
    // end the composition.
    setMode(CaretMode::none);
    m_place.clear();
    m_nKeyMode = CaretKeyMode::plain;
}

// The valid caret position for a place: not after the character that ends its line, not in a label, and not
// between the parts of a table.
static CLocation CaretStopAt(CLocation place) {
    advanceByLastingCells(place, 0);
    place = ToEditablePlace(place);
    CLine& line = *place.line;
    // The end of a wrapped line and the start of the next are one position, and the caret takes
    // the latter. In a line of 10 characters with a soft break at its end, index 10 becomes index
    // 0 of the next line.
    if (place.index == line.getCharCount() && line.endsWithSoftBreak() && line.getNextLine()) {
        place.set(line.getNextLine(), 0);
    }
    skipBulletForward(place);
    return place;
}

void CCaret::moveToLocation(const CLocation& location, CaretMode mode, bool takeAttr) {
    if (!location.isValid() || !location.line->getFrame()) return reset();
    // Copied before anything changes: location may be m_place itself, as in restore, and
    // endComposition can move m_place.
    const CLocation stop = CaretStopAt(location);
    const bool wasSelection = getMode() == CaretMode::selection;
    m_bWholeText = false;
    endComposition();
    invalidateSelection();
    if (stop.line->getFrame()->getId() != m_nUprightFrameId) restoreRotation();

    if (mode != CaretMode::keep) m_mode = mode;
    if (m_mode != CaretMode::selection) m_anchor.clear();
    // The extend mode survives a plain move as long as nothing was selected. Once a selection is
    // given up for a caret, the keys are plain again.
    if (m_mode == CaretMode::caret && (wasSelection || m_nKeyMode != CaretKeyMode::extend)) {
        m_nKeyMode = CaretKeyMode::plain;
    }
    m_place.set(stop.line, stop.index);
    // Whoever moves by lines has to store the kept x again after this call.
    m_nKeptX = -1;
    invalidateSelection();
    if (takeAttr) updateTypingAttr();
    if (m_document.m_TableSelection) m_document.m_TableSelection->clear();
}

void CCaret::moveToFrameStart(CFrame* frame) { moveToLocation({frame ? frame->getFirstLine() : nullptr, 0}); }

void CCaret::select(const CLocation& anchor, const CLocation& end) {
    if (!anchor.isValid() || !end.isValid()) return reset();
    const CLocation from = CaretStopAt(anchor);
    // Saved because moveToLocation places a caret first and may set the key mode back to plain,
    // which would end extending after one key.
    const CaretKeyMode keyMode = m_nKeyMode;
    moveToLocation(end);
    m_nKeyMode = keyMode;
    // Both ends have been brought to valid stops, so two different arguments can meet here, such
    // as the end of a wrapped line and the start of the next. That leaves a caret.
    if (from.isSamePosition(m_place)) return;
    m_mode = CaretMode::selection;
    setSelectionAnchor(from);
    turnUpright();
}

void CCaret::selectWholeText(const CRange& text) {
    select(text);
    m_bWholeText = true;
}

void CCaret::setSelectionAnchor(const CLocation& location) {
    // Repainted with the old anchor and again with the new one, so that lines that drop out of the
    // selection are drawn too. The mode has to be set by the caller.
    invalidateSelection();
    m_anchor.set(location.isValid() ? location.line : nullptr, location.index);
    invalidateSelection();
}

void CCaret::normalizeSelection() {
    if (!isSelectionForward()) std::swap<CLocation>(m_anchor, m_place);
}

void CCaret::restore(bool forceCaret) {
    CPage* page =
        m_document.m_CmdEngine ? m_document.m_CmdEngine->getCurrentPage(CCmdEngine::PageBy::focus) : nullptr;
    if (!page || !m_document.m_ObjectSelection.isEmpty()) return;
    // Tests m_place and not getMode, since the place outlives setMode(none). If it is on another
    // page and no caret is forced, the mode stays as it was.
    if (m_place.isValid() && m_place.line->getPage() == page) {
        moveToLocation(m_place);
    } else if (forceCaret) {
        moveTo(firstLineInView(m_document, *page), 0);
    }
    show();
}

void CCaret::activate() {
    if (getMode() == CaretMode::none) return restore(true);
    setMode(CaretMode::caret);
    show();
}

// ---- Showing it

void CCaret::turnUpright() {
    CFrame* frame = getFrame();
    // Only one box is upright at a time. A second call must not get past this test, or the saved
    // angle would be overwritten with 0.
    if (!frame || m_nUprightFrameId != 0 || frame->getRotation() == 0) return;
    m_nUprightFrameId = frame->getId();
    m_nSavedRotation = frame->getRotation();
    invalidateFrame(m_document, frame);
    frame->setRotation(0);
    invalidateFrame(m_document, frame);
}

void CCaret::restoreRotation() {
    // The id is cleared first, so a repeated call finds nothing to turn back. The frame is looked
    // up by its id, as it may have been deleted meanwhile.
    CFrame* frame = m_document.findFrameById(std::exchange(m_nUprightFrameId, 0));
    if (!frame) return;
    invalidateFrame(m_document, frame);
    frame->setRotation(m_nSavedRotation);
    invalidateFrame(m_document, frame);
}

std::optional<int32_t> CCaret::angleOfUprightBox(int32_t frameId) const {
    return frameId != 0 && frameId == m_nUprightFrameId ? std::optional(m_nSavedRotation) : std::nullopt;
}

void CCaret::show() {
    if (getMode() != CaretMode::caret) return;
    turnUpright();
    m_bShown = true;
}

void CCaret::hide() {
    m_bShown = false;
    restoreRotation();
}

void CCaret::invalidateSelection() const {
    // The label of an empty item on a slide comes and goes with the caret.
    const bool isInEmptyItem = m_document.m_bSlideText && getLine() && IsEmptyItem(*getLine());
    if (getMode() != CaretMode::selection && !isInEmptyItem) return;
    const CRange range = getRange();
    invalidateLines(m_document, *range.start.line, range.end.line);
}

// ---- The attributes of typed text

int32_t CCaret::internTypingAttr() const { return m_document.m_CharAttrPool.findOrAdd(m_TypingAttr); }

// The nearest character whose look other text may have: not a mark, the number of a note, the anchor of what
// floats, or the text of a link or a formula beside the place.
static const CTextChar* FindCellWithLook(const CWpDocument& document, CLocation place, Side side) {
    const bool isAfter = side == Side::after;
    bool inLink = false, inFormula = false;
    while (const CTextChar* cell = place.getCharAround(side)) {
        const CharKind kind = cell->getKind();
        const bool isFieldMark = kind == CharKind::field && !IsPlainTextCharacter(*cell);
        // Going back, an end mark leads into a link and a start mark out of it; going forward it
        // is the reverse. Text of a link is passed over only if the walk came in through a mark,
        // so a caret inside a link still gets the look of its text.
        if (isFieldMark) inLink = cell->getSubKind() & (isAfter ? kFieldStart : kFieldEnd);
        if (meaningOf(document, *cell) == MarkedText::formula)
            inFormula = cell->getSubKind() & (isAfter ? kBookmarkStart : kBookmarkEnd);
        const bool hasLook = !isInvisible(document, *cell) && kind != CharKind::note && !inFormula;
        if (hasLook && !(inLink && kind == CharKind::field)) return cell;
        if ((isAfter ? place.moveForward() : place.moveBack()) == Moved::no) break;
    }
    return nullptr;
}

// The character whose attributes typed text gets: the one before the caret, but at the start of a word the
// one after it.
static const CTextChar* FindModelCell(const CWpDocument& document, const CLocation& place) {
    const CTextChar* before = FindCellWithLook(document, place, Side::before);
    const bool isBehindText = before && !IsLineBreakChar(*before) && !IsListLabelChar(*before);
    // The character after a label may be on the next line.
    const CTextChar* after = isBehindText ? place.getChar() : FindCellWithLook(document, place, Side::after);
    if (!before || !after) return before ? before : after;
    // In "ab cd" with the caret before "c", the space and the "c" make a word start and "c" is the
    // model. Between "a" and "b" it is "a".
    const bool startsWord =
        before->isWordBreak(Separators::whitespace) && !after->isWordBreak(Separators::whitespace);
    return isBehindText && !startsWord ? before : after;
}

void CCaret::updateTypingAttr() {
    const CTextChar* model = m_place.isValid() ? FindModelCell(m_document, m_place) : nullptr;
    if (!model) return;
    takeLookOf(*model);
    // Behind a paragraph's only text, a link, its mark often has another font.
    const CTextChar* text = skipInvisible(m_place, Side::before).getCharAround(Side::before);
    // Only fonts and sizes come from the link's text. All else stays that of the paragraph mark,
    // so typed text does not look like a link.
    if (IsLineBreakChar(*model) && text && (GetFieldSubKind(*text) & kFieldText))
        m_TypingAttr.applyMasked(m_document.getCharAttr(*text),
                                 kMaskFonts | kMaskFontLatin | kMaskSizes | kMaskSizeLatin);
    m_TypingAttr = lookOfLetters(m_document, *m_place.line, m_TypingAttr);
}

void CCaret::takeLookOf(const CTextChar& cell) {
    m_TypingAttr = m_document.getCharAttr(cell);
    if (m_place.isValid() && IsSignOfItsFont(m_document, cell))
        m_TypingAttr = lookOfLetters(m_document, *m_place.line, m_TypingAttr);
    dropPromptLook(m_document, m_TypingAttr);
    // Typed text must be visible and is no tracked change yet, even if its model is hidden or
    // struck out.
    m_TypingAttr.hidden = false;
    m_TypingAttr.tracked = TrackedChange::none;
}

CRange CCaret::getComposition() const {
    return m_nCompositionLength == 0 || !isInText() ? CRange() : getTextBefore(m_nCompositionLength);
}

CRange CCaret::getTextBefore(int32_t count) const {
    CRange text(m_place);
    // With a count of 3 and "ab", a mark and "c" before the caret, the start moves over four
    // characters, as the mark does not lower the count. At the start of the text the range is just
    // shorter.
    for (const CTextChar* before; count > 0 && (before = text.start.getCharAround(Side::before));
         text.start.moveBack()) {
        if (IsReadText(m_document, *before) && !IsListLabelChar(*before)) --count;
    }
    return text;
}

void CCaret::endComposition() {
    // The range is counted back from m_place, so it has to be repainted before the length is
    // cleared and the caret moves on. The loop uses up the number of marks, and a second call
    // moves nothing.
    getComposition().invalidate();
    m_nCompositionLength = 0;
    for (; m_nMarksBehindComposition > 0; --m_nMarksBehindComposition) m_place.moveForward();
}

}  // namespace kx
