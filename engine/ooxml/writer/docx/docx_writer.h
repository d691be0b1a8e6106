// Saves a word-processor document as DOCX (ECMA-376 17, WordprocessingML).
//
//   save_state.h   what all parts of one save share
//   story.h        paragraphs and runs: of the body, a cell, a header, a note, a text box
//   parts.h        the rest: tables, drawings, sections, notes, styles, settings
//   numbering.h    lists
//
// Each paragraph and run names a style that is made of its attributes, "Para3" and "Character7".
#pragma once

#include <string>

namespace kx {

class CWpDocument;

// A WriteDocument. A document that is still as its own DOCX file has it is copied byte for byte, with all
// that the reader passed over. One that was opened with a password is saved with it.
void DocxFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx
