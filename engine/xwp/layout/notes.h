// Footnotes and endnotes: where their text is kept, and their numbers.
//
// The notes of a kind are numbered from 1 in the order of their references. A reference has its number as its
// code; the lines of the note have it as CLine::m_nNoteId, and begin with a mark that shows it. Endnotes
// are at the end of the document's text. Footnotes run through the note areas of the pages, and the layout
// brings each below the column of its reference.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace kx {

class CLine;
class CLineList;
class CLocation;
class CWpDocument;

enum class NoteKind : uint8_t { footnote, endnote };

// For readers: takes the numbered lines of one or more footnotes behind all others.
void appendFootnoteText(CWpDocument& document, CLineList& lines);
// For the layout: keeps footnotes that no page has taken yet on the last page, unplaced.
void parkFootnoteText(CWpDocument& document, CLineList& lines);
// For editors: takes the lines of notes whose references are in the text already, one behind the other, and
// renumbers all. The caller lays out the lines of the references, and those of endnotes.
void insertNoteTexts(CWpDocument& document, NoteKind kind, const CLocation& firstReference,
                     std::vector<std::unique_ptr<CLineList>> notes);

// The first line of a note; null without one. The last one of the note that a line belongs to.
CLine* findNoteLine(CWpDocument& document, NoteKind kind, int32_t number);
CLine& getNoteRunEnd(CLine& line);

// After notes came or went: numbers the references in reading order, tables and text boxes included, and the
// texts in theirs. Lines that change become dirty. Answers the first of the document's own text that does, or
// in which a changed table is; null for none.
CLine* renumberNotes(CWpDocument& document, NoteKind kind);

// The place of a footnote among those of its page, from 1.
int32_t getFootnoteNumberOnPage(const CWpDocument& document, int32_t number);

}  // namespace kx
