#include "engine/xwp/edit/typing.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <utility>
#include <vector>

#include "engine/common/scoped_value.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/edit/fitted_texts.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/prompts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/seen_characters.h"
#include "engine/xwp/text/small_capitals.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/tracked_text.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

// The entries of a table of contents lead to its headings, but do not look like links.
static bool BeginsContentsEntry(const CLocation& place, const CTextChar& mark) {
    const auto* link = dynamic_cast<const CHyperlink*>(place.getDocument()->m_FieldList->findById(mark.code));
    return link && link->m_nLinkType == LinkType::bookmark && link->m_strTarget.view().starts_with(u"_Toc");
}

uint8_t fieldTextSubKind(const CLocation& place) {
    constexpr uint8_t kFieldFlags = 0xF0;
    const CTextChar* before = place.getCharAround(Side::before);
    const uint8_t subKind = before ? GetFieldSubKind(*before) : 0;
    if (subKind & kFieldText) return subKind;
    const bool beginsField = (subKind & kFieldStart) && !BeginsContentsEntry(place, *before);
    return beginsField ? static_cast<uint8_t>((subKind & kFieldFlags) | kFieldText) : 0;
}

namespace {

// ---- Cells for text

// Whether a character takes the direction of the text before it.
bool IsNeutral(char16_t code) {
    constexpr std::pair<char16_t, char16_t> kRanges[] = {
        {0x0009, 0x000D}, {0x0020, 0x0040}, {0x005B, 0x0060}, {0x007B, 0x00BF}, {0x02C6, 0x02C9},
        {0x02D8, 0x0385}, {0x0387, 0x0387}, {0x2013, 0x207F}, {0x20A3, 0x215E}, {0x2190, 0x2482},
        {0xFF01, 0xFF0F}, {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFFE6}};
    return std::ranges::any_of(kRanges,
                               [&](auto range) { return range.first <= code && code <= range.second; });
}

bool IsGapAfterRightToLeft(const CWpDocument& document, const CTextChar& cell) {
    return cell.getKind() == CharKind::text && document.getCharAttr(cell).rightToLeft &&
           !IsLineEndChar(cell) && !IsListLabelChar(cell) && !IsAsciiDigit(cell.code) &&
           IsNeutral(static_cast<char16_t>(cell.code));
}

// Spaces and signs have the direction of the text before them. Where text from left to right follows, this
// would put them on the far side of a word that runs to the left, and the two texts would touch.
void TurnGapBefore(CCaret& caret, CTextCharArray& cells) {
    CWpDocument& document = caret.getDocument();
    if (document.m_ParaAttrPool.get(caret.getLine()->m_nParaAttr).rightToLeft) return;
    const auto turn = [&](CTextChar& cell) {
        CCharAttr attr = document.getCharAttr(cell);
        attr.rightToLeft = false;
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    };
    int32_t first = cells.getCount();
    while (first > 0 && IsGapAfterRightToLeft(document, *cells.getAt(first - 1))) turn(*cells.getAt(--first));
    CRange gap(caret.getLocation());
    for (const CTextChar* cell; first == 0 && (cell = gap.start.getCharAround(Side::before)) &&
                                IsGapAfterRightToLeft(document, *cell);)
        gap.start.moveBack();
    if (gap.getState() != CRange::State::filled) return;
    recordCharFormats(document, gap, false);
    for (const auto& [line, from, to] : gap.getLineParts())
        for (int32_t i = from; i < to; ++i) turn(*line->getChar(i));
}

bool IsTyped(char16_t code) { return code != u'\r' && code != 0; }

int32_t CountTyped(std::u16string_view text) {
    return static_cast<int32_t>(std::ranges::count_if(text, IsTyped));
}

// Also sets the direction of the typing attribute to that at the end of the text.
CTextCharArray MakeCells(CCaret& caret, std::u16string_view text) {
    const uint8_t fieldText = fieldTextSubKind(caret.getLocation());
    CCharAttr& attr = caret.m_TypingAttr;
    int32_t look = caret.internTypingAttr();
    CTextCharArray cells;
    for (char16_t code : text) {
        if (!IsTyped(code)) continue;
        if (!IsNeutral(code) && IsHebrewOrArabic(code) != attr.rightToLeft) {
            attr.rightToLeft = !attr.rightToLeft;
            look = caret.internTypingAttr();
            if (!attr.rightToLeft) TurnGapBefore(caret, cells);
        }
        const bool inField = fieldText && code != kParagraphMark;
        const int32_t own = lookOfLetter(caret.getDocument(), look, code);
        cells.add(inField ? CTextChar::make(code, own, CharKind::field, fieldText) : CTextChar{own, code});
    }
    return cells;
}

bool CanType(const CWpDocument& document) {
    return IsEditable(document) && document.m_Caret->isEditablePosition();
}

// ---- Deleting

// A page of a note with only its page break can be deleted as a page, but not by a key.
bool isOnBlankBreakPage(const CLocation& place) {
    const CLine* previous = place.line->getPrevLine();
    const CPage* page = place.line->getPage();
    return place.index == 0 && place.line->getCharCount() == 1 && place.line->endsWithPageBreak() &&
           previous && previous->endsWithPageBreak() && page && page->isBlank();
}

// The range that one key press deletes. Empty where nothing may be deleted.
CRange RangeToDelete(const CLocation& from, Side side) {
    const CLocation place = skipInvisible(from, side);
    CRange range(place);
    if (!stepCharacter(side == Side::before ? range.start : range.end, side)) return CRange(place);
    // Backspace takes the accents off a letter first.
    CLocation accent = place;
    if (side == Side::before && accent.moveBack() != Moved::no && isBeforeAccent(accent))
        range.start = accent;

    const CTextChar& cell = *range.start.getCharAround(Side::after);
    const bool isOwnNumber =
        cell.getKind() == CharKind::note && (cell.getSubKind() & (kFootnoteNumber | kEndnoteNumber));
    const CFrame* frame = cell.getAnchoredFrame(place.getDocument());
    // A table has text that nobody points at with a key beside it.
    if (isOwnNumber || (frame && frame->getTable())) return CRange(place);
    const uint8_t field = GetFieldSubKind(cell);
    const CRange whole = field && !(field & kDeletableMark) ? getFieldAt(range.start) : CRange(place);
    return whole.getState() == CRange::State::filled ? whole : withEmptiedFields(range);
}

// Whether text would come into the paragraph of a table, which has no format that anybody chose, or the table
// into that of the text.
bool WouldJoinTable(const CRange& range) {
    const CTextChar& mark = *range.start.getCharAround(Side::after);
    if (!IsLineBreakChar(mark) || IsPageBreakChar(mark) || IsColumnBreakChar(mark)) return false;
    CLine& first = *range.start.line->getParaFirstLine();
    const CLine* next = getParagraphAfter(first);
    const auto isEmpty = [](const CLine& line) { return IsLineBreakChar(*line.getFirstChar()); };
    return next &&
           ((next->m_Holds.table && !isEmpty(first)) || (range.start.line->m_Holds.table && !isEmpty(*next)));
}

// Whether the caret is in the paragraph behind the deleted ones. All of a text is replaced by text that looks
// the same.
bool LeavesNextParagraph(const CCaret& caret, const CRange& deleted) {
    return !caret.hasWholeText() && leavesLastParagraph(deleted);
}

// What is typed next looks like the first letter that was deleted, but not like a link.
std::optional<CTextChar> FindLookToKeep(const CCaret& caret, const CRange& deleted) {
    if (LeavesNextParagraph(caret, deleted)) return {};
    const CTextChar* first = skipInvisible(deleted.start, Side::after).getCharAround(Side::after);
    const bool isInLink =
        first && (GetFieldSubKind(*first) & (kDeletableMark | kMemoField)) == kDeletableMark;
    if (!first || !IsPlainTextCharacter(*first) || IsLineEndChar(*first) || isInLink) return {};
    return *first;
}

// The look also waits in an emptied line, whose height stays as it was.
void KeepLookInEmptyLine(CWpDocument& document) {
    const CCaret& caret = *document.m_Caret;
    const CLocation place = caret.getLocation();
    CTextChar* mark = place.getChar();
    const int32_t look = caret.internTypingAttr();
    const bool isEmptied = mark && IsLineBreakChar(*mark) && mark->getSubKind() == 0 &&
                           isAtTextStart(skipInvisible(place, Side::before));
    if (!isEmptied || mark->attrIndex == look) return;
    const FontSpacing spacing(document, CRange(place));
    recordCharFormats(document, rangeOfLength(place, 1), false);
    mark->attrIndex = look;
    spacing.follow(CRange(place));
    layOutEdit(document, CRange(place));
}

bool DeleteAndShow(CWpDocument& document, const CRange& range, Deletion how) {
    CCaret& caret = *document.m_Caret;
    const std::optional<CTextChar> look = FindLookToKeep(caret, range);
    caret.setMode(CaretMode::caret);
    const UndoGroup step(document);
    FittedTexts texts(document);
    texts.note(range.start.line->getFrame());
    const int64_t deleted = how == Deletion::forward ? 0 : range.countCells();
    const int64_t composition = how == Deletion::range ? 0 : caret.m_nCompositionLength - deleted;
    const CLocation place = deleteRange(document, range, how);
    if (!place.isValid()) return false;
    caret.moveToLocation(place);
    if (look) {
        caret.takeLookOf(*look);
        KeepLookInEmptyLine(document);
    }
    caret.m_nCompositionLength = static_cast<int32_t>(std::max<int64_t>(composition, 0));
    texts.fit();
    revealCaret(document);
    return true;
}

// Deletes a selection but for what only floats beside it, from the last piece to the first.
bool DeleteSelected(CWpDocument& document, const CRange& selected) {
    const std::vector<CLocation> floating = findFloatsBeside(*document.m_Caret);
    if (floating.empty()) return DeleteAndShow(document, selected, Deletion::range);
    const UndoGroup step(document);
    recordCharFormats(document, selected, true);  // whose undo selects the whole range again
    document.m_Caret->setMode(CaretMode::caret);
    std::deque<TrackedPlace> anchors;
    for (const CLocation& anchor : floating) anchors.emplace_back(anchor);
    const TrackedPlace start(selected.start);
    TrackedPlace end(selected.end);
    const auto deleteFrom = [&](const CLocation& from) {
        const CRange piece(from, end);
        return piece.getState() != CRange::State::filled || DeleteAndShow(document, piece, Deletion::range);
    };
    for (; !anchors.empty(); anchors.pop_back()) {
        const CLocation anchor = anchors.back();
        if (!deleteFrom({anchor.line, anchor.index + 1})) return false;
        end.set(anchors.back().line, anchors.back().index);
    }
    return deleteFrom(start);
}

// ---- Inserting

// Text is written in place of a prompt.
void SelectPrompt(CCaret& caret) {
    const CRange prompt = findPromptAt(caret.getRange());
    if (prompt.getState() == CRange::State::filled) caret.select(prompt);
}

// Text that replaces other text gets the attributes of the first character, and belongs to the same link.
bool MakeRoomForText(CWpDocument& document) {
    CCaret& caret = *document.m_Caret;
    if (!caret.hasSelection()) return true;
    const CTextChar* first = caret.getRange().start.getCharAround(Side::after);
    if (IsPlainTextCharacter(*first)) caret.takeLookOf(*first);
    const CCharAttr look = lookOfLetters(document, *caret.getLine(), caret.m_TypingAttr);
    const bool keepsLook = !LeavesNextParagraph(caret, caret.getRange());
    if (!DeleteSelected(document, caret.getRange())) return false;
    if (keepsLook) caret.m_TypingAttr = look;
    return true;
}

// Starts a new paragraph at the caret, which stays on this side of its mark.
void DivideParagraph(CWpDocument& document, Side side) {
    CCaret& caret = *document.m_Caret;
    CTextCharArray mark;
    mark.add({caret.internTypingAttr(), kParagraphMark});
    CLocation place = insertAt(document, caret.getLocation(), TextFragment(mark), UndoType::textInserted);
    if (side == Side::before) place.moveBack();
    caret.moveToLocation(place, CaretMode::caret, false);
}

// In files each table stands between paragraphs. So one that is pasted beside text gets a paragraph of its
// own.
void KeepTablesApart(CWpDocument& document, const TextFragment& pasted) {
    if (pasted.cells.isEmpty()) return;
    const CCaret& caret = *document.m_Caret;
    if (pasted.isTable(*pasted.cells.getAt(0)) && !isAtTextStart(caret.getLocation())) {
        DivideParagraph(document, Side::after);
        removeNumbering(document);
    }
    const CTextChar* next = caret.getLocation().getCharAround(Side::after);
    if (pasted.isTable(*pasted.cells.getLast()) && next && !IsLineBreakChar(*next))
        DivideParagraph(document, Side::before);
}

// The same goes for text that is written beside a table, whose own paragraph says where the table stands.
// Whole paragraphs that come before one have a mark and a format of their own.
void KeepApartFromTable(CWpDocument& document, const TextFragment& text) {
    CCaret& caret = *document.m_Caret;
    const auto isTable = [&](const CTextChar* cell) {
        const CFrame* frame = cell ? cell->getAnchoredFrame(&document) : nullptr;
        return frame && frame->isInline() && frame->getTable();
    };
    const bool isBehind = isTable(caret.getLocation().getCharAround(Side::before));
    const bool areParagraphs = !text.heads.empty() && IsLineBreakChar(*text.cells.getLast());
    const bool isBefore = !areParagraphs && isTable(caret.getLocation().getCharAround(Side::after));
    if (!isBehind && !isBefore) return;
    if (isBehind) DivideParagraph(document, Side::after);
    if (isBefore) DivideParagraph(document, Side::before);

    CLine& own = *caret.getLine()->getParaFirstLine();
    CParaAttr attr = document.m_ParaAttrPool.get(own.m_nParaAttr);
    attr.align = attr.rightToLeft ? ParaAlign::right : ParaAlign::left;
    attr.leftIndent = attr.firstIndent = attr.rightIndent = 0;
    if (setParagraphFormat(document, own, attr))
        layOutEdit(document, {{&own, 0}, {own.getParaLastLine(), 0}});
}

bool InsertAndShow(CWpDocument& document, TextFragment fragment, UndoType type) {
    CCaret& caret = *document.m_Caret;
    KeepTablesApart(document, fragment);
    if (!fragment.cells.isEmpty() && !IsLineEndChar(*fragment.cells.getAt(0)))
        KeepApartFromTable(document, fragment);
    FittedTexts texts(document);
    texts.note(caret.getFrame());
    const TrackedPlace end(insertAt(document, caret.getLocation(), std::move(fragment), type));
    if (!end.isValid()) return false;
    caret.moveToLocation(end, CaretMode::caret, false);
    caret.m_nKeyMode = CaretKeyMode::plain;
    texts.fit();
    revealCaret(document);
    return true;
}

bool Type(CWpDocument& document, std::u16string_view text, UndoType type, bool replacesPrompt = true) {
    const UndoGroup step(document);
    FittedTexts texts(document);
    if (!text.empty() && replacesPrompt) SelectPrompt(*document.m_Caret);
    if (!MakeRoomForText(document) ||
        !InsertAndShow(document, TextFragment(MakeCells(*document.m_Caret, text)), type))
        return false;
    if (texts.fit()) revealCaret(document);
    return true;
}

// The style in which text goes on behind the paragraph that ends here, as plain text does behind a heading.
// Null where it goes on in the same. Notes and slides have their headings for looks alone.
const CStyle* FindNextStyle(const CLocation& place) {
    const CWpDocument& document = *place.getDocument();
    const CTextChar* next = skipInvisible(place, Side::after).getCharAround(Side::after);
    const bool hasStyles = document.m_nTypeCode != DocumentType::note && !document.m_bSlides;
    return hasStyles && next && IsLineBreakChar(*next)
               ? document.m_StyleList->findNext(place.line->m_nStyleId)
               : nullptr;
}

ParagraphHead HeadInStyle(CWpDocument& document, const CStyle& style, const CLine& above) {
    ParagraphHead head;
    head.paraAttr = document.m_ParaAttrPool.findOrAdd(getFormatOfStyle(document, style, above));
    head.styleId = style.id;
    return head;
}

void TakeLookOfStyle(CWpDocument& document, const CStyle& style) {
    CCharAttr& typed = document.m_Caret->m_TypingAttr;
    const CCharAttr former = typed;
    typed = document.m_StyleList->resolveCharFormat(style).attr;
    typed.hidden = false;
    typed.rightToLeft = former.rightToLeft;
    typed.languages = former.languages;
    KeepLookInEmptyLine(document);
}

bool IsEmptyListItem(const CLocation& place) {
    const CTextChar* next = place.getCharAround(Side::after);
    return place.line->m_nBulletId != 0 && next && IsLineBreakChar(*next) && isAtTextStart(place);
}

bool TypeParagraphMark(CWpDocument& document) {
    SelectPrompt(*document.m_Caret);
    if (!MakeRoomForText(document)) return false;
    const CCaret& caret = *document.m_Caret;
    const CStyle* next = FindNextStyle(caret.getLocation());
    TextFragment mark(MakeCells(*document.m_Caret, u"\n"));
    if (next) mark.heads.push_back(HeadInStyle(document, *next, *caret.getLine()));
    if (!InsertAndShow(document, std::move(mark), UndoType::typing)) return false;
    if (next) TakeLookOfStyle(document, *next);
    return true;
}

// A wide character replaces two narrow ones.
void DeleteOverwritten(CWpDocument& document, char16_t code) {
    constexpr int32_t kFirstWide = 256;
    CRange range = document.m_Caret->getRange();
    for (int room = code >= kFirstWide ? 2 : 1; room > 0; --room) {
        const CTextChar* cell = range.end.getCharAround(Side::after);
        if (!cell || !IsPlainTextCharacter(*cell) || IsLineEndChar(*cell)) break;
        const bool isWide = cell->code >= kFirstWide;
        if (isWide && range.getState() == CRange::State::filled) break;
        if (!stepCharacter(range.end, Side::after) || isWide) break;
    }
    deleteRange(document, range, Deletion::forward);
}

// An input method reads the text without what is struck out, hidden or floats beside it, and must leave that
// alone.
bool IsUnread(const CWpDocument& document, const CTextChar& cell) {
    const bool floats = cell.getKind() == CharKind::anchor && isInvisible(document, cell);
    return floats || IsDeleted(document, cell) || IsHiddenText(document, cell);
}

// Where the text ends that an input method reads before a place.
CLocation EndOfReadText(const CWpDocument& document, CLocation place) {
    for (const CTextChar* before; (before = place.getCharAround(Side::before)) &&
                                  (isInvisible(document, *before) || IsUnread(document, *before));)
        place.moveBack();
    return place;
}

// Takes up to this many characters before the caret into the input method's composition, and returns their
// number. The caret goes to their end, which is within the link that they belong to.
int32_t TakeUpText(CCaret& caret, int32_t most) {
    if (most <= 0 || caret.hasSelection()) return 0;
    const CLocation end = EndOfReadText(caret.getDocument(), caret.getLocation());
    const int32_t marks = CRange(end, caret.getLocation()).countCells();
    caret.moveToLocation(end);
    caret.m_nMarksBehindComposition = marks;
    CLocation place = end;
    int32_t count = 0;
    for (; count < most && !isAtTextStart(place); place.moveBack()) {
        const CTextChar& before = *place.getCharAround(Side::before);
        if (IsUnread(caret.getDocument(), before)) continue;
        if (before.getKind() == CharKind::anchor || before.getKind() == CharKind::note) break;
        if (IsPlainTextCharacter(before)) ++count;
    }
    // Of a word that goes with its prompt there is nothing to replace.
    const auto replacesPrompt = [](const CRange& typedOver) {
        return findPromptAt(typedOver).getState() == CRange::State::filled;
    };
    return replacesPrompt({place, end}) && replacesPrompt(CRange(end)) ? 0 : count;
}

// An input method writes a word again for each letter, and a part of the word may be a link, or bold. How
// many of these characters before the caret stay: those that the text repeats, up to the last that is not
// like the word's end.
int32_t CountKept(const CCaret& caret, int32_t count, std::u16string_view text) {
    std::vector<CTextChar> word;
    for (const CTextChar& cell : copyCells(caret.getTextBefore(count)).cells)
        if (IsReadText(caret.getDocument(), cell)) word.push_back(cell);
    size_t kept = 0;
    for (size_t i = 0; i < std::min(word.size(), text.size()) && word[i].code == text[i]; ++i)
        if (!word[i].isLike(word.back()) && !IsHighSurrogate(text[i])) kept = i + 1;
    return static_cast<int32_t>(kept);
}

// Removes text of the input method before the caret, as if it had never been typed. Words that were there
// before can come back, and what is unread among them stays.
bool deleteBefore(CWpDocument& document, int32_t count, bool isTakenUp = false) {
    const CCaret& caret = *document.m_Caret;
    const bool isRetracted = !isTakenUp && retractTyping(document, caret.getTextBefore(count));
    const ScopedValue suppressed(GetWpSettings().undoSuppressed,
                                 isRetracted || GetWpSettings().undoSuppressed);
    CLocation place = caret.getLocation();
    while (count > 0 && place.isValid()) {
        CRange text(EndOfReadText(document, place));
        for (const CTextChar* before;
             count > 0 && (before = text.start.getCharAround(Side::before)) && !IsUnread(document, *before);
             text.start.moveBack()) {
            if (IsPlainTextCharacter(*before) && !IsListLabelChar(*before)) --count;
        }
        if (text.getState() != CRange::State::filled) break;
        place = deleteRange(document, text, Deletion::backward);
    }
    return place.isValid();
}

}  // namespace

