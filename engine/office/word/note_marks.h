// Footnotes and endnotes of a document that is being read. They are numbered in the order of their
// references.
#pragma once

#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/number_format.h"

namespace kx::word {

class NoteTexts {
public:
    NoteTexts(CWpDocument& document, NoteKind kind) : m_document(document), m_kind(kind) {}

    bool isFootnote() const { return m_kind == NoteKind::footnote; }
    void setNumbering(NumberFormat format, int32_t start);

    // Takes the lines of the next note, and answers the character that refers to it. It shows nothing when
    // the text behind it has a sign of the author's own in place of a number.
    CTextChar add(CLineList& lines, CCharAttr look, bool hasOwnSign = false);
    // The mark with which a note's text begins; it gets its number with the reference.
    CTextChar ownMark(const CCharAttr& look) const;
    // The lines of the notes that were added, for the caller to take.
    CLineList& text() { return m_text; }

private:
    void giveNumber(CLineList& lines, int32_t number, bool isShown) const;

    CWpDocument& m_document;
    NoteKind m_kind;
    CLineList m_text;
};

// Ends a step of reading: the lines and the footnotes so far join the document.
void HandOver(CWpDocument& document, CLineList& body, NoteTexts& footnotes);

}  // namespace kx::word
