// The texts of footnotes and endnotes leave the document with their references, and come back with them.
#pragma once

#include <vector>

#include "engine/xwp/edit/text_fragment.h"

namespace kx {

class CFrame;
class CRange;
class CWpDocument;

// Of the references in a fragment that was just cut, while what hangs in it is still the document's.
void removeNotesOfText(CWpDocument& document, TextFragment& fragment);
// For the references in a range that was just inserted, one note each. Renumbers and lays out.
void putNoteTexts(CWpDocument& document, const CRange& inserted, std::vector<NoteText> notes);
// Renumbers all notes after some came or went at a line, and lays out the text from there on.
void layOutNotes(CWpDocument& document, CLine& changed);

bool IsNoteReference(const CTextChar& cell);
// Whether a frame's text has references, at any depth. It must hang in the document's own text then.
bool holdsNotes(const CWpDocument& document, const CFrame& frame);
// All paragraphs of the note that a reference leads to, the last mark included. Invalid without any.
CRange getNoteRange(CWpDocument& document, const CTextChar& reference);

}  // namespace kx
