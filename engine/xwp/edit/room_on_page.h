// A text box grows with its text, and ends with its page: words beyond that would be neither seen nor
// printed. So it moves up from the page's end while somebody writes there, and takes no more words when it is
// as high as the page. One that reaches beyond its page already stays as it is.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// To be called before a text is written in this line's paragraph in place of so many letters, within the undo
// step but before anything has changed. Null and lines of other frames are allowed. False when there is no
// room.
bool makeRoomOnPage(CWpDocument& document, CLine* line, std::u16string_view text, int32_t replaced);
// To be called after the layout of an edit, for what is as high as nobody could know before.
void keepWordsOnPage(CWpDocument& document, const CFrame& frame);

}  // namespace kx