// ---- Typing

bool ensureCaret(CWpDocument& document) {
    if (document.m_TableSelection) document.m_TableSelection->leaveCellSelection();
    CCaret& caret = *document.m_Caret;
    if (caret.isInText()) return true;
    returnToText(document);
    CLocation end;
    if (!caret.isInText() && end.jumpDocEnd(document)) caret.moveToLocation(end);
    return caret.isInText();
}

// What is typed replaces the texts of the cells that the user has selected.
static bool PlaceForTyping(CWpDocument& document) {
    return (replaceCells(document) || ensureCaret(document)) && CanType(document);
}

bool replaceCells(CWpDocument& document) {
    CTableSelection* cells = document.m_TableSelection.get();
    if (!IsEditable(document) || !cells || !cells->hasCells()) return false;
    const CFrame& first = *cells->collectSelectedCells().front().front();
    const int32_t id = first.getId();
    const std::optional<CTextChar> look =
        FindLookToKeep(*document.m_Caret, CRange(CLocation(first.getFirstLine(), 0)));
    if (!cells->keepsTexts()) clearCellTexts(document);
    const CFrame* cell = document.findFrameById(id);
    if (!cell) return false;
    const CRange text = getFlowAt({cell->getFirstLine(), 0});
    const bool isEmpty = text.getState() == CRange::State::empty;
    editTextAt(document, text.end);
    if (isEmpty && look) document.m_Caret->takeLookOf(*look);
    return true;
}

