#include "engine/office/word/note_marks.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::word {

CTextChar NoteMark(CWpDocument& document, CCharAttr look, NoteSubKind subKind, int32_t number) {
    if (look.kind != CharKind::note || look.subKind != subKind) {
        look.kind = CharKind::note;
        look.subKind = subKind;
        look.effects &= ~kScript;  // marks are superscript without it
    }
    return {document.m_CharAttrPool.findOrAdd(look), number};
}

void NoteTexts::setNumbering(NumberFormat format, int32_t start) {
    CNoteSettings& settings = isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings;
    settings.numberFormat = static_cast<uint8_t>(format);
    settings.startNumber = start;
    settings.raised = true;
    settings.suffix = RefString();
}

CTextChar NoteTexts::add(CLineList& lines, CCharAttr look, bool hasOwnSign) {
    ensureOwnMark(lines, !hasOwnSign);
    look.hidden = hasOwnSign;
    return addUnchanged(lines, look);
}

CTextChar NoteTexts::addUnchanged(CLineList& lines, const CCharAttr& look) {
    const int32_t number =
        ++(isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings).noteCount;
    for (CLine& line : lines) {
        line.m_nNoteId = number;
        for (CTextChar& cell : line.m_Chars) {
            if (cell.getKind() == CharKind::note) cell.code = number;
        }
    }
    m_text.appendAll(lines);
    return NoteMark(m_document, look, isFootnote() ? kFootnoteRef : kEndnoteRef, number);
}

CTextChar NoteTexts::ownMark(const CCharAttr& look) const {
    CCharAttr shown = look;
    shown.hidden = false;
    return NoteMark(m_document, shown, isFootnote() ? kFootnoteNumber : kEndnoteNumber, 0);
}

void NoteTexts::ensureOwnMark(CLineList& lines, bool isShown) const {
    const auto isMark = [](const CTextChar& cell) { return cell.getKind() == CharKind::note; };
    for (const CLine& line : lines) {
        if (std::ranges::any_of(line.m_Chars, isMark)) return;
    }
    CLine& first = *lines.getFirst();
    CCharAttr look = ownMark(first.getLastChar()->getAttr()).getAttr();
    look.hidden = !isShown;
    first.m_Chars.insertAt(0, {m_document.m_CharAttrPool.findOrAdd(look), 0});
    rebindAnchors(m_document, first);
}

void HandOver(CWpDocument& document, CLineList& body, NoteTexts& footnotes) {
    findLastFrame(document)->getLineList()->appendAll(body);
    if (!footnotes.text().isEmpty()) appendFootnoteText(document, footnotes.text());
}

}  // namespace kx::word
