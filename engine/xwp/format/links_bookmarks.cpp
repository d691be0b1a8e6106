/*
 * Makes, changes and removes hyperlinks and bookmarks, and records the steps for undo. A link in
 * the text has an entry in m_FieldList and two mark cells around its words, whose code is the id
 * of that entry; a bookmark pairs marks with m_BookmarkList in the same way, while the link of a
 * frame has an entry but no marks. The public functions check whether editing is possible, open an
 * UndoGroup and leave the work to the helpers, which keep entries and marks in step. Editing cells
 * can lay the text out again, so places are carried across such steps as TrackedPlace or
 * CDocPosition.
 */
#include "engine/xwp/format/links_bookmarks.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// ---- Entries of the document's lists

// Executes an exchange and records it for undo.
template <typename Exchange>
void DoAndRecord(CWpDocument& document, UndoType type, Exchange exchange) {
    // The exchange swaps the value it holds with that of the document, so after this run it holds
    // the old one. It must run before it is moved into the record; run again from there, it undoes
    // the change, and once more redoes it.
    exchange(document);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(type, MakeSwapRecord(std::move(exchange)));
    SetDocModified(document);
}

// A null field removes the entry.
void SetFieldEntry(CWpDocument& document, int32_t id, std::unique_ptr<CField> field) {
    // The marks in the text refer to the entry by this id, so the field gets it whatever id it
    // came with.
    if (field) field->m_nId = id;
    DoAndRecord(document, UndoType::field, [id, kept = std::move(field)](CWpDocument& in) mutable {
        const CField* present = in.m_FieldList->findById(id);
        // With B kept and A in the list, this run leaves B in the list and A kept, and the next
        // run does the reverse. Without an entry, null is kept, so that the next run just removes.
        std::unique_ptr<CField> wanted = std::exchange(kept, present ? present->cloneField() : nullptr);
        in.m_FieldList->removeById(id);
        if (wanted) in.m_FieldList->append(std::move(wanted));
        return true;
    });
}

// A null link removes that of the frame.
void SetFrameLink(CWpDocument& document, const CFrame& frame, std::unique_ptr<CField> link) {
    // The record may run long after this call, so the frame is looked up by its lasting id and its
    // page in each run, not captured by reference.
    DoAndRecord(document, UndoType::field,
                [id = getLastingId(frame), page = frame.m_pPage->m_nPageNumber,
                 kept = std::move(link)](CWpDocument& in) mutable {
                    CFrame* found = findLastingFrame(in, id, page);
                    if (!found) return false;
                    std::unique_ptr<CField> wanted =
                        std::exchange(kept, in.m_FieldList->takeFrameHyperlink(*found));
                    found->m_bHasHyperlink = wanted != nullptr;
                    // Links are looked up by the id of their frame, which NewLink does not know.
                    // It is written in each run, so a link that undo brings back also points to
                    // the frame found now.
                    if (auto* own = dynamic_cast<CHyperlink*>(wanted.get()))
                        own->m_nAnchorId = found->getId();
                    if (wanted) in.m_FieldList->append(std::move(wanted));
                    if (isInHeader(*found)) reflowAroundFrame(in, *found);  // for the copies on other pages
                    return true;
                });
}

// One run removes the entry if its id is listed and adds it otherwise, which serves adding,
// deleting, undo and redo alike. The caller must therefore see to it that the list is in the state
// opposite to the one it wants.
void ToggleBookmarkEntry(CWpDocument& document, UndoType type, CBookmark bookmark) {
    DoAndRecord(document, type, [bookmark](CWpDocument& in) {
        if (!in.m_BookmarkList->removeById(bookmark.m_nId)) in.m_BookmarkList->add(bookmark);
        return true;
    });
}

// ---- Marks

