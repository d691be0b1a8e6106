// Reading a document aloud: the app asks for one line after the other (XwpReadAloud, edit_workers.h), and the
// view follows and underlines it.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/tracked_place.h"

namespace kx {

class CPage;

// The lines of a page in reading order: header, body, footer, and floating frames. A table or text box that
// is anchored in the text follows its line.
std::vector<CLine*> GetReadingLines(CWpDocument& document, const CPage& page);

// The current position of reading aloud.
struct ReadingAloud {
    TrackedPlace piece;  // the start of the text being spoken, which is within one line
    int32_t length = 0;
    TrackedPlace next;
    TrackedPlace limit;  // the end of the selection; without a line when the whole document is read
    TrackedPlace caret;  // the caret at the start; when the user moves it, reading restarts there
};

}  // namespace kx
