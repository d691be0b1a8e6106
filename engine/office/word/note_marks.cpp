/*
 * Numbers notes while a document is read and collects their text until the caller takes it. A
 * note's lines first get a mark of their own if they have none, then the number is written into
 * the marks and the lines move to the collected text. The returned reference carries the same
 * number.
 */
#include "engine/office/word/note_marks.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/lookups.h"

namespace kx::word {

CCharAttr LookOfNoteMark(CCharAttr inFile) {
    inFile.effects &= ~kScript;
    return inFile;
}

int32_t LookInFileOfNoteMark(CWpDocument& document, const CTextChar& mark) {
    CCharAttr look = LookOfNoteMark(document.getCharAttr(mark));
    // Added after the other script effects are cleared, so that they cannot mix.
    look.effects |= kSuperscript;
    look.hidden = false;
    return document.m_CharAttrPool.findOrAdd(look);
}

void NoteTexts::setNumbering(NumberFormat format, int32_t start) {
    CNoteSettings& settings = isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings;
    settings.numberFormat = static_cast<uint8_t>(format);
    settings.startNumber = start;
    settings.raised = true;
    settings.suffix = RefString();
}

CTextChar NoteTexts::add(CLineList& lines, CCharAttr look, bool hasOwnSign) {
    // Must come before the lines are numbered and moved. With a custom sign, the mark inserted
    // here is hidden like the reference.
    ensureOwnMark(lines, !hasOwnSign);
    look.hidden = hasOwnSign;
    return addUnchanged(lines, LookOfNoteMark(look));
}

CTextChar NoteTexts::addUnchanged(CLineList& lines, const CCharAttr& look) {
    // The count is kept in the document's settings, so numbering goes on across objects of the
    // same kind.
    const int32_t number =
        ++(isFootnote() ? m_document.m_FootnoteSettings : m_document.m_EndnoteSettings).noteCount;
    for (CLine& line : lines) {
        line.m_nNoteId = number;
        for (CTextChar& cell : line.m_Chars) {
            if (cell.getKind() == CharKind::note) cell.code = number;
        }
    }
    m_text.appendAll(lines);
    return CTextChar::make(number, m_document.m_CharAttrPool.findOrAdd(look), CharKind::note,
                           isFootnote() ? kFootnoteRef : kEndnoteRef);
}

CTextChar NoteTexts::ownMark(CCharAttr look) const {
    look.hidden = false;
    // 0 holds the place until the note is added.
    return CTextChar::make(0, m_document.m_CharAttrPool.findOrAdd(LookOfNoteMark(look)), CharKind::note,
                           isFootnote() ? kFootnoteNumber : kEndnoteNumber);
}

void NoteTexts::ensureOwnMark(CLineList& lines, bool isShown) const {
    const auto isMark = [](const CTextChar& cell) { return cell.getKind() == CharKind::note; };
    for (const CLine& line : lines) {
        if (std::ranges::any_of(line.m_Chars, isMark)) return;
    }
    CLine& first = *lines.getFirst();
    // The lines must not be empty: the look comes from the last character of the first line.
    CTextChar mark = ownMark(m_document.getCharAttr(*first.getLastChar()));
    CCharAttr look = m_document.getCharAttr(mark);
    look.hidden = !isShown;
    mark.attrIndex = m_document.m_CharAttrPool.findOrAdd(look);
    first.m_Chars.insertAt(0, mark);
    // The insertion has shifted the characters, so the line's anchors must be bound again.
    rebindAnchors(m_document, first);
}

void HandOver(CWpDocument& document, CLineList& body, NoteTexts& footnotes) {
    // The body goes to the end of the document's last frame.
    findLastFrame(document)->getLineList()->appendAll(body);
    if (!footnotes.text().isEmpty()) appendFootnoteText(document, footnotes.text());
}

}  // namespace kx::word