// The end first, so that the index of the start remains valid.
void Enclose(CWpDocument& document, const CRange& range, const CTextChar& open, const CTextChar& close) {
    // Kept as a position, because inserting the end mark can lay out the lines again and the
    // location would then be out of date.
    const std::optional<CDocPosition> start = PositionOf(document, range.start);
    auto insert = [&](const CLocation& place, const CTextChar& mark) {
        CTextCharArray cells;
        return insertAt(document, place, TextFragment((cells.add(mark), cells)), UndoType::textInserted);
    };
    CLocation end = insert(range.end, close);
    // The insertion returns the place behind the new mark; one step back is the place in front of
    // it.
    if (!start || end.moveBack() == Moved::no) return;
    // Other marks that stand there may have come behind the end.
    const CLocation wanted = LocationOf(document, *start);
    // For an empty range, such as a bookmark at a bare caret, both marks belong at one place. If
    // the start is now resolved to a place behind the end mark, `end` is the earlier of the two,
    // and taking it keeps the pair in order.
    insert(IsPositionBefore(end, wanted) ? end : wanted, open);
}

// Cuts the one cell behind `place`, so the place must be directly in front of the mark. The cell
// goes into the undo record, and the text is laid out at once, which is why callers track their
// other places.
void RemoveMark(CWpDocument& document, const CLocation& place) {
    TextFragment mark;
    const CLocation cut = cutFragment(document, rangeOfLength(place, 1), mark);
    recordDeletion(document, cut, std::move(mark), Deletion::forward);
    layOutEdit(document, CRange(cut));
}

// ---- Links

std::unique_ptr<CHyperlink> NewLink(const CWpDocument& document, const RefString& address,
                                    const RefString& text) {
    const LinkType type = address.view().starts_with(u"mailto:") ? LinkType::mail : LinkType::web;
    auto link = std::make_unique<CHyperlink>(type, text, address);
    link->m_strName = "HyperLink";
    // The id is not reserved until the link is in the list: two links made before either is
    // entered get the same one. MarkAsLink, SetFieldEntry and LinkFrame therefore set it again.
    link->m_nId = WrapAdd(document.m_FieldList->getMaxId(), 1);
    return link;
}

// Replaces the link of a frame or gives it one, but leaves a link to a bookmark or a memo alone
// and returns false. The new link takes over the old id. `old` points into the list, so it is read
// before SetFrameLink takes that entry out.
bool LinkFrame(CWpDocument& document, CFrame& frame, const RefString& address, const RefString& text) {
    const auto* old =
        dynamic_cast<const CHyperlink*>(document.m_FieldList->findFrameHyperlink(frame.getId()));
    if (old && (old->m_nLinkType == LinkType::bookmark || old->m_nLinkType == LinkType::memo)) return false;
    std::unique_ptr<CHyperlink> link = NewLink(document, address, text);
    if (old) link->m_nId = old->m_nId;
    frame.setEdited(kObjectEdited);
    SetFrameLink(document, frame, std::move(link));
    return true;
}

// As links are painted here, so that they are seen in every program that opens the file. On a slide, all
// links have one colour.
int32_t LinkLook(CWpDocument& document, int32_t index, std::optional<uint32_t> colorOnSlide) {
    constexpr uint32_t kBlue = 0xFF0000;
    CCharAttr look = document.m_CharAttrPool.get(index);
    // Outside of slides a colour that was set stays: text of colour 0 turns blue, text of colour
    // 0x0000FF keeps that and is merely underlined. A slide colour replaces both.
    if (look.textColor == 0 || colorOnSlide) look.textColor = colorOnSlide.value_or(kBlue);
    look.effects |= kUnderline;
    return document.m_CharAttrPool.findOrAdd(look);
}

