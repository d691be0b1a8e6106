// Footnotes and endnotes of a document that is being read. They are numbered in the order of their
// references.
#pragma once

#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/number_format.h"

namespace kx::word {

// Marks of notes are raised in the model without being superscript, but not in a file.
CCharAttr LookOfNoteMark(CCharAttr inFile);
int32_t LookInFileOfNoteMark(CWpDocument& document, const CTextChar& mark);

class NoteTexts {
public:
    NoteTexts(CWpDocument& document, NoteKind kind) : m_document(document), m_kind(kind) {}

    bool isFootnote() const { return m_kind == NoteKind::footnote; }
    void setNumbering(NumberFormat format, int32_t start);

    // Moves the lines of the next note here, and returns the character that refers to it, with the look of
    // the text around it. With `hasOwnSign` it is invisible, since a custom mark follows it in the text.
    CTextChar add(CLineList& lines, CCharAttr look, bool hasOwnSign = false);
    // The same for a note as the model had it: its own mark may be missing on purpose, and marks be hidden.
    CTextChar addUnchanged(CLineList& lines, const CCharAttr& look);
    // The mark at the start of a note's text; `add` sets its number.
    CTextChar ownMark(CCharAttr look) const;
    // The lines of the added notes, which the caller may move away.
    CLineList& text() { return m_text; }

private:
    void ensureOwnMark(CLineList& lines, bool isShown) const;

    CWpDocument& m_document;
    NoteKind m_kind;
    CLineList m_text;
};

// Ends a step of reading: moves the lines and footnotes so far to the document.
void HandOver(CWpDocument& document, CLineList& body, NoteTexts& footnotes);

}  // namespace kx::word
