// Copied text for other apps: paragraphs end with CR LF, but those in the cell of a table are divided by
// blanks, and the cells by tabs, one for each column up to the next cell. Any other object is a blank.
#pragma once

#include <string>

namespace kx {

class CFrame;
class CTextCharArray;
class CWpDocument;

std::u16string toPlainClip(const CWpDocument& document, const CTextCharArray& cells);
// The text in a frame, or of the table that it holds.
std::u16string toPlainClip(const CWpDocument& document, const CFrame& frame);

}  // namespace kx
