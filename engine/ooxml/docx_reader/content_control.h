// Content controls (ECMA-376 17.5.2): only their text is shown, and a save writes them around it again.
#pragma once

#include <string>

#include "engine/office/word/file_marks.h"

namespace kx::docx {

// Nothing for markup that refers to a note, a comment or another part of the file.
std::string SelfContained(std::string markup);
// Removes elements whose ids change when the document is saved: lists, bookmarks, comments and notes.
std::string WithoutNumbers(std::string markup);

// The elements in front of the content: w:sdtPr and w:sdtEndPr.
bool IsControlProperties(std::string_view name);
// Adds one of them, in the order of the file.
void AddControlProperties(std::string& properties, std::string markup);
// `properties` are those of the control.
word::FileMark ControlInLine(const std::string& properties);
// A control around paragraphs and tables, or around rows or cells.
word::FileMark ControlAround(word::FileMark::Kind what, const std::string& properties);

// Remembers the text of a control around paragraphs or a cell if that is a prompt, which typing replaces.
// Pictures and tables stay.
void NotePrompt(word::FileMark& control, const CTextCharArray& text);

// ---- The same for custom XML elements and smart tags (ECMA-376 17.5.1)
bool IsTagProperties(std::string_view name);
// `tag` is the mark with the element, null for none.
void AddTagProperties(word::FileMark* tag, std::string markup);

}  // namespace kx::docx
