/*
 * Writes fields into the text as characters that carry the field's id, and reads them back from
 * there. A whole field goes in as one recorded insertion through InsertField. A reader instead
 * calls OpenFieldAt, adds its text, and ends a link with CloseHyperlinkAt, which turns the text
 * since the start mark into the link's; these marks are not recorded for undo. Each path sets the
 * line's field flag, without which continuesField passes over the line. A field must have its id
 * from the list before its marks are made.
 */
#include "engine/xwp/text/field_marks.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/common/text/scripts.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/range.h"

namespace kx {

namespace {

// Marks get the attributes of newly typed text, or of the character before them, but are black.
int32_t AttrForMark(CWpDocument& document, const CLocation& place) {
    const CTextChar* neighbour = place.line->getChar(std::max(place.index - 1, 0));
    const int32_t look = document.observer().typingAttr().value_or(neighbour ? neighbour->attrIndex : 0);
    // A copy, so that the shared entry in the pool, which other characters may use, keeps its
    // colour.
    CCharAttr attr = document.m_CharAttrPool.get(look);
    attr.textColor = 0;
    return document.m_CharAttrPool.findOrAdd(attr);
}

bool InsertMark(CWpDocument& document, const CField& field, FieldSubKind part, CLocation& place) {
    if (!place.isValid()) return false;
    const CTextChar mark = FieldMark(field, part, AttrForMark(document, place));
    if (!insertCharAt(document, *place.line, place.index, mark, Undo::unrecorded)) return false;
    place.line->m_Holds.fields = true;
    // Behind the mark, so that what the reader inserts next follows it.
    ++place.index;
    return true;
}

bool MayHoldFields(const CWpDocument& document, const CLocation& place) {
    // Asked before the field goes into the list, so that a refusal leaves no field there without
    // marks.
    return place.isValid() && !document.m_bMasterEditing;
}

}  // namespace

CTextChar FieldMark(const CField& field, FieldSubKind part, int32_t attrIndex) {
    // The id is copied into the character, so a later change of the field's id would cut it off
    // from its marks.
    return CTextChar::make(field.m_nId, attrIndex, CharKind::field, FieldMarkSubKind(field, part));
}

CTextChar BookmarkMark(int32_t bookmarkId, BookmarkSubKind end) {
    return CTextChar::make(bookmarkId, 0, CharKind::bookmark, uint8_t{end} | kFieldMark | kDeletableMark);
}

uint8_t FieldMarkSubKind(const CField& field, uint8_t part) {
    int flags = part | kFieldMark;
    if (const auto* link = dynamic_cast<const CHyperlink*>(&field)) {
        flags |= kDeletableMark;
        if (link->m_nLinkType == LinkType::memo) flags |= kMemoField;
    } else if (field.m_nType == kValueFieldType) {
        // Goes by the type code and not by the class. Only the text between the marks gets the
        // second flag.
        flags |= kValueField;
        if (part == kFieldText) flags |= kValueFieldText;
    }
    return static_cast<uint8_t>(flags);
}

bool continuesField(const CLine& line, int32_t fieldId) {
    // Reads backwards from the end of the line before, and the nearest mark of this field decides:
    // a start means that the field is still open, an end that it is closed. Marks of other fields
    // are passed over. An id of 0 or less is never found.
    for (const CLine* at = fieldId > 0 ? line.getPrevLine() : nullptr; at; at = at->getPrevLine()) {
        for (int32_t index = at->m_Holds.fields ? at->getCharCount() : 0; index-- > 0;) {
            const CTextChar& cell = *at->getChar(index);
            const uint8_t end = GetFieldSubKind(cell) & (kFieldStart | kFieldEnd);
            if (end && cell.code == fieldId) return end == kFieldStart;
        }
    }
    return false;
}

// ---- Into list and text

CField* addFieldAtLocation(CWpDocument& document, std::unique_ptr<CField> field, const CLocation& place) {
    if (!MayHoldFields(document, place)) return nullptr;
    CField& added = document.m_FieldList->addField(std::move(field));
    // The list owns the field by now, and the marks are made from the id that it gave.
    InsertField(document, added, place);
    return &added;
}

CField* addFieldAtPosition(CWpDocument& document, std::unique_ptr<CField> field, CLocation& place) {
    if (!MayHoldFields(document, place)) return nullptr;
    CField& added = document.m_FieldList->addField(std::move(field));
    OpenFieldAt(document, added, place);
    return &added;
}

// ---- Marks and text

bool InsertField(CWpDocument& document, const CField& field, const CLocation& place) {
    if (!place.isValid()) return false;
    const CTextChar start = FieldMark(field, kFieldStart, AttrForMark(document, place));
    const CTextChar shown = FieldMark(field, kFieldText, AttrForMark(document, place));
    // A display text of "abc" makes five characters: the start mark, three of text and the end
    // mark. An empty one still makes both marks.
    CTextCharArray cells(field.m_strDisplay.units(), field.m_strDisplay.length(), shown);
    cells.insertAt(0, start);
    cells.add(FieldMark(field, kFieldEnd, AttrForMark(document, place)));
    if (!insertCharsAt(document, *place.line, place.index, cells, Undo::recorded)) return false;
    place.line->m_Holds.fields = true;
    return true;
}

bool OpenFieldAt(CWpDocument& document, const CField& field, CLocation& place) {
    return InsertMark(document, field, kFieldStart, place);
}

// Goes back to behind the mark that starts the field.
static bool MoveToStartMark(const CField& field, CLocation& place) {
    CLocation at = place;
    do {
        const CTextChar* cell = at.getCharAround(Side::before);
        // In a do loop, continue goes on to the condition, so the step back is still made. The
        // caller's place changes only when the mark is found.
        if (!cell || !(GetFieldSubKind(*cell) & kFieldStart) || cell->code != field.m_nId) continue;
        place = at;
        return true;
    } while (at.moveBack() != Moved::no);
    return false;
}

bool CloseHyperlinkAt(CWpDocument& document, CHyperlink& link, CLocation& place) {
    CRange linked(place);
    if (!MoveToStartMark(link, linked.start)) return false;
    // Moves the caller's place, but not the end of the range taken before, so the new end mark is
    // not treated as text below.
    if (!InsertMark(document, link, kFieldEnd, place)) return false;

    std::u16string text;
    const uint8_t subKind = FieldMarkSubKind(link, kFieldText);
    for (const auto& [line, from, to] : linked.getLineParts()) {
        for (int32_t i = from; i < to; ++i) {
            CTextChar& cell = *line->getChar(i);
            // Other marks, objects and list labels keep their kind and stay out of the display
            // text.
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell)) continue;
            // The end of a paragraph, or page, stays what it is.
            const bool isSpace = IsLineEndChar(cell) || cell.code == kNoBreakSpace;
            // Only the display text gets a space here; the character in the line keeps its code.
            text += isSpace ? u' ' : static_cast<char16_t>(cell.code);
            if (!IsLineBreakChar(cell)) cell.setKindAndSubKind(CharKind::field, subKind);
        }
        line->m_Holds.fields = true;
        // The characters have changed their kind, so each line touched must be laid out again.
        line->m_bNeedsLayout = true;
    }
    // Text that the link had already is kept behind what was read: "ab" read before "cd" gives
    // "abcd".
    link.m_strDisplay = RefString(text) + link.m_strDisplay;
    return true;
}

}  // namespace kx