bool typeChar(CWpDocument& document, char16_t code) {
    if (code <= 1 || !IsEditable(document)) return false;
    if (code == '\r') code = kParagraphMark;
    const UndoGroup step(document);
    if (!PlaceForTyping(document)) return false;
    const CCaret& caret = *document.m_Caret;
    FittedTexts texts(document);
    texts.note(caret.getFrame());
    if (!caret.hasSelection()) {
        if (code == kParagraphMark && IsEmptyListItem(caret.getLocation())) removeNumbering(document);
        if (GetWpDefaults().overwriteMode && code != kParagraphMark && code != '\t')
            DeleteOverwritten(document, code);
    }
    const bool isTyped =
        code == kParagraphMark ? TypeParagraphMark(document) : Type(document, {&code, 1}, UndoType::typing);
    if (texts.fit()) revealCaret(document);
    return isTyped;
}

bool insertText(CWpDocument& document, std::u16string_view text, UndoType type) {
    if (text.empty() || !IsEditable(document)) return false;
    const UndoGroup step(document);
    return PlaceForTyping(document) && Type(document, text, type);
}

bool insertAtCaret(CWpDocument& document, TextFragment fragment, UndoType type) {
    if (!CanType(document)) return false;
    const UndoGroup step(document);
    FittedTexts texts(document);
    if (!deleteSelection(document) || !InsertAndShow(document, std::move(fragment), type)) return false;
    if (texts.fit()) revealCaret(document);
    document.m_Caret->updateTypingAttr();
    return true;
}

