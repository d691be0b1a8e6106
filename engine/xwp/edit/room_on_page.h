// A text box grows with its text, and ends with its page: words beyond that would be neither seen nor printed.
// So it gets wider once it is as high as its page, and takes no more words when that is full.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CWpDocument;

// To be called before so much is typed there, within its undo step. Null and other frames are allowed. Throws
// EditRefused when the box has no room for it.
void requireRoomOnPage(CWpDocument& document, const CFrame* frame, int32_t letters, int32_t paragraphs);
// To be called after the layout of an edit. Throws EditRefused when some of the text has no room.
void keepWordsOnPage(CWpDocument& document, const CFrame* frame);

}  // namespace kx
