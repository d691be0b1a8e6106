// Removes and inserts the texts of footnotes and endnotes together with their references.
#pragma once

#include <vector>

#include "engine/xwp/edit/text_fragment.h"

namespace kx {

class CFrame;
class CRange;
class CWpDocument;

// For the references in a fragment that was just cut. Its anchored frames must still be in the document.
void removeNotesOfText(CWpDocument& document, TextFragment& fragment);
// For the references in a range that was just inserted: one note for each. Renumbers the notes and lays them
// out.
void putNoteTexts(CWpDocument& document, const CRange& inserted, std::vector<NoteText> notes);
// Renumbers all notes after some were added or removed at a line, and lays out the text from there on.
void layOutNotes(CWpDocument& document, CLine& changed);

bool IsNoteReference(const CTextChar& cell);
// Whether a frame's text has references, at any depth. Such a frame may only be anchored in the document's
// own text.
bool holdsNotes(const CWpDocument& document, const CFrame& frame);
// All paragraphs of the note for a reference, including the last mark. Invalid without a note.
CRange getNoteRange(CWpDocument& document, const CTextChar& reference);

}  // namespace kx
