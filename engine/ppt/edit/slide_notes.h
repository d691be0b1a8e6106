// The speaker's notes of a slide: a frame of the page's own, which is never shown.
#pragma once

#include <string>
#include <string_view>

namespace kx {
class CPage;
class CWpDocument;
}  // namespace kx

namespace kx::ppt {

// A carriage return and a line feed between paragraphs.
std::u16string GetSlideNotes(const CPage& slide);
// All of the text looks as the first character did.
void SetSlideNotes(CWpDocument& document, CPage& slide, std::u16string_view text);

}  // namespace kx::ppt