// Makes a text a link, and returns the place behind it. `look` gives its characters theirs.
template <typename Look>
CLocation MarkAsLink(CWpDocument& document, const CRange& text, std::unique_ptr<CHyperlink> link, Look look) {
    // Taken at the last moment, since other links may have been entered after this one was made or
    // copied. If the highest id is 9, this link gets 10.
    link->m_nId = WrapAdd(document.m_FieldList->getMaxId(), 1);
    link->m_strDisplay = RefString(text.getText());
    const int32_t id = link->m_nId, lookOfMarks = text.start.getChar()->attrIndex;
    // The marks and the kind of the text are derived from the link while it is still here;
    // SetFieldEntry below takes it over.
    const CTextChar open = FieldMark(*link, kFieldStart, lookOfMarks);
    const CTextChar close = FieldMark(*link, kFieldEnd, lookOfMarks);
    const uint8_t linkText = FieldMarkSubKind(*link, kFieldText);
    SetFieldEntry(document, id, std::move(link));

    // The undo record needs the cells as they were, so it comes before the loop that overwrites
    // them.
    recordCharFormats(document, text, false);
    for (const auto& [line, from, to] : text.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            CTextChar& cell = *line->getChar(i);
            // Cells of other kinds, cells that belong to a field and line breaks keep what they
            // are, though they may stand between the two marks.
            const bool isText =
                cell.getKind() == CharKind::text && cell.getSubKind() == 0 && !IsLineBreakChar(cell);
            if (isText) cell = CTextChar::make(cell.code, look(cell.attrIndex), CharKind::field, linkText);
        }
        line->m_bNeedsLayout = true;
    }
    // The changed look can alter widths and so move text to other lines. The tracked ends follow
    // that, and `end` also follows the insertion of the marks.
    const TrackedPlace start(text.start), end(text.end);
    layOutEdit(document, text);
    Enclose(document, {start, end}, open, close);
    return end;
}

// Makes plain text of a link. `look` gives its characters theirs.
template <typename Look>
void UnmarkLink(CWpDocument& document, const CHyperlink& link, const CRange& marked, Look look) {
    const uint8_t linkText = FieldMarkSubKind(link, kFieldText);
    const int32_t id = link.m_nId;
    recordCharFormats(document, marked, false);
    for (const auto& [line, from, to] : marked.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            CTextChar& cell = *line->getChar(i);
            // The marks differ in sub-kind from the text, so they are left here and cut below, as
            // is any comment inside the link.
            if (GetFieldSubKind(cell) == linkText) cell = CTextChar(look(cell.attrIndex), cell.code);
        }
    }
    const TrackedPlace start(marked.start), end(marked.end);
    layOutEdit(document, marked);
    // `marked` ends behind the end mark, and RemoveMark wants the place in front of it.
    CLocation close = end;
    close.moveBack();
    RemoveMark(document, close);
    RemoveMark(document, start);
    // This destroys the entry that `link` refers to, so it comes last, and callers must not use
    // their reference afterwards.
    SetFieldEntry(document, id, nullptr);
}

int32_t SameLook(int32_t look) { return look; }

struct MarkedLink {
    const CHyperlink& link;
    CRange marked;  // its text and both marks
};

// The first link with text in the range.
std::optional<MarkedLink> FindLinkIn(const CWpDocument& document, const CRange& range) {
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            if (!(GetFieldSubKind(*line->getChar(i)) & kFieldText)) continue;
            const CRange marked = getFieldAt({line, i});
            const CTextChar* mark = marked.start.getCharAround(Side::after);
            const auto* link =
                mark ? dynamic_cast<const CHyperlink*>(document.m_FieldList->findById(mark->code)) : nullptr;
            // Memos are passed over. LinkRange asks again until nothing is found and unmarks what
            // it gets, so a memo has to be left out here if it is to stay.
            if (link && link->m_nLinkType != LinkType::memo) return MarkedLink{*link, marked};
        }
    }
    return {};
}

// The stretches of a range that are in no field, the last one first.
std::vector<CRange> FindPlainText(const CRange& range) {
    std::vector<CRange> stretches;
    // Carried over from line to line, so one stretch can span several lines, while a cell of a
    // field closes it. For "ab", a commented word and "cd" the result is "cd", then "ab".
    bool isOpen = false;
    for (const auto& [line, from, to] : range.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            const bool isPlain = GetFieldSubKind(*line->getChar(i)) == 0;
            if (isPlain && !isOpen) stretches.emplace_back(CLocation(line, i));
            if (isPlain) stretches.back().end = {line, i + 1};
            isOpen = isPlain;
        }
    }
    std::erase_if(stretches, [](CRange& stretch) { return !stretch.trimToText(); });
    std::ranges::reverse(stretches);
    return stretches;
}

// Needed before UnmarkLink, which destroys the entry. The cast relies on the clone having the type
// of its original.
std::unique_ptr<CHyperlink> CopyOf(const CHyperlink& link) {
    return std::unique_ptr<CHyperlink>(static_cast<CHyperlink*>(link.cloneField().release()));
}

// A stretch that LinkRange is going to mark. It is held by positions, as marking the stretches
// behind it can lay out the lines again.
struct LinkText {
    std::optional<CDocPosition> start, end;
    std::unique_ptr<CHyperlink> link;  // that it had before; null for the new one
};

// Fields do not nest in links: other links give way, and what they have outside of the range stays one.
// Comments stay, and the text around them becomes the link.
bool LinkRange(CWpDocument& document, CRange range, const RefString& address) {
    if (!range.trimToText()) return false;
    const TrackedPlace start(range.start), end(range.end);
    std::vector<LinkText> texts;  // the last one first
    const auto add = [&](const CRange& text, std::unique_ptr<CHyperlink> link = nullptr) {
        texts.push_back({PositionOf(document, text.start), PositionOf(document, text.end), std::move(link)});
    };
    std::unique_ptr<CHyperlink> before, behind;
    TrackedPlace startBefore, endBehind;
    // Each round unmarks the link it finds, so the loop ends. If "two" is selected in a link "one
    // two three", `before` and `behind` become copies of that link for "one" and "three", and
    // "two" is left as plain text. With several links, the first can supply `before` and the last
    // `behind`.
    while (const std::optional<MarkedLink> found = FindLinkIn(document, {start, end})) {
        const auto& [link, marked] = *found;
        if (CRange(marked.start, start).trimToText()) {
            before = CopyOf(link);
            startBefore.assign(marked.start);
        }
        if (CRange(end, marked.end).trimToText()) {
            behind = CopyOf(link);
            endBehind.assign(marked.end);
        }
        UnmarkLink(document, link, marked, SameLook);
    }
    // Looked up after the loop, so that the words of the links just removed count as plain text
    // too.
    const std::vector<CRange> plain = FindPlainText({start, end});
    // What lies behind the range comes first and what lies before it last. Marks are thus inserted
    // from the end to the start and do not shift the positions still to be used.
    if (behind) add({end, endBehind}, std::move(behind));
    for (const CRange& text : plain) add(text);
    if (before) add({startBefore, start}, std::move(before));

    SlideSource* slides = GetSlideSource(document);
    const CPage* slide = start.line->getFrame()->m_pPage;
    const std::optional<uint32_t> color =
        slides && slide ? slides->linkColorOn(document, *slide) : std::nullopt;
    TrackedPlace caret;
    for (LinkText& text : texts) {
        if (!text.start || !text.end) continue;
        CRange at(LocationOf(document, *text.start), LocationOf(document, *text.end));
        if (!at.trimToText()) continue;
        if (text.link) {
            MarkAsLink(document, at, std::move(text.link), SameLook);
            continue;
        }
        const CLocation linkEnd = MarkAsLink(document, at, NewLink(document, address, {}),
                                             [&](int32_t look) { return LinkLook(document, look, color); });
        // The first new link made is the last one in the text. The caret goes behind it, and being
        // tracked it follows the marks that are inserted further ahead.
        if (!caret.isValid()) caret.assign(linkEnd);
    }
    if (caret.isValid()) editTextAt(document, caret);
    return !plain.empty();
}

bool InsertLinkedText(CWpDocument& document, const RefString& address, const RefString& text) {
    CCaret& caret = *document.m_Caret;
    if (!deleteSelection(document)) return false;
    // Insertion can lay out the paragraph again, so the start is kept as a position and resolved
    // afterwards. The new words are then what lies between it and the caret.
    const std::optional<CDocPosition> start = PositionOf(document, caret.getLocation());
    return start && insertText(document, text.view()) &&
           LinkRange(document, {LocationOf(document, *start), caret.getLocation()}, address);
}

// The colour of the text beside a link, in its paragraph.
uint32_t ColorBeside(const CWpDocument& document, const CRange& marked) {
    // The text in front decides, then that behind. Invisible cells are skipped; a line break, a
    // list label or a field at that edge gives no colour, and without a usable neighbour the
    // result is 0.
    for (const Side side : {Side::before, Side::after}) {
        const CLocation& edge = side == Side::before ? marked.start : marked.end;
        const CTextChar* cell = skipInvisible(edge, side).getCharAround(side);
        if (cell && cell->getKind() == CharKind::text && !IsLineBreakChar(*cell) && !IsListLabelChar(*cell))
            return document.getCharAttr(*cell).textColor;
    }
    return 0;
}

// Leaves the words of a link, without the look that links have.
void UnlinkRange(CWpDocument& document, const CHyperlink& link, const CRange& marked) {
    // Read before the marks are cut, while `marked` still fits the text.
    const uint32_t color = ColorBeside(document, marked);
    UnmarkLink(document, link, marked, [&](int32_t index) {
        CCharAttr look = document.m_CharAttrPool.get(index);
        // The underline tells whether the characters still look like a link. Those without it keep
        // their colour.
        if (look.effects & kUnderline) look.textColor = color;
        look.effects &= ~kUnderline;
        return document.m_CharAttrPool.findOrAdd(look);
    });
    document.m_Caret->updateTypingAttr();
}

bool ChangeLink(CWpDocument& document, const CHyperlink& old, const CRange& marked, const RefString& address,
                const RefString& text) {
    CCaret& caret = *document.m_Caret;
    // The new entry takes the old id, so the marks in the text now lead to it without being
    // touched. `old` is gone after this call.
    SetFieldEntry(document, old.m_nId, NewLink(document, address, text));
    if (RefString(marked.getText()) == text) return true;
    // Both marks are left out of the selection, so replacing it by the new text keeps them around
    // the link.
    CRange shown = marked;
    shown.start.moveForward();
    shown.end.moveBack();
    caret.select(shown);
    return insertText(document, text.view());
}

}  // namespace

// `marked` is that of whatever field is found, so it can be filled even when the result is null,
// as for a field that is no hyperlink. Memos are returned as well; callers that must not touch
// them check the type.
CHyperlink* findHyperlinkAtCaret(const CWpDocument& document, CRange& marked) {
    CLocation place = document.m_Caret->getRange().start;
    if (!place.isValid()) return nullptr;
    const CTextChar* before = place.getCharAround(Side::before);
    const bool isBehind = before && (GetFieldSubKind(*before) & kFieldEnd);
    marked = getFieldAt(place);
    // Between two links, the caret is at the first one.
    if (isBehind && (marked.getState() != CRange::State::filled || !document.m_Caret->hasSelection())) {
        // A caret between links A and B gets A, but a selection that starts there gets B, because
        // its words are in B. If no field follows, the selection gets A too.
        place.moveBack();
        marked = getFieldAt(place);
    }
    if (marked.getState() != CRange::State::filled) return nullptr;
    return dynamic_cast<CHyperlink*>(
        document.m_FieldList->findById(marked.start.getCharAround(Side::after)->code));
}

