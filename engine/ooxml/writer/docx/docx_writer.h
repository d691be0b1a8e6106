// Saves a word-processor document as DOCX (ECMA-376 17, WordprocessingML).
//
//   save_state.h   data shared by all parts during a save
//   story.h        paragraphs and runs: of the body, a cell, a header, a note, a text box
//   parts.h        the rest: tables, drawings, sections, notes, styles, settings
//   numbering.h    lists
//
// Each paragraph and run refers to a style generated from its attributes, such as "Para3" and "Character7".
#pragma once

#include <string>

namespace kx {

class CWpDocument;

// A WriteDocument. If the document has not changed since it was read from a DOCX file, that file is copied. A
// document that was opened with a password is saved with it.
void DocxFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx
