#include "engine/office/word/note_marks.h"

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::word {

namespace {

// Marks are always superscript, so that attribute is not needed.
CTextChar NoteMark(CWpDocument& document, CCharAttr look, NoteSubKind subKind, int32_t number) {
    look.kind = CharKind::note;
    look.subKind = subKind;
    look.effects &= ~kScript;
    return {document.m_CharAttrPool.findOrAdd(look), number};
}

}  // namespace

void NoteTexts::setNumbering(NumberFormat format, int32_t start) {
    CNoteSettings& settings = isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings;
    settings.numberFormat = static_cast<uint8_t>(format);
    settings.startNumber = start;
    settings.raised = true;
    settings.suffix = RefString();
}

CTextChar NoteTexts::add(CLineList& lines, CCharAttr look, bool hasOwnSign) {
    const int32_t number =
        ++(isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings).noteCount;
    giveNumber(lines, number, !hasOwnSign);
    m_text.appendAll(lines);
    look.hidden = hasOwnSign;
    return NoteMark(m_document, look, isFootnote() ? kFootnoteRef : kEndnoteRef, number);
}

CTextChar NoteTexts::ownMark(const CCharAttr& look) const {
    CCharAttr shown = look;
    shown.hidden = false;
    return NoteMark(m_document, shown, isFootnote() ? kFootnoteNumber : kEndnoteNumber, 0);
}

// The model finds a note by the mark at its start, which may be missing in a file.
void NoteTexts::giveNumber(CLineList& lines, int32_t number, bool isShown) const {
    bool hasMark = false;
    for (CLine& line : lines) {
        line.m_nNoteId = number;
        for (CTextChar& cell : line.m_Chars) {
            if (cell.getKind() != CharKind::note) continue;
            cell.code = number;
            hasMark = true;
        }
    }
    if (hasMark) return;
    CLine& first = *lines.getFirst();
    CCharAttr look = ownMark(first.getLastChar()->getAttr()).getAttr();
    look.hidden = !isShown;
    first.m_Chars.insertAt(0, {m_document.m_CharAttrPool.findOrAdd(look), number});
    rebindAnchors(m_document, first);
}

void HandOver(CWpDocument& document, CLineList& body, NoteTexts& footnotes) {
    findLastFrame(document)->getLineList()->appendAll(body);
    if (!footnotes.text().isEmpty()) appendFootnoteText(document, footnotes.text());
}

}  // namespace kx::word
