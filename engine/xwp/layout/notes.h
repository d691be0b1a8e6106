// The texts and numbers of footnotes and endnotes.
//
// The notes of a kind are numbered from 1 in the order of their references. A reference has its number as its
// code; the lines of the note have it as CLine::m_nNoteId, and begin with a mark that shows it. Endnotes are
// at the end of the document's text. Footnotes run through the note areas of the pages, and the layout places
// each below the column with its reference.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace kx {

class CLine;
class CLineList;
class CPage;
class CLocation;
class CWpDocument;

enum class NoteKind : uint8_t { footnote, endnote };

// For readers: appends the numbered lines of one or more footnotes.
void appendFootnoteText(CWpDocument& document, CLineList& lines);
// For the layout: stores footnotes that are on no page yet on the last page, unplaced.
void parkFootnoteText(CWpDocument& document, CLineList& lines);
// For editors: adds the lines of notes, whose references must already be in the text, one after the other,
// and renumbers all notes. The caller must lay out the lines of the references, and those of endnotes.
void insertNoteTexts(CWpDocument& document, NoteKind kind, const CLocation& firstReference,
                     std::vector<std::unique_ptr<CLineList>> notes);

// Before changes of the page order: brings each footnote to the page of its reference, if the layout has put
// any of its lines on another one. The document must be laid out afterwards.
void gatherFootnotes(CWpDocument& document);
// For changes of the page order: takes the endnotes out of the text, and puts them behind the text of the
// last page, in the order of the pages with their references. These must be renumbered afterwards.
struct Endnote {
    const CPage* page;  // null without a reference
    std::unique_ptr<CLineList> text;
};
std::vector<Endnote> takeEndnotes(CWpDocument& document);
void putEndnotes(CWpDocument& document, std::vector<Endnote> notes);

// The first line of a note; null without one. The last one of the note that a line belongs to.
CLine* findNoteLine(CWpDocument& document, NoteKind kind, int32_t number);
CLine& getNoteRunEnd(CLine& line);

// After notes were added or removed: renumbers the references in reading order, including tables and text
// boxes, and the note texts. Changed lines become dirty. Returns the first changed line of the document's own
// text, or the one with the table of a changed line; null for none.
CLine* renumberNotes(CWpDocument& document, NoteKind kind);

// The place of a footnote among those of its page, from 1.
int32_t getFootnoteNumberOnPage(const CWpDocument& document, int32_t number);

}  // namespace kx
