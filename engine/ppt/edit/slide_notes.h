// The speaker's notes of a slide, which are stored in an invisible frame of the page.
#pragma once

#include <string>
#include <string_view>

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// Paragraphs are separated by a carriage return and a line feed.
std::u16string GetSlideNoteText(const CPage& slide);
// A step of the history, if that changes the text. What it leaves of it keeps its format.
void SetSlideNoteText(CWpDocument& document, CPage& slide, std::u16string_view text);

}  // namespace kx::ppt