bool insertPageBreak(CWpDocument& document) {
    if (!CanType(document)) return false;
    const CCaret& caret = *document.m_Caret;
    const bool isInNote = caret.getLine()->m_nNoteId != 0;  // endnotes stand in the body
    if (isInNote || caret.getFrame()->m_nType != FrameType::body) return false;
    CTextCharArray cells;
    cells.add(CTextChar::make(kParagraphMark, caret.internTypingAttr(), CharKind::text, kPageBreak));
    return insertAtCaret(document, TextFragment(std::move(cells)), UndoType::textInserted);
}

bool composeText(CWpDocument& document, std::u16string_view text, int32_t kept, bool committed) {
    if (!IsEditable(document)) return false;
    const UndoGroup step(document);
    if (!PlaceForTyping(document)) return false;
    CCaret& caret = *document.m_Caret;
    const int32_t running = caret.hasSelection() ? 0 : caret.m_nCompositionLength;
    if (CUndoManager* history = GetHistory(document)) {
        if (running == 0) caret.m_nEditBeforeComposition = history->lastNumber();
        history->continueStepAfter(caret.m_nEditBeforeComposition);
    }
    kept = running > 0 ? std::clamp(kept, 0, running) : TakeUpText(caret, kept);
    const int32_t takenUp = running > 0 ? std::min(caret.m_nTakenUpLength, running) : kept;
    const int32_t marksBehind = caret.m_nMarksBehindComposition;
    FittedTexts texts(document);
    texts.note(caret.getFrame());
    if (takenUp > kept) {
        const int32_t more = std::min(CountKept(caret, running - kept, text), takenUp - kept);
        kept += more;
        text.remove_prefix(more);
    }
    if (running > kept && !deleteBefore(document, running - kept, takenUp > kept)) return false;

    const bool endsParagraph = committed && text.ends_with(u'\n');
    if (endsParagraph) text.remove_suffix(1);
    const bool isWhole = kept == 0;  // else a prompt before the caret is a part of the word
    if ((!text.empty() || !endsParagraph) && !Type(document, text, UndoType::typing, isWhole)) return false;
    caret.m_nCompositionLength = kept + CountTyped(text);
    caret.m_nTakenUpLength = std::min(takenUp, kept);
    caret.m_nMarksBehindComposition = marksBehind;
    if (committed) caret.endComposition();
    const bool isDone = !endsParagraph || typeChar(document, kParagraphMark);
    if (texts.fit()) revealCaret(document);
    return isDone;
}

bool replaceAtCaret(CWpDocument& document, char16_t code) {
    constexpr int32_t kFirstComposed = 255;
    if (!CanType(document) || document.m_Caret->hasSelection()) return false;
    const CTextChar* before = document.m_Caret->getLocation().getCharAround(Side::before);
    if (!before || !IsPlainTextCharacter(*before) || IsListLabelChar(*before) ||
        before->code < kFirstComposed) {
        return false;
    }
    const UndoGroup step(document);
    FittedTexts texts(document);
    texts.note(document.m_Caret->getFrame());
    const bool isReplaced = deleteBefore(document, 1) && Type(document, {&code, 1}, UndoType::typing);
    if (texts.fit()) revealCaret(document);
    return isReplaced;
}

// ---- Deleting

bool deleteSelection(CWpDocument& document) {
    CCaret& caret = *document.m_Caret;
    if (!IsEditable(document) || !caret.isInText()) return false;
    if (caret.hasSelection()) return DeleteSelected(document, withEmptiedFields(caret.getRange()));
    caret.setMode(CaretMode::caret);
    return true;
}

bool deleteChar(CWpDocument& document, Side side) {
    if (!CanType(document)) return false;
    CCaret& caret = *document.m_Caret;
    if (caret.hasSelection()) return deleteSelection(document);
    const CLocation place = caret.getLocation();
    if (isOnBlankBreakPage(place)) {
        if (side == Side::before) moveByKey(caret, Key::left, false);
        return true;
    }
    if (side == Side::before && isAtTextStart(skipInvisible(place, side)) && place.line->m_nBulletId != 0)
        return removeNumbering(document);
    const CRange range = RangeToDelete(place, side);
    return range.getState() == CRange::State::filled && !WouldJoinTable(range) &&
           DeleteAndShow(document, withWholePrompt(range),
                         side == Side::before ? Deletion::backward : Deletion::forward);
}

bool deleteUnitsBefore(CWpDocument& document, int32_t count) {
    const UndoGroup step(document);
    FittedTexts texts(document);
    const CCaret& caret = *document.m_Caret;
    bool isDeleted = false;
    for (int64_t left = count; left > 0; isDeleted = true) {
        const bool isOneUnit = caret.hasSelection() || isAtTextStart(caret.getLocation());
        const int64_t units = isOneUnit ? 1 : RangeToDelete(caret.getLocation(), Side::before).countChars();
        if (!deleteChar(document, Side::before)) break;
        left -= std::max<int64_t>(units, 1);
    }
    if (texts.fit()) revealCaret(document);
    return isDeleted;
}

bool deleteCommand(CWpDocument& document, int32_t count) {
    if (!IsEditable(document)) return false;
    const UndoGroup step(document);
    if (document.m_TableSelection->hasCells()) return clearCellTexts(document);
    if (!document.m_ObjectSelection.isEmpty()) return deleteSelectedFrames(document);
    if (document.m_Caret->hasSelection()) return deleteSelection(document);
    int32_t deleted = 0;
    while (deleted < count && deleteChar(document, Side::after)) ++deleted;
    return deleted > 0;
}

}  // namespace kx