bool insertHyperlink(CWpDocument& document, const RefString& address, const RefString& text) {
    if (!IsEditable(document) || address.isEmpty() || document.m_bMasterEditing) return false;
    const UndoGroup step(document);
    // One selected frame takes precedence over the caret. With several selected, the command works
    // on the text.
    if (document.m_ObjectSelection.getCount() == 1) {
        return LinkFrame(document, *document.m_ObjectSelection.getFirstFrame(), address, text);
    }
    const CCaret& caret = *document.m_Caret;
    if (!caret.isEditablePosition()) return false;
    CRange marked;
    const CHyperlink* link = findHyperlinkAtCaret(document, marked);
    if (link && link->m_nLinkType == LinkType::memo) link = nullptr;
    // These are read before any change, because ChangeLink and LinkRange replace the entry and
    // move the marks.
    const bool isBehind = link && caret.getRange().start.isSamePosition(marked.end),
               hasItsText = link && RefString(marked.getText()) == text;
    if (caret.hasSelection()) {
        // The text tells whether the whole link is meant, or the words of it that are selected.
        const bool isOfSelection = text.isEmpty() || text == RefString(getSelectionTextForLink(caret));
        // Take the link "our home page" with "home" selected. The text "home" or an empty one
        // links just that word anew; "our home page" gives the whole link the address; "main page"
        // also replaces its words.
        if (link && !isBehind && (hasItsText || !isOfSelection))
            return ChangeLink(document, *link, marked, address, text);
        return LinkRange(document, caret.getRange(), address);
    }
    // Right behind a link the user corrects its address or its text, or begins another one.
    if (link && (!isBehind || hasItsText || link->m_strTarget == address))
        return ChangeLink(document, *link, marked, address, text);
    // Here the caret is in no link, or behind one that differs in both text and address. Within
    // another field, such as a comment, nothing is inserted, as fields do not nest in links.
    return caret.getFieldIdAtCaret() == 0 && InsertLinkedText(document, address, text);
}

bool removeHyperlink(CWpDocument& document) {
    if (!IsEditable(document)) return false;
    const UndoGroup step(document);
    if (document.m_ObjectSelection.getCount() == 1) {
        CFrame& frame = *document.m_ObjectSelection.getFirstFrame();
        if (!document.m_FieldList->findFrameHyperlink(frame.getId())) return false;
        frame.setEdited(kObjectEdited);
        SetFrameLink(document, frame, nullptr);
        return true;
    }
    CRange marked;
    const CHyperlink* link = findHyperlinkAtCaret(document, marked);
    // A memo is found like a link, but removing it is not the task of this command.
    if (!link || link->m_nLinkType == LinkType::memo) return false;
    UnlinkRange(document, *link, marked);
    return true;
}

// ---- Bookmarks

bool addBookmark(CWpDocument& document, const RefString& name) {
    CCaret& caret = *document.m_Caret;
    CBookmarkList& bookmarks = *document.m_BookmarkList;
    if (!IsEditable(document) || !caret.isEditablePosition() || name.isEmpty() ||
        bookmarks.findByName(name)) {
        return false;
    }
    const UndoGroup step(document);
    const CBookmark bookmark = bookmarks.create(name);
    // The entry made for the name is taken out again, so that the toggle below finds it missing,
    // adds it and records that for undo.
    bookmarks.removeById(bookmark.m_nId);
    ToggleBookmarkEntry(document, UndoType::bookmarkInserted, bookmark);
    const int32_t look = caret.internTypingAttr();
    // Both marks carry the id of the bookmark, by which findMarkers finds them again. Without a
    // selection they stand side by side.
    Enclose(document, caret.getRange(),
            CTextChar::make(bookmark.m_nId, look, CharKind::bookmark, kBookmarkStart),
            CTextChar::make(bookmark.m_nId, look, CharKind::bookmark, kBookmarkEnd));
    return true;
}

bool deleteBookmark(CWpDocument& document, const RefString& name) {
    const CBookmark* found = document.m_BookmarkList->findByName(name);
    if (!IsEditable(document) || !found) return false;
    // A copy, because `found` points into the list, from which the entry is removed below.
    const CBookmark bookmark = *found;
    const UndoGroup step(document);
    // If the marks are gone from the text, the entry is still removed.
    if (CRange text; findMarkers(document, bookmark.m_nId, text)) {
        // The range found lies between the marks, so the opening one is the cell in front of its
        // start. Its place is tracked, since cutting the closing mark lays out the text.
        const TrackedPlace open({text.start.line, text.start.index - 1});
        RemoveMark(document, text.end);
        RemoveMark(document, open);
    }
    ToggleBookmarkEntry(document, UndoType::bookmarkDeleted, bookmark);
    return true;
}

}  // namespace kx
